#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "document/eng_doc.h"
#include "document/job/doc_info.h"
#include "document/model/doc_handle.h"
#include "translation/text/tran_state.h"

namespace quorvex {

/// Whether paragraphs have the same speaker, format and fonts. Strokes and time may differ.
bool LooksLike(ParagraphAttributes one, const ParagraphAttributes& other);

/// What the entries written last did to the transcript, so that each can be taken back exactly.
/// Strokes stay where they are: they belong to the transcript, not to their translation. So does
/// whatever others have written meanwhile in front of an entry's text.
///
///   history.Begin(state, strokes);
///   history.BeforeChange(index);  // before each edit: text of the paragraph from here on changes
///   ...
///   history.End(state);
class EntryHistory {
 public:
  /// What an entry did.
  struct Entry {
    std::uint64_t number = 0;
    int strokes = 0;
    TranState before;
    bool has_text = false;
    std::uint32_t text = 0;  ///< a hash of all that stood from its start on when it was written
    std::u16string erased;   ///< the text that it replaced
    std::optional<ParagraphAttributes> attributes;  ///< of the paragraph, before it changed them
    int paragraph_strokes = 0;                 ///< how many it has added to the paragraph's own
    std::optional<ParagraphAttributes> begun;  ///< of the one in which it ended, if it began that
    std::vector<std::pair<DocInfoKey, int>> counts;
    /// Where earlier entries, by their numbers, began in the erased text. Somebody may since have
    /// changed what stands before it.
    std::vector<std::pair<std::uint64_t, int>> starts;
  };
  /// An entry with its place, by which it is found again when the transcript is read from its file.
  /// All is counted from where strokes have written last: others may have put text in front of that
  /// and behind it.
  struct KeptEntry {
    Entry entry;
    int paragraphs = 0;       ///< how many the one in which it began stands before that place,
    int last_paragraphs = 0;  ///< and the one in which it ended
    int start = 0;            ///< how far in front of its paragraph's last translation it began
    int length = 0;           ///< of all text from there on,
    std::uint32_t text = 0;   ///< and a hash of that
  };

  /// `writing` is the end of the live text.
  explicit EntryHistory(CDocHandle& writing) : writing_(writing) {}

  void Begin(const TranState& state, int strokes);
  void End(const TranState& state);
  /// The next entry will be taken back together with the one being written.
  void JoinWithNext() { goes_on_ = true; }

  void BeforeChange(int index);
  void BeforeAttributeChange();
  void BeforeSpeakerChange();
  void CountFor(DocInfoKey key, int delta);

  /// Whether somebody has given a paragraph that one of the last entries has begun another speaker
  /// or another look since. The entry would write it anew as it was.
  bool HoldsChangedParagraph(int entries) const;
  /// How many entries have to go so that strokes are free again; 0 when there are none.
  int CountUpToStrokes() const;
  /// Whether the last entries have written anything.
  bool HasText(int entries) const;
  /// Whether somebody has changed what the last entry has written. It can't be taken back as a
  /// whole any more.
  bool IsLastChanged();
  /// Mends earlier paragraphs. Where that only gives them other closing marks, the last entry is
  /// still taken back as a whole.
  void KeepThrough(const std::function<void()>& mend);
  bool empty() const { return entries_.empty(); }
  int GetLastStrokes() const;
  /// The paragraph in which the last entry has ended, if somebody has begun another one behind it
  /// since.
  CParagraph* FindLeftParagraph() const;
  /// Whether one of the entries has begun the last paragraph. The transcript itself doesn't tell
  /// when the entry has text before that, where its strokes stand.
  bool HasBegunParagraph() const;
  /// Whether the last entry now stands in another paragraph than it was written for: somebody has
  /// joined or cut that.
  bool HasMoved() const {
    return !entries_.empty() && entries_.back().last_paragraph != writing_.GetParagraphId();
  }

  /// Where the text of the last entry begins.
  const CDocHandle& GetLastStart() const { return entries_.back().start; }
  /// Takes the last entry back. The state is as it was before.
  int TakeBack(TranState& state);
  void Forget() { entries_.clear(); }
  void RenameSpeaker(const TranscriptHeader& header, const std::string& old_name,
                     const std::string& new_name) {
    for (WrittenEntry& entry : entries_) entry.before.RenameSpeaker(header, old_name, new_name);
  }

  void FollowCorrections(const SpeakersInText& then, const SpeakersInText& now) {
    for (WrittenEntry& entry : entries_) entry.before.FollowCorrections(then, now);
  }

  /// As many of the last entries as it takes for `count` of them to stand for strokes.
  std::vector<KeptEntry> GetLast(int count) const;
  /// Takes over the last entries of an earlier session. False when somebody has changed some of
  /// their text or paragraphs since.
  bool Recall(std::vector<KeptEntry> last);

  /// The state before the entry that wrote the first of the last `strokes` strokes. None when it
  /// didn't begin there, or built on text that was waiting or that it has changed.
  const TranState* FindStateBefore(int strokes) const;
  /// The strokes of the entries that have begun behind a place.
  int CountStrokesBehind(const CDocHandle& place) const;
  /// Keeps the entries that have written the last `strokes` strokes.
  void KeepLast(int strokes);
  /// The text of the last strokes was replaced by what these entries have written for them.
  void ReplaceLast(int strokes, std::vector<KeptEntry> by);

 private:
  struct WrittenEntry : Entry {
    CDocHandle start;
    int last_paragraph = 0;  ///< the one in which it ended
    AirMarks erased_air = {};
    std::optional<std::vector<SpeakerEntry>> speakers = {};  ///< before it named one
    std::vector<SpeakerEntry> speakers_after = {};
    std::size_t labels = 0;
  };

  WrittenEntry& FindLastWritten();
  std::uint32_t DescribeText(const WrittenEntry& entry, bool with_marks = true) const;
  bool IsParagraphChanged(const WrittenEntry& entry) const;
  CParagraph& FindLiveEnd() const;
  CParagraph* FindBeforeEnd(int paragraphs) const;
  std::optional<CDocHandle> FindStart(const KeptEntry& kept) const;
  static bool HasTextOf(const KeptEntry& kept, const CDocHandle& start);
  WrittenEntry Restore(KeptEntry kept, const CDocHandle& start) const;
  std::deque<WrittenEntry>::const_iterator FindFirstOf(int strokes) const;
  static void PlaceStart(WrittenEntry& entry, int index);
  void KeepCodesBefore(WrittenEntry& entry);
  void JoinParagraphs(const WrittenEntry& entry);
  void RestoreHeader(const WrittenEntry& entry);

  CDocHandle& writing_;
  std::deque<WrittenEntry> entries_;
  std::uint64_t next_number_ = 0;

  // The entry being written
  bool is_open_ = false;
  bool goes_on_ = false;
  int from_ = 0;  ///< its text begins here
};

}  // namespace quorvex
