#pragma once

#include <string>
#include <string_view>

#include "document/eng_doc.h"
#include "translation/entries/tran_entry.h"
#include "translation/text/tran_state.h"

namespace quorvex {

class TranslationAids;

/// What a piece of an entry is read with: commands look at the units before them and set what later
/// ones go by.
struct EntryReader {
  TranState& state;
  const CEngDoc& document;
  const CDocHandle* at = nullptr;  ///< where a session writes; none elsewhere
  bool live = false;
  TranslationAids* aids = nullptr;

  /// Reads the inside of a command: parts behind "/", as the metadictionary has them, or plain text
  /// with "^" where it joins its neighbours. Time and kind of text come from the unit given.
  CTranEntry ReadCommand(std::string_view command, const CTranEntry& from = {}) const;
  CTranEntry ReadText(std::string_view text, const CTranEntry& from = {}) const;
};

/// The name of a file as a command takes it, whatever letters it has.
std::string NameInCommand(std::string_view name);

/// A command by itself, as the editor reads how a typed mark is to be spaced.
CTranEntry ReadEntryCommand(std::string_view command, const CEngDoc& document);

}  // namespace quorvex
