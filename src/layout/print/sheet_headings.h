#pragma once

#include <array>
#include <ctime>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "document/eng_doc.h"
#include "layout/print/sheet.h"

namespace quorvex {

/// What fields such as {CASENUM} stand for.
using JobValues = std::map<std::u16string, std::u16string>;

/// The job variables. Those that the program's own headings name are there in every job, and empty
/// until somebody fills them in.
JobValues GetJobValues(const CEngDoc& document);
/// Fills in only the job's values, for texts that know no other fields.
std::u16string FillJobFields(std::u16string_view text, const JobValues& job);
bool HasEmptyJobField(std::u16string_view text, const JobValues& job);

/// What the fields in the headers and footers of a sheet stand for.
struct SheetFields {
  JobValues job;
  std::tm time{};                            ///< %d, %Y and the like
  std::vector<std::u16string> header_lines;  ///< %T1 to %T9, of the transcript's page
  std::vector<std::u16string> footer_lines;  ///< %F1 to %F9
  int sheet = 0;                             ///< %N
  int first_page = 0;                        ///< %G
  int last_page = 0;                         ///< %E
  std::u16string first_word;                 ///< %F
  std::u16string last_word;                  ///< %L
};

/// The header or footer of a sheet: those lines of the user's text that begin with a prefix such as
/// "H:", each with a left, a centred and a right part between "|".
class SheetHeading {
 public:
  SheetHeading(std::u16string_view text, std::u16string_view prefix, SheetFont font);

  int Height(const SheetWriter& writer) const;
  void Write(SheetWriter& writer, const SheetFields& fields, int left, int right, int top) const;

 private:
  std::vector<std::array<std::u16string, 3>> lines_;
  SheetFont font_;
};

}  // namespace quorvex
