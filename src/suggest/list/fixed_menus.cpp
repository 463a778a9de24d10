#include "suggest/list/fixed_menus.h"

#include "command_ids.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/resources.h"
#include "core/text/code_page.h"
#include "settings/user_set.h"
#include "string_ids/suggest.h"
#include "suggest/analysis/untran_analyzer.h"

namespace quorvex {
namespace {

using enum SuggestionContext;

struct NamedCommand {
  NamedCommand(int id, int label_id = 0) : id(id), label_id(label_id) {}
  int id;
  int label_id;
};

void AddCommands(SuggestionList& list, std::initializer_list<NamedCommand> commands) {
  for (const NamedCommand& command : commands) list.AddCommand(command.id, command.label_id);
}

void AddWords(SuggestionList& list, std::initializer_list<int> codes) {
  for (const int code : codes) list.AddWord(code);
}

std::u16string ShownName(std::string_view name) { return Utf8ToWide(NameFromText(name)); }

void AddMainWindowMenu(SuggestionList& list, const CUserSet& user) {
  const std::string& last_job = user.settings.general.last_job;
  if (!last_job.empty())
    list.AddWord(str::kSuggestReopenLead, ShownName(GetFileBaseName(last_job)));
  AddCommands(list, {cmd::kUserSettings, cmd::kReadNotes, cmd::kTranslateNotes, cmd::kRealtime,
                     cmd::kOpenText, cmd::kOpenDictionary, cmd::kFileManagement, cmd::kConvert,
                     cmd::kHelpTopics, cmd::kTutorialMovies});
}

void AddEntryMenu(SuggestionList& list, bool is_filtered) {
  list.AddWord(is_filtered ? str::kSuggestViewAllEntries : str::kSuggestFindEntries);
  AddCommands(list, {cmd::kAddDictionaryEntry,
                     {cmd::kDelete, str::kSuggestDeleteCurrentEntry},
                     {cmd::kReturn, str::kSuggestModifyEntry},
                     cmd::kPrint,
                     cmd::kExportFile,
                     cmd::kDisplay,
                     cmd::kFont,
                     cmd::kJobReport,
                     cmd::kBlockMark});
}

void AddMarkedEntriesMenu(SuggestionList& list) {
  list.title = LoadResStringW(str::kSuggestEntriesTitle);
  AddCommands(list, {{cmd::kDelete, str::kSuggestDeleteMarkedEntries},
                     cmd::kCut,
                     cmd::kCopy,
                     {cmd::kWriteBlock, str::kSuggestWriteEntries},
                     {cmd::kSeparateBlock, str::kSuggestSeparateEntries},
                     cmd::kPrint});
}

void AddStrokesMenu(SuggestionList& list, bool is_searching) {
  AddCommands(list, {cmd::kFind,
                     cmd::kGoTo,
                     {cmd::kReadBlock, str::kSuggestAppendNoteFile},
                     cmd::kGlobal,
                     cmd::kPrint,
                     cmd::kFont,
                     cmd::kTranslateMode});
  if (is_searching) {
    AddCommands(list, {cmd::kFindNext, cmd::kFindPrevious});
  } else {
    list.AddCommand(cmd::kAddDictionaryEntry, str::kSuggestAddStrokesManually);
    list.AddCommand(cmd::kExportFile);
  }
  list.AddCommand(cmd::kBlockMark);
}

void AddMarkedStrokesMenu(SuggestionList& list, UntranAnalyzer* analyzer) {
  constexpr int kMostTexts = 5;
  list.title = LoadResStringW(str::kSuggestStrokesTitle);
  if (analyzer) AddUntranSuggestions(list, *analyzer, kMostTexts);
  AddCommands(list, {cmd::kGoTo,
                     cmd::kGlobal,
                     cmd::kWriteBlock,
                     {cmd::kBlockMark, str::kSuggestMarkMoreStrokes},
                     {cmd::kAbort, str::kSuggestNeverMind}});
}

void AddDictionaryChoice(SuggestionList& list, const CUserSet& user, bool has_transcript) {
  const DixEntry& entry = list.selected_entry;
  list.title = StdStringToWString(DixEntryStenoText(entry) + " = " + entry.text) +
               LoadResStringW(str::kSuggestWhichDictionary);
  list.AddWord(str::kSuggestMainDictionary,
               ShownName(GetFileBaseName(user.settings.general.main_dictionary)));
  int code = str::kSuggestJobDictionary;
  for (const std::string& name : list.job_dictionary_names) {
    if (code == str::kSuggestJobDictionary || !name.empty()) list.AddWord(code, ShownName(name));
    ++code;
  }
  list.AddWord(str::kSuggestOtherDictionary);
  if (has_transcript) {
    list.AddWord(str::kSuggestJustThisDocument);
    list.AddCommand(cmd::kUndo);
  }
  list.AddCommand(cmd::kAbort, str::kSuggestNeverMind);
}

}  // namespace

void BuildMenu(SuggestionList& list, SuggestionContext context, const CUserSet& user,
               UntranAnalyzer* analyzer) {
  list.Clear();
  switch (context) {
    case kMainWindow:
      return AddMainWindowMenu(list, user);
    case kNoEntries:
      return AddCommands(list, {cmd::kBuildDictionary,
                                cmd::kAddDictionaryEntry,
                                cmd::kImportFile,
                                {cmd::kReadBlock, str::kSuggestReadDictionary},
                                cmd::kDisplay,
                                cmd::kFont});
    case kEntry:
    case kFilteredEntry:
      return AddEntryMenu(list, context == kFilteredEntry);
    case kMarkedEntries:
      return AddMarkedEntriesMenu(list);
    case kNoStrokes:
      return AddCommands(list, {cmd::kImportFile,
                                {cmd::kReadBlock, str::kSuggestAppendNoteFile},
                                {cmd::kAddDictionaryEntry, str::kSuggestAddStrokesManually}});
    case kStrokes:
    case kFoundStrokes:
      return AddStrokesMenu(list, context == kFoundStrokes);
    case kMarkedStrokes:
      return AddMarkedStrokesMenu(list, analyzer);
    case kDictionaryForStrokes:
    case kDictionaryForText:
      return AddDictionaryChoice(list, user, context == kDictionaryForText);
    case kPunctuation:
      return AddWords(list, {str::kSuggestComma, str::kSuggestPeriod, str::kSuggestQuestionMark,
                             str::kSuggestDash, str::kSuggestSemicolon, str::kSuggestColon,
                             str::kSuggestPeriodComma});
    case kSurround:
      return AddWords(
          list, {str::kSuggestWithQuotes, str::kSuggestWithDashes, str::kSuggestWithParentheses,
                 str::kSuggestHyphenate, str::kSuggestWithCommas, str::kSuggestWithSingleQuotes,
                 str::kSuggestWithBrackets});
    case kFindEntries:
      AddWords(list, {str::kSuggestFindCapitalized, str::kSuggestFindConflicts,
                      str::kSuggestFindPhrases, str::kSuggestFindAffixes, str::kSuggestFindSpeakers,
                      str::kSuggestFindNumbers, str::kSuggestFindParagraphs});
      return AddCommands(list, {cmd::kFind});
  }
}

void AddUntranSuggestions(SuggestionList& list, UntranAnalyzer& analyzer, int count) {
  analyzer.SetEntry(list.selected_entry);
  analyzer.Analyze(UntranAnalyzer::kAllKinds);
  std::vector<std::string> texts;
  analyzer.ChooseBest(count, texts);
  DixEntry entry = list.selected_entry;
  for (std::string& text : texts) {
    entry.text = std::move(text);
    list.AddWord(SuggestionList::kEntry, StdStringToWString(entry.text), entry);
  }
}

}  // namespace quorvex
