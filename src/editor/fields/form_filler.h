#pragma once

#include <functional>
#include <optional>
#include <string>

#include "editor/fields/blank_values.h"
#include "editor/fields/blanks.h"

namespace quorvex {

/// The user's answer when a blank is to be filled from a list file.
struct ListAnswer {
  enum Kind { kChosen, kNone, kNext, kBack, kStop } kind = kNone;
  std::u16string entry;
};

/// Goes from blank to blank, beginning at the cursor. Where a variable, formula or list gives the
/// contents, they are written at once, with an undo step for each blank. At other blanks it stops
/// and waits for the user.
class FormFiller {
 public:
  using AskList = std::function<ListAnswer(const BlankDefinition& blank)>;

  /// With `only_one` it ends after a blank, or after those that one entry of a list fills.
  FormFiller(EditSession& edit, AskList ask_list, bool only_one = false);

  // These three return whether a blank is waiting for the user. It is the block then.

  /// Goes to the next blank. The first call begins at the cursor, and tells the user if there is no
  /// blank.
  bool Next();
  bool Back();
  bool Store(const std::u16string& contents);

  const BlankDefinition& definition() const { return definition_; }
  /// The present or likely contents of the waiting blank, with "~" for lockspaces.
  std::u16string GetOffer() const;

 private:
  enum class Outcome { kWaits, kNext, kBack, kEnds };

  bool Walk(Outcome way);
  void Enter(const Blank& blank);
  Outcome FindContents();
  /// Reads the variable's value into `offer_`. True when it can be used without asking.
  bool ReadVariable();
  Outcome ReadList();
  Outcome Put(const std::u16string& contents);
  void DeleteLineOfBlank();

  EditSession& edit_;
  const AskList ask_list_;
  const bool only_one_;
  CDocHandle behind_;  ///< where to look for the next blank
  std::optional<Blank> blank_;
  BlankDefinition definition_;
  std::u16string offer_;
  ListEntryParts entry_;
  int depth_ = 0;  ///< how often the contents of a blank were a blank again
};

}  // namespace quorvex
