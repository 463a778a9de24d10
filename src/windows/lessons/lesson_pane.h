#pragma once

#include <string>
#include <string_view>

class QPlainTextEdit;

namespace quorvex {

/// Shows a text that changes at its end only, however long it grows.
class LessonPane {
 public:
  explicit LessonPane(QPlainTextEdit& edit);

  /// The end is in sight afterwards, and so many bytes of it are marked.
  void Show(std::string_view text, std::size_t marked = 0);

 private:
  QPlainTextEdit& edit_;
  std::string shown_;
  std::size_t marked_ = 0;
};

}  // namespace quorvex
