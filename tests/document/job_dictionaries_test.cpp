#include "document/job/job_dictionaries.h"

#include <fstream>

#include "dictionary/files/dix_text_lines.h"
#include "document/transcript_fixture.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

class JobDictionaries : public TranscriptFiles {
 protected:
  JobDictionaries() { document = Open("SMITH.qvx"); }
  ~JobDictionaries() override { CloseJobDictionaries(*document); }

  void List(std::vector<JobDictionaryRef> names) {
    document->EditHeaderKeepingLayout().dictionaries = std::move(names);
  }
  /// Makes a dictionary file with these entries.
  fs::path MakeDictionary(const fs::path& path, std::string_view lines) {
    DixRegistry::Lease dictionary = registry.dictionaries.Open(path);
    for (DixEntry& entry : EntriesFromText(lines)) dictionary->StoreEntry(std::move(entry));
    registry.dictionaries.Close(dictionary);
    return path;
  }
  static DixEntry Key(std::string_view steno) {
    DixEntry entry;
    entry.key = EncodeStenoText(kStandardLayout, steno);
    return entry;
  }
  std::string Exact(std::string_view steno) {
    DixEntry entry = Key(steno);
    return SearchDictionaries(*document, entry, kOnlyInUse) ? entry.text : "";
  }

  Lease document;
};

TEST_F(JobDictionaries, AreFoundWhereTheyMayLie) {
  const fs::path dix = UserFolder("DIX");
  folder.Write("beside.dix", "");
  std::ofstream(dix / "Listed.dix") << "";
  std::ofstream(dix / "moved.dix") << "";
  List({{1, "listed"}, {1, "beside"}, {1, "C:\\gone\\moved"}, {0, "off"}, {1, "nowhere"}});
  EXPECT_EQ(GetJobDictionaryPath(*document, 0, 0), dix / "Listed.dix");
  EXPECT_EQ(GetJobDictionaryPath(*document, 1, 0), folder / "beside.dix");
  EXPECT_EQ(GetJobDictionaryPath(*document, 2, 0), dix / "moved.dix");
  EXPECT_EQ(GetJobDictionaryPath(*document, 3, kOnlyInUse), fs::path());
  EXPECT_EQ(GetJobDictionaryPath(*document, 4, 0), fs::path());
  EXPECT_EQ(GetJobDictionaryPath(*document, 4, kWithoutSearch), dix / "nowhere.dix");
  List({});
  EXPECT_EQ(GetJobDictionaryPath(*document, 0, kWithoutSearch), folder / "SMITH.dix");
  EXPECT_EQ(OpenJobDictionary(*document, 0, kWithoutSearch), nullptr);
}

TEST_F(JobDictionaries, AMissingOneIsUsedAgainOnceItIsBack) {
  List({{1, "job"}});
  EXPECT_EQ(Exact("KAT"), "");
  MakeDictionary(UserFolder("DIX") / "job.dix", "KAT\tcat\n");
  EXPECT_EQ(Exact("KAT"), "") << "the disk isn't searched with every stroke";
  ReopenJobDictionaries(*document);
  EXPECT_EQ(Exact("KAT"), "cat");
  EXPECT_EQ(FindJobDictionary(*document, u"C:\\x\\JOB.dix", 0), OpenJobDictionary(*document, 0, 0));
  EXPECT_TRUE(HasJobDictionary(*document, u"Job"));
}

TEST_F(JobDictionaries, TheOneBesideTheTranscriptIsNeverHiddenByANewOne) {
  MakeDictionary(folder / "SMITH.dix", "KAT\tcat\n");
  List({});
  registry.transcripts.Close(document);
  document = Open("SMITH.qvx");
  EXPECT_EQ(Exact("KAT"), "cat") << "a transcript that names none has its own";

  CloseJobDictionaries(*document);
  document->EditHeader().speakers = {{.master = "JUDGE", .current = "MS. LEE"}};
  AddSpeakersToJobDictionary(*document);
  EXPECT_EQ(Exact("KAT"), "cat");
  EXPECT_FALSE(fs::exists(UserFolder("DIX") / "SMITH.dix"));
}

TEST_F(JobDictionaries, AreSearchedWhileOneOfThemOpens) {
  const fs::path path = MakeDictionary(UserFolder("DIX") / "a.dix", "KAT\tcat\n");
  fs::permissions(path, fs::perms::owner_read);  // the user is told that it is read-only
  List({{1, "a"}, {1, "b"}, {1, "c"}, {1, "d"}, {1, "e"}});
  BusyUser busy(5192, [&] { EXPECT_EQ(Exact("TKOG"), ""); });
  CDixDoc* const opened = OpenJobDictionary(*document, 0, 0);
  EXPECT_TRUE(busy.has_worked());
  ASSERT_NE(opened, nullptr);
  EXPECT_EQ(OpenJobDictionary(*document, 0, kOnlyLoaded), opened);
  EXPECT_EQ(registry.dictionaries.FindOpen(path).get(), opened);
}

TEST_F(JobDictionaries, TheirOrderDecides) {
  const fs::path dix = UserFolder("DIX");
  MakeDictionary(dix / "a.dix", "KAT\tfirst\n");
  MakeDictionary(dix / "b AutoBrief.dix", "KAT\tsecond\nKAT TKOG\tlong\n");
  MakeDictionary(dix / "c.dix", "KAT TKOG KAT\tlongest\n");
  List({{1, "a"}, {1, "b AutoBrief"}, {0, "c"}});
  ReopenJobDictionaries(*document);
  EXPECT_EQ(Exact("KAT"), "first");
  EXPECT_EQ(Exact("KAT TKOG"), "long");

  const auto best = [&](std::string_view steno) {
    DixEntry entry = Key(steno);
    const BestTranslation found = FindBestTranslation(*document, entry, false);
    return std::to_string(found.strokes) + " " + entry.text + (found.longer ? ".." : "");
  };
  EXPECT_EQ(best("KAT"), "1 second..");
  EXPECT_EQ(best("KAT TKOG"), "2 long");
  List({{1, "a"}, {1, "b AutoBrief"}, {1, "c"}});
  ReopenJobDictionaries(*document);
  EXPECT_EQ(best("KAT TKOG"), "0 ..") << "longer entries must be waited for";

  CDixDoc session;
  ASSERT_TRUE(session.OnOpenDocument(folder / "session.dix"));
  for (DixEntry& entry : EntriesFromText("KAT\tnow\n")) session.StoreEntry(std::move(entry));
  SetSessionDictionary(*document, &session);
  EXPECT_EQ(Exact("KAT"), "now");
  SetSessionDictionary(*document, nullptr);
}

TEST_F(JobDictionaries, GetTheSpeakers) {
  List({{1, "job"}});
  document->EditHeader().speakers = {{"MR. SMITH", "MR. JONES", 0, "", 2}, {"", "X"}, {"Y", ""}};
  AddSpeakersToJobDictionary(*document);
  CDixDoc* const dictionary = OpenJobDictionary(*document, 0, 0);
  ASSERT_NE(dictionary, nullptr);
  EXPECT_EQ(dictionary->GetIndex().GetCount(), 1);
  DixEntry entry;
  entry.SetTextKey(true);
  entry.key = "=MR. SMITH";
  EXPECT_TRUE(dictionary->Lookup(entry));
  EXPECT_EQ(entry.text, "MR. JONES,2");
}

}  // namespace
}  // namespace quorvex
