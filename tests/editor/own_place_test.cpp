// Whatever is inserted into a transcript must leave everybody else's words as they are. Each random
// test runs for a second; QUORVEX_FUZZ_SECONDS gives them more time.

#include <chrono>
#include <cstdlib>
#include <random>

#include <gmock/gmock.h>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/editing/paragraph_style.h"
#include "document/model/print_command.h"
#include "document/transcript_fixture.h"
#include "editor/blocks/block_files.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/blocks/marking.h"
#include "editor/keyboard.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

/// A character with all of its properties. The end of a paragraph counts as one too.
struct Sign {
  char16_t character = 0;
  int type = 0;
  int font = 0;
  int first_stroke = 0;
  int strokes = 0;
  int format = 0;
  std::u16string label;

  bool operator==(const Sign&) const = default;
};
using Signs = std::vector<Sign>;

void PrintTo(const Sign& sign, std::ostream* out) {
  *out << WStringToStdString(std::u16string(1, sign.character)) << '/' << sign.type << '/'
       << sign.font << '/' << sign.first_stroke << '+' << sign.strokes << '/' << sign.format
       << WStringToStdString(sign.label);
}

Signs ReadSigns(const CEngDoc& document) {
  Signs signs;
  for (const CParagraph* p = &document.GetFirstParagraph(); p; p = p->Next()) {
    const Sign speaker{.format = p->GetFormat(), .label = document.GetPghLabel(p->GetLabel())};
    for (int i = p->text().SkipCodes(0); i < p->GetTextLength(); i = p->text().NextText(i)) {
      Sign sign = speaker;
      sign.character = p->GetCharAt(i);
      sign.type = p->GetRunAttributesAt(i).type;
      sign.font = p->GetRunAttributesAt(i).font;
      const StrokeRange range = p->GetStrokeNumberAt(i);
      sign.strokes = range.count;
      if (range.count > 0) {
        sign.first_stroke = p->GetUnit(p->FindEntryStart(range.first)).milliseconds;
      }
      signs.push_back(sign);
    }
    signs.push_back(speaker);
  }
  return signs;
}

std::string TextOfSigns(const Signs& signs) {
  std::u16string text;
  for (const Sign& sign : signs) {
    const char16_t c = sign.character;
    text += c == 0 ? u'|' : c == kLockSpace ? u'~' : c;
  }
  return WStringToStdString(text);
}

class OwnPlace : public TranscriptFiles {
 protected:
  OwnPlace() {
    user.settings.edit.insert_mode = true;
    user.settings.edit.autocap = false;
  }

  unsigned Below(std::size_t limit) { return static_cast<unsigned>(random_() % limit); }

  std::string RandomWords(bool in_paragraph) {
    constexpr const char* kWords[] = {"red", "cat", "The", "I",          "Mr.", "dog",  "plan",
                                      "yes", "sir", "fog", "up-to-date", "B",   "don't"};
    constexpr const char* kRuns[] = {"[un]",    "[con]", "[txt]",   "[txt]",   "[font1]",
                                     "[font2]", "[txt]", "[font0]", "[redact]"};
    constexpr const char* kGaps[] = {" ", " ", " ", " ", ", ", ".  ", "?  ", "~", "  "};
    std::string text;
    for (unsigned left = Below(7); left > 0; --left) {
      const bool is_typed = Below(5) == 0;
      if (is_typed) {
        text += "[type]";
      } else {
        if (Below(3) == 0) text += kRuns[Below(std::size(kRuns))];
        text += '<' + std::to_string(1 + Below(3)) + '>';
      }
      text += kWords[Below(std::size(kWords))];
      if (is_typed) text += "[txt]";
      if (left > 1 || Below(3) == 0) text += kGaps[Below(std::size(kGaps))];
    }
    return in_paragraph && Below(8) == 0 ? "(2)" + text : text;
  }

  std::shared_ptr<Keyboard> RandomTranscript() {
    std::string text = RandomWords(true);
    for (unsigned more = Below(4); more > 0; --more) text += '\n' + RandomWords(true);
    auto keyboard = std::make_shared<Keyboard>(text);
    CEngDoc& document = keyboard->document();
    for (const int height : {-20, -30}) {
      FontEntry font;
      font.height = height;
      document.EditHeader().fonts.push_back(font);
    }
    for (CDocHandle at(document);;) {
      ApplyFormat(at, static_cast<int>(Below(12)));
      if (Below(8) == 0) MakePrintCommand(at, Below(2) == 0 ? kPageBreak : kCommentCommand);
      if (!at.StepParagraph(true)) break;
    }
    return keyboard;
  }

  /// A random place between two characters, or before the start of a paragraph.
  CDocHandle RandomPlace(CEngDoc& document) {
    CDocHandle at(document);
    for (unsigned steps = Below(80); steps > 0; --steps) {
      if (!at.MoveChars(1)) at.MoveToDocumentStart();
    }
    at.SkipToTextChar();
    if (at.IsAtParagraphTextStart() && Below(3) == 0) at.SetBeforeParagraphStart();
    return at;
  }

  /// The number of signs before a place.
  static std::size_t CountBefore(const CDocHandle& at) {
    std::size_t count = 0;
    for (const CParagraph* p = at.GetParagraph().Previous(); p; p = p->Previous()) {
      count += p->GetPlainText().size() + 1;
    }
    return count + at.GetParagraph().GetPlainText(0, std::max(at.index(), 0)).size();
  }

  /// A block copied from another transcript, and its text with "|" between paragraphs.
  struct Block {
    ClipboardBlock copied;
    std::string text;
    bool has_paragraphs = false;
  };
  Block RandomBlock(Keyboard& from) {
    EditSession& edit = from.edit;
    edit.block.Set(RandomPlace(from.document()), RandomPlace(from.document()));
    Block block;
    if (edit.block.IsEmpty()) return block;
    const Signs signs = ReadSigns(from.document());
    const std::size_t start = CountBefore(edit.block.start());
    block.text =
        TextOfSigns({signs.begin() + start, signs.begin() + CountBefore(edit.block.end())});
    if (edit.block.EndsBeforeParagraph()) block.text.pop_back();
    block.has_paragraphs =
        block.text.find('|') != std::string::npos || edit.block.TakesFirstLabel();
    CopyBlock(edit, [&](const ClipboardBlock& copied) {
      block.copied = copied;
      return true;
    });
    return block;
  }

  /// The text without breaks and blanks at its ends, which depend on the place where it is
  /// inserted.
  static std::string Trimmed(std::string text) {
    const auto first = text.find_first_not_of("| ~");
    if (first == std::string::npos) return {};
    return text.substr(first, text.find_last_not_of("| ~") + 1 - first);
  }

  /// Checks that everything before and behind the place is unchanged, and that the text is between
  /// them.
  void Compare(const Signs& before, std::size_t place, const Signs& now, const std::string& text,
               bool makes_paragraphs) {
    const auto same = [](const Sign& a, const Sign& b) { return a == b; };
    const bool is_empty_paragraph = place == 0 || before[place - 1].character == 0;
    const bool is_last = place + 1 == before.size();
    if (makes_paragraphs && before[place].character == 0 && (!is_empty_paragraph || is_last)) {
      ++place;  // it begins behind this paragraph
    }
    for (std::size_t i = 0; i < place; ++i)
      ASSERT_PRED2(same, now[i], before[i]) << "before, " << i;
    std::size_t behind = before.size() - place;
    const int cut =
        place > 0 && before[place - 1].character != 0 ? before[place - 1].first_stroke : 0;
    if (makes_paragraphs) {
      while (behind > 1 && IsSpaceOrLockspace(before[before.size() - behind].character)) --behind;
    }
    ASSERT_GE(now.size(), place + behind);
    for (std::size_t i = 1; i <= behind; ++i) {
      Sign known = before[before.size() - i];
      Sign found = now[now.size() - i];
      // If a translation is cut in two, its second half has no strokes of its own any more. Like
      // typed text, it belongs to what is in front of it, which is new.
      if (known.strokes == 0 || known.first_stroke == cut) {
        known.first_stroke = found.first_stroke = known.strokes = found.strokes = 0;
      }
      ASSERT_PRED2(same, found, known) << "behind, " << i;
    }
    const std::string put_in =
        TextOfSigns({now.begin() + place, now.end() - static_cast<std::ptrdiff_t>(behind)});
    if (makes_paragraphs) {
      EXPECT_EQ(Trimmed(put_in), Trimmed(text));
      if (behind > 1 && !Trimmed(text).empty()) {
        EXPECT_TRUE(put_in.ends_with(' ') || put_in.ends_with('~') || put_in.ends_with('|'))
            << put_in;
      }
    } else {
      EXPECT_EQ(put_in, text);
    }
  }

  /// Inserts something at the cursor, checks the result, and undoes it.
  void PutIn(Keyboard& to, const std::string& text, bool makes_paragraphs,
             const std::function<void()>& put) {
    SCOPED_TRACE('"' + text + "\" into\n" + ToMarkup(to.document(), &to.edit.cursor));
    const std::size_t place = CountBefore(to.edit.cursor);
    const Signs before = ReadSigns(to.document());
    const auto content = to.Content();
    put();
    // In an empty transcript there are no words to compare, and its only paragraph becomes the
    // first of the new ones.
    if (before.size() > 1) {
      Compare(before, place, ReadSigns(to.document()), text, makes_paragraphs);
    }
    if (HasFailure()) ADD_FAILURE() << "gives\n" << ToMarkup(to.document(), &to.edit.cursor);
    while (to.Content() != content && to.edit.Undo()) {
    }
    EXPECT_EQ(to.Content(), content);
  }

  void ForRandomRuns(const std::function<void()>& run) {
    const char* const seconds = std::getenv("QUORVEX_FUZZ_SECONDS");
    const auto end = std::chrono::steady_clock::now() + 1s * (seconds ? std::atoi(seconds) : 1);
    unsigned runs = 0;
    for (; std::chrono::steady_clock::now() < end && !HasFailure(); ++runs) {
      SCOPED_TRACE(runs);
      random_.seed(runs);
      run();
    }
    RecordProperty("runs", static_cast<int>(runs));
  }

  std::mt19937 random_;
};

TEST_F(OwnPlace, OfABlock) {
  ForRandomRuns([&] {
    user.settings.document.default_pgh = static_cast<int>(Below(8));
    const auto from = RandomTranscript();
    const auto to = Below(2) == 0 ? from : RandomTranscript();
    const auto content = to->Content();
    const Block block = RandomBlock(*from);
    if (block.text.empty()) return;
    if (Below(3) == 0) DeleteBlock(from->edit);  // the block is moved instead of copied
    to->edit.ClearBlock();
    to->edit.cursor = RandomPlace(to->document());
    PutIn(*to, block.text, block.has_paragraphs, [&] { PasteBlock(to->edit, block.copied); });
    to->edit.Undo();
    EXPECT_EQ(to->Content(), content);
  });
}

TEST_F(OwnPlace, OfAFile) {
  const auto file = folder / "part.qvx";
  ForRandomRuns([&] {
    std::filesystem::remove(file);
    const auto from = RandomTranscript();
    from->document().SetPath(folder / "day.qvx");  // which the block names as its job
    from->edit.block.Set(RandomPlace(from->document()), RandomPlace(from->document()));
    if (from->edit.block.IsEmpty() || !WriteBlock(from->edit, file, false)) return;
    Lease stored = registry.transcripts.Open(file);
    Signs part = ReadSigns(*stored);
    part.pop_back();
    const bool has_paragraphs =
        stored->GetParagraphCount() > 1 ||
        stored->GetFirstParagraph().GetFormat() != user.settings.document.default_pgh;
    registry.transcripts.Close(stored);
    const auto to = RandomTranscript();
    to->edit.cursor = RandomPlace(to->document());
    PutIn(*to, TextOfSigns(part), has_paragraphs, [&] { ReadBlock(to->edit, file); });
  });
}

TEST_F(OwnPlace, OfTextFromOtherPrograms) {
  constexpr struct {
    const char* text;
    const char* pasted;
  } kTexts[] = {{"big ", "big "},          {"one\r\ntwo", "one|two"},   {"one\ntwo\n", "one|two|"},
                {"\nbig", "|big"},         {"one\vtwo", "one|two"},     {"one\rtwo", "one|two"},
                {"No.\xa0Six", "No.~Six"}, {"a {name} b", "a {name} b"}};
  ForRandomRuns([&] {
    const auto to = RandomTranscript();
    CDocHandle& at = to->edit.cursor;
    at = RandomPlace(to->document());
    // At the start of such a paragraph, the inserted text can't be told from what its strokes have
    // written.
    if (at.GetTextType() == kRedactedText) return;
    if (at.GetParagraphStrokes() > 0 && at.GetStrokeRange().first == 0) return;
    ApplyFormat(at, kSpeakerContinuation);  // the same speaker goes on behind a new paragraph
    const auto& [text, pasted] = kTexts[Below(std::size(kTexts))];
    PutIn(*to, pasted, false, [&] { PasteBlock(to->edit, {.text = StdStringToWString(text)}); });
  });
}

TEST_F(OwnPlace, OfTypedWords) {
  constexpr const char* kTyped[] = {"big ", " big",        "x",       " big red ", "sir, the ",
                                    " ",    "word.  Next", "and/or ", "up-to-date"};
  ForRandomRuns([&] {
    const auto to = RandomTranscript();
    to->edit.cursor = RandomPlace(to->document());
    if (to->edit.cursor.IsBeforeParagraphStart()) return;  // nothing can be typed there
    const std::string typed = kTyped[Below(std::size(kTyped))];
    PutIn(*to, typed, false, [&] { to->Press(typed); });
  });
}

/// All letters with their properties but regardless of their case, and the number of words.
std::pair<Signs, int> ReadWords(const CEngDoc& document) {
  std::pair<Signs, int> words;
  bool in_word = false;
  for (Sign& sign : ReadSigns(document)) {
    const bool is_letter = IsWordChar(sign.character) && sign.character != u'-';
    if (is_letter && !in_word) ++words.second;
    in_word = is_letter;
    sign.character = ToLowerChar(sign.character);
    if (is_letter) words.first.push_back(sign);
  }
  return words;
}

TEST_F(OwnPlace, OfTypedMarks) {
  ForRandomRuns([&] {
    const auto to = RandomTranscript();
    CDocHandle& at = to->edit.cursor;
    at = RandomPlace(to->document());
    if (at.IsBeforeParagraphStart()) return;
    const bool is_in_word = IsWordChar(at.GetPreviousChar()) && IsWordChar(at.GetChar());
    const char mark = std::string_view(".,?;:!-\"(")[Below(9)];
    SCOPED_TRACE(mark + (" into\n" + ToMarkup(to->document(), &at)));
    const auto words = ReadWords(to->document());
    const auto content = to->Content();
    to->Press(std::string(1, mark));
    const auto now = ReadWords(to->document());
    EXPECT_EQ(now.first, words.first);
    EXPECT_TRUE(is_in_word || now.second == words.second);
    if (HasFailure()) ADD_FAILURE() << "gives\n" << ToMarkup(to->document(), &at);
    while (to->Content() != content && to->edit.Undo()) {
    }
    EXPECT_EQ(to->Content(), content);
  });
}

}  // namespace
}  // namespace quorvex
