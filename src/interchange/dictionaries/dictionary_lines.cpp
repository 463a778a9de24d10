#include "interchange/dictionaries/dictionary_lines.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "interchange/dictionaries/entry_texts.h"
#include "interchange/dictionaries/respelling.h"
#include "interchange/foreign_text.h"

namespace quorvex {
namespace {

constexpr std::string_view kStenoGroup = "{\\*\\cxs ";
constexpr std::string_view kSpeaker = "{S:";
/// Stands for a backslash of the text while those of commands are removed.
constexpr std::string_view kBackslash = "\x1C";
/// No entry is that long; what takes such a line apart needn't be quick.
constexpr std::size_t kLongestLine = 32'768;

constexpr Respelling kStyleNames[] = {
    {"NORMAL", "{F}"}, {"QUESTION", "{Q}"}, {"ANSWER", "{A}"},  {"COLLOQUY", kSpeaker},
    {"CONTIN", "{N}"}, {"PAREN", "{P}"},    {"CENTERED", "{C}"}};

/// "{S:{\cxa THE COURT: }Go on" becomes "{S:THE COURT}Go on".
void CloseSpeakerLabels(std::string& text) {
  constexpr std::string_view kLabel = "{\\cxa ";
  for (std::size_t at = 0; (at = text.find(kSpeaker, at)) != npos;) {
    at += kSpeaker.size();
    if (text.compare(at, kLabel.size(), kLabel) == 0) {
      if (const std::size_t end = text.find('}', at); end != npos) text.erase(end, 1);
      text.erase(at, kLabel.size());
    }
    at = std::min(text.find_first_of(":{}", at), text.size());
    text.replace(at, text[at] == '{' ? 0 : 1, "}");
    while (text[at + 1] == ' ') text.erase(at + 1, 1);
  }
}

std::string WithoutSlashes(std::string_view steno) {
  std::string text(steno);
  std::replace(text.begin(), text.end(), '/', ' ');
  return text;
}

}  // namespace

DictionaryLineReader::DictionaryLineReader(Format format, LayoutId layout,
                                           std::function<bool()> is_dos_text)
    : format_(format), layout_(layout), ask_if_dos_(std::move(is_dos_text)) {
  styles_.fill("{N}");
  styles_[0] = "{F}";
  styles_[1] = "{Q}";
  styles_[2] = "{A}";
  styles_[3] = kSpeaker;
  styles_[7] = "{P}";
}

std::optional<DixEntry> DictionaryLineReader::Read(std::string_view line) {
  if (line.size() > kLongestLine) return std::nullopt;
  if (format_ == Format::kText) return ReadText(line);
  if (format_ == Format::kSdf) return ReadSdf(line);
  if (in_header_ && line.find(kStenoGroup) == npos) {
    ReadStyleSheet(line);
    return std::nullopt;
  }
  in_header_ = false;
  return ReadRtf(std::string(line));
}

std::optional<DixEntry> DictionaryLineReader::ReadText(std::string_view line) {
  constexpr std::string_view kStenoFirst = "  =  ";
  constexpr std::string_view kTextFirst = " = ";
  if (const std::size_t at = line.find(kStenoFirst); at != npos) {
    return MakeEntry(line.substr(0, at), Decode(line.substr(at + kStenoFirst.size())));
  }
  const std::size_t at = line.find(kTextFirst);
  if (at == npos) return std::nullopt;
  std::string text(line.substr(0, at));
  if (text.starts_with('\xF9')) text.erase(0, 1);
  TextDixEntryToInternal(text, IsDosText(text));
  return MakeEntry(line.substr(at + kTextFirst.size()), std::move(text));
}

std::optional<DixEntry> DictionaryLineReader::ReadSdf(std::string_view line) {
  constexpr std::string_view kStart = "[S:";
  const std::size_t end = line.find(']');
  if (!line.starts_with(kStart) || end == npos) return std::nullopt;
  return MakeEntry(WithoutSlashes(line.substr(kStart.size(), end - kStart.size())),
                   Decode(line.substr(end + 1)));
}

void DictionaryLineReader::ReadStyleSheet(std::string_view line) {
  for (std::size_t at; (at = line.find("{\\s")) != npos;) {
    line.remove_prefix(at + 3);
    const std::size_t end = line.find('}');
    if (end == npos) return;
    if (end < 2 || !IsDigitChar(line[0]) || IsDigitChar(line[1])) continue;
    const std::string definition = ToUpperCase(line.substr(0, end));
    const auto* named = std::ranges::find_if(
        kStyleNames, [&](const Respelling& name) { return definition.find(name.from) != npos; });
    if (named != std::end(kStyleNames)) styles_[line[0] - '0'] = named->to;
  }
}

void DictionaryLineReader::ApplyStyles(std::string& text) const {
  if (text.find("{PGH") == npos) return;
  for (std::size_t i = 0; i < kStyles; ++i) {
    ReplaceAll(text, "{PGH" + std::to_string(i) + "}", styles_[i]);
  }
  CloseSpeakerLabels(text);
}

std::optional<DixEntry> DictionaryLineReader::ReadRtf(std::string line) {
  RemoveGroup(line, "{\\*\\cxt");
  RemoveGroup(line, "{\\*\\cxe");
  const std::size_t end = line.find('}');
  if (!line.starts_with(kStenoGroup) || end == npos) return std::nullopt;

  std::string ai_data;
  // Decoded first: what the file spells with escapes is never DOS text.
  std::string cre = Decode(line.substr(end + 1));
  const bool is_conflict = cre.find("\\cxconf") != npos;
  if (!is_conflict) Respell(cre, {{"\\'5C", kBackslash}, {"\\'5c", kBackslash}});
  std::string text = CreEntryTextToInternal(cre, ai_data);
  ApplyStyles(text);
  RemoveGroups(text, "{\\cxa");
  RemoveBlanksInBraces(text);
  Respell(text, {{"{}"}});
  if (!is_conflict) {
    std::erase(text, '\\');
    // In front it would make a conflict of the entry.
    text.erase(0, text.find_first_not_of(kBackslash));
    Respell(text, {{kBackslash, "\\"}});
  }
  Respell(text, {{"{.}{Q}", "{Q}"},
                 {"{?}{A}", "{A}"},
                 {"{.}{S:", kSpeaker},
                 {"{.}{N}", "{N}"},
                 {"{S:}", "{N}"}});

  auto entry = MakeEntry(WithoutSlashes(line.substr(kStenoGroup.size(), end - kStenoGroup.size())),
                         std::move(text));
  if (entry && !ai_data.empty()) entry->SetAIData(ai_data);
  return entry;
}

bool DictionaryLineReader::IsDosText(std::string_view text) {
  if (!is_dos_ && HasHighBytes(text)) is_dos_ = ask_if_dos_();
  return is_dos_.value_or(false);
}

std::string DictionaryLineReader::Decode(std::string_view text) {
  if (text.starts_with('\xF9')) text.remove_prefix(1);
  return IsDosText(text) ? DosToAnsi(text) : std::string(text);
}

std::optional<DixEntry> DictionaryLineReader::MakeEntry(std::string_view steno,
                                                        std::string text) const {
  DixEntry entry;
  entry.SetLayout(layout_);
  if (steno.find('"') == npos) {
    entry.key = StenoTextToKeys(steno, layout_);
  } else if (const std::size_t first = steno.find_first_not_of('"'); first != npos) {
    entry.SetTextKey(true);
    entry.key = steno.substr(first, steno.find_last_not_of('"') + 1 - first);
  }
  std::erase_if(text, [](unsigned char c) { return c <= 3; });
  entry.text = std::move(text);
  if (entry.key.empty() || entry.text.empty()) return std::nullopt;
  return entry;
}

}  // namespace quorvex
