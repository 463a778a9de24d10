#include "translation/globals/global.h"

#include <algorithm>
#include <ranges>

#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/pending_changes.h"
#include "document/eng_doc.h"
#include "document/job/source_entries.h"
#include "document/model/abbreviations.h"
#include "document/model/name_places.h"
#include "document/model/names_in_labels.h"
#include "document/model/paragraph_label.h"
#include "document/model/redaction.h"
#include "document/model/speakers.h"
#include "document/model/stroke_order.h"
#include "document/search/search.h"
#include "string_ids/editor.h"
#include "translation/globals/guests_global.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"

namespace quorvex {

namespace {

std::string KeyWithLayout(const DixEntry& entry) {
  return entry.key + static_cast<char>(entry.GetLayout());
}

CFindObj WholeWords(std::u16string_view text) {
  CFindObj search;
  for (const char16_t c : text) {
    if (c == u'#' || c == u'?' || c == u'_') search.find_text += u'_';
    search.find_text += c;
  }
  search.word_start = search.word_end = search.printable_only = true;
  search.case_sensitive = ToLowerW(text) != text;
  return search;
}

std::string AsCompared(std::u16string_view words) {
  return TrimBlanks(WStringToStdString(ToLowerW(words)));
}

/// Renames the speakers whom the paragraph's label names. Otherwise their next stroke would write
/// the old name.
void RenameSpeakersOf(CEngDoc& document, const CParagraph& paragraph, const GlobalRun& run) {
  const std::u16string label = document.GetPghLabel(paragraph.GetLabel());
  const int strokes = run.both_ways ? 0 : CountStrokesBefore(paragraph);
  for (const std::string& listed : ListShownNames(document.header())) {
    const std::u16string name = WithNamesOfLabels(document, listed);
    std::u16string new_name = name;
    if (!ReplaceAllW(new_name, run.find_text, run.new_text, true)) continue;
    if (RenameInLabel(document.header(), label, name, new_name) == label) continue;
    KeepNameForLabels(document, new_name);
    const std::vector<SpeakerEntry> before = document.header().speakers;
    RenameSpeaker(document, listed, WStringToStdString(new_name), strokes);
    if (document.header().speakers == before) continue;
    if (CTranThread* const session = GetTranslationSession(document)) session->KeepStateNow();
  }
}

/// The document's last strokes, however many paragraphs they have begun.
std::vector<ParagraphUnit> ReadLastStrokes(const CEngDoc& document, int count) {
  std::vector<ParagraphUnit> strokes;
  const CParagraph* paragraph = &document.GetLastParagraph();
  for (; paragraph && std::ssize(strokes) < count; paragraph = paragraph->Previous()) {
    for (int i = paragraph->CountEntries(); i > 0; --i) {
      strokes.push_back(paragraph->GetStrokeUnit(i - 1));
    }
  }
  std::ranges::reverse(strokes);
  return strokes;
}

/// The strokes with which the entries that wait go on, as "dollars" does behind that of "Doe".
std::unordered_set<int> FindJoints(const CTranInfo& stage, int taken) {
  std::unordered_set<int> joints;
  int end = taken;
  for (const auto& kept : std::views::reverse(stage.GetLastEntries(stage.GetHeldStrokes()))) {
    const int begin = end - kept.entry.strokes;
    for (int stroke = begin + 1; stroke < end; ++stroke) joints.insert(stroke);
    end = begin;
  }
  return joints;
}

}  // namespace

// Finding strokes ---------------------------------------------------------------------------------

void StenoGlobals::Add(const DixEntry& outline, Replacement replacement) {
  if (outline.key.empty()) return;
  replacements_[KeyWithLayout(outline)] = std::move(replacement);
  first_strokes_.insert(KeysAt(outline.key, 0));
  longest_key_ = std::max(longest_key_, outline.key.size());
}

std::optional<StenoGlobals::Match> StenoGlobals::Find(const Place& from,
                                                      bool with_corrected) const {
  CEngDoc& document = from.at.GetDocument();
  CParagraph& paragraph = from.at.GetParagraph();
  std::optional<Translation> entry = FindTranslation(paragraph, from.at.index());
  if (entry) entry = FirstEntry(document, *entry);
  int stroke = 0;
  for (const ParagraphUnit& unit : paragraph.units().all()) {
    if (!unit.IsCounted()) continue;
    const int number = stroke++;
    if (number < from.passed || !first_strokes_.contains(unit.keys)) continue;
    while (entry && entry->paragraph == &paragraph && entry->strokes.first < number) {
      entry = NextEntry(document, *entry);
    }
    if (!entry || entry->paragraph != &paragraph) break;
    if (entry->strokes.first != number) continue;
    if (auto match = MatchAt(document, *entry, with_corrected)) return match;
  }
  return {};
}

StenoGlobals::Place StenoGlobals::FindPlace(CEngDoc& document, int stroke) {
  const Translation last = TranslationOfStroke(&document.GetFirstParagraph(), stroke - 1);
  const int passed = stroke - CountStrokesUpTo(last.paragraph->Previous());
  if (passed < last.strokes.end()) {
    return {CDocHandle(document, *last.paragraph, last.start), passed};
  }
  return {CDocHandle(document, *last.paragraph, last.end)};
}

std::optional<StenoGlobals::Match> StenoGlobals::MatchAt(CEngDoc& document,
                                                         const Translation& first,
                                                         bool with_corrected) const {
  std::optional<Match> longest;
  DixEntry collected;
  bool is_visible = false;
  bool may_show_elsewhere = false;
  const bool is_marked = first.paragraph->GetStrokeUnit(first.strokes.first) == marked_;
  for (std::optional<Translation> last = first; last; last = NextEntry(document, *last)) {
    if (!is_marked && IsSpelled(document, *last)) break;
    AppendStrokes(*last, collected);
    is_visible = is_visible || AreVisible(document, *last);
    const auto found = replacements_.find(KeyWithLayout(collected));
    may_show_elsewhere = may_show_elsewhere || MayShowElsewhere(document, *last);
    if (found != replacements_.end() && (is_visible || may_show_elsewhere) &&
        (with_corrected || !IsCorrectedByHand(document, first, *last)) &&
        (is_marked || !MayMeanOthers(first, StretchOf(document, first, *last)))) {
      longest = Match{
          StretchOf(document, first, *last),
          first.strokes.first - first.paragraph->GetStrokeNumberAt(first.start).first,
          static_cast<int>(StrokeCount(collected.key)),
          FindPlace(document, CountStrokesUpTo(last->paragraph->Previous()) + last->strokes.end()),
          found->second};
      // Whoever has deleted the words themselves doesn't want them back.
      if (!is_visible) longest->replacement.only_as_written = true;
    }
    if (collected.key.size() >= longest_key_) break;
  }
  return longest;
}

bool StenoGlobals::MayMeanOthers(const Translation& first, const Stretch& words) const {
  const ParagraphUnit& stroke = first.paragraph->GetStrokeUnit(first.strokes.first);
  if (!words_of_others_ || HasSound(stroke.milliseconds)) return false;
  return AsCompared(GetPlainText(words)) != AsCompared(*words_of_others_);
}

int StenoGlobals::FindLastEnd(const std::vector<ParagraphUnit>& strokes, int taken,
                              const std::unordered_set<int>& joints) const {
  const int all = static_cast<int>(std::ssize(strokes));
  int end = 0;
  for (int first = 0; first < taken; ++first) {
    if (joints.contains(first)) continue;
    DixEntry outline;
    const int last = std::min(first + CountLongest(), all);
    for (int i = first; i < last; ++i) {
      outline.AppendStroke(strokes[i].ToStroke().stroke);
      if (joints.contains(i + 1)) continue;
      if (replacements_.contains(KeyWithLayout(outline))) end = std::max(end, i + 1);
    }
    if (last == all && GoesOn(outline)) return all + 1;
  }
  return end;
}

/// Whether an outline has further strokes behind these.
bool StenoGlobals::GoesOn(const DixEntry& beginning) const {
  return std::ranges::any_of(replacements_, [&](const auto& replacement) {
    const std::string_view key = replacement.first;
    return key.size() > beginning.key.size() + 1 && key.starts_with(beginning.key) &&
           key.back() == static_cast<char>(beginning.GetLayout());
  });
}

bool StenoGlobals::IsWritten(const CEngDoc& document,
                             std::span<const ParagraphUnit> strokes) const {
  DixEntry outline;
  for (const ParagraphUnit& stroke : strokes) outline.AppendStroke(stroke.ToStroke().stroke);
  const auto found = replacements_.find(KeyWithLayout(outline));
  const SourceEntries* const written = document.Find<SourceEntries>();
  if (found == replacements_.end() || !written) return false;
  const SourceEntry* const entry = written->FindLongest(outline.key, outline.GetLayout());
  return entry && entry->key == outline.key && entry->text == found->second.text;
}

GlobalRun StenoGlobal(const DixEntry& entry) {
  auto outlines = std::make_shared<StenoGlobals>();
  outlines->Add(entry);
  return {.outlines = std::move(outlines)};
}

GlobalRun TextGlobal(std::u16string find_text, std::u16string new_text) {
  return {.find_text = std::move(find_text), .new_text = std::move(new_text)};
}

void ReachWaitingStrokes(CEngDoc& document, const StenoGlobals& outlines) {
  CTranThread* const session = GetTranslationSession(document);
  if (!session || !session->IsRunning()) return;
  const CTranInfo& stage = session->stage();
  const int pending = session->pending().size();
  const int held = stage.GetHeldStrokes();
  const std::vector<ParagraphUnit> strokes =
      ReadLastStrokes(document, outlines.CountLongest() + held + pending);
  const int taken = static_cast<int>(std::ssize(strokes)) - pending;
  const int written = std::max(taken - held, 0);
  // A number would be torn apart for a stroke that is none of its words,
  std::unordered_set<int> joints = FindJoints(stage, taken);
  // or for one that has just been translated anew.
  const int last = held > 0 ? std::clamp(stage.GetLastStrokes(), 0, taken) : 0;
  if (outlines.IsWritten(document, std::span(strokes).subspan(taken - last, last))) {
    joints.insert(taken);
  }
  const int end = outlines.FindLastEnd(strokes, taken, joints);
  if (end > taken) {
    session->JoinWaitingStrokes();
  } else if (end > written) {
    session->TranslateHeldAnew();
  }
}

// The pass ----------------------------------------------------------------------------------------

CGlobal::CGlobal(const CDocHandle& start, GlobalRun run, Direction direction)
    : at_(start), run_(std::move(run)), direction_(direction) {
  if (!run_.outlines) return;
  // The global begins with the translation that the start stands in.
  const std::optional<Translation> here = TranslationAt(at_);
  if (here && here->paragraph == at_.paragraph() && here->start < at_.index()) {
    at_.SetCharIndex(here->start);
  }
}

bool CGlobal::RunStep() {
  std::optional<CDocHandle> earlier;
  if (CParagraph* const previous = GetParagraph().Previous();
      previous && direction_ == Direction::kBackward) {
    earlier.emplace(at_.GetDocument(), *previous, -1);
  }
  run_.outlines ? ReplaceSteno() : ReplaceText();
  // The outputs get what was corrected from the translator, between live words.
  SendPendingChanges(at_);

  if (direction_ == Direction::kBackward) {
    if (earlier) at_ = *earlier;
    return earlier.has_value();
  }
  if (cancelled_ || at_.IsLastParagraph()) return false;
  at_.MoveTo(*GetParagraph().Next(), -1);
  return true;
}

void CGlobal::ReplaceSteno() {
  // On the way back the last paragraph may be another one, since that of a new speaker waits again.
  const bool may_wait = direction_ == Direction::kForward && at_.IsLastParagraph();
  if (may_wait) ReachWaitingStrokes(at_.GetDocument(), *run_.outlines);
  CEngDoc& document = at_.GetDocument();
  while (auto match = run_.outlines->Find({at_, passed_})) {
    Stretch& place = match->stretch;
    if (Confirm(place)) {
      // Its last word may show nothing, so the text doesn't tell where it ends.
      CParagraph& paragraph = place.start.GetParagraph();
      const auto first = FindTranslation(paragraph, place.start.index());
      const StrokeSpan strokes{&paragraph, match->first + (first ? first->strokes.first : 0),
                               match->strokes};
      const int next = CountStrokesUpTo(paragraph.Previous()) + strokes.first + strokes.count;
      const auto replaced =
          first ? ReplaceForGlobal(document, strokes, match->replacement, &place) : std::nullopt;
      if (replaced) match->behind = StenoGlobals::FindPlace(document, next);
      if (replaced && FollowsRedacted(place.end.GetParagraph(), place.end.index())) {
        document.Get<UrgentCorrections>().paragraphs.insert(place.end.GetParagraphId());
      }
      if (replaced && run_.replaced_strokes) run_.replaced_strokes->push_back(*replaced);
    }
    if (cancelled_) return;
    at_ = match->behind.at;
    passed_ = match->behind.passed;
  }
  passed_ = 0;
}

void CGlobal::ReplaceText() {
  if (run_.find_text.empty()) return;
  CFindObj search = WholeWords(run_.find_text);
  const int length = static_cast<int>(run_.find_text.size());
  for (int hit;
       (hit = FindInParagraph(GetParagraph(), search, std::max(at_.index(), 0))) != kNotFound;) {
    at_.SetCharIndex(hit);
    Stretch place{at_, at_};
    place.end.MoveChars(length);
    std::u16string old_text = GetPlainText(place);
    if (!Confirm(place)) {
      if (cancelled_) return;
      at_ = place.end;
      continue;
    }
    const int type = at_.GetTextType();
    const bool is_own = type == kPlainText || (type == kEditedText && !IsTypedAt(at_));
    const bool was_translated =
        run_.replaced && is_own && TranslationAt(at_) == TranslationBefore(place.end);
    const std::u16string text(WithoutSecondPeriod(run_.new_text, place.end));
    const CDocHandle start = ReplaceByTyping(at_, length, text);
    if (run_.replaced)
      run_.replaced->push_back({start, std::move(old_text), was_translated, text.size(), type});
  }
  ReplaceInLabel();
}

void CGlobal::ReplaceInLabel() {
  CEngDoc& document = at_.GetDocument();
  if (!CountsOnPage(document, GetParagraph())) return;
  const std::u16string old_label = document.GetPghLabel(at_.GetParagraphLabel());
  std::u16string label = old_label;
  if (!ReplaceAllW(label, run_.find_text, run_.new_text, true)) return;
  const CDocHandle before_text(document, GetParagraph(), -1);
  if (!Confirm({before_text, CDocHandle(document, GetParagraph())}, run_.find_text)) return;
  RenameSpeakersOf(document, GetParagraph(), run_);
  SetSpeakerLabel(at_, label);
  if (run_.replaced) run_.replaced->push_back({before_text, old_label});
}

bool CGlobal::Confirm(const Stretch& place, std::u16string_view words_of_label) {
  enum { kYes, kNo, kAll, kCancel };
  if (!run_.prompt) return true;
  run_.prompt(place);
  const std::u16string shown = GetPlainText(place);
  const std::u16string_view found = words_of_label.empty() ? shown : words_of_label;
  const int answer = ShowAlert(str::kReplaceThisInstance, Buttons::kOwnLabels,
                               TrimBlanks(WStringToStdString(found)));
  if (answer == kAll) run_.prompt = nullptr;
  cancelled_ = answer == kCancel || answer == Answer::kClosed;
  // Strokes were translated under the question, and one may have taken these words back.
  return !cancelled_ && answer != kNo && GetPlainText(place).starts_with(shown);
}

}  // namespace quorvex
