#include "editor/spelling/vocabulary_analysis.h"

#include <gmock/gmock.h>

#include "core/text/code_page.h"
#include "document/document_registry.h"
#include "editor/keyboard.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using testing::ElementsAre;

void MakeDictionary(const std::filesystem::path& path,
                    const std::vector<std::pair<int, const char*>>& entries) {
  auto dictionary = DocumentRegistry::Get().dictionaries.Open(path);
  for (const auto& [key, text] : entries) {
    StenoStroke stroke;
    stroke.keys.Set(key);
    DixEntry entry;
    entry.AppendStroke(stroke);
    entry.text = text;
    dictionary->StoreEntry(entry);
  }
  DocumentRegistry::Get().dictionaries.Close(dictionary);
}

TEST(VocabularyAnalysis, ComparesDictionariesAndLeavesThemAlone) {
  Desk desk;
  TempFolder folder;
  MakeDictionary(folder / "main.dix", {{2, "signing"}, {3, "test"}});
  MakeDictionary(folder / "job.dix", {{2, "sign"}, {4, "test"}});
  folder.Write("a.txt", "sign the caf\xC3\xA9");
  folder.Write("b.qvx", "damaged");
  const std::string before = folder.Read("job.dix");
  const std::vector dictionaries{folder / "main.dix", folder / "job.dix"};

  const auto analysis = AnalyzeVocabulary({folder / "a.txt", folder / "b.qvx"}, dictionaries);
  EXPECT_THAT(analysis.word_list, testing::StartsWith("caf\xE9\r\n"));
  EXPECT_THAT(analysis.unread, ElementsAre(folder / "b.qvx"));
  EXPECT_EQ(folder.Read("job.dix"), before);

  CEngDoc transcript;
  WriteConflicts(transcript, analysis, dictionaries);
  std::vector<std::string> lines;
  for (const CParagraph* p = transcript.GetFirstParagraph().Next(); p; p = p->Next()) {
    lines.push_back(WideToUtf8(p->GetPlainText()) + std::string(p->GetUnitCount(), '*'));
  }
  EXPECT_THAT(lines, ElementsAre("S- = signing | sign*", std::string(51, '-'), "", "sign = ", "S-*",
                                 "signing = ", "S-*", "test = ", "T-*", "K-*"));
}

}  // namespace
}  // namespace quorvex
