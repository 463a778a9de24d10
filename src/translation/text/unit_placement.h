#pragma once

#include <functional>
#include <string>

#include "document/eng_doc.h"
#include "settings/user_set.h"
#include "translation/text/unit_writer.h"
#include "translation/tran_info.h"

namespace quorvex {

/// Decides what is written now and what has to wait: a conflict for the word that decides it, a
/// number for its last word, a prefix for the word it joins, a paragraph for whoever speaks in it.
/// At most one unit of each kind waits, and the next unit settles it.
class UnitPlacement {
 public:
  using Apply = std::function<void(const TranslatedEntry& entry)>;

  /// `apply` writes texts that are made here, such as the choice from a conflict.
  UnitPlacement(CTranInfo& stage, UnitWriter& writer, TranState& state, Apply apply)
      : stage_(stage), writer_(writer), state_(state), apply_(std::move(apply)) {}

  void Place(CTranEntry unit, bool in_entry);

 private:
  CEngDoc& document() const { return stage_.position().GetDocument(); }
  const UserSettings& settings() const { return document().user().settings; }
  void Tell(std::string_view what, const CTranEntry& unit) const;
  void WriteHeld();
  void Agree(CTranEntry& unit);

  bool WaitsForWord(const CTranEntry& unit) const;
  void SettleConflict(CTranEntry& unit);
  void SettlePrefix(CTranEntry& unit);
  void SettleNumber(CTranEntry& unit);
  void SettleParagraph(CTranEntry& unit);

  // By-lines: by_line_units.cpp
  struct ByLineRule;
  ByLineRule RuleForQuestion(bool follows_speaker, bool answer) const;
  const CParagraph* FindSilentAboveRemark() const;
  void RecallSpeaker(const CTranEntry& next);
  void Hold(const CParagraph& silent, const CTranEntry& next);
  void WritePair(CTranEntry& next);
  bool NeedsByLine() const;
  void WriteWithByLine();
  std::string& Examiner(bool answer);

  CTranInfo& stage_;
  UnitWriter& writer_;
  TranState& state_;
  Apply apply_;
  bool in_entry_ = false;
};

}  // namespace quorvex
