#include "interchange/older/block_dictionary.h"

#include <algorithm>
#include <set>

#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/dix_merge.h"
#include "interchange/foreign_text.h"
#include "interchange/import_report.h"
#include "interchange/other_systems/byte_cursor.h"
#include "settings/user_set.h"
#include "string_ids/interchange.h"
#include "writers/dictionaries/little_endian.h"

namespace quorvex {
namespace {

using little_endian::kLong;

/// Makes an entry from its field: "text~~comment", then perhaps the AI data. With a text key, the
/// field begins with the key and a "=".
std::optional<DixEntry> MakeEntry(LayoutId layout, std::string key, std::string_view field) {
  constexpr std::string_view kCommentMark = "~~";
  constexpr std::uint8_t kTextKeyed = 0x80;
  ByteCursor parts(field);
  ByteCursor words(parts.TakeThrough(DixEntry::kAIDataMark));
  std::string_view text = words.TakeThrough(kCommentMark);
  DixEntry entry;
  entry.SetLayout(layout);
  entry.SetComment(words.rest());
  if (!parts.AtEnd()) entry.SetAIData(parts.rest());
  if (ByteAt(key, 0) & kTextKeyed) {
    const std::size_t equals = text.find('=');
    if (equals == npos || equals == 0) return std::nullopt;
    entry.SetTextKey(true);
    key = text.substr(0, equals);
    text.remove_prefix(equals + 1);
  }
  entry.key = std::move(key);
  entry.text = text;
  return entry;
}

}  // namespace

CDixOld::CDixOld(std::string_view file) {
  constexpr std::size_t kBlockCountPlace = 16;
  constexpr std::size_t kTable = 80;
  constexpr std::size_t kRecord = 12;
  const std::string error_block = std::string("\x01\x05").append(kLostText);
  // No byte is read twice: damaged blocks that overlap could make any number of entries.
  std::size_t unread = file.size();
  std::set<std::size_t> seen;
  ByteCursor table(file, kTable);
  for (std::uint32_t left = little_endian::Get(file, kBlockCountPlace, kLong); left > 0; --left) {
    if (table.left() < kRecord) {
      is_damaged_ = true;
      break;
    }
    const std::string_view record = table.Take(kRecord);
    const std::size_t place = little_endian::Get(record, kRecord - kLong, kLong);
    const std::size_t length = little_endian::Get(file, place, kLong);
    const bool is_there = place + kLong + length <= file.size() && length <= unread;
    if (is_there && !seen.insert(place).second) continue;
    if (is_there) unread -= length;
    is_damaged_ = is_damaged_ || !is_there;
    ReadBlock(is_there ? file.substr(place + kLong, length) : error_block, ByteAt(record, 1),
              record.substr(2, kKeyBytes));
  }
}

void CDixOld::ReadBlock(std::string_view block, LayoutId layout, std::string_view first_stroke) {
  constexpr std::uint8_t kCountBits = 0x7F;
  for (ByteCursor in(block); !in.AtEnd();) {
    const std::size_t strokes = in.Take() & kCountBits;
    const std::string_view further = in.Take((std::max<std::size_t>(strokes, 1) - 1) * kKeyBytes);
    if (in.AtEnd() || in.left() <= static_cast<std::size_t>(in.Peek())) return;
    const std::string_view field = in.Take(in.Take());
    if (strokes == 0) continue;
    if (auto entry = MakeEntry(layout, std::string(first_stroke).append(further), field)) {
      entries_.push_back(std::move(*entry));
    }
  }
}

bool ConvertBlockDictionary(const std::filesystem::path& file, std::vector<DixEntry>& entries) {
  const std::optional<std::string> content = ReadImportedFile(file);
  if (!content) return false;
  auto progress = StartProgress(cmd::kConvert, str::kConverting, false);
  CDixOld old(*content);
  progress.reset();
  entries = std::move(old.entries());
  if (old.IsDamaged()) {
    ImportReport report;
    report.Add(str::kOlderDictionaryDamaged, Utf8ToWide(NameFromText(PathText(file))));
    report.Add(str::kEntriesRead,
               IntToWideText(std::ranges::count_if(
                   entries, [](const DixEntry& entry) { return entry.text != kLostText; })));
    report.Show();
  }
  return CopyFileWithPrompt(file, GetUserSet().ResolveFolder("OLD") / file.filename());
}

}  // namespace quorvex
