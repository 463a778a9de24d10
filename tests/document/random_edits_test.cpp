// Makes many random edits to a document and to a simple model that keeps one record for each
// letter. QUORVEX_FUZZ_SECONDS gives the test more time.

#include <chrono>
#include <cstdlib>
#include <random>

#include <gmock/gmock.h>

#include "document/editing/delete_range.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/editing/undo.h"
#include "document/eng_doc.h"
#include "document/model/print_command.h"
#include "document/pages/pagination.h"
#include "support/scripted_prompts.h"

namespace quorvex {
namespace {

constexpr int kEditsPerRound = 500;

/// The record of a letter. In each round every letter is a different character, so it can be found
/// again wherever it goes.
struct Letter {
  int type = 0;
  int font = 0;
  int first_stroke = 0;  ///< 0 if it has none of its own
  int strokes = 0;

  bool IsStill(const Letter& known) const {
    return type == known.type && font == known.font &&
           (known.strokes == 0 || (first_stroke == known.first_stroke && strokes == known.strokes));
  }
};

using PlainParagraphs = std::vector<std::u16string>;

class RandomEdits {
 public:
  explicit RandomEdits(unsigned seed) : random_(seed) {
    for (int i = 0; i < 8; ++i) places_.push_back({CDocHandle(document_), 0});
    for (int i = 0; i < 5; ++i) AppendTranslation();
  }

  void Run() {
    for (int i = 0; i < kEditsPerRound && !testing::Test::HasFailure(); ++i) {
      if (!steps_.empty() && Below(6) == 0) {
        Undo();
      } else {
        Edit();
      }
      if (i % 100 == 0) ComparePages();
      if (Below(3) == 0) MovePlace();
    }
    while (!steps_.empty() && !testing::Test::HasFailure()) Undo();
  }

 private:
  struct Step {
    std::unique_ptr<CUndo> undo;
    std::vector<ParagraphContent> before;
    PlainParagraphs text;
  };
  struct Place {
    CDocHandle at;
    char16_t letter;  ///< 0 at the end of a paragraph
  };

  int Below(int limit) { return static_cast<int>(random_() % limit); }

  CDocHandle RandomPlace(int* paragraph = nullptr, int* index = nullptr) {
    const int wanted = Below(static_cast<int>(text_.size()));
    const int letter = Below(static_cast<int>(text_[wanted].size()) + 1);
    CDocHandle at(document_);
    for (int i = 0; i < wanted; ++i) at.StepParagraph(true);
    at.SkipToTextChar();
    for (int i = 0; i < letter; ++i) at.SetCharIndex(at.GetParagraph().text().NextText(at.index()));
    if (paragraph) *paragraph = wanted;
    if (index) *index = letter;
    return at;
  }

  std::u16string NewLetters(int count) {
    std::u16string letters;
    while (count-- > 0) {
      if (next_letter_ == u'|') ++next_letter_;  // would make a command an index item
      letters += next_letter_++;
    }
    return letters;
  }

  void MovePlace() {
    Place& place = places_[Below(static_cast<int>(places_.size()))];
    place.at = RandomPlace();
    place.letter = place.at.IsAtParagraphEnd() ? 0 : place.at.GetChar();
  }

  // Edits, each made to the document and to the plain text
  // ------------------------------------------

  void Edit() {
    int paragraph = 0;
    int index = 0;
    CDocHandle at = RandomPlace(&paragraph, &index);
    Step step{std::make_unique<CUndo>(at), document_.GetParagraphs(), text_};
    {
      const auto recording = step.undo->Record();
      switch (Below(10)) {
        case 0:
        case 1:
          AppendTranslation();
          break;
        case 2:
        case 3:
          Insert(at, paragraph, index);
          break;
        case 4:
        case 5: {
          const int count = 1 + Below(6);
          DeleteChars(at, count);
          text_[paragraph].erase(std::min<std::size_t>(index, text_[paragraph].size()), count);
          break;
        }
        case 6:
          ForgetCutTranslation(text_[paragraph], index);
          SplitParagraph(at);
          text_.insert(text_.begin() + paragraph + 1, text_[paragraph].substr(index));
          text_[paragraph].resize(index);
          break;
        case 7:
          JoinWithPreviousParagraph(at, Below(2) == 0);
          if (paragraph > 0) {
            text_[paragraph - 1] += text_[paragraph];
            text_.erase(text_.begin() + paragraph);
          }
          break;
        case 8:
          DeleteUpTo(at, paragraph, index);
          break;
        case 9:
          ChangeAttributes(at, paragraph);
          break;
      }
    }
    steps_.push_back(std::move(step));
    Check();
  }

  void Record(std::u16string_view letters) {
    for (const char16_t letter : letters) known_[letter] = ReadLetters()[letter];
  }

  void AppendTranslation() {
    CDocHandle end(document_);
    end.MoveToDocumentEnd();
    const int strokes = 1 + Below(3);
    for (int i = 0; i < strokes; ++i) {
      ParagraphUnit unit;
      unit.milliseconds = ++next_stroke_;
      end.GetParagraph().AppendUnit(unit);
      if (Below(5) == 0) {
        unit.mark = 1;
        end.GetParagraph().AppendUnit(unit);
      }
    }
    const std::u16string letters = NewLetters(1 + Below(8));
    InsertStrokeCountCode(end, strokes);
    constexpr int kTypes[] = {kPlainText, kPlainText, kUntranslated, kConflict, kRedactedText};
    InsertTypedText(end, letters, kTypes[Below(5)]);
    text_.back() += letters;
    Record(letters);
  }

  void Insert(CDocHandle& at, int paragraph, int index) {
    const std::u16string letters = NewLetters(1 + Below(4));
    const int font = at.GetRunAttributes().font;
    const bool another_font = Below(4) == 0;
    if (another_font) InsertFontCode(at, 1 + Below(20));
    InsertTypedText(at, letters, another_font ? kRedactedText : kTypedText);
    if (another_font) InsertFontCode(at, font);
    text_[paragraph].insert(index, letters);
    Record(letters);
  }

  /// If a translation is cut in two, its strokes stay with the first half.
  void ForgetCutTranslation(std::u16string_view paragraph, int index) {
    if (index == 0) return;
    const std::vector<Letter>& now = ReadLetters();
    const int cut = now[paragraph[index - 1]].first_stroke;
    for (const char16_t letter : paragraph.substr(index)) {
      if (now[letter].first_stroke == cut) known_[letter].strokes = 0;
    }
  }

  void DeleteUpTo(CDocHandle& at, int paragraph, int index) {
    int last = 0;
    int end_index = 0;
    CDocHandle end = RandomPlace(&last, &end_index);
    if (last > paragraph + 3 || !at.IsBefore(end)) return;
    const int strokes_at_end = end.GetStrokeRange().count;
    const int strokes = DeleteRange(at, end);
    if (strokes > 0) {
      InsertStrokeCountCode(at, strokes - strokes_at_end);
      InsertStrokeCountCode(at, strokes_at_end);
    }
    text_[paragraph] = text_[paragraph].substr(0, index) + text_[last].substr(end_index);
    text_.erase(text_.begin() + paragraph + 1, text_.begin() + last + 1);
  }

  void ChangeAttributes(CDocHandle& at, int paragraph) {
    switch (Below(4)) {
      case 0:
        ApplyFormat(at, Below(24));
        break;
      case 1:
        at.GetParagraph().SetSpacing(1 + Below(2));
        break;
      case 2:
        SetTime(at, {{9, 30, static_cast<std::uint8_t>(Below(60)), 0}, at.GetTime().elapsed});
        break;
      case 3:
        const int command = kPageBreak + Below(18);
        // An attachment would go along with its text.
        InsertPrintCommand(at, command == kAttachmentCommand ? int{kPageBreak} : command,
                           Below(30));
        text_.insert(text_.begin() + paragraph, std::u16string());
        break;
    }
  }

  void Undo() {
    Step step = std::move(steps_.back());
    steps_.pop_back();
    const bool changed = step.before != document_.GetParagraphs();
    EXPECT_TRUE(step.undo->Undo() || !changed);
    EXPECT_EQ(document_.GetParagraphs(), step.before);
    text_ = std::move(step.text);
    Check();
  }

  // Comparison
  // --------------------------------------------------------------------------------------

  /// Reads the properties of every letter from the document, in the simplest way. Also checks that
  /// every stroke belongs to some text.
  const std::vector<Letter>& ReadLetters() {
    read_.assign(next_letter_, {});
    for (const CParagraph* paragraph = &document_.GetFirstParagraph(); paragraph;
         paragraph = paragraph->Next()) {
      strokes_.clear();
      for (const ParagraphUnit& unit : paragraph->units().all()) {
        if (unit.IsCounted()) strokes_.push_back(unit.milliseconds);
      }
      Letter now;
      now.font = paragraph->GetFont();
      int first = 0;
      int count = paragraph->GetStrokes();
      const std::u16string& text = paragraph->GetText();
      for (std::size_t i = 0; i < text.size();) {
        if (!IsText(text[i])) {
          const TextCode code = ReadCode(text, i);
          i += code.length;
          if (code.code == kTypeCode) now.type = code.value;
          if (code.code == kFontCode) now.font = code.value;
          if (code.code != kStrokesCode) continue;
          first += count;
          count = std::max(code.value, 1);
          continue;
        }
        now.strokes = count;
        now.first_stroke =
            count > 0 && first < static_cast<int>(strokes_.size()) ? strokes_[first] : 0;
        read_[text[i++]] = now;
      }
      EXPECT_EQ(first + count, static_cast<int>(strokes_.size()));
    }
    return read_;
  }

  void Check() {
    const std::vector<Letter>& letters = ReadLetters();
    const CParagraph* paragraph = &document_.GetFirstParagraph();
    for (const std::u16string& text : text_) {
      ASSERT_TRUE(paragraph);
      ASSERT_EQ(paragraph->GetPlainText(), text);
      for (const char16_t letter : text) {
        if (!letters[letter].IsStill(known_[letter])) {
          FAIL() << "letter " << static_cast<int>(letter)
                 << " has lost its font, its kind or its strokes";
        }
      }
      paragraph = paragraph->Next();
    }
    ASSERT_FALSE(paragraph);

    for (Place& place : places_) {
      const bool alive = place.letter != 0 && std::ranges::any_of(text_, [&](const auto& text) {
                           return text.find(place.letter) != std::u16string::npos;
                         });
      if (alive) {
        ASSERT_EQ(place.at.GetChar(), place.letter);
      }
      place.letter =
          IsText(place.at.GetChar()) && !place.at.IsAtParagraphEnd() ? place.at.GetChar() : 0;
    }
  }

  /// Pages are counted along with the edits. The result must be the same as counting them from the
  /// start.
  void ComparePages() {
    CEngDoc fresh;
    fresh.SetParagraphs(document_.GetParagraphs());
    const CParagraph* expected = &fresh.GetFirstParagraph();
    for (const CParagraph* paragraph = &document_.GetFirstParagraph(); paragraph;
         paragraph = paragraph->Next(), expected = expected->Next()) {
      const int index = Below(paragraph->GetTextLength() + 1);
      ASSERT_EQ(document_.pagination().GetPosition(*paragraph, index),
                fresh.pagination().GetPosition(*expected, index));
    }
  }

  std::mt19937 random_;
  CEngDoc document_;
  PlainParagraphs text_{1};
  std::vector<Letter> known_ = std::vector<Letter>(0x10000);
  std::vector<Letter> read_;
  std::vector<int> strokes_;
  std::vector<Place> places_;
  std::vector<Step> steps_;
  char16_t next_letter_ = u'0';
  int next_stroke_ = 0;
};

TEST(RandomEdits, KeepEveryLetterPositionAndStroke) {
  using namespace std::chrono_literals;
  const char* const seconds = std::getenv("QUORVEX_FUZZ_SECONDS");
  const auto end = std::chrono::steady_clock::now() + 1s * (seconds ? std::atoi(seconds) : 3);
  ScriptedPrompts prompts;
  for (unsigned round = 0; std::chrono::steady_clock::now() < end && !HasFailure(); ++round) {
    SCOPED_TRACE(round);
    RandomEdits(round).Run();
  }
}

}  // namespace
}  // namespace quorvex
