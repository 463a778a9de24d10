#include "document/sharing/letter_place.h"

#include <vector>

#include "document/eng_doc.h"
#include "document/sharing/letters.h"

namespace quorvex {

LetterPlace::LetterPlace(const CDocHandle& at) : CDocHandle(at) {
  SetBeginsText(true);
  Letters* const letters = GetDocument().Find<Letters>();
  const bool is_on_letter = index() >= 0 && !IsAtParagraphEnd() && IsTextCharAt(index());
  if (!letters || !is_on_letter) return;
  CDocHandle end(at);
  end.SetCharIndex(index() + 1);
  letter_ = letters->Get({at, end}).front();
}

void FindReturned(std::span<LetterPlace* const> places) {
  if (places.empty()) return;
  Letters& letters = places.front()->GetDocument().Get<Letters>();
  std::vector<LetterPlace*> moved;
  LetterIds ids;
  for (LetterPlace* const place : places) {
    if (place->letter() == 0 || !letters.WasTakenAway(place->letter())) continue;
    moved.push_back(place);
    ids.push_back(place->letter());
  }
  const std::vector<Letters::Place> now = letters.Find(ids);
  for (std::size_t i = 0; i < moved.size(); ++i) {
    if (now[i].paragraph) moved[i]->MoveTo(*now[i].paragraph, now[i].index);
  }
}

}  // namespace quorvex
