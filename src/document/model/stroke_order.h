#pragma once

#include <string>
#include <utility>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// The strokes of a transcript or of its notes in their order.
class StrokeOrder {
 public:
  explicit StrokeOrder(std::vector<ParagraphUnit> strokes) : strokes_(std::move(strokes)) {}
  explicit StrokeOrder(const CEngDoc& document);

  /// The place behind that many strokes.
  std::string Describe(int strokes) const;
  /// How many strokes stand in front of the place; -1 if its stroke is missing.
  int Find(const std::string& place) const;
  /// The same by the time of day, for notes in which the stroke has been deleted.
  int FindByTime(const std::string& place) const;
  /// The number of a stroke, from 0; -1 if it is missing or has no time.
  int FindStroke(const ParagraphUnit& stroke) const;

 private:
  std::vector<ParagraphUnit> strokes_;
};

/// Whether this is a letter or digit that strokes have written.
bool IsWrittenWord(const CParagraph& paragraph, int index);

/// Strokes of one paragraph.
struct StrokesOfParagraph {
  const CParagraph* paragraph = nullptr;
  StrokeRange strokes = {};

  int GetLast() const { return strokes.end() - 1; }
  bool operator==(const StrokesOfParagraph&) const = default;
};

/// The last strokes above a paragraph that stand with text. No paragraph if there are none.
StrokesOfParagraph FindLastStrokesAbove(const CParagraph& paragraph);

/// The strokes whose entry has begun a paragraph. They stand above it if the entry has written
/// something else before, as "{.}{S:MR. FOX}" leaves them with its period. No paragraph if somebody
/// has begun this one by hand.
StrokesOfParagraph FindBeginning(const CParagraph& paragraph);

/// How many strokes stand in front of the paragraph.
int CountStrokesBefore(const CParagraph& paragraph);
/// The same without those of the entry that has begun it.
int CountStrokesBeforeSpeech(const CParagraph& paragraph);
/// How many stand in front of a position in the text, with those of the word before it.
int CountStrokesBefore(const CDocHandle& at);
/// How many strokes have their text. The others still wait.
int CountWrittenStrokes(CEngDoc& document);

}  // namespace quorvex
