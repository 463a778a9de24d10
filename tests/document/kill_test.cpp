#include <atomic>
#include <random>
#include <thread>

#include <signal.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include "core/text/strings.h"
#include "document/editing/split_join.h"
#include "document/made_transcript.h"
#include "document/transcript_fixture.h"

namespace quorvex {
namespace {

/// Counts how far the killed program has got. It is in shared memory, so that the test can read it
/// afterwards.
struct Reached {
  std::atomic<int> programs = 0;  ///< programs that have begun to type
  std::atomic<int> logged = 0;
  std::atomic<int> typed = 0;
  std::atomic<int> full_saves = 0;
};

class KilledProgram : public TranscriptFiles {
 protected:
  /// Types "1 2 3 " and so on, with a new paragraph after every tenth number, and saves again and
  /// again. Never returns.
  [[noreturn]] void TypeUntilKilled(CEngDoc& document, int number, Reached& reached) {
    Saving& saving = document.Get<Saving>();
    int in_log = number;
    int being_logged = number;
    bool full_save_is_due = false;
    for (;;) {
      ++number;
      CDocHandle end(document);
      end.MoveToDocumentEnd();
      InsertText(end, IntToWideText(number) + u" ");
      if (number % 10 == 0) SplitParagraph(end);
      reached.typed = number;
      saving.Collect();
      if (number % 31 == 0) full_save_is_due = true;
      if (full_save_is_due && saving.StartFullSave(number % 2 == 0)) {
        full_save_is_due = false;
        in_log = being_logged;
        being_logged = number;
        reached.logged = in_log;
        ++reached.full_saves;
      } else if (!full_save_is_due && saving.StartLogWrite()) {
        in_log = being_logged;
        being_logged = number;
        reached.logged = in_log;
      }
      std::this_thread::sleep_for(std::chrono::microseconds(100));
    }
  }

  /// The last number in the document, after checking that none before it is missing.
  static int LastNumber(const CEngDoc& document) {
    int expected = 0;
    const auto paragraphs = document.GetParagraphs();
    for (std::size_t i = kOldParagraphs; i < paragraphs.size(); ++i) {
      for (const std::u16string& word : SplitString(paragraphs[i].text, u' ')) {
        if (word.empty()) continue;
        if (WStringToInt(word) != ++expected) return -1;
      }
    }
    return expected;
  }

  static constexpr std::size_t kOldParagraphs = 400;
};

TEST_F(KilledProgram, LosesNoMoreThanTheRecordBeingWritten) {
  Lease document = Open("job.qvx");
  auto paragraphs = MakeParagraphs(kOldParagraphs);
  paragraphs.push_back({.id = 5000});
  document->SetParagraphs(std::move(paragraphs));
  ASSERT_TRUE(registry.transcripts.Close(document));

  void* const shared =
      mmap(nullptr, sizeof(Reached), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  ASSERT_NE(shared, MAP_FAILED);
  Reached& reached = *new (shared) Reached;
  std::mt19937 random(7);
  int number = 0;
  for (int round = 0; round < 20; ++round) {
    SCOPED_TRACE(round);
    const pid_t program = fork();
    if (program == 0) {
      document = Open("job.qvx");
      ++reached.programs;
      TypeUntilKilled(*document, LastNumber(*document), reached);
    }
    while (reached.programs <= round && waitpid(program, nullptr, WNOHANG) == 0) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(20 + random() % 100));
    kill(program, SIGKILL);
    waitpid(program, nullptr, 0);

    document = Open("job.qvx");
    ASSERT_NE(document, nullptr);
    number = LastNumber(*document);
    ASSERT_GE(number, reached.logged);
    ASSERT_LE(number, reached.typed);
    Crash(document);
  }
  EXPECT_GT(number, 0);
  EXPECT_GT(reached.full_saves, 0);
  munmap(shared, sizeof(Reached));
}

}  // namespace
}  // namespace quorvex
