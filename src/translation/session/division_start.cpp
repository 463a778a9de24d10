#include "translation/session/division_start.h"

#include <algorithm>
#include <string>
#include <utility>

#include "document/eng_doc.h"
#include "document/model/formats.h"
#include "document/model/paragraph_label.h"
#include "settings/user_set.h"
#include "translation/session/division_files.h"

namespace quorvex {

DivisionStart::DivisionStart(const CDocHandle& at, bool says_who)
    : document_(at.GetDocument()), at_(at), says_who_(says_who) {
  const bool is_behind = at_.IsAtParagraphEnd() && !at_.IsLastParagraph();
  const CParagraph* words = is_behind ? at_.GetParagraph().Next() : at_.paragraph();
  while (words && !HoldsTestimony(document_, *words)) words = words->Next();
  const CParagraph* const named = words ? FindSpeech(document_, *words) : nullptr;
  const bool is_within = words == at_.paragraph() && !at_.IsBeforeParagraphStart();
  if (named && named != words) {
    labelled_ = words;
    speaker_ = named;
  } else if (named && says_who && (is_behind || (is_within && IsSpeaker(*words)))) {
    labelled_ = speaker_ = at_.paragraph();
    while (speaker_ && !IsSpeaker(*speaker_)) speaker_ = speaker_->Previous();
    if (speaker_) return;
  }
  // The end of a paragraph is there only for a name, and half a typed heading for nothing.
  if (is_behind) at_.StepParagraph(true);
  const bool is_typed =
      !HoldsTestimony(document_, at_.GetParagraph()) && at_.GetParagraph().CountEntries() == 0;
  if (is_behind || is_typed) at_.SetBeforeParagraphStart();
}

TranscriptData DivisionStart::TakeTextTo(const CDocHandle& end) const {
  TranscriptData text = TakeStretch(at_, end);
  const auto labelled = std::ranges::find_if(text.paragraphs, [&](const StoredParagraph& each) {
    return speaker_ && each.content.id == labelled_->GetId();
  });
  if (labelled == text.paragraphs.end()) return text;
  ParagraphAttributes& attributes = labelled->content.attributes;
  attributes.format = speaker_->GetFormat();
  attributes.label = speaker_->GetLabel();
  if (says_who_ && IsSpeaker(*speaker_)) {
    std::u16string label = GetLabelText(document_, *speaker_);
    if (!label.ends_with(u' ')) label += u' ';
    label += u"(continuing)";
    if (TouchesLabel()) label += u' ';
    attributes.label = static_cast<int>(text.header.labels.size());
    text.header.labels.push_back(std::move(label));
  }
  return text;
}

/// Whether there's a word right behind the label, and not a blank or nothing.
bool DivisionStart::TouchesLabel() const {
  const CodedText& text = labelled_->text();
  const bool is_cut = labelled_ == at_.paragraph();
  return text.At(text.SkipCodes(is_cut ? std::max(at_.GetCharIndex(), 0) : 0)) != u' ';
}

/// Whether it names an attorney or the like, also in a by-line.
bool DivisionStart::IsSpeaker(const CParagraph& paragraph) const {
  const DocumentSettings& settings = document_.user().settings.document;
  const int format = paragraph.GetFormat();
  return !paragraph.IsPrintCommand() && paragraph.GetLabel() != 0 &&
         (document_.GetPghFormat(format).base == kPghSpeaker || format == settings.sq_by_pgh ||
          format == settings.qs_by_pgh);
}

}  // namespace quorvex
