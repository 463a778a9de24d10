#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/steno/steno.h"

namespace quorvex {

/// One dictionary entry: what has to be written, what it stands for, and what the dictionary
/// remembers about it.
struct DixEntry {
  static constexpr std::uint32_t kLayoutBits = 0xFF;
  static constexpr std::uint32_t kTextKeyBit = 0x20000000;
  static constexpr std::uint32_t kDeletedBit = 0x40000000;
  /// Stands between the comment and the AI data.
  static constexpr char kAIDataMark = '\xFF';

  std::string key;      ///< six bytes for each stroke, or plain text for a text key
  std::string text;     ///< "{=" redirects to another entry, "\" begins each choice of a conflict
  std::string remarks;  ///< the comment, then perhaps 0xFF and the AI data
  std::uint32_t flags = 0;
  std::int64_t created = 0;  ///< seconds since 1970 UTC, like the two times below
  std::int64_t modified = 0;
  std::int64_t used = 0;
  std::int32_t use_count = 0;

  bool operator==(const DixEntry&) const = default;

  void Clear() { *this = {}; }

  LayoutId GetLayout() const { return static_cast<LayoutId>(flags & kLayoutBits); }
  void SetLayout(LayoutId layout) { flags = (flags & ~kLayoutBits) | layout; }
  bool IsTextKey() const { return (flags & kTextKeyBit) != 0; }
  void SetTextKey(bool on) { flags = on ? flags | kTextKeyBit : flags & ~kTextKeyBit; }
  bool IsDeleted() const { return (flags & kDeletedBit) != 0; }
  /// Layout and kind of key. Entries with equal key bytes are different entries when these differ.
  std::uint32_t KeyFlags() const { return flags & ~kDeletedBit; }

  /// Adds a stroke to the key. The layout of the last one holds for the entry.
  void AppendStroke(const StenoStroke& stroke);

  std::string GetComment() const { return std::string(Comment()); }
  void SetComment(std::string_view comment);
  /// Items of three bytes by which conflicts are resolved. Files keep them for conflicts only.
  std::string GetAIData() const { return std::string(AIData()); }
  void SetAIData(std::string_view data);
  std::string_view Comment() const;
  std::string_view AIData() const;

  bool IsConflict() const { return text.starts_with('\\'); }
  bool IsRedirect() const { return text.starts_with("{="); }
  /// Steno text of the entry that this one stands for, and what follows the closing brace.
  std::string GetRedirectTarget() const;
  std::string GetRedirectTail() const;

  /// "STPHO  =  snow", as lists show entries.
  std::string FormatListLine() const;
};

/// Of no use in keys and texts, and never in a file. From 16 on they are locked spaces and tabs.
constexpr bool IsControlCode(char c) { return static_cast<unsigned char>(c) < 16; }
/// As an entry can hold and keep it: a tab or a line end between two words becomes a blank, and of
/// the control characters only those stay that lay out a transcript's line.
std::string StorableText(std::string text);

/// The strokes with blanks between them; a text key between double quotes.
std::string DixEntryStenoText(const DixEntry& entry);

}  // namespace quorvex
