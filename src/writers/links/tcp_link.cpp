#include "writers/links/tcp_link.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "core/log.h"
#include "core/net/network_thread.h"
#include "core/time/clock.h"
#include "writers/links/retry_timer.h"
#include "writers/links/tcp_connection.h"

namespace quorvex {

/// What a link consists of. It lives as long as somebody still has to tell it something, and knows
/// by `connection` whether that is still of interest.
struct TcpLink::Core : std::enable_shared_from_this<Core> {
  std::shared_ptr<const Events> events;  ///< shared, since an event may end the link
  std::string host;
  int port = 0;
  std::string greeting;
  bool calls = false;
  bool connected = false;
  RetryTimer retry;
  TcpFailure failure;
  std::chrono::steady_clock::time_point connected_at;
  int attempt = 0;  ///< tells a planned attempt that it has been overtaken
  std::size_t waiting = 0;
  std::size_t given = 0;  ///< to this connection, without the greeting
  std::size_t lost = 0;
  std::shared_ptr<TcpConnection> connection;

  template <class Event, class... Arguments>
  void Tell(Event event, const Arguments&... arguments) {
    const auto told = events;
    if (told && (*told).*event) ((*told).*event)(arguments...);
  }

  TcpConnection::Events ConnectionEvents() {
    const std::weak_ptr<Core> weak = shared_from_this();
    return {
        .connected =
            [weak] {
              if (const auto core = weak.lock()) core->OnConnected();
            },
        .received =
            [weak](const std::string& bytes) {
              const auto core = weak.lock();
              if (!core) return;
              core->retry.Succeeded();
              core->Tell(&Events::received, bytes);
            },
        .sent =
            [weak](std::size_t bytes) {
              const auto core = weak.lock();
              if (!core) return;
              core->waiting -= bytes;
              if (core->waiting == 0) core->Tell(&Events::sent);
            },
        .ended =
            [weak](std::size_t confirmed, const TcpFailure& failure) {
              const auto core = weak.lock();
              if (!core) return;
              core->NoteFailure(failure);
              core->OnEnded(confirmed);
            },
    };
  }

  void Call() {
    ++attempt;
    connection = TcpConnection::Call(host, port, ConnectionEvents());
  }

  void CallAgain() {
    const auto wait = retry.Failed(Clock::Get().Steady());
    PostAfter(wait, [weak = weak_from_this(), planned = attempt] {
      const auto core = weak.lock();
      if (core && core->calls && core->attempt == planned) core->Call();
    });
  }

  void OnConnected() {
    connected = true;
    failure = {};
    connected_at = Clock::Get().Steady();
    given = 0;
    if (!greeting.empty()) Send(greeting);
    Tell(&Events::connected);
  }

  /// Notes why there is no connection. A peer that stays away for hours gets one line in the log.
  void NoteFailure(const TcpFailure& latest) {
    if (!latest.log_line.empty() && latest.log_line != failure.log_line) WriteLog(latest.log_line);
    failure = latest;
  }

  std::size_t CountUnconfirmed(std::size_t confirmed) const {
    return given - std::min(given, confirmed - std::min(confirmed, greeting.size()));
  }

  void OnEnded(std::size_t confirmed) {
    lost = CountUnconfirmed(confirmed);
    // Who hangs up at once without a word is called no more often than who doesn't answer.
    if (connected && Clock::Get().Steady() - connected_at > std::chrono::seconds(5))
      retry.Succeeded();
    Forget();
    if (calls) CallAgain();
    Tell(&Events::disconnected);
  }

  void Send(std::string bytes) {
    waiting += bytes.size();
    connection->Send(std::move(bytes));
  }

  void Forget() {
    if (connection) std::exchange(connection, nullptr)->Close();
    connected = false;
    waiting = 0;
    given = 0;
  }
};

TcpLink::TcpLink(Events events) : core_(std::make_shared<Core>()) {
  core_->events = std::make_shared<Events>(std::move(events));
}

TcpLink::~TcpLink() {
  core_->events = nullptr;
  Close();
}

void TcpLink::Connect(std::string host, int port, std::string greeting) {
  Close();
  core_->host = std::move(host);
  core_->port = port;
  core_->greeting = std::move(greeting);
  core_->calls = true;
  core_->retry.Succeeded();
  core_->Call();
}

void TcpLink::Take(std::shared_ptr<TcpConnection> connection) {
  Close();
  core_->greeting.clear();
  core_->connection = std::move(connection);
  core_->connection->Begin(core_->ConnectionEvents());
}

void TcpLink::Close() {
  core_->calls = false;
  ++core_->attempt;
  core_->Forget();
}

void TcpLink::Drop() {
  if (!core_->connection) return;
  core_->OnEnded(core_->greeting.size() + core_->given - std::min(core_->given, core_->waiting));
}

LinkState TcpLink::state() const {
  if (core_->connected) return LinkState::kConnected;
  return core_->calls || core_->connection ? LinkState::kConnecting : LinkState::kClosed;
}

bool TcpLink::Send(std::string bytes) {
  if (!core_->connected) return false;
  core_->given += bytes.size();
  core_->Send(std::move(bytes));
  return true;
}

std::size_t TcpLink::waiting() const { return core_->waiting; }
bool TcpLink::IsMute() const { return core_->connected && core_->connection->is_mute(); }
const TcpFailure& TcpLink::failure() const { return core_->failure; }
std::size_t TcpLink::unconfirmed() const {
  return core_->connected ? core_->CountUnconfirmed(core_->connection->CountConfirmed()) : 0;
}
std::size_t TcpLink::lost() const { return core_->lost; }

}  // namespace quorvex
