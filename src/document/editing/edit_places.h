#pragma once

#include <map>
#include <set>
#include <string>

#include "document/eng_doc.h"

namespace quorvex {

/// Remembers in which paragraph each member of a session has last changed text. What somebody types
/// where he had deleted a word replaces that for live readers, but not any more once he has worked
/// elsewhere: `document.Get<EditPlaces>()`.
class EditPlaces {
 public:
  explicit EditPlaces(CEngDoc& /*document*/) {}

  /// To be called before a change. The user at this computer has no name.
  void OnChanging(CParagraph& paragraph, const std::u16string& user = {}) {
    const auto last = last_.find(user);
    if (last == last_.end() || last->second != paragraph.GetId()) paragraph.EndAirEdit();
  }
  void OnChanged(const CParagraph& paragraph, const std::u16string& user = {}) {
    last_[user] = paragraph.GetId();
  }
  /// To be called when an edit is undone. What is typed there next replaces none of its words.
  void OnUndone(const CParagraph& paragraph) { undone_.insert(paragraph.GetId()); }
  bool TakeUndone(const CParagraph& paragraph) { return undone_.erase(paragraph.GetId()) > 0; }

 private:
  std::map<std::u16string, int> last_;  ///< paragraph ids
  std::set<int> undone_;
};

}  // namespace quorvex
