#include "realtime/held_words.h"

#include <utility>

#include <fcntl.h>
#include <unistd.h>

#include "core/files/files.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"

namespace quorvex {

HeldWordsFile::~HeldWordsFile() { Close(); }

void HeldWordsFile::Close() {
  if (descriptor_ >= 0) close(std::exchange(descriptor_, -1));
}

void HeldWordsFile::Open(const std::filesystem::path& file) {
  Close();
  std::string content;
  if (ReadWholeFile(file, content)) kept_ = left_ = Unpack(content);
  descriptor_ = open(file.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, static_cast<mode_t>(kOnlyOwner));
}

void HeldWordsFile::Keep(const std::string& transcript, const std::vector<HeldWords>& words) {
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

std::vector<HeldWords> HeldWordsFile::Take(const std::string& transcript) {
  if (left_.transcript != transcript) return {};
  return std::exchange(left_, {}).words;
}

/// How many outputs hold words, the transcript, and for each output the fields of `HeldWords`. A
/// zero byte closes each field.
std::string HeldWordsFile::Pack(const Record& record) {
  std::string content;
  const auto add = [&content](const std::string& field) { content += field + '\0'; };
  add(IntToString(std::ssize(record.words)));
  add(record.transcript);
  for (const HeldWords& held : record.words) {
    for (const int number : {held.output, held.type, int{held.has_head}}) add(IntToString(number));
    add(IntToString(std::ssize(held.text)));
    for (const UnsentText& text : held.text) {
      add(IntToString(text.to_end));
      add(WideToUtf8(text.text));
    }
  }
  return content;
}

HeldWordsFile::Record HeldWordsFile::Unpack(const std::string& content) {
  const std::vector<std::string> fields = SplitString(content, '\0');
  std::size_t next = 0;
  const auto take = [&] { return next < fields.size() ? fields[next++] : std::string(); };
  const auto take_number = [&] { return StringToInt(take()); };
  const int count = take_number();
  Record record{take(), {}};
  for (int i = 0; i < count && next < fields.size(); ++i) {
    HeldWords& held = record.words.emplace_back();
    held.output = take_number();
    held.type = take_number();
    held.has_head = take_number() != 0;
    for (int left = take_number(); left > 0 && next < fields.size(); --left) {
      const int to_end = take_number();
      held.text.push_back({to_end, Utf8ToWide(take())});
    }
  }
  return record;
}

}  // namespace quorvex
