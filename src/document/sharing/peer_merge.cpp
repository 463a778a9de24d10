#include "document/sharing/peer_merge.h"

#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "core/text/chars.h"
#include "document/eng_doc.h"
#include "document/sharing/letters.h"

namespace quorvex {

namespace {

/// Whether `text` begins or ends with `part`, and no word goes on beyond it.
bool BeginsOrEndsWith(std::u16string_view text, std::u16string_view part) {
  if (text.size() <= part.size()) return text == part;
  const auto ends_word = [text](std::size_t index) {
    return !WordsOfText::Continues(text[index - 1], text[index]);
  };
  return (text.starts_with(part) && ends_word(part.size())) ||
         (text.ends_with(part) && ends_word(text.size() - part.size()));
}

/// Whether two texts that were added at one place may be two forms of the same words.
bool AreAlike(std::u16string_view own, std::u16string_view theirs) {
  const auto list_words = [](std::u16string_view letters) {
    std::vector<std::u16string> words;
    const WordsOfText all(letters);
    for (int i = 0; i < all.count(); ++i) {
      if (HasWord(all[i])) words.push_back(ToLowerW(all[i]));
    }
    return words;
  };
  const std::vector<std::u16string> own_words = list_words(own);
  const std::vector<std::u16string> their_words = list_words(theirs);
  if (own_words.empty() || their_words.empty()) return false;
  // The author may still be typing the word.
  if (own_words.front().starts_with(their_words.front())) return true;
  const auto common = std::ranges::count_if(their_words, [&](const std::u16string& word) {
    return std::ranges::find(own_words, word) != own_words.end();
  });
  return common * 2 > std::min(std::ssize(own_words), std::ssize(their_words));
}

/// Whether two people may have spelled one word, such as a new name, in two ways.
bool AreSpellingsOfOne(std::u16string_view own, std::u16string_view theirs) {
  constexpr std::size_t kShortest = 4;
  constexpr std::size_t kLongest = 40;
  const auto get_word = [](std::u16string_view text) {
    const WordsOfText all(ToLowerW(text));
    return std::u16string(all.Get(all.TrimToWords({0, all.CountLetters()})));
  };
  const std::u16string one = get_word(own);
  const std::u16string other = get_word(theirs);
  const auto [shorter, longer] = std::minmax({one.size(), other.size()});
  if (shorter < kShortest || longer > kLongest) return false;
  // The longest common subsequence.
  std::vector<std::size_t> common(other.size() + 1);
  for (const char16_t letter : one) {
    std::size_t diagonal = 0;
    for (std::size_t i = 0; i < other.size(); ++i) {
      const std::size_t here =
          letter == other[i] ? diagonal + 1 : std::max(common[i], common[i + 1]);
      diagonal = std::exchange(common[i + 1], here);
    }
  }
  return common.back() * 2 > longer;
}

/// Whether what two people have added at one place may be one thing in two forms. Two marks always
/// are.
bool AreFormsOfOne(std::u16string_view own, std::u16string_view theirs) {
  if (own.empty() || theirs.empty()) return false;
  return !HasWord(theirs) || AreAlike(own, theirs) || AreSpellingsOfOne(own, theirs);
}

/// Whether a text is nothing but codes for strokes.
bool HoldsOnlyStrokes(std::u16string_view text) {
  std::size_t i = 0;
  while (i < text.size() && text[i] == kStrokesCode) i += ReadCode(text, i).length;
  return i == text.size();
}

/// The change without the capitals that its author's letters have got or lost because he has added
/// something in front of them. Here that may stand elsewhere.
TextChange LeaveCapitals(TextChange change) {
  const std::u16string old_letters = WordsOfText(change.old_text).letters;
  const LetterIds old_ids = change.GetOldLetters();
  auto id = change.new_letters.begin();
  for (char16_t& unit : change.new_text) {
    if (!IsText(unit) || id == change.new_letters.end()) continue;
    const auto same = std::ranges::find(old_ids, *id++);
    if (same == old_ids.end()) continue;
    const char16_t old = old_letters[same - old_ids.begin()];
    if (ToLowerChar(old) == ToLowerChar(unit)) unit = old;
  }
  return change;
}

/// Compares what a peer has changed with what this copy has there.
///
/// The letters of a change have ids, so it's made where they are now, and where nobody else has
/// written beside them nothing is compared. Whoever types on stays behind his own last letter.
/// Otherwise whole words are compared: those that the author has changed, and those beside them
/// that were changed here. If what he wants stands there, it's done. If both have changed one word,
/// or what he adds may be another form of what others have, the two contradict each other.
/// Anything else stands beside what others have written, parted from it by blanks.
class PeerMerge {
 public:
  PeerMerge(CEngDoc& document, const PeerPlace& place, const TextChange& change)
      : document_(document),
        base_(change.GetTextBefore(), change.letters),
        theirs_(change.GetTextAfter(), change.GetLettersAfter()),
        difference_(
            FindDifference(base_.text, theirs_.text, change.letters, change.GetLettersAfter())),
        first_(base_.CountLettersBefore(difference_.index)),
        end_(base_.CountLettersBefore(difference_.index + difference_.erased)),
        goes_on_(first_ > 0 && document.Get<Letters>().GoesOn(change)),
        keeps_first_(first_ < end_ && !difference_.letters.empty() &&
                     difference_.letters.front() == change.letters[first_]),
        keeps_last_(first_ < end_ && !difference_.letters.empty() &&
                    difference_.letters.back() == change.letters[end_ - 1]),
        has_start_(change.index <= std::ssize(change.before) &&
                   document.GetParagraphById(place.paragraph)),
        has_all_(change.behind.size() < TextChange::kMostAround),
        is_undone_(place.is_undone),
        is_own_undo_(place.is_undone && place.user.empty()),
        keeps_letters_(KeepsLetters(change)),
        places_(document.Get<Letters>().Find(change.letters)) {
    FindChangedWords();
    FindOwn(document.GetParagraphById(place.paragraph));
    const bool was_last = end_here_.paragraph && (!end_here_.paragraph->Next() || place.next == 0);
    // What he brings back stands in its own place.
    const LetterIds added = is_undone_ ? change.GetAddedLetters() : LetterIds();
    FindGap(added.empty() ? change.replaced : added.front());
    is_live_end_ =
        was_last && to_ == base_.count() && (place.was_live_end || document.TakesLiveStrokes());
  }

  std::optional<ChangedPlace> Make() const {
    if (IsUntouched()) return Place();
    if (base_.letters == theirs_.letters) return KeepCodes();
    if (goes_on_ && places_[first_ - 1].paragraph) return IsTypedHere() ? Nothing() : Place();
    if (!start_.paragraph) return {};
    if (gap_) return Place();
    if (is_undone_ && !IsInsertion()) {
      const int end = GetStandingEnd();
      if (end == first_ && BringsNoWords()) return Nothing();
      if (end > first_ && AreTogether(first_, end)) return Place();
    }
    const bool is_as_it_was = own_ == base_.Get(from_, to_) && AreTogether(first_, end_);
    if (is_as_it_was) return Place();
    if (IsThere()) return Nothing();
    return Contradicts() ? std::nullopt : Place();
  }

  /// Whether nobody has written where the author has, wherever that is now.
  bool IsUntouched() const {
    const int from = std::max(first_ - 1, 0);
    const int to = std::min(end_ + 1, base_.CountLetters());
    if (from == to || !AreTogether(from, to)) return false;
    const CodedText& text = places_[from].paragraph->text();
    const bool was_joined = is_undone_ && !has_start_;
    return (first_ > 0 || was_joined || text.PreviousText(places_[from].index) == -1) &&
           (end_ < to || (has_all_ && text.NextText(places_[to - 1].index) == text.size()));
  }

 private:
  using Where = Letters::Place;

  /// For what this copy has already.
  ChangedPlace Nothing() const { return {CDocHandle(document_), {}}; }

  bool IsInsertion() const { return first_ == end_; }
  std::u16string_view GetWanted() const {
    return theirs_.Get(from_, theirs_.count() - (base_.count() - to_));
  }

  /// Where letters of the author's old text are now.
  std::span<const Where> GetPlaces(int from, int to) const {
    return std::span(places_).subspan(from, to - from);
  }

  /// Whether they still follow each other.
  bool AreTogether(int from, int to) const { return StandTogether(GetPlaces(from, to)); }

  /// The end of the replaced letters without those that others have deleted, such as a blank in
  /// front of a mark.
  int GetStandingEnd() const {
    int end = end_;
    while (end > first_ && !places_[end - 1].paragraph) --end;
    return end;
  }

  /// Whether nobody has changed a word of the author's old text.
  bool IsIntact(int word) const {
    return IsIntactWord(GetPlaces(base_.GetFirstLetter(word), base_.GetFirstLetter(word + 1)));
  }

  /// Finds the words that the author has changed. Those beside them that this copy has changed are
  /// one change with them.
  void FindChangedWords() {
    if (base_.letters == theirs_.letters) {
      from_ = to_ = base_.FindWord(first_);
    } else {
      const CommonEnds frame(base_, theirs_);
      from_ = frame.start;
      to_ = base_.count() - frame.end;
    }
    if (first_ < end_) {
      from_ = std::min(from_, base_.FindWord(first_));
      to_ = std::max(to_, base_.FindWord(end_ - 1) + 1);
    }
    const std::pair theirs(from_, to_);
    while (from_ > 0 && !IsIntact(from_ - 1)) --from_;
    while (to_ < base_.count() && !IsIntact(to_)) ++to_;
    is_wider_ = theirs != std::pair(from_, to_);
  }

  /// Finds what this copy has in place of those words.
  void FindOwn(CParagraph* named) {
    constexpr char16_t kSeparator = u'\u2029';
    const Where before = from_ > 0 ? places_[base_.GetFirstLetter(from_) - 1] : Where();
    const Where behind = to_ < base_.count() ? places_[base_.GetFirstLetter(to_)] : Where();
    CParagraph* first = before.paragraph ? before.paragraph : named;
    if (!before.paragraph && behind.paragraph && !Follows(behind.paragraph, named)) {
      first = behind.paragraph;
    }
    CParagraph* const last = behind.paragraph ? behind.paragraph : first;
    if (!first || !Follows(last, first)) return;
    const bool is_cut_off = !has_start_ && !places_.empty() && places_[0].paragraph == first;
    start_ = {first, before.paragraph ? before.index + 1 : is_cut_off ? places_[0].index : 0};
    end_here_ = {last, behind.paragraph ? behind.index : last->GetTextLength()};
    for (CParagraph* part = first;; part = part->Next()) {
      own_ += part->GetPlainText(part == first ? start_.index : 0,
                                 part == last ? end_here_.index : CParagraph::kEverything);
      if (part == last) break;
      own_ += kSeparator;
    }
  }

  /// Finds the place of what the author writes where he has erased a word, beside what others have
  /// written in place of theirs.
  void FindGap(LetterId erased) {
    if (!IsInsertion() || goes_on_ || erased == 0) return;
    const auto is_there = [](const Where& each) { return each.paragraph != nullptr; };
    const auto next = places_.begin() + first_;
    const auto before = std::find_if(std::make_reverse_iterator(next), places_.rend(), is_there);
    const auto behind = std::find_if(next, places_.end(), is_there);
    const bool has_before = before != places_.rend();
    const bool has_behind = behind != places_.end();
    if ((!has_before && !has_start_) || (!has_behind && !has_all_)) return;
    if (!has_before && !has_behind) return;
    CParagraph* const paragraph = has_before ? before->paragraph : behind->paragraph;
    if (has_behind && behind->paragraph != paragraph) return;
    const int from = has_before ? before->index + 1 : 0;
    const int to = has_behind ? behind->index : paragraph->GetTextLength();
    const auto gap = document_.Get<Letters>().FindGap(*paragraph, from, to, erased);
    if (gap) gap_ = {paragraph, std::max(from, paragraph->text().BackOverCodes(*gap))};
  }

  /// Whether somebody here has typed the same letters where the author types on. At the live end
  /// they begin words of his own, which may go on otherwise.
  bool IsTypedHere() const {
    if (is_live_end_) return false;
    const Where& last = places_[first_ - 1];
    const int next = last.paragraph->text().NextText(last.index);
    if (first_ < base_.CountLetters() && places_[first_] == Where{last.paragraph, next})
      return false;
    return IsTypedText(last.paragraph->GetRunAttributesAt(next).type) &&
           last.paragraph->GetPlainText(next).starts_with(WordsOfText(difference_.text).letters);
  }

  /// Whether this copy has what the author wants already, or a blank for a word to come.
  bool IsThere() const {
    const std::u16string_view wanted = GetWanted();
    // At the live end two people may begin their words with the same letters.
    const bool begins_own_word = is_live_end_ && from_ == to_ && HasWord(wanted);
    if (own_ == wanted) return !begins_own_word;
    // The first of two words is there without the second, but that isn't gone yet.
    if (from_ < to_) {
      return !OnlyErasesStanding() && HasWord(wanted) && BeginsOrEndsWith(own_, wanted);
    }
    const bool has_blank = wanted.find(u' ') != wanted.npos;
    if (wanted.empty() || (is_live_end_ && (has_blank || HasWord(wanted)))) return false;
    return BeginsOrEndsWith(own_, wanted) || wanted.find_first_not_of(u' ') == wanted.npos;
  }

  /// Whether the author has only taken letters away, and they are still here as they were.
  bool OnlyErasesStanding() const {
    return first_ < end_ && std::ranges::none_of(difference_.text, IsText) &&
           AreTogether(first_, end_);
  }

  /// Whether the author has the same letters as before, such as one that has lost its capital.
  bool KeepsLetters(const TextChange& change) const {
    if (!change.HasLetters()) return false;
    const LetterIds after = change.GetLettersAfter();
    const auto added = end_ - first_ + theirs_.CountLetters() - base_.CountLetters();
    const auto is_same = [](LetterId one, LetterId other) { return one == other && one != 0; };
    return std::equal(change.letters.begin() + first_, change.letters.begin() + end_,
                      after.begin() + first_, after.begin() + first_ + added, is_same);
  }
  /// Whether the author only takes back what he has added. A mark may have stood there before.
  bool BringsNoWords() const {
    return keeps_letters_ || !HasWord(WordsOfText(difference_.text).letters);
  }

  bool Contradicts() const {
    if (!AreTogether(first_, end_)) return true;
    const bool is_torn = is_wider_ || (first_ > 0 && !places_[first_ - 1].paragraph);
    if (is_torn && IsInsertion() && !AddsWholeWords()) return true;
    return !is_live_end_ && AreFormsOfOne(FindOthersText(), GetAdded());
  }

  /// What this copy has there beside the author's old words.
  std::u16string FindOthersText() const {
    std::u16string others = own_;
    const std::u16string_view was = base_.Get(from_, to_);
    const std::size_t place = ToLowerW(others).find(ToLowerW(was));
    if (place != others.npos) {
      others.erase(place, was.size());
    } else if (is_own_undo_ && start_.paragraph == end_here_.paragraph) {
      return FindNewLetters();
    }
    return others;
  }

  /// The letters there that the author didn't have.
  std::u16string FindNewLetters() const {
    const CodedText& text = start_.paragraph->text();
    std::u16string letters;
    for (int i = text.SkipCodes(start_.index); i < end_here_.index; i = text.NextText(i)) {
      if (std::ranges::count(places_, Where{start_.paragraph, i}) == 0) letters += text.At(i);
    }
    return letters;
  }

  /// What the author has written, from the beginning of its word. Letters in front of a word may
  /// begin a new one.
  std::u16string_view GetAdded() const {
    if (std::ranges::none_of(difference_.text, IsText)) return {};
    const int start = base_.GetFirstLetter(from_);
    if (!IsInsertion() || (first_ != start && !AddsWholeWords())) return GetWanted();
    return std::u16string_view(theirs_.letters)
        .substr(first_, theirs_.CountLetters() - base_.CountLetters());
  }

  /// Whether the author has only put new words between others, of which some are still there.
  bool AddsWholeWords() const {
    const bool is_all_changed = from_ == 0 && to_ == base_.count() && !is_undone_;
    if (!IsInsertion() || is_all_changed) return false;
    const std::u16string_view letters = theirs_.letters;
    const std::size_t added = theirs_.CountLetters() - base_.CountLetters();
    return HasWord(letters.substr(first_, added)) &&
           (first_ == 0 || !WordsOfText::Continues(letters[first_ - 1], letters[first_]));
  }

  /// Whether somebody is still writing a word directly in front of a letter.
  static bool IsWrittenBefore(const Where& letter) {
    const CodedText& text = letter.paragraph->text();
    const int last = text.PreviousText(letter.index);
    return last != -1 && WordsOfText::Continues(text.At(last), text.At(letter.index));
  }

  /// The place of the change, in front of the codes there. What was added to a word stays with it,
  /// and new words stay behind the one before them.
  Where FindPlace() const {
    if (gap_) return *gap_;
    const Where left = first_ > 0 ? places_[first_ - 1] : Where();
    const Where right = first_ < base_.CountLetters() ? places_[first_] : Where();
    const bool begins_word = from_ < to_ && first_ == base_.GetFirstLetter(from_) && !goes_on_;
    const bool goes_in_front = begins_word || (!left.paragraph && (first_ > 0 || !has_start_));
    if (right.paragraph && (!IsInsertion() || (goes_in_front && !IsWrittenBefore(right)))) {
      return {right.paragraph, right.paragraph->text().BackOverCodes(right.index)};
    }
    if (!left.paragraph) return start_;
    const bool is_apart = !goes_on_ && (is_undone_ || AddsWholeWords());
    if (!is_apart) return {left.paragraph, left.index + 1};
    const int next = right.paragraph == left.paragraph ? right.index : -1;
    return {left.paragraph, FindEndOfAddition(left.paragraph->text(), left.index, next) + 1};
  }

  std::optional<ChangedPlace> Place() const {
    const Where at = FindPlace();
    if (!at.paragraph) return {};
    const CodedText& text = at.paragraph->text();
    const int first_here = text.SkipCodes(at.index);
    const int end_here = IsInsertion() ? at.index : places_[GetStandingEnd() - 1].index + 1;
    const int next = text.SkipCodes(end_here);
    const int codes = base_.GetCodesStart(first_);
    TextReplacement placed = difference_;
    // The author's codes reach up to the next letter, though that may be another one here.
    const bool ends_alike = (end_ < base_.CountLetters()) == (next < text.size());
    CodedText theirs;
    theirs.Replace(0, 0, base_.text);
    const bool is_of_same_kind = theirs.RunAt(codes, 0).type == text.RunAt(at.index, 0).type;
    const auto here = std::u16string_view(text.units()).substr(at.index);
    const auto was = std::u16string_view(base_.text).substr(codes, base_.GetCodesEnd(end_) - codes);
    if (ends_alike && is_of_same_kind && here.substr(0, next - at.index) == was) {
      placed.index += at.index - codes;
    } else if (is_undone_ && is_of_same_kind && end_ == base_.CountLetters() && has_all_ &&
               here.starts_with(was)) {
      // Somebody has written on behind the end of what was deleted.
      placed.index += at.index - codes;
      placed.text += GetCodesBack();
    } else {
      placed.index = IsInsertion() ? at.index : first_here;
      placed.erased = end_here - placed.index;
      placed.type = GetTypeOfNew(text.RunAt(at.index, 0).type, text.RunAt(next, 0).type);
      const bool has_letters = std::ranges::any_of(placed.text, IsText);
      if (IsInsertion() && !has_letters) return KeepCodes();
    }
    PartFromOthers(*at.paragraph, at.index, next, placed);
    return std::pair(CDocHandle(document_, *at.paragraph, placed.index), placed);
  }

  /// The codes that text behind the author's needs to keep its font and kind.
  std::u16string GetCodesBack() const {
    const auto get_run = [](const std::u16string& text) {
      CodedText all;
      all.Replace(0, 0, text);
      return all.RunAt(all.size(), 0);
    };
    const RunAttributes was = get_run(base_.text);
    const RunAttributes is = get_run(theirs_.text);
    return (was.type == is.type ? u"" : EncodeCode(kTypeCode, was.type)) +
           (was.font == is.font ? u"" : EncodeCode(kFontCode, was.font));
  }

  /// The kind of the author's new letters. `here` is the one at their place, which he also has if
  /// the change doesn't reach back to the code that sets it, and `behind` that of the next letter.
  int GetTypeOfNew(int here, int behind) const {
    // He types on in a word that somebody has redacted meanwhile. What comes back beside it was
    // none of that.
    const bool is_beside = is_undone_ && behind != kRedactedText;
    if (here == kRedactedText && !is_beside &&
        difference_.text.find(kTypeCode) == difference_.text.npos) {
      return here;
    }
    const std::u16string_view up_to_letter =
        std::u16string_view(theirs_.text).substr(0, theirs_.GetCodesEnd(first_));
    const std::size_t code = up_to_letter.rfind(kTypeCode);
    if (code != up_to_letter.npos) return ReadCode(up_to_letter, code).value;
    return has_start_ ? int{kPlainText} : here;
  }

  /// Gives way to the codes that are here. Only a font is something that the author can have meant.
  std::optional<ChangedPlace> KeepCodes() const {
    const std::u16string codes =
        difference_.text + base_.text.substr(difference_.index, difference_.erased);
    if (HoldsOnlyStrokes(codes)) {
      if (const auto strokes = ChangeStrokes()) return strokes;
    }
    return codes.find(kFontCode) == codes.npos ? std::optional(Nothing()) : std::nullopt;
  }

  /// Strokes that a global has taken to the beginning of their paragraph no longer stand before its
  /// text, or each word behind them would count as the next one's. Empty when they aren't here.
  std::optional<ChangedPlace> ChangeStrokes() const {
    Where at = start_;
    if (first_ > 0) at = {places_[first_ - 1].paragraph, places_[first_ - 1].index + 1};
    const int codes = base_.GetCodesStart(first_);
    const auto was =
        std::u16string_view(base_.text).substr(codes, base_.GetCodesEnd(first_) - codes);
    if (!at.paragraph || !at.paragraph->GetText().substr(at.index).starts_with(was)) return {};
    TextReplacement placed = difference_;
    placed.index += at.index - codes;
    return std::pair(CDocHandle(document_, *at.paragraph, placed.index), placed);
  }

  /// Parts new words by blanks from those beside them that the author doesn't know.
  void PartFromOthers(CParagraph& paragraph, int codes, int next, TextReplacement& placed) const {
    const std::u16string letters = WordsOfText(placed.text).letters;
    if (letters.empty()) return;
    const CodedText& text = paragraph.text();
    const auto is_known = [&](int letter, int index) {
      return letter >= 0 && letter < base_.CountLetters() &&
             places_[letter] == Where{&paragraph, index};
    };
    if (next < text.size() && !is_known(end_, next) && !keeps_last_ &&
        WordsOfText::Continues(letters.back(), text.At(next))) {
      placed.InsertBlank(placed.text.size());
    }
    const int last = text.PreviousText(codes);
    if (last != -1 && !is_known(first_ - 1, last) && !keeps_first_ &&
        WordsOfText::Continues(text.At(last), letters.front())) {
      placed.InsertBlank(0);
    }
  }

  CEngDoc& document_;
  const WordsOfText base_;
  const WordsOfText theirs_;
  const TextReplacement difference_;
  // The letters of the base that the difference replaces.
  const int first_;
  const int end_;
  const bool goes_on_;  ///< the author types on behind his own letter
  // Whether the first and the last of these letters have only got a capital or lost it.
  const bool keeps_first_;
  const bool keeps_last_;
  // Whether the base has the start and the end of the author's paragraph. One that somebody has
  // joined to another no longer begins anywhere.
  const bool has_start_;
  const bool has_all_;
  const bool is_undone_;
  const bool is_own_undo_;  ///< the user here takes something back
  const bool keeps_letters_;
  const std::vector<Where> places_;  ///< of all letters of the base
  // The changed words in the base, and what this copy has there.
  int from_ = 0;
  int to_ = 0;
  Where start_;
  Where end_here_;
  std::optional<Where> gap_;
  std::u16string own_;
  bool is_wider_ = false;     ///< whether they take in words that only this copy has changed
  bool is_live_end_ = false;  ///< whether live text is still being written behind them
};

}  // namespace

std::optional<ChangedPlace> MergePeerChange(CEngDoc& document, const PeerPlace& place,
                                            const TextChange& change) {
  const PeerMerge merge(document, place, change);
  const bool only_erases = change.GetAddedLetters().empty();
  if (merge.IsUntouched() || only_erases) {
    const std::optional<ChangedPlace> made = merge.Make();
    // The word that was to begin the sentence then may be gone, too.
    if (made || !only_erases) return made;
  }
  return PeerMerge(document, place, LeaveCapitals(change)).Make();
}

}  // namespace quorvex
