#include "translation/text/whole_captions.h"

#include <algorithm>
#include <iterator>
#include <unordered_set>
#include <utility>

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "document/editing/edit_places.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/unfinished_text.h"
#include "document/model/paragraph_label.h"
#include "document/model/text_codes.h"
#include "document/sharing/letters.h"
#include "realtime/out_real.h"
#include "realtime/scripts/script_captions.h"

namespace quorvex {

namespace {

/// Rows end at blanks, so they are seldom full.
constexpr int kUsualRow = 30;
constexpr std::chrono::seconds kPause{2};
/// Whoever has typed words for captions, or erased some before theirs, may go on so much later.
constexpr std::chrono::seconds kLongestThought{30};
/// How far from the end of a caption that is full the end of a clause is looked for.
constexpr std::size_t kLookBack = 24;

/// One line, which its receiver breaks by itself. A `bare` one has no label.
ScriptLine MakeLine(const CDocHandle& paragraph, const std::vector<AirCharacter>& text, bool bare) {
  // An output may have missed what stands before it.
  const int index = text.front().index;
  ScriptLine line{.start = {paragraph.GetDocument(), paragraph.GetParagraph(), index},
                  .runs = {},
                  .is_bare = bare};
  for (const AirCharacter& shown : text) {
    const int font = shown.font != 0 ? shown.font : line.start.GetFormatDefinition().font;
    if (line.runs.empty() || line.runs.back().font != font) line.runs.push_back({{}, font});
    line.runs.back().text += shown.character;
    line.runs.back().indexes.push_back(shown.index);
  }
  return line;
}

struct Letter {
  CParagraph* paragraph;
  int index;
  LetterId id;
  LetterId original;  ///< of which it is a copy; 0 if it is none
};

std::vector<Letter> ReadLetters(CEngDoc& document, CParagraph& paragraph) {
  const LetterIds ids = document.Get<Letters>().Get(paragraph);
  const LetterIds originals = document.Get<Letters>().GetOriginals(ids);
  std::vector<Letter> letters;
  int index = paragraph.text().SkipCodes(0);
  for (std::size_t i = 0; i < ids.size(); ++i) {
    letters.push_back({&paragraph, index, ids[i], originals.empty() ? 0 : originals[i]});
    index = paragraph.text().NextText(index);
  }
  return letters;
}

std::u16string ReadCharacters(const std::vector<AirCharacter>& text) {
  std::u16string characters;
  for (const AirCharacter& shown : text) characters += shown.character;
  return characters;
}

/// Whether somebody is still typing in the position's paragraph, in text that begins before `end`,
/// or has changed what was said between the two and may go on with that.
bool IsInWork(const CDocHandle& at, bool others_speak, int end) {
  CEngDoc& document = at.GetDocument();
  const EditPlaces& places = document.Get<EditPlaces>();
  if (TakesTestimony(at) && places.IsInWork(at.GetParagraph(), at.index(), end)) return true;
  return std::ranges::any_of(
      document.Get<UnfinishedText>().texts, [&](const UnfinishedText::Text& text) {
        return text.first.paragraph() == at.paragraph() && text.first.index() < end &&
               !text.IsGone() && !text.is_finished && text.IsInWork(others_speak);
      });
}

}  // namespace

std::size_t FindClause(std::u16string_view text) {
  const std::u16string upper = ToUpperW(std::u16string(text));
  for (std::size_t cut = text.size(); cut > 1 && cut + kLookBack >= text.size(); --cut) {
    if (text[cut - 1] != u' ') continue;
    if (text[cut - 2] == u',' || text[cut - 2] == u';') return cut;
    const std::u16string_view rest = std::u16string_view(upper).substr(cut);
    for (const std::u16string_view joint : {u"AND ", u"OR ", u"BUT ", u"NOR "}) {
      if (rest.starts_with(joint)) return cut;
    }
  }
  return 0;
}

WholeCaptions::WholeCaptions(const CDocHandle& writing, COutReal& output)
    : writing_(writing), output_(output), next_(writing) {
  SkipToEnd();
}

void WholeCaptions::SkipToEnd() {
  waiting_.clear();
  for (CParagraph* at = next_.paragraph(); at; at = at->Next()) {
    for (const Letter& letter : ReadLetters(next_.GetDocument(), *at)) {
      if (at->air().IsKnownAt(letter.index)) shown_.Add(letter.id);
    }
  }
  next_.MoveTo(writing_.GetParagraph(), -1);
  open_.reset();
}

void WholeCaptions::GoBackBehind(const CDocHandle& shown) {
  lacking_to_.emplace(writing_);
  next_.MoveTo(shown.GetParagraph(), -1);
  open_.reset();
  shown_ = {};
  waiting_.clear();
  for (CParagraph* at = shown.paragraph(); at; at = at->Next()) {
    for (const Letter& letter : ReadLetters(shown.GetDocument(), *at)) {
      if (HasMissed({shown.GetDocument(), *at, letter.index})) {
        Leave(letter.id);
      } else {
        waiting_[letter.id] = at->GetId();
      }
    }
  }
  SkipTo(shown.GetParagraph(), shown.index() + 1);
}

void WholeCaptions::Send(bool to_the_end, const CDocHandle* sent) {
  ShowDue(to_the_end, sent);
  NoteWaiting();
}

// Letters -----------------------------------------------------------------------------------------

void WholeCaptions::TakeInEdits(const std::vector<CDocHandle>& begun) {
  const CEngDoc& document = next_.GetDocument();
  if (revision_ == document.revision() && begun.empty()) return;
  revision_ = document.revision();
  next_.SetBeforeParagraphStart();  // its paragraph may have been joined to the one above
  GoBackToWaiting(begun);
  SortLetters();
}

/// Captions go on wherever somebody has put text that nobody was shown yet.
void WholeCaptions::GoBackToWaiting(const std::vector<CDocHandle>& begun) {
  CEngDoc& document = next_.GetDocument();
  Letters& letters = document.Get<Letters>();
  const auto go_back = [this](CParagraph* paragraph) {
    if (paragraph && paragraph->IsBefore(next_.GetParagraph())) next_.MoveTo(*paragraph, -1);
  };
  const auto now = Clock::Get().Steady();
  for (const CDocHandle& letter : begun) {
    if (letter.paragraph()) worked_on_[letter.GetParagraphId()] = now;
  }

  std::unordered_set<LetterId> here;
  for (CParagraph* at = next_.paragraph(); at; at = at->Next()) {
    for (const LetterId id : letters.Get(*at)) here.insert(id);
  }
  LetterIds gone;
  for (auto letter = waiting_.begin(); letter != waiting_.end();) {
    auto& [id, paragraph] = *letter;
    const bool is_gone = !here.contains(id);
    if (is_gone && paragraph != 0 && document.GetParagraphById(paragraph)) {
      if (!letters.WasErased(id)) {  // live text has replaced it by itself
        letter = waiting_.erase(letter);
        continue;
      }
      // A global has put its own words there already, and nobody goes on with them.
      const bool may_go_on = document.Get<EditPlaces>().IsInWork(
          *document.GetParagraphById(paragraph), -1, CParagraph::kEverything);
      const auto until_now = now - kLongestThought;
      auto& time = worked_on_.try_emplace(paragraph, until_now).first->second;
      if (may_go_on) time = now;
    }
    if (is_gone) {
      gone.push_back(id);
      paragraph = 0;
    }
    ++letter;
  }
  std::erase_if(worked_on_,
                [now](const auto& each) { return now - each.second > kLongestThought; });
  for (const auto& [paragraph, time] : worked_on_) go_back(document.GetParagraphById(paragraph));
  if (gone.empty()) return;
  for (const Letters::Place& place : letters.FindMoved(gone)) go_back(place.paragraph);
}

/// Finds out which of the letters that are new need a caption.
void WholeCaptions::SortLetters() {
  CEngDoc& document = next_.GetDocument();
  std::vector<Letter> letters;
  for (CParagraph* at = next_.paragraph(); at; at = at->Next()) {
    std::ranges::copy_if(
        ReadLetters(document, *at), std::back_inserter(letters), [&](const Letter& letter) {
          const bool waits = waiting_.contains(letter.id) || waiting_.contains(letter.original);
          return waits ? at->air().IsKnownAt(letter.index) : ReadsOnAir(*at, letter.index);
        });
  }
  const auto is_shown = [this](const Letter& letter) { return shown_.Holds(letter.id); };
  // Whatever somebody puts above what was shown corrects that.
  const auto last_shown = std::find_if(letters.rbegin(), letters.rend(), is_shown).base();
  const auto is_in_word = [](const Letter& letter) {
    return IsWordChar(letter.paragraph->GetCharAt(letter.index));
  };
  // Others may stand in front of it that were off the record.
  const auto joins_word = [&](auto letter) {
    if (letter == letters.begin()) return false;
    const Letter& before = *std::prev(letter);
    return before.paragraph == letter->paragraph && is_in_word(before) &&
           before.index == before.paragraph->text().PreviousText(letter->index);
  };
  const auto is_typed = [](const Letter& letter) {
    return IsTypedText(letter.paragraph->GetRunAttributesAt(letter.index).type);
  };
  // Whether somebody mends a word that was shown, and doesn't just go on typing it.
  const auto mends_shown = [&](auto letter) {
    auto start = letter, end = letter;
    while (joins_word(start)) --start;
    while (end != letters.end() && is_in_word(*end) && (end == letter || joins_word(end))) ++end;
    const bool goes_on = worked_on_.contains(letter->paragraph->GetId()) && is_typed(*start);
    return std::any_of(goes_on ? letter : start, end, is_shown);
  };
  // What is typed off the record corrects words, which captions only get if they haven't shown
  // them.
  const bool is_off_air = document.GetAirMark() == AirMark::kOffAir;
  for (auto letter = letters.begin(); letter != letters.end(); ++letter) {
    const auto& [paragraph, index, id, original] = *letter;
    if (is_shown(*letter)) continue;
    const bool joins_left =
        joins_word(letter) && left_.Holds(std::prev(letter)->id) && is_in_word(*letter);
    const bool is_missed = !waiting_.contains(id) && HasMissed({document, *paragraph, index});
    if (joins_left || is_missed) {
      Leave(id);
      continue;
    }
    bool waits = letter >= last_shown || waiting_.contains(id) || waiting_.contains(original);
    if (!waiting_.contains(id) && is_typed(*letter)) {
      // He may be about to type a word in front of this one.
      const bool is_worked_on = worked_on_.contains(paragraph->GetId());
      if (is_off_air && !is_worked_on && !waiting_.contains(original)) {
        Leave(id);
        continue;
      }
      if (mends_shown(letter)) continue;
      waits |= is_worked_on;
    }
    waits ? void(waiting_[id] = paragraph->GetId()) : shown_.Add(id);
  }
}

/// Whether the output was off alone when the letter was written.
bool WholeCaptions::HasMissed(const CDocHandle& letter) const {
  return output_.live_switch().missed().Holds(letter);
}

/// Its caption never comes, nor what joins its word.
void WholeCaptions::Leave(LetterId letter) {
  shown_.Add(letter);
  left_.Add(letter);
}

/// Whether whoever reads captions gets the character.
bool WholeCaptions::ReadsOnAir(const CParagraph& paragraph, int index) const {
  return IsLacking(paragraph) ? paragraph.air().IsKnownAt(index)
                              : paragraph.air().At(index) == AirMark::kOnAir;
}

/// What waits up to this index of a paragraph was shown.
void WholeCaptions::SkipTo(CParagraph& paragraph, int end) {
  for (const Letter& letter : ReadLetters(next_.GetDocument(), paragraph)) {
    if (letter.index >= end || waiting_.erase(letter.id) == 0) continue;
    shown_.Add(letter.id);
    if (!IsTypedText(paragraph.GetRunAttributesAt(letter.index).type)) continue;
    const auto worked_on = worked_on_.find(paragraph.GetId());
    const auto now = Clock::Get().Steady();
    const bool may_go_on =
        worked_on != worked_on_.end() && now - worked_on->second < kLongestThought;
    if (may_go_on) worked_on->second = now;
  }
}

// Captions ----------------------------------------------------------------------------------------

/// How many characters the output shows at once.
int WholeCaptions::GetRoom() const { return kUsualRow * std::max(output_.caption().rows, 2); }

void WholeCaptions::ShowDue(bool to_the_end, const CDocHandle* sent) {
  const auto now = Clock::Get().Steady();
  const CParagraph& last = (sent ? *sent : writing_).GetParagraph();
  for (const CParagraph* at = next_.paragraph(); at && at->IsBefore(last); at = at->Next()) {
    due_.try_emplace(at->GetId(), now);
  }
  while (next_.GetParagraph().IsBefore(last)) {
    if (!to_the_end && MayLackWords() && AwaitsEdit()) return;
    ShowRest();
    due_.erase(next_.GetParagraphId());
    next_.MoveTo(*next_.GetParagraph().Next(), -1);
  }
  if (to_the_end) return ShowRest();
  if (!sent) return ShowFullWindows();
  if (next_.paragraph() == &last) ShowFullWindows(sent->GetCharIndex() + 1);
}

/// Whether something of the next paragraph waits, or was erased before its caption.
bool WholeCaptions::MayLackWords() const {
  const std::vector<Letter> letters = ReadLetters(next_.GetDocument(), next_.GetParagraph());
  return worked_on_.contains(next_.GetParagraphId()) ||
         std::ranges::any_of(letters,
                             [this](const Letter& each) { return waiting_.contains(each.id); });
}

/// Whether captions have to wait for what somebody changes in the next paragraph before `end`.
bool WholeCaptions::AwaitsEdit(int end) {
  const CParagraph& paragraph = next_.GetParagraph();
  int start = -1;  // behind what was shown
  for (const Letter& letter : ReadLetters(next_.GetDocument(), next_.GetParagraph())) {
    if (waiting_.contains(letter.id)) break;
    if (shown_.Holds(letter.id)) start = paragraph.text().NextText(letter.index);
  }
  const bool others_speak = next_.paragraph() != writing_.paragraph();
  if (!IsInWork({next_.GetDocument(), next_.GetParagraph(), start}, others_speak, end)) {
    due_.erase(paragraph.GetId());
    return false;
  }
  const auto now = Clock::Get().Steady();
  return now - due_.try_emplace(paragraph.GetId(), now).first->second < kLongestEdit;
}

void WholeCaptions::NoteWaiting() {
  std::optional<CDocHandle> next;
  for (CParagraph* at = next_.paragraph(); at && !next; at = at->Next()) {
    const std::vector<AirCharacter> rest = ReadRest(*at);
    if (!rest.empty()) next.emplace(next_.GetDocument(), *at, rest[0].index);
  }
  output_.SetNextCaption(next);
}

void WholeCaptions::ShowChanged(const Stretch& words) {
  if (HasMissed(words.start)) return;
  CParagraph& paragraph = words.start.GetParagraph();
  for (const LetterId id : next_.GetDocument().Get<Letters>().Get(words)) {
    if (waiting_.contains(id)) return;
  }
  const std::vector<AirCharacter> text =
      ReadAirText(next_.GetDocument(), paragraph, words.start.index(), words.end.index() + 1,
                  AirScope::kLiveText);
  if (!text.empty()) Show({MakeLine(words.start, text, true)});
}

/// The next paragraph may be an hour away, or never come.
bool WholeCaptions::HasPaused() {
  if (next_.paragraph() != writing_.paragraph()) return false;
  const auto now = Clock::Get().Steady();
  std::u16string words = ReadCharacters(ReadRest(next_.GetParagraph()));
  if (words != last_words_) last_change_ = now;
  last_words_ = std::move(words);
  const std::size_t last = last_words_.find_last_not_of(u' ');
  const bool has_ended = last != last_words_.npos && last == last_words_.find_last_of(u".?!");
  if (!has_ended || AwaitsEdit()) return false;
  // What he changes from now on can wait as long.
  return due_.erase(next_.GetParagraphId()) > 0 || now - last_change_ >= kPause;
}

void WholeCaptions::EndCaption() {
  ShowDue(true);
  open_.reset();
  NoteWaiting();
}

/// Shows a long paragraph in windows full. Its last word before `end` stays for the next one: it
/// may still grow.
void WholeCaptions::ShowFullWindows(int end) {
  const auto room = static_cast<std::size_t>(GetRoom());
  CParagraph& paragraph = next_.GetParagraph();
  if (!CountsOnPage(next_.GetDocument(), paragraph)) return;
  const auto read_rest = [&] {
    std::vector<AirCharacter> rest = ReadRest(paragraph);
    std::erase_if(rest, [end](const AirCharacter& each) { return each.index >= end; });
    return rest;
  };
  for (std::vector<AirCharacter> rest = read_rest(); rest.size() > room; rest = read_rest()) {
    const std::u16string words = ReadCharacters(rest).substr(0, room);
    const std::size_t clause = FindClause(words);
    const std::size_t cut = clause > 0 ? clause : words.rfind(u' ') + 1;
    const auto next = rest.begin() + static_cast<std::ptrdiff_t>(cut);
    if (next == rest.begin() || AwaitsEdit(next->index)) return;
    Show({MakeLine(next_, {rest.begin(), next}, HasShownPart())});
    SkipTo(paragraph, next->index);
    if (next_.paragraph() == writing_.paragraph()) due_.erase(paragraph.GetId());
  }
}

void WholeCaptions::ShowRest() {
  ShowFullWindows();
  CEngDoc& document = next_.GetDocument();
  CParagraph& paragraph = next_.GetParagraph();
  std::vector<AirCharacter> text = ReadRest(paragraph);
  if (CountsOnPage(document, paragraph) && !text.empty()) {
    const CDocHandle start(document, paragraph);
    UnfinishedText::Text typed{.first = start, .last = start, .user = {}};
    typed.first.SkipToTextChar();
    const bool is_whole = typed.IsParagraph() || !HasShownPart();
    Open caption{{document, paragraph, text.front().index}, {}, is_whole, !is_whole, false};
    const auto read_from = [&](const CDocHandle& start) {
      return ReadAirText(document, paragraph, start.index(), CParagraph::kEverything, GetScope());
    };
    if (open_ && open_->start.paragraph() == &paragraph) {
      // It goes on growing when there is room and nothing else has changed.
      const std::vector<AirCharacter> all = read_from(open_->start);
      const std::u16string words = ReadCharacters(all);
      const std::size_t next = words.find_first_not_of(u' ', open_->text.size());
      if (std::ssize(all) <= GetRoom() && words.starts_with(open_->text) && next != words.npos &&
          words.substr(next) == ReadCharacters(text)) {
        text = all;
        caption = *open_;
      }
    }
    caption.is_named = Show(caption.is_whole ? ScriptLine::Read(start, true, GetScope())
                                             : std::vector{MakeLine(next_, text, caption.is_bare)},
                            caption.is_named);
    caption.text = ReadCharacters(caption.is_whole ? read_from(caption.start) : text);
    open_ = std::move(caption);
  }
  SkipTo(paragraph, CParagraph::kEverything);
}

/// Names whoever speaks if the output has shown somebody else last, and with `names` in any case.
/// Returns whether that was needed.
bool WholeCaptions::Show(std::vector<ScriptLine> lines, bool names) {
  if (lines.empty()) return names;
  ScriptLine& first = lines.front();
  const CEngDoc& document = first.start.GetDocument();
  const CParagraph& paragraph = first.start.GetParagraph();
  const CParagraph* const speech = FindSpeech(document, paragraph);
  std::u16string& above = output_.caption_speaker();
  const std::u16string speaker = speech ? GetLabelText(document, *speech) : above;
  const bool is_named = names || speaker != above;
  first.is_bare &= !is_named;
  first.live_label = is_named && speech ? speech : &paragraph;
  open_.reset();
  output_.TakeUpText([&] {
    ScriptCaptions(output_).SendCaption(lines, kPopOn);
    return 0;
  });
  above = speaker;
  return is_named;
}

/// Whether an earlier caption has shown something of the next paragraph.
bool WholeCaptions::HasShownPart() const {
  return std::ranges::any_of(
      ReadLetters(next_.GetDocument(), next_.GetParagraph()), [&](const Letter& letter) {
        return shown_.Holds(letter.id) && letter.paragraph->air().IsKnownAt(letter.index);
      });
}

bool WholeCaptions::IsLacking(const CParagraph& paragraph) const {
  return lacking_to_ && lacking_to_->paragraph() &&
         !lacking_to_->GetParagraph().IsBefore(paragraph);
}

/// Others may have words of the next paragraph already, since somebody has moved them.
AirScope WholeCaptions::GetScope() const {
  CParagraph& paragraph = next_.GetParagraph();
  const bool holds_all =
      IsLacking(paragraph) ||
      std::ranges::any_of(ReadLetters(next_.GetDocument(), paragraph), [&](const Letter& letter) {
        return waiting_.contains(letter.id) &&
               paragraph.air().At(letter.index) == AirMark::kOnAirBefore;
      });
  return holds_all ? AirScope::kAllOnAir : AirScope::kLiveText;
}

/// The words of a paragraph that nobody was shown yet, or all that has changed in them.
std::vector<AirCharacter> WholeCaptions::ReadRest(const CParagraph& paragraph) const {
  std::vector<AirCharacter> rest;
  if (waiting_.empty()) return rest;
  const LetterIds ids = next_.GetDocument().Get<Letters>().Get(paragraph);
  std::unordered_set<int> waiting;
  int index = paragraph.text().SkipCodes(0);
  for (const LetterId id : ids) {
    if (waiting_.contains(id)) waiting.insert(index);
    index = paragraph.text().NextText(index);
  }
  const std::vector<AirCharacter> all =
      ReadAirText(next_.GetDocument(), paragraph, 0, CParagraph::kEverything, AirScope::kAllOnAir);
  // A word takes along the marks around it, and the blanks in front of these.
  const auto is_of_word = [](const AirCharacter& each) { return IsWordChar(each.character); };
  const auto is_blank = [](const AirCharacter& each) { return each.character == u' '; };
  for (auto start = all.begin(), end = start; start != all.end(); start = end) {
    const auto first = std::find_if_not(start, all.end(), is_blank);
    const auto word = std::find_if(first, all.end(), is_of_word);
    end = std::find_if_not(word, all.end(), is_of_word);
    end = std::find_if(end, all.end(), [&](const AirCharacter& each) {
      return is_blank(each) || is_of_word(each);
    });
    const auto waits = [&](const AirCharacter& each) {
      return waiting.contains(each.index) && is_of_word(each);
    };
    if (std::any_of(word, end, waits)) rest.insert(rest.end(), rest.empty() ? first : start, end);
  }
  return rest;
}

}  // namespace quorvex
