#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "core/prompts.h"
#include "core/result.h"
#include "interchange/transcripts/imported_transcript.h"

namespace quorvex {

/// A transcript of version 8: a chain of records, one for each paragraph. The speakers' names stand
/// in a second file (".nam"), the strokes with their times in a third (".trk").
class C8EngFile {
 public:
  /// Fails when the transcript or the names are missing. The strokes may be.
  Result Open(const std::filesystem::path& path);
  /// Reads the paragraphs, with the formats of the transcript that they are meant for. When the
  /// user cancels or the chain of records is broken, the result has what came before.
  ImportedTranscript ReadAll(const CEngDoc& meant_for, Progress& progress);

 private:
  void AddStrokes(CParagraph& paragraph, std::string_view header, LayoutId layout);
  void ApplyKind(CDocHandle& at, std::string_view header) const;

  std::string file_;
  std::vector<std::string> names_;
  std::string strokes_;
  std::size_t unread_stroke_bytes_ = 0;
  std::optional<std::int32_t> first_time_;
};

}  // namespace quorvex
