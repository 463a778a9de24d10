#pragma once

#include <chrono>
#include <functional>
#include <future>
#include <optional>
#include <string>
#include <utility>

#include "core/net/http.h"
#include "realtime/links/output_link.h"

namespace quorvex {

/// What is known of a service of web captions. It outlasts the links to it.
struct WebCaptionService {
  int sequence = 0;                     ///< the number of the next request
  int numbers_end = 0;                  ///< the first number that isn't set aside for it
  std::chrono::seconds clock_offset{};  ///< how far this computer is ahead of it
  std::string error;                    ///< of the last request
};

/// Posts what is sent to a web address, one request at a time and each on a thread of its own. What
/// comes meanwhile goes with the next one. A request that gets no answer, or that the service can't
/// take at present, is made again with its number and the same text, as far as that may still be
/// read. Text over which the service breaks down each time, though it takes an empty entry between
/// two attempts, is left out in the end: all that follows would wait for it.
class WebCaptionLink : public OutputLink {
 public:
  using Report = std::function<void(const std::string& error)>;

  WebCaptionLink(std::string url, WebCaptionService& service, Report report);
  /// Cancels the request that is under way.
  ~WebCaptionLink() override;

  /// Scheme, host and port: all else may hold the user's key.
  std::string receiver() const override;
  std::string address() const override { return url_; }
  void Pump(Time now) override;
  State state() const override { return State::kConnected; }
  std::string DescribeFailure() const override { return failures_ > 0 ? service_.error : ""; }
  bool TakesBytes() const override;
  bool Send(std::string_view bytes) override;
  std::size_t waiting() const override { return pending_.size() + body_.size() + undelivered_; }
  bool GathersText() const override { return true; }
  std::size_t TakeUndelivered() override { return std::exchange(undelivered_, 0); }

 private:
  void PostCaption(const std::string& body);
  void TakeReply(const HttpReply& reply, Time now);
  void GiveBack();
  std::string LeaveOutKeys(std::string text) const;
  /// Whether the next request only finds out if the service takes anything.
  bool IsAsking() const { return doubtful_ > 0 && !is_well_; }
  void ReportError(const HttpReply& reply);

  const std::string url_;
  WebCaptionService& service_;
  const Report report_;

  std::string pending_;
  std::optional<Time> pending_since_;
  std::string body_;  ///< being posted, or waiting for an empty entry in its place
  std::size_t undelivered_ = 0;
  int failures_ = 0;             ///< of the last request
  std::size_t failed_size_ = 0;  ///< the service may have got that request: no other text joins it
  static constexpr int kMostBreakdowns = 4;
  int breakdowns_ = 0;        ///< of the service over the text that comes next
  std::size_t doubtful_ = 0;  ///< so much of that text may be the reason: it goes entry by entry
  bool is_well_ = false;      ///< the service has just taken an empty entry
  bool is_resting_ = false;
  bool has_kept_waiting_ = false;  ///< what comes now has been gathered during the last request
  Time next_attempt_{};
  int failed_status_ = 0;

  HttpClient client_;
  std::future<HttpReply> reply_;
};

}  // namespace quorvex
