#include "layout/pdf/pdf_scripts.h"

#include "core/text/code_page.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

std::u16string Quote(std::u16string_view text) {
  std::u16string quoted = u"\"";
  for (const char16_t character : text) {
    if (character >= u' ' && character <= u'~' && character != u'"' && character != u'\\') {
      quoted += character;
    } else {
      quoted += StdStringToWString("\\u" + ByteToHex(static_cast<std::uint8_t>(character >> 8)) +
                                   ByteToHex(static_cast<std::uint8_t>(character)));
    }
  }
  return quoted + u'"';
}

std::u16string OpenFileScript(const std::u16string& document, std::u16string_view name) {
  return u"var wholedoc = " + document + u"; var dataob = wholedoc.dataObjects;\n" +
         u"for (var ix in dataob) if (dataob[ix].path == " + Quote(name) + u") \n" +
         u"wholedoc.exportDataObject({cName: dataob[ix].name, nLaunch: 2});";
}

}  // namespace

std::u16string OpenFileFromOutlineScript(std::u16string_view name) {
  return OpenFileScript(u"event.target.doc", name);
}

std::u16string OpenFileFromPageScript(std::u16string_view name) {
  return OpenFileScript(u"event.target", name);
}

std::u16string SearchScript(std::u16string_view word) {
  return u"search.stem = false;\nsearch.matchWholeWord = true;\nsearch.query(" + Quote(word) +
         u",\"ActiveDoc\");";
}

}  // namespace quorvex
