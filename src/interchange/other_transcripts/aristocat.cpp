// AristoCAT: each line of text is followed by a line of codes, which says what kind of paragraph it
// is and where in the companion its strokes begin. A high bit marks the start of a translation.

#include <utility>

#include "core/text/strings.h"
#include "interchange/other_transcripts/foreign_transcript.h"

namespace quorvex {
namespace {

constexpr std::size_t kStrokeRecord = 4;
constexpr std::uint8_t kFirstOfUnit = 0x10;
constexpr std::size_t kMostStrokesOfUnit = 64;
constexpr std::uint8_t kMarkBit = 0x80;
constexpr char kContinues = '\x8D';

char WithoutMark(int byte) { return static_cast<char>(byte & ~kMarkBit); }
bool HasMark(int byte) { return byte != ByteCursor::kEnd && (byte & kMarkBit) != 0; }

/// Walks through the strokes of the companion, translation by translation.
class CompanionUnits {
 public:
  explicit CompanionUnits(std::string_view notes) : notes_(notes) {
    for (std::size_t at = 0; at + kStrokeRecord <= notes.size(); at += kStrokeRecord) {
      if (ByteAt(notes, at + kStrokeRecord - 1) & kFirstOfUnit) starts_.push_back(at);
    }
  }

  void SeekStroke(std::size_t stroke) {
    next_ = std::ranges::lower_bound(starts_, stroke * kStrokeRecord) - starts_.begin();
  }

  void WriteCompanionSteno(CreOutput& out) {
    if (next_ >= starts_.size()) return;
    const std::size_t start = starts_[next_++];
    const std::size_t end = next_ < starts_.size() ? starts_[next_] : notes_.size();
    std::vector<EnglishKeys> strokes;
    for (ByteCursor in(notes_.substr(start, end - start));
         in.left() >= kStrokeRecord && strokes.size() < kMostStrokesOfUnit;) {
      strokes.push_back(KeysInOrder(in.Take(kStrokeRecord)));
    }
    out.WriteSteno(strokes);
  }

 private:
  std::string_view notes_;
  std::vector<std::size_t> starts_;
  std::size_t next_ = 0;
};

class AristoCatReader {
 public:
  explicit AristoCatReader(ForeignTranscript& job)
      : job_(job), out_(job.out), in_(job.file), units_(job.companion.value_or("")) {}

  void Read() {
    TakeLine();
    text_only_ = TakeLine().find(".>>") == std::string_view::npos;
    for (in_.Seek(0); !in_.AtEnd();) {
      job_.Step(in_.place());
      const std::string_view text = TakeLine();
      const std::string_view codes = text_only_ ? "" : TakeLine();
      const bool is_continuation = std::exchange(continues_, false);
      if (text.starts_with('.')) {
        ReadDotCommand(text);
      } else if (!text.empty() && (text_only_ || !codes.empty())) {
        ReadLine(text, codes, is_continuation);
      }
      continues_ ? out_.WrapLine() : out_.WriteString("\\par\n");
    }
  }

 private:
  enum Class { kAnswer = '1', kQuestion = '2', kColloquy = '3', kFixed = '5' };

  std::string_view TakeLine() {
    std::string_view line = in_.TakeThrough('\n');
    if (line.ends_with('\r')) line.remove_suffix(1);
    return line;
  }

  void ReadDotCommand(std::string_view line) {
    if (line.starts_with(".DS OFF")) out_.WriteString("\\cxsingle ");
    if (line.starts_with(".DS ON") || line.starts_with(".EX OFF")) out_.WriteString("\\cxdouble ");
  }

  void ReadLine(std::string_view line, std::string_view codes, bool is_continuation) {
    constexpr std::size_t kClassColumn = 4;
    const int kind = text_only_ ? int{kFixed} : ByteAt(codes, kClassColumn);
    if (!text_only_) SeekStrokes(codes);
    continues_ = line.ends_with(kContinues);
    ByteCursor text(line.substr(0, line.size() - continues_));
    if (!is_continuation) WriteStyle(kind, text);
    if (kind != kFixed || continues_) text.TakeWhile(" ");
    for (char before = ' '; !text.AtEnd();) {
      const char character = TakeCharacter(text);
      const bool locks = character == '_' && before != ' ' && before != '_';
      locks ? out_.WriteString("\\~") : out_.WriteText(character);
      before = character;
    }
  }

  void SeekStrokes(std::string_view codes) {
    constexpr int kStrokesOnPage = 32;
    const int stroke =
        kStrokesOnPage * StringToInt(BytesAt(codes, 9, 4)) + StringToInt(BytesAt(codes, 13, 2)) - 1;
    if (stroke >= 0) units_.SeekStroke(stroke);
  }

  void WriteStrokesOfNext(const ByteCursor& text) {
    if (text.place() == written_at_ || !HasMark(text.Peek()) || text_only_) return;
    units_.WriteCompanionSteno(out_);
    written_at_ = text.place();
  }

  char TakeCharacter(ByteCursor& text) {
    WriteStrokesOfNext(text);
    written_at_.reset();
    return WithoutMark(text.Take());
  }

  void WriteStyle(int kind, ByteCursor& text) {
    if (kind == kQuestion) return WriteLetterStyle(CreOutput::kQuestion, 'Q', text);
    if (kind == kAnswer) return WriteLetterStyle(CreOutput::kAnswer, 'A', text);
    if (kind != kColloquy) return out_.OpenParagraph(CreOutput::kNormal, "");
    text.TakeWhile(" ");
    WriteStrokesOfNext(text);
    out_.OpenParagraph(CreOutput::kColloquy, "");
  }

  void WriteLetterStyle(CreOutput::Style style, char letter, ByteCursor& text) {
    constexpr std::size_t kFlagColumn = 6;
    std::string label(text.TakeWhile(" "));
    const bool has_letter =
        WithoutMark(text.Peek()) == letter &&
        (text.left() == 1 || WithoutMark(text.Peek(1)) == '.' || WithoutMark(text.Peek(1)) == ' ');
    if (has_letter) {
      label += TakeCharacter(text);
      if (text.TakeIf('.')) label += '.';
      label += text.TakeWhile(" ");
    }
    if (label.empty() || (!has_letter && text.Peek(kFlagColumn) != '1')) {
      return out_.OpenParagraph(CreOutput::kContin, "");
    }
    out_.OpenParagraph(style, "");
    out_.WriteLabel(label, "{\\*\\cxa ");
  }

  ForeignTranscript& job_;
  CreOutput& out_;
  ByteCursor in_;
  CompanionUnits units_;
  bool text_only_ = false;
  bool continues_ = false;
  /// The place in the line whose strokes have been written already, in front of the style.
  std::optional<std::size_t> written_at_;
};

}  // namespace

void ConvertAristoCat(ForeignTranscript& job) { AristoCatReader(job).Read(); }

}  // namespace quorvex
