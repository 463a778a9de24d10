#pragma once

#include <string>
#include <string_view>

#include "document/eng_doc.h"
#include "translation/entries/tran_entry.h"
#include "translation/text/tran_state.h"

namespace quorvex {

class TranslationAids;

/// Turns pieces of an entry into units. Commands look at the units before them, and set in `state`
/// what later ones go by.
struct EntryReader {
  TranState& state;
  const CEngDoc& document;
  const CDocHandle* at = nullptr;  ///< where a session writes; none elsewhere
  bool live = false;
  bool is_late = false;  ///< the present isn't the time at which the entry was written
  TranslationAids* aids = nullptr;

  /// Reads the inside of a command: parts behind "/", as the metadictionary has them, or plain text
  /// with "^" where it joins its neighbours. The unit takes time and kind of text over from `from`.
  CTranEntry ReadCommand(std::string_view command, const CTranEntry& from = {}) const;
  CTranEntry ReadText(std::string_view text, const CTranEntry& from = {}) const;
};

/// The name of a file for use in a command, where some characters have a meaning of their own.
std::string NameInCommand(std::string_view name);

/// Reads a single command outside of a translation: by it, the editor knows how a typed mark is
/// spaced.
CTranEntry ReadEntryCommand(std::string_view command, const CEngDoc& document);

}  // namespace quorvex
