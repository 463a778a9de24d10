#include "realtime/held_words.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <utility>

#include <fcntl.h>
#include <unistd.h>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"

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

std::map<int, HeldWords> ReadChanges(const std::string& content) {
  std::map<int, HeldWords> outputs;
  const std::vector<std::string> fields = SplitString(content, '\0');
  for (std::size_t at = 0; at + kFields < fields.size(); at += kFields) {
    const HeldChange change = ReadChange(&fields[at]);
    HeldWords& held = outputs[change.output];
    if (!change.transcript.empty()) {
      held.transcript = change.transcript;
      held.paragraphs.clear();
    }
    held.type = change.type;
    held.has_head = change.has_head;
    held.from = change.from;
    if (change.paragraph == 0) continue;
    HeldParagraph& paragraph = held.paragraphs[change.paragraph];
    paragraph.time = change.rest.time;
    ReplaceEnd(paragraph.text, change.same_text, change.rest.text);
    ReplaceEnd(paragraph.words, change.same_words, change.rest.words);
  }
  return outputs;
}

AirMarks MarkOnAir(std::size_t count) {
  AirMarks marks;
  marks.ReplaceLive(CodedText(), 0, 0, std::u16string(count, u'x'), AirMark::kOnAir);
  return marks;
}

/// How many characters are the same at the start of both texts, and at their end. The start has
/// whole words: when "cat" is deleted from "cat came", the "c" that is left belongs to "came".
std::pair<int, int> CountSameEnds(const std::u16string& a, const std::u16string& b) {
  std::ptrdiff_t start = std::ranges::mismatch(a, b).in1 - a.begin();
  const auto is_in_word = [start](const std::u16string& text) {
    return start < std::ssize(text) && text[start] != u' ';
  };
  const bool splits_word = is_in_word(a) || is_in_word(b);
  while (splits_word && start > 0 && a[start - 1] != u' ') --start;
  const auto end = std::mismatch(a.rbegin(), a.rend() - start, b.rbegin(), b.rend() - start);
  return {start, end.first - a.rbegin()};
}

/// The marks of the text as it is now: a corrected word has that of the word before, and a new one
/// has none.
AirMarks FindMarks(const HeldParagraph& held, int from, const std::u16string& now) {
  const std::u16string& text = held.text;
  const int size = static_cast<int>(text.size());
  const AirMarks on_air = MarkOnAir(text.size());
  AirMarks marks;
  int last = size;  // where the word before ended, if only blanks follow it
  for (const HeldParagraph::Word& word : held.words) {
    if (word.number < from || word.begin < 0 || word.end > size) continue;
    const bool follows = last <= word.begin &&
                         text.find_first_not_of(u' ', last) >= static_cast<std::size_t>(word.begin);
    const int begin = follows ? last : word.begin;
    marks.Take(on_air, begin, word.end - begin, begin);
    last = word.end;
  }
  const auto [start, end] = CountSameEnds(text, now);
  const int erased = size - start - end;
  const std::u16string inserted = now.substr(start, now.size() - start - end);
  CodedText before;
  before.Replace(0, 0, text);
  marks.ReplaceEdited(before, start, erased, inserted, AirMark::kUnknown, false);
  return marks;
}

/// The paragraph in which the words stand now. Strokes that are translated anew after a crash may
/// give the last ones another id, and about the same time.
CParagraph* FindAgain(const CEngDoc& document, int id, const HeldParagraph& held) {
  constexpr int kMostApart = 2000;
  if (CParagraph* const paragraph = document.GetParagraphById(id)) {
    const std::u16string now = paragraph->GetPlainText();
    const auto [start, end] = CountSameEnds(held.text, now);
    if (2 * (start + end) >= std::min(std::ssize(held.text), std::ssize(now))) return paragraph;
  }
  for (CParagraph* at = &document.GetLastParagraph(); at; at = at->Previous()) {
    const int apart = std::abs(TimeBytesToMs(at->GetTimeStamp().time) - held.time);
    if (apart <= kMostApart && at->GetPlainText() == held.text) return at;
  }
  return nullptr;
}

}  // namespace

std::optional<CDocHandle> MarkHeldWords(CEngDoc& document, const HeldWords& held,
                                        const CDocHandle& limit) {
  const AirMarks on_air = MarkOnAir(1);
  std::optional<CDocHandle> before;
  for (const auto& [id, words] : held.paragraphs) {
    CParagraph* const paragraph = FindAgain(document, id, words);
    if (!paragraph) continue;
    const AirMarks marks = FindMarks(words, held.from, paragraph->GetPlainText());
    int character = 0;
    for (CDocHandle at(document, *paragraph); at.index() < paragraph->GetTextLength();
         at.SetIndex(at.index() + 1)) {
      if (!at.IsTextCharAt(at.index()) || marks.At(character++) != AirMark::kOnAir) continue;
      if (!at.IsBefore(limit)) break;
      paragraph->TakeAirMarks(on_air, 0, 1, at.index());
      if (before && !at.IsBefore(*before)) continue;
      before = at;
      before->SetIndex(paragraph->text().PreviousText(at.index()));
    }
  }
  return before;
}

HeldWordsFile::~HeldWordsFile() {
  Close();
  if (translated_descriptor_ >= 0) close(translated_descriptor_);
}

void HeldWordsFile::Close() {
  if (descriptor_ >= 0) close(std::exchange(descriptor_, -1));
}

std::filesystem::path HeldWordsFile::GetTranslatedPath() const {
  return path_.native() + "-translated";
}

void HeldWordsFile::Open(const std::filesystem::path& file) {
  Close();
  path_ = file;
  begins_anew_ = true;
  std::string content;
  if (!ReadWholeFile(file, content)) content.clear();
  size_ = content.size();
  left_ = ReadChanges(content);

  if (translated_descriptor_ >= 0) close(std::exchange(translated_descriptor_, -1));
  translated_ = kept_translated_ = left_translated_ = {};
  if (!ReadWholeFile(GetTranslatedPath(), content)) return;
  const std::vector<std::string> fields = SplitString(content, '\0');
  if (fields.size() > 2) left_translated_ = {StoredPath(fields[1]), StringToInt(fields[0])};
}

void HeldWordsFile::Add(const std::vector<HeldChange>& changes) {
  if (changes.empty()) return;
  std::string content;
  for (const HeldChange& change : changes) AddChange(change, content);
  // All that the file has held stays until all of this is there.
  const std::filesystem::path temporary = path_.native() + "-new";
  const bool begins = std::exchange(begins_anew_, false);
  if (begins) {
    Close();
    size_ = 0;
    descriptor_ = open(temporary.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_APPEND | O_CLOEXEC,
                       static_cast<mode_t>(kOnlyOwner));
  }
  const bool is_written = write(descriptor_, content.data(), content.size()) == std::ssize(content);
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
  const bool is_from_before = descriptor_ < 0 && !left_.empty();
  if (size_ > 0 && !is_from_before && truncate(path_.c_str(), 0) == 0) size_ = 0;
}

void HeldWordsFile::SetTranslated(const std::filesystem::path& notes, int strokes) {
  translated_.strokes = strokes;
  if (translated_.notes != notes) translated_.notes = notes;
}

void HeldWordsFile::KeepTranslated() {
  if (translated_ == kept_translated_) return;
  kept_translated_ = translated_;
  if (translated_descriptor_ < 0) {
    translated_descriptor_ = open(GetTranslatedPath().c_str(), O_WRONLY | O_CREAT | O_CLOEXEC,
                                  static_cast<mode_t>(kOnlyOwner));
  }
  // What a longer path has left behind the last zero byte does no harm.
  const std::string content =
      IntToString(translated_.strokes) + '\0' + PathText(translated_.notes) + '\0';
  const bool is_written =
      pwrite(translated_descriptor_, content.data(), content.size(), 0) == std::ssize(content);
  if (!is_written) (void)truncate(GetTranslatedPath().c_str(), 0);
}

std::optional<int> HeldWordsFile::CountTranslated(const std::filesystem::path& notes) const {
  if (left_translated_.notes.empty() || left_translated_.notes != notes) return {};
  return left_translated_.strokes;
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
