#include "lessons/translators/timed_translator.h"

#include <unordered_set>

#include "core/text/strings.h"
#include "lessons/scoring/alignment.h"

namespace quorvex {

namespace {

constexpr std::size_t kRetranslatedEntries = 10;

std::string UntranslatedText(LayoutId layout, std::string_view stroke) {
  std::string text = KeysToStenoText(layout, stroke);
  // In the text layout, "+" at the end says that the word goes on in the next stroke.
  if (layout != kTextLayout || !text.ends_with('+')) return text + ' ';
  text.pop_back();
  return text;
}

}  // namespace

bool ApplyPunctuationCommands(std::string& text) {
  constexpr std::pair<std::string_view, std::string_view> kMarks[] = {
      {"{?}{A}", "{A}"}, {"{Q}", ".\r\nQ   "}, {"{A}", "?\r\nA   "}, {"{.}", ".  "}, {"{?}", "? "},
      {"{,}", ", "},     {"{--}", " -- "},     {"{;}", "; "},        {"{:}", ": "}};
  bool has_marks = false;
  for (const auto& [command, mark] : kMarks) has_marks |= ReplaceAll(text, command, mark);
  return has_marks;
}

void CLessonTranslatorTimed::SetLesson(LessonScript lesson) {
  CLessonTranslator::SetLesson(std::move(lesson));
  items_by_outline_.clear();
  for (std::size_t i = 0; i < script().items().size(); ++i) {
    for (const std::string& keys : script().items()[i].outlines) {
      items_by_outline_[keys].push_back(i);
    }
  }
}

void CLessonTranslatorTimed::OnStroke(const StenoKeys& keys) {
  if (!board_.running) return;
  // A quick student writes the last item before the lesson asks for another one, so any stroke
  // after the last item was presented may be the last.
  const bool may_be_last = script().IsAllPresented();
  if (may_be_last) board_.NoteStrokeTime();
  const bool deletes = keys == delete_keys_;
  if (deletes && entries_.empty()) return;

  std::string pending = TakeBackRecentEntries();
  if (deletes) {
    ++board_.score.deletedStrokes;
    pending.resize(pending.size() - kKeyBytes);
    if (pending.empty()) return;
  } else {
    AppendKeys(pending, keys);
  }
  for (std::string_view rest = pending; !rest.empty();) {
    const LessonEntry& entry = entries_.emplace_back(TranslateFirst(rest));
    board_.AppendStudentText(entry.output);
    rest.remove_prefix(entry.keys.size());
  }
  board_.AppendStudentSteno(keys);
  if (may_be_last && DetectTimedLessonEnd()) board_.ended = true;
}

std::string CLessonTranslatorTimed::TakeBackRecentEntries() {
  const std::size_t kept = entries_.size() - std::min(entries_.size(), kRetranslatedEntries);
  std::string keys;
  for (const LessonEntry& entry : std::span(entries_).subspan(kept)) {
    keys += entry.keys;
    board_.EraseStudentText(entry.output.size());
  }
  entries_.resize(kept);
  return keys;
}

LessonEntry CLessonTranslatorTimed::TranslateFirst(std::string_view keys) const {
  const LongestEntry longest = LookUp(keys);
  const int of_item = CountStrokesOfItem(keys);
  LessonEntry entry;
  entry.keys = keys.substr(0, std::max({longest.strokes, of_item, 1}) * kKeyBytes);
  entry.output = FindItemText(entry.keys);
  if (longest.strokes == 0 || of_item > longest.strokes) {
    if (entry.output.empty()) entry.output = UntranslatedText(board_.layout, entry.keys);
    return entry;
  }
  entry.dixText = longest.text;
  if (entry.output.empty()) {
    entry.output = entry.dixText;
    if (!ApplyPunctuationCommands(entry.output)) entry.output.insert(0, " ");
  }
  return entry;
}

int CLessonTranslatorTimed::CountStrokesOfItem(std::string_view keys) const {
  while (!keys.empty() && !items_by_outline_.contains(std::string(keys))) {
    keys.remove_suffix(kKeyBytes);
  }
  return static_cast<int>(StrokeCount(keys));
}

std::string CLessonTranslatorTimed::FindItemText(const std::string& keys) const {
  const auto found = items_by_outline_.find(keys);
  if (found == items_by_outline_.end()) return {};
  const auto later = std::ranges::upper_bound(found->second, script().cursor());
  return later == found->second.begin() ? "" : script().items()[*std::prev(later)].text;
}

bool CLessonTranslatorTimed::DetectTimedLessonEnd() const {
  const std::vector<LessonItem>& items = script().items();
  const LessonComparison lesson{
      static_cast<int>(items.size()), static_cast<int>(entries_.size()),
      [&](int item, int entry) { return items[item].Accepts(entries_[entry].keys); }};
  return lesson.ReachesEnd();
}

void CLessonTranslatorTimed::Score() {
  std::vector<const LessonItem*> required;
  std::unordered_set<std::string_view> optional;
  for (const LessonItem& item : script().Presented()) {
    if (item.optional) {
      optional.insert(item.outlines.begin(), item.outlines.end());
    } else {
      required.push_back(&item);
    }
  }
  std::erase_if(entries_, [&](const LessonEntry& entry) { return optional.contains(entry.keys); });

  LessonScore& score = board_.score;
  const auto strokes = [&](int entry) {
    return static_cast<int>(StrokeCount(entries_[entry].keys));
  };
  AlignmentRules rules;
  rules.count_correct = [&](int item, int entry) {
    score.correctStrokes += strokes(entry);
    score.correctWords += CountWords(required[item]->text);
  };
  rules.count_incorrect = [&](int entry) {
    score.incorrectStrokes += strokes(entry);
    score.wrongWords += CountWords(entries_[entry].output);
  };
  AlignLesson({static_cast<int>(required.size()), static_cast<int>(entries_.size()),
               [&](int item, int entry) { return required[item]->Accepts(entries_[entry].keys); }},
              rules, score);
}

}  // namespace quorvex
