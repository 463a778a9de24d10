#include "headers.h"

#include "names.h"

namespace resources {
namespace {

std::string Constant(const std::string& symbol, int id) {
  return "inline constexpr int k" + symbol + " = " + std::to_string(id) + ";\n";
}

std::string Header(const std::string& source, const std::string& space, const std::string& body) {
  return "#pragma once\n\n// Made from resources/" + source +
         ".txt.\n\nnamespace quorvex::" + space + " {\n\n" + body +
         "\n}  // namespace quorvex::" + space + "\n";
}

}  // namespace

std::string MakeCommandIds(const Commands& commands) {
  std::string body;
  for (const auto& [id, command] : commands) body += Constant(command.symbol, id);
  return Header("commands", "cmd", body);
}

std::string MakeStringIds(const Strings& strings, const std::string& subject) {
  std::string body;
  for (const auto& [id, string] : strings) {
    if (string.subject == subject) body += Constant(string.symbol, id);
  }
  return Header("strings/" + subject, "str", body);
}

std::string MakeDialogIds(const Dialogs& dialogs, const std::string& subject) {
  std::string body;
  for (const auto& [id, dialog] : dialogs) {
    if (dialog.subject != subject) continue;
    body += Constant(dialog.symbol, id) + "namespace " + SnakeCase(dialog.symbol) + " {\n";
    for (const Control& control : dialog.controls) {
      if (!control.symbol.empty()) body += Constant(control.symbol, control.id);
    }
    body += "}\n\n";
  }
  return Header("dialogs/" + subject, "dlg", body);
}

}  // namespace resources
