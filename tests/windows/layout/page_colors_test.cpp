#include "windows/layout/page_colors.h"

#include <gtest/gtest.h>

#include "settings/user_set.h"

namespace quorvex {
namespace {

const QPalette kBright(Qt::white);
const QPalette kDark(QColor(0x2a, 0x2e, 0x32));

/// Whether this colour is for text on the page. The others have backgrounds of their own or are for
/// lines.
bool IsOnPage(std::size_t number) {
  return number != kColorRedacted && number != kColorCaptionPreview && number != kColorCart;
}

TEST(PageColors, CanBeReadByANewUser) {
  const ColorScheme& scheme = CUserSet().settings.display.scheme;
  for (const QPalette& desk : {kBright, kDark}) {
    const ColorScheme colors = GetPageColors(scheme, desk);
    EXPECT_EQ(IsDark(QColor(colors.back_color[kColorPage])), IsDark(desk.color(QPalette::Window)));
    for (std::size_t i = 0; i < colors.color.size(); ++i) {
      if (!IsOnPage(i)) continue;
      EXPECT_GE(GetContrast(colors.color[i], colors.back_color[i]), 4.5) << "colour " << i;
    }
  }
}

TEST(PageColors, FollowADarkDesktopUnlessThePageHasItsOwn) {
  ColorScheme scheme;
  scheme.color[kColorUntranslated] = Rgb(255, 200, 0);  // can be read on both backgrounds
  scheme.color[kColorConflict] = Rgb(0, 0, 120);
  const ColorScheme dark = GetPageColors(scheme, kDark);
  EXPECT_EQ(dark.color[kColorUntranslated], scheme.color[kColorUntranslated]);
  EXPECT_NE(dark.color[kColorConflict], scheme.color[kColorConflict]);
  EXPECT_GE(GetContrast(dark.color[kColorConflict], dark.back_color[kColorConflict]), 4.5);

  scheme.back_color[kColorPage] = Rgb(255, 255, 240);
  EXPECT_EQ(GetPageColors(scheme, kDark), scheme);
}

}  // namespace
}  // namespace quorvex
