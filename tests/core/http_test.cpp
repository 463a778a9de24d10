#include "core/net/http.h"

#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>
#include <cstdlib>
#include <thread>
#include <utility>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/temp_folder.h"

namespace quorvex {
namespace {

namespace asio = boost::asio;
using asio::ip::tcp;
using testing::AllOf;
using testing::HasSubstr;

// The test servers are on this machine and must be reached directly, even if the network has a
// proxy.
const int no_proxy_set = setenv("no_proxy", "*", 1);

/// Answers each connection on a loopback port with the next of some fixed replies.
class Server {
 public:
  explicit Server(std::vector<std::string> replies, asio::ssl::context* tls = nullptr)
      : thread_([this, replies = std::move(replies), tls] {
          for (const std::string& reply : replies) {
            boost::system::error_code error;
            tcp::socket socket = acceptor_.accept(error);
            if (error) return;
            if (tls == nullptr) {
              Serve(socket, reply);
              continue;
            }
            asio::ssl::stream<tcp::socket> secure(std::move(socket), *tls);
            secure.handshake(asio::ssl::stream_base::server, error);
            if (!error) Serve(secure, reply);
          }
        }) {}
  ~Server() {
    // Connects once, to wake the thread in case it is still waiting for a connection.
    boost::system::error_code ignored;
    tcp::socket(context_).connect(acceptor_.local_endpoint(), ignored);
    thread_.join();
  }

  std::string Url(const std::string& scheme = "http") const {
    return scheme + "://127.0.0.1:" + std::to_string(acceptor_.local_endpoint().port()) + "/x";
  }
  /// What the last client has sent. Call it only after that client has got its answer.
  const std::string& request() const { return request_; }

 private:
  template <typename Stream>
  void Serve(Stream& stream, const std::string& reply) {
    boost::system::error_code error;
    request_.clear();
    const std::size_t head =
        asio::read_until(stream, asio::dynamic_buffer(request_), "\r\n\r\n", error);
    const std::size_t length = request_.find("Content-Length: ");
    if (length < head) {
      const std::size_t whole = head + std::atoi(request_.c_str() + length + 16);
      while (request_.size() < whole && !error) {
        asio::read(stream, asio::dynamic_buffer(request_),
                   asio::transfer_exactly(whole - request_.size()), error);
      }
    }
    asio::write(stream, asio::buffer(reply), error);
  }

  asio::io_context context_;
  tcp::acceptor acceptor_{context_, {asio::ip::address_v4::loopback(), 0}};
  std::string request_;
  std::thread thread_;
};

std::string Reply(const std::string& body, const std::string& status = "200 OK",
                  const std::string& header = "") {
  return "HTTP/1.1 " + status +
         "\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) + "\r\n" +
         header + "\r\n" + body;
}

TEST(Http, GetsAndPostsText) {
  Server server({Reply("found"), Reply("saved"), Reply("no such page", "404 Not Found")});
  HttpRequest request{.url = server.Url()};
  EXPECT_EQ(SendHttp(request).body, "found");
  EXPECT_THAT(server.request(), AllOf(HasSubstr("GET /x "), HasSubstr("User-Agent: Quorvex")));
  request.body = "line\nline";
  request.content_type = "text/plain";
  request.headers = {"Accept: */*"};
  EXPECT_EQ(SendHttp(request).body, "saved");
  EXPECT_THAT(server.request(),
              AllOf(HasSubstr("POST /x "), HasSubstr("Accept: */*"),
                    HasSubstr("Content-Type: text/plain"), HasSubstr("\r\n\r\nline\nline")));
  EXPECT_FALSE(SendHttp(request).Ok());
}

TEST(Http, PostsTheSameTextToAnAddressThatHasMoved) {
  for (const char* status : {"301 Moved Permanently", "302 Found", "307 Temporary Redirect"}) {
    Server server({Reply("", status, "Location: /y\r\n"), Reply("saved")});
    EXPECT_EQ(SendHttp({.url = server.Url(), .body = "word"}).body, "saved");
    EXPECT_THAT(server.request(), AllOf(HasSubstr("POST /y "), HasSubstr("\r\n\r\nword")));
  }
}

TEST(Http, HasLimits) {
  const std::string body(10'000, 'x');
  Server server({Reply(body), Reply(body), Reply(body).substr(0, 5'000)});
  HttpRequest request;
  request.url = server.Url();
  request.size_limit = body.size();
  EXPECT_EQ(SendHttp(request).body, body);
  request.size_limit = body.size() - 1;
  HttpReply reply = SendHttp(request);
  EXPECT_FALSE(reply.Ok());
  EXPECT_EQ(reply.body, "");
  EXPECT_FALSE(SendHttp(request).Ok());  // the reply is cut off

  asio::io_context context;
  tcp::acceptor silent(context, {asio::ip::address_v4::loopback(), 0});
  request.url = "http://127.0.0.1:" + std::to_string(silent.local_endpoint().port());
  request.time_limit = std::chrono::milliseconds(50);
  EXPECT_FALSE(SendHttp(request).Ok());
}

TEST(Http, RefusesOtherProtocols) {
  const TempFolder folder;
  const std::string file = "file://" + folder.Write("secret", "secret").native();
  EXPECT_FALSE(SendHttp({.url = file}).Ok());
  Server server({Reply("", "302 Found", "Location: " + file + "\r\n")});
  EXPECT_FALSE(SendHttp({.url = server.Url()}).Ok());
}

TEST(Http, ChecksCertificates) {
  const TempFolder folder;
  const std::string key = (folder / "key.pem").native(),
                    certificate = (folder / "cert.pem").native();
  const std::string command =
      "openssl req -x509 -newkey rsa:2048 -nodes -days 2 -subj /CN=test "
      "-addext subjectAltName=IP:127.0.0.1 -keyout " +
      key + " -out " + certificate + " 2>/dev/null";
  ASSERT_EQ(std::system(command.c_str()), 0);
  asio::ssl::context tls(asio::ssl::context::tls_server);
  tls.use_private_key_file(key, asio::ssl::context::pem);
  tls.use_certificate_file(certificate, asio::ssl::context::pem);

  Server server({Reply("unknown"), Reply("trusted"), Reply("wrong name")}, &tls);
  HttpRequest request;
  request.url = server.Url("https");
  EXPECT_EQ(SendHttp(request).status, 0);
  request.ca_file = certificate;
  EXPECT_EQ(SendHttp(request).body, "trusted");
  request.url.replace(request.url.find("127.0.0.1"), 9, "localhost");
  EXPECT_EQ(SendHttp(request).status, 0);
}

TEST(Http, EscapesQueries) {
  EXPECT_EQ(EscapeUrl("a b&c=\xC3\xA9~/?"), "a%20b%26c%3D%C3%A9~%2F%3F");
}

}  // namespace
}  // namespace quorvex
