#include "editor/numbers/number_conversion.h"

#include <algorithm>
#include <span>

#include "core/language/language_rules.h"
#include "core/numbers/marked_digits.h"
#include "core/numbers/num_str.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/text/surrogates.h"
#include "document/editing/letter_case.h"
#include "document/model/text_codes.h"
#include "editor/blocks/marked_stretches.h"
#include "editor/fonts/run_fonts.h"
#include "editor/typing/replacing.h"
#include "string_ids/edit_commands.h"
#include "suggest/number_words.h"

namespace quorvex {
namespace {

bool Holds(std::span<const std::string> words, std::string_view word) {
  return std::ranges::find(words, word) != words.end();
}

/// Whether the block covers only a part of a number. A double click marks the "3" of "3/4" or the
/// "5" of "$5", which mean something else alone.
bool CutsNumber(const TextBlock& block, const NumberWords& number) {
  const auto belongs = [](char16_t c) { return !IsSpaceOrLockspace(c) && c != u'-'; };
  const auto is_cut = [&](const CDocHandle& at) {
    return number.start.IsBefore(at) && at.IsBefore(number.end) && belongs(at.GetPreviousChar()) &&
           belongs(at.GetChar());
  };
  return is_cut(block.start()) || is_cut(block.end());
}

void RaiseEnding(EditSession& edit, int letters) {
  Stretch ending{edit.cursor, edit.cursor};
  ending.start.MoveChars(-letters);
  ending.end.SkipToTextChar();
  FontEntry raised = GetFontAt(ending.start);
  raised.vertical = edit.user().settings.document.superscript_rise;
  SetRunCode(ending, kFontCode, AddDocumentFont(ending.start, raised));
}

}  // namespace

CNumStr::Form GuessNumberForm(std::string_view text) {
  const NumberRules& rules = GetLanguageRules().numbers;
  const std::string small = ToLowerCase(text);
  const std::string last_word = small.substr(small.find_last_of("- ") + 1);
  if (Holds(std::span(rules.words).subspan(NumberRules::kFirstOrdinal), last_word)) {
    return CNumStr::kOrdinal;
  }
  if (FindCurrency(last_word) >= 0 || small.find('$') != std::string::npos) return CNumStr::kMoney;
  const std::size_t size = small.size();
  const bool has_ending = size > 2 && IsDigitChar(small[size - 3]) &&
                          Holds(rules.ordinal_suffixes, small.substr(size - 2));
  const bool is_grouped = small.find(',') != std::string::npos;
  return has_ending && !is_grouped ? CNumStr::kOrdinal : CNumStr::kQuantity;
}

std::string ConvertNumber(std::string_view text, const NumberChoice& choice) {
  if (!FitsMarkedDigits(text, choice.form)) return std::string(text);
  CNumStr number(text);
  number.style = choice.style;
  number.currency = choice.currency;
  number.lower_case_roman = choice.lower_case_roman;
  return number.Convert(choice.form);
}

std::string PreviewNumber(std::string converted) {
  ReplaceAll(converted, kRaisedEnding, "");
  std::ranges::replace(converted, static_cast<char>(kLockSpace), ' ');
  std::erase_if(converted, IsLiteralMark);
  return converted;
}

bool MarkNumber(EditSession& edit) {
  if (edit.block.IsEmpty()) {
    edit.Move([&] {
      const NumberWords number = MarkNumberWords(edit.cursor);
      if (!number.empty()) edit.Select(number.start, number.end);
    });
  } else if (!edit.block.IsInOneParagraph()) {
    edit.Refuse(str::kNumberSpansParagraphs);
    return false;
  } else if (const NumberWords number = MarkNumberWords(edit.block.end());
             CutsNumber(edit.block, number)) {
    edit.Move([&] { edit.Select(number.start, number.end); });
  }
  return true;
}

void ReplaceNumber(EditSession& edit, std::string_view converted) {
  if (converted.empty() || (edit.block.Exists() && !edit.block.IsInOneParagraph())) return;
  std::string text(converted);
  const std::size_t mark = text.find(kRaisedEnding);
  ReplaceAll(text, kRaisedEnding, "");
  edit.Change([&] {
    const std::u16string was = edit.block.IsEmpty() ? u"" : GetBlockText(edit.block);
    if (!was.empty()) edit.PlaceCursor(edit.block.start());
    // Blanks at the ends of the block stay, to separate the number from the words beside it.
    const std::size_t first = std::min(was.find_first_not_of(u' '), was.size());
    const std::size_t end = std::max(was.find_last_not_of(u' ') + 1, first);
    edit.cursor.MoveChars(static_cast<int>(first));
    const std::u16string old_number = was.substr(first, end - first);
    const std::u16string number = StdStringToWString(text);
    if (number == old_number && mark == std::string::npos) {
      edit.cursor.MoveChars(CountCharacters(number));
      return;
    }
    CDocHandle start = ReplaceChars(edit.cursor, CountCharacters(old_number), number);
    if (edit.settings().autocap) CapitalizeSentenceStart(start);
    if (mark > 0 && mark < text.size()) RaiseEnding(edit, static_cast<int>(text.size() - mark));
  });
}

}  // namespace quorvex
