#pragma once

#include <atomic>
#include <cstddef>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

#include "writers/links/line_errors.h"
#include "writers/links/serial_settings.h"
#include "writers/links/writer_link.h"

namespace quorvex {

/// A serial port. May be used from several threads; no call waits for the line unless it says so.
class CSerialFile : public WriterLink {
 public:
  enum FlowControl : int { kXonXoff = 1, kCtsDsr = 2 };

  CSerialFile() = default;
  CSerialFile(const CSerialFile&) = delete;
  CSerialFile& operator=(const CSerialFile&) = delete;
  ~CSerialFile() override;

  /// Opens a port by its settings: "COM1:9600,n,8,1" is port, baud rate, parity (n, e, o), data
  /// bits and stop bits. `SerialDevice` says which device "COM1" is.
  bool Open(std::string_view settings);
  /// Opens the port again with the settings it had.
  bool OpenPort() override;
  /// Takes over an open line, as that of a modem call. It is closed with this object.
  bool Attach(int descriptor);
  void Close() override;
  bool IsOpen() const;
  /// False after the device was unplugged; the port counts as open until `Close`.
  bool IsAlive() const override;

  bool BytesAvailable() { return GetInputQueueCount() > 0; }
  std::size_t GetInputQueueCount();
  /// Bytes that have not left this computer yet.
  std::size_t GetOutputQueueCount();

  /// Takes at most `count` of the bytes that have arrived.
  std::size_t Read(void* buffer, std::size_t count);
  std::string ReadAvailable() override;
  void DrainInput();
  /// Waits until a byte is there or the time has run out.
  bool WaitForInput(int milliseconds) override;

  /// Sends bytes in order. What the line doesn't take at once follows with later calls of any kind.
  /// False when the port is closed, its device gone, or far too much is waiting already.
  bool Write(std::string_view bytes);
  /// Writes a text like `Write`. Returns its length, or 0 when the port is closed.
  std::size_t WriteString(std::string_view text) override;
  /// Waits until everything written has left, at most so long.
  bool WaitForOutput(int milliseconds) override;

  void SetFlowControl(int bits);
  void RaiseRts() override;
  /// Whether the modem has a carrier. True when an open port can't tell.
  bool IsCarrierDetected() const;

  std::string settings() const;
  /// The system's code of the last call that failed.
  int last_error() const { return last_error_; }
  /// Why the port didn't open, for the user: "/dev/ttyUSB0 is missing".
  std::string DescribeLastError() const override;
  /// For waiting on several things at once; -1 when closed.
  int descriptor() const override;

 private:
  // With the mutex held:
  bool OpenStored();
  bool TakeLine(int descriptor);
  void CloseLine();
  bool Fail();
  void SendWaiting();
  void LogNewErrors();
  void LogBytes(char direction, std::string_view bytes) const;

  mutable std::mutex mutex_;
  int descriptor_ = -1;
  bool alive_ = false;
  std::atomic<int> last_error_ = 0;
  std::string settings_;
  std::string waiting_;  ///< written but not yet taken by the line
  std::optional<LineErrors> errors_;
};

}  // namespace quorvex
