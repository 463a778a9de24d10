#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

// Whether the transcript hides redacted text. Then only the job's own files and their copies hold
// that text. Code that gives text or strokes to other people or programs has to take them from the
// functions below.

bool HidesRedacted(const CEngDoc& document);
/// The font colour that hides text: white letters can't be seen on paper, so they are also hidden
/// in a printout's file and in plain text. Captions show them in white.
inline constexpr std::uint32_t kHiddenColor = 0xFFFFFF;

/// Whether the transcript shows redacted text, which the user usually hides. A colleague may have
/// set that, or she herself, for the copy that the court got last month.
bool ShowsWhatUserHides(const CEngDoc& document);

/// The character that takes the place of each hidden one, on pages and at receivers.
char16_t GetRedactionMark(const PageLayout& layout);

/// Tells which characters of a stretch are hidden: the redacted ones and the blanks between them,
/// which would show how long each word is. Blanks before and behind a redacted passage aren't
/// hidden.
class HiddenText {
 public:
  HiddenText() = default;  ///< hides nothing
  /// Covers the text from `begin` up to `end`, which isn't included.
  HiddenText(const CParagraph& paragraph, int begin, int end);

  bool IsEmpty() const { return passages_.empty(); }
  /// Whether the unit at the index is hidden. Also true for codes between two hidden characters.
  bool Holds(int index) const;

 private:
  struct Passage {
    int begin;
    int end;
  };
  std::vector<Passage> passages_;
};

/// Whether there is redacted text between two positions.
bool HoldsRedacted(const CDocHandle& start, const CDocHandle& end);

/// Whether the nearest letter before the index is redacted.
bool FollowsRedacted(const CParagraph& paragraph, int index);
/// Whether the nearest letter at or behind the index is redacted.
bool PrecedesRedacted(const CParagraph& paragraph, int index);

/// Whether the strokes of the translation at the index would give away hidden text. Strokes without
/// text beside redacted text count too, since they may have written a word that was taken back.
/// Index 0 means the paragraph's own strokes.
bool HidesStrokes(const CParagraph& paragraph, int index);

/// Whether anything of the transcript is hidden.
bool HidesAnything(const CEngDoc& document);

/// To be called before text is copied into another transcript, which then hides what was hidden.
/// One that shows redacted text already goes on showing it.
void HideLike(const CEngDoc& source, CEngDoc& target);

/// The paragraph's text without codes, with `mark` in place of each hidden character. Whoever looks
/// for words takes blanks, and whoever shows the text GetRedactionMark. A command that speaks of the
/// text behind it is hidden when that begins with hidden words.
std::u16string GetShownText(const CEngDoc& document, const CParagraph& paragraph, int from = 0,
                            int to = CParagraph::kEverything, char16_t mark = u' ');

/// The job's values, such as the name of the witness, for what leaves the program beside the text:
/// a word that is hidden wherever the text has it is hidden there as well.
std::map<std::u16string, std::u16string> GetShownUserData(const CEngDoc& document);

}  // namespace quorvex
