#include "document/notes/begun_paragraphs.h"

#include <algorithm>
#include <optional>
#include <set>
#include <utility>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/entry_actions.h"
#include "document/job/source_entries.h"
#include "document/model/entry_names.h"
#include "document/model/name_places.h"
#include "document/model/names_in_labels.h"
#include "document/model/paragraph_label.h"
#include "document/model/stroke_identity.h"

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

std::size_t CountLike(const CEngDoc& document, const std::string& identity) {
  const StenoKeys keys = KeysAt(identity, 0);
  std::size_t count = 0;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    for (const ParagraphUnit& stroke : at->units().all()) {
      if (stroke.keys == keys && IdentifyStroke(stroke) == identity) ++count;
    }
  }
  return count;
}

constexpr int kNoText = -1;

/// Whether strokes have written what stands there.
bool IsWritten(const CParagraph& paragraph, int index) {
  const int type = paragraph.GetRunAttributesAt(index).type;
  return paragraph.text().At(index) != u' ' && type != kTypedText && type != kAutoText;
}

/// Where the words of a paragraph begin.
struct WordPlaces {
  std::vector<int> of_strokes;  ///< for each stroke
  int torn = kNoText;           ///< of one whose strokes aren't in the paragraph
};

WordPlaces FindWords(const CParagraph& paragraph) {
  const CodedText& text = paragraph.text();
  WordPlaces words{std::vector<int>(paragraph.CountEntries(), kNoText)};
  for (int i = text.SkipCodes(0); i < text.size(); i = text.NextText(i)) {
    const bool is_word = IsLetter(text.At(i)) || IsDigitChar(text.At(i));
    if (!is_word || !IsWritten(paragraph, i)) continue;
    const StrokeRange strokes = paragraph.GetStrokeNumberAt(i);
    if (strokes.count == 0 && words.torn == kNoText) words.torn = i;
    const int end = std::min(strokes.end(), paragraph.CountEntries());
    for (int n = strokes.first; n < end; ++n) {
      if (words.of_strokes[n] == kNoText) words.of_strokes[n] = i;
    }
  }
  return words;
}

/// The number of strokes at the end of a paragraph that have lost their word to the next one: typed
/// words before it have kept them.
int CountTornOff(const CParagraph* paragraph) {
  while (paragraph && paragraph->CountEntries() == 0) paragraph = paragraph->Previous();
  if (!paragraph) return 0;
  const CodedText& text = paragraph->text();
  const StrokeRange last = paragraph->GetStrokeNumberAt(text.size());
  int i = text.PreviousText(text.size());
  while (i != -1 && paragraph->GetStrokeNumberAt(i) == last) {
    if (IsWritten(*paragraph, i)) return 0;
    i = text.PreviousText(i);
  }
  return i == -1 ? 0 : last.count;
}

/// Whether the next words are those of this paragraph's last strokes.
bool IsTornOff(const CParagraph& paragraph) {
  const CParagraph* next = paragraph.Next();
  while (next && next->CountEntries() == 0 && next->GetPlainText().empty()) next = next->Next();
  return next && FindWords(*next).torn != kNoText && CountTornOff(&paragraph) > 0;
}

/// The strokes of a paragraph's last word or mark, and all behind them.
std::vector<ParagraphUnit> ReadLastStrokes(const CParagraph& paragraph) {
  const CodedText& text = paragraph.text();
  int letter = text.PreviousText(text.size());
  while (letter != -1 && text.At(letter) == u' ') letter = text.PreviousText(letter);
  const int from = letter == -1 ? text.size() : letter;
  std::vector<ParagraphUnit> strokes;
  for (int i = paragraph.GetStrokeNumberAt(from).first; i < paragraph.CountEntries(); ++i) {
    strokes.push_back(paragraph.GetStrokeUnit(i));
  }
  return strokes;
}

/// Whether the words stand between those that were written before and after them. Where they have
/// been moved, others go on in their old place.
bool StandsInItsPlace(const CParagraph& paragraph) {
  const auto last_time = [](const CParagraph& at) {
    return at.GetStrokeUnit(at.CountEntries() - 1).time;
  };
  if (paragraph.CountEntries() == 0) return true;
  const CParagraph* before = paragraph.Previous();
  while (before && before->CountEntries() == 0) before = before->Previous();
  if (before && paragraph.GetStrokeUnit(0).time < last_time(*before)) return false;
  const CParagraph* after = paragraph.Next();
  while (after && after->CountEntries() == 0) after = after->Next();
  return !after || !(after->GetStrokeUnit(0).time < last_time(paragraph));
}

/// The entry for the mark before this text, if the program has put it there.
std::string ReadClosingMark(const CParagraph& paragraph, int index) {
  const CodedText& text = paragraph.text();
  int mark = text.PreviousText(index);
  while (mark != -1 && text.At(mark) == u' ') mark = text.PreviousText(mark);
  if (mark == -1 || paragraph.GetRunAttributesAt(mark).type != kAutoText) return {};
  return text.At(mark) == u'?' ? "{?}" : "{.}";
}

constexpr char kWord = 'w';
constexpr char kCommand = 'c';

/// What strokes without words have written before somebody has deleted it: a letter for each entry.
std::string ReadDeleted(const SourceEntries* entries, const std::vector<ParagraphUnit>& strokes) {
  std::string keys;
  for (const ParagraphUnit& stroke : strokes) AppendKeys(keys, stroke.keys);
  std::string kinds;
  for (std::size_t i = 0; entries && i < strokes.size();) {
    const std::string_view rest = std::string_view(keys).substr(i * kKeyBytes);
    const SourceEntry* const entry = entries->FindLongest(rest, strokes[i].layout);
    const bool is_guess =
        !entry && entries->FindGuess(rest.substr(0, kKeyBytes), strokes[i].layout) != nullptr;
    char kind = is_guess ? kWord : ' ';
    int depth = 0;
    char before = ' ';
    for (const char letter : entry ? entry->text : std::string()) {
      depth += letter == '{' ? 1 : letter == '}' ? -1 : 0;
      const auto sign = static_cast<unsigned char>(letter);
      const bool is_letter = IsLetter(sign) || IsDigitChar(letter);
      if (is_letter && depth == 0) kind = kWord;
      if (is_letter && before == '{' && kind != kWord) kind = kCommand;
      before = letter;
    }
    kinds += kind;
    i += entry ? StrokeCount(entry->key) : 1;
  }
  return kinds;
}

/// Whether a whole paragraph is among them. It comes again as its strokes say.
bool HoldsParagraph(const std::string& deleted) {
  const std::size_t word = deleted.find(kWord, std::min(deleted.find(kCommand), deleted.size()));
  return word != std::string::npos && deleted.find(kCommand, word) != std::string::npos;
}

/// Goes through a transcript stroke by stroke.
class Reader {
 public:
  using Place = BegunParagraphs::Place;

  Reader(const CEngDoc& transcript, std::vector<BegunParagraph>& all,
         std::map<std::string, std::vector<Place>>& places)
      : entries_(transcript.Find<SourceEntries>()),
        names_(transcript),
        labels_(transcript),
        all_(all),
        places_(places) {}

  void Read(const CParagraph& paragraph) {
    const WordPlaces words = ReadWords(paragraph);
    const int torn = words.torn == kNoText ? 0 : CountTornOff(paragraph.Previous());
    const int own = paragraph.GetStrokes();
    if (own > 0) last_.clear();
    for (int i = 0; i < own; ++i) last_.push_back(paragraph.GetStrokeUnit(i));
    const bool is_known = Add(paragraph, torn > 0 || HasOwnWords(paragraph, words));
    if (is_known && torn > 0) ReadTornOff(paragraph, words.torn, torn);
    const int begun = begun_;
    if (is_known && own > 0) {
      others_.clear();
      wordless_.clear();
      begun_ = begun + 1;  // a by-line may stand before it
    }
    for (int i = 0; i < paragraph.CountEntries(); ++i) {
      const ParagraphUnit stroke = paragraph.GetStrokeUnit(i);
      Place place;
      const bool has_begun = is_known && i < own;
      if (has_begun) place = {.first = begun, .end = Number() + 1};
      if (words.of_strokes[i] != kNoText) {
        ReadWord(paragraph, words.of_strokes[i], place);
      } else if (!has_begun) {
        wordless_.push_back(stroke);
      }
      Store(stroke, std::move(place), has_begun ? own_ : others_);
    }
    if (const auto end = ReadLastStrokes(paragraph); !end.empty()) last_ = end;
  }

 private:
  using Places = std::vector<std::pair<std::string, std::size_t>>;

  int Number() const { return static_cast<int>(all_.size()) - 1; }

  /// A word in whose place somebody has typed another one still begins its paragraph.
  WordPlaces ReadWords(const CParagraph& paragraph) const {
    WordPlaces words = FindWords(paragraph);
    std::vector<ParagraphUnit> replaced;
    for (const int place : words.of_strokes) {
      if (place != kNoText) break;
      replaced.push_back(paragraph.GetStrokeUnit(static_cast<int>(replaced.size())));
    }
    const bool begins = paragraph.GetStrokes() == 0 &&
                        ReadDeleted(entries_, replaced).find(kWord) != std::string::npos &&
                        !(replaced.size() == words.of_strokes.size() && IsTornOff(paragraph));
    if (begins) words.of_strokes.front() = 0;
    return words;
  }

  static bool HasOwnWords(const CParagraph& paragraph, const WordPlaces& words) {
    const int own = paragraph.GetStrokes();
    return (own > 0 && paragraph.CountEntries() > own) ||
           std::ranges::any_of(words.of_strokes, [](int place) { return place != kNoText; });
  }

  /// Only paragraphs with words come again, those that name somebody, those whose words somebody
  /// has replaced, and the one that has just begun.
  bool Add(const CParagraph& paragraph, bool has_words) {
    BegunParagraph begun = labels_.Read(paragraph);
    const int own = paragraph.GetStrokes();
    const bool is_empty = paragraph.GetPlainText().empty();
    const bool names = !begun.label.empty() && (own > 0 || is_empty);
    const bool is_last = own > 0 && is_empty && !paragraph.Next();
    const bool is_first = all_.empty() && paragraph.CountEntries() == 0;
    if (is_first || !(has_words || names || is_last)) return false;
    for (const ParagraphUnit& stroke : last_) {
      // Without a time, it would be any stroke with these keys.
      if (stroke.time != StrokeTime()) AppendKeys(begun.strokes, stroke.keys);
    }
    if (names_.NameOther(begun)) begun.speaker.clear();
    all_.push_back(std::move(begun));
    return true;
  }

  /// Ends what stands between two words.
  void ReadWord(const CParagraph& paragraph, int index, Place& place) {
    const int number = Number();
    place.paragraph = number;
    if (begun_ <= number && begun_ > 0 && StandsInItsPlace(paragraph)) place.cut = begun_;
    // A deleted paragraph may have left its own strokes to this one.
    const std::string begun = own_.empty() ? "" : std::string(1, kCommand);
    const bool is_known = !HoldsParagraph(begun + ReadDeleted(entries_, wordless_));
    for (const auto& [stroke, i] : others_) {
      Place& other = places_[stroke][i];
      if (!is_known && other.paragraph == BegunParagraphs::kNone) continue;
      other.first = std::min(begun_, number + 1);
      other.end = number + 1;
      if (other.first == other.end) other.mark = ReadClosingMark(paragraph, index);
    }
    for (const auto& [stroke, i] : own_) {
      Place& own = places_[stroke][i];
      own.end = number + 1;
      if (!is_known) own.first = own.end = BegunParagraphs::kNone;
    }
    own_.clear();
    others_.clear();
    wordless_.clear();
    begun_ = number + 1;
  }

  /// The word's strokes are the last ones so far.
  void ReadTornOff(const CParagraph& paragraph, int index, int strokes) {
    const auto count = std::min(static_cast<std::size_t>(strokes), others_.size());
    const Places torn(others_.end() - static_cast<std::ptrdiff_t>(count), others_.end());
    others_.resize(others_.size() - count);
    wordless_.resize(wordless_.size() - std::min(count, wordless_.size()));
    for (const auto& [stroke, i] : torn) {
      Place place;
      ReadWord(paragraph, index, place);
      places_[stroke][i] = place;
      others_.emplace_back(stroke, i);
    }
  }

  void Store(const ParagraphUnit& stroke, Place place, Places& open) {
    if (stroke.time == StrokeTime()) return;
    const std::string identity = IdentifyStroke(stroke);
    std::vector<Place>& places = places_[identity];
    open.emplace_back(identity, places.size());
    places.push_back(std::move(place));
  }

  const SourceEntries* const entries_;
  const EntryNames names_;
  LabelReader labels_;
  std::vector<BegunParagraph>& all_;
  std::map<std::string, std::vector<Place>>& places_;
  std::vector<ParagraphUnit> last_;  ///< of the translation in front of the paragraph
  // Since the last word
  Places own_;                           ///< of strokes that have begun paragraphs
  Places others_;                        ///< those of all others, and of the word's own
  std::vector<ParagraphUnit> wordless_;  ///< these others
  int begun_ = 0;                        ///< the number of paragraphs up to the last word or stroke
};

}  // namespace

bool BegunParagraph::IsBegunBy(const std::string& outline) const {
  std::size_t at = strokes.find(outline);
  while (at != std::string::npos && at % kKeyBytes != 0) at = strokes.find(outline, at + 1);
  return at != std::string::npos;
}

BegunParagraphs::BegunParagraphs(const CEngDoc& transcript) {
  Reader reader(transcript, all_, places_);
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    if (!at->IsPrintCommand()) reader.Read(*at);
  }
}

const BegunParagraph* BegunParagraphs::FindFirst(const Test& is_meant) const {
  const auto found = std::ranges::find_if(all_, is_meant);
  return found == all_.end() ? nullptr : &*found;
}

void BegunParagraphs::Keep(const Test& is_meant, const BeginningEntry& entry) {
  for (BegunParagraph& each : all_) {
    if (is_meant(each)) each.kept = entry;
  }
  kept_.push_back(entry);
}

/// The numbers of the others stay.
void BegunParagraphs::Remove(const Test& is_meant) {
  std::ranges::replace_if(all_, is_meant, BegunParagraph());
}

void BegunParagraphs::Remove(const ParagraphUnit& stroke, const Test& is_meant) {
  const auto found = places_.find(IdentifyStroke(stroke));
  if (found == places_.end()) return;
  for (Place& place : found->second) {
    for (int i = place.first; i != BegunParagraphs::kNone && i < place.end; ++i) {
      if (is_meant(all_[i])) place.first = place.end = BegunParagraphs::kNone;
    }
  }
}

const BegunParagraphs::Place* BegunParagraphs::FindPlace(const CEngDoc& document,
                                                         const ParagraphUnit& stroke) const {
  const std::string identity = IdentifyStroke(stroke);
  const auto found = places_.find(identity);
  if (found == places_.end()) return nullptr;
  const std::vector<Place>& places = found->second;
  const std::size_t number = places.size() > 1 ? CountLike(document, identity) : 1;
  return &places[std::clamp(number, std::size_t{1}, places.size()) - 1];
}

std::span<const BegunParagraph> BegunParagraphs::Find(const CEngDoc& document,
                                                      const ParagraphUnit& stroke) const {
  const Place* const place = FindPlace(document, stroke);
  if (!place || place->first == BegunParagraphs::kNone) return {};
  return {all_.begin() + place->first, all_.begin() + place->end};
}

const BeginningEntry* BegunParagraphs::FindKept(const CEngDoc& document, const ParagraphUnit& first,
                                                std::string_view keys) const {
  for (const BegunParagraph& each : Find(document, first)) {
    if (each.kept.MayBegin(keys)) return &each.kept;
  }
  if (kept_.empty() || !FindJoined(document, {&first, 1})) return nullptr;
  const auto found =
      std::ranges::find_if(kept_, [&](const BeginningEntry& each) { return each.MayBegin(keys); });
  return found == kept_.end() ? nullptr : &*found;
}

const BegunParagraph* BegunParagraphs::Find(const CEngDoc& document,
                                            const CParagraph& paragraph) const {
  const CParagraph* at = &paragraph;
  StrokeRange strokes{0, paragraph.GetStrokes()};
  std::size_t number = 0;
  while (strokes.count == 0) {
    do {
      at = at->Previous();
    } while (at && at->IsPrintCommand());
    if (!at) return nullptr;
    strokes = at->GetStrokeNumberAt(at->GetTextLength());
    // The strokes may have begun that one, too.
    const bool is_label = strokes.first == 0 && at->GetStrokes() > 0;
    if (strokes.count == 0 || is_label) ++number;
  }
  const auto paragraphs = Find(document, at->GetStrokeUnit(strokes.end() - 1));
  return paragraphs.empty() ? nullptr : &paragraphs[std::min(number, paragraphs.size() - 1)];
}

const std::string* BegunParagraphs::FindJoined(const CEngDoc& document,
                                               std::span<const ParagraphUnit> strokes) const {
  const Place* place = nullptr;
  for (const ParagraphUnit& stroke : strokes) {
    place = FindPlace(document, stroke);
    const bool is_joined = place && place->paragraph == BegunParagraphs::kNone &&
                           place->first != BegunParagraphs::kNone;
    if (!is_joined || place->first != place->end) return nullptr;
  }
  return place ? &place->mark : nullptr;
}

bool BegunParagraphs::IsBehindCut(const CEngDoc& document, const ParagraphUnit& stroke) const {
  const Place* const place = FindPlace(document, stroke);
  return place && place->cut != BegunParagraphs::kNone;
}

std::span<const BegunParagraph> BegunParagraphs::FindMissing(const CEngDoc& document,
                                                             const ParagraphUnit& stroke,
                                                             const CParagraph& last) const {
  const Place* const place = FindPlace(document, stroke);
  if (!place || place->cut == BegunParagraphs::kNone) return {};
  const int end = place->paragraph + 1;
  int first = place->cut;
  if (last.GetPlainText().empty()) {
    const BegunParagraph* const reached = Find(document, last);
    first = reached ? std::max(first, static_cast<int>(reached - all_.data()) + 1) : end;
  }
  // A word that somebody had deleted may have begun it.
  const int written = last.GetStrokeNumberAt(last.GetTextLength()).end();
  for (int i = std::min(written, last.CountEntries()) - 1; i >= 0; --i) {
    const Place* const word = FindPlace(document, last.GetStrokeUnit(i));
    if (!word || word->paragraph == BegunParagraphs::kNone) continue;
    first = std::max(first, word->paragraph + 1);
    break;
  }
  if (first >= end) return {};
  return {all_.begin() + first, all_.begin() + end};
}

}  // namespace quorvex
