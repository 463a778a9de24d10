#include "core/text/strings.h"
#include "interchange/other_transcripts/foreign_transcript.h"
#include "interchange/other_transcripts/xec2001_file.h"

namespace quorvex {
namespace {

struct Word {
  std::size_t place;  ///< in the text of all units
  std::vector<EnglishKeys> strokes;
};

/// Adds the words of a unit whose text stands from `start` to `end`.
void ReadIndex(std::string_view index, std::size_t start, std::size_t end,
               std::vector<Word>& words) {
  constexpr std::string_view kIndexEnd("\0\0\0\0", 4);
  ByteCursor overflow(index, xec::kOverflowStart);
  ByteCursor in(index.substr(0, xec::kTrailerStart));
  std::optional<int> marker;  // of the next word's count
  while (in.left() >= xec::kStrokeBytes && !in.rest().starts_with(kIndexEnd)) {
    if (!marker || (in.Peek() & xec::kWordMarker) == *marker) {
      const std::uint8_t count = in.Take();
      words.push_back({std::min(start, end), {}});
      start += count & xec::kLongCount ? (count & xec::kCountBits) << 8 | overflow.Take()
                                       : count & xec::kCountBits;
      marker = in.Peek() & xec::kWordMarker;
    }
    const EnglishKeys keys = KeysInOrder(in.Take(xec::kStrokeBytes)) & ~kCommandKeyBit;
    if (keys != 0) words.back().strokes.push_back(keys);
    if (overflow.place() > xec::kOverflowStart && in.place() >= xec::kOverflowStart) break;
  }
}

class XecReader {
 public:
  explicit XecReader(ForeignTranscript& job) : job_(job), out_(job.out) {
    for (ByteCursor in(job.file, xec::kHeaderSize); !in.AtEnd();) {
      const std::string_view block = in.Take(xec::kTextSize);
      const std::size_t start = bytes_.size();
      bytes_ += block.substr(0, block.find(xec::kTextEnd));
      ReadIndex(in.Take(xec::kIndexSize), start, bytes_.size(), words_);
    }
    for (const char byte : bytes_) text_ += static_cast<char>(byte & ~xec::kUnderlined);
  }

  void Read() {
    for (ByteCursor in(text_); !in.AtEnd();) {
      job_.Step(in.place());
      in.TakeIf('\n');
      const std::size_t start = in.place();
      ReadLine(start, in.TakeThrough('\r'));
    }
    WriteStrokesBefore(npos);
  }

 private:
  void ReadLine(std::size_t start, std::string_view line) {
    constexpr char kCommands[] = {xec::kPageCommand, xec::kCommand, 0};
    const std::size_t command = line.find_first_of(kCommands);
    const std::string_view text = line.substr(0, command);
    const bool is_paragraph =
        !WithoutLeadingBlanks(text).empty() ||
        (command == npos && has_paragraph_ && start + line.size() < text_.size());
    if (is_paragraph) WriteXecText(start + OpenParagraph(start, text), start + text.size());
    if (command != npos) WriteCommand(line.substr(command));
  }

  /// Begins a paragraph, and returns where in the line its text begins.
  std::size_t OpenParagraph(std::size_t start, std::string_view line) {
    constexpr std::size_t kLookedAt = 80;
    has_paragraph_ = true;
    const std::size_t indent = line.size() - WithoutLeadingBlanks(line).size();
    const std::string_view front = line.substr(indent, kLookedAt);
    const LineLabel label = ReadLineLabel(front);
    if (label.length == 0) {
      WriteStrokesBefore(start);
      const bool is_fixed =
          !in_testimony_ || label.kind == LineLabel::kByLine || front.find("BY M") != npos;
      out_.OpenParagraph(is_fixed ? CreOutput::kNormal : CreOutput::kContin);
      return is_fixed ? 0 : indent;
    }
    in_testimony_ = true;
    WriteStrokesBefore(start + indent + label.length);
    out_.OpenParagraph(label.kind == LineLabel::kQuestion ? CreOutput::kQuestion
                       : label.kind == LineLabel::kAnswer ? CreOutput::kAnswer
                                                          : CreOutput::kColloquy);
    const std::size_t end =
        std::min(line.find_first_not_of(' ', indent + label.length), line.size());
    out_.WriteLabel(line.substr(indent, end - indent), "{\\*\\cxa ");
    return end;
  }

  void WriteXecText(std::size_t at, std::size_t end) {
    bool underline = false;
    for (; at < end; ++at) {
      WriteStrokesBefore(at + 1);
      if (const bool on = (bytes_[at] & xec::kUnderlined) != 0; on != underline) {
        out_.SetUnderline(underline = on);
      }
      WriteCharacter(text_[at]);
    }
    out_.EndConflict();
    if (underline) out_.SetUnderline(false);
  }

  void WriteCharacter(char c) {
    if (c == '<') return out_.BeginUntranslate();
    if (c == '>') return out_.EndUntranslate();
    if (c == '`') return out_.WriteString("\\~");
    if (c == '{') return out_.BeginConflict();
    if (c == '|' && out_.IsInConflict()) return out_.NextChoice();
    if (c == '}' && out_.IsInConflict()) return out_.EndConflict();
    out_.WriteText(c);
  }

  void WriteCommand(std::string_view command) {
    constexpr std::pair<std::string_view, std::string_view> kSettings[] = {
        {"ss", "\n\\cxsingle "},    {"ds", "\n\\cxdouble "},    {"pny", "\n\\cxpagenum1 "},
        {"pnn", "\n\\cxpagenum0 "}, {"lny", "\n\\cxlinenum1 "}, {"lnn", "\n\\cxlinenum0 "}};
    const std::string text = TrimBlanks(command.substr(1));
    if (command.front() == xec::kPageCommand) {
      return out_.WriteForNextParagraph(
          text.empty() ? "\n\\pagebb " : "\n\\pgnstarts" + IntToString(StringToInt(text)) + ' ');
    }
    for (const auto& [name, words] : kSettings) {
      if (text.starts_with(name)) out_.WriteForNextParagraph(words);
    }
  }

  void WriteStrokesBefore(std::size_t place) {
    for (; next_word_ < words_.size() && words_[next_word_].place < place; ++next_word_) {
      out_.WriteSteno(words_[next_word_].strokes);
    }
  }

  ForeignTranscript& job_;
  CreOutput& out_;
  std::string bytes_;
  std::string text_;  ///< bytes_ without underlining
  std::vector<Word> words_;
  std::size_t next_word_ = 0;
  bool has_paragraph_ = false;
  bool in_testimony_ = false;
};

}  // namespace

void ConvertXec2001(ForeignTranscript& job) { XecReader(job).Read(); }

}  // namespace quorvex
