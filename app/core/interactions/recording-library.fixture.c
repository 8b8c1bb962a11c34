/*
 * Stands where user32 and the AutoItX library would, and prints each call after its time in milliseconds.
 * REFUSE names the directions that fail: "down", "up" or both. Without headers, so that a compiler is all it takes.
 */
int dprintf(int file, const char *format, ...);
int gettimeofday(long time[2], void *zone);
char *getenv(const char *name);
char *strstr(const char *text, const char *part);

static long now(void) {
  long time[2];
  gettimeofday(time, 0);
  return time[0] * 1000 + time[1] / 1000;
}

static int refuses(int is_up) { return strstr(getenv("REFUSE"), is_up ? "up" : "down") != 0; }

/* Read by the offsets of 64-bit Windows, not by a record that could share a mistake with ours. */
unsigned SendInput(unsigned count, const char *input, int size) {
  unsigned flags = *(unsigned *)(input + 12);
  dprintf(1, "%ld count=%u size=%d type=%u key=%#x scan=%u flags=%u time=%u extra=%ld\n", now(), count, size,
          *(unsigned *)input, *(unsigned short *)(input + 8), *(unsigned short *)(input + 10), flags,
          *(unsigned *)(input + 16), *(long *)(input + 24));
  return !refuses(flags & 2);
}

static int last_error;

void AU3_Init(void) { dprintf(1, "%ld init\n", now()); }

void AU3_Send(const unsigned short *wide, int mode) {
  char text[64] = {0};
  for (int at = 0; at < 63 && wide[at]; at++) text[at] = wide[at];
  dprintf(1, "%ld %s mode=%d\n", now(), text, mode);
  last_error = refuses(strstr(text, " up}") != 0);
}

int AU3_error(void) { return last_error; }
