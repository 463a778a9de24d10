#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "core/steno/steno.h"
#include "document/model/doc_handle.h"

namespace quorvex {

/// When strokes take back words that somebody has redacted, what is written in their place has to
/// be redacted, too. This remembers the places of words that were taken back, and which are hidden.
/// A stroke that comes again takes its own place, any other stroke the next one. Many a word is
/// only taken back to put something in front of it, so a hidden stroke whose place is taken is
/// still hidden when it comes, up to the end of the next sentence. Other words of a new sentence
/// are open.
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
  /// What is kept for the session that follows a crash: it must not show hidden words.
  struct Kept {
    std::vector<Place> places;
    std::vector<MissingStroke> missing;
  };
  Kept Keep() const { return {places_, missing_}; }
  /// Takes over what was kept. The text ends where it did then.
  void Recall(Kept kept, const CDocHandle& end);

  /// To be called when strokes at the end of the text have lost their text.
  void OnTakenBack(const std::vector<ParagraphUnit>& strokes, Kind kind, bool is_hidden,
                   const CDocHandle& end);
  /// To be called before strokes are written, and `EndAt` afterwards. False when nothing that they
  /// write can be hidden.
  bool BeginAt(const CDocHandle& end);
  /// Gives these strokes their places. True when one of the places is hidden.
  bool Take(const std::vector<ParagraphUnit>& strokes, Kind kind);
  void EndAt(const CDocHandle& end);

  /// Whether a word that somebody types at the end takes a hidden place.
  bool HidesWordAt(const CDocHandle& end) const;

 private:
  bool IsAt(const CDocHandle& end) const;
  void BeginSentence();
  std::optional<bool> TakeOwn(const StenoKeys& keys);
  bool TakeNext(bool has_word);
  /// Gives up the places from an index on. Their hidden words may still come.
  void Leave(std::size_t first);

  std::vector<Place> places_;           ///< the last one is taken next
  std::vector<MissingStroke> missing_;  ///< hidden strokes whose place another one has taken
  std::optional<CDocHandle> letter_;    ///< before the places: what is typed behind it takes them
};

}  // namespace quorvex
