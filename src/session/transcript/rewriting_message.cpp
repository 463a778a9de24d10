#include "session/transcript/rewriting_message.h"

#include <cstring>
#include <span>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "writers/host_packets.h"

namespace quorvex {

using namespace session_word;

namespace {

constexpr char16_t kOnlyAsWritten[] = u"onlyaswritten";
constexpr char16_t kSince[] = u"since";
// With the number of an entry.
constexpr char16_t kEntryText[] = u"text";
constexpr char16_t kConflictData[] = u"conflict";
constexpr char16_t kStrokeCount[] = u"strokes";
constexpr char16_t kTextType[] = u"texttype";

constexpr std::size_t kMostStrokes = 100;
constexpr std::size_t kLongestEntry = 4000;

std::u16string WriteStrokes(std::span<const ParagraphUnit> strokes) {
  return BytesToText({reinterpret_cast<const char*>(strokes.data()), strokes.size_bytes()});
}

/// Empty if these are none, or too many.
std::vector<ParagraphUnit> ReadStrokes(const SessionMessage& message, const char16_t* key) {
  const std::string bytes = BytesIn(message, key);
  const std::size_t count = bytes.size() / sizeof(ParagraphUnit);
  if (count > kMostStrokes || bytes.size() % sizeof(ParagraphUnit) != 0) return {};
  std::vector<ParagraphUnit> strokes(count);
  if (count > 0) std::memcpy(strokes.data(), bytes.data(), bytes.size());
  return strokes;
}

}  // namespace

SessionMessage WriteRewriting(const LiveRewriting& words) {
  SessionMessage message = {{kSteno, WriteStrokes(words.strokes)}};
  if (words.since) message[kSince] = WriteStrokes({&*words.since, 1});
  if (words.only_as_written) message[kOnlyAsWritten] = u"1";
  for (std::size_t i = 0; i < words.entries.size(); ++i) {
    const LiveRewriting::Entry& entry = words.entries[i];
    const std::u16string number = IntToWideText(i);
    message[kEntryText + number] = StdStringToWString(entry.text);
    message[kConflictData + number] = BytesToText(entry.conflict_data);
    message[kStrokeCount + number] = IntToWideText(entry.strokes);
    message[kTextType + number] = IntToWideText(entry.type);
  }
  return message;
}

LiveRewriting ReadRewriting(const SessionMessage& message) {
  LiveRewriting words{.strokes = ReadStrokes(message, kSteno),
                      .only_as_written = message.contains(kOnlyAsWritten)};
  const std::size_t count = words.strokes.size();
  if (message.contains(kSince)) {
    const std::vector<ParagraphUnit> since = ReadStrokes(message, kSince);
    if (since.size() != 1) return {};
    words.since = since.front();
  }
  std::size_t written = 0;
  for (std::size_t i = 0; i < count && written < count; ++i) {
    const std::u16string number = IntToWideText(i);
    const LiveRewriting::Entry entry{WStringToStdString(TextIn(message, kEntryText + number)),
                                     BytesIn(message, kConflictData + number),
                                     NumberIn(message, kStrokeCount + number),
                                     NumberIn(message, kTextType + number)};
    const bool is_known_type =
        entry.type == kPlainText || entry.type == kUntranslated || entry.type == kUserSelected;
    const bool is_short = entry.text.size() + entry.conflict_data.size() <= kLongestEntry;
    const bool has_strokes = entry.strokes > 0 && entry.strokes <= std::ssize(words.strokes);
    if (!is_known_type || !is_short || !has_strokes || !IsHarmlessEntryText(entry.text)) return {};
    written += static_cast<std::size_t>(entry.strokes);
    words.entries.push_back(entry);
  }
  return written == count && count > 0 ? words : LiveRewriting();
}

}  // namespace quorvex
