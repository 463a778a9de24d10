#include "editor/paragraphs/index_item.h"

#include <algorithm>

#include "core/text/strings.h"
#include "document/editing/pending_changes.h"
#include "document/editing/text_edit.h"
#include "document/model/index_command.h"
#include "document/model/print_command.h"

namespace quorvex {

void IndexItem::Read(std::u16string_view text) {
  for (std::u16string* field : {&name, &item, &format, &description, &location}) {
    const std::size_t bar = field == &location ? text.npos : text.find(u'|');
    *field = text.substr(0, bar);
    if (bar == text.npos) break;
    text.remove_prefix(bar + 1);
  }
  blank_line = format.starts_with(u'+');
  if (blank_line) format.erase(0, 1);
}

std::u16string IndexItem::ToText() const {
  std::u16string text = name + u'|' + item + u'|' + (blank_line ? u"+" : u"") + format + u'|' +
                        description + u'|' + location;
  // Control characters such as line ends would be codes in a paragraph's text.
  std::ranges::replace_if(
      text, [](char16_t c) { return c < u' '; }, u' ');
  return text;
}

std::u16string LocationColumn::ToCodes() const {
  constexpr std::u16string_view kTabLetters = u"NCLR";
  constexpr std::u16string_view kShownLetters = u"PLV";
  std::u16string codes = separator.empty() ? u"" : u"{S" + separator + u'}';
  return codes + u"{T" + kTabLetters[static_cast<int>(tab)] + u':' + IntToWideText(tab_stop) +
         u"}{" + kShownLetters[static_cast<int>(shown)] + u'}';
}

void WriteIndexItem(EditSession& edit, CDocHandle at, const IndexItem& item) {
  edit.Change([&] {
    if (IsIndexItem(at.GetParagraph())) {
      at.MoveToParagraphStart();
      DeleteToParagraphEnd(at);
    } else {
      at = InsertPrintCommand(at, kIndexCommand, 0);
    }
    InsertText(at, item.ToText());
    SendPendingChanges(at);
  });
}

}  // namespace quorvex
