#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "settings/keys/played_keys.h"
#include "writers/links/writer_link.h"

namespace quorvex {

/// The names of the keyboards that the display server knows now.
std::vector<std::string> ListKeyboards();
/// The list without keyboards that the system has made up, and without buttons that call themselves
/// keyboards.
std::vector<std::string> WithoutButtons(std::vector<std::string> keyboards);

/// Sets who gets the keys of a hooked keyboard that are no part of a stroke: those that are pressed
/// together with Ctrl or Alt, and Return, Escape and the arrows. The window can't get them from the
/// display server. The handler is called on the engine's thread.
void SetCommandKeyHandler(std::function<void(const PlayedKey&)> handler);

/// One keyboard of the X server, taken away from all windows as long as the link is open. Every
/// press and release is two bytes: the kernel's code of the key, and 1 for down or 0 for up.
/// Commands are kept apart.
class HookedKeyboard : public WriterLink {
 public:
  static constexpr std::size_t kEventSize = 2;

  /// Without a name, a keyboard that calls itself "Treal".
  explicit HookedKeyboard(std::string name);
  ~HookedKeyboard() override;

  bool OpenPort() override;
  void Close() override;
  bool IsAlive() const override { return descriptor() >= 0; }
  std::string DescribeLastError() const override { return why_not_; }
  bool WaitForInput(int milliseconds) override;
  std::string ReadAvailable() override;
  int descriptor() const override;

 private:
  class Server;
  friend std::vector<std::string> ListKeyboards();

  bool TakeEvents();

  const std::string name_;
  std::string why_not_;
  std::string events_;
  mutable std::mutex mutex_;
  std::unique_ptr<Server> server_;
};

}  // namespace quorvex
