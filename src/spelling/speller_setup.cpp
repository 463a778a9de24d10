#include <fstream>
#include <memory>

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/language/language_rules.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "spelling/compound_words.h"
#include "spelling/speller.h"
#include "string_ids/spelling.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

using Config = std::vector<std::pair<std::string, std::string>>;

std::unique_ptr<Speller>& TheSpeller() {
  static std::unique_ptr<Speller> speller;
  return speller;
}

/// The language of a main dictionary. LangMap.Txt in the same folder has a line "French.esp=fr" for
/// it.
std::string LanguageOf(const SpellerSetup& setup) {
  std::string content;
  const fs::path map = StoredPath("LangMap.Txt", setup.dictionary_folder);
  if (ReadWholeFile(map, content)) {
    for (std::string& line : SplitString(content, '\n')) {
      const auto equals = line.find('=');
      if (equals == std::string::npos) continue;
      if (ToLowerCase(line.substr(0, equals)) == ToLowerCase(setup.main_dictionary)) {
        return TrimBlanks(line.substr(equals + 1));
      }
    }
  }
  return "en_US";
}

/// A dictionary file that begins with this text only stands for the system's dictionary of its
/// language.
constexpr std::string_view kSystemDictionaryMark = "system dictionary";

bool IsDictionaryOfItsOwn(const fs::path& file) {
  std::error_code error;
  if (!fs::is_regular_file(file, error)) return false;
  std::string first_line;
  std::getline(std::ifstream(file), first_line);
  return !first_line.starts_with(kSystemDictionaryMark);
}

/// The configurations to try for the main dictionary, the best first.
std::vector<Config> Choices(const SpellerSetup& setup) {
  const std::string language = LanguageOf(setup);
  const fs::path own = StoredPath(setup.main_dictionary, setup.dictionary_folder);
  if (IsDictionaryOfItsOwn(own)) {
    const std::string folder = setup.dictionary_folder.string();
    return {{{"dict-dir", folder},
             {"data-dir", folder},
             {"home-dir", folder},
             {"master", own.string()},
             {"lang", language}},
            {{"master", own.string()}, {"lang", language}}};
  }
  std::vector<Config> choices;
  // The system's English dictionaries lack spellings with accents, as of "café" and "résumé". This
  // extra list has them.
  if (language.starts_with("en")) {
    const std::string accents = language == "en_GB" ? "en_GB-ise" : language;
    choices.push_back({{"lang", language}, {"add-extra-dicts", accents + "-w_accents-only.rws"}});
  }
  choices.push_back({{"lang", language}});
  return choices;
}

std::unique_ptr<Speller> OpenSpeller(const SpellerSetup& setup) {
  for (const Config& config : Choices(setup)) {
    auto speller = std::make_unique<Speller>();
    speller->SetConfig("sug-mode", "normal");
    for (const auto& [key, value] : config) speller->SetConfig(key, value);
    if (speller->CreateSpeller()) return speller;
  }
  return nullptr;
}

/// Offers the copy of a list that a crash, a full disk or another program has emptied.
void OfferCopy(const fs::path& list, const fs::path& backup_folder) {
  const fs::path copy = backup_folder / list.filename();
  if (backup_folder.empty() || !HasMoreWords(copy, list) ||
      ShowAlert(str::kRestoreWordList, Buttons::kYesNo, PathText(list)) != Answer::kYes) {
    return;
  }
  ShowExceptionMessage({}, CopyFileWhole(copy, list));
}

}  // namespace

Speller& GetSpeller(bool recreate) {
  std::unique_ptr<Speller>& speller = TheSpeller();
  if (recreate) speller.reset();
  if (!speller) speller = std::make_unique<Speller>();
  return *speller;
}

void CloseSpeller() {
  SetSpellChecker({});
  TheSpeller().reset();
}

bool CanOpenMainDictionary(const SpellerSetup& setup) { return OpenSpeller(setup) != nullptr; }

bool ConfigureSpeller(const SpellerSetup& setup) {
  SetSpellChecker([](std::string_view word) { return GetSpeller().Check(word); });
  std::unique_ptr<Speller> opened = OpenSpeller(setup);
  const bool is_open = opened != nullptr;
  if (!is_open && !GetSpeller().IsOpen()) opened = OpenSpeller({});
  if (opened) TheSpeller() = std::move(opened);
  Speller& speller = GetSpeller();
  if (!setup.personal_words.empty()) {
    speller.SetBackupFolder(setup.backup_folder);
    speller.LoadWordList("ignore", setup.ignored_words);
    const fs::path struck_words = fs::path(setup.personal_words).replace_extension(".esd");
    for (const fs::path& list : {setup.personal_words, struck_words}) {
      OfferCopy(list, setup.backup_folder);
    }
    const bool has_words = speller.LoadOwnWords("personal", setup.personal_words);
    speller.LoadOwnWords("delete", struck_words);
    if (!has_words && speller.IsOpen()) {
      ShowAlert(str::kWordListNotLoaded, Buttons::kOk, PathText(setup.personal_words));
    }
  }
  speller.PreparePhonetics();  // or the first untranslate would have to wait for it
  if (!is_open) ShowAlert(str::kSpellingsNotOpened, Buttons::kOk, setup.main_dictionary);
  return is_open;
}

bool SaveSpellDictionaries() {
  if (GetSpeller().SaveWordLists()) return true;
  ShowAlert(str::kWordListsNotSaved);
  return false;
}

bool AddWordToSpellDictionary(const std::string& list, std::string_view word) {
  if (LearnWord(list, word)) return SaveSpellDictionaries();
  const std::string text =
      "Could not add \"" + std::string(word) + "\" to " + list + " spelling dictionary.";
  Prompts::Get().ShowText(text, Buttons::kOk);
  return false;
}

void RemoveWordFromSpellDictionary(std::string_view word) {
  Speller& speller = GetSpeller();
  speller.RemoveWord("personal", word);
  // A word that stays in "ignore" would count as right again as soon as the lists are reloaded.
  speller.RemoveWord("ignore", word);
  if (speller.Check(word)) speller.RemoveWord("master", word);
  SaveSpellDictionaries();
}

}  // namespace quorvex
