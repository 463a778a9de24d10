#include "editor/spelling/spelling_check.h"

#include <utility>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/letter_case.h"
#include "document/model/word_moves.h"
#include "spelling/compound_words.h"

namespace quorvex {
namespace {

/// Takes a millisecond or two.
constexpr int kTokensInOneGo = 1000;

}  // namespace

void SpellingCheck::Begin() {
  edit_.Move([&] { edit_.ClearBlock(); });
  scanner_.emplace(edit_.cursor, edit_.user(), FaultScanner::Rules::kCheck);
  shows_place_ = true;
  WatchWords();
  LoadJobWords(edit_);
}

void SpellingCheck::WatchWords() {
  for (std::u16string word : SplitString(edit_.document().GetUserData(u"WATCH"), u',')) {
    std::erase(word, u' ');
    if (word.empty()) continue;
    scanner_->Overrule(word, false);
    word.front() = ToUpperChar(word.front());
    scanner_->Overrule(word, false);
  }
}

void SpellingCheck::Halt() {
  edit_.Move([&] {
    edit_.ClearBlock();
    if (!std::exchange(shows_place_, true)) edit_.MoveCursorTo(scanner_->position());
  });
}

void SpellingCheck::Resume() {
  edit_.Move([&] {
    edit_.ClearBlock();
    MoveWord(edit_.cursor, false);
    MoveWord(edit_.cursor, false);
  });
  scanner_->GoOnAt(edit_.cursor);
}

void SpellingCheck::GoOnAtCursor() {
  CDocHandle at(edit_.cursor);
  if (at.IsBeforeParagraphStart()) at.MoveToParagraphStart();
  scanner_->GoOnAt(at);
}

void SpellingCheck::Accept(const std::u16string& word) {
  // If the speller knows the word, its verdict is used, since the user may remove the word again.
  if (!scanner_->IsRight(word)) scanner_->Overrule(word, true);
}

std::optional<Fault> SpellingCheck::CheckSpelling() {
  const bool reads_along = edit_.settings().read_along;
  for (int read = 0; read < kTokensInOneGo && !IsDone(); ++read) {
    const std::uint64_t revision = edit_.document().revision();
    CapitalizeSentence();
    const std::optional<CDocHandle> from =
        reads_along ? std::optional(scanner_->position()) : std::nullopt;
    std::optional<Fault> fault = scanner_->Step();
    shows_place_ = fault || reads_along;
    if (fault) {
      ShowFault(edit_, *fault);
      return fault;
    }
    if (reads_along) ReadAlong(*from);
    if (reads_along || edit_.document().revision() != revision) break;
  }
  return {};
}

void SpellingCheck::CapitalizeSentence() {
  const CDocHandle& at = scanner_->position();
  if (!edit_.settings().autocap || at.IsBeforeParagraphStart()) return;
  const CodedText& text = at.GetParagraph().text();
  const char16_t letter = text.At(text.SkipCodes(at.index()));
  if (!IsLowerLetter(letter) || !IsSentenceStart(at)) return;
  const int index = at.index();
  edit_.ClearBlock();
  edit_.cursor = at;
  edit_.Change([&] { CapitalizeSentenceStart(edit_.cursor); });
  scanner_->GoOnAt(CDocHandle(edit_.document(), at.GetParagraph(), index));
}

void SpellingCheck::ReadAlong(const CDocHandle& from) {
  if (edit_.window().IsHidden(from)) return;
  CDocHandle start(from);
  CDocHandle end(from);
  if (!from.IsBeforeParagraphStart()) {
    const Token token = ReadToken(from);
    start.SetCharIndex(token.start);
    end.SetCharIndex(token.end);
  }
  edit_.Move([&] {
    edit_.MoveCursorTo(end);
    edit_.Select(start, end);
  });
}

SpellingCheck::WordVerdict SpellingCheck::CheckWord() {
  if (!edit_.block.IsEmpty()) {
    std::u16string marked = GetBlockText(edit_.block);
    std::erase(marked, u' ');
    if (!marked.empty() && IsSpelledRight(WStringToStdString(marked))) return {marked};
    edit_.Move([&] {
      edit_.PlaceCursor(CDocHandle(edit_.block.start()));
      edit_.ClearBlock();
    });
  }
  CDocHandle at(edit_.cursor);
  if (at.IsBeforeParagraphStart()) {
    edit_.Move([&] { edit_.cursor.MoveToParagraphStart(); });
    return {};
  }
  const Token token = ReadToken(at);
  at.SetCharIndex(token.start);
  FaultScanner judge(at, edit_.user(), FaultScanner::Rules::kCheck);
  const bool is_asked_again = std::exchange(called_right_, {}) == ToUpperW(token.text);
  const bool is_fault = token.is_word
                            ? is_asked_again || !(scanner_ ? *scanner_ : judge).IsRight(token.text)
                            : judge.IsWrongPunctuation(token, at);
  if (!is_fault) {
    called_right_ = ToUpperW(token.text);
    edit_.Move([&] { edit_.PlaceCursor(at); });
    return {token.text};
  }
  const FaultKind kind = token.is_word ? FaultKind::kSpelling : FaultKind::kPunctuation;
  const Fault fault{kind, at, token.written, token.text};
  ShowFault(edit_, fault);
  return {token.text, fault};
}

}  // namespace quorvex
