#include "realtime/links/web_caption_link.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <ctime>
#include <utility>

#include "core/log.h"
#include "core/text/base64.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "settings/user_set.h"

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

/// So many numbers are set aside at a time.
constexpr int kSetAside = 1000;

/// Sets the next numbers of requests to an address aside and returns the first. A service drops
/// what comes with a number that it has had, so no other run of the program uses these, however
/// this one ends.
int SetNumbersAside(const std::string& url) {
  constexpr std::string_view kSection = "Web captions";
  constexpr std::string_view kNumbers = "Numbers";
  constexpr std::size_t kMostAddresses = 50;
  Profile& profile = GetUserSet().profile;
  // The address itself is the user's key.
  const std::string name = std::to_string(std::hash<std::string>()(url)) + ' ';
  int first = 0;
  std::vector<std::string> kept = SplitString(profile.ReadText(kSection, kNumbers), ';');
  std::erase_if(kept, [&](const std::string& entry) {
    if (entry.starts_with(name)) first = StringToInt(entry.substr(name.size()));
    return entry.empty() || entry.starts_with(name);
  });
  kept.insert(kept.begin(), name + IntToString(first + kSetAside));
  kept.resize(std::min(kept.size(), kMostAddresses));
  (void)profile.WriteText(kSection, kNumbers, JoinStrings(kept, ';'));
  return first;
}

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
  const std::size_t scheme = url_.find("://");
  const std::size_t begin = scheme == url_.npos ? 0 : scheme + 3;
  const std::string host = url_.substr(begin, url_.find_first_of("/?#", begin) - begin);
  return url_.substr(0, begin) + host.substr(host.rfind('@') + 1);
}

/// Services repeat the address in pages about errors, perhaps written otherwise. Only its runs of
/// letters and digits stay the same.
std::string WebCaptionLink::LeaveOutKeys(std::string text) const {
  const std::string shown = receiver();
  std::vector<std::string> keys(1);
  for (std::size_t i = 0; i < url_.size(); ++i) {
    if (std::isalnum(static_cast<unsigned char>(url_[i]))) {
      keys.back() += url_[i];
      continue;
    }
    if (url_[i] == '%') i += 2;  // an escaped character
    keys.emplace_back();
  }
  // The login is sent in another form.
  const std::size_t at = std::min(url_.find('@'), url_.size());
  const std::size_t login = url_.rfind('/', at) + 1;
  keys.push_back(EncodeBase64(std::string_view(url_).substr(login, at - login)));
  std::ranges::sort(keys, std::ranges::greater(), &std::string::size);  // one may hold another
  for (const std::string& key : keys) {
    if (key.size() > 1 && shown.find(key) == shown.npos) ReplaceAll(text, key, "...");
  }
  return text;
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
  if (service_.sequence == service_.numbers_end) {
    service_.sequence = SetNumbersAside(url_);
    service_.numbers_end = service_.sequence + kSetAside;
  }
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
  service_.error = "HTTP error: " + LeaveOutKeys(Utf8ToNarrow(reason));
  if (!is_new) return;
  WriteLog(service_.error + ' ' + LeaveOutKeys(reply.body).substr(0, kMostLogged));
  report_(service_.error);
}

}  // namespace quorvex
