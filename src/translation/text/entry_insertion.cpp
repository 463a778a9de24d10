#include "translation/text/entry_insertion.h"

#include "core/text/code_page.h"
#include "translation/tran_info.h"

namespace quorvex {

EntryEffect EntryInsertion::WriteEntry(CDocHandle& at, std::string_view entry,
                                       const EntryContext& context, const ParagraphTime& time,
                                       int strokes, int type) {
  CTranInfo stage(at, host_, CTranInfo::Mode::kInPlace);
  TranState& state = stage.EditState();
  state.after_colloquy = false;
  state.next_format = context.next_format;
  CTranEntry& before = state.previous;
  before.text = static_cast<char>(WideToByte(context.previous_char));
  before.separator.clear();
  state.SetSentenceBegins(context.capitalize);

  stage.ApplyEntry(
      {.text = std::string(entry), .time = time, .strokes = strokes, .text_type = type});
  stage.after_pass().Run();
  const CTranEntry& last = stage.state().previous;
  return {.separator = StdStringToWString(last.separator),
          .capitalize_next = last.capitalize_next,
          .lowercase_next = last.lowercase_next,
          .no_space_next = last.code == TranCode::kNumberCommand};
}

}  // namespace quorvex
