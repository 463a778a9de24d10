#include "realtime/output_choices.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <sstream>

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "document/job/day_on_air.h"
#include "document/model/paragraph.h"
#include "realtime/captions/out_google.h"
#include "realtime/display_outputs.h"
#include "realtime/links/modem_link.h"
#include "realtime/output_types.h"
#include "realtime/outputs.h"
#include "realtime/paragraph_refresh.h"
#include "string_ids/core.h"
#include "string_ids/realtime.h"
#include "writers/modem/tapi_control_center.h"

namespace quorvex {
namespace {

constexpr int kCaptionWordDelay = 2000;  // milliseconds

int ComIndex(const OutputSettings& output) { return output.port & 0xFF; }

bool UsesComPort(const OutputSettings& output) {
  return GetOutputType(output.output_type).has_connection && output.connection_type == kComPort;
}

bool SharePort(const OutputSettings& a, const OutputSettings& b) {
  return UsesComPort(a) && UsesComPort(b) && ComIndex(a) == ComIndex(b);
}

template <class Type>
void HandOver(COutReal& old, COutReal& changed) {
  auto* const from = dynamic_cast<Type*>(&old);
  auto* const to = dynamic_cast<Type*>(&changed);
  if (from && to) to->TakeOver(*from);
}

/// The file that the output is writing, perhaps under another name by now, if that is to stay.
std::filesystem::path GetKeptFile(const COutReal& old, const OutputSettings& output) {
  const bool stays = output.connection_type == kSharedFile && output.output_type == old.type() &&
                     output.address == old.settings().address;
  return stays ? old.GetSharedFile() : std::filesystem::path();
}

/// Whether the words that wait can't be sent as they are: they are for a receiver of another type,
/// or for a row of captions that another encoder, or another window, doesn't have.
bool IsWrittenAnew(const COutReal& old, const COutReal& changed) {
  if (old.type() == changed.type()) {
    return changed.ShowsCaptions() && !old.ShowsWholeCaptions() && !changed.ShowsWholeCaptions();
  }
  const bool is_away =
      old.GetStatus(Clock::Get().Steady()).state == OutputStatus::State::kConnecting;
  return is_away && !changed.ShowsCaptions();
}

bool HaveSameReceiver(const OutputSettings& a, const OutputSettings& b) {
  return SharePort(a, b) || (a.connection_type == b.connection_type && a.port == b.port &&
                             a.address == b.address && a.device_id == b.device_id);
}

/// Opens an output in the midst of a job. It gets what is written from now on, and whoever comes to
/// a session all of the day, as always.
void BeginLate(RealtimeOutputs& outputs, COutReal& output, const CEngDoc& live) {
  live.translation()->WriteWaitingWords();
  const CDocHandle* const at = live.translation()->GetWritingPosition();
  output.Output(OutputEvent::kOpen, PathText(GetPathOnAir(live)), at);
  outputs.KeepFilesApart(output);
  output.Output(OutputEvent::kDocument, {}, at);
  output.live_switch().BeginBehind(*at, output.settings().connection_type == kSession);
}

}  // namespace

std::string DescribeConnection(const OutputSettings& output) {
  const std::string folder = " (" + GetFolderPart(output.address) + ")";
  if (output.output_type == kOutInc) return folder;
  if (!GetOutputType(output.output_type).has_connection) return {};
  switch (output.connection_type) {
    case kComPort:
      return ", COM" + IntToString(ComIndex(output) + 1) + " " + IntToString(output.baud_rate);
    case kSharedFile:
      return folder;
    case kTcp:
      return " P: " + IntToString(output.port) + " (" + output.address + ")";
    case kSession:
      return " (Server)";
    default:
      return (CTapiControlCenter::Get().GetDevice(output.device_id) ? " " : "") +
             NameModem(output.device_id);
  }
}

std::string DescribeOutput(const OutputSettings& output) {
  return LoadResString(GetOutputType(output.output_type).name) + DescribeConnection(output);
}

void ChooseOutputType(OutputSettings& output, int type) {
  const OutputTypeInfo& info = GetOutputType(type);
  const bool sends_captions = info.sends_captions;
  const bool can_erase = !sends_captions && type != kOutGoogle;
  output.output_type = type;
  output.apply_edits = type == kOutLaw;
  output.allow_backspaces = can_erase;
  output.all_caps = sends_captions;
  output.flush_word_delay = can_erase ? 0 : kCaptionWordDelay;
  // A decoder writes what is behind the last column of its screen into that column.
  output.force_margins = sends_captions || type == kOutCO || type == kOutInc;
  output.caption_channel = info.usual_channel;
  if (info.usual_baud != 0) output.baud_rate = info.usual_baud;
}

void AddOutput(RealtimeOutputs& outputs, const OutputSettings& output) {
  for (int i = outputs.size() - 1; i >= 0; --i) {
    if (SharePort(outputs[i].settings(), output)) outputs.Remove(i);
  }
  outputs.CreateOutput(output);
}

void RenameSharedFile(COutReal& output) {
  const std::filesystem::path old_file = output.GetSharedFile();
  std::string name;
  if (!AskForName(str::kEnterFileName, name) || name.empty()) return;
  if (!IsPlainFileName(name)) {
    ShowAlert(str::kSharedFileName);
    return;
  }
  const auto file = StoredPath(name + old_file.extension().string(), old_file.parent_path());
  if (!ConfirmOverwrite(file)) return;
  if (const Result made = ReplaceFile(file, {}); !made) return ShowExceptionMessage({}, made);
  output.GoOnInFile(file);
}

void ChangeOutput(RealtimeOutputs& outputs, int index, const OutputSettings& output,
                  const CEngDoc* live) {
  COutReal& old = outputs[index];
  TranslationSink* const translation = live ? live->translation() : nullptr;
  const bool is_open = old.IsOpen() && !old.HasNoWayOut();
  const bool goes_on = is_open && translation;
  // There may have been no connection when realtime began, and there is one now.
  const bool begins_late = !is_open && translation && translation->HasOutputs();
  if (!begins_late && old.TakeSettings(output)) return;
  const OutputSwitch live_switch = old.live_switch();
  const bool stays = old.type() == output.output_type;
  const int place = stays ? index + 1 : outputs.size();
  const bool keeps_port = SharePort(old.settings(), output);
  const std::filesystem::path kept_file = GetKeptFile(old, output);
  COutReal& changed = outputs.InsertOutput(place, output);
  changed.SetEnabled(live_switch.is_on());  // a colleague may have its encoder meanwhile
  if (old.settings().header == output.header) HandOver<COutGoogle>(old, changed);
  if (goes_on) HandOver<COutCART>(old, changed);
  const bool writes_anew = goes_on && IsWrittenAnew(old, changed);
  if (goes_on && (old.ShowsWholeCaptions() || changed.ShowsWholeCaptions())) {
    live->translation()->EndWholeCaption();
  }
  // The old output ends its line. The new one begins without a blank, so its first word would stick
  // to the last one. Captions begin a row anyway.
  if (goes_on && !(writes_anew && stays)) old.EndLineBehindText();
  // Nor does the new one know of a caption that waits there for the next.
  const bool may_wait = old.caption().pre_send && old.caption().style == kPopOn;
  if (goes_on && may_wait) old.Output(OutputEvent::kBeginCaption);
  const bool has_receiver = stays && HaveSameReceiver(old.settings(), output);
  if (goes_on && (has_receiver || old.IsOff())) old.AwaitSuccessor();
  const int waiting = static_cast<int>(old.CountWaiting());
  const bool lacks_all = !has_receiver && waiting == 0;
  // An attorney may have taken another computer. Its screen is sent whole paragraphs: the rest of a
  // line would stand there without its beginning.
  const bool is_new_screen = goes_on && stays && !has_receiver && changed.TakesRefreshes();
  outputs.RemoveFor(place, index, writes_anew);
  if (goes_on) {
    if (keeps_port) changed.AwaitPort();
    const CDocHandle* at = live->translation()->GetWritingPosition();
    changed.Output(OutputEvent::kOpen, PathText(GetPathOnAir(*live)), at);
    kept_file.empty() ? outputs.KeepFilesApart(changed) : changed.GoOnInFile(kept_file);
    if (stays && !writes_anew && !is_new_screen) changed.TakeOverWaiting(old);
    changed.Output(OutputEvent::kDocument, {}, at);
    if (writes_anew) live->translation()->GiveBackHeldWords();
  }
  if (begins_late) {
    BeginLate(outputs, changed, *live);
  } else {
    changed.live_switch() = live_switch;
    if (lacks_all || is_new_screen) changed.live_switch().ForgetSpeaker();
    if (is_new_screen) {
      MarkLastParagraphsDue(*live->translation()->GetWritingPosition(), kFiveMinutes + waiting);
    }
  }
}

std::uint32_t IdentifyReceiver(const OutputSettings& output) {
  return HashBytes(IntToString(output.connection_type) + ' ' + IntToString(output.port) + ' ' +
                   IntToString(output.device_id) + ' ' + output.address);
}

std::string DescribeSwitchedOff(const RealtimeOutputs& outputs) {
  std::string off;
  for (int i = 0; i < outputs.size(); ++i) {
    if (outputs[i].enabled()) continue;
    off += ' ' + IntToString(i) + ' ' + IntToString(outputs[i].type()) + '/' +
           IntToString(IdentifyReceiver(outputs[i].settings()));
  }
  return off;
}

void SwitchOffAgain(RealtimeOutputs& outputs, const std::string& switched_off) {
  std::istringstream off(switched_off);
  for (int place = 0, type = 0; off >> place >> type;) {
    std::optional<std::uint32_t> receiver;  // which was missing once
    if (off.peek() == '/') off.ignore() >> receiver.emplace();
    const auto is_it = [&](int i) {
      return i >= 0 && i < outputs.size() && outputs[i].type() == type &&
             (!receiver || IdentifyReceiver(outputs[i].settings()) == receiver);
    };
    const auto places = std::views::iota(0, outputs.size());
    const auto found = is_it(place) ? places.end() : std::ranges::find_if(places, is_it);
    // Whoever has another address by now still has the same place.
    const int i = found == places.end() ? place : *found;
    const bool is_there = i >= 0 && i < outputs.size() && outputs[i].type() == type;
    if (is_there) outputs[i].SetEnabled(false);
  }
}

}  // namespace quorvex
