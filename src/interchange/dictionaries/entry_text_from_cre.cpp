#include "core/text/code_page.h"
#include "interchange/dictionaries/cre_entry.h"
#include "interchange/dictionaries/entry_texts.h"

namespace quorvex {

std::string CreEntryTextToInternal(std::string_view text, std::string& ai_data) {
  static const CreStyles kStyles = OwnCreStyles();
  CreEntry entry(kStyles, true);
  RtfScanner scanner(text);
  for (RtfToken token = scanner.Next(); token.kind != RtfToken::kEnd; token = scanner.Next()) {
    entry.Take(token);
  }
  const std::u16string ours = entry.Finish();
  ai_data = entry.learned();
  return WStringToStdString(ours);
}

}  // namespace quorvex
