#include "editor/blocks/erase_block.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <tuple>
#include <utility>
#include <vector>

#include "core/prompts.h"
#include "document/editing/delete_range.h"
#include "document/editing/index_marks.h"
#include "document/editing/text_edit.h"
#include "document/model/formats.h"
#include "document/model/paragraph_label.h"

namespace quorvex {

namespace {

/// Suppresses the progress window of a long deletion. While it is shown, live text would be written
/// and get into the undo step.
class WithoutProgress final : public Prompts {
 public:
  WithoutProgress() : others_(Prompts::Get()), use_(*this) {}

  int ShowAlert(int id, Buttons buttons, std::string_view extra) override {
    return others_.ShowAlert(id, buttons, extra);
  }
  int ShowText(std::string_view text, Buttons buttons) override {
    return others_.ShowText(text, buttons);
  }
  bool AskForText(int prompt_id, std::string& text, std::string_view extra) override {
    return others_.AskForText(prompt_id, text, extra);
  }
  int PickFromList(int prompt_id, const std::vector<std::string>& items) override {
    return others_.PickFromList(prompt_id, items);
  }
  std::unique_ptr<Progress> StartProgress(int, int, bool) override { return nullptr; }

 private:
  Prompts& others_;
  Replacement use_;
};

/// Deletes text. What is left of the last translation keeps its own strokes. If it had none, it
/// gets one of those before it, since a code can't say less. So do `earlier` translations that have
/// written no text before it.
void EraseText(CDocHandle& start, CDocHandle& end, const std::vector<int>& earlier = {}) {
  const WithoutProgress quiet;
  const int behind = std::max(end.GetStrokeRange().count, 1);
  const int strokes = DeleteRange(start, end);
  if (strokes <= 0) return;
  InsertStrokeCountCode(
      start, std::accumulate(earlier.begin(), earlier.end(), strokes - behind, std::minus()));
  for (const int count : earlier) InsertStrokeCountCode(start, count);
  InsertStrokeCountCode(start, behind);
}

/// The numbers of strokes that stand in a paragraph before its first word. One of them has begun
/// it, and a global has to find that again.
std::vector<int> ListStrokesBefore(const CDocHandle& word) {
  const CParagraph& paragraph = word.GetParagraph();
  std::vector<int> counts = {paragraph.GetStrokes()};
  const auto find_code = [&](int from) { return paragraph.text().FindCode(from, kStrokesCode); };
  for (int code = find_code(0); code != -1 && code < word.index(); code = find_code(code + 1)) {
    counts.push_back(paragraph.GetStrokeNumberAt(code).count);
  }
  counts.pop_back();
  return counts;
}

/// Deletes text from the start of a paragraph up to `end`. The rest of the last paragraph keeps its
/// own label, since it is that speaker's.
void EraseParagraphsBefore(CDocHandle& start, CDocHandle& end) {
  start.MoveToParagraphStart();
  start.SkipToTextChar();
  if (end.IsBeforeParagraphStart()) end.MoveToParagraphStart();
  end.SkipToTextChar();
  ParagraphAttributes remaining = end.GetParagraph().attributes();
  const AirMark label = end.GetParagraph().air().label();
  EraseText(start, end, ListStrokesBefore(end));
  CParagraph& paragraph = start.GetParagraph();
  // These two depend on the text before the rest, from which its codes go on counting.
  remaining.strokes = paragraph.GetStrokes();
  remaining.font = paragraph.GetFont();
  paragraph.SetAttributes(remaining);
  paragraph.SetLabelAirMark(label);
}

/// Deletes the day's last matter with its header.
CDocHandle EraseLastMatter(const TextBlock& block) {
  ParagraphAttributes look = block.start().GetParagraph().attributes();
  CDocHandle start(block.start().GetDocument(), block.FindFirstTaken(), -1);
  CDocHandle end(block.end());
  const CParagraph* const above = start.GetParagraph().Previous();
  const bool follows_text = above && CountsOnPage(start.GetDocument(), *above);
  if (!follows_text) start.MoveToParagraphStart();
  EraseText(start, end);
  if (follows_text) return start;
  // Somebody may type here, and not into a header.
  look.strokes = start.GetParagraphStrokes();
  look.font = start.GetParagraphFont();
  start.GetParagraph().SetAttributes(look);
  return start;
}

/// The format and label of whoever speaks in a paragraph. They may stand further up.
std::pair<int, int> GetSpeaker(const CDocHandle& at) {
  const CParagraph* const speech = FindSpeech(at.GetDocument(), at.GetParagraph());
  const CParagraph& named = speech ? *speech : at.GetParagraph();
  return {named.GetFormat(), named.GetLabel()};
}

/// Whether what is left of the last paragraph doesn't go on with the first one: somebody else says
/// it, or nothing of the first one was marked.
bool LeavesRestApart(const TextBlock& block) {
  const CDocHandle& start = block.start();
  const CDocHandle& end = block.end();
  if (block.IsInOneParagraph() || block.TakesFirstLabel() || block.EndsBeforeParagraph() ||
      end.IsAtParagraphTextStart() || end.IsAtParagraphEnd()) {
    return false;
  }
  return start.IsAtParagraphEnd() || start.GetParagraphFormat() != end.GetParagraphFormat() ||
         GetSpeaker(start) != GetSpeaker(end);
}

/// Deletes up to the last speaker's paragraph, and what is marked of that.
CDocHandle EraseApart(const TextBlock& block) {
  const CDocHandle start(block.start());
  CDocHandle last(block.end());
  last.MoveToParagraphStart();
  last.SkipToTextChar();
  TextBlock part;
  part.Set(last, block.end());
  last = EraseTextOf(part);
  last.SetBeforeParagraphStart();
  part.Set(start, last);
  return EraseTextOf(part);
}

CDocHandle EraseMarked(const TextBlock& block) {
  if (block.IsLastMatter()) return EraseLastMatter(block);
  if (LeavesRestApart(block)) return EraseApart(block);
  CDocHandle start(block.start());
  CDocHandle end(block.end());
  // Whoever has gone to the beginning of a line by Home, and marks words, may write them anew. It's
  // said by the same person, and not by the one above.
  const bool has_words = block.IsInOneParagraph() && !GetBlockText(block).empty();
  if (has_words && start.IsBeforeParagraphStart()) start.MoveToParagraphStart();
  start.SkipToTextChar();
  end.SkipToTextChar();
  const bool ends_before_paragraph = block.EndsBeforeParagraph();
  const bool leaves_rest = ends_before_paragraph || !end.IsAtParagraphEnd();
  const bool takes_paragraphs = block.TakesFirstLabel() && !block.IsInOneParagraph() && leaves_rest;
  const CDocHandle behind(end);
  const bool leaves_marks =
      ends_before_paragraph && block.LeavesMark(*end.GetParagraph().Previous());
  if (leaves_marks) {
    end = CDocHandle(end.GetDocument(), FindFirstAbove(end), -1);
  }
  CParagraph& first = block.FindFirstTaken();
  if (takes_paragraphs && &first != &FindFirstMark(start.GetParagraph())) {
    start = CDocHandle(start.GetDocument(), first, -1);
  } else if (block.TakesFirstMarks()) {
    RemoveMarks(start);
  }
  if (takes_paragraphs) {
    EraseParagraphsBefore(start, end);
    return leaves_marks ? behind : start;
  }
  if (ends_before_paragraph) {
    end.StepParagraph(false);
    end.MoveToParagraphEnd();
  }
  EraseText(start, end);
  return start;
}

}  // namespace

CDocHandle EraseTextOf(const TextBlock& block) {
  if (block.IsInOneParagraph()) return EraseMarked(block);
  NextSpeaker next(block.end());
  const CDocHandle place = EraseMarked(block);
  next.Name();
  return place;
}

NextSpeaker::NextSpeaker(const CDocHandle& at) : words_(at) {
  if (words_.IsBeforeParagraphStart()) words_.MoveToParagraphStart();
  words_.SkipToTextChar();
  const auto is_spoken = [this] {
    return !words_.IsAtParagraphEnd() &&
           HoldsTestimony(words_.GetDocument(), words_.GetParagraph());
  };
  while (!is_spoken() && words_.StepParagraph(true)) words_.SkipToTextChar();
  speaker_ = GetSpeaker(words_);
}

void NextSpeaker::Name() {
  const bool begins_paragraph = words_.IsAtParagraphTextStart() && !words_.IsAtParagraphEnd();
  if (!begins_paragraph || GetSpeaker(words_) == speaker_) return;
  ParagraphAttributes named = words_.GetParagraph().attributes();
  std::tie(named.format, named.label) = speaker_;
  words_.GetParagraph().SetAttributes(named);
}

}  // namespace quorvex
