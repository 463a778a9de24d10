#include "dictionary/replaced_text.h"

#include "core/text/code_page.h"

namespace quorvex {

void AddReplacedText(const DixEntry& before, const DixEntry& now, Findings& replaced) {
  replaced.Add(StdStringToWString(DixEntryStenoText(now) + ": " + before.text) + u" → " +
               StdStringToWString(now.text));
}

ReplacedText::ReplacedText(CDixDoc& dictionary, const DixEntry& entry)
    : dictionary_(dictionary), before_(entry) {
  if (!dictionary_.store().FindExact(before_)) before_.text.clear();
}

void ReplacedText::AddTo(Findings& replaced) const {
  if (before_.text.empty()) return;
  DixEntry now = before_;
  if (!dictionary_.store().FindExact(now) || now.text == before_.text) return;
  AddReplacedText(before_, now, replaced);
}

}  // namespace quorvex
