#include "interchange/rtf_layouts.h"

#include <algorithm>
#include <cstdio>

namespace quorvex {
namespace {

struct Spelling {
  char16_t letter;
  const char* word;  ///< control word for the letter
  int ansi;
  int mac;
  int dos;  ///< 0 if DOS doesn't have it
  int cyrillic;
};
constexpr Spelling kSpellings[] = {
    {u'’', "rquote", 0x92, 0xD5, 0, 0x92},    {u'“', "ldblquote", 0x93, 0xD2, 0, 0x93},
    {u'”', "rdblquote", 0x94, 0xD3, 0, 0x94}, {u'–', "endash", 0x96, 0xD0, 0, 0x96},
    {u'é', nullptr, 0xE9, 0x8E, 0x82, 0},     {u'ñ', nullptr, 0xF1, 0x96, 0xA4, 0},
    {u'É', nullptr, 0xC9, 0x83, 0x90, 0}};

std::string Hex(int byte) {
  char text[8];
  std::snprintf(text, sizeof text, byte % 2 != 0 ? "\\'%02x" : "\\'%02X", byte);
  return text;
}

}  // namespace

RtfLayout::RtfLayout(unsigned seed) : random_(seed) {
  letters_ = static_cast<Letters>(seed % kCount);
  line_end_ = std::vector<std::string>{"\r\n", "\n", "\r"}[Pick(3)];
  width_ = std::vector<int>{0, 0, 20, 72, 255, 1'000'000'000}[Pick(6)];
  first_style_ = Pick(2) * 10;
  in_groups_ = Pick(3) == 0;
  ends_paragraphs_ = Pick(2) == 0;
  formats_text_ = Pick(2) == 0;
}

std::string RtfLayout::Word(std::string_view word) {
  std::string rtf = "\\" + std::string(word);
  return rtf + " ";
}

std::string RtfLayout::Group(const std::string& inside) { return "{" + inside + "}"; }

std::string RtfLayout::Letter(char16_t letter) {
  const auto* known = std::ranges::find(kSpellings, letter, &Spelling::letter);
  if (known == std::end(kSpellings)) {
    const bool has_meaning = letter == u'\\' || letter == u'{' || letter == u'}';
    return (has_meaning ? "\\" : "") + std::string(1, static_cast<char>(letter));
  }
  const std::string number = std::to_string(static_cast<std::int16_t>(letter));
  const std::string unicode = "\\u" + number + (Pick(2) != 0 ? "?" : " ?");
  switch (letters_) {
    case kAnsi:
      return Hex(known->ansi);
    case kRawAnsi:
      return std::string(1, static_cast<char>(known->ansi));
    case kMac:
      return Hex(known->mac);
    case kDos:
      return known->dos != 0 ? Hex(known->dos) : unicode;
    case kFont:
      return known->cyrillic != 0 ? "{\\f1 " + Hex(known->cyrillic) + "}" : Hex(known->ansi);
    case kLongUnicode:
      return "{\\uc2\\u" + number + Hex(known->ansi) + "x}";
    case kNamed:
      return known->word ? "\\" + std::string(known->word) + " " : Hex(known->ansi);
    default:
      return unicode;
  }
}

std::string RtfLayout::Text(std::u16string_view text) {
  std::string rtf;
  for (const char16_t c : text) rtf += Letter(c);
  return rtf;
}

std::string RtfLayout::Style(int style) {
  const std::string before = Pick(2) != 0 ? "\\par\\pard\\plain" : "\\par";
  const std::string behind = Pick(2) != 0 ? "\\li720\\fi-720\\sl480" : "";
  return before + "\\s" + std::to_string(first_style_ + style) + behind + " ";
}

std::string RtfLayout::Entry(const std::string& steno, const std::string& text) {
  const std::string time = Pick(4) == 0 ? "{\\*\\cxt10:15:30:12}{\\*\\cxe 2:1}" : "";
  const std::string usual = "\\pard\\plain\\s" + std::to_string(first_style_) + "\\f0\\b0\\i0 ";
  const std::string font = formats_text_ ? usual : "";
  const std::string end = ends_paragraphs_ ? "\\par " : "";
  const std::string unknown = Pick(5) == 0 ? "{\\*\\cxwhoknows a {nested} group}" : "";
  const std::string entry = "{\\*\\cxs " + steno + "}" + font + text + unknown;
  return (ends_paragraphs_ && formats_text_ ? usual : "") + time +
         (in_groups_ ? "{" + entry + "}" : entry) + end;
}

std::string RtfLayout::Paragraph(int style, const std::string& label, std::u16string_view words) {
  constexpr const char* kNotes[] = {"{\\xe\\v Exhibit 1}", "{\\tc Contents}",
                                    "{\\*\\bkmkstart place}", "{\\*\\cxwhoknows {nested} text}"};
  std::string rtf = (formats_text_ ? "\\pard\\plain" : "\\pard") + std::string("\\s") +
                    std::to_string(first_style_ + style) + "\\li720\\fi-720 ";
  // Some systems don't put the label into a group.
  if (!label.empty()) rtf += Pick(4) == 0 ? label : "{\\cxa " + label + "}";
  while (!words.empty()) {
    const std::size_t end = std::min(words.find(u' ', 1), words.size());
    const std::string word = Text(words.substr(0, end));
    words.remove_prefix(end);
    if (Pick(3) != 0) rtf += "{\\*\\cxt10:15:" + std::to_string(Pick(60)) + ":2}{\\*\\cxs KAT/-G}";
    if (Pick(9) == 0) rtf += kNotes[Pick(std::size(kNotes))];
    rtf += Pick(6) == 0 ? "{\\i " + word + "}" : word;
  }
  return rtf + "\\par ";
}

std::string RtfLayout::Wrap(const std::string& rtf) {
  std::string wrapped;
  int column = 0;
  for (std::size_t i = 0; i < rtf.size();) {
    std::size_t end = i + 1;
    if (rtf[i] == '\\' && end < rtf.size()) {
      if (rtf[end] == '\'') {
        end += 3;
      } else if (std::isalpha(static_cast<unsigned char>(rtf[end])) != 0) {
        while (end < rtf.size() && std::isalnum(static_cast<unsigned char>(rtf[end])) != 0) ++end;
        while (end < rtf.size() && (rtf[end] == '-' || rtf[end] == ' ' || rtf[end] == '?' ||
                                    std::isdigit(static_cast<unsigned char>(rtf[end])) != 0)) {
          ++end;
        }
      } else {
        ++end;
      }
    }
    wrapped += rtf.substr(i, end - i);
    column += static_cast<int>(end - i);
    i = end;
    if (column >= width_) {
      wrapped += line_end_;
      column = 0;
    }
  }
  return wrapped;
}

std::string RtfLayout::File(const std::vector<std::string>& entries, const char* kind) {
  constexpr const char* kNames[] = {"Normal",   "Question",           "Answer",
                                    "Colloquy", "Question Continued", "Parenthetical"};
  std::string styles = "{\\stylesheet";
  const bool has_speakers = Pick(2) != 0;
  for (int style = 0; style < std::ssize(kNames); ++style) {
    const bool is_speaker = has_speakers && kNames[style] == std::string_view("Colloquy");
    styles += "{\\s" + std::to_string(first_style_ + style) +
              "\\sbasedon0\\snext0{\\*\\keycode x}" + "\\f0 " +
              (is_speaker ? "Speaker" : kNames[style]) + ";}";
  }
  std::vector<std::string> head = {styles + "}",
                                   "{\\fonttbl{\\f0\\fswiss\\fcharset0 Arial;}{\\f1\\fcharset204 "
                                   "Arial Cyr;}}",
                                   "{\\*\\cxrev100}", "{\\*\\cxsystem Some {\\i other} system}",
                                   "{\\info{\\title Words}}"};
  if (letters_ == kMac || letters_ == kDos)
    std::erase_if(head, [](const std::string& part) { return part.starts_with("{\\fonttbl"); });
  std::ranges::shuffle(head, random_);
  std::string rtf = letters_ == kMac   ? "{\\rtf1\\mac"
                    : letters_ == kDos ? "{\\rtf1\\pc"
                    : Pick(2) != 0     ? "{\\rtf1\\ansi\\ansicpg1252\\deff0"
                                       : "{\\rtf1\\ansi";
  rtf += "\\" + std::string(kind);
  for (const std::string& part : head) rtf += part + (width_ == 0 ? line_end_ : "");
  for (const std::string& entry : entries) rtf += entry + (width_ == 0 ? line_end_ : "");
  rtf += "}";
  return width_ == 0 ? rtf + line_end_ : Wrap(rtf);
}

}  // namespace quorvex
