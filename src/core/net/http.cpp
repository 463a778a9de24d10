#include "core/net/http.h"

#include <atomic>
#include <cstdlib>
#include <memory>

#include <curl/curl.h>

#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

struct Answer {
  std::string body;
  std::size_t size_limit;
};

/// Takes a piece of the answer. A return value below `size` makes libcurl end the transfer.
std::size_t TakeBody(char* data, std::size_t, std::size_t size, void* to) {
  auto& answer = *static_cast<Answer*>(to);
  if (answer.body.size() + size > answer.size_limit) return 0;
  answer.body.append(data, size);
  return size;
}

/// Keeps the "Not Found" of a line "HTTP/1.1 404 Not Found".
std::size_t TakeStatusText(char* data, std::size_t, std::size_t size, void* to) {
  std::string_view line(data, size);
  if (!line.starts_with("HTTP/")) return size;
  line = line.substr(0, line.find_first_of("\r\n"));
  const std::size_t blank = line.find(' ', line.find(' ') + 1);
  *static_cast<std::string*>(to) = blank == line.npos ? "" : line.substr(blank + 1);
  return size;
}

struct FreeList {
  void operator()(curl_slist* list) const { curl_slist_free_all(list); }
};
using HeaderList = std::unique_ptr<curl_slist, FreeList>;

void Add(HeaderList& list, const std::string& header) {
  list.reset(curl_slist_append(list.release(), header.c_str()));
}

HeaderList HeadersOf(const HttpRequest& request) {
  HeaderList headers;
  for (const std::string& header : request.headers) Add(headers, header);
  if (!request.body.empty()) {
    Add(headers, "Content-Type: " + request.content_type);
    Add(headers, "Expect:");  // don't wait for the server's go-ahead to send the body
  }
  return headers;
}

}  // namespace

struct HttpClient::Connections {
  Connections() {
    static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
    if (started == CURLE_OK) pool = curl_multi_init();
  }
  ~Connections() { curl_multi_cleanup(pool); }

  CURLcode Perform(CURL* curl) {
    constexpr int kLongestWait = 1000;  // milliseconds
    curl_multi_add_handle(pool, curl);
    int count = 0;
    while (!cancelled && curl_multi_perform(pool, &count) == CURLM_OK && count > 0) {
      curl_multi_poll(pool, nullptr, 0, kLongestWait, nullptr);
    }
    const CURLMsg* done = curl_multi_info_read(pool, &count);
    const CURLcode result = done ? done->data.result : CURLE_ABORTED_BY_CALLBACK;
    curl_multi_remove_handle(pool, curl);
    return result;
  }

  CURLM* pool = nullptr;
  std::atomic<bool> cancelled = false;
};

HttpClient::HttpClient() : connections_(std::make_unique<Connections>()) {}

HttpClient::~HttpClient() = default;

void HttpClient::Cancel() {
  connections_->cancelled = true;
  curl_multi_wakeup(connections_->pool);
}

HttpReply SendHttp(const HttpRequest& request) { return HttpClient().Send(request); }

HttpReply HttpClient::Send(const HttpRequest& request) {
  const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> owner(curl_easy_init(),
                                                                  curl_easy_cleanup);
  CURL* curl = owner.get();
  if (connections_->pool == nullptr || curl == nullptr)
    return {.error = "The network library failed."};

  const HeaderList headers = HeadersOf(request);
  Answer answer{{}, request.size_limit};
  std::string status_text;
  char error[CURL_ERROR_SIZE] = "";
  const bool secure = ToLowerCase(request.url.substr(0, 6)) == "https:";

  curl_easy_setopt(curl, CURLOPT_URL, request.url.c_str());
  curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, secure ? "https" : "http,https");
  curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, request.follows_redirects ? 1L : 0L);
  if (!request.uses_proxy) curl_easy_setopt(curl, CURLOPT_PROXY, "");
  curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 5L);
  // Whoever has moved still wants the body.
  curl_easy_setopt(curl, CURLOPT_POSTREDIR, long{CURL_REDIR_POST_301 | CURL_REDIR_POST_302});
  curl_easy_setopt(curl, CURLOPT_USERAGENT, "Quorvex");
  curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers.get());
  curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, static_cast<long>(request.time_limit.count()));
  curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(curl, CURLOPT_ERRORBUFFER, error);
  curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, TakeBody);
  curl_easy_setopt(curl, CURLOPT_WRITEDATA, &answer);
  curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, TakeStatusText);
  curl_easy_setopt(curl, CURLOPT_HEADERDATA, &status_text);
  curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);  // don't wait for a name server that hangs
  const char* const trusted =
      request.ca_file.empty() ? std::getenv("SSL_CERT_FILE") : request.ca_file.c_str();
  if (trusted) curl_easy_setopt(curl, CURLOPT_CAINFO, trusted);
  if (!request.body.empty()) {
    curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE,
                     static_cast<curl_off_t>(request.body.size()));
    curl_easy_setopt(curl, CURLOPT_POSTFIELDS, request.body.data());
  }

  const CURLcode result = connections_->Perform(curl);
  // An answer that has broken off counts as none.
  if (result != CURLE_OK) return {.error = *error ? error : curl_easy_strerror(result)};
  long status = 0;
  curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
  return {static_cast<int>(status), std::move(answer.body), {}, std::move(status_text)};
}

std::string EscapeUrl(std::string_view utf8) {
  constexpr std::string_view kPlain = "-._~";
  std::string escaped;
  for (const char c : utf8) {
    const bool letter = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
    if (letter || IsDigitChar(c) || kPlain.find(c) != kPlain.npos) {
      escaped += c;
    } else {
      escaped += '%' + ByteToHex(c);
    }
  }
  return escaped;
}

}  // namespace quorvex
