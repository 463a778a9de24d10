#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "translation/session/session_start.h"

namespace quorvex {

class CUserSet;

/// What is to be translated into which transcript, and how.
struct TranslationChoice {
  TranslationMode mode = TranslationMode::kTranAndEdit;
  bool one_button = false;
  std::filesystem::path notes;
  std::filesystem::path text;
  std::vector<JobDictionaryRef> dictionaries;
  bool initial_block_again = false;  ///< also behind the text that is there
  bool enable_output = true;
  bool share = false;
};

/// The dictionaries that a new job uses: the user's master dictionary or one of the job's own, then
/// the rest of the user's list.
std::vector<JobDictionaryRef> DefaultJobDictionaries(CUserSet& user,
                                                     const std::filesystem::path& text);

/// A transcript that goes on keeps its dictionaries where the choice names none.
void MergeJobDictionaries(std::vector<JobDictionaryRef>& chosen,
                          const std::vector<JobDictionaryRef>& transcript);

/// A new job, named after the present time.
TranslationChoice OneButtonChoice(CUserSet& user);

/// "Main: Smith", "Job: Jones", "1: <Medical>", a line each.
std::string DescribeDictionaries(const CUserSet& user,
                                 const std::vector<JobDictionaryRef>& dictionaries);
/// The writer and where it is: "Stentura 8000, COM1 9600".
std::string DescribeWriter(const CUserSet& user);
/// The first realtime output and where it goes; empty without outputs.
std::string DescribeOutput(const CUserSet& user);

}  // namespace quorvex
