#include "document/editing/user_macros.h"

#include "core/text/code_page.h"
#include "core/text/strings.h"

namespace quorvex {

void AppendUserMacros(const CEngDoc& document, std::map<std::string, std::string>& macros) {
  for (const auto& [key, value] : document.header().user_data) {
    macros["{" + WStringToStdString(key) + "}"] = WStringToStdString(value);
  }
}

void ExpandUserMacros(const CEngDoc& document, std::string& text) {
  std::map<std::string, std::string> macros;
  AppendUserMacros(document, macros);
  for (const auto& [field, value] : macros) ReplaceAll(text, field, value);
}

}  // namespace quorvex
