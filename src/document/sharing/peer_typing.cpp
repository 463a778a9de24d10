#include "document/sharing/peer_typing.h"

#include "core/time/clock.h"
#include "document/editing/typing_gap.h"
#include "document/eng_doc.h"

namespace quorvex {

using namespace std::chrono_literals;

namespace {

/// After a longer pause, whoever else is there has seen the word.
constexpr auto kLongestPause = 3s;

}  // namespace

void PeerTyping::OnTyped(const std::u16string& user, const CDocHandle& first,
                         const CDocHandle& last) {
  Run typed{first, last, Clock::Get().Steady(), first.GetDocument().revision()};
  const auto earlier = by_user_.find(user);
  if (earlier != by_user_.end()) {
    const auto& [start, end, time, first_revision] = earlier->second;
    const bool goes_on = end.paragraph() == first.paragraph() &&
                         first.GetParagraph().text().PreviousText(first.index()) == end.index();
    if (goes_on && typed.time <= time + kLongestPause) {
      typed.first = start;
      typed.first_revision = first_revision;
    }
  }
  by_user_.insert_or_assign(user, typed);
}

void PeerTyping::OnBegun(const CDocHandle& at) {
  begun_.emplace(at);
  begun_paragraph_ = at.paragraph();
  begun_time_ = Clock::Get().Steady();
}

bool PeerTyping::IsBeingTyped(const CParagraph& paragraph) const {
  if (begun_paragraph_ != &paragraph || begun_->paragraph() != &paragraph) return false;
  CDocHandle end(*begun_);
  end.MoveToParagraphEnd();
  return Clock::Get().Steady() <= begun_time_ + kLongestPause || Find(LetterBefore(end));
}

const PeerTyping::Run* PeerTyping::Find(const CDocHandle& letter) const {
  const auto now = Clock::Get().Steady();
  for (const auto& [user, run] : by_user_) {
    const bool has_letter =
        letter.paragraph() == run.first.paragraph() && letter.paragraph() == run.last.paragraph() &&
        run.first.index() <= letter.index() && letter.index() <= run.last.index();
    if (has_letter && now <= run.time + kLongestPause) return &run;
  }
  return nullptr;
}

}  // namespace quorvex
