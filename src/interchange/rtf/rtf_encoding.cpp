#include "interchange/rtf/rtf_encoding.h"

#include <algorithm>
#include <utility>

#include "core/text/code_page.h"

namespace quorvex {
namespace {

std::string NameOfCodePage(int code_page) {
  static constexpr std::pair<int, const char*> kOfMacs[] = {{10'000, "macintosh"},
                                                            {10'006, "x-mac-greek"},
                                                            {10'007, "x-mac-cyrillic"},
                                                            {10'081, "x-mac-turkish"},
                                                            {10'029, "x-mac-centraleurroman"}};
  const auto* mac = std::ranges::find(kOfMacs, code_page, &std::pair<int, const char*>::first);
  return mac != std::end(kOfMacs) ? mac->second : "cp" + std::to_string(code_page);
}

bool IsUsers(int code_page) {
  return code_page == RtfEncoding::kUsers ||
         code_page == (GetCodePage() == CodePage::kWindows1251 ? 1251 : 1252);
}

}  // namespace

RtfEncoding::RtfEncoding(int code_page) {
  for (int byte = 0; byte < 256; ++byte) {
    characters_[byte] = ByteToWide(static_cast<unsigned char>(byte));
  }
  if (IsUsers(code_page)) return;
  UErrorCode error = U_ZERO_ERROR;
  converter_.reset(ucnv_open(NameOfCodePage(code_page).c_str(), &error));
  if (U_FAILURE(error)) return;
  UBool starters[256] = {};
  ucnv_getStarters(converter_.get(), starters, &error);
  if (U_SUCCESS(error)) std::ranges::copy(starters, is_first_of_pair_.begin());
  for (int byte = 0x80; byte < 256; ++byte) {
    if (is_first_of_pair_[byte]) continue;
    const char text = static_cast<char>(byte);
    char16_t character[2] = {};
    error = U_ZERO_ERROR;
    if (ucnv_toUChars(converter_.get(), character, 2, &text, 1, &error) == 1) {
      characters_[byte] = character[0];
    }
  }
}

char16_t RtfEncoding::Decode(unsigned char first, unsigned char second) const {
  const char text[] = {static_cast<char>(first), static_cast<char>(second)};
  char16_t character[4] = {};
  UErrorCode error = U_ZERO_ERROR;
  ucnv_toUChars(converter_.get(), character, 4, text, 2, &error);
  return character[0];
}

int RtfEncoding::OfCharset(int charset) {
  static constexpr std::pair<int, int> kCodePages[] = {
      {0, 1252},   {77, 10'000}, {128, 932},  {129, 949},  {134, 936},  {136, 950},
      {161, 1253}, {162, 1254},  {163, 1258}, {177, 1255}, {178, 1256}, {186, 1257},
      {204, 1251}, {222, 874},   {238, 1250}, {254, 437},  {255, 850}};
  const auto* known = std::ranges::find(kCodePages, charset, &std::pair<int, int>::first);
  return known == std::end(kCodePages) ? kUsers : known->second;
}

}  // namespace quorvex
