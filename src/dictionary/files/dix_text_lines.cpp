#include "dictionary/files/dix_text_lines.h"

#include "core/text/strings.h"

namespace quorvex {

std::vector<DixEntry> EntriesFromText(std::string_view lines, LayoutId layout) {
  std::vector<DixEntry> entries;
  for (const std::string& line : SplitString(lines, '\n')) {
    const std::size_t tab = line.find('\t');
    if (tab == 0 || tab == line.npos) continue;
    const std::string steno = line.substr(0, tab);
    DixEntry entry;
    entry.SetLayout(layout);
    entry.SetTextKey(steno.size() > 2 && steno.starts_with('"') && steno.ends_with('"'));
    entry.key =
        entry.IsTextKey() ? steno.substr(1, steno.size() - 2) : EncodeStenoText(layout, steno);
    entry.text = line.substr(tab + 1);
    if (entry.text.ends_with('\r')) entry.text.pop_back();
    entries.push_back(std::move(entry));
  }
  return entries;
}

}  // namespace quorvex
