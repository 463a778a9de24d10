#pragma once

#include <filesystem>

#include "interchange/text/speech_text.h"
#include "interchange/transcripts/transcript_import.h"
#include "jobs/convert/conversion_choices.h"
#include "jobs/convert/converted_files.h"
#include "jobs/delivery/export_notice.h"

namespace quorvex {

class FileServiceClient;

/// What a conversion needs of the running program.
struct ConversionLinks {
  CDixDoc* main_dictionary = nullptr;
  FileServiceClient* cloud = nullptr;
  AskPlainTextOptions ask_text_options = [](TextImportOptions&) { return true; };
  PickFormats pick_formats = {};
};

/// Converts what the wizard has been told to. It asks and tells the user as it goes, and a file
/// that fails doesn't keep the others from being converted.
class FileConversion {
 public:
  FileConversion(ConversionChoices choices, CUserSet& user, ConversionLinks links = {})
      : choices_(std::move(choices)), user_(user), links_(std::move(links)) {}

  void Convert();

 private:
  using Path = std::filesystem::path;

  // from_version8.cpp
  void ConvertVersion8User();
  void ConvertVersion8File(const Path& file);
  bool ReplaceFromVersion8(const Path& file, const Path& target, bool is_notes);

  // from_other_systems.cpp
  void ConvertFromOtherSystem();
  /// False when there is no use in trying further files.
  bool ImportFile(const Path& file);
  void ImportNotes(const Path& file);
  void ImportForeignTranscript(const Path& file);
  bool ImportForeignDictionary(const Path& file);
  bool ImportStenturaDictionary(const Path& file);
  bool ImportPassportDictionary(const Path& file);
  void ImportEbookMarks(const Path& file);
  bool ImportTrellisMarks(const std::u16string& name);
  /// The last step of most imports. `origin` is the file that the user has chosen.
  void ImportTranscript(const Path& origin, const TranscriptReader& read);
  void ImportDictionaryFile(const Path& origin, const Path& file);

  // to_other_systems.cpp
  void ConvertToOtherSystem();
  void ExportNotes();
  void ExportToTrellis();
  void ExportTranscriptFile(const Path& file);
  bool ExportAsText(const Path& file, const Path& target);
  bool ExportDictionaryFile(const Path& file);

  /// Asks before it replaces notes that are there. False when the user wants to stop altogether.
  bool ConvertNotes(const Path& file, const Path& target, int system);
  Path InJobFolder(const Path& file, std::string_view extension) const;
  LayoutId layout() const;

  ConversionChoices choices_;
  CUserSet& user_;
  ConversionLinks links_;
  ExportNotice notice_;
  std::vector<std::string> ebook_texts_;
};

}  // namespace quorvex
