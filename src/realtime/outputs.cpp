#include "realtime/outputs.h"

#include <algorithm>

#include "core/time/clock.h"
#include "realtime/captions/out_cc.h"
#include "realtime/captions/out_co.h"
#include "realtime/captions/out_google.h"
#include "realtime/captions/out_lc.h"
#include "realtime/captions/out_tt.h"
#include "realtime/display_outputs.h"
#include "realtime/relay/out_key.h"
#include "realtime/relay/out_rs.h"
#include "realtime/viewer_outputs.h"

namespace quorvex {

namespace {

template <class Type>
std::unique_ptr<COutReal> Make(const OutputSettings& settings, OutputHost& host) {
  return std::make_unique<Type>(settings, host);
}

}  // namespace

RealtimeOutputs::RealtimeOutputs(const CUserSet& user)
    : host_{.user = user}, types_{{kOutLaw, Make<COutLaw>},     {kOutLA, Make<COutLA>},
                                  {kOutLiveNote, Make<COutCV>}, {kOutCaseView, Make<COutCV>},
                                  {kOutCC, Make<COutCC>},       {kOutSR, Make<COutSR>},
                                  {kOutAnsi, Make<COutAnsi>},   {kOutDW, Make<COutDW>},
                                  {kOutInc, Make<COutInc>},     {kOutCART, Make<COutCART>},
                                  {kOutRS, Make<COutRS>},       {kOutKey, Make<COutKey>},
                                  {kOutTT, Make<COutTT>},       {kOutLC, Make<COutLC>},
                                  {kOutCO, Make<COutCO>},       {kOutGoogle, Make<COutGoogle>}} {}

RealtimeOutputs::~RealtimeOutputs() { Close(); }

void RealtimeOutputs::Load(const std::vector<OutputSettings>& settings) {
  Close();
  std::move(outputs_.begin(), outputs_.end(), std::back_inserter(leaving_));
  outputs_.clear();
  for (const auto& output : settings) CreateOutput(output);
}

COutReal& RealtimeOutputs::CreateOutput(const OutputSettings& settings) {
  return InsertOutput(size(), settings);
}

COutReal& RealtimeOutputs::InsertOutput(int index, const OutputSettings& settings) {
  const auto type = types_.find(settings.output_type);
  const auto& make = type == types_.end() ? Make<COutReal> : type->second;
  return **outputs_.insert(outputs_.begin() + index, make(settings, host_));
}

std::vector<OutputSettings> RealtimeOutputs::GetSettings() const {
  std::vector<OutputSettings> settings;
  for (const auto& output : outputs_) {
    if (output->lesson() == nullptr) settings.push_back(output->settings());
  }
  return settings;
}

void RealtimeOutputs::RemoveLessonOutputs(const LessonSink& lesson) {
  const auto is_of_lesson = [&](const auto& output) { return output->lesson() == &lesson; };
  std::erase_if(outputs_, is_of_lesson);
  std::erase_if(leaving_, is_of_lesson);
}

void RealtimeOutputs::Remove(int index) {
  outputs_[index]->Close();
  leaving_.push_back(std::move(outputs_[index]));
  outputs_.erase(outputs_.begin() + index);
}

void RealtimeOutputs::BroadcastToOutputs(std::string_view text, OutputEvent event,
                                         const CDocHandle* position) {
  for (const auto& output : outputs_) output->Output(event, text, position);
}

void RealtimeOutputs::Pump() {
  const auto now = Clock::Get().Steady();
  for (const auto& output : outputs_) output->Pump(now);
  for (const auto& output : leaving_) output->Pump(now);
  std::erase_if(leaving_, [](const auto& output) { return !output->IsClosing(); });
}

void RealtimeOutputs::Close() {
  for (const auto& output : outputs_) output->Close();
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
    lines += status.name + ": " + status.trouble + " - " + status.receiver;
  }
  return lines;
}

}  // namespace quorvex
