#include "layout/lines/unit_colors.h"

#include "document/model/text_codes.h"
#include "layout/page.h"

namespace quorvex {

ColorNumber GetColorNumber(int kind) {
  switch (kind) {
    case kUntranslated:
      return kColorUntranslated;
    case kConflict:
      return kColorConflict;
    case kUserSelected:
      return kColorUserSelected;
    case kAutoSelected:
      return kColorComputerSelected;
    case kTypedText:
      return kColorTyped;
    case kEditedText:
      return kColorScopist;
    case kAutoText:
      return kColorAutomatic;
    case kFieldText:
      return kColorFormField;
    case kRedactedText:
      return kColorRedacted;
    case kNumberUnit:
      return kColorLineNumber;
    case kQuestionLabelUnit:
      return kColorQuestionLabel;
    case kAnswerLabelUnit:
      return kColorAnswerLabel;
    case kSpeakerLabelUnit:
      return kColorSpeakerLabel;
    case kOtherLabelUnit:
      return kColorOtherLabel;
    case kPageNumberUnit:
      return kColorPageNumber;
    default:
      return kColorText;
  }
}

}  // namespace quorvex
