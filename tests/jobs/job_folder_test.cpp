#include <gmock/gmock.h>

#include "core/text/code_page.h"
#include "document/editing/text_edit.h"
#include "document/job/info_text.h"
#include "document/model/print_command.h"
#include "job_desk.h"
#include "jobs/manager/destinations.h"
#include "jobs/manager/job_texts.h"
#include "support/fake_clock.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;
using namespace std::string_literals;
using testing::AllOf;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;

struct JobFolders : JobDesk {
  std::string Current() const { return folder.jobs()[folder.current().job].name; }
  std::string Meant() const { return Names(folder.GetSelectedPaths()); }
};

TEST_F(JobFolders, FilesOfOneNameInAnyLetterCaseAreAJobAndKeepTheirNames) {
  Make({"A.qvx", "a.not", "A_x.wav", "a.ZIP", "A.txt", "A.dix", "B_1_2.wav", "_C.qvx", "D.E.qvx",
        "F.mod", "F.ELG", ".A.qvx.lock", ".A.bk.origin", ".~12-0.tmp", "sub/G.qvx", "README",
        "Żak.not", "żak.qvx"});
  std::vector<std::string> jobs;
  for (int job = 0; job < std::ssize(folder.jobs()); ++job) {
    folder.SetCurrent({job});
    jobs.push_back(Meant());
  }
  EXPECT_THAT(jobs, ElementsAre("_C.qvx", "a.ZIP a.not A.qvx A.dix A.txt A_x.wav", "B_1_2.wav",
                                "D.E.qvx", "README", "Żak.not żak.qvx"));
  EXPECT_EQ(folder.jobs()[2].files[0].name.suffix, "_1_2");
  EXPECT_EQ(folder.jobs()[3].name, "D.E");
}

TEST_F(JobFolders, ALargeFolderLosesNoFile) {
  constexpr int kJobs = 1100;
  for (int job = 0; job < kJobs; ++job) {
    for (const char* ending : {".not", ".qvx"}) home.Write("jobs/" + IntToString(job) + ending, "");
  }
  folder.ScanJobs(jobs);
  SelectAll();
  EXPECT_EQ(std::ssize(folder.jobs()), kJobs);
  EXPECT_EQ(std::ssize(folder.GetSelectedPaths()), 2 * kJobs);
}

TEST_F(JobFolders, TheCurrentJobStaysThroughSortingAndScanning) {
  Make({"a.qvx", "b.not", "B.qvx", "c.qvx"});
  fs::last_write_time(jobs / "B.qvx", fs::last_write_time(jobs / "a.qvx") - 1h);
  folder.GoToJob("C");
  Make({"0.qvx"});
  folder.SortBy(JobColumn::kEdited);
  EXPECT_EQ(folder.jobs().front().name, "B");
  folder.SortBy(JobColumn::kEdited);
  EXPECT_EQ(folder.jobs().back().name, "B");
  EXPECT_EQ(Current(), "c");
  folder.SortBy(JobColumn::kName);
  EXPECT_EQ(folder.jobs().front().name, "0");
}

TEST_F(JobFolders, RowsAreWalkedTypedForAndSelected) {
  FakeClock clock;
  Make({"Moss.qvx", "Sand.not", "Sand.qvx", "Smith.qvx"});
  folder.Expand(1, true);
  const std::pair<int, const char*> moves[] = {{-1, "Moss.qvx"},
                                               {1, "Sand.not Sand.qvx"},
                                               {1, "Sand.not"},
                                               {9, "Smith.qvx"},
                                               {-1, "Sand.qvx"}};
  for (const auto& [steps, meant] : moves) {
    folder.Move(steps);
    EXPECT_EQ(Meant(), meant);
  }
  for (const char16_t key : {u's', u'm'}) folder.FindByTyping(key);
  EXPECT_EQ(Current(), "Smith");
  clock.Advance(1001ms);
  for (const char16_t key : {u'S', u'a', u'x'}) folder.FindByTyping(key);
  EXPECT_EQ(Current(), "Sand");

  folder.Toggle({1, 0});
  EXPECT_EQ(Meant(), "Sand.not");
  folder.Toggle({1});
  EXPECT_FALSE(folder.HasSelection());
  folder.ToggleUpTo(2);
  EXPECT_EQ(Meant(), "Sand.not Sand.qvx Smith.qvx");
}

TEST_F(JobFolders, ALateRecordingBelongsToItsSelectedJob) {
  Make({"Moss.qvx", "Sand.not", "Sand.qvx", "Smith.not", "Smith.qvx"});
  folder.Toggle({1});
  folder.Toggle({2, 1});
  folder.Expand(2, true);
  folder.SetCurrent({2, 1});
  for (const char* name : {"Ash.qvx", "Sand.wav", "Smith.dix"}) home.Write("jobs/"s + name, "");
  EXPECT_TRUE(folder.Renew());
  EXPECT_EQ(Meant(), "Sand.not Sand.qvx Sand.wav Smith.qvx");
  folder.ClearSelection();
  EXPECT_EQ(Meant(), "Smith.qvx");
  fs::remove(jobs / "Smith.qvx");
  EXPECT_FALSE(folder.Renew()) << "another file has taken its place";
}

TEST_F(JobFolders, OfAWholeJobOnlyTheTranscriptIsOpened) {
  Make({"a.not", "a.qvx", "b.qvx", "b.wav"});
  folder.Toggle({1, 1});
  EXPECT_EQ(Names(GetFilesToOpen(folder)), "b.wav");
  folder.Toggle({0});
  EXPECT_EQ(Names(GetFilesToOpen(folder)), "a.qvx");
  folder.Expand(0, true);
  EXPECT_EQ(Names(GetFilesToOpen(folder)), "a.not a.qvx b.wav");
}

TEST_F(JobFolders, TheHeadOfATranscriptIsShownAndSearched) {
  MakeTranscript("Moss.QVX", 3, [](CEngDoc& transcript) {
    transcript.SetInfoInt(DocInfoKey::kTimeEdited, 3725);
    transcript.EditHeaderKeepingLayout().speakers = {{.master = "X"},
                                                     {.master = "Y", .current = "MR. LEE"}};
    transcript.EditHeaderKeepingLayout().user_data = {{u"CASE", u"Moss v. Oak"}};
  });
  Make({"Abel.qvx", "Zorn.not"});
  const std::string text = WStringToStdString(BuildInfoText(jobs / "Moss.QVX"));
  EXPECT_THAT(text, HasSubstr("speakers _____\r\nMR. LEE\r\n\r\n_____ statistics _____\r\n"
                              "time edited: 1:2:"));
  EXPECT_THAT(text, EndsWith("_____ variables _____\r\nCASE=Moss v. Oak"));
  EXPECT_EQ(BuildInfoText(jobs / "Abel.qvx"), u"");

  EXPECT_TRUE(SearchJobs(folder, u"v. oak"));
  EXPECT_EQ(Current(), "Moss");
  EXPECT_FALSE(SearchJobs(folder, u"v. oak"));
  EXPECT_EQ(Current(), "Moss");
}

TEST_F(JobFolders, TheSummaryHasItsColumns) {
  MakeTranscript("SMITH.qvx", 1);
  fs::resize_file(jobs / "SMITH.qvx", 51200);
  home.Write("jobs/SMITH.not", std::string(2048, 'x'));
  Make({"LI.qvx"});
  EXPECT_EQ(*SummarizeJobs(folder),
            "Job name           Pages\r\n\r\n"
            "LI                             0K  qvx\r\n"
            "SMITH                  1      52K  not/qvx\r\n\r\nTotal pages: 1\r\n");
  folder.Toggle({1, 0});
  folder.Expand(1, true);
  EXPECT_THAT(*SummarizeJobs(folder), HasSubstr("Pages\r\n\r\n"
                                                "SMITH                  1      52K  \r\n"
                                                "  [not] Notes                  2K\r\n"
                                                "  [qvx] Transcript            50K\r\n"));
}

TEST_F(JobFolders, TheSummaryCountsPagesAndNotTheirNumbers) {
  const auto begin_volume = [](CEngDoc& day) {
    CDocHandle end(day, day.CreateParagraph(day.GetLastParagraph()));
    MakePrintCommand(end, kNewPageNumber);
    end.GetParagraph().SetLabel(100);
    day.CreateParagraph(end.GetParagraph());
    end.MoveToDocumentEnd();
    InsertText(end, u"Good morning.");
  };
  home.Write("jobs/Łukasz.not", "");
  MakeTranscript("Day.qvx", 1, begin_volume);
  folder.ScanJobs(jobs);
  EXPECT_THAT(*SummarizeJobs(folder),
              AllOf(HasSubstr("Łukasz    "), HasSubstr("Total pages: 2\r\n")));
  const auto open = registry.transcripts.Open(jobs / "Day.qvx");
  begin_volume(*open);
  EXPECT_THAT(*SummarizeJobs(folder), HasSubstr("Total pages: 3\r\n")) << "as it is now";
}

TEST_F(JobFolders, TabsBeginWithTheJobs) {
  settings.List(SettingsList::kPaths) = {"aux=a", "BACKUP=b", "JOB=j", "no name", "AUX=x"};
  EXPECT_THAT(ListTabFolders(settings),
              ElementsAre("JOB", "AUX", "BACKUP", "DESKTOP", "DOC", "aux"));
}

}  // namespace
}  // namespace quorvex
