#include "windows/editor/text_screen.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "document/eng_doc.h"
#include "document/model/paragraph_label.h"
#include "document/model/text_codes.h"
#include "layout/lay_out_page.h"
#include "layout/pages/page_places.h"
#include "layout/pages/screen_zoom.h"
#include "settings/values/page_measures.h"

namespace quorvex {
namespace {

bool HasText(const PageLine& line) { return !line.places.empty(); }

/// Whether the label has the line for itself. The line below it begins at the same index.
bool IsLabelLine(const PageLine& line) { return !line.last && line.end == line.start.index; }

/// Moves the bars between pages out of the pages into `gaps`: windows show the desk behind the
/// pages there.
void TakeGaps(std::vector<Page>& pages, std::vector<PageRect>& gaps) {
  for (Page& page : pages) {
    std::erase_if(page.rules, [&](const PageRule& rule) {
      if (rule.box_line >= 0) return false;
      const bool below = rule.area.left == 0;
      if (below) {
        gaps.push_back(
            {rule.area.left, page.top + rule.area.top, rule.area.width, rule.area.height});
      }
      return true;
    });
  }
}

bool HaveSameFrame(const Page& a, const Page& b) {
  return a.top == b.top && a.width == b.width && a.height == b.height && a.rules == b.rules &&
         a.pictures == b.pictures && a.page_number == b.page_number;
}

/// How far the text must move up for a line to end above `height`, but no further than takes the
/// line to the top.
int GetExcess(const Caret& line, int height) {
  return std::min(line.area.bottom() - height, line.line_top);
}

/// Where the letters of a line are: from their top down to the next line's letters, or to the
/// margin at the end of the page.
struct Letters {
  TextPosition line;
  int top = 0;
  int bottom = 0;

  bool AreCutAt(int y) const { return top < y && y < bottom; }
};

std::vector<Letters> ListLetters(const std::vector<Page>& pages) {
  std::vector<Letters> lines;
  for (const Page& page : pages) {
    bool is_first = true;
    for (const PageLine& line : page.lines) {
      if (!HasText(line) || IsLabelLine(line)) continue;
      const int top = page.top + line.top + line.space_above;
      if (!std::exchange(is_first, false)) lines.back().bottom = top;
      lines.push_back({line.start, top, page.top + line.area_bottom()});
    }
  }
  return lines;
}

/// The first line whose letters aren't cut off by the window's upper edge.
std::optional<Letters> FindFirstLetters(const std::vector<Page>& pages) {
  for (const Letters& line : ListLetters(pages)) {
    if (line.top >= 0) return line;
  }
  return std::nullopt;
}

}  // namespace

TextScreen::TextScreen(CEngDoc& document) : top_(document) { ForgetLooks(); }

void TextScreen::SetScheme(const ColorScheme& scheme) {
  if (scheme == scheme_) return;
  scheme_ = scheme;
  ForgetLooks();
}

void TextScreen::SetLeft(int pixels) {
  if (std::exchange(left_, pixels) != pixels) outdated_ = QRect({}, size_);
}

void TextScreen::SetPendingText(PendingText text, std::optional<TextPosition> live_from) {
  pending_text_ = std::move(text);
  live_from_ = live_from;
}

std::optional<PageRect> TextScreen::FindPendingWords() {
  const std::vector<PageRect> words = FindAdded(kUntranslated);
  return words.empty() ? std::nullopt : std::optional(words.back());
}

std::vector<PageRect> TextScreen::FindOfferedText() { return FindAdded(kTypedText); }

/// The units of this kind that show no text of the transcript.
std::vector<PageRect> TextScreen::FindAdded(int kind) {
  std::vector<PageRect> words;
  for (const Page& page : pages()) {
    for (const PageLine& line : page.lines) {
      for (const CTextUnit& unit : line.units) {
        if (unit.kind != kind || unit.index != -1) continue;
        words.push_back(
            {unit.x, page.top + line.area_top(), unit.width, line.area_bottom() - line.area_top()});
      }
    }
  }
  return words;
}

void TextScreen::ForgetLooks() {
  document_fonts_ = document().header().fonts;
  fonts_ = std::make_unique<PageFonts>(document_fonts_, scheme_);
  state_.reset();
  outdated_ = QRect({}, size_);
}

// What is shown -----------------------------------------------------------------------------------

int TextScreen::GetZoom() const {
  return quorvex::GetZoom(scheme_, document().header().layout, size_.width(), size_.height());
}

double TextScreen::scale() const { return static_cast<double>(GetZoom()) / kTwipsPerInch; }

int TextScreen::height_in_twips() const {
  return std::max(static_cast<int>(size_.height() / scale()), 1);
}

int TextScreen::GetPageWidth() const {
  return static_cast<int>(std::ceil(MakeReadable(document().header().layout).page_width * scale()));
}

QRect TextScreen::GetTextColumn(const CDocHandle& at) const {
  const PageLayout layout = MakeReadable(document().header().layout);
  const int left = layout.left_offset + layout.line_number_margin;
  const int right = at.GetFormatDefinition().right;
  const int width = right > 0 ? right : layout.page_width - left;
  return ToPixels({left, 0, width + 2 * layout.twips_per_unit, 1});
}

QPointF TextScreen::GetOrigin() const {
  const int room = size_.width() - GetPageWidth();
  return {static_cast<double>(room > 0 ? room / 2 : -std::min(left_, -room)), 0};
}

QRect TextScreen::ToPixels(const PageRect& area) const {
  const double pixels = scale();
  return QRectF(area.left * pixels, area.top * pixels, area.width * pixels, area.height * pixels)
      .translated(GetOrigin())
      .toAlignedRect();
}

QPoint TextScreen::ToTwips(QPointF pixel) const {
  return ((pixel - GetOrigin()) / scale()).toPoint();
}

std::vector<Page> TextScreen::LayOut(const CDocHandle& top, int height) const {
  ColorScheme scheme = scheme_;
  scheme.dsp_prt_cmds |= shows_commands_;
  LayoutOptions options = ScreenOptions(document(), scheme);
  options.pending_text = pending_text_;
  options.offered_text = offered_text_;
  options.live_from = live_from_;
  return LayOutScreen(top, height, options, *fonts_);
}

const std::vector<Page>& TextScreen::pages() {
  if (document_fonts_ != document().header().fonts) ForgetLooks();
  const State state{document().revision(), PlaceOf(top_), hidden_,       size_,
                    shows_commands_,       pending_text_, offered_text_, live_from_};
  if (state_ == state) return pages_;
  if (!state_ || state_->size != size_) outdated_ = QRect({}, size_);
  std::vector<Page> now = LayOut(top_, height_in_twips() + hidden_);
  for (Page& page : now) page.top -= hidden_;
  if (hidden_ > 0 && state_ && state_->hidden == hidden_) {
    // The upper edge was placed so that it cuts a margin. If text above has grown or shrunk, it may
    // cut letters now. Then the line that could be read first so far becomes the first line.
    const std::optional<Letters> first = FindFirstLetters(pages_);
    const auto stays = [&](const Letters& line) {
      return line.line == first->line && line.top == first->top;
    };
    if (first && std::ranges::none_of(ListLetters(now), stays)) {
      CDocHandle line(top_);
      MoveTo(line, first->line);
      ScrollTo(line);
      return pages();
    }
  }
  state_ = state;
  std::vector<Page> before = std::exchange(pages_, std::move(now));
  gaps_.clear();
  TakeGaps(pages_, gaps_);
  AddOutdated(before);
  return pages_;
}

void TextScreen::AddOutdated(const std::vector<Page>& before) {
  const auto add_line = [this](const Page& page, const PageLine& line) {
    const int margin = line.height / 4;  // letters may be taller than their line
    outdated_ += ToPixels({0, page.top + line.area_top() - margin, page.width,
                           line.area_bottom() - line.area_top() + 2 * margin});
  };
  if (before.size() != pages_.size() ||
      !std::equal(before.begin(), before.end(), pages_.begin(), HaveSameFrame)) {
    outdated_ = QRect({}, size_);
    return;
  }
  for (std::size_t i = 0; i < pages_.size(); ++i) {
    const std::vector<PageLine>& old_lines = before[i].lines;
    const std::vector<PageLine>& lines = pages_[i].lines;
    for (std::size_t line = 0; line < std::max(old_lines.size(), lines.size()); ++line) {
      const bool was_there = line < old_lines.size();
      const bool is_there = line < lines.size();
      if (was_there && is_there && old_lines[line] == lines[line]) continue;
      if (was_there) add_line(before[i], old_lines[line]);
      if (is_there) add_line(pages_[i], lines[line]);
    }
  }
}

QRegion TextScreen::TakeOutdated() {
  pages();
  return std::exchange(outdated_, QRegion());
}

// Which part --------------------------------------------------------------------------------------

bool TextScreen::IsHidden(const CDocHandle& at) const {
  return !scheme_.dsp_prt_cmds && !CountsOnPage(document(), at.GetParagraph());
}

void TextScreen::ScrollToPendingText(int room_below) {
  if (pending_text_.words.find_first_not_of(u" \n\f") == std::u16string::npos) return;
  constexpr int kBetweenPages = 30;  // the most single lines that fit between the text of two pages
  const CDocHandle top(top_);
  const int hidden = hidden_;
  for (int lines = 0; lines < kBetweenPages; ++lines) {
    if (const std::optional<PageRect> words = FindPendingWords()) {
      const int excess = words->bottom() - GetReadableHeight(room_below);
      if (excess > 0) MoveUp(pages(), excess);
      return;
    }
    MoveUp(pages(), top_.GetLineHeight());
  }
  top_ = top;
  hidden_ = hidden;
}

bool TextScreen::ScrollLines(int lines) {
  bool moved = false;
  for (int left = std::abs(lines); left > 0; --left) {
    CDocHandle next(top_);
    do {
      if (!next.MoveLine(lines > 0)) {
        // At the first line, scrolling up still brings back the margin above it.
        return (lines < 0 && std::exchange(hidden_, 0) > 0) || moved;
      }
    } while (!IsShown(next));
    top_ = next;
    hidden_ = 0;
    moved = true;
  }
  return moved;
}

void TextScreen::ScrollToLine(int abs_line) {
  CDocHandle line(top_);
  line.GoToAbsLine(abs_line);
  ScrollTo(line);
}

void TextScreen::ScrollTo(const CDocHandle& at) {
  hidden_ = 0;
  top_ = at;
  top_.MoveToLineStart();
  while (!IsShown(top_) && top_.MoveLine(true)) {
  }
}

int TextScreen::GetReadableHeight(int room_below) const {
  const int height = height_in_twips();
  return height - std::min(room_below * top_.GetLineHeight(), height / 2);
}

void TextScreen::ScrollIntoView(const CDocHandle& at, int room_below) {
  CDocHandle line(at);
  while (!IsShown(line) && line.MoveLine(true)) {
  }
  line.MoveToLineStart();
  const std::optional<Caret> caret = CaretAt(pages(), PlaceOf(line), {});
  const bool is_in_sight = caret && caret->area.top >= 0;
  if (line.IsAtOrBefore(top_) || (caret && !is_in_sight)) {
    // Text that is written at the window's first position pushes `top_` along, so the view is taken
    // back to the start of the line.
    top_ = line;
    if (!is_in_sight) hidden_ = 0;
  } else if (!caret) {
    ScrollToBottom(line, room_below);
  } else if (const int excess = GetExcess(*caret, GetReadableHeight(room_below)); excess > 0) {
    MoveUp(pages(), excess);
  }
}

/// Moves the text up by at least so many twips. `pages` is the layout from `top_` on. The upper
/// edge may cut margins but no letters, so the move ends between two lines, and a line takes
/// exactly the place of the one before it, even across pages.
void TextScreen::MoveUp(const std::vector<Page>& pages, int twips) {
  const std::vector<Letters> lines = ListLetters(pages);
  if (lines.empty()) return;
  auto first = lines.begin();
  for (auto next = first + 1; next != lines.end(); first = next++) {
    if (first->AreCutAt(twips)) twips = first->bottom;
    if (next->top > twips) break;
  }
  const int letters = first->top - twips;
  if (!MoveTo(top_, first->line)) return;
  hidden_ = 0;
  const std::vector<Letters> now = ListLetters(this->pages());
  if (!now.empty()) hidden_ = std::max(now.front().top - letters, 0);
}

/// Starts more than a window's height above the position and scrolls down until it can be seen.
void TextScreen::ScrollToBottom(const CDocHandle& at, int room_below) {
  const int height = height_in_twips();
  ScrollTo(at);
  for (int up = height / std::max(at.GetLineHeight(), 1); up > 0 && top_.MoveLine(false); --up) {
  }
  const std::vector<Page> pages = LayOut(top_, 3 * height);
  const std::optional<Caret> caret = CaretAt(pages, PlaceOf(at), {});
  if (!caret) return ScrollTo(at);
  const int excess = GetExcess(*caret, GetReadableHeight(room_below));
  if (excess > 0) MoveUp(pages, excess);
}

std::optional<TextPosition> TextScreen::GetFirstLine() {
  const std::optional<Letters> first = FindFirstLetters(pages());
  return first ? std::optional(first->line) : std::nullopt;
}

std::optional<TextPosition> TextScreen::GetLastLine() {
  std::optional<TextPosition> last;
  const int height = height_in_twips();
  for (const Page& page : pages()) {
    for (const PageLine& line : page.lines) {
      if (HasText(line) && page.top + line.area_bottom() <= height) last = line.start;
    }
  }
  return last;
}

std::optional<TextPosition> TextScreen::FindPlace(QPointF pixel) {
  const QPoint place = ToTwips(pixel);
  if (const auto at = HitTest(pages(), place.x(), place.y())) return at;
  // A click between pages or below the text means the nearest line.
  std::optional<int> nearest;
  for (const Page& page : pages()) {
    for (const PageLine& line : page.lines) {
      if (!HasText(line)) continue;
      const int middle = page.top + (line.area_top() + line.area_bottom()) / 2;
      if (!nearest || std::abs(middle - place.y()) < std::abs(*nearest - place.y())) {
        nearest = middle;
      }
    }
  }
  return nearest ? HitTest(pages(), place.x(), *nearest) : std::nullopt;
}

int TextScreen::CountLines() const {
  return std::max(height_in_twips() / (2 * std::max(top_.GetLineHeight(), 1)), 1);
}

}  // namespace quorvex
