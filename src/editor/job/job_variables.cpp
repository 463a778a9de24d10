#include "editor/job/job_variables.h"

#include "core/text/strings.h"
#include "document/eng_doc.h"

namespace quorvex {

std::u16string GetJobVariablesText(const CEngDoc& document) {
  std::u16string text;
  for (const auto& [name, value] : document.header().user_data) text += name + u'=' + value + u'\n';
  return text;
}

std::u16string SetJobVariablesText(CEngDoc& document, std::u16string_view text) {
  std::u16string left_out;
  document.EditHeaderKeepingLayout().user_data.clear();
  for (const std::u16string& line : SplitString(text, u'\n')) {
    const std::size_t equals = line.find(u'=');
    if (equals != line.npos) {
      document.SetUserData(line.substr(0, equals), line.substr(equals + 1));
    } else if (line.find_first_not_of(u' ') != line.npos) {
      left_out += u'\n' + line;
    }
  }
  document.SyncSession();
  document.UpdateAllViews(UpdateHint::kLayout);
  return left_out;
}

}  // namespace quorvex
