#include "windows/spelling/spell_options_dialog.h"

#include "command_ids.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/language/language_rules.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "dialog_ids/spelling.h"
#include "settings/user_set.h"
#include "spelling/compound_words.h"
#include "spelling/speller.h"
#include "spelling/vocabulary/word_counts.h"
#include "string_ids/jobs.h"
#include "string_ids/spelling.h"
#include "windows/kit/file_picker.h"
#include "windows/kit/storable_text.h"
#include "windows/spelling/definitions_dialog.h"

namespace quorvex {

using namespace dlg::spell_options;

namespace {

namespace fs = std::filesystem;

constexpr int kGerman = 7;
constexpr int kSpanish = 10;

GeneralSettings& Files() { return GetUserSet().settings.general; }

/// How the settings name a file: by its name alone only if it is in the usual folder, where it will
/// be looked for.
std::string NameIn(const fs::path& folder, const fs::path& file) {
  std::error_code error;
  return PathText(fs::equivalent(file.parent_path(), folder, error) ? file.filename() : file);
}

bool ExchangeWordList(const std::string& list, const fs::path& file) {
  if (!GetSpeller().UnloadWordList(list)) {
    ShowAlert(str::kWordListsNotSaved);
    return false;
  }
  if (GetSpeller().LoadWordList(list, file)) return true;
  ShowAlert(str::kWordListNotLoaded, Buttons::kOk, PathText(file));
  return false;
}

bool UseUserWords(fs::path file) {
  return ExchangeWordList("personal", file) &&
         ExchangeWordList("delete", file.replace_extension(".esd"));
}

}  // namespace

CSpellOptDlg::CSpellOptDlg(QWidget* parent) : CDialogExt(dlg::kSpellOptions, parent) {
  SetCaptionIcon(cmd::kCheckSpelling);
  UserSettings& settings = GetUserSet().settings;
  BindChoice(kLanguage, settings.translation.language,
             {kEnglish, kFrench, kItalian, kGerman, kSpanish});
  Bind(kJobDictionaries, settings.edit.use_job_dic);
  Bind(kReadAlong, settings.edit.read_along);
  Bind(kShowErrors, settings.edit.show_spell_errors);
  Bind(kWords, settings.edit.check_words);
  Bind(kDoubleWords, settings.edit.check_double_words);
  Bind(kPunctuation, settings.edit.check_punctuation);
  Bind(kDoubleQuestions, settings.edit.check_double_questions);
  Bind(kDoubleAnswers, settings.edit.check_double_answers);
  Bind(kDoubleSpeakers, settings.edit.check_double_speakers);
  Bind(kOtherText, settings.edit.check_other_text);

  using Handler = void (CSpellOptDlg::*)();
  const std::pair<int, Handler> buttons[] = {{kChooseDefinitions, &CSpellOptDlg::ChooseDefinitions},
                                             {kChooseSpellings, &CSpellOptDlg::ChooseSpellings},
                                             {kChooseUserWords, &CSpellOptDlg::ChooseUserWords},
                                             {kChooseGrammar, &CSpellOptDlg::ChooseGrammar},
                                             {kPurge, &CSpellOptDlg::PurgeIgnoredWords},
                                             {kImport, &CSpellOptDlg::ImportWords}};
  for (const auto& [button, handler] : buttons) {
    OnClick(button, [this, run = handler] {
      (this->*run)();
      ShowFileNames();
    });
  }
  ShowFileNames();
}

void CSpellOptDlg::ShowFileNames() {
  SetText(kDefinitions, NameToQt(GetFileNamePart(Files().speller_definitions)));
  SetText(kSpellings, NameToQt(GetFileNamePart(Files().main_speller)));
  SetText(kUserWords, NameToQt(GetFileNamePart(Files().user_speller)));
  SetText(kGrammar, NameToQt(GetFileNamePart(Files().grammar_data)));
}

std::optional<fs::path> CSpellOptDlg::PickFile(std::string_view extension, std::string_view folder,
                                               unsigned flags, std::string_view description) {
  const std::string pattern = "*." + std::string(extension);
  CFilePicker picker(CFilePicker::kOpen, extension, {}, flags,
                     std::string(description) + "(" + pattern + ")|" + pattern + "||", this);
  picker.SetFolder(folder);
  return RunDialog(picker) ? std::optional(picker.GetFilePath()) : std::nullopt;
}

void CSpellOptDlg::ChooseDefinitions() {
  const auto file = PickFile("esd", PathText(SpellFolder()), CFilePicker::kFileMustExist);
  if (!file) return;
  if (DefinitionReader().Open(*file)) {
    Files().speller_definitions = NameIn(SpellFolder(), *file);
  } else {
    ShowAlert(str::kNoDefinitionsFile, Buttons::kOk, PathText(file->filename()));
  }
}

void CSpellOptDlg::ChooseSpellings() {
  const auto file = PickFile("esp", PathText(SpellFolder()), CFilePicker::kFileMustExist);
  if (!file) return;
  const std::string name = NameIn(SpellFolder(), *file);
  if (!CanOpenMainDictionary({.dictionary_folder = SpellFolder(), .main_dictionary = name})) {
    ShowAlert(str::kSpellingsNotOpened, Buttons::kOk, name);
    return;
  }
  Files().main_speller = name;
  GetUserSet().ConfigureSpeller();
}

void CSpellOptDlg::ChooseUserWords() {
  const auto file = PickFile("esp", "SPELL", CFilePicker::kCreatePrompt);
  if (!file) return;
  CUserSet& user = GetUserSet();
  if (UseUserWords(*file)) {
    Files().user_speller = NameIn(user.ResolveFolder("SPELL"), *file);
  } else {
    user.ConfigureSpeller();  // loads the previous lists again
  }
}

void CSpellOptDlg::ChooseGrammar() {
  CUserSet& user = GetUserSet();
  const auto file = PickFile("dat", PathText(user.program_folder()), CFilePicker::kFileMustExist);
  if (!file) return;
  Files().grammar_data = PathText(*file);
  user.ConfigureSpeller();
}

void CSpellOptDlg::PurgeIgnoredWords() {
  if (ShowAlert(str::kDeletePermanently, Buttons::kYesNo, "ignored words") != Answer::kYes) return;
  const fs::path file = GetUserSet().ResolveFolder("JOB", "TempDic.esp");
  if (GetSpeller().UnloadWordList("ignore")) DeleteFileForced(file);
  ExchangeWordList("ignore", file);
}

void CSpellOptDlg::ImportWords() {
  const auto file = PickFile("txt", "IMPORT", CFilePicker::kFileMustExist, "ASCII ");
  if (!file) return;
  std::string content;
  if (!ReadWholeFile(*file, content)) {
    ShowAlert(str::kWordListNotLoaded, Buttons::kOk, PathText(*file));
    return;
  }
  CheckStorableText(TextFileToWide(content));
  for (const std::string& word : SplitIntoWords(TextFileToNarrow(content))) {
    // This call does the same once more, and tells the user why it fails.
    if (!IsSpelledRight(word) && !LearnWord("personal", word)) {
      AddWordToSpellDictionary("personal", word);
    }
  }
  SaveSpellDictionaries();
}

}  // namespace quorvex
