#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

// A transcript may hide what is redacted. Then only the job's own files and their copies hold it:
// whatever goes to other people or programs takes its text and its strokes from here.

bool HidesRedacted(const CEngDoc& document);
/// A font's colour that hides text on white paper, in its file and in plain text as well. Captions
/// have it as a colour.
inline constexpr std::uint32_t kHiddenColor = 0xFFFFFF;

/// Shown for each hidden character, on pages and at receivers.
char16_t GetRedactionMark(const PageLayout& layout);

/// Which characters of a stretch are hidden: the redacted ones with the blanks between them, which
/// would tell how long each word is. Blanks around them are like any others.
class HiddenText {
 public:
  HiddenText() = default;  ///< none
  /// Up to, not including, `end`.
  HiddenText(const CParagraph& paragraph, int begin, int end);

  bool IsEmpty() const { return passages_.empty(); }
  /// Also true for codes between two hidden characters.
  bool Holds(int index) const;

 private:
  struct Passage {
    int begin;
    int end;
  };
  std::vector<Passage> passages_;
};

/// Whether something between two positions is redacted.
bool HoldsRedacted(const CDocHandle& start, const CDocHandle& end);

/// Whether the nearest letter before the index is redacted.
bool FollowsRedacted(const CParagraph& paragraph, int index);
/// Whether the nearest letter from the index on is.
bool PrecedesRedacted(const CParagraph& paragraph, int index);

/// Whether the strokes behind the text from the index up to the next translation would spell out
/// what is hidden. Those without text may have written a word that was taken back. At 0 they are
/// the paragraph's own.
bool HidesStrokes(const CParagraph& paragraph, int index);

/// Whether anything of the transcript is hidden.
bool HidesAnything(const CEngDoc& document);

/// The paragraph's text with blanks for what is hidden.
std::u16string GetShownText(const CEngDoc& document, const CParagraph& paragraph, int from = 0,
                            int to = CParagraph::kEverything);

}  // namespace quorvex
