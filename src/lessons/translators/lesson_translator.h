#pragma once

#include <string>
#include <string_view>

#include "lessons/lesson_board.h"
#include "lessons/script/lesson_script.h"

namespace quorvex {

class CDixDoc;

/// What a translator works with. The board and the dictionary must outlive it.
struct LessonTools {
  LessonBoard& board;
  CDixDoc* lessonDix;  ///< null when the lesson has no dictionary
  StenoKeys deleteKeys;
};

/// Takes what the student writes, puts it on the board, and tells when the lesson is over. There is
/// a class for each kind of lesson. Nothing is taken while the board isn't running.
class CLessonTranslator {
 public:
  explicit CLessonTranslator(const LessonTools& tools);
  virtual ~CLessonTranslator() = default;
  CLessonTranslator(const CLessonTranslator&) = delete;
  CLessonTranslator& operator=(const CLessonTranslator&) = delete;

  virtual void SetLesson(LessonScript script);
  virtual void OnStroke(const StenoKeys& /*keys*/) {}
  /// Called when a student who dictates has paused.
  virtual void OnPause() {}
  /// Called with the text that the user's own translation has made of the strokes.
  virtual void OnText(std::string_view /*text*/) {}
  /// Counts what couldn't be counted stroke by stroke. Called once, when the lesson stops.
  virtual void Score() {}
  /// Forgets what the student has written.
  virtual void Reset() {}

  /// Goes back to the first item. False when the lesson is empty.
  bool Restart();
  /// Goes on to the next item and shows it on the board. False when there is none.
  bool PresentNext();
  /// Puts the current item on the board.
  void RefreshLesson();

  const LessonScript& script() const { return script_; }
  const LessonItem& current() const { return current_; }
  /// True once the next item was asked for and there was none.
  bool atEnd() const { return at_end_; }

 protected:
  /// The longest entry of the lesson's dictionary whose outline some strokes begin with.
  struct LongestEntry {
    int strokes = 0;  ///< strokes of its outline; 0 when there is no such entry
    std::string text;
    bool more = false;  ///< whether all of the strokes together begin a longer entry
  };
  LongestEntry LookUp(std::string_view keys) const;

  LessonBoard& board_;
  const StenoKeys delete_keys_;

 private:
  CDixDoc* const dictionary_;
  LessonScript script_;
  LessonItem current_;
  bool at_end_ = false;
};

}  // namespace quorvex
