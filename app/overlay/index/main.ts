// "/" is the rank card's first address, and still stands in streamers' scenes.
import '../streamer/main.ts'
