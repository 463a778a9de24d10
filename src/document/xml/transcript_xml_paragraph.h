#pragma once

#include <string>
#include <string_view>
#include <xercesc/sax2/Attributes.hpp>

#include "document/files/transcript_data.h"

namespace quorvex::xml {

/// Puts a paragraph together from its elements: attributes, text with codes, strokes.
class ParagraphReader {
 public:
  void Begin(StoredParagraph& paragraph, const xercesc::Attributes& attributes);
  void BeginPart(std::u16string_view name);
  void EndPart() { part_ = Part::kOther; }
  void ReadText(std::u16string_view text);
  /// Reads an element within the paragraph's text or steno.
  void ReadPiece(std::u16string_view name, const xercesc::Attributes& attributes);

 private:
  enum class Part { kOther, kText, kSteno };

  void ReadCode(std::u16string_view name, const xercesc::Attributes& attributes);
  void ReadUnit(const xercesc::Attributes& attributes);

  ParagraphContent* paragraph_ = nullptr;
  Part part_ = Part::kOther;
  int last_type_ = -1;
};

}  // namespace quorvex::xml
