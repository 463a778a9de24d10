#include "document/notes/chosen_texts.h"

#include <algorithm>
#include <functional>

#include "core/language/language_rules.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/editing/ai_items.h"
#include "document/job/marks_of_strokes.h"
#include "document/model/stroke_identity.h"

namespace quorvex {
namespace {

constexpr int kNone = -1;

using Choice = ChosenTexts::Choice;

/// What a translation shows.
struct Shown {
  Choice choice = Choice::kOfProgram;
  std::vector<std::string> texts = {};
};

bool IsTypedAt(const CParagraph& paragraph, int index) {
  return index != kNone && IsTypedText(paragraph.GetRunAttributesAt(index).type);
}

std::string ReadText(const CParagraph& paragraph, int from, int to) {
  std::u16string text;
  const CodedText& letters = paragraph.text();
  for (int i = letters.SkipCodes(from); i < to; i = letters.NextText(i)) text += letters.At(i);
  std::ranges::replace(text, kLockSpace, u' ');
  return TrimBlanks(WStringToStdString(text));
}

/// The words that somebody has typed in place of a translation's own, which he has deleted. They
/// stand before its strokes, perhaps behind others that he has typed there.
Shown ReadTypedOver(const CParagraph& paragraph, const TextOfStrokes& translation) {
  constexpr std::size_t kMostWords = 5;
  const CodedText& letters = paragraph.text();
  int from = translation.from;
  while (IsTypedAt(paragraph, letters.PreviousText(from))) from = letters.PreviousText(from);
  Shown shown{Choice::kTyped};
  std::string text = ReadText(paragraph, from, translation.to);
  while (!text.empty() && shown.texts.size() < kMostWords) {
    shown.texts.push_back(text);
    const std::size_t blank = text.find(' ');
    text = blank == std::string::npos ? "" : TrimBlanks(text.substr(blank));
  }
  return shown;
}

Shown ReadShown(const CParagraph& paragraph, const TextOfStrokes& translation) {
  const CodedText& letters = paragraph.text();
  int first = kNone, last = kNone;
  for (int i = letters.SkipCodes(translation.from); i < translation.to; i = letters.NextText(i)) {
    const bool is_own = IsStrokeText(paragraph.GetRunAttributesAt(i).type);
    if (!is_own || IsSpaceOrLockspace(letters.At(i))) continue;
    if (first == kNone) first = i;
    last = i;
  }
  if (first == kNone) return ReadTypedOver(paragraph, translation);
  // He may have typed its first letter anew, or the last one.
  const auto belongs_to_word = [&](int i) {
    return IsTypedAt(paragraph, i) && IsWordChar(letters.At(i));
  };
  int from = first, to = letters.NextText(last);
  while (belongs_to_word(letters.PreviousText(from))) from = letters.PreviousText(from);
  while (to < letters.size() && belongs_to_word(to)) to = letters.NextText(to);
  Shown shown{
      .texts = {ReadText(paragraph, from, to), ReadText(paragraph, first, letters.NextText(last))}};
  if (shown.texts.back().starts_with('\\')) return shown;
  for (int i = from; i < to; i = letters.NextText(i)) {
    const int type = paragraph.GetRunAttributesAt(i).type;
    if (type == kUserSelected) return {Choice::kByDigit, std::move(shown.texts)};
    const bool is_unclear =
        type == kRedactedText || (type == kPlainText && IsDigitChar(letters.At(i)));
    if (IsTypedText(type)) {
      shown.choice = Choice::kTyped;
    } else if (is_unclear && shown.choice == Choice::kOfProgram) {
      shown.choice = Choice::kUnclear;
    }
  }
  return shown;
}

/// Goes through all strokes of a transcript, with the translation to which they belong.
void ForEachStroke(
    const CEngDoc& transcript,
    const std::function<void(const ParagraphUnit& stroke, int number, const CParagraph& paragraph,
                             const TextOfStrokes& translation)>& use) {
  int before = 0;
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    for (const TextOfStrokes& each : ReadTextOfStrokes(*at)) {
      const StrokeRange strokes = each.GetWriters();
      for (int i = strokes.first; i < std::min(strokes.end(), at->CountEntries()); ++i) {
        use(at->GetStrokeUnit(i), before + at->FindEntryStart(i), *at, each);
      }
    }
    before += at->GetUnitCount();
  }
}

/// The alternative that has become a number or a part of one, if only one can have.
int FindNumber(std::string_view conflict) {
  const auto is_number = [](const std::string& text) {
    return IsDigitChar(text.front()) ||
           std::ranges::count(GetLanguageRules().numbers.words, text) > 0;
  };
  int found = 0;
  int number = 0;
  for (const std::string& text : ConflictAlternatives(conflict)) {
    ++number;
    if (text.empty() || !is_number(text)) continue;
    if (found > 0) return 0;
    found = number;
  }
  return found;
}

}  // namespace

ChosenTexts::ChosenTexts(const CEngDoc& transcript) {
  ForEachStroke(transcript, [this](const ParagraphUnit& stroke, int number,
                                   const CParagraph& paragraph, const TextOfStrokes& translation) {
    Shown shown = ReadShown(paragraph, translation);
    if (shown.choice == Choice::kOfProgram || shown.texts.empty()) return;
    places_[IdentifyStroke(stroke)].push_back({number, shown.choice, std::move(shown.texts)});
  });
}

void ChosenTexts::CompareWith(const CEngDoc& given) {
  ForEachStroke(given, [this](const ParagraphUnit& stroke, int number, const CParagraph& paragraph,
                              const TextOfStrokes& translation) {
    auto* const place = const_cast<Place*>(FindPlace(stroke, number));
    if (!place || place->choice != Choice::kUnclear) return;
    const Shown shown = ReadShown(paragraph, translation);
    const bool is_same = !shown.texts.empty() && shown.texts.back() == place->texts.back();
    place->choice = is_same ? Choice::kOfProgram : Choice::kTyped;
  });
}

int ChosenTexts::Find(const ParagraphUnit& stroke, int number, std::string_view conflict) const {
  const Place* const place = FindPlace(stroke, number);
  if (!place || place->choice <= Choice::kUnclear) return 0;
  for (const std::string& text : place->texts) {
    if (const int found = FindAlternative(conflict, text)) return found;
  }
  const std::string& own = place->texts.back();
  if (std::ranges::any_of(own, IsDigitChar)) return FindNumber(conflict);
  if (place->choice != Choice::kByDigit) return 0;
  const std::vector<std::string> alternatives = ConflictAlternatives(conflict);
  const auto changed = std::ranges::find_if(
      alternatives, [&own](const std::string& text) { return RateAlternative(text, own) > 0; });
  return changed == alternatives.end() ? 0 : static_cast<int>(changed - alternatives.begin()) + 1;
}

/// Another day may have the same stroke at the same time. Without times, many are alike, and only
/// those count that stand in the same place.
const ChosenTexts::Place* ChosenTexts::FindPlace(const ParagraphUnit& stroke, int number) const {
  const std::string identity = IdentifyStroke(stroke);
  const auto found = places_.find(identity);
  if (found == places_.end()) return nullptr;
  const std::vector<Place>& places = found->second;
  const auto same = std::ranges::find(places, number, &Place::number);
  if (same != places.end()) return &*same;
  return FrameOfDay(identity) == 0 ? nullptr : &places.front();
}

}  // namespace quorvex
