#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "core/steno/steno.h"
#include "document/model/doc_handle.h"

namespace quorvex {

/// Somebody has hidden the last live words, and strokes take them back: what is written in their
/// place is as hidden. A stroke that comes again takes its own place, any other the next one. Many
/// a word is only taken back to put something in front of it, so a hidden stroke whose place is
/// taken is still hidden when it comes, up to the end of the next sentence. Other words of a new
/// sentence are open.
class HiddenPlaces {
 public:
  /// What strokes have written, or are going to.
  struct Kind {
    bool begins_sentence = false;  ///< with a mark or a paragraph in front of any word
    bool has_word = false;
  };

  struct Place {
    StenoKeys keys;
    Kind kind;
    bool is_hidden = false;
  };
  struct MissingStroke {
    StenoKeys keys;
    bool is_from_last_sentence = false;
  };
  /// What a crash must not open.
  struct Kept {
    std::vector<Place> places;
    std::vector<MissingStroke> missing;
  };
  Kept Keep() const { return {places_, missing_}; }
  /// The text ends where it did then.
  void Recall(Kept kept, const CDocHandle& end);

  /// These strokes at the end of the text have none any more.
  void OnTakenBack(const std::vector<StenoKeys>& strokes, Kind kind, bool is_hidden,
                   const CDocHandle& end);
  /// Strokes write from `BeginAt` to `EndAt`. False when nothing of theirs may be hidden.
  bool BeginAt(const CDocHandle& end);
  /// They take their places. True when one of these is hidden.
  bool Take(const std::vector<StenoKeys>& strokes, Kind kind);
  void EndAt(const CDocHandle& end);

  /// So is a word that somebody types at the end.
  bool HidesWordAt(const CDocHandle& end) const;

 private:
  bool IsAt(const CDocHandle& end) const;
  void BeginSentence();
  std::optional<bool> TakeOwn(const StenoKeys& keys);
  bool TakeNext(bool has_word);
  /// The places from an index on, whose hidden words may still come.
  void Leave(std::size_t first);

  std::vector<Place> places_;           ///< the next one to be written last
  std::vector<MissingStroke> missing_;  ///< hidden ones without a place
  std::optional<CDocHandle> letter_;  ///< before them: what somebody types there takes their place
};

}  // namespace quorvex
