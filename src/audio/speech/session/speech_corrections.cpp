#include "audio/speech/session/speech_corrections.h"

#include <algorithm>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

std::string FieldOf(std::string text) {
  std::ranges::replace_if(
      text, [](char c) { return c == '\t' || c == '\n' || c == '\r'; }, ' ');
  return text;
}

}  // namespace

fs::path GetCorrectionsFile(fs::path transcript) { return transcript.replace_extension(".cor"); }

Result ReadSpeechCorrections(const fs::path& file, std::vector<SpeechCorrection>& corrections) {
  constexpr std::size_t kFields = 4;
  std::string content;
  if (Result read = ReadWholeFile(file, content); !read) return read;
  for (const std::string& line : SplitString(content, '\n')) {
    const std::vector<std::string> fields = SplitString(line, '\t');
    if (fields.size() < kFields) continue;
    corrections.push_back({fields[0], fields[1], {StringToInt(fields[2]), StringToInt(fields[3])}});
  }
  return Result::Ok();
}

Result WriteSpeechCorrections(const fs::path& file,
                              const std::vector<SpeechCorrection>& corrections) {
  if (corrections.empty()) {
    std::error_code error;
    fs::remove(file, error);
    return error ? FailureAt(file, "deleted", error.value()) : Result::Ok();
  }
  std::string content;
  for (const SpeechCorrection& each : corrections) {
    content += JoinStrings({FieldOf(each.dictated), FieldOf(each.text),
                            IntToString(each.range.start), IntToString(each.range.end)},
                           '\t');
    content += '\n';
  }
  return ReplaceFile(file, content);
}

Result AppendSpeechCorrection(const fs::path& file, SpeechCorrection correction) {
  std::vector<SpeechCorrection> corrections;
  if (PathExists(file)) {
    if (Result read = ReadSpeechCorrections(file, corrections); !read) return read;
  }
  corrections.push_back(std::move(correction));
  return WriteSpeechCorrections(file, corrections);
}

}  // namespace quorvex
