// StenoCAT: text in which each translated piece ends in a byte that counts its strokes. The strokes
// stand in the companion, in their order.

#include "interchange/other_transcripts/foreign_transcript.h"

namespace quorvex {
namespace {

constexpr std::size_t kLongestUnit = 4095;
constexpr std::size_t kStrokeRecord = 4;
constexpr std::uint8_t kSoftLineEnd = 0x8D;
constexpr std::uint8_t kUnderline = 0x1F;
constexpr std::uint8_t kHardBlank = 0xFF;
constexpr std::uint8_t kNoStrokes = 0xF0;

class StenoCatReader {
 public:
  explicit StenoCatReader(ForeignTranscript& job)
      : job_(job), out_(job.out), in_(job.file), notes_(job.companion.value_or("")) {}

  void Read() {
    while (!in_.AtEnd()) {
      job_.Step(in_.place());
      if (!at_paragraph_start_) {
        const std::string_view blanks = in_.TakeWhile(" ");
        if (has_text_) WriteText(blanks);
      }
      const std::string unit = ReadUnit();
      ByteCursor text(unit);
      while (!text.AtEnd()) at_paragraph_start_ ? OpenParagraph(text) : ReadByte(text);
    }
  }

 private:
  /// Takes the next piece of text from the file, and writes its strokes.
  std::string ReadUnit() {
    std::string unit;
    while (!in_.AtEnd() && unit.size() < kLongestUnit) {
      const std::uint8_t byte = in_.Take();
      if (byte > kNoStrokes && byte != kHardBlank) {
        WriteStrokes(byte - kNoStrokes);
        break;
      }
      unit += byte == kHardBlank ? ' ' : static_cast<char>(byte);
      if (byte == '\n' && unit.size() > 2) out_.WriteString("{\\*\\cxs}");
      if (byte == '\n' || byte == kSoftLineEnd) break;
    }
    return unit;
  }

  void WriteStrokes(int count) {
    std::vector<EnglishKeys> strokes;
    for (; count > 0 && !notes_.AtEnd(); --count) {
      strokes.push_back(KeysInOrder(notes_.Take(kStrokeRecord).substr(1)));
    }
    if (!strokes.empty()) out_.WriteSteno(strokes);
  }

  void OpenParagraph(ByteCursor& text) {
    const std::string_view indent = text.TakeWhile(" ");
    if (text.TakeIf('.')) return ReadDotCommand(text);
    at_paragraph_start_ = has_text_ = false;
    if (text.NextIsOneOf("QA") && (text.left() == 1 || text.NextIsOneOf(". ", 1))) {
      out_.OpenLabelled(text.Take() == 'Q' ? CreOutput::kQuestion : CreOutput::kAnswer);
      text.TakeWhile(". ");
      unlabelled_ = CreOutput::kContin;
    } else if (const std::size_t length = MeasureSpeaker(text.rest()); length > 0) {
      out_.OpenParagraph(CreOutput::kColloquy);
      out_.WriteLabel(std::string(text.Take(length)) + ' ');
      text.TakeWhile(" ");
      unlabelled_ = CreOutput::kContin;
    } else {
      out_.OpenParagraph(unlabelled_);
      if (unlabelled_ == CreOutput::kNormal) out_.WriteText(indent);
    }
  }

  /// The length of a speaker's name with its colon; 0 when the text doesn't begin with one.
  static std::size_t MeasureSpeaker(std::string_view text) {
    const std::string_view run =
        ByteCursor(text).TakeWhile(std::string(kCapitalLetters) + "0123456789 .:'");
    const std::size_t colon = run.find(':');
    if (colon == std::string_view::npos || !IsCapitalByte(run.front())) return 0;
    return PassesSpeakerTest(run.substr(0, colon)) ? colon + 1 : 0;
  }

  void ReadDotCommand(ByteCursor& text) {
    std::string command(text.Take(text.left()));
    if (!command.ends_with('\n')) command += in_.TakeThrough('\n');
    command.resize(std::min(command.find_first_of("\r\n"), command.size()));
    if (command == "sp 1") out_.WriteForNextParagraph("\\sl240\\cxsingle ");
    if (command == "sp 2") out_.WriteForNextParagraph("\\sl480\\cxdouble ");
  }

  void ReadByte(ByteCursor& text) {
    const std::uint8_t byte = text.Take();
    if (byte == '\r') {
      text.TakeIf('\n') ? out_.WriteString("\n") : out_.WriteText(text.Take(1));
      at_paragraph_start_ = true;
      underline_ = false;
      EndUnclosedBracket();
    } else if (byte == kSoftLineEnd) {
      in_.Take();
      in_.TakeWhile(" ");
      if (!bracketed_) out_.WrapLine();
    } else if (byte == kUnderline) {
      out_.SetUnderline(underline_ = !underline_);
    } else if (byte == '[') {
      EndUnclosedBracket();
      bracketed_.emplace();
    } else if (byte == ']') {
      out_.WriteBracketed(bracketed_.value_or(""), "[]");
      bracketed_.reset();
      has_text_ = true;
    } else {
      const char character = static_cast<char>(byte);
      WriteText({&character, 1});
    }
    if (in_.AtEnd() && text.AtEnd()) EndUnclosedBracket();
  }

  void WriteText(std::string_view text) {
    if (bracketed_) {
      *bracketed_ += text;
    } else {
      out_.WriteText(text);
      has_text_ = has_text_ || !WithoutLeadingBlanks(text).empty();
    }
  }

  /// Writes what stands behind a bracket that was never closed: it must not swallow testimony.
  void EndUnclosedBracket() {
    if (bracketed_) out_.WriteText('[' + *bracketed_);
    bracketed_.reset();
  }

  ForeignTranscript& job_;
  CreOutput& out_;
  ByteCursor in_;
  ByteCursor notes_;
  bool at_paragraph_start_ = true;
  bool has_text_ = false;
  bool underline_ = false;
  CreOutput::Style unlabelled_ = CreOutput::kNormal;
  std::optional<std::string> bracketed_;
};

}  // namespace

void ConvertStenoCat(ForeignTranscript& job) { StenoCatReader(job).Read(); }

}  // namespace quorvex
