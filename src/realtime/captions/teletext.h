#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

// Packets for an inserter of teletext subtitles. The text of a row is in the user's code page, with
// the codes below between its letters.

inline constexpr char kTeletextFlash = 0x08;
/// A blank that stays outside the subtitle's box.
inline constexpr char kTeletextIndent = '\xA0';
/// What a row of 40 columns leaves for its text, beside its height and its box.
inline constexpr std::size_t kTeletextRoom = 35;
inline constexpr std::string_view kTeletextClear = "\x98";

/// The code for a CaptionColor.
char TeletextColor(int color);
/// The CaptionColor of a code.
int ColorOfTeletextCode(char code);
inline bool IsTeletextCode(char c) { return c > 0 && c <= kTeletextFlash; }

/// Formats a row: 40 bytes with odd parity, double height, the text in a box, in the English
/// national set.
std::string FormatTeletextRow(std::string_view text);

/// Packets with rows of double height, the first of them on `screen_row`. Inserters read the
/// address of a row in one way for roll-up and in another for pop-on captions.
std::string TeletextRollUpPacket(int screen_row, const std::vector<std::string>& rows);
std::string TeletextPopOnPacket(int screen_row, const std::vector<std::string>& rows);
/// Tells the inserter its page. Anything but three hexadecimal digits means the usual page of
/// subtitles, 888.
std::string TeletextPagePacket(std::string_view page);

}  // namespace quorvex
