#include "interchange/text/speech_text.h"

#include <algorithm>

#include "core/files/paths.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/document_registry.h"
#include "interchange/dictionaries/respelling.h"

namespace quorvex {
namespace {

/// Replaces the commands of an entry by what they write into a transcript.
void ResolveCommands(std::string& text) {
  Respell(text, {{"{^}", "^"},       {"^\"", "\" "},     {"\"^", " \""},     {"^"},
                 {"{ \"}", " \""},   {"{\" }", "\" "},   {"{.\"}", ".\"  "}, {"{,\"}", ",\" "},
                 {"{, \"}", ", \""}, {"{?\"}", "?\"  "}, {"{!\"}", "!\"  "}, {"{(}", "("},
                 {"{)}", ")"},       {"{.)}", ".)  "},   {"{?)}", "?)  "},   {"{!)}", "!)  "},
                 {"{:}", ":  "},     {"{;}", "; "},      {"{.}", ".  "},     {"{,}", ", "},
                 {"{?}", "?  "},     {"{--}", "--"}});
}

std::u16string CommandOfParagraph(const CDocHandle& at) {
  switch (at.GetFormatDefinition().base) {
    case kPghFixed:
      return u"{F}";
    case kPghQuestion:
      return u"{Q}";
    case kPghAnswer:
      return u"{A}";
    case kPghSpeaker:
      return u"{S:" + at.GetDocument().GetPghLabel(at.GetParagraphLabel()) + u"}";
    case kPghParenthetical:
      return u"{P}";
    case kPghNormal:
      return u"{N}";
    default:
      return {};
  }
}

bool IsInsideWord(std::u16string_view text, std::size_t place) {
  return place > 0 && place < text.size() && IsLetter(text[place - 1]) && IsLetter(text[place]);
}

}  // namespace

SpeechText SpeechText::OfUser(CUserSet& user) {
  SpeechText speech;
  const LayoutId layout = user.settings.translation.writer_language;
  if (layout != kTextLayout) return speech;
  const std::filesystem::path file = user.ResolveFolder("DIXJOB", "SpeechText.dix");
  DixRegistry& registry = DocumentRegistry::Get().dictionaries;
  DixRegistry::Lease dictionary = PathExists(file) ? registry.Open(file) : nullptr;
  if (!dictionary) return speech;
  DixEntry entry;
  for (int row = 0; dictionary->GetIndex().GetEntryAt(row, entry) == DixResult::kDone; ++row) {
    speech.Add(entry);
  }
  registry.Close(dictionary);
  return speech;
}

void SpeechText::Add(const DixEntry& entry) {
  const std::u16string spoken =
      u" " + StdStringToWString(KeysToStenoText(kTextLayout, entry.key, ' ')) + u" ";
  for (std::string& written : SplitString(entry.text, '\\')) {
    if (written.starts_with("{S:")) speakers_.push_back(spoken);
    ResolveCommands(written);
    if (written.empty()) continue;
    AddRow(written, spoken);
    written.front() = ToUpperChar(written.front());
    AddRow(written, spoken);
  }
}

void SpeechText::AddRow(std::string written, const std::u16string& spoken) {
  longest_ = std::max(longest_, written.size());
  spoken_.emplace(StdStringToWString(written), spoken);
}

bool SpeechText::ChooseFormats(const CEngDoc& document, CUserSet& user, const PickFormats& pick) {
  std::vector<std::string> names;
  for (const PghFormatData& format : document.header().formats) names.push_back(format.name);
  std::string& stored = user.settings.document.speech_export_pghs;
  std::vector<unsigned> chosen;
  for (const std::string& number : SplitString(stored, ',')) {
    const auto row = static_cast<unsigned>(StringToInt(number));
    if (!number.empty() && row < names.size()) chosen.push_back(row);
  }
  if (pick && !pick(names, chosen)) return false;
  std::vector<std::string> numbers;
  for (const unsigned row : chosen) numbers.push_back(IntToString(row));
  stored = JoinStrings(numbers, ',');
  if (!chosen.empty()) formats_ = std::move(chosen);
  return true;
}

bool SpeechText::IsChosen(int format) const {
  return !formats_ || std::ranges::count(*formats_, static_cast<unsigned>(format)) > 0;
}

std::u16string SpeechText::SpokenLabel(const CDocHandle& at) const {
  const auto known = spoken_.find(CommandOfParagraph(at));
  if (known != spoken_.end()) return known->second;
  if (at.GetFormatDefinition().base != kPghSpeaker || speakers_.empty()) return {};
  // For training any speaker will do, as long as all of them get their turn.
  return speakers_[static_cast<std::size_t>(at.GetParagraphId()) % speakers_.size()];
}

std::u16string SpeechText::SpokenText(std::u16string_view written) const {
  written = written.substr(0, written.find_last_not_of(u' ') + 1);
  // The next paragraph's command brings this mark along.
  if (written.ends_with(u'.') || written.ends_with(u'?')) written.remove_suffix(1);
  std::u16string spoken;
  for (std::size_t at = 0; at < written.size();) {
    std::size_t length = IsInsideWord(written, at) ? 0 : std::min(longest_, written.size() - at);
    auto row = spoken_.end();
    for (; length > 0; --length) {
      if (!IsInsideWord(written, at + length)) row = spoken_.find(written.substr(at, length));
      if (row != spoken_.end()) break;
    }
    spoken += length > 0 ? std::u16string_view(row->second) : written.substr(at, 1);
    at += std::max<std::size_t>(length, 1);
  }
  return spoken;
}

}  // namespace quorvex
