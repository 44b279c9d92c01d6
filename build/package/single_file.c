/*
 * Begins the single file for Linux. Behind it lie 16 digits that name the application's archive, and the archive. It is
 * unpacked once, into the user's cache; from then on this program only becomes the application there.
 */
#define _GNU_SOURCE
#include <dirent.h>
#include <elf.h>
#include <errno.h>
#include <fcntl.h>
#include <limits.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

enum { DIGITS = 16 };

static int run(char *const command[], int input) {
  pid_t child = fork();
  if (child == 0) {
    if (input >= 0) dup2(input, 0);
    execvp(command[0], command);
    _exit(127);
  }
  int status = -1;
  while (waitpid(child, &status, 0) < 0 && errno == EINTR) continue;
  return status;
}

/* Whoever clicks twice starts twice: the second one waits, and finds what the first has unpacked. */
static int turn = -1;

/* Whoever opened it in a file manager sees no standard error. The box stands by itself, as that of `error_box.ts` does. */
static void fail(const char *place) {
  close(turn);
  char text[PATH_MAX + 200];
  snprintf(text, sizeof text,
           "Brassfern could not be unpacked into %s. Make sure that you may write there, that programs may start there, "
           "and that the disk has 200 MB left; then start it again, or download it once more.",
           place);
  fprintf(stderr, "%s\n", text);
  char show[] = "zenity --error --no-markup --text=\"$1\" || kdialog --error \"$1\" || xmessage -center \"$1\"";
  int has_screen = getenv("DISPLAY") || getenv("WAYLAND_DISPLAY");
  if (has_screen && fork() == 0) execlp("sh", "sh", "-c", show, "sh", text, NULL);
  exit(1);
}

static char *path(const char *folder, const char *name) {
  char *whole;
  if (asprintf(&whole, "%s/%s", folder, name) < 0) exit(1);
  return whole;
}

/* A computer that freezes soon after it was unpacked leaves files that are there, but empty. */
static int is_there(const char *folder, const char *name) {
  char *file = path(folder, name);
  struct stat found;
  int there = access(file, R_OK) == 0 && stat(file, &found) == 0 && found.st_size > 0;
  free(file);
  return there;
}

/* For as long as the application runs, its folder is held, so that no other version removes it. */
static int hold(const char *folder, int how) {
  int held = open(folder, O_RDONLY | O_DIRECTORY);
  if (held >= 0 && flock(held, how) < 0) {
    close(held);
    return -1;
  }
  return held;
}

static char *cache_folder(void) {
  const char *chosen = getenv("XDG_CACHE_HOME");
  const char *home = getenv("HOME");
  char *cache = chosen && chosen[0] == '/' ? strdup(chosen) : home ? path(home, ".cache") : NULL;
  /* Where everybody may write, another user could have put a program of his own. */
  if (!cache) fail("your home folder, which the system does not name");
  mkdir(cache, 0700);
  char *own = path(cache, "zorv");
  mkdir(own, 0700);
  return own;
}

static void remove_others(const char *cache, const char *kept) {
  DIR *entries = opendir(cache);
  for (struct dirent *entry; entries && (entry = readdir(entries));) {
    char *other = path(cache, entry->d_name);
    if (entry->d_name[0] != '.' && strcmp(other, kept) != 0) {
      int held = hold(other, LOCK_EX | LOCK_NB);
      if (held >= 0) {
        run((char *[]){"rm", "-rf", other, NULL}, -1);
        close(held);
      }
    }
    free(other);
  }
  if (entries) closedir(entries);
}

static char *unpack(int file, const char *cache, const char *folder) {
  char *unfinished = path(cache, "unpacking-XXXXXX");
  if (!mkdtemp(unfinished) || hold(unfinished, LOCK_SH) < 0) fail(unfinished);
  char *tar[] = {"tar", "-xz", "--no-same-owner", "--strip-components=1", "-C", unfinished, NULL};
  if (run(tar, file) != 0) {
    run((char *[]){"rm", "-rf", unfinished, NULL}, -1);
    fail(cache);
  }
  /* The game's data that the player has put into an earlier one comes along, or else that one stays. */
  char *keep[] = {path(unfinished, "Plovrin"), path(unfinished, "resources/dist/keep_game_data.js"), unfinished, NULL};
  int is_kept = run(keep, -1) == 0;
  /* What is left of a damaged one keeps its place until nobody needs it: this start runs beside it. */
  char *place = rename(unfinished, folder) == 0 ? strdup(folder) : unfinished;
  if (is_kept) remove_others(cache, place);
  return place;
}

int main(int count, char **args) {
  (void)count;
  char self[PATH_MAX];
  ssize_t length = readlink("/proc/self/exe", self, sizeof self - 1);
  if (length < 0) exit(1);
  self[length] = 0;
  int file = open(self, O_RDONLY | O_CLOEXEC);
  Elf64_Ehdr head;
  char name[DIGITS + 1] = "";
  if (file < 0 || read(file, &head, sizeof head) != sizeof head) fail(self);
  off_t end = head.e_shoff + (off_t)head.e_shentsize * head.e_shnum;
  if (pread(file, name, DIGITS, end) != DIGITS || lseek(file, end + DIGITS, SEEK_SET) < 0) fail(self);

  char *cache = cache_folder();
  turn = hold(cache, LOCK_EX);
  char *folder = path(cache, name);
  int held = hold(folder, LOCK_SH);
  int is_ready = held >= 0 && is_there(folder, "Plovrin") && is_there(folder, "resources/dist/main.js");
  if (!is_ready) {
    /* Otherwise what is left of it would keep its place, and each start would unpack anew. */
    if (held >= 0) close(held);
    folder = unpack(file, cache, folder);
  }
  close(turn);

  folder = realpath(folder, NULL);
  if (!folder) fail(cache);
  setenv("APPIMAGE", self, 1);
  setenv("APPDIR", folder, 1);
  setenv("MALLOC_ARENA_MAX", "2", 1);
  setenv("MALLOC_TRIM_THRESHOLD_", "131072", 1);
  execv(path(folder, "Plovrin"), args);
  fail(folder);
}
