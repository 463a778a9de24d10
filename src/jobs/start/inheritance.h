#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "document/job/source_entries.h"
#include "document/model/transcript_header.h"
#include "document/notes/begun_paragraphs.h"
#include "document/notes/redacted_strokes.h"
#include "translation/session/live_mark.h"
#include "translation/session/text_on_air.h"

namespace quorvex {

class DictionarySpeakers;
struct TranslationChoice;

/// The transcript of the notes' own job. If it is lost, the last that is left of it: the newest
/// backup copy with the strokes of these notes. Notes that were copied out of another job's have
/// that one. Null when there is none. Asks nothing.
std::shared_ptr<CEngDoc> ReadJobOfNotes(const std::filesystem::path& notes);

/// What a new translation takes over from an earlier one of the same notes, into whatever name it
/// goes: which words are redacted, who was called how from which stroke on, who speaks in the
/// paragraphs, and what viewers have of it.
class Inheritance {
 public:
  /// Reads the transcript that is to be replaced. False when the user keeps it, since not all that
  /// is redacted in it will be known again.
  bool ReadReplaced(const TranslationChoice& choice);
  /// Reads the transcript of the notes' own job, unless one is replaced that was made of these
  /// notes. To be called before a new transcript begins, which gives up the backup copies of its
  /// name.
  void ReadJob(const TranslationChoice& choice, bool is_new);
  /// Hands it on. A transcript that isn't new keeps its own list of speakers; those of the notes
  /// only have their names in `paragraphs`.
  void PassOn(CEngDoc& document, bool is_new, const TranslationChoice& choice);

  const std::optional<LiveSwitches>& interrupted_session() const { return interrupted_session_; }
  /// For the translation itself. None when there was no earlier one.
  std::shared_ptr<const BegunParagraphs> paragraphs() const { return paragraphs_; }
  std::shared_ptr<const IncludedTexts> texts() const {
    return paragraphs_ ? paragraphs_->included() : nullptr;
  }
  std::shared_ptr<const TextOnAir> text_on_air() const { return text_on_air_; }
  /// See `TranslationRequest`. Empty when nothing tells what was off the record.
  const std::map<std::string, AirMark>& changes_of_air_mark() const { return changes_of_air_mark_; }
  /// Whether nobody read along with some of the notes, so that nothing tells what was off the
  /// record there.
  bool HasUnheard() const { return !unheard_.empty(); }
  /// Puts these on the record.
  void SendUnheard();
  /// Which strokes of the notes aren't to be translated again.
  const std::vector<bool>& left_out() const { return left_out_; }
  const std::set<std::string>& within_entries() const { return within_entries_; }

 private:
  void ReadRedacted(const std::filesystem::path& path, const CEngDoc& transcript,
                    const std::filesystem::path& notes);
  std::shared_ptr<CEngDoc> ReadSources(const std::filesystem::path& notes);
  void ReadSpeakers(const CEngDoc& transcript);
  void ReadAirMarks(const CEngDoc& transcript, const std::filesystem::path& notes);
  void ReadParagraphs(const CEngDoc& transcript, const TranslationChoice& choice, bool is_new);
  void CompareSpeakers(const CEngDoc& transcript, const TranslationChoice& choice, bool is_new);
  void AskWhoseSpeakers(const DictionarySpeakers& dictionaries);
  void AskAboutDeleted(const CEngDoc& transcript, const TranslationChoice& choice);

  std::vector<RedactedStrokes> redacted_;
  std::shared_ptr<BegunParagraphs> paragraphs_;
  std::shared_ptr<const TextOnAir> text_on_air_;
  std::map<std::string, AirMark> changes_of_air_mark_;
  std::vector<std::string> unheard_;        ///< the strokes with which such notes begin
  std::vector<SourceEntry> entries_;        ///< which have named speakers or mended misstrokes
  std::optional<TranscriptHeader> header_;  ///< none until the right transcript has been read
  std::optional<LiveSwitches> interrupted_session_;
  std::vector<bool> left_out_;
  std::set<std::string> within_entries_;
};

}  // namespace quorvex
