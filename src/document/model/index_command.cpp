#include "document/model/index_command.h"

#include <algorithm>

#include "document/model/print_command.h"

namespace quorvex {

namespace {

std::u16string TakeField(std::u16string_view& text) {
  const std::size_t end = std::min(text.find(u'|'), text.size());
  const std::u16string field(text.substr(0, end));
  text.remove_prefix(std::min(end + 1, text.size()));
  return field;
}

}  // namespace

IndexCommand::IndexCommand(std::u16string_view text) {
  name = TakeField(text);
  item = TakeField(text);
  ends_with_item = text.empty();
  format = TakeField(text);
  description = TakeField(text);
  location = TakeField(text);
  pattern = text.substr(std::min(text.find_first_not_of(u' '), text.size()));
}

bool IsIndexItem(const CParagraph& paragraph) {
  return paragraph.IsPrintCommand() && paragraph.GetFormat() == kIndexCommand;
}

bool MarksText(const CParagraph& paragraph) {
  const bool is_attachment =
      paragraph.IsPrintCommand() && paragraph.GetFormat() == kAttachmentCommand;
  if (is_attachment) return !paragraph.GetPlainText().empty();
  if (!IsIndexItem(paragraph)) return false;
  const IndexCommand command(paragraph.GetPlainText());
  return !command.IsSorting() && !command.IsEmpty() && command.pattern.empty();
}

}  // namespace quorvex
