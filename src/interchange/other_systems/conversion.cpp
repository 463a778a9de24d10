#include "interchange/other_systems/conversion.h"

#include "core/files/files.h"
#include "core/files/paths.h"

namespace quorvex {

namespace fs = std::filesystem;

ConversionResult ConversionResult::UndefinedSystem(const fs::path& source) {
  const std::string name = source.empty() ? "" : "\n" + PathText(source) + " was not converted.";
  return {Result::Failure("Undefined Cat System" + name)};
}

ConversionResult ConversionResult::OwnTarget(const fs::path& source) {
  return {Result::Failure(PathText(source) +
                          " would be replaced by its own conversion. Move it to another folder "
                          "and convert it from there.")};
}

Result ReadSourceFile(const fs::path& file, std::string& content) {
  if (PathExists(file) && !IsRegularFile(file)) {
    return Result::Failure(PathText(file) + " is no file.");
  }
  return ReadWholeFile(file, content);
}

std::optional<std::string> ReadCompanionFile(std::string_view path_text) {
  std::string content;
  if (path_text.empty() || !ReadSourceFile(StoredPath(path_text), content)) return std::nullopt;
  return content;
}

ConversionResult ConvertFile(
    const fs::path& source, const fs::path& target,
    const std::function<std::optional<std::string>(std::string_view content)>& convert) {
  std::error_code ignored;
  if (fs::equivalent(source, target, ignored)) return ConversionResult::OwnTarget(source);
  std::string content;
  if (Result read = ReadSourceFile(source, content); !read) return {std::move(read)};
  const std::optional<std::string> converted = convert(content);
  if (!converted) return {.cancelled = true};
  return {ReplaceFile(target, *converted)};
}

}  // namespace quorvex
