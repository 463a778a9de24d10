#pragma once

#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "document/document_registry.h"
#include "document/eng_doc.h"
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
  /// Lines "steno = text"; empty ones and those that begin with "//" are passed over. An
  /// abbreviation of text stands in quotes: "btw" = by the way.
  explicit Road(std::string_view dictionary = {});
  ~Road();
  Road(const Road&) = delete;
  Road& operator=(const Road&) = delete;

  // The world of the session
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
  /// The reporter goes on with another main dictionary, and the old one is gone.
  void ExchangeDictionary(std::string_view lines);
  CEngDoc& document() const { return *document_; }

  /// An empty transcript and no notes, with the same user and dictionary.
  void StartAgain();

  /// Begins a session; the first stroke does so by itself.
  bool Begin(TranslationMode mode = TranslationMode::kRealtime);
  void Write(std::string_view strokes);
  /// A stroke for each entry, live; "*" takes one back. The dictionary gets an outline for every
  /// new text, so that sentences can be written in anybody's idioms.
  void WriteEntries(const std::vector<std::string>& entries);
  /// Time goes by, and the pump with it.
  void Wait(std::chrono::milliseconds time);
  /// Stops the session: all that waits is translated.
  void End();
  /// The session vanishes without its end; transcript and notes stay as they are.
  void Crash();
  /// None before the first stroke and after the end.
  CTranThread* session() const { return GetTranslationSession(*document_); }

  /// Puts the strokes into a notes file and translates that.
  void TranslateNotes(std::string_view strokes, TranslationMode mode = TranslationMode::kQuickTran);

  /// Every paragraph as a reader sees it: its label and its text ("Q. Where were you?"). Print
  /// commands stand in brackets: "[Page break]".
  std::vector<std::string> Paragraphs() const { return ReadParagraphs(false); }
  /// The same with the kind of text where it isn't plain: "<untran:STPHO>", "<conflict:..>",
  /// "<chosen:..>" for a conflict that the program has decided, "<auto:.>", "<typed:..>".
  std::vector<std::string> MarkedParagraphs() const { return ReadParagraphs(true); }
  /// All paragraphs in one line, " | " between them.
  std::string Text() const;

  /// What is on record, as steno: in the notes file, and behind the transcript's text. Strokes that
  /// gave none, because another one took them back or because they were commands, have a "!" there.
  std::string StrokesInNotes() const { return StrokesInNotes(notes_path()); }
  std::string StrokesInNotes(const std::filesystem::path& file) const;
  std::string StrokesInTranscript() const;
  /// Strokes that came from the writer or were put into the notes.
  int received() const { return received_; }
  std::filesystem::path notes_path() const { return folder / "job.not"; }

  /// The program around the session, as far as there is one.
  class Host : public SessionHost {
   public:
    explicit Host(Road& road) : road_(road) {}
    CDixDoc* main_dictionary() override { return &road_.dictionary(); }
    std::unique_ptr<CWriter> MakeWriter(CUserSet& user, bool resume) override;
    RealtimeOutputs* outputs() override { return live_outputs; }
    SessionRecorder* recorder() override { return microphone; }
    std::int32_t GetAudioTime() override { return audio_time; }
    ReplayControl* replay() override { return replay_control; }
    void EditSpeakers(CEngDoc& document) override {
      if (on_speakers) on_speakers(document);
    }
    void RunCommand(int command) override;
    void TypeKeys(std::string_view keys) override { typed += keys; }

    RealtimeOutputs* live_outputs = nullptr;
    SessionRecorder* microphone = nullptr;
    std::int32_t audio_time = 0;
    ReplayControl* replay_control = nullptr;
    std::function<void(CEngDoc& document)> on_speakers;
    std::function<void(int command)> on_command;
    std::vector<int> commands;
    std::string typed;
    CWriter* writer = nullptr;
    /// In place of the writer that only queues what `Write` gives it.
    std::function<std::unique_ptr<CWriter>()> make_writer;

   private:
    Road& road_;
  };
  Host host{*this};

 private:
  const std::string& FindOutline(const std::string& entry);
  void ForEachStroke(std::string_view strokes, const std::function<void(const StenoKeys&)>& press);
  void Pump();
  std::vector<std::string> ReadParagraphs(bool marked) const;

  std::shared_ptr<CDixDoc> dictionary_;
  std::shared_ptr<CEngDoc> document_;
  std::map<std::string, std::string> outlines_;  ///< of `WriteEntries`
  int received_ = 0;
};

}  // namespace quorvex
