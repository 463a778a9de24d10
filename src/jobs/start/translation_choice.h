#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "translation/session/session_start.h"

namespace quorvex {

class CUserSet;

/// What to translate, into which transcript, and how.
struct TranslationChoice {
  TranslationMode mode = TranslationMode::kTranAndEdit;
  bool one_button = false;
  bool is_named_by_time = false;  ///< or by the date, so a start may be to begin a new job
  bool is_interrupted = false;    ///< with one button: the last job, which a crash has cut off
  std::filesystem::path notes;
  bool has_own_notes = false;   ///< the user has chosen them for this translation
  bool are_notes_open = false;  ///< in a window of their own, from which the user has come
  std::filesystem::path text;
  std::vector<JobDictionaryRef> dictionaries;
  bool has_own_dictionaries = false;  ///< the user has chosen them for this translation
  bool initial_block_again = false;   ///< inserts it even if the transcript has text already
  bool enable_output = true;
  /// What the user wants in a job that goes on off the record, if he was asked.
  std::optional<bool> sends_output;
  bool share = false;
};

/// The dictionaries of a new job: the user's master dictionary or one that belongs to the job, and
/// then the rest of the user's list.
std::vector<JobDictionaryRef> DefaultJobDictionaries(CUserSet& user,
                                                     const std::filesystem::path& text);

/// Those that a transcript has been given. None if it doesn't exist yet.
std::vector<JobDictionaryRef> ReadJobDictionaries(const std::filesystem::path& text);

/// The dictionaries for a transcript. It may exist already; a new one into which `notes` are
/// translated also has those of their own job, or it would say something else.
std::vector<JobDictionaryRef> ChooseJobDictionaries(CUserSet& user,
                                                    const std::filesystem::path& text,
                                                    const std::filesystem::path& notes);
/// A job that goes on or is translated again keeps its `own` list: with the order, the switches,
/// and what it has in place of the user's. What the user has listed since comes behind.
std::vector<JobDictionaryRef> MergeJobDictionaries(const std::vector<JobDictionaryRef>& user,
                                                   std::vector<JobDictionaryRef> own);

/// Adds the `others` that `listed` lacks, or only names them, without their `use`.
void ListOthers(std::vector<JobDictionaryRef>& listed, const std::vector<JobDictionaryRef>& others,
                bool use);

/// The choices for realtime with one button: a new job, named after the present time.
TranslationChoice OneButtonChoice(CUserSet& user);
/// The same for the user's last job if a crash has cut that off just now. None if it hasn't.
std::optional<TranslationChoice> ChooseInterrupted(CUserSet& user);

/// Whether this computer lacks a dictionary that the transcript lists there. The first one is made
/// when the job has its first definition.
bool IsMissing(const JobDictionaryRef& dictionary, int place, const std::filesystem::path& text);
/// The dictionaries as text, one in each line: "Main: Smith", "Job: Jones", "1: <Medical>",
/// "2: Names (not here)".
std::string DescribeDictionaries(const CUserSet& user, const TranslationChoice& choice);
/// The user's writer and its connection: "Stentura 8000, COM1 9600".
std::string DescribeWriter(const CUserSet& user);
/// The first realtime output and its destination; empty if there are no outputs.
std::string DescribeOutput(const CUserSet& user);

}  // namespace quorvex
