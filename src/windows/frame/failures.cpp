#include "windows/frame/failures.h"

#include <QCoreApplication>
#include <chrono>
#include <exception>
#include <map>
#include <string>

#include "core/log.h"
#include "core/prompts.h"
#include "core/time/clock.h"

namespace quorvex {
namespace {

constexpr std::chrono::minutes kQuietTime{5};

/// Logs the exception that is being handled, and returns a message about it for the user.
std::string NoteException(std::string_view task) {
  std::string reason = "The reason is unknown.";
  try {
    throw;
  } catch (const std::exception& error) {
    reason = error.what();
  } catch (...) {
  }
  WriteLog(std::string(task) + " failed. " + reason);
  return std::string(task) + " failed.\n\n" + reason;
}

/// Shows a message. If another one is still open, the message is shown after it.
void ShowInTurn(const std::string& message) {
  static std::string waiting;
  static bool is_showing = false;
  waiting += (waiting.empty() ? "" : "\n\n") + message;
  if (std::exchange(is_showing, true)) return;
  while (!waiting.empty()) Prompts::Get().ShowText(std::exchange(waiting, {}), Buttons::kOk);
  is_showing = false;
}

}  // namespace

bool RunOrTell(std::string_view task, const std::function<void()>& action) {
  std::string message;
  try {
    action();
    return true;
  } catch (...) {
    message = NoteException(task);
  }
  Prompts::Get().ShowText(message, Buttons::kOk);
  return false;
}

bool RunOrTellLater(std::string_view task, const std::function<void()>& action) {
  try {
    action();
    return true;
  } catch (...) {
    TellLaterOfException(task);
    return false;
  }
}

void TellLaterOfException(std::string_view task) {
  static std::map<std::string, std::chrono::steady_clock::time_point> last_told;
  const auto now = Clock::Get().Steady();
  const auto [told, is_first] = last_told.try_emplace(std::string(task), now);
  if (!is_first && now - told->second < kQuietTime) return;
  told->second = now;
  QMetaObject::invokeMethod(
      qApp, [message = NoteException(task)] { ShowInTurn(message); }, Qt::QueuedConnection);
}

}  // namespace quorvex
