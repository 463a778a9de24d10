#pragma once

#include <string>
#include <vector>

#include "editor/page_box/measure.h"
#include "settings/user_settings.h"
#include "settings/values/text_box.h"

namespace quorvex {

/// The look of a user's transcripts, as the document setup asks for it. Choices count the rows or
/// buttons of their pages.
struct SetupAnswers {
  enum class Paper { kLetter, kLegal, kA4, kOther };
  enum class Corner { kTopRight, kBottomRight, kTopLeft, kBottomLeft, kTopCenter, kBottomCenter };
  enum class Alignment { kLeft, kCenter, kRight, kNone };
  enum class Stamps {
    kNever,
    kEveryLine,
    kEveryChosenLine,
    kFirstLine,
    kFirstChosenLine,
    kFifthLine,
    kOnceAPage,
  };
  enum class Labels { kPlain, kWithPeriod, kOther };
  /// kNone is no choice of the page, but what a user without by-lines begins with.
  enum class SpeakerByLine { kNone = -1, kBy, kCapitals, kMixedCase, kSpeakerFirst };
  enum class QuestionByLine { kNone = -1, kCapitals, kMixedCase, kSpeakerFirst };

  Measure pitch;  ///< characters an inch
  Paper paper = Paper::kLetter;
  Measure page_length;  ///< these two count for other paper
  Measure page_width;
  Measure top_margin;
  Measure bottom_margin;
  Measure left_margin;

  Corner number_place = Corner::kTopRight;
  Measure number_from_top;
  Measure number_from_bottom;
  Measure number_from_right;
  Measure number_from_left;
  int lines_per_page = 25;
  Measure line_number_distance;

  Alignment header = Alignment::kNone;
  bool header_is_numbered = false;
  Measure header_margin;
  Alignment footer = Alignment::kNone;
  Measure footer_margin;
  std::vector<std::string> footer_lines;

  Stamps stamps = Stamps::kNever;
  std::vector<int> stamped_formats;
  int stamp_kind = 0;    ///< time of day, elapsed, both
  int clock_format = 0;  ///< 24 hours, 12 hours, AM/PM, each followed by the same with seconds
  bool stamps_on_right = false;
  Measure stamp_from_left;
  Measure stamp_from_right;
  TextBoxLines box;
  Measure box_thickness;
  Measure box_separation;

  int right_margin = 54;  ///< characters
  bool single_spaced = false;
  Labels labels = Labels::kPlain;
  std::u16string question_label = u"Q";  ///< these two count for other labels
  std::u16string answer_label = u"A";
  Measure symbol_distance;
  bool hanging = false;
  Measure symbol_indent;
  Measure continuation_indent;
  Measure speaker_indent;
  Measure speaker_margin;
  SpeakerByLine speaker_by_line = SpeakerByLine::kBy;
  QuestionByLine question_by_line = QuestionByLine::kCapitals;
  Measure parenthetical_indent;
  Measure parenthetical_margin;

  bool NumberIsAtTop() const;
  bool NumberIsOnRight() const;
  bool NumberIsOnLeft() const;
  /// Fills in what the choices of paper and labels stand for.
  void ApplyPresets();

  bool operator==(const SetupAnswers&) const = default;
};

/// The answers that describe a user's settings.
SetupAnswers ReadSetupAnswers(const DocumentSettings& settings);
/// The settings with all that the answers say; the rest stays. For answers without a problem.
DocumentSettings WriteSetupAnswers(SetupAnswers answers, DocumentSettings settings);

/// What a character and a line measure. From top to bottom a page is its top margin, the header
/// margin, its lines, the footer margin and the bottom margin; the lines get what is left.
MeasureScale GetSetupScale(SetupAnswers answers);
/// A length in whole characters.
int ToColumns(const Measure& length, const MeasureScale& scale);

/// Why the answers leave no page or no line, as a string id; 0 when they are sound.
int FindSetupProblem(SetupAnswers answers);
/// Like FindSetupProblem, but lines that are wider than the paper are a problem, too. While the
/// user is on the way from one layout to another, they may well be.
int FindFinalSetupProblem(SetupAnswers answers);

}  // namespace quorvex
