#pragma once

#include <deque>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "document/model/doc_handle.h"
#include "realtime/output_event.h"

namespace quorvex {

/// Whether an output gets the live text. It may be switched alone, in the midst of a line and while
/// words before that place still wait to go out. From then on the output gets what is written, and
/// nothing of what it has missed, whatever is corrected there.
class OutputSwitch {
 public:
  /// What the user has chosen, though the text may not have come to the place of the change yet.
  bool is_on() const { return due_.empty() ? on_ : due_.back().on; }
  bool is_on_here() const { return on_; }

  void Set(bool on);
  /// The same from a position in the live text on. `waits`: words before it are still to go out.
  void SetFrom(const CDocHandle& at, bool on, bool waits);

  /// Follows the live text and says whether the output gets the event.
  bool Passes(OutputEvent event, std::string_view text, const CDocHandle* position);

  /// An event that began a line while this was off.
  struct MissedStart {
    OutputEvent event;
    std::string text;
    StayingPosition at;
  };
  /// How the line of the next word began, for an output that was switched on in its midst and has
  /// missed that. It is to be told once.
  std::vector<MissedStart> TakeMissedStart() { return std::exchange(missed_start_, {}); }

  /// The paragraphs of which text went out while this was off.
  const std::set<int>& missed() const { return missed_; }
  /// An output that takes the place of another one in the midst of a job has missed the same.
  void SetMissed(std::set<int> paragraphs) { missed_ = std::move(paragraphs); }

 private:
  struct Change {
    StayingPosition at;
    bool on;
  };

  void ChangeWhereDue(const CDocHandle& position);
  void ChangeAt(const CDocHandle& at, bool on);
  void NoteMissedStart(OutputEvent event, std::string_view text, const CDocHandle* position);
  void NoteMissedText(OutputEvent event, std::string_view text, const CDocHandle* position);
  bool IsAboutMissedText(OutputEvent event, std::string_view text, const CDocHandle* position);

  bool on_ = true;
  std::deque<Change> due_;                  ///< changes to which the text hasn't come yet
  std::optional<StayingPosition> on_from_;  ///< what stands before it was missed
  int since_then_ = 0;                      ///< characters that were sent behind that
  bool is_missed_word_ = false;             ///< the text that comes next was missed
  int line_of_ = 0;                         ///< the paragraph of the last line that was begun
  std::set<int> missed_;
  std::vector<MissedStart> missed_start_;
};

}  // namespace quorvex
