#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// What an index or a report is made of besides the transcript that it goes into.
struct ReportScope {
  std::string volumes = "all";  ///< a range as print windows take it
  std::vector<std::filesystem::path> documents;

  bool HoldsVolumeOf(const CDocHandle& at) const;
  /// The transcript itself, then the others in their order, each once. One that can't be opened is
  /// left out, and the user is told.
  void ForEachTranscript(CEngDoc& first, const std::function<void(CEngDoc&)>& visit) const;
};

/// The transcripts beside this one: the others of its case, or of the job folder.
std::vector<std::filesystem::path> ListTranscriptsBeside(const std::filesystem::path& transcript);

/// Lends a transcript file to `use`. False when there is none or it can't be opened.
bool WithTranscript(const std::filesystem::path& file, const std::function<void(CEngDoc&)>& use);

}  // namespace quorvex
