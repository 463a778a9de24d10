#include "realtime/status_figures.h"

#include <gtest/gtest.h>

#include "document/eng_doc.h"

namespace quorvex {
namespace {

TEST(StatusFigures, CountWordsAMinuteWithoutThePauses) {
  CEngDoc document;
  StatusFigures figures;
  const struct {
    int entries, time;
    const char* rate;
    int total_time;
  } steps[] = {{1000, 500000, "0", 0},
               {1024, 510000, "0", 0},
               {1030, 512000, "138", 12000},
               {1100, 533000, "138", 12000},
               {1125, 542000, "150", 21000}};
  for (const auto& step : steps) {
    document.SetInfoInt(DocInfoKey::kEntries, step.entries);
    figures.Update(document, step.time);
    EXPECT_EQ(figures.current_rate, step.rate);
    EXPECT_EQ(document.GetInfoInt(DocInfoKey::kTotalTime), step.total_time);
  }
  document.SetInfoInt(DocInfoKey::kConflicts, 3);
  document.SetInfoInt(DocInfoKey::kConflictsSelected, 1);
  figures.Update(document, 0);
  EXPECT_EQ(figures.GetLines(kSelectedRow | kSpeedRow),
            "Conflict AI: 1 (33.33%)\r\nWPM current: 150, total: T:3068\r\n");
}

}  // namespace
}  // namespace quorvex
