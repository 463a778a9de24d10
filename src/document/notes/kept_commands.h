#pragma once

#include <cstddef>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// Print commands, headers, footers and indexes that somebody has put into a transcript. No notes
/// have them, so a new translation takes them over. A title page above an index goes with it.
class KeptCommands {
 public:
  explicit KeptCommands(const CEngDoc& transcript);

  /// Puts them in front of the text before which they stood, but for those that the notes have
  /// brought with a block or a by-line.
  void PutInto(CEngDoc& document) const;
  /// The same for those behind all that strokes have written. They go with the closing block.
  void PutAtEnd(CEngDoc& document) const;

 private:
  /// A paragraph that no stroke has written: a command, or a text whose place tells that of others.
  /// An index is one line.
  struct Line {
    std::u16string text;
    // Where begins and ends what somebody has put there, among the commands:
    std::size_t first = 0;
    std::size_t end = 0;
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
