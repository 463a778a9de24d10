#include "realtime/output_switch.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <utility>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "document/model/paragraph_label.h"
#include "document/model/text_codes.h"
#include "realtime/air_lines.h"
#include "realtime/held_words.h"

namespace quorvex {

namespace {

/// The first character from a place on that receivers get, as others may be off the record. None
/// when the text there is still to be written.
std::optional<CDocHandle> FindFirstOnAir(const CDocHandle& at) {
  const CParagraph& paragraph = at.GetParagraph();
  for (int i = paragraph.text().SkipCodes(std::max(at.index(), 0)); i < paragraph.GetTextLength();
       i = paragraph.text().NextText(i)) {
    if (paragraph.air().At(i) == AirMark::kOffAir) continue;
    return CDocHandle(at.GetDocument(), at.GetParagraph(), i);
  }
  return {};
}

/// Whether more stands there than blanks and the mark of what was said before. Somebody may begin
/// with ">>" or a quotation mark, and his word is still to come.
bool HoldsWord(CDocHandle at) {
  if (at.IsAtParagraphEnd() || at.GetChar() == u' ') return false;
  if (!JoinsTextBefore(at)) return true;
  while (!at.IsAtParagraphEnd() && at.GetChar() != u' ' && !IsWordChar(at.GetChar())) {
    at.MoveChars(1);
  }
  return !at.IsAtParagraphEnd() && at.GetChar() != u' ';
}

/// Whether the words begin with ">>" or a dash, by which captioners tell that somebody else speaks.
/// An opening mark belongs to the word of whoever goes on.
bool TellsOfAnother(CDocHandle at) {
  at.SkipToTextChar();
  if (!at.IsAtParagraphTextStart() || at.IsAtParagraphEnd()) return false;
  const char16_t first = at.GetChar();
  return at.GetLabelText().empty() && !IsWordCharNotHyphen(first) && !OpensWord({&first, 1});
}

bool HasLabel(std::u16string_view head) { return head.find_first_not_of(u' ') != head.npos; }

std::u16string FindSpeaker(const CDocHandle& at) {
  const CEngDoc& document = at.GetDocument();
  const CParagraph* const speech = FindSpeech(document, at.GetParagraph());
  return speech ? GetLabelText(document, *speech) : std::u16string();
}

int CountSent(std::u16string_view text) {
  return static_cast<int>(std::ranges::count_if(text, std::not_fn(IsLiteralMark)));
}

}  // namespace

void OutputSwitch::Set(bool on) {
  if (!document_ || !document_->paragraph()) {
    Change(on);
    return;
  }
  CDocHandle end(*document_);
  end.MoveToDocumentEnd();
  SetFrom(end, on);
}

bool OutputSwitch::Change(bool on) {
  if (std::exchange(is_on_, on) == on) return false;
  switched_at_ = Clock::Get().Steady();
  return true;
}

void OutputSwitch::SetFrom(const CDocHandle& at, bool on) {
  if (!Change(on)) return;
  on ? missed_.End(at.GetDocument()) : missed_.Begin(at.GetDocument());
}

bool OutputSwitch::Passes(OutputEvent event, std::u16string_view& text, const CDocHandle* position,
                          bool keeps_lines) {
  switch (event) {
    case OutputEvent::kOpen:
    case OutputEvent::kBeginRefresh:
    case OutputEvent::kAwaitReaders:
    case OutputEvent::kStroke:  // `SentStrokes` has decided that
      return true;
    case OutputEvent::kDocument:
      BeginDocument(position);
      return true;
    case OutputEvent::kRelease:
    case OutputEvent::kHold:
      shows_script_ = event == OutputEvent::kRelease;
      return is_on_;
    case OutputEvent::kWord:
      if (!position) return is_on_;
      next_word_.emplace(*position);
      // Its receiver keeps what was said before others went on there.
      is_late_word_missed_ =
          text == u"w" ? follows_others_ : !text.empty() && missed_.Holds(WStringToInt(text));
      return !is_late_word_missed_ && !IsMissed(*position);
    case OutputEvent::kText:
      return AddText(text, position, keeps_lines);
    case OutputEvent::kEndOfLine:
    case OutputEvent::kParagraph:
    case OutputEvent::kLineText:
      return AddLineStart(event, text, position);
    case OutputEvent::kBackspace:
      return TakeBack(OutputEvent::kText, text);
    case OutputEvent::kTakeBack:
      return TakeBack(OutputEvent::kLineText, text);
    case OutputEvent::kTakeBackLineEnd:
      return TakeBack(OutputEvent::kEndOfLine, text);
    case OutputEvent::kTakeBackParagraph:
      return TakeBack(OutputEvent::kParagraph, text);
    case OutputEvent::kAttributes:
      // The text for these may still wait to go out.
      return is_on_ || (!pieces_.empty() && pieces_.back().is_here);
    case OutputEvent::kTimecode: {
      const auto line = FindLast(OutputEvent::kEndOfLine);
      return line == pieces_.end() ? is_on_ : line->is_here;
    }
    default:
      return is_on_;
  }
}

void OutputSwitch::BeginDocument(const CDocHandle* position) {
  hides_lone_labels_ = lacks_speaker_ = follows_others_ = was_named_ = false;
  pieces_.clear();
  next_word_.reset();
  missed_ = {};
  document_.reset();
  if (position) document_.emplace(*position);
  if (!std::exchange(is_on_, true)) Set(false);
}

bool OutputSwitch::IsMissed(const CDocHandle& at) const {
  if (shows_script_) return !is_on_;  // the user has picked it, whenever it was written
  const bool is_live =
      document_ && document_->paragraph() && &document_->GetDocument() == &at.GetDocument();
  const std::optional<CDocHandle> text = is_live ? FindFirstOnAir(at) : std::nullopt;
  return text ? missed_.Holds(*text) : !is_on_;
}

bool OutputSwitch::AddText(std::u16string_view& text, const CDocHandle* position,
                           bool keeps_lines) {
  if (text.empty()) return position ? !IsMissed(*position) : is_on_;
  const std::optional<CDocHandle> word = std::exchange(next_word_, std::nullopt);
  const bool has_words = std::ranges::any_of(text, [](char16_t c) { return IsWordChar(c); });
  // Behind a name it's his own text, whatever he begins with.
  Piece* const name = !pieces_.empty() && HasLabel(pieces_.back().text) ? &pieces_.back() : nullptr;
  const bool is_named = has_words || name || was_named_ || (word && HoldsWord(*word));
  // The mark of what stands above would end another sentence.
  const bool is_lone_mark = follows_others_ && lacks_speaker_ && !is_named;
  const bool is_missed = word && std::exchange(is_late_word_missed_, false);
  const bool is_here = !is_lone_mark && !is_missed && (word ? !IsMissed(*word) : is_on_);
  // Where labels only go out with words, this one does now, and may be taken back with them.
  if (name && is_here) name->names_anew |= lacks_speaker_;
  const auto last_here = std::ranges::find_if(pieces_.rbegin(), pieces_.rend(), &Piece::is_here);
  const bool follows_missed_words = last_here != pieces_.rbegin() && last_here != pieces_.rend() &&
                                    last_here->event != OutputEvent::kText &&
                                    (keeps_lines || last_here->event != OutputEvent::kLineText);
  const int paragraph = word              ? word->GetParagraphId()
                        : pieces_.empty() ? 0
                                          : pieces_.back().paragraph;
  const bool begins_line = std::exchange(was_named_, false) || follows_missed_words;
  while (is_here && begins_line && text.starts_with(u' ')) {
    AddCharacters(1, false, paragraph);
    text.remove_prefix(1);
  }
  AddCharacters(CountSent(text), is_here, paragraph);
  lacks_speaker_ &= !is_here || !is_named;
  follows_others_ &= lacks_speaker_;
  if (word && !is_here && has_words) missed_.NoteWordsOf(word->GetParagraphId());
  return is_here && !text.empty();
}

void OutputSwitch::AddCharacters(int count, bool is_here, int paragraph) {
  if (count == 0) return;
  ends_taken_back_ = false;
  const bool goes_on = !pieces_.empty() && pieces_.back().event == OutputEvent::kText &&
                       pieces_.back().is_here == is_here && pieces_.back().paragraph == paragraph;
  goes_on ? void(pieces_.back().count += count)
          : void(pieces_.push_back({OutputEvent::kText, is_here, paragraph, count}));
}

/// Somebody may go on who has begun while the output was off: there his label is for this receiver
/// only.
std::u16string OutputSwitch::MakeHeadHere(const CDocHandle& paragraph,
                                          std::u16string_view text) const {
  const CEngDoc& document = paragraph.GetDocument();
  const CParagraph& general = FindLabelOnAir(document, paragraph.GetParagraph());
  const CParagraph& label =
      FindLabelOnAir(document, paragraph.GetParagraph(), [&](const CParagraph& above, int) {
        return lacks_speaker_ || missed_.HoldsStart(above.GetId()) ||
               (hides_lone_labels_ && !HoldsWordsOnAir(document, above) &&
                !IsByLine(document, above));
      });
  const bool is_other =
      lacks_speaker_ || (&label != &general && text == MakeHead(document, general));
  return is_other ? MakeHead(document, label) : std::u16string(text);
}

bool OutputSwitch::AddLineStart(OutputEvent event, std::u16string_view& text,
                                const CDocHandle* position) {
  constexpr std::size_t kMostPieces = 1000;  // no correction of live text goes further back
  if (pieces_.size() > 2 * kMostPieces) pieces_.erase(pieces_.begin(), pieces_.end() - kMostPieces);
  bool is_here = position ? !IsMissed(*position) : is_on_;
  if (event == OutputEvent::kEndOfLine) {
    // Behind others the next line waits for its first word: the receiver may have that.
    is_here &= text != line_end::kInside || !follows_others_;
  } else {
    // Without its line it would stand behind the text above.
    const auto line = FindLast(OutputEvent::kEndOfLine);
    is_here &= line == pieces_.end() || line->is_here;
  }
  if (event == OutputEvent::kParagraph && position) {
    // Behind the words of an earlier session there is none.
    const bool has_head = !text.empty() || position->GetCharIndex() <= 0;
    if (has_head) {
      missed_.NoteStart(position->GetParagraphId(), !is_here);
      // Whoever takes turns may begin with ">>": his first word tells (`TakeMissedStart`).
      const bool was_off_alone = switched_at_ != decltype(switched_at_)::min();
      const bool is_open = follows_others_ && !was_off_alone && !HasLabel(text) &&
                           position->GetParagraphText().empty();
      text = head_ = is_open ? std::u16string(text) : MakeHeadHere(*position, text);
    }
  }
  std::u16string speaker;
  if (event == OutputEvent::kParagraph && position) {
    const auto named = FindNamed();
    const bool goes_on = !HasLabel(text) && named != pieces_.end() && !named->speaker.empty();
    speaker = goes_on ? named->speaker : FindSpeaker(*position);
  }
  Piece& piece = pieces_.emplace_back(event, is_here, position ? position->GetParagraphId() : 0);
  piece.text = text;
  piece.speaker = std::move(speaker);
  const bool is_named = event == OutputEvent::kParagraph && is_here && HasLabel(text);
  if (is_named && !hides_lone_labels_) piece.names_anew = std::exchange(lacks_speaker_, false);
  ends_taken_back_ = false;
  if (!is_here && position) piece.place.emplace(*position);
  return is_here;
}

std::vector<OutputSwitch::Piece>::iterator OutputSwitch::FindLast(OutputEvent event) {
  const auto is_it = [event](const Piece& piece) { return piece.event == event; };
  const auto last = std::ranges::find_if(pieces_.rbegin(), pieces_.rend(), is_it);
  return last == pieces_.rend() ? pieces_.end() : std::prev(last.base());
}

void OutputSwitch::ForgetLoneName() {
  const auto name = FindLast(OutputEvent::kParagraph);
  if (name == pieces_.end() || !HasLabel(name->text)) return;
  if (std::any_of(name, pieces_.end(),
                  [](const Piece& piece) { return piece.event == OutputEvent::kText; }))
    return;
  name->text.clear();
  ForgetSpeaker();
}

void OutputSwitch::ForgetAllBut(int shown) {
  for (auto piece = pieces_.rbegin(); piece != pieces_.rend() && shown > 0; ++piece) {
    if (piece->event == OutputEvent::kParagraph && HasLabel(piece->text)) return;
    if (piece->event == OutputEvent::kText) shown -= piece->count;
  }
  ForgetSpeaker();
}

/// Takes the last piece of this kind back, and says whether the receiver has it. It stands on the
/// last line, though more may be taken back there than is known.
bool OutputSwitch::TakeBack(OutputEvent event, std::u16string_view& text) {
  const auto last = FindLast(event);
  const auto line = FindLast(OutputEvent::kEndOfLine);
  if (line != pieces_.end() && (last == pieces_.end() || last < line)) return line->is_here;
  if (last == pieces_.end()) return is_on_;
  const bool is_here = last->is_here;
  ends_taken_back_ = true;
  if (event == OutputEvent::kParagraph) text = head_ = last->text;
  lacks_speaker_ |= last->names_anew;
  if (event == OutputEvent::kEndOfLine) {
    pieces_.erase(last, pieces_.end());
  } else if (--last->count <= 0) {
    pieces_.erase(last);
  }
  return is_here;
}

/// The last piece with a speaker: what comes next stands under his name.
std::vector<OutputSwitch::Piece>::iterator OutputSwitch::FindNamed() {
  const auto is_named = [](const Piece& piece) { return !piece.speaker.empty(); };
  const auto last = std::ranges::find_if(pieces_.rbegin(), pieces_.rend(), is_named);
  return last == pieces_.rend() ? FindLast(OutputEvent::kParagraph) : std::prev(last.base());
}

std::u16string OutputSwitch::FindSpeakerAbove() const {
  // Nobody reads the name of whoever has begun while the output was off.
  const auto is_named = [](const Piece& piece) { return !piece.speaker.empty() && !piece.place; };
  const auto last = std::ranges::find_if(pieces_.rbegin(), pieces_.rend(), is_named);
  return lacks_speaker_ || last == pieces_.rend() ? std::u16string() : last->speaker;
}

void OutputSwitch::GoOnUnder(std::u16string speaker) {
  if (speaker.empty()) return ForgetSpeaker();
  Piece& above = pieces_.emplace_back(OutputEvent::kDocument, false);
  above.speaker = std::move(speaker);
}

std::vector<OutputSwitch::MissedEvent> OutputSwitch::TakeOtherSpeaker() {
  // An ending stays with its word, whoever has said that by now.
  if (next_word_ && IsWordChar(next_word_->GetPreviousChar())) return {};
  const std::u16string speaker = next_word_ ? FindSpeaker(*next_word_) : std::u16string();
  const auto last = FindNamed();
  if (speaker.empty() || last == pieces_.end()) return {};
  // Where a global has put him above words that have gone out, delete strokes may take these back.
  const CParagraph& paragraph = next_word_->GetParagraph();
  const auto begun = FindLast(OutputEvent::kParagraph);
  const CParagraph* const above =
      begun == pieces_.end() ? nullptr
                             : next_word_->GetDocument().GetParagraphById(begun->paragraph);
  if (above && above->IsBefore(paragraph) && paragraph.GetStrokes() > 0) return {};
  if (std::exchange(last->speaker, speaker) == speaker) return {};
  if (std::next(last) != pieces_.end() || !HasLabel(last->text)) {
    ForgetSpeaker();
    return {};
  }
  const std::u16string wrong = last->text;
  const CEngDoc& document = next_word_->GetDocument();
  last->text = head_ = MakeHead(document, *FindSpeech(document, next_word_->GetParagraph()));
  if (!last->is_here) return {};
  const StayingPosition at(*next_word_);
  return {{OutputEvent::kTakeBackParagraph, wrong, at},
          {OutputEvent::kTakeBackLineEnd, {}, at},
          {OutputEvent::kEndOfLine, {}, at},
          {OutputEvent::kParagraph, head_, at}};
}

/// Where all lines of this session were taken back, text goes on in the last one of an earlier
/// session. The receiver may lack all that its paragraph has there.
bool OutputSwitch::LacksLineAbove() {
  if (!next_word_ || FindLast(OutputEvent::kEndOfLine) != pieces_.end()) return false;
  const CParagraph& paragraph = next_word_->GetParagraph();
  bool has_text = false;
  for (int i = paragraph.text().SkipCodes(0); i < next_word_->index();
       i = paragraph.text().NextText(i)) {
    if (!paragraph.air().IsKnownAt(i) || IsSpaceOrLockspace(paragraph.GetCharAt(i))) continue;
    if (!missed_.Holds({next_word_->GetDocument(), next_word_->GetParagraph(), i})) return false;
    has_text = true;
  }
  return has_text;
}

std::vector<OutputSwitch::MissedEvent> OutputSwitch::TakeMissedStart() {
  std::vector<MissedEvent> missed;
  bool has_head = false;
  for (auto piece = FindLast(OutputEvent::kEndOfLine); piece != pieces_.end(); ++piece) {
    if (!piece->place) continue;
    const bool is_paragraph = piece->event == OutputEvent::kParagraph && piece->place->paragraph();
    // Behind the words of an earlier session nobody was named.
    if (is_paragraph && !(piece->text.empty() && HasEarlierText(piece->place->GetParagraph()))) {
      missed_.NoteStart(piece->place->GetParagraphId(), false);
      has_head = true;
    }
    if (is_paragraph && HasLabel(piece->text)) {
      // Somebody may have corrected who speaks there.
      const CEngDoc& document = piece->place->GetDocument();
      const CParagraph* const speech = FindSpeech(document, piece->place->GetParagraph());
      if (speech) piece->text = MakeHead(document, *speech);
      if (!hides_lone_labels_) piece->names_anew |= std::exchange(lacks_speaker_, false);
    }
    missed.push_back({piece->event, piece->text, *piece->place});
    piece->place.reset();
    piece->is_here = true;
  }
  if (LacksLineAbove()) {
    ForgetSpeaker();
    const StayingPosition at(*next_word_);
    missed_.NoteStart(next_word_->GetParagraphId(), false);
    was_named_ = true;
    return {{OutputEvent::kEndOfLine, {}, at},
            {OutputEvent::kParagraph, MakeHeadHere(*next_word_, {}), at}};
  }
  const bool begins_word = next_word_ && HoldsWord(*next_word_);
  if (has_head || !begins_word) return missed;
  // His paragraph may have begun lines above.
  const int paragraph = next_word_->GetParagraphId();
  if (missed_.HoldsStart(paragraph)) ForgetSpeaker();
  if (!lacks_speaker_) return missed;
  missed_.NoteStart(paragraph, false);
  if (TellsOfAnother(*next_word_)) {
    lacks_speaker_ = false;
    return missed;
  }
  const std::u16string head = MakeHeadHere(*next_word_, {});
  const Piece last = pieces_.empty() ? Piece{OutputEvent::kEndOfLine, true} : pieces_.back();
  // What has been taken back may have had lines of its own.
  const bool begins_line =
      !ends_taken_back_ && last.event != OutputEvent::kText && last.event != OutputEvent::kLineText;
  const bool has_label = begins_line && HasLabel(last.text);
  const bool joins_others = follows_others_ && is_in_their_line_ && !begins_line;
  if (has_label || (!HasLabel(head) && !joins_others)) return missed;
  const StayingPosition at(*next_word_);
  if (!missed.empty()) {
    missed.resize(1, missed.front());  // he begins that line
    missed.front().text.clear();
  } else if (!begins_line) {
    missed.push_back({OutputEvent::kEndOfLine, {}, at});
  }
  missed.push_back({OutputEvent::kParagraph, head, at});
  was_named_ = true;
  return missed;
}

void OutputSwitch::BeginBehind(const CDocHandle& at, bool gets_earlier_text) {
  missed_.Recall(at.GetDocument(), {.switchings = {{0, at.GetDocument().CountSwitching()}}});
  AddLines(at, at.GetParagraph().GetTextLength());
  if (gets_earlier_text) missed_ = {};
  if (gets_earlier_text && !is_on_) missed_.Begin(at.GetDocument());
  ForgetSpeaker();
}

void OutputSwitch::OnResent(const CDocHandle& paragraph, int last) {
  const CEngDoc& document = paragraph.GetDocument();
  const int id = paragraph.GetParagraphId();
  auto behind = std::ranges::find(pieces_, id, &Piece::paragraph);
  const bool is_known = behind != pieces_.end();
  if (!is_known) {
    // One that was split off goes behind what stands above it. No other was written that lately.
    const auto is_above = [&](const Piece& piece) {
      const CParagraph* const of = document.GetParagraphById(piece.paragraph);
      return piece.event == OutputEvent::kDocument ||
             (of && of->IsBefore(paragraph.GetParagraph()));
    };
    behind = std::ranges::find_if(pieces_.rbegin(), pieces_.rend(), is_above).base();
  }
  std::vector<Piece> later(std::make_move_iterator(behind), std::make_move_iterator(pieces_.end()));
  pieces_.erase(behind, pieces_.end());
  const auto is_old = [&](const Piece& piece) {
    return piece.paragraph == id || !document.GetParagraphById(piece.paragraph);
  };
  std::erase_if(later, is_old);
  // Live text may go on in one of an earlier session, when all behind that is gone.
  if (is_known || !pieces_.empty() || later.empty()) AddLines(paragraph, last);
  std::ranges::move(later, std::back_inserter(pieces_));
}

/// Notes the lines that live text has in a paragraph, as corrections send them.
void OutputSwitch::AddLines(const CDocHandle& paragraph, int last) {
  CEngDoc& document = paragraph.GetDocument();
  const int id = paragraph.GetParagraphId();
  for (const AirLine& line :
       ReadAirLines(document, paragraph.GetParagraph(), AirScope::kLiveText)) {
    const CDocHandle start(document, paragraph.GetParagraph(), line.start);
    const auto is_sent = [last](const AirCharacter& shown) { return shown.index <= last; };
    const auto is_word = [&](const AirCharacter& shown) {
      return is_sent(shown) && shown.character != u' ';
    };
    const auto is_here = [&](const AirCharacter& shown) {
      return is_word(shown) && !missed_.Holds({document, paragraph.GetParagraph(), shown.index});
    };
    if (!line.begins_paragraph && std::ranges::none_of(line.text, is_sent)) break;
    // The label stands alone while its words still wait.
    const bool has_line = std::ranges::none_of(line.text, is_word)
                              ? !missed_.HoldsStart(id)
                              : std::ranges::any_of(line.text, is_here);
    const auto add_start = [&](OutputEvent event, std::u16string text) {
      Piece& piece = pieces_.emplace_back(event, has_line, id);
      piece.text = std::move(text);
      if (!has_line) piece.place.emplace(start);
    };
    add_start(OutputEvent::kEndOfLine,
              std::u16string(line.begins_paragraph ? line_end::kParagraph : line_end::kInside));
    add_start(line.begins_paragraph ? OutputEvent::kParagraph : OutputEvent::kLineText,
              line.begins_paragraph ? MakeHeadHere(start, line.margin) : line.margin);
    bool has_text = false;
    bool lacks_text = false;
    for (const AirCharacter& shown : line.text) {
      if (!is_sent(shown)) break;
      if (IsLiteralMark(shown.character)) continue;
      const bool is_missed = missed_.Holds({document, paragraph.GetParagraph(), shown.index});
      lacks_text |= is_missed;
      // Without the words before it, a blank isn't sent.
      const bool is_left_out = shown.character == u' ' && !has_text && lacks_text;
      has_text |= !is_missed && !is_left_out;
      AddCharacters(1, !is_missed && !is_left_out, id);
    }
  }
}

}  // namespace quorvex
