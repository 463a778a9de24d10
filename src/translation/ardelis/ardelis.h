#pragma once

#include <string>
#include <vector>

#include "suggest/analysis/untran_analyzer.h"
#include "translation/strokes/longest_match.h"

namespace quorvex {

class CTranInfo;

/// An analyser with the program's speller. It settles conflicts as the translator does.
UntranAnalyzer MakeUntranAnalyzer(const CUserSet& user, CDixDoc* main_dictionary);

/// Replaces untranslates and doubtful translations by what was more likely meant.
class Ardelis final : public ArdelisStep {
 public:
  Ardelis(CTranInfo& stage, const DictionarySearch& search) : stage_(stage), search_(search) {}

  bool Consider(const PendingStrokes& pending, bool flush, DictionaryMatch& match) override;

 private:
  CTranInfo& stage_;
  const DictionarySearch& search_;
};

/// Tries the user's settings on some strokes, with the main dictionary alone. Returns the outcome
/// in lines for the user.
std::vector<std::string> ReportArdelisTest(const DixEntry& strokes, const CUserSet& user,
                                           CDixDoc* main_dictionary);

}  // namespace quorvex
