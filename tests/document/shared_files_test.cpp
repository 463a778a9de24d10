// Other programs also use a transcript's file: other copies of this one open it, colleagues replace
// it, and its folder may become read-only.

#include <unistd.h>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "document/files/change_log.h"
#include "document/files/logged_work.h"
#include "document/files/reading_transcript.h"
#include "document/files/transcript_file.h"
#include "document/transcript_fixture.h"
#include "string_ids/core.h"
#include "string_ids/document.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

/// Runs a test as an ordinary user. An administrator can write every file, so these rights are
/// given up for a while.
class OrdinaryUser {
 public:
  explicit OrdinaryUser(const fs::path& home) : was_administrator_(geteuid() == 0) {
    if (!was_administrator_) return;
    EXPECT_EQ(chown(home.c_str(), kNobody, kNobody), 0);
    EXPECT_EQ(setresuid(kNobody, kNobody, 0), 0);
  }
  ~OrdinaryUser() {
    if (was_administrator_ && setresuid(0, 0, 0) != 0) ADD_FAILURE();
  }

 private:
  static constexpr uid_t kNobody = 65534;
  bool was_administrator_;
};

class SharedFiles : public TranscriptFiles {
 protected:
  std::u16string TextOfEmergencyCopy() {
    const Lease copy =
        registry.transcripts.Open(user.documents_folder() / "EMERGENCY BACKUP 0 of job.qvx");
    return copy ? TextOf(*copy) : u"";
  }

  OpenDocuments<CEngDoc> other_copy;
};

TEST_F(SharedFiles, ASecondCopyOnlyReads) {
  Lease first = Open("job.qvx");
  Type(*first, u"one");
  LogChanges(*first);
  Lease second = other_copy.Open(folder / "job.qvx");
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kOnlyReadBesideOtherCopy));
  EXPECT_EQ(TextOf(*second), u"one");
  EXPECT_TRUE(fs::exists(ChangeLog::PathFor(folder / "job.qvx")));

  Type(*first, u" two");
  ASSERT_TRUE(registry.transcripts.Close(first));
  prompts.Forget();
  ASSERT_TRUE(other_copy.Close(second));
  EXPECT_EQ(TextOf(*Open("job.qvx")), u"one two");
  EXPECT_THAT(prompts.Asked(), IsEmpty()) << "the lock has gone with the first";
}

/// She saves between the two readings, of the file and of its log.
TEST_F(SharedFiles, WhatIsSavedMeanwhileIsRead) {
  const fs::path path = Make("job.qvx", u"one");
  std::string before;
  ASSERT_TRUE(ReadWholeFile(path, before));
  Lease hers = other_copy.Open(path);
  Type(*hers, u" two");
  LogChanges(*hers);
  const auto read = [&] {
    TranscriptData data;
    EXPECT_TRUE(ReadTranscript(before, data));
    ReadLoggedWork(path, data);
    CEngDoc copy;
    LoadSnapshot(copy, std::move(data));
    return TextOf(copy);
  };
  EXPECT_EQ(read(), u"one two");
  BackUp(*hers);
  EXPECT_EQ(read(), u"one two");
  Type(*hers, u" three");
  LogChanges(*hers);
  EXPECT_EQ(read(), u"one two three");
}

/// Her folder has another path on a colleague's computer, who keeps his own logs elsewhere.
TEST_F(SharedFiles, WhatSomebodyIsStillWritingIsReadWithItsEnd) {
  fs::create_directory(folder / "hers");
  fs::create_directory_symlink(folder / "hers", folder / "network");
  user.SetNamedFolder("LOG", folder / "hers");
  Lease hers = other_copy.Open(folder / "hers" / "take.qvx");
  Type(*hers, u"one");
  BackUp(*hers);
  Type(*hers, u" two");
  LogChanges(*hers);
  user.SetNamedFolder("LOG", folder / "");
  const auto read = [&] {
    Lease copy = OpenForReading(folder / "network" / "take.qvx");
    const std::u16string text = TextOf(*copy);
    EXPECT_TRUE(CloseAfterReading(copy));
    return text;
  };
  EXPECT_EQ(read(), u"one two");
  EXPECT_THAT(prompts.Asked(), IsEmpty());
  fs::remove(*FindFiles(folder / "hers", ".*.elg").begin());
  EXPECT_EQ(read(), u"one");
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kWriterMayHaveMore));
}

TEST_F(SharedFiles, WhatIsTypedIntoTheSecondCopyGoesElsewhere) {
  Make("job.qvx", u"one");
  Lease first = Open("job.qvx");
  Lease second = other_copy.Open(folder / "job.qvx");
  Type(*first, u" here");
  Type(*second, u" there");
  LogChanges(*first);
  LogChanges(*second);
  Crash(first);
  prompts.Answer(str::kSaveChangesElsewhere, Answer::kYes);
  ASSERT_TRUE(other_copy.Close(second));
  EXPECT_EQ(TextOf(*Open("job.qvx")), u"one here");
  EXPECT_EQ(TextOfEmergencyCopy(), u"one there");
}

TEST_F(SharedFiles, AFileThatSomebodyHasPutThereIsKept) {
  const fs::path theirs = Make("theirs.qvx", u"scoped");
  Lease document = Open("job.qvx");
  Type(*document, u"mine");
  fs::last_write_time(folder / "job.qvx", fs::file_time_type());
  BackUp(*document);
  EXPECT_THAT(prompts.Asked(), IsEmpty()) << "another time is no change";

  ASSERT_TRUE(CopyFileWhole(theirs, folder / "job.qvx"));
  Type(*document, u" too");
  ASSERT_TRUE(registry.transcripts.Close(document));
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kOtherVersionKept));
  EXPECT_EQ(TextOf(*Open("job.qvx")), u"mine too");
  EXPECT_EQ(TextOf(*Open("job (other version 1).qvx")), u"scoped");
}

TEST_F(SharedFiles, AFileThatOnlyOthersMayChangeIsReadOnly) {
  const OrdinaryUser nobody(folder / "");
  fs::permissions(Make("job.qvx", u"theirs"), fs::perms::owner_read | fs::perms::group_write);
  EXPECT_TRUE(Open("job.qvx")->IsSavingDisabled());
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kReadOnlyFile, str::kReadOnlyNotSaved));
}

TEST_F(SharedFiles, AReadOnlyFolderCostsNoWord) {
  const OrdinaryUser nobody(folder / "");
  fs::create_directory(folder / "closed");
  Make("closed/job.qvx", u"old");
  fs::permissions(folder / "closed", fs::perms::owner_read | fs::perms::owner_exec);
  Lease document = Open("closed/job.qvx");
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kReadOnlyFolder));
  Type(*document, u" and new");
  prompts.Answer(str::kRetrySaving, Answer::kNo);
  EXPECT_TRUE(registry.transcripts.Close(document));
  EXPECT_THAT(prompts.Asked(), Contains(str::kEmergencyBackupSaved));
  EXPECT_EQ(TextOfEmergencyCopy(), u"old and new");

  fs::permissions(folder / "closed", fs::perms::owner_all);
  EXPECT_EQ(TextOf(*Open("closed/job.qvx")), u"old and new") << "the log has it too";
}

}  // namespace
}  // namespace quorvex
