#include "jobs/convert/conversion_choices.h"

#include <algorithm>

#include "core/files/paths.h"
#include "settings/user_set.h"
#include "string_ids/interchange.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using namespace str;

std::vector<int> ListSystemsToConvertFrom(int file_type) {
  if (file_type == ConversionChoices::kDictionaries) {
    return {kSystemRtfFile,          kSystemAscii,          kSystemQuorvexV8,
            kSystemPassport,         kSystemAdvocat,        kSystemAristocat,
            kSystemBaronOzText,      kSystemCaseCatalyst,   kSystemCimarronDecText,
            kSystemCimarronPc,       kSystemCipherscan,     kSystemMaestro,
            kSystemMicrocat,         kSystemOmnicat,        kSystemOmnicatJobDictionary,
            kSystemPremierPowerOzpc, kSystemProcat,         kSystemStenocat,
            kSystemStenovations,     kSystemStenturaFormat, kSystemTurbocat,
            kSystemXec2001,          kSystemXec5,           kSystemXec5Globals};
  }
  if (file_type == ConversionChoices::kTranscripts) {
    return {kSystemRtfFile,           kSystemTrellisMobileProofreading,
            kSystemEBookProofreading, kSystemAscii,
            kSystemQuorvexV8,         kSystemAdvocat,
            kSystemAristocat,         kSystemCimarronPc,
            kSystemMaestro,           kSystemOmnicat,
            kSystemPremierPowerOzpc,  kSystemProcat,
            kSystemStenocat,          kSystemTomcat,
            kSystemXec2001,           kSystemXec5};
  }
  return {kSystemQuorvexV8,       kSystemAdvocat,          kSystemAristocat,  kSystemCaseCatalyst,
          kSystemCimarronDecText, kSystemCimarronPc,       kSystemIntellicat, kSystemMaestro,
          kSystemOmnicat,         kSystemPremierPowerOzpc, kSystemProcat,     kSystemStenocat,
          kSystemTomcat,          kSystemTurbocat,         kSystemXec2001,    kSystemXec5};
}

fs::path FindOnHardDrive(int system, CUserSet& user) {
  constexpr std::pair<int, std::string_view> kUsualPlaces[] = {
      {kSystemPremierPowerOzpc, "C:\\POWER\\USR\\ADMIN"},
      {kSystemXec2001, "C:\\2001"},
      {kSystemMaestro, "C:\\MAESTRO"},
      {kSystemAdvocat, "C:\\ADVO"},
      {kSystemTurbocat, "C:\\TURBOCAT"}};
  for (const auto& [known, place] : kUsualPlaces) {
    if (known == system) return StoredPath(place);
  }
  return system == kSystemQuorvexV8 ? GetVersion8Folder() : user.ResolveFolder("JOB");
}

fs::path FindOnFloppy(int system, CUserSet& user) {
  const auto on_floppy = [&](const char* name) {
    return StoredPath(name, user.ResolveFolder("FLOPPY"));
  };
  if (system == kSystemStenturaFormat) return on_floppy("TEXT");
  for (const char* name : {"PREMIER", "BARON"}) {
    if (system == kSystemPremierPowerOzpc && IsFolder(on_floppy(name))) return on_floppy(name);
  }
  return user.ResolveFolder("IMPORT");
}

}  // namespace

std::vector<int> ListSystems(const ConversionChoices& choices) {
  if (choices.direction != ConversionChoices::kToOther) {
    return ListSystemsToConvertFrom(choices.file_type);
  }
  if (choices.file_type == ConversionChoices::kNotes) return {kSystemStenturaFormat};
  if (choices.file_type == ConversionChoices::kDictionaries) {
    return {kSystemRtfFile, kSystemPassport, kSystemStenturaFormat};
  }
  return {kSystemRtfFile, kSystemTrellisMobileProofreading, kSystemEBookProofreading,
          kSystemAscii,   kSystemPremierPowerOzpc,          kSystemXec2001};
}

fs::path GetVersion8Folder() { return StoredPath("C:\\Quorvex"); }

fs::path LocateSourceFolder(const ConversionChoices& choices, CUserSet& user) {
  const fs::path folder = choices.system == kSystemEBookProofreading ? user.ResolveFolder("EBOOK")
                          : choices.location == ConversionChoices::kHardDrive
                              ? FindOnHardDrive(choices.system, user)
                              : FindOnFloppy(choices.system, user);
  return IsFolder(folder) ? folder : user.ResolveFolder("JOB");
}

std::vector<fs::path> ListConvertibleFiles(const ConversionChoices& choices, CUserSet& user) {
  std::vector<fs::path> files;
  if (choices.direction == ConversionChoices::kFromVersion8) {
    const fs::path folder = StoredPath(choices.version8_user, GetVersion8Folder());
    for (const char* pattern : {"*.not", "*.eng", "*.dix"}) {
      std::ranges::copy(FindFiles(folder, pattern), std::back_inserter(files));
    }
  } else if (choices.direction == ConversionChoices::kFromOther) {
    files = FindFiles(LocateSourceFolder(choices, user),
                      choices.system == kSystemEBookProofreading ? "*.mbp" : "*");
    // Locks and other marks of our own.
    std::erase_if(files, [](const fs::path& file) { return file.filename().native()[0] == '.'; });
  } else {
    constexpr std::pair<const char*, const char*> kOurs[] = {
        {"DIX", "*.dix"}, {"JOB", "*.qvx"}, {"NOT", "*.not"}};
    const auto& [folder, pattern] = kOurs[choices.file_type];
    files = FindFiles(user.ResolveFolder(folder), pattern);
  }
  return files;
}

}  // namespace quorvex
