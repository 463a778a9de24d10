#include "windows/lessons/take_lesson.h"

#include <QScopeGuard>

#include "audio/mm_thread.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "jobs/start/translation_choice.h"
#include "lessons/files/lesson_files.h"
#include "lessons/files/lesson_user.h"
#include "lessons/lesson_input.h"
#include "lessons/lesson_session.h"
#include "lessons/script/script_builder.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/lessons.h"
#include "translation/session/machine_bookmark.h"
#include "translation/session/session_start.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/dictation.h"
#include "windows/frame/services/main_dictionary.h"
#include "windows/frame/services/multimedia.h"
#include "windows/kit/file_picker.h"
#include "windows/lessons/install_lesson.h"
#include "windows/lessons/tutor_view.h"

namespace quorvex {

namespace {

namespace fs = std::filesystem;

/// Whether the folder has any lessons. If it hasn't, as for a new user, the user can install some:
/// an empty list wouldn't say where lessons come from.
bool HasLessons(CMainFrame& frame, const fs::path& folder) {
  if (!FindFiles(folder, "*.qvx").empty()) return true;
  if (ShowAlert(str::kNoLessons, Buttons::kOwnLabels) != 0) return false;
  OnInstallLesson(frame);
  return !FindFiles(folder, "*.qvx").empty();
}

std::optional<fs::path> PickLesson(CMainFrame& frame) {
  const fs::path folder = GetUserSet().ResolveFolder("LESSON");
  if (!PathExists(folder) || !HasLessons(frame, folder)) return std::nullopt;
  CFilePicker picker(CFilePicker::kOpen, "qvx", {}, CFilePicker::kFileMustExist,
                     FindString(str::kTranscriptFilter), &frame);
  picker.SetTitle("Open lesson");
  picker.SetFolder(PathText(folder));
  if (!RunDialog(picker)) return std::nullopt;
  return picker.GetFilePath();
}

/// Changes to the user that the lesson names. False when that user couldn't be opened, for example
/// without the password.
bool SwitchUser(const LessonOptions& options) {
  CUserSet& user = GetUserSet();
  const fs::path file = FindLessonUser(user, options.user);
  std::error_code error;
  if (file.empty() || fs::equivalent(file, user.user_file(), error)) return true;
  if (const Result saved = user.Save(); !saved) {
    Prompts::Get().ShowText(saved.reason(), Buttons::kOk);
    return false;
  }
  if (!user.OpenUser(CUserSet::kAskPassword, file)) return false;
  if (auto* main = FindService<MainDictionary>()) {
    main->CloseMainDictionary();
    main->OpenMainDictionary();
  }
  return true;
}

DictionaryLease OpenLessonDictionary(const LessonFiles& files, const LessonOptions& options) {
  if (options.kind() == LessonKind::kRealtime || !IsRegularFile(files.dictionary)) return nullptr;
  return DocumentRegistry::Get().dictionaries.Open(files.dictionary);
}

LessonScript BuildScript(CEngDoc& transcript, CDixDoc* dictionary) {
  if (dictionary == nullptr) return BuildWordScript(transcript);
  FillEmptyLessonDictionary(transcript, *dictionary);
  return BuildStenoScript(transcript, *dictionary);
}

/// A transcript for the translation during a realtime lesson. It never has the name of a job,
/// whether that exists already or is begun later on the same day: practice must not get into any
/// record.
TranslationChoice ChoosePracticeJob() {
  TranslationChoice choice = OneButtonChoice(GetUserSet());
  const std::string name = "Practice " + choice.text.stem().string();
  std::string numbered = name;
  for (int number = 2;; ++number) {
    choice.text.replace_filename(numbered + ".qvx");
    choice.notes.replace_filename(numbered + ".not");
    if (!PathExists(choice.text) && !PathExists(choice.notes)) break;
    numbered = name + '-' + IntToString(number);
  }
  choice.dictionaries = DefaultJobDictionaries(GetUserSet(), choice.text);
  return choice;
}

std::unique_ptr<LessonInput> ConnectStudent(CMainFrame& frame, LessonSession& session) {
  if (session.board().options.kind() != LessonKind::kRealtime) {
    return ConnectWriter(session, CreatePracticeWriter(GetUserSet()));
  }
  const TranslationChoice job = ChoosePracticeJob();
  return ConnectTranslation(session, frame.host(), job.text,
                            {.mode = job.mode,
                             .notes = job.notes,
                             .dictionaries = job.dictionaries,
                             .one_button = job.one_button,
                             .make_writer = [] { return CreatePracticeWriter(GetUserSet()); }});
}

/// Switches dictation on or off for a lesson. In a realtime lesson, dictation uses the speech file
/// of the lesson's transcript.
void SetLessonDictation(CMainFrame& frame, const LessonOptions& options, bool on) {
  SpeechInput* const speech = frame.host().speech();
  if (speech == nullptr) return;
  if (options.kind() != LessonKind::kRealtime) {
    return on ? speech->BeginSession("VoiceLesson.dra") : speech->EndSession();
  }
  // The translation of the lesson has switched the microphone on already, unless the user's
  // settings say that it is off at the start of a job.
  if (on && GetUserSet().settings.translation.speech_mic_on) return;
  if (auto* dictation = FindService<Dictation>()) dictation->SwitchMicrophone(on);
}

void SetLessonAudio(const fs::path& audio, bool on, bool again = false) {
  CMMThread* const sound = GetMultimediaThread();
  if (sound == nullptr || !IsRegularFile(audio)) return;
  on ? sound->PlayWhole(audio, again) : sound->StopPlayback();
}

void KeepResult(CMainFrame& frame, const LessonFiles& files, const LessonScore& score) {
  const Result kept = AppendLessonResult(files, score);
  if (kept) return;
  WriteLog(kept.reason());
  frame.SetStatusText(NameToQt(kept.reason()));
}

/// Plays a lesson. True when the user wants another one.
bool Play(CMainFrame& frame, const LessonFiles& files, LessonSession& session,
          std::unique_ptr<LessonInput>& student) {
  // A translation may have begun while the user was answering the questions before this.
  if (frame.IsTranslating()) return false;
  student = ConnectStudent(frame, session);
  if (!student) return false;
  const auto take_leave = qScopeGuard([&] { student.reset(); });
  const LessonOptions options = session.board().options;

  CTutorView player(session, &frame);
  player.SetLessonName(PathToQt(fs::path(files.transcript).replace_extension()));
  player.set_audio = [&files](bool on) { SetLessonAudio(files.audio, on, true); };
  SetLessonDictation(frame, options, true);
  SetLessonAudio(files.audio, true);
  RunDialog(player);
  SetLessonAudio(files.audio, false);
  SetLessonDictation(frame, options, false);

  if (session.result()) KeepResult(frame, files, *session.result());
  return player.result() == CTutorView::kOpenLesson;
}

/// Opens a lesson and plays it. True when the user wants another one.
bool TakeLesson(CMainFrame& frame, const LessonFiles& files,
                std::unique_ptr<LessonInput>& student) {
  DocumentRegistry& registry = DocumentRegistry::Get();
  TranscriptLease transcript = registry.transcripts.Open(files.transcript);
  if (!transcript) return false;
  DictionaryLease dictionary;
  const auto give_back = qScopeGuard([&] {
    registry.transcripts.Close(transcript);
    if (dictionary) registry.dictionaries.Close(dictionary);
  });

  const LessonOptions options = ReadLessonOptions(*transcript);
  if (!SwitchUser(options)) return false;
  if (options.reading) {
    frame.windows().Open(files.transcript, DocumentKind::kTranscript);
    return false;
  }
  dictionary = OpenLessonDictionary(files, options);
  LessonSession session(options, BuildScript(*transcript, dictionary.get()), dictionary.get(),
                        GetUserSet().settings.translation);
  registry.transcripts.Close(transcript);
  return Play(frame, files, session, student);
}

}  // namespace

void TakeLessons(CMainFrame& frame, std::unique_ptr<LessonInput>& student) {
  while (!frame.IsTranslating()) {
    const std::optional<fs::path> lesson = PickLesson(frame);
    if (!lesson || frame.IsTranslating() || !TakeLesson(frame, LessonFiles(*lesson), student))
      return;
  }
}

}  // namespace quorvex
