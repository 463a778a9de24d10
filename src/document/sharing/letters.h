#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "document/model/air_marks.h"
#include "document/model/stretch.h"
#include "document/sharing/text_change.h"

namespace quorvex {

/// The letters of a shared transcript, or of one from which something was copied:
/// `document.Get<Letters>()`. Those that nobody has touched since then are known by their places.
class Letters {
 public:
  explicit Letters(CEngDoc& document);

  // The document tells of each change of text, whoever makes it.

  /// One with its id may have been there before, with letters that stand elsewhere now.
  void OnCreated(const CParagraph& paragraph) { known_[paragraph.GetId()] = {}; }
  void OnChanging(const CParagraph& paragraph);
  void OnTextMoved(const TextMove& move);
  void OnRenumbered(int id, int new_id);

  /// Ids with another mark are those of other letters.
  const std::u16string& GetMark() const { return mark_; }
  /// Lets the transcript's files keep the names, so that they hold when the program starts again.
  void KeepInFiles();
  /// The names of a paragraph's letters for these files; empty if they are known by their places.
  std::u16string Write(const CParagraph& paragraph);
  void Read(const CParagraph& paragraph, std::u16string_view names);

  /// The ids of a paragraph's letters.
  LetterIds Get(const CParagraph& paragraph);
  /// The ids of those in a part of a paragraph.
  LetterIds Get(const Stretch& part);
  /// The first letter behind a paragraph's label; where none is left, one that stood there; or 0.
  LetterId GetFirst(const CParagraph& paragraph);

  // Two who correct neighbouring words may both have erased theirs before they type the new ones.
  // What each writes keeps the order that the erased words had.

  /// The erased letter in whose place somebody has written the first of these; 0 if there is none.
  LetterId GetReplaced(const LetterIds& written) const;
  /// Takes in what a peer has erased, or written in place of that.
  void NoteReplaced(const TextChange& change);
  /// Whether the word in front of an index takes the place of one that stood before what the user
  /// here has erased; false if that stood behind it. Empty if it's another word.
  std::optional<bool> FollowsNeighbour(const CParagraph& paragraph, int index);
  /// Where to write in place of such a letter, when others have written in place of theirs between
  /// two indices of a paragraph. Empty if nobody has, or both have erased the same word.
  std::optional<int> FindGap(const CParagraph& paragraph, int from, int to, LetterId erased);

  /// Which letters a peer has changed who doesn't say so himself.
  /// `next` is the paragraph that follows in his copy.
  void Recognise(const CParagraph* paragraph, int next, TextChange& change);
  /// Names the letters from an index on, as their author has. Those with 0 stay as they are.
  void Name(const CParagraph& paragraph, int index, const LetterIds& ids);
  /// Names all letters as the host does; by their places, if the ids are empty.
  void NameAll(const CParagraph& paragraph, const LetterIds& ids);

  /// The names of all letters that aren't known by their places.
  std::u16string WriteAll();
  /// Whether somebody has written letters here that such a list doesn't have.
  bool HasMoreThan(std::u16string_view list);
  /// Takes over the host's names, except in paragraphs that have other text than hers.
  void ReadAll(std::u16string_view list, const std::vector<int>& others);

  struct Place {
    CParagraph* paragraph = nullptr;  ///< null if the letter is gone
    int index = 0;

    bool operator==(const Place&) const = default;
  };
  /// Where letters are now.
  std::vector<Place> Find(const LetterIds& ids);
  /// The same, and where their copies are, such as what was pasted when they had been cut out.
  std::vector<Place> FindMoved(const LetterIds& ids);

  /// Whether any of these letters are here.
  bool AreHere(const LetterIds& ids);

  /// Whether somebody has erased this letter by hand, though he may have brought it back.
  bool WasErased(LetterId id) const { return erased_air_.contains(id); }

  /// Tells from which letters those from an index on were pasted. What was cut out is back, but for
  /// the words that others have put elsewhere since, and all else are copies.
  void NameCopied(const CParagraph& paragraph, int index, const LetterIds& originals,
                  bool is_cut = false);
  /// Notes what the user here has cut out to put it elsewhere.
  void NoteCut(const LetterIds& ids) { cut_.insert(ids.begin(), ids.end()); }
  /// Where others have put such letters before he could. Null for all else.
  std::vector<Place> FindCutElsewhere(const LetterIds& ids);
  /// Notes from which letters others were copied; 0 where it isn't known.
  void NoteOriginals(const LetterIds& copies, const LetterIds& originals);
  /// From which letters these were copied; empty if none were.
  LetterIds GetOriginals(const LetterIds& copies) const;
  /// Whether the author of a change types on behind a letter of his own. Those that he moves or
  /// brings back were here before.
  bool GoesOn(const TextChange& change) const;
  /// How often text has come back that somebody had taken away.
  int returns() const { return returns_; }
  /// Whether somebody has taken a letter away, though it may be back by now, also as a copy.
  bool WasTakenAway(LetterId id);
  /// The air marks that letters are to keep when a peer puts them into a paragraph: those of the
  /// same letters before he took them away. A copy only stays hidden. kUnknown where there is none.
  std::vector<AirMark> FindAirMarks(const CParagraph& paragraph, std::u16string_view text,
                                    const LetterIds& ids);

  /// Whether a letter is off air, or was so when somebody took it away.
  bool IsOffAir(LetterId id);

  /// Those of these letters that are redacted, were so when they went, or have given way to others
  /// that are.
  LetterIds FindRedacted(const LetterIds& ids);
  /// Redacts letters wherever they are, and also when they come again. False if none is open now.
  bool Seal(const LetterIds& ids);
  /// Redacts a stretch, which the outputs hear of at once.
  void Redact(const CDocHandle& start, const CDocHandle& end);
  /// Redacts such letters in a paragraph to which they may have come. False if there are none.
  bool HideSealed(CParagraph& paragraph);

  /// The ids of paragraphs' letters as the peers have them, where changes are still to be sent.
  std::unordered_map<int, LetterIds> sent;
  /// Of labels that were pasted without their words, a letter that stood behind them; by the
  /// paragraphs whose attributes are still to be sent.
  std::unordered_map<int, LetterId> copied_labels;

 private:
  struct Known {
    std::u16string text;
    LetterIds ids;      ///< for each unit of the text; 0 for codes
    LetterId gone = 0;  ///< one of those that were erased last
  };
  struct LetterOnAir {
    char16_t letter = 0;
    AirMark mark = AirMark::kUnknown;
  };

  /// The letters that stood beside one when it was erased.
  struct Gap {
    LetterId before = 0;
    LetterId behind = 0;
    bool is_shared = false;  ///< two have erased it at the same time
  };

  void Update();
  Known& Follow(const CParagraph& paragraph);
  std::vector<Place> Locate(const LetterIds& ids, int only = 0) const;
  void Replace(Known& known, int index, int erased, std::u16string_view inserted);
  void Erase(Known& known, int index, int count);
  void Name(Known& known, int index, const LetterIds& ids, const AirMarks* air);
  void NoteGaps(const Known& known, int index, int count);
  /// Whether two have erased a letter at the same time. Also if it isn't known.
  bool IsShared(LetterId erased) const;
  LetterId GetPlaceOf(LetterId id) const;
  bool StoodBefore(LetterId one, LetterId other) const;

  CEngDoc& document_;
  const LetterId writer_;
  const std::u16string mark_;
  std::uint32_t last_ = 0;
  int returns_ = 0;
  std::unordered_map<LetterId, LetterId> latest_;  ///< the last letter of each writer
  std::unordered_map<int, Known> known_;           ///< by paragraph
  std::unordered_set<int> stale_;        ///< paragraphs that may have been replaced as a whole
  std::unordered_set<LetterId> sealed_;  ///< those that are to be redacted when they come again
  std::unordered_set<LetterId> cut_;     ///< those that he hasn't put anywhere yet
  AirMarks air_;  ///< of the paragraph that is being changed, unless live text does it
  std::unordered_map<LetterId, LetterOnAir> erased_air_;  ///< all that somebody has taken away
  std::unordered_map<LetterId, LetterId> originals_;      ///< of copied letters
  std::unordered_map<LetterId, Gap> gaps_;                ///< of letters erased by hand
  std::unordered_map<LetterId, LetterId> replaced_;       ///< by the first letter written there
  LetterId erased_ = 0;  ///< the letter in whose place the user here writes
};

/// Whether letters still follow each other.
bool StandTogether(std::span<const Letters::Place> places);
/// Whether nobody has changed the word that consisted of these letters.
bool IsIntactWord(std::span<const Letters::Place> places);

/// The stretches in which letters stand side by side.
std::vector<Stretch> JoinPlaces(CEngDoc& document, const std::vector<Letters::Place>& places);

/// What has taken the place of letters that are gone, those from `begin` up to `end`: all between
/// the nearest ones around them that are still there. Nothing if only blanks stand there.
/// `paragraph` is the one to whose beginning that may reach; 0 if it isn't known.
std::optional<Stretch> FindReplacement(CEngDoc& document, const std::vector<Letters::Place>& places,
                                       std::size_t begin, std::size_t end, int paragraph = 0);

}  // namespace quorvex
