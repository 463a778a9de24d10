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

class COutReal;
struct ScriptLine;

/// Readers of whole captions wait no longer for what somebody is typing or correcting.
inline constexpr std::chrono::seconds kLongestEdit{10};

/// Where a caption that is full goes on best in the next one: near its end, behind a comma or
/// before a word that joins clauses. 0 when there is no such place.
std::size_t FindClause(std::u16string_view text);

/// An output may show nothing of live text before a caption is complete. It gets each paragraph as
/// one when the next has begun or a pause follows its sentence, and the beginning of a long one as
/// soon as it fills its window. What was written while it was off alone it doesn't get.
class WholeCaptions {
 public:
  /// What stands there already counts as shown. `writing` is where the live text ends.
  WholeCaptions(const CDocHandle& writing, COutReal& output);
  bool IsFor(const COutReal& output) const { return &output == &output_; }

  /// To be called after a crash. The output lacks what stands behind this character of an earlier
  /// session.
  void GoBackBehind(const CDocHandle& shown);
  /// To be called before others may edit and before each of the following: whatever waits now
  /// follows wherever they put it. `begun`: see `UnfinishedText`.
  void TakeInEdits(const std::vector<CDocHandle>& begun);
  /// `to_the_end`: also the paragraph that is being written. `sent`: words behind this character
  /// are still held back to be corrected.
  void Send(bool to_the_end, const CDocHandle* sent = nullptr);
  /// Notes what still waits for its caption: it comes after a crash, too.
  void NoteWaiting();
  /// Shows words once more that have become others since, by themselves.
  void ShowChanged(const Stretch& words);
  /// Whether the last sentence has ended and nothing follows it for now.
  bool HasPaused();
  /// To be called when all that was written so far has been shown in another way.
  void SkipToEnd();
  /// Makes what was written so far a caption of its own.
  void EndCaption();

 private:
  /// The last caption, if it goes on growing.
  struct Open {
    CDocHandle start;
    std::u16string text;
    bool is_whole;  ///< it has begun with the paragraph
    bool is_bare;   ///< it needs no label
    bool is_named;  ///< it needed the name of whoever goes on
  };

  void GoBackToWaiting(const std::vector<CDocHandle>& begun);
  void SortLetters();
  bool HasMissed(const CDocHandle& letter) const;
  void Leave(LetterId letter);
  bool ReadsOnAir(const CParagraph& paragraph, int index) const;
  void SkipTo(CParagraph& paragraph, int end);

  int GetRoom() const;
  void ShowDue(bool to_the_end, const CDocHandle* sent = nullptr);
  void ShowFullWindows(int end = CParagraph::kEverything);
  void ShowRest();
  bool Show(std::vector<ScriptLine> lines, bool names = false);
  bool AwaitsEdit(int end = CParagraph::kEverything);
  bool MayLackWords() const;
  bool HasShownPart() const;
  bool IsLacking(const CParagraph& paragraph) const;
  AirScope GetScope() const;
  std::vector<AirCharacter> ReadRest(const CParagraph& paragraph) const;

  const CDocHandle& writing_;
  COutReal& output_;
  CDocHandle next_;  ///< before the first paragraph that may lack a caption
  std::optional<Open> open_;
  /// The letters that weren't shown yet, and in which paragraph each of them stands; 0 when
  /// somebody has erased it.
  std::unordered_map<LetterId, int> waiting_;
  LetterSet shown_;  ///< also those that need no caption
  /// Among these, what was typed off the record or while the output was off, and what has joined
  /// its words.
  LetterSet left_;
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
