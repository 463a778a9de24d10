#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "dictionary/dix_entry.h"
#include "document/eng_doc.h"
#include "settings/user_set.h"

namespace quorvex {

/// Lets the user choose among paragraph formats, by their rows; false when cancelled.
using PickFormats =
    std::function<bool(const std::vector<std::string>& names, std::vector<unsigned>& chosen)>;

/// Turns dictated text back into what was spoken, so that a recogniser can be trained with it.
/// An empty one leaves everything as it is.
class SpeechText {
 public:
  /// What is in the dictionary SpeechText.dix of a user who dictates.
  static SpeechText OfUser(CUserSet& user);

  void Add(const DixEntry& entry);
  bool IsEmpty() const { return spoken_.empty(); }

  /// Asks which paragraphs are wanted, and remembers it. False when cancelled.
  bool ChooseFormats(const CEngDoc& document, CUserSet& user, const PickFormats& pick);
  bool IsChosen(int format) const;

  /// What is said to begin such a paragraph; empty when nothing is known.
  std::u16string SpokenLabel(const CDocHandle& at) const;
  std::u16string SpokenText(std::u16string_view written) const;

 private:
  void AddRow(std::string written, const std::u16string& spoken);

  std::map<std::u16string, std::u16string, std::less<>> spoken_;  ///< by the written text
  std::size_t longest_ = 0;
  std::vector<std::u16string> speakers_;
  std::optional<std::vector<unsigned>> formats_;
};

}  // namespace quorvex
