#include "writers/links/packet_link.h"

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <deque>
#include <random>
#include <utility>

#include "core/files/bytes.h"
#include "core/log.h"
#include "core/net/network_thread.h"
#include "core/time/clock.h"
#include "writers/links/outbox.h"
#include "writers/links/packet.h"
#include "writers/links/port_log.h"
#include "writers/links/tcp_connection.h"
#include "writers/links/tcp_listener.h"

namespace quorvex {
namespace {

// Between themselves, two stations also send these. Older ones pass over them.
constexpr int kHello = 16;  ///< who speaks, whom it has heard before, how many packets of that one
constexpr int kReceived = 17;  ///< how many packets have come so far
constexpr std::size_t kHelloSize = 20;

/// How long to wait for a peer's hello. One that hasn't said it by then doesn't know how to, unless
/// it did before.
constexpr std::chrono::seconds kHelloLimit{1};
constexpr std::chrono::seconds kLongHelloLimit{10};
/// A caller that has said nothing for so long doesn't keep the next one out.
constexpr std::chrono::seconds kMuteLimit{5};
constexpr std::size_t kMostAudioWaiting = 8 * CEdSocket::kAudioBlock;
/// Packets that wait for a session. Nobody sends so many before there is one.
constexpr std::size_t kMostUnhandled = 10'000;

template <class Number>
Number TakeNumber(std::string_view& bytes) {
  const auto number = static_cast<Number>(NumberAt(bytes, 0, sizeof(Number)));
  bytes.remove_prefix(sizeof number);
  return number;
}

std::uint64_t RandomId() {
  std::random_device random;
  return static_cast<std::uint64_t>(random()) << 32 | random();
}

}  // namespace

struct CEdSocket::Core : std::enable_shared_from_this<Core> {
  Core()
      : link({.connected = [this] { SayHello(); },
              .received = [this](const std::string& bytes) { OnReceived(bytes); },
              .disconnected = [this] { OnDisconnected(); },
              .sent = [this] { SendMore(); }}) {}

  // --- The connection

  void OnCaller(std::shared_ptr<TcpConnection> caller) {
    const auto now = Clock::Get().Steady();
    const bool is_mute = !heard_something && now - accepted > kMuteLimit;
    if (link.state() != LinkState::kClosed && !is_mute) {
      return Refuse(caller->peer(), "another station is connected");
    }
    if (!peers.IsWelcome(caller->peer())) return Refuse(caller->peer(), "it is not known here");
    if (link.state() != LinkState::kClosed) {
      WriteLog("Stroke link: a connection that has never spoken makes room.");
      link.Drop();
    }
    WriteLog("Stroke link: connection from " + caller->peer());
    accepted = now;
    last_refusal.clear();
    link.Take(std::move(caller));
  }

  /// Logs a refusal once, since whoever is refused calls again and again.
  void Refuse(const std::string& address, const std::string& reason) {
    const std::string line = "Stroke link: " + address + " is refused; " + reason + ".";
    if (std::exchange(last_refusal, line) != line) WriteLog(line);
  }

  void SayHello() {
    std::string payload;
    payload += NumberBytes(own_id, sizeof(own_id));
    payload += NumberBytes(peer_id, sizeof(peer_id));
    payload += NumberBytes(received, sizeof(received));
    link.Send(EncodePacket(kHello, payload));
    PostAfter(peer_id == 0 ? kHelloLimit : kLongHelloLimit,
              [weak = weak_from_this(), planned = connection] {
                const auto core = weak.lock();
                if (core && core->connection == planned && !core->ready) core->OnNoHello();
              });
  }

  void OnNoHello() {
    // A station that has said hello before is only busy. What it lacks stays here until it does.
    const bool has_called = listener.port() == 0;
    if (peer_id != 0 && has_called) return link.Drop();
    outbox.SendAgain(0);
    Begin(false);
  }

  void Begin(bool peer_confirms) {
    ready = true;
    confirms = peer_confirms;
    SendMore();
  }

  void OnDisconnected() {
    ++connection;
    ready = false;
    heard_something = false;
    parser.Clear();
    unhandled.clear();
  }

  // --- Receiving

  void OnReceived(const std::string& bytes) {
    const auto self = shared_from_this();  // a handler may end the link
    if (IsPortLogOn()) WriteLog("Socket Receive: " + EscapedBytes(bytes));
    parser.Add(bytes);
    const bool sound = SortPackets();
    HandleMessages();
    if (sound) return;
    WriteLog("Stroke link: what came was no packet; the connection is made anew.");
    link.Drop();
  }

  /// Sorts the packets that have come. False when something was damaged. A peer that confirms sends
  /// everything behind that again; of another one, whatever is sound has to be taken now.
  bool SortPackets() {
    bool sound = true;
    Packet packet;
    for (PacketParser::Found found;
         (found = parser.Next(packet)) != PacketParser::Found::kNothing;) {
      if (found == PacketParser::Found::kDamaged) {
        if (!heard_something || (ready && confirms)) return false;
        sound = false;
      } else if (IsExpected(packet.command) && unhandled.size() <= kMostUnhandled) {
        Sort(packet);
      } else {
        return false;
      }
    }
    return sound;
  }

  /// Whether the packet may be a station's. The first words of another program that has called by
  /// mistake aren't.
  bool IsExpected(int command) {
    const bool known = (command >= kStroke && command <= kAudio) || command == kHello;
    return std::exchange(heard_something, true) || known;
  }

  void Sort(Packet& packet) {
    std::string_view payload = packet.payload;
    if (packet.command == kHello) {
      if (payload.size() >= kHelloSize) OnHello(payload);
    } else if (packet.command == kReceived) {
      if (payload.size() >= sizeof received) outbox.Confirm(TakeNumber<std::uint32_t>(payload));
    } else {
      unhandled.push_back(std::move(packet));
    }
  }

  void OnHello(std::string_view payload) {
    const auto id = TakeNumber<std::uint64_t>(payload);
    const bool knows_me = TakeNumber<std::uint64_t>(payload) == own_id;
    const auto count = TakeNumber<std::uint32_t>(payload);
    if (std::exchange(peer_id, id) != id) received = 0;
    const std::uint32_t known = knows_me ? count : 0;
    if (ready) {
      // It was busy. It will count what it has been sent meanwhile, and confirm from now on.
      if (!std::exchange(confirms, true)) outbox.GoOnCounting(known);
      return;
    }
    outbox.SendAgain(known);
    if (!knows_me && on_new_peer) on_new_peer();
    Begin(true);
  }

  /// Hands messages to the handler. One counts as received once it has been carried out.
  void HandleMessages() {
    const std::uint32_t before = received;
    while (handler && !unhandled.empty()) {
      const Packet packet = std::move(unhandled.front());
      unhandled.pop_front();
      ++received;
      const Handler handle = handler;
      handle(packet.command, packet.payload);
    }
    if (received == before) return;
    std::string payload;
    payload += NumberBytes(received, sizeof(received));
    link.Send(EncodePacket(kReceived, payload));
  }

  // --- Sending

  void SendMore() {
    if (ready && link.waiting() == 0) SendNext();
  }

  void SendNext() {
    std::string bytes = outbox.Take();
    if (!confirms) outbox.ForgetSent();
    if (bytes.empty()) return;
    if (IsPortLogOn()) WriteLog("Socket Send: " + EscapedBytes(bytes));
    link.Send(std::move(bytes));
  }

  // --- State

  LinkState State() const {
    if (ready) return LinkState::kConnected;
    if (link.state() != LinkState::kClosed) return LinkState::kConnecting;
    return listener.port() != 0 ? LinkState::kListening : LinkState::kClosed;
  }

  TcpListener listener;
  TcpLink link;
  PeerCheck peers;
  std::chrono::steady_clock::time_point accepted;
  std::string last_refusal;

  Handler handler;
  std::function<void()> on_new_peer;

  const std::uint64_t own_id = RandomId();
  std::uint64_t peer_id = 0;
  std::uint32_t received = 0;  ///< packets of this peer, over all connections
  PacketParser parser;
  std::deque<Packet> unhandled;  ///< wait for a session that takes them
  Outbox outbox;

  int connection = 0;  ///< the number of the present one
  bool ready = false;
  bool confirms = false;
  bool heard_something = false;
};

CEdSocket::CEdSocket() : core_(std::make_shared<Core>()) {}

CEdSocket::~CEdSocket() {
  core_->handler = nullptr;
  core_->on_new_peer = nullptr;
  Close();
}

Result CEdSocket::Listen(const std::string& address, int port, KnownPeers peers) {
  Close();
  core_->peers = PeerCheck(std::move(peers));
  return core_->listener.Listen(
      address, port, [weak = std::weak_ptr(core_)](std::shared_ptr<TcpConnection> caller) {
        if (const auto core = weak.lock()) core->OnCaller(std::move(caller));
      });
}

int CEdSocket::port() const { return core_->listener.port(); }

void CEdSocket::Connect(std::string host, int port, std::string login) {
  Close();
  core_->link.Connect(std::move(host), port, std::move(login));
}

void CEdSocket::Close() {
  if (core_->ready) core_->SendNext();  // strokes that waited behind audio
  core_->listener.Close();
  core_->link.Close();
  core_->OnDisconnected();
}

void CEdSocket::SetHandler(Handler handler) {
  core_->handler = std::move(handler);
  core_->HandleMessages();
}

LinkState CEdSocket::state() const { return core_->State(); }

void CEdSocket::SetOnNewPeer(std::function<void()> on_new_peer) {
  core_->on_new_peer = std::move(on_new_peer);
}

std::size_t CEdSocket::CountWaiting(bool with_audio) const {
  return core_->outbox.CountUrgent() + (with_audio ? core_->outbox.bulk() : 0);
}

const TcpFailure& CEdSocket::failure() const { return core_->link.failure(); }

bool CEdSocket::SendCommand(int command, std::string payload) {
  const bool urgent = command != kAudio;
  if (payload.size() > Packet::kMostPayload) return false;
  if (!urgent && core_->outbox.bulk() + payload.size() > kMostAudioWaiting) return false;
  core_->outbox.Add(EncodePacket(command, payload), urgent);
  core_->SendMore();
  return true;
}

}  // namespace quorvex
