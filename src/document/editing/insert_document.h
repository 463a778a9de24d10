#pragma once

#include <filesystem>
#include <memory>
#include <optional>

#include "document/model/doc_handle.h"

namespace quorvex {

/// Key in the user data of a copy: a letter for each paragraph's label (see Letters::GetFirst).
inline constexpr char16_t kCopiedLabels[] = u"LABELS";

struct InsertOptions {
  bool with_steno = true;
  /// The time of all new paragraphs, when steno is inserted too. Otherwise none is later than it.
  std::optional<ParagraphTime> time;
  /// How many printable characters to leave out at the start. Unless it is 0, the first paragraph's
  /// text goes into the paragraph in which the position stands.
  int skip = 0;
  /// Insert a paragraph even if the source is a single one in the user's default format, which
  /// otherwise counts as typed text.
  bool whole_paragraphs = false;
  /// The source was cut out at the position: its first paragraph goes on with the text in front of
  /// that, and the text behind it with the last one, whoever seems to say it by now.
  bool goes_on = false;
  bool rest_goes_on = false;
  /// When steno is inserted too, keep the paragraphs' own times.
  bool own_times = false;
  /// The source has another recording; see StrokeCopier.
  bool has_other_sound = false;
  /// The source was copied from this transcript, and its letters are named like theirs there.
  bool has_own_letters = false;
};

/// Key in the user data of a transcript whose text is for nobody who reads along, since some of it
/// was written while the outputs were off.
inline constexpr char16_t kOffAirData[] = u"OFFAIR";
/// The same for a block that was cut out: the day on air of its transcript. Back in there on that
/// day, its text isn't new to live readers.
inline constexpr char16_t kMovedData[] = u"MOVED";

/// Copies the paragraphs of another transcript to the position, with their formats, labels, fonts,
/// speakers, times and strokes. A single paragraph in the user's default format is inserted as
/// typed text instead; then the result is true. The position moves behind what was inserted.
bool InsertParagraphs(CDocHandle& at, CEngDoc& source, const InsertOptions& options);

/// As above, for the transcript in a file. When there is no such file, its name is inserted as
/// untranslated steno. `source` is given if it has been opened already.
bool InsertDocument(CDocHandle& at, const std::filesystem::path& file,
                    const InsertOptions& options = {}, std::shared_ptr<CEngDoc> source = nullptr);

}  // namespace quorvex
