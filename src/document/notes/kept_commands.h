#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// Print commands, headers and footers that somebody has put into a transcript. No notes have them,
/// so a new translation takes them over. An index isn't among them: it is made again.
class KeptCommands {
 public:
  explicit KeptCommands(const CEngDoc& transcript);

  /// Puts them in front of the text before which they stood, but for those that the notes have
  /// brought with a block or a by-line.
  void PutInto(CEngDoc& document) const;
  /// The same for those behind all that strokes have written. They go with the closing block.
  void PutAtEnd(CEngDoc& document) const;

 private:
  struct Command {
    const CParagraph* paragraph;
    std::u16string text_behind;  ///< if no strokes have written it
  };

  void Put(const Command& command, CEngDoc& document, CParagraph* above, CParagraph* place) const;

  std::shared_ptr<CEngDoc> commands_;  ///< a transcript of nothing else; null if there are none
  /// By the identity of the stroke that has written on behind them.
  std::map<std::string, std::vector<Command>> places_;
  std::vector<Command> last_;
};

}  // namespace quorvex
