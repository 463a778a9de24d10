#include "realtime/held_words_file.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include <fcntl.h>
#include <unistd.h>

#include "core/files/files.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

/// What may be added to the file before it is written anew: an output that sends all the time fills
/// it beside one that can't.
constexpr std::size_t kMostAdded = 16 << 20;

constexpr std::size_t kFields = 11;

/// A zero byte closes each field, so what a crash has cut off isn't whole.
void AddChange(const HeldChange& change, std::string& content) {
  const auto add = [&content](const std::string& field) { content += field + '\0'; };
  for (const int number :
       {change.output, change.type, int{change.has_head}, change.from, change.paragraph,
        change.same_text, change.same_words, change.rest.time}) {
    add(IntToString(number));
  }
  add(change.transcript);
  add(WideToUtf8(change.rest.text));
  std::string words;
  for (const auto& [number, begin, end] : change.rest.words) {
    words += IntToString(number) + ' ' + IntToString(begin) + ' ' + IntToString(end) + ' ';
  }
  add(words);
}

HeldChange ReadChange(const std::string* field) {
  const auto take_number = [&field] { return StringToInt(*field++); };
  HeldChange change;
  change.output = take_number();
  change.type = take_number();
  change.has_head = take_number() != 0;
  change.from = take_number();
  change.paragraph = take_number();
  change.same_text = take_number();
  change.same_words = take_number();
  change.rest.time = take_number();
  change.transcript = *field++;
  change.rest.text = Utf8ToWide(*field++);
  const std::vector<std::string> numbers = SplitString(*field, ' ');
  for (std::size_t i = 0; i + 3 < numbers.size(); i += 3) {
    change.rest.words.push_back(
        {StringToInt(numbers[i]), StringToInt(numbers[i + 1]), StringToInt(numbers[i + 2])});
  }
  return change;
}

template <class Values>
void ReplaceEnd(Values& values, int same, const Values& rest) {
  values.resize(std::min(values.size(), static_cast<std::size_t>(std::max(same, 0))));
  values.insert(values.end(), rest.begin(), rest.end());
}

void Apply(const HeldChange& change, std::map<int, HeldWords>& outputs) {
  HeldWords& held = outputs[change.output];
  if (!change.transcript.empty()) {
    held.transcript = change.transcript;
    held.paragraphs.clear();
  }
  held.type = change.type;
  held.has_head = change.has_head;
  held.from = change.from;
  if (change.paragraph == 0) return;
  HeldParagraph& paragraph = held.paragraphs[change.paragraph];
  paragraph.time = change.rest.time;
  ReplaceEnd(paragraph.text, change.same_text, change.rest.text);
  ReplaceEnd(paragraph.words, change.same_words, change.rest.words);
}

std::map<int, HeldWords> ReadChanges(const std::string& content) {
  std::map<int, HeldWords> outputs;
  const std::vector<std::string> fields = SplitString(content, '\0');
  for (std::size_t at = 0; at + kFields < fields.size(); at += kFields) {
    Apply(ReadChange(&fields[at]), outputs);
  }
  return outputs;
}

}  // namespace

void HeldWordsFile::Open(const std::filesystem::path& file) {
  file_.Close();
  path_ = file;
  begins_anew_ = true;
  std::string content;
  if (!ReadWholeFile(file, content)) content.clear();
  size_ = content.size();
  left_ = ReadChanges(content);
}

void HeldWordsFile::Add(const std::vector<HeldChange>& changes) {
  if (changes.empty()) return;
  std::string content;
  for (const HeldChange& change : changes) AddChange(change, content);
  // All that the file has held stays until all of this is there.
  const std::filesystem::path temporary = path_.native() + "-new";
  const bool begins = std::exchange(begins_anew_, false);
  if (begins) {
    size_ = 0;
    file_.Reset(open(temporary.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_APPEND | O_CLOEXEC,
                     static_cast<mode_t>(kOnlyOwner)));
  }
  const bool is_written = write(file_.get(), content.data(), content.size()) == std::ssize(content);
  size_ += content.size();
  if (!is_written) {
    // Better no words are found than some that have left.
    Clear();
    begins_anew_ = true;
  } else if (begins) {
    rename(temporary.c_str(), path_.c_str());
    most_ = 2 * size_ + kMostAdded;
  } else if (size_ > most_) {
    begins_anew_ = true;
  }
}

void HeldWordsFile::Clear() {
  const bool is_from_before = !file_.IsOpen() && !left_.empty();
  if (size_ > 0 && !is_from_before && truncate(path_.c_str(), 0) == 0) size_ = 0;
}

void HeldWordsFile::PassOn(const std::vector<HeldChange>& words) {
  for (const HeldChange& change : words) Apply(change, left_);
}

std::map<int, HeldWords> HeldWordsFile::Take(const std::string& transcript) {
  std::map<int, HeldWords> taken;
  for (auto at = left_.begin(); at != left_.end();) {
    const auto next = std::next(at);
    if (at->second.transcript == transcript) taken.insert(left_.extract(at));
    at = next;
  }
  return taken;
}

}  // namespace quorvex
