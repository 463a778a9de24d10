#include "editor/paragraph_styles.h"

#include <utility>

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "document/editing/by_line.h"
#include "document/editing/index_marks.h"
#include "document/editing/letter_case.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/pending_changes.h"
#include "document/editing/split_join.h"
#include "document/job/source_entries.h"
#include "document/model/abbreviations.h"
#include "document/model/formats.h"
#include "document/model/paragraph_label.h"
#include "document/model/stroke_order.h"
#include "document/model/translation_moves.h"
#include "editor/speakers/renaming.h"
#include "editor/typing/live_typing.h"
#include "translation/entries/entry_beginning.h"

namespace quorvex {

namespace {

/// The format that a style stands for. For the negative ones it is what follows the present format.
int GetTargetFormat(const CDocHandle& at, int style) {
  return style >= 0 ? style : at.GetFormatDefinition().next;
}

/// Whether a sentence ends where a paragraph of this style begins.
bool EndsSentence(const CDocHandle& previous, int style, int target_base) {
  if (style == kSplitOnly || previous.IsPrintCommand()) return false;
  switch (previous.GetFormatDefinition().base) {
    case kPghFixed:
    case kPghParenthetical:
    case kPghHeader:
    case kPghFooter:
    case kPghCaption:
      return false;
    default:
      return target_base != kPghFixed || previous.GetParagraphFormat() <= kSpeakerFormat;
  }
}

/// Sets the time of a new paragraph a little later, so that it differs from that of the one before
/// it. Viewers order paragraphs by their times. It's no time that a piece of an entry may have, or
/// a delete stroke would take the paragraph back with that entry.
void DelayTime(CDocHandle& at) {
  constexpr int kDelay = 50;
  ParagraphTime time = at.GetParagraph().GetTimeStamp();
  const int later = TimeBytesToMs(time.time) + kDelay;
  const CParagraph* const next = at.GetParagraph().Next();
  const int latest = next ? TimeBytesToMs(next->GetTimeStamp().time) : 0;
  if (time.time == StrokeTime{} || later >= kDayMs || (latest > 0 && later > latest)) return;
  time.time = MsToTimeBytes(later);
  // Strokes keep theirs, by which notes know them.
  at.GetParagraph().SetTimeStamp(time);
}

/// Whose stroke has begun a paragraph that has no label because the same one seemed to speak on. 0
/// when that was neither a question nor an answer.
int FindFormatOfStroke(const CEngDoc& document, const CParagraph& paragraph) {
  const StrokesOfParagraph begun = FindBeginning(paragraph);
  const SourceEntries* const entries = document.Find<SourceEntries>();
  if (!begun.paragraph || !entries || !document.user().settings.translation.join_same_speaker) {
    return 0;
  }
  const LayoutId layout = begun.paragraph->GetStrokeUnit(begun.strokes.first).layout;
  const SourceEntry* const entry =
      entries->FindLongest(ReadKeys(*begun.paragraph, begun.strokes), layout);
  const int format = entry ? ReadBeginning(document, entry->text).format : 0;
  return format == kQuestionFormat || format == kAnswerFormat ? format : 0;
}

/// Adapts the continuation paragraphs behind a paragraph to its new format: when a question has
/// become an answer, they continue an answer. One that a stroke has begun for somebody else is his.
void ChangeContinuations(const CDocHandle& at) {
  const int next = at.GetFormatDefinition().next;
  if (next == 0) return;
  for (CParagraph* paragraph = at.GetParagraph().Next(); paragraph; paragraph = paragraph->Next()) {
    const int format = paragraph->GetFormat();
    if (format < kQuestionContinuation || format > kRightFlushFormat) return;
    const int begun = FindFormatOfStroke(at.GetDocument(), *paragraph);
    if (begun != 0 && begun != at.GetParagraphFormat()) {
      CDocHandle other(at.GetDocument(), *paragraph);
      return ApplyFormat(other, begun);
    }
    if (format <= kSpeakerContinuation) paragraph->SetFormat(next);
  }
}

/// Whether the cursor is at the live end in a paragraph in which the first word is still to come.
/// To a guest it has come when strokes wait there.
bool IsAtSilentEnd(const CDocHandle& cursor) {
  const CEngDoc& document = cursor.GetDocument();
  const bool has_words = document.IsSessionGuest() &&
                         cursor.GetParagraph().CountEntries() > cursor.GetParagraphStrokes();
  return document.TakesLiveStrokes() && cursor.IsLastParagraph() &&
         cursor.GetParagraphText().empty() && !has_words && TakesTestimony(cursor);
}

/// Whether that paragraph has a label such as "Q.", or strokes have begun it. A pause or a heading
/// stands above it.
bool IsBeforeFirstWord(const CDocHandle& cursor) {
  return IsAtSilentEnd(cursor) &&
         (cursor.GetParagraphStrokes() > 0 || !cursor.GetLabelText().empty());
}

/// Whether it is nobody's. A mark for the sentence before it may have left its stroke there.
bool IsUnusedLine(const CDocHandle& cursor) {
  return IsAtSilentEnd(cursor) && !cursor.IsFirstParagraph() && cursor.GetParagraphStrokes() == 0 &&
         cursor.GetLabelText().empty();
}

/// Whether strokes go on behind a heading, "(Pause.)" or the like that the user was typing, and say
/// who speaks there or leave it to him. What he begins behind it has begun already.
bool IsBegunBehindAside(const CDocHandle& aside, int format) {
  const CParagraph* const next = aside.GetParagraph().Next();
  if (!next || !HoldsTestimony(aside.GetDocument(), *next)) return false;
  return format < 0 || next->GetFormat() == format ||
         GetLabelText(aside.GetDocument(), *next).empty();
}

/// From right behind a word to the next one, past its mark and the blanks: these stay with it when
/// a paragraph begins there.
void LeaveWord(CDocHandle& cursor) {
  CDocHandle next(cursor);
  const auto is_at_blank = [&next] {
    return !next.IsAtParagraphEnd() && IsSpaceOrLockspace(next.GetChar());
  };
  if (next.IsAtParagraphTextStart() || IsSpaceOrLockspace(next.GetPreviousChar())) return;
  while (!next.IsAtParagraphEnd() && IsClosingPunctuation(next.GetChar())) next.MoveChars(1);
  if (!next.IsAtParagraphEnd() && !is_at_blank()) return;
  while (is_at_blank()) next.MoveChars(1);
  cursor = next;
}

/// Calls `change` with a position in each paragraph of the block, or in the cursor's. Print
/// commands are left out, since they aren't text. Returns the last position.
template <typename Change>
CDocHandle ForEachMarkedParagraph(EditSession& edit, Change change) {
  CDocHandle at(edit.block.Exists() ? edit.block.start() : edit.cursor);
  CDocHandle last(edit.block.Exists() ? edit.block.end() : edit.cursor);
  if (last.IsBeforeParagraphStart() && last.paragraph() != at.paragraph())
    last.StepParagraph(false);
  for (;;) {
    if (!at.IsPrintCommand()) {
      change(at);
      SendPendingChanges(at);
    }
    if (at.paragraph() == last.paragraph() || !at.StepParagraph(true)) return at;
  }
}

void ApplyStyle(EditSession& edit, int format, const std::optional<std::u16string>& speaker,
                bool makes_by_line) {
  CDocHandle& cursor = edit.cursor;
  if (cursor.IsPrintCommand()) return;
  edit.Change([&] {
    if (format == kContinuationStyle) format = FindContinuationFormat(cursor);
    std::u16string name = speaker.value_or(u"");
    std::erase(name, u'_');
    if (cursor.IsBeforeParagraphStart()) {
      // An empty row of the speaker list takes nobody's name away.
      if (name.empty() && cursor.GetFormatDefinition().base == kPghSpeaker) {
        name = edit.document().GetPghLabel(cursor.GetParagraph().GetLabel());
      }
      // Who reads along shouldn't take him for another one until he has finished.
      const bool is_speaking = edit.document().TakesLiveStrokes() && cursor.IsLastParagraph();
      auto& urgent = edit.document().Get<UrgentCorrections>().paragraphs;
      if (is_speaking) urgent.insert(cursor.GetParagraphId());
    }
    ApplyFormat(cursor, format == kSplitOnly ? cursor.GetParagraphFormat() : format);
    if (speaker) NameSpeaker(cursor, name);
    const bool changes_continuations = format == kSplitOnly || format == kQuestionFormat ||
                                       format == kAnswerFormat || format == kSpeakerFormat;
    if (makes_by_line) InsertByLine(cursor);
    if (changes_continuations) ChangeContinuations(cursor);
  });
}

void ChangeStyle(EditSession& edit, int format, const std::optional<std::u16string>& speaker,
                 bool makes_by_line) {
  // What was said since the user went to the live end stands above what he begins there.
  edit.GoOnToLiveEnd();
  const bool begins_aside = format >= 0 && !IsForTestimony(edit.document(), format);
  const bool replaces_word = begins_aside && GoBackToErasedWord(edit);
  const bool was_at_end = edit.cursor.IsAtDocumentEnd();
  edit.Change([&] {
    CDocHandle& cursor = edit.cursor;
    if (cursor.IsBeforeParagraphStart()) {
      ApplyStyle(edit, format, speaker, makes_by_line);
      return;
    }
    const bool is_aside = begins_aside && format != FindContinuationFormat(cursor);
    const bool was_typing_aside = was_at_end && !cursor.IsAtDocumentEnd();
    if (was_typing_aside && !is_aside) {
      const bool is_begun = IsBegunBehindAside(cursor, format);
      if (is_begun && format >= 0) {
        cursor.StepParagraph(true);
        cursor.SetBeforeParagraphStart();
        ApplyStyle(edit, format, speaker, makes_by_line);
      }
      cursor.MoveToDocumentEnd();
      if (is_begun) return;
    }
    // Return has begun it, and nobody has spoken there.
    if (format >= 0 && IsUnusedLine(cursor))
      return ApplyStyle(edit, format, speaker, makes_by_line);
    const bool is_before_first_word = IsBeforeFirstWord(cursor);
    // A stroke has begun the same paragraph already.
    const bool is_same = format == kContinuationStyle || format == cursor.GetParagraphFormat();
    if (is_before_first_word && !speaker && is_same) return;
    const ParagraphAttributes unheard = cursor.GetParagraph().attributes();
    if (is_aside && is_before_first_word) {
      if (cursor.IsFirstParagraph()) {
        MakeParagraphBefore(cursor);
        return ApplyStyle(edit, format, speaker, makes_by_line);
      }
      CParagraph& above = *cursor.GetParagraph().Previous();
      cursor.MoveTo(above, above.GetTextLength());
    }
    if (format != kSplitOnly) LeaveWord(cursor);
    SplitParagraph(cursor);
    DelayTime(cursor);
    if (cursor.IsPrintCommand()) ApplyFormat(cursor, kFixedFormat);

    CDocHandle previous(edit.document(), *cursor.GetParagraph().Previous());
    const int target_base = edit.document().GetPghFormat(GetTargetFormat(cursor, format)).base;
    const bool ends_sentence = EndsSentence(previous, format, target_base);
    if (ends_sentence) {
      const bool was_question = previous.GetFormatDefinition().base == kPghQuestion;
      const bool asks = target_base == kPghAnswer || (format == kSpeakerFormat && was_question);
      CloseSentence(previous, asks ? u'?' : u'.');
    }
    LeaveParagraph(previous);

    ApplyStyle(edit, format, speaker, makes_by_line);
    SendChosenSpeaker(cursor);
    // Whoever speaks next takes the place of somebody who hasn't said a word.
    const CParagraph* const above = cursor.GetParagraph().Previous();
    if (is_before_first_word && !is_aside && above && above->attributes() == unheard) {
      JoinWithPreviousParagraph(cursor, true);
    }
    cursor.SkipToTextChar();
    if (ends_sentence && !cursor.IsAtParagraphEnd()) CapitalizeChar(cursor);
    TakeMarksDown(previous, cursor);
    RefreshOutputs(cursor);
  });
  if (replaces_word) TypeOnInAside(edit);
}

/// Ends a sentence, or closes the quotation in which it ended.
bool IsEndMark(char16_t c) { return IsOneOf(c, u".?!\"") || IsClosingQuote(c); }

bool IsBehindSentence(CDocHandle end) {
  while (!end.IsAtParagraphTextStart() && end.GetPreviousChar() == u' ') end.MoveChars(-1);
  if (end.IsAtParagraphTextStart()) return false;
  const char16_t last = end.GetPreviousChar();
  return (IsEndMark(last) || IsOneOf(last, u"-)]")) &&
         (end.IsAtParagraphEnd() || !FollowsAbbreviation(end));
}

/// Questions, answers and speakers begin a speech.
bool BeginsSpeech(int format) { return format >= kQuestionFormat && format <= kSpeakerFormat; }

/// Gives marked words to whoever has said them, or makes them a parenthetical or the like. A word
/// or two, as Find marks them, only tell where that begins.
void ChangeStyleOfBlock(EditSession& edit, int format,
                        const std::optional<std::u16string>& speaker) {
  const TextBlock marked = std::exchange(edit.block, {});
  CDocHandle last(marked.end());
  if (marked.EndsBeforeParagraph()) last.StepParagraph(false);
  // Who marks word by word may have stopped in front of the period.
  while (!last.IsAtParagraphEnd() && IsEndMark(last.GetChar())) last.MoveChars(1);
  edit.Change([&] {
    const bool leaves_rest =
        !marked.EndsBeforeParagraph() && !last.IsAtParagraphEnd() && IsBehindSentence(last);
    if (leaves_rest) {
      const std::u16string name = GetLabelName(edit.document(), last.GetParagraph());
      const int of_rest = last.GetParagraphFormat();
      edit.PlaceCursor(last);
      ChangeStyle(edit, of_rest, of_rest == kSpeakerFormat ? std::optional(name) : std::nullopt,
                  false);
      last = CDocHandle(edit.document(), *edit.cursor.GetParagraph().Previous());
    }
    // Others may have spoken in between, and go on in paragraphs that follow theirs.
    for (CDocHandle at(last); at.paragraph() != marked.start().paragraph();
         at.StepParagraph(false)) {
      const bool goes_on = BeginsSpeech(format) && !BeginsSpeech(at.GetParagraphFormat());
      if (at.IsPrintCommand() || goes_on) continue;
      edit.PlaceCursor({edit.document(), at.GetParagraph(), -1});
      ApplyStyle(edit, format, speaker, false);
    }
    edit.PlaceCursor(marked.start());
    if (edit.cursor.IsAtParagraphTextStart()) edit.cursor.SetBeforeParagraphStart();
    ChangeStyle(edit, format, speaker, false);
  });
}

}  // namespace

void ChangeParagraphStyle(EditSession& edit, int format,
                          const std::optional<std::u16string>& speaker) {
  if (!edit.block.IsEmpty() && format >= 0) {
    return ChangeStyleOfBlock(edit, format, speaker);
  }
  const bool has_words = edit.cursor.IsBeforeParagraphStart()
                             ? !edit.cursor.GetParagraphText().empty()
                             : !edit.cursor.IsAtParagraphEnd();
  const BegunByLine by_line{format, speaker, edit.cursor.GetParagraphId(), edit.cursor.index()};
  ChangeStyle(edit, format, speaker, true);
  const bool is_by_line = BeginsSpeech(format) && edit.cursor.GetParagraphFormat() != format;
  if (is_by_line && !has_words) {
    edit.typing.by_line = by_line;
    edit.typing.by_line->own = edit.cursor.GetParagraphId();
  }
  edit.typing.awaits_words = !has_words;
}

void TakeBackByLine(EditSession& edit) {
  const std::optional<BegunByLine> begun = std::exchange(edit.typing.by_line, {});
  const bool is_there =
      begun && edit.cursor.GetParagraphId() == begun->own &&
      (edit.cursor.IsBeforeParagraphStart() || edit.cursor.IsAtParagraphTextStart());
  if (!is_there || !edit.Undo()) return;
  CParagraph* const paragraph = edit.document().GetParagraphById(begun->paragraph);
  if (paragraph) edit.PlaceCursor({edit.document(), *paragraph, begun->index});
  ChangeStyle(edit, begun->format, begun->speaker, false);
}

void ApplyStyleToParagraph(EditSession& edit, int format,
                           const std::optional<std::u16string>& speaker) {
  ApplyStyle(edit, format, speaker, true);
}

void FormatBlock(EditSession& edit, int format, const std::optional<std::u16string>& speaker) {
  if (!edit.block.Exists()) return;
  if (edit.block.IsInOneParagraph()) return ChangeParagraphStyle(edit, format, speaker);
  edit.Change([&] {
    ForEachMarkedParagraph(edit, [&](CDocHandle& at) {
      ApplyFormat(at, format);
      if (speaker) NameSpeaker(at, *speaker);
    });
    edit.PlaceCursor(edit.block.start());
  });
}

void SetParagraphLook(EditSession& edit, const ParagraphLook& look) {
  CDocHandle& cursor = edit.cursor;
  if (cursor.IsPrintCommand()) return;
  edit.Change([&] {
    CParagraph& paragraph = cursor.GetParagraph();
    if (look.spacing) paragraph.SetSpacing(*look.spacing);
    if (look.format) paragraph.SetFormat(*look.format);
    if (look.label) paragraph.SetLabel(*look.label);
    if (look.font) SetFont(cursor, *look.font);
    if (look.label_font) SetLabelFont(cursor, *look.label_font);
  });
}

void SetParagraphSpeaker(EditSession& edit, const std::u16string& speaker) {
  if (edit.cursor.IsPrintCommand()) return;
  edit.Change([&] {
    CDocHandle& cursor = edit.cursor;
    const int id = cursor.GetParagraphId();
    const int format = cursor.GetParagraphFormat();
    cursor.SetBeforeParagraphStart();
    ApplyStyleToParagraph(edit, kSpeakerFormat, speaker);
    // An empty question above may have become his by-line, and the paragraph a part of that.
    if (cursor.GetParagraphId() == id) cursor.GetParagraph().SetFormat(format);
  });
}

bool NeedsSpeaker(const EditSession& edit) {
  return !edit.cursor.IsPrintCommand() && edit.cursor.GetFormatDefinition().base == kPghSpeaker;
}

void SetSpacing(EditSession& edit, int spacing) {
  edit.Change([&] {
    const CDocHandle last = ForEachMarkedParagraph(
        edit, [spacing](CDocHandle& at) { at.GetParagraph().SetSpacing(spacing); });
    if (edit.block.Exists()) edit.PlaceCursor(last);
  });
}

}  // namespace quorvex
