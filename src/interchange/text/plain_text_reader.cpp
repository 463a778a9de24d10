#include "interchange/text/plain_text_reader.h"

#include <algorithm>

#include "core/language/language_rules.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "interchange/text/escaped_text.h"
#include "interchange/text/page_lines.h"
#include "interchange/text/running_titles.h"
#include "interchange/transcripts/speech_labels.h"

namespace quorvex {
namespace {

constexpr std::u16string_view kBlanksAndDigits = u" 0123456789";

std::u16string_view WithoutIndent(std::u16string_view text) {
  return text.substr(std::min(text.find_first_not_of(u' '), text.size()));
}

/// Whether the last word has a period of its own behind which a name follows: "Mr.", "People v."
bool EndsBeforeName(std::u16string_view text) {
  constexpr std::u16string_view kBeforeNames[] = {u"Mr.",   u"Mrs.", u"Ms.",  u"Messrs.", u"Dr.",
                                                  u"Prof.", u"Hon.", u"Rev.", u"Capt.",   u"Lt.",
                                                  u"Sgt.",  u"St.",  u"v.",   u"vs."};
  return std::ranges::count(kBeforeNames, text.substr(text.rfind(u' ') + 1)) > 0;
}

bool EndsSentence(std::u16string_view text) {
  if (EndsBeforeName(text)) return false;
  const std::size_t last = text.find_last_not_of(u" \"“”»«");
  return last != npos && IsOneOf(text[last], u".?:");
}

/// Closes up marks with the word before them: "Yes , sir" loses its blank, "a .45" doesn't. French
/// has one there, which ties the mark to its word, and within its quotation marks.
std::u16string WithMarksClosedUp(std::u16string_view text) {
  const bool is_french = GetLanguageRules().language == kFrench;
  std::u16string closed;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const char16_t c = text[i];
    const bool begins_word =
        i + 1 < text.size() && (IsDigitChar(text[i + 1]) || IsLetter(text[i + 1]));
    const bool is_mark = IsOneOf(c, u".,?!;:") && !begins_word;
    const bool is_tied = is_french && (is_mark ? !IsOneOf(c, u".,") : c == u'»');
    if ((is_mark || is_tied) && closed.ends_with(u' ')) {
      closed.pop_back();
      if (is_tied) closed += kLockSpace;
    }
    closed += is_french && c == u' ' && closed.ends_with(u'«') ? kLockSpace : c;
  }
  return closed;
}

/// Whether a question, an answer or somebody's speech begins with the line.
bool BeginsSpeech(std::u16string_view text, const SpeechLabels& labels) {
  return labels.MeasureQuestion(text) > 0 || labels.MeasureAnswer(text) > 0 ||
         !FindSpeaker(text).empty();
}

/// A line without its indent and number.
std::u16string_view GetWords(const ForeignLine& line) {
  const std::u16string_view text = WithoutIndent(line.text);
  if (!line.number) return text;
  return WithoutIndent(text.substr(std::min(text.find(u' '), text.size())));
}

/// The indent from which on a line behind the first one of a speech is a heading. Others go on with
/// its words, as surely as they begin with a small letter. `npos` where none does.
std::size_t FindIndentOfHeadings(const std::vector<ForeignLine>& lines,
                                 const SpeechLabels& labels) {
  constexpr std::size_t kDeeper = 5;
  std::size_t heading = npos;
  bool is_begun = false;
  for (const ForeignLine& line : lines) {
    const std::u16string_view text = GetWords(line);
    if (text.empty()) continue;
    const std::size_t indent = line.text.size() - text.size();
    const bool goes_on = is_begun && IsLowerLetter(text.front());
    if (goes_on) heading = std::max(heading == npos ? 0 : heading, indent + kDeeper);
    is_begun = BeginsSpeech(text, labels);
  }
  return heading;
}

/// Whether blank lines part the paragraphs, as in letters and speeches: there are no pages, no line
/// is indented, and the text isn't just double-spaced.
bool HasParagraphsByBlankLines(const std::vector<ForeignLine>& lines) {
  constexpr std::size_t kLongerThanPaper = 100;
  bool is_single_spaced = false;
  bool was_text = false;
  for (const ForeignLine& line : lines) {
    const bool is_text = !line.text.empty();
    const bool is_of_page = line.number || line.text.find_first_not_of(kBlanksAndDigits) == npos ||
                            WithoutIndent(line.text).size() < line.text.size();
    if (line.begins_page || (is_text && is_of_page)) return false;
    is_single_spaced |= (is_text && was_text) || line.text.size() > kLongerThanPaper;
    was_text = is_text;
  }
  return is_single_spaced;
}

class PlainTextReader {
 public:
  PlainTextReader(const TextImportOptions& options, const std::vector<ForeignLine>& lines,
                  ImportedTranscript& into)
      : options_(options),
        labels_(into.header()),
        by_blank_lines_(HasParagraphsByBlankLines(lines)),
        indent_of_headings_(FindIndentOfHeadings(lines, labels_)),
        into_(into) {}

  void Read(const ForeignLine& line);
  void Finish() {
    if (is_escaped_) into_.DropLastIfEmpty();
  }

 private:
  bool IsPageNumber(std::u16string_view text) const;
  void ReadFixed(const ForeignLine& line);
  void ReadRunning(const ForeignLine& line);
  /// Takes a label from the text. False when the line goes on with the paragraph before.
  bool BeginParagraphFor(std::u16string_view& text, std::size_t indent);
  void BeginParagraph(int format);

  const TextImportOptions& options_;
  const SpeechLabels labels_;
  const bool by_blank_lines_;
  const std::size_t indent_of_headings_;
  ImportedTranscript& into_;
  bool follows_blank_line_ = false;
  bool is_escaped_ = false;
  StrokeTime time_;
  int continuation_ = kSpeakerContinuation;
  std::optional<std::size_t> last_indent_;
  bool last_began_paragraph_ = false;
  bool last_began_speech_ = false;
  bool last_ended_sentence_ = false;
  bool last_was_numbered_ = false;
};

void PlainTextReader::Read(const ForeignLine& line) {
  if (line.time) time_ = *line.time;
  if (line.text.empty()) {
    follows_blank_line_ = true;
    return;
  }
  is_escaped_ = is_escaped_ || BeginsWithEscape(line.text);
  if (is_escaped_) return ReadEscapedLine(line.text, into_);
  if (!line.number && (options_.numbered_only || IsPageNumber(line.text))) return;
  if (options_.fixed_paragraphs) {
    ReadFixed(line);
  } else if (!line.number || *line.number >= options_.start_line) {
    ReadRunning(line);
  }
}

/// Whether a line is only the number of a page. A number by itself is testimony only where it goes
/// on with a sentence, at the margin.
bool PlainTextReader::IsPageNumber(std::u16string_view text) const {
  if (text.find_first_not_of(kBlanksAndDigits) != npos) return false;
  const bool goes_on = into_.HasText() && !last_ended_sentence_ && !last_was_numbered_;
  return !goes_on || text.find_first_not_of(u' ') > last_indent_.value_or(0);
}

void PlainTextReader::BeginParagraph(int format) {
  into_.BeginParagraph(format);
  into_.attributes().time = {time_, 0};
}

void PlainTextReader::ReadFixed(const ForeignLine& line) {
  std::u16string_view text = line.text;
  const bool trims_all = options_.trim_count < 0;
  std::size_t left = trims_all ? npos : static_cast<std::size_t>(options_.trim_count);
  const auto trim = [&](std::u16string_view characters) {
    const std::size_t count = std::min({text.find_first_not_of(characters), text.size(), left});
    text.remove_prefix(count);
    left -= count;
  };
  trim(u" ");
  const bool loses_number = line.number && !trims_all && left > 0;
  if (loses_number) {
    trim(kBlanksAndDigits.substr(1));
    trim(u" ");
  }
  const bool is_header = line.number && *line.number < options_.start_line;
  const bool is_bare_number = line.number && WithoutIndent(line.text).size() <= 2;
  if (is_header || is_bare_number) {
    if (!loses_number || (is_header && options_.numbered_only)) return;
    text = {};
  }

  BeginParagraph(kFixedFormat);
  if (trims_all || text.empty()) into_.AddText(u" ");
  into_.AddText(WithMarksClosedUp(text));
  // A line between two numbered ones: the page is single-spaced here.
  if (!loses_number && !options_.numbered_only) {
    into_.attributes().spacing = 1;
    if (auto* before = into_.previous_attributes()) before->spacing = 1;
  }
  last_ended_sentence_ = true;
}

void PlainTextReader::ReadRunning(const ForeignLine& line) {
  std::u16string_view text = GetWords(line);
  if (text.empty()) return;
  const std::size_t indent = line.text.size() - text.size();
  const bool begins_speech = BeginsSpeech(text, labels_);
  last_began_paragraph_ = BeginParagraphFor(text, indent);
  last_began_speech_ = begins_speech;
  follows_blank_line_ = false;
  last_indent_ = indent;
  last_was_numbered_ = line.number.has_value();
  if (text.empty()) return;
  const std::u16string gap = into_.HasText() ? last_ended_sentence_ ? u"  " : u" " : u"";
  into_.AddText(WithMarksClosedUp(gap + std::u16string(text)));
  last_ended_sentence_ = EndsSentence(text);
}

bool PlainTextReader::BeginParagraphFor(std::u16string_view& text, std::size_t indent) {
  const std::size_t question = labels_.MeasureQuestion(text);
  if (const std::size_t label = std::max(question, labels_.MeasureAnswer(text)); label > 0) {
    const bool is_question = question > 0;
    BeginParagraph(is_question ? kQuestionFormat : kAnswerFormat);
    continuation_ = is_question ? kQuestionContinuation : kAnswerContinuation;
    text = WithoutIndent(text.substr(label));
  } else if (text.starts_with(u'(')) {
    BeginParagraph(kParentheticalFormat);
  } else if (const std::u16string_view speaker = FindSpeaker(text); !speaker.empty()) {
    const bool by_line = IsByLine(speaker);
    BeginParagraph(by_line ? kByLineSQFormat : kSpeakerFormat);
    into_.SetLabel(std::u16string(speaker) + (by_line ? u":" : u""));
    if (!by_line) continuation_ = kSpeakerContinuation;
    text = WithoutIndent(text.substr(text.find(u':') + 1));
  } else if ((indent != last_indent_ && !last_began_paragraph_) ||
             (indent >= indent_of_headings_ && last_began_speech_) ||
             (by_blank_lines_ && follows_blank_line_)) {
    BeginParagraph(continuation_);
  } else {
    return false;
  }
  return true;
}

}  // namespace

void ReadPlainText(std::u16string_view text, const TextImportOptions& options,
                   ImportedTranscript& into, Progress& progress) {
  std::vector<ForeignLine> lines = ReadForeignLines(text, options.numbered_only);
  if (!options.fixed_paragraphs) DropTitlesOfUnnumberedPages(lines);
  progress.SetRange(0, std::ssize(lines));
  PlainTextReader reader(options, lines, into);
  for (std::int64_t done = 0; done < std::ssize(lines) && progress.Advance(done); ++done) {
    reader.Read(lines[done]);
  }
  reader.Finish();
}

}  // namespace quorvex
