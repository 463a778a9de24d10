#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/steno/steno.h"

namespace quorvex {

/// One dictionary entry: the steno, the text that it stands for, and what the dictionary remembers
/// about it.
struct DixEntry {
  static constexpr std::uint32_t kLayoutBits = 0xFF;
  static constexpr std::uint32_t kTextKeyBit = 0x20000000;
  static constexpr std::uint32_t kDeletedBit = 0x40000000;
  /// Separates the comment from the AI data in `remarks`.
  static constexpr char kAIDataMark = '\xFF';

  std::string key;      ///< six bytes for each stroke; for a text key, the letters to type
  std::string text;     ///< begins with "{=" for a redirection, with "\" for a conflict
  std::string remarks;  ///< the comment and, if there are any, kAIDataMark and the AI data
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
  /// Layout and kind of the key. Entries whose keys have the same bytes are still different ones
  /// when these flags differ.
  std::uint32_t KeyFlags() const { return flags & ~kDeletedBit; }

  /// Adds a stroke to the key. The entry gets that stroke's layout.
  void AppendStroke(const StenoStroke& stroke);

  std::string GetComment() const { return std::string(Comment()); }
  void SetComment(std::string_view comment);
  /// What a conflict has learned about choosing its alternative, in items of three bytes (see
  /// AIItem). Files keep this for conflicts only.
  std::string GetAIData() const { return std::string(AIData()); }
  void SetAIData(std::string_view data);
  std::string_view Comment() const;
  std::string_view AIData() const;

  bool IsConflict() const { return text.starts_with('\\'); }
  bool IsRedirect() const { return text.starts_with("{="); }
  /// For a redirection such as "{=KAT}s": the steno of the other entry, and the text behind the
  /// brace.
  std::string GetRedirectTarget() const;
  std::string GetRedirectTail() const;

  /// The entry as lists show it: "STPHO  =  snow".
  std::string FormatListLine() const;
};

/// Whether the character is a control code that keys, texts and files can't use. From 16 on there
/// are locked spaces and tabs, which they can.
constexpr bool IsControlCode(char c) { return static_cast<unsigned char>(c) < 16; }
/// The text as an entry can store it. A tab or line end between two words becomes a blank; other
/// control characters are removed, except those that lay out a line of a transcript.
std::string StorableText(std::string text);

/// The strokes with blanks between them; a text key between double quotes.
std::string DixEntryStenoText(const DixEntry& entry);

}  // namespace quorvex
