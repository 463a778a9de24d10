#pragma once

#include <string>
#include <string_view>

class QPlainTextEdit;

namespace quorvex {

/// Shows a text that only changes at its end, and stays quick however long the text grows.
class LessonPane {
 public:
  explicit LessonPane(QPlainTextEdit& edit);

  /// Shows the text and scrolls to its end. The last `marked` bytes are highlighted.
  void Show(std::string_view text, std::size_t marked = 0);

 private:
  QPlainTextEdit& edit_;
  std::string shown_;
  std::size_t marked_ = 0;
};

}  // namespace quorvex
