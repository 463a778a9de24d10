// Cimarron PC: an image of a disk. Behind its directory runs a stream of text, codes and strokes.

#include "core/text/chars.h"

#include <utility>
#include "core/text/strings.h"
#include "interchange/other_transcripts/foreign_transcript.h"

namespace quorvex {
namespace {

enum Code {
  kUnderline = 6,
  kDeleteSpace = 8,
  kParagraph = 10,
  kCapital = 11,
  kConflictStart = 16,
  kNextChoice = 17,
  kConflictEnd = 18,
  kUntranslate = 19,
  kHeader = 0x80,
  kFixed = 0x84,
  kLineEnd = 0x88,
  kOtherLineEnd = 0x89,
  kParagraphFlag = 0x90,
};

bool AnnouncesStrokes(int byte) { return byte >= 0xA0 && byte <= 0xBF; }

/// What the file holds besides its directory and the blocks that were never used.
std::string CollectText(std::string_view file) {
  constexpr std::size_t kDirectory = 0x2C00;
  constexpr std::size_t kBlock = 512;
  constexpr std::size_t kEntry = 13;
  std::string used;
  for (ByteCursor in(file, kDirectory); !in.AtEnd();) {
    const std::string_view block = in.Take(kBlock);
    if (!block.starts_with("eeeeeeee")) used += block;
  }
  ByteCursor in(used);
  while (!in.AtEnd() && !in.TakeIf(0xFF)) in.Take(kEntry);
  return std::string(in.rest());
}

class CimarronReader {
 public:
  explicit CimarronReader(ForeignTranscript& job)
      : job_(job), out_(job.out), text_(CollectText(job.file)), in_(text_) {}

  void Read() {
    while (!in_.AtEnd()) ReadByte(in_.Take());
  }

 private:
  void ReadByte(std::uint8_t byte) {
    if (AnnouncesStrokes(byte)) return WriteCimarronSteno(byte);
    switch (byte) {
      case kUnderline:
        return out_.SetUnderline(underline_ = !underline_);
      case kDeleteSpace:
        return out_.WriteString("\\cxds ");
      case kParagraph:
        return ReadParagraph();
      case kCapital:
        if (in_.TakeIf(' ')) out_.WriteText(' ');
        return AskForCapital();
      case kConflictStart:
        return out_.BeginConflict();
      case kNextChoice:
        return out_.NextChoice();
      case kConflictEnd:
        return out_.EndConflict();
      case kUntranslate:
        return out_.BeginUntranslate();
      case kLineEnd:
      case kOtherLineEnd:
        return out_.WriteString("\\line \n");
      default:
        if (byte < ' ' || byte > '~') return;
        out_.WriteText(
            static_cast<char>(std::exchange(capital_, false) ? ToUpperChar(byte) : byte));
    }
  }

  void AskForCapital() {
    out_.WriteString("\\cxfc ");
    capital_ = true;
  }

  void WriteCimarronSteno(std::uint8_t announcement) {
    constexpr std::size_t kStrokeBytes = 4;
    std::vector<EnglishKeys> strokes;
    for (int count = std::max(announcement & 0x0F, 1); count > 0 && !in_.AtEnd(); --count) {
      strokes.push_back(KeysOfSixBitBytes(in_.Take(kStrokeBytes)));
    }
    out_.WriteSteno(strokes);
  }

  void Open(CreOutput::Style style) { out_.OpenParagraph(style, "\\par\\pard"); }

  void ReadParagraph() {
    job_.Step(in_.place());
    out_.EndConflict();
    out_.EndMarginal();
    out_.WriteString("\n");
    for (const int flag : {int{kLineEnd}, int{kParagraphFlag}, 0}) in_.TakeIf(flag);
    while (AnnouncesStrokes(in_.Peek())) WriteCimarronSteno(in_.Take());
    if (in_.TakeIf(kFixed)) {
      Open(CreOutput::kNormal);
    } else if (in_.TakeIf(kHeader)) {
      in_.TakeIf('\r');
      out_.BeginMarginal("header");
    } else {
      ReadLabel();
    }
    if (in_.TakeIf(kCapital)) {
      in_.TakeIf(' ');
      AskForCapital();
    }
  }

  void ReadLabel() {
    // An untranslate or a conflict may be the paragraph's first word.
    while (!in_.AtEnd() && in_.Peek() <= ' ' && !in_.NextIsOneOf("\x06\x10\x13")) in_.Take();
    if (in_.NextIsOneOf("QA") && in_.NextIsOneOf(". ", 1)) {
      Open(in_.Take() == 'Q' ? CreOutput::kQuestion : CreOutput::kAnswer);
      return CarryCapital(in_.TakeWhile(". \x01\x0B"));
    }
    const std::string_view bytes = in_.TakeWhile(std::string(kCapitalLetters) + ". :\x01\x02\x0B");
    std::string label;
    for (const char c : bytes) {
      if (c > ' ' || (c == ' ' && !label.ends_with(":  "))) label += c;
    }
    Open(label.find(':') != std::string::npos ? CreOutput::kColloquy : CreOutput::kContin);
    out_.WriteText(label);
    CarryCapital(bytes);
  }

  /// A label may end in the code for a capital letter, which is meant for the first word behind it.
  void CarryCapital(std::string_view label) {
    const std::size_t last = label.find_last_not_of(" \x01\x02");
    capital_ = last != std::string_view::npos && label[last] == kCapital;
  }

  ForeignTranscript& job_;
  CreOutput& out_;
  const std::string text_;
  ByteCursor in_;
  bool underline_ = false;
  bool capital_ = false;
};

}  // namespace

void ConvertCimarron(ForeignTranscript& job) { CimarronReader(job).Read(); }

}  // namespace quorvex
