#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "writers/stenograph/replies.h"
#include "writers/writer.h"
#include "writers/writer_exchange.h"
#include "writers/writer_questions.h"

namespace quorvex {

/// Stentura, Elan, Smartwriter and Protégé machines on a serial line.
///
/// The machine only answers. In realtime it is asked again and again for the strokes
/// that follow the last one received, so a lost or damaged answer costs time but no stroke. After
/// a silence it may have been switched off and on: before reading on, the last strokes are read
/// once more to see whether its realtime file is still the same.
class CWriterSG : public CWriter {
 public:
  using CWriter::CWriter;
  ~CWriterSG() override { Close(); }

  void Open(bool resume = false) override;
  void ResumeLink() override;

  bool OpenStoredFile(std::size_t index) override;
  void ReadStoredStrokes(int first, int count) override;
  void CloseNotesFile() override;

  std::chrono::milliseconds Poll() override;

 protected:
  void DecodeBuffer() override;
  void TakeLeave() override;

 private:
  // The conversation is a chain of steps. Each says something and names the step that follows once
  // what it waits for has come or the time is up.
  using Step = void (CWriterSG::*)();
  enum class Until { kTimeIsUp, kQuiet, kReply, kAnswer };

  void Next(Step step, std::chrono::milliseconds wait, Until until = Until::kTimeIsUp);
  void Say(std::string request, Step step, std::chrono::milliseconds wait,
           Until until = Until::kTimeIsUp);
  void Speak();
  bool Write(const std::string& request);
  void Request(const std::string& request, std::uint8_t sequence, std::chrono::milliseconds wait,
               Step on_reply);
  void RequestStrokes(int first, int count, std::chrono::milliseconds wait, Step on_reply);
  void AskUser(std::function<int()> question, Step on_answer);
  void PickUpBytes();
  bool HasCome() const;

  // Getting to know the machine:
  void StartOver();
  void Greet();
  void WakeUp();
  void OnAwake();
  void OnList();
  void ListAgain();
  void GiveUp();
  void OnRetryChosen();

  // Its realtime file:
  void FindStart();
  void OnRealtimeOpened();
  void LookForPlace();
  void OnPlaceRead();
  void PassOver();
  void OnEndFound();
  void OnStartChosen();
  void BeginReading();
  void ReadOn();
  void OnStrokes();

  // After a break:
  void CheckFile();
  void ReadLastStrokes(Step on_reply);
  void OnFileChecked();
  void OnReopened();
  void OnReopenedChecked();
  void BeginNewFile();
  void Remember(const std::vector<StenoKeys>& strokes);

  // The files in its memory:
  void OnMemoryListed(const std::vector<stenograph::ListedFile>& files);
  void Order(std::function<void()> request);
  void OnFileOpened();
  void OnStoredStrokes();
  void OnFileClosed();
  void Finish(bool answered);

  bool IsReplyWhole() const;
  bool TakeStrokes();
  void HearOut(std::chrono::steady_clock::time_point end);

  Step next_ = nullptr;
  Until until_ = Until::kTimeIsUp;
  std::string unsaid_;  ///< waits until the machine listens again
  std::chrono::steady_clock::time_point listens_from_;
  std::chrono::milliseconds patience_{};  ///< from when that is said
  std::chrono::steady_clock::time_point due_;
  std::chrono::steady_clock::time_point latest_;      ///< for a reply that is still coming in
  bool heard_ = false;                                ///< a byte has come since the last thing said
  std::chrono::steady_clock::time_point quiet_from_;  ///< when it came
  std::chrono::steady_clock::time_point heard_at_;    ///< when the first one came
  std::uint8_t awaited_ = 0;
  std::optional<stenograph::Reply> reply_;  ///< to the last request; none when the time was up
  std::optional<int> answer_;
  stenograph::ReplyParser parser_;

  bool resume_ = false;
  int wake_ups_ = 0;  ///< without an answer
  int attempts_ = 0;  ///< lists that were not what was asked for
  int silences_ = 0;  ///< requests without an answer
  int damaged_ = 0;   ///< answers in a row
  int first_entry_ = 1;
  std::vector<StoredNotes> listed_;
  stenograph::ListedFile realtime_file_;
  int listed_strokes_ = 0;               ///< of the realtime file, when it was opened last
  std::vector<StenoKeys> last_strokes_;  ///< those before `next_stroke_`
  std::chrono::steady_clock::time_point opened_at_;  ///< the user's command
  std::optional<WriterPlace> place_;                 ///< where the strokes before ours ended
  std::optional<std::int64_t> known_;                ///< the same in the machine's present file
  std::optional<FirstLook> look_;
  bool was_empty_ = false;   ///< the machine had no stroke at the command
  bool has_flowed_ = false;  ///< from then on the machine is tried for ever, without a question
  bool file_open_ = false;
  std::uint8_t sequence_ = 1;  ///< counts all requests; those for strokes carry it
  int next_stroke_ = 0;        ///< of the open file
  bool catching_up_ = false;   ///< passes over strokes that were there before
  std::atomic<WriterStart> start_again_ =
      WriterStart::kOther;  ///< chosen when the link was resumed

  std::mutex order_mutex_;
  std::function<void()> order_;  ///< of the engine's thread
};

}  // namespace quorvex
