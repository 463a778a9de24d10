#pragma once

#include <string>
#include <string_view>

namespace quorvex {

// Caption data as televisions read it from line 21 (EIA-608), for the first caption channel of
// either field: CC1 and CC3. Parity is the encoder's business.

enum class Line21Command : char {
  kResumeLoading = 0x20,  ///< what follows is written unseen
  kBackspace = 0x21,
  kRollUp2 = 0x25,
  kRollUp3 = 0x26,
  kRollUp4 = 0x27,
  kFlashOn = 0x28,
  kResumeDirect = 0x29,
  kEraseDisplayed = 0x2C,
  kCarriageReturn = 0x2D,
  kEraseHidden = 0x2E,
  kEndOfCaption = 0x2F,  ///< shows what was written unseen
};

std::string Line21Code(Line21Command command, bool second_field);
/// Any number of rows other than 2 and 3 gives 4.
std::string Line21RollUp(int rows, bool second_field);

inline constexpr int kLine21Rows = 15;
/// Sets the row where text goes on. Any row outside 1 to 14 is row 15; the indent counts in steps
/// of four columns.
std::string Line21Row(int row);
std::string Line21IndentedRow(int row, int steps);

/// Takes a column and changes the colour (CaptionColor) of what follows.
std::string Line21Color(int color, bool underline = false);
std::string Line21Italics(bool underline);
/// Sets the background of what follows in the row. It takes the place of the character in front of
/// it.
std::string Line21Background(int color, bool semi_transparent);
inline constexpr std::string_view kLine21TransparentSpace = "\x11\x39";

/// The caption characters for a text of code page 1252, or those that come closest. With
/// `doubled`, special characters that would otherwise be taken for a repetition go out twice.
std::string TranslateCaptionText(std::string_view text, bool doubled = false);
/// How many columns of the screen the character takes; 0 when it is not sent.
int CountCaptionColumns(char character);

}  // namespace quorvex
