#include "editor/blocks/taken_passage.h"

#include <algorithm>
#include <span>
#include <vector>

#include "document/editing/pending_changes.h"
#include "document/sharing/letters.h"
#include "editor/blocks/erase_block.h"

namespace quorvex {

namespace {

/// Whole paragraphs go with their labels.
TextBlock MarkAll(const Stretch& part) {
  const CodedText& text = part.start.GetParagraph().text();
  CDocHandle start(part.start);
  CDocHandle end(part.end);
  const bool is_whole =
      text.PreviousText(start.index()) == -1 && text.SkipCodes(end.index()) == text.size();
  if (is_whole && end.StepParagraph(true)) {
    start.SetBeforeParagraphStart();
    end.SetBeforeParagraphStart();
  }
  TextBlock block;
  block.Set(start, end);
  return block;
}

bool HoldsText(const CEngDoc& document) {
  const CParagraph* each = &document.GetFirstParagraph();
  while (each && CountLetters(each->GetText()) == 0) each = each->Next();
  return each != nullptr;
}

}  // namespace

bool TakeFromOthers(EditSession& edit, CEngDoc& passage) {
  CEngDoc& document = edit.document();
  std::vector<Letters::Place> elsewhere;
  std::vector<TextBlock> words_elsewhere;  // in the passage
  bool is_changed = false;
  for (CParagraph* part = &passage.GetFirstParagraph(); part; part = part->Next()) {
    const std::vector<Letters::Place> places =
        document.Get<Letters>().FindCutElsewhere(passage.Get<Letters>().Get(*part));
    const WordsOfText words(part->GetText());
    for (int word = 0; word < words.count(); ++word) {
      const auto now = std::span(places).subspan(words.GetFirstLetter(word), words[word].size());
      if (std::ranges::none_of(now, &Letters::Place::paragraph)) continue;
      is_changed |= !IsIntactWord(now);
      elsewhere.insert(elsewhere.end(), now.begin(), now.end());
      const auto [start, end] = words.GetStretch(word);
      words_elsewhere.emplace_back().Set({passage, *part, start}, {passage, *part, end});
    }
  }
  if (is_changed) {
    for (const TextBlock& each : words_elsewhere) EraseTextOf(each);
  } else if (!elsewhere.empty()) {
    edit.Change([&] {
      for (const Stretch& each : JoinPlaces(document, elsewhere)) {
        SendPendingChanges(EraseTextOf(MarkAll(each)));
      }
    });
  }
  return !is_changed || HoldsText(passage);
}

}  // namespace quorvex
