#include "audio/court/court_player.h"

#include "audio/files/recording_names.h"
#include "audio/transcript/timecodes.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "settings/files/profile.h"

namespace quorvex {
namespace {

constexpr std::int32_t kSecond = 1000;

bool HasOwnRecording(const CEngDoc& document) {
  const std::filesystem::path file = FindRecording(document);
  return MatchesPattern(file.filename().string(), "*.wav") && IsRegularFile(file);
}

/// The time of day at which the text was said. A transcript's first word goes by its paragraph's
/// time, which no stroke has set, so there it is the time of the first stroke.
std::int32_t TimeOfDayAt(const CDocHandle& at) {
  const std::int32_t time = TimeBytesToMs(GetTimeOfSound(at).time);
  return time != 0 ? time : TimeBytesToMs(at.GetStrokeUnit(0).time);
}

std::unique_ptr<CourtPlayer> StartNamedPlayer(const Profile& profile, std::string_view key) {
  const std::string program = profile.ReadText(Profile::kUserInfo, key);
  if (program.empty()) return nullptr;
  std::unique_ptr<CourtPlayer> player = StartScriptedPlayer(StoredPath(program).string());
  if (!player) WriteLog(std::string(key) + " error: " + program + " could not be started");
  return player;
}

}  // namespace

void CourtPlayers::Open(const Profile& profile) {
  if (profile.ReadInt(Profile::kUserInfo, "FTR", profile.ReadInt("User info", "FTR")) != 0) {
    ftr_ = StartNamedPlayer(profile, "FTRPlayer");
  }
  if (ftr_) ftr_->SetClientName("FTR Link Wrapper");
  dcr_ = StartNamedPlayer(profile, "DCRPlayer");
}

void CourtPlayers::Close() {
  ftr_.reset();
  dcr_.reset();
}

bool CourtPlayers::PlayAt(const CDocHandle& at) {
  CourtPlayer* const player = dcr_ ? dcr_.get() : ftr_.get();
  if (!player || HasOwnRecording(at.GetDocument())) return false;
  const std::int64_t shifted =
      std::int64_t{TimeOfDayAt(at)} + at.GetDocument().header().layout.timecode_offset;
  const auto time = static_cast<std::int32_t>((shifted % kDayMs + kDayMs) % kDayMs);
  player->SetPlayPosition(dcr_ ? time : time - time % kSecond);
  player->StartPlayback();
  return true;
}

void CourtPlayers::HaltPlayback() {
  if (ftr_) ftr_->HaltPlayback();
  if (dcr_) dcr_->HaltPlayback();
}

}  // namespace quorvex
