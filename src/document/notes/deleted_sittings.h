#pragma once

#include <set>
#include <string>
#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

class CEngDoc;
class CParagraph;

/// Which strokes belong to sittings, passages or paragraphs whose text was deleted, by their
/// identity. Whoever takes a copy of yesterday's job for today's keeps its title page and speakers,
/// but also has its notes; so has whoever cuts the afternoon, or what is under seal, out into a job
/// of its own. Others strike an answer. `again` is what the notes alone give. None when no sitting
/// has its text.
std::set<std::string> FindDeletedSittings(const CEngDoc& transcript, const CEngDoc& again,
                                          const std::vector<TimedStroke>& notes);

/// Which strokes of a job have never been in a transcript that was separated from it.
std::vector<bool> FindPassagesOfOthers(const CEngDoc& transcript, std::vector<TimedStroke> notes);

/// Whether strokes of deleted words, as many as an answer has, still stand in these paragraphs.
bool HoldsDeletedPassage(const CParagraph& first, const CParagraph& last);

}  // namespace quorvex
