#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <unordered_map>

#include "editor/spelling/fault.h"

namespace quorvex {

/// A word, or the text between two words. At the end of a paragraph that text may be empty.
struct Token {
  int start = 0;  ///< both are indexes in the paragraph
  int end = 0;
  bool is_word = false;
  std::u16string written;
  std::u16string text;  ///< without the marks of literal text
};

Token ReadToken(const CDocHandle& at);

/// Goes through a transcript word by word and looks for faults in the words, in the punctuation
/// between them and at the start of each paragraph.
class FaultScanner {
 public:
  /// kCheck is for the spelling check, kList for the list of errors. The list leaves out empty
  /// paragraphs, has both words of a double one, and skips other paragraphs when it looks for the
  /// one before.
  enum class Rules { kCheck, kList };

  FaultScanner(const CDocHandle& start, const CUserSet& user, Rules rules);

  /// Where the next token begins.
  const CDocHandle& position() const { return at_; }
  void GoOnAt(const CDocHandle& at);
  bool IsDone() const { return is_done_; }
  /// Examines one token, or the start of one paragraph.
  std::optional<Fault> Step();

  /// From now on the word counts as right or as wrong, whatever the speller says.
  void Overrule(const std::u16string& word, bool is_right) { overruled_[word] = is_right; }
  bool IsRight(const std::u16string& word);
  bool IsWrongPunctuation(const Token& token, const CDocHandle& in) const;

 private:
  std::optional<Fault> JudgeParagraph() const;
  std::optional<CDocHandle> FindParagraphBefore() const;
  bool IsEmptyParagraph() const;
  std::optional<Fault> JudgeWord(const Token& token);
  std::optional<Fault> JudgeSeparator(const Token& token);
  Fault MakeFault(FaultKind kind, const Token& token) const;
  bool HoldsNoSentences(const CDocHandle& at) const;

  const CUserSet& user_;
  const Rules rules_;
  CDocHandle at_;
  bool is_done_ = false;
  std::optional<Token> previous_word_;  ///< empty unless only a single blank has followed the word

  std::unordered_map<std::u16string, bool> overruled_;
  std::unordered_map<std::u16string, bool> verdicts_;
  std::uint64_t speller_revision_ = 0;
};

/// Gives the speller the words that are ignored in this job and, if the user wants that, those of
/// the job dictionary.
void LoadJobWords(EditSession& edit);

}  // namespace quorvex
