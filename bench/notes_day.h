#pragma once

#include <random>

#include "core/files/files.h"
#include "core/steno/steno_codec.h"
#include "dictionary/dix_doc.h"
#include "document/notes/notes_dictionary.h"
#include "writers/notes/note_doc.h"

namespace quorvex {

constexpr int kStrokes = 100'000;

/// The notes of a long day, and a dictionary that has 90 % of their strokes.
struct Day {
  Day() {
    constexpr KeyBits kStandardKeys = 0x3FFFFF000000;
    std::filesystem::create_directory(folder);
    dictionary.OnOpenDocument(folder / "main.dix");
    notes.OnOpenDocument(folder / "day.not");
    std::mt19937_64 random(1);
    std::vector<TimedStroke> strokes(kStrokes);
    const CDixDoc::Batch batch(dictionary);
    for (TimedStroke& next : strokes) {
      next.stroke.keys = FromBits(random() & random() & kStandardKeys);
      DixEntry entry;
      entry.AppendStroke(next.stroke);
      entry.text = "evidence";
      if (random() % 10 != 0) dictionary.StoreEntry(entry);
    }
    (void)notes.AppendStrokes(strokes);
  }
  ~Day() { std::filesystem::remove_all(folder); }

  const std::filesystem::path folder = GetTempEnvironmentFolder() / "notes bench";
  CDixDoc dictionary;
  CNoteDoc notes;
};

}  // namespace quorvex
