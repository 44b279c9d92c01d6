/* A Windows program that stands in for another one: it tells `machine.ts`, on the Linux side, its arguments, its
 * environment and its folder, and passes the bytes of its streams on, until that gives it an exit code. Streams 3
 * and 4 are taken as Chromium for Windows takes them: from the C runtime's table. */
#include <winsock2.h>
#include <windows.h>
#include <io.h>
#include <shellapi.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

static SOCKET machine;
static CRITICAL_SECTION turn;

static void send_all(const char *bytes, int size) {
  while (size > 0) {
    int sent = send(machine, bytes, size, 0);
    if (sent <= 0) ExitProcess(97);
    bytes += sent;
    size -= sent;
  }
}

static void frame(char kind, const char *bytes, int size) {
  char head[5] = {kind, (char)size, (char)(size >> 8), (char)(size >> 16), (char)(size >> 24)};
  EnterCriticalSection(&turn);
  send_all(head, 5);
  send_all(bytes, size);
  LeaveCriticalSection(&turn);
}

static void text(char kind, const wchar_t *words) {
  int size = WideCharToMultiByte(CP_UTF8, 0, words, -1, NULL, 0, NULL, NULL);
  char *bytes = malloc(size);
  WideCharToMultiByte(CP_UTF8, 0, words, -1, bytes, size, NULL, NULL);
  frame(kind, bytes, size - 1);
  free(bytes);
}

static int read_all(char *bytes, int size) {
  while (size > 0) {
    int got = recv(machine, bytes, size, 0);
    if (got <= 0) return 0;
    bytes += got;
    size -= got;
  }
  return 1;
}

struct input { char kind; HANDLE handle; };

static DWORD WINAPI pass_on(void *given) {
  struct input *input = given;
  char *bytes = malloc(65536);
  DWORD size;
  while (ReadFile(input->handle, bytes, 65536, &size, NULL) && size > 0) frame(input->kind, bytes, size);
  frame(input->kind, "", 0);
  return 0;
}

/* One that has no such stream gets an invalid handle, and must not end for it. */
static void no_matter(const wchar_t *a, const wchar_t *b, const wchar_t *c, unsigned d, uintptr_t e) {}

static int reach_machine(const char *door) {
  machine = socket(AF_INET, SOCK_STREAM, IPPROTO_TCP);
  struct sockaddr_in address = {.sin_family = AF_INET, .sin_port = htons(atoi(door))};
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  if (connect(machine, (struct sockaddr *)&address, sizeof address)) return 0;
  BOOL at_once = TRUE;
  setsockopt(machine, IPPROTO_TCP, TCP_NODELAY, (char *)&at_once, sizeof at_once);
  frame('k', door, strlen(door));
  return 1;
}

int main(void) {
  _set_invalid_parameter_handler(no_matter);
  /* The port, and the key that lets us in. */
  char door[64] = "";
  FILE *file = fopen("C:\\machine", "r");
  if (!file || !fgets(door, sizeof door, file)) return 98;
  fclose(file);

  WSADATA data;
  WSAStartup(MAKEWORD(2, 2), &data);
  InitializeCriticalSection(&turn);
  wchar_t id[16], path[32768];
  swprintf(id, 16, L"%lu", GetCurrentProcessId());
  /* When a program is killed while something arrives for it, Wine may leave that connection open. On this one nothing
   * arrives, so that it closes whenever we end. */
  if (!reach_machine(door)) return 98;
  text('l', id);

  if (!reach_machine(door)) return 98;
  GetModuleFileNameW(NULL, path, 32768);
  text('p', path);
  text('i', id);
  int count;
  wchar_t **arguments = CommandLineToArgvW(GetCommandLineW(), &count);
  for (int at = 1; at < count; at++) text('a', arguments[at]);
  for (wchar_t *line = GetEnvironmentStringsW(); *line; line += wcslen(line) + 1) text('e', line);
  GetCurrentDirectoryW(32768, path);
  text('d', path);

  HANDLE outputs[5] = {[1] = GetStdHandle(STD_OUTPUT_HANDLE), GetStdHandle(STD_ERROR_HANDLE)};
  outputs[4] = (HANDLE)_get_osfhandle(4);
  struct input inputs[2] = {{'0', GetStdHandle(STD_INPUT_HANDLE)}, {'3', (HANDLE)_get_osfhandle(3)}};
  frame('g', inputs[1].handle == INVALID_HANDLE_VALUE ? "" : "3", inputs[1].handle != INVALID_HANDLE_VALUE);
  for (int at = 0; at < 2; at++) {
    if (at == 0 || inputs[at].handle != INVALID_HANDLE_VALUE) CreateThread(NULL, 0, pass_on, &inputs[at], 0, NULL);
  }

  unsigned char head[5];
  while (read_all((char *)head, 5)) {
    int size = head[1] | head[2] << 8 | head[3] << 16 | head[4] << 24;
    char *bytes = malloc(size + 1);
    if (!read_all(bytes, size)) break;
    bytes[size] = 0;
    if (head[0] == 'x') ExitProcess(atoi(bytes));
    DWORD written;
    for (int done = 0; done < size; done += written) {
      if (!WriteFile(outputs[head[0] - '0'], bytes + done, size - done, &written, NULL)) break;
    }
    free(bytes);
  }
  ExitProcess(99);
}
