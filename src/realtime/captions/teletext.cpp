#include "realtime/captions/teletext.h"

#include <algorithm>
#include <bit>
#include <iterator>
#include <utility>

#include "core/text/code_page.h"
#include "realtime/output_event.h"

namespace quorvex {
namespace {

constexpr std::size_t kColumns = 40;
constexpr char kDoubleHeight = 0x0D;
constexpr std::string_view kStartBox = "\x0B\x0B";
constexpr std::string_view kEndBox = "\x0A\x0A";
constexpr char kRowsPacket = '\x8F';
constexpr char kEndOfRows = 0x10;
constexpr std::string_view kPagePacket = "\x0E\x15";
/// The codes in the order of CaptionColor.
constexpr std::string_view kColorCodes = "\x07\x03\x01\x02\x04\x06\x05";

/// A value of four bits as a Hamming code: four more bits protect it.
char Hamming(int value) {
  return "\x15\x02\x49\x5E\x64\x73\x38\x2F\xD0\xC7\x8C\x9B\xA1\xB6\xFD\xEA"[value & 0x0F];
}

/// The character of the English set that is, or comes closest to, the given one. That set has its
/// own signs in thirteen places, and no accents. "Œ" is read as an E: with "o", "œuvre" would be
/// another word.
char TeletextCharacter(char byte) {
  constexpr std::u16string_view kPlaced = u"£#½¼¾÷–—_[]{}\\^`~«»“”„‘’‚´•…·¡¿¢©®°ªº¹²³ŠšŽžŸŒœ€¶";
  constexpr std::string_view kPlaces = "#_\\{}~```()()/''-\"\"\"\"\"''''...!?cCRoao123SsZzYEeE_";
  static_assert(kPlaced.size() == kPlaces.size());
  constexpr char16_t kFirstAccented = 0xC0;
  constexpr std::string_view kBaseLetters =
      "AAAAAAECEEEEIIIIDNOOOOOxOUUUUYPsaaaaaaeceeeeiiiidnooooo~ouuuuypy";

  const char16_t character = ByteToWide(static_cast<unsigned char>(byte));
  if (const auto at = kPlaced.find(character); at != kPlaced.npos) return kPlaces[at];
  if (character < 0x7F) return byte;
  const auto accented = static_cast<std::size_t>(character - kFirstAccented);
  return accented < kBaseLetters.size() ? kBaseLetters[accented] : '?';
}

std::string FillRow(std::string row) {
  row.resize(kColumns, ' ');
  for (char& byte : row) {
    if (std::popcount(static_cast<unsigned char>(byte)) % 2 == 0) byte |= '\x80';
  }
  return row;
}

std::string RowsPacket(int screen_row, const std::vector<std::string>& bodies, int low_bits) {
  std::string packet{kRowsPacket, Hamming(static_cast<int>(bodies.size()))};
  for (const std::string& body : bodies) {
    packet += Hamming(screen_row >> low_bits);
    packet += Hamming(screen_row & ((1 << low_bits) - 1));
    packet += body;
    screen_row += 2;
  }
  return packet + kEndOfRows;
}

}  // namespace

char TeletextColor(int color) {
  const auto index = static_cast<std::size_t>(color);
  return kColorCodes[index < kColorCodes.size() ? index : 0];
}

int ColorOfTeletextCode(char code) {
  const auto at = kColorCodes.find(code);
  return at == kColorCodes.npos ? kCaptionWhite : static_cast<int>(at);
}

std::string FormatTeletextRow(std::string_view text) {
  std::string row(1, kDoubleHeight);
  bool in_box = false;
  for (const char c : text.substr(0, kTeletextRoom)) {
    const bool is_color = kColorCodes.find(c) != kColorCodes.npos;
    if (c != kTeletextIndent && !is_color && !std::exchange(in_box, true)) row += kStartBox;
    row += c == kTeletextIndent ? ' ' : TeletextCharacter(c);
  }
  return FillRow(row.append(kEndBox));
}

std::string TeletextRollUpPacket(int screen_row, const std::vector<std::string>& rows) {
  constexpr int kLowBits = 4;
  std::vector<std::string> bodies;
  for (const std::string& row : rows) {
    bodies.push_back(row.empty() ? FillRow({kDoubleHeight}) : FormatTeletextRow(row));
  }
  return RowsPacket(screen_row, bodies, kLowBits);
}

std::string TeletextPopOnPacket(int screen_row, const std::vector<std::string>& rows) {
  constexpr int kLowBits = 3;
  std::vector<std::string> bodies;
  std::ranges::transform(rows, std::back_inserter(bodies), FormatTeletextRow);
  return RowsPacket(screen_row, bodies, kLowBits);
}

std::string TeletextPagePacket(std::string_view page) {
  constexpr std::string_view kDigits = "0123456789ABCDEF";
  constexpr std::string_view kUsualPage = "888";
  page = page.substr(0, kUsualPage.size());
  // "CC1", a channel of line 21, looks like a page but is none that a television can choose.
  const bool is_page = page.size() == kUsualPage.size() && page.front() <= '9' &&
                       page.find_first_not_of(kDigits) == page.npos;
  if (!is_page) page = kUsualPage;
  std::string packet(kPagePacket);
  for (const char digit : page) packet += Hamming(static_cast<int>(kDigits.find(digit)));
  return packet.append(kTeletextClear);
}

}  // namespace quorvex
