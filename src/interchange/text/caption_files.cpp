#include "interchange/text/caption_files.h"

#include <algorithm>
#include <span>

#include "core/text/strings.h"
#include "document/model/paragraph_label.h"
#include "interchange/text/caption_clock.h"
#include "layout/exports/markup_text.h"
#include "layout/lines/label_fields.h"

namespace quorvex {
namespace {

constexpr int kMsPerSecond = 1000;
constexpr int kReadingTime = 3000;  ///< in milliseconds, of what nothing follows

struct Cue {
  std::int64_t start = 0;
  std::int64_t end = 0;
  std::string text;  ///< escaped
};

Cue MakeCue(const ExportedPart& part, PlainCharacters& plain, CaptionClock& clock) {
  const CEngDoc& document = part.at.GetDocument();
  std::u16string text = part.IsFirst() ? plain(GetLabelStart(document, part.paragraph())) : u"";
  if (!text.empty() && !text.ends_with(u' ')) text += u' ';
  for (const VisibleRun& run : part.GetVisibleRuns()) text += plain(run.text);
  if (part.IsFirst()) {
    text += plain(GetTabbedLabel(document, part.paragraph(), static_cast<int>(text.size())));
  }
  text.erase(text.find_last_not_of(u' ') + 1);

  CDocHandle first(part.at);
  first.SkipToTextChar();
  const std::int64_t start = clock.Read(first);
  Cue cue{start, clock.Read(part.GetLastCharacter()), EscapeMarkup(text)};
  ReplaceAll(cue.text, EscapeMarkup(u"¶"), "&#x266A;");  // captioners write it for a note of music
  return cue;
}

/// Shows captions one after the other, each for as long as its text needs beside the others.
void ShareTime(std::span<Cue> cues, std::int64_t start, std::int64_t end) {
  std::size_t letters = 0;
  for (const Cue& cue : cues) letters += cue.text.size();
  std::size_t shown = 0;
  for (Cue& cue : cues) {
    const auto after = [&] {
      return start +
             (end - start) * static_cast<std::int64_t>(shown) / static_cast<std::int64_t>(letters);
    };
    cue.start = after();
    shown += cue.text.size();
    cue.end = after();
  }
}

/// Puts captions into the order of the sound, from which paragraphs may have been moved. Each stays
/// until the next one comes, the last one until it can have been read. Typed text has no time of
/// its own: it shares that of the text before it.
void Arrange(std::vector<Cue>& cues) {
  std::ranges::stable_sort(cues, {}, &Cue::start);
  for (auto first = cues.begin(); first != cues.end();) {
    const auto next = std::ranges::find_if(
        first, cues.end(), [&](const Cue& cue) { return cue.start > first->start; });
    const std::span<Cue> together(first, next);
    std::int64_t end =
        std::ranges::max(together, {}, &Cue::end).end + kReadingTime * std::ssize(together);
    if (next != cues.end()) end = next->start;
    ShareTime(together, first->start, end);
    first = next;
  }
}

std::optional<std::vector<Cue>> CollectCues(const ExportRange& range, bool by_lines) {
  std::vector<Cue> cues;
  CaptionClock clock;
  const bool done = ForEachParagraph(range, [&](const ExportedPart& part) {
    if (!CountsOnPage(range.document(), part.paragraph())) return;
    PlainCharacters plain(range.document().header().layout.all_caps_print != 0, u' ');
    for (const ExportedPart& piece : by_lines ? part.SplitIntoLines() : std::vector{part}) {
      Cue cue = MakeCue(piece, plain, clock);
      if (cue.text.empty()) continue;
      cues.push_back(std::move(cue));
    }
  });
  if (!done) return std::nullopt;
  Arrange(cues);
  return cues;
}

/// "00:00:01.500"
std::string TtmlTime(std::int64_t milliseconds) {
  const auto seconds = static_cast<int>(milliseconds / kMsPerSecond);
  return FormatTwoDigits(seconds / 3600) + ":" + FormatTwoDigits(seconds / 60 % 60) + ":" +
         FormatTwoDigits(seconds % 60) + "." +
         IntToString(kMsPerSecond + milliseconds % kMsPerSecond).substr(1);
}

}  // namespace

std::optional<std::string> MakeTtml(const ExportRange& range) {
  const auto cues = CollectCues(range, true);
  if (!cues) return std::nullopt;
  std::string file =
      "<tt xmlns=\"http://www.w3.org/ns/ttml\" xml:lang=\"en\">\r\n<body>\r\n<div>\r\n";
  for (const Cue& cue : *cues) {
    file += "<p begin=\"" + TtmlTime(cue.start) + "\" end=\"" + TtmlTime(cue.end) + "\">" +
            cue.text + "</p>\r\n";
  }
  return file + "</div>\r\n</body>\r\n</tt>\r\n";
}

std::optional<std::string> MakeSami(const ExportRange& range, std::u16string_view title) {
  const auto cues = CollectCues(range, false);
  if (!cues) return std::nullopt;
  const std::string name = EscapeMarkup(title);
  std::string file =
      "<SAMI>\r\n<HEAD>\r\n<TITLE>" + name + "</TITLE>\r\n<SAMIParam>\r\n\t  Media {" + name +
      ".wav}\r\n  Metrics {time:ms;}\r\n  Spec {MSFT:1.0;}\r\n</SAMIParam>\t"
      "<STYLE TYPE=\"text/css\">\r\n<!--\r\n"
      "\t P { font-family: Arial; font-weight: normal; color: white; background-color: black; "
      "text-align: center; }\r\n"
      "\t .ENUSCC { name: English; lang: en-US ; SAMIType: CC ; }\r\n"
      "-->\r\n</STYLE>\r\n\t</HEAD>\r\n<BODY>\r\n";
  const auto show = [&](std::int64_t start, const std::string& text) {
    file += "<SYNC Start=" + IntToString(start) + ">\r\n  <P Class=ENUSCC>" + text +
            "</P>\r\n</SYNC>\r\n";
  };
  for (const Cue& cue : *cues) show(cue.start, cue.text);
  // Only another caption takes the last one off the screen.
  if (!cues->empty()) show(cues->back().end, "&nbsp;");
  return file + "</BODY>\r\n</SAMI>\r\n";
}

}  // namespace quorvex
