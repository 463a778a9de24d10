#include "lessons/script/lesson_options.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/eng_doc.h"
#include "document/model/print_command.h"

namespace quorvex {

namespace {

void ApplyOption(std::string_view piece, LessonOptions& options) {
  const std::string_view value = piece.substr(piece.find('=') + 1);
  if (piece.starts_with("TEXT")) {
    options.reading = true;
  } else if (piece.starts_with("S=")) {
    options.speed = StringToInt(value);
    if (options.speed >= 1) options.showKeyboard = false;
  } else if (piece.starts_with("D=")) {
    const int number = StringToInt(value);
    options.lessonOptionD = number < 1 ? LessonOptions::kUsualD : number;
  } else if (piece.starts_with("NOS")) {
    options.showSteno = false;
  } else if (piece.starts_with("NOM")) {
    options.showKeyboard = false;
  } else if (piece.starts_with("NOT")) {
    options.showText = false;
  } else if (piece.starts_with("RT")) {
    options.realtime = true;
    options.showKeyboard = false;
    if (options.speed == 0) options.speed = LessonOptions::kRealtimeSpeed;
  } else if (piece.starts_with("U=")) {
    options.user = value;
  }
}

}  // namespace

LessonKind LessonOptions::kind() const {
  if (speed == 0 || speed == kOneItemAtATime) return LessonKind::kFixed;
  return realtime ? LessonKind::kRealtime : LessonKind::kTimed;
}

LessonOptions ParseLessonOptions(std::string_view text) {
  std::string pieces = ToUpperCase(text);
  std::erase(pieces, ' ');
  LessonOptions options;
  for (const std::string& piece : SplitString(pieces, '|')) ApplyOption(piece, options);
  return options;
}

LessonOptions ReadLessonOptions(const CEngDoc& lesson) {
  const CParagraph& first = lesson.GetFirstParagraph();
  if (!first.IsPrintCommand() || first.GetFormat() != kScriptCommand) return {};
  return ParseLessonOptions(WStringToStdString(first.GetPlainText()));
}

std::chrono::milliseconds GetItemInterval(std::uint32_t speed) {
  constexpr std::uint32_t kMinute = 60'000;
  speed = std::max(speed, 1u);
  const std::uint32_t interval = kMinute / speed + (kMinute % speed > speed / 2 ? 1 : 0);
  return std::chrono::milliseconds(std::max(interval, 1u));
}

}  // namespace quorvex
