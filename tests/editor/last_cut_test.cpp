#include "editor/blocks/last_cut.h"

#include <gtest/gtest.h>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/text_edit.h"
#include "document/files/saving.h"
#include "document/transcript_fixture.h"
#include "editor/edit_session.h"

namespace quorvex {
namespace {

using LastCuts = TranscriptFiles;

/// The program is killed right behind each of these steps.
TEST_F(LastCuts, StandInATranscriptOrOnTheClipboardAfterACrash) {
  for (const std::string steps :
       {"cut", "cut look", "cut paste", "cut back", "cut undo", "cut paste undo", "cut undo undo",
        "cut back undo", "cut elsewhere", "cut paste cut", "cut paste undo paste"}) {
    SCOPED_TRACE(steps);
    Make("Smith.qvx", u"one moved two");
    Make("Other.qvx", u"three");
    {
      LastCut last_cut;
      EXPECT_FALSE(last_cut.KeepIn(folder / "cut"));
      Lease smith = Open("Smith.qvx"), other = Open("Other.qvx");
      EditSession edit(*smith), edit_other(*other);
      ClipboardBlock clipboard;
      const auto paste = [&](EditSession& to) {
        PasteBlock(to, clipboard);
        last_cut.NotePaste(to.document(), clipboard);
      };
      for (const std::string& step : SplitString(steps, ' ')) {
        if (step == "cut") {
          const std::size_t at = TextOf(*smith).find(u"moved");
          ASSERT_NE(at, std::u16string::npos);
          const CDocHandle start(*smith, smith->GetFirstParagraph(), static_cast<int>(at));
          CDocHandle end(start);
          end.MoveChars(5);
          edit.block.Set(start, end);
          ASSERT_TRUE(CutBlock(edit, [&](const ClipboardBlock& block) {
            clipboard = block;
            return true;
          }));
          last_cut.NoteCut(*smith, clipboard);
        } else if (step == "undo") {
          edit.Undo();
        } else if (step == "elsewhere") {
          paste(edit_other);
        } else if (step != "look") {
          if (step == "paste") edit.Move([&] { edit.cursor.MoveToDocumentEnd(); });
          paste(edit);
        }
        last_cut.Pump();
        if (step == "look") LogChanges(*smith);
        for (const Lease& each : {smith, other}) each->Get<Saving>().Wait();
        last_cut.Pump();
      }
      registry.transcripts = {};
    }
    LastCut last_cut;
    const auto left = last_cut.KeepIn(folder / "cut");
    std::u16string all = left ? left->text : u"";
    for (const char* const name : {"Smith.qvx", "Other.qvx"}) {
      Lease document = Open(name);
      all += u'/' + TextOf(*document);
      EXPECT_TRUE(registry.transcripts.Close(document));
      std::filesystem::remove(folder / name);
    }
    const std::size_t passage = all.find(u"moved");
    EXPECT_NE(passage, all.npos) << WideToUtf8(all);
    EXPECT_EQ(passage, all.rfind(u"moved")) << WideToUtf8(all);
    last_cut.Drop();
  }
}

}  // namespace
}  // namespace quorvex
