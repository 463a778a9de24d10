#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_set>
#include <utility>
#include <vector>

#include "spelling/master_words.h"
#include "spelling/word_lists.h"

namespace quorvex {

class AspellLibrary;
class PhoneticIndex;
class PhoneticRules;

/// The one judge of spelling: the main dictionary of the spelling library with the user's own word
/// lists on top. Words are texts in the user's code page.
///
/// The lists have names: "personal" for the user's own words, "ignore" for those accepted in the
/// current job, "delete" for words that count as wrong although the main dictionary has them, and
/// "master" for that dictionary. User-interface thread only.
class Speller {
 public:
  Speller();
  /// Saves the word lists.
  ~Speller();
  Speller(const Speller&) = delete;
  Speller& operator=(const Speller&) = delete;

  /// Sets one option of the spelling library; false when the library rejects it. Only options that
  /// are set before CreateSpeller count.
  bool SetConfig(const std::string& key, const std::string& value);
  /// Opens the main dictionary. Until then every word is wrong and nothing can be added.
  bool CreateSpeller();
  bool IsOpen() const;

  bool Check(std::string_view word);
  /// What the word may have been meant to be, the likeliest first. Without a word, the one that was
  /// last given to Check is used.
  ///
  /// A word of "=" and phonetic codes, separated by commas, asks for the words that sound so. The
  /// last answer is "..." when there are also words whose code begins with one of these and goes
  /// on.
  std::vector<std::string> Suggest(std::string_view word = {});
  std::string GetPhonetic(std::string_view word) const;
  /// Begins to index the main dictionary by sound in the background. Without this call, the first
  /// question by sound begins it and has to wait.
  void PreparePhonetics();

  /// Where copies of the lists go that the user adds words to. To be called before they are loaded.
  void SetBackupFolder(std::filesystem::path folder) { backup_folder_ = std::move(folder); }
  /// Loads a file as the word list of this name. A missing file is made.
  bool LoadWordList(const std::string& list, const std::filesystem::path& file);
  /// As LoadWordList, for a list that the user adds words to. While the file can't be read, new
  /// words wait in memory and every save fails. An empty file is begun anew.
  bool LoadOwnWords(const std::string& list, const std::filesystem::path& file);
  /// Saves the list and forgets its words. If it can't be saved, the list stays loaded and false is
  /// returned.
  bool UnloadWordList(const std::string& list);
  bool AddWord(const std::string& list, std::string_view word);
  /// Removes a word from a list. The main dictionary can't change, so a word that is removed from
  /// "master" is added to "delete".
  bool RemoveWord(const std::string& list, std::string_view word);
  /// Writes all words that were added or removed to the lists' files; false if one of them can't be
  /// written.
  bool SaveWordLists();
  /// Saves the lists and reads them again, since other programs may have changed the files.
  bool ReloadSession();

  /// Grows whenever answers may have changed: whoever keeps answers can use them as long as this
  /// number stays the same.
  std::uint64_t revision() const { return revision_; }

 private:
  bool IsDeleted(std::string_view word) const;
  bool AddToSession(std::string_view word);
  void FillSession();
  std::vector<std::string> FindByCodes(std::string_view codes);

  std::unique_ptr<AspellLibrary> library_;
  DictionaryNames dictionary_;
  std::unique_ptr<PhoneticRules> phonetic_rules_;
  /// The words of the lists by sound; null after a change.
  std::shared_ptr<const PhoneticIndex> session_by_sound_;

  std::filesystem::path backup_folder_;
  std::map<std::string, WordList> lists_;
  std::unordered_set<std::string> session_words_;
  std::string current_word_;
  std::uint64_t revision_ = 0;
};

/// The program's speller. `recreate` replaces it by a new one that knows no dictionary yet.
Speller& GetSpeller(bool recreate = false);
/// Saves the word lists and frees the program's speller. Called at the end of the program.
void CloseSpeller();

/// What the settings say about spelling.
struct SpellerSetup {
  /// Folder of dictionaries that belong to the program. For those that it lacks, the system's
  /// dictionaries serve.
  std::filesystem::path dictionary_folder;
  std::string main_dictionary;           ///< the setting "SpellMain": a file's name
  std::filesystem::path personal_words;  ///< the user's own words; empty: no lists are loaded
  std::filesystem::path ignored_words;
  std::filesystem::path backup_folder;  ///< for copies of the user's own words; empty: none
};

/// Opens the dictionary and word lists of the settings for the program's speller, and makes
/// SpellCheckWord ask it. When the main dictionary can't be opened, the user is told, false is
/// returned, and the dictionary in use stays; at the program's start that is the system's.
bool ConfigureSpeller(const SpellerSetup& setup);
bool CanOpenMainDictionary(const SpellerSetup& setup);

// The next functions write the word lists to their files at once, and tell the user when that
// fails.

/// Adds the word to the list, without an "'s" or "'" at its end.
bool AddWordToSpellDictionary(const std::string& list, std::string_view word);
/// Makes the speller reject the word from now on, whichever list or dictionary has it.
void RemoveWordFromSpellDictionary(std::string_view word);
bool SaveSpellDictionaries();

}  // namespace quorvex
