#pragma once

#include <atomic>
#include <string>
#include <vector>

#include "writers/stenograph/replies.h"
#include "writers/stenograph/stenograph_machine.h"
#include "writers/writer_questions.h"

namespace quorvex {

/// Stentura, Elan, Smartwriter and Protégé machines on a serial line. After a silence the machine
/// may have been switched off and on, so before reading on, the last strokes are read once more.
class CWriterSG : public StenographMachine {
 public:
  using StenographMachine::StenographMachine;
  ~CWriterSG() override { Close(); }

  void ResumeLink() override;

  bool OpenStoredFile(std::size_t index) override;
  void ReadStoredStrokes(int first, int count) override;
  void CloseNotesFile() override;

 protected:
  bool Greet() override;
  bool BeginRealtime() override;
  void Listen() override;
  void OnLinkLost() override { LoseTouch(); }
  void FetchLast() override;
  void SayGoodbye() override;

  std::optional<std::vector<StoredNotes>> ListMemory() override;
  std::optional<Strokes> ReadKept(std::int64_t first, int count) override;
  int MostAtOnce() const override { return 128; }

 private:
  /// Sends a request, and returns the whole answer, perhaps with damaged data; nothing when the
  /// time is up.
  std::optional<stenograph::Reply> Request(const std::string& request, std::uint8_t sequence,
                                           Time limit);
  bool IsWhole(const stenograph::Reply& reply) const;
  bool WakeUp(bool is_first);
  /// Lists twenty files, from that entry on.
  bool ListFiles(int first_entry);

  bool OpenRealtimeFile();
  /// Opens the first of the listed files.
  bool OpenListedFile();
  bool OpenFile(const std::string& name);
  bool TakeUpAgain();
  bool GoWhereTheUserSays();

  std::uint8_t sequence_ = 1;  ///< counts all requests; those for strokes carry it
  bool has_answered_ = false;  ///< the last one, if only with damaged data
  bool is_heard_ = false;      ///< a byte has come since
  Deadline heard_at_;          ///< when the first one came
  std::vector<stenograph::ListedFile> files_;
  Deadline listed_at_;

  bool is_file_open_ = false;
  int damaged_ = 0;  ///< answers in a row
  std::atomic<WriterStart> start_again_ =
      WriterStart::kOther;  ///< chosen when the link was resumed
};

}  // namespace quorvex
