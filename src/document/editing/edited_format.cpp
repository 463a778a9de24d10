#include "document/editing/edited_format.h"

#include "document/eng_doc.h"
#include "settings/user_set.h"

namespace quorvex {

const PageLayout& EditedFormat::layout() const {
  return document_ ? document_->header().layout : user_->settings.document.page_layout;
}

const std::vector<FontEntry>& EditedFormat::fonts() const {
  return document_ ? document_->header().fonts : user_->settings.document.doc_fonts;
}

const std::vector<PghFormatData>& EditedFormat::formats() const {
  return document_ ? document_->header().formats : user_->settings.document.pgh_formats;
}

const std::vector<std::u16string>& EditedFormat::labels() const {
  return document_ ? document_->header().labels : user_->settings.document.pgh_labels;
}

FontEntry EditedFormat::GetFont(int number) const {
  if (fonts().empty()) return {};
  return fonts()[number >= 0 && number < std::ssize(fonts()) ? number : 0];
}

void EditedFormat::SetLayout(const PageLayout& changed) {
  if (changed == layout()) return;
  (document_ ? document_->EditHeader().layout : user_->settings.document.page_layout) = changed;
  if (document_) document_->UpdateAllViews(UpdateHint::kLayout);
}

void EditedFormat::SetFormat(int number, const PghFormatData& format) {
  if (number < 0 || number >= std::ssize(formats()) || formats()[number] == format) return;
  auto& all = document_ ? document_->EditHeader().formats : user_->settings.document.pgh_formats;
  all[number] = format;
  if (document_) document_->UpdateAllViews(UpdateHint::kLayout);
}

void EditedFormat::ChangeFonts(const std::function<void(std::vector<FontEntry>&)>& change) {
  if (!document_) return change(user_->settings.document.doc_fonts);
  change(document_->EditHeaderKeepingLayout().fonts);
  // The transcript may have been saved while the user was choosing, so the header is marked as
  // changed again.
  document_->EditHeader();
  document_->UpdateAllViews(UpdateHint::kFonts);
}

void EditedFormat::PickFont(std::int32_t& number) {
  ChangeFonts([&](std::vector<FontEntry>& table) {
    if (const int picked = user_->PickFont(table, number); picked >= 0) number = picked;
  });
}

}  // namespace quorvex
