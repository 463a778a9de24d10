#include "realtime/captions/out_lc.h"

#include <algorithm>

namespace quorvex {
namespace {

constexpr std::string_view kTwoRows = "\x1A\x36";
constexpr std::string_view kThreeRows = "\x1A\x33";
constexpr std::string_view kOtherStyle = "\x09";
constexpr char kColorFollows = 0x1C;
/// The codes in the order of CaptionColor.
constexpr std::string_view kColorCodes = "781299B";

/// The upper half of code page 1252 in the display's letters, or the closest that it has. "¶" is
/// its sign for music.
constexpr std::string_view kUpperHalf =
    "\x45\x3F\x2C\x9F\x22\x2E\x3F\x3F\x3F\x3F\x53\x3C\x45\x3F\x5A\x3F"
    "\x3F\x27\x27\x22\x22\xF9\x2D\x2D\x3F\x54\x73\x3E\x65\x3F\x7A\x59"
    "\xFF\xAD\x9B\x9C\x3F\x9D\x7C\x3F\x3F\x63\xA6\xAE\xAA\x2D\x72\x3F"
    "\xF8\xF1\xFD\x33\x27\xE6\x9E\xFA\x3F\x31\xA7\xAF\xAC\xAB\x33\xA8"
    "\x41\x41\x41\x41\x8E\x8F\x92\x80\x45\x90\x45\x45\x49\x49\x49\x49"
    "\x44\xA5\x4F\x4F\x4F\x4F\x99\x78\x4F\x55\x55\x55\x9A\x59\x3F\xE1"
    "\x85\xA0\x83\x61\x84\x86\x91\x87\x8A\x82\x88\x89\x8D\xA1\x8C\x8B"
    "\x64\xA4\x95\xA2\x93\x6F\x94\xF6\x6F\x97\xA3\x96\x81\x79\x3F\x98";

}  // namespace

void COutLC::SendText(std::string_view text) {
  const std::string bytes = *MakeWord(LeaveOutLoneMark(text));
  line_has_text_ |= !bytes.empty();
  SendSaid(bytes);
}

std::optional<std::string> COutLC::MakeWord(std::string_view letters) const {
  std::string bytes;
  for (const unsigned char c : letters) {
    if (c >= ' ')
      bytes += c < kUpperHalf.size() ? static_cast<char>(c) : kUpperHalf[c - kUpperHalf.size()];
  }
  return bytes;
}

void COutLC::NewLine() {
  if (std::exchange(spares_line_, false)) return;
  line_has_text_ = false;
  AwaitReadersOfRow();
  Send(MakeRow({}));
}

std::string COutLC::MakeRow(std::string_view text) const { return '\r' + *MakeWord(text); }

void COutLC::SpareEmptyLine() { spares_line_ = !line_has_text_ && line_.word.empty(); }

void COutLC::Reset() {
  COutReal::Reset();
  SetCaptionRows();
  ColorChanged();
}

void COutLC::SetCaptionRows() {
  SendSetting(caption_.rows == 2 ? kTwoRows : kThreeRows);
  ColorChanged();
}

void COutLC::ColorChanged() {
  const auto color = static_cast<std::size_t>(caption_.color);
  if (color < kColorCodes.size()) SendSetting(std::string{kColorFollows, kColorCodes[color]});
}

void COutLC::SetCaptionMode(int mode) {
  if ((mode != kRollUp && mode != kPopOn) || mode == caption_.style) return;
  caption_.style = static_cast<CaptionMode>(mode);
  SendSetting(kOtherStyle);
}

void COutLC::ClearScreen() {
  line_has_text_ = false;
  AwaitReaders();
  Send("\f");
}

void COutLC::SendEncoderPing() { Send(caption_.pre_send ? kOtherStyle : "\x1B"); }

}  // namespace quorvex
