#pragma once

#include <map>
#include <memory>
#include <string_view>
#include <vector>

#include "realtime/held_words_file.h"
#include "realtime/out_real.h"
#include "realtime/output_host.h"
#include "realtime/output_status.h"
#include "realtime/translated_notes.h"

namespace quorvex {

/// The user's realtime outputs, in the order of the settings.
///
///   RealtimeOutputs outputs(GetUserSet());
///   outputs.Load(GetUserSet().settings.translation.outputs);       // in CUserSet's hook `loaded`
///   outputs.BroadcastToOutputs("smith_0412", OutputEvent::kOpen, &at);
///   outputs.BroadcastToOutputs("", OutputEvent::kDocument, &at);
///   outputs.BroadcastToOutputs(" hello", OutputEvent::kText, &at);
///   outputs.Pump();                                                // every 10 ms
///   outputs.Close();
class RealtimeOutputs {
 public:
  explicit RealtimeOutputs(const CUserSet& user);
  ~RealtimeOutputs();
  RealtimeOutputs(const RealtimeOutputs&) = delete;
  RealtimeOutputs& operator=(const RealtimeOutputs&) = delete;

  /// What outputs ask of the program. The windows fill it in.
  OutputHost& host() { return host_; }

  /// Puts the outputs of these settings in the place of all that there are.
  void Load(const std::vector<OutputSettings>& settings);
  COutReal& CreateOutput(const OutputSettings& settings);
  COutReal& InsertOutput(int index, const OutputSettings& settings);
  void Remove(int index);
  /// Removes an output whose place another one takes, further down. That gets what this one has
  /// left for other jobs: see `LeaveHeldWords`. What it holds now it sends itself, unless it
  /// `gives_back` that: then the other one gets it by `TranslationSink::GiveBackHeldWords`.
  void RemoveFor(int successor, int index, bool gives_back);
  /// Makes an output that sends to a lesson. What is practised goes nowhere else: until they are
  /// removed, the user's own outputs hear of nothing and aren't even opened.
  void CreateLessonOutput(const OutputSettings& settings, LessonSink& lesson);
  /// Removes the outputs that send to this lesson, wherever they stand by now. It hears no more of
  /// them.
  void RemoveLessonOutputs(const LessonSink& lesson);
  /// The outputs as the user's settings keep them: without those of a lesson.
  std::vector<OutputSettings> GetSettings() const;

  bool empty() const { return outputs_.empty(); }
  int size() const { return static_cast<int>(outputs_.size()); }
  bool HaveCaptions() const;
  COutReal& operator[](int index) { return *outputs_[index]; }
  const COutReal& operator[](int index) const { return *outputs_[index]; }
  /// The output that decides how captions are laid out; none when there are no outputs.
  COutReal* first() { return empty() ? nullptr : outputs_.front().get(); }

  /// Every output for these receivers gets the event, in the order of the list. The position stays
  /// the caller's and is only looked at during the call.
  void BroadcastToOutputs(const EventText& text, OutputEvent event,
                          const CDocHandle* position = nullptr,
                          Receivers receivers = Receivers::kAll);
  /// See `COutReal::OutputStroke`.
  void BroadcastStroke(std::string_view stroke, bool is_on_air, bool takes_back);
  /// See `COutReal::OutputRecord`.
  void BroadcastRecord(const EventText& text, OutputEvent event,
                       const std::vector<Stretch>& places);
  /// To be called when an output has been opened. Where another one writes the shared file already,
  /// it takes "Smith (2).law" in place of "Smith.law": nobody could read both texts in one.
  void KeepFilesApart(COutReal& opened);
  /// Keeps from now on in this file which words the outputs hold.
  void KeepHeldWordsIn(const std::filesystem::path& file) {
    held_.Open(file);
    translated_.Open(file.native() + "-translated");
  }
  /// See `TranslatedNotes` for these two.
  void SetTranslated(const std::filesystem::path& notes, int strokes) {
    translated_.Set(notes, strokes);
  }
  std::optional<int> CountTranslated(const std::filesystem::path& notes) const {
    return translated_.Count(notes);
  }
  /// To be called before a session opens the outputs. What they still hold for receivers that are
  /// away is for the job that they were open for, and waits for that.
  void LeaveHeldWords();
  /// What open outputs held of this transcript when the program died or the job ended earlier
  /// today: see `HeldWordsFile::Take`. Words of outputs that aren't there any more are left out.
  std::map<int, HeldWords> TakeHeldWords(const CEngDoc& document);
  /// Whether text that was sent may be taken back with backspaces: the first output decides.
  bool CanTakeBackText() const { return empty() || outputs_.front()->CanTakeBackText(); }

  /// All timed work. Call it every 10 ms or so, whether or not anything is translated.
  void Pump();
  /// Closes every output. What was written still goes out while `Pump` is called.
  void Close();
  /// The same for a job that may go on later: see `COutReal::AwaitReturn`. After a break nobody is
  /// shown the captions of before; if the job `is_interrupted`, they go on.
  void CloseUntilReturn(bool is_interrupted);
  /// To be called behind `Close` when the program ends: receivers that are silent get the rest too,
  /// once they listen again, and nobody gets time to read.
  void HoldNothingBack();
  /// Whether closed outputs have words or pauses to come for which the program can wait.
  bool IsSendingOn() const;
  /// The bytes that are still to leave this computer.
  std::size_t CountWaiting() const;
  /// Whether everything has gone out and all connections are closed.
  bool IsClosed() const;

  std::vector<OutputStatus> GetStates() const;
  /// A line for each receiver in trouble.
  std::string DescribeTrouble() const;
  /// A line for each reader who is away and lacks the end of a job: what he gets by himself, as
  /// soon as he is back.
  std::string DescribeAwaited() const;
  /// The same for what nobody gets until realtime begins in its job once more.
  std::string DescribeLeftWords() const;

 private:
  void GoOnBehindLeaving(COutReal& opened);
  void KeepHeldWords();
  bool IsOutput(int index, int type) const;
  std::string DescribeLack(int index, const std::string& closed_on) const;

  const LessonSink* lesson_ = nullptr;
  HeldWordsFile held_;
  TranslatedNotes translated_;
  OutputHost host_;
  std::vector<std::unique_ptr<COutReal>> outputs_;
  std::vector<std::unique_ptr<COutReal>> leaving_;  ///< taken from the list, still sending
};

}  // namespace quorvex
