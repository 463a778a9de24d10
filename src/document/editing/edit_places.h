#pragma once

#include <algorithm>
#include <chrono>
#include <map>
#include <set>
#include <string>

#include "core/time/clock.h"
#include "document/eng_doc.h"

namespace quorvex {

/// Remembers where each member of a session has last changed text. What somebody types where he had
/// deleted a word replaces that for live readers, but not any more once he has worked elsewhere,
/// nor while output is off when he has rested for long: `document.Get<EditPlaces>()`.
class EditPlaces {
  /// Whoever has erased a word listens to the audio or thinks before he types another one.
  static constexpr std::chrono::seconds kRest{3};
  /// After so long it may be a note for himself.
  static constexpr std::chrono::seconds kLongRest{10};

 public:
  explicit EditPlaces(CEngDoc& document) : document_(document) {}

  /// To be called before a change. The user at this computer has no name.
  void OnChanging(CParagraph& paragraph, const std::u16string& user = {}) {
    const auto last = last_.find(user);
    const bool is_late = last != last_.end() && document_.GetAirMark() == AirMark::kOffAir &&
                         Clock::Get().Steady() - last->second.changed > kLongRest;
    if (last == last_.end() || last->second.paragraph != paragraph.GetId() || is_late) {
      paragraph.EndAirEdit();
    }
  }
  void OnChanged(const CDocHandle& at, const std::u16string& user = {}) {
    const auto now = Clock::Get().Steady();
    last_.insert_or_assign(user, Place{at.GetParagraphId(), StayingPosition(at), now, now});
  }
  /// To be called when somebody has moved the cursor. Elsewhere he has finished his work.
  void OnCursorMoved(const CDocHandle& at, const std::u16string& user) {
    const auto last = last_.find(user);
    if (last == last_.end()) return;
    const bool is_at_end = user.empty() && at.IsAtDocumentEnd();
    if (is_at_end || at.paragraph() != last->second.at.paragraph()) last->second.time = {};
  }
  /// Whether somebody works there, so that a word or a part of one may be missing for now.
  bool IsInWork(const CParagraph& paragraph, int from, int to) const {
    return std::ranges::any_of(last_, [&](const auto& each) {
      const Place& place = each.second;
      return place.at.paragraph() == &paragraph && place.at.index() >= from &&
             place.at.index() <= to && Clock::Get().Steady() - place.time <= kRest;
    });
  }
  /// Whether a guest has changed that paragraph last, and hasn't gone elsewhere since.
  bool IsGuestIn(const CParagraph& paragraph) const {
    return std::ranges::any_of(last_, [&](const auto& each) {
      const auto& [user, place] = each;
      return !user.empty() && place.at.paragraph() == &paragraph &&
             place.time != std::chrono::steady_clock::time_point();
    });
  }
  /// To be called when an edit is undone. What is typed there next replaces none of its words.
  void OnUndone(const CParagraph& paragraph) { undone_.insert(paragraph.GetId()); }
  bool TakeUndone(const CParagraph& paragraph) { return undone_.erase(paragraph.GetId()) > 0; }

 private:
  struct Place {
    int paragraph;  ///< its id
    StayingPosition at;
    std::chrono::steady_clock::time_point time;  ///< none once he has finished there
    std::chrono::steady_clock::time_point changed;
  };

  const CEngDoc& document_;
  std::map<std::u16string, Place> last_;
  std::set<int> undone_;
};

}  // namespace quorvex
