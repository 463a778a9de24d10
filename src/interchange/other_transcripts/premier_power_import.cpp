#include <set>
#include <utility>

#include "core/text/strings.h"
#include "interchange/other_transcripts/foreign_transcript.h"
#include "interchange/other_transcripts/premier_power_codes.h"
#include "writers/dictionaries/little_endian.h"

namespace quorvex {
namespace {

/// Joins the blocks of a transcript. The companion is an index that chains them, and says how much
/// of each is used.
std::string PutBlocksInOrder(std::string_view file, std::string_view index) {
  constexpr std::size_t kBlockSize = 1024;
  constexpr std::size_t kFirstRecord = 11;
  constexpr std::size_t kRecord = 10;
  constexpr std::size_t kMostBlocks = 5001;
  enum Field { kPrevious = 0, kNext = 4, kUsed = 8 };
  const std::string_view records = BytesAt(index, kFirstRecord, kMostBlocks * kRecord);
  const int count = static_cast<int>(records.size() / kRecord);
  const auto field = [&](int block, Field at) {
    const std::size_t size = at == kUsed ? little_endian::kShort : little_endian::kLong;
    return static_cast<std::int32_t>(little_endian::Get(records, block * kRecord + at, size));
  };
  int block = 0;
  while (block < count && field(block, kPrevious) >= 0) ++block;
  std::string ordered;
  for (std::set<int> seen; block >= 0 && block < count && seen.insert(block).second;
       block = field(block, kNext)) {
    ordered += BytesAt(file, block * kBlockSize, kBlockSize).substr(0, field(block, kUsed));
  }
  return ordered;
}

std::string Hex(std::string_view bytes) {
  std::string digits;
  for (const std::uint8_t byte : bytes) digits += ByteToHex(byte);
  return digits;
}

class PremierPowerReader {
 public:
  PremierPowerReader(ForeignTranscript& job, std::string_view records)
      : job_(job), out_(job.out), in_(records) {}

  void Read() {
    bool strokes_come = true;
    while (!in_.AtEnd()) {
      job_.Step(in_.place());
      if (in_.TakeIf(ByteAt(premier::kSeparator, 0))) {
        in_.TakeIf(ByteAt(premier::kSeparator, 1));
        continue;
      }
      const unsigned count = in_.Take();
      const std::string_view record = in_.Take(count & ~premier::kWithoutStrokes);
      if (strokes_come && (count & premier::kWithoutStrokes) == 0) {
        strokes_come = ReadStrokes(record);
      } else {
        ReadText(record);
        strokes_come = true;
      }
    }
    WriteStrokes();
  }

 private:
  /// A paragraph without a class waits: where another kind follows at once, its mark has only ended
  /// the paragraph before.
  enum Waiting { kNothing, kPageStart, kPlain };

  /// Reads a record of strokes. True when they were untranslated, so that no record of text
  /// follows.
  bool ReadStrokes(std::string_view record) {
    const std::vector<EnglishKeys> strokes = UnpackKeyBanks(record);
    if (writes_strokes_) strokes_.insert(strokes_.end(), strokes.begin(), strokes.end());
    if (!in_.TakeIf(0)) return false;
    if (strokes.empty()) return true;
    in_word_ = false;
    BeginWord();
    out_.WriteUntranslate(KeyBytesToSteno(strokes));
    EndWord("S");
    return true;
  }

  void ReadText(std::string_view record) {
    ByteCursor text(record);
    in_word_ = false;
    if (text.TakeIf(premier::kPlainParagraph)) {
      if (waiting_ == kPlain) OpenWaitingParagraph();
      WriteStrokes();
      waiting_ = kPlain;
    }
    while (!text.AtEnd()) {
      const bool is_class = text.Peek() == premier::kParagraph;
      if (waiting_ == kPlain && !is_class) OpenWaitingParagraph();
      if (text.Peek() < ' ' || text.Peek() >= 0x80) {
        ReadCode(text);
        continue;
      }
      std::size_t length = 0;
      if (text.Peek() == '^' && text.Peek(1) > 0) length = 2;  // a choice may follow as a code
      while (text.Peek(length) >= ' ' && text.Peek(length) < 0x80) ++length;
      ReadWords(text.Take(length));
    }
  }

  void ReadWords(std::string_view words) {
    if (words.starts_with('^') && words.size() > 1 && words[1] != ' ') return WriteChosen(words);
    if (words.find(premier::kBetweenChoices) != npos) return WriteConflict(words);
    if (std::exchange(expects_speaker_, false) && words.find(':') != npos) {
      const std::size_t length = words.find(':') + 1;
      WriteStrokes();
      out_.WriteLabel(WithoutLeadingBlanks(words.substr(0, length)));
      words = WithoutLeadingBlanks(words.substr(length));
    }
    if (words.empty()) return;
    if (!in_word_ && words.find_first_not_of(' ') == npos) {
      // Blanks in a record of their own stand like a word, with another blank before and behind
      // them. The first of several is only a mark.
      blanks_ += words.size() + (words.size() == 1);
      return;
    }
    const bool opens_quotation = words.ends_with(" \"");
    // A blank in front says that a closing mark doesn't close up.
    const bool stands_apart = !in_word_ && words.front() == ' ' && premier::IsClosingMark(words[1]);
    if (stands_apart) words.remove_prefix(1);
    BeginWord(stands_apart || !premier::IsClosingMark(words.front()));
    out_.WriteText(words);
    EndWord(words);
    if (words.ends_with('(') || opens_quotation) blanks_ = 0;
  }

  /// Writes a decided conflict. "^2an ^ and" says that the second choice, "and", holds.
  void WriteChosen(std::string_view words) {
    const int number = words[1] >= '0' ? words[1] - '0' : words[1];
    ByteCursor choices(words, 2);
    std::string_view chosen = choices.TakeThrough(premier::kBetweenChoices);
    for (int i = 1; i < number && !choices.AtEnd(); ++i) {
      chosen = choices.TakeThrough(premier::kBetweenChoices);
    }
    BeginWord();
    out_.WriteString("{\\cxconf {\\cxc ");
    out_.WriteText(WithoutLeadingBlanks(chosen));
    out_.WriteString("}}");
    EndWord(chosen);
  }

  /// Writes an open conflict: "^ an ^ and", or the same without the first mark.
  void WriteConflict(std::string_view words) {
    ByteCursor choices(words, words.starts_with("^ ") ? 2 : 0);
    BeginWord();
    out_.BeginConflict();
    while (!choices.AtEnd()) {
      out_.WriteText(choices.TakeThrough(premier::kBetweenChoices));
      if (!choices.AtEnd()) out_.NextChoice();
    }
    out_.EndConflict();
    EndWord(words);
  }

  /// Writes the blanks and the strokes that wait, once for each record of text.
  void BeginWord(bool needs_blank = true) {
    OpenWaitingParagraph();
    if (!std::exchange(in_word_, true) && blanks_ > 0) {
      out_.WriteText(std::string(blanks_ - !needs_blank, ' '));
    }
    blanks_ = 0;
    out_.WriteString(std::exchange(case_of_word_, {}));
    expects_speaker_ = false;
    has_paragraph_ = true;
    WriteStrokes();
  }

  void EndWord(std::string_view text) {
    // What ends a sentence may stand in front of the quotation mark.
    const std::size_t last = text.find_last_not_of("\"')]");
    if (last != npos) last_ = text[last];
    blanks_ = 1;
  }

  void WriteStrokes() {
    if (!strokes_.empty()) out_.WriteSteno(std::exchange(strokes_, {}));
  }

  /// Writes what stands between two words in place of the blank.
  void WriteJoint(std::string_view words) {
    OpenWaitingParagraph();
    blanks_ = 0;
    out_.WriteString(words);
  }

  void ReadCode(ByteCursor& text) {
    const std::uint8_t code = text.Take();
    switch (code) {
      case premier::kCorrection:
        return ReadWords(kCorrectionNeeded);
      case premier::kForceCase:
        case_of_word_ = text.Peek() < ' ' && text.Take() == 1 ? "\\cxfl " : "\\cxfc ";
        return;
      case premier::kLockedBlank:
        return WriteJoint("\\~");
      case premier::kTabulator:
        return WriteJoint("\\tab ");
      case premier::kDeleteSpace:
        return WriteJoint("\\cxds ");
      case premier::kParagraphEnd:
        text.Take(2);
        return;
      case premier::kIgnoredWithArgument:
        text.Take();
        return;
      case premier::kIgnored:
        return;
      case premier::kParagraph:
        return ReadParagraph(std::string(text.Take(3)));
      case premier::kAttribute:
        return ReadAttribute(text.Take());
      case premier::kFormat:
        return ReadFormat(text);
      case premier::kCommand:
        return ReadCommand(text);
      default:
        return out_.WriteString("{\\*\\cxpphex " + ByteToHex(code) + "}");
    }
  }

  void ReadParagraph(std::string arguments) {
    arguments.resize(3);
    switch (ByteAt(arguments, 0)) {
      case premier::kAnswer:
        if (EndsWithoutMark()) out_.WriteText('?');
        OpenParagraph(CreOutput::kAnswer);
        return out_.WriteString("{\\cxa \\tab A.\\tab}");
      case premier::kQuestion:
        OpenParagraph(CreOutput::kQuestion);
        return out_.WriteString("{\\cxa \\tab Q.\\tab}");
      case premier::kColloquy:
        return OpenParagraph(CreOutput::kColloquy);
      case premier::kOther:
        return OpenParagraph(CreOutput::kContin);
      default:
        return out_.WriteString("\n{\\*\\cxpppg " + Hex(arguments) + "}");
    }
  }

  /// Whether a question ends without its mark. It is known for a question when an answer follows.
  bool EndsWithoutMark() const {
    return is_asked_ && waiting_ != kPlain && std::string_view(".?!:;- ").find(last_) == npos;
  }

  void OpenWaitingParagraph() {
    if (waiting_ != kNothing) OpenParagraph(CreOutput::kNormal);
  }

  void OpenParagraph(CreOutput::Style style) {
    const bool has_waited = std::exchange(waiting_, kNothing) != kNothing;
    // If this paragraph has waited, the strokes that came meanwhile belong to its first word.
    if (!has_waited || style != CreOutput::kNormal) WriteStrokes();
    const bool breaks = std::exchange(has_paragraph_, true) || style == CreOutput::kNormal;
    out_.OpenParagraph(style, breaks ? "\\par\n\\pard" : "\\pard");
    expects_speaker_ = style == CreOutput::kColloquy;
    is_asked_ = style == CreOutput::kQuestion || (is_asked_ && style == CreOutput::kContin);
    blanks_ = 0;
    last_ = ' ';
  }

  void ReadAttribute(std::uint8_t attribute) {
    constexpr std::uint8_t kStrokesOff = 14;
    constexpr std::uint8_t kStrokesOn = 15;
    constexpr std::pair<int, std::string_view> kWords[] = {{0, "\\b1 "},    {1, "\\b0 "},
                                                           {2, "\\ul1 "},   {3, "\\ul0 "},
                                                           {6, "\\super "}, {7, "\\nosupersub "},
                                                           {8, "\\sub "},   {9, "\\nosupersub "},
                                                           {12, ""},        {13, ""},
                                                           {19, ""},        {18, "{\\*\\cxs}"}};
    if (attribute == kStrokesOff || attribute == kStrokesOn) {
      writes_strokes_ = attribute == kStrokesOn;
      return;
    }
    for (const auto& [known, words] : kWords) {
      if (known == attribute) return out_.WriteString(words);
    }
    out_.WriteString("{\\*\\cxppstuff " + ByteToHex(attribute) + "}");
  }

  void ReadFormat(ByteCursor& text) {
    enum {
      kIndent = 2,
      kNewPage = 3,
      kSingle = 4,
      kDouble = 5,
      kFirstMargin = 18,
      kLastMargin = 22
    };
    const int format = text.Take();
    // Behind these two, a single byte that is left is a measure.
    if ((format == kNewPage || format == kDouble) && text.left() == 1) text.Take();
    if (format == kNewPage) {
      out_.WriteForNextParagraph("\\pagebb ");
      if (waiting_ == kNothing) waiting_ = kPageStart;
    }
    if (format == kSingle) out_.WriteString("\\cxsingle ");
    if (format == kDouble) out_.WriteString("\\cxdouble ");
    if (format == kIndent || (format >= kFirstMargin && format <= kLastMargin)) {
      out_.WriteString("\\cxppmarg" + IntToString(format) + ' ');
    }
  }

  void ReadCommand(ByteCursor& text) {
    constexpr int kHeader = 0;
    constexpr int kTemplate = 3;
    const int command = text.Take();
    const std::string_view rest = text.Take(text.left());
    const int variant = ByteAt(rest, 0);
    if (command == kHeader && (variant == 1 || variant == 2)) {
      out_.BeginMarginal("header");
      WriteStrokes();
      out_.WriteText(BytesAt(rest, 2));
      out_.EndMarginal();
    } else if (command == kTemplate && variant == 4) {
      out_.WriteLabel(BytesAt(rest, 2), "\n{\\*\\cxpptemp ");
    } else if (command != kHeader && command != kTemplate) {
      out_.WriteString("{\\*\\cxppcmd " + Hex(rest) + "}");
    }
  }

  ForeignTranscript& job_;
  CreOutput& out_;
  ByteCursor in_;
  std::vector<EnglishKeys> strokes_;  ///< wait for their text
  bool writes_strokes_ = true;
  bool has_paragraph_ = false;
  bool expects_speaker_ = false;
  std::size_t blanks_ = 0;  ///< that wait for the next word
  Waiting waiting_ = kNothing;
  bool is_asked_ = false;          ///< the paragraph is a question or goes on with one
  std::string_view case_of_word_;  ///< that comes next
  bool in_word_ = false;           ///< the record has had text
  char last_ = ' ';
};

}  // namespace

void ConvertPremierPower(ForeignTranscript& job) {
  const std::string ordered = job.companion ? PutBlocksInOrder(job.file, *job.companion) : "";
  PremierPowerReader(job, job.companion ? std::string_view(ordered) : job.file).Read();
}

}  // namespace quorvex
