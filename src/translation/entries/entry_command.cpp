#include "translation/entries/entry_command.h"

#include <algorithm>
#include <ctime>
#include <optional>
#include <string>

#include "core/numbers/num_str.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "core/time/moment_text.h"
#include "core/time/time_text.h"
#include "dictionary/entry_pieces.h"
#include "document/model/abbreviations.h"
#include "document/model/formats.h"
#include "document/model/text_codes.h"
#include "settings/user_set.h"
#include "translation/entries/command_mnemonics.h"
#include "translation/translation_aids.h"

namespace quorvex {

namespace {

bool NamesFile(TranCode code) {
  return code == TranCode::kInclude || code == TranCode::kCaptionCredit || code == TranCode::kSound;
}

constexpr std::string_view kSpecial = "_/~{}[]%\\";

bool IsSpecial(char c) { return kSpecial.find(c) != std::string_view::npos; }

/// Resolves the escapes: behind a "_", a character stands for itself. In names of files, which
/// users pick from a list, that only holds for characters that would have another meaning.
std::string Unescape(std::string_view text, bool is_file = false) {
  std::string result;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const bool escapes =
        text[i] == '_' && i + 1 < text.size() && (!is_file || IsSpecial(text[i + 1]));
    if (escapes) {
      result += text[++i];
    } else {
      result += text[i] == '~' ? kTieSpace : text[i];
    }
  }
  return result;
}

/// Takes the next part off the command, and returns it without the "/" before it.
std::string TakePart(std::string_view& command) {
  std::size_t end = 1;
  while (end < command.size() && command[end] != '/') end += command[end] == '_' ? 2 : 1;
  end = std::min(end, command.size());
  std::string part(command.substr(1, end - 1));
  command.remove_prefix(end);
  for (std::size_t i = 0; i < part.size(); ++i) {
    if (part[i] == '~') part[i] = kTieSpace;
    if (part[i] == '_') ++i;
  }
  return part;
}

/// The unit before the command: the last one that waits, or else the last one that was written.
const CTranEntry& LastUnit(const TranState& state) {
  const CTranEntry* const waiting = state.LastWaiting();
  return waiting != nullptr ? *waiting : state.previous;
}

class CommandReading {
 public:
  CommandReading(const EntryReader& reader, CTranEntry& unit)
      : reader_(reader),
        state_(reader.state),
        settings_(reader.document.user().settings),
        unit_(unit) {}

  void Read(std::string_view command) {
    if (command.starts_with('/')) {
      while (!command.empty()) ReadPart(TakePart(command));
      CompleteByCode();
    } else {
      ReadPlainForm(std::string(command));
    }
    ChooseByCondition();
    unit_.text = Unescape(unit_.text, NamesFile(unit_.code));
    if (!unit_.space_after) unit_.separator.clear();
    if (has_text_ && unit_.code == TranCode::kNone) unit_.code = TranCode::kText;
  }

  bool expects_plural() const { return expects_plural_; }

 private:
  void ReadPart(std::string part) {
    if (part.empty()) return;
    const char kind = part.front();
    part.erase(0, 1);
    switch (kind) {
      case '"':
        unit_.text = std::move(part);
        has_text_ = true;
        break;
      case '\'':
        unit_.alt_text = unit_.separator = Unescape(part);
        break;
      case '<':
        if (!part.empty()) {
          unit_.lead_text = Unescape(part);
          break;
        }
        unit_.space_before = false;
        if (state_.held.IsNumber() && state_.held.text.empty()) state_.held.space_before = false;
        break;
      case '>':
        if (part.empty()) {
          unit_.space_after = false;
        } else {
          unit_.separator = part == "<" ? LastUnit(state_).separator : Unescape(part);
        }
        break;
      case '|':
        if (!part.empty()) ReadCapitals(part.front());
        break;
      case '?':
        ReadMnemonic(part);
        break;
      default:
        break;
    }
  }

  void ReadCapitals(char mark) {
    switch (mark) {
      case '>':
        unit_.capitalize_next = true;
        break;
      case '<':
        unit_.capitalize_previous = true;
        break;
      case '.':
        unit_.lowercase_next = true;
        break;
      case ',':
        unit_.lowercase_previous = true;
        break;
      case '-':
        unit_.capitalize_next = LastUnit(state_).capitalize_next;
        break;
      default:
        break;
    }
  }

  void ReadMnemonic(const std::string& mnemonic) {
    unit_.code = TranCode::kText;
    if (const auto type = TextTypeOfMnemonic(mnemonic)) {
      unit_.text_type = *type;
      unit_.is_counted = *type != kUntranslated;
      if (*type == kFieldText) unit_.text = '{' + unit_.text + '}';
    } else if (mnemonic.starts_with("IT")) {
      static constexpr std::string_view kMarks = "REFMP";
      const auto mark = mnemonic.size() > 2 ? kMarks.find(mnemonic[2]) : std::string_view::npos;
      if (mark != std::string_view::npos) state_.grammar.register_mark = static_cast<int>(mark);
    } else if (const auto word_class = WordClassOfMnemonic(mnemonic)) {
      unit_.word_class = *word_class;
      expects_plural_ = mnemonic.starts_with("FRM");
    } else {
      unit_.code = CodeOfMnemonic(mnemonic);
    }
    if (!settings_.numbers.ignore_written_numbers) return;
    const bool is_written_number =
        unit_.code == TranCode::kWrittenNumber || unit_.code == TranCode::kOrdinalWord ||
        (unit_.code == TranCode::kDecimalPoint && unit_.text == settings_.numbers.decimal_word);
    if (is_written_number) unit_.code = TranCode::kText;
  }

  void CompleteByCode() {
    switch (unit_.code) {
      case TranCode::kTitle:
        unit_.capitalize_next = true;
        if (settings_.translation.tie_related_items) unit_.separator = kTieSpace;
        break;
      case TranCode::kDecimalPoint:
        if (settings_.numbers.use_number_rules) {
          unit_.kind = UnitKind::kNumber;
          if (unit_.text == ".") unit_.text = settings_.numbers.decimal_symbol;
        } else if (unit_.text == settings_.numbers.decimal_word) {
          unit_.code = TranCode::kText;
        } else {
          unit_.text = settings_.numbers.decimal_symbol;
          unit_.code = TranCode::kGlue;
          unit_.glue = true;
          const std::string& before = LastUnit(state_).text;  // "2.5", but "it was .5"
          unit_.space_before = before.empty() || !IsDigitChar(before.back());
        }
        break;
      case TranCode::kNumberCommand:
        CompleteNumberCommand();
        break;
      case TranCode::kParagraph:
        CompleteParagraph();
        break;
      case TranCode::kDefaultParagraph:
        unit_.code = TranCode::kParagraph;
        unit_.paragraph_format = CTranEntry::kDefaultFormat;
        unit_.space_before = unit_.space_after = false;
        unit_.capitalize_next = true;
        unit_.kind = UnitKind::kParagraph;
        break;
      case TranCode::kMarginParagraph:
      case TranCode::kPrintCommand:
        unit_.space_before = unit_.space_after = false;
        break;
      case TranCode::kGlue:
        CompleteGlue();
        break;
      case TranCode::kTabStop:
        unit_.text = static_cast<char>(kTab);
        break;
      case TranCode::kTimeText:
        unit_.code = TranCode::kText;
        unit_.text = TimeText(unit_.text);
        break;
      default:
        break;
    }
  }

  void CompleteParagraph() {
    const auto colon = unit_.text.find(':');
    const std::string name = unit_.text.substr(0, colon);
    unit_.text.erase(0, colon == std::string::npos ? colon : colon + 1);
    const CEngDoc& document = reader_.document;
    int format = FindPghFormatByName(document, StdStringToWString(name));
    if (format < 0) format = FindPghFormatByName(document, StdStringToWString(Unescape(name)));
    unit_.paragraph_format = std::max(format, 0);
    const int base = document.GetPghFormat(unit_.paragraph_format).base;
    unit_.space_before = unit_.space_after = false;
    unit_.capitalize_next = base != kPghFixed && base != kPghCaption;
    if (unit_.paragraph_format != 0) unit_.kind = UnitKind::kParagraph;
  }

  void CompleteGlue() {
    std::string& text = unit_.text;
    if (text.find('*') != std::string::npos) {
      unit_.code = TranCode::kNothing;
      state_.letter_template = std::exchange(text, {});
      state_.template_used = false;
    } else {
      unit_.glue = true;
      if (!state_.letter_template.empty() && text.size() == 1) text = FillLetterTemplate(text[0]);
      if (text.size() > 1 && text.front() == '-') {
        text.erase(0, 1);
        unit_.dash = '-';
      }
    }
    unit_.separator = " ";
  }

  std::string FillLetterTemplate(char letter) {
    const std::string& form = state_.letter_template;
    if (form.find('|') != std::string::npos) letter = ToUpperChar(letter);
    if (form.find('<') != std::string::npos) letter = ToLowerChar(letter);
    state_.template_used = true;
    std::string text;
    for (const char c : form) {
      if (c != '|' && c != '<') text += c == '*' ? letter : c;
    }
    return text;
  }

  void CompleteNumberCommand() {
    CTranEntry& held = state_.held;
    CTranEntry& previous = state_.previous;
    const std::string text = std::exchange(unit_.text, {});
    if (!settings_.numbers.use_number_rules) {
      unit_.code = TranCode::kNothing;  // the words beside it meet as if it weren't there
      return;
    }
    unit_.kind = UnitKind::kNumber;
    const int form = ReadNumberFormat(text);
    unit_.number_format = form;
    if (text.ends_with('>')) state_.sticky_number_format = form;

    if (state_.conflict.IsWaiting()) {
      unit_.separator = std::exchange(state_.conflict.separator, {});
      return;
    }
    if (!held.IsWaiting()) {
      if (previous.separator == "  ") {
        unit_.space_after = false;
      } else {
        unit_.separator = std::exchange(previous.separator, {});
      }
    } else {
      const bool keeps_own = form == CTranEntry::kNoNumberFormat || form == CNumStr::kOrdinal ||
                             held.number_format == CNumStr::kMoney;
      if (!keeps_own) held.number_format = form;
      if (form != CTranEntry::kNoNumberFormat) state_.number_format = form;
      if (held.IsNumber()) {
        if (!held.text.empty()) {
          if (settings_.translation.tie_related_items) unit_.separator += kTieSpace;
          held.separator.clear();
          unit_.space_before = false;
        }
        return;
      }
      unit_.separator = std::exchange(held.separator, {});
    }
    unit_.capitalize_next = previous.capitalize_next;
    unit_.lowercase_next = previous.lowercase_next;
  }

  int ReadNumberFormat(std::string_view text) {
    if (text.ends_with('>')) text.remove_suffix(1);
    if (text.empty()) return unit_.number_format;
    const char option = text.size() > 1 ? ToUpperChar(text[1]) : '\0';
    switch (const char kind = text.front()) {
      case 'Q':
        unit_.group_digits = true;
        return CNumStr::kQuantity;
      case 'M': {
        const auto& currencies = settings_.numbers.currencies;
        for (std::size_t i = 0; i < currencies.size(); ++i) {
          if (text.size() < 2 || currencies[i].code != text.substr(1)) continue;
          state_.currency = static_cast<int>(i);
          break;
        }
        return CNumStr::kMoney;
      }
      case 'O':
        return CNumStr::kOrdinal;
      case 'R':
        return CNumStr::kRoman;
      case 'G':
        return CNumStr::kGeneric;
      case 'P':
        return CNumStr::kPhone;
      case 'S':
        return CNumStr::kSocialSecurity;
      case 'Z':
        return CNumStr::kZipCode;
      case 'T':
        return CNumStr::kTime;
      case 'D':
        state_.month_names = option != 'M';
        if (option == 'O') return CNumStr::kOrdinalDayAndYear;
        return option == 'Y' ? CNumStr::kDayAndYear : CNumStr::kDate;
      case 'r':
        return CNumStr::kSmallRoman;
      case 'W':
        state_.number_style = CNumStr::kWrittenOut;
        return unit_.number_format;
      case 'N':
        state_.number_style = CNumStr::kNumerals;
        return unit_.number_format;
      default:
        if (kind >= '1' && kind <= '9') return CNumStr::kFirstTemplate + kind - '1';
        return unit_.number_format;
    }
  }

  /// Fills a form with the time of the stroke on the day of the transcript; in a live session, with
  /// the present time, unless the stroke comes late.
  std::string TimeText(std::string form) const {
    const StrokeTime& stroke = unit_.time.time;
    std::time_t day = GetUnixTime();
    if (!reader_.live) {
      day = WideTextToInt64(reader_.document.GetInfoString(DocInfoKey::kDateTime));
    } else if (reader_.is_late && TimeBytesToMs(stroke) > GetTimeOfDayMs() + kDayMs / 24) {
      day -= kDayMs / 1000;  // it was yesterday: no clock is set back that far
    }
    std::tm local = LocalTime(day);
    if (!reader_.live || reader_.is_late) {
      local.tm_hour = std::min<int>(stroke.hour, 23);
      local.tm_min = std::min<int>(stroke.minute, 59);
      local.tm_sec = std::min<int>(stroke.second, 59);
    }
    ReplaceAll(form, "%o", GetEndingOfDay(local.tm_mday));
    return FormatDateTimeText(form, local);
  }

  void ReadPlainForm(std::string text) {
    const bool joins_before = text.starts_with('^');
    if (joins_before) {
      unit_.code = TranCode::kSuffix;
      unit_.space_before = false;
    }
    if (text.ends_with('^')) {
      unit_.space_after = false;
      if (joins_before) {
        unit_.code = TranCode::kCommaMark;
        text = text.size() > 2 ? text.substr(1, text.size() - 2) : std::string();
      } else {
        unit_.code = TranCode::kPrefix;
        unit_.kind = UnitKind::kPrefix;
      }
    }
    unit_.text = std::move(text);
  }

  /// "[.]The[]the" is "The" behind a period and "the" elsewhere.
  void ChooseByCondition() {
    std::string& text = unit_.text;
    const std::string all = text;
    unit_.takes_comma_away = text.starts_with('[') && text.find("[.]") != std::string::npos;
    while (text.starts_with('[')) {
      const auto end = text.find(']');
      if (end == std::string::npos) return;  // it only looked like a condition
      const bool holds = MatchesBefore(text.substr(1, end - 1), all);
      text.erase(0, end + 1);
      const auto next = text.find('[');
      if (next != std::string::npos) text = holds ? text.substr(0, next) : text.substr(next);
      if (holds) return;
    }
  }

  bool MatchesBefore(const std::string& condition, const std::string& text) const {
    if (state_.conflict.IsWaiting()) return false;
    const bool is_mark = !condition.empty() && IsClosingPunctuation(condition.front());
    const bool awaits_number = state_.held.text.empty() && !state_.held.IsParagraph();  // "No."
    if (state_.held.IsWaiting() && !awaits_number) {
      return state_.held.text.ends_with(condition) ||
             (is_mark && condition.front() != '-' && state_.held.kind == UnitKind::kParagraph);
    }
    const std::string before = TextBefore();
    const bool is_soft_mark = text.find(',') != std::string::npos;
    // A comma stands behind "Inc.", too.
    const bool is_of_word =
        is_soft_mark && condition == "." && reader_.at && FollowsAbbreviation(*reader_.at);
    if (!is_of_word && before.ends_with(condition)) return true;
    if (!is_mark) return false;
    if (is_soft_mark && !FollowsWords(before)) return true;
    return reader_.at && reader_.at->GetParagraph().text().IsBlank();
  }

  /// The text before the command: that of the last unit, or, when that wrote nothing, the last
  /// character in the transcript.
  std::string TextBefore() const {
    const bool looks_back =
        state_.previous.text.empty() && reader_.at && !reader_.at->IsAtParagraphTextStart();
    if (!looks_back) return state_.previous.text;
    return WStringToStdString(std::u16string(1, reader_.at->GetPreviousChar()));
  }

  /// Whether words stand before the command: not where a sentence, a quotation or a bracket begins.
  bool FollowsWords(std::string_view before) const {
    const CTranEntry& previous = state_.previous;
    const bool has_opened =
        previous.separator.empty() && !before.empty() && IsOpeningMark(before.back());
    return !state_.sentence_begins && previous.code != TranCode::kTerminalMark && !has_opened;
  }

  const EntryReader& reader_;
  TranState& state_;
  const UserSettings& settings_;
  CTranEntry& unit_;
  bool has_text_ = false;
  bool expects_plural_ = false;
};

/// Tells digits, and digits with the ending of an ordinal number, from other text.
TranCode CodeOfText(std::string_view text, const NumberSettings& numbers) {
  if (text.empty() || !IsDigitChar(text.front())) return TranCode::kText;
  const auto digits = static_cast<std::size_t>(
      std::count_if(text.begin(), text.end(), [](char c) { return IsDigitChar(c); }));
  if (digits == text.size()) return TranCode::kDigits;
  const auto& suffixes = numbers.ordinal_suffixes;
  const bool is_ordinal =
      std::find(suffixes.begin(), suffixes.end(), text.substr(digits)) != suffixes.end();
  return is_ordinal ? TranCode::kOrdinalDigits : TranCode::kText;
}

CTranEntry NewUnit(const CTranEntry& from, const UserSettings& settings) {
  CTranEntry unit;
  unit.time = from.time;
  unit.text_type = from.text_type;
  unit.takes_hidden_place = from.takes_hidden_place;
  unit.group_digits = settings.numbers.currency_comma;
  return unit;
}

}  // namespace

std::string NameInCommand(std::string_view name) {
  std::string escaped;
  for (std::size_t i = 0; i < name.size(); ++i) {
    const bool is_mere_letter = name[i] == '_' && i + 1 < name.size() && !IsSpecial(name[i + 1]);
    if (IsSpecial(name[i]) && !is_mere_letter) escaped += '_';
    escaped += name[i];
  }
  return escaped;
}

CTranEntry EntryReader::ReadCommand(std::string_view command, const CTranEntry& from) const {
  CTranEntry unit = NewUnit(from, document.user().settings);
  const int flags = state.grammar.flags;
  CommandReading reading(*this, unit);
  reading.Read(command);
  if (aids) aids->ApplyGrammar(unit, state);
  if (reading.expects_plural()) state.grammar.flags = flags | 1;
  return unit;
}

CTranEntry EntryReader::ReadText(std::string_view text, const CTranEntry& from) const {
  const NumberSettings& numbers = document.user().settings.numbers;
  CTranEntry unit = NewUnit(from, document.user().settings);
  unit.text = text;
  unit.number_format = state.sticky_number_format;
  unit.code = CodeOfText(text, numbers);
  unit.glue = unit.code == TranCode::kDigits && numbers.glue_num;
  if (aids) aids->ApplyGrammar(unit, state);
  return unit;
}

CTranEntry ReadEntryCommand(std::string_view command, const CEngDoc& document) {
  TranState state = TranState::AtStart(document.user());
  return EntryReader{.state = state, .document = document}.ReadCommand(command);
}

}  // namespace quorvex
