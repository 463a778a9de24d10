// TomCAT: a stream of words, each with its strokes in front of it.

#include "interchange/other_transcripts/foreign_transcript.h"

#include <utility>

#include "core/text/strings.h"

namespace quorvex {
namespace {

enum Code {
  kStrokes = 0,
  kWordEnd = 1,
  kParagraphStart = 2,
  kBlock = 3,
  kFirstLayoutCode = 4,
  kLastLayoutCode = 12,
  kParagraphEnd = 13,
  kBlank = 254,
};

bool NamesSpeaker(std::string_view word) {
  constexpr std::string_view kTitles[] = {"MR. ", "MRS. ", "THE ", "MS. ", "DR. ", "A "};
  return std::ranges::any_of(kTitles, [&](auto title) { return word.find(title) != npos; });
}

class TomCatReader {
 public:
  explicit TomCatReader(ForeignTranscript& job) : job_(job), out_(job.out), in_(job.file) {}

  void Read() {
    while (!in_.AtEnd()) {
      job_.Step(in_.place());
      OpenParagraph();
      while (!in_.AtEnd() && !in_.TakeIf(kParagraphEnd)) ReadByte(in_.Take());
      if (!word_.empty()) EndWord();
    }
  }

 private:
  void Open(CreOutput::Style style) { out_.OpenParagraph(style, "\\par\n\\pard"); }

  void OpenParagraph() {
    in_.TakeIf(kParagraphStart);
    if (in_.Peek() == kParagraphEnd) in_testimony_ = false;
    while (in_.TakeIf(kBlock)) SkipBlock();
    if (in_.Peek() == '(') return Open(CreOutput::kParen);
    if (IsCapitalByte(in_.Peek()) && (ReadLetterLabel() || ReadSpeaker())) return;
    Open(in_testimony_ ? CreOutput::kContin : CreOutput::kNormal);
  }

  /// Reads a label: "Q." or "A." and at least two blanks.
  bool ReadLetterLabel() {
    if (!in_.NextIsOneOf("QA")) return false;
    ByteCursor ahead = in_;
    const char letter = static_cast<char>(ahead.Take());
    ahead.TakeIf('.');
    const std::size_t blanks = ahead.TakeWhile("\xFE").size();
    if (blanks < 2) return false;
    in_ = ahead;
    Open(letter == 'Q' ? CreOutput::kQuestion : CreOutput::kAnswer);
    out_.WriteLabel(letter + std::string(blanks, ' '));
    return in_testimony_ = true;
  }

  /// Reads a speaker's name. What turns out to be none stays in `word_`, as the start of the first
  /// word.
  bool ReadSpeaker() {
    AddToWord(in_.TakeWhile(std::string(kCapitalLetters) + ".0123456789 \xFE"));
    if (in_.Peek() != ':' || !NamesSpeaker(word_)) return false;
    ReplaceAll(word_, "BY ", "");
    AddToWord(in_.TakeWhile(": \xFE"));
    Open(CreOutput::kColloquy);
    out_.WriteLabel(WithoutLeadingBlanks(word_));
    word_.clear();
    in_testimony_ = false;
    return true;
  }

  void ReadByte(std::uint8_t byte) {
    constexpr std::size_t kBlockHeader = 4;
    if (byte == kStrokes) {
      ReadStrokes();
    } else if (byte == kWordEnd) {
      EndWord();
    } else if (byte == kBlock) {
      in_.Take(kBlockHeader);
      SkipBlock();
    } else if (byte >= kFirstLayoutCode && byte <= kLastLayoutCode) {
      while (!in_.AtEnd() && in_.Peek() < ' ') in_.Take();
    } else {
      word_ += byte == kBlank ? ' ' : static_cast<char>(byte);
    }
  }

  void AddToWord(std::string_view bytes) {
    for (const std::uint8_t byte : bytes) ReadByte(byte);
  }

  void SkipBlock() { in_.TakeThrough({"\0\0\0\3", 4}); }

  void ReadStrokes() {
    constexpr std::size_t kRecord = 5;
    constexpr std::size_t kTrailer = 2;
    out_.WriteText(std::exchange(word_, {}));
    std::vector<EnglishKeys> strokes;
    for (std::size_t count = in_.Take() / kRecord; count > 0 && !in_.AtEnd(); --count) {
      strokes.push_back(KeysOfTomCatBytes(in_.Take(kRecord)));
    }
    in_.Take(kTrailer);
    out_.WriteSteno(strokes);
    has_strokes_ = true;
  }

  void EndWord() {
    if (!std::exchange(has_strokes_, false)) out_.WriteSteno({});
    out_.WriteText(std::exchange(word_, {}));
  }

  ForeignTranscript& job_;
  CreOutput& out_;
  ByteCursor in_;
  std::string word_;
  bool has_strokes_ = false;   ///< of the word
  bool in_testimony_ = false;  ///< unlabelled paragraphs go on with a question or an answer
};

}  // namespace

void ConvertTomCat(ForeignTranscript& job) { TomCatReader(job).Read(); }

}  // namespace quorvex
