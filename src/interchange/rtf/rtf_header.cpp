#include "interchange/rtf/rtf_header.h"

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

constexpr int kWidthWithoutRightMargin = 10800;

std::string FormatStyleCodes(const PghFormatData& format, const PageLayout& layout) {
  return RtfWord("li", format.left) + RtfWord("fi", format.indent - format.left) +
         RtfWord("ri", GetRtfTextWidth(layout) - format.right) +
         std::string(format.align != 0 ? RtfAlignment(format.align) : "") +
         RtfWord("f", format.font) + RtfWord("sl", layout.line_height * format.spacing);
}

}  // namespace

std::string MakeRtfHeader(const CEngDoc& document, int strokes) {
  const TranscriptHeader& header = document.header();
  const CUserSet& user = document.user();
  std::string rtf = "{\\rtf1\\ansi\\cxtranscript \r\n{\\fonttbl\r\n";
  for (int number = 0; const FontEntry& font : header.fonts) {
    rtf += "{" + RtfWord("f", number++) + " " + RtfText(StdStringToWString(font.face)) + ";}\r\n";
  }
  rtf += "}\r\n{\\*\\cxrev100}{\\*\\cxsystem {\\i Quorvex} Rev " + user.session.program_version +
         " by Pellanor, Inc.}{\\info {" +
         RtfWord("cxnoflines", user.settings.document.page_layout.lines_per_page / 2) +
         RtfWord("cxnofstrokes", strokes) + "\\cxframes30}}\\paperw12240" +
         RtfWord("margl", header.layout.left_offset + header.layout.line_number_margin) +
         "\\margr1440\r\n{\\stylesheet\r\n";
  for (int number = 0; const PghFormatData& format : header.formats) {
    rtf += "{" + RtfWord("s", number) + (number > 0 ? "\\sbasedon0" : "") + "\\snext0" +
           FormatStyleCodes(format, header.layout) + " " +
           RtfText(StdStringToWString(MapStyleName(format.name))) + ";}\r\n";
    ++number;
  }
  return rtf + "}\r\n";
}

std::string MapStyleName(const std::string& name) {
  if (name == "Speaker") return "Colloquy";
  if (name == "speaker Paragraph") return "Contin Col";
  if (name == "question Paragraph") return "Contin Q";
  if (name == "answer Paragraph") return "Contin A";
  if (name[0] >= '1' && name[0] <= '8' && name.substr(1) == " Style") {
    return "Normal " + name.substr(0, 1);
  }
  return name.substr(0, name.find('_'));
}

int GetRtfTextWidth(const PageLayout& layout) {
  return kWidthWithoutRightMargin - layout.line_number_margin - layout.left_offset;
}

int GetRtfStyle(const std::vector<PghFormatData>& formats, int format) {
  if (format < 0 || format >= std::ssize(formats)) return 0;
  const std::string_view name = formats[format].name;
  const std::size_t bracket = name.find('(');
  if (bracket == std::string_view::npos) return format;
  for (auto other = static_cast<int>(formats.size()) - 1; other >= 0; --other) {
    if (formats[other].name == name.substr(0, bracket)) return other;
  }
  return format;
}

std::string RtfWord(std::string_view word, int number) {
  return "\\" + std::string(word) + IntToString(number);
}

void AppendRtfCharacter(std::string& rtf, char16_t character) {
  constexpr char16_t kFirstHigh = 0x80;
  if (character < kFirstHigh) {
    if (character == u'\\' || character == u'{' || character == u'}') rtf += '\\';
    if (character >= u' ') rtf += static_cast<char>(character);
    return;
  }
  // Older readers pass over the first form and take the byte. Others on a computer with another
  // code page would read that as another letter.
  const unsigned char byte = GetCodePage() == CodePage::kWindows1252 ? WideToByte(character, 0) : 0;
  rtf += RtfWord("u", static_cast<std::int16_t>(character)) +
         (byte != 0 ? "\\'" + ByteToHex(byte) : "?");
}

std::string RtfText(std::u16string_view text) {
  std::string rtf;
  for (const char16_t character : text) AppendRtfCharacter(rtf, character);
  return rtf;
}

std::string_view RtfAlignment(int align) {
  constexpr std::string_view kWords[] = {"\\ql", "\\qc", "\\qr", "\\qj"};
  return align >= 0 && align < std::ssize(kWords) ? kWords[align] : kWords[0];
}

}  // namespace quorvex
