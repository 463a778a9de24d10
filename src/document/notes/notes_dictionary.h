#pragma once

#include <functional>

#include "writers/notes/note_doc.h"

namespace quorvex {

class CDixDoc;
class CEngDoc;

/// Looks strokes of notes up in the main dictionary and in those of the transcript that is being
/// translated. These lookups don't count as uses of an entry.
class NotesDictionary final : public StrokeDictionary {
 public:
  /// `main` may be null, and `translating` returns null when no transcript is being translated.
  NotesDictionary(CDixDoc* main, std::function<CEngDoc*()> translating)
      : main_(main), translating_(std::move(translating)) {}

  Found FindLongest(const StenoOutline& strokes) override;

 private:
  CDixDoc* main_;
  std::function<CEngDoc*()> translating_;
};

}  // namespace quorvex
