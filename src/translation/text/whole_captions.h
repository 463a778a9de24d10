#pragma once

#include <chrono>
#include <cstddef>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "document/model/doc_handle.h"
#include "document/model/stretch.h"
#include "document/sharing/letter_ids.h"
#include "realtime/air_lines.h"
#include "translation/text/moved_words.h"

namespace quorvex {

class RealtimeOutputs;
struct ScriptLine;

/// Where a caption that is full goes on best in the next one: near its end, behind a comma or
/// before a word that joins clauses. 0 when there is no such place.
std::size_t FindClause(std::u16string_view text);

/// Some outputs show nothing of live text before a caption is complete. They get each paragraph as
/// one when the next has begun or a pause follows its sentence, and the beginning of a long one as
/// soon as it fills their window; other outputs have it already, and don't get it again.
class WholeCaptions {
 public:
  /// What stands there already counts as shown. `writing` is where the live text ends.
  explicit WholeCaptions(const CDocHandle& writing);

  /// To be called after a crash. Outputs lack what stands behind this character of an earlier
  /// session.
  void GoBackBehind(const CDocHandle& shown);
  /// `to_the_end`: also the paragraph that is being written.
  void Send(RealtimeOutputs& outputs, bool to_the_end);
  /// Shows words once more that have become others since, by themselves.
  void ShowChanged(RealtimeOutputs& outputs, const Stretch& words);
  /// Whether the last sentence has ended and nothing follows it for now.
  bool HasPaused(const RealtimeOutputs& outputs);
  /// To be called when all that was written so far has been shown in another way.
  void SkipToEnd();
  /// Makes what was written so far a caption of its own.
  void EndCaption(RealtimeOutputs& outputs);

 private:
  void ShowDue(RealtimeOutputs& outputs, bool to_the_end);
  void NoteWaiting(RealtimeOutputs& outputs);
  bool AwaitsEdit(const CDocHandle& at, bool others_speak = true,
                  int end = CParagraph::kEverything);
  void FollowMoved();
  bool ShowTypedAbove(RealtimeOutputs& outputs, bool to_the_end);
  void ShowFullWindows(RealtimeOutputs& outputs);
  void ShowRest(RealtimeOutputs& outputs);
  void SkipShownWords();
  void SetRest(int index);
  void GoBackToLastShown();
  void NoteShownWhole(const RealtimeOutputs& outputs);
  bool WasShownWhole(const CParagraph& paragraph) const;
  CDocHandle FindLastShown() const;
  const CDocHandle& GetStart() const;
  bool HasShownPart() const;
  bool GoesOn();
  AirScope GetScope() const;
  std::vector<AirCharacter> ReadRest() const;
  std::u16string ReadWords() const;
  std::u16string ReadUnmarked() const;
  bool IsNew(const std::u16string& words) const;
  bool TakeNew();

  const CDocHandle& writing_;
  CDocHandle next_;                 ///< before the paragraph that comes next
  std::vector<CDocHandle>& typed_;  ///< see `UnfinishedText::begun`
  MovedWords moved_;
  std::optional<StayingPosition> rest_;      ///< what is left to show of it, once a part was shown
  std::optional<CDocHandle> last_shown_;     ///< the letter before that
  std::optional<StayingPosition> shown_to_;  ///< the end of the last caption that isn't full
  std::optional<StayingPosition> lacking_to_;  ///< where live text went on behind what is lacking
  bool names_again_ = false;  ///< whoever speaks where the next caption begins in mid-speech
  int shown_paragraph_ = 0;
  std::u16string shown_words_;
  /// The words of each paragraph that was shown to its end, by its first letter, which is the same
  /// when somebody deletes captions and brings them back.
  std::unordered_map<LetterId, std::u16string> shown_whole_;
  std::u16string last_words_;  ///< what the pass before has found
  std::chrono::steady_clock::time_point last_change_;
  /// When paragraphs were ready to be shown, by their ids, but for what somebody changes there.
  std::map<int, std::chrono::steady_clock::time_point> due_;
};

}  // namespace quorvex
