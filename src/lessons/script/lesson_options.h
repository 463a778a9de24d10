#pragma once

#include <chrono>
#include <cstdint>
#include <string>
#include <string_view>

namespace quorvex {

class CEngDoc;

enum class LessonKind {
  kFixed,     ///< stroke by stroke, at the student's own pace
  kTimed,     ///< the text appears at a set pace, and the student writes along
  kRealtime,  ///< the student writes what is dictated, through the own dictionaries
};

/// What a lesson says about itself in a script command before its text: "S=60|NOS".
struct LessonOptions {
  static constexpr int kOneItemAtATime = -1;  ///< a speed: not paced, and earlier items vanish
  static constexpr int kRealtimeSpeed = 120;
  static constexpr int kUsualD = 10;

  int speed = 0;                ///< "S=": items a minute; 0: not paced
  int lessonOptionD = kUsualD;  ///< "D=": lessons may carry it, but nothing depends on it
  bool realtime = false;        ///< "RT"
  bool reading = false;         ///< "TEXT": it is only to be read
  bool showKeyboard = true;     ///< "NOM"
  bool showSteno = true;        ///< "NOS"
  bool showText = true;         ///< "NOT"
  std::string user;             ///< "U=": who is to take it; in capitals and without blanks

  LessonKind kind() const;
  /// Whether the lesson's text is seen. A realtime lesson is written by ear.
  bool HasTextPane() const { return showText && kind() != LessonKind::kRealtime; }
  bool HasStenoPane() const { return showSteno && kind() != LessonKind::kRealtime; }
};

LessonOptions ParseLessonOptions(std::string_view text);
LessonOptions ReadLessonOptions(const CEngDoc& lesson);

/// The time between two items, to the nearest millisecond but never none.
std::chrono::milliseconds GetItemInterval(std::uint32_t speed);

}  // namespace quorvex
