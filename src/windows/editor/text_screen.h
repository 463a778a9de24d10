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

/// The part of a transcript that a window shows: which line comes first, and what stands where. It
/// is laid out when it is asked for, and anew only after something has changed.
class TextScreen {
 public:
  explicit TextScreen(CEngDoc& document);

  /// The window's own copy of the user's display settings.
  const ColorScheme& scheme() const { return scheme_; }
  void SetScheme(const ColorScheme& scheme);
  /// The size of the window in pixels.
  void SetSize(QSize size) { size_ = size; }
  /// How many pixels a page that is wider than the window is moved to the left.
  void SetLeft(int pixels);
  /// Sets the text that the translation would write next. It is shown behind the last word of the
  /// translation.
  void SetPendingText(PendingText text, std::optional<TextPosition> live_from);
  void SetOfferedText(OfferedText text) { offered_text_ = std::move(text); }
  std::vector<PageRect> FindOfferedText();
  /// The last of the pending words; nothing when they are below the window.
  std::optional<PageRect> FindPendingWords();
  /// Makes print commands, headers and footers visible in their places, as is done while the cursor
  /// is on one of them.
  void ShowCommands(bool show) { shows_commands_ = show; }
  /// Lays everything out anew. Called when fonts or settings have changed, which the document's
  /// revision doesn't tell.
  void ForgetLooks();

  // What is shown ---------------------------------------------------------------------------------

  const std::vector<Page>& pages();
  const PageFonts& fonts() const { return *fonts_; }
  /// The areas between pages, in which the desk behind them is seen.
  const std::vector<PageRect>& gaps() const { return gaps_; }
  /// What has to be repainted since the last call, in pixels.
  QRegion TakeOutdated();

  int GetZoom() const;        ///< pixels per inch, also the percentage of the zoom
  double scale() const;       ///< pixels per twip
  int GetPageWidth() const;   ///< in pixels
  QPointF GetOrigin() const;  ///< the pixel at which the page's twips begin
  QRect ToPixels(const PageRect& area) const;
  /// The horizontal room for the lines of a paragraph, in pixels, including a blank that hangs over
  /// at the end and the caret behind it.
  QRect GetTextColumn(const CDocHandle& at) const;
  QPoint ToTwips(QPointF pixel) const;
  /// The position in the text for a click at this pixel.
  std::optional<TextPosition> FindPlace(QPointF pixel);

  // Which part ------------------------------------------------------------------------------------

  const CDocHandle& top() const { return top_; }
  /// The first line, and how much of it is cut off.
  struct Scroll {
    CDocHandle top;
    int hidden;
    bool operator==(const Scroll&) const = default;
  };
  Scroll GetScroll() const { return {top_, hidden_}; }
  void SetScroll(const Scroll& scroll) {
    top_ = scroll.top;
    hidden_ = scroll.hidden;
  }
  /// Scrolls by lines as displayed. False when the edge of the document was reached already.
  bool ScrollLines(int lines);
  void ScrollToLine(int abs_line);
  /// Scrolls down until the pending text can be seen in the place where it will be written, which
  /// may be on a new page.
  void ScrollToPendingText(int room_below);
  /// Makes the line of the position the first one in the window.
  void ScrollTo(const CDocHandle& at);
  /// Scrolls as little as possible until the position can be seen, with this many half lines below
  /// it.
  void ScrollIntoView(const CDocHandle& at, int room_below);
  /// Scrolls so that the position is as low as possible, with `room_below` half lines under it and
  /// as much text above it as fits.
  void ScrollToBottom(const CDocHandle& at, int room_below);
  /// The first line whose letters aren't cut off.
  std::optional<TextPosition> GetFirstLine();
  /// The last line that can be seen down to its lower edge.
  std::optional<TextPosition> GetLastLine();
  /// How many double-spaced lines the window has room for.
  int CountLines() const;
  /// Whether the position is in text that the screen doesn't show, such as a print command.
  bool IsHidden(const CDocHandle& at) const;

 private:
  /// All that the layout of the pages depends on. While it stays the same, they needn't be laid out
  /// anew.
  struct State {
    std::uint64_t revision = 0;
    TextPosition top;
    int hidden = 0;
    QSize size;
    bool shows_commands = false;
    PendingText pending_text;
    OfferedText offered_text;
    std::optional<TextPosition> live_from;
    bool operator==(const State&) const = default;
  };

  CEngDoc& document() const { return top_.GetDocument(); }
  int height_in_twips() const;
  int GetReadableHeight(int room_below) const;
  bool IsShown(const CDocHandle& at) const { return shows_commands_ || !IsHidden(at); }
  std::vector<PageRect> FindAdded(int kind);
  void MoveUp(const std::vector<Page>& pages, int twips);
  std::vector<Page> LayOut(const CDocHandle& top, int height) const;
  void AddOutdated(const std::vector<Page>& before);

  CDocHandle top_;
  /// How many twips of the first line, or of the margin above it, are cut off by the window's upper
  /// edge.
  int hidden_ = 0;
  ColorScheme scheme_;
  std::unique_ptr<PageFonts> fonts_;
  std::vector<FontEntry> document_fonts_;  ///< the document's fonts when `fonts_` was made
  QSize size_{800, 600};
  int left_ = 0;
  bool shows_commands_ = false;
  PendingText pending_text_;
  OfferedText offered_text_;
  std::optional<TextPosition> live_from_;

  std::optional<State> state_;  ///< what `pages_` were laid out for; empty: lay out anew
  std::vector<Page> pages_;
  std::vector<PageRect> gaps_;
  QRegion outdated_;
};

}  // namespace quorvex
