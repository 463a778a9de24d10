#include "translation/entries/conflict.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <utility>

#include "core/language/affixes.h"
#include "core/language/word_class.h"
#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "translation/entries/first_sound.h"

namespace quorvex {

namespace {

constexpr int kMostChoices = 8;
/// Stands for the dictionary's data about a conflict when there are none, but one choice must be
/// taken.
constexpr std::string_view kNoData = "xxx";

bool EndsInWord(std::string_view text, std::string_view word) {
  return text.ends_with(word) &&
         (text.size() == word.size() || !IsWordChar(text[text.size() - word.size() - 1]));
}

/// Whether the choices are the forms of an article: "a" and "an" (but not "Anna" and "Ivan"),
/// French "au" and "aux", "le" and "l'".
bool IsArticle(std::string_view text) {
  const auto last = text.rfind('\\');
  if (last == std::string_view::npos) return false;
  const std::string_view before = text.substr(0, last);
  if (text.ends_with("'^}")) {
    return text.find("a\\") != std::string_view::npos || text.find("e\\") != std::string_view::npos;
  }
  return (EndsInWord(before, "a") && EndsInWord(text, "an")) ||
         (before.ends_with("\\au") && text.ends_with("\\aux"));
}

/// The inside of a command: "^ing" of "{^ing}".
std::string InsideBraces(std::string_view text) {
  const auto open = text.find('{');
  if (open == std::string_view::npos) return std::string(text);
  text.remove_prefix(open + 1);
  return std::string(text.substr(0, text.find('}')));
}

std::string JoinSuffix(std::string_view word, std::string suffix) {
  const int cut = std::clamp(AttachSuffix(word, suffix), 0, static_cast<int>(word.size()));
  return std::string(word.substr(0, word.size() - cut)) + suffix;
}

std::string JoinPrefix(std::string prefix, std::string_view word) {
  const int cut = std::clamp(AttachSuffix(word, prefix), 0, static_cast<int>(word.size()));
  return prefix + std::string(word.substr(cut));
}

/// Whether a common ending makes a word of this: "recre" is none, but the start of "recreation".
bool IsStartOfWord(const std::string& text) {
  static constexpr std::array<std::string_view, 8> kEndings = {"^en", "^ation", "^ator", "^age",
                                                               "^er", "^led",   "^ite",  "^able"};
  return std::any_of(kEndings.begin(), kEndings.end(), [&](std::string_view ending) {
    return SpellCheckWord(JoinSuffix(text, std::string(ending)));
  });
}

class Resolution {
 public:
  Resolution(CTranEntry& conflict, CTranEntry& left, CTranEntry& right)
      : conflict_(conflict),
        left_(left),
        right_(right),
        left_class_(left.GetWordClass(true)),
        right_class_(right.GetWordClass(false)),
        records_(conflict.conflict_data),
        count_(std::min(conflict.CountAlternatives(), kMostChoices)) {
    for (int choice = 1; choice <= count_; ++choice) allowed_ += Digit(choice);
  }

  /// Returns the number of the choice, from 1; 0 when nothing decides.
  int Choose() {
    const bool affixes = left_class_ == kPrefixClass || right_class_ == kSuffixClass ||
                         conflict_.text.find('^') != std::string::npos;
    if (affixes) AllowKnownWords();
    ApplyArticleRule();
    int choice = 0;
    if (allowed_.size() == 1) {
      choice = allowed_.front() - '0';
    } else if (allowed_.size() > 1) {
      choice = AskRecords();
    }
    if (choice == 0 && !records_.empty() && !forbids_choice_) choice = AskFrequencies();
    return choice;
  }

  /// Whether the dictionary says that this conflict is the user's to decide.
  bool forbids_choice() const { return forbids_choice_; }

 private:
  static char Digit(int choice) { return static_cast<char>('0' + choice); }
  bool IsAllowed(char digit) const { return allowed_.find(digit) != std::string::npos; }

  void AllowKnownWords() {
    allowed_.clear();
    for (int choice = 1; choice <= count_; ++choice) {
      const std::string word = JoinWithNeighbours(conflict_.GetAlternative(choice));
      if (word.empty() || SpellCheckWord(word)) allowed_ += Digit(choice);
    }
  }

  /// The word that a choice would make with its neighbours; empty when it joins neither of them.
  std::string JoinWithNeighbours(const std::string& choice) const {
    const std::string_view left_word = LastWord(left_.text);
    const std::string_view right_word = FirstWord(right_.text);
    if (choice.starts_with("{^")) return JoinSuffix(left_word, InsideBraces(choice));
    if (left_class_ == kPrefixClass) {
      const std::string word = JoinPrefix(std::string(left_word), choice);
      return IsStartOfWord(word) ? std::string() : word;
    }
    if (choice.ends_with("^}")) return JoinPrefix(InsideBraces(choice), right_word);
    if (right_class_ == kSuffixClass) {
      const std::string word = JoinSuffix(choice, std::string(right_word));
      return word.substr(word.find_last_of(" }") + 1);
    }
    return {};
  }

  void ApplyArticleRule() {
    if (right_.text.size() < 2 || BeginsWithVowel(right_.text)) return;
    const std::string& text = conflict_.text;
    if (text.ends_with(" an") || text.ends_with("\\an")) {
      allowed_ = "1";
    } else if (text.starts_with("\\an\\") || text.find(" an\\") != std::string::npos) {
      allowed_ = "2";
    }
  }

  int AskRecords() {
    if (records_ == kNoData) records_.clear();
    const int left = left_class_ == 0 ? 0xFF : left_class_;
    const int right = right_class_ == 0 ? 0xFF : right_class_;
    std::array<int, 9> votes{};
    for (std::size_t i = 0; i + 3 <= records_.size(); i += 3) {
      const int record_left = static_cast<unsigned char>(records_[i]);
      const int record_right = static_cast<unsigned char>(records_[i + 1]);
      const char digit = records_[i + 2];
      if (record_left == 0 && record_right == 0 && digit == '0') {
        forbids_choice_ = true;
      } else if (record_left == left && record_right == right && IsAllowed(digit)) {
        return digit - '0';
      } else if ((record_left == left || record_right == right) && digit >= '0' && digit <= '8') {
        ++votes[static_cast<std::size_t>(digit - '0')];
      }
    }
    int best = 0;
    for (int choice = 1; choice < kMostChoices; ++choice) {
      if (IsAllowed(Digit(choice)) && votes[choice] > votes[best]) best = choice;
    }
    return best;
  }

  int AskFrequencies() const {
    int best = 0;
    int best_score = 1;
    for (int choice = 1; choice <= count_; ++choice) {
      CTranEntry candidate = conflict_;
      candidate.text = conflict_.GetAlternative(choice);
      candidate.word_class = kUnknownClass;
      const int score = FindWordFrequency(left_class_, candidate.GetWordClass(), right_class_) + 1;
      if (score <= best_score) continue;
      best = choice;
      best_score = score;
    }
    return best;
  }

  const CTranEntry& conflict_;
  const CTranEntry& left_;
  const CTranEntry& right_;
  const int left_class_;
  const int right_class_;
  std::string records_;
  const int count_;
  std::string allowed_;  ///< digits of the choices that are still possible
  bool forbids_choice_ = false;
};

}  // namespace

void SetConflict(CTranEntry& unit, std::string text, std::string conflict_data, bool pick_anyway) {
  const CTranEntry before = std::exchange(unit, {});
  unit.time = before.time;
  unit.takes_hidden_place = before.takes_hidden_place;
  unit.code = IsArticle(text) ? TranCode::kArticleConflict : TranCode::kConflict;
  unit.text = std::move(text);
  unit.text_type = kConflict;
  unit.conflict_data = std::move(conflict_data);
  const bool can_be_decided =
      unit.code == TranCode::kArticleConflict || !unit.conflict_data.empty() || pick_anyway;
  if (unit.conflict_data.empty() && pick_anyway) unit.conflict_data = kNoData;
  if (can_be_decided) unit.kind = UnitKind::kConflict;
}

void ResolveArticle(CTranEntry& conflict, const CTranEntry& next) {
  bool is_word = false;
  switch (next.code) {
    case TranCode::kNone:
    case TranCode::kText:
    case TranCode::kConflict:
    case TranCode::kWrittenNumber:
    case TranCode::kOrdinalWord:
    case TranCode::kDigits:
    case TranCode::kOrdinalDigits:
    case TranCode::kGlue:
    case TranCode::kSingularMeasure:
    case TranCode::kPluralMeasure:
    case TranCode::kPrefix:
      is_word = true;
      break;
    default:
      break;
  }
  const bool vowel = is_word && BeginsWithVowel(next.text);
  conflict.text = conflict.GetAlternative(vowel ? 2 : 1);
  if (conflict.text_type != kUntranslated) conflict.text_type = kAutoSelected;
}

void ResolveConflict(CTranEntry& conflict, CTranEntry left, CTranEntry right, bool pick_anyway) {
  Resolution resolution(conflict, left, right);
  int choice = resolution.Choose();
  conflict.text_type = kAutoSelected;
  if (choice == 0) {
    if (!pick_anyway || !resolution.forbids_choice()) conflict.text_type = kConflict;
    if (!pick_anyway) return;
    choice = 1;
  }
  conflict.text = conflict.GetAlternative(choice);
}

}  // namespace quorvex
