#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace quorvex {

class CDocHandle;

/// Finished text that a writer sends beside its strokes, put together to words and paragraphs.
class ExternalText {
 public:
  using Write = std::function<void(const std::string& text, bool ends_paragraph)>;

  /// Calls `write` for every stretch of text that is complete.
  void ProcessExternalText(std::string_view received, const Write& write);

 private:
  std::string text_;
  bool skipping_ = false;  ///< until the end of the line
  char last_ = ' ';        ///< character that was printable
};

/// Writes such text as typed, and ends the paragraph behind it.
void InsertExternalText(CDocHandle& at, const std::string& text, bool ends_paragraph);

}  // namespace quorvex
