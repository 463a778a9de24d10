#pragma once

#include <boost/asio.hpp>
#include <deque>
#include <map>
#include <mutex>
#include <nlohmann/json.hpp>
#include <string>
#include <thread>
#include <vector>

namespace quorvex {

/// Plays the cloud file service on a loopback port. Its one user has the password `kPassword`.
class CloudServer {
 public:
  static constexpr char kPassword[] = "open sesame";

  CloudServer();
  ~CloudServer();

  std::string Address() const;
  /// Answers the next request with this. Status 0 closes the connection without an answer.
  void AnswerNext(int status, std::string body);
  void Put(const std::string& name, std::u16string text);
  std::map<std::string, std::u16string> files() const;
  std::vector<nlohmann::json> requests() const;

 private:
  void Serve(boost::asio::ip::tcp::socket& socket);
  nlohmann::json Answer(const nlohmann::json& request);

  boost::asio::io_context context_;
  boost::asio::ip::tcp::acceptor acceptor_{context_, {boost::asio::ip::address_v4::loopback(), 0}};
  mutable std::mutex mutex_;
  std::deque<std::pair<int, std::string>> forced_;
  std::map<std::string, std::u16string> files_;
  std::u16string arriving_;
  std::vector<nlohmann::json> requests_;
  bool is_ending_ = false;
  std::thread thread_;
};

}  // namespace quorvex
