// A copy of a job goes to a proofreader, and comes back when the reporter has gone on.

#include "translation/session/returned_copy.h"

#include <random>

#include <gmock/gmock.h>

#include "core/files/files.h"
#include "core/text/code_page.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/files/open_transcript.h"
#include "document/files/saving.h"
#include "document/model/redaction.h"
#include "string_ids/translation.h"
#include "support/random_runs.h"
#include "translation/road.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using testing::HasSubstr;

/// What somebody changes: the words `from` become `to`. "|" begins a paragraph, and in `from` it
/// stands for the border in front of the words behind it.
struct Correction {
  std::u16string from;
  std::u16string to;
};
using Corrections = std::vector<Correction>;

void Correct(CEngDoc& document, const Correction& correction) {
  const bool joins = correction.from.starts_with(u'|');
  const std::u16string from = correction.from.substr(joins ? 1 : 0);
  CParagraph* at = &document.GetFirstParagraph();
  while (at && at->GetPlainText().find(from) == std::u16string::npos) at = at->Next();
  ASSERT_NE(at, nullptr);
  CDocHandle place(document, *at, 0);
  if (joins) return JoinWithPreviousParagraph(place);
  place.SkipToTextChar();
  place.MoveChars(static_cast<int>(at->GetPlainText().find(from)));
  if (correction.to.starts_with(u'|')) return SplitParagraph(place);
  if (correction.to == u"#") {
    CDocHandle end(place);
    end.MoveChars(static_cast<int>(from.size()));
    document.EditHeader().layout.redact = 1;
    return RedactText(place, end);
  }
  ReplaceWithTypedText(place, static_cast<int>(from.size()), correction.to, kTypedText);
}

struct ReturnedCopy : testing::Test {
  ReturnedCopy() { road.user.SetNamedFolder("NOT", road.folder.path()); }

  void Correct(const Corrections& corrections) {
    for (const Correction& each : corrections) quorvex::Correct(road.document(), each);
  }
  void Save() { ASSERT_TRUE(road.document().Get<Saving>().Finish(true)); }
  void Open() {
    road.OpenAgain();
    TranslateReadIn(road.document(), road.host, true);
  }
  /// The proofreader's work on the text as it is now.
  std::string Proofread(const Corrections& corrections) {
    const fs::path copy = road.folder.Write("proof/job.qvx", road.folder.Read("job.qvx"));
    CEngDoc document(road.user);
    EXPECT_TRUE(OnOpenDocument(document, copy));
    for (const Correction& each : corrections) quorvex::Correct(document, each);
    EXPECT_TRUE(document.Get<Saving>().Finish(false));
    return road.folder.Read("proof/job.qvx");
  }
  bool WasAsked(int id) { return std::ranges::count(road.prompts.Asked(), id) > 0; }

  Road road{R"(
      RED = red
      KAT = cat
      TKOG = dog
      HROG = log
      -FPLT = {.}
      STKPWHR = {Q}
      -FRPBLGTS = {A}
  )"};
};

TEST_F(ReturnedCopy, HasWhatOnlyTheReporterHasCorrectedSince) {
  const struct {
    Corrections hers;
    Corrections his;
    const char* text;
    const char* differs = "";
  } kCases[] = {
      {{{u"Red", u"Marta red"}},
       {{u"Log", u"Paula log"}},
       "Q Marta red cat. | A Dog. | Q Paula log."},
      {{{u"Red", u"Marta red"}}, {{u"cat", u"bat"}}, "Q Marta red bat. | A Dog. | Q Log."},
      {{{u"Red", u"Marta red"}}, {}, "Q Marta red cat. | A Dog. | Q Log."},
      {{{u"Dog", u"Hog"}, {u"Red", u"Bed"}},
       {{u"Dog", u"Fog"}},
       "Q Bed cat. | A Fog. | Q Log.",
       "page 1 line 2"},
      {{{u"cat", u"|"}}, {{u"Log", u"Fog"}}, "Q Red  | Q cat. | A Dog. | Q Fog."},
      {{{u"cat", u"|"}}, {{u"cat", u"bat"}}, "Q Red bat. | A Dog. | Q Log.", "page 1 line 1"},
      {{{u"|Dog", u""}}, {{u"Log", u"Fog"}}, "Q Red cat.Dog. | Q Fog."},
      {{{u"Dog", u"Fog"}}, {{u"Dog", u"Fog"}}, "Q Red cat. | A Fog. | Q Log."},
  };
  road.prompts.Answer(str::kTakeLaterCorrections, Answer::kYes);
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.text);
    road.prompts.Forget();
    fs::remove_all(road.folder / "proof");
    road.StartAgain();
    road.Write("STKPWHR RED KAT -FPLT -FRPBLGTS TKOG -FPLT STKPWHR HROG -FPLT");
    road.End();
    Save();
    const std::string returned = Proofread(c.his);
    road.OpenAgain();
    Correct(c.hers);
    Save();
    road.folder.Write("job.qvx", returned);
    Open();
    EXPECT_EQ(road.Text(), c.text);
    const auto& asked = road.prompts.questions();
    const auto told =
        std::ranges::find(asked, int{str::kLaterWordsDiffer}, &ScriptedPrompts::Question::id);
    EXPECT_EQ(told != asked.end(), *c.differs != '\0');
    if (told != asked.end()) {
      EXPECT_THAT(told->extra, HasSubstr(c.differs));
      EXPECT_THAT(told->extra, HasSubstr("job (other version 1).qvx"));
      fs::remove(road.folder / "job (other version 1).qvx");
    }
    Save();
    road.prompts.Forget();
    Open();
    EXPECT_TRUE(road.prompts.Asked().empty()) << "she has decided";
  }
}

TEST_F(ReturnedCopy, OpensNothingThatWasRedactedSince) {
  road.prompts.Answer(str::kTakeLaterCorrections, Answer::kYes);
  road.Write("STKPWHR RED KAT -FPLT -FRPBLGTS TKOG HROG -FPLT");
  road.End();
  Save();
  const std::string returned = Proofread({{u"cat", u"bat"}, {u"log.", u"log!"}});
  road.OpenAgain();
  Correct({{u"cat", u"#"}, {u"Dog", u"#"}});
  Save();
  road.folder.Write("job.qvx", returned);
  Open();
  EXPECT_THAT(road.MarkedParagraphs(),
              testing::ElementsAre("Q Red <redacted:bat>.", "A <redacted:Dog> <typed:log!>"));
}

/// The afternoon comes from the notes, or without them.
TEST_F(ReturnedCopy, HasTheAfternoonAndTheCorrectionsOfTheMorning) {
  for (const int id :
       {str::kNotesMayBeAnothers, str::kTakeCorrectedText, str::kTakeLaterCorrections}) {
    road.prompts.Answer(id, Answer::kYes);
  }
  for (const char* const afternoon : {"STKPWHR TKOG KAT -FPLT", "TKOG KAT -FPLT"}) {
    for (const bool are_notes_short : {false, true}) {
      SCOPED_TRACE(afternoon + std::to_string(are_notes_short));
      fs::remove_all(road.folder / "proof");
      road.StartAgain();
      road.Write("STKPWHR RED KAT -FPLT -FRPBLGTS TKOG -FPLT");
      road.End();
      Save();
      const std::string returned = Proofread({{u"Dog", u"Fog"}});
      const std::string notes = road.folder.Read("job.not");
      road.OpenAgain();
      Correct({{u"Red", u"Bed"}});
      road.Write(afternoon);
      road.End();
      Correct({{u"og cat", u"og bat"}});
      for (int backup = 0; backup < 12; ++backup) {
        Correct({{u"Bed", u"Bed"}});
        Save();
      }
      Correct({{u"Dog", u"Fog"}});
      const std::string expected = road.Text();
      const std::string strokes = road.StrokesInNotes();
      road.folder.Write("job.qvx", returned);
      if (are_notes_short) road.folder.Write("job.not", notes);
      Open();
      EXPECT_EQ(road.Text(), expected);
      EXPECT_FALSE(WasAsked(str::kLaterWordsDiffer));
      road.Write("HROG");
      road.End();
      EXPECT_EQ(road.StrokesInNotes(), strokes + " HROG");
    }
  }
}

/// Each paragraph is hers, his or nobody's.
TEST_F(ReturnedCopy, ReadsAsIfBothHadWorkedInOneText) {
  for (const int id :
       {str::kNotesMayBeAnothers, str::kTakeCorrectedText, str::kTakeLaterCorrections}) {
    road.prompts.Answer(id, Answer::kYes);
  }
  for (const unsigned seed : RandomSeeds(20)) {
    std::mt19937 random(seed);
    const auto pick = [&random](int count) { return static_cast<int>(random() % count); };
    fs::remove_all(road.folder / "proof");
    fs::remove(road.folder / "job.qvx");
    road.StartAgain();
    const auto word = [](int paragraph, int index) {
      return "w" + std::to_string(paragraph) + "x" + std::to_string(index) + "y";
    };
    constexpr int kWords = 4;
    const int paragraphs = 3 + pick(6);
    const auto write = [&](int from, int to) {
      for (int i = from; i < to; ++i) {
        std::vector<std::string> entries = {i % 2 ? "{A}" : "{Q}"};
        for (int k = 0; k < kWords; ++k) entries.push_back(word(i, k));
        entries.push_back("{.}");
        road.WriteEntries(entries);
      }
      road.End();
    };
    std::string told;
    Corrections corrections[2];
    const auto correct = [&](int who, int i, bool may_join) {
      const std::u16string text = Utf8ToWide(word(i, 1 + pick(kWords - 1)));
      const std::u16string first = Utf8ToWide(word(i, 0)).substr(1);  // it may have a capital
      Corrections& all = corrections[who];
      const int way = pick(may_join ? 5 : 4);
      if (way == 0) all.push_back({text, u"new"});
      if (way == 1) all.push_back({text, u"more " + text});
      if (way == 2) all.push_back({text, u""});
      if (way == 3) all.push_back({text, u"|"});
      if (way == 4) all.push_back({u"|" + first, u""});
      told += (who ? "his " : "hers ") + WideToUtf8(all.back().from + u">" + all.back().to) + "; ";
    };
    write(0, paragraphs);
    Save();
    for (int i = 0, before = 2; i < paragraphs; ++i) {
      const int who = pick(3);
      if (who < 2) correct(who, i, i > 0 && before == who);
      before = who;
    }
    SCOPED_TRACE("QUORVEX_FIRST_ROUND=" + std::to_string(seed) + " " + told);
    const std::string returned = Proofread(corrections[1]);
    road.OpenAgain();
    Correct(corrections[0]);
    if (pick(2) == 0) {
      told += "afternoon";
      write(paragraphs, paragraphs + 2);
      correct(0, paragraphs, false);
      Correct({corrections[0].back()});
    }
    Save();
    Correct(corrections[1]);
    const std::string expected = road.Text();
    road.folder.Write("job.qvx", returned);
    road.prompts.Forget();
    Open();
    EXPECT_EQ(road.Text(), expected);
    EXPECT_FALSE(WasAsked(str::kLaterWordsDiffer));
    if (HasFailure()) return;
  }
}

}  // namespace
}  // namespace quorvex
