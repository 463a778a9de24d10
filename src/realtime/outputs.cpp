#include "realtime/outputs.h"

#include <algorithm>
#include <set>

#include "core/files/paths.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "document/job/day_on_air.h"
#include "realtime/output_choices.h"
#include "realtime/output_types.h"

namespace quorvex {

RealtimeOutputs::RealtimeOutputs(const CUserSet& user)
    : host_{.user = user, .keep_held_words = [this] { KeepHeldWords(); }} {}

RealtimeOutputs::~RealtimeOutputs() { Close(); }

void RealtimeOutputs::Load(const std::vector<OutputSettings>& settings) {
  Close();
  LeaveHeldWords();
  std::move(outputs_.begin(), outputs_.end(), std::back_inserter(leaving_));
  outputs_.clear();
  for (const auto& output : settings) {
    outputs_.push_back(GetOutputType(output.output_type).make(output, host_));
  }
}

COutReal& RealtimeOutputs::CreateOutput(const OutputSettings& settings) {
  return InsertOutput(size(), settings);
}

COutReal& RealtimeOutputs::InsertOutput(int index, const OutputSettings& settings) {
  const auto make = GetOutputType(settings.output_type).make;
  LeaveHeldWords();
  held_.MovePlaces(index, 1);
  return **outputs_.insert(outputs_.begin() + index, make(settings, host_));
}

std::vector<OutputSettings> RealtimeOutputs::GetSettings() const {
  std::vector<OutputSettings> settings;
  for (const auto& output : outputs_) {
    if (output->lesson() == nullptr) settings.push_back(output->settings());
  }
  return settings;
}

void RealtimeOutputs::CreateLessonOutput(const OutputSettings& settings, LessonSink& lesson) {
  CreateOutput(settings).SetLessonSink(&lesson);
  lesson_ = &lesson;
}

void RealtimeOutputs::RemoveLessonOutputs(const LessonSink& lesson) {
  lesson_ = nullptr;
  const auto is_of_lesson = [&](const auto& output) { return output->lesson() == &lesson; };
  LeaveHeldWords();
  std::erase_if(outputs_, is_of_lesson);
  std::erase_if(leaving_, is_of_lesson);
}

void RealtimeOutputs::Remove(int index) {
  outputs_[index]->Output(OutputEvent::kAwaitReaders);  // its captions would stay on the screen
  outputs_[index]->Close();
  LeaveHeldWords();
  held_.MovePlaces(index, -1);
  leaving_.push_back(std::move(outputs_[index]));
  outputs_.erase(outputs_.begin() + index);
}

void RealtimeOutputs::RemoveFor(int successor, int index, bool gives_back) {
  const int type = outputs_[successor]->type();
  std::vector<HeldChange> words;
  if (gives_back) outputs_[index]->GiveBackWords(successor - 1, words);
  for (HeldChange& change : words) change.type = type;
  outputs_[index]->Close();
  LeaveHeldWords();
  if (outputs_[index]->type() == type) {
    outputs_[successor]->TakeOverBegunRecord(*outputs_[index], gives_back);
  }
  held_.PassLeftOn(index, successor, type);
  held_.MovePlaces(index, -1);
  held_.PassOn(words);
  leaving_.push_back(std::move(outputs_[index]));
  outputs_.erase(outputs_.begin() + index);
}

void RealtimeOutputs::BroadcastToOutputs(const EventText& text, OutputEvent event,
                                         const CDocHandle* position, Receivers receivers) {
  for (const auto& output : outputs_) {
    if (lesson_ != nullptr && output->lesson() != lesson_) continue;
    const bool is_corrected = receivers == Receivers::kCorrected;
    if (receivers != Receivers::kAll && output->TakesRefreshes() != is_corrected) continue;
    output->Output(event, text, position);
    if (event != OutputEvent::kOpen) continue;
    KeepFilesApart(*output);
    GoOnBehindLeaving(*output);
  }
}

/// An output that was changed after the last job may still send the end of that. The next job's
/// text would arrive in the midst of it.
void RealtimeOutputs::GoOnBehindLeaving(COutReal& opened) {
  if (opened.ShowsCaptions()) return;
  const auto earlier = std::ranges::find_if(leaving_, [&](const auto& output) {
    return output->type() == opened.type() && opened.HasReceiverOf(*output);
  });
  if (earlier != leaving_.end()) opened.TakeOverWaiting(**earlier);
}

void RealtimeOutputs::KeepFilesApart(COutReal& opened) {
  const std::filesystem::path wanted = opened.GetSharedFile();
  if (wanted.empty()) return;
  std::filesystem::path file = wanted;
  const auto is_taken = [&](const auto& output) {
    return output.get() != &opened && output->GetSharedFile() == file;
  };
  for (int number = 2; std::ranges::any_of(outputs_, is_taken); ++number) {
    file = wanted;
    file.replace_filename(wanted.stem());
    file += " (" + IntToString(number) + ")" + wanted.extension().string();
  }
  if (file != wanted) opened.GoOnInFile(file);
}

void RealtimeOutputs::BroadcastStroke(std::string_view stroke, bool is_on_air, bool takes_back) {
  for (const auto& output : outputs_) {
    if (lesson_ != nullptr && output->lesson() != lesson_) continue;
    output->OutputStroke(stroke, is_on_air, takes_back);
  }
}

void RealtimeOutputs::BroadcastRecord(const EventText& text, OutputEvent event,
                                      const std::vector<Stretch>& places) {
  for (const auto& output : outputs_) output->OutputRecord(event, text, places);
}

void RealtimeOutputs::KeepHeldWords() {
  if (!held_.IsOpen()) return;
  std::vector<HeldChange> changes;
  const bool all = held_.BeginsAnew();
  bool holds_words = false;
  for (int i = 0; i < size(); ++i) holds_words |= outputs_[i]->FindHeldWords(i, all, changes);
  holds_words ? held_.Add(changes) : held_.Clear(changes);
  translated_.Keep();
}

void RealtimeOutputs::LeaveHeldWords() {
  if (!held_.IsOpen()) return;
  for (const auto& output : outputs_) output->GiveUpWaiting();
  std::set<int> sending;
  for (int i = 0; i < size(); ++i) {
    if (!outputs_[i]->LeaveHeldWords()) sending.insert(i);
  }
  held_.LeaveWords(sending);
}

std::map<int, HeldWords> RealtimeOutputs::TakeHeldWords(const CEngDoc& document) {
  const auto is_open = [](const auto& output) { return output->IsOpen(); };
  if (std::ranges::none_of(outputs_, is_open)) return {};
  const std::string day = DescribeDayOnAir();
  held_.KeepDay(day);
  std::map<int, HeldWords> words = held_.Take(day + ' ' + PathText(GetPathOnAir(document)));
  std::erase_if(words,
                [this](const auto& held) { return !IsOutput(held.first, held.second.type); });
  return words;
}

/// Whether there is still an output of this type in this place.
bool RealtimeOutputs::IsOutput(int index, int type) const {
  return index >= 0 && index < size() && outputs_[index]->type() == type;
}

bool RealtimeOutputs::HaveCaptions() const {
  return std::ranges::any_of(
      outputs_, [](const auto& output) { return GetOutputType(output->type()).is_for_captions; });
}

void RealtimeOutputs::Pump() {
  const auto now = Clock::Get().Steady();
  if (host_.get_recording) {
    host_.sound_off_air.Follow({}, host_.get_recording(), !host_.is_on_air, now);
  }
  host_.sends_captions = HaveCaptions();
  for (const auto& output : outputs_) output->Pump(now);
  for (const auto& output : leaving_) output->Pump(now);
  std::erase_if(leaving_, [](const auto& output) { return !output->IsClosing(); });
}

void RealtimeOutputs::Close() {
  for (const auto& output : outputs_) output->Close();
}

void RealtimeOutputs::CloseUntilReturn(bool is_interrupted) {
  for (const auto& output : outputs_) {
    if (is_interrupted || output->CatchesUp()) output->AwaitReturn();
  }
  Close();
}

void RealtimeOutputs::HoldNothingBack() {
  for (const auto& output : outputs_) output->HoldNothingBack();
  for (const auto& output : leaving_) output->HoldNothingBack();
}

bool RealtimeOutputs::IsSendingOn() const {
  const auto sends_on = [](const auto& output) { return output->IsSendingOn(); };
  return std::ranges::any_of(outputs_, sends_on) || std::ranges::any_of(leaving_, sends_on);
}

std::size_t RealtimeOutputs::CountWaiting() const {
  std::size_t waiting = 0;
  for (const auto& output : outputs_) waiting += output->CountWaiting();
  for (const auto& output : leaving_) waiting += output->CountWaiting();
  return waiting;
}

bool RealtimeOutputs::IsClosed() const {
  return leaving_.empty() && std::none_of(outputs_.begin(), outputs_.end(), [](const auto& output) {
           return output->IsOpen() || output->IsClosing();
         });
}

std::vector<OutputStatus> RealtimeOutputs::GetStates() const {
  const auto now = Clock::Get().Steady();
  std::vector<OutputStatus> states;
  for (const auto& output : outputs_) states.push_back(output->GetStatus(now));
  return states;
}

std::string RealtimeOutputs::DescribeTrouble() const {
  std::string lines;
  for (const OutputStatus& status : GetStates()) {
    if (status.trouble.empty()) continue;
    if (!lines.empty()) lines += '\n';
    // The receiver comes last: a long path would push the reason out of sight.
    lines += status.name + ": " + status.trouble;
    if (!status.receiver.empty()) lines += " - " + status.receiver;
  }
  return lines;
}

/// `closed_on`: the day, and then the transcript.
std::string RealtimeOutputs::DescribeLack(int index, const std::string& closed_on) const {
  const std::string transcript = closed_on.substr(DescribeDayOnAir().size() + 1);
  return DescribeOutput(outputs_[index]->settings()) + " lacks the end of " +
         PathText(StoredPath(transcript).stem());
}

std::string RealtimeOutputs::DescribeAwaited() const {
  std::string lines;
  for (int i = 0; i < size(); ++i) {
    if (outputs_[i]->FindLack() != COutReal::Lack::kIsTried) continue;
    lines += DescribeLack(i, outputs_[i]->closed_on()) + '\n';
  }
  return lines;
}

std::string RealtimeOutputs::DescribeLeftWords() const {
  std::string lines;
  const auto add = [&](int index, const std::string& closed_on) {
    lines += DescribeLack(index, closed_on) + ". Begin realtime there again to send it\n";
  };
  for (int i = 0; i < size(); ++i) {
    if (outputs_[i]->FindLack() == COutReal::Lack::kIsLeft) add(i, outputs_[i]->closed_on());
  }
  for (const auto& [index, held] : held_.left()) {
    const bool is_due = IsOutput(index, held.type) && outputs_[index]->CatchesUp() &&
                        held.transcript.starts_with(DescribeDayOnAir());
    if (is_due) add(index, held.transcript);
  }
  return lines;
}

}  // namespace quorvex
