#include "session/peer/hub_server.h"

#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>
#include <cstdlib>
#include <deque>
#include <future>
#include <thread>

namespace quorvex {

namespace asio = boost::asio;
namespace fs = std::filesystem;
using asio::ip::tcp;
using boost::system::error_code;
using Steady = std::chrono::steady_clock;

fs::path MakeCertificate(const fs::path& name, const std::string& host) {
  const std::string command =
      "openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -days 2 -subj "
      "/CN=" +
      host + " -addext subjectAltName=DNS:" + host + " -keyout '" + name.string() + ".key' -out '" +
      name.string() + ".pem' 2>/dev/null";
  if (std::system(command.c_str()) != 0) throw std::runtime_error("openssl has failed");
  return name.string() + ".pem";
}

void AnnounceServer(const std::string& address, int discovery_port) {
  asio::io_context io;
  asio::ip::udp::socket socket(io, asio::ip::udp::v4());
  socket.send_to(asio::buffer(address),
                 {asio::ip::address_v4::loopback(), static_cast<unsigned short>(discovery_port)});
}

struct HubServer::Core {
  void Accept();
  void Call(const std::function<void()>& action) {
    asio::post(io, std::packaged_task<void()>(action)).wait();
  }

  asio::ssl::context tls{asio::ssl::context::tls_server};
  asio::io_context io;
  tcp::acceptor acceptor{io};
  SessionHub hub;
  std::map<int, std::shared_ptr<Client>> clients;
  std::chrono::milliseconds delay{0};
  bool stalls = false;
  std::thread thread;
};

struct HubServer::Client : std::enable_shared_from_this<Client> {
  Client(Core& core, tcp::socket socket) : core(core), stream(std::move(socket), core.tls) {}

  void Begin() {
    stream.next_layer().set_option(tcp::no_delay(true));
    number = core.hub.Connect([this](const std::string& reply) {
      replies.emplace_back(Steady::now() + core.delay,
                           std::to_string(reply.size()) + ':' + reply + ',');
      if (!std::exchange(writes, true)) Write();
    });
    core.clients[number] = shared_from_this();
    stream.async_handshake(
        asio::ssl::stream_base::server,
        [self = shared_from_this()](error_code error) { error ? self->End() : self->Read(); });
  }

  void Read() {
    is_stalled = core.stalls;
    if (is_stalled) return;
    stream.async_read_some(asio::buffer(buffer),
                           [self = shared_from_this()](error_code error, std::size_t size) {
                             if (error) return self->End();
                             self->unread.append(self->buffer.data(), size);
                             self->TakeFrames();
                             self->Read();
                           });
  }

  void TakeFrames() {
    for (auto colon = unread.find(':'); colon != unread.npos; colon = unread.find(':')) {
      const std::size_t length = std::strtoul(unread.c_str(), nullptr, 10);
      if (unread.size() - colon - 1 <= length) return;
      core.hub.Receive(number, std::string_view(unread).substr(colon + 1, length));
      unread.erase(0, colon + length + 2);
    }
  }

  void Write() {
    timer.expires_at(replies.front().first);
    timer.async_wait([self = shared_from_this()](error_code) { self->WriteWhatIsDue(); });
  }

  void WriteWhatIsDue() {
    leaving.clear();
    for (; !replies.empty() && replies.front().first <= Steady::now(); replies.pop_front()) {
      leaving += replies.front().second;
    }
    asio::async_write(stream, asio::buffer(leaving),
                      [self = shared_from_this()](error_code error, std::size_t) {
                        if (error) return self->End();
                        self->writes = !self->replies.empty();
                        if (self->writes) self->Write();
                      });
  }

  void End() {
    error_code ignored;
    stream.next_layer().close(ignored);
    core.hub.Drop(number);
    core.clients.erase(number);
  }

  Core& core;
  asio::ssl::stream<tcp::socket> stream;
  asio::steady_timer timer{core.io};
  int number = 0;
  std::array<char, 16384> buffer{};
  std::string unread;
  std::deque<std::pair<Steady::time_point, std::string>> replies;
  std::string leaving;
  bool writes = false;
  bool is_stalled = false;
};

void HubServer::Core::Accept() {
  acceptor.async_accept([this](error_code error, tcp::socket socket) {
    if (!error) std::make_shared<Client>(*this, std::move(socket))->Begin();
    Accept();
  });
}

HubServer::HubServer(const fs::path& certificate, int port) : core_(std::make_unique<Core>()) {
  core_->tls.use_certificate_chain_file(certificate.string());
  core_->tls.use_private_key_file(fs::path(certificate).replace_extension(".key").string(),
                                  asio::ssl::context::pem);
  core_->acceptor = tcp::acceptor(core_->io, tcp::endpoint(asio::ip::address_v4::loopback(),
                                                           static_cast<unsigned short>(port)));
  core_->Accept();
  core_->thread = std::thread([this] { core_->io.run(); });
}

HubServer::~HubServer() {
  core_->io.stop();
  core_->thread.join();
}

int HubServer::port() const { return core_->acceptor.local_endpoint().port(); }

void HubServer::WithHub(const std::function<void(SessionHub&)>& action) {
  core_->Call([&] { action(core_->hub); });
}

void HubServer::Cut() {
  core_->Call([this] {
    for (const auto& [number, client] : std::map(core_->clients)) client->End();
  });
}

void HubServer::Delay(std::chrono::milliseconds time) {
  core_->Call([&] { core_->delay = time; });
}

void HubServer::Stall(bool stalls) {
  core_->Call([&] {
    core_->stalls = stalls;
    for (const auto& [number, client] : core_->clients) {
      if (client->is_stalled) client->Read();
    }
  });
}

}  // namespace quorvex
