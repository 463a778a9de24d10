// However a transcript is edited, it keeps each stroke of its notes, so that these can be added to
// it at any time: they only bring what it lacks, and nothing that somebody has deleted.

#include <algorithm>
#include <random>
#include <set>

#include <gmock/gmock.h>

#include "core/time/time_text.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/keyboard.h"
#include "interchange/transcripts/transcript_export.h"
#include "interchange/transcripts/transcript_import.h"
#include "string_ids/editor.h"
#include "string_ids/interchange.h"
#include "string_ids/notes.h"
#include "support/random_runs.h"
#include "translation/road.h"

namespace quorvex {
namespace {

constexpr const char* kDictionary = R"(
    STKPWHR = {Q}
    -FRPBLGTS = {A}
    STHORT = {S:THE COURT}
    STHERBG = {S:THE CLERK}
    -FPLT = {.}
    -RBGS = {,}
    KAT = cat
    KAT/HROG = catalog
    TKOG = dog
    RED = red
    HE = he
    * = {DELETE}
    SA*EUF = {M:Save}
    SKWRAOEPB = zebra
)";

class RandomScopist {
 public:
  RandomScopist(Road& road, unsigned seed)
      : random_(seed), road_(road), has_corrections_(seed % 3 == 0) {}

  /// Strokes of a few people who speak in turn. Some take words back or run commands.
  std::string Write(int people) {
    constexpr const char* kSpeakers[] = {"STKPWHR", "-FRPBLGTS", "STHORT", "STHERBG"};
    constexpr const char* kWords[] = {"KAT",        "TKOG",   "RED",         "HE",
                                      "KAT HROG",   "-RBGS",  "TEFT",        "HE *",
                                      "KAT HROG *", "SA*EUF", "TKOG RED * *"};
    std::string strokes;
    for (; people > 0; --people) {
      strokes += std::string(kSpeakers[Below(4)]) + ' ';
      for (int words = Below(9); words > 0; --words) {
        strokes += std::string(kWords[Below(has_corrections_ ? 11 : 7)]) + ' ';
      }
      strokes += "-FPLT ";
    }
    return strokes;
  }

  /// Returns what was done.
  std::string Edit() {
    EditSession edit(road_.document());
    edit.PlaceCursor(Anywhere());
    constexpr const char* kKeys[] = {"<Join>", "<DelWord>", "typed ", "<Del>", "<Del>"};
    const int action = Below(8);
    if (action >= 3) MarkBlock(edit);
    if (action < 5) {
      PressKeys(edit, kKeys[action]);
      return kKeys[action];
    }
    if (action == 5) {
      PressKeys(edit, "<Del>");
      edit.Undo();
      return "<Del><Undo>";
    }
    ClipboardBlock kept;
    CutBlock(edit, [&kept](const ClipboardBlock& block) {
      kept = block;
      return true;
    });
    edit.PlaceCursor(Anywhere());
    PasteBlock(edit, kept);
    return "<Cut><Paste>";
  }

 private:
  int Below(int limit) { return static_cast<int>(random_() % limit); }

  CDocHandle Anywhere() {
    CDocHandle at(road_.document());
    for (int i = Below(road_.document().GetParagraphCount()); i > 0; --i) at.StepParagraph(true);
    at.SetCharIndex(Below(at.GetParagraphLength() + 1));
    at.SkipToTextChar();
    // What is left of a word may have no strokes, and counts to those before it. Where some of
    // these were taken back, files of other systems don't tell which.
    while (has_corrections_ && !at.IsAtParagraphTextStart() && at.GetPreviousChar() != u' ') {
      at.MoveChars(-1);
    }
    return at;
  }

  /// Marks words or whole paragraphs.
  void MarkBlock(EditSession& edit) {
    CDocHandle start = Anywhere();
    CDocHandle end(start);
    for (int i = Below(5); i > 0; --i) end.StepParagraph(true);
    if (Below(2) == 0) {
      start.MoveToParagraphStart();
    } else {
      end = Anywhere();
    }
    if (start.IsBefore(end)) edit.block.Set(start, end);
  }

  std::mt19937 random_;
  Road& road_;
  const bool has_corrections_;
};

std::string Describe(const ParagraphUnit& stroke) {
  return FormatClockTime(stroke.time, 4) + ' ' +
         KeysToStenoText(kStandardLayout, KeyBytes(stroke.keys));
}

/// Each stroke once, though those of deleted words may be left twice when these were moved before.
std::set<std::string> ListStrokes(const CEngDoc& document) {
  std::set<std::string> strokes;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    for (const ParagraphUnit& unit : at->units().all()) strokes.insert(Describe(unit));
  }
  return strokes;
}

TEST(AppendedNotes, BringWhatTheTranscriptLacksAndNothingDeleted) {
  for (const unsigned seed : RandomSeeds(60)) {
    SCOPED_TRACE("QUORVEX_FIRST_ROUND=" + std::to_string(seed));
    Road road(kDictionary);
    road.prompts.Answer(str::kDeleteThatMuch, Answer::kYes);
    road.prompts.Answer(str::kStrokesAreInNotes, Answer::kYes);
    road.prompts.Answer(str::kDeletedStrokesGoOut, Answer::kNo);
    RandomScopist scopist(road, seed);
    std::string done = scopist.Write(2 + static_cast<int>(seed % 12));
    road.Write(done);
    if (seed % 2 == 1) road.End();
    const std::set<std::string> written = ListStrokes(road.document());
    EXPECT_EQ(std::ssize(written), road.received());
    for (int i = 0; i < 6; ++i) {
      done += ' ' + scopist.Edit();
      EXPECT_EQ(ListStrokes(road.document()), written) << done;
    }
    road.End();

    const std::filesystem::path file = road.folder / "job.rtf";
    RealtimeOutputs outputs(road.user);
    ASSERT_TRUE(ExportTranscript(ExportRange(road.document()), {file, &outputs}, road.user));
    const auto import_and_append = [&](std::string_view strokes) {
      road.Exchange(nullptr);
      const auto imported = ReadTranscriptFile(file, road.document(), {});
      CDocHandle at(road.document());
      imported->InsertAt(at, {});
      road.clock.Advance(std::chrono::minutes(1));
      road.TranslateNotes(strokes);
      road.End();
      return road.Text();
    };
    const std::string text = import_and_append("STHORT SKWRAOEPB -FPLT");
    std::filesystem::remove(road.notes_path());
    EXPECT_EQ(text, import_and_append("STHORT SKWRAOEPB -FPLT")) << done;
  }
}

}  // namespace
}  // namespace quorvex
