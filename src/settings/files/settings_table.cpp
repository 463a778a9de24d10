#include "settings/files/settings_table.h"

#include <algorithm>
#include <utility>

#include "core/text/chars.h"
#include "settings/files/settings_keys.h"
#include "settings/files/settings_reader.h"
#include "settings/files/settings_writer.h"
#include "settings/keys/macro_list.h"
#include "settings/keys/standard_keys.h"

namespace quorvex {

namespace {

void Cut(std::string& text, std::size_t length) {
  if (text.size() > length) text.resize(length);
}

void FinishLayout(PageLayout& layout) {
  if (layout.character_spacing > 0) {
    layout.twips_per_unit += layout.character_spacing;
    layout.character_spacing = 0;
  }
  Cut(layout.lines_to_print, PageLayout::kMaxLinesToPrint);
  Cut(layout.speaker_pad, PageLayout::kMaxSpeakerPad);
  Cut(layout.page_number_format, PageLayout::kMaxPageNumberFormat);
  Cut(layout.blank_print_line, PageLayout::kMaxBlankPrintLine);
  Cut(layout.footer_text, PageLayout::kMaxFooterText);
}

void FinishDocument(DocumentSettings& document, const DocumentSettings& defaults) {
  FinishLayout(document.page_layout);
  auto& file_name = document.print.multi_set;
  file_name.erase(0, file_name.find_last_of(u"\\:") + 1);
  auto& styles = document.ascii_styles;
  styles.erase(std::find(styles.begin(), styles.end(), AsciiOptions::FromText("")), styles.end());
  if (document.tasks.empty()) document.tasks = defaults.tasks;
}

void FinishTranslation(SettingsFile& file, TranslationSettings& translation) {
  Cut(translation.untran_borders, 2);
  if (const auto version = file.Take("SpeechVersion"); version && !file.Has("SpeechRealTC")) {
    translation.speech_real_times = StringToInt(*version) > 110;
  }
  auto& channels = translation.audio_channels;
  if (channels.empty()) {
    AudioChannel only;
    if (const auto format = file.Take("AudioCfg")) only.format = *format;
    if (const auto device = file.Take("AudioDev")) only.device = StringToInt(*device);
    channels.push_back(only);
  }
  channels.resize(std::min<std::size_t>(channels.size(), 8));
}

void FinishEdit(const SettingsFile& file, EditSettings& edit) {
  if (!file.Has("GlobalDixCap") && file.Has("GlobalDix"))
    edit.global_destination_of_names = edit.global_destination;
  edit.speakers.resize(std::max<std::size_t>(edit.speakers.size(), 10));
  for (std::size_t i = 0; i < 10; ++i) {
    auto& hotkey = edit.speakers[i].hotkey;
    if (hotkey.empty()) hotkey = IntToString(static_cast<std::int64_t>(i));
  }
}

void FinishKeyboard(KeyboardSettings& keyboard) {
  // The file doesn't know the commands that came with a newer version. They get their standard
  // keys, unless the user has given these to something else.
  auto keys = StandardKeys(KeyTable::kStandard);
  for (const auto& entry : keyboard.standard_keys) {
    std::erase_if(keys, [&](const Accelerator& old) { return old.SameKeys(entry); });
    keys.push_back(entry);
  }
  std::erase_if(keys, [](const Accelerator& entry) { return entry.command == 0; });
  keyboard.standard_keys = std::move(keys);
  if (!keyboard.plivane_numbers) return;
  for (auto& entry : keyboard.letter_keys) {
    constexpr int kModifiers = Accelerator::kShift | Accelerator::kCtrl | Accelerator::kAlt;
    if (IsDigitChar(entry.key) && (entry.flags & kModifiers) == 0) {
      entry.flags |= Accelerator::kAlt;
    }
  }
}

void FinishNumbers(NumberSettings& numbers) {
  numbers.digit_rules[0] = -1;
  if (numbers.templates.front().empty()) numbers.templates.front() = "##/##/##";
  if (numbers.templates.back().empty()) numbers.templates.back() = "(###)###-####";
}

/// Settles the values that depend on others, after all keys were read.
void Finish(SettingsFile& file, PartSet parts, const UserSettings& defaults,
            UserSettings& settings) {
  const auto keep_some = [&](SettingsList list) {
    if (settings.lists[list].empty()) settings.lists[list] = defaults.lists[list];
  };
  if (parts.Has(SettingsPart::kDocument)) FinishDocument(settings.document, defaults.document);
  if (parts.Has(SettingsPart::kTranslation)) {
    FinishTranslation(file, settings.translation);
    keep_some(SettingsList::kABCommon);
  }
  if (parts.Has(SettingsPart::kEdit)) {
    FinishEdit(file, settings.edit);
    keep_some(SettingsList::kContraction);
  }
  if (parts.Has(SettingsPart::kKeyboard)) FinishKeyboard(settings.keyboard);
  if (parts.Has(SettingsPart::kNumbers)) FinishNumbers(settings.numbers);
}

}  // namespace

void ReadSettings(SettingsFile& file, PartSet parts, Reading reading, UserSettings& settings,
                  const UserSettings& defaults) {
  ReadingRules rules;
  rules.parts = parts;
  rules.keep_missing = reading != Reading::kWholeUser;
  rules.merge = reading == Reading::kMerge;
  rules.layout = rules.keep_missing ? settings.translation.writer_language.Get() : kStandardLayout;
  if (parts.Has(SettingsPart::kTranslation)) {
    if (const auto layout = file.Take("WriterLanguage")) {
      rules.layout = ValueText<LayoutId>::Read(*layout);
    }
  }
  const KeyboardSettings keyboard = rules.merge ? settings.keyboard : KeyboardSettings();
  SettingsReader<UserSettings> reader(file, rules, settings, defaults);
  kSettingsParts(reader);
  Finish(file, parts, defaults, settings);
  if (rules.merge && parts.Has(SettingsPart::kKeyboard)) {
    const KeyboardSettings theirs = std::exchange(settings.keyboard, keyboard);
    MergeKeyboard(theirs, settings.keyboard);
  }
}

std::vector<SettingsFile::Line> WriteSettings(const UserSettings& settings, PartSet parts) {
  std::vector<SettingsFile::Line> lines;
  SettingsWriter<UserSettings> writer(lines, parts, settings.translation.writer_language, settings);
  kSettingsParts(writer);
  return lines;
}

namespace {

/// Stands in for a SettingsReader and only notes which parts have their marker in the file.
struct MarkerFinder {
  const SettingsFile& file;
  PartSet parts;

  bool Part(SettingsPart part, std::string_view marker) {
    parts.Set(part, !marker.empty() && file.Has(marker));
    return false;
  }
  template <class... Arguments>
  void Value(Arguments...) {}
  template <class... Arguments>
  void Record(const Arguments&...) {}
  template <class... Arguments>
  void List(Arguments...) {}
  template <class... Arguments>
  void Lines(Arguments...) {}
  template <class... Arguments>
  void JoinedLines(Arguments...) {}
};

}  // namespace

PartSet PartsOf(const SettingsFile& file) {
  MarkerFinder finder{file, {}};
  kSettingsParts(finder);
  return finder.parts;
}

namespace {

/// The kind and address of an output, by which its secrets find it again.
std::string OutputPlace(const OutputSettings& output) {
  return IntToString(output.output_type) + '/' + IntToString(output.connection_type) + '/' +
         IntToString(output.port) + '/' + output.address;
}

}  // namespace

SettingsFile WriteSecrets(const UserSettings& settings) {
  std::vector<SettingsFile::Line> lines;
  if (!settings.general.trellis_password.empty()) {
    lines.push_back({"TrellisPassword", settings.general.trellis_password});
  }
  int number = 0;
  for (const auto& output : settings.translation.outputs) {
    if (output.header.empty() && output.login_name.empty() && output.login_password.empty()) {
      continue;
    }
    const auto suffix = IntToString(number++);
    lines.push_back({"OutputPlace" + suffix, OutputPlace(output)});
    lines.push_back({"OutputHeader" + suffix, output.header});
    lines.push_back({"OutputLogin" + suffix, output.login_name});
    lines.push_back({"OutputPassword" + suffix, output.login_password});
  }
  SettingsFile file;
  file.Update(std::move(lines));
  return file;
}

void ReadSecrets(SettingsFile& secrets, UserSettings& settings) {
  if (const auto password = secrets.Take("TrellisPassword")) {
    settings.general.trellis_password = *password;
  }
  std::vector<bool> served(settings.translation.outputs.size());
  for (int number = 0;; ++number) {
    const auto suffix = IntToString(number);
    const auto place = secrets.Take("OutputPlace" + suffix);
    if (!place) return;
    for (std::size_t i = 0; i < served.size(); ++i) {
      auto& output = settings.translation.outputs[i];
      if (served[i] || OutputPlace(output) != *place) continue;
      served[i] = true;
      output.header = secrets.Take("OutputHeader" + suffix).value_or("");
      output.login_name = secrets.Take("OutputLogin" + suffix).value_or("");
      output.login_password = secrets.Take("OutputPassword" + suffix).value_or("");
      break;
    }
  }
}

}  // namespace quorvex
