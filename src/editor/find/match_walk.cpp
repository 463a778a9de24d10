#include "editor/find/match_walk.h"

#include <algorithm>
#include <utility>

#include "document/model/translation_moves.h"

namespace quorvex {
namespace {

/// The number of text units that a pattern matches. An "_" isn't counted, since it only makes the
/// next character a literal one.
int CountPatternUnits(std::u16string_view pattern) {
  int count = 0;
  for (std::size_t i = 0; i < pattern.size(); ++i, ++count) i += pattern[i] == u'_';
  return count;
}

}  // namespace

MatchWalk::MatchWalk(CFindObj criteria, const CDocHandle& from)
    : criteria_(std::move(criteria)), at_(from) {}

void MatchWalk::StepOff() {
  if (criteria_.backward) return;
  if (at_.IsAtParagraphEnd()) {
    paragraph_is_done_ = true;
  } else if (!criteria_.strokes.empty()) {
    const int index = at_.index();
    MoveToStroke(at_, at_.GetStrokeRange().end());
    if (at_.index() <= index) at_.SetCharIndex(index + 1);
  } else if (at_.IsBeforeParagraphStart()) {
    at_.MoveToParagraphStart();
  } else {
    at_.SkipToTextChar();
    if (!at_.IsAtParagraphEnd()) at_.MoveChars(1);
  }
}

void MatchWalk::Wrap() {
  paragraph_is_done_ = false;
  if (criteria_.backward) return at_.MoveToDocumentEnd();
  at_.MoveToDocumentStart();
  at_.SetBeforeParagraphStart();
}

void MatchWalk::Pass(const Match& match) {
  at_ = criteria_.backward ? match.start : match.end;
  if (match.text.empty()) StepOff();
}

std::optional<Match> MatchWalk::Next() {
  const bool backward = criteria_.backward;
  for (;;) {
    if (!paragraph_is_done_) {
      std::optional<Match> match = backward ? FindBackward() : FindForward();
      if (match) Pass(*match);
      if (match || criteria_.failed) return match;
    }
    CParagraph* const next = backward ? at_.GetParagraph().Previous() : at_.GetParagraph().Next();
    paragraph_is_done_ = next == nullptr;
    if (!next) return {};
    at_.MoveTo(*next, backward ? next->GetTextLength() : -1);
  }
}

std::optional<Match> MatchWalk::FindForward() {
  if (at_.IsBeforeParagraphStart()) {
    if (auto label = FindLabel()) return label;
  }
  if (criteria_.strokes.empty()) return FindFrom(std::max(at_.index(), 0));
  return at_.IsAtParagraphEnd() ? std::nullopt : FindFrom(at_.index());
}

std::optional<Match> MatchWalk::FindBackward() {
  if (at_.IsBeforeParagraphStart()) return {};
  const CodedText& text = at_.GetParagraph().text();
  if (!criteria_.strokes.empty()) {
    if (at_.IsAtParagraphEnd()) return FindFrom(at_.index());
    CDocHandle translation(at_);
    const int stroke = at_.GetStrokeRange().first;
    MoveToStroke(translation, stroke);
    return stroke == 0 ? std::nullopt : FindFrom(text.PreviousText(translation.index()));
  }
  const int last = text.PreviousText(at_.index());
  if (last >= 0) {
    if (auto match = FindFrom(criteria_.printable_only ? last : at_.index())) return match;
  }
  return FindLabel();
}

std::optional<Match> MatchWalk::FindLabel() const {
  if (!criteria_.strokes.empty()) return {};
  // The label of a print command holds its argument, which isn't text.
  const bool matches = criteria_.find_text.empty()
                           ? at_.GetParagraphFormat() == criteria_.format
                           : !at_.IsPrintCommand() && LabelMatches(at_, criteria_);
  if (!matches) return {};
  const CDocHandle label(at_.GetDocument(), at_.GetParagraph(), -1);
  return Match{label, label, {}, criteria_.replace_template};
}

std::optional<Match> MatchWalk::FindFrom(int index) {
  if (criteria_.strokes.empty() && criteria_.find_text.empty()) return {};
  const int hit = FindInParagraph(at_.GetParagraph(), criteria_, index);
  if (hit == kNotFound) return {};
  return criteria_.strokes.empty() ? MatchText(hit) : MatchStrokes(hit);
}

Match MatchWalk::MatchText(int index) const {
  CParagraph& paragraph = at_.GetParagraph();
  const CodedText& text = paragraph.text();
  const bool is_expression = criteria_.regular_expression;
  int end = index;
  int units = is_expression ? criteria_.match_length : CountPatternUnits(criteria_.find_text);
  for (; units > 0 && end < text.size(); --units) {
    end = (is_expression || criteria_.printable_only ? text.SkipCodes(end) : end) + 1;
  }
  return {{at_.GetDocument(), paragraph, index},
          {at_.GetDocument(), paragraph, end},
          paragraph.GetPlainText(index, end),
          is_expression ? criteria_.expanded_replacement : criteria_.replace_template};
}

/// A match for strokes. It covers all translations to which they belong.
Match MatchWalk::MatchStrokes(int stroke) const {
  const CParagraph& paragraph = at_.GetParagraph();
  Match match{at_, at_, {}, {}};
  MoveToStroke(match.start, stroke);
  if (match.start.GetStrokeRange().first != stroke) {
    const int before = paragraph.text().PreviousText(match.start.index());
    MoveToStroke(match.start, paragraph.GetStrokeNumberAt(before).first);
  }
  MoveToStroke(match.end, stroke + static_cast<int>(StrokeCount(criteria_.strokes)));
  match.text = paragraph.GetPlainText(std::max(match.start.index(), 0), match.end.index());
  return match;
}

}  // namespace quorvex
