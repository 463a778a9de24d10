#include "core/text/dos_text.h"

#include <cstdlib>

#include "core/text/code_page.h"

namespace quorvex {
namespace {

constexpr unsigned char kFirstHighByte = 0x80;
constexpr std::u16string_view kCodePage437 =
    u"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥₧ƒáíóúñÑªº¿⌐¬½¼¡«»░▒▓│┤╡╢╖╕╣║╗╝╜╛┐"
    u"└┴┬├─┼╞╟╚╔╩╦╠═╬╧╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀αßΓπΣσµτΦΘΩδ∞φε∩≡±≥≤⌠⌡÷≈°∙·√ⁿ²■\u00A0";
constexpr std::u16string_view kCodePage850 =
    u"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒáíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐"
    u"└┴┬├─┼ãÃ╚╔╩╦╠═╬¤ðÐÊËÈıÍÎÏ┘┌█▄¦Ì▀ÓßÔÒõÕµþÞÚÛÙýÝ¯´\u00AD±‗¾¶§÷¸°¨·¹³²■\u00A0";
constexpr std::u16string_view kCodePage866 =
    u"АБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯабвгдежзийклмноп░▒▓│┤╡╢╖╕╣║╗╝╜╛┐"
    u"└┴┬├─┼╞╟╚╔╩╦╠═╬╧╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀рстуфхцчшщъыьэюяЁёЄєЇїЎў°∙·√№¤■\u00A0";
static_assert(kCodePage437.size() == kFirstHighByte && kCodePage850.size() == kFirstHighByte &&
              kCodePage866.size() == kFirstHighByte);

/// Whether DOS had the letters of the United States here: "en_US.UTF-8", or no country at all.
bool IsDosAmerican() {
  for (const char* const name : {"LC_ALL", "LC_CTYPE", "LANG"}) {
    const char* const value = std::getenv(name);
    if (value == nullptr || *value == '\0') continue;
    const std::string_view locale(value);
    return locale.find('_') == locale.npos || locale.find("_US") != locale.npos;
  }
  return true;
}

char16_t DosCharacter(unsigned char byte, bool is_american) {
  if (byte < kFirstHighByte) return byte;
  const bool cyrillic = GetCodePage() == CodePage::kWindows1251;
  return (cyrillic      ? kCodePage866
          : is_american ? kCodePage437
                        : kCodePage850)[byte - kFirstHighByte];
}

}  // namespace

std::u16string DosToWide(std::string_view text) {
  std::u16string wide;
  wide.reserve(text.size());
  const bool is_american = IsDosAmerican();
  for (const unsigned char byte : text) wide += DosCharacter(byte, is_american);
  return wide;
}

}  // namespace quorvex
