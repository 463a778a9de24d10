#include "settings/user_set.h"

#include <algorithm>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/language/language_rules.h"
#include "core/log.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/time_text.h"
#include "spelling/speller.h"
#include "string_ids/core.h"
#include "string_ids/settings.h"

namespace quorvex {

namespace {

/// Null until somebody asks for the program's user set.
CUserSet* current_user = nullptr;

}  // namespace

CUserSet::CUserSet(SystemPlaces places)
    : settings(DefaultSettings()), profile(places.profile), places_(std::move(places)) {
  if (places_.documents.empty()) places_.documents = GetTempEnvironmentFolder();
  if (places_.desktop.empty()) places_.desktop = places_.documents;
  ReadProfile();
  RebuildDerived();
}

// --- Lists

int CUserSet::FindEntry(SettingsList list, std::string_view key) const {
  // Only this list has patterns. In others an asterisk is a steno key, or part of a word or name.
  if (list == SettingsList::kEntryFormat) return FindPatternLine(List(list), key);
  return FindLine(List(list), key, IsSorted(list));
}

std::optional<std::string> CUserSet::FindValue(SettingsList list, std::string_view key) const {
  const int place = FindEntry(list, key);
  if (place < 0) return std::nullopt;
  return std::string(LineValue(List(list)[static_cast<std::size_t>(place)]));
}

bool CUserSet::EditList(SettingsList list) {
  if (!hooks.edit_text) return false;
  const auto text = hooks.edit_text(list, ListText(list));
  if (!text) return false;
  SetListText(list, *text);
  return true;
}

std::string CUserSet::ListText(SettingsList list) const {
  std::string text;
  for (const auto& line : List(list)) text += line + "\r\n";
  return text;
}

void CUserSet::SetListText(SettingsList list, std::string_view text) {
  if (text.ends_with('\n')) text.remove_suffix(1);
  auto& lines = List(list);
  lines.clear();
  for (auto& line : SplitString(text, '\n')) {
    if (line.ends_with('\r')) line.pop_back();
    if (TakesAnyLine(list) || line.find('=') != std::string::npos) lines.push_back(std::move(line));
  }
  if (lines.size() == 1 && lines.front().empty()) lines.clear();
  if (IsSorted(list)) SortSettingsLines(lines);
  RebuildDerived();
}

void CUserSet::RebuildDerived() {
  const auto& translation = settings.translation;
  const LayoutId layout = translation.writer_language;
  one_stroke_rules_ = ParseOneStrokeRules(List(SettingsList::kOnestroke), layout);

  contractions_.clear();
  for (const auto& line : List(SettingsList::kContraction)) {
    if (line.find('=') == std::string::npos) continue;
    const auto words = LineKey(line);
    const auto plus = std::min(words.find('+'), words.size());
    contractions_.push_back({StdStringToWString(words.substr(0, plus)),
                             StdStringToWString(words.substr(std::min(plus + 1, words.size()))),
                             StdStringToWString(LineValue(line))});
  }

  excluded_strokes_.clear();
  excluded_steno_.clear();
  for (const auto& rule : List(SettingsList::kTranArdelis)) {
    if (rule.starts_with('&')) {
      excluded_steno_.push_back(rule.substr(1));
    } else if (!rule.empty() && std::string_view("+<=>").find(rule[0]) == std::string_view::npos) {
      const auto run = EncodeStenoText(layout, rule);
      for (std::size_t i = 0; i < StrokeCount(run); ++i) excluded_strokes_.insert(KeysAt(run, i));
    }
  }

  if (!IsProgramsOwn()) return;
  SetWordChars(settings.edit.word_chars);
  SetClockStyle(static_cast<HourRange>(std::clamp(settings.document.hour_range, 0, 2)));
  LanguageRules rules;
  rules.language = translation.language;
  rules.writer_layout = layout;
  rules.extended_number_bar = translation.extended_number_bar;
  rules.prefix_suffix = List(SettingsList::kPreSuf);
  rules.suffix_rules = List(SettingsList::kSuf);
  rules.phonetics = List(SettingsList::kPhonetic);
  rules.uncapitalized_words = translation.uncapitalized_words;
  rules.grammar_data = grammar_data_;
  rules.class_frequencies = class_frequencies_;
  rules.numbers = settings.numbers;
  SetLanguageRules(std::move(rules));
}

bool CUserSet::MatchStringPatterns(std::string_view text) const {
  for (const std::string_view rule : List(SettingsList::kTranArdelis)) {
    if (rule.empty()) continue;
    const auto part = rule.substr(1);
    switch (rule.front()) {
      case '+':
        if (text.find(part) != std::string_view::npos) return true;
        break;
      case '<':
        if (text.starts_with(part)) return true;
        break;
      case '=':
        if (text == part) return true;
        break;
      case '>':
        if (text.ends_with(part)) return true;
        break;
      default:
        break;
    }
  }
  return false;
}

void CUserSet::ApplyStrokeSubstitution(TimedStroke& stroke) const {
  const auto& lines = List(SettingsList::kSlop);
  if (lines.empty()) return;
  const LayoutId layout = stroke.stroke.layout;
  auto steno = StrokeText(layout, stroke.stroke.keys);
  if (const auto meant = FindValue(SettingsList::kSlop, steno)) {
    stroke.stroke.keys = KeysAt(EncodeStenoText(layout, *meant), 0);
    return;
  }
  bool has_pieces = false;
  for (const auto& line : lines) {
    if (!line.starts_with('&') || line.find('=') == std::string::npos) continue;
    has_pieces = true;
    if (const auto piece = LineKey(line).substr(1); !piece.empty()) {
      ReplaceAll(steno, piece, LineValue(line));
    }
  }
  if (has_pieces) stroke.stroke.keys = KeysAt(EncodeStenoText(layout, steno), 0);
}

void CUserSet::RecordTrackedCorrection(std::string_view replaced, std::string_view typed) {
  if (replaced.empty() || typed.empty() || replaced == typed) return;
  auto& lines = List(SettingsList::kLocalTrack);
  const int place = FindLine(lines, replaced, true);
  if (place < 0) {
    lines.push_back(std::string(replaced) + '=' + std::string(typed));
    SortSettingsLines(lines);
    return;
  }
  auto& line = lines[static_cast<std::size_t>(place)];
  if (line.ends_with('!')) return;  // a "!" at the end: the user has locked the line
  auto corrections = SplitString(LineValue(line), ',');
  std::erase(corrections, typed);
  corrections.insert(corrections.begin(), std::string(typed));
  line = std::string(replaced) + '=' + JoinStrings(corrections, ',');
}

// --- Keys, messages, windows

std::vector<Accelerator>& CUserSet::Keys(KeyTable table) {
  return table == KeyTable::kStandard ? settings.keyboard.standard_keys
                                      : settings.keyboard.letter_keys;
}

void CUserSet::SetAccelerator(const Accelerator& entry, KeyTable table, bool ask) {
  auto& keys = Keys(table);
  for (std::size_t i = 0; i < keys.size();) {
    if (!keys[i].SameKeys(entry)) {
      ++i;
      continue;
    }
    if (ask && ShowAlert(str::kKeystrokeInUse, Buttons::kYesNo, GetCommandDescription(keys[i])) !=
                   Answer::kYes) {
      return;
    }
    keys.erase(keys.begin() + static_cast<std::ptrdiff_t>(i));
  }
  keys.push_back(entry);
}

const CMacro* CUserSet::FindMacroByCommand(int command) const {
  const auto& macros = settings.keyboard.macros;
  const auto found = std::find_if(macros.begin(), macros.end(),
                                  [&](const CMacro& macro) { return macro.command == command; });
  return found == macros.end() ? nullptr : &*found;
}

std::string CUserSet::GetCommandDescription(const Accelerator& entry) const {
  if (entry.command >= CMacro::kFirstCommand && entry.command <= CMacro::kLastCommand) {
    const auto* macro = FindMacroByCommand(entry.command);
    return LoadResString(str::kMacroPrefix) +
           (macro != nullptr ? macro->name : LoadResString(str::kClassUnknown));
  }
  const auto text = LoadResString(entry.command);
  const auto line_end = text.find('\n');
  return line_end == std::string::npos ? text : text.substr(line_end + 1);
}

bool CUserSet::IsAlertShown(int id) const {
  const auto& alerts = settings.display.alerts;
  return std::find(alerts.begin(), alerts.end(), id) == alerts.end();
}

void CUserSet::SuppressAlert(int id) { settings.display.alerts.push_back(id); }

DialogLayout& CUserSet::GetDialogLayout(int dialog) { return settings.display.dialogs[dialog]; }

// --- Documents, writer, web

const PghFormatData& CUserSet::PrintCommandFormat() const {
  auto& format = print_command_format_;
  const auto& document = settings.document;
  format.left = format.text = format.indent = document.print_command_margin;
  format.right = document.pgh_formats.empty() ? document.page_layout.page_width
                                              : document.pgh_formats.front().right;
  format.spacing = 1;
  return format;
}

std::string CUserSet::GetWebSearchSite() const {
  const auto any_language = profile.ReadText(Profile::kUserInfo, "SearchSite");
  return profile.ReadText(Profile::kUserInfo,
                          "SearchSite" + IntToString(settings.translation.language), any_language);
}

// --- Work that is done by the hooks and the speller

void CUserSet::BuildAcceleratorTables() {
  if (hooks.build_accelerator_tables) hooks.build_accelerator_tables();
}

void CUserSet::ConfigureSpeller() {
  if (!IsProgramsOwn()) return;
  const auto& general = settings.general;
  SpellerSetup setup;
  setup.dictionary_folder = program_folder_ / "Spell";
  setup.main_dictionary = general.main_speller;
  if (!general.main_dictionary.empty()) {
    setup.personal_words = ResolveFolder("SPELL", general.user_speller);
    setup.ignored_words = ResolveFolder("JOB", "TempDic.esp");
    setup.backup_folder = ResolveFolder("BACKUP");
  }
  if (!quorvex::ConfigureSpeller(setup)) WriteLog("The spelling dictionary can't be opened.");

  const auto grammar_file = general.grammar_data.empty() ? program_folder_ / "WORDPART.DAT"
                                                         : StoredPath(general.grammar_data);
  if (!ReadWholeFile(grammar_file, grammar_data_)) grammar_data_.clear();
  if (!ReadWholeFile(program_folder_ / "PARTFREQ.DAT", class_frequencies_)) {
    class_frequencies_.clear();
  }
  RebuildDerived();
}

int CUserSet::PickFont(std::vector<FontEntry>& fonts, int index) {
  if (!hooks.choose_font) return -1;
  FontEntry preset;
  if (!fonts.empty()) {
    const bool in_list = index >= 0 && index < static_cast<int>(fonts.size());
    preset = fonts[static_cast<std::size_t>(in_list ? index : 0)];
  }
  const auto font = hooks.choose_font(preset);
  return font ? AddFontToTable(fonts, *font) : -1;
}

// --- The user set of the running program

bool CUserSet::IsProgramsOwn() const { return current_user == nullptr || current_user == this; }

CUserSet& GetUserSet() {
  if (current_user == nullptr) {
    static CUserSet without_files;
    current_user = &without_files;
  }
  return *current_user;
}

UserSetReplacement::UserSetReplacement(CUserSet& user_set) : before_(current_user) {
  current_user = &user_set;
  user_set.RebuildDerived();
}

UserSetReplacement::~UserSetReplacement() {
  current_user = before_;
  if (before_ != nullptr) before_->RebuildDerived();
}

}  // namespace quorvex
