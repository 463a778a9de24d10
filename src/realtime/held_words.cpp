#include "realtime/held_words.h"

#include <cstddef>
#include <utility>

#include <fcntl.h>
#include <unistd.h>

#include "core/files/files.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

constexpr std::ptrdiff_t kFieldsOfAWord = 5;

}  // namespace

HeldWords::~HeldWords() { Close(); }

void HeldWords::Close() {
  if (descriptor_ >= 0) close(std::exchange(descriptor_, -1));
}

void HeldWords::Open(const std::filesystem::path& file) {
  Close();
  std::string content;
  if (ReadWholeFile(file, content)) kept_ = left_ = Unpack(content);
  descriptor_ = open(file.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, static_cast<mode_t>(kOnlyOwner));
}

void HeldWords::Keep(const std::string& transcript, const std::vector<HeldWord>& words) {
  // What the program before has left stays until its job goes on.
  if (descriptor_ < 0 || (words.empty() && kept_ == left_)) return;
  Record record{words.empty() ? std::string() : transcript, words};
  if (record == kept_) return;
  // One call writes it, so that no crash leaves a half. What stands behind it doesn't count.
  const std::string content = words.empty() ? std::string() : Pack(record);
  const bool is_written =
      pwrite(descriptor_, content.data(), content.size(), 0) == std::ssize(content);
  if ((content.empty() || !is_written) && ftruncate(descriptor_, 0) != 0) return;
  kept_ = std::move(record);
}

std::vector<HeldWord> HeldWords::Take(const std::string& transcript) {
  if (left_.transcript != transcript) return {};
  return std::exchange(left_, {}).words;
}

/// The number of words, the transcript and the words, each field closed by a zero byte.
std::string HeldWords::Pack(const Record& record) {
  std::string content;
  const auto add = [&content](const std::string& field) { content += field + '\0'; };
  add(IntToString(std::ssize(record.words)));
  add(record.transcript);
  for (const HeldWord& held : record.words) {
    add(IntToString(held.output));
    add(IntToString(held.type));
    add(IntToString(held.to_end));
    add(held.word);
    add(held.head ? '+' + *held.head : std::string());
  }
  return content;
}

HeldWords::Record HeldWords::Unpack(const std::string& content) {
  const std::vector<std::string> fields = SplitString(content, '\0');
  if (fields.size() < 2) return {};
  Record record{fields[1], {}};
  auto field = fields.begin() + 2;
  for (int count = StringToInt(fields[0]); count > 0; --count, field += kFieldsOfAWord) {
    if (fields.end() - field < kFieldsOfAWord) return {};
    record.words.push_back(
        {StringToInt(field[0]), StringToInt(field[1]), StringToInt(field[2]), field[3], {}});
    if (!field[4].empty()) record.words.back().head = field[4].substr(1);
  }
  return record;
}

}  // namespace quorvex
