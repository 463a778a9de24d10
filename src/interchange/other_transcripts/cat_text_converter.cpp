#include "interchange/other_transcripts/cat_text_converter.h"

#include "core/files/paths.h"
#include "interchange/other_transcripts/foreign_transcript.h"
#include "interchange/other_transcripts/from_rtf.h"
#include "string_ids/interchange.h"

namespace quorvex {
namespace {

struct ForeignFormat {
  int system;
  void (*convert)(ForeignTranscript&);
  std::string_view name;
  std::string_view maker;
  std::string_view companion = {};  ///< takes the place of as many last characters of the name
};

constexpr ForeignFormat kFormats[] = {
    {str::kSystemPremierPowerOzpc, ConvertPremierPower, "Premier Power", "Stenograph", "NLK"},
    {str::kSystemXec2001, ConvertXec2001, "XEC2001", "XScribe"},
    {str::kSystemOmnicat, ConvertOmniCat, "OmniCAT", "Stenograph", "N"},
    {str::kSystemMaestro, ConvertMaestro, "Maestro", "XScribe", "TRN"},
    {str::kSystemCimarronPc, ConvertCimarron, "Cimarron", "Stenograph"},
    {str::kSystemAdvocat, ConvertAdvoCat, "AdvoCAT", "AdvoCAT"},
    {str::kSystemAristocat, ConvertAristoCat, "AristoCAT", "AristoCAT", "NOT"},
    {str::kSystemTomcat, ConvertTomCat, "TomCAT", "TomCAT"},
    {str::kSystemStenocat, ConvertStenoCat, "StenoCAT", "Gigatron", "STN"},
    {str::kSystemProcat, ConvertProCat, "ProCAT", "Advanced Translations Technology", "STN"},
};

const ForeignFormat* FindFormat(int system) {
  const auto* found = std::ranges::find(kFormats, system, &ForeignFormat::system);
  return found == std::end(kFormats) ? nullptr : found;
}

void WriteRtfHeader(const ForeignFormat& format, CreOutput& out) {
  out.WriteString("{\\rtf1\\ansi \n{\\fonttbl{\\f0\\fmodern Courier New;}}\n{\\*\\cxrev100}\n");
  out.WriteString("{\\*\\cxsystem {\\i " + std::string(format.name) + "} by " +
                  std::string(format.maker) + ", Inc.}\n");
  out.WriteString(
      "{\\info {\\cxnoflines25\\cxframes30}}\n"
      "\\paperw9216\n"  // 64 columns
      "\\margl0\\margr0\n"
      "{\\stylesheet\n"
      "{\\s0\\f0\\fs24\\li0\\fi0 Normal;}\n"
      "{\\s1\\sbasedon0\\snext4\\li0\\fi1440\\ri0 Question;}\n"
      "{\\s2\\sbasedon0\\snext5\\li0\\fi1440\\ri0 Answer;}\n"
      "{\\s3\\sbasedon0\\snext6\\li0\\fi1440\\ri0 Colloquy;}\n"
      "{\\s4\\sbasedon0\\snext4\\li0\\fi1440\\ri0 Contin;}\n"
      "{\\s7\\sbasedon0\\snext7\\li0\\fi1440\\ri0 Paren;}\n"
      "}\n");
}

}  // namespace

bool CatTextConverter::Knows(int system, Kind kind) {
  if (kind == kToRtf) return FindFormat(system) != nullptr;
  return system == str::kSystemPremierPowerOzpc || system == str::kSystemXec2001;
}

std::string CatTextConverter::CompanionNotesName(std::string_view transcript, int system) {
  const ForeignFormat* format = FindFormat(system);
  const std::string_view end = format ? format->companion : "";
  if (end.empty() || GetFileNamePart(transcript).size() < end.size()) return {};
  return std::string(transcript.substr(0, transcript.size() - end.size())).append(end);
}

std::string CatTextConverter::ToRtf(std::string_view transcript,
                                    std::optional<std::string_view> companion, int system) {
  const ForeignFormat& format = *FindFormat(system);
  progress_.SetRange(0, std::ssize(transcript));
  ForeignTranscript job{transcript, companion, progress_};
  WriteRtfHeader(format, job.out);
  format.convert(job);
  return job.out.Finish();
}

ConversionResult CatTextConverter::Convert(const std::filesystem::path& source,
                                           const std::filesystem::path& target, int system,
                                           Kind kind) {
  if (!Knows(system, kind)) return ConversionResult::UndefinedSystem(source);
  return ConvertFile(source, target, [&](std::string_view file) {
    if (kind == kFromRtf) {
      return system == str::kSystemXec2001 ? ExportXec2001(file) : ExportPremierPower(file);
    }
    const auto companion = ReadCompanionFile(CompanionNotesName(PathText(source), system));
    return ToRtf(file, companion, system);
  });
}

}  // namespace quorvex
