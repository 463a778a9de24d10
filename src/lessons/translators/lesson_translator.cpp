#include "lessons/translators/lesson_translator.h"

#include "dictionary/dix_doc.h"

namespace quorvex {

CLessonTranslator::CLessonTranslator(const LessonTools& tools)
    : board_(tools.board), delete_keys_(tools.deleteKeys), dictionary_(tools.lessonDix) {}

void CLessonTranslator::SetLesson(LessonScript script) {
  script_ = std::move(script);
  at_end_ = !Restart();
}

bool CLessonTranslator::Restart() {
  script_.Seek(0);
  at_end_ = false;
  return script_.Next(current_);
}

bool CLessonTranslator::PresentNext() {
  at_end_ = !script_.Next(current_);
  if (!at_end_) RefreshLesson();
  return !at_end_;
}

void CLessonTranslator::RefreshLesson() {
  board_.ShowExpectedStroke(current_.outlines.empty() ? StenoKeys()
                                                      : KeysAt(current_.outlines.front(), 0));
  board_.ShowLessonSteno(current_);
  board_.ShowLessonText(current_);
}

CLessonTranslator::LongestEntry CLessonTranslator::LookUp(std::string_view keys) const {
  LongestEntry longest;
  if (dictionary_ == nullptr) return longest;
  DixEntry entry;
  entry.key = keys;
  entry.SetLayout(board_.layout);
  bool composed = false;
  longest.strokes = dictionary_->LookupPrefix(entry, longest.more, /*follow_redirections=*/true,
                                              /*count_use=*/false, composed);
  longest.text = std::move(entry.text);
  return longest;
}

}  // namespace quorvex
