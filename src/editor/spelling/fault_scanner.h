#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <unordered_map>

#include "editor/spelling/fault.h"

namespace quorvex {

/// A word, or what stands between two; at a paragraph's end that may be nothing.
struct Token {
  int start = 0;  ///< indexes of the paragraph
  int end = 0;
  bool is_word = false;
  std::u16string written;
  std::u16string text;  ///< without the marks of literal text
};

Token ReadToken(const CDocHandle& at);

/// Goes through a transcript token by token and judges each, and each paragraph's start.
class FaultScanner {
 public:
  /// The list of errors knows no empty paragraphs, takes both words of a double, and looks past
  /// other paragraphs than the check does.
  enum class Rules { kCheck, kList };

  FaultScanner(const CDocHandle& start, const CUserSet& user, Rules rules);

  /// What is read next.
  const CDocHandle& position() const { return at_; }
  void GoOnAt(const CDocHandle& at);
  bool IsDone() const { return is_done_; }
  /// Reads one token or one paragraph's start.
  std::optional<Fault> Step();

  /// The word counts as right or as wrong, whatever the speller says.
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
  std::optional<Token> previous_word_;  ///< none unless a single blank has come since

  std::unordered_map<std::u16string, bool> overruled_;
  std::unordered_map<std::u16string, bool> verdicts_;
  std::uint64_t speller_revision_ = 0;
};

/// Opens the job's ignored words and, if the user wants that, adds those of the job dictionary.
void LoadJobWords(EditSession& edit);

}  // namespace quorvex
