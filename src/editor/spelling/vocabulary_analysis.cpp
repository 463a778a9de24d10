#include "editor/spelling/vocabulary_analysis.h"

#include <algorithm>
#include <optional>

#include "command_ids.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/document_registry.h"
#include "document/editing/change_scope.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/text_edit.h"
#include "document/files/transcript_file.h"
#include "document/model/redaction.h"
#include "document/model/text_codes.h"
#include "settings/user_set.h"
#include "spelling/vocabulary/word_counts.h"
#include "string_ids/core.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

constexpr std::size_t kStrokeSize = sizeof(StenoKeys);
constexpr std::size_t kRuleLength = 51;

// Reading -----------------------------------------------------------------------------------------

std::string TextOf(const CEngDoc& transcript) {
  std::u16string text;
  for (const CParagraph* p = &transcript.GetFirstParagraph(); p; p = p->Next()) {
    if (!p->IsPrintCommand()) text += GetShownText(transcript, *p) + u'\n';
  }
  std::erase_if(text, IsLiteralMark);
  return WStringToStdString(text);
}

std::optional<std::string> ReadDocument(const fs::path& path) {
  if (const auto open = DocumentRegistry::Get().transcripts.FindOpen(path)) return TextOf(*open);
  const std::string extension = ToLowerCase(path.extension().string());
  std::string content;
  if (!ReadWholeFile(path, content)) return {};
  if (extension == ".txt") return TextFileToNarrow(content);
  // The file isn't opened through the registry: that would lock it, make a backup and perhaps ask
  // the user.
  TranscriptData data;
  if (extension != ".qvx" || !ReadTranscript(content, data)) return {};
  CEngDoc transcript;
  transcript.EditHeader().layout = data.header.layout;
  std::vector<ParagraphContent> paragraphs;
  for (StoredParagraph& stored : data.paragraphs) paragraphs.push_back(std::move(stored.content));
  transcript.SetParagraphs(std::move(paragraphs));
  return TextOf(transcript);
}

std::optional<std::vector<DixEntry>> ReadDictionary(const fs::path& path) {
  DixRegistry& registry = DocumentRegistry::Get().dictionaries;
  DixRegistry::Lease lease = IsRegularFile(path) ? registry.Open(path) : registry.FindOpen(path);
  if (!lease) return {};
  std::vector<DixEntry> entries = lease->store().Snapshot();
  registry.Close(lease);
  std::erase_if(entries, [](const DixEntry& e) { return e.IsDeleted() || e.text.empty(); });
  return entries;
}

// Comparing ---------------------------------------------------------------------------------------

/// Collects the entries of several dictionaries. Within one of them no key occurs twice.
class Comparison {
 public:
  void Add(const DixEntry& entry) {
    if (entry.IsTextKey()) return;
    Definitions& known = by_key_[{entry.key, entry.GetLayout()}];
    ++known.count;
    if (std::ranges::find(known.texts, entry.text) != known.texts.end()) return;
    known.texts.push_back(entry.text);
    keys_by_text_[entry.text].push_back(entry.key);
  }

  void Finish(VocabularyAnalysis& analysis) {
    for (const auto& [key, known] : by_key_) {
      if (known.count < 2) continue;
      DixEntry& conflict = analysis.conflicts.emplace_back();
      conflict.key = key.first;
      conflict.SetLayout(key.second);
      for (const std::string& text : known.texts) {
        conflict.text += (conflict.text.empty() ? "" : " | ") + text;
      }
    }
    analysis.keys_by_text = std::move(keys_by_text_);
  }

 private:
  struct Definitions {
    int count = 0;
    std::vector<std::string> texts;
  };

  std::map<std::pair<std::string, LayoutId>, Definitions> by_key_;
  std::map<std::string, std::vector<std::string>> keys_by_text_;
};

// Writing -----------------------------------------------------------------------------------------

/// Appends paragraphs to a transcript.
class Report {
 public:
  explicit Report(CEngDoc& transcript) : at_(transcript) {
    at_.MoveToDocumentEnd();
    ApplyFormat(at_, kFixedFormat);
  }

  void NewParagraph() {
    at_.MoveTo(at_.GetDocument().CreateParagraph(at_.GetParagraph()), 0);
    ApplyFormat(at_, kFixedFormat);
  }
  void Write(std::string text) {
    std::erase_if(text, [](unsigned char c) { return !IsText(c); });
    InsertTypedText(at_, text, kPlainText);
  }
  void WriteStrokes(LayoutId layout, std::string_view key, const std::string& steno) {
    ParagraphUnit unit;
    unit.layout = layout;
    for (std::size_t i = 0; i < key.size() / kStrokeSize; ++i) {
      unit.keys = KeysAt(key, i);
      at_.GetParagraph().AppendUnit(unit);
    }
    InsertStrokeCountCode(at_, static_cast<int>(key.size() / kStrokeSize));
    InsertTypedText(at_, steno, kUntranslated);
  }
  void Indent() { SetSpeakerLabel(at_, u"    "); }

 private:
  CDocHandle at_;
};

}  // namespace

VocabularyAnalysis AnalyzeVocabulary(const std::vector<fs::path>& documents,
                                     const std::vector<fs::path>& dictionaries) {
  const CUserSet& user = GetUserSet();
  const auto progress = StartProgress(cmd::kAnalyzeDocuments, str::kProcessing);
  VocabularyAnalysis analysis;
  WordCounts counts(user.List(SettingsList::kABCommon));
  progress->SetRange(0, std::ssize(documents));
  for (std::size_t i = 0; i < documents.size() && progress->Advance(static_cast<int>(i)); ++i) {
    const std::optional<std::string> text = ReadDocument(documents[i]);
    text ? counts.Read(*text) : analysis.unread.push_back(documents[i]);
  }
  counts.RemoveWords(user.List(SettingsList::kCommon));
  counts.RemoveWords(user.List(SettingsList::kABCommon));
  const bool has_words = !counts.IsEmpty();

  Comparison comparison;
  for (const fs::path& path : dictionaries) {
    if (!progress->Advance(0)) break;
    const std::optional<std::vector<DixEntry>> entries = ReadDictionary(path);
    if (!entries) analysis.unread.push_back(path);
    if (!entries) continue;
    const std::string name = PathText(path.filename());
    progress->SetRange(0, std::ssize(*entries));
    for (std::int64_t i = 0; i < std::ssize(*entries) && progress->Advance(i, name); ++i) {
      if (has_words) counts.RemoveCovered((*entries)[i].text);
      if (dictionaries.size() > 1) comparison.Add((*entries)[i]);
    }
  }
  comparison.Finish(analysis);
  if (has_words) analysis.word_list = counts.MakeList();
  return analysis;
}

void WriteConflicts(CEngDoc& transcript, const VocabularyAnalysis& analysis,
                    const std::vector<fs::path>& dictionaries) {
  const ChangeBatch batch(transcript);
  std::vector<JobDictionaryRef> used(1);  // the first is the main dictionary
  for (std::size_t i = 1; i < dictionaries.size(); ++i) {
    used.push_back({.name = GetFileBaseName(PathText(dictionaries[i]))});
  }
  transcript.EditHeader().dictionaries = std::move(used);

  Report report(transcript);
  for (const DixEntry& conflict : analysis.conflicts) {
    report.NewParagraph();
    report.WriteStrokes(conflict.GetLayout(), conflict.key, DixEntryStenoText(conflict));
    report.Write(" = " + conflict.text);
  }
  report.NewParagraph();
  report.Write(std::string(kRuleLength, '-'));
  report.NewParagraph();

  const auto layout = static_cast<LayoutId>(transcript.user().settings.translation.writer_language);
  const auto progress = StartProgress(cmd::kAnalyzeDocuments, str::kProcessing);
  progress->SetRange(0, std::ssize(analysis.keys_by_text));
  std::int64_t done = 0;
  for (const auto& [text, keys] : analysis.keys_by_text) {
    if (!progress->Advance(done++)) break;
    report.NewParagraph();
    report.Write(text + " = ");
    for (const std::string& key : keys) {
      report.NewParagraph();
      report.Indent();
      report.WriteStrokes(layout, key, KeysToStenoText(layout, key));
    }
  }
}

}  // namespace quorvex
