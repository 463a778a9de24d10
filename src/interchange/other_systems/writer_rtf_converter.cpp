#include "interchange/other_systems/writer_rtf_converter.h"

#include "core/text/strings.h"
#include "interchange/dictionaries/respelling.h"
#include "interchange/other_systems/byte_cursor.h"
#include "interchange/other_systems/english_keys.h"
#include "string_ids/interchange.h"

namespace quorvex {
namespace {

using namespace std::string_view_literals;

/// The key of an entry, from strokes that are stored in `size` bytes each.
std::string KeyOf(std::string_view strokes, std::size_t size,
                  EnglishKeys (*order)(std::string_view)) {
  std::string key;
  for (ByteCursor in(strokes); in.left() >= size;) {
    AppendKeys(key, ToStenoKeys(order(in.Take(size))));
  }
  return key;
}

// MicroCAT: a record begins with a stroke that all its entries begin with, of which only the bytes
// are stored that differ from the record before. An entry is a pair of further strokes and text.

constexpr std::size_t kMicroCatStroke = 3;

bool DividesIntoPairs(std::string_view record, std::size_t at) {
  while (at < record.size()) {
    const std::size_t stroke_bytes = ByteAt(record, at);
    if (stroke_bytes == 0 || stroke_bytes % kMicroCatStroke != 0) return false;
    at += 1 + stroke_bytes;
    if (at >= record.size()) break;
    if (ByteAt(record, at) == 0) return false;
    at += ByteAt(record, at);
  }
  return at == record.size();
}

/// Completes `stroke`, the first stroke of the record's entries. Returns where the pairs begin.
std::size_t ReadMicroCatHeader(std::string_view record, std::string& stroke) {
  constexpr std::size_t kMark = 2;  // stands in front of each byte of the stroke
  const auto length_with = [](std::size_t bytes) { return kMark + bytes * (1 + kMark); };
  std::size_t bytes = 1;
  while (bytes < kMicroCatStroke && !DividesIntoPairs(record, length_with(bytes))) ++bytes;
  for (std::size_t i = 0; i < bytes && length_with(bytes) <= record.size(); ++i) {
    stroke[kMicroCatStroke - bytes + i] = record[length_with(i)];
  }
  return length_with(bytes);
}

EnglishKeys KeysOfStenturaBytes(std::string_view bytes) {
  const EnglishKeys reversed = JoinKeyBytes(
      ReverseBits(ByteAt(bytes, 2)), ReverseBits(ByteAt(bytes, 1)), ReverseBits(ByteAt(bytes, 0)));
  return reversed >> 2 | (ByteAt(bytes, 0) & 0x40 ? kNumberBarKeyBit : 0);
}

std::string StenturaTextToCre(std::string text) {
  Respell(text, {{"\x15", "\\cxds "},
                 {"\x11", "\\~"},
                 {"\x16\x01", "\\s1 "},
                 {"\0"sv, "\xFF"},
                 {"\x16\xFF", "\\s2 "},
                 {"\x16\x02", "\\s3 "},
                 {"\x16\x03", "\\s4 "},
                 {"\x16\x04", "\\s7 "},
                 {"\x1E", "\\s0 "}});
  return text;
}

EnglishKeys KeysOfStenovationsBytes(std::string_view bytes) {
  // Where the number bar and each key stand in the last three bytes, in our order.
  constexpr EnglishKeys kPlaces[] = {0x000002, 0x800000, 0x400000, 0x200000, 0x100000, 0x080000,
                                     0x040000, 0x020000, 0x010000, 0x008000, 0x000004, 0x002000,
                                     0x001000, 0x000800, 0x000040, 0x000400, 0x000200, 0x000100,
                                     0x000080, 0x004000, 0x000020, 0x000010, 0x000008};
  const EnglishKeys stored = KeysInOrder(bytes.substr(1));
  EnglishKeys keys = 0;
  for (const EnglishKeys place : kPlaces) keys = keys << 1 | ((stored & place) != 0);
  return keys;
}

std::string StenovationsWordsToCre(std::string_view words) {
  std::string text(words);
  Respell(text, {{"|", "}|{\\cxc "},
                 {"[", "{\\cxconf [{\\cxc "},
                 {"]", "}]}"},
                 {"<A>", "{A}"},
                 {"<A.>", "{A}"},
                 {"<", "{N}"},
                 {">"},
                 {".{", "{"},
                 {"?_", "?"},
                 {"?", "{?}"},
                 {"._", "{.}"},
                 {":_", "{:}"},
                 {"/", "{/}"},
                 {"_", " "}});
  return text;
}

/// "{C}" begins a speaker's name, which ends at its colon. Marks in there are no commands:
/// "{C}MR._FOX,_JR.:_".
std::string StenovationsTextToCre(std::string_view text) {
  constexpr std::string_view kSpeaker = "{C}";
  const std::size_t speaker = text.find(kSpeaker);
  if (speaker == npos) return StenovationsWordsToCre(text);
  std::string_view before = text.substr(0, speaker);
  if (before.ends_with('.')) before.remove_suffix(1);
  std::string_view behind = text.substr(speaker + kSpeaker.size());
  std::string name(behind.substr(0, behind.find_first_of(":|]")));
  behind.remove_prefix(name.size());
  if (behind.starts_with(':')) behind.remove_prefix(behind.starts_with(":_") ? 2 : 1);
  Respell(name, {{"_", " "}});
  return StenovationsWordsToCre(before) + "{S:" + name + "}" + StenovationsTextToCre(behind);
}

EnglishKeys KeysOfCaseCatalystBytes(std::string_view bytes) { return KeysInOrder(bytes) >> 2; }

std::string CaseCatalystTextToCre(std::string_view stored) {
  std::string text;
  for (const std::uint8_t byte : stored) {
    if (byte < ' ') {
      text += "/x" + ByteToHex(byte);
    } else {
      text += static_cast<char>(byte);
    }
  }
  return text;
}

}  // namespace

ConversionResult WriterRtfConverter::Convert(const std::filesystem::path& source,
                                             const std::filesystem::path& target, int system) {
  return ConvertFile(source, target, [&](std::string_view file) { return Convert(file, system); });
}

std::optional<std::string> WriterRtfConverter::Convert(std::string_view source, int system) {
  cancelled_ = false;
  lines_.clear();
  progress_.SetRange(0, std::ssize(source));
  if (system == str::kSystemMicrocat) ConvertMicroCatFile(source);
  if (system == str::kSystemStenturaFormat) ConvertStenturaFile(source);
  if (system == str::kSystemStenovations) ConvertStenovationsFile(source);
  if (system == str::kSystemCaseCatalyst) ConvertCaseCatalystFile(source);
  if (cancelled_) return std::nullopt;
  return std::move(lines_);
}

bool WriterRtfConverter::GoesOn(std::size_t place) {
  cancelled_ = !progress_.Advance(static_cast<std::int64_t>(place));
  return !cancelled_;
}

void WriterRtfConverter::WriteEntryLine(std::string_view keys, std::string_view text) {
  lines_.append("{\\*\\cxs ").append(KeysToStenoText(kStandardLayout, keys, ' ')) += '}';
  // A line end would cut the entry in two.
  for (const char c : text) lines_ += c == '\r' || c == '\n' ? ' ' : c;
  lines_ += "\r\n";
}

void WriterRtfConverter::ConvertMicroCatFile(std::string_view file) {
  constexpr std::string_view kRecordStart = "\xFE\xFE";
  std::string first_stroke = "xxx";
  for (std::size_t start = 0; start < file.size() && GoesOn(start);) {
    const std::size_t end = std::min(file.find(kRecordStart, start + 1), file.size());
    std::string_view record = file.substr(start, end - start);
    record = record.substr(0, record.find_last_not_of('\xFF') + 1);
    start = end;
    for (ByteCursor in(record, ReadMicroCatHeader(record, first_stroke)); !in.AtEnd();) {
      const std::string strokes = first_stroke + std::string(in.Take(in.Take()));
      const std::string_view text = in.Take(std::max<int>(in.Take(), 1) - 1);
      if (!text.empty()) WriteEntryLine(KeyOf(strokes, kMicroCatStroke, KeysInOrder), text);
    }
  }
}

void WriterRtfConverter::ConvertStenturaFile(std::string_view file) {
  constexpr std::size_t kHeader = 128;
  constexpr std::size_t kStroke = 3;
  for (ByteCursor in(file, kHeader); in.left() >= 2 && GoesOn(in.place());) {
    if (in.left() <= kStroke * in.Peek()) return;
    const std::size_t strokes = in.Take();
    const std::size_t length = in.TakeShort();
    const std::string keys = KeyOf(in.Take(strokes * kStroke), kStroke, KeysOfStenturaBytes);
    WriteEntryLine(keys, StenturaTextToCre(std::string(in.Take(length))));
    in.TakeThrough('\xFA');
  }
}

void WriterRtfConverter::ConvertStenovationsFile(std::string_view file) {
  constexpr std::size_t kBlock = 1024;
  constexpr std::size_t kStroke = 4;
  // The last block may be shorter than the others, and end with its last entry.
  for (ByteCursor blocks(file); !blocks.AtEnd() && GoesOn(blocks.place());) {
    ByteCursor block(blocks.Take(kBlock));
    const std::size_t used = block.TakeShort();
    if (used > block.left()) continue;
    // An entry whose length is 0 ends the block.
    for (ByteCursor entries(block.Take(used)); entries.Peek() > 0;) {
      ByteCursor entry(entries.Take(entries.Peek()), 1);
      const std::size_t claimed = entry.Take();
      const std::size_t strokes = std::min(claimed, entry.left() / kStroke);
      const std::string keys =
          KeyOf(entry.Take(strokes * kStroke), kStroke, KeysOfStenovationsBytes);
      WriteEntryLine(keys, StenovationsTextToCre(entry.rest()));
    }
  }
}

void WriterRtfConverter::ConvertCaseCatalystFile(std::string_view file) {
  constexpr std::size_t kHeader = 512;
  constexpr std::size_t kMarkerPlace = 16;
  constexpr std::size_t kMarkerSize = 4;
  constexpr std::size_t kBehindMarker = 10;
  constexpr std::size_t kStroke = 4;
  const std::string_view marker = BytesAt(file, kMarkerPlace, kMarkerSize);
  for (ByteCursor in(file, kHeader); GoesOn(in.place());) {
    in.TakeThrough(marker);
    in.Take(kBehindMarker);
    if (in.AtEnd()) return;
    const std::size_t strokes = in.Take();
    const std::size_t length = in.TakeShort();
    const std::string keys = KeyOf(in.Take(strokes * kStroke), kStroke, KeysOfCaseCatalystBytes);
    WriteEntryLine(keys, CaseCatalystTextToCre(in.Take(length)));
  }
}

}  // namespace quorvex
