#include <fstream>

#include <gtest/gtest.h>

#include "support/temp_folder.h"
#include "translation/blocks/auto_blocks.h"
#include "translation/output_stage.h"
#include "translation/translation_aids.h"

namespace quorvex {
namespace {

struct Offering : TranslationAids {
  void OnWritten(CTranInfo& stage) override {
    lines = blocks.FindAutoBlocks(stage.position().GetParagraph());
  }
  std::optional<std::string> GetAutoBlock(int number) override { return blocks.GetOffered(number); }

  AutoBlocks blocks;
  std::string lines;
};

TEST(AutoBlocks, AreListedFromTenCharactersOnAndInsertedByNumber) {
  TempFolder folder;
  OutputStage job;
  Offering aids;
  job.user.SetNamedFolder("AUTOBLOCK", folder / "blocks");
  job.SaveTranscript("AUTOBLOCK", "Sworn.qvx", {u"The court was sworn.", u"All rose."});
  job.SaveTranscript("AUTOBLOCK", "Recess.qvx", {u"The court took a recess."});
  job.SaveTranscript("AUTOBLOCK", "Other.qvx", {u"The jury left."});
  std::ofstream(folder / "blocks" / "Broken.qvx") << "no transcript";
  aids.blocks.LoadAutoBlocks(job.user, true);
  job.stage().SetAids(&aids);

  job.Write("the court");
  EXPECT_EQ(aids.lines, "");
  job.Write("{^ }");
  EXPECT_EQ(aids.lines, "1: (Recess) ...took a recess....\r\n2: (Sworn) ...was sworn....");
  job.Write("{/\"2/?AUB}");
  EXPECT_EQ(job.Text(), "The court was sworn.\nAll rose.");
  EXPECT_EQ(aids.lines, "");

  std::filesystem::remove(folder / "blocks" / "Other.qvx");
  std::filesystem::rename(folder / "blocks" / "Recess.qvx", folder / "blocks" / "Break.qvx");
  aids.blocks.LoadAutoBlocks(job.user, true);
  EXPECT_EQ(job.user.session.auto_blocks.size(), 2u);
  EXPECT_EQ(job.user.session.auto_blocks.begin()->second.second, "Break");
}

}  // namespace
}  // namespace quorvex
