#include "translation/globals/written_words.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "core/language/affixes.h"
#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/editing/ai_items.h"
#include "dictionary/entry_actions.h"
#include "dictionary/entry_pieces.h"
#include "document/document_registry.h"
#include "document/job/source_entries.h"
#include "document/model/entry_names.h"
#include "document/model/names_in_labels.h"
#include "document/model/paragraph_label.h"
#include "settings/user_set.h"
#include "translation/entries/entry_beginning.h"
#include "translation/globals/translations.h"
#include "translation/strokes/commit.h"
#include "translation/strokes/spoken_word.h"

namespace quorvex {

namespace {

constexpr std::u16string_view kMarks = u".,;:?!";

ParagraphTime TimeOf(const ParagraphUnit& stroke) { return {stroke.time, stroke.milliseconds}; }

/// Whether an entry leaves no text. What it does isn't done again.
bool HasNoText(std::string_view entry) { return IsDeleteCommand(entry) || IsMacroCommand(entry); }

TranslatedEntry Untranslated(CEngDoc& document, const DictionarySearch& search,
                             const ParagraphUnit& stroke, const SourceEntries* known,
                             std::size_t earlier = 0) {
  DixEntry entry;
  entry.SetLayout(stroke.layout);
  entry.key = KeyBytes(stroke.keys);
  const SourceEntry* const guess =
      known ? known->FindGuess(entry.key, stroke.layout, earlier) : nullptr;
  UntranslatedText written = guess ? UntranslatedText{.text = guess->text}
                                   : WriteUntranslated(entry, document, search.main());
  return {.text = std::move(written.text),
          .time = TimeOf(stroke),
          .strokes = 1,
          .text_type = written.type};
}

std::string Quoted(std::string_view text) {
  std::string quoted;
  for (const char c : text) {
    if (c == '_' || c == '{' || c == '}') quoted += '_';
    quoted += c;
  }
  return quoted;
}

/// The suffix that is written otherwise behind a word, which has lost some letters to it: "es" was
/// "s" behind "box". Nothing if it is none.
std::string FindSuffix(const std::string& word, int lost, const std::string& written) {
  constexpr const char* kSuffixes[] = {"s", "ed", "d", "er", "est", "ly", "ness", "ful", "less"};
  for (const std::string suffix : kSuffixes) {
    std::string ending = '^' + suffix;
    if (suffix != written && AttachSuffix(word, ending) == lost && ending == written) return suffix;
  }
  return {};
}

/// "jur" and "ies" were "jury" and "s".
std::string FindSuffixBehindY(const std::string& stem, const std::string& written) {
  const bool may_be = written.starts_with('i') && SpellCheckWord(stem + 'y');
  return may_be ? FindSuffix(stem + 'y', 1, written) : "";
}

/// The word that a suffix has changed: "jurie" and "s" were "jury".
std::string WithoutSuffix(const std::string& stem, const std::string& suffix) {
  if (!FindSuffixBehindY(stem, suffix).empty()) return stem + 'y';
  std::vector<std::string> words = {stem, stem + 'e'};
  if (stem.ends_with('i')) words.push_back(stem.substr(0, stem.size() - 1) + 'y');
  for (const std::string& word : words) {
    std::string ending = '^' + suffix;
    const int lost = AttachSuffix(word, ending);
    if (!SpellCheckWord(word) || lost < 0 || lost > static_cast<int>(word.size())) continue;
    if (word.substr(0, word.size() - static_cast<std::size_t>(lost)) + ending == stem + suffix) {
      return word;
    }
  }
  return stem;
}

/// The suffix that has changed the word before it: "stop" and "ping" were joined by "ing".
std::string WithoutJoint(const std::string& word, const std::string& suffix) {
  if (std::string found = FindSuffixBehindY(word, suffix); !found.empty()) return found;
  if (std::string found = FindSuffix(word, 0, suffix); !found.empty()) return found;
  if (word.empty() || suffix.size() < 2 || word.back() != suffix[0]) return suffix;
  std::string ending = '^' + suffix.substr(1);
  return AttachSuffix(word, ending) == 0 && ending == suffix ? suffix.substr(1) : suffix;
}

/// What strokes are translated to. With `written`, what they were translated to when they were
/// written, as far as the transcript knows; `earlier` goes back to before an entry was changed, and
/// `untouched` to before a global has changed its own.
std::vector<TranslatedEntry> Translate(CEngDoc& document, const DictionarySearch& search,
                                       const std::vector<ParagraphUnit>& strokes,
                                       const SourceEntries* written, std::size_t earlier = 0,
                                       const UntouchedStrokes* untouched = nullptr) {
  std::vector<TranslatedEntry> entries;
  for (std::size_t from = 0; from < strokes.size();) {
    const LayoutId layout = strokes[from].layout;
    std::string keys;
    for (std::size_t i = from; i < strokes.size(); ++i) keys += KeyBytes(strokes[i].keys);
    const SourceEntry* known = written ? written->FindLongest(keys, layout, earlier) : nullptr;
    const std::string_view outline = untouched ? untouched->outline : std::string_view();
    if (known && untouched && from >= untouched->first && known->key == outline) {
      const SourceEntry* const before = written->FindLongest(outline, layout, 1);
      if (before == known && outline.size() > kKeyBytes) {
        keys.resize(outline.size() - kKeyBytes);
        known = written->FindLongest(keys, layout);
      } else {
        known = before;
      }
    }
    // The dictionary may have got its entry since.
    if (!known && written && strokes.size() == 1 && written->FindGuess(keys, layout)) {
      entries.push_back(Untranslated(document, search, strokes[from++], written));
      continue;
    }
    DictionaryMatch match = known ? DictionaryMatch{known->text, known->conflict_data,
                                                    static_cast<int>(StrokeCount(known->key))}
                                  : search.FindLongest(keys, layout, false);
    if (match.text.empty() && layout == kTextLayout) {
      match.strokes = CountStrokesOfWord(keys);
      match.text = WriteSpokenWord(keys.substr(0, match.strokes * kKeyBytes));
    }
    if (match.text.empty()) {
      entries.push_back(Untranslated(document, search, strokes[from++], written));
      continue;
    }
    ReplaceSpeakerLabelsAt(document, strokes[from], match.text);
    from += static_cast<std::size_t>(match.strokes);
    if (HasNoText(match.text)) match.text.clear();
    entries.push_back({.text = std::move(match.text),
                       .conflict_data = std::move(match.conflict_data),
                       .time = TimeOf(strokes[from - 1]),
                       .strokes = match.strokes});
  }
  return entries;
}

/// Whether somebody has begun the paragraph by a key. Its time tells, since no piece of an entry
/// has such a one.
bool IsBegunByHand(const CParagraph& paragraph) {
  const ParagraphTime begun = paragraph.GetTimeStamp();
  const auto has_begun = [&begun](const ParagraphUnit& stroke) {
    return begun.elapsed == stroke.milliseconds &&
           (begun.time == stroke.time || IsTimeOfLaterPiece(begun.time, stroke.time));
  };
  // The stroke of a by-line stands in the question below it.
  const auto holds_stroke = [&has_begun](const CParagraph* each) {
    return each && std::ranges::any_of(each->units().all(), has_begun);
  };
  return begun.time != StrokeTime() && paragraph.GetStrokes() == 0 && paragraph.Previous() &&
         !holds_stroke(paragraph.Previous()) && !holds_stroke(&paragraph) &&
         !holds_stroke(paragraph.Next());
}

}  // namespace

std::vector<TranslatedEntry> TranslateStrokes(CEngDoc& document, const DictionarySearch& search,
                                              const std::vector<ParagraphUnit>& strokes) {
  return Translate(document, search, strokes, nullptr);
}

std::vector<TranslatedEntry> ReadWrittenStrokes(CEngDoc& document, const DictionarySearch& search,
                                                const std::vector<ParagraphUnit>& strokes) {
  return Translate(document, search, strokes, document.Find<SourceEntries>());
}

CDixDoc* FindMainDictionary() {
  CUserSet& user = GetUserSet();
  const std::string& name = user.settings.general.main_dictionary;
  if (name.empty()) return nullptr;
  return DocumentRegistry::Get().dictionaries.FindOpen(user.ResolveFolder("DIXMAIN", name)).get();
}

std::vector<TranslatedEntry> TranslateOutline(CEngDoc& document, const DixEntry& outline) {
  std::vector<ParagraphUnit> strokes;
  for (std::size_t i = 0; i < StrokeCount(outline.key); ++i) {
    ParagraphUnit& stroke = strokes.emplace_back();
    stroke.layout = outline.GetLayout();
    stroke.keys = KeysAt(outline.key, i);
  }
  const DictionarySearch search(document, FindMainDictionary);
  return TranslateStrokes(document, search, strokes);
}

WrittenWords::WrittenWords(const Excerpt& excerpt, CellRange cells,
                           std::vector<ParagraphUnit> strokes)
    : excerpt_(&excerpt), cells_(cells), strokes_(std::move(strokes)) {
  const int words_start = cells_.first + 1;
  words_end_ = own_end_ = words_start;
  bool is_own = true;
  bool has_breaks = false;
  for (int i = cells_.first + 1; i < cells_.last; ++i) {
    const Cell& cell = At(i);
    const bool is_break = IsGuessedBreak(i);
    is_own = is_own && (is_break || (cell.kind == Cell::kLetter && !IsTyped(cell.run.type) &&
                                     cell.run.type != kAutoText));
    has_breaks = has_breaks || (is_own && is_break);
    // The mark that ends a paragraph comes with the next one. A redaction hides what it is.
    const bool is_last = i + 1 == cells_.last && i > cells_.first + 1;
    const bool is_mark = cell.run.type == kAutoText || (cell.run.type == kRedactedText && is_last &&
                                                        kMarks.find(cell.letter) != kMarks.npos);
    const bool is_closing = is_mark && At(cells_.last).kind == Cell::kParagraph;
    // Somebody may have put a blank behind that mark or his own text, or in front of a paragraph's
    // first word.
    const int before = At(i - 1).run.type;
    const bool is_by_hand = At(i - 1).kind == Cell::kParagraph ||
                            (IsTyped(cell.run.type) && (before == kAutoText || IsTyped(before)));
    if (cell.IsBlank() && !is_by_hand) continue;
    if (cell.kind == Cell::kLetter && is_closing) continue;
    words_end_ = i + 1;
    if (!is_own) continue;
    if (own_end_ == cells_.first + 1) type_ = cell.run.type;
    own_end_ = i + 1;
  }
  // No word follows the blanks that somebody has typed at the end of a paragraph.
  int text_end = cells_.last;
  if (At(cells_.last).kind == Cell::kParagraph) {
    while (At(text_end - 1).kind == Cell::kLetter && At(text_end - 1).run.type == kAutoText) {
      --text_end;
    }
  }
  const bool ends_paragraph = At(cells_.last).kind != Cell::kTranslation;
  if (ends_paragraph && IsTyped(At(text_end - 1).run.type)) {
    words_end_ = std::max(words_end_, text_end);
  }
  const bool is_hidden = type_ == kRedactedText;
  const auto end = excerpt_->begin() + cells_.last;
  const auto next =
      std::ranges::find(excerpt_->begin() + cells_.first + 1, end, Cell::kParagraph, &Cell::kind);
  // The entry may end with such a paragraph, too.
  const bool is_cut = next != end && next + 1 == end && IsBegunByHand(*next->paragraph);
  if (type_ != kUntranslated && type_ != kUserSelected) {
    guesses_.push_back({.source = Source::kDictionaries, .is_cut_behind = is_cut});
    guesses_.push_back({.source = Source::kDictionaries, .is_cut_behind = is_cut, .earlier = 1});
  }
  const bool has_no_words = own_end_ == words_start;
  // Behind a deleted paragraph, no word follows.
  const bool may_be_joined = has_no_words && At(cells_.last).kind == Cell::kTranslation &&
                             At(cells_.last + 1).kind == Cell::kLetter;
  if (type_ != kUntranslated && (BeginsParagraph() || may_be_joined)) {
    guesses_.push_back({.source = Source::kDictionaries, .is_other_paragraph = true});
  }
  if (type_ != kUntranslated && next != end) {
    guesses_.push_back({.source = Source::kDictionaries, .is_cut_behind = !is_cut});
  }
  if (type_ == kUserSelected || type_ == kAutoSelected) {
    constexpr std::size_t kMostChoices = 4;
    for (std::size_t i = 0; i < kMostChoices; ++i) {
      guesses_.push_back({.source = Source::kChoice, .choice = i});
    }
  }
  // A paragraph or a closing quote that a stroke was taken for shows no word of it.
  if (type_ == kUntranslated || is_hidden || has_no_words) {
    guesses_.push_back({Source::kNoDictionary});
    guesses_.push_back({.source = Source::kNoDictionary, .earlier = 1});
  }
  if (is_hidden) {
    guesses_.push_back({Source::kDictionaries, true});
    guesses_.push_back({Source::kChoice, true});
  }
  // Words may have been joined by what stands before them, as by "re", or be an ending themselves.
  const bool is_joined = At(cells_.first).kind == Cell::kTranslation &&
                         !At(cells_.first - 1).IsBlank() && IsLetter(At(words_start).letter);
  // Digits don't tell which words gave them, and would be counted on with those behind them.
  const bool has_digits = std::any_of(excerpt_->begin() + words_start, excerpt_->begin() + own_end_,
                                      [](const Cell& cell) { return IsDigitChar(cell.letter); });
  const bool are_words = !has_breaks && !has_digits;
  if (is_joined && are_words) guesses_.push_back({Source::kWords, is_hidden, true});
  if (are_words) guesses_.push_back({Source::kWords, is_hidden});
  guesses_.push_back({Source::kAsItStands, is_hidden});
}

/// An entry that was guessed for a misstroke may have gone on in another paragraph. The break there
/// is its own, and so is the mark before that.
bool WrittenWords::IsGuessedBreak(int index) const {
  while (At(index).kind == Cell::kLetter && At(index).run.type == kAutoText) ++index;
  return index + 1 < cells_.last && At(index).kind == Cell::kParagraph &&
         At(index + 1).kind == Cell::kLetter && At(index + 1).run.type == kUntranslated;
}

void WrittenWords::ExpectUntouched(UntouchedStrokes strokes) {
  std::string keys;
  for (const ParagraphUnit& stroke : strokes_) keys += KeyBytes(stroke.keys);
  if (keys.find(strokes.outline, strokes.first * kKeyBytes) == keys.npos) return;
  if (type_ == kRedactedText) {
    // Nobody sees what the hidden text is.
    const auto steno = std::ranges::find(guesses_, Source::kNoDictionary, &Guess::source);
    std::rotate(guesses_.begin(), steno, steno + 1);
  } else if (guesses_.front().source == Source::kDictionaries) {
    untouched_ = std::move(strokes);
    Guess first = guesses_.front();
    for (Guess& guess : guesses_) {
      guess.is_untouched = guess.is_other_paragraph || guess.is_cut_behind != first.is_cut_behind;
    }
    first.is_untouched = true;
    guesses_.insert(guesses_.begin(), first);
  }
}

bool WrittenWords::TakeAsReplaced() { return guesses_[guess_].is_untouched && TryNext(); }

void WrittenWords::ForgetEntries() {
  std::erase_if(guesses_, [](const Guess& guess) { return guess.source < Source::kWords; });
}

bool WrittenWords::TryNext() {
  if (guess_ + 1 == guesses_.size()) return false;
  ++guess_;
  return true;
}

bool WrittenWords::TryAgain(CEngDoc& document, const DictionarySearch& search) {
  const std::size_t present = std::exchange(guess_, 0);
  const bool has_words = own_end_ > cells_.first + 1;
  const auto is_known = [this] { return guesses_[guess_].source < Source::kNoDictionary; };
  const auto is_wrong = [&](const WrittenPiece& piece) {
    const std::string& text = piece.entry.text;
    if (!has_words && text.find('{') == text.npos &&
        std::ranges::any_of(text, [](char c) { return IsLetter(c); })) {
      return true;
    }
    // Digits may be marked, too, and yet belong to a number that other strokes go on with.
    return is_known() && piece.entry.text_type == kUntranslated &&
           !std::ranges::all_of(text, IsDigitChar);
  };
  const Source last = has_words ? Source::kDictionaries : Source::kNoDictionary;
  while (guesses_[guess_].source <= last && type_ != kRedactedText &&
         std::ranges::any_of(GetPieces(document, search), is_wrong)) {
    ++guess_;
  }
  // Somebody has deleted the words.
  const bool are_deleted = guess_ > 0 && !has_words && !BeginsParagraph();
  if (are_deleted && guesses_[guess_].source == Source::kWords) TakeAsItStands();
  return guess_ != present;
}

const SourceEntry* WrittenWords::FindSpelled(const SourceEntries& written) const {
  if (strokes_.size() != 1 || type_ == kUntranslated) return nullptr;
  return written.FindSpelled(KeyBytes(strokes_[0].keys), strokes_[0].layout, [this] {
    std::u16string own;
    for (int i = cells_.first + 1; i < own_end_; ++i) own += At(i).letter;
    return WStringToStdString(own);
  });
}

TranslatedEntry WrittenWords::NewEntry(std::string text) const {
  return {.text = std::move(text),
          .time = TimeOf(strokes_.back()),
          .strokes = static_cast<int>(strokes_.size()),
          .text_type = type_};
}

std::vector<WrittenPiece> WrittenWords::GetPieces(CEngDoc& document,
                                                  const DictionarySearch& search) const {
  std::vector<WrittenPiece> pieces;
  std::vector<TranslatedEntry> entries;
  const Guess guess = guesses_[guess_];
  const SourceEntries* const written = document.Find<SourceEntries>();
  switch (guess.source) {
    case Source::kDictionaries:
      if (const SourceEntry* const spelled = written ? FindSpelled(*written) : nullptr) {
        entries.push_back(NewEntry(spelled->text));
        break;
      }
      entries = Translate(document, search, strokes_, written, guess.earlier,
                          guess.is_untouched ? &untouched_ : nullptr);
      break;
    case Source::kNoDictionary:
      for (const ParagraphUnit& stroke : strokes_) {
        entries.push_back(Untranslated(document, search, stroke, written, guess.earlier));
      }
      break;
    case Source::kChoice:
      if (AddChoice(Translate(document, search, strokes_, written), pieces)) break;
      [[fallthrough]];
    case Source::kWords:
      AddWords(document, pieces);
      break;
    case Source::kAsItStands:
      AddAsItStands({cells_.first, FindOwnBlanksEnd()}, static_cast<int>(strokes_.size()), pieces);
      break;
  }
  for (TranslatedEntry& entry : entries) {
    if (guess.is_hidden) entry.text_type = kRedactedText;
    pieces.push_back({.entry = std::move(entry)});
  }
  if (guess.is_other_paragraph) MendParagraph(document, pieces);
  if (guess.source >= Source::kWords || guess.is_cut_behind || IsOnlyTypedBehind()) {
    AddTypedText(pieces);
  }
  return pieces;
}

/// Whether one of the strokes' entries may have made the paragraph what it is. Formats change by
/// themselves where the same person speaks on, where a witness answers somebody else, and with a
/// by-line.
bool WrittenWords::IsParagraphAsWritten(const CEngDoc& document,
                                        const std::vector<WrittenPiece>& pieces) const {
  const CParagraph& paragraph = *At(cells_.first).paragraph;
  const std::u16string label = GetLabelText(document, paragraph);
  const Cell& next = At(cells_.first + 1);
  const auto names = [&](const std::string& name) {
    return !name.empty() &&
           RenameInLabel(document.header(), label, StdStringToWString(name), {}) != label;
  };
  const auto has_begun = [&](const std::string& entry) {
    const EntryBeginning beginning = ReadBeginning(document, entry);
    const auto has_format = [&](int format) {
      return format == beginning.format || format == document.GetPghFormat(beginning.format).next;
    };
    if (!beginning.is_paragraph) return false;
    if (next.kind == Cell::kParagraph && has_format(next.attributes.format)) return true;
    if (beginning.format == kAnswerFormat && paragraph.GetFormat() == kSpeakerFormat) {
      return names(document.user().settings.translation.answer_to);
    }
    const int format_label = document.GetPghFormat(paragraph.GetFormat()).label;
    const bool has_own_label = paragraph.GetLabel() == 0 || paragraph.GetLabel() == format_label;
    return has_format(paragraph.GetFormat()) &&
           (has_own_label || names(beginning.name) ||
            std::ranges::any_of(ListShownNames(document, beginning.name), names));
  };
  std::string keys;
  for (const ParagraphUnit& stroke : strokes_) keys += KeyBytes(stroke.keys);
  const auto is_known = [&](const SourceEntry& entry) {
    return keys.ends_with(entry.key) && has_begun(entry.text);
  };
  const SourceEntries* const written = document.Find<SourceEntries>();
  return std::ranges::any_of(pieces,
                             [&](const auto& piece) { return has_begun(piece.entry.text); }) ||
         (written && std::ranges::any_of(written->all(), is_known));
}

/// What entries leave in a paragraph that somebody has joined to the one before: the mark that has
/// closed that, unless they have a mark themselves.
std::vector<WrittenPiece> WrittenWords::Join(CEngDoc& document,
                                             std::vector<WrittenPiece> entries) const {
  if (entries.empty() || !ReadBeginning(document, entries[0].entry.text).is_paragraph) {
    return entries;
  }
  for (WrittenPiece& each : entries) {
    each.entry.text = WithoutParagraphs(document, each.entry.text);
  }
  const Cell& mark = At(cells_.first - 1);
  if (entries[0].entry.text.empty() && mark.kind == Cell::kLetter && mark.run.type == kAutoText) {
    const std::string text = {'{', static_cast<char>(mark.letter), '}'};
    entries.insert(entries.begin(), {.entry = {.text = text, .text_type = kAutoText}});
  }
  return entries;
}

/// Does to the paragraph of these entries what somebody has done to it by hand.
void WrittenWords::MendParagraph(CEngDoc& document, std::vector<WrittenPiece>& pieces) const {
  if (!BeginsParagraph()) {
    pieces = Join(document, std::move(pieces));
    return;
  }
  if (IsParagraphAsWritten(document, pieces)) return;
  WrittenPiece paragraph = ParagraphAt(cells_.first);
  paragraph.attributes.strokes = 0;
  paragraph.by_hand = paragraph.is_begun = true;
  pieces.insert(pieces.begin(), std::move(paragraph));
}

/// The index behind the strokes' own words. Where the end of a phrase was deleted, a blank may be
/// left at the end of the paragraph, which belongs to them.
int WrittenWords::FindOwnBlanksEnd() const {
  int end = own_end_;
  while (end < cells_.last && At(end).IsBlank()) ++end;
  const bool ends_paragraph =
      end < cells_.last ? At(end).run.type == kAutoText : At(end).kind != Cell::kTranslation;
  return ends_paragraph && own_end_ == words_end_ ? end : own_end_;
}

/// Adds what was chosen from a conflict. False when the dictionaries don't have it.
bool WrittenWords::AddChoice(std::vector<TranslatedEntry> entries,
                             std::vector<WrittenPiece>& pieces) const {
  if (entries.size() != 1) return false;
  std::vector<std::string> choices = ConflictAlternatives(entries.front().text);
  std::u16string shown;
  for (int i = cells_.first + 1; i < own_end_; ++i) shown += At(i).letter;
  const std::string text = WStringToStdString(shown);
  std::ranges::stable_sort(choices, std::greater(), [&text](const std::string& choice) {
    return RateAlternative(choice, text);
  });
  const std::size_t choice = guesses_[guess_].choice;
  if (choice >= choices.size()) return false;
  pieces.push_back({.entry = NewEntry(choices[choice])});
  return true;
}

/// Adds the words as entries that say the same, so that the output stage joins them with their
/// neighbours.
void WrittenWords::AddWords(CEngDoc& document, std::vector<WrittenPiece>& pieces) const {
  TranslatedEntry entry = NewEntry(DescribeWords());
  if (At(cells_.first).kind == Cell::kParagraph) {
    pieces.push_back({.entry = NewEntry(DescribeParagraph(document))});
    entry.strokes = 0;
  }
  if (!entry.text.empty() || entry.strokes > 0) pieces.push_back({.entry = std::move(entry)});
}

/// Whether all that stands behind the strokes' own words was typed. An entry may have written it,
/// too: other paragraphs, marks, words in a redaction.
bool WrittenWords::IsOnlyTypedBehind() const {
  const auto begin = excerpt_->begin();
  return std::all_of(begin + own_end_, begin + words_end_, [](const Cell& cell) {
    return cell.IsBlank() || (cell.kind == Cell::kLetter && IsTyped(cell.run.type));
  });
}

/// Adds what was typed behind the strokes' own words, and paragraphs that were begun by hand.
void WrittenWords::AddTypedText(std::vector<WrittenPiece>& pieces) const {
  if (own_end_ == words_end_) return;
  const std::size_t own = pieces.size();
  AddAsItStands({own_end_, words_end_}, 0, pieces);
  for (std::size_t i = own; i < pieces.size(); ++i) pieces[i].by_hand = true;
}

std::string WrittenWords::DescribeParagraph(const CEngDoc& document) const {
  const ParagraphAttributes& attributes = At(cells_.first).attributes;
  if (attributes.format != kSpeakerFormat) return "{PGH" + IntToString(attributes.format) + "}";
  std::u16string name = document.GetPghLabel(attributes.label);
  const std::u16string pad = GetSpeakerPad(document);
  while (!name.empty() && pad.find(name.back()) != std::u16string::npos) name.pop_back();
  return "{S:" + Quoted(WStringToStdString(name)) + "}";
}

std::string WrittenWords::DescribeWords() const {
  std::u16string letters;
  for (int i = cells_.first + 1; i < own_end_; ++i) letters += At(i).letter;
  std::string text = WStringToStdString(letters);
  int before = cells_.first - 1;
  while (before > 0 && At(before).kind == Cell::kTranslation) --before;
  if (text.empty()) return text;
  const bool begins_text =
      At(cells_.first).kind == Cell::kParagraph || At(before).kind != Cell::kLetter;
  const bool follows_blank = !begins_text && At(before).IsBlank();
  const bool begins_sentence =
      begins_text || (follows_blank && before > 1 && At(before - 1).IsBlank());
  if (begins_sentence && IsUpperLetter(text[0]) && (text.size() == 1 || !IsUpperLetter(text[1])) &&
      !KeepsCapitalization(text.substr(0, text.find_first_of(" ,.")))) {
    text[0] = ToLowerChar(text[0]);
  }
  if (type_ == kConflict) return text;
  if (type_ == kAutoSelected && (text == "a" || text == "an")) return "\\a\\an";

  // What a suffix behind it has changed
  int next = cells_.last;
  std::u16string ending;
  if (next == own_end_ && At(next).kind == Cell::kTranslation) {
    while (At(++next).kind == Cell::kLetter && IsWordChar(At(next).letter)) {
      ending += At(next).letter;
    }
  }
  // A mark that a word follows without a blank opens something, or joins two words. Steno is no
  // ending: what stands before it is a prefix.
  const bool joins_next =
      !ending.empty() && (!IsWordChar(letters.back()) || At(next - 1).run.type == kUntranslated);
  if (!ending.empty() && !joins_next) text = WithoutSuffix(text, WStringToStdString(ending));

  if (begins_text || follows_blank || guesses_[guess_].is_joined_by_other) {
    return joins_next ? "{" + Quoted(text) + "^}" : Quoted(text);
  }
  const bool is_mark = text.size() == 1 && kMarks.find(letters[0]) != kMarks.npos;
  if (is_mark && !joins_next) return "{" + text + "}";
  std::u16string word;
  for (int i = before; i > 0 && At(i).kind != Cell::kParagraph && !At(i).IsBlank(); --i) {
    if (At(i).kind == Cell::kLetter) word.insert(word.begin(), At(i).letter);
  }
  text = WithoutJoint(WStringToStdString(word), text);
  return "{^" + Quoted(text) + (joins_next ? "^}" : "}");
}

/// Where the mark begins that the program has put before a paragraph, with the blanks behind it.
int WrittenWords::FindMarkBefore(int paragraph) const {
  int end = paragraph;
  while (end > 1 && At(end - 1).IsBlank()) --end;
  int mark = end;
  while (mark > 1 && At(mark - 1).kind == Cell::kLetter && At(mark - 1).run.type == kAutoText) {
    --mark;
  }
  return mark < end ? mark : paragraph;
}

WrittenPiece WrittenWords::ParagraphAt(int index) const {
  const int mark = FindMarkBefore(index);
  int end = index;
  while (end > 1 && At(end - 1).IsBlank()) --end;
  const Cell& last = At(std::max(end - 1, 0));
  const int font = At(std::max(mark - 1, 0)).run.font;
  return {
      .kind = WrittenPiece::kParagraph,
      .letters = Excerpt(excerpt_->begin() + mark, excerpt_->begin() + index),
      .font_before = font,
      .font_behind = font,
      .attributes = At(index).attributes,
      .follows_empty_paragraph = index > 0 && At(index - 1).kind == Cell::kParagraph,
      .follows_end = mark == index && last.kind == Cell::kLetter && IsOneOf(last.letter, u".?!")};
}

void WrittenWords::AddAsItStands(CellRange cells, int strokes,
                                 std::vector<WrittenPiece>& pieces) const {
  const auto begin_text = [&](int i) {
    return WrittenPiece{.kind = WrittenPiece::kText, .font_before = At(i).run.font};
  };
  WrittenPiece text = begin_text(cells.first);
  text.entry.strokes = strokes;
  text.begins_paragraph = cells.first > 0 && At(cells.first - 1).kind == Cell::kParagraph;
  const auto add_text = [&](int end) {
    if (text.letters.empty() && text.entry.strokes == 0) return;
    text.font_behind = At(end).run.font;
    for (int i = end; At(i).IsBlank(); ++i) text.blanks_behind += At(i).letter;
    const bool is_deleted = text.letters.empty() && At(end).kind == Cell::kTranslation;
    if (is_deleted) text.attributes = At(end).paragraph->attributes();
    pieces.push_back(std::exchange(text, begin_text(end)));
  };
  int blanks = cells.first;
  if (At(cells.first).kind == Cell::kTranslation) {
    while (blanks > 1 && At(blanks - 1).IsBlank()) --blanks;
  }
  text.blanks_before.assign(excerpt_->begin() + blanks, excerpt_->begin() + cells.first);
  text.font_before_blanks = At(std::max(blanks - 1, 0)).run.font;
  for (int i = cells.first; i < cells.last; ++i) {
    const Cell& cell = At(i);
    if (cell.kind == Cell::kParagraph) {
      WrittenPiece paragraph = ParagraphAt(i);
      if (i > cells.first) {
        text.letters.resize(text.letters.size() -
                            std::min(text.letters.size(), paragraph.letters.size()));
        add_text(i - static_cast<int>(paragraph.letters.size()));
      }
      text = begin_text(i);
      pieces.push_back(std::move(paragraph));
    } else if (cell.kind == Cell::kLetter) {
      if (text.letters.empty()) text.font_before = At(std::max(i - 1, 0)).run.font;
      text.letters.push_back(cell);
    }
  }
  add_text(cells.last);
}

}  // namespace quorvex
