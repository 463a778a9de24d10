#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "translation/globals/replacement.h"

namespace quorvex {

/// Outlines and what they are to read as. However many there are, one pass finds them all.
class StenoGlobals {
 public:
  void Add(const DixEntry& outline, Replacement replacement);
  void Add(const DixEntry& entry) {
    Add(entry, {.text = entry.text, .conflict_data = entry.GetAIData()});
  }
  bool empty() const { return replacements_.empty(); }
  /// Spelled letters are no outline, but the user may have marked some. `marked` is their first
  /// stroke.
  void IncludeMarked(const ParagraphUnit& marked) { marked_ = marked; }
  /// Words that came from another job, whose writer may mean others by these strokes, are only
  /// replaced where they read like this.
  void KeepOthersUnless(const std::u16string& words) { words_of_others_ = words; }

  /// Where a search begins.
  struct Place {
    CDocHandle at;
    int passed = 0;  ///< strokes of the paragraph that don't count any more
  };
  /// That of a stroke, which is counted from the transcript's beginning.
  static Place FindPlace(CEngDoc& document, int stroke);
  struct Match {
    Stretch stretch;
    int first;    ///< stroke, counted in the translation that the stretch begins with
    int strokes;  ///< how many they are
    Place behind;
    Replacement replacement;
  };
  /// The first run of whole entries with the strokes of an outline, the longest there, that begins
  /// in the place's paragraph at the place or behind it. Words that somebody has corrected by hand
  /// are passed over unless `with_corrected` is set.
  std::optional<Match> Find(const Place& from, bool with_corrected = false) const;
  /// How many strokes the longest outline has.
  int CountLongest() const { return static_cast<int>(longest_key_ / kKeyBytes); }
  /// The end of the last outline whose strokes begin among the first `taken` ones; 0 when there is
  /// none. That of an outline which still lacks strokes stands behind all of them. No outline
  /// begins or ends at `joints`, where one entry goes on from a stroke to the next.
  int FindLastEnd(const std::vector<ParagraphUnit>& strokes, int taken,
                  const std::unordered_set<int>& joints) const;
  /// Whether these strokes, the last ones that were translated, have become the new text already.
  bool IsWritten(const CEngDoc& document, std::span<const ParagraphUnit> strokes) const;

 private:
  std::optional<Match> MatchAt(CEngDoc& document, const Translation& first,
                               bool with_corrected) const;
  bool GoesOn(const DixEntry& beginning) const;
  bool MayMeanOthers(const Translation& first, const Stretch& words) const;

  std::unordered_map<std::string, Replacement> replacements_;  ///< by key and layout
  std::unordered_set<StenoKeys> first_strokes_;
  std::size_t longest_key_ = 0;
  std::optional<ParagraphUnit> marked_;
  std::optional<std::u16string> words_of_others_;
};

/// A place that a text global has changed.
struct ReplacedText {
  CDocHandle start;  ///< of the new text; before the paragraph's start for its label
  std::u16string old_text;
  bool was_translated = false;  ///< by one entry, whose strokes it gets back
  std::size_t length = 0;       ///< of the new text, which may lack its last period
  int old_type = kPlainText;
};

/// What a global replaces, and how.
struct GlobalRun {
  std::shared_ptr<const StenoGlobals> outlines;  ///< none: a text global
  std::u16string find_text;
  std::u16string new_text;
  bool both_ways = false;  ///< also before the start
  /// Set: each place from the start on is shown with this, and the user is asked.
  std::function<void(const Stretch& place)> prompt;
  /// Gets the places of a text global, so that it can be taken back.
  std::shared_ptr<std::vector<ReplacedText>> replaced;
  /// The same for a global of strokes.
  std::shared_ptr<std::vector<ReplacedStrokes>> replaced_strokes;
};

GlobalRun StenoGlobal(const DixEntry& entry);
/// Finds whole words, in any letter case unless `find_text` has a capital.
GlobalRun TextGlobal(std::u16string find_text, std::u16string new_text);

/// To be called when a global of strokes reaches the live end. Strokes that still wait for others
/// aren't in the text yet, and would keep their old entry.
void ReachWaitingStrokes(CEngDoc& document, const StenoGlobals& outlines);

/// One pass of a global through a transcript, a paragraph at a time.
class CGlobal {
 public:
  enum class Direction { kForward, kBackward };

  CGlobal(const CDocHandle& start, GlobalRun run, Direction direction);

  /// Does the rest of the paragraph and goes to the next. False when the pass is over.
  bool RunStep();
  CParagraph& GetParagraph() const { return at_.GetParagraph(); }
  const CDocHandle& position() const { return at_; }

 private:
  void ReplaceSteno();
  void ReplaceText();
  void ReplaceInLabel();
  bool Confirm(const Stretch& place, std::u16string_view words_of_label = {});

  CDocHandle at_;
  int passed_ = 0;  ///< see `StenoGlobals::Place`
  GlobalRun run_;
  const Direction direction_;
  bool cancelled_ = false;
};

}  // namespace quorvex
