// ProCAT: a stream of text and codes, some of which point to strokes in the companion.

#include "core/text/strings.h"
#include "interchange/other_transcripts/foreign_transcript.h"

namespace quorvex {
namespace {

constexpr std::size_t kHeader = 125;
constexpr std::size_t kStrokeRecord = 4;

enum Code : char {
  kHidden = 11,  ///< up to the next of its kind
  kWithoutStrokes = 12,
  kWithStrokes = 14,
  kUnderlineOff = 17,
  kLiteral = 18,  ///< up to the next of its kind
  kParagraph = 20,
  kUnderlineOn = 23,
  kLockedBlank = 31,
};

bool IsReferenceMark(int byte) { return byte == kWithStrokes || byte == kWithoutStrokes; }

class ProCatReader {
 public:
  explicit ProCatReader(ForeignTranscript& job)
      : job_(job), out_(job.out), in_(job.file, kHeader) {}

  void Read() {
    while (!in_.AtEnd()) ReadByte(in_.Take());
    EndUnclosedBrace();
  }

 private:
  void ReadByte(std::uint8_t byte) {
    switch (byte) {
      case '\n':
        return ReadLineEnd();
      case kHidden:
        in_.TakeThrough(kHidden);
        return;
      case kWithoutStrokes:
      case kWithStrokes:
        return ReadStrokeReference();
      case kUnderlineOff:
      case kUnderlineOn:
        return out_.SetUnderline(byte == kUnderlineOn);
      case kLiteral:
        return WriteText(in_.TakeThrough(kLiteral));
      case kParagraph:
        return ReadParagraph();
      case kLockedBlank:
        return braced_ ? WriteText(" ") : out_.WriteString("\\~");
      case '{':
        EndUnclosedBrace();
        braced_.emplace();
        return;
      case '}':
        out_.WriteBracketed(braced_.value_or(""), "{}");
        braced_.reset();
        return;
      default:
        return ReadCharacter(byte);
    }
  }

  /// A high byte stands for a row of dashes.
  void ReadCharacter(std::uint8_t byte) {
    constexpr std::uint8_t kLongestRule = 128;
    constexpr std::uint8_t kNoRule = 175;
    if (byte < ' ' || byte >= kNoRule || (byte == ' ' && !has_text_)) return;
    WriteText(byte >= kLongestRule ? std::string(kNoRule - byte, '-')
                                   : std::string(1, static_cast<char>(byte)));
  }

  void WriteText(std::string_view text) {
    has_text_ = true;
    if (braced_) {
      *braced_ += text;
    } else {
      out_.WriteText(text);
    }
  }

  /// Writes what stands behind a brace that was never closed: it must not swallow testimony.
  void EndUnclosedBrace() {
    if (braced_) out_.WriteText('{' + *braced_);
    braced_.reset();
  }

  void ReadLineEnd() {
    out_.WriteString(" \n");
    while (in_.TakeWhile("\t "), in_.TakeIf(kHidden)) in_.TakeThrough(kHidden);
  }

  void ReadStrokeReference() {
    constexpr int kBase = 220;
    constexpr int kFirstAddress = 7293;
    const int high = in_.Take(), low = in_.Take(), top_and_count = in_.Take();
    const int end = in_.Take();
    if (!IsReferenceMark(end)) return;
    std::vector<EnglishKeys> strokes;
    const int stroke = ((top_and_count >> 6) * kBase + high) * kBase + low - kFirstAddress;
    if (end == kWithStrokes && job_.companion && stroke >= 0) {
      ByteCursor notes(*job_.companion, stroke * kStrokeRecord);
      for (int count = top_and_count & 0x0F; count > 0 && !notes.AtEnd(); --count) {
        strokes.push_back(KeysInOrder(notes.Take(kStrokeRecord)));
      }
    }
    out_.WriteSteno(strokes);
  }

  void ReadParagraph() {
    job_.Step(in_.place());
    EndUnclosedBrace();
    const int kind = in_.Take();
    in_.Take();
    if (kind == '5') return out_.OpenParagraph(CreOutput::kNormal);
    if (kind < '0' || kind > '3') return OpenUnlabelled("");
    std::string label = ReadIndent();
    if (in_.NextIsOneOf("QA") && in_.NextIsOneOf(". \t\x12", 1)) {
      out_.OpenParagraph(in_.Take() == 'Q' ? CreOutput::kQuestion : CreOutput::kAnswer);
      while (in_.TakeWhile(". \t"), in_.TakeIf(kLiteral)) in_.TakeThrough(kLiteral);
      return;
    }
    label += in_.TakeWhile(std::string(kCapitalLetters) + ". :");
    if (label.find(':') == std::string::npos) return OpenUnlabelled(label);
    out_.OpenParagraph(CreOutput::kColloquy);
    WriteText(WithoutLeadingBlanks(label));
  }

  /// Skips all that stands before a label, and returns the blanks that were there.
  std::string ReadIndent() {
    constexpr std::size_t kAddressBytes = 3;
    std::string blanks;
    while (in_.NextIsOneOf("\t ^\n\x0B\x0C\x0E\x12")) {
      const char byte = static_cast<char>(in_.Take());
      if (byte == kHidden || byte == kLiteral) {
        in_.TakeThrough(byte);
      } else if (IsReferenceMark(byte)) {
        in_.Take(kAddressBytes);
        if (IsReferenceMark(in_.Peek())) in_.Take();
      } else if (byte != '\n') {
        blanks += ' ';
      }
    }
    return blanks;
  }

  void OpenUnlabelled(std::string_view start) {
    out_.EndMarginal();
    out_.WriteString("\n");
    if (in_.TakeIf('\\')) return ReadCommand();
    out_.OpenParagraph(CreOutput::kNormal);
    if (!start.empty()) WriteText(start);
  }

  void ReadCommand() {
    const std::string_view word = in_.TakeWhile(std::string(kCapitalLetters) + '-');
    in_.TakeWhile(" [");
    if (word == "PAGE") {
      const int page = StringToInt(in_.TakeUpTo(",]"));
      out_.WriteForNextParagraph("\\pgnstarts" + IntToString(page) + ' ');
      in_.TakeThrough(']');
    } else if (word == "HEADER" || word == "FOOTER") {
      in_.Take();
      out_.BeginMarginal(word == "HEADER" ? "header" : "footer");
      in_.TakeThrough(']');
    } else if (word == "PG-OFF") {
      out_.WriteForNextParagraph("\\cxpagenum0 ");
    } else if (word == "LN-OFF") {
      out_.WriteForNextParagraph("\\cxlinenum0 ");
    }
  }

  ForeignTranscript& job_;
  CreOutput& out_;
  ByteCursor in_;
  bool has_text_ = false;
  std::optional<std::string> braced_;
};

}  // namespace

void ConvertProCat(ForeignTranscript& job) { ProCatReader(job).Read(); }

}  // namespace quorvex
