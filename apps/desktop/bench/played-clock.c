/**
 * Gives a program, its windows and its pages another date: that of the machine, and as many seconds more as stand in the
 * file `ahead` beside this library. What measures how long something takes isn't touched.
 */
#define _GNU_SOURCE
#include <dlfcn.h>
#include <fcntl.h>
#include <pthread.h>
#include <stdbool.h>
#include <stdint.h>
#include <string.h>
#include <sys/mman.h>
#include <sys/time.h>
#include <time.h>
#include <unistd.h>

static const volatile int64_t none = 0, *ahead = &none;

/** What stands behind ours. Other libraries need it before this one has begun. */
#define REAL(name, symbol) \
  static __typeof__(&name) real; \
  if (!real) real = dlsym(RTLD_NEXT, symbol)

__attribute__((constructor)) static void begin(void) {
  Dl_info library;
  char path[4096];
  if (!dladdr(begin, &library) || strlen(library.dli_fname) >= sizeof path) return;
  strcpy(path, library.dli_fname);
  strcpy(strrchr(path, '/') + 1, "ahead");
  int file = open(path, O_RDONLY | O_CLOEXEC);
  if (file < 0) return;
  void *seconds = mmap(0, sizeof *ahead, PROT_READ, MAP_SHARED, file, 0);
  if (seconds != MAP_FAILED) ahead = seconds;
  close(file);
}

int clock_gettime(clockid_t clock, struct timespec *now) {
  REAL(clock_gettime, "clock_gettime");
  int result = real(clock, now);
  if (clock == CLOCK_REALTIME || clock == CLOCK_REALTIME_COARSE) now->tv_sec += *ahead;
  return result;
}

int gettimeofday(struct timeval *restrict now, void *restrict zone) {
  struct timespec time;
  clock_gettime(CLOCK_REALTIME, &time);
  *now = (struct timeval){time.tv_sec, time.tv_nsec / 1000};
  return 0;
}

time_t time(time_t *now) {
  struct timespec time;
  clock_gettime(CLOCK_REALTIME, &time);
  if (now) *now = time.tv_sec;
  return time.tv_sec;
}

/** Whoever waits until a date means ours. Other waits count from the machine's start. */
int pthread_cond_timedwait(pthread_cond_t *restrict change, pthread_mutex_t *restrict lock,
                           const struct timespec *restrict end) {
  REAL(pthread_cond_timedwait, "pthread_cond_timedwait");
  struct timespec until = *end;
  const time_t aDate = 1000000000;
  if (until.tv_sec > aDate) until.tv_sec -= *ahead;
  return real(change, lock, &until);
}

#define TIDY_UP "_ZN3WTF21MemoryPressureHandler33setShouldUsePeriodicMemoryMonitorEb"
#define TIDY_UP_EVERY "_ZN3WTF21MemoryPressureHandler40setMemoryFootprintPollIntervalForTestingENS_7SecondsE"
void tidyUp(void *memory, bool shall) __asm__(TIDY_UP);

/** Pages tidy up every half minute, which would be once in two played days. So they do it every other second. */
void tidyUp(void *memory, bool shall) {
  REAL(tidyUp, TIDY_UP);
  void (*tidyUpEvery)(void *, double seconds) = dlsym(RTLD_NEXT, TIDY_UP_EVERY);
  tidyUpEvery(memory, 2);
  real(memory, shall);
}
