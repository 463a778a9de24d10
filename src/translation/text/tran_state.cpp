#include "translation/text/tran_state.h"

#include "settings/user_set.h"

namespace quorvex {

TranState TranState::AtStart(const CUserSet& user) {
  const DocumentSettings& document = user.settings.document;
  const auto place = static_cast<std::size_t>(document.default_pgh);
  const PghFormatData format =
      place < document.pgh_formats.size() ? document.pgh_formats[place] : PghFormatData{};
  TranState state;
  state.previous.code = TranCode::kText;
  state.next_format = format.next < 0 ? kSpeakerContinuation : format.next;
  state.after_colloquy = format.base != kPghQuestion;
  return state;
}

}  // namespace quorvex
