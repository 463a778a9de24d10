#include <gmock/gmock.h>

#include "core/files/files.h"
#include "job_desk.h"
#include "jobs/delivery/delivery_plan.h"
#include "jobs/delivery/delivery_run.h"
#include "string_ids/core.h"
#include "string_ids/jobs.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;

DeliveryTask Task(int type, int value = 0) {
  DeliveryTask task;
  task.type = type;
  task.value = value;
  return task;
}

DeliveryTask Transfer(int type, std::vector<std::string> types,
                      std::vector<std::string> places = {}) {
  DeliveryTask task = Task(type);
  task.transfer = {std::move(types), std::move(places), type};
  return task;
}

struct Delivery : JobDesk, DeliveryOffice {
  Delivery() { document().ascii_styles = {{.name = "Plain"}, {.name = "Web", .html_index = 1}}; }

  DocumentSettings& document() { return settings.settings.document; }

  bool Print(CEngDoc& transcript, const PrintJob& job) override {
    done.push_back("print " + job.pages + ' ' + job.volumes);
    return transcript.GetPath().stem() != jams;
  }
  bool WritePdf(CEngDoc&, const PrintJob& job, const PdfOptions&, const fs::path& path) override {
    return static_cast<bool>(ReplaceFile(path, job.pages));
  }
  bool WriteBundle(const CEngDoc&, const Files& files, const fs::path& path) override {
    return static_cast<bool>(ReplaceFile(path, Names(files)));
  }
  bool Mail(const Files& files, const std::vector<std::string>&) override {
    done.push_back("mail " + Names(attached = files));
    return true;
  }
  void ShowBundle(const fs::path& path) override { done.push_back("show " + Names({path})); }

  std::vector<std::string> done;
  Files attached;
  std::string jams;
};

TEST_F(Delivery, TasksTakeWhatWasMadeOrElseWhatIsThere) {
  Make({"Oak.qvx", "oak.PDF", "Oak_(Web).txt", "Oak.dix", "Oak_AB.dix", "OAK.NOT", "Oak.wav",
        "oak_3.WAV"});
  const DeliveryTask pdf = Task(kDeliverPdf, kPrintMultiPageWithIndex), text = Task(kDeliverAscii);
  const DeliveryTask both = Transfer(kDeliverCopy, {"TXT", "PDF"});
  const std::pair<std::vector<DeliveryTask>, const char*> cases[] = {
      {{pdf, text, Task(kDeliverBundle)}, "Oak.txt Oak_MULTI-IX.pdf"},
      {{pdf, text, Task(kDeliverBundle), both}, "Oak_Bundle.pdf"},
      {{pdf, text, both}, "Oak.txt Oak_MULTI-IX.pdf"},
      {{text, Task(kDeliverBundle), Transfer(kDeliverEmail, {"TXT"})}, "Oak.txt"},
      {{Transfer(kDeliverMove, {"WAV"})}, "Oak.wav oak_3.WAV"},
      {{both}, "Oak_(Web).txt oak.PDF"},
      {{Task(kDeliverPdf), Task(kDeliverPdf, kPrintIndexOnly), Transfer(kDeliverCopy, {"PDF"})},
       "oak.PDF Oak_2.pdf"},
      {{Task(kDeliverAscii, 1), Transfer(kDeliverMove, {"HTM", "NOT", "DIX"})},
       "Oak_(Web).htm Oak_(Web)_B.htm Oak_(Web)_I.htm OAK.NOT Oak.dix Oak_AB.dix"},
  };
  for (const auto& [tasks, files] : cases) {
    EXPECT_EQ(Names(PlanDelivery({"Oak"}, tasks, jobs, document()).back().files), files);
  }
  Make({"Elm.qvx"});
  settings.SetNamedFolder("WAV", home / "audio");
  home.Write("audio/Elm_2.wav", "");
  const std::vector audio{Transfer(kDeliverCopy, {"WAV"})};
  EXPECT_EQ(Names(PlanDelivery({"Elm"}, audio, jobs, document()).back().files), "Elm_2.wav");
}

TEST_F(Delivery, AFailingTaskStopsItsJobOnly) {
  for (const char* name : {"Elm.qvx", "Oak.qvx"}) MakeTranscript(name, 3);
  jams = "Elm";
  user.Answer(str::kDeliveryStoppedGoOn, Answer::kYes);
  const std::vector tasks{Task(kDeliverPrint), Task(kDeliverAscii), Task(kDeliverBundle),
                          Transfer(kDeliverEmail, {"PDF"})};
  EXPECT_EQ(RunDelivery({{"Gone"}, {"Elm", "2"}, {"Oak", "1", "odd"}}, tasks, *this, *this), 1);
  EXPECT_THAT(done, ElementsAre("print 2 all", "print 1 odd", "mail Oak_Bundle.pdf"));
  EXPECT_THAT(user.Asked(),
              ElementsAre(str::kNotFound, str::kDeliveryStoppedGoOn, str::kDeliveryStoppedGoOn));
  EXPECT_EQ(Listing(), "Elm.qvx Oak.qvx Oak.txt Oak_Bundle.pdf");
  EXPECT_TRUE(registry.transcripts.all().empty());

  EXPECT_EQ(RunDelivery({{"Oak"}}, tasks, *this, *this), 1);
  EXPECT_EQ(done.back(), "show Oak_Bundle.pdf");
}

TEST_F(Delivery, AJobOfACaseIsDeliveredFromItsFolder) {
  fs::create_directory(jobs / "Lee");
  for (const char* const name : {"Oak.qvx", "Lee/Oak.qvx"}) MakeTranscript(name, 3);
  const std::vector tasks{Task(kDeliverAscii), Transfer(kDeliverCopy, {"TXT"}, {home / "firm"})};
  EXPECT_EQ(RunDelivery({{"Lee/Oak"}}, tasks, *this, *this), 1);
  EXPECT_EQ(Listing() + ", " + Listing("jobs/Lee"), "Lee Oak.qvx, Oak.qvx Oak.txt");
  EXPECT_EQ(Listing("firm"), "Oak.txt");
}

TEST_F(Delivery, AMoveReachesEveryPlaceAndLeavesTheMailItsFiles) {
  Make({"Oak.pdf", "Oak.not"});
  const std::vector tasks{Transfer(kDeliverEmail, {"PDF"}),
                          Transfer(kDeliverMove, {"PDF", "WAV"}, {home / "a", home / "b"})};
  user.Answer(str::kDeliverWithoutTypes, {Answer::kNo, Answer::kYes});
  for (const int delivered : {0, 1}) {
    EXPECT_EQ(RunDelivery({{"Oak"}}, tasks, *this, *this), delivered);
    EXPECT_EQ(Listing(), delivered ? "Oak.not" : "Oak.not Oak.pdf");
    EXPECT_TRUE(fs::exists(attached.at(0)));
    fs::remove_all(attached.at(0).parent_path());
  }
  EXPECT_EQ(home.Read("a/Oak.pdf") + home.Read("b/Oak.pdf"), "Oak.pdfOak.pdf");
}

TEST_F(Delivery, WhatWasMadeBeforeTheLastChangeGoesOutOnlyIfTheUserWants) {
  Make({"Oak.txt", "Oak.pdf", "Oak.not"});
  MakeTranscript("Oak.qvx", 3);
  const auto transcript = registry.transcripts.Open(jobs / "Oak.qvx");
  const DeliveryTask text = Task(kDeliverAscii), pack = Task(kDeliverBundle);
  const DeliveryTask mail = Transfer(kDeliverEmail, {"TXT", "NOT"});
  const DeliveryTask all = Transfer(kDeliverEmail, {"TXT", "PDF", "QVX"});
  // Each row finds the texts of an earlier day, and a transcript that has been changed since.
  const std::pair<std::vector<DeliveryTask>, const char*> cases[] = {
      {{mail}, "Oak.txt"}, {{pack}, "Oak.txt\nOak.pdf"},
      {{text, mail}, ""},  {{text, pack}, "Oak.pdf"},
      {{all}, ""},
  };
  for (const auto& [tasks, asked] : cases) {
    CDocHandle(*transcript).GetParagraph().SetSpacing(1);
    for (const bool goes_out : {false, true}) {
      for (const char* old : {"Oak.txt", "Oak.pdf"}) {
        fs::last_write_time(jobs / old, fs::file_time_type::clock::now() - std::chrono::hours(1));
      }
      user.Forget();
      user.Answer(str::kTextsAreOutdated, goes_out ? Answer::kYes : Answer::kNo);
      const bool has_question = *asked != '\0';
      EXPECT_EQ(RunDelivery({{"Oak"}}, tasks, *this, *this), goes_out || !has_question);
      EXPECT_EQ(has_question ? user.questions().at(0).extra : "", asked);
    }
  }
}

TEST_F(Delivery, WhatIsWrongWithTheFilesIsToldBeforeTheyGoOut) {
  MakeTranscript("Oak.qvx", 3, [](CEngDoc& transcript) {
    transcript.GetFirstParagraph().SetText(EncodeCode(kTypeCode, kFieldText) + u"{|CITY}");
  });
  for (const bool goes_out : {false, true}) {
    user.Forget();
    user.Answer(str::kHandOnWithFaults, goes_out ? Answer::kYes : Answer::kNo);
    const std::vector tasks{Task(kDeliverAscii), Transfer(kDeliverEmail, {"TXT"})};
    EXPECT_EQ(RunDelivery({{"Oak"}}, tasks, *this, *this), goes_out);
    EXPECT_EQ(std::ssize(done), goes_out);
    EXPECT_EQ(user.Asked().front(), str::kBlanksAreEmpty);
  }
}

TEST_F(Delivery, ABundleWithoutTheNamesOfItsCoverIsTold) {
  MakeTranscript("Oak.qvx", 3);
  settings.List(SettingsList::kCoverPage) = {"Deposition of", "{WITNESSNAME}"};
  const std::vector tasks{Task(kDeliverAscii), Task(kDeliverBundle)};
  EXPECT_EQ(RunDelivery({{"Oak"}}, tasks, *this, *this), 1);
  EXPECT_THAT(user.Asked(), ElementsAre(str::kBlanksAreEmpty));
}

TEST_F(Delivery, AFewPagesGoOutInThePlaceOfTheWholeTextOnlyIfTheUserWants) {
  MakeTranscript("Oak.qvx", 60);
  const DeliveryTask text = Task(kDeliverAscii), mail = Transfer(kDeliverEmail, {"TXT"});
  const struct {
    std::vector<DeliveryTask> tasks;
    const char* pages;
    bool is_asked;
  } runs[] = {
      {{text, mail}, "1", false},  // as he has chosen
      {{text, mail}, "1", false},   {{mail}, "all", true},
      {{text, mail}, "all", false}, {{mail}, "all", false},
  };
  for (const auto& run : runs) {
    user.Forget();
    user.Answer(str::kTextsArePartial, Answer::kNo);
    EXPECT_EQ(RunDelivery({{"Oak", run.pages}}, run.tasks, *this, *this), !run.is_asked);
    EXPECT_EQ(std::ranges::count(user.Asked(), int{str::kTextsArePartial}), run.is_asked);
  }
}

TEST_F(Delivery, NewAndEditedTasksFindTheirPlacesAndNames) {
  const std::vector tasks{Task(kDeliverPrint), Task(kDeliverPrint), Task(kDeliverAscii),
                          Task(kDeliverMove)};
  EXPECT_EQ(FindPlaceOfTask(tasks, Task(kDeliverPrint)), 2u);
  EXPECT_EQ(FindPlaceOfTask(tasks, Task(kDeliverPdf)), 3u);
  EXPECT_EQ(FindPlaceOfTask(tasks, Task(kDeliverCopy)), 4u);

  document().print.excerpt = 1;
  for (const auto& [type, description] :
       {std::pair{kDeliverPrint, "Multi-page"}, {kDeliverPdf, "PDF (Multi-page)"}}) {
    DeliveryTask task = CompleteTask(Task(type), document());
    EXPECT_EQ(task.print->excerpt, 0);
    task.print->multi_print = kPrintMultiPage;
    FollowOptions(task, Task(type), document());
    EXPECT_EQ(task.description, description);
    EXPECT_EQ(task.value, kPrintMultiPage);
  }
}

}  // namespace
}  // namespace quorvex
