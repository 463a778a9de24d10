#include "realtime/held_words_file.h"

#include <algorithm>

#include <gtest/gtest.h>

#include "core/files/files.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

TEST(HeldWordsFile, GivesBackWhatIsWholeWhereverACrashHasCutIt) {
  const TempFolder folder;
  const std::filesystem::path path = folder / "held-words";
  std::vector<std::size_t> sizes;
  {
    HeldWordsFile file;
    file.Open(path);
    for (int i = 0; i < 3; ++i) {
      HeldChange change{.transcript = i == 0 ? "job" : "", .paragraph = 7};
      change.same_text = 5 * i;
      change.same_words = i;
      change.rest = {.text = u" d\u00F6g\u2019", .words = {{i + 1, 5 * i + 1, 5 * i + 5}}};
      file.Add({change});
      sizes.push_back(std::filesystem::file_size(path));
    }
  }
  std::string content;
  ASSERT_TRUE(ReadWholeFile(path, content));
  for (std::size_t cut = 0; cut <= content.size(); ++cut) {
    ASSERT_TRUE(ReplaceFile(path, content.substr(0, cut)));
    HeldWordsFile file;
    file.Open(path);
    const std::map<int, HeldWords> held = file.Take("job");
    const auto whole = std::ranges::count_if(sizes, [=](std::size_t size) { return size <= cut; });
    ASSERT_EQ(held.size(), whole == 0 ? 0u : 1u) << cut;
    if (whole == 0) continue;
    const HeldParagraph& paragraph = held.at(0).paragraphs.at(7);
    EXPECT_EQ(std::ssize(paragraph.words), whole) << cut;
    EXPECT_EQ(std::ssize(paragraph.text), 5 * whole) << cut;
  }
}

TEST(HeldWords, BeginWithAMarkThatOpensTheNextWord) {
  for (const auto& [text, mark] :
       {std::pair(u"cat.", "."), std::pair(u"cat \"", ""), std::pair(u"cat (", "")}) {
    const int end = static_cast<int>(std::u16string_view(text).size());
    HeldWords held{.paragraphs = {{7, {.text = text, .words = {{1, end - 1, end}}}}}};
    const std::optional<HeldMark> taken = TakeFirstMark(held);
    EXPECT_EQ(taken ? taken->text : "", mark);
  }
}

}  // namespace
}  // namespace quorvex
