#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "document/model/air_edit.h"
#include "document/model/paragraph_content.h"
#include "document/model/text_codes.h"
#include "settings/values/paragraph_format.h"

namespace quorvex {

/// What a translated unit does when it is carried out. Rules name these by three letters
/// ("/?PGH"); the numbers are those that other programs of the system know.
enum class TranCode : int {
  kNone = 0,
  kText = 1,   // TXT
  kTitle = 2,  // TTL

  kWrittenNumber = 3,       // VWO
  kGroupWord = 4,           // VGP, VDV: "and" in numbers
  kMagnitude = 5,           // VMG: "hundred"
  kOrdinalWord = 6,         // VOR: "fifth"
  kOrdinalMagnitude = 7,    // VMO: "hundredth"
  kDecimalPoint = 8,        // VDP
  kCurrencyWord = 9,        // VMN: "dollars"
  kNumberCommand = 10,      // NUM
  kDigits = 11,             // VDG
  kOrdinalDigits = 12,      // VOD: "21st"
  kSingularMeasure = 13,    // SMT: "foot"
  kPluralMeasure = 14,      // PMT: "feet"
  kOrdinalSuffixWord = 15,  // VOS

  kPrefix = 16,           // PRE
  kSuffix = 17,           // SUF
  kConflict = 18,         // texts to choose from
  kArticleConflict = 19,  // decided by how the next word begins: "a", "an"

  kParagraph = 20,         // PGH
  kDefaultParagraph = 21,  // PGD
  kMarginParagraph = 22,   // PGA
  kPrintCommand = 23,      // PRT

  kCommaMark = 24,              // CPC: joins on both sides, closes nothing
  kDashMark = 25,               // DPC
  kTerminalMark = 26,           // TPC: ends a sentence
  kTogglingEntry = 27,          // TGE: every second time it writes its other text
  kPunctuationSuggestion = 28,  // ATP
  kGlue = 29,                   // GLU: joins others of its kind

  kCapitalsOn = 30,  // CPO
  kCapitalsOff = 31,
  kCapitalsToggle = 32,
  kAllCapsOn = 33,  // ACO
  kAllCapsOff = 34,
  kAllCapsToggle = 35,
  kGlueOn = 36,  // GLO
  kGlueOff = 37,
  kGlueToggle = 38,
  kLiteralOn = 39,  // LCO
  kLiteralOff = 40,
  kLiteralToggle = 41,
  kLowerCaseOn = 42,  // DCO
  kLowerCaseOff = 43,
  kLowerCaseToggle = 44,
  kRedactOn = 45,  // RDO
  kRedactOff = 46,
  kRedactToggle = 47,

  kFont = 48,           // FNT
  kFontNumber = 49,     // FNN
  kFontAttribute = 50,  // FNA
  kTabStop = 51,        // TAB
  kInclude = 52,        // INC
  kTimeText = 53,       // TIM
  kSound = 54,          // SND

  kClearCaptions = 55,  // CCB
  kCaptionRows = 56,    // CCP
  kCaptionCredit = 57,  // CCC
  kFlushCaptions = 58,  // CCF
  kUndoBrief = 59,      // ABD
  kNextBrief = 60,      // ABN
  kAcceptBrief = 61,    // ABA
  kSendScript = 62,     // CCS
  kRejectBrief = 63,    // ABR
  kEnterBrief = 64,     // ABS
  kReplaceBrief = 65,   // ABC
  kAutoBlock = 66,      // AUB

  kNothing = 67,  // only has what waits written
};

bool HasDigit(std::string_view text);

/// Why a unit may have to wait for the next one before it can be written.
enum class UnitKind : int {
  kPlain = 0,  ///< it doesn't wait
  kPrefix = 1,
  kNumber = 2,
  kConflict = 3,
  kParagraph = 4,
};

/// One piece of a dictionary entry's text, ready to be written: a word, a mark, a command, with all
/// that decides how it meets its neighbours. Texts are in the user's code page.
struct CTranEntry {
  static constexpr int kDefaultFormat = -1;
  static constexpr int kNoNumberFormat = -1;

  TranCode code = TranCode::kNone;
  UnitKind kind = UnitKind::kPlain;
  std::string text;
  std::string alt_text;         ///< what a toggling entry writes every second time
  std::string lead_text;        ///< written before it, in place of the separator due there
  std::string separator = " ";  ///< due before whatever follows
  std::string conflict_data;    ///< what the dictionary knows about the choices of a conflict

  ParagraphTime time;
  int strokes = 0;  ///< so many strokes it stands for
  int text_type = kPlainText;
  bool takes_hidden_place = false;        ///< it is redacted, whatever strokes say
  AirMark air_mark;                       ///< while it waits: that of the moment when it came
  bool is_counted = true;                 ///< counts in the statistics if it is untranslated
  int word_class = 0;                     ///< 0: not looked up yet
  int paragraph_format = kDefaultFormat;  ///< of a paragraph command
  int number_format = kNoNumberFormat;    ///< a CNumStr::Form
  bool group_digits = true;
  bool takes_group_word = false;    ///< "five hundred and ..."
  bool group_word_is_last = false;  ///< a number being assembled ends in that word

  bool space_before = true;  ///< false: it joins the text before it
  bool space_after = true;   ///< false: nothing is due behind it
  bool glue = false;         ///< joins others that have this mark
  char dash = 0;             ///< '-' when it joins them with a hyphen

  bool capitalize_next = false;
  bool lowercase_next = false;
  bool capitalize_previous = false;
  bool lowercase_previous = false;
  bool takes_comma_away = false;  ///< its comma goes before a stronger mark or a paragraph's end

  /// Whether it waits for what comes next, or has to be joined with it.
  bool IsWaiting() const { return kind != UnitKind::kPlain; }
  bool IsNumber() const { return kind == UnitKind::kNumber; }
  bool IsParagraph() const { return code == TranCode::kParagraph; }
  /// Whether it begins a question, an answer, or the paragraph of a speaker.
  bool NamesSpeaker() const {
    return IsParagraph() && paragraph_format >= kQuestionFormat &&
           paragraph_format <= kSpeakerFormat;
  }
  /// Whether it puts another transcript in.
  bool IsInclusion() const { return code == TranCode::kInclude || code == TranCode::kAutoBlock; }
  bool IsPluralEnding() const {
    return code == TranCode::kSuffix && (text == "^s" || text == "^es");
  }
  /// Whether it has letters or digits, as opposed to marks and commands.
  bool HasWord() const;
  /// The same without those that only say what a command does, as a font's name.
  bool WritesWord() const {
    return HasWord() && (code <= TranCode::kArticleConflict || code == TranCode::kTogglingEntry ||
                         code == TranCode::kGlue);
  }

  /// Choice n of a conflict, the first being 1; "???" when there is none.
  std::string GetAlternative(int n) const;
  int CountAlternatives() const;

  /// The two numbers in the text of some commands: "4,15". One that is missing is 0.
  std::pair<int, int> GetNumbers() const;

  /// The grammatical class (core/language/word_class.h) of its first or last word.
  int GetWordClass(bool last_word = false);

  /// Makes the text of a by-line. In the pattern, "{C" stands for the name, and "{M" for the name
  /// with a capital at the start of each word.
  void FillTemplate(std::string_view pattern, std::string_view name);

  bool operator==(const CTranEntry&) const = default;
};

}  // namespace quorvex
