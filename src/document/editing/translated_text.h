#pragma once

#include <string>
#include <string_view>

#include "document/model/doc_handle.h"

namespace quorvex {

/// How the text around a place affects an entry that is written there, and how the entry affects
/// the text behind it.
struct EntryContext {
  char16_t previous_char = u' ';
  char16_t next_char = u' ';
  bool capitalize = false;
  int next_format = 0;
};
struct EntryEffect {
  std::u16string separator;  ///< to be written before more text follows
  bool capitalize_next = false;
  bool lowercase_next = false;
  bool no_space_next = false;
};

/// Writes a dictionary entry as the translator does, with its spacing, capitals and commands.
/// Afterwards the position is behind the text.
class EntryWriter {
 public:
  virtual EntryEffect WriteEntry(CDocHandle& at, std::string_view entry,
                                 const EntryContext& context, const ParagraphTime& time,
                                 int strokes, int type) = 0;

 protected:
  ~EntryWriter() = default;
};

/// Replaces the text up to `end` by that of an entry, spaced and capitalised as if it had been
/// translated there. Without an end the entry is inserted as plain text.
void InsertTranslatedText(CDocHandle& at, std::string_view entry, CDocHandle* end, int type,
                          EntryWriter& writer);

}  // namespace quorvex
