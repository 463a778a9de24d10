#include "translation/session/session_external_text.h"

#include <utility>

#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/eng_doc.h"

namespace quorvex {

namespace {

constexpr char kSkipLine = 3;
constexpr char kEndOfLine = 13;
constexpr std::string_view kParagraphEnds = ".?!]-";

bool IsPrintable(char c) { return static_cast<unsigned char>(c) >= ' '; }

}  // namespace

void ExternalText::ProcessExternalText(std::string_view received, const Write& write) {
  const auto send = [&](bool ends_paragraph) { write(std::exchange(text_, {}), ends_paragraph); };
  for (const char c : received) {
    if (skipping_) {
      skipping_ = c != kEndOfLine;
      continue;
    }
    if (c == kSkipLine) {
      skipping_ = true;
      continue;
    }
    // A control character only shows what it means with the next character: a line that ends with a
    // mark ends its paragraph, any other one goes on behind a blank.
    if (!text_.empty() && !IsPrintable(text_.back())) {
      text_.pop_back();
      if (kParagraphEnds.find(last_) != std::string_view::npos) {
        send(true);
      } else {
        text_ += ' ';
      }
      if (!IsPrintable(c)) continue;  // ends of lines come in pairs
    }
    text_ += c;
    if (static_cast<unsigned char>(c) > ' ') last_ = c;
  }
  if (!skipping_ && !text_.empty() && IsPrintable(text_.back())) send(false);
}

void InsertExternalText(CDocHandle& at, const std::string& text, bool ends_paragraph) {
  InsertTypedText(at, text, kTypedText);
  if (ends_paragraph) SplitParagraph(at);
  at.GetDocument().UpdateAllViews(UpdateHint::kFollow, &at);
}

}  // namespace quorvex
