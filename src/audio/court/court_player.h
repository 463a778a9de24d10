#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace quorvex {

class CDocHandle;
class Profile;

/// The player of a court's own recording system. Calls don't wait for the player, and the link to
/// it closes with this object.
class CourtPlayer {
 public:
  virtual ~CourtPlayer() = default;
  virtual void SetClientName(std::string_view name) = 0;
  /// Goes to a time of the day, in milliseconds.
  virtual void SetPlayPosition(std::int32_t time) = 0;
  virtual void StartPlayback() = 0;
  virtual void HaltPlayback() = 0;
};

/// Runs a program that stands in for a player, or speaks to one. It reads a line for each call:
/// "name TEXT", "position 14:05:09.870", "play", "halt", "close". Null when it can't be started.
std::unique_ptr<CourtPlayer> StartScriptedPlayer(const std::string& program);

/// The players that this installation is linked to. Without any, nothing happens.
class CourtPlayers {
 public:
  void Open(const Profile& profile);
  void Close();

  /// Plays from the time of day of the text there. False when the transcript has a recording of its
  /// own, or there is no player.
  bool PlayAt(const CDocHandle& at);
  void HaltPlayback();
  /// Whether there is a player, which may be playing.
  bool HasPlayer() const { return dcr_ || ftr_; }

 private:
  std::unique_ptr<CourtPlayer> dcr_;  ///< plays when both are there
  std::unique_ptr<CourtPlayer> ftr_;  ///< takes whole seconds
};

}  // namespace quorvex
