#include "document/job/info_text.h"

#include <span>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/files/transcript_file.h"

namespace quorvex {
namespace {

using enum DocInfoKey;

struct InfoLine {
  std::u16string_view label;
  DocInfoKey key;
};

constexpr InfoLine kPeople[] = {
    {u"created by: ", kUser},
    {u"scoped by: ", kScopist},
    {u"last edited by: ", kEditor},
    {u"job state: ", kState},
};

constexpr InfoLine kFigures[] = {
    {u"create version: ", kCreateVersion},
    {u"edit version: ", kVersion},
    {u"pages: ", kPages},
    {u"pages counted: ", kPagesCounted},
    {u"paragraphs: ", kParagraphs},
    {u"lines: ", kLines},
    {u"folios: ", kFolios},
    {u"words: ", kWords},
    {u"entries: ", kEntries},
    {u"untranslates: ", kUntranslated},
    {u"conflicts: ", kConflicts},
    {u"  (selected) ", kConflictsSelected},
};

std::u16string ListValues(std::span<const InfoLine> lines, TranscriptData& data) {
  std::u16string text;
  for (const auto& [label, key] : lines) text += u"\r\n" + std::u16string(label) + data.info[key];
  return text;
}

std::u16string FormatSeconds(int seconds) {
  const int minutes = seconds / 60;
  return IntToWideText(minutes / 60) + u':' + IntToWideText(minutes % 60) + u':' +
         IntToWideText(seconds % 60);
}

}  // namespace

std::u16string BuildInfoText(const std::filesystem::path& transcript) {
  TranscriptData data;
  if (!ReadTranscriptHeader(transcript, data)) return {};
  std::u16string text = u"\r\n_____ info _____" + ListValues(kPeople, data);
  text += u"\r\n\r\n_____ speakers _____";
  for (const SpeakerEntry& speaker : data.header.speakers) {
    if (!speaker.current.empty()) text += u"\r\n" + StdStringToWString(speaker.current);
  }
  text += u"\r\n\r\n_____ statistics _____";
  text += u"\r\ntime edited: " + FormatSeconds(data.GetInfoInt(kTimeEdited));
  text += ListValues(kFigures, data);
  if (data.info[kVoice] == u"1") text += u"\r\nvoice document";
  text += u"\r\n\r\n_____ variables _____";
  for (const auto& [key, value] : data.header.user_data) text += u"\r\n" + key + u'=' + value;
  return text;
}

}  // namespace quorvex
