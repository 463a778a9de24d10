#include "translation/globals/replacement.h"

#include "core/text/chars.h"
#include "document/editing/letter_case.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/eng_doc.h"
#include "document/model/speakers.h"
#include "translation/session/session_start.h"
#include "translation/text/entry_insertion.h"
#include "translation/tran_thread.h"

namespace quorvex {

namespace {

constexpr std::u16string_view kMarks = u",.;:?!";

CDocHandle OnText(CDocHandle at) {
  if (at.IsBeforeParagraphStart()) at.SetCharIndex(0);
  at.SkipToTextChar();
  return at;
}

bool IsGlue(std::string_view entry) { return entry.starts_with("{&"); }
bool IsSuffix(std::string_view entry) { return entry.starts_with("{^"); }
bool IsPrefix(std::string_view entry) { return entry.ends_with("^}"); }

/// Whether two words touch at this edge of the old text only because of what that text was.
bool WasJoinedAt(const CDocHandle& edge, bool is_start, const Replacement& replacement) {
  if (edge.IsBeforeParagraphStart() || edge.IsAtParagraphTextStart()) return false;
  const char16_t before = edge.GetPreviousChar();
  const char16_t behind = OnText(edge).GetChar();
  if (!IsWordChar(before) || !IsWordChar(behind)) return false;
  const std::string& old_entry = replacement.old_entry;
  const std::string& text = replacement.text;
  if (is_start ? IsSuffix(old_entry) : IsPrefix(old_entry)) return true;
  if (text.empty() || IsGlue(text)) return false;
  if (IsDigitChar(before) && IsDigitChar(behind)) {
    return !IsDigitChar(is_start ? text.front() : text.back());
  }
  return IsGlue(old_entry) && behind != u'\'';
}

/// Writes into the gap that the old text has left. A mark, a paragraph break or a part of a word
/// had no blanks around it that a word could use.
class GapWriter final : public EntryWriter {
 public:
  GapWriter(const Stretch& old, const Replacement& replacement, std::u16string_view coded_text)
      : coded_text_(coded_text),
        font_(OnText(old.start).GetRunAttributes().font),
        lacks_blank_before_(old.start.IsBeforeParagraphStart() ||
                            kMarks.find(OnText(old.start).GetChar()) != kMarks.npos ||
                            WasJoinedAt(old.start, true, replacement)),
        lacks_blank_behind_(old.end.IsAtParagraphTextStart() ||
                            WasJoinedAt(old.end, false, replacement)) {}

  EntryEffect WriteEntry(CDocHandle& at, std::string_view entry, const EntryContext& around,
                         const ParagraphTime& time, int strokes, int type) override {
    EntryContext context = around;
    if (lacks_blank_before_) WriteBlankBefore(at, context);
    const int font_here = at.GetRunAttributes().font;
    if (font_ != font_here) InsertFontCode(at, font_);
    effect_ = coded_text_.empty()
                  ? EntryInsertion().WriteEntry(at, entry, context, time, strokes, type)
                  : WriteCodedText(at);
    if (font_ != font_here && !at.GetParagraph().text().HasCodeAt(at.index(), kFontCode)) {
      InsertFontCode(at, font_here);
    }
    if (lacks_blank_behind_ && !at.IsAtParagraphTextStart() && !OnText(at).IsAtParagraphEnd()) {
      InsertTypedText(at, effect_.separator, kPlainText);
    }
    end_ = at;
    return effect_;
  }

  const EntryEffect& effect() const { return effect_; }
  /// Behind the new text and before the next translation; none when nothing was written.
  const std::optional<CDocHandle>& end() const { return end_; }

 private:
  /// What joins the text before it takes the blank away again.
  static void WriteBlankBefore(CDocHandle& at, EntryContext& context) {
    if (at.IsAtParagraphTextStart() || IsSpaceOrLockspace(at.GetPreviousChar())) return;
    context.capitalize = at.GetTextType() == kAutoText;
    InsertTypedText(at, context.capitalize ? u"  " : u" ", kPlainText);
  }

  EntryEffect WriteCodedText(CDocHandle& at) const {
    const int type = at.GetTextType();
    const int start = std::max(at.index(), 0);
    if (type != kPlainText) InsertTypeCode(at, kPlainText);
    InsertText(at, coded_text_);
    if (at.GetTextType() != type && !at.GetParagraph().text().HasCodeAt(at.index(), kTypeCode)) {
      InsertTypeCode(at, type);
    }
    CDocHandle first = OnText(CDocHandle(at.GetDocument(), at.GetParagraph(), start));
    if (first.GetTextType() != kConflict) CapitalizeSentenceStart(first);
    return {.separator = u" "};
  }

  const std::u16string_view coded_text_;
  const int font_;
  const bool lacks_blank_before_;
  const bool lacks_blank_behind_;
  EntryEffect effect_;
  std::optional<CDocHandle> end_;
};

/// The first paragraph can't be joined with one before it, so a new one was begun behind it.
void DropEmptyFirstParagraph(CEngDoc& document) {
  CParagraph& first = document.GetFirstParagraph();
  if (!first.Next() || !first.GetPlainText().empty()) return;
  CDocHandle second(document, *first.Next());
  JoinWithPreviousParagraph(second, true);
}

/// The translator remembers where its last entries begin and what is due behind them.
void TellTranslator(const CDocHandle& end, const EntryEffect& effect) {
  constexpr int kParagraphsInReach = 3;
  CTranThread* const session = GetTranslationSession(end.GetDocument());
  if (!session) return;
  const CParagraph* later = end.paragraph();
  for (int i = 0; later && i < kParagraphsInReach; ++i) later = later->Next();
  if (later) return;
  CTranInfo& stage = session->stage();
  stage.ForgetHistory();
  if (!OnText(end).IsAtDocumentEnd()) return;
  TranState& state = stage.EditState();
  state.previous.separator = WStringToStdString(effect.separator);
  state.previous.capitalize_next = effect.capitalize_next;
  state.previous.lowercase_next = effect.lowercase_next;
}

}  // namespace

bool JoinsNeighbours(std::string_view entry) {
  return IsSuffix(entry) || IsPrefix(entry) || IsGlue(entry);
}

void ReplaceTranslated(Stretch& stretch, const Replacement& replacement) {
  CEngDoc& document = stretch.start.GetDocument();
  const bool is_redacted = HoldsTextType(stretch, kRedactedText);
  const bool ended_sentence = IsSentenceStart(stretch.end);
  const bool began_transcript =
      stretch.start.IsFirstParagraph() && stretch.start.IsBeforeParagraphStart();
  std::string text = replacement.text;
  ReplaceSpeakerLabels(document, text);

  GapWriter writer(stretch, replacement,
                   is_redacted ? std::u16string_view() : replacement.coded_text);
  InsertTranslatedText(stretch.start, text, &stretch.end,
                       is_redacted ? kRedactedText : replacement.type, writer);

  CDocHandle next = OnText(stretch.start);
  const bool lost_its_place =
      ended_sentence && !IsSentenceStart(next) && !writer.effect().capitalize_next;
  if (lost_its_place && next.GetTextType() != kUntranslated) LowercaseWordStart(next);
  if (began_transcript) DropEmptyFirstParagraph(document);
  stretch.start = stretch.end = writer.end().value_or(stretch.end);
  TellTranslator(stretch.end, writer.effect());
}

CDocHandle ReplaceByTyping(CDocHandle& at, int characters, std::u16string_view text) {
  CDocHandle end = OnText(at);
  end.MoveChars(characters);
  const bool is_redacted = HoldsTextType({at, end}, kRedactedText);
  InsertTypedText(at, text, is_redacted ? kRedactedText : kTypedText);
  DeleteChars(at, characters);
  CDocHandle first(at);
  if (!text.empty() && first.MoveChars(-static_cast<int>(text.size()))) {
    CapitalizeSentenceStart(first);
  }
  return first;
}

Replacement AsUntranslates(const DixEntry& entry) {
  Replacement untranslates{.text = KeysToStenoText(entry.GetLayout(), entry.key, ' ')};
  std::u16string& coded = untranslates.coded_text;
  for (std::size_t i = 0; i < StrokeCount(entry.key); ++i) {
    if (i > 0) coded += u' ';
    coded += EncodeCode(kStrokesCode, 0) + EncodeCode(kTypeCode, kUntranslated) +
             StdStringToWString(StrokeText(entry.GetLayout(), KeysAt(entry.key, i))) +
             EncodeCode(kTypeCode, kPlainText);
  }
  return untranslates;
}

}  // namespace quorvex
