#include "document/notes/begun_paragraph.h"

#include <utility>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/entry_names.h"
#include "document/model/formats.h"
#include "document/model/name_places.h"
#include "document/model/names_in_labels.h"
#include "document/model/paragraph_label.h"
#include "settings/user_set.h"

namespace quorvex {

bool BegunParagraph::IsBegunBy(const std::string& outline) const {
  std::size_t at = strokes.find(outline);
  while (at != std::string::npos && at % kKeyBytes != 0) at = strokes.find(outline, at + 1);
  return at != std::string::npos;
}

LabelReader::LabelReader(const CEngDoc& transcript)
    : transcript_(transcript), names_(ListShownNames(transcript.header())) {}

BegunParagraph LabelReader::Read(const CParagraph& paragraph) {
  const int format = paragraph.GetFormat();
  const std::u16string label = transcript_.GetPghLabel(paragraph.GetLabel());
  std::string name = FindName(label);
  if (format == kSpeakerFormat && !label.empty()) {
    const std::string whole = TrimBlanks(WStringToStdString(GetLabelName(transcript_, paragraph)));
    // Some users have by-lines that look like speakers.
    if (name.empty() || IsSameName(whole, name)) name = speaker_ = whole;
  }
  if (format == kSpeakerContinuation) name = speaker_;
  const DocumentSettings& settings = transcript_.user().settings.document;
  const bool is_by_line = format == settings.sq_by_pgh || format == settings.qs_by_pgh;
  if (name.empty() && is_by_line) name = FindUnlistedInByLine(transcript_, label);
  return {.format = format,
          .label = name.empty() ? std::u16string() : label,
          .speaker = std::move(name),
          .look = StdStringToWString(std::to_string(format) + ' ') + label};
}

/// The longest name in the label: "MS. ROE SMITH" may be among the speakers beside "MS. ROE".
std::string LabelReader::FindName(const std::u16string& label) {
  const auto [place, is_new] = found_.try_emplace(label);
  for (const std::string& name : is_new ? names_ : std::set<std::string>()) {
    const bool is_longer = name.size() > place->second.size();
    if (is_longer && RenameInLabel(label, StdStringToWString(name), {}) != label) {
      place->second = name;
    }
  }
  return place->second;
}

}  // namespace quorvex
