#pragma once

#include <filesystem>
#include <memory>
#include <vector>

namespace quorvex {

class BegunParagraphs;
class CEngDoc;

/// Who speaks where in a transcript as far as it isn't up to its notes: whoever translates them
/// again has learned new entries since, and what an old one had written is nobody's work.
/// `left_out` as for a `TranslationRequest`.
void LeaveToNotes(BegunParagraphs& paragraphs, const CEngDoc& transcript,
                  const std::filesystem::path& notes, const std::vector<bool>& left_out = {});

}  // namespace quorvex
