#include "interchange/dictionaries/entry_text_rules.h"

#include <algorithm>
#include <initializer_list>
#include <span>

#include "core/language/language_rules.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/model/abbreviations.h"
#include "document/model/text_codes.h"

namespace quorvex {
namespace {

constexpr char16_t kLockCharacters[] = {kLockSpace, 0};

struct Rule {
  std::u16string_view from;
  std::u16string_view to = {};
};

/// Applies the rules in their order, each to the whole text that the rules before it have left.
void Apply(std::u16string& text, std::initializer_list<Rule> rules) {
  for (const Rule& rule : rules) {
    if (text.find(rule.from) != std::string::npos) ReplaceAllW(text, rule.from, rule.to);
  }
}

/// Where the words begin that a command takes, as a speaker's name does behind "{S:". The commands
/// of marks and affixes take none.
std::size_t FindArgument(std::u16string_view command) {
  constexpr std::u16string_view kShort = u"<&#";
  if (kShort.find(command.front()) != kShort.npos) return 1;
  const auto* const end =
      std::ranges::find_if_not(command, [](char16_t c) { return IsWordChar(c); });
  const bool has_name = end != command.begin() && end != command.end() && *end == u':';
  return has_name ? static_cast<std::size_t>(end - command.begin()) + 1 : command.size();
}

/// Words inside a command stand for themselves: "JOHN FOX, JR." is a name, and its comma no
/// command. Braces don't nest, so others in there are left out.
void SetArgumentsApart(std::u16string& text) {
  for (std::size_t at = 0; (at = text.find(u'{', at)) != text.npos; ++at) {
    std::size_t end = at + 1;
    for (int depth = 1; end < text.size(); ++end) {
      depth += (text[end] == u'{') - (text[end] == u'}');
      if (depth == 0) break;
    }
    if (end == text.size() || end == at + 1) continue;
    std::u16string command = text.substr(at + 1, end - at - 1);
    const std::size_t argument = FindArgument(command);
    if (argument == command.size()) continue;
    std::erase_if(command, [](char16_t c) { return c == u'{' || c == u'}'; });
    for (char16_t& c : std::span(command).subspan(argument)) {
      if (c < 0x80 && !IsWordChar(c)) c += kLiteral;
    }
    text.replace(at + 1, end - at - 1, command);
    at += command.size();
  }
}

/// Removes an underscore beside a mark, which only says something about the blanks there. The one
/// in "john_smith" is text, and "____" is a blank to be filled in.
void ReadUnderscores(std::u16string& text) {
  for (std::size_t at = 0; (at = text.find(u'_', at)) != std::string::npos;) {
    const std::size_t end = std::min(text.find_first_not_of(u'_', at), text.size());
    const bool is_in_word =
        at > 0 && IsWordChar(text[at - 1]) && end < text.size() && IsWordChar(text[end]);
    if (end - at > 1 || is_in_word || std::u16string_view(text).substr(0, at).ends_with(kAttach)) {
      for (; at < end; ++at) text[at] += kLiteral;
    } else {
      text.erase(at, 1);
    }
  }
}

/// Removes blanks at the ends of an entry, which only keep it apart from the next one. They stay
/// where they end a sentence ("over.  ", but not "Dr. ") or where there are no words.
void TrimEdges(std::u16string& text) {
  const bool has_words = std::ranges::any_of(text, [](char16_t c) { return IsWordChar(c); });
  const bool ends_sentence = text.ends_with(u".  ");
  if (!has_words || ends_sentence) return;
  text.resize(text.find_last_not_of(u' ') + 1);
  text.erase(0, text.find_first_not_of(u' '));
}

/// Marks that are text, too, may stand in a word.
bool IsInWord(char16_t c) { return IsWordChar(c) || (c > kLiteral && c < kLiteral + 0x80); }

/// ".com", ",000" and ":30" are words too, though they begin with a mark.
bool IsPartOfWord(std::u16string_view text, std::size_t at) {
  if (at < text.size() && std::u16string_view(u".,:").find(text[at]) != std::string::npos) ++at;
  return at < text.size() && IsInWord(text[at]);
}

/// Makes text of marks that are joined on both sides, as in "aol{^}.{^}com": there they end no
/// sentence. Nor does the last period of "a{^}.{^}m{^}.".
void JoinMarksInWords(std::u16string& text) {
  for (std::size_t at = 0; (at = text.find(kAttach, at)) != text.npos;) {
    const std::size_t mark = at + kAttach.size();
    std::size_t end = mark;
    while (end < text.size() && text[end] != u' ' && text[end] != u'{' && !IsInWord(text[end])) {
      ++end;
    }
    // A small letter behind it needs no command there.
    constexpr std::u16string_view kSmall = u"{l1}";
    const std::size_t small_end = text.find(u"{l0}", end);
    if (end > mark && text.compare(end, kSmall.size(), kSmall) == 0 && small_end != text.npos) {
      text.erase(small_end, kSmall.size()).replace(end, kSmall.size(), kAttach);
    }
    std::size_t word = at;
    while (word > 0 && IsInWord(text[word - 1])) --word;
    const bool is_joined = end > mark && text.compare(end, kAttach.size(), kAttach) == 0;
    const std::size_t next = end + (is_joined ? kAttach.size() : 0);
    const bool goes_on = is_joined && next < text.size() && IsInWord(text[next]);
    std::u16string before = text.substr(word, at - word);
    for (char16_t& c : before) c = c > kLiteral ? c - kLiteral : c;
    const bool is_abbreviation = text.compare(mark, text.npos, u".") == 0 && IsAbbreviated(before);
    if (is_abbreviation || (is_joined && (goes_on || word < at))) {
      for (char16_t& c : std::span(text).subspan(mark, end - mark)) c += c < 0x80 ? kLiteral : 0;
      if (goes_on) text.erase(end, kAttach.size());
      if (word < at) text.erase(at, kAttach.size());
    }
    at = word < at ? at + 1 : mark;
  }
}

/// Whether something stands at a word that is no part of it, as "$" does in "$5". If the word alone
/// went into a command, a blank would come between. Commas get a command of their own.
bool IsMark(std::u16string_view text, std::size_t at) {
  return at < text.size() && !IsWordChar(text[at]) &&
         std::u16string_view(u" {},").find(text[at]) == std::string::npos;
}

void JoinAttachMarks(std::u16string& text) {
  for (std::size_t at = 0; (at = text.find(kAttach, at)) != std::string::npos;) {
    const std::size_t behind = at + kAttach.size();
    std::size_t begin = at;
    std::size_t end = behind;
    while (begin > 0 && IsInWord(text[begin - 1])) --begin;
    while (IsPartOfWord(text, end)) ++end;
    // "(" and its like belong to the word that they open.
    const bool is_opened = at > 0 && std::u16string_view(u"([\"$#").find(text[at - 1]) != text.npos;
    if ((begin < at || is_opened) && end > behind) {
      text.erase(at, kAttach.size());
      continue;
    }
    if (begin < at && begin > 0 && IsMark(text, begin - 1)) {  // "$5{^}"
      at = behind;
      continue;
    }
    if (end > behind && IsMark(text, end)) {  // "{^ing}{^}?"
      if (text[end] < 0x80) text[end] += kLiteral;
      text.insert(end, kAttach);
    }
    const std::u16string affix =
        u"{" + text.substr(begin, at - begin) + u"^" + text.substr(behind, end - behind) + u"}";
    if (text[end] == u' ') ++end;
    text.replace(begin, end - begin, affix);
    at = begin + affix.size();
  }
}

/// Keeps the period of abbreviations such as "and Mr. {-|}" from ending a sentence, behind which
/// there are two blanks. One is gone already.
void KeepAbbreviations(std::u16string& text) {
  for (std::size_t at = 0; (at = text.find(u".{-|}", at)) != text.npos; ++at) {
    const std::size_t word = text.find_last_not_of(u'.', at);
    if (word == text.npos || !IsWordChar(text[word])) continue;
    for (char16_t& period : std::span(text).subspan(word + 1, at - word)) period += kLiteral;
  }
}

constexpr std::u16string_view kParagraphs[] = {u"{Q}", u"{A}", u"{S:", u"{N}",
                                               u"{F}", u"{P}", u"{C}"};

/// Makes a command of a mark that stands alone: ".", "?{A}" or ". And". Not every system says that
/// such a mark belongs to the word before it.
void ReadLoneMark(std::u16string& text) {
  const std::size_t first = std::min(text.find_first_not_of(u' '), text.size());
  const std::u16string_view mark = std::u16string_view(text).substr(first, 1);
  const std::size_t next = text.find_first_not_of(u' ', first + 1);
  const bool is_lone = next == text.npos || (next > first + 1 && IsWordChar(text[next])) ||
                       std::ranges::any_of(kParagraphs, [&](std::u16string_view command) {
                         return text.compare(next, command.size(), command) == 0;
                       });
  if (mark.empty() || !is_lone || std::u16string_view(u",.?!;:").find(mark) == mark.npos) return;
  text = u'{' + std::u16string(mark) + u'}' + (next == text.npos ? u"" : text.substr(next));
}

void ReadPunctuation(std::u16string& text) {
  ReadLoneMark(text);
  if (text.starts_with(u"[M:") && text.ends_with(u']')) {
    text = u"{^" + text.substr(3, text.size() - 4) + u"}";
  }
  Apply(text, {{u"} ", u"}"}, {u" {", u"{"}});
  KeepAbbreviations(text);
  Apply(text, {{u" {-|}", u"{-|}"}});  // the second blank of "?  {-|}"
  Apply(text,
        {{u"{^}.{-|}", u"{.}"}, {u".{-|}", u"{.}"},   {u"{^}...", u"{^...}"}, {u"{^}.", u"{.}"},
         {u"{^}?{-|}", u"{?}"}, {u"?{-|}", u"{?}"},   {u"{^}?", u"{?}"},      {u"{^}!", u"{!}"},
         {u"{^}:{-|}", u"{:}"}, {u"{^}:", u"{:}"},    {u"{^},", u"{,}"},      {u"{^};", u"{;}"},
         {u"{^}-{^}", u"{-}"},  {u"{^}/{^}", u"{/}"}, {u"{,}\"", u"{,\"}"},   {u"{.}\"", u"{.\"}"},
         {u"{?}\"", u"{?\"}"},  {u"{!}\"", u"{!\"}"}, {u"{.})", u"{.)}"},     {u"{?})", u"{?)}"},
         {u"{!})", u"{!)}"}});
}

/// A quotation that ends behind a sentence's mark or a comma joins it: "{.}”" is "{.}{^”}".
void JoinClosingQuotes(std::u16string& text) {
  constexpr std::u16string_view kMarks = u".,?!;:";
  constexpr std::u16string_view kQuotes = u"”’»›\"";
  for (std::size_t at = 0; (at = text.find(u'}', at)) != text.npos;) {
    const std::size_t quote = ++at;
    const bool is_behind_mark =
        quote >= 3 && text[quote - 3] == u'{' && kMarks.find(text[quote - 2]) != kMarks.npos;
    const bool is_quote = quote < text.size() && kQuotes.find(text[quote]) != kQuotes.npos;
    const bool goes_on = quote + 1 < text.size() && IsInWord(text[quote + 1]);
    if (!is_behind_mark || !is_quote || goes_on) continue;
    text.replace(quote, 1,
                 text[quote] == u'"' ? u"{\" }" : std::u16string(u"{^") + text[quote] + u'}');
  }
}

/// Removes "{^}" beside quotation marks and brackets, whose commands set their blanks themselves.
/// Left there, it would take away the capital of a sentence that begins behind the mark, or the
/// blank behind it.
void ReadMarksAtWords(std::u16string& text) {
  JoinClosingQuotes(text);
  Apply(text, {{u"{\"}{^}", u"{ \"}"},
               {u"{ \"}{^}", u"{ \"}"},
               {u"{^}{\"}", u"{\" }"},
               {u"{(}{^}", u"{(}"},
               {u"{[}{^}", u"{[}"},
               {u"{^}{)}", u"{)}"},
               {u"{^}{]}", u"{]}"}});
  constexpr std::u16string_view kOpening = u"“‘„‚«‹¿¡$£€";
  for (const char16_t mark : kOpening) {
    const std::u16string prefix = u'{' + (mark + std::u16string(u"^}"));
    for (const char16_t written : {mark, static_cast<char16_t>(mark + kLiteral)}) {
      ReplaceAllW(text, written + std::u16string(kAttach), prefix);
    }
    ReplaceAllW(text, prefix + std::u16string(kAttach), prefix);
  }
  // French has tied blanks within its quotations, and before some marks.
  Apply(text, {{u"«{~}", u"{«^}{~}"}, {u"‹{~}", u"{‹^}{~}"}});
  for (const std::u16string_view mark : {u"?", u"!", u":", u";"}) {
    if (!text.ends_with(u"{~}" + std::u16string(mark))) continue;
    text.replace(text.size() - 1, 1, u'{' + std::u16string(mark) + u'}');
  }
}

void ReadNumberedCommands(std::u16string& text) {
  Apply(text, {{u"[{~}", u"[{~}{|}"}, {u"{#M}[$]", u"{#M}"}});
  if (text.find(u":{^}") != std::string::npos) {
    for (int hour = 1; hour <= 12; ++hour) {
      ReplaceAllW(text, IntToWideText(hour) + u":{^}", IntToWideText(hour) + u"{#T}");
    }
  }
  Apply(text, {{u"<NOTE NOTE>", u"¶¶"}, {u"<NOTE>", u"¶"}});
  if (text.find(u"<NIK ") == std::string::npos) return;
  for (char16_t n = u'1'; n <= u'9'; ++n) {
    ReplaceAllW(text, std::u16string(u"<NIK ") + n + u">", std::u16string(u"{CMD") + n + u"}");
  }
}

void ReadBlanks(std::u16string& text) {
  Apply(text, {{u"{,} ", u"{,}"},
               {u"{;} ", u"{;}"},
               {u"{.}  ", u"{.}"},
               {u"{.} ", u"{.}"},
               {u"{?}  ", u"{?}"},
               {u"{?} ", u"{?}"},
               {u"{!}  ", u"{!}"},
               {u"{!} ", u"{!}"},
               {u"{:}  ", u"{:}"},
               {u"{:} ", u"{:}"},
               {u" {~}", u"{~}"},
               {u"{^}{~}", u"{~}"},
               {u"{~}{^}", u"{~}"},
               {u".  ", u"{.}"}});
  // "May 1, 2001" is to stay as it is, and would be read as numbers if it were taken apart.
  for (std::size_t at = 0; (at = text.find(u", ", at)) != std::string::npos; ++at) {
    const bool has_digits = (at > 0 && IsDigitChar(text[at - 1])) ||
                            (at + 2 < text.size() && IsDigitChar(text[at + 2]));
    if (!has_digits) text.replace(at, 2, u"{,}");
  }
  if (text.ends_with(u',')) text.replace(text.size() - 1, 1, u"{,}");
  if (text == u". ") text = u"{.}";
}

/// Removes commands beside those that begin a paragraph, which say themselves how the words beside
/// them are written. In captions a new line ends none by itself.
void ReadParagraphs(std::u16string& text) {
  for (const std::u16string_view command : kParagraphs) {
    if (text.find(command) == text.npos) continue;
    const std::u16string paragraph(command);
    for (const std::u16string_view said : {kAttach, std::u16string_view(u"{-|}"), kAttach}) {
      ReplaceAllW(text, std::u16string(said) + paragraph, paragraph);
      if (paragraph.ends_with(u'}')) ReplaceAllW(text, paragraph + std::u16string(said), paragraph);
    }
  }
}

/// Where decimals have a comma, a joined period stands in dates and between thousands.
bool IsDecimalMark(std::u16string_view text) {
  const char symbol = GetLanguageRules().numbers.decimal_symbol;
  if (symbol != '.') return text == u"{^},{^}" && symbol == ',';
  return text == u".{^}" || text == u"{^}.{^}";
}

}  // namespace

std::u16string ApplyEntryTextRules(std::u16string text) {
  SetArgumentsApart(text);
  ReadUnderscores(text);
  Apply(text, {{kLockCharacters, u"{~}"}, {u"{~}--", u"{--}"}});
  TrimEdges(text);
  if (IsDecimalMark(text)) return u"{DECIMAL}";
  if (text == u"{^}.{^}") return u"{^.^}";
  if (text.starts_with(u'+')) Apply(text, {{u"+", kAttach}});
  JoinMarksInWords(text);
  JoinAttachMarks(text);
  ReadPunctuation(text);
  ReadMarksAtWords(text);
  ReadNumberedCommands(text);
  ReadBlanks(text);
  ReadParagraphs(text);
  // Blanks at the ends go last: the rules above have read from them what the marks beside them
  // mean.
  if (const std::size_t last = text.find_last_not_of(u' '); last != text.npos) {
    text.resize(last + 1);
    text.erase(0, text.find_first_not_of(u' '));
  }
  return text;
}

void KeepNumbersAsWritten(std::u16string& text) {
  const bool is_dictated = text.find(u"{#") != text.npos || text.find(u"{DECIMAL}") != text.npos;
  if (is_dictated || text.find(u'{') == text.npos) return;
  const auto is_word_char = [](char16_t c) { return IsWordChar(c); };
  std::u16string kept;
  bool has_words = false;
  for (std::size_t at = 0; at < text.size();) {
    const bool is_command = text[at] == u'{';
    std::size_t end = std::min(text.find(is_command ? u'}' : u'{', at), text.size());
    if (is_command && end < text.size()) ++end;
    const std::u16string_view piece = std::u16string_view(text).substr(at, end - at);
    const bool is_word = !is_command || piece.find(u'^') != piece.npos;
    has_words = has_words ||
                (is_word && std::ranges::any_of(piece, [](char16_t c) { return IsLetter(c); }));
    const bool is_number = IsDigitChar(piece.front()) && std::ranges::all_of(piece, is_word_char);
    kept.append(is_number ? u"{" : u"").append(piece).append(is_number ? u"}" : u"");
    at = end;
  }
  if (has_words) text = std::move(kept);
}

std::u16string SpellLiterals(std::u16string_view text, bool is_choice) {
  constexpr char16_t kLastLiteral = kLiteral + 0x7F;
  std::u16string spelled;
  spelled.reserve(text.size());
  for (const char16_t c : text) {
    if (c < kLiteral || c > kLastLiteral) {
      spelled += c;
      continue;
    }
    const char16_t literal = c - kLiteral;
    // A backslash that would begin a choice, or make text of the commands behind it.
    const bool is_conflict =
        literal == u'\\' && (is_choice || spelled.empty() || text.find(u'{') != text.npos);
    if (literal == u'{' || literal == u'}' || literal == u'_' || is_conflict) spelled += u'_';
    spelled += literal;
  }
  return spelled;
}

}  // namespace quorvex
