#include "editor/utilities/quoting.h"

#include "document/editing/paragraph_style.h"
#include "document/model/formats.h"
#include "document/model/paragraph_label.h"
#include "editor/blocks/marked_stretches.h"

namespace quorvex {
namespace {

constexpr std::string_view kSymbolKey = "Symbol";

struct QuotedList {
  std::u16string symbol;
  std::map<std::string, std::string> counterparts;  ///< by the format's name
};

QuotedList ReadQuotedList(const CUserSet& user, Quoting direction) {
  QuotedList list;
  for (const std::string& line : user.List(SettingsList::kQuoted)) {
    if (LineKey(line) == kSymbolKey) {
      list.symbol = StdStringToWString(LineValue(line));
    } else if (LineValue(line).empty()) {
      continue;
    } else if (direction == Quoting::kQuote) {
      list.counterparts.emplace(LineKey(line), LineValue(line));
    } else {
      list.counterparts.emplace(LineValue(line), LineKey(line));
    }
  }
  return list;
}

void QuoteParagraph(CDocHandle& at, const QuotedList& list, Quoting direction) {
  const CEngDoc& document = at.GetDocument();
  const auto counterpart = list.counterparts.find(at.GetFormatDefinition().name);
  if (at.IsPrintCommand() || counterpart == list.counterparts.end()) return;
  const int format = FindPghFormatByName(document, StdStringToWString(counterpart->second));
  if (format < 0) return;
  const bool was_speaker = at.GetFormatDefinition().base == kPghSpeaker;
  const bool is_speaker = document.GetPghFormat(format).base == kPghSpeaker;
  std::u16string name = document.GetPghLabel(at.GetParagraphLabel());
  ApplyFormat(at, format);
  if (!was_speaker && !is_speaker) return;
  if (direction == Quoting::kQuote) {
    name.insert(0, list.symbol);
  } else if (name.starts_with(list.symbol)) {
    name.erase(0, list.symbol.size());
  }
  // A label of a speaker's format gets its colon automatically; others need it here.
  SetSpeakerLabel(at, is_speaker ? name : name + GetSpeakerPad(document));
}

}  // namespace

void QuoteParagraphs(EditSession& edit, Quoting direction) {
  const QuotedList list = ReadQuotedList(edit.user(), direction);
  edit.Change([&] {
    if (edit.block.IsEmpty()) return QuoteParagraph(edit.cursor, list, direction);
    ForEachStretch(edit.block,
                   [&](Stretch& stretch) { QuoteParagraph(stretch.start, list, direction); });
  });
}

}  // namespace quorvex
