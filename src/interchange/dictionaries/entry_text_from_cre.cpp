#include <algorithm>
#include <cctype>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "dictionary/files/hex_text.h"
#include "interchange/dictionaries/entry_texts.h"
#include "interchange/dictionaries/respelling.h"

namespace quorvex {
namespace {

constexpr std::string_view kAttach = "{^}";
/// Stands for the backslash in front of an alternative until all control words are gone: the
/// conflict "\line\lien" holds none.
constexpr std::string_view kChoice = "\x1C";
constexpr int kLastStyle = 32;

/// Most entries are words and nothing else.
bool IsPlainWords(std::string_view text) { return text.find_first_of("\\{}<[+_,.\xFF") == npos; }

void ReadVendorWords(std::string& text) {
  Respell(text, {{"\xFF", "\\~"},
                 {"{\\*\\cxsvatdictflags N}", "\\cxfc "},
                 {"._", "."},
                 {",_", ","},
                 {"?_", "?"},
                 {";_", ";"},
                 {":_", ":"},
                 {"\\cxds\\tab"}});
  RemoveGroups(text, "{\\*\\cxsvat");
  Respell(text, {{"{\\cxp ", "{"},
                 {"{\\cxp", "{"},
                 {"{\\*\\cxcsi <NOTE>}", "\xB6"},
                 {"<NOTE>", "\xB6"},
                 {"{\\*\\cxcsi <NOTE NOTE>}", "\xB6\xB6"},
                 {"<NOTE NOTE>", "\xB6\xB6"},
                 {"\\cxtbreak ", "{NULL}"},
                 {"\\cxtbreak", "{NULL}"},
                 {"\\cxnoend ", "{$}"},
                 {"\\cxnoend", "{$}"},
                 {"{\\*\\cxcsi <l+>", "{l1}"},
                 {"{\\*\\cxcsi <L+>", "{l1}"},
                 {"{\\*\\cxcsi <l->", "{l0}"},
                 {"{\\*\\cxcsi <L->", "{l0}"},
                 {"{\\*\\cxcsi <S:->}"},
                 {"{\\*\\cxcsi <DOL>}", "{#M}"}});
  RemoveGroups(text, "{\\*\\cxcsi");
  Respell(text, {{"\\cxsgpre "},
                 {"\\cxsgpre"},
                 {"\\cxsgsuf "},
                 {"\\cxsgsuf"},
                 {"cxsgdel", "cxdstroke"},
                 {"cxsgmdel", "cxdstroke"},
                 {"\\cxdstroke", "{DELETE}"},
                 {"\\cxsgmargin0 "},
                 {"\\cxsgmargin1 "}});
}

/// The character behind each such word keeps its case.
void KeepCaseBehind(std::string& text, std::string_view word, bool (*applies)(char)) {
  for (std::size_t at = 0; (at = text.find(word, at)) != npos;) {
    text.erase(at, word.size());
    if (at == text.size() || !applies(text[at])) continue;
    text.replace(at, 1, std::string("{l1}") + text[at] + "{l0}");
  }
}

void ReadCaptionWords(std::string& text) {
  const bool has_style = text.find("\\s") != npos;
  Respell(text, {{"\\cxsgcaptionkeepcaseon ", has_style ? "" : "{l1}"},
                 {"\\cxsgcaptionkeepcaseoff ", has_style ? "" : "{l0}"}});
  KeepCaseBehind(text, "\\cxsgcaptionkeepcasenext ", [](char) { return true; });
  Respell(text, {{"\\cxsgcaptionclear ", "{BLANK}"},
                 {"\\cxsgcaptionflush ", "{FLUSH}"},
                 {"\\cxsgoops ", "{M:Make untran}"},
                 {"\\cxsfprefixnum [$]", "{#M}"},
                 {"\\cxsgcaptionmusicalnote ", "\xB6"}});
}

void ReadSpelling(std::string& text) {
  constexpr std::string_view kFinger = "\\cxfing ";
  constexpr std::string_view kStitch = "\\cxsgstitch";
  if (text.starts_with(kFinger)) text = "{&" + text.substr(kFinger.size()) + "}";
  if (text.starts_with(kStitch)) {
    text.erase(0, text.find_first_not_of(" \t", kStitch.size()));
    text = "{&-" + text + "}";
  }
}

void ReadStyles(std::string& text) {
  constexpr std::string_view kParagraph = "\\par";
  for (std::size_t at = 0; (at = text.find("\\s", at)) != npos; ++at) {
    std::size_t end = at + 2;
    if (!IsDigitChar(text[end])) continue;
    int style = text[end++] - '0';
    if (style != 0 && IsDigitChar(text[end]) && style * 10 + text[end] - '0' <= kLastStyle) {
      style = style * 10 + text[end++] - '0';
    }
    if (text[end] == ' ') ++end;
    if (std::string_view(text).substr(0, at).ends_with(kParagraph)) at -= kParagraph.size();
    text.replace(at, end - at, "{PGH" + IntToString(style) + "}");
  }
}

void ReadCommands(std::string& text) {
  Respell(text, {{"{\\*\\cxnumflag ", "{#"},
                 {"\\page ", "{PRT:Page break}"},
                 {"\\page", "{PRT:Page break}"},
                 {"{\\cxstit ", "{&-"},
                 {"{\\cxfing ", "{&"},
                 {"\\cxds .\\cxds", "{DECIMAL}"},
                 {"\\cxds.\\cxds", "{DECIMAL}"},
                 {".\\cxds", "{DECIMAL}"},
                 {"\\cxinc ", "<"},
                 {"\\cxds ", kAttach},
                 {"\\cxds", kAttach},
                 {"\\~\\_\\_", "{--}"},
                 {"\\~", "{~}"},
                 {"\\_", "-"},
                 {"_"},
                 {"\\cxfc ", "{-|}"}});
  Respell(text, {{"{\\cxconf [{\\cxc ", kChoice},
                 {"}]}"},
                 {"}|{\\cxc ", kChoice},
                 {"\\ul1 ", "{u}"},
                 {"\\ul ", "{u}"},
                 {"\\b1 ", "{b}"},
                 {"\\b ", "{b}"},
                 {"\\i1 ", "{i}"},
                 {"\\i ", "{i}"},
                 {"\\ul0 ", "{n}"},
                 {"\\b0 ", "{n}"},
                 {"\\i0 ", "{n}"},
                 {"\\nosupersub ", "{n}"},
                 {"\\ul0", "{n}"},
                 {"\\b0", "{n}"},
                 {"\\i0", "{n}"},
                 {"\\nosupersub", "{n}"},
                 {"\\super ", "{superon}"},
                 {"\\sub ", "{subon}"}});
  RemoveBlanksInBraces(text);
  Respell(text, {{"\\cxconcat ", "{}"}});
  KeepCaseBehind(text, "\\cxfl ", [](char c) { return c >= 'a' && c <= 'z'; });
  Respell(text, {{"\\cxfl"},
                 {"\\tab "},
                 {"\\tab"},
                 {"\\line ", "{N}"},
                 {"\\line", "{N}"},
                 {"\\par\\qc ", "{C}"},
                 {"\\par\\qc", "{C}"},
                 {"\\par\\ql ", "{F}"},
                 {"\\par\\ql", "{F}"},
                 {"\\qc "},
                 {"\\qc"},
                 {"\\ql "},
                 {"\\ql"},
                 {"\\caps0 "},
                 {"\\caps0"}});
}

/// What is left means nothing to us, and would be written as a word.
void RemoveControlWords(std::string& text) {
  constexpr std::string_view kLetters = "abcdefghijklmnopqrstuvwxyz";
  for (std::size_t at = 0; (at = text.find('\\', at)) != npos;) {
    std::size_t end = std::min(text.find_first_not_of(kLetters, at + 1), text.size());
    const std::string_view word = std::string_view(text).substr(at, end - at);
    if (word == "\\" || word == "\\cxa") {
      at += text[end] == '\\' ? 2 : 1;
      continue;
    }
    end = std::min(text.find_first_not_of("0123456789-", end), text.size());
    if (text[end] == ' ') ++end;
    text.erase(at, end - at);
  }
}

/// "\'e9", with or without braces of its own.
void ReadHexCharacters(std::string& text) {
  const auto is_hex = [&](std::size_t at) {
    return at < text.size() && std::isxdigit(static_cast<unsigned char>(text[at])) != 0;
  };
  for (std::size_t at = 0; (at = text.find("\\'", at)) != npos; ++at) {
    if (!is_hex(at + 2) || !is_hex(at + 3)) continue;
    const auto byte = static_cast<char>(HexPairToByte(ToUpperCase(text.substr(at + 2, 2))));
    const bool in_braces = at > 0 && text[at - 1] == '{' && text[at + 4] == '}';
    if (in_braces) --at;
    text.replace(at, in_braces ? 6 : 4, 1, byte);
  }
}

/// ".com", ",000" and ":30" are words too, though they begin with a mark.
bool IsPartOfWord(std::string_view text, std::size_t at) {
  if (at < text.size() && std::string_view(".,:").find(text[at]) != npos) ++at;
  return at < text.size() && IsWordChar(text[at]);
}

void JoinAttachMarks(std::string& text) {
  for (std::size_t at = 0; (at = text.find(kAttach, at)) != npos;) {
    const std::size_t behind = at + kAttach.size();
    std::size_t begin = at;
    std::size_t end = behind;
    while (begin > 0 && IsWordChar(text[begin - 1])) --begin;
    while (IsPartOfWord(text, end)) ++end;
    if (begin < at && end > behind) {
      text.erase(at, kAttach.size());
      continue;
    }
    const std::string affix =
        "{" + text.substr(begin, at - begin) + "^" + text.substr(behind, end - behind) + "}";
    if (text[end] == ' ') ++end;
    text.replace(begin, end - begin, affix);
    at = begin + affix.size();
  }
}

std::string FlattenBraces(std::string_view text) {
  std::string flat;
  bool open = false;
  for (const char c : text) {
    if (c == '{' && open) flat += '}';
    if (c != '}' || open) flat += c;
    if (c == '{' || c == '}') open = c == '{';
  }
  if (open) flat += '}';
  return flat;
}

/// "Mr.{-|}" ends no sentence.
bool IsAbbreviation(std::string_view text) {
  constexpr std::string_view kEnd = ".{-|}";
  if (!text.ends_with(kEnd) || text == kEnd) return false;
  text.remove_suffix(kEnd.size());
  return std::ranges::all_of(text, [](char c) { return c == '.' || IsWordChar(c); });
}

void ReadPunctuation(std::string& text) {
  if (text == ",") text = "{,}";
  if (text.starts_with("[M:") && text.ends_with(']')) {
    text = "{^" + text.substr(3, text.size() - 4) + "}";
  }
  Respell(text, {{"} ", "}"}, {" {", "{"}});
  if (IsAbbreviation(text)) return;
  Respell(text, {{"{^}.{-|}", "{.}"},
                 {".{-|}", "{.}"},
                 {"{^}...", "{^...}"},
                 {"{^}.", "{.}"},
                 {"{^}?{-|}", "{?}"},
                 {"?{-|}", "{?}"},
                 {"{^}?", "{?}"},
                 {"{^}!", "{!}"},
                 {"{^}:{-|}", "{:}"},
                 {"{^}:", "{:}"},
                 {"{^},", "{,}"},
                 {"{^};", "{;}"},
                 {"{^}-{^}", "{-}"},
                 {"{^}/{^}", "{/}"},
                 {"{,}\"", "{,\"}"},
                 {"{.}\"", "{.\"}"},
                 {"{?}\"", "{?\"}"},
                 {"{!}\"", "{!\"}"}});
}

void ReadNumberedCommands(std::string& text) {
  Respell(text, {{".{PGH", "{PGH"}});
  if (text.find("}{$}") != npos) {
    for (char n = '0'; n <= '7'; ++n) ReplaceAll(text, std::string("{PGH") + n + "}{$}", "{$}");
  }
  Respell(text, {{"[{~}", "[{~}{|}"}, {"${^}", "{#M}"}});
  if (text.find(":{^}") != npos) {
    for (int hour = 1; hour <= 12; ++hour) {
      ReplaceAll(text, IntToString(hour) + ":{^}", IntToString(hour) + "{#T}");
    }
  }
  if (text.find("<NIK ") == npos) return;
  for (char n = '1'; n <= '9'; ++n) {
    const std::string key = std::string("<NIK ") + n + ">";
    const std::string command = std::string("{CMD") + n + "}";
    // Alone in an entry it has been put into braces, like the name of a file.
    Respell(text, {{"{" + key + "}", command}, {key, command}});
  }
}

void TidySpaces(std::string& text) {
  Respell(text, {{"{,} ", "{,}"},
                 {"{.}  ", "{.}"},
                 {"{.} ", "{.}"},
                 {" {~}", "{~}"},
                 {"{^}{~}", "{~}"},
                 {"{~}{^}", "{~}"},
                 {", ", "{,}"},
                 {".  ", "{.}"}});
  if (text.ends_with(',')) text.replace(text.size() - 1, 1, "{,}");
  if (text.ends_with(". ")) text.replace(text.size() - 2, 2, "{.}");
  if (text.find("{PGH") != npos) Respell(text, {{kAttach}, {"{-|}"}});
}

}  // namespace

std::string CreEntryTextToInternal(std::string_view entry, std::string& ai_data) {
  constexpr std::string_view kAIGroup = "{\\*\\cxaidata ";
  ai_data.clear();
  if (const std::size_t group = entry.find(kAIGroup); group != npos) {
    const std::string_view digits = entry.substr(group + kAIGroup.size());
    ai_data = HexToBytes(ToUpperCase(digits.substr(0, digits.find('}'))));
    entry = entry.substr(0, group);
  }
  if (entry.starts_with("{\\*\\cxkeys ")) return "{M:V8 Macro}";
  std::string text(entry);
  if (IsPlainWords(text)) {
    // These two go out without their braces.
    return text == "CAPON" || text == "CAPOFF" ? "{" + text + "}" : text;
  }

  ReadVendorWords(text);
  ReadCaptionWords(text);
  ReadSpelling(text);
  ReadStyles(text);
  ReadCommands(text);
  RemoveGroups(text, "{\\*\\");
  RemoveControlWords(text);
  if (text.starts_with('+')) Respell(text, {{"+", kAttach}});
  if (text.starts_with('<')) text = "{" + text + "}";
  ReadHexCharacters(text);
  JoinAttachMarks(text);
  Respell(text, {{"}{}", "}"}, {"{}{", "{"}});
  text = FlattenBraces(text);
  ReadPunctuation(text);
  ReadNumberedCommands(text);
  TidySpaces(text);
  Respell(text, {{kChoice, "\\"}});
  return text;
}

}  // namespace quorvex
