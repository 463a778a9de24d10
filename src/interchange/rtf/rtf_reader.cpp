#include "interchange/rtf/rtf_reader.h"

#include <algorithm>
#include <map>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/model/print_command.h"
#include "interchange/rtf/rtf_header.h"
#include "interchange/rtf/rtf_label.h"
#include "interchange/rtf/rtf_scanner.h"
#include "interchange/transcripts/speech_labels.h"

namespace quorvex {
namespace {

constexpr std::size_t kLongestLabel = 50;
constexpr std::size_t kDeepestGroup = 1000;
constexpr int kFormatOfNamelessSpeaker = kFirstUserStyle + 7;
constexpr int kWidestTabStop = 32'000;

/// The user may have made quoted questions and answers of his own styles. Their "Q." and "A." would
/// stand before text that is neither.
int WithoutOwnLabel(int format, const std::vector<PghFormatData>& formats) {
  const bool is_labelled =
      format > kFirstUserStyle && format < std::ssize(formats) && formats[format].label != 0;
  return is_labelled ? kFixedFormat : format;
}

std::optional<int> FormatOfStyleName(std::string_view style,
                                     const std::vector<PghFormatData>& formats) {
  // The file may be a transcript of ours, with our own names. Headers and footers don't count, so
  // that no text vanishes in what another system calls a header.
  for (int format = 0; format < std::ssize(formats); ++format) {
    const bool is_text = formats[format].base != kPghHeader && formats[format].base != kPghFooter;
    if (is_text && style == MapStyleName(formats[format].name) + ";") return format;
  }
  // A beginning with a semicolon is the whole name.
  static constexpr std::pair<std::string_view, int> kBeginnings[] = {
      {"QUESTION", kQuestionFormat},
      {"Q;", kQuestionFormat},
      {"ANSWER", kAnswerFormat},
      {"A;", kAnswerFormat},
      {"NORMAL;", kFixedFormat},
      {"COLLOQUY", kSpeakerFormat},
      {"SPEAKER;", kSpeakerFormat},
      {"CONTIN;", kSpeakerContinuation},
      {"CONTIN 1;", kSpeakerContinuation},
      {"CONTIN COL;", kSpeakerContinuation},
      {"CONTIN Q;", kQuestionContinuation},
      {"CONTIN A;", kAnswerContinuation},
      {"INDEX", kFirstUserStyle + 2},
      {"QUOTED", kFirstUserStyle + 3},
      {"PAREN;", kParentheticalFormat},
      {"PAREN 1;", kParentheticalFormat},
      {"PARENTHETICAL;", kParentheticalFormat},
      {"PAREN 2;", kFirstUserStyle + 4},
      {"CENTERED;", kCenteredFormat},
  };
  const std::string name = ToUpperCase(style);
  for (const auto& [beginning, format] : kBeginnings) {
    if (name.starts_with(beginning)) return WithoutOwnLabel(format, formats);
  }
  for (int number = 1; number <= 8; ++number) {
    if (name == "NORMAL " + IntToString(number) + ";") {
      return WithoutOwnLabel(kFirstUserStyle + number, formats);
    }
  }
  return std::nullopt;
}

/// Word processors have blanks of many widths.
bool IsBlank(char16_t c) {
  return c == u' ' || c == kLockSpace || c == kTab || c == u'\u00A0' ||
         (c >= u'\u2000' && c <= u'\u200A') || c == u'\u202F';
}

/// A label without its indent, which other systems make of blanks and tabs, and ours has in the
/// paragraph's format.
std::u16string_view BehindIndent(std::u16string_view label) {
  return {std::ranges::find_if_not(label, IsBlank), label.end()};
}

/// The time with the fields that the text has, from "hour:minute:second:frame". Fields that are
/// left out in front stay as they were.
StrokeTime WithFields(StrokeTime time, std::string_view text) {
  const std::vector<std::string> fields = SplitString(text, ':');
  std::uint8_t* const parts[] = {&time.hundredths, &time.second, &time.minute, &time.hour};
  for (std::size_t i = 0; i < std::min(fields.size(), std::size(parts)); ++i) {
    const int value = StringToInt(fields[fields.size() - 1 - i]);
    *parts[i] = i == 0 ? FramesToHundredths(value) : static_cast<std::uint8_t>(value);
  }
  return time;
}

class RtfReader {
 public:
  RtfReader(std::string_view rtf, const RtfReading& options, ImportedTranscript& into)
      : scanner_(rtf), options_(options), into_(into), labels_(into.header()) {}

  void Read(Progress& progress);

 private:
  /// What the characters of a group are.
  enum class Mode { kText, kIgnored, kSteno, kStyleSheet, kSystem, kConflict, kField };

  struct Group {
    Mode mode = Mode::kText;
    int format = kFixedFormat;  ///< of new paragraphs; kFixedFormat except in a header or footer
    bool is_hidden = false;     ///< the group's text is a note or was taken out
    bool is_label = false;
  };

  Group& group() { return groups_.back(); }
  void OpenGroup();
  void CloseGroup();
  void ReadCharacter(char16_t c);
  void HandleWord(const RtfToken& token);
  void HandleCreKeyword(std::string_view word, int number);
  void HandleRtfKeyword(std::string_view word, int number);
  std::string ReadTime(int first_field);

  void BeginParagraph(int format);
  void BeginStyled(int format);
  void EndHeaderOrFooter();
  void ApplyStyle(int style);
  void SetSpacing(std::optional<int> spacing);
  void AddPrintCommand(int command, int argument);
  void InsertText(std::u16string_view text);

  void BeginStrokes();
  void EndStrokes();
  void EndOutline();
  void AttachStrokes(bool began_paragraph);
  bool IsOurs() const { return system_.starts_with("Quorvex"); }

  void BeginLabel();
  void ForgetIndent();
  void AddToLabel(char16_t c);
  void AddToStart(char16_t c);
  void EndLabel();
  void FollowLabel();
  std::u16string_view GetOwnLabel();
  void LabelToText();
  bool IsSpeaker() { return into_.format().base == kPghSpeaker; }

  RtfScanner scanner_;
  const RtfReading& options_;
  ImportedTranscript& into_;
  const SpeechLabels labels_;
  std::vector<Group> groups_{1};
  std::string collected_;  ///< steno, a field, the name of a style or of the system
  std::string system_;
  int style_ = 0;  ///< that is being defined
  std::map<int, int> formats_;
  bool is_style_unknown_ = false;  ///< of the last paragraph

  int type_ = kPlainText;
  bool conflict_has_brackets_ = false;
  bool just_split_ = true;
  bool speaker_may_follow_ = false;
  bool is_behind_label_ = false;   ///< nothing but blanks so far
  bool begins_paragraph_ = false;  ///< the next text does: a header or a table's cell has ended
  bool is_blank_line_ = false;     ///< the next "par" only adds double spacing
  int format_behind_header_ = kFixedFormat;
  bool is_page_number_ = false;  ///< the result that follows is that of a page number's field
  std::optional<int> spacing_;
  std::optional<std::u16string> label_;  ///< while one is being collected
  ParagraphTime time_;
  std::vector<ParagraphUnit> strokes_;  ///< wait for their text
  std::size_t last_strokes_ = 0;        ///< where those of the last group begin
};

// Groups ------------------------------------------------------------------------------------------

void RtfReader::Read(Progress& progress) {
  constexpr int kTokensAStep = 4096;
  progress.SetRange(0, std::ssize(scanner_.rest()));
  for (int count = 0; groups_.size() <= kDeepestGroup; ++count) {
    if (count % kTokensAStep == 0 && !progress.Advance(std::int64_t(scanner_.place()))) break;
    const RtfToken token = scanner_.Next();
    if (token.kind == RtfToken::kEnd || (token.kind == RtfToken::kClose && groups_.size() == 1)) {
      scanner_.TakeWhile(" }");
      into_.stopped_short = groups_.size() > 1 || !scanner_.rest().empty();
      break;
    }
    const bool is_in_word = token.kind == RtfToken::kCharacter && token.character > u' ';
    if (type_ == kUntranslated && !is_in_word) type_ = kPlainText;
    if (token.kind == RtfToken::kOpen) OpenGroup();
    if (token.kind == RtfToken::kClose) CloseGroup();
    if (token.kind == RtfToken::kIgnorable) group().mode = Mode::kIgnored;
    if (token.kind == RtfToken::kWord) HandleWord(token);
    if (token.kind == RtfToken::kCharacter) ReadCharacter(token.character);
  }
  if (groups_.size() > kDeepestGroup) into_.stopped_short = true;
  LabelToText();
  AttachStrokes(false);
  into_.DropLastIfEmpty();
}

void RtfReader::OpenGroup() {
  groups_.push_back({group().mode, group().format, group().is_hidden});
  if (group().mode != Mode::kStyleSheet) return;
  style_ = 0;
  collected_.clear();
}

void RtfReader::CloseGroup() {
  const Group closed = group();
  groups_.pop_back();
  if (closed.is_label) EndLabel();
  if (closed.format != group().format) EndHeaderOrFooter();
  if (closed.mode == Mode::kSteno) EndStrokes();
  if (closed.mode == Mode::kConflict) type_ = kPlainText;
  if (closed.mode == Mode::kField && group().mode == Mode::kText) {
    is_page_number_ = ToUpperCase(TrimBlanks(collected_) + " ").starts_with("PAGE ");
    if (is_page_number_) InsertText(u"{P");
  }
  if (closed.mode == Mode::kStyleSheet) {
    const auto format = FormatOfStyleName(TrimBlanks(collected_), into_.header().formats);
    // Whoever has written a file of ours may have given the usual formats other names.
    const bool is_usual = IsOurs() && style_ < kFirstUserStyle;
    if (format || is_usual) formats_[style_] = format.value_or(style_);
    collected_.clear();
  }
}

void RtfReader::ReadCharacter(char16_t c) {
  if (c == u'\u00A0') c = kLockSpace;  // some write it in place of "\~"
  switch (group().mode) {
    case Mode::kText:
      if (group().is_hidden || (is_behind_label_ && IsBlank(c))) return;
      is_behind_label_ = false;
      if (group().is_label && IsBlank(c)) c = u' ';  // it only leads to the next part
      return label_ ? AddToLabel(c) : InsertText({&c, 1});
    case Mode::kSteno:
    case Mode::kField:
    case Mode::kStyleSheet:
      collected_ += static_cast<char>(WideToByte(c));
      return;
    case Mode::kSystem:
      system_ += static_cast<char>(WideToByte(c));
      return;
    case Mode::kConflict:
      if (c == u'[') conflict_has_brackets_ = true;
      return;
    case Mode::kIgnored:
      return;
  }
}

// Control words -----------------------------------------------------------------------------------

void RtfReader::HandleWord(const RtfToken& token) {
  const std::string_view word = token.word;
  const int number = token.number;
  const bool is_in_header = group().format != kFixedFormat;
  if (word == "fldinst" && is_in_header) {
    group().mode = Mode::kField;
    collected_.clear();
  } else if (BeginsIgnoredGroup(word) || (word == "fldrslt" && is_in_header && is_page_number_)) {
    group().mode = Mode::kIgnored;
  } else if (word.starts_with("cx")) {
    HandleCreKeyword(word.substr(2), number);
  } else if (word == "nofpages") {
    into_.pages = number;
  } else if (group().mode == Mode::kStyleSheet && word == "s") {
    style_ = number;
  } else if (word == "tx" && group().mode != Mode::kIgnored) {
    if (number > 0 && number < kWidestTabStop) into_.tab_stops.push_back(number);
  } else if (word == "v" || word == "deleted" || word == "plain") {
    group().is_hidden = word != "plain" && token.TurnsOn();
  } else if (group().mode == Mode::kText) {
    HandleRtfKeyword(word, number);
  }
}

std::string RtfReader::ReadTime(int first_field) {
  const std::string rest = scanner_.TakeWhile("0123456789:");
  return (rest.empty() || rest.front() == ':' ? IntToString(first_field) : "") + rest;
}

void RtfReader::HandleCreKeyword(std::string_view word, int number) {
  if (word == "s") {
    BeginStrokes();
  } else if (word == "t") {
    time_.time = WithFields(time_.time, ReadTime(number));
  } else if (word == "e") {
    time_.elapsed = TimeBytesToMs(WithFields(MsToTimeBytes(time_.elapsed), ReadTime(number)));
  } else if (word == "system") {
    group().mode = Mode::kSystem;
  } else if (word == "a") {
    BeginLabel();
  } else if (word == "linenum" || word == "pagenum") {
    AddPrintCommand(number == 0 ? kOmitElements : kResumeElements,
                    word == "linenum" ? kOmitLineNumbers : kOmitPageNumber);
  } else if ((word == "single" || word == "double") && group().mode == Mode::kText) {
    SetSpacing(word == "single" ? 1 : 2);
  } else if (word == "un") {
    type_ = kUntranslated;
  } else if (word == "conf") {
    group().mode = Mode::kConflict;
    conflict_has_brackets_ = false;
    type_ = kConflict;
  } else if (word == "c") {
    if (conflict_has_brackets_) {
      InsertText(u"\\");
    } else if (type_ == kConflict) {
      type_ = kUserSelected;  // only decided ones have no brackets
    }
    group().mode = Mode::kText;
  } else if (word == "blankline") {
    is_blank_line_ = true;
  } else if (word == "ds" && type_ == kConflict) {
    InsertText(u"^");
  }
}

void RtfReader::HandleRtfKeyword(std::string_view word, int number) {
  if (word == "par") {
    if (!std::exchange(is_blank_line_, false)) BeginParagraph(group().format);
  } else if (word == "cell" || word == "row" || word == "sect" || word == "column") {
    begins_paragraph_ = begins_paragraph_ || into_.HasText();
  } else if (word == "footnote") {
    InsertText(u" ");  // it isn't part of the word that it explains
  } else if (word == "chpgn" && group().format != kFixedFormat) {
    InsertText(u"{P");
  } else if (word == "pard") {
    spacing_.reset();
  } else if (word == "s" || word == "line") {
    ApplyStyle(number);
  } else if (word == "stylesheet") {
    group().mode = Mode::kStyleSheet;
  } else if (word == "pagebb" || word == "page") {
    AddPrintCommand(kPageBreak, 0);
  } else if (word == "pgnstarts") {
    AddPrintCommand(kNewPageNumber, number);
  } else if (word == "header" || word == "headerr" || word == "footer" || word == "footerr") {
    group().format = word.starts_with("header") ? kHeaderFormat : kFooterFormat;
    if (into_.IsLastEmpty()) {
      // It stands in front of the paragraph that has been opened for the text behind it.
      format_behind_header_ = into_.attributes().format;
      just_split_ = true;
    }
    BeginStyled(group().format);
  }
}

// Paragraphs --------------------------------------------------------------------------------------

void RtfReader::BeginParagraph(int format) {
  LabelToText();
  EndOutline();
  into_.attributes();  // makes the paragraph that ends here, though it be empty
  into_.BeginParagraph(format);
  into_.attributes().time = time_;
  just_split_ = true;
  speaker_may_follow_ = begins_paragraph_ = is_behind_label_ = is_style_unknown_ = false;
  format_behind_header_ = kFixedFormat;
  type_ = kPlainText;
}

void RtfReader::BeginStyled(int format) {
  LabelToText();
  if (!just_split_ || into_.HasText()) BeginParagraph(format);
  just_split_ = false;
  into_.SetFormat(format);
  into_.attributes().time = time_;
  AttachStrokes(true);
}

/// The testimony behind a header or footer must not become part of it.
void RtfReader::EndHeaderOrFooter() {
  begins_paragraph_ = !just_split_ || into_.HasText();
  if (!begins_paragraph_) into_.SetFormat(kFixedFormat);
}

void RtfReader::ApplyStyle(int style) {
  if (group().format != kFixedFormat) {
    if (into_.HasText()) BeginParagraph(group().format);
    return;
  }
  const auto known = formats_.find(style);
  const int format = known == formats_.end() ? kFixedFormat : known->second;
  // One system names the style Normal first and then the real one.
  if (system_.starts_with("Premier Power") && into_.attributes().format == kFixedFormat) {
    just_split_ = just_split_ || format != kFixedFormat;
  }
  BeginStyled(format);
  is_style_unknown_ = known == formats_.end();
  SetSpacing(spacing_);
  // Without a group of its own, the label is the start of the text.
  if (format == kSpeakerFormat || format == kQuestionFormat || format == kAnswerFormat) {
    label_.emplace();
  }
}

void RtfReader::SetSpacing(std::optional<int> spacing) {
  spacing_ = spacing;
  if (spacing) into_.attributes().spacing = static_cast<std::uint16_t>(*spacing);
}

void RtfReader::AddPrintCommand(int command, int argument) {
  if (command == kPageBreak && into_.HasText()) BeginParagraph(group().format);
  into_.PutPrintCommandInFront(command, argument);
}

void RtfReader::InsertText(std::u16string_view text) {
  if (text.empty() || (begins_paragraph_ && text == u" ")) return;
  if (begins_paragraph_) BeginParagraph(format_behind_header_);
  AttachStrokes(false);
  into_.AddText(text, type_);
}

// Strokes -----------------------------------------------------------------------------------------

void RtfReader::BeginStrokes() {
  ForgetIndent();
  if (label_ && into_.attributes().format == kSpeakerFormat) {
    speaker_may_follow_ = label_->empty();
    into_.attributes().format = kSpeakerContinuation;
    LabelToText();
  }
  EndLabel();
  group().mode = Mode::kSteno;
  collected_.clear();
}

void RtfReader::EndStrokes() {
  EndOutline();
  type_ = collected_.empty() ? kTypedText : kPlainText;
  // Steno is written in the English order whatever the keyboard; dictation is spelled out.
  const LayoutId spelling = options_.layout == kTextLayout ? kTextLayout : kStandardLayout;
  const std::string keys = StenoTextToKeys(std::exchange(collected_, {}), spelling);
  if (!keys.empty()) last_strokes_ = strokes_.size();
  for (std::size_t i = 0; i < StrokeCount(keys); ++i) {
    strokes_.emplace_back(
        TimedStroke{{0, options_.layout, KeysAt(keys, i)}, time_.time, time_.elapsed});
  }
}

/// In our own files, strokes that have no text are no part of the next word.
void RtfReader::EndOutline() {
  if (!IsOurs() || just_split_) return;
  into_.AddStrokes(strokes_, false);
  strokes_.clear();
}

void RtfReader::AttachStrokes(bool began_paragraph) {
  // In files of others, the time of strokes may stand behind them.
  for (std::size_t i = last_strokes_; i < strokes_.size() && !IsOurs(); ++i) {
    strokes_[i].time = time_.time;
    strokes_[i].milliseconds = time_.elapsed;
  }
  into_.AddStrokes(strokes_, began_paragraph);
  strokes_.clear();
}

// Labels ------------------------------------------------------------------------------------------

void RtfReader::BeginLabel() {
  if (std::exchange(speaker_may_follow_, false) && !into_.HasText()) {
    into_.attributes().format = kSpeakerFormat;
  }
  ForgetIndent();
  LabelToText();
  label_.emplace();
  group().mode = Mode::kText;
  group().is_label = true;
}

/// Drops the indent in front of a label. If it became text, the label behind it would be text, too.
void RtfReader::ForgetIndent() {
  if (label_ && BehindIndent(*label_).empty()) label_->clear();
}

void RtfReader::AddToLabel(char16_t c) {
  if (!group().is_label && !IsSpeaker()) return AddToStart(c);
  *label_ += IsBlank(c) ? u' ' : c;
  // Names hold blanks and periods: "MR. KIRBY.  " ends where the whole pad stands.
  const std::u16string& pad = options_.speaker_pad;
  const std::size_t end = c == u':' ? 1 : pad.size() > 1 && label_->ends_with(pad) ? pad.size() : 0;
  if (end > 0 && IsSpeaker()) {
    const std::u16string_view name = BehindIndent({label_->data(), label_->size() - end});
    into_.SetLabel(name.substr(0, name.find_last_not_of(u' ') + 1));
    label_.reset();
    is_behind_label_ = true;
  } else if (label_->size() > kLongestLabel) {
    IsSpeaker() ? LabelToText() : EndLabel();
  }
}

/// Takes a character at the start of a question or an answer. These bring their label along, so one
/// in the text is dropped: "Q.", a tab, "Did you". Some files have a tab in front of it, too.
void RtfReader::AddToStart(char16_t c) {
  std::u16string start(BehindIndent(*label_));
  const bool has_mark = !start.empty() && !IsLetter(start.back());
  const std::u16string_view own = GetOwnLabel();
  if (IsBlank(c) && (has_mark || (c == kTab && !start.empty())) && MayBecomeLabel(start, own)) {
    label_.reset();
    is_behind_label_ = true;
    return;
  }
  *label_ += c;
  if (!start.empty() || !IsBlank(c)) start += c;
  if (type_ != kPlainText || !MayBecomeLabel(start, own)) LabelToText();
}

/// The label that the paragraph has by its format.
std::u16string_view RtfReader::GetOwnLabel() {
  const auto& labels = into_.header().labels;
  const auto own = static_cast<std::size_t>(into_.format().label);
  return own < labels.size() ? std::u16string_view(labels[own]) : std::u16string_view();
}

void RtfReader::EndLabel() {
  if (is_style_unknown_ && label_ && !into_.HasText()) FollowLabel();
  if (!label_) return;
  if (label_->empty() && !IsSpeaker()) return label_.reset();
  const std::u16string name = label_->substr(0, label_->find_last_not_of(u' ') + 1);
  const int format = into_.attributes().format;
  const bool is_own = GetOwnLabel() == name;
  const bool labels_itself = is_own || format == kQuestionFormat || format == kAnswerFormat;
  const bool is_name = options_.speaker_pad.empty() || label_->ends_with(options_.speaker_pad) ||
                       name.ends_with(u':');
  const bool is_label = !into_.HasText();
  // A label that ends in blanks has brought them along, and further ones are text.
  const bool blanks_follow = IsSpeaker() || !label_->ends_with(u' ');
  if (labels_itself && is_label) {
    const std::u16string words = *std::exchange(label_, std::nullopt);
    const std::u16string_view given = BehindIndent(words);
    const std::size_t length =
        std::max(labels_.MeasureQuestion(given), labels_.MeasureAnswer(given));
    if (!is_own) {
      InsertText(length > 0 ? BehindIndent(given.substr(length)) : WordsBehindGivenLabel(words));
    }
  } else if ((format == kByLineSQFormat || format == kByLineQSFormat) && is_label) {
    into_.SetLabel(*std::exchange(label_, std::nullopt));
  } else if (IsSpeaker() && is_name && is_label) {
    into_.SetLabel(BehindIndent(name));
    label_.reset();
  } else {
    if (format == kSpeakerFormat && is_label) into_.SetFormat(kFormatOfNamelessSpeaker);
    LabelToText();
  }
  is_behind_label_ = is_label && blanks_follow && !into_.HasText();
}

/// Lets the label tell who speaks where the style's name doesn't, as in other languages.
void RtfReader::FollowLabel() {
  const std::u16string label = std::u16string(BehindIndent(*label_)) + u"  ";
  const std::u16string_view speaker = FindSpeaker(label);
  const int format = labels_.MeasureQuestion(label) > 0 ? kQuestionFormat
                     : labels_.MeasureAnswer(label) > 0 ? kAnswerFormat
                     : speaker.empty()                  ? kFixedFormat
                     : IsByLine(speaker)                ? kByLineSQFormat
                                                        : kSpeakerFormat;
  if (format == kFixedFormat) return;
  into_.SetFormat(format);
  SetSpacing(spacing_);
  if (format != kSpeakerFormat) return;
  into_.SetLabel(speaker);
  label_.reset();
  is_behind_label_ = true;
}

void RtfReader::LabelToText() {
  if (label_) InsertText(*std::exchange(label_, std::nullopt));
}

}  // namespace

void ReadRtfTranscript(std::string_view rtf, const RtfReading& options, ImportedTranscript& into,
                       Progress& progress) {
  const std::size_t start = rtf.find("{\\rtf");
  if (start != npos) RtfReader(rtf.substr(start), options, into).Read(progress);
}

}  // namespace quorvex
