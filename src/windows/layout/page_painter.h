#pragma once

#include <QColor>
#include <QImage>
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "layout/page.h"
#include "settings/values/color_scheme.h"
#include "windows/kit/qt_color.h"
#include "windows/layout/page_fonts.h"

class QPainter;

namespace quorvex {

/// The pictures of the pages. Each file is read only once.
class PagePictures {
 public:
  using FindFile = std::function<std::filesystem::path(const std::string& name)>;
  explicit PagePictures(FindFile find_file) : find_file_(std::move(find_file)) {}

  /// The picture; an empty image when the file can't be read.
  const QImage& Get(const std::string& name);
  /// The names of those that couldn't be read.
  std::vector<std::string> ListMissing() const;

 private:
  FindFile find_file_;
  std::map<std::string, QImage> pictures_;
};

/// What a window shows on top of its pages. All places are given as in page_places.h.
struct ScreenMarks {
  std::vector<PageRect> block;
  std::vector<PageRect> misspelled;
  std::optional<PageRect> caret;
  int selected_box_line = -1;

  /// The cursor of another user in a shared session.
  struct User {
    PageRect caret;
    std::u16string name;
    Color color = 0;

    bool operator==(const User&) const = default;
  };
  std::vector<User> users;
};

/// Draws pages that have been laid out. The painter counts in twips from the top left corner: a
/// window scales it by zoom / 1440, a printer or PDF by its dots per inch / 1440.
class PagePainter {
 public:
  explicit PagePainter(const PageFonts& fonts, PagePictures* pictures = nullptr)
      : fonts_(fonts), pictures_(pictures) {}

  /// Draws a page for paper or PDF: in black, except for text with a colour of its own.
  void PaintPaper(QPainter& painter, const Page& page) const;
  /// Draws pages in a window, which must already be filled with the scheme's page colour.
  void PaintScreen(QPainter& painter, std::span<const Page> pages, const ColorScheme& scheme,
                   const ScreenMarks& marks = {}) const;

 private:
  void PaintPictures(QPainter& painter, const Page& page) const;
  void PaintScreenLine(QPainter& painter, const PageLine& line, const ColorScheme& scheme) const;

  const PageFonts& fonts_;
  PagePictures* pictures_;
};

}  // namespace quorvex
