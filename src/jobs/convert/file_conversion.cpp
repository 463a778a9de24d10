#include "jobs/convert/file_conversion.h"

#include <algorithm>

#include "settings/user_set.h"

namespace quorvex {

void FileConversion::Convert() {
  if (choices_.direction == ConversionChoices::kFromVersion8) return ConvertVersion8User();
  if (std::ranges::count(ListSystems(choices_), choices_.system) == 0) return;
  choices_.direction == ConversionChoices::kFromOther ? ConvertFromOtherSystem()
                                                      : ConvertToOtherSystem();
  notice_.Tell();
}

std::filesystem::path FileConversion::InJobFolder(const Path& file,
                                                  std::string_view extension) const {
  return user_.ResolveFolder("JOB", BaseNameOf(file).append(extension));
}

LayoutId FileConversion::layout() const { return user_.settings.translation.writer_language; }

}  // namespace quorvex
