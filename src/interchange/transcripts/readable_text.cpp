#include "interchange/transcripts/readable_text.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/text_codes.h"
#include "interchange/other_transcripts/foreign_transcript.h"

namespace quorvex {
namespace {

bool IsVowel(char16_t c) { return IsOneOf(c, u"aeiouyAEIOUY"); }

/// Whether it looks like a word: "word", "Word", "WORD", "12". A letter alone counts only where
/// languages have such words.
bool LooksLikeWord(std::u16string_view word) {
  if (std::ranges::all_of(word, IsDigitChar)) return true;
  if (!std::ranges::all_of(word, [](char16_t c) { return IsLetter(c); })) return false;
  if (word.size() == 1) return IsOneOf(word[0], u"aAIQ");
  const auto is_upper = [](char16_t c) { return IsUpperLetter(c); };
  const bool has_usual_case =
      std::ranges::none_of(word.substr(1), is_upper) || std::ranges::all_of(word, is_upper);
  const bool is_latin = std::ranges::all_of(word, [](char16_t c) { return c < 0x250; });
  if (!has_usual_case || !is_latin) return has_usual_case;
  const auto accents = std::ranges::count_if(word, [](char16_t c) { return c >= 0x80; });
  const bool is_short = word.size() <= 3;  // "Mr", "TPH"
  return accents == 0 ? is_short || std::ranges::any_of(word, IsVowel)
                      : accents * 2 <= std::ssize(word);
}

struct Counts {
  std::size_t all = 0;
  std::size_t in_words = 0;

  void Add(std::u16string_view text) {
    const auto is_in_word = [](char16_t c) { return IsLetter(c) || IsDigitChar(c); };
    while (!text.empty()) {
      const auto end = std::ranges::find_if_not(text, is_in_word);
      const auto length = static_cast<std::size_t>(end - text.begin());
      if (length > 0 && LooksLikeWord(text.substr(0, length))) in_words += length;
      all += length;
      text.remove_prefix(length);
      if (text.empty()) break;
      // What stands between words counts against them unless texts have it.
      const char16_t between = text.front();
      if (between > u' ' && !IsPunctuationChar(between)) ++all;
      text.remove_prefix(1);
    }
  }
};

}  // namespace

bool IsReadable(const ImportedTranscript& imported, std::uint64_t source_size) {
  constexpr std::size_t kFewCharacters = 20;
  constexpr std::uint64_t kLongFile = 50'000;
  constexpr char16_t kUnread = u'*';
  const std::u16string lost_word = StdStringToWString(kCorrectionNeeded);
  Counts counts;
  for (const ParagraphContent& content : imported.paragraphs()) {
    std::u16string text;
    int type = kPlainText;
    for (std::size_t i = 0; i < content.text.size(); ++i) {
      if (IsCodeStart(content.text[i])) {
        const TextCode code = ReadCode(content.text, i);
        if (code.code == kTypeCode) type = code.value;
      } else if (IsText(content.text[i])) {
        // What the file's own system couldn't read doesn't count as read here.
        text += type == kUntranslated ? kUnread : content.text[i];
      }
    }
    ReplaceAllW(text, lost_word, std::u16string(lost_word.size(), kUnread));
    counts.Add(text);
  }
  if (counts.all < kFewCharacters && source_size >= kLongFile) return false;
  return counts.in_words * 2 >= counts.all;
}

}  // namespace quorvex
