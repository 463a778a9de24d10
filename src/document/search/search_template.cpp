#include "document/search/search_template.h"

#include <algorithm>
#include <optional>

#include "core/text/chars.h"
#include "core/text/surrogates.h"
#include "document/eng_doc.h"
#include "document/model/paragraph_label.h"
#include "document/search/search.h"
#include "settings/values/paragraph_format.h"

namespace quorvex {
namespace {

/// Makes small letters of all but the first capital of a word: "JOHN SMITH" becomes "John Smith",
/// "McDONALD" becomes "McDonald".
std::u16string CapitalsAtStarts(const std::u16string& name) {
  std::u16string text = name;
  for (std::size_t i = 1; i < name.size(); ++i) {
    if (IsUpperLetter(name[i - 1])) text[i] = ToLowerChar(name[i]);
  }
  return text;
}

/// The template with the speaker's name in it; nothing if it has no place for one.
std::optional<std::u16string> FillSpeaker(const CDocHandle& at, std::u16string pattern) {
  std::size_t place = pattern.find(u"M:*");
  const bool small_letters = place != std::u16string::npos;
  if (!small_letters) place = pattern.find(u"C:*");
  if (place == std::u16string::npos) return {};

  std::u16string name = at.GetLabelText();
  if (at.GetFormatDefinition().base == kPghSpeaker) {
    const std::u16string pad = GetSpeakerPad(at.GetDocument());
    if (name.ends_with(pad)) name.resize(name.size() - pad.size());
  }
  pattern.replace(place, 3, small_letters ? CapitalsAtStarts(name) : name);
  std::erase_if(pattern,
                [](char16_t c) { return c == u'<' || c == u'>' || c == u'[' || c == u']'; });
  return pattern;
}

/// Matches a pattern against a paragraph's text from one starting point on, and collects the
/// result.
class Extraction {
 public:
  Extraction(const CDocHandle& start, std::u16string_view pattern)
      : cursor_(start), pattern_(pattern) {}

  enum class Outcome { kMatch, kTryFurther, kGiveUp };
  Outcome Run() {
    while (!pattern_.empty()) {
      const char16_t c = Next();
      if (c == u'<') {
        AddLiteral();
      } else if (c == u'[' || c == u']') {
        copying_ = c == u']';
      } else if (c == u'*') {
        if (!TakeAnyText()) return Outcome::kGiveUp;
      } else if (!TakeCharacter(c == u'_' && !pattern_.empty() ? Next() : c)) {
        return Outcome::kTryFurther;
      }
    }
    return Outcome::kMatch;
  }
  const std::u16string& output() const { return output_; }

 private:
  char16_t Next() {
    const char16_t c = pattern_.front();
    pattern_.remove_prefix(1);
    return c;
  }

  void AddLiteral() {
    const std::size_t end = std::min(pattern_.find(u'>'), pattern_.size());
    output_ += pattern_.substr(0, end);
    pattern_.remove_prefix(std::min(end + 1, pattern_.size()));
  }

  bool TakeCharacter(char16_t wanted) {
    const char16_t c = cursor_.GetChar();
    if ((c == kLockSpace ? u' ' : c) != wanted) return false;
    if (copying_) output_ += c;
    if (IsHighSurrogate(c)) {
      cursor_.SetCharIndex(cursor_.GetCharIndex() + 1);  // on to the pair's second half
    } else {
      cursor_.MoveChars(1);
    }
    return true;
  }

  /// The pattern's text behind a "*", as a text to search for.
  std::u16string TextAfterStar() const {
    std::u16string text;
    const std::u16string_view run = pattern_.substr(0, pattern_.find(u'*'));
    for (std::size_t i = 0; i < run.size(); ++i) {
      if (run[i] == u'[' || run[i] == u']') continue;
      if (run[i] == u'<') {
        i = run.find(u'>', i);
        if (i == std::u16string_view::npos) break;
        continue;
      }
      const bool escaped = run[i] == u'_' && i + 1 < run.size();
      if (escaped) ++i;
      // "_" makes the search take the character literally, even if it is "?" or "#".
      text += u'_';
      text += run[i];
    }
    return text;
  }

  bool TakeAnyText() {
    CFindObj search;
    search.find_text = TextAfterStar();
    search.printable_only = true;
    const CParagraph& paragraph = cursor_.GetParagraph();
    const int end = search.find_text.empty()
                        ? paragraph.GetTextLength()
                        : FindInParagraph(paragraph, search, cursor_.GetCharIndex());
    if (end == kNotFound) return false;
    if (copying_) output_ += paragraph.GetPlainText(cursor_.GetCharIndex(), end);
    cursor_.SetCharIndex(end);
    return true;
  }

  CDocHandle cursor_;
  std::u16string_view pattern_;
  std::u16string output_;
  bool copying_ = true;
};

}  // namespace

std::u16string ExpandSpeakerWildcards(const CDocHandle& at, std::u16string pattern) {
  if (pattern.find(u'*') == std::u16string::npos) return pattern;
  CDocHandle start = at;
  while (start.IsPrintCommand()) {
    CParagraph* const next = start.GetParagraph().Next();
    if (next == nullptr) return pattern;
    start.MoveTo(*next, 0);
  }
  if (auto filled = FillSpeaker(start, pattern)) return *filled;

  start.MoveToParagraphStart();
  for (start.SkipToTextChar(); !start.IsAtParagraphEnd();
       start.SetCharIndex(start.GetParagraph().text().NextText(start.GetCharIndex()))) {
    Extraction extraction(start, pattern);
    const Extraction::Outcome outcome = extraction.Run();
    if (outcome == Extraction::Outcome::kMatch) return extraction.output();
    if (outcome == Extraction::Outcome::kGiveUp) break;
  }
  return pattern;
}

}  // namespace quorvex
