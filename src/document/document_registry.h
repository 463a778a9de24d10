#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "dictionary/dix_registry.h"
#include "document/eng_doc.h"
#include "writers/notes/note_doc.h"

namespace quorvex {

/// The open documents of one kind. A file has one document, however many windows, jobs and sessions
/// use it; each of them holds a lease on that document. Only for the engine's thread.
template <typename Document>
class OpenDocuments {
 public:
  using Lease = std::shared_ptr<Document>;

  /// The document of this file, opened now when it isn't; a new one when there is no such file.
  /// Nothing when that fails, which the user has been told then.
  Lease Open(const std::filesystem::path& path);
  /// The document of this file; null when it isn't open.
  Lease FindOpen(const std::filesystem::path& path) const;
  const std::vector<Lease>& all() const { return open_; }

  /// Gives a lease back. With the last one the document closes, which may be refused: it returns
  /// false then, and the lease stays. `closed` gets a document that has closed, so that its windows
  /// can let go of it before it dies.
  bool Close(Lease& lease, Lease* closed = nullptr);
  /// Closes documents whose leases were destroyed without a call of Close. To be called regularly.
  /// A document that refuses to close is tried again after a minute.
  void CloseForgotten();

 private:
  std::vector<Lease> open_;
  std::set<std::filesystem::path> opening_;
  std::chrono::steady_clock::time_point next_try_;
};

/// Messages that may appear while transcripts are saved in the background.
enum class SavingNotice { kChangesNotLogged, kNotBackedUp };

/// Functions that code above documents provides. One that isn't set does nothing.
struct DocumentHooks {
  /// Reads a transcript of the system's first years into the document.
  std::function<bool(CEngDoc& document, std::string_view file)> read_older_transcript;
  /// Stops playing the recording that belongs to a transcript.
  std::function<void(const std::filesystem::path& transcript)> stop_playback;
  /// Clears what shows the live text.
  std::function<void()> translation_ended;
  /// Writes what speech recognition knows of a transcript into this file.
  std::function<void(const std::filesystem::path& speech_file)> save_speech;
  /// Called after a job's speech file was renamed together with the job.
  std::function<void(const std::filesystem::path& from, const std::filesystem::path& to)>
      speech_file_renamed;
  /// Closes the windows that show a file which is about to get another name.
  std::function<void(const std::filesystem::path& file)> close_windows;
  std::function<void()> transcript_closed;
  /// Whether the user works in another program, where he may copy or mail a transcript's file.
  std::function<bool()> user_is_elsewhere;
  std::function<void(const std::filesystem::path& from, const std::filesystem::path& to)>
      transcript_renamed;
  /// Shows a message that doesn't take the keyboard from whoever is typing, in place of an earlier
  /// one of the same kind. Without this hook a message box is shown.
  std::function<void(SavingNotice kind, const std::string& text)> show_saving_notice;
  /// For an interrupted transcript, a copy that also has the last words, which so far only its
  /// notes hold. Null when the transcript lacks none.
  std::function<std::shared_ptr<CEngDoc>(const CEngDoc& document)> copy_with_last_words;
  /// Writes into a transcript what it lacks of its notes: the last words of an interrupted one, and
  /// what was read from a machine.
  std::function<void(CEngDoc& document)> write_last_words;
};

/// All open documents of the program.
struct DocumentRegistry {
  OpenDocuments<CEngDoc> transcripts;
  OpenDocuments<CNoteDoc> notes;
  DixRegistry dictionaries;
  /// The file of a transcript that is opened as a new one: see `Saving::AwaitPlace`.
  std::filesystem::path begun_anew;
  DocumentHooks hooks;

  /// Has the open dictionaries take in what others have written into them, unless somebody is
  /// writing: during a job, only what is defined in it changes how strokes read. `beginning` is the
  /// transcript of the job that begins now.
  void TakeInOthersDefinitions(const CEngDoc* beginning = nullptr);

  static DocumentRegistry& Get();
  /// Puts another registry in the place of the program's, as tests do.
  class Replacement {
   public:
    explicit Replacement(DocumentRegistry& registry);
    ~Replacement();
    Replacement(const Replacement&) = delete;
    Replacement& operator=(const Replacement&) = delete;

   private:
    DocumentRegistry* before_;
  };
};

}  // namespace quorvex
