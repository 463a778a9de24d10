#include "realtime/scripts/script_captions.h"

#include <algorithm>
#include <utility>

#include "core/text/strings.h"
#include "document/eng_doc.h"
#include "document/model/paragraph_label.h"
#include "layout/lines/label_fields.h"
#include "realtime/outputs.h"

namespace quorvex {
namespace {

using E = OutputEvent;

constexpr int kCentered = 1;
constexpr int kRightAligned = 2;
constexpr char16_t kHardSpace = 0x10;
constexpr char16_t kTabulator = 0x11;

std::string PlainAttributes() { return {0, kCaptionWhite}; }

ScriptLine ReadLine(const CDocHandle& start, AirScope scope, const IsMissedAt& is_missed) {
  ScriptLine line{start, {}};
  for (const AirCharacter& shown :
       ReadAirText(start.GetDocument(), start.GetParagraph(), std::max(start.GetCharIndex(), 0),
                   start.FindNextLineStart(), scope, is_missed)) {
    const int font = shown.font != 0 ? shown.font : start.GetFormatDefinition().font;
    if (line.runs.empty() || line.runs.back().font != font) line.runs.push_back({{}, font});
    line.runs.back().text += shown.character;
    line.runs.back().indexes.push_back(shown.index);
  }
  return line;
}

/// The runs as they appear on a screen: with blanks for hard ones and tabs, and none at the end.
std::vector<ScriptLine::Run> AsShown(std::vector<ScriptLine::Run> runs) {
  for (ScriptLine::Run& run : runs) {
    std::ranges::replace_if(
        run.text, [](char16_t c) { return c == kHardSpace || c == kTabulator; }, u' ');
  }
  for (; !runs.empty(); runs.pop_back()) {
    std::u16string& last = runs.back().text;
    last.erase(last.find_last_not_of(u' ') + 1);
    if (!last.empty()) break;
  }
  return runs;
}

int CountColumns(const std::vector<ScriptLine::Run>& runs) {
  std::ptrdiff_t columns = 0;
  for (const ScriptLine::Run& run : runs) {
    columns += std::ranges::count_if(run.text, [](char16_t c) { return c >= u' '; });
  }
  return static_cast<int>(columns);
}

/// What stands in front of a line's text: its label, and blanks for its margin and alignment.
std::u16string MakeHead(const ScriptLine& line, int length) {
  if (line.is_bare) return {};
  const PghFormatData& definition = line.start.GetFormatDefinition();
  const CPghFormat format(definition);
  const CEngDoc& document = line.start.GetDocument();
  const CParagraph* const label = line.FindLabel();
  const std::u16string head =
      label ? PlaceLabel(GetFormatDefinition(document, *label), GetLabelLine(document, *label))
            : Blanks<std::u16string>(format.GetMargin1());
  const int room = format.GetMargin2() - static_cast<int>(head.size()) - length;
  if (definition.align == kCentered) return Blanks<std::u16string>(room / 2) + head;
  return definition.align == kRightAligned ? Blanks<std::u16string>(room) + head : head;
}

std::vector<ScriptLine::Run> CutOut(const std::vector<ScriptLine::Run>& runs, std::size_t begin,
                                    std::size_t end) {
  std::vector<ScriptLine::Run> piece;
  for (std::size_t at = 0; const ScriptLine::Run& run : runs) {
    const std::size_t from = std::max(begin, at);
    const std::size_t to = std::min(end, at + run.text.size());
    if (from < to) piece.push_back({run.text.substr(from - at, to - from), run.font});
    at += run.text.size();
  }
  return piece;
}

/// Where a character of the line stands: in the live transcript if the line was put there, or else
/// in the script. Nothing for a line from a file.
std::optional<CDocHandle> FindPlace(const ScriptLine& line, const ScriptLine::Run& run,
                                    std::size_t character) {
  if (run.indexes.empty()) return {};
  CDocHandle place = line.start;
  place.SetCharIndex(run.indexes[character]);
  if (!line.on_record) return place;
  const int line_start = std::max(line.start.GetCharIndex(), 0);
  auto before = place.GetParagraph().GetPlainText(line_start, place.GetCharIndex()).size();
  place = *line.on_record;
  const CodedText& text = place.GetParagraph().text();
  int index = text.SkipCodes(place.GetCharIndex());
  for (; before > 0; --before) index = text.NextText(index);
  place.SetCharIndex(index);
  return place;
}

bool KeepsItsCase(const CDocHandle& at) {
  return at.GetDocument().header().layout.all_caps_print == 0;
}

}  // namespace

std::vector<ScriptLine> ScriptLine::Read(const CDocHandle& at, bool whole, AirScope scope,
                                         const IsMissedAt& is_missed) {
  std::vector<ScriptLine> lines;
  CDocHandle start(at.GetDocument(), at.GetParagraph(), std::max(at.GetLineStart(), 0));
  do {
    ScriptLine line = ReadLine(start, scope, is_missed);
    if (scope == AirScope::kEverything || !line.runs.empty()) lines.push_back(std::move(line));
    start.SetCharIndex(start.FindNextLineStart());
  } while (whole && !start.IsAtParagraphEnd());
  return lines;
}

std::u16string ScriptLine::GetText() const {
  std::u16string text;
  for (const Run& run : runs) text += run.text;
  return text;
}

bool ScriptLine::EndsPlainly() const {
  const CEngDoc& document = start.GetDocument();
  const std::vector<Run> shown = AsShown(runs);
  return shown.empty() ||
         AttributesText(document.GetFont(shown.back().font), document.user()) == PlainAttributes();
}

std::vector<ScriptLine> ScriptLine::FitInto(int columns) const {
  ScriptLine whole{start, AsShown(runs), on_record, true};
  const int length = CountColumns(whole.runs);
  const CParagraph* const speaker = FindLabel();
  std::u16string label = speaker ? GetLabelLine(start.GetDocument(), *speaker) : u"";
  // A margin puts a caption in its place on the screen, but that of a label is meant for paper.
  const bool has_place = label.empty() || start.GetFormatDefinition().align != 0;
  // An output holds a label back until text follows. None follows that of a by-line, so it goes out
  // as text.
  const bool fits = length > 0 && std::ssize(MakeHead(*this, length)) + length <= columns;
  if (has_place && fits) return {*this};

  if (!label.empty() && !label.ends_with(u' ')) label += u' ';
  whole.runs.insert(whole.runs.begin(), {label, start.GetFormatDefinition().label_font});
  const std::u16string text = whole.GetText();
  // One column stays free for the code of the row's first attributes, which can't take that of a
  // blank.
  const auto room = static_cast<std::size_t>(columns - 1);
  std::vector<ScriptLine> rows;
  std::size_t passed = label.size();
  for (std::size_t begin = 0, end = 0; (begin = text.find_first_not_of(u' ', end)) != text.npos;) {
    end = text.size() - begin <= room ? text.size() : text.rfind(u' ', begin + room);
    if (end == text.npos || end < begin) end = begin + room;
    for (; passed < begin; ++passed) whole.start.MoveChars(1);
    rows.push_back({whole.start, CutOut(whole.runs, begin, end), on_record, true});
  }
  return rows.empty() ? std::vector{whole} : rows;
}

void ScriptCaptions::ForEachOutput(const std::function<void(COutReal& output)>& work) const {
  if (only_) return work(*only_);
  for (int i = 0; i < outputs_->size(); ++i) work((*outputs_)[i]);
}

void ScriptCaptions::Tell(OutputEvent event, const EventText& text, const CDocHandle* at) {
  only_ ? only_->Output(event, text, at)
        : outputs_->BroadcastToOutputs(text, event, at, receivers_);
}

/// Tells the outputs of an event of pop-on captions. In the other style, only those have to hear it
/// that can't show anything but whole captions.
void ScriptCaptions::TellPopOn(OutputEvent event, CaptionMode style, const CDocHandle* at) {
  if (style == kPopOn) return Tell(event, {}, at);
  ForEachOutput([&](COutReal& output) {
    if (output.ShowsWholeCaptions()) output.Output(event, {}, at);
  });
}

void ScriptCaptions::SendCommand(const ScriptCommand& command, const CDocHandle& at) {
  if (command.kind == ScriptCommand::kPosition) Tell(E::kCaptionRows, command.GetRowsText(), &at);
  if (command.kind == ScriptCommand::kBlank) Tell(E::kClearScreen, kWhenRead, &at);
}

void ScriptCaptions::SendCaption(std::span<const ScriptLine> lines, CaptionMode style) {
  if (lines.empty()) return;
  BeginCaption(lines.front(), style);
  for (const ScriptLine& line : lines) {
    if (&line != &lines.front()) {
      Tell(E::kText, " ", &line.start);
      BeginLine(line);
    }
    SendLine(line);
  }
  TellPopOn(E::kFlushCaption, style);
  EndCaption(lines.back().start);
}

void ScriptCaptions::BeginCaption(const ScriptLine& line, CaptionMode style) {
  const CDocHandle& at = line.start;
  Tell(E::kRelease, only_ ? kOfLiveText : std::u16string_view(), &at);
  ForEachOutput(&COutReal::SpareEmptyLine);
  if (style == kPopOn) Tell(E::kText, " ", &at);
  BeginLine(line);
  if (KeepsItsCase(at)) Tell(E::kSuspendCaps, {}, &at);
  TellPopOn(E::kBeginCaption, style, &at);
  Tell(E::kCaptionMode, CaptionModeText(style), &at);
}

void ScriptCaptions::EndCaption(const CDocHandle& at) {
  Tell(E::kHold, {}, &at);
  ForEachOutput([&](COutReal& output) {
    if (!output.ShowsLineAtItsEnd()) return;
    output.Output(E::kEndOfLine, {}, &at);
    output.SpareEmptyLine();
  });
  if (KeepsItsCase(at)) Tell(E::kRestoreCaps, {}, &at);
}

void ScriptCaptions::BeginLine(const ScriptLine& line) {
  Tell(E::kEndOfLine, line_end::kScript, line.on_record ? &*line.on_record : &line.start);
}

void ScriptCaptions::SendLine(const ScriptLine& line) {
  // Some receivers begin every row in white, others go on as they were.
  bool are_plain = !left_attributes_;
  ForEachOutput([&](const COutReal& output) { are_plain = are_plain && output.IsPlain(); });
  attributes_ = are_plain ? PlainAttributes() : std::string();
  const std::vector<ScriptLine::Run> runs = AsShown(line.runs);
  SendHead(line, CountColumns(runs));
  std::u16string word;
  std::optional<CDocHandle> place;
  for (const ScriptLine::Run& run : runs) {
    if (!run.text.empty() && ChangesAttributes(line.start, run.font)) {
      // In captions the code for attributes takes a column: it may as well be that of the blank.
      const bool has_blank = word.ends_with(u' ');
      if (has_blank) word.pop_back();
      SendWord(word, place, line.start);
      Tell(E::kAttributes, attributes_, &line.start);
      if (has_blank) Tell(E::kText, " ", &line.start);
    }
    for (std::size_t i = 0; i < run.text.size(); ++i) {
      if (run.text[i] == u' ' && !word.ends_with(u' ')) SendWord(word, place, line.start);
      if (word.empty()) place = FindPlace(line, run, i);
      word += run.text[i];
    }
  }
  SendWord(word, place, line.start);
  Tell(E::kFlush, {}, &line.start);
}

/// Sends a word by itself, since it may be redacted before its receivers are reached.
void ScriptCaptions::SendWord(std::u16string& word, const std::optional<CDocHandle>& place,
                              const CDocHandle& at) {
  if (word.empty()) return;
  if (place) Tell(E::kWord, {}, &*place);
  Tell(E::kText, std::exchange(word, {}), &at);
}

void ScriptCaptions::SendHead(const ScriptLine& line, int length) {
  const CDocHandle& at = line.start;
  const std::u16string head = MakeHead(line, length);
  const std::size_t indent = head.find_first_not_of(u' ');
  const int own_font = at.GetParagraphLabelFont();
  if (indent == head.npos ||
      !ChangesAttributes(at, own_font != 0 ? own_font : at.GetFormatDefinition().label_font)) {
    if (indent == head.npos) {
      if (!head.empty()) Tell(E::kLineText, head, &at);
      return;
    }
    // Outputs that break lines by themselves leave out an indent, but need the name.
    if (indent > 0) Tell(E::kLineText, head.substr(0, indent), &at);
    return Tell(E::kText, head.substr(indent), &at);
  }
  if (indent > 0) Tell(E::kLineText, head.substr(0, indent - 1), &at);
  Tell(E::kAttributes, attributes_, &at);
  Tell(E::kText, head.substr(indent), &at);
}

bool ScriptCaptions::ChangesAttributes(const CDocHandle& at, int font) {
  const CEngDoc& document = at.GetDocument();
  const std::string wanted = AttributesText(document.GetFont(font), document.user());
  left_attributes_ = wanted != PlainAttributes();
  return std::exchange(attributes_, wanted) != wanted;
}

}  // namespace quorvex
