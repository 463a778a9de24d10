#include <QImage>
#include <cstdio>
#include <nlohmann/json.hpp>

#include <gmock/gmock.h>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "document/files/partial_texts.h"
#include "layout/scripted_transcript.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/layout.h"
#include "support/full_disk.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"
#include "windows/layout/print/printout.h"

namespace quorvex {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

/// A transcript whose first two pages both have the number 1.
constexpr const char* kScript =
    "redact = 1\n"
    "label 1 {P7}\n"
    "1011 0|WITNESSES\n"
    "Q Neighbor [redact]Margaret\n"
    "1012 0|Map \"A\".txt\n"
    "S THE COURT|Proceed, counsel.\n"
    "1001 1\n"
    "1012 0|Lost.txt\n"
    "T Zebras crossed.\n"
    "1001 7\n"
    "T Counsel rested.";

class Pdf : public testing::Test {
 protected:
  Pdf() {
    document->SetPath(folder / "Smith.qvx");
    folder.Write("Map \"A\".txt", "north");
    job.settings.multi_print = kPrintFullSizedWithIndex;
  }

  bool Write() { return WritePdfFile(*document, job, options, folder / "Smith.pdf"); }

  /// Runs a command in the folder and returns what it prints, including errors.
  std::string Run(const std::string& command) const {
    std::string text;
    FILE* pipe =
        popen(("cd " + folder.path().string() + " && (" + command + ") 2>&1").c_str(), "r");
    for (int character; (character = fgetc(pipe)) != EOF;) text += static_cast<char>(character);
    EXPECT_EQ(pclose(pipe), 0) << command << '\n' << text;
    return text;
  }

  /// The bookmarks as "title>page", with their children in brackets.
  std::string Outline() const {
    return Describe(
        nlohmann::json::parse(Run("qpdf --json --json-key=outlines Smith.pdf"))["outlines"]);
  }
  static std::string Describe(const nlohmann::json& items) {
    std::string text;
    for (const auto& item : items) {
      text += item["title"].get<std::string>();
      if (!item["destpageposfrom1"].is_null()) text += '>' + item["destpageposfrom1"].dump();
      text += item["kids"].empty() ? ";" : '{' + Describe(item["kids"]) + '}';
    }
    return text;
  }

  void MakeCertificates() {
    Run("openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -subj /CN=Mary "
        "-keyout key.pem -out cert.pem && "
        "export='openssl pkcs12 -export -in cert.pem -passout pass:right' && "
        "$export -inkey key.pem -out new.pfx && $export -inkey key.pem -legacy -out old.pfx && "
        "$export -nokeys -out public.pfx && head -c 200 new.pfx >cut.pfx");
  }

  TempFolder folder;
  CUserSet user{{.documents = folder.path()}};
  UserSetReplacement use_user{user};
  ScriptedPrompts prompts;
  std::unique_ptr<CEngDoc> document = MakeTranscript(kScript);
  PrintJob job{PrintSettings::OfNewUser()};
  PdfOptions options;
};

TEST_F(Pdf, HasWordsOutlineAndExhibitsButNothingRedacted) {
  ASSERT_TRUE(Write());
  EXPECT_FALSE(PartialTexts().Hold(folder / "Smith.pdf"));
  EXPECT_THAT(
      Run("pdftotext -layout Smith.pdf -"),
      AllOf(HasSubstr("Proceed, counsel."), HasSubstr("counsel [2]"), Not(HasSubstr("Marg"))));
  EXPECT_EQ(Outline(),
            "WITNESSES{Neighbor (Page 7)>3;}"
            "CONTENTS{Lost.txt{Page 1, Line 1>2;}Map \"A\".txt{Open item;Page 1, Line 2>1;}}"
            "Speakers>4{THE COURT: [1]>1;}C>4{counsel [2]>1;crossed [1]>2;}N>4{Neighbor [1]>1;}"
            "P>4{Proceed [1]>1;}R>4{rested [1]>3;}Z>4{Zebras [1]>2;}");
  EXPECT_EQ(Run("qpdf --show-attachment='Map \"A\".txt' Smith.pdf"), "north");
  EXPECT_THAT(Run("qpdf --json Smith.pdf"),
              AllOf(HasSubstr(R"(Map \\u0022A\\u0022.txt)"), HasSubstr("/Link"),
                    HasSubstr(R"(search.query(\"THE COURT\")"), Not(HasSubstr("Marg"))));
  EXPECT_THAT(Run("qpdf --check Smith.pdf"), HasSubstr("not encrypted"));
  ASSERT_THAT(prompts.Asked(), ElementsAre(str::kExhibitsNotEmbedded));
  EXPECT_EQ(prompts.questions()[0].extra, "Lost.txt");

  options.pdf_autoix = options.pdf_exhibits = 0;
  job.settings.multi_print = kPrintFullSized;
  job.pages = "1";
  ASSERT_TRUE(Write());
  EXPECT_EQ(Outline(), "CONTENTS{Lost.txt{Page 1, Line 1>2;}Map \"A\".txt{Page 1, Line 2>1;}}");
  EXPECT_EQ(Run("qpdf --show-npages Smith.pdf"), "2\n");
  EXPECT_TRUE(PartialTexts().Hold(folder / "Smith.pdf"));
}

TEST_F(Pdf, HasExhibitsAndPicturesFromTheirFoldersOrFromBesideTheText) {
  std::filesystem::create_directories(folder / "Exhibits");
  folder.Write("Exhibits/Ex1.pdf", "north");
  QImage picture(9, 9, QImage::Format_RGB32);
  picture.fill(Qt::blue);
  ASSERT_TRUE(picture.save(QString::fromStdString((folder / "Seal.png").string())));
  document = MakeTranscript(
      "redact = 1\n1012 0|{DOC}Exhibits/Ex1.pdf\nQ Is this Exhibit 1?\n"
      "1016 0|{DOC}Pictures/Seal.png,0,0,999,0\n1016 0|{DOC}Pictures/Gone.png,0,0,999,0\n"
      "A Yes.\n1016 0|{DOC}Pictures/Sealed.png,0,0,999,0\nQ [redact]And this?");
  document->SetPath(folder / "Smith.qvx");
  ASSERT_TRUE(Write());
  EXPECT_EQ(Run("qpdf --show-attachment=Ex1.pdf Smith.pdf"), "north");
  EXPECT_THAT(Run("pdfimages -list Smith.pdf"), HasSubstr("image       9     9"));
  ASSERT_THAT(prompts.Asked(), ElementsAre(str::kPicturesAreMissing));
  EXPECT_EQ(prompts.questions()[0].extra, "{DOC}Pictures/Gone.png");
}

TEST_F(Pdf, ItsOutlineLeadsIntoTheVolumeThatAnIndexMeans) {
  // Sheets 2 to 4 have the page numbers 1 to 3, and so have sheets 5 to 7.
  document = MakeTranscript(
      "1011 0|EXAM\nS MR. LEE{P2}|\nS MS. COX{P3}|\nS MR. LEE{P2}{L1}|\n"
      "1011 0|EXBT\nS No. 8{P2}|\nS No. 7{P2}|\nS No. 9{P2}|\n"
      "1001 1\nT One.\n1000 0\n1011 0|EXBT|No. 9\nS MR. LEE|Exhibit 7.\n1000 0\nS MS. COX|Three.\n"
      "1001 1\n1013 0|{r###}\nT One.\n1000 0\nS MR. LEE|No, Exhibit 8, not 9.\n1000 0\nS THE "
      "COURT|Three.");
  job.settings.multi_print = kPrintFullSized;
  ASSERT_TRUE(Write());
  EXPECT_EQ(Outline(),
            "EXAM{MR. LEE{Page 2>3;Page ii>6;}MS. COX (Page 3)>4;}"
            "EXBT{No. 7 (Page 2)>3;No. 8 (Page ii)>6;No. 9 (Page 2)>3;}");
}

TEST_F(Pdf, ForArchivesHasNoScriptFileOrLock) {
  options.pdfa = 1;
  options.pdf_copyable = 0;
  ASSERT_TRUE(Write());
  EXPECT_THAT(Outline(), HasSubstr("counsel [2]>1{1/2>1;7/1>3;}"));
  EXPECT_THAT(
      Run("qpdf --json Smith.pdf"),
      AllOf(HasSubstr("GTS_PDFA1"), Not(HasSubstr("JavaScript")), Not(HasSubstr("EmbeddedFile"))));
  EXPECT_THAT(Run("qpdf --check Smith.pdf"), HasSubstr("not encrypted"));
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kArchiveHasNoExhibits));
}

TEST_F(Pdf, IsSignedAndLimited) {
  MakeCertificates();
  options.pdf_printable = 0;
  ASSERT_TRUE(user.profile.WriteText("User Info", "PDFOwnerPassword", "mine"));
  prompts.Enter(str::kPassword, {"right", "right", std::nullopt});
  for (const char* certificate : {"new.pfx", "old.pfx"}) {
    options.pdf_signature = PathText(folder / certificate);
    ASSERT_TRUE(Write());
    EXPECT_THAT(Run("pdfsig -nocert Smith.pdf"),
                AllOf(HasSubstr("Signature is Valid"), HasSubstr("Total document signed")));
  }
  EXPECT_THAT(Run("pdfinfo Smith.pdf"), HasSubstr("print:no copy:yes"));
  EXPECT_THAT(Run("qpdf --password=mine --check Smith.pdf"), HasSubstr("is owner password"));
  ASSERT_TRUE(Write());  // without the password there's no signature
  EXPECT_THAT(Run("qpdf --json Smith.pdf"), Not(HasSubstr("/ByteRange")));
}

TEST_F(Pdf, LeavesTheEarlierFileWhenItFails) {
  MakeCertificates();
  folder.Write("Smith.pdf", "earlier");
  const auto expect_failure = [&](const std::string& told) {
    prompts.Forget();
    EXPECT_FALSE(Write());
    EXPECT_EQ(folder.Read("Smith.pdf"), "earlier");
    EXPECT_THAT(prompts.Asked().empty() ? "" : prompts.questions().back().extra, HasSubstr(told));
  };
  const struct {
    const char *file, *password, *told;
  } certificates[] = {
      {"new.pfx", "wrong", "Incorrect certificate password"},
      {"none.pfx", "right", "Certificate file not found"},
      {"cut.pfx", "right", "Certificate file is invalid"},
      {"cert.pem", "right", "Unknown certificate format"},
      {"public.pfx", "right", "No private key found in certificate file"},
  };
  for (const auto& c : certificates) {
    options.pdf_signature = PathText(folder / c.file);
    prompts.Enter(str::kPassword, {c.password});
    expect_failure(c.told);
  }
  options = {};
  {
    const FullDisk full(1000);
    expect_failure("Smith.pdf");
  }
  prompts.CancelProgressAfter(2);
  expect_failure("");
  EXPECT_THAT(prompts.Asked(), ElementsAre());
  job.pages = "90";
  expect_failure("");
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kPrintRangeNotFound));
}

}  // namespace
}  // namespace quorvex
