#include "windows/lessons/install_lesson.h"

#include <QDir>
#include <QFile>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "lessons/files/lesson_source.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "windows/dictionary/starter_dictionary.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/file_picker.h"

namespace quorvex {

namespace {

namespace fs = std::filesystem;

std::string ContentOf(const QString& resource) {
  QFile file(resource);
  return file.open(QIODevice::ReadOnly) ? file.readAll().toStdString() : std::string();
}

Result MakeStarterLesson(const QFileInfo& source, const LessonFiles& files) {
  const std::string audio = ContentOf(source.dir().filePath(source.baseName() + ".mp3"));
  if (!audio.empty()) {
    if (Result written = ReplaceFile(files.audio, audio); !written) return written;
  }
  return MakeLessonFiles(ContentOf(source.filePath()), StarterEntries(), files);
}

}  // namespace

void OfferStarterLessons(const fs::path& folder) {
  for (const QFileInfo& source : QDir(":/lessons").entryInfoList({"*.txt"})) {
    const LessonFiles files(folder / PathFromQt(source.baseName() + ".qvx"));
    if (PathExists(files.transcript)) continue;
    if (const Result made = MakeStarterLesson(source, files); !made) return WriteLog(made.reason());
  }
}

void OnInstallLesson(CMainFrame& frame) {
  CUserSet& user = GetUserSet();
  const fs::path offered = user.documents_folder() / "Quorvex" / "Lessons";
  if (MakeDirectory(offered)) OfferStarterLessons(offered);

  CFilePicker picker(CFilePicker::kOpen, "qvx", {},
                     CFilePicker::kAllowMultiSelect | CFilePicker::kFileMustExist,
                     FindString(str::kTranscriptFilter), &frame);
  picker.SetTitle("Install lesson");
  picker.SetFolder(PathText(offered));
  if (!RunDialog(picker)) return;

  const fs::path folder = user.ResolveFolder("LESSON");
  QString outcome = QObject::tr("Lessons installed: %1").arg(picker.GetFilePaths().size());
  for (const fs::path& lesson : picker.GetFilePaths()) {
    const Result installed = InstallLesson(LessonFiles(lesson), folder);
    if (installed) continue;
    WriteLog(installed.reason());
    outcome = NameToQt(installed.reason());
  }
  frame.SetStatusText(outcome);
}

}  // namespace quorvex
