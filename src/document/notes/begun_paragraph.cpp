#include "document/notes/begun_paragraph.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

#include "core/steno/steno.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/entry_actions.h"
#include "dictionary/entry_pieces.h"
#include "document/job/source_entries.h"
#include "document/model/entry_names.h"
#include "document/model/formats.h"
#include "document/model/name_places.h"
#include "document/model/names_in_labels.h"
#include "document/model/paragraph_label.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

/// Reads who speaks in one paragraph after the other.
class LabelReader {
 public:
  explicit LabelReader(const CEngDoc& transcript)
      : transcript_(transcript), names_(ListShownNames(transcript.header())) {}

  BegunParagraph Read(const CParagraph& paragraph) {
    const int format = paragraph.GetFormat();
    const std::u16string label = transcript_.GetPghLabel(paragraph.GetLabel());
    std::string name = FindName(label);
    if (format == kSpeakerFormat && !label.empty()) {
      const std::string whole =
          TrimBlanks(WStringToStdString(GetLabelName(transcript_, paragraph)));
      // Some users have by-lines that look like speakers.
      if (name.empty() || IsSameName(whole, name)) name = speaker_ = whole;
    }
    if (format == kSpeakerContinuation) name = speaker_;
    const bool is_testimony = format >= kQuestionFormat && format <= kSpeakerContinuation;
    const bool is_made_by_hand = paragraph.GetStrokes() == 0;
    const bool is_known = is_testimony || !name.empty() || is_made_by_hand;
    return {.format = is_known ? format : BegunParagraph::kAsWritten,
            .label = name.empty() || format == kSpeakerContinuation ? std::u16string() : label,
            .look = StdStringToWString(std::to_string(format) + ' ') + label,
            .speaker = std::move(name)};
  }

 private:
  /// The longest name in the label: "MS. ROE SMITH" may be among the speakers beside "MS. ROE".
  std::string FindName(const std::u16string& label) {
    const auto [place, is_new] = found_.try_emplace(label);
    for (const std::string& name : is_new ? names_ : std::set<std::string>()) {
      const bool is_longer = name.size() > place->second.size();
      if (is_longer && RenameInLabel(label, StdStringToWString(name), {}) != label) {
        place->second = name;
      }
    }
    return place->second;
  }

  const CEngDoc& transcript_;
  const std::set<std::string> names_;
  std::map<std::u16string, std::string> found_;
  std::string speaker_;
};

/// Whom entries have named, by their keys.
class EntryNames {
 public:
  explicit EntryNames(const CEngDoc& transcript) {
    for (const SourceEntry& entry : GetSourceEntries(transcript)) {
      const std::size_t command = entry.text.find(kSpeakerCommand);
      if (command == std::string::npos) continue;
      const std::string name =
          ReadSpeakerName(std::string_view(entry.text).substr(command)).value();
      names_[entry.key].merge(ListShownNames(transcript, name));
    }
  }
  /// Whether the strokes have named somebody else than the paragraph does now.
  bool NameOther(const BegunParagraph& paragraph) const {
    bool name_other = false;
    for (const auto& [keys, names] : names_) {
      if (!paragraph.IsBegunBy(keys)) continue;
      if (names.contains(paragraph.speaker)) return false;
      name_other = true;
    }
    return name_other;
  }

 private:
  std::map<std::string, std::set<std::string>> names_;
};

/// Which formats entries give to the paragraphs that they begin, one after the other.
class EntryFormats {
 public:
  explicit EntryFormats(const CEngDoc& transcript) : transcript_(transcript) {
    for (const SourceEntry& entry : GetSourceEntries(transcript)) Read(entry);
  }
  /// Whether the strokes that have begun the paragraph give others than it has now: then somebody
  /// has chosen it.
  bool GiveOther(const BegunParagraph& begun, const CParagraph& paragraph) const {
    bool give_other = false;
    for (const auto& [keys, formats] : formats_) {
      const auto own = formats.find(begun.part);
      if (own == formats.end() || !begun.IsBegunBy(keys)) continue;
      const bool is_next = paragraph.GetFormat() == next_ && own->second.contains(kNext);
      if (is_next || own->second.contains(paragraph.GetFormat())) return false;
      give_other = true;
    }
    return give_other;
  }
  /// To be called for one paragraph after the other.
  void Follow(const CParagraph& paragraph) {
    const int next = transcript_.GetPghFormat(paragraph.GetFormat()).next;
    if (next != 0) next_ = next;
  }

 private:
  static constexpr int kNext = -1;  ///< the one that follows that of the paragraph before

  void Read(const SourceEntry& entry) {
    int part = -1;
    bool has_text = false;
    EntryPieces pieces(entry.text, transcript_.user());
    while (const std::optional<EntryPiece> piece = pieces.Next()) {
      const std::optional<int> format = piece->is_command ? ReadFormat(piece->text) : std::nullopt;
      has_text |= !piece->is_command;
      if (!format) continue;
      // An empty paragraph becomes the next one.
      if (std::exchange(has_text, false) || part == -1) ++part;
      formats_[entry.key][part].insert(*format);
    }
  }
  /// That of the paragraph which a command begins, if it does: "/"Centered/?PGH".
  std::optional<int> ReadFormat(std::string_view command) const {
    const auto has = [&](std::string_view part) { return command.find(part) != command.npos; };
    if (has("/?PGD")) return kNext;
    if (!has("/?PGH")) return std::nullopt;
    const std::size_t name = std::min(command.find("/\""), command.size() - 2) + 2;
    command = command.substr(name, command.find_first_of(":/", name) - name);
    return std::max(FindPghFormatByName(transcript_, StdStringToWString(std::string(command))), 0);
  }

  const CEngDoc& transcript_;
  std::map<std::string, std::map<int, std::set<int>>> formats_;  ///< by the entries' keys
  int next_ = kFixedFormat;
};

}  // namespace

bool BegunParagraph::IsBegunBy(const std::string& outline) const {
  std::size_t at = strokes.find(outline);
  while (at != std::string::npos && at % kKeyBytes != 0) at = strokes.find(outline, at + 1);
  return at != std::string::npos;
}

struct BegunParagraphReader::Parts {
  LabelReader labels;
  EntryNames names;
  EntryFormats formats;
};

BegunParagraphReader::BegunParagraphReader(const CEngDoc& transcript)
    : parts_(new Parts{LabelReader(transcript), EntryNames(transcript), EntryFormats(transcript)}) {
}

BegunParagraphReader::~BegunParagraphReader() = default;

BegunParagraph BegunParagraphReader::Read(const CParagraph& paragraph, std::string strokes,
                                          int part) {
  BegunParagraph begun = parts_->labels.Read(paragraph);
  begun.strokes = std::move(strokes);
  begun.part = part;
  if (parts_->names.NameOther(begun)) begun.speaker.clear();
  const bool is_further_part = part != BegunParagraph::kNoPart && paragraph.GetStrokes() == 0;
  if (is_further_part) begun.format = BegunParagraph::kAsWritten;
  begun.is_chosen = parts_->formats.GiveOther(begun, paragraph);
  if (begun.is_chosen) begun.format = paragraph.GetFormat();
  parts_->formats.Follow(paragraph);
  return begun;
}

}  // namespace quorvex
