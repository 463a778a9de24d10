#include "translation/briefs/auto_briefs.h"

#include <algorithm>

#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "dictionary/dix_doc.h"
#include "dictionary/entry_actions.h"
#include "document/job/job_dictionaries.h"
#include "settings/user_set.h"
#include "translation/globals/entry_destination.h"
#include "translation/globals/entry_text.h"
#include "translation/strokes/commit.h"
#include "translation/tran_thread.h"

namespace quorvex {

namespace {

constexpr int kFewestStrokes = 3;
/// A word that takes so many strokes gets its brief the first time it is written.
constexpr int kStrokesOfHardWord = 5;
/// So many strokes a phrase is taken to cost when the reporter asks for its brief without writing
/// it.
constexpr int kStrokesOfRequest = 2;

std::string MarkedAsUntranslate(const std::string& text) { return "{U:" + text + "}"; }

/// Whether the user has given the stroke a meaning of its own, which no entry changes.
bool IsSpecialStroke(const std::string& stroke, const TranslationSettings& settings) {
  return stroke == settings.delete_stroke || stroke == settings.automark_stroke ||
         stroke == settings.partition_stroke ||
         GetModeBehind(stroke, StrokeMode::kNormal, settings) != StrokeMode::kNormal;
}

/// The phrase without the capital that it only has at the start of a sentence. `first_word` is the
/// length of its first word.
std::string InOwnCase(std::string phrase, std::size_t first_word) {
  const std::string word = phrase.substr(0, first_word);
  const std::string rest = phrase.substr(1);
  if (IsUpperLetter(phrase.front()) && word != "I" && rest == ToLowerCase(rest) &&
      SpellCheckWord(ToLowerCase(word))) {
    phrase.front() = ToLowerChar(phrase.front());
  }
  return phrase;
}

void AddEntriesWithText(CDixDoc& dictionary, const std::string& text,
                        std::vector<DixEntry>& found) {
  const CDixDoc::Guard held = dictionary.Lock();
  DixSortIndex& index = dictionary.GetTextIndex();
  DixEntry entry{.text = text};
  for (int row = index.Find(entry, DixSortIndex::kExactMatch); row >= 0; ++row) {
    if (index.GetEntryAt(row, entry) != DixResult::kDone || entry.text != text) return;
    if (!entry.IsTextKey()) found.push_back(entry);
  }
}

/// The entry with the fewest strokes; of several such, the one that the reporter uses most.
const DixEntry& ChooseBest(const std::vector<DixEntry>& entries) {
  return *std::ranges::min_element(entries, {}, [](const DixEntry& entry) {
    return std::pair(entry.key.size(), -std::max(entry.use_count, 0));
  });
}

bool Defines(CDixDoc* dictionary, DixEntry outline) {
  return dictionary && dictionary->Lookup(outline);
}

}  // namespace

AutoBriefs::AutoBriefs(CTranThread& session, const DictionarySearch& search)
    : session_(session), search_(search), scan_(session.document().user()) {
  // Open the dictionary of briefs and sort the main one by text now: that would hold up the first
  // word.
  dictionary();
  if (CDixDoc* const main = search_.main()) main->GetTextIndex().GetCount();
}

const TranslationSettings& AutoBriefs::settings() const {
  return session_.document().user().settings.translation;
}

CDixDoc* AutoBriefs::dictionary() const {
  return FindJobDictionary(session_.document(), u"AutoBrief", kWithoutSearch);
}

// Watching ----------------------------------------------------------------------------------------

void AutoBriefs::CheckAutoBrief() {
  for (WrittenPhrase& phrase : scan_.CheckAutoBrief(session_.stage().position())) {
    MakeAutoBrief(std::move(phrase), false);
  }
}

bool AutoBriefs::MakeAutoBrief(WrittenPhrase phrase, bool quietly) {
  // No brief is shorter than one stroke.
  if (phrase.text.empty() || phrase.strokes <= 1) return false;
  phrase.text = InOwnCase(phrase.text, phrase.text.find_first_of(" {"));
  if (RecallBrief(phrase, quietly)) return true;
  OfferPreparedBrief(phrase, quietly);
  return !phrase.is_only_looked_up && CountOccurrence(std::move(phrase));
}

bool AutoBriefs::RecallBrief(const WrittenPhrase& phrase, bool quietly) {
  CEngDoc& document = session_.document();
  std::vector<DixEntry> entries;
  for (int i = 0; entries.empty() && i < std::ssize(document.header().dictionaries); ++i) {
    CDixDoc* const listed = OpenJobDictionary(document, i, kOnlyInUse | kOnlyLoaded);
    entries = FindPhraseEntries(phrase, listed, quietly);
    if (entries.empty() || listed != dictionary()) continue;
    DixEntry offered = ChooseBest(entries);
    offered.text = phrase.text;
    lists_.AddToBriefList(offered, BriefList::kPending, settings());
    return true;
  }
  if (entries.empty()) entries = FindPhraseEntries(phrase, search_.main(), quietly);
  if (entries.empty()) return false;
  const DixEntry& best = ChooseBest(entries);
  if (quietly && StrokeCount(best.key) > 1) return false;
  lists_.AddToBriefList(best, BriefList::kReminders, settings());
  CountReminder(session_.dictionaries().remind(), best);
  return true;
}

void AutoBriefs::OfferPreparedBrief(const WrittenPhrase& phrase, bool quietly) {
  const WorkingDictionaries& working = session_.dictionaries();
  std::vector<DixEntry> entries = FindPhraseEntries(phrase, working.suggest(), quietly);
  if (entries.empty()) {
    entries = FindPhraseEntries(phrase, working.make_brief(), quietly);
    if (entries.empty()) return;
    entries.front().SetComment("QZ AB");
  }
  // Whoever prepared the outline meant it as it stands: nothing of the theory is added to it.
  theory_ = {};
  OfferBrief(entries.front(), quietly ? BriefList::kAccepted : BriefList::kPending);
}

std::vector<DixEntry> AutoBriefs::FindPhraseEntries(const WrittenPhrase& phrase,
                                                    CDixDoc* dictionary, bool any_saving) const {
  const int saving = any_saving ? 1 : std::max(settings().brief_min_savings, 1);
  std::vector<DixEntry> entries;
  if (!dictionary || phrase.strokes <= saving) return entries;
  AddEntriesWithText(*dictionary, phrase.text, entries);
  AddEntriesWithText(*dictionary, MarkedAsUntranslate(phrase.text), entries);
  std::erase_if(entries, [&](const DixEntry& entry) {
    return phrase.strokes - static_cast<int>(StrokeCount(entry.key)) < saving;
  });
  return entries;
}

bool AutoBriefs::CountOccurrence(WrittenPhrase phrase) {
  std::string& text = phrase.text;
  if (phrase.strokes < kFewestStrokes) return false;
  if (text.ends_with('s')) text = GetSingular(text);
  const int blanks = static_cast<int>(CountChar(text, ' '));
  if (blanks == 0 && !scan_.IsBriefable(text)) return false;
  if (blanks >= scan_.GetMostWords() || text.find("  ") != std::string::npos) return false;
  text = WithLockSpaceCommands(text);

  if (suggested_.contains(text)) {
    const std::string stored = BriefText(text, settings().briefs_with_numbers);
    std::vector<DixEntry> earlier = FindPhraseEntries({stored, phrase.strokes}, dictionary(), true);
    if (earlier.empty()) return false;
    earlier.front().text = stored;
    lists_.AddToBriefList(earlier.front(), BriefList::kPending, settings());
    return false;
  }
  const int count = ++occurrences_[text];
  const bool is_hard = blanks == 0 && phrase.strokes >= kStrokesOfHardWord;
  if (!is_hard && (count == 1 || count < settings().brief_min_occurrences)) return false;
  suggested_.insert(text);
  return AcceptBriefSuggestion(text, Mode::kOffer);
}

// Offering ----------------------------------------------------------------------------------------

bool AutoBriefs::AcceptBriefSuggestion(std::string text, Mode mode) {
  const bool is_request = mode == Mode::kRequest;
  if (text.empty() || (!settings().suggest_briefs && !is_request)) return false;
  text = WithLockSpaceCommands(std::move(text));
  const bool allows_numbers = settings().briefs_with_numbers;
  DixEntry entry{.text = BriefText(text, allows_numbers)};
  entry.SetLayout(settings().writer_language);

  const bool is_retry =
      mode == Mode::kNext ||
      (is_request && !Reject(lists_.TakeByText(BriefList::kAccepted, entry.text)).empty());
  if (is_request && !is_retry && MakeAutoBrief({text, kStrokesOfRequest, true}, true)) return true;
  retries_ = is_retry ? retries_ + 1 : 0;

  const std::string letters = BriefLetters(text, allows_numbers);
  if (letters.empty()) return false;
  theory_ = BriefTheory(session_.document().user().List(SettingsList::kABTheory), retries_,
                        entry.GetLayout());
  const auto offer = [&](const std::string& key) {
    entry.key = key;
    return OfferBrief(entry, is_request ? BriefList::kAccepted : BriefList::kPending);
  };
  if (std::ranges::any_of(BuildOutlines(letters, settings()), offer)) return true;
  theory_.forbidden.clear();
  return std::ranges::any_of(theory_.fixed, offer);
}

bool AutoBriefs::OfferBrief(DixEntry entry, BriefList list) {
  if (!theory_.Mark(entry.key, entry.GetLayout(), settings().briefs_with_numbers) ||
      !IsFree(entry)) {
    return false;
  }
  CDixDoc* const briefs = dictionary();
  if (!briefs) return true;
  entry.use_count = 0;
  entry.created = entry.modified = entry.used = 0;
  lists_.AddToBriefList(entry, list, settings());
  if (settings().mark_briefs && entry.text.find('{') == std::string::npos) {
    entry.text = MarkedAsUntranslate(entry.text);
  }
  briefs->StoreEntry(entry, DixEntryStore::kStampCreated);
  if (list == BriefList::kAccepted && settings().briefs_need_consent) KeepForJob(entry, false);
  return true;
}

bool AutoBriefs::IsFree(const DixEntry& outline) const {
  CEngDoc& document = session_.document();
  CDixDoc* const main = search_.main();
  DixEntry probe = outline;
  probe.text.clear();
  if (outline.key.empty() || IsSpecialStroke(outline.key.substr(0, kKeyBytes), settings()) ||
      Defines(main, probe) || Defines(session_.dictionaries().reject(), probe) ||
      document.user().FindEntry(SettingsList::kSlop, DixEntryStenoText(outline)) >= 0 ||
      SearchDictionaries(document, probe, 0)) {
    return false;
  }
  // Strokes without an entry may still write something, by an ending inside them: "WED".
  const DictionaryMatch written = search_.FindWithoutWaiting(outline.key, outline.GetLayout());
  if (!written.text.empty() && written.strokes == static_cast<int>(StrokeCount(outline.key))) {
    return false;
  }
  probe.key.resize(kKeyBytes);
  // Digits write a number without any entry: "1-6".
  if (WriteUntranslated(probe, document, nullptr).type == kPlainText) return false;
  // A macro runs as soon as its stroke is written.
  return !(main && main->Lookup(probe) && IsMacroCommand(probe.text));
}

// What the reporter decides -----------------------------------------------------------------------

void AutoBriefs::RunCommand(TranCode command) {
  switch (command) {
    case TranCode::kUndoBrief:
      UndoLastBrief();
      break;
    case TranCode::kNextBrief:
      AcceptBriefSuggestion(UndoLastBrief(), Mode::kNext);
      break;
    case TranCode::kAcceptBrief:
      AcceptLastPendingBrief();
      break;
    default:
      session_.stage().after_pass().Add(
          [self = shared_from_this(), command] { self->AskForBrief(command); });
      break;
  }
}

void AutoBriefs::AskForBrief(TranCode command) {
  const auto outline = session_.stage().host().AskForStrokes(StrokesWanted::kAny);
  if (!outline || !session_.IsRunning()) return;
  if (command == TranCode::kEnterBrief) return AcceptPendingBriefBySteno(outline->keys);
  const std::string text = TakePendingBrief(outline->keys);
  if (command == TranCode::kReplaceBrief) AcceptBriefSuggestion(text, Mode::kNext);
}

std::string AutoBriefs::TakePendingBrief(std::string_view key) {
  const std::optional<DixEntry> accepted = lists_.TakeByKey(BriefList::kAccepted, key);
  return Reject(accepted ? accepted : lists_.TakeByKey(BriefList::kPending, key));
}

std::string AutoBriefs::UndoLastBrief() {
  const std::vector<DixEntry>& pending = lists_[BriefList::kPending];
  if (pending.empty()) return {};
  return Reject(lists_.TakeByKey(BriefList::kPending, std::string(pending.back().key)));
}

std::string AutoBriefs::Reject(const std::optional<DixEntry>& brief) {
  if (!brief) return {};
  if (CDixDoc* const rejected = session_.dictionaries().reject()) rejected->StoreEntry(*brief);
  if (CDixDoc* const briefs = dictionary()) briefs->DeleteEntry(*brief);
  return brief->text;
}

void AutoBriefs::AcceptLastPendingBrief() {
  const std::vector<DixEntry>& pending = lists_[BriefList::kPending];
  if (!pending.empty()) AcceptPendingBriefBySteno(std::string(pending.back().key));
}

void AutoBriefs::AcceptPendingBriefBySteno(std::string_view key) {
  std::optional<DixEntry> brief = lists_.TakeByKey(BriefList::kPending, key);
  if (!brief) return;
  lists_.AddToBriefList(*brief, BriefList::kAccepted, settings());
  CDixDoc* const briefs = dictionary();
  if (briefs && briefs->Lookup(*brief, CDixDoc::kFollow)) KeepForJob(std::move(*brief), true);
}

void AutoBriefs::KeepForJob(DixEntry brief, bool asks) {
  session_.stage().after_pass().Add([&document = session_.document(), brief, asks] {
    PrepareDestination(kGlobalJob, &document);
    CDixDoc* const job = OpenJobDictionary(document, 0, 0);
    if (job && asks) job->AddEntryWithPrompt(brief);
    if (job && !asks) job->StoreEntry(brief, DixEntryStore::kStampCreated);
  });
}

}  // namespace quorvex
