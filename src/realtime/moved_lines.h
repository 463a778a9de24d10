#pragma once

namespace quorvex {

class CEngDoc;
class CParagraph;
class RealtimeOutputs;

/// Viewers are told the page and the number of each line. A correction that adds or takes away a
/// line moves all that follow: their paragraphs have to be sent again, or two people who look for
/// "page 12, line 7" find different words.
class MovedLines {
 public:
  /// To be called when a correction may have moved lines.
  void OnCorrected() { is_due_ = true; }
  /// The next paragraph that a viewer knows by other numbers; none when all are right. `written` is
  /// still going out and waits until it's complete.
  CParagraph* FindNext(RealtimeOutputs& outputs, CEngDoc& document, const CParagraph* written);

 private:
  bool is_due_ = false;
  int next_ = 0;  ///< the paragraph to look at next, while a search is under way
};

}  // namespace quorvex
