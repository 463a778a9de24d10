#include "dictionary/replaced_text.h"

#include "core/text/code_page.h"

namespace quorvex {

ReplacedText::ReplacedText(CDixDoc& dictionary, const DixEntry& entry)
    : dictionary_(dictionary), before_(entry) {
  if (!dictionary_.store().FindExact(before_)) before_.text.clear();
}

void ReplacedText::AddTo(Findings& replaced) const {
  if (before_.text.empty()) return;
  DixEntry now = before_;
  if (!dictionary_.store().FindExact(now) || now.text == before_.text) return;
  replaced.Add(StdStringToWString(DixEntryStenoText(now) + ": " + before_.text) + u" → " +
               StdStringToWString(now.text));
}

}  // namespace quorvex
