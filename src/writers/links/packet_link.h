#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <string>

#include "core/result.h"
#include "writers/links/host_link.h"
#include "writers/links/known_peers.h"
#include "writers/links/tcp_link.h"

namespace quorvex {

/// The program's own link between two stations: strokes, dictionary entries and audio in packets
/// over TCP. One station listens, the other calls. What is given to `SendCommand` arrives once and
/// in order, also when the connection breaks in between; only audio may be overtaken.
class CEdSocket : public HostLink {
 public:
  enum Command : int {
    kStroke = 1,  ///< `TimedStroke` records
    kEntry = 2,   ///< a dictionary entry: see `PackHostEntry`
    kAudio = 3,   ///< a place in the recording, 32 bits, and the bytes from there
  };
  /// Audio goes in blocks of at most this size.
  static constexpr std::size_t kAudioBlock = 32 * 1024;

  CEdSocket();
  ~CEdSocket() override;

  /// Waits for a peer, one at a time. An empty address is this computer alone. The user is asked
  /// once about each other computer that calls.
  Result Listen(const std::string& address, int port, KnownPeers peers = {});
  /// The port that is listened on.
  int port() const;
  /// Calls a listening station, and again after every break until `Close`. `login` opens
  /// every connection.
  void Connect(std::string host, int port, std::string login = {});
  void Close();

  void SetHandler(Handler handler) override;
  bool IsConnected() const override { return state() == LinkState::kConnected; }
  LinkState state() const;
  /// Sets what is called when the peer is another one than before, or was started again: a
  /// recording has to be sent from its beginning then.
  void SetOnNewPeer(std::function<void()> on_new_peer);

  /// Strokes and entries are always taken and wait for a connection. Audio is refused while much of
  /// it is waiting: give the same block again later.
  bool SendCommand(int command, std::string payload) override;
  /// Bytes that the peer hasn't confirmed yet.
  std::size_t CountWaiting(bool with_audio) const;
  /// Why there is no connection.
  const TcpFailure& failure() const;

 private:
  struct Core;

  std::shared_ptr<Core> core_;
};

}  // namespace quorvex
