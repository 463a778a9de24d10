#include "realtime/captions/out_google.h"

#include <algorithm>
#include <ctime>
#include <utility>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "document/eng_doc.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

/// After so long without text an empty entry is sent: a service that hears nothing for much longer
/// ends the captions.
constexpr auto kLongestSilence = 10s;

/// `text` is UTF-8.
std::string MakeEntryText(std::string_view text) {
  std::string entry(text);
  std::ranges::replace_if(
      entry, [](unsigned char c) { return c < ' '; }, ' ');
  ReplaceAll(entry, "\u00B6", "\u266A");  // captioners write it for a note of music
  return entry;
}

}  // namespace

std::unique_ptr<OutputLink> COutGoogle::MakeLink(std::string_view /*job_name*/) {
  last_entry_ = Clock::Get().Steady();
  service_->error.clear();
  return std::make_unique<WebCaptionLink>(TrimBlanks(settings().header), *service_,
                                          [&host = host()](const std::string& error) {
                                            if (host.show_server_message)
                                              host.show_server_message(error);
                                          });
}

std::string COutGoogle::ToBytes(std::u16string_view text) const { return WideToUtf8(text); }

void COutGoogle::Send(std::string_view text) { SendPiece(NarrowToUtf8(text)); }

void COutGoogle::SendPiece(std::string_view text) {
  if (!text.empty()) SendEntry(MakeEntryText(text));
}

void COutGoogle::SendText(std::string_view text) {
  const std::string head = std::exchange(waiting_head_, {}).value_or("");
  // It isn't a part of the word, which may be redacted before it leaves.
  if (!head.empty()) COutReal::Send(MakeStamp() + '\n' + MakeEntryText(head) + '\n');
  SendPiece(text);
}

std::optional<std::string> COutGoogle::MakeWord(std::string_view letters) const {
  return MakeEntryText(letters);
}

void COutGoogle::NewLine() {
  if (line_.is_by_line) SendWaitingHead();  // its name has to be read without words
  waiting_head_.reset();
  Send("<br>");
}

void COutGoogle::WriteText(std::string_view text, bool always) {
  if (always) {
    waiting_head_ = text;
  } else {
    SendPiece(text);
  }
}

void COutGoogle::SendWaitingHead() {
  const bool names = waiting_head_ && waiting_head_->find_first_not_of(' ') != std::string::npos;
  if (names) live_switch().NoteSpeaker();
  SendText({});
}

void COutGoogle::TakeBackWaitingHead() {
  waiting_head_.reset();
  line_.is_row_free = true;
}

void COutGoogle::Reset() {
  live_switch().HideLoneLabels();
  waiting_head_.reset();
  COutReal::Reset();
}

void COutGoogle::DoTimedWork(Time now) {
  // A colleague may write for the same readers until output is on again.
  if (line_.last_output && IsLeaving(now, *line_.last_output)) {
    waiting_head_.reset();
    live_switch().ForgetLoneName();
    live_switch().GoOnBehindOthers();
  }
  if (wire() && wire()->waiting() == 0 && now - last_entry_ > kLongestSilence) SendEntry({});
}

void COutGoogle::SendEntry(std::string_view text) {
  last_entry_ = Clock::Get().Steady();
  COutReal::Send(MakeStamp() + '\n');
  SendSaid(text);
  COutReal::Send("\n");
}

/// The time of an entry: "2026-03-01T14:30:05.007", in UTC by the service's clock. The job's offset
/// leads from a word back to the moment when it was spoken.
std::string COutGoogle::MakeStamp() const {
  using std::chrono::floor, std::chrono::milliseconds, std::chrono::seconds;
  auto now = Clock::Get().Now() - service_->clock_offset;
  if (position()) {
    now += std::chrono::duration_cast<seconds>(
        milliseconds(position()->GetDocument().header().layout.timecode_offset));
  }
  const auto whole = floor<seconds>(now);
  const std::time_t time = std::chrono::system_clock::to_time_t(whole);
  std::tm utc{};
  gmtime_r(&time, &utc);
  const std::string with_zeros = IntToString(floor<milliseconds>(now - whole + 1s).count());
  return FormatDateTimeText("%Y-%m-%dT%H:%M:%S.", utc) + with_zeros.substr(1);
}

}  // namespace quorvex
