#include "translation/entries/conflict.h"

#include <gmock/gmock.h>

#include "core/language/word_class.h"
#include "translation/output_stage.h"

namespace quorvex {
namespace {

CTranEntry Word(std::string text) {
  CTranEntry unit;
  unit.code = TranCode::kText;
  unit.text = std::move(text);
  return unit;
}

std::string Record(int left, int right, char choice) {
  return {static_cast<char>(left), static_cast<char>(right), choice};
}

TEST(Conflict, IsResolvedByWhatStandsAroundIt) {
  OutputStage stage;  // checks the spelling of words
  constexpr int kThe = kArticle;
  constexpr int kIt = kPronoun;
  const std::string never = Record(0, 0, '0');
  const struct {
    const char* name;
    const char* text;
    std::string records;
    const char* left;
    const char* right;
    std::string chosen;  ///< the unchanged text if the conflict stays open
    std::string chosen_anyway;
  } cases[] = {
      {"nothing known", "\\two\\too", "", "the", "it", "\\two\\too", "two"},
      {"the record of both neighbours", "\\two\\too",
       Record(kThe, 7, '1') + Record(kThe, 9, '1') + Record(kThe, kIt, '2'), "the", "it", "too",
       "too"},
      {"votes of one neighbour", "\\two\\too", Record(kThe, 7, '2') + Record(9, kIt, '2'), "the",
       "it", "too", "too"},
      {"votes against choosing", "\\two\\too",
       Record(kThe, 7, '2') + Record(kThe, 8, '0') + Record(kThe, 9, '0'), "the", "it",
       "\\two\\too", "two"},
      {"the user's to decide", "\\two\\too", never, "the", "it", "\\two\\too", "two"},
      {"a suffix that makes a word", "\\{^ing}\\{^zzz}", "", "make", "it", "{^ing}", "{^ing}"},
      {"an article before a consonant", "\\such a\\such an", "", "the", "tree", "such a", "such a"},
      {"more than eight choices", "\\a1\\b2\\c3\\d4\\e5\\f6\\g7\\h8\\i9", Record(kThe, kIt, '9'),
       "the", "it", "\\a1\\b2\\c3\\d4\\e5\\f6\\g7\\h8\\i9", "a1"},
  };
  for (const auto& c : cases) {
    for (const bool anyway : {false, true}) {
      SCOPED_TRACE(std::string(c.name) + (anyway ? ", anyway" : ""));
      CTranEntry conflict;
      SetConflict(conflict, c.text, c.records, anyway);
      ResolveConflict(conflict, Word(c.left), Word(c.right), anyway);
      const std::string& expected = anyway ? c.chosen_anyway : c.chosen;
      EXPECT_EQ(conflict.text, expected);
      const bool decided = c.chosen != c.text || (anyway && c.records == never);
      EXPECT_EQ(conflict.text_type, decided ? kAutoSelected : kConflict);
    }
  }
}

TEST(Conflict, OfArticlesWaitsForTheNextLetter) {
  const struct {
    const char* text;
    const char* next;
    TranCode code;
    const char* chosen;
  } cases[] = {
      {"\\a\\an", "apple", TranCode::kText, "an"},
      {"\\a\\an", "pear", TranCode::kText, "a"},
      {"\\a\\an", "hour", TranCode::kText, "an"},
      {"\\a\\an", "union", TranCode::kText, "a"},
      {"\\a\\an", "80", TranCode::kDigits, "an"},
      {"\\a\\an", "18th", TranCode::kOrdinalDigits, "an"},
      {"\\a\\an", "180", TranCode::kDigits, "a"},
      {"\\a\\an", "\xC9mile", TranCode::kText, "an"},
      {"\\a\\an", "\\apple\\app", TranCode::kConflict, "an"},
      {"\\a\\an", "Answer", TranCode::kParagraph, "a"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.next);
    CTranEntry conflict;
    SetConflict(conflict, c.text, "", false);
    ASSERT_EQ(conflict.code, TranCode::kArticleConflict);
    CTranEntry next = Word(c.next);
    next.code = c.code;
    ResolveArticle(conflict, next);
    EXPECT_EQ(conflict.text, c.chosen);
  }
  // The article depends on how letters are pronounced: "an FBI agent", but "a UPS truck".
  constexpr const char* kBehindA[] = {"U.S.",   "UPS",       "CT",    "NATO", "SWAT",    "HIPAA",
                                      "T-cell", "unanimous", "urine", "Utah", "one-way", "$100"};
  constexpr const char* kBehindAn[] = {"FBI",       "MRIs", "F.B.I.", "x-ray",    "SUV",
                                       "LAPD",      "EU",   "M16",    "L-shaped", "usher",
                                       "uninsured", "1812", "$80"};
  const auto resolve = [](const char* word) {
    CTranEntry conflict;
    SetConflict(conflict, "\\a\\an", "", false);
    ResolveArticle(conflict, Word(word));
    return conflict.text;
  };
  for (const char* word : kBehindA) EXPECT_EQ(resolve(word), "a") << word;
  for (const char* word : kBehindAn) EXPECT_EQ(resolve(word), "an") << word;

  CTranEntry names;
  SetConflict(names, "\\Anna\\Ivan", "", false);
  EXPECT_EQ(names.code, TranCode::kConflict);
  EXPECT_FALSE(names.IsWaiting());
}

}  // namespace
}  // namespace quorvex
