#pragma once

#include <QPoint>
#include <QPointF>
#include <QRectF>
#include <QRegion>
#include <QSize>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "document/model/doc_handle.h"
#include "layout/layout_options.h"
#include "layout/page.h"
#include "settings/values/color_scheme.h"
#include "windows/layout/page_fonts.h"

namespace quorvex {

inline TextPosition PlaceOf(const CDocHandle& at) {
  return {at.GetParagraphId(), at.GetCharIndex()};
}

/// The part of a transcript that a window shows: which line is the first, and what stands where. It
/// is laid out when somebody looks, and only when something has changed.
class TextScreen {
 public:
  explicit TextScreen(CEngDoc& document);

  /// The window's own copy of the user's display settings.
  const ColorScheme& scheme() const { return scheme_; }
  void SetScheme(const ColorScheme& scheme);
  /// In pixels.
  void SetSize(QSize size) { size_ = size; }
  /// How far a page that is wider than the window is moved to the left.
  void SetLeft(int pixels);
  /// What a translation would write next. It is shown behind its last word.
  void SetPendingText(PendingText text, std::optional<TextPosition> live_from);
  /// The last words of it; none when they stand below the window.
  std::optional<PageRect> FindPendingWords();
  /// Print commands, headers and footers are shown in place while the cursor is on one of them.
  void ShowCommands(bool show) { shows_commands_ = show; }
  /// Fonts or other things have changed that the document doesn't know of.
  void ForgetLooks();

  // What is shown ---------------------------------------------------------------------------------

  const std::vector<Page>& pages();
  const PageFonts& fonts() const { return *fonts_; }
  /// The desk that is seen between pages.
  const std::vector<PageRect>& gaps() const { return gaps_; }
  /// What looks different since the last call, in pixels.
  QRegion TakeOutdated();

  int GetZoom() const;        ///< pixels an inch, and percent
  double scale() const;       ///< pixels a twip
  int GetPageWidth() const;   ///< in pixels
  QPointF GetOrigin() const;  ///< the pixel where the twips begin
  QRect ToPixels(const PageRect& area) const;
  /// The room for the lines of a paragraph, in pixels, with a blank that hangs over and a cursor.
  QRect GetTextColumn(const CDocHandle& at) const;
  QPoint ToTwips(QPointF pixel) const;
  /// Where a click puts the cursor.
  std::optional<TextPosition> FindPlace(QPointF pixel);

  // Which part ------------------------------------------------------------------------------------

  const CDocHandle& top() const { return top_; }
  /// By display lines. False when it was at the document's edge already.
  bool ScrollLines(int lines);
  void ScrollToLine(int abs_line);
  /// As far down as it takes to see what a translation would write next where it will stay: that
  /// may be a new page.
  void ScrollToPendingText(int room_below);
  /// The line of the position becomes the first.
  void ScrollTo(const CDocHandle& at);
  /// As little as it takes to see the position with so many half lines below it.
  void ScrollIntoView(const CDocHandle& at, int room_below);
  /// The same with as much text above it as there is room for.
  void ScrollToBottom(const CDocHandle& at, int room_below);
  /// The first line that can be read.
  std::optional<TextPosition> GetFirstLine();
  /// The last line that can be read to its lower edge.
  std::optional<TextPosition> GetLastLine();
  /// Double-spaced lines that the window has room for.
  int CountLines() const;
  /// Whether the screen doesn't show what stands there, such as a print command.
  bool IsHidden(const CDocHandle& at) const;

 private:
  /// What the pages were made of.
  struct State {
    std::uint64_t revision = 0;
    TextPosition top;
    int hidden = 0;
    QSize size;
    bool shows_commands = false;
    PendingText pending_text;
    std::optional<TextPosition> live_from;
    bool operator==(const State&) const = default;
  };

  CEngDoc& document() const { return top_.GetDocument(); }
  int height_in_twips() const;
  int GetReadableHeight(int room_below) const;
  bool IsShown(const CDocHandle& at) const { return shows_commands_ || !IsHidden(at); }
  void MoveUp(const std::vector<Page>& pages, int twips);
  std::vector<Page> LayOut(const CDocHandle& top, int height) const;
  void AddOutdated(const std::vector<Page>& before);

  CDocHandle top_;
  int hidden_ = 0;  ///< twips from the beginning of its line, or page, to the window's upper edge
  ColorScheme scheme_;
  std::unique_ptr<PageFonts> fonts_;
  std::vector<FontEntry> document_fonts_;  ///< that they were made for
  QSize size_{800, 600};
  int left_ = 0;
  bool shows_commands_ = false;
  PendingText pending_text_;
  std::optional<TextPosition> live_from_;

  std::optional<State> state_;  ///< none: to be laid out anew in any case
  std::vector<Page> pages_;
  std::vector<PageRect> gaps_;
  QRegion outdated_;
};

}  // namespace quorvex
