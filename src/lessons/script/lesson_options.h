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
  kRealtime,  ///< the student writes what is dictated, translated by the student's own dictionaries
};

/// The options that stand in a script command before a lesson's text: "S=60|NOS".
struct LessonOptions {
  static constexpr int kOneItemAtATime = -1;  ///< as `speed`: not paced, shows only one item
  static constexpr int kRealtimeSpeed = 120;
  static constexpr int kUsualD = 10;

  int speed = 0;                ///< "S=": items a minute; 0 means that the lesson isn't paced
  int lessonOptionD = kUsualD;  ///< "D=": lessons may carry it, but nothing depends on it
  bool realtime = false;        ///< "RT": a realtime lesson
  bool reading = false;         ///< "TEXT": the lesson is only to be read
  bool showKeyboard = true;     ///< cleared by "NOM"
  bool showSteno = true;        ///< cleared by "NOS"
  bool showText = true;         ///< cleared by "NOT"
  std::string user;             ///< "U=": the user who is to take it; in capitals, without blanks

  LessonKind kind() const;
  /// Whether the lesson's text is seen. A realtime lesson is written by ear, so it has no text
  /// pane.
  bool HasTextPane() const { return showText && kind() != LessonKind::kRealtime; }
  bool HasStenoPane() const { return showSteno && kind() != LessonKind::kRealtime; }
};

LessonOptions ParseLessonOptions(std::string_view text);
LessonOptions ReadLessonOptions(const CEngDoc& lesson);

/// The time between two items at this many items a minute, rounded to milliseconds, and at least
/// one.
std::chrono::milliseconds GetItemInterval(std::uint32_t speed);

}  // namespace quorvex
