#include "translation/text/whole_captions.h"

#include <utility>

#include "document/model/paragraph_label.h"
#include "realtime/outputs.h"
#include "realtime/scripts/script_captions.h"

namespace quorvex {

WholeCaptions::WholeCaptions(const CDocHandle& writing) : writing_(writing), next_(writing) {
  next_.SetBeforeParagraphStart();
  IsNew();
}

void WholeCaptions::Send(RealtimeOutputs& outputs, bool to_the_end) {
  // Text was taken back into an earlier caption: it is shown again when it has changed.
  if (!next_.IsBeforeParagraphStart()) {
    next_.SetParagraphId(shown_paragraph_);
    next_.SetBeforeParagraphStart();
  }
  while (next_.GetParagraph().IsBefore(writing_.GetParagraph())) {
    Show(outputs);
    next_.MoveTo(*next_.GetParagraph().Next(), -1);
  }
  if (to_the_end) Show(outputs);
}

void WholeCaptions::Show(RealtimeOutputs& outputs) {
  if (!CountsOnPage(next_.GetDocument(), next_.GetParagraph()) || !IsNew()) return;
  for (int i = 0; i < outputs.size(); ++i) {
    if (!outputs[i].ShowsWholeCaptions()) continue;
    const CDocHandle start(next_.GetDocument(), next_.GetParagraph());
    ScriptCaptions(outputs[i])
        .SendCaption(ScriptLine::Read(start, true, AirScope::kLiveText), kPopOn);
  }
}

/// True once. A mark that has ended its sentence since doesn't make a caption new.
bool WholeCaptions::IsNew() {
  std::u16string words;
  for (const AirCharacter& shown :
       ReadAirText(next_.GetDocument(), next_.GetParagraph(), 0, CParagraph::kEverything,
                   AirScope::kLiveText)) {
    words += shown.character;
  }
  words.erase(words.find_last_not_of(u" .?") + 1);
  const bool is_shown = next_.GetParagraphId() == shown_paragraph_ && words == shown_words_;
  shown_paragraph_ = next_.GetParagraphId();
  shown_words_ = std::move(words);
  return !is_shown && !shown_words_.empty();
}

}  // namespace quorvex
