#include "editor/spelling/lang_tran.h"

#include <algorithm>

#include "core/text/code_page.h"
#include "document/eng_doc.h"
#include "editor/typing/replacing.h"

namespace quorvex {

CLangTran::~CLangTran() {
  if (module_) module_->Terminate();
}

void CLangTran::Initialize(LanguageModule& module) {
  if (module_) return;
  module.Initialize("FR", [this](int request, int offset, int length, std::string_view text) {
    return OnRequest(request, offset, length, text);
  });
  module_ = &module;
  module.Register(LanguageModule::kBegin, 0);
}

void CLangTran::Register(char character, int following) {
  if (!module_) return;
  pending_chars_ = following;
  module_->Register(LanguageModule::kCharacter, static_cast<signed char>(character));
}

int CLangTran::OnRequest(int request, int offset, int length, std::string_view text) {
  // With two translations the module gets a mixture of both, so its places are wrong for either.
  if (documents_.size() != 1 || !documents_.front()->IsRealtimeAttached()) return 0;
  const CDocHandle* const writing = documents_.front()->translation()->GetWritingPosition();
  if (request != LanguageModule::kReplace || !writing || offset < 0 || length < 0) return 1;
  const CodedText& written = writing->GetParagraph().text();
  int index = writing->index();
  for (auto back = std::int64_t{offset} + length + pending_chars_; back > 0; --back) {
    index = written.PreviousText(index);
    if (index == -1) return 1;  // there is no text at that place to be replaced
  }
  std::u16string correction = StdStringToWString(text);
  std::erase_if(correction, [](char16_t unit) { return !IsText(unit); });
  CDocHandle at(*writing);
  at.SetCharIndex(index);
  ReplaceChars(at, length, correction, kAutoSelected);
  return 1;
}

}  // namespace quorvex
