#include "spelling/speller.h"

#include <algorithm>

#include "core/text/strings.h"
#include "spelling/aspell_library.h"
#include "spelling/master_sounds.h"
#include "spelling/phonetic_index.h"
#include "spelling/phonetic_rules.h"
#include "spelling/word_lists.h"

namespace quorvex {
namespace {

constexpr char kMaster[] = "master";
constexpr char kDelete[] = "delete";
constexpr char kIgnore[] = "ignore";
constexpr char kMoreWords[] = "...";

/// The numbers go on over all spellers, so that a new speller never repeats a number of the one
/// that it replaces.
std::uint64_t NextRevision() {
  static std::uint64_t last = 0;
  return ++last;
}

}  // namespace

Speller::Speller()
    : library_(std::make_unique<AspellLibrary>()),
      phonetic_rules_(std::make_unique<PhoneticRules>()) {}

Speller::~Speller() { SaveWordLists(); }

bool Speller::SetConfig(const std::string& key, const std::string& value) {
  return library_->SetConfig(key, value);
}

bool Speller::CreateSpeller() {
  if (library_->IsOpen() || !library_->Open()) return false;
  dictionary_ = library_->Names();
  *phonetic_rules_ = PhoneticRules::Load(dictionary_.data_folder, dictionary_.language);
  FillSession();
  return true;
}

bool Speller::IsOpen() const { return library_->IsOpen(); }

bool Speller::IsDeleted(std::string_view word) const {
  const auto deleted = lists_.find(kDelete);
  return deleted != lists_.end() && deleted->second.words().Contains(word) &&
         !session_words_.contains(std::string(word));
}

bool Speller::Check(std::string_view word) {
  current_word_ = word;
  return !IsDeleted(word) && library_->Check(word);
}

std::vector<std::string> Speller::Suggest(std::string_view word) {
  if (!library_->IsOpen()) return {};
  if (!word.empty()) current_word_ = word;
  std::vector<std::string> words = current_word_.starts_with('=')
                                       ? FindByCodes(std::string_view(current_word_).substr(1))
                                       : library_->Suggest(current_word_);
  std::erase_if(words, [this](const std::string& suggestion) { return IsDeleted(suggestion); });
  return words;
}

std::string Speller::GetPhonetic(std::string_view word) const {
  return library_->IsOpen() ? phonetic_rules_->Code(word) : std::string();
}

void Speller::PreparePhonetics() {
  if (library_->IsOpen()) MasterSounds::Of(dictionary_);
}

std::vector<std::string> Speller::FindByCodes(std::string_view codes) {
  const PhoneticIndex& master_by_sound = MasterSounds::Of(dictionary_).Index();
  if (session_by_sound_ == nullptr) {
    session_by_sound_ = std::make_shared<const PhoneticIndex>(
        *phonetic_rules_, std::vector(session_words_.begin(), session_words_.end()));
  }
  std::vector<std::string> words;
  bool go_on = false;
  for (const std::string& code : SplitString(codes, ',')) {
    go_on |= master_by_sound.Find(code, words);
    go_on |= session_by_sound_->Find(code, words);
  }
  OrderedWords seen;
  std::erase_if(words, [&](const std::string& word) { return !seen.Add(word); });
  if (go_on) words.emplace_back(kMoreWords);
  return words;
}

bool Speller::AddToSession(std::string_view word) {
  if (!library_->AddToSession(word)) return false;
  session_words_.emplace(word);
  session_by_sound_ = nullptr;
  revision_ = NextRevision();
  return true;
}

void Speller::FillSession() {
  library_->ClearSession();
  session_words_.clear();
  session_by_sound_ = nullptr;
  revision_ = NextRevision();
  for (const auto& [name, list] : lists_) {
    if (name == kDelete || name == kMaster) continue;
    for (const std::string& word : list.words()) AddToSession(word);
  }
}

bool Speller::LoadWordList(const std::string& name, const std::filesystem::path& file) {
  if (!library_->IsOpen() || file.empty()) return false;
  WordList list;
  const auto old = lists_.find(name);
  if (old != lists_.end()) {
    old->second.Save();
    list = old->second;
  }
  list.SetBackupFolder(name == kIgnore ? std::filesystem::path() : backup_folder_);
  if (!list.Load(file)) return false;
  lists_[name] = std::move(list);
  FillSession();
  return true;
}

bool Speller::LoadOwnWords(const std::string& name, const std::filesystem::path& file) {
  if (LoadWordList(name, file)) return true;
  if (!library_->IsOpen() || file.empty()) return false;
  lists_[name].Await(file);
  FillSession();
  return lists_[name].Save() && LoadWordList(name, file);
}

bool Speller::UnloadWordList(const std::string& name) {
  const auto list = lists_.find(name);
  if (list == lists_.end()) return library_->IsOpen();
  if (!list->second.Save()) return false;
  lists_.erase(list);
  FillSession();
  return true;
}

bool Speller::AddWord(const std::string& name, std::string_view word) {
  if (!library_->IsOpen() || name == kMaster) return false;
  if (name != kDelete && !AddToSession(word)) return false;
  lists_[name].Add(word);
  revision_ = NextRevision();
  return true;
}

bool Speller::RemoveWord(const std::string& name, std::string_view word) {
  if (!library_->IsOpen()) return false;
  if (name != kMaster) {
    lists_[name].Remove(word);
    ReloadSession();
    return true;
  }
  session_words_.erase(std::string(word));
  return AddWord(kDelete, word);
}

bool Speller::SaveWordLists() {
  bool is_saved = true;
  for (auto& [name, list] : lists_) is_saved &= list.Save();
  return is_saved;
}

bool Speller::ReloadSession() {
  if (!library_->IsOpen()) return false;
  const bool is_saved = SaveWordLists();
  FillSession();
  return is_saved;
}

}  // namespace quorvex
