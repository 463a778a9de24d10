#include "translation/session/working_dictionaries.h"

#include <gmock/gmock.h>

#include "dictionary/dix_doc.h"
#include "document/files/saving_job.h"
#include "document/job/job_dictionaries.h"
#include "document/model/names_in_labels.h"
#include "document/model/paragraph_label.h"
#include "translation/road.h"
#include "translation/session/speaker_entries.h"

namespace quorvex {

namespace {

using testing::ElementsAre;

TEST(WorkingDictionaries, PutBriefsBehindTheJobsOwnDictionaries) {
  const struct {
    int listed;
    bool briefs;
    std::size_t all;
  } cases[] = {{3, true, 10}, {12, true, 13}, {3, false, 3}};
  for (const auto& c : cases) {
    Road road;
    road.user.settings.translation.auto_brief = c.briefs;
    std::vector<JobDictionaryRef> listed(c.listed);
    UseJobDictionaries(road.document(), listed);
    // A second session must get the same dictionaries from what the first has stored.
    UseJobDictionaries(road.document(), road.document().header().dictionaries);
    const auto& used = road.document().header().dictionaries;
    ASSERT_EQ(used.size(), c.all);
    if (c.briefs) {
      EXPECT_EQ(used.back(), (JobDictionaryRef{.use = 1, .name = "AutoBrief"}));
    }
  }
}

TEST(WorkingDictionaries, KeepUnusedBriefsUntilTheirSessionEndsInOrder) {
  Road road("KAT = cat\nTKOG = dog\nHROG = log");
  road.user.settings.translation.auto_brief = true;
  road.Begin();
  Road::Define(*FindJobDictionary(road.document(), u"AutoBrief", kWithoutSearch),
               "KAT = Kate\nTKOG = Doug\nHROG = Lou");
  road.Crash();
  road.Write("KAT");
  road.session()->AwaitReturn();
  road.End();
  road.Write("TKOG");
  road.End();
  road.Write("HROG");
  road.End();
  EXPECT_EQ(road.Text(), "Kate Doug log");
}

/// The program was left open overnight, and at home names were defined for tomorrow.
TEST(WorkingDictionaries, TakeInWhatOthersHaveDefinedWhenASessionBegins) {
  Road road;
  road.document().EditHeader().dictionaries = {{.use = 1, .name = "people"}};
  CDixDoc* const job = OpenJobDictionary(road.document(), 0, kWithoutSearch);
  const auto left_open = road.registry.dictionaries.Open(job->GetPathName());
  CDixDoc at_home;
  ASSERT_TRUE(at_home.OnOpenDocument(job->GetPathName()));
  Road::Define(at_home, "KAT = Kate");
  road.Write("KAT");
  Road::Define(at_home, "KAT = Cathy");
  road.Write("KAT");
  road.End();
  road.Write("KAT");
  road.End();
  EXPECT_EQ(road.Text(), "Kate Kate Cathy");
}

TEST(WorkingDictionaries, CountReminders) {
  Road road;
  const auto remind = road.registry.dictionaries.Open(road.folder / "remind.dix");
  DixEntry entry;
  entry.key = EncodeStenoText(kStandardLayout, "KAT");
  entry.text = "cat";
  entry.use_count = 77;
  CountReminder(remind.get(), entry);
  CountReminder(remind.get(), entry);
  ASSERT_TRUE(remind->Lookup(entry));
  EXPECT_EQ(entry.use_count, 2);
  CountReminder(nullptr, entry);
}

// Speakers --------------------------------------------------------------------------------------

class Speakers : public testing::Test {
 protected:
  Speakers() {
    road.document().EditHeader().dictionaries = {{.use = 1, .name = "people"}};
    job = OpenJobDictionary(road.document(), 0, kWithoutSearch);
  }
  void Load() {
    LoadSpeakerEntries(road.document(), &road.dictionary(), [this] { ++asked; });
  }
  std::vector<std::string> Names() {
    std::vector<std::string> names;
    for (const SpeakerEntry& speaker : road.document().header().speakers) {
      if (speaker.master.empty()) continue;
      names.push_back(speaker.master + "=" + speaker.current + "," + std::to_string(speaker.group));
    }
    return names;
  }

  Road road{"SKWRAO = {S:PLAINTIFF}\nEUFPLT = {S:DEFENDANT}\nKAT = cat"};
  CDixDoc* job;
  int asked = 0;
};

TEST_F(Speakers, GetTheNamesOfTheJob) {
  Road::Define(*job, "SKWRAO = {s:SMITH, M.D.}\nEUFPLT = {S:MR. JONES}\nKAT = Kate");
  Load();
  EXPECT_THAT(Names(), ElementsAre("DEFENDANT=MR. JONES,0", "PLAINTIFF=SMITH, M.D.,0"));
  EXPECT_EQ(asked, 0);
  road.Write("SKWRAO KAT");
  road.session()->FlushPending();
  EXPECT_EQ(road.Text(), "SMITH, M.D.:  Kate");
  road.document().EditHeader().speakers[1].group = 3;
  AddSpeakersToJobDictionary(road.document());

  // The next job with the same dictionary finds the speaker there, even with a comma in the name.
  road.document().EditHeader().speakers = {{.master = "PLAINTIFF"}, {.master = "WITNESS"}};
  road.user.settings.edit.load_speakers = false;
  Load();
  EXPECT_THAT(Names(), ElementsAre("PLAINTIFF=SMITH, M.D.,3", "WITNESS=,0"));
  EXPECT_EQ(asked, 1) << "one name is missing";

  // The title of one speaker may be the beginning of another's.
  job->AddTextKeyEntry("=THE COURT", "JUDGE ADAMS,1");
  road.document().EditHeader().speakers = {{.master = "THE COURT"}, {.master = "THE COURT CLERK"}};
  Load();
  EXPECT_THAT(Names(), ElementsAre("THE COURT=JUDGE ADAMS,1", "THE COURT CLERK=,0"));

  job->AddTextKeyEntry("=WITNESS", "\\DR. KIM,2\\DR. KING,0");  // merged with a scopist's
  road.document().EditHeader().speakers = {{.master = "WITNESS"}};
  Load();
  EXPECT_THAT(Names(), ElementsAre("WITNESS=DR. KIM,2"));
}

TEST_F(Speakers, AreThoseOfTheDayBeforeWhoseDictionaryIsUsed) {
  job->AddTextKeyEntry("=PLAINTIFF", "MS. JONES,0");
  road.document().EditHeader().speakers.clear();
  Load();
  EXPECT_THAT(Names(), ElementsAre()) << "it may belong to all jobs";
  road.folder.Write("people.qvx", "");
  Load();
  EXPECT_THAT(Names(), ElementsAre("PLAINTIFF=MS. JONES,0"));
  road.Write("SKWRAO KAT");
  road.End();
  EXPECT_EQ(road.Text(), "MS. JONES:  Cat");
}

TEST_F(Speakers, StandWhereTheyStoodInTheJobBefore) {
  const SpeakerEntry usual{.master = "THE COURT", .current = "THE COURT"};
  const auto make = [](const char* name) { return SpeakerEntry{.master = name, .current = name}; };
  road.document().EditHeader().speakers = {
      {}, make("MS. ROE"), {}, make("MR. LEE"), make("MR. AY")};
  AddSpeakersToJobDictionary(road.document());
  SavingJob(TakeSnapshot(road.document())).WriteTo(road.folder / "people.qvx");
  Road::Define(*job, "SKWRAO = {S:MR. LEE}");

  road.document().EditHeader().speakers = {{}, {}, {}, {.hotkey = "3"}, usual, {}};
  Load();
  std::vector<std::string> rows;
  for (const SpeakerEntry& speaker : road.document().header().speakers) {
    rows.push_back(speaker.current + speaker.hotkey);
  }
  EXPECT_THAT(rows, ElementsAre("MR. AY", "MS. ROE", "", "MR. LEE3", "THE COURT", ""));
}

TEST_F(Speakers, KeepLettersThatTheDictionaryLacksForTheNextJob) {
  const std::u16string name = u"MS. \u0141O\u015A";
  road.document().EditHeader().speakers = {
      {.master = "PLAINTIFF", .current = WStringToStdString(name)}};
  KeepNameForLabels(road.document(), name);
  AddSpeakersToJobDictionary(road.document());

  road.document().EditHeader().labels.clear();
  road.document().EditHeader().speakers = {{.master = "PLAINTIFF"}};
  road.Write("SKWRAO KAT");
  road.End();
  EXPECT_EQ(GetLabelText(road.document(), road.document().GetFirstParagraph()), name);
}

TEST_F(Speakers, KeepWhatTheTranscriptKnows) {
  road.user.settings.edit.speakers = {{.master = "THE COURT", .current = "THE COURT"}};
  road.document().EditHeader().speakers = {
      {.master = "PLAINTIFF", .current = "MS. ADAMS", .hotkey = "F5"}};
  road.Write("SKWRAO KAT");
  road.End();
  EXPECT_EQ(road.Text(), "MS. ADAMS:  Cat");
  EXPECT_EQ(road.document().header().speakers.front().hotkey, "F5");
}

TEST_F(Speakers, DropOnlyConflictsThatWereCollectedFromTheMainDictionary) {
  road.Define("TKAOER = \\deer\\dear\nU = \\you\\ewe");
  Road::Define(*job, "TKAOER = \\deer\\dear\nU = \\Hugh\\you\nTWO = \\two\\too");
  road.user.settings.translation.make_edit_info = true;
  Load();
  const auto kept = [&](const char* steno) {
    DixEntry entry{.key = EncodeStenoText(kStandardLayout, steno)};
    return job->Lookup(entry);
  };
  EXPECT_FALSE(kept("TKAOER"));
  EXPECT_TRUE(kept("U"));
  EXPECT_TRUE(kept("TWO"));
}

TEST_F(Speakers, GetTheEntriesOfTheTemplate) {
  Road::Define(*job, "SKWRAO = {S:MR. SMITH}");
  const auto pattern =
      road.registry.dictionaries.Open(road.user.ResolveFolder("DIX", "TEMPLATE.DIX"));
  DixEntry entry;
  entry.key = std::string("\x40\0\0\0\0\0", 6) + EncodeStenoText(kStandardLayout, "KAT");
  entry.text = "{N}(## answered.)";
  pattern->StoreEntry(entry);
  Load();
  DixEntry made;
  made.key = EncodeStenoText(kStandardLayout, "SKWRAO/KAT");
  ASSERT_TRUE(job->Lookup(made));
  EXPECT_EQ(made.text, "{N}(MR. SMITH answered.)");
}

}  // namespace

}  // namespace quorvex
