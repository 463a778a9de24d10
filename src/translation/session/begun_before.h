#pragma once

#include <filesystem>
#include <memory>
#include <vector>

namespace quorvex {

class BegunParagraphs;
class CDixDoc;
class CEngDoc;

/// Who speaks where in a transcript, and what of that is somebody's work: the notes are translated
/// once more with the entries that have written it, and with the delete strokes and macros of
/// `main`, if there is one. `left_out` as for a `TranslationRequest`.
std::shared_ptr<BegunParagraphs> ReadBegunParagraphs(const CEngDoc& transcript,
                                                     const std::filesystem::path& notes,
                                                     CDixDoc* main,
                                                     const std::vector<bool>& left_out = {});

}  // namespace quorvex
