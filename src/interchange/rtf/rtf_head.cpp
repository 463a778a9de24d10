#include "interchange/rtf/rtf_head.h"

#include "interchange/rtf/rtf_scanner.h"

namespace quorvex {

RtfHead ReadRtfHead(std::string_view rtf) {
  constexpr std::size_t kLongest = 100'000;
  RtfHead head;
  RtfScanner scanner(rtf.substr(0, kLongest), RtfEncoding::kLatin);
  for (RtfToken token = scanner.Next(); token.kind != RtfToken::kEnd; token = scanner.Next()) {
    if (token.Is("cxdict")) head.kind = RtfHead::kDictionary;
    if (token.Is("cxtranscript")) head.kind = RtfHead::kTranscript;
    if (token.Is("cxs") || token.Is("par")) break;
  }
  head.names_its_letters = scanner.NamesItsLetters();
  return head;
}

}  // namespace quorvex
