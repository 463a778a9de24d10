#pragma once

#include <string_view>

#include "document/editing/translated_text.h"
#include "translation/translation_host.h"

namespace quorvex {

/// Writes dictionary entries into the middle of a transcript the way the translator does:
///
///   EntryInsertion writer;
///   InsertTranslatedText(at, "{,} sir", &end, kPlainText, writer);
class EntryInsertion : public EntryWriter {
 public:
  EntryEffect WriteEntry(CDocHandle& at, std::string_view entry, const EntryContext& context,
                         const ParagraphTime& time, int strokes, int type) override;

 private:
  TranslationHost host_;  // nobody to ask or tell
};

}  // namespace quorvex
