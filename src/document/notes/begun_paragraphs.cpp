#include "document/notes/begun_paragraphs.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <map>
#include <set>
#include <utility>

#include "core/steno/steno.h"
#include "core/text/chars.h"
#include "document/editing/split_join.h"
#include "document/model/formats.h"
#include "document/model/paragraph_label.h"
#include "document/model/stroke_identity.h"
#include "document/notes/entry_words.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

constexpr int kNoText = -1;

/// Whether strokes have written what stands there.
bool IsWritten(const CParagraph& paragraph, int index) {
  return !IsSpaceOrLockspace(paragraph.text().At(index)) &&
         IsStrokeText(paragraph.GetRunAttributesAt(index).type);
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
    if (!IsWrittenWord(paragraph, i)) continue;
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
  while (paragraph && paragraph->CountEntries() == 0) {
    if (FindFirstStrokes(*paragraph).paragraph) return 0;  // their words stand there
    paragraph = paragraph->Previous();
  }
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

/// The strokes of a paragraph's last word or mark, and all behind them.
std::vector<ParagraphUnit> ReadLastStrokes(const CParagraph& paragraph) {
  const CodedText& text = paragraph.text();
  int letter = text.PreviousText(text.size());
  while (letter != -1 && IsSpaceOrLockspace(text.At(letter))) letter = text.PreviousText(letter);
  const int from = letter == -1 ? text.size() : letter;
  std::vector<ParagraphUnit> strokes;
  for (int i = paragraph.GetStrokeNumberAt(from).first; i < paragraph.CountEntries(); ++i) {
    strokes.push_back(paragraph.GetStrokeUnit(i));
  }
  return strokes;
}

/// Whether strokes have written anything there, such as a dash.
bool HasWrittenText(const CParagraph& paragraph) {
  const CodedText& text = paragraph.text();
  for (int i = text.SkipCodes(0); i < text.size(); i = text.NextText(i)) {
    if (IsWritten(paragraph, i)) return true;
  }
  return false;
}

/// Whether strokes have written nothing there. A mark for the sentence before it may have left its
/// stroke in it.
bool IsTyped(const CParagraph& paragraph) {
  return paragraph.GetStrokes() == 0 && !HasWrittenText(paragraph);
}

/// The mark before this text, unless a stroke stands for it. "(Pause.)" or a word may have been
/// typed between the two, which no notes bring back.
char16_t ReadMark(const CParagraph& paragraph, int index) {
  const CParagraph* at = &paragraph;
  int mark = at->text().PreviousText(FindWordStart(at->text(), index));
  const auto is_passed = [&] {
    return IsSpaceOrLockspace(at->text().At(mark)) ||
           IsTypedText(at->GetRunAttributesAt(mark).type);
  };
  while (mark == -1 ? at->Previous() != nullptr : is_passed()) {
    if (mark != -1) {
      mark = at->text().PreviousText(mark);
      continue;
    }
    at = at->Previous();
    if (!IsTyped(*at)) mark = at->text().PreviousText(at->GetTextLength());
  }
  return mark == -1 || at->GetRunAttributesAt(mark).type != kAutoText ? u'\0' : at->text().At(mark);
}

/// Whether the program has put a mark before this text that stands in the same paragraph.
bool HasMarkWithin(const CParagraph& paragraph, int index) {
  const CodedText& text = paragraph.text();
  int mark = text.PreviousText(FindWordStart(text, index));
  while (mark != -1 && IsSpaceOrLockspace(text.At(mark))) mark = text.PreviousText(mark);
  return mark != -1 && paragraph.GetRunAttributesAt(mark).type == kAutoText;
}

/// Whether a typed paragraph has a label, such as "Q." or "THE COURT:". Whoever speaks next may go
/// on under it.
bool HasLabel(const CEngDoc& transcript, const CParagraph& paragraph) {
  return IsForTestimony(transcript, paragraph.GetFormat()) &&
         !GetLabelText(transcript, paragraph).empty();
}

/// Behind a paragraph and the others that its strokes have begun, or somebody behind it by hand.
auto FindNextBegun(auto paragraph, auto end) {
  return std::find_if(paragraph + 1, end, std::not_fn(&BegunParagraph::lacks_strokes));
}

/// Somebody may have taken away the label that an entry ends with, since nothing was said there, or
/// have begun the paragraph himself. Then it's the `next` one.
void AddLostLabel(BegunParagraphs::Place& place, const BegunParagraphs::Place& given, int next) {
  const auto ends_with_label = [](const BegunParagraphs::Place& each) {
    return !each.words.empty() && each.words.back().text.empty();
  };
  if (!place.words.empty() && !ends_with_label(place) && ends_with_label(given)) {
    place.words.push_back(
        {.paragraph = next != BegunParagraphs::kNone ? next : place.GetLastParagraph()});
  }
}

/// All letters and digits that strokes have written there, or would have.
std::u16string ReadLetters(const CParagraph& paragraph) {
  std::u16string letters;
  const CodedText& text = paragraph.text();
  for (int i = text.SkipCodes(0); i < text.size(); i = text.NextText(i)) {
    if (IsWrittenWord(paragraph, i)) letters += ToLowerChar(text.At(i));
  }
  return letters;
}

/// The strokes of the only entry that seems to have written a paragraph, or none.
StrokeRange FindOnlyStrokes(const CParagraph& paragraph) {
  const CodedText& text = paragraph.text();
  StrokeRange only;
  for (int i = text.SkipCodes(0); i < text.size(); i = text.NextText(i)) {
    if (!IsWrittenWord(paragraph, i)) continue;
    const StrokeRange strokes = paragraph.GetStrokeNumberAt(i);
    if (only.count > 0 && strokes != only) return {};
    only = strokes;
  }
  return only;
}

/// Strokes one after the other, with the letters of the words that they have ended.
using Passage = std::vector<std::pair<std::string, std::u16string>>;

/// Takes the strokes of these words out of the passage that has them. Somebody may have moved only
/// a part of it: rather its beginning or its end than what stands between, and rather all of it.
Passage TakeWords(std::vector<Passage>& passages, const std::u16string& letters) {
  struct Place {
    int edges = -1;  ///< of the passage
    std::size_t passage = 0, first = 0, end = 0;
  } best;
  for (std::size_t i = 0; i < passages.size() && !letters.empty(); ++i) {
    const Passage& passage = passages[i];
    for (std::size_t first = 0; first < passage.size(); ++first) {
      // What has begun the paragraph goes with its first word, as the strokes of one word do.
      if (first > 0 && passage[first - 1].second.empty()) continue;
      std::size_t length = 0, end = first;
      while (end < passage.size() && length < letters.size() &&
             letters.compare(length, passage[end].second.size(), passage[end].second) == 0) {
        length += passage[end++].second.size();
      }
      const int edges = (first == 0) + (end == passage.size());
      if (length == letters.size() && edges > best.edges) best = {edges, i, first, end};
    }
  }
  if (best.edges == -1) return {};
  Passage& passage = passages[best.passage];
  const auto first = passage.begin() + static_cast<std::ptrdiff_t>(best.first);
  const auto end = passage.begin() + static_cast<std::ptrdiff_t>(best.end);
  const Passage taken(first, end);
  Passage behind(end, passage.end());
  passage.erase(first, passage.end());
  passages.push_back(std::move(behind));
  return taken;
}

/// Whether it ends with a word, and not with a mark.
bool EndsOpen(const CParagraph& paragraph) {
  const CodedText& text = paragraph.text();
  int last = text.PreviousText(text.size());
  while (last != -1 && IsSpaceOrLockspace(text.At(last))) last = text.PreviousText(last);
  return last != -1 && IsWrittenWord(paragraph, last);
}

/// Goes through a transcript stroke by stroke.
class Reader {
 public:
  using Place = BegunParagraphs::Place;

  Reader(const CEngDoc& transcript, std::vector<BegunParagraph>& all,
         std::map<std::string, std::vector<Place>>& places,
         std::vector<BegunParagraphs::Pasted>& pasted)
      : transcript_(transcript), labels_(transcript), all_(all), places_(places), pasted_(pasted) {}

  /// Gives the number of whoever speaks in the paragraph.
  int Read(const CParagraph& paragraph) {
    const int own = paragraph.GetStrokes();
    const WordPlaces words = FindWords(paragraph);
    const StrokesOfParagraph first = FindFirstStrokes(paragraph);
    const bool is_torn = words.torn != kNoText && !FindBeginning(paragraph).paragraph;
    // Its strokes that stand in the paragraph before.
    const int above = own > 0           ? 0
                      : first.paragraph ? first.strokes.count
                      : is_torn         ? CountTornOff(paragraph.Previous())
                                        : 0;
    const bool has_word_above = above > 0 && words.torn != kNoText;
    Add(paragraph, words.torn != kNoText || HasWord(words), first.paragraph != nullptr);
    const bool goes_on = above == 0 && !IsBegunByProgram(paragraph) &&
                         FindSpeechBeforeAside(transcript_, paragraph) != nullptr;
    const int number = goes_on ? spoken_ : static_cast<int>(all_.size()) - 1;
    const bool is_spoken = paragraph.CountEntries() > 0 && !IsTyped(paragraph);
    if (is_spoken || HasLabel(transcript_, paragraph)) spoken_ = number;
    MoveLast(above, {.paragraph = number,
                     .order = count_,
                     .begins = first.paragraph != nullptr,
                     .has_word = has_word_above,
                     .mark = has_word_above ? ReadMark(paragraph, words.torn) : u'\0'});
    if (paragraph.CountEntries() > 0) last_places_.clear();
    for (int i = 0; i < paragraph.CountEntries(); ++i) {
      Place place{.paragraph = number, .order = count_++, .begins = i < own};
      place.has_word = words.of_strokes[i] != kNoText;
      const int start = place.has_word ? words.of_strokes[i] : paragraph.text().SkipCodes(0);
      if (place.has_word || place.begins) place.mark = ReadMark(paragraph, start);
      place.keeps_mark = place.has_word && HasMarkWithin(paragraph, start);
      Store(paragraph.GetStrokeUnit(i), place);
    }
    if (const auto end = ReadLastStrokes(paragraph); !end.empty()) last_ = end;
    NotePasted(paragraph, words, above);
    NotePastedWithin(paragraph, number);
    return number;
  }

 private:
  static bool HasWord(const WordPlaces& words) {
    return std::ranges::any_of(words.of_strokes, [](int place) { return place != kNoText; });
  }

  /// What was pasted beside the strokes of struck words seems to be theirs.
  void NotePasted(const CParagraph& paragraph, const WordPlaces& words, int above) {
    // An entry above may have written it together with its own paragraph.
    const bool has_none = paragraph.CountEntries() == 0 && words.torn != kNoText &&
                          !FindBeginning(paragraph).paragraph;
    const StrokeRange only = has_none ? StrokeRange() : FindOnlyStrokes(paragraph);
    if (!has_none && only.count == 0) return;
    BegunParagraphs::Pasted pasted{.letters = ReadLetters(paragraph),
                                   .paragraph = static_cast<int>(all_.size()) - 1,
                                   .order = count_};
    if (has_none) {
      ++count_;
      pasted.mark = ReadMark(paragraph, words.torn);
      for (auto i = last_places_.size() - std::min<std::size_t>(above, last_places_.size());
           i < last_places_.size(); ++i) {
        pasted.strokes.push_back(last_places_[i].first);
      }
    } else {
      const int end = std::min(only.end(), paragraph.CountEntries());
      for (int i = only.first; i < end; ++i) {
        pasted.mark = ReadMark(paragraph, words.of_strokes[i]);
        pasted.strokes.push_back(IdentifyStroke(paragraph.GetStrokeUnit(i)));
      }
    }
    pasted_.push_back(std::move(pasted));
  }

  /// What somebody moves into the midst of a paragraph looks typed there. A few words may have been
  /// typed, though others like them were struck.
  void NotePastedWithin(const CParagraph& paragraph, int number) {
    constexpr int kFewestWords = 4;
    const CodedText& text = paragraph.text();
    const int before = count_ - paragraph.CountEntries();
    std::u16string letters;
    int words = 0;
    const auto end_passage = [&](int last) {
      if (words >= kFewestWords) {
        const int strokes = paragraph.GetStrokeNumberAt(last).end();
        pasted_.push_back({.letters = letters,
                           .paragraph = number,
                           .order = before + std::max(strokes - 1, 0),
                           .is_within = true});
      }
      letters.clear();
      words = 0;
    };
    bool is_in_word = false;
    int last = 0;
    for (int i = text.SkipCodes(0); i < text.size(); last = i, i = text.NextText(i)) {
      const char16_t letter = text.At(i);
      const bool is_typed = IsTypedText(paragraph.GetRunAttributesAt(i).type);
      if (!is_typed && !IsSpaceOrLockspace(letter)) end_passage(last);
      const bool was_in_word = std::exchange(is_in_word, is_typed && !IsSpaceOrLockspace(letter));
      words += is_in_word && !was_in_word;
      if (is_typed && (IsLetter(letter) || IsDigitChar(letter))) letters += ToLowerChar(letter);
    }
    end_passage(last);
  }

  void Add(const CParagraph& paragraph, bool has_words, bool is_begun) {
    const int own = paragraph.GetStrokes();
    if (own > 0) last_.clear();
    for (int i = 0; i < own; ++i) last_.push_back(paragraph.GetStrokeUnit(i));
    std::string keys;
    for (const ParagraphUnit& stroke : last_) {
      // Without a time, it would be any stroke with these keys.
      if (stroke.time != StrokeTime()) AppendKeys(keys, stroke.keys);
    }
    BegunParagraph begun = labels_.Read(paragraph);
    begun.strokes = std::move(keys);
    const bool is_of_program = IsBegunByProgram(paragraph);
    if (RepeatsExaminer(paragraph, begun.speaker) || is_of_program) begun.Forget();
    begun.lacks_strokes = !is_begun && !is_of_program;
    begun.has_words = has_words;
    begun.ends_open = EndsOpen(paragraph);
    begun.is_line = !has_words && paragraph.GetPlainText().empty();
    if (!all_.empty()) {
      BegunParagraph& before = all_.back();
      before.goes_on = begun.format == transcript_.GetPghFormat(before.format).next;
      // No notes have what was typed there, only the label is for these words too.
      const CParagraph& above = *paragraph.Previous();
      before.is_line |= before.goes_on && !HasWrittenText(above) && !above.IsPrintCommand() &&
                        HasLabel(transcript_, above);
    }
    all_.push_back(std::move(begun));
  }

  /// Whether the program has named once more who asks, since somebody had typed "(Pause.)" above,
  /// which no notes bring back.
  bool RepeatsExaminer(const CParagraph& paragraph, const std::string& name) {
    const UserSettings& settings = transcript_.user().settings;
    const int format = paragraph.GetFormat();
    const bool is_by_line =
        format == settings.document.sq_by_pgh || format == settings.document.qs_by_pgh;
    if (!is_by_line || std::exchange(examiner_, name) != name) return false;
    const CParagraph* const above = paragraph.Previous();
    return settings.translation.auto_by && paragraph.GetStrokes() > 0 && above &&
           !HoldsTestimony(transcript_, *above) && IsTyped(*above);
  }

  /// Gives the last strokes of the paragraph before another place.
  void MoveLast(int count, const Place& to) {
    for (auto i = last_places_.size() - std::min<std::size_t>(count, last_places_.size());
         i < last_places_.size(); ++i) {
      const auto& [stroke, place] = last_places_[i];
      places_[stroke][place] = to;
    }
  }

  void Store(const ParagraphUnit& stroke, const Place& place) {
    if (stroke.time == StrokeTime()) return;
    const std::string identity = IdentifyStroke(stroke);
    std::vector<Place>& places = places_[identity];
    last_places_.emplace_back(identity, places.size());
    places.push_back(place);
  }

  const CEngDoc& transcript_;
  LabelReader labels_;
  std::vector<BegunParagraph>& all_;
  std::map<std::string, std::vector<Place>>& places_;
  std::vector<BegunParagraphs::Pasted>& pasted_;
  std::string examiner_;                 ///< whom the last by-line names
  std::vector<ParagraphUnit> last_;      ///< of the translation in front of the paragraph
  int spoken_ = BegunParagraphs::kNone;  ///< the last one with strokes, or for those that follow
  std::vector<std::pair<std::string, std::size_t>> last_places_;  ///< those of the last paragraph
  int count_ = 0;
};

using Places = std::map<std::string, std::vector<BegunParagraphs::Place>>;

/// Notes have each passage once. Where somebody has copied one, it stays where it was said: between
/// strokes of that time.
void ForgetCopies(Places& all, const Places& given) {
  std::map<int, int> times;  // of strokes that stand once, by their order
  for (const auto& [stroke, places] : all) {
    if (places.size() == 1) times[places.front().order] = FrameOfDay(stroke);
  }
  for (auto& [stroke, places] : all) {
    const auto found = given.find(stroke);
    if (found == given.end() || places.size() <= found->second.size()) continue;
    const auto is_copy = [&, time = FrameOfDay(stroke)](const BegunParagraphs::Place& place) {
      const auto next = times.lower_bound(place.order);
      return (next != times.end() && next->second < time) ||
             (next != times.begin() && std::prev(next)->second > time);
    };
    std::ranges::stable_sort(places, {}, is_copy);
    places.resize(found->second.size());
  }
}

}  // namespace

int FindWordStart(const CodedText& text, int index) {
  for (int i = text.PreviousText(index); i != -1; i = text.PreviousText(i)) {
    const char16_t letter = text.At(i);
    if (IsLetter(letter) || IsDigitChar(letter) || IsSpaceOrLockspace(letter)) break;
    if (IsOneOf(letter, u"-.,:;?!")) break;
    index = i;
  }
  return index;
}

StrokesOfParagraph FindFirstStrokes(const CParagraph& paragraph) {
  const StrokesOfParagraph begun = FindBeginning(paragraph);
  if (!begun.paragraph || begun.paragraph == &paragraph) return begun;
  const CParagraph& above = *begun.paragraph;
  for (const CParagraph* at = &paragraph; at != &above;) {
    at = at->Previous();
    if (FindBeginning(*at) == begun) return {};
  }
  int i = above.text().PreviousText(above.GetTextLength());
  for (; i != -1 && above.GetStrokeNumberAt(i) == begun.strokes; i = above.text().PreviousText(i)) {
    if (IsWrittenWord(above, i)) return {};
  }
  return begun;
}

bool IsBegunByProgram(const CParagraph& paragraph) {
  if (paragraph.GetStrokes() > 0 || paragraph.GetLabel() != 0) return false;
  const int format = paragraph.GetFormat();
  const bool goes_on = format >= kQuestionContinuation && format <= kSpeakerContinuation;
  if (format != kFixedFormat && !goes_on) return false;
  const CParagraph* const above = paragraph.Previous();
  if (!above) return !goes_on;
  if (!above->IsPrintCommand() || above->GetStrokes() == 0) return false;
  return std::ranges::any_of(paragraph.units().all(), [&](const ParagraphUnit& stroke) {
    return GetTimeBelow(above, {stroke.time, 0}).time == paragraph.GetTimeStamp().time;
  });
}

const CParagraph* FindSpeechBeforeAside(const CEngDoc& transcript, const CParagraph& paragraph) {
  if (paragraph.GetStrokes() > 0 || paragraph.GetLabel() != 0) return nullptr;
  const auto is_spoken = [&](const CParagraph& at) {
    return !IsTyped(at) || HasLabel(transcript, at);
  };
  const CParagraph* const before = FindSpeech(transcript, paragraph, [&](const CParagraph& at) {
    return is_spoken(at) || IsForTestimony(transcript, at.GetFormat());
  });
  if (!before) return nullptr;
  // What he has gone on with before may have been deleted.
  const CParagraph* const spoken =
      is_spoken(*before) ? before : FindSpeechBeforeAside(transcript, *before);
  if (!spoken) return nullptr;
  // Somebody may have gone on with his aside in further paragraphs since.
  for (const CParagraph* above = paragraph.Previous(); above != before; above = above->Previous()) {
    for (const ParagraphUnit& stroke : paragraph.units().all()) {  // it may have been deleted since
      const StrokeTime begun = GetTimeBelow(above, {stroke.time, 0}).time;
      if (begun == paragraph.GetTimeStamp().time) return spoken;
    }
  }
  return nullptr;
}

BegunParagraphs::BegunParagraphs(const CEngDoc& transcript) : commands_(transcript) {
  Reader reader(transcript, all_, places_, pasted_);
  Numbers numbers;
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    if (!at->IsPrintCommand()) numbers[at] = reader.Read(*at);
  }
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    if (!at->IsPrintCommand()) ReadWords(*at, numbers);
  }
  for (auto first = all_.begin(); first != all_.end();) {
    const auto end = FindNextBegun(first, all_.end());
    std::set<std::string> speakers;
    for (const BegunParagraph& each : std::span(first, end)) speakers.insert(each.speaker);
    for (; first != end; ++first) first->all_speakers = speakers;
  }
}

void BegunParagraphs::ReadWords(const CParagraph& paragraph, const Numbers& numbers) {
  for (const EntryWords& entry : ListEntryWords(paragraph)) {
    if (entry.words.empty() || entry.words.front().paragraph != &paragraph) continue;
    const auto& [above, strokes] = entry.strokes;
    auto* const place = const_cast<Place*>(FindPlace(*above, entry.strokes.GetLast()));
    if (!place || place->paragraph == kNone) continue;
    for (const auto& [at, index, text] : entry.words) {
      place->words.push_back({text, numbers.at(at), ReadMark(*at, index)});
    }
  }
}

const BegunParagraph* BegunParagraphs::FindFirst(const Test& is_meant) const {
  const auto found = std::ranges::find_if(all_, is_meant);
  return found == all_.end() ? nullptr : &*found;
}

void BegunParagraphs::Keep(const Test& is_meant, const BeginningEntry& entry) {
  for (BegunParagraph& each : all_) {
    if (!is_meant(each)) continue;
    each.is_given = false;
    each.like_given = kNone;
    each.kept = entry;
    each.is_decided = entry.text.empty();
  }
  if (!entry.text.empty()) kept_.push_back(entry);
}

/// The numbers of the others stay.
void BegunParagraphs::Remove(const Test& is_meant) {
  for (BegunParagraph& each : all_) {
    if (is_meant(each)) each.Forget();
  }
}

void BegunParagraphs::SetMissing(std::map<std::string, BeginningEntry> entries) {
  missing_ = std::move(entries);
  // Whoever is named behind somebody who has said nothing takes his paragraph.
  std::multimap<int, std::pair<const std::string*, const Place*>> in_order;
  for (const auto& [stroke, places] : places_) {
    for (const Place& place : places) in_order.insert({place.order, {&stroke, &place}});
  }
  std::set<int> spoken{kNone};
  for (const auto& [order, each] : in_order) {
    const auto& [stroke, place] = each;
    if (place->has_word) spoken.insert(place->paragraph);
    const auto named = missing_.find(*stroke);
    if (named == missing_.end() || spoken.contains(place->paragraph)) continue;
    BegunParagraph& paragraph = all_[place->paragraph];
    if (!paragraph.lacks_strokes) paragraph.strokes += named->second.keys;
  }
}

/// The paragraph that somebody has begun by hand right behind the words of a stroke.
int BegunParagraphs::FindBegunBehind(const Place& place, const std::string& stroke) const {
  const int next = place.GetLastParagraph() + 1;
  const bool is_behind = place.paragraph != kNone && next < static_cast<int>(all_.size()) &&
                         all_[next].IsByHand() && all_[next].has_words &&
                         all_[next].IsBegunBy(stroke.substr(0, kKeyBytes));
  return is_behind ? next : kNone;
}

void BegunParagraphs::TakePasted(const BegunParagraphs& given, std::set<std::string>& written) {
  const auto read_words = [&given](const std::string& stroke) {
    std::u16string letters;
    const auto found = given.places_.find(stroke);
    if (found == given.places_.end()) return letters;
    for (const Word& word : found->second.front().words) letters += word.text;
    return letters;
  };
  // Rather long ones: a short one may be a part of a longer one, too.
  std::vector<Pasted> pasted;
  std::set<std::string> beside;  // strokes that have written something else than what stands there
  for (const Pasted& each : pasted_) {
    std::u16string letters;
    for (const std::string& stroke : each.strokes) letters += read_words(stroke);
    if (letters.find(each.letters) != letters.npos) continue;
    pasted.push_back(each);
    beside.insert(each.strokes.begin(), each.strokes.end());
  }
  std::ranges::stable_sort(pasted, std::greater(),
                           [](const Pasted& each) { return each.letters.size(); });
  std::map<int, const std::pair<const std::string, std::vector<Place>>*> in_order;
  for (const auto& each : given.places_) {
    if (each.second.size() == 1) in_order[each.second.front().order] = &each;
  }
  // What is missing of a paragraph, one word after the other.
  std::vector<Passage> missing(1);
  int last = kNone;
  for (const auto& [order, each] : in_order) {
    const auto& [stroke, places] = *each;
    const Place& place = places.front();
    if (!place.has_word && !place.begins) continue;
    const auto found = places_.find(stroke);
    const bool is_there = place.has_word && found != places_.end() && !beside.contains(stroke) &&
                          std::ranges::any_of(found->second, &Place::has_word);
    if (is_there || place.paragraph != last) missing.emplace_back();
    last = place.paragraph;
    if (!is_there) missing.back().emplace_back(stroke, read_words(stroke));
  }
  for (const Pasted& each : pasted) {
    const Passage found = TakeWords(missing, each.letters);
    if (found.empty()) continue;
    for (const std::string& stroke : each.strokes) {
      for (Place& place : places_[stroke]) {
        place.has_word = false;
        place.words.clear();
      }
      written.erase(stroke);
    }
    bool is_first = true;
    for (const auto& [stroke, letters] : found) {
      Place place = given.places_.at(stroke).front();
      if (each.is_within) {
        place.begins = false;
      } else {
        if (place.begins) all_[each.paragraph].lacks_strokes = false;
        all_[each.paragraph].strokes = given.all_[place.paragraph].strokes;
      }
      place.paragraph = each.paragraph;
      place.order = each.order;
      if (place.has_word && std::exchange(is_first, false)) place.mark = each.mark;
      for (Word& word : place.words) word.paragraph = each.paragraph;
      places_[stroke] = {place};
      written.insert(stroke);
    }
  }
}

void BegunParagraphs::CompareWith(const BegunParagraphs& given) {
  std::set<std::string> written;
  TakePasted(given, written);
  // By their words. A paragraph is the same if it has those of one other.
  std::vector<std::set<int>> others(all_.size()), own(given.all_.size());
  std::map<int, int> said;  // where the first word stands that is left of each of the others
  std::set<int> ended;      // with another mark than by the notes alone
  const auto pair = [&](int paragraph, int other) {
    if (paragraph == kNone || other == kNone) return;
    others[paragraph].insert(other);
    own[other].insert(paragraph);
  };
  const auto find_word = [&](int paragraph, int other) {
    if (paragraph == kNone || other == kNone) return;
    int& first = said.try_emplace(other, paragraph).first->second;
    first = std::min(first, paragraph);
  };
  ForgetCopies(places_, given.places_);
  for (auto& [stroke, places] : places_) {
    const auto found = given.places_.find(stroke);
    for (std::size_t i = 0; found != given.places_.end() && i < places.size(); ++i) {
      Place& place = places[i];
      const Place& other = found->second[std::min(i, found->second.size() - 1)];
      place.given = other.paragraph;
      place.was_beginning = other.begins;
      place.keeps_mark &= other.has_word && other.mark == 0;
      const bool counts = (place.has_word && other.has_word) || place.begins || other.begins;
      if (counts) pair(place.paragraph, other.paragraph);
      const bool may_end = !given.struck_.empty() && place.has_word && other.has_word;
      if (may_end && place.mark != other.mark) ended.insert(place.paragraph - 1);
      if (place.has_word && other.has_word) find_word(place.paragraph, other.paragraph);
      AddLostLabel(place, other, FindBegunBehind(place, stroke));
      const std::vector<int> words = PairWords(place.words, other.words);
      int last = other.paragraph;
      for (std::size_t k = 0; k < words.size(); ++k) {
        if (words[k] != kNone) {
          last = other.words[words[k]].paragraph;
          pair(place.words[k].paragraph, last);
          if (!place.words[k].text.empty()) find_word(place.words[k].paragraph, last);
        }
        place.words[k].given = last;
      }
    }
  }
  // Whose words were all deleted may have left his place to the next speaker, who hasn't said them.
  const auto has_left = [&](int paragraph, int number) {
    if (paragraph == kNone || number == kNone) return false;
    const bool is_others = all_[paragraph].has_words || all_[paragraph].is_line;
    return is_others && given.all_[number].has_words && !said.contains(number);
  };
  for (int i = 0; i < std::ssize(all_); ++i) {
    std::erase_if(others[i], std::bind_front(has_left, i));
  }
  for (auto& [stroke, places] : places_) {
    for (Place& place : places) {
      if (!has_left(place.paragraph, place.given)) continue;
      place = {.given = place.given, .was_beginning = place.was_beginning};
    }
  }
  int next = 0;  // behind what is the same. None behind what isn't.
  for (std::size_t i = 0; i < all_.size(); ++i) {
    const bool is_next = next != kNone && next < static_cast<int>(own.size()) && own[next].empty();
    if (others[i].empty() && is_next) {  // without strokes it follows the same one
      others[i].insert(next);
      own[next].insert(static_cast<int>(i));
    }
    next = kNone;
    if (others[i].empty()) continue;
    // It goes by the first one of which it has a word.
    const auto has_word = [&said](int other) { return said.contains(other); };
    const auto first = std::ranges::find_if(others[i], has_word);
    const int number = first == others[i].end() ? *others[i].begin() : *first;
    const BegunParagraph& other = given.all_[number];
    BegunParagraph& each = all_[i];
    each.is_given = others[i].size() == 1 && own[number].size() == 1 && each.look == other.look;
    if (each.is_given) {
      next = number + 1;
      // An answer may have been struck behind it, and it stays a question.
      if (!ended.contains(static_cast<int>(i))) continue;
      each.is_given = each.lacks_strokes;  // or it would be one that somebody has begun by hand
      each.like_given = number;
      continue;
    }
    each.is_chosen = each.format != other.format;
    const bool is_cut_off = has_word(number) && said[number] < static_cast<int>(i);
    const bool has_its_look = is_cut_off
                                  ? each.lacks_strokes && all_[i - 1].goes_on && each.label.empty()
                                  : each.look == other.look;
    if (has_its_look) each.like_given = number;
    if (each.label != other.label) each.speaker.clear();
  }
}

void BegunParagraphs::SetReadIn(const std::vector<std::string>& notes,
                                const std::set<int>& read_in) {
  if (read_in.empty()) return;
  std::vector<std::pair<int, int>>
      in_order;  // of the transcript, each with its number in the notes
  for (int i = 0; i < std::ssize(notes); ++i) {
    const auto found = places_.find(notes[i]);
    if (found != places_.end()) in_order.emplace_back(found->second.front().order, i);
  }
  std::ranges::sort(in_order);
  const auto goes_on = [&](auto next) {
    return next != in_order.end() && next->second > std::prev(next)->second &&
           read_in.contains(next->second);
  };
  for (auto first = in_order.begin(), end = first; first != in_order.end(); first = end) {
    for (++end; read_in.contains(first->second) && goes_on(end);) ++end;
    if (!read_in.contains(first->second)) continue;
    const bool follows_last =
        first != in_order.begin() && std::prev(first)->second + 1 == first->second;
    const bool is_moved = !follows_last && end != in_order.end() && end->second < first->second;
    for (; !is_moved && first != end; ++first) read_in_.insert(notes[first->second]);
  }
}

void BegunParagraphs::Remove(const ParagraphUnit& stroke, const Test& is_meant) {
  const auto found = places_.find(IdentifyStroke(stroke));
  if (found == places_.end()) return;
  for (const Place& place : found->second) {
    if (place.begins && is_meant(all_[place.paragraph])) all_[place.paragraph].Forget();
  }
}

const BegunParagraphs::Place* BegunParagraphs::FindPlace(const CParagraph& paragraph,
                                                         int stroke) const {
  const std::string identity = IdentifyStroke(paragraph.GetStrokeUnit(stroke));
  const auto found = places_.find(identity);
  if (found == places_.end()) return nullptr;
  const std::vector<Place>& places = found->second;
  std::size_t number = 0;
  const auto count = [&](const CParagraph& at, int end) {
    for (int i = 0; i < end; ++i) number += IdentifyStroke(at.GetStrokeUnit(i)) == identity;
  };
  if (places.size() > 1) {
    count(paragraph, stroke);
    for (const CParagraph* at = paragraph.Previous(); at; at = at->Previous()) {
      count(*at, at->CountEntries());
    }
  }
  return &places[std::min(number, places.size() - 1)];
}

bool BegunParagraphs::IsCut(const Place& place, const Place& next) const {
  const int last = place.GetLastParagraph();
  return last != kNone && next.paragraph != kNone && last != next.paragraph &&
         all_[next.paragraph].IsByHand();
}

bool BegunParagraphs::WasCutBetween(const ParagraphUnit& stroke, const ParagraphUnit& next) const {
  const auto place = places_.find(IdentifyStroke(stroke));
  const auto behind = places_.find(IdentifyStroke(next));
  return place != places_.end() && behind != places_.end() &&
         IsCut(place->second.back(), behind->second.back());
}

const BegunParagraphs::Place* BegunParagraphs::FindCutBefore(const CParagraph& paragraph,
                                                             int stroke) const {
  const Place* const before = stroke > 0 ? FindPlace(paragraph, stroke - 1) : nullptr;
  const Place* const place = before ? FindPlace(paragraph, stroke) : nullptr;
  return place && IsCut(*before, *place) ? place : nullptr;
}

std::span<const BegunParagraph> BegunParagraphs::Find(const CParagraph& paragraph,
                                                      int stroke) const {
  const Place* const place = FindPlace(paragraph, stroke);
  if (!place || place->paragraph == kNone) return {};
  const auto begun = all_.begin() + place->paragraph + (place->begins ? 0 : 1);
  if (begun == all_.end()) return {};
  // A stroke in the midst of a paragraph hasn't begun the next one.
  const bool stands_before =
      begun->lacks_strokes && begun->IsBegunBy(KeyBytes(paragraph.GetStrokeUnit(stroke).keys));
  if (!place->begins && !stands_before) return {};
  return {begun, FindNextBegun(begun, all_.end())};
}

const BeginningEntry* BegunParagraphs::FindKept(const CParagraph& paragraph, int stroke,
                                                std::string_view keys) const {
  for (const BegunParagraph& each : Find(paragraph, stroke)) {
    if (each.kept.MayBegin(keys)) return &each.kept;
  }
  if (kept_.empty()) return nullptr;
  const auto missing = missing_.find(IdentifyStroke(paragraph.GetStrokeUnit(stroke)));
  const bool is_kept = missing != missing_.end() && missing->second.MayBegin(keys) &&
                       std::ranges::find(kept_, missing->second) != kept_.end();
  return is_kept ? &missing->second : nullptr;
}

}  // namespace quorvex
