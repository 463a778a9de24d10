#include "editor/typing/typed_text.h"

#include <gmock/gmock.h>

#include "editor/keyboard.h"
#include "translation/road.h"

namespace quorvex {
namespace {

struct Case {
  const char* before;
  const char* keys;
  const char* after;
};

class TypedText : public testing::Test, protected Desk {
 protected:
  void Check(std::initializer_list<Case> cases) {
    for (const Case& c : cases) {
      SCOPED_TRACE(std::string(c.before) + "  " + c.keys);
      Keyboard keyboard(c.before);
      const auto before = keyboard.Content();
      EXPECT_EQ(keyboard.Press(c.keys).Shown(), c.after);
      while (keyboard.edit.Undo()) {
      }
      EXPECT_EQ(keyboard.Content(), before);
    }
  }
};

TEST_F(TypedText, MarksFindTheirPlace) {
  Check({
      {"word |next", ".", "word.  |Next"},
      {"word |next", "..", "word |next"},
      {"word.  |Next", "?", "word?  |Next"},
      {"word.  |Next", ",", "word, |next"},
      {"word, |next", ".", "word.  |Next"},
      {"word~-- |next", ".", "word.  |Next"},
      {"word -- |next", ",", "word, |next"},
      {"word| next", ",", "word, |next"},
      {"word |next", "-", "word~-- |next"},
      {"word~-- |next", "-", "word~-- |next"},
      {"\"word\" |next", ".", "\"word\".  |Next"},
      {"say |word", "\"", "say \"|word"},
      {"say |word", "\"\"", "say\" |word"},
      {"say |word", "(", "say (|word"},
      {"say |word", "((", "say) |word"},
      {"and |or", "/", "and/or|"},
      {"up |to date", "_", "up-to |date"},
      {"New |York City", "~", "New~York |City"},
      {"|", "____, Notary", "____, Notary|"},
      {"Signed: |", "____", "Signed: ____|"},
      {"|", "---oOo---", "-- oOo---|"},
      {"wo|rd", ".", "wo.|rd"},
      // Punctuation adds its own blanks. Blanks that the user types as well must not be added to
      // them.
      {"word|", ". next", "word.  Next|"},
      {"word|", ".  next", "word.  Next|"},
      {"right away|.  Where", ", sir", "right away, sir|.  Where"},
      {"right away |then", ", sir ", "right away, sir |then"},
      {"word|", ".next", "word.  Next|"},
      {"3|", "/4", "3/4|"},
      {"don|", "'t", "don't|"},
      // An abbreviation keeps its period.
      {"Acme Inc. |was", ",", "Acme Inc., |was"},
      {"at 3 p.m.|", ",", "at 3 p.m., |"},
      {"at 3 p.m.  |The cat", ",", "at 3 p.m., |the cat"},
      {"at 3 p.m. |the cat", ".", "at 3 p.m.  |The cat"},
      {"at 3 p.m., |the cat", ".", "at 3 p.m.  |The cat"},
      {"at 3 p.m.  |The cat", ".", "at 3 p.m. |the cat"},
      {"the 1st.  |The cat", ",", "the 1st, |the cat"},
      // Marked words are replaced, also while more could be marked.
      {"See |the big cat.", "<Mark><Mark>my cat", "See my cat| cat."},
      // Steno of an untranslate isn't changed.
      {"[un]KAT-[txt] |next", ",", "KAT-, |next"},
  });
}

TEST_F(TypedText, RunningTextComesOutAsItIsTyped) {
  for (const std::string text : {"It's $1,200.50 at 3:30 p.m.", "An up-to-date list -- and/or .5",
                                 "He said, \"No!\"  Why (if so)?", "See www.example.org, a_b"}) {
    for (const std::string behind : {"", "  And so on."}) {
      Keyboard keyboard("Yes.  |" + behind);
      keyboard.Formats({kAnswerFormat});
      EXPECT_EQ(keyboard.Press(text).Shown(), "Yes.  " + text + "|" + behind);
    }
  }
  Check({{"a |good day", "very ,", "a very, |good day"},
         {"a |good day", "so -- no ", "a so~-- no |good day"}});
}

TEST_F(TypedText, LettersAreInsertedOrReplaceLetters) {
  Check({{"the |cat", "big ", "the big |cat"}, {"one\n^the cat", "my ", "one\nmy |the cat"}});
  // The blank before a word is still wanted when the mark behind it goes, too.
  Check({{"the |cat, sir", "<DelWord><DelWord>", "the |sir"},
         {"the |cat?", "<DelWord><DelWord>dog", "the dog|"}});
  user.settings.edit.insert_mode = false;
  Check({{"the |cat", "do", "the do|t"}, {"the| cat", "n", "then| cat"}});

  // Return deletes what is left of the old word.
  Check({{"the |catalogue is", "dog<Return>", "the dog |is"}});
}

TEST_F(TypedText, SentencesGetTheirCapital) {
  const auto after = [](const char* before, const char* keys) {
    Keyboard keyboard(before);
    keyboard.Formats({1});
    return keyboard.Press(keys).Shown();
  };
  EXPECT_EQ(after("|", "where"), "Where|");
  EXPECT_EQ(after("|The cat", "and "), "And |the cat");
  // The next word gets its capital back after a whole sentence, whether one blank or two are typed.
  EXPECT_EQ(after("|The cat", "Good day. "), "Good day. |The cat");
  EXPECT_EQ(after("|The cat", "Good day.  "), "Good day.  |The cat");
  EXPECT_EQ(after("|The cat", "Good day. Now "), "Good day. Now |the cat");
  EXPECT_EQ(after("|Smith came", "Good day. "), "Good day. |Smith came");
  // A capital that the word had by itself stays.
  EXPECT_EQ(after("|the Cat Smith", "<DelWord><TypeText>john "), "John |Cat Smith");
  EXPECT_EQ(after("|the Cat Smith", "<Del><Del><Del><Del>john "), "John |Cat Smith");
  EXPECT_EQ(after("|my cat", "<DelWord>the "), "The |cat");
  EXPECT_EQ(after("|Yes.  The cat", "<Del><Del><Del><Del><Del><Del>and "), "And |the cat");
  // A word in the place of a sentence is one, too.
  EXPECT_EQ(after("Yes.  |No.  Sir", "<DelWord>never"), "Yes.  Never|.  Sir");
  user.settings.edit.autocap = false;
  EXPECT_EQ(after("|", "where"), "where|");
}

TEST_F(TypedText, MarksOfABlockGoAroundItOrAway) {
  constexpr struct {
    const char* text;
    const char* marked;
    const char* key;
    const char* after;
  } kCases[] = {
      {"say every one now", "every one", " ", "say everyone now"},
      {"say everyone now", "everyone", " ", "say every one now"},
      {"say onecatnow", "onecatnow", " ", "say onecatnow"},
      {"the fbi came", "fbi", ".", "the F.B.I. came"},
      {"the F.B.I. came", "F.B.I.", ".", "the fbi came"},
      {"the smith case", "smith", "-", "the S-M-I-T-H case"},
      {"an up to date file", "up to date", "-", "an up-to-date file"},
      {"an up-to-date file", "up-to-date", "-", "an up to date file"},
      {"he said yes then", "yes ", "\"", "he said \"yes\" then"},
      {"he said \"yes\" then", "yes", "\"", "he said yes then"},
      {"he said yes then", "yes", "(", "he said (yes) then"},
      {"he however said", "however", ",", "he, however, said"},
      {"he however said", "however", "_", "he~-- however~-- said"},
      {"he~-- however~-- said", "however", "_", "he however said"},
      // A letter replaces the marked text.
      {"the old cat", "old", "x", "the x cat"},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(std::string(c.text) + "  " + c.key);
    Keyboard keyboard(c.text);
    keyboard.Mark(c.marked).Press(c.key);
    std::string shown = keyboard.Shown();
    std::erase(shown, '|');
    EXPECT_EQ(shown, c.after);
    EXPECT_FALSE(keyboard.edit.block.Exists());
    EXPECT_EQ(keyboard.edit.Undo(), shown != c.text);
    EXPECT_EQ(keyboard.Content(), Keyboard(c.text).Content());
  }
}

TEST_F(TypedText, AWordIsOneStep) {
  Keyboard keyboard("|");
  keyboard.Press("hello there,<Left><Right>x");
  keyboard.Press("<Undo>");
  EXPECT_EQ(keyboard.Shown(), "hello there,|");
  keyboard.Press("<Undo>");
  EXPECT_EQ(keyboard.Shown(), "hello|");
  keyboard.Press("<Undo><Undo>");
  EXPECT_EQ(keyboard.Shown(), "|");
}

TEST_F(TypedText, AMarkedMarkGivesWayToAnother) {
  Keyboard keyboard("word, next");
  EXPECT_EQ(keyboard.Mark(",").Press(".").Shown(), "word.  |Next");
}

TEST_F(TypedText, InsideAWordAMarkMayGoBehindTheOneBefore) {
  user.settings.edit.move_punc_left = true;
  Check({{"old wo|rd", ".", "old.  |Word"}});
}

TEST_F(TypedText, DigitsChooseTheTextOfAConflict) {
  Keyboard keyboard("[con]on|e/two");
  EXPECT_EQ(keyboard.Press("2)").Shown(), "on|e/two");
  EXPECT_EQ(keyboard.picked, u"2)");
  EXPECT_EQ(keyboard.Press("<TypeText>2<Abort>").Shown(), "on2|e/two");
  Keyboard typing("[con]|one/two");
  EXPECT_EQ(typing.Press("room 20 ").Shown(), "room 20 |one/two");
  EXPECT_EQ(typing.picked, u"");
}

TEST_F(TypedText, BehindOtherWordsANameKeepsItsCapital) {
  // Of what was typed, the rest of the transcript tells.
  Check({
      {"Ask Day.\nYes.  [type]|Day left", "Then ", "Ask Day.\nYes.  Then |Day left"},
      {"Ask.  Day?\nYes.  [type]|Day left", "Then ", "Ask.  Day?\nYes.  Then |day left"},
      {"Ask Day.\nYes.  [type]|Day left", ",", "Ask Day.\nYes, |Day left"},
  });
  for (const std::string entry : {"Cat", "cat"}) {
    Road road("STKPWHR = {Q}\nKAT = " + entry + "\nTKAEU = day\n");
    road.Write("STKPWHR KAT TKAEU");
    road.End();
    Desk desk;  // where "cat" is known to be a word
    EditSession edit(road.document());
    edit.Move([&] { edit.cursor.MoveToDocumentStart(); });
    for (const char16_t key : std::u16string_view(u"Well, ")) TypeChar(edit, key);
    EXPECT_EQ(road.Text(), "Q Well, " + entry + " day");
  }
}

TEST_F(TypedText, AWordMayNameAMacro) {
  EXPECT_EQ(Keyboard("|").Press("for pltf x").Shown(), "for the~plaintiff x|");
  EXPECT_EQ(Keyboard("|").Press("pltf<Return>").Shown(), "the~plaintiff\n|");
  EXPECT_EQ(Keyboard("|").Press("pltf<Left>").Shown(), "the~plaintif|f");
  EXPECT_EQ(Keyboard("|").Press("pltf<Undo>").Shown(), "|");
  EXPECT_EQ(Keyboard("|").Press("plt<Left><Right>f x").Shown(), "pltf x|");
  EXPECT_EQ(Keyboard("Yes.  |").Press("pltf x").Shown(), "Yes.  The~plaintiff x|");
}

}  // namespace
}  // namespace quorvex
