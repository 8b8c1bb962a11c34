/** Carries the key that a window of ours finds in its address, with each of its requests to the local server. */
export const WINDOW_KEY_HEADER = 'x-zintra-key'
