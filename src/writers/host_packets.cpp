#include "writers/host_packets.h"

#include <algorithm>
#include <cstring>
#include <fstream>

#include "core/files/bytes.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/text/strings.h"
#include "writers/links/packet.h"
#include "writers/links/packet_link.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

constexpr std::size_t kMostFieldBytes = 127;  // lengths travel as signed bytes

/// Takes a length and so many bytes; nothing when they aren't all there.
std::optional<std::string_view> TakeField(std::string_view& rest) {
  if (rest.empty()) return std::nullopt;
  const auto length = static_cast<std::uint8_t>(rest.front());
  rest.remove_prefix(1);
  if (length > kMostFieldBytes || rest.size() < length) return std::nullopt;
  const auto field = rest.substr(0, length);
  rest.remove_prefix(length);
  return field;
}

void AddStrokes(CWriter& writer, std::string_view records) {
  for (; records.size() >= sizeof(TimedStroke); records.remove_prefix(sizeof(TimedStroke))) {
    TimedStroke stroke;
    std::memcpy(&stroke, records.data(), sizeof stroke);
    if (stroke.stroke.layout & kBehindHeldBack) writer.MarkGap();
    writer.AddStroke(stroke.stroke.keys, stroke.time, stroke.milliseconds);
  }
}

/// A file for audio that comes in; the transcript's own recording is left alone.
fs::path FreeAudioPath(const fs::path& transcript) {
  fs::path path = transcript;
  path.replace_extension(".wav");
  for (int number = 2; PathExists(path); ++number) {
    path = transcript.parent_path() / transcript.stem();
    path += " (" + std::to_string(number) + ").wav";
  }
  return path;
}

/// The text in front of a conflict. Its alternatives begin at the first backslash that is meant as
/// one: "_\" is only a character.
std::string_view TextBeforeConflict(std::string_view text) {
  std::size_t end = 0;
  while (end < text.size() && text[end] != '\\') end += text[end] == '_' ? 2 : 1;
  return text.substr(0, end);
}

/// Whether a brace opens inside a command. Whoever reads such a command passes over the inner
/// brace: "{/?I{NC}" would not look like what it is.
bool HasBraceInCommand(std::string_view text) {
  bool inside = false;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '_') {
      ++i;  // the next character is meant as it is
    } else if (text[i] == '{') {
      if (inside) return true;
      inside = true;
    } else if (text[i] == '}') {
      inside = false;
    }
  }
  return false;
}

}  // namespace

std::optional<std::string> PackHostEntry(const HostEntry& entry) {
  if (entry.keys.size() > kMostFieldBytes || entry.text.size() > kMostFieldBytes) {
    return std::nullopt;
  }
  std::string payload{static_cast<char>(entry.kind), static_cast<char>(entry.keys.size())};
  payload += entry.keys;
  payload += static_cast<char>(entry.text.size());
  payload += entry.text;
  return payload;
}

std::optional<HostEntry> UnpackHostEntry(std::string_view payload) {
  if (payload.empty()) return std::nullopt;
  const auto kind = static_cast<std::int8_t>(payload.front());
  payload.remove_prefix(1);
  const auto keys = TakeField(payload);
  const auto text = keys ? TakeField(payload) : std::nullopt;
  if (!text || keys->empty() || keys->size() % kKeyBytes != 0) return std::nullopt;
  return HostEntry{kind, std::string(*keys), std::string(*text)};
}

bool IsHarmlessEntryText(std::string_view text) {
  // Typed keys begin with these two characters.
  if (text.find('\x0B') != text.npos || text.find('\x13') != text.npos) return false;
  if (HasBraceInCommand(text)) return false;
  // "{<name}" includes a file, but an alternative of a conflict keeps its braces as "{<".
  if (TextBeforeConflict(text).find("{<") != text.npos) return false;
  std::string plain(text);
  ReplaceAll(plain, "{<", "{");
  // Macros, references to entries that may be macros, strokes taken back, files, sounds, briefs
  // that are stored, and all that changes captions; many have a short form.
  return std::ranges::none_of(
      std::initializer_list<std::string_view>{"{M:", "{=", "{<", "{DELETE}", "{SCRIPT}", "{BLANK}",
                                              "{FLUSH}", "{POS:", "?INC", "?AUB", "?SND", "?AB",
                                              "?CC"},
      [&](std::string_view command) { return plain.find(command) != plain.npos; });
}

bool HostAudio::Write(std::uint32_t offset, std::string_view bytes) {
  std::error_code error;
  const auto size = path_.empty() ? 0 : fs::file_size(path_, error);
  if (error || offset > size + Packet::kMostPayload) return false;
  if (path_.empty()) {
    path_ = FreeAudioPath(transcript_);
    std::ofstream(path_, std::ios::binary | std::ios::app);
  }
  std::fstream file(path_, std::ios::binary | std::ios::in | std::ios::out);
  file.seekp(offset);
  file.write(bytes.data(), bytes.size());
  if (file.flush()) return true;
  WriteLog("Audio of the other station could not be written.");
  return false;
}

void HandleHostPacket(int command, std::string_view payload, HostPacketTarget& target) {
  if (command == CEdSocket::kStroke) {
    if (CWriter* writer = target.StrokeWriter()) AddStrokes(*writer, payload);
  } else if (command == CEdSocket::kEntry) {
    const auto entry = UnpackHostEntry(payload);
    if (entry && IsHarmlessEntryText(entry->text)) target.DefineSessionEntry(*entry);
  } else if (command == CEdSocket::kAudio && payload.size() >= 4) {
    const auto offset = static_cast<std::uint32_t>(NumberAt(payload, 0, 4));
    if (HostAudio* audio = target.AudioFile()) audio->Write(offset, payload.substr(4));
  }
}

void TakeHostStrokes(CWriter& writer) {
  HostLink* const link = writer.host_link();
  if (link == nullptr) return;
  // The link belongs to the writer.
  link->SetHandler([&writer](int command, const std::string& payload) {
    if (command == CEdSocket::kStroke) AddStrokes(writer, payload);
  });
}

}  // namespace quorvex
