#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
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

namespace quorvex {

class RealtimeOutputs;
struct ScriptLine;

/// Readers of whole captions wait no longer for what somebody is typing or correcting.
inline constexpr std::chrono::seconds kLongestEdit{10};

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
  /// To be called before others may edit: whatever waits now follows wherever they put it.
  void TakeInEdits(const RealtimeOutputs& outputs);
  /// `to_the_end`: also the paragraph that is being written. `sent`: words behind this character
  /// are still held back to be corrected.
  void Send(RealtimeOutputs& outputs, bool to_the_end, const CDocHandle* sent = nullptr);
  /// Shows words once more that have become others since, by themselves.
  void ShowChanged(RealtimeOutputs& outputs, const Stretch& words);
  /// Whether the last sentence has ended and nothing follows it for now.
  bool HasPaused(const RealtimeOutputs& outputs);
  /// To be called when all that was written so far has been shown in another way.
  void SkipToEnd();
  /// Makes what was written so far a caption of its own.
  void EndCaption(RealtimeOutputs& outputs);

 private:
  /// The last caption, if it goes on growing.
  struct Open {
    CDocHandle start;
    std::u16string text;
    bool is_whole;  ///< it has begun with the paragraph
    bool is_bare;   ///< it needs no label
    bool is_named;  ///< an output needed the name of whoever goes on
  };

  void GoBackToWaiting(bool shows_captions);
  void SortLetters();
  bool ReadsOnAir(const CParagraph& paragraph, int index) const;
  void SkipTo(CParagraph& paragraph, int end);

  void ShowDue(RealtimeOutputs& outputs, bool to_the_end, const CDocHandle* sent = nullptr);
  void ShowFullWindows(RealtimeOutputs& outputs, int end = CParagraph::kEverything);
  void ShowRest(RealtimeOutputs& outputs);
  bool Show(RealtimeOutputs& outputs, std::vector<ScriptLine> lines, bool names = false);
  void NoteWaiting(RealtimeOutputs& outputs);
  bool AwaitsEdit(int end = CParagraph::kEverything);
  bool MayLackWords() const;
  bool HasShownPart() const;
  bool IsLacking(const CParagraph& paragraph) const;
  AirScope GetScope() const;
  std::vector<AirCharacter> ReadRest(const CParagraph& paragraph) const;

  const CDocHandle& writing_;
  CDocHandle next_;                 ///< before the first paragraph that may lack a caption
  std::vector<CDocHandle>& typed_;  ///< see `UnfinishedText::begun`
  std::optional<Open> open_;
  /// The letters that nobody was shown yet, and in which paragraph each of them stands; 0 when
  /// somebody has erased it.
  std::unordered_map<LetterId, int> waiting_;
  LetterSet shown_;  ///< also those that need no caption
  LetterSet left_;   ///< among these, what was typed off the record, and what has joined its words
  /// When somebody has changed what captions were to show, by paragraph. What he types there later
  /// is no correction.
  std::map<int, std::chrono::steady_clock::time_point> worked_on_;
  std::uint64_t revision_ = 0;                 ///< of the transcript, when they were sorted
  std::optional<StayingPosition> lacking_to_;  ///< where live text went on behind what is lacking
  std::u16string last_words_;                  ///< what the pass before has found
  std::chrono::steady_clock::time_point last_change_;
  /// When paragraphs were ready to be shown, by their ids, but for what somebody changes there.
  std::map<int, std::chrono::steady_clock::time_point> due_;
};

}  // namespace quorvex
