#include "layout/exports/ascii_file.h"

#include <algorithm>
#include <tuple>

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/nearest_letters.h"
#include "document/files/partial_texts.h"
#include "document/files/saving_for_copy.h"
#include "document/files/texts_elsewhere.h"
#include "document/job/pending_globals.h"
#include "string_ids/core.h"
#include "string_ids/layout.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

std::string BaseName(const CEngDoc& document) {
  return GetFileBaseName(PathText(document.GetPath()));
}

/// Whether a medium has to be put in first: below these folders, disks are mounted only for a
/// while.
bool IsOnRemovableMedium(const fs::path& folder) {
  constexpr std::string_view kMountPoints[] = {"/media/", "/run/media/", "/mnt/", "/Volumes/"};
  const std::string path = folder.string();
  return std::any_of(std::begin(kMountPoints), std::end(kMountPoints),
                     [&](std::string_view place) { return path.starts_with(place); });
}

/// The user may not think of the copies, whose folder he has chosen once for all texts. A copy of
/// the text that was just written anew is renewed unasked.
bool MayReplaceCopy(const fs::path& copy, const std::string& earlier_text) {
  std::string present;
  const bool is_of_text = ReadWholeFile(copy, present) && present == earlier_text;
  return is_of_text || !PathExists(copy) ||
         ShowAlert(str::kReplaceAsciiCopy, Buttons::kYesNoSafe, PathText(copy)) == Answer::kYes;
}

bool CopyFiles(const std::vector<fs::path>& files, const fs::path& folder,
               const std::string& earlier_text) {
  return std::all_of(files.begin(), files.end(), [&](const fs::path& file) {
    const fs::path copy = folder / file.filename();
    std::error_code ignored;
    return fs::equivalent(file, copy, ignored) ||
           (MayReplaceCopy(copy, earlier_text) && CopyFileWithPrompt(file, copy, false));
  });
}

/// Several copies go onto several media; a fixed folder needs one.
void MakeCopies(const std::vector<fs::path>& files, CUserSet& user, const AsciiFileJob& job,
                const std::string& earlier_text) {
  for (int left = job.copies; left > 0; --left) {
    const fs::path folder = user.ResolveFolder("ASCIIOUT");
    if (!IsOnRemovableMedium(folder)) {
      left = 1;
    } else if (ShowAlert(str::kInsertMediumForAscii, Buttons::kOkCancel) != Answer::kOk) {
      return;
    }
    if (!CopyFiles(files, folder, earlier_text)) return;
    if (job.report) ShowAlert(str::kAsciiComplete);
  }
}

}  // namespace

bool WriteAsciiFile(CEngDoc& document, CUserSet& user, const AsciiFileJob& job) {
  WaitForGlobalTask(document);
  const bool is_new_folder = job.path.parent_path() != GetAsciiPath(document, user).parent_path();
  if (job.remember_folder && is_new_folder) user.SetNamedFolder("ASCII", job.path.parent_path());
  SaveBeforeExport(document.GetPath());
  const TextExportResult result = ExportText(document, job.text);
  if (result.pages.empty()) {
    ShowAlert(str::kNoPageToExport);
    return false;
  }
  std::string earlier_text;
  std::ignore = ReadWholeFile(job.path, earlier_text);
  if (!ReplaceFile(job.path, ToNearestLetters(result.text, job.lost_letters))) {
    ShowAlert(str::kFileDidNotOpen, Buttons::kOk, PathText(job.path));
    return false;
  }
  std::vector<fs::path> files{job.path};
  if (job.text.style.html_index != 0 && job.write_html) {
    const auto html = job.write_html(job.path, result);
    files.insert(files.end(), html.begin(), html.end());
  }
  if (!result.is_whole) std::ranges::for_each(files, KeepAsPartialText);
  if (job.send_mail) job.send_mail(files);
  if (job.copies > 0) {
    MakeCopies(files, user, job, earlier_text);
  } else if (job.report) {
    ShowAlert(str::kAsciiComplete);
  }
  return true;
}

fs::path GetAsciiPath(const CEngDoc& document, CUserSet& user) {
  const std::filesystem::path folder = user.ResolveFolder("ASCII");
  const bool is_apart = folder != user.ResolveFolder("JOB");
  const std::filesystem::path name = StoredPath(BaseName(document) + ".txt", {});
  return is_apart ? folder / name : FindPlaceOfOutput(document.GetPath(), name);
}

fs::path GetEbookPath(const CEngDoc& document, CUserSet& user, std::string_view prefix) {
  return user.ResolveFolder("EBOOK", std::string(prefix) + BaseName(document) + ".txt");
}

int FindEbookStyle(const std::vector<AsciiOptions>& styles) {
  const auto found = std::find_if(styles.begin(), styles.end(), [](const AsciiOptions& style) {
    return ToUpperCase(style.name).find("SUMMATION") != std::string::npos;
  });
  return found == styles.end() ? 0 : static_cast<int>(found - styles.begin());
}

}  // namespace quorvex
