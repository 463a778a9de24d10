#pragma once

#include <chrono>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

struct HttpRequest {
  std::string url;
  std::string body;  ///< sent with POST unless empty
  std::string content_type = "application/x-www-form-urlencoded";
  std::vector<std::string> headers;
  std::string ca_file;  ///< certificates to trust in place of the system's
  std::chrono::milliseconds time_limit{10'000};
  std::size_t size_limit = 4 << 20;
  bool follows_redirects = true;
  bool uses_proxy = true;  ///< the one that the environment names
};

struct HttpReply {
  int status = 0;  ///< 0 when no answer came
  std::string body;
  std::string error;
  std::string status_text;  ///< "Not Found"; newer servers send none
  bool Ok() const { return status >= 200 && status < 300; }
};

/// Waits for the answer: call it on a worker thread. Certificates are checked, other protocols
/// than http and https refused.
HttpReply SendHttp(const HttpRequest& request);

/// For many requests to one server, which stays connected between them.
class HttpClient {
 public:
  HttpClient();
  ~HttpClient();

  /// As SendHttp, one at a time.
  HttpReply Send(const HttpRequest& request);
  /// Ends the request under way at once, and so every later one. From any thread.
  void Cancel();

 private:
  struct Connections;

  std::unique_ptr<Connections> connections_;
};

/// Makes a text safe as a part of a URL's query.
std::string EscapeUrl(std::string_view utf8);

}  // namespace quorvex
