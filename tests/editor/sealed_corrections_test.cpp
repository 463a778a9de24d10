// A correction of redacted text must be redacted too, even at its edges. New text that is typed
// beside it must not be.

#include <optional>
#include <random>

#include <gmock/gmock.h>

#include "core/text/chars.h"
#include "document/editing/change_scope.h"
#include "document/editing/text_edit.h"
#include "document/model/redaction.h"
#include "document/notes/redacted_strokes.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/blocks/marking.h"
#include "editor/keyboard.h"
#include "editor/typing/typed_text.h"
#include "editor/utilities/document_utilities.h"
#include "support/random_runs.h"
#include "translation/road.h"

namespace quorvex {
namespace {

/// The text with redacted letters in capitals, one line for each paragraph.
std::string ShowSealed(CEngDoc& document) {
  std::string shown;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    if (at->Previous()) shown += '\n';
    for (int i = at->text().SkipCodes(0); i < at->GetTextLength(); i = at->text().NextText(i)) {
      const bool is_sealed = at->GetRunAttributesAt(i).type == kRedactedText;
      const char letter = static_cast<char>(at->GetCharAt(i));
      shown += is_sealed ? static_cast<char>(std::toupper(letter)) : letter;
    }
  }
  return shown;
}

TEST(SealedCorrections, TakeThePlaceOfWhatWasSealed) {
  constexpr struct {
    const char* before;
    const char* block;
    const char* keys;
    const char* after;
  } kCases[] = {
      {"the |[redact]marmot[txt] left", "marmot", "zebulon", "the ZEBULON left"},
      {"the [redact]marmto|[txt] left", "", "<Bksp><Bksp>ot", "the MARMOT left"},
      {"the |[redact]narmot[txt] left", "", "<Del>m", "the MARMOT left"},
      {"the |[redact]marmot[txt] left", "", "<DelWord>newt ", "the NEWT left"},
      {"the |[redact]marmot[txt]", "", "<DelEndPgh>newt", "the NEWT"},
      {"the |[redact]marmot[txt] left", "", "newt<DelWord>", "the NEWT left"},
      {"|[redact]marmot[txt] left", "", "newt<DelWord>", "NEWT left"},
      {"the |[redact]marmot[txt] left", "", "old newt<Return><Return>", "the OLD NEWT left"},
      {"the |[redact]marmot[txt] left", "", "old newt <DelWord>", "the OLD NEWT left"},
      {"the |[redact]mar[txt] left", "", "old newt<Del><Del><Del>", "the OLD NEWT left"},
      {"the |[redact]marmot[txt] left", "", "old <Left><Right><DelWord>", "the OLD left"},
      {"the |[redact]marmot[txt] left", "", "newt <MarkWord><Del>", "the NEWT left"},
      {"the |[redact]marmot[txt] left", "", "new <MarkWord>t", "the NEW Tleft"},
      {"the |[redact]mar[txt] left", "",
       "newt<Left><Right><Del><Undo><Right><Right><Right><Bksp><Bksp><Bksp>", "the NEWT left"},
      {"the [redact]marmot|[txt] left", "", " newt<WordLeft><Left><Bksp>", "the MARMO NEWT left"},
      {"[redact]the marmot|[txt] left", "", "<Bksp><Undo>s", "THE MARMOTs left"},
      {"the |[redact]marmot[txt] left", "the marmot", "a newt", "A NEWT left"},
      {"the [redact]mar\n[redact]mot|[txt] left", "mar", "newt", "the NEWT\nMOT left"},
      // New text beside redacted text, and behind a correction that is finished.
      {"the [redact]marmot|[txt] left", "", " too", "the MARMOT too left"},
      {"the |[redact]marmot[txt] left", "", "old ", "the old MARMOT left"},
      {"the [redact]marmots|[txt] left", "", "<Bksp>t<Left><Right>s", "the MARMOTTs left"},
      {"the [redact]marmot[txt] |left", "left", "sat", "the MARMOT sat"},
      // Redacted text of several paragraphs.
      {"[redact]the\n[redact]|marmot", "", "old ", "THE\nOLD MARMOT"},
  };
  Desk desk;
  desk.user.settings.edit.autocap = false;
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.keys);
    Keyboard keyboard(c.before);
    keyboard.Press("<TypeText>");
    if (*c.block != '\0') keyboard.Mark(c.block);
    EXPECT_EQ(ShowSealed(keyboard.Press(c.keys).document()), c.after);
  }
}

TEST(SealedCorrections, AreKnownWhateverIsWrittenLiveMeanwhile) {
  Desk desk;
  Keyboard keyboard("the |[redact]marmot[txt] left");
  keyboard.Press("<TypeText>newt ");
  {
    const ChangeScope live(keyboard.document(), ChangeOrigin::kTranslator);
    CDocHandle end(keyboard.edit.cursor);
    end.MoveToParagraphEnd();
    end.MoveChars(-4);
    ReplaceWithTypedText(end, 4, u"went", kPlainText);
  }
  EXPECT_EQ(ShowSealed(keyboard.Press("<DelWord>").document()), "the NEWT went");
}

TEST(SealedCorrections, PastedTextIsSealedInAllItsParagraphs) {
  Desk desk;
  Keyboard source("one\ntwo");
  ClipboardBlock copied;
  CopyBlock(source.Mark("one", "two").edit, [&copied](const ClipboardBlock& block) {
    copied = block;
    return true;
  });
  for (const ClipboardBlock& block : {copied, ClipboardBlock{.text = u"one\ntwo {three}"}}) {
    for (const bool replaces : {false, true}) {
      Keyboard keyboard("the [redact]mar|mot[txt] left");
      if (replaces) DeleteBlock(keyboard.Mark("marmot").edit);
      PasteBlock(keyboard.edit, block);
      const std::string shown = ShowSealed(keyboard.document());
      EXPECT_THAT(shown, testing::AllOf(testing::HasSubstr("ONE"), testing::HasSubstr("TWO")));
    }
  }
}

TEST(SealedCorrections, ACopyIsSealedLikeWhatItWasTakenFrom) {
  constexpr struct {
    const char* first;      ///< of the copied words
    const char* corrected;  ///< before it is redacted
    const char* keys;       ///< pressed after that
    const char* after;
  } kCases[] = {
      {"the", "", "", "the MARMOT left\nthe MARMOT left"},
      {"the", "marmoset", "", "the MARMOSET left\nthe MARMOT left"},
      {"the", "newt", "", "the NEWT left\nthe MARMOT left"},
      {"marmot", "newt", "", "the NEWT left\nMARMOT left"},
      {"the", "", "<Undo>", "the marmot left\nthe marmot left"},
      {"the", "", "<Del>", "the  left\nthe MARMOT left"},
  };
  Desk desk;
  desk.user.settings.edit.autocap = false;
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.after);
    Keyboard keyboard("the marmot left\n");
    ClipboardBlock copied;
    CopyBlock(keyboard.Mark(c.first, "left").edit, [&copied](const ClipboardBlock& block) {
      copied = block;
      return true;
    });
    std::string word = "marmot";
    if (*c.corrected != '\0') {
      keyboard.Mark(word).Press(c.corrected);
      word = c.corrected;
    }
    SetBlockTextType(keyboard.Mark(word).edit, kRedactedText);
    if (std::string_view(c.keys) == "<Del>") keyboard.Mark(word);
    keyboard.Press(c.keys);
    keyboard.edit.Move([&] { keyboard.edit.cursor.MoveToDocumentEnd(); });
    PasteBlock(keyboard.edit, copied);
    EXPECT_EQ(ShowSealed(keyboard.document()), c.after);
  }
}

/// Every transcript has a switch of its own.
TEST(SealedCorrections, PastedTextIsHiddenWhereItWasHidden) {
  Desk desk;
  Keyboard source("the [redact]marmot[txt] left\ntoo");
  source.document().EditHeader().layout.redact = 1;
  ClipboardBlock copied;
  CopyBlock(source.Mark("the", "too").edit, [&copied](const ClipboardBlock& block) {
    copied = block;
    return true;
  });
  for (const bool shows_others : {false, true}) {
    Keyboard keyboard(shows_others ? "a [redact]newt[txt] ran|" : "a newt ran|");
    keyboard.document().EditHeader().layout.redact = 0;
    PasteBlock(keyboard.edit, copied);
    EXPECT_EQ(HidesAnything(keyboard.document()), !shows_others);
  }
}

/// Pasted words count as typed, so they are redacted if they replace redacted text. Whole
/// paragraphs are testimony from elsewhere and keep what they are.
TEST(SealedCorrections, PastedWordsTakeThePlaceOfWhatGoesNext) {
  Desk desk;
  desk.user.settings.edit.autocap = false;
  const auto copy = [](const char* from, const char* to) {
    Keyboard source("<1>a <1>newt <1>ran\n<1>off");
    ClipboardBlock copied;
    CopyBlock(source.Mark(from, to).edit, [&copied](const ClipboardBlock& block) {
      copied = block;
      return true;
    });
    return copied;
  };
  const struct {
    ClipboardBlock block;
    const char* after;
  } kCases[] = {
      {copy("newt ", ""), "the NEWT left"},
      {{.text = u"newt "}, "the NEWT left"},
      {{.text = u"old\nnewt "}, "the OLD\nNEWT left"},
      {copy("newt ", "ff"), "the \nnewt ran\noff left"},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.after);
    Keyboard keyboard("the |[redact]marmot[txt] left");
    PasteBlock(keyboard.edit, c.block);
    DeleteBlock(keyboard.Mark("marmot ").edit);
    EXPECT_EQ(ShowSealed(keyboard.document()), c.after);
  }
}

TEST(SealedCorrections, PastedTextLeavesStrokesWithTheirWord) {
  Desk desk;
  constexpr struct {
    const char* before;
    const char* after;
  } kCases[] = {
      {"[redact]<1>the <1>|marmot", "[redact]<1>the new\n[redact]and [redact]<1>|marmot"},
      {"<1>the <1>|marmot", "<1>the [type]new\n[type]and [txt]<1>|marmot"},
  };
  for (const auto& c : kCases) {
    Keyboard keyboard(c.before);
    PasteBlock(keyboard.edit, {.text = u"new\nand "});
    EXPECT_EQ(ToMarkup(keyboard.document(), &keyboard.edit.cursor), c.after);
  }
}

/// A model of one line of text, in which capitals are redacted letters. New text is redacted if it
/// replaces such letters or is typed between two of them. Text that was typed last, directly beside
/// letters that are then replaced, becomes redacted too.
struct Line {
  std::string text;
  /// Where redacted letters were deleted, until somebody types elsewhere.
  std::optional<std::size_t> gap;
  std::size_t typed_from = std::string::npos;  ///< the text that was typed last in one place
  std::size_t typed_to = std::string::npos;

  void Erase(std::size_t from, std::size_t count) {
    if (count == 0) return;
    const bool is_sealed = std::ranges::any_of(text.substr(from, count), ::isupper) ||
                           (gap && *gap >= from && *gap <= from + count);
    gap = is_sealed ? std::optional(from) : std::nullopt;
    text.erase(from, count);
    for (std::size_t* const end : {&typed_from, &typed_to}) {
      if (*end > from) *end = std::max(*end, from + count) - count;
    }
    if (!is_sealed || !IsBesideTyped(from)) return;
    for (std::size_t i = typed_from; i < typed_to; ++i) {
      text[i] = static_cast<char>(std::toupper(text[i]));
    }
  }
  void Type(std::size_t at, char letter) {
    const bool is_between = at > 0 && at < text.size() && std::isupper(text[at - 1]) != 0 &&
                            std::isupper(text[at]) != 0;
    const bool is_sealed = gap == at || is_between;
    gap = gap == at ? std::optional(at + 1) : std::nullopt;
    text.insert(at, 1, is_sealed ? static_cast<char>(std::toupper(letter)) : letter);
    if (!IsBesideTyped(at)) typed_from = typed_to = at;
    ++typed_to;
  }
  bool IsBesideTyped(std::size_t at) const { return at >= typed_from && at <= typed_to; }
  void ForgetTyped() { typed_from = typed_to = std::string::npos; }
};

TEST(SealedCorrections, FollowWhatTheyReplaceWhereverThatIs) {
  Desk desk;
  desk.user.settings.edit.autocap = false;
  const unsigned runs = CountRandomRuns(200);
  for (unsigned seed = 0; seed < runs && !HasFailure(); ++seed) {
    std::mt19937 random(seed);
    const auto below = [&random](std::size_t limit) { return random() % limit; };
    Keyboard keyboard("a[redact]bcd[txt]efg[redact]hijkl[txt]m|");
    keyboard.Press("<TypeText>");
    EditSession& edit = keyboard.edit;
    Line expected{"aBCDefgHIJKLm"};
    std::string log;
    for (int step = 0; step < 12; ++step) {
      enum { kOvertype, kBlock, kBackspace, kDelete };
      const std::size_t way = below(4);
      const std::size_t from = below(expected.text.size() + 1);
      const std::size_t length = std::min<std::size_t>(below(4), expected.text.size() - from);
      const std::string typed(way == kOvertype ? length : below(4), static_cast<char>('n' + step));
      log += ' ' + std::to_string(way) + ':' + std::to_string(from) + '+' + std::to_string(length) +
             typed;

      if (way == kBlock) expected.Erase(from, length);
      for (std::size_t i = length; i-- > 0 && way > kBlock;) {
        expected.Erase(way == kBackspace ? from + i : from, 1);
      }
      for (std::size_t i = 0; i < typed.size(); ++i) {
        if (way == kOvertype) expected.Erase(from + i, 1);
        expected.Type(from + i, typed[i]);
        if (way == kOvertype) expected.ForgetTyped();
      }
      if (!typed.empty()) expected.gap.reset();

      CDocHandle start(keyboard.document());
      start.SkipToTextChar();
      start.MoveChars(static_cast<int>(from));
      CDocHandle end(start);
      end.MoveChars(static_cast<int>(length));
      desk.user.settings.edit.insert_mode = way != kOvertype;
      edit.Move([&] { edit.PlaceCursor(way == kBackspace ? end : start); });
      if (way == kBlock && length > 0) {
        edit.Move([&] { edit.Select(start, end); });
        if (typed.empty()) keyboard.Press("<Del>");
      }
      for (std::size_t i = 0; i < length && way > kBlock; ++i) {
        keyboard.Press(way == kBackspace ? "<Bksp>" : "<Del>");
      }
      keyboard.Press(typed);
      ASSERT_EQ(ShowSealed(keyboard.document()), expected.text) << seed << log;
    }
  }
}

/// Notes hold no mark of what was redacted by hand, so a new translation knows it by its strokes.
TEST(SealedCorrections, LeaveTheWordsAroundThemOpenInANewTranslation) {
  constexpr struct {
    const char* sealed;
    bool is_deleted;
    int inserted;  ///< somebody puts a stroke into the notes behind so many
    const char* after;
    const char* edited = nullptr;  ///< another word than the redacted ones
  } kCases[] = {
      {"alpha", false, 0, "<redacted:Alpha> bravo charlie.  Delta"},
      {"bravo", false, 0, "Alpha <redacted:bravo> charlie.  Delta"},
      {"charlie", false, 0, "Alpha bravo <redacted:charlie>.  Delta"},
      {"bravo charlie", false, 0, "Alpha <redacted:bravo charlie>.  Delta"},
      {"bravo", true, 0, "Alpha <redacted:bravo> charlie.  Delta"},
      {"bravo charlie", true, 0, "Alpha <redacted:bravo charlie>.  Delta"},
      {"bravo charlie", false, 2, "Alpha hotel <redacted:bravo charlie>.  Delta"},
      {"bravo charlie", false, 3, "Alpha <redacted:bravo hotel charlie>.  Delta"},
      {"bravo charlie", false, 4, "Alpha <redacted:bravo charlie> hotel.  Delta"},
      {"bravo", false, 0, "Alpha <redacted:bravo> charlie.  Delta", "alpha"},
      {"bravo", true, 0, "Alpha <redacted:bravo> charlie.  Delta", "charlie"},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.after);
    Road road(R"(
        STKPWHR = {Q}
        A = alpha
        PW = bravo
        KR = charlie
        TK = delta
        H = hotel
        -FPLT = {.}
    )");
    road.Write("@10:00:00 STKPWHR A PW KR -FPLT TK");
    road.End();
    {
      EditSession edit(road.document(), EditSession::NoWindow(), road.user);
      CDocHandle from(road.document()), to(road.document());
      const auto find = [&](std::string_view words) {
        from.MoveTo(road.document().GetLastParagraph(), 0);
        const std::string text = ToLowerCase(WStringToStdString(from.GetParagraphText()));
        from.SkipToTextChar();
        from.MoveChars(static_cast<int>(text.find(words)));
        to = from;
        to.MoveChars(static_cast<int>(words.size()));
      };
      find(c.sealed);
      RedactText(from, to);
      if (c.edited) find(c.edited);
      edit.cursor = from;
      edit.block.Set(from, to);
      DeleteBlock(edit);
      for (const char letter : std::string_view(c.is_deleted ? "" : "new")) TypeChar(edit, letter);
    }
    RedactedStrokes redacted(road.document());
    redacted.Follow(road.document());

    auto notes = road.registry.notes.Open(road.notes_path());
    std::vector<TimedStroke> strokes = notes->ReadStrokes(0, notes->GetStrokeCount());
    road.registry.notes.Close(notes);
    if (c.inserted > 0) {
      TimedStroke hotel = strokes.front();
      hotel.stroke.keys = KeysAt(EncodeStenoText(kStandardLayout, "H"), 0);
      strokes.insert(strokes.begin() + c.inserted, hotel);
    }
    road.StartAgain();
    notes = road.registry.notes.Open(road.notes_path());
    ASSERT_TRUE(notes->AppendStrokes(strokes));
    road.registry.notes.Close(notes);
    redacted.AddInserted(road.notes_path());
    redacted.KeepIn(road.document());
    road.Begin(TranslationMode::kQuickTran);
    EXPECT_THAT(road.MarkedParagraphs(), testing::ElementsAre("Q " + std::string(c.after)));
  }
}

}  // namespace
}  // namespace quorvex
