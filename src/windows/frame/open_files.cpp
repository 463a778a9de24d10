#include "windows/frame/open_files.h"

#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/text/chars.h"
#include "document/files/job_files.h"
#include "document/files/notes_owner.h"
#include "settings/user_set.h"
#include "windows/frame/document_windows.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/file_picker.h"

namespace quorvex {
namespace {

struct Choice {
  std::string_view folder;
  std::string_view extension;
  std::string_view filter;
};

constexpr Choice kChoices[] = {
    {"NOT", "not", "Notes (*.not)|*.not||"},
    {"JOB", "qvx", "Text (*.qvx)|*.qvx||"},
    {"DIXMAIN", "dix", "Dictionary (*.dix)|*.dix||"},
};

/// Where the job's notes are while its transcript is active, and the other way round. Another case
/// may have files of the same name.
std::filesystem::path FindCounterpart(const DocumentWindows& windows, DocumentKind kind) {
  const ChildFrame* active = windows.active();
  if (active == nullptr) return {};
  const std::string extension = ToUpperCase(GetFileExtension(PathText(active->path())));
  if (kind == DocumentKind::kNotes && active->transcript()) return FindNotes(*active->transcript());
  if (kind == DocumentKind::kTranscript && extension == "NOT") {
    return GetTranscriptOf(active->path());
  }
  return {};
}

/// The name that an open dialog suggests. While a transcript is active that is the name of its
/// notes, and the other way round.
std::string OfferName(const DocumentWindows& windows, DocumentKind kind,
                      const std::filesystem::path& counterpart) {
  const std::string main_dictionary = GetUserSet().settings.general.main_dictionary;
  if (kind == DocumentKind::kDictionary) return main_dictionary;
  const ChildFrame* active = windows.active();
  if (active == nullptr) return {};
  const std::string name =
      PathText((IsRegularFile(counterpart) ? counterpart : active->path()).stem());
  return ToLowerCase(name) == ToLowerCase(GetFileBaseName(main_dictionary)) ? std::string() : name;
}

}  // namespace

ChildFrame* PickAndOpen(DocumentWindows& windows, DocumentKind kind) {
  const Choice& choice = kChoices[static_cast<std::size_t>(kind)];
  const std::filesystem::path counterpart = FindCounterpart(windows, kind);
  CFilePicker picker(CFilePicker::kOpen, choice.extension, OfferName(windows, kind, counterpart),
                     CFilePicker::kAllowMultiSelect | CFilePicker::kCreatePrompt, choice.filter,
                     GetMainFrame());
  picker.SetFolder(IsRegularFile(counterpart) ? PathText(counterpart.parent_path())
                                              : choice.folder);
  ChildFrame* opened = nullptr;
  if (!RunDialog(picker)) return opened;
  for (const std::filesystem::path& file : picker.GetFilePaths()) {
    if (ChildFrame* frame = windows.Open(file, kind)) opened = frame;
  }
  return opened;
}

}  // namespace quorvex
