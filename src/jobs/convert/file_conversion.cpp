#include "jobs/convert/file_conversion.h"

#include <algorithm>

#include "core/files/paths.h"
#include "interchange/other_systems/cat_notes_converter.h"
#include "jobs/files/file_engine.h"
#include "settings/user_set.h"

namespace quorvex {

void FileConversion::Convert() {
  if (choices_.direction == ConversionChoices::kFromVersion8) return ConvertVersion8User();
  if (std::ranges::count(ListSystems(choices_), choices_.system) == 0) return;
  choices_.direction == ConversionChoices::kFromOther ? ConvertFromOtherSystem()
                                                      : ConvertToOtherSystem();
  notice_.Tell();
}

bool FileConversion::ConvertNotes(const Path& file, const Path& target, int system) {
  // The converter itself refuses an unknown system, and a file that would replace itself.
  if (CatNotesConverter::Knows(system) && !IsSameFile(file, target)) {
    const FileVersion coming = FileVersion::Of(file);
    const Overwriting way = PrepareTarget(target, coming, {});
    if (way != Overwriting::kGoOn) return way == Overwriting::kSkip;
    if (!IsFreeToReplace(target)) return true;
    KeepOverwritten(target, coming, {});
  }
  ReportConversion(CatNotesConverter(layout()).Convert(file, target, system));
  return true;
}

std::filesystem::path FileConversion::InJobFolder(const Path& file,
                                                  std::string_view extension) const {
  return user_.ResolveFolder("JOB", BaseNameOf(file).append(extension));
}

LayoutId FileConversion::layout() const { return user_.settings.translation.writer_language; }

}  // namespace quorvex
