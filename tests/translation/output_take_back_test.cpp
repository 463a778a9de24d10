// Whatever an entry has done can be taken back, and the receivers of live text must follow every
// step.

#include <random>

#include <gmock/gmock.h>

#include "core/text/strings.h"
#include "document/editing/text_edit.h"
#include "document/model/redaction.h"
#include "translation/output_stage.h"
#include "translation/receiver.h"

namespace quorvex {
namespace {

/// The entries, separated by slashes.
const std::vector<std::string> kEntries = SplitString(
    "the/2|good morning/make/stop/city/witness/happy/walk/is/it/Anna/internationalization/"
    "a very long conversation about something/10:30/state-of-the-art/yes{,}sir{.}{A}/{.}{Q}/"
    "{.}/{?}/{,}/{,?}/{;?}/{--}/{:}/{\"}/{(}/{)}/{.\"}/{^ing}/{^ed}/{^s}/{re^}/{^-^}/{^}/{~}/"
    "{&a}/{&b}/{&-c}/{Q}/{A}/{S:THE COURT}/{S:MR. SMITH}/{N}/{P}/{F}/{U1}/{PRT:Page break}/"
    "five/hundred/and/twenty/dollars/first/5/21st/{#R}/{DECIMAL}/\\a\\an/\\two\\too\\to/apple/"
    "or/to/230/in the afternoon/forty/thousand/4:15/oh/was/foot/six "
    "mile/6{}mile{^s}/point/second/dollar/{\"^}/{^\"}/"
    "{-|}/{|-}/{ALLCAPS}/{CAPON}/{CAPOFF}/{l1}McCoy{l0}/{b}/{n}/{U:STPH-PL}/{NULL}/{FLUSH}/"
    "{BLANK}/{TAB}",
    '/');

class Writing {
 public:
  explicit Writing(unsigned seed, TranslationHost* host = nullptr) : stage(host), random(seed) {}

  std::string RandomEntry() { return kEntries[random() % kEntries.size()]; }

  OutputStage stage;
  std::mt19937 random;
};

TEST(TakeBack, GivesTheTranscriptBeforeAnyEntry) {
  struct Step {
    std::string everything;
    TranState state;
    int strokes;
  };
  for (unsigned seed = 0; seed < 300 && !testing::Test::HasFailure(); ++seed) {
    Writing writing(seed);
    OutputStage& stage = writing.stage;
    stage.settings().translation.auto_by = seed % 2 == 0;
    stage.settings().translation.quote_tuck = seed % 3 == 0;
    std::vector<Step> steps;
    std::string written;
    for (int i = 0; i < 60 && !testing::Test::HasFailure(); ++i) {
      if (!steps.empty() && writing.random() % 4 == 0) {
        const Step step = steps.back();
        steps.pop_back();
        EXPECT_EQ(stage.stage().GetLastStrokes(), step.strokes);
        EXPECT_EQ(stage.TakeBack(), step.strokes);
        stage.ForgetStrokes(step.strokes);
        EXPECT_EQ(stage.Everything(), step.everything) << written;
        EXPECT_EQ(stage.stage().state(), step.state) << written;
        written += " *";
        continue;
      }
      const std::string entry = writing.RandomEntry();
      stage.stage();
      steps.push_back({stage.Everything(), stage.stage().state(), entry.starts_with("2|") ? 2 : 1});
      written += ' ' + entry;
      stage.Write(entry);
      if (writing.random() % 5 == 0) stage.stage().Flush();
    }
    stage.Text();
    EXPECT_TRUE(stage.AccountsForAllStrokes()) << written;
  }
}

TEST(TakeBack, GivesAReplacementBackWithTheEntryAfterIt) {
  OutputStage stage;
  stage.Write({"{Q}", "did", "mister", "smith"});
  const std::string before = stage.Everything();
  ASSERT_TRUE(stage.stage().ReplaceEnd(12, {.text = "Mr. Smith"}));
  stage.Write("leave");
  EXPECT_EQ(stage.TextSoFar(), "[Q]Did Mr. Smith leave");
  EXPECT_EQ(stage.document().GetLastParagraph().GetStrokeNumberAt(6), (StrokeRange{2, 2}));
  EXPECT_EQ(stage.TakeBack(), 1);
  stage.ForgetStrokes(1);
  EXPECT_EQ(stage.Everything(), before);

  stage.Write("five");
  EXPECT_FALSE(stage.stage().ReplaceEnd(3, {.text = "x"})) << "while a number is being written";
}

TEST(TakeBack, HidesWhatStoodBeforeInAHiddenPlace) {
  OutputStage stage;
  stage.Write({"a", "mister", "smith"});
  ASSERT_TRUE(stage.stage().ReplaceEnd(5, {.text = "{~}Quetzal"}));
  ASSERT_EQ(stage.TextSoFar(), "A mister~Quetzal");
  const CDocHandle end(stage.at());
  CDocHandle name(end);
  while (name.GetPreviousChar() != kLockSpace) name.MoveChars(-1);
  RedactText(name, end);
  stage.Write("left");
  ASSERT_EQ(stage.TakeBack(), 1);
  EXPECT_EQ(stage.TextSoFar(), "A mister smith");
  EXPECT_TRUE(FollowsRedacted(stage.at().GetParagraph(), stage.at().GetParagraphLength()));
}

TEST(TakeBack, ReadsWhatEarlierSessionsWrote) {
  OutputStage stage;
  stage.Write({"{Q}", "who", "{.}", "2|and then", "{U:STPH}", "{A}", "me"});
  EXPECT_EQ(stage.TextSoFar(), "[Q]Who.  And then STPH?\n[A]Me");
  const struct {
    int strokes;
    const char* text;
    const char* with_word;
  } steps[] = {{1, "[Q]Who.  And then STPH?\n[A]", "[Q]Who.  And then STPH?\n[A]Word"},
               {1, "[Q]Who.  And then STPH", "[Q]Who.  And then STPH word"},
               {1, "[Q]Who.  And then", "[Q]Who.  And then word"},
               {2, "[Q]Who.", "[Q]Who.  Word"},
               {1, "[Q]Who", "[Q]Who word"}};
  for (const auto& step : steps) {
    stage.stage().ForgetHistory();
    EXPECT_EQ(stage.TakeBack(), step.strokes);
    stage.ForgetStrokes(step.strokes);
    EXPECT_EQ(stage.TextSoFar(), step.text);
    stage.Write("word");
    EXPECT_EQ(stage.TextSoFar(), step.with_word);
    stage.ForgetStrokes(*stage.TakeBack());
  }
  EXPECT_EQ(stage.document().GetInfoInt(DocInfoKey::kUntranslated), 0);

  OutputStage typed;
  typed.stage();
  InsertTypedText(typed.at(), "typed", kTypedText);
  EXPECT_EQ(typed.TakeBack(), std::nullopt);
  EXPECT_EQ(typed.TextSoFar(), "typed");
}

TEST(Receivers, ShowTheLinesOfTheTranscript) {
  for (unsigned seed = 0; seed < 300 && !testing::Test::HasFailure(); ++seed) {
    ReceiverHost host;
    Writing writing(seed, &host);
    OutputStage& stage = writing.stage;
    host.Connect(stage.user);
    stage.stage().SetLive(true);
    stage.stage().SetSendingOutput(true);
    // Begins with a word, since a blank line at the very start can't be taken back.
    stage.Write("start");
    int entries = 0;
    std::string written;
    for (int i = 0; i < 100 && !testing::Test::HasFailure(); ++i) {
      if (writing.random() % 4 == 0 && entries > 0) {
        stage.TakeBack();
        --entries;
        written += " *";
      } else {
        const std::string entry = writing.RandomEntry();
        // On a blank screen whoever has only been named is named again, and this one keeps all.
        const bool is_only_named = stage.stage().state().held.IsParagraph() ||
                                   stage.document().GetLastParagraph().GetPlainText().empty();
        if (entry == "{BLANK}" && is_only_named) continue;
        written += ' ' + entry;
        stage.Write(entry);
        ++entries;
      }
      stage.clock.Advance(std::chrono::minutes(1));  // words before {BLANK} are read first
      host.outputs()->Pump();
      EXPECT_EQ(host.receiver.Page(), PageOf(stage.document())) << seed << written << '\n'
                                                                << host.receiver.received;
    }
  }
}

TEST(Receivers, ThatCantTakeTextBackGetNothingTwice) {
  ReceiverHost host;
  OutputStage stage(&host);
  host.Connect(stage.user, kOutCC);
  stage.stage().SetLive(true);
  stage.stage().SetSendingOutput(true);
  for (int i = 0; i < 8; ++i) {
    stage.Write({"{Q}", "where", "did", "the", "conversation", "about", "consider", "{^ation}",
                 "of", "the", "witness", "{^s}", "{,}", "begin", "{?}", "{A}", "{&a}", "{&b}"});
    EXPECT_EQ(stage.TakeBack(), std::nullopt);
  }
  std::string sent = host.receiver.received;
  std::string page;
  for (const std::string& line : PageOf(stage.document())) page += line;
  std::erase_if(sent, [](char c) { return c == ' ' || c == '|'; });
  std::erase(page, ' ');
  EXPECT_EQ(sent, page);
}

TEST(Receivers, GetTheLastWordsLater) {
  ReceiverHost host;
  OutputStage stage(&host);
  host.Connect(stage.user);
  stage.settings().translation.word_buffer = 2;
  stage.stage().SetLive(true);
  stage.stage().SetSendingOutput(true);
  stage.stage().HoldTextBack();
  const auto write = [&](const char* entry) {
    stage.Write(entry);
    stage.stage().ReleaseText(nullptr);
    return host.receiver.Page();
  };
  using Page = std::vector<std::string>;
  write("{Q}");
  EXPECT_EQ(write("some"), Page{""});
  write("man");
  write("came");
  EXPECT_EQ(write("home"), Page{"     Q    Some man"});

  // Deleting a word that hasn't been sent yet sends nothing. One that has been sent is erased.
  const std::string received = host.receiver.received;
  stage.TakeBack();
  stage.TakeBack();
  EXPECT_EQ(host.receiver.received, received);
  stage.TakeBack();
  EXPECT_EQ(host.receiver.Page(), Page{"     Q    Some"});

  write("woman");
  write("{A}");
  write("yes");
  EXPECT_EQ(write("sir"), Page{"     Q    Some woman?"});
  stage.stage().ReleaseAllText();
  EXPECT_EQ(host.receiver.Page(), PageOf(stage.document()));
}

}  // namespace
}  // namespace quorvex
