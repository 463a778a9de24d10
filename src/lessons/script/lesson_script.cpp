#include "lessons/script/lesson_script.h"

#include "core/text/strings.h"

namespace quorvex {

void LessonScript::Add(LessonItem item) {
  total_words_ += CountWords(item.text);
  items_.push_back(std::move(item));
}

void LessonScript::Seek(int index) {
  cursor_ = index < 0 ? items_.size() : std::min<std::size_t>(index, items_.size());
}

bool LessonScript::Next(LessonItem& item) {
  if (IsAllPresented()) return false;
  item = items_[cursor_++];
  return true;
}

std::vector<std::string> SplitAtWhiteSpace(std::string_view text) {
  constexpr std::string_view kWhiteSpace = " \t\r\n\v\f";
  std::vector<std::string> words;
  for (std::size_t at = 0; (at = text.find_first_not_of(kWhiteSpace, at)) != text.npos;) {
    const std::size_t end = std::min(text.find_first_of(kWhiteSpace, at), text.size());
    words.emplace_back(text.substr(at, end - at));
    at = end;
  }
  return words;
}

}  // namespace quorvex
