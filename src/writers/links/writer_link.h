#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace quorvex {

/// What a writer's bytes travel over: a serial port, USB, a MIDI cable, a hooked keyboard. It is
/// used by the reader thread, but `Close` may be called on any.
class WriterLink {
 public:
  virtual ~WriterLink() = default;

  /// Opens the link, also anew after its device was unplugged.
  virtual bool OpenPort() = 0;
  virtual void Close() = 0;
  /// Whether it is open and its device is still there.
  virtual bool IsAlive() const = 0;
  /// Why it didn't open, for the user: "/dev/ttyUSB0 is missing".
  virtual std::string DescribeLastError() const = 0;

  /// Returns the length of the text, or 0 when it didn't go out.
  virtual std::size_t WriteString(std::string_view /*text*/) { return 0; }
  /// Waits until everything written has left, at most so long.
  virtual bool WaitForOutput(int /*milliseconds*/) { return IsAlive(); }
  /// Waits until there is something to read or the time has run out.
  virtual bool WaitForInput(int milliseconds) = 0;
  /// Never waits. A link that carries whole messages gives one at a time.
  virtual std::string ReadAvailable() = 0;

  /// For waiting on several things at once; -1 when there is none.
  virtual int descriptor() const { return -1; }
  virtual void RaiseRts() {}
};

}  // namespace quorvex
