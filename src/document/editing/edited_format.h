#pragma once

#include <functional>
#include <string>
#include <vector>

#include "document/model/transcript_header.h"

namespace quorvex {

class CEngDoc;
class CUserSet;

/// The format that the user works on: a transcript's own, or the master format that new transcripts
/// start with. A transcript is laid out and shown anew after each change. Its lists grow while it
/// is translated: keep no reference to an element.
class EditedFormat {
 public:
  /// Without a document, the master format is edited.
  EditedFormat(CUserSet& user, CEngDoc* document) : user_(&user), document_(document) {}

  CEngDoc* document() const { return document_; }
  const PageLayout& layout() const;
  const std::vector<FontEntry>& fonts() const;
  const std::vector<PghFormatData>& formats() const;
  const std::vector<std::u16string>& labels() const;
  /// The font with this number; the first one when there is none.
  FontEntry GetFont(int number) const;

  /// Stores a layout. If nothing in it is different, the transcript doesn't count as changed.
  void SetLayout(const PageLayout& layout);
  void SetFormat(int number, const PghFormatData& format);
  void ChangeFonts(const std::function<void(std::vector<FontEntry>&)>& change);
  /// Lets the user choose a font in place of font `number`, and changes `number` to the chosen one.
  void PickFont(std::int32_t& number);

 private:
  CUserSet* user_;
  CEngDoc* document_;
};

}  // namespace quorvex
