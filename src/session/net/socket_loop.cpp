#include "session/net/socket_loop.h"

#include <algorithm>
#include <boost/asio/post.hpp>
#include <boost/asio/steady_timer.hpp>
#include <deque>
#include <future>
#include <optional>

#include "core/log.h"
#include "core/net/network_thread.h"
#include "core/net/tcp_watch.h"
#include "session/net/lan_discovery.h"
#include "session/net/net_string.h"
#include "session/net/requests.h"
#include "session/net/ssl_client.h"

namespace quorvex {

namespace asio = boost::asio;
using namespace std::chrono_literals;

namespace {

constexpr std::string_view kAnnouncedServer = "LAN";
constexpr std::string_view kUsualPort = "4020";
constexpr std::size_t kBytesInOneWrite = 32 * 1024;

}  // namespace

class SocketLoop::Core : public std::enable_shared_from_this<Core> {
 public:
  Core(std::shared_ptr<ServiceChannel> channel, ServiceOptions options,
       std::function<void()> reply_arrived)
      : channel_(std::move(channel)),
        options_(std::move(options)),
        reply_arrived_(std::move(reply_arrived)) {}

  void Run(void (Core::*step)()) {
    asio::post(io_, [self = shared_from_this(), step] { (*self.*step)(); });
  }

  void Start() {
    discovery_->Listen(options_.discovery_port);
    Connect();
  }

  void GoOn() {
    is_woken = false;
    Deliver();
    Write();
  }

  void Quit() {
    quits_ = true;
    reply_arrived_ = nullptr;
    if (channel_->connected) return Write();
    End();
  }

  void End() {
    if (std::exchange(has_ended_, true)) return;
    DeleteSSL();
    discovery_->Close();
    WriteLog("Network communication terminated");
    ended.set_value();
  }

  std::atomic<bool> is_woken = false;
  std::promise<void> ended;

 private:
  using Time = std::chrono::steady_clock::time_point;

  // Connecting ------------------------------------------------------------------------------------

  SSLclient::Target GetConfiguredServer() const {
    // Some users enter a whole URL.
    std::string server = options_.server;
    if (const std::size_t scheme = server.find("://"); scheme != server.npos) {
      server.erase(0, scheme + 3);
    }
    server.erase(std::min(server.find('/'), server.size()));
    const std::size_t colon = server.find(':');
    const bool has_port = colon != std::string::npos;
    return {.host = server.substr(0, colon),
            .port = has_port ? server.substr(colon + 1) : std::string(kUsualPort),
            .certificate = options_.certificate,
            .patience = options_.handshake};
  }

  void Connect() {
    SSLclient::Target target = GetConfiguredServer();
    if (tries_announced_ || target.host == kAnnouncedServer) {
      if (discovery_->address().empty()) return OnBroken("No server has announced itself");
      target.host = discovery_->address();
      target.certificate = options_.lan_certificate;
      target.compares_name = false;
    }
    ssl_.emplace(std::move(target),
                 SSLclient::Events{[this] { OnReady(); }, [this](auto bytes) { OnRead(bytes); },
                                   [this] { OnWritten(); },
                                   [this](const std::string& reason) { OnBroken(reason); }});
  }

  void OnReady() {
    WriteLog("Connected with the session server");
    last_reason_.clear();
    // Requests that were left for the last connection speak of sessions that this one hasn't
    // opened.
    for (std::string stale; channel_->requests.Pop(stale);) continue;
    channel_->connected = true;
    WriteFrame(own_frames_, BuildRequest(u"connection_start"));
    KeepAlive();
    WatchForAnswers();
    GoOn();
  }

  void OnBroken(const std::string& reason) {
    if (quits_) return End();
    const bool was_connected = channel_->connected;
    if (std::exchange(last_reason_, reason) != reason) {
      WriteLog((was_connected ? "Socket error: " : "Connection error: ") + reason);
    }
    DeleteSSL();
    if (!std::exchange(failure_reported_, true)) arrived_.emplace_back(kLocalFailureReply);
    Deliver();
    // There are two to try when a server has announced itself. The one that has just worked gets a
    // second chance; then they take turns, both within the time of one retry.
    const bool has_choice = !discovery_->address().empty();
    if (has_choice && !was_connected) tries_announced_ = !tries_announced_;
    After(has_choice ? options_.retry / 2 : options_.retry, &Core::Connect);
  }

  void DeleteSSL() {
    channel_->connected = channel_->is_mute = false;
    ssl_.reset();
    timer_.cancel();
    watch_.cancel();
    ++waits_;
    reader_ = {};
    own_frames_.clear();
    reads_ = writes_ = lag_announced_ = false;
  }

  void After(ServiceOptions::Duration wait, void (Core::*step)()) {
    timer_.expires_after(wait);
    timer_.async_wait([self = shared_from_this(), step, number = ++waits_](auto) {
      if (number == self->waits_) (*self.*step)();
    });
  }

  // Reading ---------------------------------------------------------------------------------------

  void OnRead(std::string_view bytes) {
    reads_ = failure_reported_ = false;
    if (!reader_.Read(bytes, arrived_)) return OnBroken("A frame is too large");
    Deliver();
  }

  /// Hands on the replies. While the engine's thread has no room for them, nothing more is read:
  /// the server waits, and nothing is lost.
  void Deliver() {
    const std::size_t waiting = arrived_.size();
    while (!arrived_.empty() && channel_->replies.Push(std::move(arrived_.front()))) {
      arrived_.pop_front();
    }
    if (arrived_.size() < waiting && reply_arrived_) reply_arrived_();
    if (arrived_.empty() && channel_->connected && !std::exchange(reads_, true)) ssl_->StartRead();
  }

  // Writing ---------------------------------------------------------------------------------------

  void KeepAlive() { After(options_.keep_alive, &Core::SendKeepAlive); }

  void SendKeepAlive() {
    if (channel_->requests.size() == 0) WriteFrame(own_frames_, kKeepAliveRequest);
    KeepAlive();
    Write();
  }

  void WatchForAnswers() {
    channel_->is_mute = ssl_->IsMute();
    watch_.expires_after(TcpWatch::kInterval);
    watch_.async_wait([self = shared_from_this()](auto error) {
      if (!error && self->channel_->connected) self->WatchForAnswers();
    });
  }

  void Write() {
    if (writes_ || !channel_->connected) return;
    WatchLag();
    std::string bytes = std::exchange(own_frames_, {});
    for (std::string request; bytes.size() < kBytesInOneWrite && channel_->requests.Pop(request);) {
      WriteFrame(bytes, request);
    }
    writes_ = !bytes.empty();
    if (writes_) return ssl_->Write(std::move(bytes));
    if (quits_) End();
  }

  void OnWritten() {
    writes_ = false;
    const Time now = std::chrono::steady_clock::now();
    const bool is_late = channel_->requests.HasBacklog() && now - caught_up_ > options_.lag;
    if (is_late && !lag_announced_) AnnounceLag(true);
    Write();
  }

  void WatchLag() {
    if (!channel_->requests.HasBacklog() || was_idle_) {
      caught_up_ = std::chrono::steady_clock::now();
    }
    was_idle_ = channel_->requests.size() == 0;
    if (lag_announced_ && channel_->requests.IsNearlyEmpty()) AnnounceLag(false);
  }

  void AnnounceLag(bool lags) {
    lag_announced_ = lags;
    if (options_.user_id.empty()) return;
    WriteFrame(own_frames_, BuildRequest(u"session_cmd", {{u"licenseid", options_.user_id},
                                                          {u"sessionid", u"ALL_SESSIONS"},
                                                          {u"lag", lags ? u"1" : u"0"}}));
  }

  const std::shared_ptr<ServiceChannel> channel_;
  const ServiceOptions options_;
  std::function<void()> reply_arrived_;

  asio::io_context& io_ = NetworkThread::Get().context();
  const std::shared_ptr<UdpDiscoveryListener> discovery_ =
      std::make_shared<UdpDiscoveryListener>(io_);
  std::optional<SSLclient> ssl_;
  asio::steady_timer timer_{io_};  ///< runs until the next keep-alive, or the next attempt
  asio::steady_timer watch_{io_};
  int waits_ = 0;  ///< number of the newest wait; older ones end without effect

  FrameReader reader_;
  std::deque<std::string> arrived_;  ///< replies for which the ring has no room yet
  std::string own_frames_;           ///< what this class itself has to say, before the requests
  std::string last_reason_;          ///< each is logged once, however long the server is away
  Time caught_up_;
  bool was_idle_ = true;
  bool tries_announced_ = false;
  bool failure_reported_ = false;
  bool lag_announced_ = false;
  bool reads_ = false;
  bool writes_ = false;
  bool quits_ = false;
  bool has_ended_ = false;
};

SocketLoop::SocketLoop(std::shared_ptr<ServiceChannel> channel, ServiceOptions options,
                       std::function<void()> reply_arrived)
    : core_(std::make_shared<Core>(std::move(channel), std::move(options),
                                   std::move(reply_arrived))) {
  core_->Run(&Core::Start);
}

SocketLoop::~SocketLoop() {
  const std::future<void> ended = core_->ended.get_future();
  core_->Run(&Core::Quit);
  ended.wait_for(1s);
  core_->Run(&Core::End);
}

void SocketLoop::Wake() {
  if (!core_->is_woken.exchange(true)) core_->Run(&Core::GoOn);
}

}  // namespace quorvex
