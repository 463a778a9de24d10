#pragma once

#include <chrono>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

struct HttpRequest {
  std::string url;
  std::string body;  ///< if it isn't empty, the request is a POST with this body
  std::string content_type = "application/x-www-form-urlencoded";
  std::vector<std::string> headers;
  std::string ca_file;  ///< certificates to trust in place of the system's
  std::chrono::milliseconds time_limit{10'000};
  std::size_t size_limit = 4 << 20;
  bool follows_redirects = true;
  bool uses_proxy = true;  ///< use the proxy that the environment names
};

struct HttpReply {
  int status = 0;  ///< 0 when no answer came
  std::string body;
  std::string error;
  std::string status_text;  ///< such as "Not Found"; servers with newer protocols send none
  bool Ok() const { return status >= 200 && status < 300; }
};

/// Sends a request and waits for the answer, so it must be called on a worker thread. Certificates
/// are checked; protocols other than http and https are refused.
HttpReply SendHttp(const HttpRequest& request);

/// Sends requests over a connection that stays open between them, for many requests to one server.
class HttpClient {
 public:
  HttpClient();
  ~HttpClient();

  /// As SendHttp. Only one request at a time.
  HttpReply Send(const HttpRequest& request);
  /// Ends the present request at once, and makes every later one fail. May be called from any
  /// thread.
  void Cancel();

 private:
  struct Connections;

  std::unique_ptr<Connections> connections_;
};

/// Escapes a text so that it can stand in the query of a URL.
std::string EscapeUrl(std::string_view utf8);

}  // namespace quorvex
