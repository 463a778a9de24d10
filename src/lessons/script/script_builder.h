#pragma once

#include "lessons/script/lesson_script.h"

namespace quorvex {

class CDixDoc;
class CEngDoc;

/// Makes an item of each word of the text, labels included. None has an outline.
LessonScript BuildWordScript(const CEngDoc& lesson);

/// Makes an item of each translated unit, with the outlines that the dictionary has for its text.
/// Text without strokes, which nobody could write, goes with the next item. A transcript without
/// any strokes gives its words.
LessonScript BuildStenoScript(CEngDoc& lesson, CDixDoc& dictionary);

/// Gives an empty dictionary an entry for each outline of the transcript.
void FillEmptyLessonDictionary(CEngDoc& lesson, CDixDoc& dictionary);

}  // namespace quorvex
