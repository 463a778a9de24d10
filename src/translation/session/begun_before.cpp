#include "translation/session/begun_before.h"

#include <algorithm>
#include <functional>
#include <map>
#include <string>
#include <utility>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/files/scratch_folder.h"
#include "dictionary/dix_doc.h"
#include "dictionary/entry_actions.h"
#include "document/files/open_transcript.h"
#include "document/job/job_dictionaries.h"
#include "document/job/marks_of_strokes.h"
#include "document/job/source_entries.h"
#include "document/model/entry_names.h"
#include "document/model/speakers.h"
#include "document/notes/begun_paragraphs.h"
#include "translation/session/session_host.h"
#include "translation/session/session_start.h"
#include "translation/strokes/longest_match.h"

namespace quorvex {
namespace {

std::string ReadName(const std::string& entry) {
  const std::size_t command = entry.find(kSpeakerCommand);
  if (command == entry.npos) return {};
  return ReadSpeakerName(std::string_view(entry).substr(command)).value();
}

/// Whether the transcript shows the name of the second entry for the first one, here or there.
bool NameTheSame(const CEngDoc& transcript, const std::string& one, const std::string& other) {
  const std::string name = ReadName(other);
  return !name.empty() && ListShownNames(transcript, ReadName(one)).contains(name);
}

/// The entries that have written a transcript. Some have had several meanings in the course of a
/// day.
class EarlierEntries {
 public:
  EarlierEntries(const CEngDoc& transcript, CDixDoc* main) {
    for (const SourceEntry& each : GetSourceEntries(transcript)) {
      if (each.is_spelled) continue;
      std::vector<DixEntry>& meanings = entries_[{each.layout, each.key}];
      // The list of speakers has put another name into the same entry.
      const auto is_same = [&](const DixEntry& meaning) {
        return NameTheSame(transcript, meaning.text, each.text);
      };
      if (std::ranges::any_of(meanings, is_same)) continue;
      DixEntry& entry = meanings.emplace_back();
      entry.key = each.key;
      entry.text = each.text;
      entry.SetLayout(each.layout);
      entry.SetAIData(each.conflict_data);
      count_ = std::max(count_, meanings.size());
    }
    if (main && entries_.empty()) ReadFrom(transcript, *main);
    // A transcript tells nothing of entries without text.
    for (const CParagraph* at = &transcript.GetFirstParagraph(); main && at; at = at->Next()) {
      for (const ParagraphUnit& stroke : at->units().all()) AddCommand(stroke, *main);
    }
  }
  /// Whether somebody has decided who is meant by the strokes that begin the paragraph.
  bool WereDecided(const BegunParagraph& paragraph) const {
    return std::ranges::any_of(entries_, [&](const auto& each) {
      const auto& [place, meanings] = each;
      return !meanings.empty() && meanings.back().IsConflict() &&
             meanings.back().text.find(kSpeakerCommand) != std::string::npos &&
             paragraph.IsBegunBy(place.second);
    });
  }
  std::size_t CountMeanings() const { return std::min<std::size_t>(count_, kMost); }
  /// Puts those from before so many changes into a dictionary.
  void Store(CDixDoc& dictionary, std::size_t changes) const {
    for (const auto& [key, meanings] : entries_) {
      if (meanings.empty()) continue;
      dictionary.StoreEntry(meanings[meanings.size() - 1 - std::min(changes, meanings.size() - 1)]);
    }
  }

 private:
  static constexpr int kMost = 3;

  /// Older transcripts don't know their entries. What the dictionaries have now is the best guess,
  /// but for what stands there as steno.
  void ReadFrom(const CEngDoc& transcript, CDixDoc& main) {
    CEngDoc job(transcript.user());
    job.SetPath(transcript.GetPath());
    job.EditHeader().dictionaries = transcript.header().dictionaries;
    const DictionarySearch search(job, [&main] { return &main; });
    for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
      for (const TextOfStrokes& each : ReadTextOfStrokes(*at)) {
        const int text = std::min(at->text().SkipCodes(each.from), each.to);
        if (each.strokes.count == 0 || at->GetRunAttributesAt(text).type == kUntranslated) continue;
        const LayoutId layout = at->GetStrokeUnit(each.strokes.first).layout;
        std::string keys;
        for (int i = each.strokes.first; i < each.strokes.end(); ++i) {
          keys += KeyBytes(at->GetStrokeUnit(i).keys);
        }
        while (!keys.empty()) {
          const DictionaryMatch match = search.FindWithoutWaiting(keys, layout);
          const std::string own = keys.substr(0, std::max(match.strokes, 1) * kKeyBytes);
          std::vector<DixEntry>& meanings = entries_[{layout, own}];
          if (!match.text.empty() && meanings.empty()) {
            DixEntry& entry = meanings.emplace_back();
            entry.key = own;
            entry.text = match.text;
            entry.SetLayout(layout);
          }
          keys.erase(0, own.size());
        }
      }
    }
    CloseJobDictionaries(job);
  }
  void AddCommand(const ParagraphUnit& stroke, CDixDoc& main) {
    std::vector<DixEntry>& meanings = entries_[{stroke.layout, KeyBytes(stroke.keys)}];
    DixEntry entry;
    entry.key = KeyBytes(stroke.keys);
    entry.SetLayout(stroke.layout);
    const bool is_known = !meanings.empty() || !main.Lookup(entry, CDixDoc::kCopyText);
    if (is_known || !(IsDeleteCommand(entry.text) || IsMacroCommand(entry.text))) return;
    meanings.push_back(entry);
  }

  std::map<std::pair<LayoutId, std::string>, std::vector<DixEntry>> entries_;
  std::size_t count_ = 1;
};

class EarlierHost : public SessionHost {
 public:
  explicit EarlierHost(CDixDoc& dictionary) : dictionary_(dictionary) {}
  CDixDoc* main_dictionary() override { return &dictionary_; }

 private:
  CDixDoc& dictionary_;
};

}  // namespace

std::shared_ptr<BegunParagraphs> ReadBegunParagraphs(const CEngDoc& transcript,
                                                     const std::filesystem::path& notes,
                                                     CDixDoc* main,
                                                     const std::vector<bool>& left_out) {
  auto paragraphs = std::make_shared<BegunParagraphs>(transcript);
  const ScratchFolder folder;
  if (!PathExists(notes)) return paragraphs;
  // A copy, since the notes may be write-protected. The temporary folder may be full.
  const std::filesystem::path copy = folder.path() / "job.not";
  const bool is_copied{CopyFileWhole(notes, copy)};
  const EarlierEntries entries(transcript, main);
  std::vector<BegunParagraphs> given;
  for (std::size_t changes = entries.CountMeanings(); changes-- > 0;) {
    CDixDoc dictionary;
    dictionary.OnOpenDocument(folder.path() / CDixDoc::kSessionMark);
    entries.Store(dictionary, changes);
    EarlierHost host(dictionary);
    CEngDoc again(transcript.user());
    BeginTranscript(again);
    again.SetPath(folder.path() / "job.qvx");
    TakeSpeakers(again, transcript.header());
    BeginTranslation(again,
                     {.mode = TranslationMode::kQuickTran,
                      .notes = is_copied ? copy : notes,
                      .left_out = left_out,
                      .is_for_copy = true,
                      .is_unasked = true},
                     host);
    given.emplace_back(again);
  }
  paragraphs->CompareWith(given);
  paragraphs->Keep(std::bind_front(&EarlierEntries::WereDecided, &entries), {});
  return paragraphs;
}

}  // namespace quorvex
