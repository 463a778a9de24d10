#include "document/files/older_transcript.h"

#include <fstream>
#include <string>

#include "core/files/file_prompts.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "document/files/transcript_file.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/document.h"

namespace quorvex {
namespace {

bool IsOlderTranscript(const std::filesystem::path& path) {
  std::string start(kOlderTranscriptSignature.size(), '\0');
  std::ifstream(path, std::ios::binary)
      .read(start.data(), static_cast<std::streamsize>(start.size()));
  return start == kOlderTranscriptSignature;
}

}  // namespace

void OfferConversion(CEngDoc& document) {
  const std::filesystem::path path = document.GetPath();
  if (!document.IsSavingDisabled() || !IsOlderTranscript(path)) return;
  const std::string name = PathText(path.filename());
  if (ShowAlert(str::kConvertOlderTranscript, Buttons::kYesNo, name) == Answer::kYes) {
    // The transcript is only converted after the old file has been copied.
    if (CopyFileWithPrompt(path, GetUserSet().ResolveFolder("OLD") / path.filename())) {
      document.AllowSaving();
      document.SetFormatChanged();
      return;
    }
  }
  ShowAlert(str::kReadOnlyNotSaved, Buttons::kOk, name);
}

}  // namespace quorvex
