#pragma once

#include <string>

#include "document/model/doc_handle.h"

namespace quorvex {

class RealtimeOutputs;

/// Some outputs show nothing of live text before a caption is complete. They get each paragraph as
/// one when the next has begun; other outputs have it already, and don't get it again.
class WholeCaptions {
 public:
  /// What stands there already counts as shown. `writing` is where the live text ends.
  explicit WholeCaptions(const CDocHandle& writing);

  /// `to_the_end`: also the paragraph that is being written.
  void Send(RealtimeOutputs& outputs, bool to_the_end);

 private:
  void Show(RealtimeOutputs& outputs);
  bool IsNew();

  const CDocHandle& writing_;
  CDocHandle next_;
  int shown_paragraph_ = 0;
  std::u16string shown_words_;
};

}  // namespace quorvex
