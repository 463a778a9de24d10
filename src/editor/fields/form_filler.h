#pragma once

#include <functional>
#include <optional>
#include <string>

#include "editor/fields/blank_values.h"
#include "editor/fields/blanks.h"

namespace quorvex {

/// What the user does with the list file of a blank.
struct ListAnswer {
  enum Kind { kChosen, kNone, kNext, kBack, kStop } kind = kNone;
  std::u16string entry;
};

/// Walks from blank to blank, beginning at the cursor. What variables, formulas and lists answer is
/// stored on the way, each blank as an undo step; at any other it stops for the user.
class FormFiller {
 public:
  using AskList = std::function<ListAnswer(const BlankDefinition& blank)>;

  /// With `only_one` it ends after a blank, or after those that one entry of a list fills.
  FormFiller(EditSession& edit, AskList ask_list, bool only_one = false);

  // These return whether a blank waits for the user now. It is the block then.

  /// The first call begins the walk, and says so when there is no blank at all.
  bool Next();
  bool Back();
  bool Store(const std::u16string& contents);

  const BlankDefinition& definition() const { return definition_; }
  /// What the waiting blank has or is likely to get, with "~" for lockspaces.
  std::u16string GetOffer() const;

 private:
  enum class Outcome { kWaits, kNext, kBack, kEnds };

  bool Walk(Outcome way);
  void Enter(const Blank& blank);
  Outcome FindContents();
  /// True when the user needn't be asked.
  bool ReadVariable();
  Outcome ReadList();
  Outcome Put(const std::u16string& contents);
  void DeleteLineOfBlank();

  EditSession& edit_;
  const AskList ask_list_;
  const bool only_one_;
  CDocHandle behind_;  ///< where the next blank is looked for
  std::optional<Blank> blank_;
  BlankDefinition definition_;
  std::u16string offer_;
  ListEntryParts entry_;
  int depth_ = 0;  ///< of blanks whose contents were a blank again
};

}  // namespace quorvex
