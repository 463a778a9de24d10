#include "core/text/dos_text.h"

#include "core/text/code_page.h"

namespace quorvex {
namespace {

constexpr unsigned char kFirstHighByte = 0x80;
constexpr std::u16string_view kCodePage437 =
    u"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥₧ƒáíóúñÑªº¿⌐¬½¼¡«»░▒▓│┤╡╢╖╕╣║╗╝╜╛┐"
    u"└┴┬├─┼╞╟╚╔╩╦╠═╬╧╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀αßΓπΣσµτΦΘΩδ∞φε∩≡±≥≤⌠⌡÷≈°∙·√ⁿ²■\u00A0";
constexpr std::u16string_view kCodePage866 =
    u"АБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯабвгдежзийклмноп░▒▓│┤╡╢╖╕╣║╗╝╜╛┐"
    u"└┴┬├─┼╞╟╚╔╩╦╠═╬╧╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀рстуфхцчшщъыьэюяЁёЄєЇїЎў°∙·√№¤■\u00A0";
static_assert(kCodePage437.size() == kFirstHighByte && kCodePage866.size() == kFirstHighByte);

char16_t DosCharacter(unsigned char byte) {
  if (byte < kFirstHighByte) return byte;
  const bool cyrillic = GetCodePage() == CodePage::kWindows1251;
  return (cyrillic ? kCodePage866 : kCodePage437)[byte - kFirstHighByte];
}

}  // namespace

std::u16string DosToWide(std::string_view text) {
  std::u16string wide;
  wide.reserve(text.size());
  for (const unsigned char byte : text) wide += DosCharacter(byte);
  return wide;
}

}  // namespace quorvex
