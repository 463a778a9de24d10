#include "translation/session/speaker_entries.h"

#include <algorithm>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <utility>
#include <vector>

#include "core/files/paths.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/dix_doc.h"
#include "dictionary/editing/ai_items.h"
#include "dictionary/entry_actions.h"
#include "document/document_registry.h"
#include "document/files/transcript_file.h"
#include "document/job/job_dictionaries.h"
#include "document/model/entry_names.h"
#include "document/model/former_speakers.h"
#include "document/model/names_in_labels.h"
#include "document/model/speakers.h"
#include "document/model/stroke_order.h"
#include "settings/user_set.h"
#include "translation/session/closing_block.h"

namespace quorvex {

namespace {

/// The general name that the main dictionary has for the same strokes.
std::string GeneralName(CDixDoc* main, const DixEntry& entry) {
  if (main == nullptr) return {};
  DixEntry general = entry;
  general.text.clear();
  main->Lookup(general, CDixDoc::kCopyText);
  const bool is_speaker = general.text.starts_with(kSpeakerCommand);
  return is_speaker ? *ReadSpeakerName(general.text) : std::string();
}

/// The entries of one dictionary that name speakers. Their text is the name.
std::vector<DixEntry> FindSpeakers(CDixDoc& dictionary) {
  std::vector<DixEntry> speakers;
  const auto held = dictionary.Lock();
  DixSortIndex& index = dictionary.GetIndex();
  for (int i = 0; i < index.GetCount(); ++i) {
    DixEntry entry;
    index.GetEntryAt(i, entry);
    entry.text = ReadSpeakerName(entry.text).value_or("");
    if (!entry.text.empty()) speakers.push_back(entry);
  }
  return speakers;
}

/// Deletes conflicts that an earlier session has copied here from the main dictionary. All others
/// are the reporter's own.
void DropCollectedConflicts(CDixDoc& dictionary, CDixDoc* main) {
  if (main == nullptr) return;
  std::vector<DixEntry> conflicts;
  {
    const auto held = dictionary.Lock();
    DixSortIndex& index = dictionary.GetIndex();
    for (int i = 0; i < index.GetCount(); ++i) {
      DixEntry entry;
      index.GetEntryAt(i, entry);
      if (entry.IsConflict()) conflicts.push_back(std::move(entry));
    }
  }
  for (const DixEntry& conflict : conflicts) {
    DixEntry original = conflict;
    original.text.clear();
    main->Lookup(original, CDixDoc::kCopyText);
    if (original.text == conflict.text) dictionary.DeleteEntry(conflict);
  }
}

/// The speakers whom the transcript itself calls by a name. That counts more than what dictionaries
/// have kept: they may also belong to other jobs.
std::vector<SpeakerEntry> FindNamedSpeakers(const CEngDoc& document) {
  std::vector<SpeakerEntry> named = document.header().speakers;
  std::erase_if(named, [&document](const SpeakerEntry& speaker) {
    return speaker.current.empty() ||
           (speaker.later.empty() &&
            std::ranges::any_of(document.user().settings.edit.speakers, [&](const auto& usual) {
              return usual.master == speaker.master && usual.current == speaker.current;
            }));
  });
  for (const SpeakerEntry& speaker : document.header().former_speakers) {
    if (!speaker.current.empty()) named.push_back(speaker);
  }
  return named;
}

/// Pairs the job's names with the general ones. The first dictionary has the last word.
std::vector<DixEntry> GatherSpeakers(CEngDoc& document, CDixDoc* main,
                                     const std::vector<SpeakerEntry>& named) {
  const TranslationSettings& settings = document.user().settings.translation;
  const auto has_name = [&named](const std::string& general) {
    const auto known = std::ranges::find(named, general, &SpeakerEntry::master);
    return known != named.end() && (known->current != general || !known->later.empty());
  };
  std::vector<DixEntry> all;
  for (int i = static_cast<int>(document.header().dictionaries.size()) - 1; i >= 0; --i) {
    CDixDoc* const dictionary = OpenJobDictionary(document, i, kOnlyInUse);
    if (dictionary == nullptr) continue;
    if (settings.share_dictionaries) dictionary->SetNoWrite(true);
    if (i == 0 && settings.make_edit_info) DropCollectedConflicts(*dictionary, main);
    for (DixEntry& speaker : FindSpeakers(*dictionary)) {
      const std::string general = GeneralName(main, speaker);
      if (!general.empty() && !has_name(general)) {
        UpdateSpeaker(document, StdStringToWString(general), StdStringToWString(speaker.text));
      }
      all.push_back(std::move(speaker));
    }
  }
  return all;
}

/// What an earlier session has kept for a speaker; without a text if it's nothing. The whole key
/// has to match, since the key of "COURT REPORTER" contains that of "COURT".
DixEntry LookUpKept(CEngDoc& document, const std::string& master) {
  const LayoutId own = document.user().settings.translation.writer_language;
  for (const LayoutId layout : {own, kStandardLayout}) {
    DixEntry entry;
    entry.SetTextKey(true);
    entry.SetLayout(layout);
    entry.key = "=" + master;
    if (SearchDictionaries(document, entry, kOnlyInUse)) return entry;
  }
  return {};
}

/// What the dictionaries make of a name by their text keys; empty when they leave it as it is.
std::string LookUpText(CEngDoc& document, const std::string& key) {
  DixEntry entry;
  entry.text = key;
  std::string typed;
  LookupDictionaries(document, entry, typed);
  return entry.text == key ? std::string() : entry.text;
}

/// "NAME,number". A name may hold commas itself ("SMITH, M.D."), so the last one counts, and only
/// when a number stands behind it. Where dictionaries that were merged have a conflict, the first
/// name is the one that the job had.
void TakeNameAndNumber(CEngDoc& document, const DixEntry& entry, SpeakerEntry& speaker) {
  std::string kept = entry.text;
  if (kept.starts_with('\\')) kept = ConflictAlternatives(kept).front();
  const std::size_t comma = kept.rfind(',');
  const std::string number = comma == std::string::npos ? "" : kept.substr(comma + 1);
  const bool has_number =
      !number.empty() && number.find_first_not_of("0123456789") == std::string::npos;
  speaker.current = has_number ? kept.substr(0, comma) : kept;
  if (has_number) speaker.group = StringToInt(number);
  const std::u16string spelling = Utf8ToWide(entry.GetComment());
  if (WStringToStdString(spelling) == speaker.current) KeepNameForLabels(document, spelling);
}

/// The job's name for the strokes of a general speaker means whoever has his place.
void KeepNameOfPair(CEngDoc& document, CDixDoc* main, const DixEntry& entry) {
  const std::string general = GeneralName(main, entry);
  const int row = general.empty() ? -1 : FindSpeakerOfEntry(document, general);
  const int owner = FindSpeakerOfEntry(document, entry.text);
  if (row == -1 || document.header().speakers[row].current != entry.text) return;
  if (owner == -1 || owner == row) UseNameInEntries(document, entry.text, general);
}

/// Renames speakers whose entries are older than their present name. It may come from another job
/// of the same case. Whoever is defined anew has the name of his entry.
void FollowRenamings(CEngDoc& document, CDixDoc* main, const std::vector<DixEntry>& entries,
                     const std::vector<SpeakerEntry>& named) {
  const auto date = [](const DixEntry& entry) { return std::max(entry.created, entry.modified); };
  for (const DixEntry& entry : entries) {
    const DixEntry kept = LookUpKept(document, entry.text);
    const bool is_known = GetShownName(document, entry.text) != entry.text ||
                          std::ranges::count(named, entry.text, &SpeakerEntry::current) > 0;
    if (is_known || kept.text.empty() || date(kept) < date(entry)) continue;
    SpeakerEntry present;
    TakeNameAndNumber(document, kept, present);
    KeepNameOfPair(document, main, entry);
    RenameSpeaker(document, entry.text, present.current, CountWrittenStrokes(document));
  }
}

/// The job of a dictionary: this one, or another one beside it, as of the day before. Empty for any
/// other dictionary: who spoke when that was used tells nothing about this job.
std::filesystem::path FindJobOf(const CDixDoc& dictionary, const CEngDoc& document) {
  const std::filesystem::path& own = document.GetPath();
  const std::filesystem::path name = dictionary.GetPathName().stem();
  if (name == own.stem()) return own;
  const std::filesystem::path job = own.parent_path() / (name.string() + ".qvx");
  return PathExists(job) ? job : std::filesystem::path();
}

std::vector<SpeakerEntry> ReadSpeakerList(const std::filesystem::path& job) {
  const auto open = DocumentRegistry::Get().transcripts.FindOpen(job);
  if (open) return open->header().speakers;
  TranscriptData data;
  std::ignore = ReadTranscriptHeader(job, data);  // without it they take the free rows
  return data.header.speakers;
}

/// Lists the speakers that a job's dictionary has kept. A transcript that is translated again lacks
/// those who were only named in the old one, and that of the next day all of them.
void ListKeptSpeakers(CEngDoc& document, CDixDoc& dictionary, std::vector<SpeakerEntry>& speakers) {
  const auto held = dictionary.Lock();
  DixSortIndex& index = dictionary.GetIndex();
  for (int i = 0; i < index.GetCount(); ++i) {
    DixEntry entry;
    index.GetEntryAt(i, entry);
    if (!entry.IsTextKey() || entry.key.size() < 2 || entry.key.front() != '=') continue;
    SpeakerEntry kept{.master = entry.key.substr(1)};
    TakeNameAndNumber(document, entry, kept);
    const auto has_name = [&](const SpeakerEntry& speaker) {
      return std::ranges::count(GetKnownNames(speaker), kept.master) > 0;
    };
    if (std::ranges::any_of(speakers, has_name)) continue;
    // Who has left the list doesn't return.
    if (std::ranges::any_of(document.header().former_speakers, has_name)) continue;
    const auto same = std::ranges::find(speakers, kept.current, &SpeakerEntry::current);
    if (same == speakers.end()) {
      speakers.push_back(std::move(kept));
    } else if (kept.master == kept.current) {
      same->own += kept.master + '}';
    } else if (same->master == same->current) {
      same->own += std::exchange(same->master, kept.master) + '}';
    } else {
      AddEntryName(*same, kept.master);
    }
  }
}

/// Reads names back that an earlier session has kept: "=MASTER" has the text "NAME,number".
void ReadKnownNames(CEngDoc& document, const std::vector<SpeakerEntry>& named,
                    const std::vector<SpeakerEntry>& before) {
  std::vector<SpeakerEntry> speakers = document.header().speakers;
  std::vector<std::vector<SpeakerEntry>> of_jobs;
  const auto dictionaries = HasText(document) ? 0 : std::ssize(document.header().dictionaries);
  for (int i = 0; i < dictionaries; ++i) {
    CDixDoc* const dictionary = OpenJobDictionary(document, i, kOnlyInUse);
    const auto job = dictionary ? FindJobOf(*dictionary, document) : std::filesystem::path();
    if (job.empty()) continue;
    ListKeptSpeakers(document, *dictionary, speakers);
    if (job != document.GetPath()) of_jobs.push_back(ReadSpeakerList(job));
  }
  PlaceAdded(speakers, before, of_jobs);
  for (SpeakerEntry& speaker : speakers) {
    const bool is_named = std::ranges::count(named, speaker.master, &SpeakerEntry::master) > 0;
    if (speaker.master.empty() || is_named) continue;
    const DixEntry kept = LookUpKept(document, speaker.master);
    if (!kept.text.empty()) {
      TakeNameAndNumber(document, kept, speaker);
    } else if (const std::string name = LookUpText(document, speaker.master); !name.empty()) {
      speaker.current = name;
    }
  }
  if (speakers != document.header().speakers) {
    document.EditHeaderKeepingLayout().speakers = std::move(speakers);
  }
}

bool IsNameMissing(const CEngDoc& document) {
  for (const SpeakerEntry& speaker : document.header().speakers) {
    if (!speaker.master.empty() && speaker.current.empty()) return true;
  }
  return false;
}

/// A stroke of the number bar alone stands for the speaker's own strokes.
bool IsPlaceholder(const StenoKeys& keys) {
  return keys.bytes[0] == 0x40 && keys.bytes[1] == 0 && keys.bytes[2] == 0;
}

DixEntry ForSpeaker(const DixEntry& pattern, const DixEntry& speaker) {
  DixEntry entry = pattern;
  entry.key.clear();
  for (std::size_t i = 0; i < StrokeCount(pattern.key); ++i) {
    const StenoKeys keys = KeysAt(pattern.key, i);
    entry.key += IsPlaceholder(keys) ? speaker.key : KeyBytes(keys);
  }
  ReplaceAll(entry.text, "##", speaker.text);
  return entry;
}

/// TEMPLATE.DIX says once what is wanted for every speaker: "## answered", and so on.
void MakeEntriesFromTemplate(CEngDoc& document, const std::vector<DixEntry>& speakers) {
  const auto path = GetUserSet().ResolveFolder("DIX", "TEMPLATE.DIX");
  CDixDoc* const target = OpenJobDictionary(document, 0, kOnlyInUse);
  if (speakers.empty() || target == nullptr || !PathExists(path)) return;
  DixRegistry& dictionaries = DocumentRegistry::Get().dictionaries;
  DixRegistry::Lease patterns = dictionaries.Open(path);
  if (patterns == nullptr) return;
  {
    const CDixDoc::Batch batch(*target);
    for (int i = 0; i < patterns->GetIndex().GetCount(); ++i) {
      DixEntry pattern;
      patterns->GetIndex().GetEntryAt(i, pattern);
      for (const DixEntry& speaker : speakers) target->StoreEntry(ForSpeaker(pattern, speaker));
    }
  }
  dictionaries.Close(patterns);
}

}  // namespace

void LoadSpeakerEntries(CEngDoc& document, CDixDoc* main,
                        const std::function<void()>& edit_speakers) {
  const auto& settings = document.user().settings;
  const std::vector<SpeakerEntry> before = document.header().speakers;
  const std::vector<SpeakerEntry> named = FindNamedSpeakers(document);
  std::vector<DixEntry> speakers;
  if (settings.translation.share_dictionaries && main != nullptr) main->SetNoWrite(true);
  if (settings.edit.load_speakers) speakers = GatherSpeakers(document, main, named);
  FollowRenamings(document, main, speakers, named);
  ReadKnownNames(document, named, before);
  for (const DixEntry& speaker : speakers) KeepNameOfPair(document, main, speaker);
  if (edit_speakers && IsNameMissing(document)) edit_speakers();
  KeepFormerSpeakers(document, before);
  if (settings.edit.save_speakers) AddSpeakersToJobDictionary(document);
  MakeEntriesFromTemplate(document, speakers);
}

}  // namespace quorvex
