#include "layout/exports/ascii_file.h"

#include <fstream>

#include <gmock/gmock.h>

#include "core/files/files.h"
#include "layout/scripted_transcript.h"
#include "string_ids/core.h"
#include "string_ids/layout.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

TEST(AsciiFile, IsWrittenSentAndCopied) {
  const TempFolder folder;
  CUserSet user({folder / "program", folder / "docs", folder / "desktop", {}});
  ScriptedPrompts prompts;
  const auto document = MakeTranscript("T The end");
  document->SetPath(folder / "Smith.qvx");
  document->GetFirstParagraph().SetText(u"The end, Łucja");

  AsciiFileJob job;
  job.path = GetAsciiPath(*document, user);
  EXPECT_EQ(job.path.filename(), "Smith.txt");
  EXPECT_EQ(GetEbookPath(*document, user, "E_").filename(), "E_Smith.txt");
  job.text.style.html_index = 1;
  job.write_html = [&](const std::filesystem::path& text, const TextExportResult& exported) {
    EXPECT_EQ(exported.pages.size(), 1u);
    const auto html = std::filesystem::path(text).replace_extension("htm");
    std::ofstream(html) << "html";
    return std::vector{html};
  };
  std::size_t sent = 0;
  job.send_mail = [&](const auto& files) { sent = files.size(); };
  job.copies = 3;
  job.report = true;
  ASSERT_TRUE(WriteAsciiFile(*document, user, job));
  EXPECT_EQ(sent, 2u);
  std::string copy;
  ASSERT_TRUE(ReadWholeFile(user.ResolveFolder("ASCIIOUT", "Smith.txt"), copy));
  EXPECT_NE(copy.find("The end, Lucja\r\n"), copy.npos);
  EXPECT_TRUE(std::filesystem::exists(user.ResolveFolder("ASCIIOUT", "Smith.htm")));
  // Three copies were asked for, but a fixed folder gets only one.
  EXPECT_THAT(prompts.Asked(), testing::ElementsAre(str::kAsciiComplete));

  prompts.Forget();
  AsciiFileJob only_text = job;
  only_text.text.style.html_index = 0;
  ASSERT_TRUE(WriteAsciiFile(*document, user, only_text));
  EXPECT_THAT(prompts.Asked(), testing::ElementsAre(str::kAsciiComplete));
  std::ofstream(user.ResolveFolder("ASCIIOUT", "Smith.txt")) << "another Smith";
  prompts.Forget();
  prompts.Answer(str::kReplaceAsciiCopy, Answer::kNo);
  ASSERT_TRUE(WriteAsciiFile(*document, user, only_text));
  EXPECT_THAT(prompts.Asked(), testing::ElementsAre(str::kReplaceAsciiCopy));
  user.SetNamedFolder("ASCIIOUT", job.path.parent_path());
  prompts.Forget();
  ASSERT_TRUE(WriteAsciiFile(*document, user, job));
  EXPECT_THAT(prompts.Asked(), testing::ElementsAre(str::kAsciiComplete)) << "it's its own copy";

  prompts.Forget();
  AsciiFileJob no_page = job;
  no_page.text.pages = "99";
  EXPECT_FALSE(WriteAsciiFile(*document, user, no_page));
  EXPECT_THAT(prompts.Asked(), testing::ElementsAre(str::kNoPageToExport));
  EXPECT_EQ(std::filesystem::file_size(job.path), copy.size()) << "the earlier export stays";

  prompts.Forget();
  job.path = folder / "Smith.qvx" / "no folder.txt";
  std::ofstream(folder / "Smith.qvx") << "a file";
  EXPECT_FALSE(WriteAsciiFile(*document, user, job));
  EXPECT_THAT(prompts.Asked(), testing::ElementsAre(str::kFileDidNotOpen));
}

TEST(AsciiFile, EbooksHaveTheStyleForSummation) {
  EXPECT_EQ(FindEbookStyle({{.name = "Plain"}, {.name = "My summation"}}), 1);
  EXPECT_EQ(FindEbookStyle({{.name = "Plain"}}), 0);
}

}  // namespace
}  // namespace quorvex
