#pragma once

#include <chrono>
#include <cstddef>
#include <memory>
#include <string>
#include <string_view>

namespace quorvex {

struct OutputSettings;

/// Carries the bytes of an output to its receiver and looks after the connection. No call waits.
class OutputLink {
 public:
  using Time = std::chrono::steady_clock::time_point;

  enum class State {
    kConnecting,  ///< also while it waits to try again
    kConnected,
    kEnded,  ///< and will not come back
  };

  virtual ~OutputLink() = default;

  /// Whom it connects to, for the user: "COM1", a file, an address without the keys in it.
  virtual std::string receiver() const = 0;
  /// The whole address, which is never shown. Links to the same receiver say the same.
  virtual std::string address() const { return receiver(); }
  /// Does what is due: connects, tries again, sends on.
  virtual void Pump(Time now) = 0;
  virtual State state() const = 0;
  /// Why nothing gets through at present, in the user's words; empty when it does or nobody knows.
  virtual std::string DescribeFailure() const { return {}; }

  /// Whether it would take some bytes now.
  virtual bool TakesBytes() const { return true; }
  /// Takes all of the bytes or none; what was not taken has to be given again.
  virtual bool Send(std::string_view bytes) = 0;
  /// Bytes that were taken and have not left this computer yet.
  virtual std::size_t waiting() const { return 0; }
  /// How many of the last bytes that were taken the receiver may not have got, as far as anybody
  /// can tell.
  virtual std::size_t CountUnconfirmed() const { return waiting(); }
  /// Whether text that was taken may stay in the program for a while, and is lost if that dies.
  virtual bool GathersText() const { return false; }
  /// Whether the receiver gets none of these once this object has gone.
  virtual bool TakesThemAlong() const { return true; }
  /// Whether the receiver has got all that was taken, as far as anybody can tell.
  virtual bool HasDelivered() const { return waiting() == 0; }
  /// How many of the last bytes a broken connection has taken without delivering them: they have to
  /// be sent again first.
  virtual std::size_t TakeUndelivered() { return 0; }
  /// Whether it keeps all that was sent, for receivers that come later. Then `Replace` puts other
  /// bytes in a part of that; places are counted from the first byte that was ever sent.
  virtual bool KeepsCopy() const { return false; }
  virtual void Replace(std::size_t /*begin*/, std::string_view /*bytes*/) {}
  /// To be called when the program ends. Until then a link may leave text here while its receiver
  /// is silent, so that it can still be redacted.
  virtual void HoldNothingBack() {}
  /// Sends what has been collected, for links that send only now and then.
  virtual void Flush() {}

  /// Whether the receiver's answers can be waited for between two pieces of text.
  virtual bool CanAnswer() const { return false; }
  virtual std::string Receive() { return {}; }
};

/// The link to a COM port, a shared file or a TCP address; none for other connection types.
std::unique_ptr<OutputLink> MakeOutputLink(const OutputSettings& settings,
                                           std::string_view job_name);

}  // namespace quorvex
