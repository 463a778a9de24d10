#include "document/editing/unfinished_text.h"

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/recent_strokes.h"
#include "document/editing/typing_gap.h"

namespace quorvex {

bool UnfinishedText::Text::Holds(const CParagraph& paragraph, int index) const {
  if (&paragraph != first.paragraph()) return false;
  return is_aside || (index >= first.index() && index <= last.index());
}

void UnfinishedText::OnTyped(const CDocHandle& at) {
  if (at.GetDocument().GetAirMark() == AirMark::kOffAir) return;
  const CDocHandle letter = LetterBefore(at);
  const bool is_aside = !TakesTestimony(at);
  time_ = Clock::Get().Steady();
  is_finished_ = is_aside && IsOneOf(letter.GetChar(), u")]");
  if (!texts.empty()) {
    Text& text = texts.back();
    const bool goes_on = text.Holds(letter.GetParagraph(), letter.index()) ||
                         (letter.index() >= 0 && LetterBefore(letter) == text.last);
    if (goes_on && letter.index() >= 0) {
      text.last = letter;
      return;
    }
    if (LetterBefore(text.first) == letter) texts.pop_back();  // all of it was erased
  }
  // Letters that are added to a word or heading which has gone out are a correction of that.
  const CDocHandle before = LetterBefore(letter);
  const bool begins_text = before.index() < 0 || (!is_aside && letter.GetChar() == u' ') ||
                           (!is_aside && before.GetChar() == u' ');
  if (letter.index() >= 0 && begins_text) texts.push_back({letter, letter, is_aside});
}

bool UnfinishedText::IsGoingOn() {
  using std::chrono::milliseconds;
  if (texts.empty() || is_finished_) return false;
  const bool is_aside = texts.back().is_aside;
  const auto pause = Clock::Get().Steady() - time_;
  // Whoever types a word herself and writes on has finished it.
  const RecentStrokes& strokes = texts.back().first.GetDocument().Get<RecentStrokes>();
  is_finished_ = pause > milliseconds(is_aside ? 10'000 : 2000) ||
                 strokes.MayFollow(time_, milliseconds(is_aside ? 1000 : 300));
  return !is_finished_;
}

}  // namespace quorvex
