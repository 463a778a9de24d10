#pragma once

#include <functional>

#include "writers/notes/note_doc.h"

namespace quorvex {

class CDixDoc;
class CEngDoc;

/// What the strokes of notes mean by the main dictionary, and by those of the transcript that is
/// being translated. Looking counts as no use of an entry.
class NotesDictionary final : public StrokeDictionary {
 public:
  /// There may be no main dictionary, and at any time no such transcript.
  NotesDictionary(CDixDoc* main, std::function<CEngDoc*()> translating)
      : main_(main), translating_(std::move(translating)) {}

  Found FindLongest(const StenoOutline& strokes) override;

 private:
  CDixDoc* main_;
  std::function<CEngDoc*()> translating_;
};

}  // namespace quorvex
