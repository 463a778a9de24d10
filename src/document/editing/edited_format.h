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
  /// Without a document, the master format.
  EditedFormat(CUserSet& user, CEngDoc* document) : user_(&user), document_(document) {}

  CEngDoc* document() const { return document_; }
  const PageLayout& layout() const;
  const std::vector<FontEntry>& fonts() const;
  const std::vector<PghFormatData>& formats() const;
  const std::vector<std::u16string>& labels() const;
  /// The first one for a number that there isn't.
  FontEntry GetFont(int number) const;

  /// Stores a layout. What is the same as before leaves the transcript as it is.
  void SetLayout(const PageLayout& layout);
  void SetFormat(int number, const PghFormatData& format);
  void ChangeFonts(const std::function<void(std::vector<FontEntry>&)>& change);
  /// Lets the user choose another font in place of `number`, which then names it.
  void PickFont(std::int32_t& number);

 private:
  CUserSet* user_;
  CEngDoc* document_;
};

}  // namespace quorvex
