#include <algorithm>

#include "core/text/chars.h"
#include "core/text/nearest_letters.h"
#include "core/text/strings.h"
#include "core/time/time_text.h"
#include "document/model/paragraph_label.h"
#include "interchange/text/caption_clock.h"
#include "interchange/text/caption_files.h"
#include "realtime/captions/out_cc.h"
#include "realtime/scripts/script_captions.h"

namespace quorvex {
namespace {

constexpr int kCharacterGenerator = 2;  ///< the encoder that takes no commands
constexpr int kSlotMs = 100;
constexpr int kScreenColumns = 32;
constexpr int kLastCaptionMs = 3000;  ///< at least, once all of it has been sent
constexpr int kWordsPerSecond = 30;   ///< a frame has room for one

/// An output of captions that keeps what it would send.
class SccEncoder : public COutCC, private LessonSink {
 public:
  SccEncoder(const OutputSettings& settings, OutputHost& host) : COutCC(settings, host) {
    SetLessonSink(this);
    SetOpen(true);
    Output(OutputEvent::kDocument);
  }

  /// " 9425 94ad": two bytes a word, with odd parity. A control code must be a word of its own.
  std::string TakeWords() {
    std::string paired;
    for (const char byte : std::exchange(bytes_, {})) {
      const bool begins_code = byte >= 0x10 && byte <= 0x1F;
      if (begins_code && paired.size() % 2 != 0) paired += '\0';
      paired += byte;
    }
    if (paired.size() % 2 != 0) paired += '\0';
    std::string words;
    for (std::size_t i = 0; i < paired.size(); ++i) {
      if (i % 2 == 0) words += ' ';
      words += ByteToHex(static_cast<std::uint8_t>(paired[i]), true);
    }
    return ToLowerCase(words);
  }

 private:
  void OnText(std::string_view bytes) override { bytes_ += bytes; }
  void OnStroke(std::string_view /*stroke*/) override {}

  std::string bytes_;
};

/// The part's lines, with marks for what is redacted. They are fitted to the screen, since a
/// decoder would cut off the end of a line laid out for paper.
std::vector<ScriptLine> ReadVisibleLines(const ExportedPart& part) {
  PlainCharacters plain(false, u' ');
  std::vector<ScriptLine> lines;
  for (const ExportedPart& line : part.SplitIntoLines()) {
    ScriptLine shown{line.at, {}};
    shown.start.SkipToTextChar();
    for (const VisibleRun& run : line.GetVisibleRuns()) {
      shown.runs.push_back({plain(run.text), run.font});
    }
    for (ScriptLine& row : shown.FitInto(kScreenColumns)) lines.push_back(std::move(row));
  }
  return lines;
}

/// Each caption has a slot of its own, later than that of the one before.
std::int64_t GetSlot(std::int64_t time, std::int64_t previous) {
  return time + std::max<std::int64_t>(previous / kSlotMs + 1 - time / kSlotMs, 0) * kSlotMs;
}

}  // namespace

std::optional<std::string> MakeScc(const ExportRange& range, OutputSettings settings,
                                   std::u16string* lost_letters) {
  const CEngDoc& document = range.document();
  settings.encoder = kCharacterGenerator;
  settings.caption_mode = kRollUp;
  settings.force_margins = 0;  // the lines are fitted here
  settings.pre_send = 0;       // the last caption would never be shown
  OutputHost host{.user = document.user()};
  SccEncoder encoder(settings, host);
  ScriptCaptions captions(encoder);

  std::string file = "Scenarist_SCC V1.0";
  CaptionClock clock(document.header().layout.time_style != 0 ? CaptionClock::Shows::kElapsed
                                                              : CaptionClock::Shows::kTimeOfDay);
  std::int64_t time = 0;
  std::int64_t sent = 0;  ///< when the last one is on its screen
  std::int64_t last_stroke = 0;
  CaptionMode style = kRollUp;
  const bool done = ForEachParagraph(range, [&](const ExportedPart& part) {
    const ScriptCommand command = ScriptCommand::Read(part.paragraph());
    style = command.GetStyle(style);
    captions.SendCommand(command, part.at);
    const bool is_empty = part.at.GetParagraphText().empty() && part.at.GetLabelText().empty();
    if (!CountsOnPage(document, part.paragraph()) || is_empty) return;
    const std::vector<ScriptLine> lines = ReadVisibleLines(part);
    ToNearestLetters(part.at.GetLabelText(), lost_letters);
    for (const ScriptLine& line : lines) {
      for (const auto& run : line.runs) ToNearestLetters(run.text, lost_letters);
    }
    const std::size_t most = style == kPopOn ? encoder.CountPopOnRows() : 1;
    for (std::span<const ScriptLine> left = lines; !left.empty();) {
      const std::size_t count = std::min(most, left.size());
      time = GetSlot(clock.Read(left.front().start), time);
      captions.SendCaption(left.first(count), style);
      left = left.subspan(count);
      const std::string words = encoder.TakeWords();
      file += "\r\n\r\n" + FormatTimecode(time) + words;
      sent = time + std::ranges::count(words, ' ') * 1000 / kWordsPerSecond;
    }
    last_stroke = GetSlot(clock.Read(part.GetLastCharacter()), time);
  });
  if (time > 0) {
    encoder.Output(OutputEvent::kClearScreen);
    file += "\r\n\r\n" + FormatTimecode(std::max(last_stroke, sent + kLastCaptionMs)) +
            encoder.TakeWords();
  }
  return done ? std::optional(file + "\r\n") : std::nullopt;
}

}  // namespace quorvex
