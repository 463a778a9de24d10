#pragma once

#include <filesystem>
#include <memory>
#include <vector>

namespace quorvex {

class BegunParagraphs;
class CEngDoc;

/// Who speaks where in a transcript, and what of that is somebody's work: the notes are translated
/// once more with the entries that have written it. `left_out` as for a `TranslationRequest`.
std::shared_ptr<BegunParagraphs> ReadBegunParagraphs(const CEngDoc& transcript,
                                                     const std::filesystem::path& notes,
                                                     const std::vector<bool>& left_out = {});

}  // namespace quorvex
