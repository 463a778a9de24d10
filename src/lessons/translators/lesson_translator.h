#pragma once

#include <string>
#include <string_view>

#include "lessons/lesson_board.h"
#include "lessons/script/lesson_script.h"

namespace quorvex {

class CDixDoc;

/// What a translator works with. The board and the dictionary outlive it.
struct LessonTools {
  LessonBoard& board;
  CDixDoc* lessonDix;  ///< none when the lesson has none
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
  /// A student who dictates has paused.
  virtual void OnPause() {}
  /// What the user's own translation has made of the strokes.
  virtual void OnText(std::string_view /*text*/) {}
  /// Counts what could not be counted stroke by stroke. Called once, at the stop.
  virtual void Score() {}
  /// Forgets what the student has written.
  virtual void Reset() {}

  /// Back to the first item. False when there is none.
  bool Restart();
  /// On to the next item, which the board shows. False when there is none.
  bool PresentNext();
  /// Puts the current item on the board.
  void RefreshLesson();

  const LessonScript& script() const { return script_; }
  const LessonItem& current() const { return current_; }
  /// Whether the next item was asked for, and there was none.
  bool atEnd() const { return at_end_; }

 protected:
  /// The longest entry of the lesson's dictionary that some strokes begin with.
  struct LongestEntry {
    int strokes = 0;  ///< 0: there is none
    std::string text;
    bool more = false;  ///< longer entries begin with all of the strokes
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
