#pragma once

#include "editor/edit_observer.h"
#include "windows/frame/services/macro_player.h"
#include "windows/macros/playback/key_playback.h"

namespace quorvex {

/// Runs the user's macros for keys, strokes, menus and finished words.
class UserMacros final : public MacroPlayer, private EditObserver {
 public:
  explicit UserMacros(KeyPlayback& playback) : playback_(playback) {}

  void RunMacro(std::string_view name) override;
  /// Runs the macro with this command. If it belongs to a group, the user chooses among the macros
  /// of the group.
  void RunMacroCommand(int command) override;
  void TypeKeys(std::string_view keys) override;
  void PressKey(const PlayedKey& key) override;
  void PlayElsewhere(std::string_view macro, std::u16string_view keys) override;
  bool IsPlaying() const override { return playback_.IsPlaying(); }
  /// Plays exactly this macro, even if it belongs to a group.
  void Play(const CMacro& macro, KeyPlayback::Target target);

 private:
  std::optional<std::u16string> FindMacroText(std::u16string_view name) override;

  KeyPlayback& playback_;
  EditWatch watch_{*this};
};

}  // namespace quorvex
