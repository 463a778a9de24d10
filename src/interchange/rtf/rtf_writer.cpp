#include "interchange/rtf/rtf_writer.h"

#include <algorithm>
#include <array>

#include "core/log.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/model/print_command.h"
#include "document/model/translation_moves.h"
#include "document/sharing/words_of_text.h"
#include "interchange/rtf/rtf_header.h"
#include "layout/lines/label_fields.h"

namespace quorvex {
namespace {

constexpr std::string_view kLineEnd = "\r\n";
constexpr int kBoldWeight = 700;
constexpr char16_t kPageNumber = 0xFDD0;  ///< in place of "{P"; never part of a text

/// Writes times without the fields that the one before has said already.
class TimeGroups {
 public:
  explicit TimeGroups(std::string_view word) : word_(word) {}

  std::string Next(const StrokeTime& time) {
    const Fields fields{time.hour, time.minute, time.second, HundredthsToFrames(time.hundredths)};
    const Fields before = std::exchange(last_, fields);
    if (fields == before || (fields == Fields{} && before[0] != 0)) return {};
    std::string group = "{\\*\\" + std::string(word_);
    for (auto field = std::mismatch(fields.begin(), fields.end(), before.begin()).first;
         field != fields.end(); ++field) {
      group += IntToString(*field) + ':';
    }
    group.back() = '}';
    return group;
  }

 private:
  using Fields = std::array<int, 4>;

  std::string_view word_;
  Fields last_{-1, -1, -1, -1};
};

/// What the file has switched on in the present paragraph.
struct Attributes {
  bool underline = false;
  bool bold = false;
  bool italic = false;
  int shift = 0;  ///< 1 raised, -1 lowered

  std::string ChangeTo(const Attributes& wanted) {
    std::string words;
    if (underline != wanted.underline) words += wanted.underline ? "\\ul" : "\\ul0";
    if (bold != wanted.bold) words += wanted.bold ? "\\b" : "\\b0";
    if (italic != wanted.italic) words += wanted.italic ? "\\i" : "\\i0";
    if (shift != wanted.shift) {
      words += wanted.shift > 0 ? "\\super" : wanted.shift < 0 ? "\\sub" : "\\nosupersub";
    }
    *this = wanted;
    return words;
  }
};

/// What holds from one paragraph to the next, until "\pard".
struct Properties {
  int left = 0;
  int first_line = 0;
  int right = 0;
  int spacing = 0;
  int align = 0;
};

class RtfWriter {
 public:
  explicit RtfWriter(const CEngDoc& document)
      : document_(document), layout_(document.header().layout) {}

  void WriteParagraph(const ExportedPart& part);
  std::string Finish();

 private:
  void NotePrintCommand(const CDocHandle& at);
  void BreakParagraph(const CDocHandle& at);
  void WriteCommands();
  void OpenHeaderOrFooter(int base);
  void CloseHeaderOrFooter();
  void WriteProperties(const CDocHandle& at);
  void WriteSpacing(int spacing);
  void WriteLabel(const CDocHandle& at);
  void WriteTabbedLabel(const CDocHandle& at);
  void WriteTime(const ParagraphTime& time);
  void WriteStrokes(const CParagraph& paragraph, const VisibleRun& run);
  void WriteOutline(const CParagraph& paragraph, const StrokeRange& strokes);
  void WriteFont(int number);
  void WriteRun(const VisibleRun& run);
  void WriteCharacter(char16_t c);
  void OpenRun(char16_t first);
  void CloseRun();

  const CEngDoc& document_;
  const PageLayout& layout_;
  std::string body_;
  int strokes_ = 0;
  TimeGroups clock_{"cxt"};
  TimeGroups elapsed_{"cxe"};

  bool has_begun_ = false;
  std::string commands_;  ///< wait for the paragraph that they stand in front of
  bool breaks_page_ = false;
  bool resets_properties_ = false;
  Properties properties_;
  std::optional<int> open_base_;  ///< of the header or footer that is being written
  bool has_section_ = false;

  int column_ = 0;  ///< that the paragraph has reached, if it is a single line
  int font_ = -1;
  Attributes attributes_;
  bool all_caps_ = false;
  bool literal_ = false;
  int type_ = kPlainText;
  std::optional<std::string_view> run_end_;  ///< what ends the open run; nothing while none is open
};

/// Notes the print commands that RTF has, too. The texts of commands don't go out: they are names
/// of files, scripts and remarks, and nobody has said them.
void RtfWriter::NotePrintCommand(const CDocHandle& at) {
  const int command = at.GetParagraphFormat();
  if (command == kPageBreak) {
    commands_ += "\\pagebb";
    breaks_page_ = true;
  }
  if (command == kNewPageNumber) commands_ += RtfWord("pgnstarts", at.GetParagraphLabel()) + " ";
}

void RtfWriter::BreakParagraph(const CDocHandle& at) {
  if (!at.IsLinelessFormat()) CloseHeaderOrFooter();
  if (std::exchange(has_begun_, true)) {
    body_.append("\\par").append(kLineEnd);
    const bool by_blank_lines = layout_.military != 0 && !layout_.lines_to_print.starts_with('0');
    if (by_blank_lines && at.GetParagraphSpacing() > 1) {
      // The mark tells our own reader that this is spacing and no paragraph.
      body_.append("{\\*\\cxblankline}\\par").append(kLineEnd);
    }
  }
  WriteCommands();
}

void RtfWriter::WriteCommands() {
  if (resets_properties_) {
    body_ += "\\pard";
    properties_ = {};
  }
  body_ += std::exchange(commands_, {});
  // A page break is a property too, and must not pass on to the next paragraph.
  resets_properties_ = std::exchange(breaks_page_, false);
}

void RtfWriter::OpenHeaderOrFooter(int base) {
  if (open_base_ == base) return;
  CloseHeaderOrFooter();
  if (std::exchange(has_section_, true)) body_ += "\\sect }";
  body_ += base == kPghHeader ? "\\sectd {{\\header " : "\\sectd {{\\footer ";
  open_base_ = base;
}

void RtfWriter::CloseHeaderOrFooter() {
  if (std::exchange(open_base_, std::nullopt)) body_ += '}';
}

void RtfWriter::WriteProperties(const CDocHandle& at) {
  const PghFormatData& format = at.GetFormatDefinition();
  // On paper, parts of a label may stand beside the text's own column. Here they are text, which
  // needs a little more room than it takes, or the last number would go to a line of its own.
  const int label_end = GetTabbedLabelEnd(document_, at.GetParagraph());
  const int right =
      label_end == 0 ? format.right : std::max(format.right, (label_end + 1) * kTwipsPerColumn);
  const Properties now{format.left, format.indent - format.left, right, at.GetParagraphSpacing(),
                       format.align};
  const Properties before = std::exchange(properties_, now);
  body_ += RtfWord("s", GetRtfStyle(document_.header().formats, at.GetParagraphFormat()));
  if (now.left != before.left) body_ += RtfWord("li", now.left);
  if (now.first_line != before.first_line) body_ += RtfWord("fi", now.first_line);
  if (now.right != before.right) body_ += RtfWord("ri", GetRtfTextWidth(layout_) - now.right + 1);
  if (now.spacing != before.spacing) WriteSpacing(now.spacing);
  if (now.align != before.align) body_ += RtfAlignment(now.align);
  body_ += ' ';
}

void RtfWriter::WriteSpacing(int spacing) {
  const int height = layout_.line_height;
  body_ += spacing == 1 ? "\\cxsingle" : "\\cxdouble";
  if (layout_.military != 0 && layout_.lines_to_print.starts_with('0')) {
    body_ += RtfWord("sb", spacing == 1 ? 0 : height);
  }
  body_ += RtfWord("sl", layout_.military != 0 ? height : height * spacing);
}

void RtfWriter::WriteLabel(const CDocHandle& at) {
  const PghFormatData& format = at.GetFormatDefinition();
  WriteFont(at.GetParagraphLabelFont() != 0 ? at.GetParagraphLabelFont() : format.label_font);
  std::u16string label = GetLabelStart(document_, at.GetParagraph());
  column_ = format.indent / kTwipsPerColumn;
  if (label.empty()) return;
  const int width = (format.text - format.indent) / kTwipsPerColumn;
  if (std::ssize(label) < width) label.resize(static_cast<std::size_t>(width), u' ');
  column_ += static_cast<int>(label.size());
  body_ += "{\\cxa " + RtfText(label) + "}";
}

/// Writes what a label has at tab stops, behind the text. Blanks lead there, since readers of such
/// files have tab stops of their own. Common ones may be wider when several follow each other, and
/// the line could break there.
void RtfWriter::WriteTabbedLabel(const CDocHandle& at) {
  std::string label = RtfText(GetTabbedLabel(document_, at.GetParagraph(), column_));
  ReplaceAll(label, " ", "\\~");
  if (!label.empty()) body_ += "{\\cxa " + label + "}";
}

void RtfWriter::WriteTime(const ParagraphTime& time) {
  body_ += clock_.Next(time.time);
  body_ += elapsed_.Next(MsToTimeBytes(std::max(time.elapsed, 0)));
}

/// Strokes without text, such as those of deleted words, are no outline. Each keeps its own time.
void RtfWriter::WriteStrokes(const CParagraph& paragraph, const VisibleRun& run) {
  const bool has_word = run.text.find_first_not_of(u' ') != run.text.npos;
  if (has_word) return WriteOutline(paragraph, run.strokes);
  for (int i = run.strokes.first; i < run.strokes.end(); ++i) WriteOutline(paragraph, {i, 1});
}

void RtfWriter::WriteOutline(const CParagraph& paragraph, const StrokeRange& strokes) {
  const std::string keys = ReadKeys(paragraph, strokes);
  if (keys.empty()) return;
  const ParagraphUnit first = paragraph.GetStrokeUnit(strokes.first);
  const LayoutId layout = first.layout == kTextLayout ? kTextLayout : kStandardLayout;
  CloseRun();
  body_ += kLineEnd;
  WriteTime({first.time, first.milliseconds});
  body_ += "{\\*\\cxs " + RtfText(StdStringToWString(KeysToStenoText(layout, keys))) + "}";
  strokes_ += static_cast<int>(StrokeCount(keys));
}

void RtfWriter::WriteFont(int number) {
  if (number < 0 || number >= std::ssize(document_.header().fonts)) number = 0;
  if (std::exchange(font_, number) == number) return;
  const FontEntry& font = document_.GetFont(number);
  const auto half_points = static_cast<int>(std::abs(std::int64_t{font.height}) * 145 / 94);
  body_ += RtfWord("f", number) + RtfWord("fs", half_points) +
           attributes_.ChangeTo({font.underline != 0, font.weight >= kBoldWeight, font.italic != 0,
                                 (font.vertical > 0) - (font.vertical < 0)}) +
           ' ';
}

void RtfWriter::OpenRun(char16_t first) {
  run_end_ = "";
  if (type_ == kUntranslated) {
    body_ += "\\cxun ";
  } else if (type_ == kConflict && first == u'\\') {
    body_ += "{\\cxconf [{\\cxc ";
    run_end_ = "}]}";
  } else if (type_ >= kConflict && type_ <= kAutoSelected) {
    body_ += "{\\cxconf {\\cxc ";
    run_end_ = "}}";
  } else if (type_ >= kTypedText && type_ <= kAutoText) {
    body_ += "{\\*\\cxs }";
  }
}

void RtfWriter::CloseRun() { body_ += std::exchange(run_end_, std::nullopt).value_or(""); }

void RtfWriter::WriteCharacter(char16_t c) {
  const bool in_conflict = type_ == kConflict;
  if (c == kLiteralOn || c == kLiteralOff) {
    literal_ = c == kLiteralOn;
  } else if (c == kLockSpace) {
    body_ += "\\~";
  } else if (IsTab(c)) {
    body_ += "\\tab ";
  } else if (c == kPageNumber) {
    body_ += "\\chpgn ";
  } else if (c == u'-') {
    body_ += "\\_";
  } else if (in_conflict && c == u'\\') {
    body_ += "}|{\\cxc ";
  } else if (in_conflict && c == u'^') {
    body_ += "\\cxds ";
  } else if (!in_conflict || c != u'|') {
    AppendRtfCharacter(body_, all_caps_ && !literal_ ? ToUpperChar(c) : c);
  }
}

void RtfWriter::WriteRun(const VisibleRun& run) {
  if (run.text.empty()) return;
  if (run.type != type_) {
    // Only a blank or a brace ends an untranslate.
    if (type_ == kUntranslated && run_end_ && run.text.front() != u' ') body_ += "{}";
    CloseRun();
    type_ = run.type;
  }
  WriteFont(run.font);
  const bool begins_at_word = type_ >= kUntranslated && type_ <= kAutoSelected;
  for (const char16_t c : run.text) {
    if (c == u' ' && type_ == kUntranslated) CloseRun();
    const bool opens = !run_end_ && (c != u' ' || !begins_at_word);
    if (opens) OpenRun(c);
    if (!opens || type_ != kConflict || c != u'\\') WriteCharacter(c);
  }
}

void RtfWriter::WriteParagraph(const ExportedPart& part) {
  const CDocHandle& at = part.at;
  std::vector<VisibleRun> runs = part.GetRunsWithOwnStrokes();
  if (at.IsPrintCommand()) {
    NotePrintCommand(at);
    for (const VisibleRun& run : runs) WriteStrokes(part.paragraph(), run);
    return;
  }
  BreakParagraph(at);
  const bool has_own_strokes = at.index() == 0 && at.GetParagraphStrokes() > 0;
  // Nobody is to read from it who was heard under seal, when the label has another name for him.
  const bool is_hidden = std::ranges::any_of(runs, &VisibleRun::concealed) &&
                         std::ranges::none_of(runs, [](const auto& run) {
                           return !run.concealed && HasWord(run.text);
                         });
  if (is_hidden) runs.front().strokes = {};
  if (has_own_strokes && !runs.empty() && runs.front().strokes.count > 0) {
    WriteOutline(part.paragraph(), std::exchange(runs.front().strokes, {}));
  } else {
    WriteTime(part.paragraph().GetTimeStamp());
  }
  if (at.IsLinelessFormat()) {
    OpenHeaderOrFooter(at.GetFormatDefinition().base);
  } else {
    WriteProperties(at);
    WriteLabel(at);
  }

  all_caps_ = layout_.all_caps_print != 0 || at.GetFormatDefinition().caps != 0;
  literal_ = false;
  for (VisibleRun& run : runs) {
    if (at.IsLinelessFormat()) ReplaceAllW(run.text, u"{P", {&kPageNumber, 1});
    WriteStrokes(part.paragraph(), run);
    WriteRun(run);
    column_ += static_cast<int>(run.text.size());
  }
  CloseRun();
  if (!at.IsLinelessFormat()) WriteTabbedLabel(at);
  if (const std::string words = attributes_.ChangeTo({}); !words.empty()) body_ += words + ' ';
  if (font_ != 0 || at.IsLinelessFormat()) font_ = -1;
}

std::string RtfWriter::Finish() {
  CloseHeaderOrFooter();
  if (!commands_.empty()) {
    body_.append("\\par").append(kLineEnd);
    WriteCommands();
  }
  if (has_section_) body_ += "\\sect }";
  return MakeRtfHeader(document_, strokes_) + body_ + '}';
}

}  // namespace

std::optional<std::string> MakeRtfTranscript(const ExportRange& range) {
  WriteLog("RTF conversion started");
  RtfWriter writer(range.document());
  if (!ForEachParagraph(range, [&](const ExportedPart& part) { writer.WriteParagraph(part); })) {
    return std::nullopt;
  }
  WriteLog("end of RTF conversion");
  return writer.Finish();
}

}  // namespace quorvex
