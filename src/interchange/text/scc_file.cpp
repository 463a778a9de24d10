#include <algorithm>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/time_text.h"
#include "document/model/paragraph_label.h"
#include "interchange/text/caption_files.h"
#include "realtime/captions/out_cc.h"

namespace quorvex {
namespace {

constexpr int kCharacterGenerator = 2;  ///< the encoder that takes no commands
constexpr int kSlotMs = 100;

/// An output of captions that keeps what it would send.
class SccEncoder : public COutCC {
 public:
  SccEncoder(const OutputSettings& settings, OutputHost& host) : COutCC(settings, host) {
    SetOpen(true);
    Output(OutputEvent::kDocument);
  }

  void Send(std::string_view bytes) override { bytes_ += bytes; }

  void WriteLine(const ExportedPart& line, PlainCharacters& plain);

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
  std::string bytes_;
};

/// What stands in front of a line's text, for its margin, label and alignment.
std::u16string LineHead(const ExportedPart& line, int length) {
  const auto blanks = [](int count) { return std::u16string(std::max(count, 0), u' '); };
  const PghFormatData& data = line.at.GetFormatDefinition();
  const CPghFormat format(data);
  std::u16string head = blanks(format.GetMargin1());
  if (line.IsFirst()) {
    head = blanks(format.GetMargin4()) + line.at.GetLabelText();
    head += blanks(format.GetMargin3() - static_cast<int>(head.size()));
  }
  const int room = format.GetMargin2() - static_cast<int>(head.size()) - length;
  constexpr int kCentered = 1;
  constexpr int kRight = 2;
  return blanks(data.align == kCentered ? room / 2 : data.align == kRight ? room : 0) + head;
}

void SccEncoder::WriteLine(const ExportedPart& line, PlainCharacters& plain) {
  const CEngDoc& document = line.at.GetDocument();
  std::vector<VisibleRun> runs = line.GetVisibleRuns();
  int length = 0;
  for (VisibleRun& run : runs) {
    run.text = plain(run.text);
    if (&run == &runs.back()) run.text.erase(run.text.find_last_not_of(u' ') + 1);
    length += static_cast<int>(run.text.size());
  }

  const auto tell = [&](OutputEvent event, std::string_view text = {}) {
    Output(event, text, &line.at);
  };
  tell(OutputEvent::kEndOfLine);
  if (document.header().layout.all_caps_print == 0) tell(OutputEvent::kSuspendCaps);
  tell(OutputEvent::kCaptionMode, CaptionModeText(kRollUp));
  const std::u16string head = LineHead(line, length);
  if (!head.empty()) tell(OutputEvent::kLineText, WStringToStdString(head));
  std::string attributes = AttributesText(FontEntry(), document.user());
  for (const VisibleRun& run : runs) {
    if (run.text.empty()) continue;
    const std::string wanted = AttributesText(document.GetFont(run.font), document.user());
    if (std::exchange(attributes, wanted) != wanted) tell(OutputEvent::kAttributes, wanted);
    tell(OutputEvent::kText, WStringToStdString(run.text));
  }
  FlushWord();
}

}  // namespace

std::optional<std::string> MakeScc(const ExportRange& range, OutputSettings settings) {
  const CEngDoc& document = range.document();
  settings.encoder = kCharacterGenerator;
  settings.caption_mode = kRollUp;
  OutputHost host{document.user(), {}, {}, {}, {}, {}, {}, kRollUp, {}};
  SccEncoder encoder(settings, host);

  std::string file = "Scenarist_SCC V1.0";
  std::int64_t previous = 0;
  const bool done = ForEachParagraph(range, [&](const ExportedPart& part) {
    if (!CountsOnPage(document, part.paragraph()) || part.at.GetParagraphText().empty()) return;
    PlainCharacters plain(false, u' ');
    for (const ExportedPart& line : part.SplitIntoLines()) {
      std::int64_t time = std::max<std::int64_t>(
          std::int64_t{GetShownMilliseconds(line.at)} + document.header().layout.timecode_offset,
          0);
      time += std::max<std::int64_t>(previous / kSlotMs + 1 - time / kSlotMs, 0) * kSlotMs;
      previous = time;
      encoder.WriteLine(line, plain);
      file += "\r\n\r\n" + FormatTimecode(time) + encoder.TakeWords();
    }
  });
  return done ? std::optional(file + "\r\n") : std::nullopt;
}

}  // namespace quorvex
