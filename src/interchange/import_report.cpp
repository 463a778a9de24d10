#include "interchange/import_report.h"

#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/strings.h"
#include "string_ids/interchange.h"

namespace quorvex {

void ImportReport::Add(int text, std::u16string_view value) {
  std::u16string part = LoadResStringW(text);
  ReplaceAllW(part, u"%s", value);
  if (!message_.empty()) message_ += u"\n\n";
  message_ += part;
}

void ImportReport::Add(int text, const Findings& findings) {
  if (findings.all.empty()) return;
  Add(text, IntToWideText(std::ssize(findings.all)));
  message_ += findings.FirstLines();
}

void ImportReport::Show() const {
  if (!IsEmpty()) ShowAlert(str::kImportReport, Buttons::kOk, message_);
}

}  // namespace quorvex
