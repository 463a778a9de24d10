#include "realtime/links/web_caption_link.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <utility>

#include "core/log.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

/// Words that come so close together share a request.
constexpr auto kGatheringTime = 50ms;
constexpr auto kFirstRetryDelay = 500ms;
constexpr int kMostDoublings = 3;
/// Services put up with a clock that is wrong by this much.
constexpr auto kHarmlessOffset = 50s;
constexpr std::size_t kMostLogged = 200;

/// An answer begins with the service's time: "2026-03-01T14:30:05.123". Zero without one.
std::chrono::seconds MeasureClockOffset(const std::string& answer) {
  constexpr int kFields = 6;
  std::tm time{};
  if (std::sscanf(answer.c_str(), "%4d-%2d-%2dT%2d:%2d:%2d", &time.tm_year, &time.tm_mon,
                  &time.tm_mday, &time.tm_hour, &time.tm_min, &time.tm_sec) != kFields) {
    return 0s;
  }
  time.tm_year -= 1900;
  time.tm_mon -= 1;
  const std::chrono::seconds offset(GetUnixTime() - timegm(&time));
  return std::chrono::abs(offset) > kHarmlessOffset ? offset : 0s;
}

/// Whether the service can't be reached, or can't take any text at present.
bool IsAway(const HttpReply& reply) {
  constexpr int kAnswers[] = {0, 408, 425, 429, 502, 503, 504};
  return std::ranges::find(kAnswers, reply.status) != std::end(kAnswers);
}

/// Whether the service has broken down over a request. It may do so over each one, as behind a
/// restart, or over just this text.
bool IsBreakdown(const HttpReply& reply) { return reply.status >= 500 && !IsAway(reply); }

/// The length of the first entry: a line with its time and one with its text.
std::size_t GetFirstEntry(std::string_view entries) {
  const std::size_t end = entries.find('\n', entries.find('\n') + 1);
  return end == entries.npos ? entries.size() : end + 1;
}

}  // namespace

WebCaptionLink::WebCaptionLink(std::string url, WebCaptionService& service, Report report)
    : url_(std::move(url)), service_(service), report_(std::move(report)) {}

WebCaptionLink::~WebCaptionLink() {
  client_.Cancel();
  if (reply_.valid()) reply_.wait();
}

std::string WebCaptionLink::receiver() const {
  const std::string address = url_.substr(0, url_.find('?'));
  return address.substr(address.rfind('@') + 1);
}

/// What comes during a request waits in the output's own queue.
bool WebCaptionLink::TakesBytes() const {
  const bool is_whole = failed_size_ > 0 && pending_.size() >= failed_size_;
  return !reply_.valid() && !is_resting_ && !is_whole;
}

bool WebCaptionLink::Send(std::string_view bytes) {
  if (!TakesBytes()) return false;
  pending_ += bytes;
  return true;
}

void WebCaptionLink::Pump(Time now) {
  if (reply_.valid()) {
    if (reply_.wait_for(0s) != std::future_status::ready) return;
    TakeReply(reply_.get(), now);
    has_kept_waiting_ = true;
    return;
  }
  if (now >= next_attempt_) is_resting_ = false;
  const Time since = std::exchange(has_kept_waiting_, false) ? now - kGatheringTime : now;
  if (pending_.empty()) return;
  if (!pending_since_) pending_since_ = since;
  if (now - *pending_since_ < kGatheringTime) return;
  pending_since_.reset();
  const std::size_t size = doubtful_ > 0 ? GetFirstEntry(pending_) : pending_.size();
  body_ = pending_.substr(0, size);
  pending_.erase(0, size);
  PostCaption(IsAsking() ? body_.substr(0, body_.find('\n')) + "\n\n" : body_);
}

void WebCaptionLink::PostCaption(const std::string& body) {
  HttpRequest request;
  request.url = NarrowToUtf8(url_) + (url_.find('?') == url_.npos ? "?seq=" : "&seq=") +
                IntToString(service_.sequence);
  request.body = body;
  request.content_type = "text/plain; charset=utf-8";
  request.headers = {"Accept: */*"};
  request.follows_redirects = !ToLowerCase(request.url).starts_with("https:");
  reply_ = std::async(std::launch::async, [this, request] { return client_.Send(request); });
}

void WebCaptionLink::TakeReply(const HttpReply& reply, Time now) {
  const bool is_breakdown = IsBreakdown(reply);
  if (IsAway(reply) || (is_breakdown && !is_well_)) {
    ReportError(reply);
    if (is_breakdown && ++breakdowns_ == kMostBreakdowns) doubtful_ = body_.size();
    next_attempt_ = now + kFirstRetryDelay * (1 << std::min(failures_++, kMostDoublings));
    return GiveBack();
  }
  ++service_.sequence;
  if (service_.clock_offset == 0s) service_.clock_offset = MeasureClockOffset(reply.body);
  if (IsAsking()) {
    is_well_ = true;
    next_attempt_ = now;
    return GiveBack();
  }
  if (reply.Ok()) {
    service_.error.clear();
  } else {
    ReportError(reply);
  }
  if (is_breakdown) report_("A word was left out of the captions: their service can't take it");
  doubtful_ -= std::min(doubtful_, body_.size());
  body_.clear();
  failures_ = 0;
  failed_size_ = 0;
  is_well_ = false;
  if (doubtful_ == 0) breakdowns_ = 0;
}

/// Returns the text to the output's queue, where it can still be hidden.
void WebCaptionLink::GiveBack() {
  failed_size_ = body_.size();
  undelivered_ = body_.size() + pending_.size();
  body_.clear();
  pending_.clear();
  is_resting_ = true;
}

/// Tells of an error once, however many requests meet with it.
void WebCaptionLink::ReportError(const HttpReply& reply) {
  const bool is_new = service_.error.empty() || reply.status != failed_status_;
  failed_status_ = reply.status;
  const std::string reason =
      reply.status == 0 ? reply.error : IntToString(reply.status) + ' ' + reply.status_text;
  service_.error = "HTTP error: " + Utf8ToNarrow(reason);
  if (!is_new) return;
  WriteLog(service_.error + ' ' + reply.body.substr(0, kMostLogged));
  report_(service_.error);
}

}  // namespace quorvex
