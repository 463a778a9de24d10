#pragma once

#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "document/document_registry.h"
#include "document/eng_doc.h"
#include "document/notes/begun_paragraph.h"
#include "settings/user_set.h"
#include "support/fake_clock.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"
#include "translation/session/session_host.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"

namespace quorvex {

/// The whole road from strokes to testimony: a dictionary, a writer or a notes file, and the
/// transcript that comes of them.
///
///   Road road(R"(
///       STKPWHR = {Q}
///       KAT = cat
///       KAT/HROG = catalog
///       * = {DELETE}
///       -FPLT = {.}
///   )");
///   road.user.settings.translation.quote_tuck = true;  // settings come before the first stroke
///   road.Write("STKPWHR KAT KAT * -FPLT");             // live
///   road.Wait(2s);
///   road.Write("@14:30:05 KAT");                       // the time of day from here on
///   road.End();
///   EXPECT_THAT(road.Paragraphs(), ElementsAre("Q. Cat. Cat"));
///
/// `TranslateNotes` takes the strokes through a notes file in one go instead.
class Road {
 public:
  /// The dictionary has a line "steno = text" for each entry. Empty lines and those that begin with
  /// "//" are ignored. Quotes mark an abbreviation of text: "btw" = by the way.
  explicit Road(std::string_view dictionary = {});
  ~Road();
  Road(const Road&) = delete;
  Road& operator=(const Road&) = delete;

  /// For the next sessions that translate notes.
  std::shared_ptr<const BegunParagraphs> earlier_paragraphs;

  // The folder, settings and documents that the session works with.
  TempFolder folder;
  ScriptedPrompts prompts;
  FakeClock clock;
  CUserSet user{{folder / "program", folder / "docs", folder / "desktop", {}}};
  UserSetReplacement use_user{user};
  DocumentRegistry registry;
  DocumentRegistry::Replacement use_registry{registry};

  /// Adds lines to the main dictionary.
  void Define(std::string_view lines) { Define(*dictionary_, lines); }
  static void Define(CDixDoc& dictionary, std::string_view lines);
  CDixDoc& dictionary() { return *dictionary_; }
  /// Loads another main dictionary in place of the old one, as the reporter may do during a job.
  void ExchangeDictionary(std::string_view lines);
  CEngDoc& document() const { return *document_; }

  /// For somebody who translates the notes again: `earlier_paragraphs` are those of the transcript.
  /// The user wants to keep those of some, whatever the dictionaries say now.
  void KeepParagraphs(const std::function<bool(const BegunParagraph&)>& is_kept = {});
  /// Stores a text that entries and sessions can put in.
  void SaveBlock(const std::string& name, const std::vector<std::string>& paragraphs);
  /// Begins again with an empty transcript and no notes, but the same user and dictionary.
  void StartAgain();
  /// Goes on with another transcript, or an empty one, and returns the one before. No session runs.
  std::shared_ptr<CEngDoc> Exchange(std::shared_ptr<CEngDoc> document);
  /// Ends the session and begins an empty transcript in place of this one. The notes are translated
  /// again into it before realtime goes on.
  void Retranslate();

  /// Begins a session. The first stroke does this by itself.
  bool Begin(TranslationMode mode = TranslationMode::kRealtime);
  void Write(std::string_view strokes);
  /// The machine keeps nothing, and what is said until the next stroke is lost.
  void PullCable();
  /// Writes a stroke for each entry, live; "*" takes one back. New texts get an outline in the
  /// dictionary, so that tests can write sentences in any reporter's style.
  void WriteEntries(const std::vector<std::string>& entries);
  /// Lets time pass while the translator is pumped.
  void Wait(std::chrono::milliseconds time);
  /// Stops the session, which translates all strokes that still wait.
  void End();
  /// Drops the session without ending it, as a crash would. Transcript and notes stay as they are.
  void Crash();
  /// Opens the transcript from its files, as the program does when it starts again after a crash.
  void OpenAgain();
  /// The session, or null before the first stroke and after the end.
  CTranThread* session() const { return GetTranslationSession(*document_); }

  /// Adds strokes to the job's notes.
  void AddNotes(std::string_view strokes);
  /// Does the same and translates them.
  void TranslateNotes(std::string_view strokes, TranslationMode mode = TranslationMode::kQuickTran);

  /// Every paragraph as a reader sees it: its label and its text ("Q. Where were you?"). Print
  /// commands stand in brackets: "[Page break]".
  std::vector<std::string> Paragraphs() const { return ReadParagraphs(false); }
  /// The same, with marks around text that isn't plain: "<untran:STPHO>", "<conflict:..>",
  /// "<chosen:..>" for a conflict that the program has decided, "<auto:.>", "<typed:..>".
  std::vector<std::string> MarkedParagraphs() const { return ReadParagraphs(true); }
  /// All paragraphs in one line, separated by " | ".
  std::string Text() const;

  /// The recorded strokes as steno: those in the notes file, and those behind the transcript's
  /// text. There, a "!" marks strokes that gave no text since they were commands or were taken
  /// back.
  std::string StrokesInNotes() const { return StrokesInNotes(notes_path()); }
  std::string StrokesInNotes(const std::filesystem::path& file) const;
  std::string StrokesInTranscript() const;
  /// The number of strokes that came from the writer or were put into the notes.
  int received() const { return received_; }
  std::filesystem::path notes_path() const { return folder / "job.not"; }

  /// Stands in for the program around the session.
  class Host : public SessionHost {
    /// As in the program, where it is there though nobody dictates.
    struct NoDictation : SpeechInput {
      void BeginSession(const std::filesystem::path&, CEngDoc*) override {}
      void EndSession() override {}
      bool FinishPhrase() override { return false; }
      void FixZeroTimecodes(const CDocHandle&) override {}
    };
    NoDictation no_dictation_;

   public:
    explicit Host(Road& road) : road_(road) {}
    CDixDoc* main_dictionary() override { return &road_.dictionary(); }
    std::unique_ptr<CWriter> MakeWriter(CUserSet& user, bool resume) override;
    RealtimeOutputs* outputs() override { return live_outputs; }
    SessionRecorder* recorder() override { return microphone; }
    SpeechInput* speech() override { return dictation; }
    std::int32_t GetAudioTime() override { return audio_time; }
    ReplayControl* replay() override { return replay_control; }
    void EditSpeakers(CEngDoc& document) override {
      if (on_speakers) on_speakers(document);
    }
    void RunCommand(int command) override;
    void TypeKeys(std::string_view keys) override { typed += keys; }
    bool TypesIntoTranscript() const override { return types_into_transcript; }
    bool IsPlayingKeys() const override { return is_playing_keys; }

    RealtimeOutputs* live_outputs = nullptr;
    SessionRecorder* microphone = nullptr;
    SpeechInput* dictation = &no_dictation_;
    std::int32_t audio_time = 0;
    ReplayControl* replay_control = nullptr;
    std::function<void(CEngDoc& document)> on_speakers;
    std::function<void(int command)> on_command;
    std::vector<int> commands;
    std::string typed;
    bool types_into_transcript = false;
    bool is_playing_keys = false;
    CWriter* writer = nullptr;
    /// If set, makes the writer. Otherwise there's one that only queues the strokes of `Write`.
    std::function<std::unique_ptr<CWriter>()> make_writer;

   private:
    Road& road_;
  };
  Host host{*this};

 private:
  void MakeTranscript();
  const std::string& FindOutline(const std::string& entry);
  void ForEachStroke(std::string_view strokes, const std::function<void(const StenoKeys&)>& press);
  void Pump();
  std::vector<std::string> ReadParagraphs(bool marked) const;

  std::shared_ptr<CDixDoc> dictionary_;
  std::shared_ptr<CEngDoc> document_;
  std::shared_ptr<const TextOnAir> earlier_text_on_air_;
  std::set<std::string> within_entries_;
  std::map<std::string, AirMark> changes_of_air_mark_;
  std::optional<LiveSwitches> replaced_session_;
  std::map<std::string, std::string> outlines_;  ///< the outlines that `WriteEntries` has made
  int received_ = 0;
  bool is_cable_out_ = false;
};

}  // namespace quorvex
