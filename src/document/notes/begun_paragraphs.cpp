#include "document/notes/begun_paragraphs.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/entry_actions.h"
#include "document/job/source_entries.h"
#include "document/model/entry_names.h"
#include "document/model/name_places.h"
#include "document/model/names_in_labels.h"
#include "document/model/paragraph_label.h"
#include "document/model/stroke_identity.h"

namespace quorvex {
namespace {

/// Reads who speaks in one paragraph after the other.
class LabelReader {
 public:
  explicit LabelReader(const CEngDoc& transcript)
      : transcript_(transcript), names_(ListShownNames(transcript.header())) {}

  BegunParagraph Read(const CParagraph& paragraph) {
    const int format = paragraph.GetFormat();
    const std::u16string label = transcript_.GetPghLabel(paragraph.GetLabel());
    std::string name = FindName(label);
    if (format == kSpeakerFormat && !label.empty()) {
      const std::string whole =
          TrimBlanks(WStringToStdString(GetLabelName(transcript_, paragraph)));
      // Some users have by-lines that look like speakers.
      if (name.empty() || IsSameName(whole, name)) name = speaker_ = whole;
      if (name != whole) return {.speaker = std::move(name)};
    }
    if (format == kSpeakerContinuation) name = speaker_;
    const bool is_testimony = format >= kQuestionFormat && format <= kSpeakerContinuation;
    const bool asks = !name.empty() && !paragraph.GetPlainText().empty();
    return {.format = is_testimony || asks ? format : BegunParagraph::kAsWritten,
            .label = name.empty() || format == kSpeakerContinuation ? std::u16string() : label,
            .speaker = std::move(name)};
  }

 private:
  /// The longest name in the label: "MS. ROE SMITH" may be among the speakers beside "MS. ROE".
  std::string FindName(const std::u16string& label) {
    const auto [place, is_new] = found_.try_emplace(label);
    for (const std::string& name : is_new ? names_ : std::set<std::string>()) {
      const bool is_longer = name.size() > place->second.size();
      if (is_longer && RenameInLabel(label, StdStringToWString(name), {}) != label) {
        place->second = name;
      }
    }
    return place->second;
  }

  const CEngDoc& transcript_;
  const std::set<std::string> names_;
  std::map<std::u16string, std::string> found_;
  std::string speaker_;
};

/// Whom entries have named, by their keys.
class EntryNames {
 public:
  explicit EntryNames(const CEngDoc& transcript) {
    for (const SourceEntry& entry : GetSourceEntries(transcript)) {
      const std::size_t command = entry.text.find(kSpeakerCommand);
      if (command == std::string::npos) continue;
      const std::string name =
          ReadSpeakerName(std::string_view(entry.text).substr(command)).value();
      names_[entry.key].merge(ListShownNames(transcript, name));
    }
  }
  /// Whether the strokes have named somebody else than the paragraph does now.
  bool NameOther(const BegunParagraph& paragraph) const {
    bool name_other = false;
    for (const auto& [keys, names] : names_) {
      if (!paragraph.IsBegunBy(keys)) continue;
      if (names.contains(paragraph.speaker)) return false;
      name_other = true;
    }
    return name_other;
  }

 private:
  std::map<std::string, std::set<std::string>> names_;
};

std::size_t CountLike(const CEngDoc& document, const std::string& identity) {
  const StenoKeys keys = KeysAt(identity, 0);
  std::size_t count = 0;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    for (const ParagraphUnit& stroke : at->units().all()) {
      if (stroke.keys == keys && IdentifyStroke(stroke) == identity) ++count;
    }
  }
  return count;
}

}  // namespace

bool BegunParagraph::IsBegunBy(const std::string& outline) const {
  std::size_t at = strokes.find(outline);
  while (at != std::string::npos && at % kKeyBytes != 0) at = strokes.find(outline, at + 1);
  return at != std::string::npos;
}

BegunParagraphs::BegunParagraphs(const CEngDoc& transcript) : joined_(transcript) {
  LabelReader labels(transcript);
  const EntryNames entries(transcript);
  std::vector<ParagraphUnit> last;  // of the translation in front of the paragraph
  int number = 0;
  bool is_left_empty = false;  // the paragraph before
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    if (at->IsPrintCommand()) continue;
    std::optional<ParagraphUnit> cut = FindStrokeOfCut(*at);
    if (at->CountEntries() == 0 && !cut) continue;
    BegunParagraph begun = labels.Read(*at);
    begun.number = ++number;
    if (number == 1 || begun.format == BegunParagraph::kAsWritten) cut.reset();
    // An entry may end a sentence before it begins a paragraph. Then its strokes stand there.
    const bool has_strokes = at->GetStrokes() > 0;
    if (has_strokes) last.clear();
    for (int i = 0; i < at->GetStrokes(); ++i) last.push_back(at->GetStrokeUnit(i));
    for (const ParagraphUnit& stroke : last) AppendKeys(begun.strokes, stroke.keys);
    if (cut) cuts_[IdentifyStroke(*cut)] = begun;
    if (entries.NameOther(begun)) begun.speaker.clear();
    for (const ParagraphUnit& stroke : last) {
      // Without a time, it would be any stroke with these keys.
      if (stroke.time == StrokeTime()) continue;
      auto& occurrences = all_[IdentifyStroke(stroke)];
      if (has_strokes || occurrences.empty()) occurrences.emplace_back();
      if (cut && is_left_empty && !occurrences.back().empty()) occurrences.back().pop_back();
      occurrences.back().push_back(begun);
    }
    // A question or an answer only stays without text when somebody has cut it off at its start.
    is_left_empty = has_strokes && at->GetPlainText().empty() &&
                    (begun.format == kQuestionFormat || begun.format == kAnswerFormat);
    if (const auto end = ReadLastStrokes(*at); !end.empty()) last = end;
  }
}

const BegunParagraph* BegunParagraphs::FindFirst(const Test& is_meant) const {
  const BegunParagraph* first = nullptr;
  for (const auto& [stroke, occurrences] : all_) {
    for (const BegunParagraph& each : occurrences | std::views::join) {
      if ((!first || each.number < first->number) && is_meant(each)) first = &each;
    }
  }
  return first;
}

void BegunParagraphs::Keep(const Test& is_meant, const BeginningEntry& entry) {
  for (auto& [stroke, occurrences] : all_) {
    for (BegunParagraph& each : occurrences | std::views::join) {
      if (is_meant(each)) each.kept = entry;
    }
  }
}

void BegunParagraphs::Remove(const Test& is_meant) {
  for (auto& [stroke, occurrences] : all_) RemoveFrom(occurrences, is_meant);
  // An entry that ends a sentence and begins a paragraph looks like a cut.
  std::erase_if(cuts_, [&](const auto& cut) { return is_meant(cut.second); });
}

void BegunParagraphs::Remove(const ParagraphUnit& stroke, const Test& is_meant) {
  const auto found = all_.find(IdentifyStroke(stroke));
  if (found != all_.end()) RemoveFrom(found->second, is_meant);
}

/// The place of a paragraph among those of one entry counts, so it stays.
void BegunParagraphs::RemoveFrom(Occurrences& occurrences, const Test& is_meant) {
  for (BegunParagraph& each : occurrences | std::views::join) {
    if (is_meant(each)) each = {};
  }
}

std::span<const BegunParagraph> BegunParagraphs::Find(const CEngDoc& document,
                                                      const ParagraphUnit& stroke) const {
  if (stroke.time == StrokeTime()) return {};
  const std::string identity = IdentifyStroke(stroke);
  const auto found = all_.find(identity);
  if (found == all_.end()) return {};
  const auto& occurrences = found->second;
  const std::size_t number = occurrences.size() > 1 ? CountLike(document, identity) : 1;
  return occurrences[std::clamp(number, std::size_t{1}, occurrences.size()) - 1];
}

const BeginningEntry* BegunParagraphs::FindKept(const CEngDoc& document, const ParagraphUnit& first,
                                                std::string_view keys) const {
  for (const BegunParagraph& each : Find(document, first)) {
    const std::string& kept = each.kept.keys;
    if (!kept.empty() && (keys.starts_with(kept) || kept.starts_with(keys))) return &each.kept;
  }
  return nullptr;
}

const BegunParagraph* BegunParagraphs::FindCut(const ParagraphUnit& stroke) const {
  const auto found = cuts_.find(IdentifyStroke(stroke));
  return stroke.time == StrokeTime() || found == cuts_.end() ? nullptr : &found->second;
}

const BegunParagraph* BegunParagraphs::Find(const CEngDoc& document,
                                            const CParagraph& paragraph) const {
  const CParagraph* at = &paragraph;
  StrokeRange strokes{0, paragraph.GetStrokes()};
  std::size_t number = 0;
  while (strokes.count == 0) {
    do {
      at = at->Previous();
    } while (at && at->IsPrintCommand());
    if (!at) return nullptr;
    strokes = at->GetStrokeNumberAt(at->GetTextLength());
    // The strokes may have begun that one, too.
    const bool is_label = strokes.first == 0 && at->GetStrokes() > 0;
    if (strokes.count == 0 || is_label) ++number;
  }
  const auto paragraphs = Find(document, at->GetStrokeUnit(strokes.end() - 1));
  return number < paragraphs.size() ? &paragraphs[number] : nullptr;
}

}  // namespace quorvex
