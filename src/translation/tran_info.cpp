#include "translation/tran_info.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/change_scope.h"
#include "document/editing/delete_range.h"
#include "document/editing/letter_case.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/pending_changes.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/editing/typing_gap.h"
#include "document/eng_doc.h"
#include "document/files/saving.h"
#include "document/model/name_places.h"
#include "document/model/redaction.h"
#include "document/model/speakers.h"
#include "document/model/word_moves.h"
#include "document/pages/header_text.h"
#include "realtime/air_lines.h"
#include "realtime/outputs.h"
#include "realtime/scripts/script_captions.h"
#include "settings/user_set.h"
#include "translation/entries/conflict.h"
#include "translation/entries/entry_pieces.h"
#include "translation/strokes/pending_strokes.h"
#include "translation/text/earlier_text.h"
#include "translation/text/number_assembly.h"
#include "translation/text/output_writer.h"
#include "translation/text/state_of_text.h"
#include "translation/text/unit_placement.h"
#include "translation/text/unit_writer.h"
#include "translation/text/whole_captions.h"

namespace quorvex {

namespace {

/// How long a paragraph must be before an output's request to release all of it counts.
constexpr std::size_t kWorthReleasing = 10;
constexpr std::u16string_view kSentenceMarks = u".?!";

bool BeginsSentence(const CTranEntry& unit) {
  return unit.IsParagraph() || unit.code == TranCode::kTerminalMark;
}

/// What an entry is going to write. It needn't be known any further than its first word.
HiddenPlaces::Kind ReadKind(const std::string& text, const EntryReader& reader) {
  HiddenPlaces::Kind kind;
  EntryPieces pieces(text, reader.document.user());
  while (const std::optional<EntryPiece> piece = kind.has_word ? std::nullopt : pieces.Next()) {
    const CTranEntry unit =
        piece->is_command ? reader.ReadCommand(piece->text) : reader.ReadText(piece->text);
    const bool is_paragraph =
        unit.code >= TranCode::kParagraph && unit.code <= TranCode::kPrintCommand;
    kind.has_word = piece->is_conflict ||
                    (unit.code < TranCode::kCapitalsOn && !is_paragraph && unit.HasWord());
    kind.begins_sentence |= BeginsSentence(unit);
  }
  return kind;
}

/// The same for text that stands in the transcript already.
HiddenPlaces::Kind ReadKind(const CDocHandle& start, const CDocHandle& end) {
  const bool has_paragraph = start.paragraph() != end.paragraph();
  const int from = has_paragraph ? 0 : std::max(start.GetCharIndex(), 0);
  const std::u16string text = end.GetParagraph().GetPlainText(from, end.GetCharIndex());
  const auto word =
      std::ranges::find_if(text, [](char16_t c) { return IsLetter(c) || IsDigitChar(c); });
  const bool has_mark =
      std::find_first_of(text.begin(), word, kSentenceMarks.begin(), kSentenceMarks.end()) != word;
  return {.begins_sentence = has_paragraph || has_mark, .has_word = word != text.end()};
}

/// Inserts a script's line as it was prepared, even if receivers got less of it.
std::u16string InsertScriptText(CDocHandle& at, const CDocHandle& line, int type) {
  const CParagraph& script = line.GetParagraph();
  const int start = std::max(line.GetCharIndex(), 0);
  std::u16string text = script.GetPlainText(start, line.FindNextLineStart());
  text.erase(text.find_last_not_of(u' ') + 1);
  const auto is_redacted = [&script](int index) {
    return script.GetRunAttributesAt(index).type == kRedactedText;
  };
  int index = script.text().SkipCodes(start);
  for (std::size_t from = 0, i = 0; i < text.size();) {
    const bool redacted = is_redacted(index);
    for (; i < text.size() && is_redacted(index) == redacted; ++i) {
      index = script.text().SkipCodes(index + 1);
    }
    InsertTypedText(at, std::u16string_view(text).substr(from, i - from),
                    redacted ? int{kRedactedText} : type);
    from = i;
  }
  return text;
}

/// Backspaces go by what viewers show then, who get corrected paragraphs anew.
bool TakesRefreshes(const RealtimeOutputs& outputs) {
  for (int i = 0; i < outputs.size(); ++i) {
    if (outputs[i].TakesRefreshes()) return true;
  }
  return false;
}

}  // namespace

struct CTranInfo::Parts {
  Parts(CTranInfo& stage, bool at_end)
      : writer(stage.at_, stage.host_, at_end,
               [&stage](OutputEvent event, std::string_view text, const CDocHandle* at) {
                 stage.host_.outputs()->BroadcastToOutputs(text, event, at);
               }),
        units(stage, writer, stage.state_),
        placement(stage, units, stage.state_,
                  [&stage](const TranslatedEntry& entry) { stage.Apply(entry); }) {}

  OutputWriter writer;
  UnitWriter units;
  UnitPlacement placement;
  std::optional<WholeCaptions> whole_captions;  ///< while text is sent
};

CTranInfo::CTranInfo(CDocHandle& at, TranslationHost& host, Mode mode)
    : at_(at),
      host_(host),
      mode_(mode),
      state_(TranState::AtStart(at.GetDocument().user())),
      parts_(std::make_unique<Parts>(*this, mode == Mode::kAtEnd)) {
  if (mode_ == Mode::kAtEnd) GoOnWithText();
}

CTranInfo::~CTranInfo() = default;

// Writing ---------------------------------------------------------------------------------------

void CTranInfo::ApplyEntry(const TranslatedEntry& entry) {
  EntryHistory& history = parts_->writer.history();
  parts_->writer.MoveToWritingPlace();
  TranslatedEntry placed = entry;
  RepeatHandWork(placed);
  if (mode_ == Mode::kAtEnd) history.Begin(state_, entry.strokes);
  placed.takes_hidden_place |= WereNextRedacted(entry.strokes);
  placed.earlier_paragraphs = FindEarlierParagraphs(entry.strokes);
  if (hidden_places_.BeginAt(at_)) {
    // Reading a command changes the state, and the entry is read again when it is written.
    const TranState before = state_;
    const HiddenPlaces::Kind kind = ReadKind(entry.text, parts_->units.GetReader());
    state_ = before;
    placed.takes_hidden_place |= hidden_places_.Take(ReadNextStrokes(entry.strokes), kind);
  }
  Apply(placed);
  hidden_places_.EndAt(at_);
  if (mode_ == Mode::kAtEnd) history.End(state_);
  if (!live_ || std::exchange(save_is_due_, true)) return;
  after_pass_.Add([this] {
    save_is_due_ = false;
    CheckAutoSave(at_.GetDocument(), true);
  });
}

void CTranInfo::Apply(const TranslatedEntry& entry) {
  EntryPieces pieces(entry.text, at_.GetDocument().user());
  TranslatedEntry rest = entry;
  while (const std::optional<EntryPiece> piece = pieces.Next()) {
    CTranEntry unit = Read(*piece, rest);
    unit.strokes = std::exchange(rest.strokes, 0);
    if (mode_ == Mode::kAtEnd) {
      parts_->placement.Place(std::move(unit), !pieces.IsAtEnd());
    } else {
      parts_->units.Write(unit, !pieces.IsAtEnd());
    }
    rest.time.time = TimeOfNextPiece(rest.time.time);
  }
  if (rest.strokes == 0) return;
  // An entry without text: its strokes belong to the text before it.
  if (CTranEntry* const last = state_.LastWaiting()) {
    last->strokes += rest.strokes;
  } else {
    parts_->writer.WriteStrokeCount(rest.strokes);
  }
}

CTranEntry CTranInfo::Read(const EntryPiece& piece, TranslatedEntry& entry) {
  CEngDoc& document = at_.GetDocument();
  const UserSettings& settings = document.user().settings;
  CTranEntry unit;
  unit.time = entry.time;
  unit.text_type = entry.text_type;
  unit.takes_hidden_place = entry.takes_hidden_place;
  if (piece.is_conflict) {
    SetConflict(unit, piece.text, entry.conflict_data, settings.translation.first_conflict);
    if (entry.text_type == kUntranslated) unit.text_type = kUntranslated;
    return unit;
  }
  const EntryReader reader = parts_->units.GetReader();
  unit =
      piece.is_command ? reader.ReadCommand(piece.text, unit) : reader.ReadText(piece.text, unit);
  if (ApplyNumberRules(unit, state_, settings)) {
    Apply({.text = settings.numbers.words[1],
           .time = entry.time,
           .takes_hidden_place = entry.takes_hidden_place});
  }
  if (unit.IsParagraph() && !entry.earlier_paragraphs.empty()) {
    const std::string& speaker = entry.earlier_paragraphs.front().speaker;
    const bool is_other = !speaker.empty() && !IsSameName(speaker, unit.text);
    if (unit.paragraph_format == kSpeakerFormat && is_other) unit.text = speaker;
    entry.earlier_paragraphs = entry.earlier_paragraphs.subspan(1);
  }
  // A speaker may only appear in a by-line.
  if (unit.IsParagraph() && unit.paragraph_format == kSpeakerFormat && !unit.text.empty()) {
    parts_->writer.history().BeforeSpeakerChange();
    UpdateSpeaker(document, {}, StdStringToWString(unit.text));
  }
  return unit;
}

void CTranInfo::RenameSpeaker(const std::string& old_name, const std::string& new_name) {
  state_.RenameSpeaker(old_name, new_name);
  parts_->writer.history().RenameSpeaker(old_name, new_name);
}

void CTranInfo::Flush() {
  if (mode_ != Mode::kAtEnd) return;
  EntryHistory& history = parts_->writer.history();
  parts_->writer.MoveToWritingPlace();
  history.Begin(state_, 0);
  hidden_places_.BeginAt(at_);
  parts_->placement.Place(parts_->units.GetReader().ReadCommand("/?CCF"), false);
  hidden_places_.EndAt(at_);
  history.End(state_);
}

bool CTranInfo::ReplaceEnd(int characters, TranslatedEntry entry) {
  OutputWriter& writer = parts_->writer;
  if (IsHolding() || characters <= 0 || mode_ != Mode::kAtEnd) return false;
  writer.MoveToWritingPlace();
  writer.history().Begin(state_, 0);

  const CodedText& text = at_.GetParagraph().text();
  CDocHandle from(at_);
  for (int i = 0; i < characters && text.PreviousText(from.index()) != -1; ++i) {
    from.SetCharIndex(text.PreviousText(from.index()));
  }
  CTranEntry& previous = state_.previous;
  if (text.PreviousText(from.index()) == -1) {
    previous.separator.clear();
    previous.space_after = false;
    state_.SetSentenceBegins(true);
  } else if (from.GetPreviousChar() == u' ') {
    from.SetCharIndex(text.PreviousText(from.index()));
  } else {
    previous.separator.clear();
    previous.space_after = false;
  }
  const int start = from.index();
  writer.BeforeChange(text.BackOverCodes(start));
  CDocHandle end(at_);
  const EarlierAirMark earlier(at_.GetDocument(), GetLastAirMark());
  entry.takes_hidden_place = HoldsRedacted(from, end);
  entry.strokes = DeleteRange(from, end, true);
  writer.MoveToWritingPlace();
  Apply(entry);

  CDocHandle replaced(at_.GetDocument(), at_.GetParagraph(), std::min(start, at_.index()));
  replaced.SkipToTextChar();
  if (replaced.GetChar() == u' ') replaced.SetCharIndex(text.NextText(replaced.index()));
  if (!replaced.IsAtParagraphEnd()) CapitalizeSentenceStart(replaced);
  writer.history().JoinWithNext();
  writer.history().End(state_);
  writer.lines().Update(CanTakeBackText());
  return true;
}

void CTranInfo::BeginParagraph(int format, const ParagraphTime& time) {
  Flush();
  ForgetHistory();
  OutputWriter& writer = parts_->writer;
  if (!writer.IsParagraphEmpty()) writer.BreakParagraph();
  writer.BeforeAttributeChange();
  ApplyFormat(at_, format);
  at_.GetParagraph().SetTimeStamp(time);
  const int next = at_.GetFormatDefinition().next;
  state_.next_format = next != 0 ? next : format;
  state_.follows_script = state_.previous.space_after = false;
  state_.previous.separator.clear();
  SendPendingChanges(at_);
  writer.lines().Update(CanTakeBackText());
}

CDocHandle CTranInfo::WriteScriptLine(const ScriptLine& line, const ParagraphTime& time) {
  CEngDoc& document = at_.GetDocument();
  ForgetHistory();
  parts_->writer.MoveToWritingPlace();
  const int type = state_.redact ? kRedactedText : kTypedText;
  if (line.BeginsParagraph() || !state_.follows_script) {
    if (!at_.GetParagraphText().empty() || !at_.GetLabelText().empty()) SplitParagraph(at_, false);
    const std::u16string label = line.BeginsParagraph() ? line.start.GetLabelText() : u"";
    at_.GetParagraph().SetLabel(label.empty() ? 0 : FindOrAddLabel(document, label));
    at_.GetParagraph().SetTimeStamp(time);
  } else if (at_.GetPreviousChar() != u'-') {
    InsertTypedText(at_, u" ", type);
  }
  const int start = at_.GetParagraphLength();
  const std::u16string text = InsertScriptText(at_, line.start, type);
  parts_->writer.MoveToWritingPlace();
  SendPendingChanges(at_);

  state_.follows_script = true;
  state_.previous = {};
  state_.previous.code = TranCode::kText;
  state_.SetSentenceBegins(text.ends_with(u'.') || text.ends_with(u'?') || text.ends_with(u'!'));
  parts_->writer.lines().SkipToEnd(!line.EndsPlainly());
  if (parts_->whole_captions) parts_->whole_captions->SkipToEnd();
  return {document, at_.GetParagraph(), start};
}

// Taking back -----------------------------------------------------------------------------------

std::optional<int> CTranInfo::TakeBackEntry(const WriteRest& write_rest) {
  OutputWriter& writer = parts_->writer;
  EntryHistory& history = writer.history();
  if (mode_ != Mode::kAtEnd) return {};
  writer.MoveToWritingPlace();
  if (CParagraph* const left = history.FindLeftParagraph()) {
    return history.GetLastStrokes() == 1 || write_rest ? TakeBackFrom(*left, write_rest)
                                                       : std::nullopt;
  }
  std::optional<int> strokes;
  TakenText taken;
  // Text that somebody has typed stays. Without the history, the transcript itself tells what the
  // strokes have written around it.
  if (history.HoldsTypedText(history.CountUpToStrokes())) ForgetHistory();
  if (const int entries = history.CountUpToStrokes(); entries > 0) {
    if (history.HasText(entries) && !CanTakeBackText()) return {};
    for (int i = 0; i < entries; ++i) {
      if (history.HasLostItsStart()) {
        ForgetHistory();
        return TakeBackEntry();
      }
      const TakenText last = TakeBackLast(strokes);
      taken.kind.begins_sentence |= last.kind.begins_sentence;
      taken.kind.has_word |= last.kind.has_word;
      taken.is_hidden |= last.is_hidden;
    }
  } else if (history.empty() && GetHeldStrokes() > 0) {
    // The history was forgotten while units waited: they are what was written last.
    do {
      strokes = state_.DropLastWaiting();
    } while (*strokes == 0);
  } else if (history.empty() && CanTakeBackText()) {
    const bool is_redacted = FollowsRedacted(at_.GetParagraph(), at_.GetParagraphLength());
    taken.kind.has_word = IsLetter(at_.GetPreviousChar()) || IsDigitChar(at_.GetPreviousChar());
    taken.is_hidden = is_redacted && !state_.redact;
    strokes = TakeBackEarlierText(*this, writer, state_);
  }
  if (strokes) {
    // Those of notes that are translated again tell by themselves which of them are hidden.
    const bool is_hidden = taken.is_hidden && !WereNextRedacted(*strokes);
    hidden_places_.OnTakenBack(ReadNextStrokes(*strokes), taken.kind, is_hidden, at_);
  }
  writer.lines().Update(true);
  return strokes;
}

/// Takes the last stroke back from a paragraph behind which somebody has begun another. That one
/// stays, and so does the mark with which he has closed the sentence.
std::optional<int> CTranInfo::TakeBackFrom(CParagraph& left, const WriteRest& write_rest) {
  at_.MoveTo(left, left.GetTextLength());
  std::u16string mark;
  CDocHandle last = LetterBefore(at_);
  if (!last.IsBeforeParagraphStart() && last.GetTextType() == kAutoText) {
    mark = last.GetChar();
    DeleteChars(last, 1);
    at_.MoveToParagraphEnd();
  }
  std::optional<int> strokes = TakeBackEntry();
  if (strokes > 1) {
    write_rest(ReadNextStrokes(*strokes - 1));
    Flush();
    strokes = 1;
  }
  if (IsWordChar(at_.GetPreviousChar())) InsertTypedText(at_, mark, kAutoText);
  // The paragraph may have gone with the stroke that had begun it.
  CParagraph& paragraph = at_.GetParagraph();
  if (const int count = paragraph.CountEntries(); strokes && count > 0) {
    ParagraphUnit unit = paragraph.GetStrokeUnit(count - 1);
    unit.mark = PendingStrokes::kCancelled;
    paragraph.SetStrokeUnit(count - 1, unit);
  }
  at_.MoveToDocumentEnd();
  return strokes;
}

void CTranInfo::TakeBackFlush() {
  OutputWriter& writer = parts_->writer;
  EntryHistory& history = writer.history();
  if (history.empty() || history.CountUpToStrokes() == 1) return;
  writer.MoveToWritingPlace();
  if (history.HoldsTypedText(1) || history.HasLostItsStart() || !CanTakeBackText()) return;
  std::optional<int> strokes;
  TakeBackLast(strokes);
  writer.lines().Update(true);
}

CTranInfo::TakenText CTranInfo::TakeBackLast(std::optional<int>& strokes) {
  OutputWriter& writer = parts_->writer;
  const CDocHandle& start = writer.history().GetLastStart();
  const int from = std::max(start.GetCharIndex(), 0);
  writer.lines().Prepare(start.GetParagraph(), start.GetCharIndex());
  const CTranEntry* const waiting = state_.LastWaiting();
  TakenText taken{ReadKind(start, at_), HoldsRedacted(start, at_)};
  if (waiting != nullptr) {
    taken.kind.begins_sentence |= BeginsSentence(*waiting);
    taken.kind.has_word |= waiting->HasWord();
    taken.is_hidden |= waiting->takes_hidden_place;
  }
  const bool begins_hidden = PrecedesRedacted(start.GetParagraph(), from);
  const bool was_redacting = state_.redact;
  strokes = writer.history().TakeBack(state_);
  // A paragraph that waits again was begun by another entry.
  if (state_.held.IsParagraph()) taken.kind.begins_sentence = false;
  if (was_redacting || state_.redact) return {taken.kind, false};
  if (begins_hidden) {
    // Redact what the entry had replaced, too, and what it had written for earlier strokes.
    RedactText({at_.GetDocument(), at_.GetParagraph(), from}, at_);
    state_.HideWaiting();
  }
  return taken;
}

std::vector<ParagraphUnit> CTranInfo::ReadNextStrokes(int count) const {
  CDocHandle end(at_);
  end.MoveToParagraphEnd();
  const int first = end.GetStrokeRange().end() + GetHeldStrokes();
  std::vector<ParagraphUnit> strokes;
  for (int i = 0; i < count; ++i) strokes.push_back(end.GetStrokeUnit(first + i));
  return strokes;
}

void CTranInfo::RedactLike(const TimedStroke& noted, const TimedStroke& again) {
  const CEngDoc& document = at_.GetDocument();
  if (!redacted_) redacted_.emplace(document).Follow(document);
  if (redacted_->Hold(ParagraphUnit(noted))) redacted_->Add(ParagraphUnit(again));
}

/// Whether some of the next strokes wrote redacted words in an earlier translation.
bool CTranInfo::WereNextRedacted(int count) const {
  if (!redacted_ || redacted_->IsEmpty()) return false;
  const auto is_held = [this](const ParagraphUnit& stroke) { return redacted_->Hold(stroke); };
  return std::ranges::any_of(ReadNextStrokes(count), is_held);
}

/// What the entry for the next strokes has begun in an earlier translation.
std::span<const BegunParagraph> CTranInfo::FindEarlierParagraphs(int count) const {
  if (!earlier_paragraphs_ || count == 0) return {};
  return earlier_paragraphs_->Find(at_.GetDocument(), ReadNextStrokes(count).back());
}

/// Begins a paragraph in front of the next strokes, or none with them, where somebody has cut or
/// joined paragraphs by hand in an earlier translation.
void CTranInfo::RepeatHandWork(TranslatedEntry& entry) {
  if (!earlier_paragraphs_ || entry.strokes == 0) return;
  const ParagraphUnit first = ReadNextStrokes(entry.strokes).front();
  const JoinedParagraph* const joined = earlier_paragraphs_->FindJoined(first);
  if (joined && OnlyBeginsParagraph(joined->entry) && OnlyBeginsParagraph(entry.text)) {
    entry.text.clear();
    const bool lacks_mark = !state_.sentence_begins && !joined->mark.empty();
    if (lacks_mark) WriteApart([&] { Apply({.text = joined->mark, .text_type = kAutoText}); });
  }
  const BegunParagraph* const cut = earlier_paragraphs_->FindCut(first);
  if (cut) BeginLike(*cut, entry.time);
}

/// Whether the entry does nothing but begin a paragraph, and end the sentence before.
bool CTranInfo::OnlyBeginsParagraph(const std::string& entry) {
  const TranState before = state_;  // reading a command changes it
  const EntryReader reader = parts_->units.GetReader();
  EntryPieces pieces(entry, at_.GetDocument().user());
  bool has_paragraph = false;
  bool has_other = false;
  while (const std::optional<EntryPiece> piece = pieces.Next()) {
    const CTranEntry unit = piece->is_command ? reader.ReadCommand(piece->text) : CTranEntry();
    has_paragraph |= unit.IsParagraph();
    has_other |= !BeginsSentence(unit);
  }
  state_ = before;
  return has_paragraph && !has_other;
}

/// Writes what no stroke stands for.
void CTranInfo::WriteApart(const std::function<void()>& write) {
  EntryHistory& history = parts_->writer.history();
  history.Begin(state_, 0);
  write();
  history.End(state_);
}

/// Does nothing where strokes have just begun a paragraph.
void CTranInfo::BeginLike(const BegunParagraph& earlier, const ParagraphTime& time) {
  const CTranEntry* const waiting = state_.LastWaiting();
  if (waiting && waiting->IsParagraph()) return;
  Flush();
  if (parts_->writer.IsParagraphEmpty()) return;
  CTranEntry unit;
  unit.code = TranCode::kParagraph;
  unit.paragraph_format = earlier.format;
  unit.text = earlier.speaker;
  unit.space_before = unit.space_after = false;
  unit.capitalize_next = true;
  unit.time = time;
  WriteApart([&] { parts_->units.Write(unit, false); });
}

int CTranInfo::GetLastStrokes() const {
  const EntryHistory& history = parts_->writer.history();
  if (!history.empty()) return history.GetLastStrokes();
  CDocHandle end(at_);
  end.MoveToParagraphEnd();
  return end.GetStrokeRange().count;
}

void CTranInfo::GoOnWithText() {
  ForgetHistory();
  hidden_places_ = {};
  at_.GetDocument().Get<ErasedEnd>().TakeWords(at_);
  state_ = ReadStateOfText(at_);
}

void CTranInfo::GoOnApart(const ParagraphTime& time) {
  OutputWriter& writer = parts_->writer;
  const bool is_taken =
      !writer.IsParagraphEmpty() || !at_.GetLabelText().empty() || at_.IsPrintCommand();
  if (is_taken) {
    writer.BreakParagraph();
    ApplyFormat(at_, kSpeakerContinuation);  // before anybody sees the speaker of the one before
  }
  BeginParagraph(kSpeakerContinuation, time);
  GoOnWithText();
}

std::vector<EntryHistory::KeptEntry> CTranInfo::GetLastEntries(int count) const {
  return parts_->writer.history().GetLast(count);
}

bool CTranInfo::GoOnAfterCrash(TranState state, std::vector<EntryHistory::KeptEntry> last,
                               HiddenPlaces::Kept hidden) {
  state_ = std::move(state);
  hidden_places_.Recall(std::move(hidden), at_);
  return parts_->writer.history().Recall(std::move(last));
}

void CTranInfo::ForgetHistory() { parts_->writer.history().Forget(); }
EntryHistory& CTranInfo::history() { return parts_->writer.history(); }

// State -----------------------------------------------------------------------------------------

std::string CTranInfo::GetHeldText() const {
  std::string text;
  if (state_.held.IsWaiting()) {
    if (state_.held.IsParagraph()) {
      text = '{' + at_.GetDocument().GetPghFormat(state_.held.paragraph_format).name + '}';
    }
    text += ' ' + state_.held.text;
  }
  if (state_.conflict.IsWaiting()) text += ' ' + state_.conflict.text;
  for (const WaitingUnit& waiting : state_.behind_conflict) text += ' ' + waiting.unit.text;
  return text;
}

bool CTranInfo::IsCounting() const {
  // The statistics are of what was written, not of what was mended afterwards.
  if (mode_ != Mode::kAtEnd) return false;
  const RealtimeOutputs* const outputs = host_.outputs();
  return !live_ || sending_output_ || !outputs || outputs->empty();
}

void CTranInfo::AdjustDocCounter(DocInfoKey key, int delta) {
  if (!IsCounting()) return;
  CEngDoc& document = at_.GetDocument();
  document.SetInfoInt(key, document.GetInfoInt(key) + delta);
  parts_->writer.history().CountFor(key, delta);
}

// Outputs ---------------------------------------------------------------------------------------

void CTranInfo::SetSendingOutput(bool on) {
  // Some outputs already show the first words of an incomplete caption, so those that show only
  // whole ones get it now. Words that still wait to be corrected have gone nowhere yet.
  if (!on && sending_output_ && !GetUnsentStart()) {
    parts_->whole_captions->EndCaption(*host_.outputs());
  }
  sending_output_ = on && host_.outputs();
  at_.GetDocument().SetAirMark(sending_output_ ? AirMark::kOnAir : AirMark::kOffAir);
  OutputLines& lines = parts_->writer.lines();
  if (lines.IsOn()) {
    return sending_output_ ? lines.GoOn() : lines.Pause(host_.outputs()->CanTakeBackText());
  }
  if (!sending_output_) return;
  lines.Start();
  parts_->whole_captions.emplace(at_);
}

void CTranInfo::SwitchOutput(COutReal& output, bool on) {
  if (output.ShowsWholeCaptions()) {
    // Also while all are off: it would never get what still waits to be corrected.
    if (parts_->whole_captions) parts_->whole_captions->EndCaption(*host_.outputs());
    return output.SetEnabled(on);
  }
  CDocHandle end(at_);
  end.MoveToParagraphEnd();
  output.live_switch().SetFrom(end, on);
}

AirMark CTranInfo::GetLastAirMark() const {
  const CParagraph& paragraph = at_.GetParagraph();
  const int last = paragraph.text().PreviousText(paragraph.GetTextLength());
  // Text that waits for more was written since output was switched.
  const bool is_new = last == -1 || state_.LastWaiting() != nullptr;
  if (is_new) return at_.GetDocument().GetAirMark();
  return paragraph.air().At(last);
}

bool CTranInfo::HasOutputs() const { return parts_->writer.lines().IsOn(); }

void CTranInfo::SendToOutputs(OutputEvent event, std::string_view text, const CDocHandle* at) {
  RealtimeOutputs* const outputs = host_.outputs();
  if (!outputs) return;
  const bool always = event == OutputEvent::kFlush || event == OutputEvent::kMark;
  const OutputLines& lines = parts_->writer.lines();
  const bool is_early = lines.IsHoldingBack() && lines.IsMoreToSend();
  if (!always && (!sending_output_ || is_early)) return;
  outputs->BroadcastToOutputs(text, event, at ? at : &at_);
}

bool CTranInfo::CanTakeBackText() const {
  const RealtimeOutputs* const outputs = host_.outputs();
  if (!sending_output_ || !outputs || outputs->CanTakeBackText()) return true;
  // What hasn't gone out can still be changed.
  const OutputLines& lines = parts_->writer.lines();
  if (lines.IsRepeating()) return true;
  return lines.IsHoldingBack() && lines.sent()->IsBefore(at_) &&
         lines.sent()->index() + 1 < at_.index();
}

void CTranInfo::HoldTextBack() { parts_->writer.lines().SetHoldingBack(true); }

void CTranInfo::ReleaseText(const CDocHandle* cursor) {
  if (!sending_output_) return;
  OutputLines& lines = parts_->writer.lines();
  if (auto& captions = parts_->whole_captions) {
    captions->Send(*host_.outputs(),
                   !lines.IsHoldingBack() && captions->HasPaused(*host_.outputs()));
  }
  if (!lines.IsHoldingBack() || !lines.IsOn() || host_.outputs()->empty()) return;
  const TranslationSettings& settings = at_.GetDocument().user().settings.translation;
  if (settings.word_buffer_awaits_cursor && !cursor) return;
  const bool requested = host_.outputs()->first()->TakeReleaseRequest();
  CDocHandle limit(at_);
  limit.MoveToParagraphEnd();
  if (!requested || limit.GetParagraph().GetPlainText().size() < kWorthReleasing) {
    if (settings.word_buffer_awaits_cursor) limit = *cursor;
    for (int i = 0; i < settings.word_buffer; ++i) MoveWord(limit, false);
  }
  lines.Release(limit);
}

void CTranInfo::ReleaseAllText() {
  if (!sending_output_) return;
  if (parts_->writer.lines().IsHoldingBack()) parts_->writer.lines().ReleaseAll();
  if (parts_->whole_captions) parts_->whole_captions->Send(*host_.outputs(), true);
}

UnsentText CTranInfo::GetUnsentText() const {
  return ReadUnsentText(parts_->writer.lines().FindSent());
}

void CTranInfo::KeepUnsentText() {
  OutputLines& lines = parts_->writer.lines();
  lines.GoOnBehind(lines.FindSent());
}

void CTranInfo::RecallUnsentText(const UnsentText& unsent) {
  CDocHandle end(at_);
  end.MoveToDocumentEnd();
  const HeldWords held{.paragraphs = {unsent.begin(), unsent.end()}};
  const std::optional<CDocHandle> sent = MarkHeldWords(at_.GetDocument(), held, end);
  if (!sent) return;
  // Nor has anybody got the label of a question that was begun behind them.
  for (CParagraph* at = sent->GetParagraph().Next(); at; at = at->Next()) {
    if (at->air().label() == AirMark::kOnAirBefore && !HasEarlierText(*at)) at->BeginOnAir();
  }
  parts_->writer.lines().GoOnBehind(*sent);
}

void CTranInfo::GiveBackHeldWords() {
  if (!host_.outputs()) return;
  CEngDoc& document = at_.GetDocument();
  CDocHandle limit = FindEndBeforeLiveText(parts_->writer.lines().FindSent());
  limit.SetCharIndex(limit.GetCharIndex() + 1);
  for (auto& [index, held] : host_.outputs()->TakeHeldWords(document)) {
    COutReal& output = (*host_.outputs())[index];
    if (const auto mark = TakeFirstMark(held)) {
      CParagraph* const paragraph = document.GetParagraphById(mark->paragraph);
      if (output.TakesRefreshes() && paragraph) {
        document.AddCorrection(*paragraph);
      } else if (output.CatchesUp() && output.MayHaveLastLineOf(document)) {
        output.Output(OutputEvent::kRawBytes, mark->text);
      }
    }
    const AirMarksAside aside(document);
    const std::optional<CDocHandle> before = MarkHeldWords(document, held, limit);
    if (!before) continue;
    OutputLines lines(at_, [&](OutputEvent event, std::string_view text, const CDocHandle* at) {
      const bool is_head = event == OutputEvent::kParagraph;
      if (!is_head || !std::exchange(held.has_head, false)) output.Output(event, text, at);
    });
    output.TakeUpText([&] {
      lines.GoOnBehind(*before);
      lines.Start();
      lines.Release(limit);
      return lines.sent()->GetParagraphId();
    });
  }
}

void CTranInfo::BeginRepeating() { parts_->writer.lines().BeginRepeating(); }

void CTranInfo::EndRepeating(bool was_on) {
  OutputLines& lines = parts_->writer.lines();
  CDocHandle sent = lines.FindSent();
  // Nobody knows where the cursor was that released the text.
  const TranslationSettings& settings = at_.GetDocument().user().settings.translation;
  if (was_on && !(settings.word_buffer > 0 && settings.word_buffer_awaits_cursor)) {
    CDocHandle held(at_);
    held.MoveToParagraphEnd();
    for (int i = 0; i < settings.word_buffer; ++i) MoveWord(held, false);
    do {  // blanks go out with the word behind them
      held.SetCharIndex(held.GetParagraph().text().PreviousText(held.GetCharIndex()));
    } while (!held.IsBeforeParagraphStart() && held.GetChar() == u' ');
    if (sent.IsBefore(held)) sent = held;
  }
  lines.EndRepeating(sent);
}

const CDocHandle* CTranInfo::GetSentPosition() const {
  const OutputLines& lines = parts_->writer.lines();
  return lines.IsHoldingBack() ? lines.sent() : nullptr;
}

const CDocHandle* CTranInfo::GetUnsentStart() const {
  const OutputLines& lines = parts_->writer.lines();
  return lines.IsHoldingBack() || lines.IsMoreToSend() ? lines.sent() : nullptr;
}

int CTranInfo::GetSplitParagraph() const { return parts_->writer.lines().GetSplitParagraph(); }
void CTranInfo::ForgetSplit() {
  parts_->writer.lines().ForgetSplit(TakesRefreshes(*host_.outputs()));
}

void CTranInfo::PassSentTextOn(CParagraph& paragraph, int from, int to, int end) {
  parts_->writer.lines().PassOn(paragraph, from, to, end);
}

void CTranInfo::OnParagraphResent(CParagraph& paragraph) {
  if (TakesRefreshes(*host_.outputs())) parts_->writer.lines().OnResent(paragraph);
}

}  // namespace quorvex
