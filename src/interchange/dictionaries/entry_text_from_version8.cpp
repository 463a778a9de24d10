#include <algorithm>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "interchange/dictionaries/entry_texts.h"
#include "interchange/dictionaries/respelling.h"
#include "interchange/foreign_text.h"

namespace quorvex {
namespace {

/// Stands for the "|" of version 8 until all is converted, since our own commands hold a "|", too.
constexpr std::string_view kCapital = "\x1D";

constexpr Respelling kWholeParts[] = {
    {"QUESTION", "{Q}"},
    {"ANSWER", "{A}"},
    {"FIXED", "{F}"},
    {"PARAGRAPH", "{N}"},
    {"--", "{--}"},
    {"DECIMAL", "{DECIMAL}"},
    {"DELETE", "{DELETE}"},
    {"ALLCAPS", "{ALLCAPS}"},
    {"CAPON", "{CAPON}"},
    {"CAPOFF", "{CAPOFF}"},
    {"^^", "{^}"},
    {"&", "&"},  // "Smith+&+Wesson", and no spelled letter
    {"#A"},
    {"#E"},
};

bool IsSpeaker(std::string_view part) { return part.starts_with("S:") || part.starts_with("C:"); }

std::string ConvertPart(std::string part, bool text_has_closing_brace) {
  Respell(part, {{"|", kCapital}});
  for (const Respelling& whole : kWholeParts) {
    if (part == whole.from) return std::string(whole.to);
  }
  if (part.starts_with(kCapital)) return "{|-}" + part.substr(1);
  if (part.starts_with('{') && !text_has_closing_brace) return "{C}" + part.substr(1);
  if (part.starts_with("#M") || part.starts_with("#D")) part[1] = part[1] == 'M' ? 'D' : 'M';
  if (part.starts_with('<') || part.starts_with('#')) return "{" + part + "}";
  if (IsSpeaker(part)) return "{S:" + part.substr(2) + "}";
  if (part.find('^') != npos) {
    if (std::ranges::all_of(part, [](char c) { return c == '^' || IsWordChar(c); })) {
      return "{" + part + "}";
    }
    Respell(part, {{"^", "{^}"}});
    return part;
  }
  if (part.starts_with("-&")) return "{&-" + part.substr(2) + "}";
  if (part.starts_with('&')) return "{" + part + "}";
  if (part.find(kCapital) != npos) return part + "{-|}";
  if (part.starts_with("(:")) return "{P}" + part.substr(2);
  if (part.size() == 1 && part.find_first_of(".,?;:\"!-/'([") == 0) return "{" + part + "}";
  return part;
}

bool IsControl(char c) { return static_cast<unsigned char>(c) < ' '; }

/// Makes commands of the control characters that switch attributes on and off.
std::string ConvertSwitches(std::string_view text) {
  struct {
    char code;
    std::string_view command;
    bool on = false;
  } switches[] = {
      {2, "{A:bold}"}, {8, "{A:super}"}, {9, "{A:italic}"}, {12, "{A:sub}"}, {19, "{A:under}"}};
  std::string converted;
  for (const char c : text) {
    if (!IsControl(c)) converted += c;
    for (auto& attribute : switches) {
      if (attribute.code != c) continue;
      attribute.on = !attribute.on;
      converted += attribute.on ? attribute.command : "{A:normal}";
    }
  }
  return converted;
}

/// Makes commands of the spaces that keep words together. Inside a command, as in
/// "{S:MR.~SMITH}", we spell them as version 8 does.
std::string LockSpaces(std::string_view text) {
  std::string converted;
  for (bool is_command = false; const char c : text) {
    if (c == '{' || c == '}') is_command = c == '{';
    converted += c == '~' && !is_command ? "{~}" : std::string(1, c);
  }
  return converted;
}

}  // namespace

void TextDixEntryToInternal(std::string& text, bool is_dos_text) {
  if (text.starts_with('}')) {
    text = "{M:V8 Macro}";
    return;
  }
  if (text.starts_with('\xFB')) text.erase(0, 1);
  if (text == "|^") {
    text = "{-|}";
    return;
  }
  const std::string set_aside = text.substr(std::min(text.find('\xFF'), text.size()));
  text.resize(text.size() - set_aside.size());
  if (text.find('\\') != npos) {
    if (text.starts_with('\\')) text.erase(0, 1);
    Respell(text, {{"\\", "+\\+"}});
    text.insert(0, "\\+");
  }
  const bool has_closing_brace = text.find('}') != npos;
  std::string joined;
  for (const std::string& part : SplitString(text, '+')) {
    joined += ConvertPart(part, has_closing_brace) + '+';
    if (IsSpeaker(part)) std::erase_if(joined, IsControl);
  }
  joined.pop_back();
  Respell(joined, {{"}+", "}"}, {"+{", "{"}, {"\\+", "\\"}, {"+\\", "\\"}, {"+", " "}});
  text = ConvertSwitches(LockSpaces(joined));
  if (is_dos_text) text = DosToAnsi(text);
  text += set_aside;
}

}  // namespace quorvex
