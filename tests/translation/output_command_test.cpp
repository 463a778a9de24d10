#include <gmock/gmock.h>

#include "core/text/code_page.h"
#include "translation/output_stage.h"

namespace quorvex {
namespace {

/// Writes entries with this rule added to the metadictionary.
std::string WrittenBy(const std::string& rule, const std::vector<std::string>& entries) {
  OutputStage stage;
  StringList& rules = stage.user.List(SettingsList::kEntryFormat);
  rules.push_back(rule);
  SortSettingsLines(rules);
  stage.Write(entries);
  return stage.Text();
}

TEST(Metadictionary, SaysWhatEntriesMean) {
  const struct {
    const char* rule;
    std::vector<std::string> entries;
    const char* text;
  } cases[] = {
      {"{T*=%th", {"on", "{T14}", "street"}, "On 14th street"},
      {"{^}={/\"!}", {"a", "{^}", "{^x}"}, "A !x"},
      {"in the=inside", {"in the", "house"}, "Inside house"},

      {"{X}={/\"[.]The[]the}", {"{X}", "end", "{.}", "{X}"}, "The end.  The"},
      {"{X}={/\"[open}", {"an", "{X}"}, "An [open"},
      {"{X:*}={/\"<%>/'%/?TXU}", {"{X:AND/OR}"}, "<AND/OR>"},
      {"{half}={/<^[,]; /\"half}",
       {"one", "{,}", "{half}", "two", "{half}"},
       "One; half two; half"},
      {"{del}={/<^^ /\"x}", {"abcde", "{del}"}, "Abc x"},
      {"{when}={/\"_%H:_%M the _%d_%o/?TIM}", {"at", "{when}"}, "At 09:00 the 01st"},
      {"{PA}={/\"5,40/?PGA}", {"{PA}", "five", "wide"}, "Five wide"},
      {"{GT}={/\"|*./?GLU}", {"{GT}", "{&f}", "{&b}", "{&i}", "man"}, "F.B.I. man"},
      {"{GO}={/?GLT}", {"{GO}", "up", "2|to date", "{GO}", "now"}, "Uptodate now"},
      {"{low}={/?DCO}",
       {"{low}", "ABC", "Def"},
       "\x15"
       "abc def"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.rule);
    EXPECT_EQ(WrittenBy(c.rule, c.entries), c.text);
  }
}

TEST(Metadictionary, LinesThatLeadBackToThemselvesEnd) {
  EXPECT_THAT(WrittenBy("again=again{}again", {"again"}), testing::StartsWith("Again again"));
  EXPECT_THAT(WrittenBy("{X}={X}", {"{X}", "word"}), testing::EndsWith("word"));
}

class Program : public TranslationHost {
 public:
  void RunCommand(int command) override { log += "command " + std::to_string(command) + "; "; }
  void PlaySoundFile(const std::filesystem::path& file) override {
    log += "sound " + file.filename().string() + "; ";
  }
  void SendScriptItem(const CDocHandle* at) override {
    log += "script " + WStringToStdString(at->GetParagraph().GetPlainText()) + "; ";
  }
  std::string log;
};

TEST(Commands, ReachTheProgramWhenThePassIsOver) {
  Program program;
  OutputStage stage(&program);
  StringList& rules = stage.user.List(SettingsList::kEntryFormat);
  rules.push_back("{gong}={/\"gong.wav/?SND}");
  SortSettingsLines(rules);
  stage.Write({"one", "{SCRIPT}", "{gong}", "word"});
  EXPECT_EQ(program.log, "");
  stage.stage().after_pass().Run();
  EXPECT_EQ(program.log, "command 33013; sound gong.wav; ");
  EXPECT_EQ(stage.Text(), "One word");
}

TEST(Commands, IncludeOtherTranscripts) {
  OutputStage stage;
  stage.SaveTranscript("INCLUDE", "oath.qvx", {u"(The witness was sworn.)", u"(Exhibits)"});
  stage.Write({"{Q}", "so", "{<oath}", "{A}", "{<missing}", "yes", "{<missing}", "sir"});
  EXPECT_EQ(stage.Text(), "[Q]So.\n(The witness was sworn.)\n(Exhibits)\n[A]Yes sir");
  stage.SaveTranscript("INCLUDE", "certificate.qvx", {u"I certify this."}, kFixedFormat);
  stage.Write("{<certificate}");
  EXPECT_THAT(stage.Text(), testing::EndsWith("[A]Yes sir.\nI certify this."));
  const std::string with_oath = stage.Everything();
  stage.Write("{<oath}");
  stage.ForgetStrokes(*stage.TakeBack());
  EXPECT_EQ(stage.Everything(), with_oath);
  EXPECT_THAT(stage.prompts.Asked(), testing::IsEmpty());
}

TEST(Commands, TestimonyGoesOnBehindAnIncludedParenthetical) {
  OutputStage stage;
  stage.SaveTranscript("INCLUDE", "recess.qvx", {u"(Recess.)"});
  stage.SaveTranscript("INCLUDE", "lunch.qvx", {u"(Lunch.)", u""});
  stage.SaveTranscript("INCLUDE", "exhibit.qvx", {u"Exhibit No. "});
  stage.Write({"{A}", "yes", "{<recess}", "sir", "{<lunch}", "no", "{<exhibit}", "B"});
  EXPECT_EQ(stage.Text(), "[A]Yes.\n(Recess.)\nSir.\n(Lunch.)\nNo.\nExhibit No. B");
  stage.SaveTranscript("INCLUDE", "number.qvx", {u"That is Exhibit No."}, kAnswerFormat);
  stage.Write({"{<number}", "twelve", "sir"});
  EXPECT_THAT(stage.Text(), testing::EndsWith("That is Exhibit No. 12 sir"));
}

TEST(Commands, WhoeverWasNamedBeforeAnIncludedTextSpeaksBehindIt) {
  OutputStage stage;
  stage.SaveTranscript("INCLUDE", "pause.qvx", {u"(Pause.)"});
  stage.SaveTranscript("INCLUDE", "marked.qvx", {u"Marked as "});
  stage.Write({"{A}", "yes", "{S:MR. FOX}", "{<pause}", "sir", "{N}", "{<pause}", "no"});
  stage.Write({"{Q}", "{<marked}", "B"});
  EXPECT_EQ(stage.Text(), "[A]Yes.\n(Pause.)\n[MR. FOX:  ]Sir.\n(Pause.)\nNo.\nMarked as B");
}

}  // namespace
}  // namespace quorvex
