#include "document/editing/insert_document.h"

#include <algorithm>
#include <map>
#include <optional>
#include <utility>

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/time/clock.h"
#include "document/editing/change_scope.h"
#include "document/editing/index_marks.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/pending_changes.h"
#include "document/editing/split_join.h"
#include "document/editing/stranded_strokes.h"
#include "document/editing/text_edit.h"
#include "document/editing/typing_gap.h"
#include "document/eng_doc.h"
#include "document/files/reading_transcript.h"
#include "document/job/marks_of_strokes.h"
#include "document/model/copied_paragraph.h"
#include "document/model/formats.h"
#include "document/notes/redacted_strokes.h"
#include "document/sharing/letters.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/document.h"

namespace quorvex {

namespace {

constexpr int kMsBetweenParagraphs = 50;

/// Makes a new paragraph for each paragraph that is copied from another transcript.
class InsertionPoint {
 public:
  InsertionPoint(CDocHandle& at, const InsertOptions& options)
      : at_(at),
        options_(options),
        precedes_live_text_(at.IsAtDocumentEnd() && at.GetDocument().TakesLiveStrokes() &&
                            at.GetDocument().GetChangeOrigin() == ChangeOrigin::kUser),
        document_is_empty_(at.IsAtDocumentStart() && at.IsAtDocumentEnd() && !precedes_live_text_) {
  }

  /// Moves the position into an empty paragraph between what stands before and behind it.
  void MakeParagraph() {
    if (std::exchange(document_is_empty_, false)) return;
    const bool has_text_behind = precedes_live_text_ || !at_.IsAtDocumentEnd();
    if (follows_copy_) {
      MakeParagraphBefore(at_);
    } else if (at_.IsAtParagraphTextStart() && has_text_behind) {
      if (options_.rest_goes_on) rest_.emplace(at_);
      MakeParagraphAbove(at_);
    } else {
      if (at_.IsAtParagraphEnd() && !precedes_live_text_) {
        SplitParagraph(at_, false);
      } else {
        SplitParagraph(at_);
        rest_.emplace(at_);
        MakeParagraphBefore(at_);
      }
      if (options_.goes_on) first_ = &at_.GetParagraph();
    }
  }

  /// Moves behind the paragraph that has just been filled.
  void StepBehindParagraph() {
    at_.MoveToParagraphEnd();
    follows_copy_ = at_.MoveChars(1);
  }

  /// Deals with the text that stood behind the position in its paragraph. If the last copied
  /// paragraph has the same speaker, it is appended to that; otherwise it keeps a paragraph of its
  /// own. The position goes to the end of the last copied paragraph, unless that is a print
  /// command, in which text would get lost.
  void Finish() {
    if (!follows_copy_) return;
    CDocHandle last(at_);
    last.StepParagraph(false);
    last.MoveToParagraphEnd();
    // People speak on behind copied testimony, and not in the remark that was above it.
    const CEngDoc& document = at_.GetDocument();
    if (rest_ && at_.IsAtDocumentEnd() && IsForTestimony(document, last.GetParagraphFormat()) &&
        !IsForTestimony(document, at_.GetParagraphFormat())) {
      ApplyFormat(at_, FindContinuationFormat(last));
    }
    if (rest_ && rest_->paragraph() == at_.paragraph()) AppendRest(last);
    if (first_) {
      CDocHandle first(at_.GetDocument(), *first_);
      JoinWithPreviousParagraph(first);
    }
    if (!last.IsPrintCommand()) at_ = last;
    while (MarksText(at_.GetParagraph()) && at_.StepParagraph(true)) {
    }
  }

 private:
  void AppendRest(CDocHandle& last) {
    const CParagraph& rest = at_.GetParagraph();
    if (options_.rest_goes_on) return JoinWithPreviousParagraph(at_);
    const bool is_same_speaker = last.GetParagraph().GetFormat() == rest.GetFormat() &&
                                 last.GetParagraph().GetLabel() == rest.GetLabel();
    CDocHandle first(at_.GetDocument(), at_.GetParagraph());
    first.SkipToTextChar();
    const auto begins_with_blank = [&first] {
      return !first.IsAtParagraphEnd() && IsSpaceOrLockspace(first.GetChar());
    };
    if (!is_same_speaker) {
      while (begins_with_blank()) DeleteChars(first, 1);
      return;
    }
    const bool has_blank =
        last.IsAtParagraphTextStart() || IsSpaceOrLockspace(last.GetPreviousChar());
    const bool needs_blank = !has_blank && !first.IsAtParagraphEnd() && !begins_with_blank();
    if (needs_blank) InsertTypedText(last, u" ", kPlainText);
    JoinWithPreviousParagraph(at_);
  }

  CDocHandle& at_;
  const InsertOptions& options_;
  /// What is being written at the position goes on behind the copy, with its speaker.
  const bool precedes_live_text_;
  bool document_is_empty_;
  bool follows_copy_ = false;  ///< the position stands in the paragraph behind the last copied one
  std::optional<CDocHandle> rest_;  ///< start of the second half, when a paragraph was split
  CParagraph* first_ = nullptr;     ///< the first copied one, if it belongs to the first half
};

/// Makes the paragraph's strokes and the stroke counts in its text agree.
void BalanceStrokes(CDocHandle& at) {
  CParagraph& paragraph = at.GetParagraph();
  const int used = at.GetStrokeRange().end();
  InsertStrokeCountCode(at, paragraph.CountEntries() - used);
  // The text counts more strokes than there are. Empty ones are added; the reader of files limits
  // how many that can be (see StrokeClaims).
  while (paragraph.CountEntries() < used) paragraph.AppendUnit({});
}

/// Separates strokes that were already in the paragraph and have no text yet from the copied text,
/// which would count them as its own.
void SeparateStrokes(CDocHandle& at) {
  CParagraph& paragraph = at.GetParagraph();
  const int waiting = paragraph.CountEntries();
  if (waiting == 0) return;
  const int copied = paragraph.GetStrokes();
  paragraph.SetStrokes(0);
  if (at.IsAtParagraphEnd()) at.MoveToParagraphEnd();  // behind codes that a cut has left there
  InsertStrokeCountCode(at, waiting - at.GetStrokeRange().end());
  InsertStrokeCountCode(at, copied);
}

/// Gives copied text the air marks that it had where it comes from: to be called with the position
/// behind it. What live readers have there is only theirs here, too, if it `is_moved`. Within a day
/// on air, text also stays with those whose own output was on when it was written.
void KeepAirMarks(const CDocHandle& end, const CParagraph& copied, std::u16string_view inserted,
                  bool is_moved, bool is_of_day) {
  CParagraph& paragraph = end.GetParagraph();
  std::map<int, AirMark> marks;
  int from = copied.GetTextLength();
  int to = end.index();
  for (auto left = std::ranges::count_if(inserted, IsText); left > 0; --left) {
    from = copied.text().BackOverCodes(from) - 1;
    to = paragraph.text().BackOverCodes(to) - 1;
    const AirMark old = copied.air().At(from);
    AirMark mark = paragraph.air().At(to);
    if (old == AirMark::kOffAir) mark = old;
    if (is_moved && copied.air().IsKnownAt(from)) mark = AirMark::kOnAir;
    if (mark != AirMark::kUnknown) marks[to] = is_of_day ? mark.After(old.switchings) : mark;
  }
  if (!marks.empty()) paragraph.KeepAirMarks(marks);
}

/// Tells from which letters the text before the position was copied.
void NameCopied(const CDocHandle& end, CEngDoc& source, const CParagraph& copied,
                std::u16string_view inserted) {
  LetterIds originals = source.Get<Letters>().Get(copied);
  const int count = std::min<int>(CountLetters(inserted), std::ssize(originals));
  originals.erase(originals.begin(), originals.end() - count);
  const CodedText& text = end.GetParagraph().text();
  int first = end.index();
  for (int i = 0; i < count; ++i) first = text.PreviousText(first);
  const bool is_cut = source.header().user_data.contains(kMovedData);
  end.GetDocument().Get<Letters>().NameCopied(end.GetParagraph(), first, originals, is_cut);
}

/// Whether a paragraph that comes in place of redacted ones may have their words. Its strokes tell
/// testimony that nobody has redacted, such as the next part of a day.
bool MayBeOfRedacted(const CParagraph& copied, const RedactedStrokes& redacted) {
  const auto& strokes = copied.units().all();
  return strokes.empty() || std::ranges::any_of(strokes, [&](const ParagraphUnit& stroke) {
           return stroke.time == StrokeTime{} || redacted.Hold(stroke);
         });
}

/// The time for an inserted paragraph without strokes: shortly after the text before, but not after
/// the next one or the stroke that inserts it, since viewers order live paragraphs by their times.
StrokeTime TimeAfter(StrokeTime before, const CParagraph* next, const ParagraphTime& stroke) {
  int time = TimeBytesToMs(before) + kMsBetweenParagraphs;
  for (const ParagraphTime& limit : {next ? next->GetTimeStamp() : ParagraphTime{}, stroke}) {
    if (const int latest = TimeBytesToMs(limit.time); latest > 0) time = std::min(time, latest);
  }
  return MsToTimeBytes(time);
}

}  // namespace

bool InsertParagraphs(CDocHandle& at, CEngDoc& source, const InsertOptions& options) {
  CEngDoc& document = at.GetDocument();
  CParagraph& first = source.GetFirstParagraph();
  const bool one_plain_paragraph =
      !options.whole_paragraphs && !first.Next() &&
      first.GetFormat() == document.user().settings.document.default_pgh;
  const bool with_steno = options.with_steno && !one_plain_paragraph;
  const bool as_typed = one_plain_paragraph && options.skip == 0;

  // Text that was written while the outputs were off stays off wherever it is moved.
  CDocHandle end(source);
  end.MoveToDocumentEnd();
  const bool is_off_air =
      !source.GetUserData(kOffAirData).empty() || HoldsTextOffAir(CDocHandle(source), end);
  const EarlierAirMark mark(document, is_off_air ? AirMark::kOffAir : document.GetAirMark());
  const std::u16string day = document.GetInfoString(DocInfoKey::kDayOnAir);
  const bool is_of_day = !day.empty() && day == source.GetInfoString(DocInfoKey::kDayOnAir);
  const bool is_moved = is_of_day && day == source.GetUserData(kMovedData);

  const auto progress = StartProgress(cmd::kReadBlock, str::kReading, false);
  if (progress) progress->SetRange(0, source.GetInfoInt(DocInfoKey::kLines) / 5);
  if (at.IsBeforeParagraphStart()) at.MoveChars(1);
  // The kind is decided here for all paragraphs: later ones won't stand beside the text that tells
  // it.
  TypingGap& gap = document.Get<TypingGap>();
  std::optional<RedactedStrokes> replaced;
  if (!as_typed && options.skip == 0 && gap.IsRedactedAt(at)) {
    replaced.emplace(document);
    gap.Close();
  }
  const int usual_type = BelongsToRedaction(at) ? kRedactedText : kPlainText;

  // Strokes are only removed when nobody else counts them, neither a running translation nor other
  // stations.
  const bool is_alone = !document.TakesLiveStrokes() && !document.GetSendingSession();
  const StrokeMarks written =
      with_steno ? JoinWrittenMarks(document, source, is_off_air) : StrokeMarks();
  const StrokeCopier strokes(document, with_steno && options.has_other_sound);
  if (with_steno && is_alone) RemoveStrandedStrokes(document, source, strokes);

  LetterIds labels;
  if (options.has_own_letters && document.IsSessionGuest()) {
    labels = ReadLetterIds(source.GetUserData(kCopiedLabels), source.GetParagraphCount());
  }
  InsertionPoint place(at, options);
  TextCopier copier(source, document, with_steno, options.skip);
  int done = 0;
  for (const CParagraph* copied = &first; copied; copied = copied->Next()) {
    const bool own_paragraph = !as_typed && !(copied == &first && options.skip != 0);
    if (own_paragraph) {
      place.MakeParagraph();
      ParagraphTime time = at.GetParagraph().GetTimeStamp();  // that of what stands before
      // A title page has none. Who reads along live needs one to tell the paragraphs apart.
      const bool is_timed = !is_alone || time.time != StrokeTime();
      CopyAttributes(source, *copied, at, with_steno);
      if (with_steno) {
        time = options.time.value_or(ParagraphTime{});
      } else if (is_timed) {
        time.time =
            TimeAfter(time.time, at.GetParagraph().Next(), options.time.value_or(ParagraphTime{}));
      }
      if (!with_steno || options.time) at.GetParagraph().SetTimeStamp(time);
      if (with_steno && options.own_times) {
        at.GetParagraph().SetTimeStamp(strokes.Copy(copied->GetTimeStamp()));
      }
    }
    if (with_steno) SeparateStrokes(at);
    const int font_here = at.GetRunAttributes().font;
    const std::u16string text = copier.Copy(*copied, as_typed);
    const bool is_hidden = replaced && MayBeOfRedacted(*copied, *replaced);
    InsertTypedText(at, text, as_typed ? kTypedText : is_hidden ? kRedactedText : usual_type);
    if (options.has_own_letters) NameCopied(at, source, *copied, text);
    if (is_off_air || is_of_day) {
      KeepAirMarks(at, *copied, text, is_moved, is_of_day);
      if (own_paragraph && (is_off_air || is_moved))
        at.GetParagraph().SetLabelAirMark(AirMark::kUnknown);
    }
    // Whoever spoke off the record stays unnamed there, though his words are gone.
    const bool hides_label =
        copied->air().label() == AirMark::kOffAir && std::ranges::none_of(text, IsText);
    if (own_paragraph && hides_label) at.GetParagraph().SetLabelAirMark(AirMark::kOffAir);
    // A guest doesn't know who spoke off the record; the host does.
    if (own_paragraph && !labels.empty() && std::ranges::none_of(text, IsText)) {
      document.Get<Letters>().copied_labels[at.GetParagraphId()] = labels[done];
    }
    // The text behind the inserted one keeps its font.
    if (as_typed && at.GetRunAttributes().font != font_here) InsertFontCode(at, font_here);
    if (with_steno) {
      strokes.CopyAll(*copied, at.GetParagraph());
      at.MoveToParagraphEnd();
      BalanceStrokes(at);
      if (SessionSink* const session = document.GetSendingSession()) session->SendAddSteno(at);
    }
    SendPendingChanges(at);
    if (!as_typed) place.StepBehindParagraph();
    if (progress) progress->Advance(++done);
  }
  place.Finish();
  KeepWrittenMarks(document, written);
  return as_typed;
}

bool InsertDocument(CDocHandle& at, const std::filesystem::path& file, const InsertOptions& options,
                    std::shared_ptr<CEngDoc> source) {
  if (IsSameFile(file, at.GetDocument().GetPath())) {
    ShowAlert(str::kReadIntoItself);
    return false;
  }
  if (!PathExists(file)) {
    InsertTypedText(at, "(" + PathText(file) + ")", kUntranslated);
    return false;
  }
  if (!source) source = OpenForReading(file);
  if (!source) return false;
  bool as_typed = false;
  if (source->IsRealtimeAttached()) {
    ShowAlert(str::kBeingTranslated);
  } else {
    as_typed = InsertParagraphs(at, *source, options);
  }
  CloseAfterReading(source);
  return as_typed;
}

}  // namespace quorvex
