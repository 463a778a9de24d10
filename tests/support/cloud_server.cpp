#include "support/cloud_server.h"

#include "core/text/code_page.h"
#include "core/text/surrogates.h"

namespace quorvex {

namespace asio = boost::asio;
using asio::ip::tcp;
using nlohmann::json;

CloudServer::CloudServer()
    : thread_([this] {
        for (;;) {
          boost::system::error_code error;
          tcp::socket socket = acceptor_.accept(error);
          const std::lock_guard lock(mutex_);
          if (error || is_ending_) return;
          Serve(socket);
        }
      }) {}

CloudServer::~CloudServer() {
  {
    const std::lock_guard lock(mutex_);
    is_ending_ = true;
  }
  boost::system::error_code ignored;
  tcp::socket(context_).connect(acceptor_.local_endpoint(), ignored);
  thread_.join();
}

std::string CloudServer::Address() const {
  return "http://127.0.0.1:" + std::to_string(acceptor_.local_endpoint().port());
}

void CloudServer::AnswerNext(int status, std::string body) {
  const std::lock_guard lock(mutex_);
  forced_.emplace_back(status, std::move(body));
}

void CloudServer::Put(const std::string& name, std::u16string text) {
  const std::lock_guard lock(mutex_);
  files_[name] = std::move(text);
}

std::map<std::string, std::u16string> CloudServer::files() const {
  const std::lock_guard lock(mutex_);
  return files_;
}

std::vector<json> CloudServer::requests() const {
  const std::lock_guard lock(mutex_);
  return requests_;
}

void CloudServer::Serve(tcp::socket& socket) {
  constexpr std::string_view kLength = "Content-Length: ";
  boost::system::error_code error;
  std::string sent;
  const std::size_t head = asio::read_until(socket, asio::dynamic_buffer(sent), "\r\n\r\n", error);
  if (error || !sent.starts_with("POST /trellislink ")) return;
  const std::size_t whole = head + std::stoul(sent.substr(sent.find(kLength) + kLength.size()));
  asio::read(socket, asio::dynamic_buffer(sent), asio::transfer_exactly(whole - sent.size()),
             error);
  if (error) return;
  requests_.push_back(json::parse(sent.substr(head)));

  std::pair<int, std::string> reply;
  if (forced_.empty()) {
    reply = {200, Answer(requests_.back()).dump()};
  } else {
    reply = std::move(forced_.front());
    forced_.pop_front();
  }
  if (reply.first == 0) return;
  const std::string text = "HTTP/1.1 " + std::to_string(reply.first) +
                           " Said so\r\nConnection: close\r\n" + std::string(kLength) +
                           std::to_string(reply.second.size()) + "\r\n\r\n" + reply.second;
  asio::write(socket, asio::buffer(text), error);
}

json CloudServer::Answer(const json& request) {
  constexpr std::size_t kChunk = 50'000;
  const std::string function = request["func"];
  const std::string name = request.value("sessionid", "");
  const int position = std::stoi(request.value("streampos", "0"));
  const std::string stream = request.value("stream", "");
  json reply{{"func", function}, {"status", 0}};
  const bool needs_file = function != "listfiles" && function != "savefile";
  if (request["password"] != kPassword || (needs_file && !files_.contains(name))) {
    reply["status"] = 1;
    reply["err"] = request["password"] != kPassword ? "NOT_FOUND" : "no such file";
  } else if (function == "listfiles") {
    reply["sessionlist"] = json::array();
    for (auto file = files_.rbegin(); file != files_.rend(); ++file) {
      reply["sessionlist"].push_back(file->first);
    }
  } else if (function == "savefile" && position < 0) {
    files_[name] = std::exchange(arriving_, {});
    reply["streampos"] = "-1";
  } else if (function == "savefile") {
    arriving_ = arriving_.substr(0, static_cast<std::size_t>(position)) + Utf8ToWide(stream);
    reply["streampos"] = std::to_string(arriving_.size());
  } else if (function == "loadfile") {
    std::u16string chunk = files_[name].substr(static_cast<std::size_t>(position), kChunk);
    if (chunk.size() > 1 && IsHighSurrogate(chunk.back())) chunk.pop_back();
    reply["stream"] = WideToUtf8(chunk);
    reply["streampos"] = std::to_string(static_cast<std::size_t>(position) + chunk.size());
  } else {
    if (function == "renamefile") files_[stream] = files_[name];
    files_.erase(name);
  }
  return reply;
}

}  // namespace quorvex
