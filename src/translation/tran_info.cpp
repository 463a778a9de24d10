#include "translation/tran_info.h"

#include <algorithm>

#include "core/text/code_page.h"
#include "dictionary/entry_pieces.h"
#include "document/editing/change_scope.h"
#include "document/editing/delete_range.h"
#include "document/editing/edit_places.h"
#include "document/editing/letter_case.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/pending_changes.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/files/saving.h"
#include "document/model/formats.h"
#include "document/model/name_places.h"
#include "document/model/paragraph_label.h"
#include "document/model/redaction.h"
#include "document/model/speakers.h"
#include "document/pages/header_text.h"
#include "realtime/air_lines.h"
#include "realtime/scripts/script_captions.h"
#include "settings/user_set.h"
#include "translation/entries/conflict.h"
#include "translation/text/number_assembly.h"
#include "translation/tran_info_parts.h"

namespace quorvex {

namespace {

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

/// Inserts a script's line as it was prepared, even if receivers got less of it.
void InsertScriptText(CDocHandle& at, const CDocHandle& line, int type) {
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
}

}  // namespace

CTranInfo::CTranInfo(CDocHandle& at, TranslationHost& host, Mode mode)
    : at_(at),
      host_(host),
      mode_(mode),
      state_(TranState::AtStart(at.GetDocument().user())),
      repeated_(at),
      parts_(std::make_unique<Parts>(*this, mode == Mode::kAtEnd)) {
  if (mode_ == Mode::kAtEnd) GoOnWithText();
}

CTranInfo::~CTranInfo() = default;

// Writing ---------------------------------------------------------------------------------------

void CTranInfo::ApplyEntry(const TranslatedEntry& entry) {
  EntryHistory& history = parts_->writer.history();
  parts_->writer.MoveToWritingPlace();
  // The next speaker's number is his own. His first word may have decided a conflict before it. A
  // paragraph waits for what fills it: a text that is included brings its own.
  const bool may_be_cut = earlier_paragraphs_ && !state_.conflict.IsWaiting() &&
                          state_.held.kind != UnitKind::kParagraph;
  const BegunParagraphs::Place* const cut =
      may_be_cut ? earlier_paragraphs_->FindCutBefore(at_.GetParagraph(), FindNextStroke())
                 : nullptr;
  if (cut) Flush();
  // The program had closed the sentence before the cut.
  if (cut && cut->mark != 0) state_.SetSentenceBegins(true);
  TranslatedEntry placed = entry;
  if (mode_ == Mode::kAtEnd) history.Begin(state_, entry.strokes);
  if (mode_ == Mode::kAtEnd && !IsHolding() && parts_->units.FollowText()) AskForNumber();
  placed.takes_hidden_place |= WereNextRedacted(entry.strokes);
  placed.earlier_paragraphs = FindEarlierParagraphs(entry.strokes);
  if (hidden_places_.BeginAt(at_)) {
    // Reading a command changes the state, and the entry is read again when it is written.
    const TranState before = state_;
    const HiddenPlaces::Kind kind = ReadKind(entry.text, parts_->units.GetReader());
    state_ = before;
    placed.takes_hidden_place |= hidden_places_.Take(ReadNextStrokes(entry.strokes), kind);
  }
  if (const int choice = FindEarlierChoice(entry)) {
    placed.text = CTranEntry{.text = entry.text}.GetAlternative(choice);
    placed.text_type = kUserSelected;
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

/// Lets a typed "Exhibit" ask for a number in digits, as one that is said does by its format.
void CTranInfo::AskForNumber() {
  CTranEntry& previous = state_.previous;
  EntryPieces pieces(previous.text, at_.GetDocument().user());
  pieces.Next();
  const std::optional<EntryPiece> piece = pieces.Next();
  if (!piece || !piece->is_command) return;
  const CTranEntry unit = parts_->units.GetReader().ReadCommand(piece->text);
  if (unit.code != TranCode::kNumberCommand) return;
  if (previous.separator.empty()) previous.space_after = false;  // its blank was typed, too
  parts_->placement.Place(unit, false);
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
  EntryReader reader = parts_->units.GetReader();
  reader.is_late = entry.is_late;
  unit =
      piece.is_command ? reader.ReadCommand(piece.text, unit) : reader.ReadText(piece.text, unit);
  if (ApplyNumberRules(unit, state_, settings)) {
    Apply({.text = settings.numbers.words[1],
           .time = entry.time,
           .takes_hidden_place = entry.takes_hidden_place});
  }
  if (unit.IsParagraph() && !entry.earlier_paragraphs.empty()) {
    const BegunParagraph& earlier = entry.earlier_paragraphs.front();
    const std::string& speaker = earlier.speaker;
    const bool is_other = earlier.is_decided && !speaker.empty() && !IsSameName(speaker, unit.text);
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
  const TranscriptHeader& header = at_.GetDocument().header();
  state_.RenameSpeaker(header, old_name, new_name);
  parts_->writer.history().RenameSpeaker(header, old_name, new_name);
}

void CTranInfo::FollowCorrections(const SpeakersInText& then, const SpeakersInText& now) {
  if (then == now) return;
  state_.FollowCorrections(then, now);
  parts_->writer.history().FollowCorrections(then, now);
}

void CTranInfo::Flush() {
  if (mode_ != Mode::kAtEnd) return;
  EntryHistory& history = parts_->writer.history();
  parts_->writer.MoveToWritingPlace();
  history.Begin(state_, 0);
  hidden_places_.BeginAt(at_);
  parts_->placement.Place({.code = TranCode::kNothing}, false);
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
  entry.strokes = DeleteRange(from, end);
  writer.MoveToWritingPlace();
  Apply(entry);

  CDocHandle replaced(at_.GetDocument(), at_.GetParagraph(), std::min(start, at_.index()));
  replaced.SkipToTextChar();
  if (replaced.GetChar() == u' ') replaced.SetCharIndex(text.NextText(replaced.index()));
  if (!replaced.IsAtParagraphEnd()) CapitalizeSentenceStart(replaced);
  writer.history().JoinWithNext();
  writer.history().End(state_);
  writer.lines().Update();
  return true;
}

void CTranInfo::BeginParagraph(int format, const ParagraphTime& time) {
  Flush();
  ForgetHistory();
  OutputWriter& writer = parts_->writer;
  const auto interrupted =
      state_.before_script != 0 ? parts_->units.FindInterruptedSpeaker() : std::nullopt;
  if (!writer.IsParagraphEmpty()) writer.BreakParagraph();
  writer.BeforeAttributeChange();
  // His name needs the format that shows it.
  ApplyFormat(at_, interrupted ? interrupted->format : format);
  if (interrupted) at_.GetParagraph().SetLabel(interrupted->label);
  at_.GetParagraph().SetTimeStamp(time);
  const int next = at_.GetDocument().GetPghFormat(format).next;
  state_.next_format = next != 0 ? next : format;
  state_.aside = at_.GetParagraphId();
  state_.before_script = 0;
  state_.previous.space_after = false;
  state_.previous.separator.clear();
  SendPendingChanges(at_);
  writer.lines().Update();
}

/// Takes back the name of whoever has begun a paragraph and not spoken yet: it would stand above
/// words that aren't his. Returns whether it has.
bool CTranInfo::TakeBackLoneName() {
  CEngDoc& document = at_.GetDocument();
  const CParagraph& paragraph = at_.GetParagraph();
  const bool is_lone = at_.GetParagraphText().empty() && !at_.GetLabelText().empty() &&
                       !at_.IsPrintCommand() && !IsByLine(document, paragraph) &&
                       !document.Get<EditPlaces>().IsGuestIn(paragraph);
  if (!is_lone) return false;
  OutputWriter& writer = parts_->writer;
  writer.BeforeChange(0);
  if (paragraph.Previous() && !paragraph.Previous()->IsPrintCommand()) {
    JoinWithPreviousParagraph(at_);
  } else {
    at_.GetParagraph().SetLabel(0);
  }
  writer.MoveToWritingPlace();
  writer.lines().Update();
  return true;
}

CDocHandle CTranInfo::WriteScriptLine(const ScriptLine& line, const ParagraphTime& time) {
  CEngDoc& document = at_.GetDocument();
  ForgetHistory();
  parts_->writer.MoveToWritingPlace();
  const int type = state_.redact ? kRedactedText : kTypedText;
  const bool goes_on = FollowsScript() && !line.BeginsParagraph();
  if (!goes_on) {
    const CParagraph* const speaker = line.FindLabel();
    const std::u16string label =
        speaker ? GetLabelText(line.start.GetDocument(), *speaker) : std::u16string();
    const ParagraphAttributes silent = at_.GetParagraph().attributes();
    const bool names_silent = at_.GetLabelText() == label;
    const bool was_silent = !FollowsScript() && TakeBackLoneName();
    const bool was_named = was_silent && names_silent;
    if (!at_.GetParagraphText().empty() || !at_.GetLabelText().empty()) SplitParagraph(at_, false);
    if (was_named) ApplyFormat(at_, silent.format);
    // Behind "(Applause)" it isn't one more aside.
    if (!IsForTestimony(document, at_.GetParagraph().GetFormat())) {
      const bool is_speech = IsForTestimony(document, state_.next_format);
      ApplyFormat(at_, is_speech ? state_.next_format : kSpeakerContinuation);
    }
    at_.GetParagraph().SetLabel(label.empty() ? 0 : FindOrAddLabel(document, label));
    at_.GetParagraph().SetTimeStamp(time);
    if (!FollowsScript()) {
      const CParagraph* const before = was_named ? at_.paragraph() : at_.GetParagraph().Previous();
      state_.before_script = before ? before->GetId() : TranState::kNoParagraph;
      state_.silent_speaker.reset();
      if (was_silent && !was_named)
        state_.silent_speaker = NamedSpeaker{silent.format, silent.label};
    }
  } else if (line.start.GetPreviousChar() == u' ') {
    // Otherwise the line has ended within "well-known" or a long address.
    InsertTypedText(at_, u" ", type);
  }
  const int start = at_.GetParagraphLength();
  InsertScriptText(at_, line.start, type);
  parts_->writer.MoveToWritingPlace();
  SendPendingChanges(at_);

  parts_->writer.lines().SkipToEnd(!line.EndsPlainly());
  ForEachWholeCaption(&WholeCaptions::SkipToEnd);
  return {document, at_.GetParagraph(), start};
}

void CTranInfo::GoOnBehindRepeatedLine(const ScriptLine& line) {
  parts_->writer.lines().GoOnBehindOther(!line.EndsPlainly(), Receivers::kUncorrected);
  RealtimeOutputs& outputs = *host_.outputs();
  for (int i = 0; i < outputs.size(); ++i) {
    if (!outputs[i].TakesRefreshes()) outputs[i].live_switch().GoOnBehindOthers();
  }
}

bool CTranInfo::FollowsRepeatedLine() const { return parts_->writer.lines().FollowsOther(); }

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

}  // namespace quorvex
