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
  static constexpr int kNone = -1;

  /// A paragraph that no stroke has written: a command, or a text whose place tells that of others.
  struct Line {
    std::u16string text;
    int command = kNone;  ///< its number if somebody has put it there
  };

  void Put(const std::vector<Line>& lines, CEngDoc& document, CParagraph* place) const;
  CParagraph* PutBefore(CParagraph& place, CEngDoc& document, const CParagraph& command) const;

  std::shared_ptr<CEngDoc> transcript_;  ///< of nothing but commands; null if there are none
  std::vector<const CParagraph*> commands_;
  /// By the identity of the stroke that has written on behind them.
  std::map<std::string, std::vector<Line>> places_;
  std::vector<Line> last_;
};

}  // namespace quorvex
