#pragma once

#include <chrono>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// What somebody types at the end of live text while people speak:
/// `document.Get<UnfinishedText>()`. Receivers that take no corrections get it whole, when it's
/// finished.
class UnfinishedText {
 public:
  explicit UnfinishedText(CEngDoc& /*document*/) {}

  /// Some words, or a whole heading, parenthetical or the like.
  struct Text {
    CDocHandle first, last;  ///< letters
    bool is_aside;

    bool Holds(const CParagraph& paragraph, int index) const;
  };

  /// To be called behind each key that types or erases before the position.
  void OnTyped(const CDocHandle& at);
  void Finish() { is_finished_ = true; }
  /// Whether somebody still types the last one of the texts.
  bool IsGoingOn();

  /// What has still to go out, in the order in which it was begun.
  std::vector<Text> texts;

 private:
  std::chrono::steady_clock::time_point time_;  ///< of the last key
  bool is_finished_ = false;
};

}  // namespace quorvex
