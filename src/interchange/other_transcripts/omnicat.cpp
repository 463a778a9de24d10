// OmniCAT: a chain of blocks with a record for each line. A record says what kind the next one is,
// and up to which stroke of the companion its own text goes.

#include <set>
#include <utility>

#include "core/text/strings.h"
#include "interchange/other_transcripts/foreign_transcript.h"
#include "writers/dictionaries/little_endian.h"

namespace quorvex {
namespace {

constexpr std::size_t kBlockSize = 2048;
constexpr std::size_t kNextBlockPlace = 4;
constexpr std::size_t kFirstRecord = 29;
constexpr std::size_t kLastBlock = 0xFFFF;
constexpr std::size_t kStrokeBytes = 3;
constexpr std::size_t kStrokesInGroup = 8;

bool JoinsLines(char kind) { return std::string_view("acqr").find(kind) != std::string_view::npos; }

class OmniCatReader {
 public:
  explicit OmniCatReader(ForeignTranscript& job)
      : job_(job), out_(job.out), notes_(job.companion.value_or("")) {}

  void Read() {
    std::set<std::size_t> seen;
    for (std::size_t number = FindFirstBlock();
         number != kLastBlock && Holds(number) && seen.insert(number).second;) {
      job_.Step(seen.size() * kBlockSize);
      const std::string_view blocks = job_.file.substr(number * kBlockSize, 2 * kBlockSize);
      ReadBlock(blocks);
      number = little_endian::Get(blocks, kNextBlockPlace, little_endian::kShort);
    }
  }

 private:
  bool Holds(std::size_t block) const { return block * kBlockSize < job_.file.size(); }

  std::size_t FindFirstBlock() const {
    constexpr std::size_t kUsual = 2;
    const std::string_view digits =
        ByteCursor(WithoutLeadingBlanks(BytesAt(job_.file, kBlockSize, 6))).TakeWhile("0123456789");
    const std::size_t named = StringToInt(digits) + 1;
    return digits.empty() || !Holds(named) ? kUsual : named;
  }

  /// The codes of the last record may reach into the block behind, all but its first byte.
  void ReadBlock(std::string_view blocks) {
    const std::string bytes =
        std::string(blocks.substr(0, kBlockSize)).append(BytesAt(blocks, kBlockSize + 1));
    for (ByteCursor in(bytes, kFirstRecord); !in.AtEnd() && in.place() < kBlockSize;) {
      const std::string_view text =
          in.Take(UpToZero(in.rest().substr(0, kBlockSize - in.place())).size());
      if (in.place() + 1 == kBlockSize) return;
      if (in.place() < kBlockSize) in.Take();
      if (in.Peek() <= 0) return;
      const char next_kind = static_cast<char>(in.Take());
      out_.WriteString("\n");
      WriteStrokesUpTo(little_endian::Get(in.Take(kStrokeBytes), 0, kStrokeBytes));
      WriteRecord(text, next_kind);
    }
  }

  void WriteStrokesUpTo(std::size_t stroke) {
    const auto has_more = [&] {
      return notes_.place() < stroke * kStrokeBytes && notes_.left() >= kStrokeBytes;
    };
    while (has_more()) {
      std::vector<EnglishKeys> strokes;
      while (has_more() && strokes.size() < kStrokesInGroup) {
        strokes.push_back(KeysOfOmniCatBytes(notes_.Take(kStrokeBytes)));
      }
      out_.WriteSteno(strokes);
      out_.WriteString("\n");
    }
  }

  void WriteRecord(std::string_view text, char next_kind) {
    const char kind = std::exchange(kind_, next_kind);
    if (kind != '-') text = WithoutLeadingBlanks(text);
    if (kind == 'X') {
      if (text.starts_with('P')) out_.WriteForNextParagraph("\\cxdouble \\page ");
      if (text.starts_with('S')) out_.WriteForNextParagraph("\\cxsingle ");
      return;
    }
    if (kind == 'Q' || kind == 'A') TakeLetterLabel(text, kind);
    JoinsLines(kind) ? out_.WriteString("\n") : out_.OpenLabelled(StyleOf(kind));
    for (const char c : text) c == '^' ? out_.WriteString("\\~") : out_.WriteText(c);
    if (JoinsLines(next_kind)) out_.WriteText(' ');
  }

  static CreOutput::Style StyleOf(char kind) {
    switch (kind) {
      case '-':
        return CreOutput::kNormal;
      case 'Q':
        return CreOutput::kQuestion;
      case 'A':
        return CreOutput::kAnswer;
      case 'C':
      case '\xC3':
        return CreOutput::kColloquy;
      case 'P':
        return CreOutput::kParen;
      default:
        return CreOutput::kContin;
    }
  }

  ForeignTranscript& job_;
  CreOutput& out_;
  ByteCursor notes_;
  char kind_ = '-';  ///< of the next record
};

}  // namespace

void ConvertOmniCat(ForeignTranscript& job) { OmniCatReader(job).Read(); }

}  // namespace quorvex
