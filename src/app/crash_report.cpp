#include "app/crash_report.h"

#include <cstdlib>
#include <cstring>
#include <ctime>
#include <exception>
#include <string>

#include <execinfo.h>
#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

#include "core/text/strings.h"
#include "core/time/clock.h"

namespace quorvex {
namespace {

constexpr int kSignals[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGTRAP, SIGABRT};
constexpr long kDay = kDayMs / 1000;

// All that the signal handler needs is prepared while everything still works: in a crash it may
// call next to nothing.
char path_start[1024];
long local_offset = 0;  // seconds east of Greenwich
char reporter[1024];
char stack[64 * 1024];
volatile sig_atomic_t reporting = 0;

void Append(char*& end, const char* text) {
  while (*text) *end++ = *text++;
  *end = 0;
}

void Append(char*& end, unsigned long number) {
  char digits[24];
  char* first = digits + sizeof digits;
  *--first = 0;
  do {
    *--first = static_cast<char>('0' + number % 10);
    number /= 10;
  } while (number != 0);
  Append(end, first);
}

void WriteBacktrace(const char* message) {
  timespec now{};
  clock_gettime(CLOCK_REALTIME, &now);
  const auto second = static_cast<unsigned long>((now.tv_sec + local_offset) % kDay);
  const auto hundredth = static_cast<unsigned long>(now.tv_nsec / 10'000'000);

  char path[sizeof path_start + 32];
  char* end = path;
  Append(end, path_start);
  Append(end, second * 1000 + hundredth * 10);
  Append(end, ".dmp");
  const int file = open(path, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
  if (file < 0) return;
  void* calls[100];
  const ssize_t written = write(file, message, std::strlen(message)) + write(file, "\n", 1);
  if (written > 0) backtrace_symbols_fd(calls, backtrace(calls, 100), file);
  close(file);
}

void OnCrash(int signal, siginfo_t* info, void*) {
  if (reporting == 0) {
    reporting = 1;
    const char* message = DescribeCrash(signal, info->si_code);
    WriteBacktrace(message);
    if (fork() == 0) {
      execl(reporter, reporter, kCrashOption, message, nullptr);
      _exit(1);
    }
  }
  // The default handler ends the program as it would have without our report.
  ::signal(signal, SIG_DFL);
  raise(signal);
}

}  // namespace

const char* DescribeCrash(int signal, int code) {
  switch (signal) {
    case SIGSEGV:
      return "Access violation";
    case SIGBUS:
      return code == BUS_ADRALN ? "Data type misalignment" : "Page error";
    case SIGTRAP:
      return code == TRAP_TRACE ? "Single step error" : "Breakpoint";
    case SIGILL:
      return code == ILL_PRVOPC ? "privileged instruction error" : "Illegal instruction";
    case SIGFPE:
      break;
    default:
      return "(unknown)";
  }
  switch (code) {
    case FPE_INTDIV:
      return "Integer divide by zero";
    case FPE_INTOVF:
      return "Integer overflow error";
    case FPE_FLTDIV:
      return "Float divide by zero";
    case FPE_FLTOVF:
      return "Float overflow error";
    case FPE_FLTUND:
      return "Float underflow error";
    case FPE_FLTRES:
      return "Float inexact result error";
    case FPE_FLTSUB:
      return "Array bounds exceeded";
    default:
      return "Float invalid operation";
  }
}

void WatchForCrashes(const std::filesystem::path& folder, std::string_view version,
                     const std::filesystem::path& program) {
  std::string name = "Qvx" + std::string(version) + "Dmp";
  std::erase(name, '.');
  const std::string start = folder / name;
  std::strncpy(path_start, start.c_str(), sizeof path_start - 1);
  std::strncpy(reporter, program.c_str(), sizeof reporter - 1);
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  local_offset = local.tm_gmtoff;
  reporting = 0;

  // The first call of backtrace() loads a library, which the signal handler must not do.
  void* call = nullptr;
  backtrace(&call, 1);

  // After a stack overflow the handler can't run on the stack that is full, so it gets its own.
  const stack_t own_stack{stack, 0, sizeof stack};
  sigaltstack(&own_stack, nullptr);
  struct sigaction action {};
  action.sa_sigaction = OnCrash;
  action.sa_flags = SA_SIGINFO | SA_ONSTACK;
  for (const int signal : kSignals) sigaction(signal, &action, nullptr);
}

void StopWatchingForCrashes() {
  for (const int signal : kSignals) ::signal(signal, SIG_DFL);
}

}  // namespace quorvex
