#include "interchange/dictionaries/read_dictionary.h"

#include "core/steno/steno_codec.h"

namespace quorvex {

std::optional<DixEntry> MakeImportedEntry(std::string_view steno, std::string text,
                                          LayoutId layout) {
  DixEntry entry;
  entry.SetLayout(layout);
  if (steno.find('"') == steno.npos) {
    // Steno with letters that are no keys is refused: without them it would be another entry's.
    if (IsWholeSteno(layout, steno)) entry.key = StenoTextToKeys(steno, layout);
  } else if (const std::size_t first = steno.find_first_not_of('"'); first != steno.npos) {
    entry.SetTextKey(true);
    entry.key =
        StorableText(std::string(steno.substr(first, steno.find_last_not_of('"') + 1 - first)));
  }
  entry.text = StorableText(std::move(text));
  if (entry.key.empty() || entry.text.empty()) return std::nullopt;
  return entry;
}

}  // namespace quorvex
