#include "document/sharing/letters.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <random>
#include <utility>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/editing/pending_changes.h"
#include "document/editing/text_edit.h"
#include "document/eng_doc.h"
#include "document/model/redaction.h"
#include "document/sharing/peer_place.h"
#include "document/sharing/words_of_text.h"

namespace quorvex {

namespace {

/// One for each unit.
LetterIds NumberLetters(std::u16string_view text, LetterId first) {
  LetterIds ids(text.size());
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (IsText(text[i])) ids[i] = first++;
  }
  return ids;
}

/// The one that the transcript's files have kept, if any.
std::u16string FindMark(const CEngDoc& document, LetterId writer) {
  const std::u16string kept = document.GetInfoString(DocInfoKey::kLetterNames);
  return kept.empty() ? WriteLetterIds({writer}) : kept;
}

/// Takes the first paragraph off a list of all names: its id, and its letters.
std::pair<int, std::u16string_view> TakeParagraph(std::u16string_view& list) {
  const std::u16string_view entry = list.substr(0, list.find(u';'));
  list.remove_prefix(std::min(entry.size() + 1, list.size()));
  const std::size_t end = std::min(entry.find(u'='), entry.size());
  return {WStringToInt(entry), entry.substr(std::min(end + 1, entry.size()))};
}

LetterId FirstOf(int paragraph) { return static_cast<LetterId>(paragraph) << kWriterShift; }

/// The letters in front of and behind an index; 0 where there is none.
std::pair<LetterId, LetterId> FindBeside(const LetterIds& ids, int index) {
  const auto is_letter = [](LetterId id) { return id != 0; };
  const auto before = std::find_if(ids.rend() - index, ids.rend(), is_letter);
  const auto behind = std::find_if(ids.begin() + index, ids.end(), is_letter);
  return {before == ids.rend() ? 0 : *before, behind == ids.end() ? 0 : *behind};
}

bool AnyIsHere(const std::vector<Letters::Place>& places) {
  return std::ranges::any_of(places, [](const auto& place) { return place.paragraph != nullptr; });
}

}  // namespace

Letters::Letters(CEngDoc& document)
    : document_(document),
      writer_(kWritten | static_cast<LetterId>(std::random_device{}() & 0xFFFFF) << kWriterShift),
      mark_(FindMark(document, writer_)) {}

void Letters::KeepInFiles() {
  if (document_.GetInfoString(DocInfoKey::kLetterNames) == mark_) return;
  document_.SetInfoString(DocInfoKey::kLetterNames, mark_);
  for (const auto& [id, known] : known_) {
    const CParagraph* const paragraph = document_.GetParagraphById(id);
    if (paragraph && paragraph->GetId() == id) document_.MarkParagraphChanged(id);
  }
}

std::u16string Letters::Write(const CParagraph& paragraph) {
  Update();
  return known_.contains(paragraph.GetId()) ? WriteLetterIds(Get(paragraph)) : std::u16string();
}

void Letters::Read(const CParagraph& paragraph, std::u16string_view names) {
  const LetterIds ids = ReadLetterIds(names, CountLetters(paragraph.GetText()));
  // Another program may have changed the text: these letters are like no others.
  ids.empty() ? OnCreated(paragraph) : NameAll(paragraph, ids);
}

void Letters::OnChanging(const CParagraph& paragraph) {
  Update();
  Follow(paragraph);
  stale_.insert(paragraph.GetId());
  const bool is_live = document_.GetChangeOrigin() == ChangeOrigin::kTranslator;
  air_ = is_live ? AirMarks() : paragraph.air();
}

/// Takes in what has been replaced as a whole.
void Letters::Update() {
  for (const int id : std::exchange(stale_, {})) {
    const CParagraph* const paragraph = document_.GetParagraphById(id);
    if (paragraph && paragraph->GetId() == id) Follow(*paragraph);
  }
}

Letters::Known& Letters::Follow(const CParagraph& paragraph) {
  const std::u16string& now = paragraph.GetText();
  const auto [found, is_new] = known_.try_emplace(paragraph.GetId());
  Known& known = found->second;
  if (is_new) known = {now, NumberLetters(now, FirstOf(paragraph.GetId()))};
  const std::u16string& was = known.text;
  if (was == now) return known;

  // A letter that has got a capital is still the same.
  const auto is_same = [](char16_t one, char16_t other) {
    return ToLowerChar(one) == ToLowerChar(other);
  };
  const std::ptrdiff_t most = std::min(was.size(), now.size());
  std::ptrdiff_t start = std::ranges::mismatch(was, now, is_same).in1 - was.begin();
  const auto ends =
      std::ranges::mismatch(was.rbegin(), was.rend(), now.rbegin(), now.rend(), is_same);
  const std::ptrdiff_t behind = std::min(ends.in1 - was.rbegin(), most - start);
  const std::ptrdiff_t erased = std::ssize(was) - start - behind;
  const std::ptrdiff_t added = std::ssize(now) - start - behind;
  if (erased == 0 || added == 0) {
    // Of several stretches that may have come or gone, it was whole words.
    const std::u16string& longer = erased == 0 ? now : was;
    const auto is_in_word = [&longer](std::ptrdiff_t index) {
      return index > 0 && WordsOfText::Continues(longer[index - 1], longer[index]);
    };
    std::ptrdiff_t first = start;
    while (is_in_word(first) && longer[first - 1] == longer[first + erased + added - 1]) --first;
    if (!is_in_word(first)) start = first;
  }
  Replace(known, static_cast<int>(start), static_cast<int>(erased),
          std::u16string_view(now).substr(start, added));
  known.text = now;
  return known;
}

void Letters::OnTextMoved(const TextMove& move) {
  CParagraph* const paragraph = document_.GetParagraphById(move.paragraph);
  if (!paragraph) return;
  if (move.kind != TextMove::kCarriedOver) {
    const bool is_new = move.kind == TextMove::kInserted;
    Known& known = known_[move.paragraph];
    const int change = is_new ? move.count : -move.count;
    if (std::ssize(known.text) + change != paragraph->GetTextLength()) return;
    const std::u16string_view text = paragraph->GetText();
    return Replace(known, move.index, is_new ? 0 : move.count,
                   is_new ? text.substr(move.index, move.count) : u"");
  }
  CParagraph* const to = document_.GetParagraphById(move.to);
  if (!to) return;
  Update();
  const Known from = Follow(*paragraph);
  Known& target = Follow(*to);
  const std::size_t index = std::min<std::size_t>(move.index, from.text.size());
  const std::size_t there = std::min<std::size_t>(move.to_index, target.text.size());
  if (from.text.substr(index) != target.text.substr(there)) return;
  std::copy(from.ids.begin() + index, from.ids.end(), target.ids.begin() + there);
}

void Letters::Replace(Known& known, int index, int erased, std::u16string_view inserted) {
  LetterIds ids = NumberLetters(inserted, writer_ + last_);
  last_ += CountLetters(inserted);
  latest_[writer_ >> kWriterShift] = writer_ + last_;
  if (erased > 0) Erase(known, index, erased);
  const bool is_own = document_.GetChangeOrigin() == ChangeOrigin::kUser;
  const auto first = std::ranges::find_if(ids, [](LetterId id) { return id != 0; });
  if (is_own && erased_ != 0 && first != ids.end()) {
    const bool goes_on = FindBeside(known.ids, index).first + 1 == *first;
    if (!goes_on) replaced_[*first] = erased_;
  }
  known.text.insert(index, inserted);
  known.ids.insert(known.ids.begin() + index, ids.begin(), ids.end());
}

void Letters::NoteGaps(const Known& known, int index, int count) {
  if (document_.GetChangeOrigin() == ChangeOrigin::kTranslator) return;
  LetterIds erased{FindBeside(known.ids, index).first};
  std::copy_if(known.ids.begin() + index, known.ids.begin() + index + count,
               std::back_inserter(erased), [](LetterId id) { return id != 0; });
  erased.push_back(FindBeside(known.ids, index + count).second);
  if (erased.size() == 2) return;
  for (std::size_t i = 1; i + 1 < erased.size(); ++i) {
    Gap& gap = gaps_[erased[i]];
    gap.before = erased[i - 1];
    gap.behind = erased[i + 1];
  }
  if (document_.GetChangeOrigin() != ChangeOrigin::kUser) return;
  const LetterId earlier = GetReplaced({erased[1]});  // he has only taken back a slip
  erased_ = earlier != 0 ? earlier : erased[1];
}

LetterId Letters::GetReplaced(const LetterIds& written) const {
  const auto found = written.empty() ? replaced_.end() : replaced_.find(written.front());
  return found == replaced_.end() ? 0 : found->second;
}

void Letters::NoteReplaced(const TextChange& change) {
  const LetterIds written = change.GetAddedLetters();
  if (change.replaced != 0 && !written.empty()) replaced_[written.front()] = change.replaced;
  const LetterIds erased = change.GetErasedLetters();
  const auto is_gone = [this](LetterId id) { return gaps_.contains(id); };
  if (std::ranges::none_of(erased, is_gone)) return;
  for (const LetterId id : erased) gaps_[id].is_shared = true;
}

/// The erased letter in whose place one stands. One that has come back stands in its own.
LetterId Letters::GetPlaceOf(LetterId id) const {
  const LetterId replaced = GetReplaced({id});
  return replaced == 0 && gaps_.contains(id) ? id : replaced;
}

bool Letters::IsShared(LetterId erased) const {
  const auto gap = gaps_.find(erased);
  return gap == gaps_.end() || gap->second.is_shared;
}

/// Whether one of two erased letters stood in front of the other, with only such ones in between.
bool Letters::StoodBefore(LetterId one, LetterId other) const {
  constexpr int kFarthest = 1000;
  const auto reaches = [this](LetterId from, LetterId to, LetterId Gap::*next) {
    for (int i = 0; i < kFarthest && from != to; ++i) {
      const auto gap = gaps_.find(from);
      if (gap == gaps_.end()) return false;
      from = gap->second.*next;
    }
    return from == to;
  };
  return one != other && (reaches(one, other, &Gap::behind) || reaches(other, one, &Gap::before));
}

std::optional<bool> Letters::FollowsNeighbour(const CParagraph& paragraph, int index) {
  if (IsShared(erased_)) return {};
  Update();
  const LetterIds& ids = Follow(paragraph).ids;
  LetterId next = 0;
  for (int i = std::min<int>(index, std::ssize(ids)) - 1; i >= 0; --i) {
    if (ids[i] == 0) continue;
    if (next != 0 && ids[i] + 1 != next) return {};  // it goes on in front of what was typed
    next = ids[i];
    const LetterId other = GetPlaceOf(next);
    if (other == 0) continue;
    const bool is_behind = StoodBefore(other, erased_);
    if (IsShared(other) || (!is_behind && !StoodBefore(erased_, other))) return {};
    return is_behind;
  }
  return {};
}

std::optional<int> Letters::FindGap(const CParagraph& paragraph, int from, int to,
                                    LetterId erased) {
  if (IsShared(erased)) return {};
  Update();
  const Known& known = Follow(paragraph);
  constexpr int kMostWords = 20;
  int words = 0;
  std::optional<int> found;
  for (int i = from; i < std::min<int>(to, std::ssize(known.ids)); ++i) {
    if (const LetterId other = GetPlaceOf(known.ids[i]); other != 0) {
      if (IsShared(other) || ++words > kMostWords) return {};
      if (StoodBefore(erased, other)) return found ? found : i;
      if (!StoodBefore(other, erased)) return {};
      found = i;
    }
    if (found && known.ids[i] != 0) found = i + 1;
  }
  return found;
}

void Letters::Erase(Known& known, int index, int count) {
  NoteGaps(known, index, count);
  const std::vector<bool> redacted =
      ListRedacted(std::u16string_view(known.text).substr(0, index + count));
  int letter = CountLetters(std::u16string_view(known.text).substr(0, index));
  LetterIds hidden;
  for (int i = index; i < index + count; ++i) {
    const LetterId id = known.ids[i];
    if (id == 0) continue;
    known.gone = id;
    if (redacted[letter++]) hidden.push_back(id);
    const AirMark mark = air_.At(i);
    if (mark != AirMark::kUnknown) erased_air_[id] = {ToLowerChar(known.text[i]), mark};
  }
  known.text.erase(index, count);
  known.ids.erase(known.ids.begin() + index, known.ids.begin() + index + count);
  const std::vector<Place> places = Locate(hidden);
  for (std::size_t i = 0; i < hidden.size(); ++i) {
    if (!places[i].paragraph) sealed_.insert(hidden[i]);
  }
}

void Letters::OnRenumbered(int id, int new_id) {
  auto node = known_.extract(id);
  if (!node) return;
  known_.erase(new_id);
  node.key() = new_id;
  known_.insert(std::move(node));
}

LetterIds Letters::Get(const CParagraph& paragraph) {
  Update();
  const Known& known = Follow(paragraph);
  LetterIds ids;
  ids.reserve(known.ids.size());
  for (std::size_t i = 0; i < known.ids.size(); ++i) {
    if (IsText(known.text[i])) ids.push_back(known.ids[i]);
  }
  return ids;
}

LetterIds Letters::Get(const Stretch& part) {
  const LetterIds all = Get(part.start.GetParagraph());
  const std::u16string_view text = part.start.GetParagraph().GetText();
  const auto find = [&](int index) { return all.begin() + CountLetters(text.substr(0, index)); };
  return {find(part.start.index()), find(part.end.index())};
}

LetterId Letters::GetFirst(const CParagraph& paragraph) {
  const LetterIds ids = Get(paragraph);
  return ids.empty() ? Follow(paragraph).gone : ids.front();
}

void Letters::Recognise(const CParagraph* paragraph, int next, TextChange& change) {
  if (change.HasLetters()) return;
  constexpr int kMostParts = 10;
  const CParagraph* const end = document_.GetParagraphById(next);
  std::u16string text;
  LetterIds own_letters;
  for (int i = 0; paragraph && paragraph != end && i < kMostParts; ++i) {
    if (!text.empty()) {
      text += u' ';
      own_letters.push_back(0);
    }
    text += ToLowerW(paragraph->GetText());
    std::ranges::copy(Get(*paragraph), std::back_inserter(own_letters));
    paragraph = end || next == 0 ? paragraph->Next() : nullptr;
  }
  const WordsOfText theirs(ToLowerW(change.GetTextBefore()));
  const WordsOfText own(text);
  const std::vector<int> matches = MatchWords(theirs, own);
  change.letters.assign(theirs.CountLetters(), 0);
  for (int word = 0; word < theirs.count(); ++word) {
    if (matches[word] == -1) continue;
    std::copy_n(own_letters.begin() + own.GetFirstLetter(matches[word]), theirs[word].size(),
                change.letters.begin() + theirs.GetFirstLetter(word));
  }
  // What stays around the difference keeps its letters.
  const TextReplacement difference = FindDifference(change.old_text, change.new_text);
  const LetterIds old(change.letters.begin() + CountLetters(change.before),
                      change.letters.end() - CountLetters(change.behind));
  const std::u16string_view old_text = change.old_text;
  const int before = CountLetters(old_text.substr(0, difference.index));
  const int behind = CountLetters(old_text.substr(difference.index + difference.erased));
  change.new_letters.assign(old.begin(), old.begin() + before);
  change.new_letters.resize(before + CountLetters(difference.text));
  change.new_letters.insert(change.new_letters.end(), old.end() - behind, old.end());
}

void Letters::Name(const CParagraph& paragraph, int index, const LetterIds& ids) {
  Update();
  Name(Follow(paragraph), index, ids, &paragraph.air());
}

/// `air` is that of the paragraph if the letters take the place of others: where those were alike,
/// as periods are, nothing has been erased.
void Letters::Name(Known& known, int index, const LetterIds& ids, const AirMarks* air) {
  ++returns_;
  const bool is_own = document_.GetChangeOrigin() == ChangeOrigin::kUser;
  auto next = ids.begin();
  for (int i = index; i < std::ssize(known.text) && next != ids.end(); ++i) {
    if (!IsText(known.text[i])) continue;
    if (*next != 0 && *next != known.ids[i]) {
      const LetterId gone = std::exchange(known.ids[i], *next);
      const AirMark mark = air ? air->At(i) : AirMark::kUnknown;
      if (mark != AirMark::kUnknown) erased_air_[gone] = {ToLowerChar(known.text[i]), mark};
    }
    LetterId& latest = latest_[*next >> kWriterShift];
    latest = std::max(latest, *next);
    if (is_own) cut_.erase(*next);
    ++next;
  }
}

void Letters::NameAll(const CParagraph& paragraph, const LetterIds& ids) {
  Update();
  known_.erase(paragraph.GetId());
  Name(Follow(paragraph), 0, ids, nullptr);
}

std::u16string Letters::WriteAll() {
  Update();
  std::u16string list;
  for (const auto& [id, known] : known_) {
    const CParagraph* const paragraph = document_.GetParagraphById(id);
    if (!paragraph || paragraph->GetId() != id) continue;
    list += IntToWideText(id) + u'=' + WriteLetterIds(Get(*paragraph)) + u';';
  }
  return list;
}

bool Letters::HasMoreThan(std::u16string_view list) {
  Update();
  std::map<LetterId, LetterId> theirs;
  while (!list.empty()) theirs.merge(ReadLetterRuns(TakeParagraph(list).second));
  const auto is_missing = [&theirs](LetterId id) {
    const auto next = theirs.upper_bound(id);
    return next == theirs.begin() || id >= std::prev(next)->second;
  };
  for (const auto& [id, known] : known_) {
    const CParagraph* const paragraph = document_.GetParagraphById(id);
    if (!paragraph || paragraph->GetId() != id) continue;
    for (std::size_t i = 0; i < known.ids.size(); ++i) {
      const bool is_written = (known.ids[i] & kWritten) != 0 && IsWordChar(known.text[i]);
      if (is_written && is_missing(known.ids[i])) return true;
    }
  }
  return false;
}

void Letters::ReadAll(std::u16string_view list, const std::vector<int>& others) {
  Update();
  const std::unordered_set<int> differ(others.begin(), others.end());
  std::erase_if(known_, [&differ](const auto& each) { return !differ.contains(each.first); });
  while (!list.empty()) {
    const auto [id, letters] = TakeParagraph(list);
    const CParagraph* const paragraph = document_.GetParagraphById(id);
    if (!paragraph || differ.contains(id)) continue;
    NameAll(*paragraph, ReadLetterIds(letters, CountLetters(paragraph->GetText())));
  }
}

std::vector<Letters::Place> Letters::Find(const LetterIds& ids) {
  Update();
  // Where nobody has changed anything, letters are known by their places.
  for (const LetterId id : ids) {
    const auto number = static_cast<int>(id >> kWriterShift & 0x7FFFFFFF);
    if ((id & kWritten) != 0 || known_.contains(number)) continue;
    const CParagraph* const paragraph = document_.GetParagraphById(number);
    if (paragraph && paragraph->GetId() == number) Follow(*paragraph);
  }
  return Locate(ids);
}

std::vector<Letters::Place> Letters::FindMoved(const LetterIds& ids) {
  std::unordered_map<LetterId, LetterId> copies;
  for (const LetterId id : ids) copies[id] = 0;
  for (const auto& [copy, original] : originals_) {
    const auto found = copies.find(original);
    if (found != copies.end()) found->second = std::max(found->second, copy);
  }
  LetterIds copied;
  for (const LetterId id : ids) copied.push_back(copies[id]);
  std::vector<Place> places = Find(ids);
  const std::vector<Place> places_of_copies = Find(copied);
  for (std::size_t i = 0; i < places.size(); ++i) {
    if (!places[i].paragraph) places[i] = places_of_copies[i];
  }
  return places;
}

bool Letters::AreHere(const LetterIds& ids) { return AnyIsHere(Find(ids)); }

std::vector<Letters::Place> Letters::FindCutElsewhere(const LetterIds& ids) {
  if (cut_.empty()) return std::vector<Place>(ids.size());
  std::vector<Place> places = Find(ids);
  for (std::size_t i = 0; i < ids.size(); ++i) {
    if (!cut_.contains(ids[i])) places[i] = {};
  }
  return places;
}

void Letters::NoteOriginals(const LetterIds& copies, const LetterIds& originals) {
  for (std::size_t i = 0; i < std::min(copies.size(), originals.size()); ++i) {
    if (originals[i] != 0 && originals[i] != copies[i]) originals_[copies[i]] = originals[i];
  }
}

void Letters::NameCopied(const CParagraph& paragraph, int index, const LetterIds& originals,
                         bool is_cut) {
  const std::vector<Place> places = Find(originals);
  if (is_cut || !AnyIsHere(places)) {
    LetterIds back = originals;
    for (std::size_t i = 0; i < back.size(); ++i) {
      if (places[i].paragraph) back[i] = 0;
    }
    Name(paragraph, index, back);
  }
  const LetterIds ids = Get(paragraph);
  const int first = CountLetters(std::u16string_view(paragraph.GetText()).substr(0, index));
  NoteOriginals({ids.begin() + first, ids.end()}, originals);
}

LetterIds Letters::GetOriginals(const LetterIds& copies) const {
  LetterIds originals(copies.size());
  bool is_any = false;
  for (std::size_t i = 0; i < copies.size(); ++i) {
    const auto found = originals_.find(copies[i]);
    if (found == originals_.end()) continue;
    originals[i] = found->second;
    is_any = true;
  }
  return is_any ? originals : LetterIds();
}

bool Letters::GoesOn(const TextChange& change) const {
  const TextReplacement typed =
      FindDifference(change.old_text, change.new_text, change.GetOldLetters(), change.new_letters);
  const int letter = CountLetters(change.before) +
                     CountLetters(std::u16string_view(change.old_text).substr(0, typed.index));
  if (typed.erased > 0 || letter == 0 || typed.letters.empty()) return false;
  const LetterId next = typed.letters.front();
  const auto latest = latest_.find(next >> kWriterShift);
  const bool is_new = latest == latest_.end() || next > latest->second;
  return is_new && HaveOneWriter(change.letters[letter - 1], next);
}

bool Letters::WasTakenAway(LetterId id) {
  const auto original = originals_.find(id);
  return erased_air_.contains(id) ||
         (original != originals_.end() && erased_air_.contains(original->second) &&
          !AreHere({original->second}));
}

std::vector<AirMark> Letters::FindAirMarks(const CParagraph& paragraph, std::u16string_view text,
                                           const LetterIds& ids) {
  const std::u16string letters = ToLowerW(WordsOfText(text).letters);
  if (letters.size() != ids.size() || document_.IsSessionGuest()) return {};
  std::vector<AirMark> marks(ids.size());
  Update();
  Follow(paragraph);
  const std::vector<Place> own = Locate(ids, paragraph.GetId());
  const LetterIds originals = GetOriginals(ids);
  const std::vector<Place> copied = Find(originals);
  // Whoever says that letters are others has to bring the same ones.
  const auto find = [this](LetterId id, const Place& at, char16_t letter) {
    LetterOnAir is;
    if (at.paragraph) {
      is = {ToLowerChar(at.paragraph->GetText()[at.index]), at.paragraph->air().At(at.index)};
    } else if (const auto gone = erased_air_.find(id); gone != erased_air_.end()) {
      is = gone->second;
    }
    return is.letter == letter ? is.mark : AirMark::kUnknown;
  };
  for (std::size_t i = 0; i < ids.size(); ++i) {
    marks[i] = find(ids[i], own[i], letters[i]);
    if (marks[i] != AirMark::kUnknown || originals.empty()) continue;
    const AirMark mark = find(originals[i], copied[i], letters[i]);
    if (!copied[i].paragraph || mark == AirMark::kOffAir) marks[i] = mark;
  }
  return marks;
}

bool Letters::IsOffAir(LetterId id) {
  const Place at = Find({id}).front();
  if (at.paragraph) return at.paragraph->air().At(at.index) == AirMark::kOffAir;
  const auto gone = erased_air_.find(id);
  return gone != erased_air_.end() && gone->second.mark == AirMark::kOffAir;
}

/// Finds letters in the paragraphs that are followed, or in one of them.
std::vector<Letters::Place> Letters::Locate(const LetterIds& ids, int only) const {
  std::vector<Place> places(ids.size());
  if (ids.empty()) return places;
  std::unordered_map<LetterId, std::size_t> wanted;
  for (std::size_t i = 0; i < ids.size(); ++i) {
    if (ids[i] != 0) wanted.emplace(ids[i], i);
  }
  const auto [lowest, highest] = std::ranges::minmax_element(ids);
  for (const auto& [id, known] : known_) {
    if (only != 0 && id != only) continue;
    CParagraph* const paragraph = document_.GetParagraphById(id);
    if (!paragraph || paragraph->GetId() != id || paragraph->GetText() != known.text) continue;
    for (int i = 0; i < std::ssize(known.ids); ++i) {
      if (known.ids[i] < *lowest || known.ids[i] > *highest) continue;
      const auto found = wanted.find(known.ids[i]);
      if (found != wanted.end()) places[found->second] = {paragraph, i};
    }
  }
  return places;
}

LetterIds Letters::FindRedacted(const LetterIds& ids) {
  const std::vector<Place> places = Find(ids);
  LetterIds redacted;
  for (std::size_t i = 0; i < ids.size(); ++i) {
    const auto& [paragraph, index] = places[i];
    std::size_t end = i + 1;
    bool is_redacted = sealed_.contains(ids[i]);
    if (paragraph) {
      is_redacted = paragraph->GetRunAttributesAt(index).type == kRedactedText;
    } else if (!is_redacted) {
      while (end < ids.size() && !places[end].paragraph && !sealed_.contains(ids[end])) ++end;
      const std::optional<Stretch> now = FindReplacement(document_, places, i, end);
      is_redacted = now && HoldsRedacted(now->start, now->end);
    }
    if (is_redacted) redacted.insert(redacted.end(), ids.begin() + i, ids.begin() + end);
    i = end - 1;
  }
  return redacted;
}

bool Letters::Seal(const LetterIds& ids) {
  sealed_.insert(ids.begin(), ids.end());
  sealed_.erase(0);
  std::unordered_set<CParagraph*> paragraphs;
  for (const Place& place : Find(ids)) {
    if (place.paragraph) paragraphs.insert(place.paragraph);
  }
  bool hides = false;
  for (CParagraph* const each : paragraphs) hides |= HideSealed(*each);
  return hides;
}

void Letters::Redact(const CDocHandle& start, const CDocHandle& end) {
  std::vector<CParagraph*> in_step;
  for (CParagraph* each = start.paragraph(); each; each = each->Next()) {
    if (!IsPending(*each)) in_step.push_back(each);
    document_.Get<UrgentCorrections>().paragraphs.insert(each->GetId());
    if (each == end.paragraph()) break;
  }
  RedactText(start, end);
  for (CParagraph* const each : in_step) each->TakeSentSnapshot();
}

bool Letters::HideSealed(CParagraph& paragraph) {
  Update();
  if (sealed_.empty()) return false;
  const LetterIds ids = Follow(paragraph).ids;
  std::vector<Place> open;
  for (int i = 0; i < std::ssize(ids); ++i) {
    if (ids[i] == 0 || sealed_.erase(ids[i]) == 0) continue;
    if (paragraph.GetRunAttributesAt(i).type != kRedactedText) open.push_back({&paragraph, i});
  }
  for (const auto& [start, end] : JoinPlaces(document_, open)) Redact(start, end);
  return !open.empty();
}

bool StandTogether(std::span<const Letters::Place> places) {
  for (std::size_t i = 0; i < places.size(); ++i) {
    const auto& [paragraph, index] = places[i];
    if (!paragraph) return false;
    const bool is_last = i + 1 == places.size();
    if (!is_last && places[i + 1] != Letters::Place{paragraph, paragraph->text().NextText(index)}) {
      return false;
    }
  }
  return true;
}

bool IsIntactWord(std::span<const Letters::Place> places) {
  if (!StandTogether(places)) return false;
  const CodedText& text = places.front().paragraph->text();
  const auto [first, last] = std::pair(places.front().index, places.back().index);
  const int before = text.PreviousText(first);
  const int behind = text.NextText(last);
  return (before == -1 || !WordsOfText::Continues(text.At(before), text.At(first))) &&
         (behind == text.size() || !WordsOfText::Continues(text.At(last), text.At(behind)));
}

std::vector<Stretch> JoinPlaces(CEngDoc& document, const std::vector<Letters::Place>& places) {
  std::vector<Stretch> stretches;
  Letters::Place next;
  for (const Letters::Place& each : places) {
    const auto& [paragraph, index] = each;
    if (!paragraph) continue;
    if (stretches.empty() || each != next) {
      const CDocHandle start(document, *paragraph, index);
      stretches.push_back({start, start});
    }
    stretches.back().end.SetCharIndex(index + 1);
    next = {paragraph, paragraph->text().NextText(index)};
  }
  return stretches;
}

std::optional<Stretch> FindReplacement(CEngDoc& document, const std::vector<Letters::Place>& places,
                                       std::size_t begin, std::size_t end, int paragraph) {
  const auto stands = [](const Letters::Place& each) { return each.paragraph != nullptr; };
  const auto before = std::find_if(places.rend() - begin, places.rend(), stands);
  const auto behind = std::find_if(places.begin() + end, places.end(), stands);
  const bool has_before = before != places.rend();
  const bool has_behind = behind != places.end();
  CParagraph* const first = has_before       ? before->paragraph
                            : paragraph != 0 ? document.GetParagraphById(paragraph)
                            : has_behind     ? behind->paragraph
                                             : nullptr;
  CParagraph* const last = has_behind ? behind->paragraph : first;
  if (!first || !Follows(last, first)) return {};
  Stretch all{{document, *first, has_before ? before->index + 1 : 0},
              {document, *last, has_behind ? behind->index : last->GetTextLength()}};
  all.start.SkipToTextChar();
  while (all.start.IsBefore(all.end) && IsSpaceOrLockspace(all.start.GetChar())) {
    all.start.MoveChars(1);
  }
  return all.start.IsBefore(all.end) ? std::optional(all) : std::nullopt;
}

}  // namespace quorvex
