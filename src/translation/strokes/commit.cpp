#include "translation/strokes/commit.h"

#include <algorithm>
#include <utility>

#include "core/language/words.h"
#include "core/steno/spoken_signals.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/dix_doc.h"
#include "dictionary/entry_actions.h"
#include "dictionary/entry_pieces.h"
#include "document/editing/change_scope.h"
#include "document/editing/recent_strokes.h"
#include "document/eng_doc.h"
#include "document/job/job_dictionaries.h"
#include "document/job/source_entries.h"
#include "document/model/entry_names.h"
#include "document/model/stroke_identity.h"
#include "document/model/text_codes.h"
#include "realtime/jobs_on_air.h"
#include "settings/keys/macro_names.h"
#include "settings/user_set.h"
#include "translation/entries/conflict.h"
#include "translation/entries/entry_command.h"
#include "translation/globals/entry_text.h"
#include "translation/session/later_names.h"
#include "translation/session/session_start.h"
#include "translation/strokes/spoken_word.h"
#include "translation/text/number_assembly.h"
#include "translation/tran_thread.h"

namespace quorvex {

namespace {

constexpr int kNumberBar = 1;  // bit of the keys

StenoStroke FirstStroke(const DixEntry& entry) {
  return {.layout = entry.GetLayout(), .keys = KeysAt(entry.key, 0)};
}

bool IsNumber(const std::string& steno) {
  return std::all_of(steno.begin(), steno.end(), [](char c) { return c == '-' || IsDigitChar(c); });
}

/// The text of the last paragraph; nothing when another one is about to begin.
std::string ReadLastParagraph(const CEngDoc& document) {
  CTranThread* const session = GetTranslationSession(document);
  const CTranEntry* const waiting = session ? session->stage().state().LastWaiting() : nullptr;
  if (waiting && waiting->IsParagraph()) return {};
  return TrimBlanks(WStringToStdString(document.GetLastParagraph().GetPlainText()));
}

/// Whether the unit may become part of a number before it: "dollars", "p.m.". "And" only does so
/// where one is being said.
bool MayJoinNumber(const CTranEntry& unit, const CEngDoc& document) {
  const UserSettings& settings = document.user().settings;
  CTranThread* const session = GetTranslationSession(document);
  TranState state = TranState::AtStart(document.user());
  state.held.kind = UnitKind::kNumber;
  state.held.text = settings.numbers.words[2];
  if (JoinNumber(unit, state, settings)) return true;
  if (!session || !session->stage().state().held.IsNumber()) return false;
  state = session->stage().state();
  return JoinNumber(unit, state, settings);
}

/// Whether the entry may stand for a misstroke. A guess must show, so that somebody checks it, and
/// stand alone, so that a global reaches it: commands leave no text, nor does a mark behind
/// another, a paragraph takes the place of one without text, and numbers, prefixes and opening
/// quotes become part of the next word. Nothing is deleted or run on a guess.
bool CanBeGuessed(const std::string& text, const CEngDoc& document) {
  if (ActsAtOnce(text) || IsMacroCommand(text)) return false;
  const std::string before = ReadLastParagraph(document);
  const CUserSet& user = document.user();
  TranState state = TranState::AtStart(user);
  state.SetSentenceBegins(false);
  const EntryReader reader{.state = state, .document = document};
  EntryPieces pieces(text, user);
  while (const auto piece = pieces.Next()) {
    if (piece->is_conflict) return true;
    CTranEntry unit =
        piece->is_command ? reader.ReadCommand(piece->text) : reader.ReadText(piece->text);
    if (unit.IsParagraph()) return !before.empty();
    ApplyNumberRules(unit, state, user.settings);
    if (MayJoinNumber(unit, document)) return false;
    const bool joins_next = unit.IsWaiting() || unit.code == TranCode::kDigits || !unit.space_after;
    const bool has_word = std::ranges::any_of(unit.text, [](char c) { return IsWordChar(c); });
    const bool has_mark =
        !TrimBlanks(unit.text).empty() && !before.empty() && IsWordChar(before.back());
    const bool has_text = unit.code < TranCode::kCapitalsOn && (has_word || has_mark);
    if (has_text && !joins_next) return true;
  }
  return false;
}

std::string WithPlainBlanks(std::string text) {
  text = WithLockSpaces(std::move(text));
  std::ranges::replace(text, static_cast<char>(kLockSpace), ' ');
  return text;
}

bool EndsInWords(const std::string& text, const std::string& words) {
  const std::size_t start = text.size() - words.size();
  return !words.empty() && text.ends_with(words) && (start == 0 || !IsWordChar(text[start - 1]));
}

/// The entry's text. Of a conflict the one that nothing around it decides.
std::string ReadFirstChoice(const DixEntry& entry) {
  if (!entry.IsConflict()) return entry.text;
  CTranEntry conflict;
  conflict.text = entry.text;
  conflict.conflict_data = entry.GetAIData();
  ResolveConflict(conflict, {}, {}, true);
  return std::move(conflict.text);
}

std::string WithoutFirstHyphen(std::string steno) {
  const std::size_t hyphen = steno.find('-');
  if (hyphen != std::string::npos) steno.erase(hyphen, 1);
  return steno;
}

}  // namespace

UntranslatedText WriteUntranslated(const DixEntry& entry, const CEngDoc& document, CDixDoc* main) {
  const TranslationSettings& settings = document.user().settings.translation;
  if (entry.key == settings.automark_stroke) {
    return {.text = settings.mark_tran, .is_mark = true};
  }
  const StenoStroke stroke = FirstStroke(entry);
  std::string steno = StrokeToStenoText(stroke);
  if (!settings.number_bar_untranslates && IsNumber(steno)) {
    return {.text = WithoutFirstHyphen(std::move(steno)), .type = kPlainText};
  }
  if (settings.steno_phonetic && settings.phonetic_type == 1) {
    std::string word = StrokeToStenoText(stroke, StenoForm::kPhoneticChecked);
    if (SpellCheckWord(word)) return {.text = std::move(word)};
  }
  if (settings.fix_misstrokes) {
    if (auto meant = FixMisstroke(entry, document, main)) return {.text = std::move(*meant)};
  }
  if (!settings.steno_phonetic) return {.text = std::move(steno)};
  return {.text =
              StrokeToStenoText(stroke, settings.phonetic_type != 0 ? StenoForm::kPhoneticChecked
                                                                    : StenoForm::kPhonetic)};
}

std::optional<std::string> FixMisstroke(const DixEntry& stroke, const CEngDoc& document,
                                        CDixDoc* main) {
  if (main == nullptr) return {};
  const TranslationSettings& settings = document.user().settings.translation;
  const StenoKeys pressed = KeysAt(stroke.key, 0);
  const StenoKeys dragged = KeysAt(settings.drag_keys, 0);
  const StenoKeys dropped = KeysAt(settings.drop_keys, 0);

  // A job takes it for the same word each time, however often others have been used since.
  const auto* const written = document.Find<SourceEntries>();
  const SourceEntry* const earlier =
      written ? written->FindGuess(stroke.key, stroke.GetLayout()) : nullptr;

  const auto held = main->Lock();
  std::optional<DixEntry> best;
  bool is_known = false;
  const auto try_without_or_with = [&](int key) {
    StenoKeys meant = pressed;
    meant.Set(key, !pressed.Test(key));
    DixEntry entry = stroke;
    entry.key = KeyBytes(meant);
    main->Lookup(entry, CDixDoc::kCopyText);
    const bool is_better = !best || entry.use_count > best->use_count;
    if (is_known || !CanBeGuessed(entry.text, document)) return;
    is_known = earlier && earlier->text == ReadFirstChoice(entry);
    if (is_known || is_better) best = entry;
  };
  for (int key = 0; key < StenoKeys::kBits; ++key) {
    if (!pressed.Test(key)) continue;
    for (const int neighbour : {key - 2, key - 1, key + 1, key + 2}) {
      const StenoKeys& wrong = pressed.Test(neighbour) ? dragged : dropped;
      if (wrong.Test(neighbour)) try_without_or_with(neighbour);
    }
  }
  if (dragged.Test(kNumberBar) && pressed.Test(kNumberBar)) try_without_or_with(kNumberBar);
  return best ? std::optional(ReadFirstChoice(*best)) : std::nullopt;
}

// The session -----------------------------------------------------------------------------------

void CTranThread::CommitEntry(const DixEntry& entry) {
  if (!IsRunning()) return;
  const auto self = shared_from_this();
  {
    const PassGuard pass(*this);
    Commit(entry);
    KeepState();
  }
  if (!in_pass_) stage_.after_pass().Run();
}

/// Writes what the first pending strokes mean.
void CTranThread::CommitMatch(DictionaryMatch match) {
  const StenoStroke& first = pending_[0].stroke;
  if (match.text.empty()) match.strokes = pending_.GetWordLength(0);
  std::string keys = pending_.BuildStrokeKey(0, match.strokes);
  if (match.text.empty() && first.layout == kTextLayout) {
    match.text = WriteSpokenWord(keys);
  }
  // Dictionaries from elsewhere may have no entry for it.
  if (match.text.empty() && keys == user_.settings.translation.delete_stroke) {
    match.text = kDeleteCommand;
  }
  if (GetModeInForce() == StrokeMode::kCorrection) {
    if (match.text.empty()) match.text = StrokeToStenoText(first, StenoForm::kPhonetic);
    match.text = TranslateForCorrection(std::move(match.text));
  }

  DixEntry entry;
  entry.key = std::move(keys);
  entry.text = std::move(match.text);
  entry.SetLayout(first.layout);
  entry.SetAIData(match.conflict_data);
  const TimedStroke last = pending_.Take(match.strokes).back();
  time_ = {last.time, last.milliseconds};
  Commit(std::move(entry));
  if (pending_.empty()) flush_due_ = false;
}

void CTranThread::Commit(DixEntry entry) {
  const int strokes = static_cast<int>(StrokeCount(entry.key));
  if (mode() != TranslationMode::kQuickTran) {
    recording_.RestartRecording(time_.time, source_.HasOurClock());
  }
  if (IsDeleteCommand(entry.text)) {
    const bool is_said = entry.GetLayout() == kTextLayout && strokes > 0 &&
                         entry.key != EncodeStenoText(kTextLayout, kSpokenWithdrawal);
    is_said ? DeleteSpoken(entry) : void(TakeBackStroke(strokes));
  } else if (IsMacroCommand(entry.text)) {
    RunMacro(entry);
  } else if (entry.text.starts_with(kTypedKeysMark)) {
    TypeKeys(entry);
  } else {
    Write(std::move(entry), strokes);
  }
  ShowProgress();
}

void CTranThread::Write(DixEntry entry, int strokes) {
  int type = kPlainText;
  if (entry.text.empty() && strokes > 0) {
    UntranslatedText written = WriteUntranslated(entry, document_, search_.main());
    entry.text = std::move(written.text);
    type = written.type;
    if (written.is_mark) stage_.AdjustDocCounter(DocInfoKey::kUntranslated, -1);
  }
  KeepForEditing(entry);
  // Other paragraphs get their time from the stroke that begins them. The first one may be left
  // empty above the first stroke: without a time, viewers would lack what somebody types there.
  // Where all was taken back behind another job, they would put the next words in front of that.
  CParagraph& first = document_.GetFirstParagraph();
  const ParagraphTime begun = first.GetTimeStamp();
  const auto is_first_stroke = [&] {
    const CParagraph* at = &first;
    while (at != at_.paragraph() && at->GetUnitCount() == 0) at = at->Next();
    return at == at_.paragraph();
  };
  const auto is_behind_other = [&] {
    return at_.IsFirstParagraph() && strokes > 0 && first.GetStrokes() == 0 && IsLive() &&
           WasOtherJobOnAirSince(document_, begun.time);
  };
  if (first.GetTextLength() == 0 &&
      (begun == ParagraphTime() ? is_first_stroke() : is_behind_other())) {
    first.SetTimeStamp(time_);
  }
  division_.StayBefore(at_);
  ReplaceTextKeys(entry);
  division_.StayBefore(at_);
  if (strokes > 0) {
    // The notes may lack strokes that wait in the transcript.
    document_.Get<LaterNames>().PassStrokes(std::max(FindTakenNote() - pending_.size(), 0));
  }
  document_.Get<LaterNames>().Hear(entry.text);
  KeepWrittenNames(document_, entry.text);
  std::string source = entry.text;
  ReplaceSpeakerLabels(document_, entry.text);
  const bool is_late = strokes > 0 && (!HappensNow() || !returned_.marks().empty());
  const EarlierAirMark mark(document_, returned_.Take(strokes, document_.GetAirMark()));
  stage_.ApplyEntry({.text = entry.text,
                     .conflict_data = entry.GetAIData(),
                     .time = time_,
                     .strokes = strokes,
                     .text_type = type,
                     .is_late = is_late});
  if (strokes == 0) return;
  const StrokeMode mode_in_force = GetModeInForce();
  if (mode_in_force == StrokeMode::kNormal || IsForSpelling(mode_in_force)) {
    ParagraphUnit last;
    last.time = time_.time;
    document_.Get<SourceEntries>().Add({.layout = entry.GetLayout(),
                                        .key = entry.key,
                                        .text = std::move(source),
                                        .conflict_data = entry.GetAIData(),
                                        .is_guess = type == kUntranslated,
                                        .is_spelled = IsForSpelling(mode_in_force),
                                        .since = FrameOfDay(IdentifyStroke(last))});
  }
  const StrokeMode before = std::exchange(ended_mode_, {}).value_or(stroke_mode_);
  const WrittenEntries::ModeChange change{before, stroke_mode_};
  GetModeInForce() == StrokeMode::kNormal ? written_.Add(std::move(entry.key), change)
                                          : written_.AddSpelled(std::move(entry.key), change);
}

/// Writes abbreviations out. The text written last may be one, now that the next word shows where
/// it ends, or one may stand in the new entry.
void CTranThread::ReplaceTextKeys(DixEntry& entry) {
  constexpr std::size_t kLongestKey = 60;
  const CodedText& text = at_.GetParagraph().text();
  std::string written;
  for (int i = text.PreviousText(text.size()); i != -1 && written.size() < kLongestKey;
       i = text.PreviousText(i)) {
    written += static_cast<char>(WideToByte(text.At(i), ' '));
  }
  std::reverse(written.begin(), written.end());

  std::string tail = ToLowerCase(written);
  int length = LookupDictionaries(document_, entry, tail);
  if (length == 0 && search_.main() != nullptr) length = search_.main()->MatchTextKeys(entry, tail);
  if (length == 0) return;
  // "court" may stand for "district court", which ends with it and may be there already.
  written = WithPlainBlanks(std::move(written));
  const std::string meant = WithPlainBlanks(tail);
  if (EndsInWords(written, meant)) return;
  if (EndsInWords(ToLowerCase(written), ToLowerCase(meant))) {
    length = static_cast<int>(meant.size());
  }
  stage_.ReplaceEnd(length, {.text = std::move(tail), .time = time_});
}

/// Stores a conflict in the dictionary that editors of the transcript get.
void CTranThread::KeepForEditing(const DixEntry& entry) {
  const bool is_wanted = user_.settings.translation.make_edit_info && !request_.is_for_copy;
  if (!is_wanted || !entry.IsConflict()) return;
  CDixDoc* const dictionary = dictionaries_.edit_information();
  DixEntry known = entry;
  if (dictionary == nullptr || (dictionary->Lookup(known) && known.text == entry.text)) return;
  dictionary->StoreEntry(entry);
}

void CTranThread::RunMacro(const DixEntry& entry) {
  // Strokes that press keys get a mark in the notes. Commands of the reporter's own dictionary need
  // none: whoever translates the notes finds them there.
  const auto is_known = [&] {
    return IsMacroCommand(search_.FindInMain(entry.key, entry.GetLayout()).text);
  };
  const bool was_typed = IsForTyping(GetModeInForce()) && !is_known();
  // Text that is held back is written first, since the command may look at the transcript.
  const bool holds_text = !was_typed && stage_.IsHolding();
  if (holds_text) stage_.Flush();
  const bool has_run = HasRunBefore(entry);
  KeepCommand(entry, {.was_typed = was_typed, .wrote_held_text = holds_text});
  if (!RunsCommands() || has_run) return;
  document_.Get<RecentStrokes>().OnCommand();
  const std::string_view text = entry.text;
  const std::string_view name = text.substr(3, text.find('}') - 3);
  const auto& macros = user_.settings.keyboard.macros;
  // The name of a group's member ends in a brace of its own.
  const auto macro = std::find_if(macros.begin(), macros.end(), [&](const CMacro& each) {
    return each.name == name || text.starts_with(MacroReference(each.name));
  });
  if (macro == macros.end()) {
    // The delete stroke of key mode also works for who has no such macro.
    if (text == kBackspaceMacro) stage_.after_pass().Add([&host = host_] { host.TypeKeys("\b"); });
    return;
  }
  const bool is_spoken = entry.GetLayout() == kTextLayout;
  stage_.after_pass().Add([this, is_spoken, command = macro->command] {
    runs_spoken_command_ = is_spoken;
    runs_replayed_command_ = mode() == TranslationMode::kVirtualRealtime;
    host_.RunCommand(command);
  });
}

/// Whether dictated words have run the command already: they were taken back and come again, since
/// the recogniser has changed its mind about a word before them.
bool CTranThread::HasRunBefore(const DixEntry& entry) {
  if (entry.GetLayout() != kTextLayout) return false;
  if (SpokenPhrase::Word* const word = phrase_.Find(CountWaitingWords()))
    word->command = entry.text;
  return phrase_.HasRun(entry.text);
}

/// Notes strokes without text, so that a delete stroke takes back the command and no word.
void CTranThread::KeepCommand(const DixEntry& entry, WrittenEntries::Command command) {
  command.strokes = static_cast<int>(StrokeCount(entry.key));
  if (command.strokes == 0) return;
  if (command.was_typed) source_.MarkInNotes(pending_.notes_of_taken(), kWroteNoText);
  pending_.MarkPendingUnits(command.strokes, PendingStrokes::kCommand);
  written_.AddCommand(command, {stroke_mode_, stroke_mode_});
}

void CTranThread::TypeKeys(const DixEntry& entry) {
  KeepCommand(entry, {.was_typed = true});
  if (!RunsCommands()) return;
  stage_.after_pass().Add(
      [&host = host_, keys = entry.text.substr(kTypedKeysMark.size())] { host.TypeKeys(keys); });
}

void CTranThread::ShowProgress() {
  UpdateHint hint = UpdateHint::kText;
  if (IsLive()) hint = flush_due_ ? UpdateHint::kLayout : UpdateHint::kFollow;
  document_.UpdateAllViews(hint, &at_);
}

}  // namespace quorvex
