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
  const int flags = int{change.has_head} | int{change.is_left} << 1;
  for (const int number : {change.output, change.type, flags, change.from, change.paragraph,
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
  const int flags = take_number();
  change.has_head = flags & 1;
  change.is_left = flags & 2;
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

void Apply(const HeldChange& change, HeldWords& held) {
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

/// The words of each output, and those that it had left for another session.
using OutputWords = std::vector<std::pair<int, HeldWords>>;

bool HoldsWords(const HeldWords& held) {
  return std::ranges::any_of(held.paragraphs, [&](const auto& paragraph) {
    return std::ranges::any_of(paragraph.second.words,
                               [&](const auto& word) { return word.number >= held.from; });
  });
}

struct FileContent {
  OutputWords left;
  OutputWords held;
};

FileContent ReadChanges(const std::string& content) {
  FileContent words;
  std::map<int, HeldWords> held;
  const std::vector<std::string> fields = SplitString(content, '\0');
  for (std::size_t at = 0; at + kFields < fields.size(); at += kFields) {
    const HeldChange change = ReadChange(&fields[at]);
    if (change.is_left && (!change.transcript.empty() || words.left.empty())) {
      words.left.emplace_back(change.output, HeldWords());
    }
    Apply(change, change.is_left ? words.left.back().second : held[change.output]);
  }
  std::erase_if(held, [](const auto& output) { return !HoldsWords(output.second); });
  std::ranges::move(held, std::back_inserter(words.held));
  return words;
}

std::vector<HeldChange> Describe(const OutputWords& words, bool is_left) {
  std::vector<HeldChange> changes;
  for (const auto& [output, held] : words) {
    std::string transcript = held.transcript;
    for (const auto& [id, paragraph] : held.paragraphs) {
      changes.push_back({.output = output,
                         .type = held.type,
                         .is_left = is_left,
                         .has_head = held.has_head,
                         .from = held.from,
                         .transcript = std::exchange(transcript, {}),
                         .paragraph = id,
                         .rest = paragraph});
    }
  }
  return changes;
}

}  // namespace

void HeldWordsFile::Open(const std::filesystem::path& file) {
  file_.Close();
  path_ = file;
  begins_anew_ = true;
  std::string content;
  if (!ReadWholeFile(file, content)) content.clear();
  size_ = content.size();
  auto [left, held] = ReadChanges(content);
  left_ = std::move(left);
  std::ranges::move(held, std::back_inserter(left_));
}

void HeldWordsFile::LeaveWords(const std::set<int>& sending) {
  begins_anew_ = true;
  std::string content;
  if (!file_.IsOpen() || !ReadWholeFile(path_, content)) return;
  file_.Close();
  for (auto& words : ReadChanges(content).held) {
    (sending.contains(words.first) ? sending_ : left_).push_back(std::move(words));
  }
}

void HeldWordsFile::MovePlaces(int from, int by) {
  const auto move = [from, by](OutputWords& words) {
    if (by < 0) std::erase_if(words, [from](const auto& held) { return held.first == from; });
    for (auto& [output, held] : words) output += output >= from ? by : 0;
  };
  move(sending_);
  if (left_.empty()) return;
  move(left_);
  begins_anew_ = true;
}

void HeldWordsFile::PassLeftOn(int from, int to, int type) {
  for (auto& [output, held] : left_) {
    if (output != from) continue;
    output = to;
    held.type = type;
  }
}

void HeldWordsFile::KeepDay(const std::string& day) {
  std::erase_if(left_,
                [&](const auto& words) { return !words.second.transcript.starts_with(day); });
}

void HeldWordsFile::Add(const std::vector<HeldChange>& changes) {
  if (!changes.empty()) Write(changes);
}

void HeldWordsFile::Clear(const std::vector<HeldChange>& changes) {
  sending_.clear();
  if (!left_.empty()) {
    if (begins_anew_ || !changes.empty()) Write(changes);
  } else if (size_ > 0 && truncate(path_.c_str(), 0) == 0) {
    size_ = 0;
  }
}

void HeldWordsFile::Write(const std::vector<HeldChange>& changes) {
  // All that the file has held stays until all of this is there.
  const std::filesystem::path temporary = path_.native() + "-new";
  const bool begins = std::exchange(begins_anew_, false);
  std::string content;
  if (begins) {
    for (const HeldChange& change : Describe(left_, true)) AddChange(change, content);
    std::erase_if(sending_, [&changes](const auto& words) {
      const auto change = std::ranges::find(changes, words.first, &HeldChange::output);
      return change == changes.end() || !change->transcript.empty();
    });
    const OutputWords sending = std::exchange(sending_, {});
    for (const HeldChange& change : Describe(sending, false)) AddChange(change, content);
    size_ = 0;
    file_.Reset(open(temporary.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_APPEND | O_CLOEXEC,
                     static_cast<mode_t>(kOnlyOwner)));
  }
  for (const HeldChange& change : changes) AddChange(change, content);
  const bool is_written = write(file_.get(), content.data(), content.size()) == std::ssize(content);
  size_ += content.size();
  if (!is_written) {
    // Better no words are found than some that have left.
    if (truncate(path_.c_str(), 0) == 0) size_ = 0;
    begins_anew_ = true;
  } else if (begins) {
    rename(temporary.c_str(), path_.c_str());
    most_ = 2 * size_ + kMostAdded;
  } else if (size_ > most_) {
    begins_anew_ = true;
  }
}

void HeldWordsFile::PassOn(const std::vector<HeldChange>& words) {
  std::map<int, HeldWords> held;
  for (const HeldChange& change : words) Apply(change, held[change.output]);
  std::ranges::move(held, std::back_inserter(left_));
}

std::map<int, HeldWords> HeldWordsFile::Take(const std::string& transcript) {
  const auto found = std::ranges::stable_partition(
      left_, [&](const auto& words) { return words.second.transcript != transcript; });
  std::map<int, HeldWords> taken(std::move_iterator(found.begin()),
                                 std::move_iterator(found.end()));
  left_.erase(found.begin(), found.end());
  begins_anew_ |= !taken.empty();
  return taken;
}

}  // namespace quorvex
