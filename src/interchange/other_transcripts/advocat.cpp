// AdvoCAT: a run of text, then between the bytes 0 and 1 a run of codes with its strokes and the
// paragraph that it begins.

#include "interchange/other_transcripts/foreign_transcript.h"

#include <utility>

#include "core/text/strings.h"

namespace quorvex {
namespace {

constexpr int kFirstStrokeByte = 0xC0;
constexpr std::size_t kStrokeBytes = 4;
enum Code { kNormal = 16, kQuestion = 17, kAnswer = 18, kColloquy = 19, kLastNormal = 27 };

class AdvoCatReader {
 public:
  explicit AdvoCatReader(ForeignTranscript& job) : job_(job), out_(job.out), in_(job.file) {}

  void Read() {
    while (!in_.AtEnd()) {
      job_.Step(in_.place());
      const std::size_t start = in_.place();
      in_.TakeUpTo({"\0\n", 2});
      in_.TakeIf('\n');
      std::string_view text = job_.file.substr(start, in_.place() - start);
      if (std::exchange(follows_speaker_, false)) text = WithoutLeadingBlanks(text);
      ReadCodes(ByteCursor(in_.TakeIf(0) ? in_.TakeThrough('\x01') : ""), text);
      WriteLine(text);
    }
  }

 private:
  void ReadCodes(ByteCursor codes, std::string_view& text) {
    std::optional<CreOutput::Style> opener;
    do {
      if (codes.Peek() >= kFirstStrokeByte) {
        WriteStrokes(codes);
        continue;
      }
      const bool follows_paragraph_end = std::exchange(paragraph_ended_, false);
      const int code = codes.Take();
      if (code == kQuestion || code == kAnswer) {
        out_.OpenParagraph(code == kQuestion ? CreOutput::kQuestion : CreOutput::kAnswer);
        out_.WriteLabel(TakeLetterLabel(text, code == kQuestion ? 'Q' : 'A'));
      } else if (code >= kNormal && code <= kLastNormal) {
        opener = code == kColloquy ? CreOutput::kColloquy : CreOutput::kNormal;
        follows_speaker_ = follows_speaker_ || code == kColloquy;
        text = WithoutLeadingBlanks(text);
      } else if (follows_paragraph_end) {
        out_.OpenParagraph(CreOutput::kNormal);
      }
    } while (!codes.AtEnd());
    // Where there are only strokes, nothing says what kind of paragraph begins: it is a normal one.
    if (std::exchange(paragraph_ended_, false)) opener = CreOutput::kNormal;
    if (opener) out_.OpenParagraph(*opener);
  }

  void WriteStrokes(ByteCursor& codes) {
    std::vector<EnglishKeys> strokes;
    while (codes.Peek() >= kFirstStrokeByte) {
      strokes.push_back(KeysOfSixBitBytes(codes.Take(kStrokeBytes)));
    }
    out_.WriteSteno(strokes);
  }

  void WriteLine(std::string_view line) {
    paragraph_ended_ = line.ends_with("\r\n");
    const std::size_t length = line.find_last_not_of("\r\n") + 1;
    WriteText(line.substr(0, length));
    if (length < line.size() && !paragraph_ended_) {
      in_.Peek() == ' ' ? out_.WriteString("\n") : out_.WrapLine();
    }
  }

  void WriteText(std::string_view text) {
    const std::size_t untranslate = text.find('{');
    const std::size_t untranslate_end = text.find('}', untranslate);
    const std::size_t last_bracket = text.rfind(']');
    for (std::size_t i = 0; i < text.size(); ++i) {
      const char c = text[i];
      if (c == '\\') {
        WriteEscape(static_cast<char>(ByteAt(text, ++i)));
      } else if (i == untranslate) {
        out_.BeginUntranslate();
      } else if (i == untranslate_end) {
        out_.EndUntranslate();
      } else if (c == '[' && last_bracket != npos && i < last_bracket) {
        out_.BeginConflict();
      } else if (out_.IsInConflict() && (c == '/' || c == ']')) {
        c == '/' ? out_.NextChoice() : out_.EndConflict();
      } else {
        out_.WriteText(c);
      }
    }
  }

  void WriteEscape(char letter) {
    if (letter == 'H') out_.BeginMarginal("header");
    if (letter == 'h') out_.EndMarginal();
    if (letter == 'U' || letter == 'u') out_.SetUnderline(letter == 'U');
  }

  ForeignTranscript& job_;
  CreOutput& out_;
  ByteCursor in_;
  bool paragraph_ended_ = false;
  bool follows_speaker_ = false;
};

}  // namespace

void ConvertAdvoCat(ForeignTranscript& job) { AdvoCatReader(job).Read(); }

}  // namespace quorvex
