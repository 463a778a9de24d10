#include "session/net/ssl_client.h"

#include <array>
#include <boost/asio/connect.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/write.hpp>
#include <optional>
#include <utility>

#include "core/log.h"
#include "core/net/network_thread.h"
#include "core/net/tcp_watch.h"

namespace quorvex {

namespace asio = boost::asio;
using asio::ip::tcp;
using boost::system::error_code;

namespace {

constexpr std::chrono::seconds kSilenceLimit{20};
/// A distant server takes a moment to answer what it is asked after each second of silence.
constexpr std::chrono::milliseconds kAnswerLimit{1400};

bool VerifyCertificate(bool verified, asio::ssl::verify_context& context) {
  std::array<char, 256> subject{};
  if (X509* const certificate = X509_STORE_CTX_get_current_cert(context.native_handle())) {
    X509_NAME_oneline(X509_get_subject_name(certificate), subject.data(), subject.size());
  }
  WriteLog(std::string("Verifying: ") + subject.data());
  return verified;
}

}  // namespace

struct SSLclient::Stream : std::enable_shared_from_this<Stream> {
  Stream(Target target, Events events) : target(std::move(target)), events(std::move(events)) {}

  /// A handler that runs `next` when all went well, and breaks the connection otherwise.
  template <typename Next>
  auto Then(const char* step, Next next) {
    return [self = shared_from_this(), step, next](error_code error, auto&&... results) -> void {
      if (self->closed) return;
      if (error) return self->Break(step + error.message());
      next(results...);
    };
  }

  void Start() {
    if (closed) return;
    error_code error;
    context.load_verify_file(target.certificate.string(), error);
    if (error) return Break("load_verify_file: " + error.message());
    SSL_CTX_set_min_proto_version(context.native_handle(), TLS1_2_VERSION);
    tls.emplace(io, context);
    tls->set_verify_mode(asio::ssl::verify_peer);
    tls->set_verify_callback(VerifyCertificate);
    if (target.compares_name && !DemandName()) return Break("The server's name is not possible");

    timer.expires_after(target.patience);
    timer.async_wait([self = shared_from_this()](error_code cancelled) {
      if (!cancelled && !self->closed && !self->is_ready) self->Break("socket timeout");
    });
    resolver.async_resolve(target.host, target.port, tcp::resolver::flags(),
                           Then("resolve: ", [this](const auto& found) { Connect(found); }));
  }

  bool DemandName() {
    SSL* const ssl = tls->native_handle();
    const char* const host = target.host.c_str();
    if (X509_VERIFY_PARAM_set1_ip_asc(SSL_get0_param(ssl), host) == 1) return true;
    return !target.host.empty() && SSL_set1_host(ssl, host) == 1 &&
           SSL_set_tlsext_host_name(ssl, host) == 1;
  }

  void Connect(const tcp::resolver::results_type& endpoints) {
    asio::async_connect(tls->next_layer(), endpoints,
                        Then("connect: ", [this](const tcp::endpoint&) { ShakeHands(); }));
  }

  void ShakeHands() {
    WatchOverConnection(tls->next_layer().native_handle(), kSilenceLimit);
    tls->async_handshake(asio::ssl::stream_base::client, Then("handshake: ", [this] {
                           is_ready = true;
                           timer.cancel();
                           events.ready();
                         }));
  }

  void Break(const std::string& reason) {
    Close();
    events.broken(reason);
  }

  void Close() {
    closed = true;
    timer.cancel();
    resolver.cancel();
    error_code ignored;
    if (tls) tls->next_layer().close(ignored);
  }

  const Target target;
  const Events events;
  asio::io_context& io = NetworkThread::Get().context();
  asio::ssl::context context{asio::ssl::context::tls_client};
  tcp::resolver resolver{io};
  asio::steady_timer timer{io};
  std::optional<asio::ssl::stream<tcp::socket>> tls;
  std::array<char, 16384> incoming{};
  std::string outgoing;
  TcpWatch watch;
  bool is_ready = false;
  bool closed = false;
};

SSLclient::SSLclient(Target target, Events events)
    : stream_(std::make_shared<Stream>(std::move(target), std::move(events))) {
  asio::post(stream_->io, [stream = stream_] { stream->Start(); });
}

SSLclient::~SSLclient() { stream_->Close(); }

bool SSLclient::IsMute() {
  return stream_->watch.IsMute(stream_->tls->next_layer().native_handle(), kAnswerLimit);
}

void SSLclient::StartRead() {
  Stream& stream = *stream_;
  stream.tls->async_read_some(asio::buffer(stream.incoming),
                              stream.Then("read error : ", [&stream](std::size_t size) {
                                stream.events.read({stream.incoming.data(), size});
                              }));
}

void SSLclient::Write(std::string bytes) {
  Stream& stream = *stream_;
  stream.outgoing = std::move(bytes);
  asio::async_write(
      *stream.tls, asio::buffer(stream.outgoing),
      stream.Then("write error : ", [&stream](std::size_t) { stream.events.written(); }));
}

}  // namespace quorvex
