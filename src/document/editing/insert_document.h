#pragma once

#include <filesystem>
#include <optional>

#include "document/model/doc_handle.h"

namespace quorvex {

struct InsertOptions {
  bool with_steno = true;
  /// Of every new paragraph, when steno comes along.
  std::optional<ParagraphTime> time;
  /// Printable characters that are left out at the start. When not 0, the first paragraph goes into
  /// the position's own.
  int skip = 0;
  /// Also a single paragraph of the user's default format stays a paragraph.
  bool whole_paragraphs = false;
  /// When steno comes along, paragraphs bring their own times too.
  bool own_times = false;
};

/// In the user data of a copied block: some of it was written while nobody was to read along.
inline constexpr char16_t kOffAirData[] = u"OFFAIR";

/// Copies the paragraphs of another transcript to the position, with their formats, labels, fonts,
/// speakers, times and strokes. True when it was one paragraph of the user's default format, whose
/// text went into the position's paragraph as typed text.
bool InsertParagraphs(CDocHandle& at, CEngDoc& source, const InsertOptions& options);

/// The same for a transcript file. A file that isn't there leaves its name as untranslated steno.
bool InsertDocument(CDocHandle& at, const std::filesystem::path& file,
                    const InsertOptions& options = {});

}  // namespace quorvex
