#include "editor/dictionary/define_global.h"

#include <algorithm>
#include <functional>
#include <optional>

#include "command_ids.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/entry_actions.h"
#include "document/document_registry.h"
#include "document/eng_doc.h"
#include "document/job/job_dictionaries.h"
#include "document/job/source_entries.h"
#include "document/model/entry_names.h"
#include "document/model/name_places.h"
#include "document/model/speakers.h"
#include "editor/dictionary/marked_entry.h"
#include "editor/edit_observer.h"
#include "editor/edit_undo.h"
#include "editor/speakers/renaming.h"
#include "realtime/air_lines.h"
#include "session/shared/session_links.h"
#include "session/transcript/shared_transcript.h"
#include "string_ids/core.h"
#include "string_ids/editor.h"
#include "translation/globals/announcement.h"
#include "translation/globals/entry_text.h"
#include "translation/globals/global_task.h"
#include "translation/globals/guests_global.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"
#include "writers/host_packets.h"
#include "writers/links/packet_link.h"

namespace quorvex {

namespace {

/// Keeps a dictionary open during the life of this object. Without a path there is none.
class HeldDictionary {
 public:
  explicit HeldDictionary(const std::filesystem::path& path) {
    if (!path.empty()) lease_ = DocumentRegistry::Get().dictionaries.Open(path);
  }
  ~HeldDictionary() {
    if (lease_) DocumentRegistry::Get().dictionaries.Close(lease_);
  }
  HeldDictionary(const HeldDictionary&) = delete;
  HeldDictionary& operator=(const HeldDictionary&) = delete;

  CDixDoc* get() const { return lease_.get(); }

 private:
  DixRegistry::Lease lease_;
};

CDixDoc* GetSessionDictionary(const CEngDoc& document) {
  const CTranThread* const session = GetTranslationSession(document);
  return session ? session->session_dictionary() : nullptr;
}

// Speakers ----------------------------------------------------------------------------------------

/// Renames whoever is meant by a name in an entry.
void RenameInEntries(CEngDoc& document, const std::string& name, const std::string& new_name) {
  const std::u16string old_name = StdStringToWString(GetShownName(document, name));
  SpeakerRenaming(old_name, StdStringToWString(new_name), FindSpeakerOfEntry(document, name))
      .RenameAll(document);
}

/// Gives those whom a text global has renamed their names back, in what they have said since, too.
void TakeBackNames(CEngDoc& document, const GlobalRequest& request) {
  const std::vector<SpeakerEntry>& before = *request.speakers;
  for (const SpeakerEntry& speaker : before) {
    std::string name = speaker.current;
    if (!ReplaceAll(name, request.entry.key, request.new_text(), true)) continue;
    if (std::ranges::count(before, name, &SpeakerEntry::current) > 0) {
      TakeBackRenaming(document, before, name);
    } else {
      SpeakerRenaming(name, speaker.current).RenameAll(document);
    }
  }
  document.Get<UndoHistory>().Clear();
}

// One global --------------------------------------------------------------------------------------

void SendToLinkedStation(const CEngDoc& document, const EntryDefinition& definition) {
  const CTranThread* const session = GetTranslationSession(document);
  const DixEntry& entry = definition.entry;
  auto packed = PackHostEntry({definition.destination, entry.key, entry.text});
  if (!session || !packed) return;
  HostLink* const link = session->writer() ? session->writer()->host_link() : nullptr;
  if (link && link->IsConnected()) {
    link->SendCommand(CEdSocket::kEntry, std::move(*packed));
  } else {
    SessionOutputLink::SendGlobal(*packed);
  }
}

/// Sends a guest's entry to the host, into the dictionary that the reporter writes with.
void SendToSessionHost(const CEngDoc& document, const EntryDefinition& definition) {
  const SharedSession* const session = FindOpenSession(document);
  if (!session) return;
  DixEntry entry = definition.entry;
  entry.SetTextKey(definition.IsTextGlobal());
  if (definition.IsTextGlobal()) entry.key = definition.find_text;
  const auto send = [&](std::u16string_view dictionary) {
    session->transcript()->SendEntry(entry, dictionary);
  };
  const int job_dictionary = JobDictionaryIndex(definition.destination);
  if (job_dictionary >= 0) send(IntToWideText(job_dictionary));
  if (definition.destination == kGlobalMain) send(SharedTranscript::kMainDictionary);
  if (definition.destination == kGlobalTrash) send(SharedTranscript::kTranslationDictionary);
}

void TakeBackAtSessionHost(const CEngDoc& document, const GlobalRequest& request) {
  const SharedSession* const session = FindOpenSession(document);
  if (!session) return;
  DixEntry entry = request.entry;
  entry.text = request.new_text();
  session->transcript()->SendEntry(entry, SharedTranscript::kTakenBack);
}

/// Stores the entry and returns the one that the dictionary had before.
DixEntry Store(const EntryDefinition& definition, CDixDoc* dictionary) {
  DixEntry before = definition.entry;
  if (definition.IsTextGlobal()) {
    before.Clear();
    before.key = definition.find_text;
    before.SetTextKey(true);
  }
  before.text.clear();
  if (!dictionary) return before;
  dictionary->Lookup(before);
  if (definition.IsTextGlobal()) {
    dictionary->AddTextKeyEntry(definition.find_text, definition.entry.text);
  } else {
    dictionary->StoreEntry(definition.entry, CDixDoc::kNewEntry);
  }
  return before;
}

/// Stores the entry, and corrects those that strokes would find before it, such as a name in the
/// job's dictionary that was misspelled there.
void StoreForJob(CEngDoc& document, const EntryDefinition& definition, CDixDoc* dictionary,
                 const CDixDoc* main_dictionary, GlobalRequest& request) {
  request.entry = Store(definition, dictionary);
  if (!dictionary) return;
  for (CDixDoc* const each : FindDictionariesBefore(document, *dictionary, main_dictionary)) {
    DixEntry known = definition.entry;
    known.text.clear();
    if (!each->Lookup(known) || known.text == definition.entry.text) continue;
    request.NoteEarlierDictionary(each->GetPathName(), Store(definition, each));
  }
}

/// The text that the strokes have at present; empty when no dictionary has them.
std::string LookUpText(CEngDoc& document, DixEntry outline, CDixDoc* main_dictionary) {
  outline.text.clear();
  if (!SearchDictionaries(document, outline, kOnlyInUse) && main_dictionary) {
    main_dictionary->Lookup(outline, CDixDoc::kCopyText);
  }
  FollowRedirection(document, outline, main_dictionary);
  return outline.text;
}

void Run(EditSession& edit, const CDocHandle& start, GlobalRun run, const EntryDefinition& how) {
  run.both_ways = how.all;
  if (how.prompt) {
    run.prompt = [&edit](const Stretch& place) {
      edit.Move([&] {
        edit.MoveCursorTo(place.start);
        edit.Select(place.start, place.end);
      });
    };
  }
  RunGlobalTask(start, run);
}

void ReplaceLocally(EditSession& edit, const EntryDefinition& definition) {
  if (edit.block.IsEmpty()) return;
  Stretch marked{edit.block.start(), edit.block.end()};
  const std::string& text = definition.entry.text;
  edit.Change([&] {
    if (!definition.IsTextGlobal()) {
      ReplaceTranslated(marked, {.text = text});
      return;
    }
    marked.start.SkipToTextChar();
    while (marked.start.GetChar() == u' ' && marked.start.IsBefore(marked.end)) {
      marked.start.MoveChars(1);
    }
    ReplaceByTyping(marked.start, static_cast<int>(definition.find_text.size()),
                    StdStringToWString(text));
  });
}

/// Whether viewers have the words that are going to be replaced, in copies of their own.
bool AreMarkedWordsOnAir(const EditSession& edit) {
  const auto session = edit.document().translation();
  if (!session || !session->IsSendingOutput()) return false;
  if (!edit.block.IsEmpty()) return IsReadable(edit.block.start(), edit.block.end());
  const std::optional<Stretch> word = GetTranslationAtCursor(edit);
  return word && IsReadable(word->start, word->end);
}

/// Where the strokes stand, whether or not their words were replaced there.
std::vector<Stretch> FindPlaces(CEngDoc& document, const StenoGlobals& outlines) {
  std::vector<Stretch> places;
  StenoGlobals::Place from{CDocHandle(document, document.GetFirstParagraph(), -1)};
  while (true) {
    while (const auto match = outlines.Find(from, true)) {
      places.push_back(match->stretch);
      from = match->behind;
    }
    if (from.at.IsLastParagraph()) return places;
    from = {CDocHandle(document, *from.at.GetParagraph().Next(), -1)};
  }
}

std::vector<Stretch> FindPlaces(const std::vector<ReplacedText>& replaced, std::size_t length) {
  std::vector<Stretch> places;
  for (const ReplacedText& each : replaced) {
    if (each.start.IsBeforeParagraphStart()) continue;  // a label is never redacted
    Stretch& place = places.emplace_back(each.start, each.start);
    place.end.MoveChars(static_cast<int>(length));
  }
  return places;
}

/// Tells viewers of a global. Words that still wait to go out do so as they are now.
void Announce(CEngDoc& document, RealtimeOutputs& outputs, const std::string& old_text,
              const std::string& new_text, std::vector<Stretch> places) {
  CTranThread* const session = GetTranslationSession(document);
  const CDocHandle* const sent = session ? session->stage().GetSentPosition() : nullptr;
  std::erase_if(places,
                [sent](const Stretch& place) { return sent && !place.start.IsBefore(*sent); });
  if (!places.empty()) AnnounceGlobal(outputs, old_text, new_text, places);
}

void ReplaceEverywhere(EditSession& edit, const EntryDefinition& definition,
                       const GlobalSurroundings& around, CDixDoc* dictionary) {
  CEngDoc& document = edit.document();
  const bool has_block = !edit.block.IsEmpty();
  const Stretch marked{has_block ? edit.block.start() : edit.cursor,
                       has_block ? edit.block.end() : edit.cursor};
  const PickedReading picked = std::exchange(edit.Get<PickedReading>(), PickedReading(edit));
  const bool was_picked = !definition.IsTextGlobal() && picked.entry.key == definition.entry.key &&
                          picked.entry.text == definition.entry.text;
  const std::string old_text = was_picked ? picked.old_text : ReadMarkedWords(edit);
  const std::u16string shown =
      GetPlainText(has_block ? marked : GetTranslationAtCursor(edit).value_or(marked));
  const bool is_on_air = AreMarkedWordsOnAir(edit);
  GlobalRequest request;
  request.SetTexts(old_text, definition.entry.text);
  if (dictionary) request.SetDictionaryPath(dictionary->GetPathName());
  std::vector<Stretch> places;

  if (definition.IsTextGlobal()) {
    SendToSessionHost(document, definition);
    request.entry = Store(definition, dictionary);
    request.speakers = document.header().speakers;
    GlobalRun run = TextGlobal(StdStringToWString(definition.find_text),
                               StdStringToWString(definition.entry.text));
    run.replaced = request.replaced = std::make_shared<std::vector<ReplacedText>>();
    Run(edit, marked.start, std::move(run), definition);
    places = FindPlaces(*request.replaced, definition.entry.text.size());
  } else {
    const std::string old_entry = LookUpText(document, definition.entry, around.main_dictionary);
    // For a speaker's entry, the marked text doesn't tell the name, so the old entry does.
    if (ReadSpeakerName(old_entry)) request.SetTexts(old_entry, definition.entry.text);
    const std::vector<SpeakerEntry> speakers = document.header().speakers;
    OfferSpeakerRename(document, definition.entry, around.main_dictionary);
    if (document.header().speakers != speakers) request.speakers = speakers;
    document.Get<UndoHistory>().Clear();  // renaming the speaker can't be undone
    SendToLinkedStation(document, definition);
    SendToSessionHost(document, definition);
    StoreForJob(document, definition, dictionary, around.main_dictionary, request);
    std::vector<DixEntry> entries{definition.entry};
    if (dictionary && around.suggest_more && !document.translation()) {
      std::ranges::move(around.suggest_more(definition.entry, *dictionary),
                        std::back_inserter(entries));
    }
    auto outlines = std::make_shared<StenoGlobals>();
    for (DixEntry& entry : entries) {
      // Strokes find the entry that it names in the same dictionary first.
      DixEntry found = entry;
      if (entry.IsRedirect() && dictionary && dictionary->Lookup(found, CDixDoc::kCopyText)) {
        entry.text = found.text;
      }
      FollowRedirection(document, entry, around.main_dictionary);
      if (entry.text.empty()) continue;
      outlines->Add(entry, {.text = entry.text});
    }
    if (const std::optional<Translation> first = TranslationAt(marked.start)) {
      outlines->IncludeMarked(first->paragraph->GetStrokeUnit(first->strokes.first));
    }
    outlines->KeepOthersUnless(was_picked ? StdStringToWString(old_text) : shown);
    request.NoteLastStroke(document);
    GlobalRun run{.outlines = outlines};
    run.replaced_strokes = request.replaced_strokes =
        std::make_shared<std::vector<ReplacedStrokes>>();
    Run(edit, marked.start, std::move(run), definition);
    for (const DixEntry& entry : entries) {
      if (!definition.prompt && !entry.text.empty()) ReplaceUnseen(document, entry);
    }
    places = FindPlaces(document, *outlines);
    for (ReplacedStrokes& place : *request.replaced_strokes) {
      // The speaker may have been renamed before the strokes were replaced, so the old entry is
      // noted here.
      if (ReadSpeakerName(old_entry) && place.before.size() == 1) {
        place.before.front().entry.text = old_entry;
      }
      if (was_picked && place.first == picked.place.first) {
        place.before = picked.place.before;
        place.kept = picked.place.kept;
      }
    }
  }
  if (!old_text.empty()) document.Get<AppliedGlobals>().requests.push_back(std::move(request));
  if (is_on_air && around.outputs) {
    Announce(document, *around.outputs, old_text, definition.entry.text, std::move(places));
  }
}

/// The place in front of the block. From there the start of the new text is found.
class PlaceBefore {
 public:
  explicit PlaceBefore(const CDocHandle& start) : at_(start) {
    const std::optional<Translation> first = TranslationAt(start);
    if (first && !first->BeginsParagraph()) {
      stroke_ = CountStrokesUpTo(first->paragraph->Previous()) + first->strokes.first;
    }
    CParagraph* const previous = at_.GetParagraph().Previous();
    if (at_.IsBeforeParagraphStart() && previous) at_.MoveTo(*previous, previous->GetTextLength());
    const CodedText& text = at_.GetParagraph().text();
    // Blanks before the block may be replaced with the old text, so the place is the character in
    // front of them.
    int index = at_.IsBeforeParagraphStart() ? -1 : text.PreviousText(at_.index());
    while (index != -1 && IsSpaceOrLockspace(text.At(index))) index = text.PreviousText(index);
    at_.SetCharIndex(index);
  }

  CDocHandle Behind() const {
    CDocHandle at(at_);
    if (stroke_) {
      const Translation first =
          TranslationOfStroke(&at.GetDocument().GetFirstParagraph(), *stroke_);
      // The new text has begun a paragraph.
      if (first.BeginsParagraph()) at.MoveTo(*first.paragraph, -1);
    }
    const CodedText& text = at.GetParagraph().text();
    int index = text.NextText(at.index());
    while (index < text.size() && IsSpaceOrLockspace(text.At(index))) index = text.NextText(index);
    at.SetCharIndex(index);
    return at;
  }

 private:
  CDocHandle at_;
  std::optional<int> stroke_;  ///< the first one of the block, if that begins no paragraph
};

// A dictionary of globals -------------------------------------------------------------------------

/// All text and labels in small letters, to find out quickly which words aren't in the transcript
/// and need no search.
std::u16string ReadAllText(const CEngDoc& document) {
  std::u16string text;
  for (const CParagraph* each = &document.GetFirstParagraph(); each; each = each->Next()) {
    text += each->GetPlainText() + u'\n';
  }
  for (const std::u16string& label : document.header().labels) text += label + u'\n';
  return ToLowerW(text);
}

/// In job dictionaries, the speaker's group follows the name behind a comma.
std::string WithoutGroup(std::string name) {
  const std::size_t comma = name.find_last_not_of("0123456789");
  if (comma + 1 < name.size() && comma != std::string::npos && name[comma] == ',') {
    name.resize(comma);
  }
  return name;
}

/// Whether an entry names somebody else than the transcript, where the user wants to keep that.
/// Colleagues' dictionaries have other people for "ATTORNEY 1", and for his strokes.
bool IsForOthers(const CEngDoc& document, const DixEntry& entry) {
  std::string key, name, other;
  if (entry.IsTextKey() && entry.key.starts_with('=')) {
    key = entry.key.substr(1);
    name = GetShownName(document, key);
    if (IsSameName(name, key)) return false;  // nobody has given him another yet
    other = WithoutGroup(entry.text);
  } else if (const auto speaker = ReadSpeakerName(entry.text); speaker && !entry.IsTextKey()) {
    key = KeysToStenoText(entry.GetLayout(), entry.key);
    other = GetShownName(document, *speaker);
    for (const SourceEntry& before : GetSourceEntries(document)) {
      if (before.key != entry.key || before.layout != entry.GetLayout()) continue;
      name = GetShownName(document, ReadSpeakerName(before.text).value_or(""));
    }
  }
  return !name.empty() && !IsSameName(name, other) && KeepsName(name, other, key);
}

void ApplyTextEntry(const CDocHandle& start, const DixEntry& entry, std::u16string& all_text) {
  if (entry.key.starts_with('=')) {
    const std::string name = WithoutGroup(entry.text);
    if (entry.key.size() > 1) RenameInEntries(start.GetDocument(), entry.key.substr(1), name);
    return;
  }
  const std::u16string find_text = StdStringToWString(WithLockSpaces(entry.key));
  const std::u16string new_text = StdStringToWString(WithLockSpaces(entry.text));
  if (all_text.find(ToLowerW(find_text)) == std::u16string::npos) return;
  RunGlobalTask(start, TextGlobal(find_text, new_text));
  all_text += ToLowerW(new_text);
}

/// None when the user has cancelled it.
std::optional<std::vector<DixEntry>> ReadEntries(CDixDoc& dictionary) {
  std::vector<DixEntry> entries(dictionary.GetIndex().GetCount());
  const auto progress = StartProgress(cmd::kApplyGlobals, str::kImporting);
  progress->SetRange(0, static_cast<int>(entries.size()));
  for (int row = 0; row < std::ssize(entries); ++row) {
    if (!progress->Advance(row)) return {};
    dictionary.GetIndex().GetEntryAt(row, entries[row]);
    if (entries[row].IsRedirect()) dictionary.Lookup(entries[row], CDixDoc::kCopyText);
  }
  return entries;
}

void ShowChanges(EditSession& edit, const CDocHandle& at) {
  edit.Move([&] {
    edit.ClearBlock();
    edit.MoveCursorTo(at);
  });
  EditWatch::Tell(edit, &EditObserver::OnTextChanged);
}

void ForgetUndo(EditSession& edit) {
  edit.document().WarnReadOnly();
  edit.document().Get<UndoHistory>().Clear();
}

}  // namespace

void DefineGlobal(EditSession& edit, const EntryDefinition& definition,
                  const GlobalSurroundings& around) {
  const HeldDictionary dictionary(around.dictionary);
  if (!around.dictionary.empty() && !dictionary.get()) return;
  const PlaceBefore start(edit.block.IsEmpty() ? edit.cursor : edit.block.start());
  ForgetUndo(edit);
  if (definition.destination == kGlobalLocal) {
    ReplaceLocally(edit, definition);
  } else {
    ReplaceEverywhere(edit, definition, around, dictionary.get());
  }
  ShowChanges(edit, start.Behind());
}

std::vector<std::string> ListGlobals(CEngDoc& document) {
  std::vector<std::string> lines;
  for (const GlobalRequest& request : document.Get<AppliedGlobals>().requests) {
    lines.push_back(request.FormatForList());
  }
  return lines;
}

void Unglobal(EditSession& edit, int index) {
  std::vector<GlobalRequest>& requests = edit.document().Get<AppliedGlobals>().requests;
  if (index < 0 || index >= static_cast<int>(requests.size())) return;
  const GlobalRequest request = requests[static_cast<std::size_t>(index)];
  requests.erase(requests.begin() + index);
  edit.TakeInWaitingWords();
  ForgetUndo(edit);
  if (request.replaced) {
    TakeBackNames(edit.document(), request);
  } else if (request.speakers) {
    const auto name = ReadSpeakerName(request.new_text());
    TakeBackRenaming(edit.document(), *request.speakers, name.value_or(""));
  }
  TakeBackAtSessionHost(edit.document(), request);
  request.Unglobal(edit.document());
  ShowChanges(edit, CDocHandle(edit.cursor));
}

bool ApplyGlobals(EditSession& edit, const std::filesystem::path& path) {
  const HeldDictionary held(path);
  if (!held.get()) return false;
  std::optional<std::vector<DixEntry>> entries = ReadEntries(*held.get());
  if (!entries) return true;
  std::erase_if(*entries, std::bind_front(IsForOthers, std::cref(edit.document())));
  ForgetUndo(edit);

  auto outlines = std::make_shared<StenoGlobals>();
  std::vector<DixEntry> texts;
  for (DixEntry& entry : *entries) {
    if (CDixDoc* const session = GetSessionDictionary(edit.document())) session->StoreEntry(entry);
    const bool is_plain =
        entry.text.find("{=") == std::string::npos && entry.text.find('\\') == std::string::npos;
    if (entry.text.empty()) continue;
    if (entry.IsTextKey()) {
      texts.push_back(std::move(entry));
    } else if (is_plain) {
      outlines->Add(entry);
    }
  }
  const PlaceBefore start(edit.cursor);
  if (!outlines->empty()) RunGlobalTask(edit.cursor, {.outlines = std::move(outlines)});
  std::u16string all_text = texts.empty() ? u"" : ReadAllText(edit.document());
  for (const DixEntry& entry : texts) ApplyTextEntry(start.Behind(), entry, all_text);
  edit.document().Get<UndoHistory>().Clear();  // renaming speakers can't be undone
  ShowChanges(edit, start.Behind());
  return true;
}

void OfferSpeakerRename(CEngDoc& document, const DixEntry& entry, CDixDoc* main_dictionary) {
  const std::optional<std::string> new_name = ReadSpeakerName(entry.text);
  if (!new_name) return;
  DixEntry known = entry;
  std::string old_name;
  if (main_dictionary && main_dictionary->Lookup(known)) {
    old_name = ReadSpeakerName(known.text).value_or("");
    const std::string question =
        old_name + " = " + *new_name + "\n" + LoadResString(str::kMakeChangeGlobally);
    if (!old_name.empty() && old_name != *new_name &&
        Prompts::Get().ShowText(question, Buttons::kYesNo) == Answer::kYes) {
      RenameInEntries(document, old_name, *new_name);
    }
  }
  UseNameInEntries(document, *new_name, old_name);
  if (CTranThread* const session = GetTranslationSession(document)) session->KeepStateNow();
}

}  // namespace quorvex
