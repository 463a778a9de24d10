#include "core/text/strings.h"
#include "interchange/dictionaries/entry_texts.h"
#include "interchange/dictionaries/respelling.h"

namespace quorvex {
namespace {

/// "{^ing}" becomes "\cxds ing". Braces of other commands stay.
void WriteAttachMarks(std::string& text) {
  for (std::size_t at = 0; (at = text.find('^', at)) != npos;) {
    const std::size_t opening = text.find_last_of("{}", at);
    const std::size_t closing = text.find_first_of("{}", at);
    if (opening != npos && text[opening] == '{' && closing != npos && text[closing] == '}') {
      // A blank keeps the word behind apart from an affix. A mark alone belongs to that word.
      const bool joins_next =
          closing == opening + 2 || closing + 1 == text.size() || text[closing + 1] == '\\';
      text.replace(closing, 1, joins_next ? "" : " ");
      text.erase(opening, 1);
      --at;
    }
    ++at;
  }
}

void WriteConflict(std::string& text) {
  text.erase(0, 1);
  Respell(text, {{"\\", "}|{\\cxc "}});
  text = "{\\cxconf [{\\cxc " + text + "}]}";
}

void WriteIncludeAndSpeaker(std::string& text) {
  if (const std::size_t at = text.find("{<"); at != npos) {
    if (const std::size_t end = text.find('}', at); end != npos) text.erase(end, 1);
    text.replace(at, 2, "\\cxinc ");
  }
  if (const std::size_t end = text.find('}', text.find("{S:")); end != npos) {
    text.insert(end, ":  ");
  }
}

}  // namespace

std::string InternalEntryTextToCre(std::string_view entry) {
  std::string text(entry);
  if (text.find_first_of("\\{^_+<") == npos) return text;
  if (text == "{CAPON}" || text == "{CAPOFF}") return text.substr(1, text.size() - 2);
  WriteAttachMarks(text);
  if (text.starts_with('\\')) {
    WriteConflict(text);
  } else {
    Respell(text, {{"\\", "\\'5C"}});
  }
  Respell(text, {{"^", "\\cxds "}});
  WriteIncludeAndSpeaker(text);
  Respell(text, {{"{#", "{\\*\\cxnumflag "},
                 {"{Q}", "\\par\\s1 {\\cxa Q   }"},
                 {"{A}", "\\par\\s2 {\\cxa A   }"},
                 {"{S:", "\\par\\s3 {\\cxa "},
                 {"{F}", "\\par\\s0 "},
                 {"{N}", "\\par\\s4 "},
                 {"{P}", "\\par\\s7 "},
                 {"{~}", "\\~"},
                 {"{lock}", "\\~"},
                 {"{-|}", "\\cxfc "},
                 {"{DECIMAL}", "\\cxds .\\cxds"},
                 {"{.}", "{\\cxp.  }"},
                 {"{,}", "{\\cxp, }"},
                 {"{?}", "{\\cxp?  }"},
                 {"{;}", "{\\cxp; }"},
                 {"{:}", "{\\cxp:  }"},
                 {"{-}", "{\\cxp-}"},
                 {"{/}", "{\\cxp/}"},
                 {"{(}", "{\\cxp(}"},
                 {"{)}", "{\\cxp)}"},
                 {"{!}", "{\\cxp!  }"},
                 {"{--}", "{\\cxp--}"},
                 {"{\"}", "{\\cxp\"}"},
                 {"{DELETE}", "\\cxdstroke"},
                 {"{&-", "{\\cxstit "},
                 {"{&", "{\\cxfing "},
                 {"{}", " "},
                 {"_", "\\'5F"}});                         // a bare one says something about blanks
  if (text.starts_with('+')) text.replace(0, 1, "\\'2B");  // it would attach the text
  if (text.starts_with('<')) text.replace(0, 1, "\\'3C");  // it would name a file
  const std::size_t opened = CountChar(text, '{');
  const std::size_t closed = CountChar(text, '}');
  if (opened > closed) text.append(opened - closed, '}');
  return text;
}

}  // namespace quorvex
