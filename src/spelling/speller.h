#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_set>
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

  /// One setting of the library; false when it doesn't take it. Counts until CreateSpeller.
  bool SetConfig(const std::string& key, const std::string& value);
  /// Opens the main dictionary. Until then every word is wrong and nothing can be added.
  bool CreateSpeller();
  bool IsOpen() const;

  bool Check(std::string_view word);
  /// What the word may have been meant to be, the likeliest first. Without a word, that of the last
  /// Check.
  ///
  /// "=" and phonetic codes, separated by commas, ask for the words that sound so. If words go on
  /// beyond one of the codes, the last answer is "...".
  std::vector<std::string> Suggest(std::string_view word = {});
  std::string GetPhonetic(std::string_view word) const;
  /// Begins to list the main dictionary by sound, in the background, if nobody has. Otherwise the
  /// first question by sound does and waits for it.
  void PreparePhonetics();

  /// Takes a word-list file, which is made if there is none, as the list of this name.
  bool LoadWordList(const std::string& list, const std::filesystem::path& file);
  /// The same for words that the user goes on adding: while the file can't be read they wait for
  /// it, and every save fails. An empty file is begun anew.
  bool LoadOwnWords(const std::string& list, const std::filesystem::path& file);
  /// Saves the list and lets go of its words. If it can't be saved it stays, and false is returned.
  bool UnloadWordList(const std::string& list);
  bool AddWord(const std::string& list, std::string_view word);
  /// A word taken from "master" goes to "delete".
  bool RemoveWord(const std::string& list, std::string_view word);
  /// Writes what was added and removed to the files; false if one of them can't be written.
  bool SaveWordLists();
  /// Saves the lists and reads them again, as other programs may have left them.
  bool ReloadSession();

  /// Grows whenever answers may have changed, so that others can keep them until then.
  std::uint64_t revision() const { return revision_; }

 private:
  bool IsDeleted(std::string_view word) const;
  bool AddToSession(std::string_view word);
  void FillSession();
  std::vector<std::string> FindByCodes(std::string_view codes);

  std::unique_ptr<AspellLibrary> library_;
  DictionaryNames dictionary_;
  std::unique_ptr<PhoneticRules> phonetic_rules_;
  std::shared_ptr<const PhoneticIndex> session_by_sound_;  ///< null after a change

  std::map<std::string, WordList> lists_;
  std::unordered_set<std::string> session_words_;
  std::string current_word_;
  std::uint64_t revision_ = 0;
};

/// The program's speller. `recreate` replaces it by a new one that knows no dictionary yet.
Speller& GetSpeller(bool recreate = false);
/// At the end of the program.
void CloseSpeller();

/// What the settings say about spelling.
struct SpellerSetup {
  /// Folder with dictionaries of the program's own; those of the system serve if it has none.
  std::filesystem::path dictionary_folder;
  std::string main_dictionary;           ///< "SpellMain"
  std::filesystem::path personal_words;  ///< no lists are loaded without it
  std::filesystem::path ignored_words;
};

/// Sets up the program's speller anew and lets SpellCheckWord ask it. When the main dictionary
/// can't be opened the user is told, false is returned, and the one in use stays; at the start that
/// is the system's.
bool ConfigureSpeller(const SpellerSetup& setup);
bool CanOpenMainDictionary(const SpellerSetup& setup);

// These write the lists to their files at once, and tell the user what can't be done.

/// Less a "'s" or "'" at its end.
bool AddWordToSpellDictionary(const std::string& list, std::string_view word);
/// The word is wrong from now on, whichever list has it.
void RemoveWordFromSpellDictionary(std::string_view word);
bool SaveSpellDictionaries();

}  // namespace quorvex
