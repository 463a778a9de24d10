#pragma once

#include <functional>
#include <memory>
#include <string>

namespace quorvex {

/// Other computers that the user has let in, by address, as they are remembered.
struct KnownPeers {
  std::function<bool(const std::string& address)> contains;
  std::function<void(const std::string& address)> add;
};

/// Says who may connect to this computer.
class PeerCheck {
 public:
  explicit PeerCheck(KnownPeers known = {});

  /// Asks about an unknown computer once and sends it away meanwhile; it is expected to call again.
  bool IsWelcome(const std::string& address);

 private:
  struct Answers;

  KnownPeers known_;
  std::shared_ptr<Answers> answers_;  ///< shared with open questions
};

}  // namespace quorvex
