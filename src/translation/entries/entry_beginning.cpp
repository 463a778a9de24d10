#include "translation/entries/entry_beginning.h"

#include <algorithm>

#include "dictionary/entry_pieces.h"
#include "translation/entries/entry_command.h"

namespace quorvex {

EntryBeginning ReadBeginning(const CEngDoc& document, const std::string& entry) {
  EntryBeginning beginning;
  TranState state = TranState::AtStart(document.user());
  const EntryReader reader{.state = state, .document = document};
  EntryPieces pieces(entry, document.user());
  for (bool is_first = true; !beginning.has_word; is_first = false) {
    const auto piece = pieces.Next();
    if (!piece) break;
    const CTranEntry unit =
        piece->is_command ? reader.ReadCommand(piece->text) : reader.ReadText(piece->text);
    beginning.is_inclusion |= is_first && unit.IsInclusion();
    beginning.is_print_command |= unit.code == TranCode::kPrintCommand;
    if (unit.IsParagraph()) {
      beginning.is_paragraph = true;
      beginning.format = unit.paragraph_format;
      if (unit.paragraph_format == kSpeakerFormat) beginning.name = unit.text;
    } else {
      beginning.has_word = unit.WritesWord();
    }
  }
  return beginning;
}

std::string WithoutParagraphs(const CEngDoc& document, const std::string& entry, bool only_first) {
  std::string text;
  bool has_word = false;
  for (std::size_t i = 0; i < entry.size();) {
    const bool is_command = entry[i] == '{';
    const std::size_t last = is_command ? entry.find('}', i) : i + (entry[i] == '_');
    const std::string piece = entry.substr(i, std::min(last, entry.size()) - i + 1);
    const EntryBeginning beginning = ReadBeginning(document, piece);
    const bool is_left_out = is_command && beginning.is_paragraph && !(only_first && has_word);
    if (!is_left_out) text += piece;
    has_word |= beginning.has_word;
    i += piece.size();
  }
  return text;
}

}  // namespace quorvex
