#include <algorithm>
#include <optional>

#include "command_ids.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "settings/user_set.h"
#include "string_ids/interchange.h"
#include "string_ids/notes.h"
#include "writers/notes/note_doc.h"
#include "writers/notes/tape_text.h"

namespace quorvex {
namespace {

constexpr std::size_t kNone = std::string_view::npos;
constexpr std::size_t kStrokesAtATime = 4096;

/// The strokes of a file, up to where it can't be read any further.
struct Imported {
  std::vector<TimedStroke> strokes;
  bool is_damaged = false;
};

TimedStroke WithoutTime(LayoutId layout, const StenoKeys& keys) {
  TimedStroke stroke;
  stroke.stroke = {.flags = kReadIn, .layout = layout, .keys = keys};
  return stroke;
}

/// Reads notes that have four bytes for a stroke: a marker and the first three bytes of the keys.
Imported ReadOlderNotes(std::string_view file, LayoutId layout) {
  constexpr std::size_t kUnit = 4;
  constexpr int kMarkerBits = 0x7F;
  constexpr int kMarker = 0x7E;
  Imported imported;
  for (; file.size() >= kUnit && (file[0] & kMarkerBits) == kMarker; file.remove_prefix(kUnit)) {
    StenoKeys keys;
    std::ranges::copy(file.substr(1, kUnit - 1), keys.bytes.begin());
    imported.strokes.push_back(WithoutTime(layout, keys));
  }
  // Old disks fill up a file's last sector.
  imported.is_damaged = file.find_first_not_of(std::string_view("\0\x1A", 2)) != kNone;
  return imported;
}

Imported ReadStenoText(std::string_view file, LayoutId layout) {
  file = WithoutUtf8Mark(file);
  Imported imported;
  while (!file.empty() && !imported.is_damaged) {
    const std::string_view line = file.substr(0, file.find_first_of("\r\n"));
    file.remove_prefix(std::min(line.size() + 1, file.size()));
    imported.is_damaged = line.find('\0') != kNone;
    const std::string keys = imported.is_damaged ? std::string() : KeysFromTapeLine(line, layout);
    for (std::size_t i = 0; i < StrokeCount(keys); ++i) {
      imported.strokes.push_back(WithoutTime(layout, KeysAt(keys, i)));
    }
  }
  return imported;
}

/// Reads a time: "10:15:30:12", or only those last fields that have changed.
void ReadTime(std::string_view text, StrokeTime& time) {
  std::vector<std::string> fields = SplitString(text, ':');
  time.hundredths = FramesToHundredths(StringToInt(fields.back()));
  for (std::uint8_t* field : {&time.second, &time.minute, &time.hour}) {
    fields.pop_back();
    if (fields.empty()) return;
    *field = static_cast<std::uint8_t>(StringToInt(fields.back()));
  }
}

/// What follows the control word in a group that begins with it.
std::optional<std::string_view> Content(std::string_view group, std::string_view word) {
  if (!group.starts_with(word)) return std::nullopt;
  group.remove_prefix(word.size());
  const bool is_longer_word = !group.empty() && group[0] >= 'a' && group[0] <= 'z';
  return is_longer_word ? std::nullopt : std::optional(group);
}

/// Reads one group of the file. A time belongs to the stroke before it, and to all later ones until
/// the next time comes.
void ReadGroup(std::string_view group, TimedStroke& last, std::vector<TimedStroke>& strokes) {
  if (const auto steno = Content(group, "\\*\\cxs")) {
    const std::string keys = StenoTextToKeys(*steno, last.stroke.layout);
    for (std::size_t i = 0; i < StrokeCount(keys); ++i) {
      last.stroke.keys = KeysAt(keys, i);
      strokes.push_back(last);
    }
  } else if (const auto time = Content(group, "\\*\\cxt")) {
    ReadTime(*time, last.time);
  } else if (const auto elapsed = Content(group, "\\*\\cxe")) {
    StrokeTime fields = MsToTimeBytes(last.milliseconds);
    ReadTime(*elapsed, fields);
    last.milliseconds = TimeBytesToMs(fields);
  }
  if (!strokes.empty()) strokes.back() = last;
}

Imported ReadRtf(std::string_view file, LayoutId layout) {
  Imported imported;
  TimedStroke last = WithoutTime(layout, {});
  for (std::size_t open = file.find('{'); open != kNone; open = file.find('{', open + 1)) {
    const std::size_t end = file.find_first_of("{}", open + 1);
    imported.is_damaged = end == kNone;
    if (end == kNone || file[end] == '{') continue;
    std::string group(file.substr(open + 1, end - open - 1));
    std::erase_if(group, [](char c) { return c == '\r' || c == '\n'; });
    ReadGroup(group, last, imported.strokes);
  }
  return imported;
}

Imported ReadByExtension(const std::filesystem::path& path, std::string_view file) {
  const LayoutId layout = GetUserSet().settings.translation.writer_language;
  const std::string extension = ToUpperCase(GetFileExtension(PathText(path)));
  if (extension == "NOT") return ReadOlderNotes(file, layout);
  if (extension == "TXT") return ReadStenoText(file, layout);
  if (extension == "RTF") return ReadRtf(file, layout);
  return {};
}

bool Tell(int message, std::string_view extra) {
  ShowAlert(message, Buttons::kOk, extra);
  return false;
}

}  // namespace

bool CNoteDoc::ImportFile(const std::filesystem::path& path) {
  std::string file;
  if (const Result read = ReadWholeFile(path, file); !read) {
    return Tell(str::kNotAllStrokesCopied, read.reason());
  }
  if (StrokeFile::IsNotes(file)) return Tell(str::kOwnNotesAreAppended, PathText(path));
  const Imported imported = ReadByExtension(path, file);
  if (imported.strokes.empty()) return Tell(str::kNoStrokesToImport, PathText(path));

  Result result;
  {
    const auto progress = StartProgress(cmd::kImportFile, str::kConverting);
    const std::span<const TimedStroke> all = imported.strokes;
    progress->SetRange(0, std::ssize(all));
    for (std::size_t at = 0; result && at < all.size(); at += kStrokesAtATime) {
      if (!progress->Advance(static_cast<std::int64_t>(at))) return false;
      result = AppendStrokes(all.subspan(at, std::min(kStrokesAtATime, all.size() - at)));
    }
  }
  if (!result) return Tell(str::kNotAllStrokesCopied, result.reason());
  if (imported.is_damaged)
    return Tell(str::kImportDamaged, std::to_string(imported.strokes.size()));
  return true;
}

}  // namespace quorvex
