#include "realtime/scripts/script_command.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/paragraph.h"
#include "document/model/print_command.h"

namespace quorvex {

ScriptCommand ScriptCommand::Read(const CParagraph& paragraph) {
  if (!paragraph.IsPrintCommand() || paragraph.GetFormat() != kScriptCommand) return {};
  const std::string text = WStringToStdString(paragraph.GetPlainText());
  const std::size_t bar = text.find('|');
  for (const Kind kind : {kSection, kEnd, kPosition, kBlank, kMode, kSound, kOpenFile}) {
    if (text.empty() || ToUpperChar(text.front()) != kind) continue;
    return {kind, bar == text.npos ? std::string() : text.substr(bar + 1)};
  }
  return {};
}

CaptionMode ScriptCommand::GetStyle(CaptionMode before) const {
  if (kind != kMode) return before;
  const char letter = argument.empty() ? 'R' : ToUpperChar(argument.front());
  if (letter == 'R') return kRollUp;
  return letter == 'P' ? kPopOn : before;
}

std::string ScriptCommand::GetRowsText() const {
  const auto first =
      std::find_if(argument.begin(), argument.end(), [](char c) { return c != ' '; });
  const auto gap = std::find_if_not(first, argument.end(), [](char c) { return IsDigitChar(c); });
  const auto second = std::find_if(gap, argument.end(), [](char c) { return IsDigitChar(c); });
  return CaptionRowsText(StringToInt(std::string(first, gap)),
                         StringToInt(std::string(second, argument.end())));
}

std::vector<ScriptCommand> ReadCommandsAbove(const CParagraph& paragraph) {
  std::vector<ScriptCommand> commands;
  for (const CParagraph* above = paragraph.Previous(); above && above->IsPrintCommand();
       above = above->Previous()) {
    commands.push_back(ScriptCommand::Read(*above));
  }
  std::ranges::reverse(commands);
  return commands;
}

}  // namespace quorvex
