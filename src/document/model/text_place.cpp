#include "document/model/text_place.h"

#include "document/model/paragraph.h"

namespace quorvex {

void TextPlace::MoveTo(CParagraph& paragraph, int index) {
  SetIndex(index);
  if (&paragraph == paragraph_) return;
  Leave();
  paragraph_ = &paragraph;
  next_ = paragraph.places_;
  if (next_) next_->previous_ = this;
  paragraph.places_ = this;
}

void TextPlace::Leave() {
  if (!paragraph_) return;
  if (next_) next_->previous_ = previous_;
  if (previous_) {
    previous_->next_ = next_;
  } else {
    paragraph_->places_ = next_;
  }
  paragraph_ = nullptr;
  next_ = previous_ = nullptr;
}

}  // namespace quorvex
