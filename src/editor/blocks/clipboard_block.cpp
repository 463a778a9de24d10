#include "editor/blocks/clipboard_block.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/document_registry.h"
#include "document/editing/index_marks.h"
#include "document/editing/insert_document.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/files/transcript_file.h"
#include "document/model/formats.h"
#include "document/model/paragraph_label.h"
#include "document/model/redaction.h"
#include "document/model/text_codes.h"
#include "document/sharing/letters.h"
#include "document/xml/transcript_xml.h"
#include "editor/blocks/block_copy.h"
#include "editor/blocks/inserted_transcript.h"
#include "editor/blocks/marked_stretches.h"
#include "editor/blocks/marking.h"
#include "editor/blocks/taken_passage.h"
#include "editor/edit_undo.h"
#include "editor/paragraph_styles.h"
#include "layout/lines/label_fields.h"

namespace quorvex {

namespace {

// Plain text for other programs -------------------------------------------------------------------

char16_t ToOutsideChar(char16_t c) {
  if (c == kLockSpace) return u' ';
  return IsTab(c) ? u'\t' : c;
}

void AppendPlainText(std::u16string& text, const CEngDoc& document, const CParagraph& paragraph,
                     int from, int to, bool in_capitals) {
  const char16_t mark = GetRedactionMark(document.header().layout);
  for (const char16_t c : GetShownText(document, paragraph, from, to, mark)) {
    if (IsLiteralMark(c)) continue;
    text += in_capitals ? ToUpperChar(ToOutsideChar(c)) : ToOutsideChar(c);
  }
}

std::u16string GetPlainTextOf(const TextBlock& block, EditWindow& window) {
  CEngDoc& document = block.start().GetDocument();
  const bool all_caps = !block.IsInOneParagraph() && document.header().layout.all_caps_print != 0;
  const CDocHandle& start = block.start();
  const CDocHandle& end = block.end();
  std::u16string text;
  std::size_t line_start = 0;
  for (CParagraph* paragraph = &start.GetParagraph(); paragraph; paragraph = paragraph->Next()) {
    const bool is_first = paragraph == start.paragraph();
    const bool is_last = paragraph == end.paragraph();
    if (is_last && block.EndsBeforeParagraph()) break;
    // Nobody sees that a hidden comment is marked, too.
    if (window.IsHidden(CDocHandle(document, *paragraph)) && !is_first && !is_last) continue;
    if (block.LeavesMark(*paragraph)) continue;
    const bool has_label = !is_first || start.IsBeforeParagraphStart();
    if (has_label) {
      text += u"\r\n";
      line_start = text.size();
      text += GetLabelStart(document, *paragraph);
      const int format = paragraph->GetFormat();
      if (format == kQuestionFormat || format == kAnswerFormat) text += u'\t';
    }
    AppendPlainText(text, document, *paragraph, is_first ? std::max(start.GetCharIndex(), 0) : 0,
                    is_last ? end.GetCharIndex() : CParagraph::kEverything,
                    all_caps || GetFormatDefinition(document, *paragraph).caps != 0);
    if (has_label && (!is_last || end.IsAtParagraphEnd())) {
      text += GetTabbedLabel(document, *paragraph, static_cast<int>(text.size() - line_start));
    }
    if (is_last) break;
  }
  return text;
}

// Copies ------------------------------------------------------------------------------------------

/// Key in the user data of a copy. It is set if the block began with the label of its first
/// paragraph.
constexpr char16_t kWholeParagraphs[] = u"PARAGRAPHS";
/// The letters that were copied, and the mark of those whom they belong to.
constexpr char16_t kCopiedLetters[] = u"LETTERS";
constexpr char16_t kLettersMark[] = u"LETTERSMARK";
/// Whoever goes on without a label in the first paragraph: see `DescribeSpeaker`.
constexpr char16_t kSpeaker[] = u"SPEAKER";

/// The format and label of whoever speaks in a paragraph; empty if nobody does.
std::u16string DescribeSpeaker(const CEngDoc& document, const CParagraph* paragraph) {
  const CParagraph* const speech = paragraph ? FindSpeech(document, *paragraph) : nullptr;
  if (!speech) return {};
  return IntToWideText(speech->GetFormat()) + u' ' + document.GetPghLabel(speech->GetLabel());
}

void NoteSpeaker(const TextBlock& block, CEngDoc& copy) {
  const CEngDoc& document = block.start().GetDocument();
  const CParagraph& first = block.FindFirstTaken();
  const bool is_whole = block.TakesFirstLabel() || copy.GetFirstParagraph().Next();
  if (is_whole && FindSpeech(document, first) != &first) {
    copy.SetUserData(kSpeaker, DescribeSpeaker(document, &first));
  }
}

/// Gives the speaker his label, unless he has the word where the block is pasted.
void NameSpeaker(CEngDoc& copied, const CDocHandle& place) {
  const std::u16string speaker = copied.GetUserData(kSpeaker);
  const bool is_in_front = place.IsBeforeParagraphStart() || place.IsAtParagraphTextStart();
  const CParagraph& paragraph = place.GetParagraph();
  const CParagraph* const above = is_in_front ? paragraph.Previous() : &paragraph;
  if (speaker.empty() || speaker == DescribeSpeaker(place.GetDocument(), above)) return;
  CDocHandle first(copied);
  ApplyFormat(first, WStringToInt(speaker));
  const std::u16string label = speaker.substr(speaker.find(u' ') + 1);
  if (first.GetLabelText() != label) SetSpeakerLabel(first, label);
}

void NoteLetters(const TextBlock& block, CEngDoc& copy) {
  Letters& letters = block.start().GetDocument().Get<Letters>();
  Letters& of_copy = copy.Get<Letters>();
  const CParagraph* part = &copy.GetFirstParagraph();
  LetterIds labels;
  for (const Stretch& each : GetMovedStretches(block)) {
    const bool has_label = !labels.empty() || block.TakesFirstLabel();
    labels.push_back(has_label ? letters.GetFirst(each.start.GetParagraph()) : 0);
    of_copy.NameAll(*part, letters.Get(each));
    part = part->Next();
  }
  copy.SetUserData(kCopiedLetters, of_copy.WriteAll());
  copy.SetUserData(kLettersMark, letters.GetMark());
  copy.SetUserData(kCopiedLabels, WriteLetterIds(labels));
}

/// Whether a block was copied from this transcript.
bool HasLettersOf(const CEngDoc& document, const CEngDoc& copy) {
  const Letters* const letters = document.Find<Letters>();
  return letters && letters->GetMark() == copy.GetUserData(kLettersMark);
}

/// Redacts in a copy what somebody has redacted since it was made.
void RedactAsInSource(CEngDoc& copy, CEngDoc& target) {
  const auto redact = [&](const CEngDoc& source) {
    if (!HasLettersOf(source, copy)) return;
    Letters* const letters = source.Find<Letters>();
    Letters& of_copy = copy.Get<Letters>();
    of_copy.ReadAll(copy.GetUserData(kCopiedLetters), {});
    LetterIds all;
    for (const CParagraph* each = &copy.GetFirstParagraph(); each; each = each->Next()) {
      std::ranges::copy(of_copy.Get(*each), std::back_inserter(all));
    }
    of_copy.Seal(letters->FindRedacted(all));
  };
  redact(target);
  for (const auto& open : DocumentRegistry::Get().transcripts.all()) {
    if (open.get() != &target) redact(*open);
  }
}

std::string WriteTranscript(const CEngDoc& document) {
  return std::string(kTranscriptSignature) +
         CompressBlock(WriteTranscriptXml(TakeSnapshot(document), XmlKind::kTranscript));
}

bool KeepBlock(EditSession& edit, const KeepCopy& keep, bool is_cut) {
  if (edit.block.IsEmpty()) {
    edit.window().Beep();
    return false;
  }
  // A copy of all text may be a form, whose header isn't that of the pages where it is pasted.
  edit.block.TakeMatter(is_cut);
  const std::unique_ptr<CEngDoc> copy = MakeTranscriptOf(edit.block);
  NoteLetters(edit.block, *copy);
  NoteSpeaker(edit.block, *copy);
  if (edit.block.TakesFirstLabel()) copy->SetUserData(kWholeParagraphs, u"1");
  if (is_cut) copy->SetUserData(kMovedData, copy->GetInfoString(DocInfoKey::kDayOnAir));
  return keep({WriteTranscript(*copy), GetPlainTextOf(edit.block, edit.window())});
}

// Text from other programs ------------------------------------------------------------------------

constexpr char16_t kNoBreakSpace = 0xA0;
constexpr char16_t kNarrowNoBreakSpace = 0x202F;

/// Types text at the cursor. Text in braces becomes a field to be filled in.
class TextPaste {
 public:
  explicit TextPaste(EditSession& edit)
      : edit_(edit), is_redacted_(BelongsToRedaction(edit.cursor)) {}

  void Add(char16_t c) {
    const bool is_command = edit_.cursor.IsPrintCommand();
    if (c == u'\n') {
      Flush();
      BeginParagraph(false);
    } else if (c == u'{') {
      Flush();
      run_ = c;
      if (!is_command) type_ = kFieldText;
    } else if (c == u'}') {
      run_ += c;
      Flush();
      if (!is_command) type_ = kTypedText;
    } else if (c == u'\t') {
      run_ += kTab;
    } else if (c == kNoBreakSpace || c == kNarrowNoBreakSpace) {
      run_ += kLockSpace;
    } else if (c >= u' ') {
      run_ += c;
    }
  }
  void BeginParagraph(bool above) {
    // A heading or stipulation stays one, also where a witness goes on behind it.
    const bool is_speech = IsForTestimony(edit_.document(), edit_.cursor.GetParagraphFormat());
    above ? MakeParagraphAbove(edit_.cursor) : SplitParagraph(edit_.cursor);
    ApplyStyleToParagraph(edit_, is_speech ? kContinuationStyle : kSplitOnly);
  }
  void Flush() {
    const std::u16string text = std::exchange(run_, {});
    is_redacted_ ? InsertRedactedText(edit_.cursor, text)
                 : InsertTypedText(edit_.cursor, text, type_);
  }

 private:
  EditSession& edit_;
  const bool is_redacted_;
  std::u16string run_;
  int type_ = kTypedText;
};

/// The characters that end a line. Word processors have several for a line break within a
/// paragraph. "\r" alone only counts in text that has no "
/// ".
std::u16string_view GetLineEnds(std::u16string_view text) {
  const std::u16string_view all = u"\v\x85\u2028\u2029\r";
  return text.find(u'\n') == text.npos ? all : all.substr(0, all.size() - 1);
}

/// Whether words stand behind the position that somebody else has said.
bool StandsBeforeSpeech(const CDocHandle& at) {
  return at.IsAtParagraphTextStart() && !at.IsAtParagraphEnd() &&
         !GetLabelText(at.GetDocument(), at.GetParagraph()).empty();
}

void PasteText(EditSession& edit, std::u16string_view pasted) {
  std::u16string text(pasted);
  const std::u16string_view line_ends = GetLineEnds(pasted);
  std::ranges::replace_if(
      text, [&](char16_t c) { return line_ends.find(c) != line_ends.npos; }, u'\n');
  InsertAtCursor(edit, [&] {
    TextPaste paste(edit);
    // Lines go in front of a speech, as a transcript does.
    const std::size_t line_end = text.find(u'\n');
    if (line_end < text.size() - 1 && StandsBeforeSpeech(edit.cursor)) {
      paste.BeginParagraph(true);
      if (text.back() == u'\n') text.pop_back();
    }
    const CDocHandle first(edit.document(), edit.cursor.GetParagraph(), -1);
    for (const char16_t c : text) paste.Add(c);
    paste.Flush();
    TakeMarksDown(first, edit.cursor);
    return true;
  });
}

}  // namespace

void CopyBlock(EditSession& edit, const KeepCopy& keep) {
  if (!KeepBlock(edit, keep, false)) return;
  edit.Move([&] { edit.ClearBlock(); });
}

bool CutBlock(EditSession& edit, const KeepCopy& keep) {
  std::string passage;
  const auto keep_and_note = [&](const ClipboardBlock& block) {
    passage = block.transcript;
    return keep(block);
  };
  if (!KeepBlock(edit, keep_and_note, true)) return false;
  // Its words may come back, whatever they had replaced themselves. Those who read along then get
  // no other in their place.
  edit.block.start().GetParagraph().EndAirEdit();
  Letters& letters = edit.document().Get<Letters>();
  LetterIds cut;
  for (const Stretch& each : GetStretches(edit.block)) {
    std::ranges::copy(letters.Get(each), std::back_inserter(cut));
  }
  const bool has_rest = !edit.block.EndsBeforeParagraph();
  const std::uint64_t revision = edit.document().revision();
  if (!DeleteBlock(edit)) return false;
  letters.NoteCut(cut);
  // A label alone stays.
  if (edit.document().revision() != revision) {
    edit.document().Get<UndoHistory>().NoteCut({passage, edit.cursor, has_rest});
  }
  return true;
}

void PasteBlock(EditSession& edit, const ClipboardBlock& block) {
  TakeBackByLine(edit);
  // As what is typed, it replaces what is marked.
  if (!edit.block.IsEmpty()) {
    if (!ConfirmBlockDeletion(edit)) return;
    return edit.Change([&] {
      EraseForWriting(edit);
      PasteBlock(edit, block);
    });
  }
  const std::uint64_t revision = edit.document().revision();
  TranscriptData data{.header = edit.document().header()};
  if (!block.transcript.empty() && ReadTranscript(block.transcript, data)) {
    CEngDoc copied(edit.document().user());
    LoadSnapshot(copied, std::move(data));
    const std::uint64_t as_copied = copied.revision();
    RedactAsInSource(copied, edit.document());
    if (copied.revision() == as_copied && edit.PutBack(block.transcript)) return;
    const bool is_from_here = HasLettersOf(edit.document(), copied);
    if (is_from_here && !TakeFromOthers(edit, copied)) return edit.window().Beep();
    const auto cut = edit.document().Get<UndoHistory>().TakeCut(block.transcript, edit.cursor);
    NameSpeaker(copied, edit.cursor);
    InsertTranscript(edit, &copied, [&](CDocHandle& at, InsertOptions& options) {
      options.whole_paragraphs = !copied.GetUserData(kWholeParagraphs).empty();
      options.goes_on = cut && !options.whole_paragraphs;
      options.rest_goes_on = cut && cut->has_rest;
      options.has_own_letters = HasLettersOf(at.GetDocument(), copied);
      options.has_other_sound = !options.has_own_letters && HasOtherSound(copied, at.GetDocument());
      return InsertParagraphs(at, copied, options);
    });
  } else if (!block.text.empty()) {
    PasteText(edit, block.text);
  } else {
    edit.window().Beep();
  }
  if (edit.document().revision() != revision) edit.document().Get<UndoHistory>().NotePaste();
}

}  // namespace quorvex
