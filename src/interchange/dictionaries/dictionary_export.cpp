#include "interchange/dictionaries/dictionary_export.h"

#include <algorithm>

#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/files/scratch_folder.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/editing/ai_items.h"
#include "dictionary/files/hex_text.h"
#include "dictionary/undo_group.h"
#include "interchange/dictionaries/entry_texts.h"
#include "interchange/dictionaries/respelling.h"
#include "interchange/exported_file.h"
#include "string_ids/core.h"
#include "string_ids/interchange.h"
#include "string_ids/writers.h"
#include "writers/dictionaries/steno_dict.h"
#include "writers/dictionaries/stentura_boot_disk.h"
#include "writers/dictionaries/stentura_dix.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

std::string StenturaText(std::string_view text, bool first_conflict) {
  text = text.substr(0, text.find('\xFF'));
  if (first_conflict && text.starts_with('\\')) text = text.substr(1, text.find('\\', 1) - 1);
  return InternalEntryTextToStentura(text);
}

/// Commands keep their case, since it has a meaning: "{n}" ends an attribute, "{N}" a paragraph.
std::string InCapitals(std::string_view text) {
  std::string capitals = ToUpperCase(text);
  for (std::size_t at = 0; (at = text.find('{', at)) != npos; ++at) {
    const std::string_view command = text.substr(at, text.find('}', at) - at);
    const bool holds_words = command.find_first_of("^&") != npos || command.starts_with("{S:");
    if (!holds_words) capitals.replace(at, command.size(), command);
  }
  return capitals;
}

/// The group that holds an entry's steno, with "/" between strokes or between the words of a text
/// key. A "/" inside a text key is escaped.
std::string StenoGroup(const DixEntry& entry) {
  std::string steno = EscapeForCre(DixEntryStenoText(entry));
  Respell(steno, {{"/", "\\'2F"}, {" ", "/"}});
  return "{\\*\\cxs " + steno + "}";
}

std::string RtfLine(const DixEntry& entry, bool all_caps) {
  std::string line =
      StenoGroup(entry) + InternalEntryTextToCre(all_caps ? InCapitals(entry.text) : entry.text);
  if (const std::string_view comment = entry.Comment(); !comment.empty()) {
    line += "{\\*\\cxcomment " + EscapeForCre(comment) + "}";
  }
  if (const std::string_view data = entry.AIData(); !data.empty()) {
    line +=
        "{\\*\\cxaidata " + BytesToHex(data.substr(0, CountAIItems(data) * AIItem::kBytes)) + "}";
  }
  return line;
}

std::string RtfHeader(const std::string& version) {
  const std::string letters = GetCodePage() == CodePage::kWindows1251 ? "\\ansicpg1251" : "";
  return "{\\rtf1\\ansi" + letters +
         "\\cxdict\\n{\\*\\cxrev100}\\n{\\*\\cxsystem {\\i Total Quorvex} Rev " + version +
         " by Pellanor, Inc.}\r\n"
         "{\\stylesheet\r\n{\\s0 Normal;}\r\n{\\s1 Question;}\r\n{\\s2 Answer;}\r\n"
         "{\\s3 Colloquy;}\r\n{\\s4 Continuation Q;}\r\n{\\s5 Continuation A;}\r\n"
         "{\\s6 Continuation Col;}\r\n{\\s7 Paren;}\r\n{\\s8 Centered;}\r\n}\r\n";
}

/// The row of the entry with this key, or of the one that would follow it.
int FindStartRow(CDixDoc& dictionary, DixSortIndex& rows, const std::string& key, LayoutId layout) {
  if (key.empty()) return 0;
  DixEntry probe;
  probe.key = key;
  probe.SetLayout(layout);
  const DixSort sort = rows.GetSort();
  if (sort.kind != DixSortKind::kSteno) {
    const int place = dictionary.GetIndex().Find(probe);
    return place < 0 ? rows.GetCount() : rows.PositionOfId(dictionary.GetIndex().GetIdAt(place));
  }
  const int found = rows.Find(probe);
  const int below = found < 0 ? rows.GetCount() : found;
  if (sort.ascending) return below;
  const bool is_listed = rows.Find(probe, DixSortIndex::kExactMatch) >= 0;
  return rows.GetCount() - below - (is_listed ? 1 : 0);
}

/// Other systems know no redirections, so the entry gets the text of the one that it redirects to.
/// If that one redirects too, it isn't followed.
void TakeTextOfTarget(CDixDoc& dictionary, DixEntry& entry) {
  DixEntry target;
  target.SetLayout(entry.GetLayout());
  target.key = StenoTextToKeys(entry.GetRedirectTarget(), entry.GetLayout());
  if (!dictionary.store().FindExact(target)) return;
  entry.text = target.text + entry.GetRedirectTail();
  entry.remarks = target.remarks;
}

/// Copies the entries to export, since a translation may change the dictionary meanwhile.
std::vector<DixEntry> CollectRows(CDixDoc& dictionary, const DictionaryExport& job,
                                  LayoutId layout) {
  const CDixDoc::Guard held = dictionary.Lock();
  DixSortIndex& rows = job.rows ? *job.rows : dictionary.GetIndex();
  const int count = rows.GetCount();
  std::vector<DixEntry> entries;
  for (int row = FindStartRow(dictionary, rows, job.start_key, layout); row < count; ++row) {
    DixEntry entry;
    rows.GetEntryAt(row, entry);
    if (entry.IsRedirect()) TakeTextOfTarget(dictionary, entry);
    if (!entry.key.empty()) entries.push_back(std::move(entry));
  }
  return entries;
}

bool WriteLines(const std::vector<DixEntry>& entries, const DictionaryExport& job,
                const CUserSet& user, Progress& progress) {
  const bool is_rtf = job.format == DixExportFormat::kRtf;
  std::string content = is_rtf ? RtfHeader(user.session.program_version) : std::string();
  std::int64_t done = 0;
  for (const DixEntry& entry : entries) {
    content.append(FormatExportLine(job.format, entry, user.settings)).append("\r\n");
    progress.Advance(++done);
  }
  if (is_rtf) content += "}\r\n";
  return WriteExportedFile(job.file, content);
}

bool AddToDictionary(std::vector<DixEntry> entries, const fs::path& file, LayoutId layout,
                     DixRegistry& registry) {
  DixRegistry::Lease target = registry.Open(file);
  if (!target) return false;
  {
    const UndoGroup group(*target);
    const CDixDoc::Batch batch(*target);
    target->store().MarkAllIndexesStale();
    for (DixEntry& entry : entries) {
      if (entry.GetLayout() == kStandardLayout) {
        if (!entry.IsTextKey()) entry.key = StenoTextToKeys(DixEntryStenoText(entry), layout);
        entry.SetLayout(layout);
      }
      DixEntry stored = entry;
      if (target->store().FindExact(stored)) {
        target->AddEntryWithPrompt(std::move(entry));
      } else {
        // It keeps the date that it has here.
        target->StoreEntry(std::move(entry), DixEntryStore::kForUndo);
      }
    }
  }
  target->UpdateAllViews();
  registry.Close(target);
  return true;
}

void TellLeftOut(int count) {
  if (count > 0) ShowAlert(str::kEntriesLeftOut, Buttons::kOk, IntToString(count));
}

bool WriteStenturaDisks(const std::vector<DixEntry>& entries, CUserSet& user) {
  const ScratchFolder folder;
  CStenturaDix pair;
  Result written = pair.Open(folder.path() / CStenturaBootDisk::kDictionaryName);
  int left_out = 0;
  for (const DixEntry& entry : entries) {
    if (!written || entry.IsTextKey() || entry.text == "{DELETE}") continue;
    const std::string text = FormatExportLine(DixExportFormat::kStentura, entry, user.settings);
    if (text.empty()) continue;  // it only holds commands that the writer lacks
    if (!pair.AddEntry(CStenturaDix::StrokeKeysToHex(entry.key), text)) ++left_out;
  }
  if (written) written = pair.Save();
  if (!written && !pair.IsTooLarge()) {
    ShowExceptionMessage({}, written);
    return false;
  }

  CStenturaBootDisk disk;
  if (const int memory = user.settings.translation.stentura_memory; memory > 0) {
    disk.memory_size = static_cast<std::uint32_t>(memory);
  }
  disk.SetSourceFolder(folder.path());
  const std::filesystem::path destination = user.ResolveFolder("WRITER");
  disk.has_folder = IsOnSameDisk(destination, user.ResolveFolder("JOB"));
  const auto outcome = written ? disk.Build(destination) : CStenturaBootDisk::kPairTooLarge;
  if (outcome == CStenturaBootDisk::kDone) {
    if (disk.has_folder) ShowAlert(str::kWriterFilesAreIn, Buttons::kOk, PathText(destination));
    TellLeftOut(left_out);
  } else if (outcome != CStenturaBootDisk::kFailed) {
    ShowAlert(str::kWriterDictionaryTooLarge);
  }
  return outcome == CStenturaBootDisk::kDone;
}

bool WritePassportFile(const std::vector<DixEntry>& entries, const fs::path& file, CUserSet& user) {
  constexpr std::size_t kMostStrokes = 9;
  const ScratchFolder folder;
  const fs::path made = folder.path() / file.filename();
  StenoDict passport;
  if (!passport.Open(made)) return false;
  int left_out = 0;
  for (const DixEntry& entry : entries) {
    if (entry.IsTextKey() || entry.text.empty()) continue;
    if (StrokeCount(entry.key) > kMostStrokes ||
        std::ssize(entry.text) > StenoDictEntry::kLongestText) {
      ++left_out;
      continue;
    }
    StenoDictEntry item;
    if (!item.SetKeys(entry.key) || !item.SetText(StdStringToWString(entry.text)) ||
        !passport.AddEntry(item)) {
      return false;
    }
  }
  if (!passport.Close() || !CopyFileWithRetry(made, file)) return false;
  TellLeftOut(left_out);
  return CopyFileWithRetry(made, user.ResolveFolder("WRITER") / file.filename());
}

}  // namespace

std::string FormatExportLine(DixExportFormat form, const DixEntry& entry,
                             const UserSettings& settings) {
  switch (form) {
    case DixExportFormat::kStenoFirst:
      return DixEntryStenoText(entry) + "  =  " + entry.text;
    case DixExportFormat::kTextFirst:
      return entry.text + " = " + DixEntryStenoText(entry);
    case DixExportFormat::kRtf:
      return RtfLine(entry, settings.document.page_layout.all_caps_print != 0);
    case DixExportFormat::kStentura:
      return StenturaText(entry.text, settings.translation.first_conflict);
    default:
      return entry.text;
  }
}

bool ExportDictionary(CDixDoc& dictionary, const DictionaryExport& job, CUserSet& user,
                      DixRegistry& registry) {
  const LayoutId layout = user.settings.translation.writer_language;
  std::vector<DixEntry> entries = CollectRows(dictionary, job, layout);
  const auto progress = StartProgress(cmd::kExportFile, str::kExporting, false);
  progress->SetRange(0, std::ssize(entries));
  switch (job.format) {
    case DixExportFormat::kExtendedSteno:
      return AddToDictionary(std::move(entries), job.file, layout, registry);
    case DixExportFormat::kStentura:
      return WriteStenturaDisks(entries, user);
    case DixExportFormat::kPassport:
      return WritePassportFile(entries, job.file, user);
    default:
      return WriteLines(entries, job, user, *progress);
  }
}

}  // namespace quorvex
