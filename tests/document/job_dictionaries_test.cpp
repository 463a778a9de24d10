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

/// Copied and renamed by other programs, a transcript still lists the former name.
TEST_F(JobDictionaries, BelongToOneJobEach) {
  user.SetNamedFolder("JOB", folder / "jobs");
  user.SetNamedFolder("DIXJOB", folder / "words");
  const auto words_of = [&](std::string_view name) {
    registry.transcripts.Close(document);
    document = Open(name);
    return Exact("KAT") + ',' + Exact("TKOG") + ',' + Exact("KAR");
  };
  const auto define = [&](std::string_view steno, std::string_view text) {
    DixEntry entry = Key(steno);
    entry.text = text;
    OpenJobDictionary(*document, 0, kWithoutSearch)->StoreEntry(entry, CDixDoc::kNewEntry);
  };
  fs::create_directory(folder / "jobs");
  words_of("jobs/Zorn.qvx");
  define("KAT", "ostrich");
  registry.transcripts.Close(document);
  for (const char* const copy :
       {"jobs/Adams.qvx", "jobs/Zorn_2.qvx", "jobs/Lee/Volume 1.qvx", "mail/Zorn (1).qvx"}) {
    fs::create_directories((folder / copy).parent_path());
    fs::copy_file(folder / "jobs/Zorn.qvx", folder / copy);
  }
  clock.Advance(std::chrono::hours(24));
  EXPECT_EQ(words_of("jobs/Adams.qvx"), "ostrich,,");
  define("TKOG", "badger");
  EXPECT_EQ(words_of("jobs/Lee/Volume 1.qvx"), "ostrich,,");
  EXPECT_EQ(document->header().dictionaries[0].name, "Lee/Volume 1");
  EXPECT_EQ(words_of("jobs/Zorn.qvx"), "ostrich,,");
  define("KAR", "weasel");
  EXPECT_EQ(words_of("jobs/Zorn_2.qvx"), "ostrich,,weasel") << "a part of the job";
  EXPECT_EQ(words_of("mail/Zorn (1).qvx"), "ostrich,,weasel") << "back from a scopist";
  EXPECT_EQ(words_of("jobs/Adams.qvx"), "ostrich,badger,");

  registry.transcripts.Close(document);
  fs::rename(folder / "jobs/Zorn.qvx", folder / "jobs/Zorn 2025.qvx");
  clock.Advance(std::chrono::hours(24));
  words_of("jobs/Zorn.qvx");  // the next job of this name
  define("TKOG", "otter");
  EXPECT_EQ(words_of("jobs/Zorn 2025.qvx"), "ostrich,,weasel");

  words_of("jobs/Baker.qvx");
  List({{1, "Adams"}});
  EXPECT_EQ(words_of("jobs/Baker.qvx"), "ostrich,badger,") << "the user's choice";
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
