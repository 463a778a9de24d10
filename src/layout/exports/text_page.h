#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "layout/page.h"

namespace quorvex {

/// A page as rows of characters.
class CImageFile {
 public:
  /// Puts text over what stands there.
  void PutText(std::u16string_view text, int row, int column);
  /// Puts text behind the row's last character.
  void AppendText(std::u16string_view text, int row);

  /// The rows up to the last one with text.
  const std::vector<std::u16string>& rows() const { return rows_; }

 private:
  std::u16string& GetRow(int row);

  std::vector<std::u16string> rows_;
};

/// A page that was laid out with fixed-pitch letters. Every line gets a row of its own, however
/// close lines stand. `ending` may add something behind a line of text.
CImageFile MakeTextImage(const Page& page, int column_width, int row_height,
                         const std::function<std::u16string(const PageLine&)>& ending = {});

}  // namespace quorvex
