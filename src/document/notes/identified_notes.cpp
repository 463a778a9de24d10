#include "document/notes/identified_notes.h"

#include "document/model/stroke_identity.h"
#include "writers/notes/repeated_strokes.h"

namespace quorvex {

std::vector<std::string> IdentifyNotes(std::vector<TimedStroke> notes) {
  ApplyRules(notes);
  std::vector<std::string> strokes;
  for (const TimedStroke& stroke : notes) strokes.push_back(IdentifyStroke(ParagraphUnit(stroke)));
  return strokes;
}

}  // namespace quorvex
