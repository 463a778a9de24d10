// The words that the user teaches the recogniser, and the commands that belong to it.

#include <algorithm>

#include "audio/speech/sp_engine.h"
#include "core/files/files.h"
#include "core/log.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "settings/user_set.h"
#include "string_ids/audio.h"

namespace quorvex {
namespace {

bool IsPlainCharacter(char c) {
  // Ligatures, thorn and sharp s.
  constexpr std::string_view kOtherLetters = "\x8C\x9C\xC6\xDE\xDF\xE6\xFE";
  if (IsLetter(c)) return kOtherLetters.find(c) == std::string_view::npos;
  return IsDigitChar(c) || c == '\'' || c == '-' || c == ' ';
}

}  // namespace

bool CSpEngine::IsPlainWordText(std::string_view text) {
  return std::ranges::all_of(text, IsPlainCharacter);
}

bool CSpEngine::TrainMissingWords(std::string_view text) {
  if (!GetUserSet().settings.translation.speech_learns_new) return true;
  if (waits_ > 0 || !StartEngine()) return false;
  WriteLog("Speech: Looking for unknown words");
  std::vector<std::string> words = SplitString(text, ' ');
  std::erase_if(words, [](const auto& word) { return word.empty() || !IsPlainWordText(word); });
  auto outcome = thread_->LearnMissingWords(std::move(words));
  if (!WaitFor(outcome, str::kSpeechTrainingWords)) return false;
  const std::vector<std::string> missing = outcome.get();
  if (missing.empty()) return IsPlainWordText(text);
  WriteLog("Speech: Training missing words: " + IntToString(std::ssize(missing)));
  for (const std::string& word : missing) {
    if (std::ranges::count(learned_, word) > 0) continue;
    learned_.push_back(word);
    vocabulary_modified_ = true;
  }
  if (vocabulary_modified_ &&
      !ReplaceFile(UnsavedVocabulary(), JoinStrings(learned_, '\n') + '\n')) {
    WriteLog("Speech: The learned words are in memory only");
  }
  return false;
}

std::filesystem::path CSpEngine::UnsavedVocabulary() const {
  return std::filesystem::path(vocabulary_file_).concat(".unsaved");
}

void CSpEngine::CheckAndSaveSpeechFiles() {
  if (!vocabulary_modified_) return WriteLog("Speech: Nothing to save");
  if (ShowAlert(str::kSaveSpeechFiles, Buttons::kYesNo) == Answer::kYes) return SaveVocabulary();
  std::error_code ignored;
  std::filesystem::remove(UnsavedVocabulary(), ignored);
}

void CSpEngine::SaveVocabulary() {
  WriteLog("Speech: Save speech files");
  const Result saved = ReplaceFile(vocabulary_file_, JoinStrings(learned_, '\n') + '\n');
  vocabulary_modified_ = !saved;
  if (!saved) return void(ShowAlert(str::kSpeechFailure, Buttons::kOk, saved.reason()));
  std::error_code ignored;
  std::filesystem::remove(UnsavedVocabulary(), ignored);
}

void CSpEngine::ShowEngineDialog(int name) {
  // A command's text is its prompt, a line feed and its name.
  const std::string text = LoadResString(name);
  ShowAlert(str::kNoSpeechDialog, Buttons::kOk, text.substr(text.find('\n') + 1));
}

void CSpEngine::ShowEngineUtilities() {
  std::vector<int> utilities{str::kSpeechManageUserProfiles, str::kSpeechUpgradeUserProfile,
                             str::kSpeechSaveUserProfile,    str::kSpeechFormattingOptions,
                             str::kSpeechAccuracyCenter,     str::kSpeechAddWordsFromList,
                             str::kSpeechManageVocabularies, str::kSpeechEngineVersion};
  if (!vocabulary_modified_) std::erase(utilities, int{str::kSpeechSaveUserProfile});
  std::vector<std::string> names;
  for (const int utility : utilities) names.push_back(LoadResString(utility));
  const int chosen = Prompts::Get().PickFromList(str::kSpeechUtilitiesPrompt, names);
  if (chosen < 0 || chosen >= std::ssize(utilities)) return;
  if (utilities[chosen] == str::kSpeechSaveUserProfile) return SaveVocabulary();
  ShowEngineDialog(utilities[chosen]);
}

}  // namespace quorvex
