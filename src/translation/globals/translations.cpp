#include "translation/globals/translations.h"

#include <algorithm>
#include <functional>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/entry_pieces.h"
#include "document/eng_doc.h"
#include "document/job/source_entries.h"
#include "translation/entries/entry_command.h"

namespace quorvex {

namespace {

int EndFrom(const CParagraph& paragraph, int index) {
  const int code = paragraph.text().FindCode(index, kStrokesCode);
  return code == -1 ? paragraph.GetTextLength() : code;
}

Translation Beginning(CParagraph& paragraph, int start) {
  return {&paragraph, start, EndFrom(paragraph, start + 1), paragraph.GetStrokeNumberAt(start)};
}

/// The last translation that begins at the index or before it, also in earlier paragraphs.
std::optional<Translation> FindBackward(CParagraph* paragraph, int index) {
  for (; paragraph; paragraph = paragraph->Previous(), index = CParagraph::kEverything) {
    const std::size_t code =
        index < 0 ? std::u16string::npos
                  : paragraph->GetText().rfind(kStrokesCode, static_cast<std::size_t>(index));
    if (code != std::u16string::npos) return Beginning(*paragraph, static_cast<int>(code));
    if (paragraph->GetStrokes() != 0) return Beginning(*paragraph, -1);
  }
  return {};
}

int TypeAt(const CParagraph& paragraph, int index) {
  return paragraph.GetRunAttributesAt(index).type;
}

/// The first character between two indexes that passes the test; `end` when none does.
template <typename Test>
int FindCharacter(const CParagraph& paragraph, int start, int end, Test test) {
  const CodedText& text = paragraph.text();
  for (int i = text.SkipCodes(std::max(start, 0)); i < end; i = text.NextText(i)) {
    if (test(i)) return i;
  }
  return end;
}

int FindAddedText(const CParagraph& paragraph, int start, int end) {
  return FindCharacter(paragraph, start, end, [&](int i) {
    const int type = TypeAt(paragraph, i);
    return IsTyped(type) || type == kAutoText;
  });
}

/// Whether an ending stands behind these words, which may have changed them.
bool HasEnding(const Translation& words) {
  const CodedText& text = words.paragraph->text();
  const int last = text.PreviousText(words.end);
  const int next = text.SkipCodes(words.end);
  return last != -1 && next < text.size() && IsLetter(text.At(last)) && IsLetter(text.At(next));
}

/// The letters that an entry writes. Nothing where its text can't tell that: it may end in another
/// paragraph, or as a part of a number.
std::optional<std::string> ReadEntryLetters(const CEngDoc& document, const std::string& entry) {
  std::string letters;
  EntryPieces pieces(entry, document.user());
  while (const std::optional<EntryPiece> piece = pieces.Next()) {
    if (std::ranges::any_of(piece->text, IsDigitChar)) return {};
    if (!piece->is_command) {
      letters += LettersAlone(piece->text);
      continue;
    }
    const CTranEntry unit = ReadEntryCommand(piece->text, document);
    const bool begins_paragraph = unit.IsParagraph() || unit.code == TranCode::kPrintCommand;
    if (unit.IsInclusion() || (begins_paragraph && !letters.empty())) return {};
    if (unit.WritesWord()) letters += LettersAlone(unit.text);
  }
  return letters;
}

/// Whether the letters are some of the others, in their order.
bool AreAmong(std::string_view letters, std::string_view others) {
  for (const char c : others) {
    if (!letters.empty() && letters.front() == c) letters.remove_prefix(1);
  }
  return letters.empty();
}

/// Whether some letters are gone of all that the strokes are known to have been translated to: then
/// somebody has corrected the words. Redacted ones were corrected before if they differ at all:
/// what was typed there looks like theirs. Where digits or an ending have had a part in the text,
/// nobody can tell.
bool HasLostLetters(CEngDoc& document, const Translation& words) {
  const SourceEntries* const written = document.Find<SourceEntries>();
  const CParagraph& paragraph = *words.paragraph;
  const int start = std::max(words.start, 0);
  const auto is_redacted = [&](int i) { return TypeAt(paragraph, i) == kRedactedText; };
  const bool is_hidden = FindCharacter(paragraph, start, words.end, is_redacted) != words.end;
  const int type = TypeAt(paragraph, paragraph.text().SkipCodes(start));
  if (!written || (!is_hidden && type != kPlainText)) return false;
  const std::string text =
      WStringToStdString(is_hidden ? paragraph.GetPlainText(start, words.end)
                                   : GetPlainText(StretchOf(document, words, words)));
  const std::string letters = LettersAlone(text);
  if (letters.empty() || std::ranges::any_of(text, IsDigitChar) || HasEnding(words)) return false;

  DixEntry outline;
  AppendStrokes(words, outline);
  std::string steno;
  for (std::size_t i = 0; i < StrokeCount(outline.key); ++i) {
    steno += StrokeText(outline.GetLayout(), KeysAt(outline.key, i));
  }
  if (LettersAlone(steno) == letters) return false;
  bool is_known = false;
  for (const SourceEntry& entry : written->all()) {
    if (entry.key != outline.key || entry.layout != outline.GetLayout()) continue;
    for (const std::string& choice : SplitString(entry.text, '\\')) {
      const std::optional<std::string> known = ReadEntryLetters(document, choice);
      if (known ? *known == letters : is_hidden) return false;
      is_known = is_known || is_hidden || (known && AreAmong(letters, *known));
    }
  }
  return is_known;
}

/// Whether the text is what the entry writes, by its letters or as its only mark.
bool IsTextOf(const CEngDoc& document, const std::string& text, const std::string& entry) {
  const std::string letters = LettersAlone(text);
  return letters.empty() ? entry == '{' + text + '}' : ReadEntryLetters(document, entry) == letters;
}

bool HasOwnWords(const CParagraph& paragraph, int start, int end) {
  return end != FindCharacter(paragraph, start, end, [&](int i) {
           const int type = TypeAt(paragraph, i);
           return !IsSpaceOrLockspace(paragraph.GetCharAt(i)) && !IsTyped(type) &&
                  type != kAutoText;
         });
}

/// An entry such as "yes{N}sir" goes on in a paragraph that has no strokes of its own for it.
/// Transcripts that were included look alike, but have no strokes at all.
bool GoesOnIn(const CParagraph* next) {
  return next && next->GetStrokes() == 0 && next->CountEntries() != 0 && !next->IsPrintCommand() &&
         HasOwnWords(*next, 0, FindAddedText(*next, 0, EndFrom(*next, 0)));
}

/// Whether an entry that the strokes are known to have been translated to has such a command.
bool HasCommand(const CEngDoc& document, const Translation& words,
                const std::function<bool(const CTranEntry&)>& is_wanted) {
  const SourceEntries* const written = document.Find<SourceEntries>();
  if (!written) return false;
  DixEntry outline;
  AppendStrokes(words, outline);
  return std::ranges::any_of(written->all(), [&](const SourceEntry& entry) {
    if (entry.key != outline.key || entry.layout != outline.GetLayout()) return false;
    EntryPieces pieces(entry.text, document.user());
    while (const std::optional<EntryPiece> piece = pieces.Next()) {
      if (piece->is_command && is_wanted(ReadEntryCommand(piece->text, document))) return true;
    }
    return false;
  });
}

}  // namespace

bool Translation::IsVisible() const {
  return BeginsParagraph() || HasOwnWords(*paragraph, start, end);
}

std::optional<Translation> TranslationAt(const CDocHandle& at) {
  const int index = at.GetCharIndex();
  return FindBackward(at.paragraph(),
                      index < 0 ? index : at.GetParagraph().text().SkipCodes(index));
}

std::optional<Translation> TranslationBefore(const CDocHandle& at) {
  if (at.IsBeforeParagraphStart()) {
    return FindBackward(at.GetParagraph().Previous(), CParagraph::kEverything);
  }
  return FindBackward(at.paragraph(), at.GetParagraph().text().PreviousText(at.GetCharIndex()));
}

std::optional<Translation> FindTranslation(CParagraph& paragraph, int index) {
  if (index < 0 && paragraph.GetStrokes() != 0) return Beginning(paragraph, -1);
  const int code = paragraph.text().FindCode(std::max(index, 0), kStrokesCode);
  if (code == -1) return {};
  return Beginning(paragraph, code);
}

Translation TranslationOfStroke(CParagraph* paragraph, int stroke) {
  while (stroke >= paragraph->CountEntries() && paragraph->Next()) {
    stroke -= paragraph->CountEntries();
    paragraph = paragraph->Next();
  }
  std::optional<Translation> found = FindTranslation(*paragraph, -1);
  while (found && found->strokes.end() <= stroke) {
    const auto next = FindTranslation(*paragraph, found->end);
    if (!next) break;
    found = next;
  }
  return found.value_or(Translation{paragraph, -1, 0, {}});
}

std::optional<Translation> NextTranslation(const Translation& translation) {
  std::optional<Translation> next = FindTranslation(*translation.paragraph, translation.end);
  for (CParagraph* later = translation.paragraph->Next(); later && !next; later = later->Next()) {
    next = FindTranslation(*later, -1);
  }
  return next;
}

std::optional<Translation> PreviousTranslation(const Translation& translation) {
  if (!translation.BeginsParagraph())
    return FindBackward(translation.paragraph, translation.start - 1);
  return FindBackward(translation.paragraph->Previous(), CParagraph::kEverything);
}

Translation FirstEntry(const CEngDoc& document, Translation translation) {
  const SourceEntries* const written = document.Find<SourceEntries>();
  const bool has_words = !translation.BeginsParagraph() &&
                         HasOwnWords(*translation.paragraph, translation.start, translation.end);
  if (!written || has_words || translation.strokes.count < 2) return translation;
  DixEntry outline;
  AppendStrokes(translation, outline);
  const SourceEntry* entry = written->FindLongest(outline.key, outline.GetLayout());
  if (!entry) entry = written->FindGuess(outline.key.substr(0, kKeyBytes), outline.GetLayout());
  if (entry) translation.strokes.count = static_cast<int>(StrokeCount(entry->key));
  return translation;
}

std::optional<Translation> NextEntry(const CEngDoc& document, const Translation& entry) {
  const int next = entry.strokes.end();
  const int left = entry.paragraph->GetStrokeNumberAt(entry.start).end() - next;
  if (left > 0) {
    return FirstEntry(document, {entry.paragraph, entry.start, entry.end, {next, left}});
  }
  const std::optional<Translation> translation = NextTranslation(entry);
  return translation ? std::optional(FirstEntry(document, *translation)) : std::nullopt;
}

std::optional<MarkedWords> FindMarkedWords(const CEngDoc& document, const Translation& words) {
  const SourceEntries* const written = document.Find<SourceEntries>();
  const CParagraph& paragraph = *words.paragraph;
  const int start = std::max(words.start, 0);
  const auto is_edited = [&](int i) { return TypeAt(paragraph, i) == kEditedText; };
  const int end = FindCharacter(paragraph, start, words.end, [&](int i) {
    return !is_edited(i) && !IsStrokeText(TypeAt(paragraph, i));
  });
  if (!written || FindCharacter(paragraph, start, end, is_edited) == end) return {};
  // Whole words are marked. Who mends one may only type a letter of it.
  const CodedText& letters = paragraph.text();
  const auto is_typed_into = [&](int i) {
    const int next = letters.NextText(i);
    return next < end && AreOfOneWord(letters.At(i), letters.At(next)) &&
           is_edited(i) != is_edited(next);
  };
  if (FindCharacter(paragraph, start, end, is_typed_into) != end) return {};
  const std::string text = TrimBlanks(WStringToStdString(paragraph.GetPlainText(start, end)));
  if (text.empty()) return {};
  DixEntry outline;
  AppendStrokes(words, outline);
  for (const SourceEntry& entry : written->all()) {
    // Of the strokes that begin a paragraph, the last ones have written its first words.
    const bool is_theirs =
        words.BeginsParagraph() ? outline.key.ends_with(entry.key) : outline.key == entry.key;
    if (!is_theirs || entry.layout != outline.GetLayout()) continue;
    const std::vector<std::string> choices = SplitString(entry.text, '\\');
    const auto choice = std::ranges::find_if(
        choices, [&](const std::string& each) { return IsTextOf(document, text, each); });
    if (choice == choices.end()) continue;
    MarkedWords marked{end, entry.is_guess       ? kUntranslated
                            : choices.size() > 1 ? kAutoSelected
                                                 : kPlainText};
    // The mark that the program has put behind them isn't theirs.
    const bool has_other_mark = IsOneOf(StdStringToWString(text).back(), u".?!") &&
                                choice->find(text.back()) == choice->npos;
    for (int i = end; has_other_mark && !IsWordChar(letters.At(i = letters.PreviousText(i)));) {
      marked.end = i;
    }
    return marked;
  }
  return {};
}

bool AreVisible(const CEngDoc& document, const Translation& words) {
  return words.IsVisible() || FindMarkedWords(document, words);
}

void AppendStrokes(const Translation& translation, DixEntry& entry) {
  const int end = std::min(translation.strokes.end(), translation.paragraph->CountEntries());
  for (int stroke = translation.strokes.first; stroke < end; ++stroke) {
    entry.AppendStroke(translation.paragraph->GetStrokeUnit(stroke).ToStroke().stroke);
  }
}

Stretch StretchOf(CEngDoc& document, const Translation& first, const Translation& last) {
  CParagraph* paragraph = last.paragraph;
  const std::optional<MarkedWords> marked = FindMarkedWords(document, last);
  int end = FindAddedText(*paragraph, marked ? marked->end : last.start, last.end);
  const bool reaches_break = last.end == paragraph->GetTextLength() &&
                             (end == last.end || TypeAt(*paragraph, end) == kAutoText);
  if (reaches_break && GoesOnIn(paragraph->Next())) {
    paragraph = paragraph->Next();
    end = FindAddedText(*paragraph, 0, EndFrom(*paragraph, 0));
  }
  return {CDocHandle(document, *first.paragraph, first.start),
          CDocHandle(document, *paragraph, end)};
}

std::u16string GetPlainText(const Stretch& stretch) {
  const CParagraph* paragraph = stretch.start.paragraph();
  int from = std::max(stretch.start.index(), 0);
  std::u16string text;
  for (; paragraph != stretch.end.paragraph(); paragraph = paragraph->Next(), from = 0) {
    text += paragraph->GetPlainText(from) + u'\n';
  }
  return text + paragraph->GetPlainText(from, std::max(stretch.end.index(), from));
}

bool HoldsTextType(const Stretch& stretch, int type) {
  for (const CParagraph* paragraph = stretch.start.paragraph();; paragraph = paragraph->Next()) {
    const bool is_last = paragraph == stretch.end.paragraph();
    const int start = paragraph == stretch.start.paragraph() ? stretch.start.GetCharIndex() : 0;
    const int end = is_last ? stretch.end.GetCharIndex() : paragraph->GetTextLength();
    const auto is_of_type = [&](int i) { return TypeAt(*paragraph, i) == type; };
    if (FindCharacter(*paragraph, start, end, is_of_type) != end) return true;
    if (is_last || !paragraph->Next()) return false;
  }
}

bool IsTypedAt(const CDocHandle& at) {
  const int type = at.GetTextType();
  if (type != kEditedText) return IsTyped(type);
  const std::optional<Translation> words = TranslationAt(at);
  if (!words || words->paragraph != at.paragraph()) return true;
  const std::optional<MarkedWords> marked = FindMarkedWords(at.GetDocument(), *words);
  return !marked || marked->end <= at.index();
}

bool HoldsTyped(const Stretch& stretch) {
  CEngDoc& document = stretch.start.GetDocument();
  for (CParagraph* paragraph = stretch.start.paragraph(); paragraph;
       paragraph = paragraph->Next()) {
    const bool is_last = paragraph == stretch.end.paragraph();
    const int start = paragraph == stretch.start.paragraph() ? stretch.start.GetCharIndex() : 0;
    const int end = is_last ? stretch.end.GetCharIndex() : paragraph->GetTextLength();
    const auto is_typed = [&](int i) { return IsTypedAt({document, *paragraph, i}); };
    if (FindCharacter(*paragraph, start, end, is_typed) != end) return true;
    if (is_last) break;
  }
  return false;
}

bool IsSpelled(CEngDoc& document, const Translation& words) {
  const SourceEntries* const written = document.Find<SourceEntries>();
  if (!written || words.strokes.count != 1) return false;
  const ParagraphUnit stroke = words.paragraph->GetStrokeUnit(words.strokes.first);
  return written->FindSpelled(KeyBytes(stroke.keys), stroke.layout, [&] {
    const Stretch own = StretchOf(document, words, words);
    // Steno that no dictionary had may look like spelled letters.
    const bool is_steno = HoldsTextType(own, kUntranslated);
    return is_steno ? std::string() : WStringToStdString(GetPlainText(own));
  });
}

bool IsInclusion(const CEngDoc& document, const Translation& words) {
  return !words.IsVisible() &&
         HasCommand(document, words, [](const CTranEntry& unit) { return unit.IsInclusion(); });
}

bool MayShowElsewhere(const CEngDoc& document, const Translation& words) {
  const auto shows_elsewhere = [](const CTranEntry& unit) {
    return unit.IsInclusion() || unit.IsParagraph() || unit.code == TranCode::kPrintCommand;
  };
  if (HasCommand(document, words, shows_elsewhere)) return true;
  const SourceEntries* const written = document.Find<SourceEntries>();
  if (!written || words.strokes.count != 1) return false;
  const ParagraphUnit stroke = words.paragraph->GetStrokeUnit(words.strokes.first);
  const SourceEntry* const guess = written->FindGuess(KeyBytes(stroke.keys), stroke.layout);
  return guess && guess->text.starts_with('{');
}

std::optional<std::u16string> ReadOwnWords(CEngDoc& document, const Translation& first,
                                           const Translation& last) {
  if (IsCorrectedByHand(document, first, last)) return {};
  std::u16string text = GetPlainText(StretchOf(document, first, last));
  text.resize(text.find_last_not_of(u' ') + 1);
  return text;
}

bool IsCorrectedByHand(CEngDoc& document, const Translation& first, const Translation& last) {
  const Stretch stretch = StretchOf(document, first, last);
  if (HoldsTyped(stretch)) return true;
  for (std::optional<Translation> each = first; each; each = NextTranslation(*each)) {
    if (HasLostLetters(document, *each)) return true;
    if (each->paragraph == last.paragraph && each->start == last.start) break;
  }
  const CParagraph& end = stretch.end.GetParagraph();
  const int own_end = &end == last.paragraph ? last.end : EndFrom(end, 0);
  const bool is_cut_in_two = HasOwnWords(end, stretch.end.GetCharIndex(), own_end);
  // Letters that are typed at the start of a word stand in front of its strokes code.
  const CodedText& text = first.paragraph->text();
  const int before = first.BeginsParagraph() ? -1 : text.PreviousText(first.start);
  const bool begins_typed = before != -1 && IsTypedAt({document, *first.paragraph, before}) &&
                            IsLetter(text.At(before)) &&
                            IsLetter(text.At(text.SkipCodes(first.start)));
  return is_cut_in_two || begins_typed;
}

}  // namespace quorvex
