#include "document/job/list_file.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/eng_doc.h"
#include "document/model/text_codes.h"
#include "settings/rules/rule_lists.h"

namespace quorvex {
namespace {

constexpr std::u16string_view kEscaped = u"@+_";

std::u16string Show(std::u16string_view entry, bool with_value) {
  std::u16string shown;
  bool in_value = false;
  for (std::size_t i = 0; i < entry.size() && entry[i] != u'+'; ++i) {
    if (entry[i] == u'_' && i + 1 < entry.size() && kEscaped.find(entry[i + 1]) != kEscaped.npos) {
      shown += entry[++i];
    } else if (entry[i] == u'@' && !in_value) {
      if (!with_value) break;
      in_value = true;
      shown += u": ";
    } else {
      shown += entry[i];
    }
  }
  return shown;
}

void AppendParagraph(CEngDoc& file, const std::u16string& text) {
  CDocHandle at(file);
  at.MoveToDocumentEnd();
  if (at.IsPrintCommand() || !RemoveAutoTextAtStart(at)) SplitParagraph(at);
  if (CParagraph& last = at.GetParagraph(); last.IsPrintCommand()) {
    last.SetPrintCommandFlag(false);
    last.SetFormat(0);
    last.SetLabel(0);
  }
  InsertTypedText(at, text, kTypedText);
}

}  // namespace

ListEntries::ListEntries(CEngDoc& file) {
  for (const CParagraph* at = &file.GetFirstParagraph(); at != nullptr; at = at->Next()) {
    std::u16string text = at->GetPlainText();
    if (at->IsPrintCommand() &&
        ToUpperCase(WStringToStdString(text)).find("SORT") != std::string::npos) {
      stays_sorted_ = true;
    } else if (!text.empty()) {
      entries_.push_back(std::move(text));
    }
  }
  if (stays_sorted_) Sort();
}

int ListEntries::Add(const std::u16string& entry, CEngDoc& file) {
  AppendParagraph(file, entry);
  entries_.push_back(entry);
  if (stays_sorted_) Sort();
  return static_cast<int>(std::ranges::find(entries_, entry) - entries_.begin());
}

void ListEntries::Sort() {
  StringList lines;
  for (const std::u16string& entry : entries_) lines.push_back(WideToUtf8(entry));
  SortSettingsLines(lines);
  std::ranges::transform(lines, entries_.begin(), Utf8ToWide);
}

std::u16string ShownListEntry(std::u16string_view entry) { return Show(entry, true); }

std::u16string ListEntryName(std::u16string_view entry) { return Show(entry, false); }

std::u16string ListEntryDetails(std::u16string entry) {
  ReplaceAllW(entry, u"+", u"\n+");
  return entry;
}

}  // namespace quorvex
