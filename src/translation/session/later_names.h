#pragma once

#include <limits>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/steno/steno.h"
#include "document/eng_doc.h"

namespace quorvex {

class CNoteDoc;

/// Whether the machine's strokes come as soon as they are written. It may keep them otherwise.
bool IsMachineHeard(const CEngDoc& document);

/// Words that a machine has kept while nobody heard it, and somebody was renamed meanwhile: the
/// places of the strokes before the first and of the last, as `SpeakerEntry::past` has them.
struct UnheardWords {
  std::string before;
  std::string last;
};

/// Names that hold from a place on, for strokes that come when the list of speakers has gone on.
///
/// While notes are translated again, speakers get their later names where these hold. Words that
/// were missed and read in later have the names of their time, though they stand behind the others.
///
/// What a machine has kept while the cable was out may have been said before somebody got another
/// name or behind that, and has no times that would tell. It gets the names from before, since
/// somebody was speaking when the cable came out; the user knows whether that was all.
class LaterNames {
 public:
  explicit LaterNames(CEngDoc& document) : document_(document) {}

  /// Finds the places at the start of a session. Whoever is renamed at one that the notes lack has
  /// his later name at once.
  void FindIn(const CNoteDoc& notes);
  /// To be called for each stroke from a machine, with its number in the notes. It may have been
  /// kept until the machine was heard again.
  void AddStroke(const TimedStroke& stroke, int note, bool was_kept);
  /// To be called before text is written that has that many strokes of the notes in front of it.
  void PassStrokes(int count);
  /// To be called with each entry behind that, as the dictionary has it.
  void Hear(std::string_view entry);
  /// To be called when no notes follow, or none that the machine has kept.
  void PassAll() { PassStrokes(std::numeric_limits<int>::max()); }

  /// Whether kept words may still follow.
  bool IsAmongKept() const { return kept_.has_value(); }
  /// The kept words whose names the user hasn't been asked about.
  std::optional<UnheardWords> TakeUnheardWords() { return std::exchange(unheard_words_, {}); }

 private:
  struct KeptStrokes {
    std::string names;  ///< the place of those that were given meanwhile
    int begin = 0;
    int end = 0;
    TimedStroke last;
  };

  bool IsKept(int note) const { return kept_ && note >= kept_->begin && note < kept_->end; }
  void GiveNames(int count);
  void EndKept();

  CEngDoc& document_;
  std::vector<int> order_;             ///< where each stroke of the notes belongs among them
  std::map<std::string, int> places_;  ///< by how many strokes each is preceded
  /// The name in the entry of who has spoken last under each shown name.
  std::map<std::string, std::string> last_;
  std::optional<KeptStrokes> kept_;
  std::optional<UnheardWords> unheard_words_;
};

}  // namespace quorvex
