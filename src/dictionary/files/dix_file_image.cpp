#include "dictionary/files/dix_file_image.h"

#include <algorithm>
#include <charconv>
#include <tuple>

#include "core/files/compression.h"
#include "core/text/strings.h"
#include "dictionary/files/hex_text.h"

namespace quorvex {
namespace {

// The text looks like XML, but the entries are in the user's code page, whatever the declaration
// says. The names of tags are short, since there are hundreds of thousands of entries.
constexpr std::string_view kHead =
    R"(<?xml version="1.0" encoding="UTF-8" standalone="no" ?><QuorvexDix>)";
constexpr std::string_view kTail = "</QuorvexDix>";

constexpr std::size_t kLengthBytes = 4;
constexpr int kLevel = 6;
constexpr int kEntriesPerStep = 1000;

void AppendNumber(std::string& text, std::string_view name, std::int64_t value) {
  char digits[24];
  const std::size_t length = std::to_chars(digits, std::end(digits), value).ptr - digits;
  text.append(" ").append(name).append("=\"").append(digits, length).append("\"");
}

void AppendEscaped(std::string& text, std::string_view value, bool keep_controls) {
  for (const char c : value) {
    if (c == '&') {
      text += "&amp;";
    } else if (c == '<') {
      text += "&lt;";
    } else if (c == '>') {
      text += "&gt;";
    } else if (keep_controls || !IsControlCode(c)) {
      text += c;
    }
  }
}

void AppendEntry(std::string& text, const DixEntry& entry) {
  text += "<e";
  AppendNumber(text, "C", entry.created);
  AppendNumber(text, "M", entry.modified);
  AppendNumber(text, "U", entry.used);
  AppendNumber(text, "N", entry.use_count);
  AppendNumber(text, "f", entry.KeyFlags());
  text += "><s>";
  AppendEscaped(text,
                entry.IsTextKey() ? entry.key : KeysToStenoText(entry.GetLayout(), entry.key, ' '),
                false);
  text += "</s><t>";
  AppendEscaped(text, entry.text, false);
  text += "</t>";
  if (const auto comment = entry.Comment(); !comment.empty()) {
    text += "<c>";
    AppendEscaped(text, comment, true);
    text += "</c>";
  }
  if (const auto data = entry.AIData();
      !data.empty() && (entry.text.empty() || entry.IsConflict())) {
    text.append("<a>").append(BytesToHex(data)).append("</a>");
  }
  text += "</e>";
}

/// The greatest length of text that is accepted for so many deflated bytes: a damaged or hostile
/// file could fill the memory. Dictionaries stay far below it; a text above it is stored without
/// compression.
std::size_t GetLongestText(std::size_t deflated) {
  constexpr std::size_t kRatio = 64;
  constexpr std::size_t kAlwaysAllowed = std::size_t{8} << 20;
  return kAlwaysAllowed + deflated * kRatio;
}

bool Inflate(std::string_view image, std::string& text) {
  if (image.size() < kLengthBytes) return false;
  std::size_t length = 0;
  for (std::size_t i = 0; i < kLengthBytes; ++i) {
    length |= static_cast<std::size_t>(static_cast<unsigned char>(image[i])) << (8 * i);
  }
  if (length > GetLongestText(image.size())) return false;
  return static_cast<bool>(
      InflateBytes(image.substr(kLengthBytes), length + length / 16 + 768, text));
}

std::string Unescaped(std::string_view content) {
  std::string text(content);
  if (text.find('&') != text.npos) {
    ReplaceAll(text, "&lt;", "<");
    ReplaceAll(text, "&gt;", ">");
    ReplaceAll(text, "&amp;", "&");
  }
  return text;
}

/// The number of an attribute, whose `name` ends in an equals sign and a quote; 0 if the tag
/// doesn't have it.
std::int64_t Attribute(std::string_view tag, std::string_view name) {
  const std::size_t at = tag.find(name);
  if (at == tag.npos) return 0;
  std::int64_t value = 0;
  std::from_chars(tag.data() + at + name.size(), tag.data() + tag.size(), value);
  return value;
}

void ReadAttributes(std::string_view tag, DixEntry& entry) {
  entry.modified = Attribute(tag, "M=\"");
  entry.used = Attribute(tag, "U=\"");
  entry.created = Attribute(tag, "C=\"");
  entry.use_count = static_cast<std::int32_t>(Attribute(tag, "N=\""));
  entry.flags = static_cast<std::uint32_t>(Attribute(tag, "f=\""));
  if (entry.created == 0) entry.created = entry.modified;
  if (entry.created == 0) entry.created = entry.used;
}

/// Finds the next place of a tag, again and again on the way through a text. No part of the text is
/// searched twice.
class TagFinder {
 public:
  TagFinder(std::string_view text, std::string_view tag)
      : text_(text), tag_(tag), found_(text.find(tag)) {}

  std::size_t NextFrom(std::size_t at) {
    if (found_ < at) found_ = text_.find(tag_, at);
    return found_;
  }

 private:
  std::string_view text_;
  std::string_view tag_;
  std::size_t found_;
};

bool IsWorthKeeping(const DixEntry& entry, const std::vector<DixEntry>& before) {
  if (entry.key.empty()) return false;
  return before.empty() || before.back().key != entry.key ||
         before.back().KeyFlags() != entry.KeyFlags();
}

}  // namespace

std::string BuildFileImage(std::vector<DixEntry> entries, const DixProgress& progress) {
  std::ranges::sort(entries, {}, [](const DixEntry& entry) {
    return std::tuple(entry.KeyFlags(), std::string_view(entry.key));
  });
  std::string text(kHead);
  text.reserve(128 * entries.size());
  for (std::size_t i = 0; i < entries.size(); ++i) {
    if (progress && i % kEntriesPerStep == 0) progress(static_cast<std::int64_t>(i));
    AppendEntry(text, entries[i]);
  }
  text += kTail;

  std::string image;
  for (std::size_t i = 0; i < kLengthBytes; ++i) {
    image += static_cast<char>(text.size() >> (8 * i));
  }
  const std::string deflated = DeflateBytes(text, kLevel);
  return image + (text.size() > GetLongestText(deflated.size()) ? DeflateBytes(text, 0) : deflated);
}

bool ParseFileImage(std::string_view image, std::vector<DixEntry>& entries,
                    const DixProgress& progress) {
  std::string inflated;
  if (!Inflate(image, inflated)) return false;
  const std::string_view text = inflated;

  constexpr std::size_t kShortestEntry = 60;
  entries.reserve(entries.size() + text.size() / kShortestEntry);
  DixEntry entry;
  std::size_t at = 0;
  TagFinder comment_ends(text, "</c>");
  TagFinder entry_ends(text, "</e>");
  for (;;) {
    const std::size_t open = text.find('<', at);
    const std::size_t close = text.find('>', open);
    if (close == text.npos) return true;
    const std::string_view tag = text.substr(open + 1, close - open - 1);
    std::string_view content = text.substr(at, open - at);
    content.remove_prefix(content.rfind('>') + 1);  // text before a stray ">" is lost
    at = close + 1;

    if (tag.starts_with('e') && tag.size() > 1) {
      ReadAttributes(tag, entry);
    } else if (tag == "/s") {
      entry.key = entry.IsTextKey() ? Unescaped(content)
                                    : EncodeStenoText(entry.GetLayout(), Unescaped(content));
    } else if (tag == "/t") {
      entry.text = Unescaped(content);
    } else if (tag == "c") {
      // Older files have comments unescaped, with any "<" and ">" in them.
      const std::size_t end = comment_ends.NextFrom(at);
      if (end >= entry_ends.NextFrom(at)) continue;
      entry.SetComment(Unescaped(text.substr(at, end - at)));
      at = end + 4;
    } else if (tag == "/a") {
      if (entry.IsConflict()) entry.SetAIData(HexToBytes(content));
    } else if (tag == "/e") {
      const bool keep = IsWorthKeeping(entry, entries);
      if (keep) entries.push_back(std::move(entry));
      entry.Clear();
      if (keep && progress && entries.size() % kEntriesPerStep == 0) {
        progress(static_cast<std::int64_t>(at * image.size() / text.size()));
      }
    }
  }
}

}  // namespace quorvex
