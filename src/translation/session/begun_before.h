#pragma once

#include <filesystem>
#include <memory>
#include <vector>

namespace quorvex {

class BegunParagraphs;
class CDixDoc;
class CEngDoc;
struct TranscriptHeader;

/// Who speaks where in a transcript, and what in it is somebody's work: the notes are translated
/// once more with the entries that have written it, and with the delete strokes and macros of
/// `main`, if there is one. `left_out` as for a `TranslationRequest`. `speakers` is the list that
/// the notes meet in their new transcript, if it isn't taken over from this one: whoever is called
/// otherwise there counts as named by hand.
std::shared_ptr<BegunParagraphs> ReadBegunParagraphs(const CEngDoc& transcript,
                                                     const std::filesystem::path& notes,
                                                     CDixDoc* main,
                                                     const std::vector<bool>& left_out = {},
                                                     const TranscriptHeader* speakers = nullptr);

/// How many words a new translation of the notes wouldn't bring to their place, though the entries
/// are the same: they were typed, copied, moved or read in, or have other capitals. `paragraphs` is
/// what that translation gets.
int CountWordsWithoutNotes(const CEngDoc& transcript, const std::filesystem::path& notes,
                           CDixDoc* main, const std::vector<bool>& left_out,
                           const std::shared_ptr<const BegunParagraphs>& paragraphs);

}  // namespace quorvex
