#include "editor/spelling/error_list.h"

#include <algorithm>
#include <map>

#include "command_ids.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "editor/spelling/fault_scanner.h"
#include "string_ids/core.h"

namespace quorvex {
namespace {

constexpr std::size_t kCounterDigits = 4;

std::u16string LabelOf(const Fault& fault) {
  std::u16string text = fault.text;
  std::ranges::replace_if(
      text, [](char16_t unit) { return unit < u' '; }, u' ');
  switch (fault.kind) {
    case FaultKind::kDoubleWord:
      return u"zz \"" + text + u' ' + text + u'"';
    case FaultKind::kPunctuation:
      return u"zz '" + text + u'\'';
    case FaultKind::kDoubleQuestion:
      return u"zz {Q}{Q}";
    case FaultKind::kDoubleAnswer:
      return u"zz {A}{A}";
    case FaultKind::kDoubleSpeaker:
      return u"zz {S:" + text + u"}{S:" + text + u'}';
    default:
      return text;
  }
}

std::u16string Counter(std::size_t number) {
  const std::u16string digits = IntToWideText(static_cast<std::int64_t>(number));
  const std::size_t zeros = kCounterDigits - std::min(kCounterDigits, digits.size());
  return u'[' + std::u16string(zeros, u'0') + digits + u']';
}

std::vector<Fault> FindFaults(EditSession& edit) {
  const bool has_block = !edit.block.IsEmpty();
  const std::optional<CDocHandle> end = has_block ? std::optional(edit.block.end()) : std::nullopt;
  FaultScanner scanner(has_block ? edit.block.start() : CDocHandle(edit.document()), edit.user(),
                       FaultScanner::Rules::kList);
  LoadJobWords(edit);
  const auto progress = StartProgress(cmd::kListErrors, str::kReading);
  progress->SetRange(0, edit.document().GetParagraphCount());
  std::vector<Fault> faults;
  for (int paragraphs = 0; !scanner.IsDone();) {
    const CDocHandle& at = scanner.position();
    if (at.IsBeforeParagraphStart() && !progress->Advance(paragraphs++)) break;
    if (end && at.IsAtOrAfter(*end)) break;
    if (std::optional<Fault> fault = scanner.Step()) faults.push_back(std::move(*fault));
  }
  return faults;
}

}  // namespace

std::vector<ErrorRow> ListErrors(EditSession& edit) {
  std::map<std::u16string, std::vector<ErrorRow>> by_error;
  for (const Fault& fault : FindFaults(edit)) {
    const std::u16string label = LabelOf(fault);
    const std::u16string error = ToLowerW(label);
    std::vector<ErrorRow>& same = by_error[error];
    same.push_back({fault, same.empty() ? label : label + Counter(same.size() + 1), error});
  }
  std::vector<ErrorRow> rows;
  for (const auto& [error, same] : by_error) rows.insert(rows.end(), same.begin(), same.end());
  return rows;
}

}  // namespace quorvex
