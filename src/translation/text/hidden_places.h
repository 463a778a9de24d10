#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "document/model/doc_handle.h"

namespace quorvex {

/// Somebody has hidden the last live words, and strokes take them back: what is written in their
/// place is as hidden, stroke for stroke. New words behind that are open. Marks and paragraphs take
/// no word's place, since many a word is only taken back to put one in front of it.
class HiddenPlaces {
 public:
  struct Place {
    bool has_word = false;
    bool is_hidden = false;
  };

  /// So many strokes at the end of the text have none any more.
  void OnTakenBack(int strokes, Place place, const CDocHandle& end);
  /// One of the next strokes, which write at the end, takes a hidden place.
  bool HoldNext(int strokes, bool has_word, const CDocHandle& end) const;
  /// Strokes write from `BeginAt` to `EndAt`, and have taken their places then. False when there
  /// are none.
  bool BeginAt(const CDocHandle& end);
  void EndAt(const CDocHandle& end, int strokes, bool has_word);

 private:
  bool IsAt(const CDocHandle& end) const;
  std::size_t CountBehind(int strokes, bool has_word) const;

  std::vector<Place> places_;         ///< the next one to be written last
  std::optional<CDocHandle> letter_;  ///< before them: what somebody types there takes their place
};

}  // namespace quorvex
