#pragma once

#include <map>
#include <string>
#include <vector>

#include "document/model/doc_handle.h"
#include "layout/layout_options.h"

namespace quorvex {

/// Remembers during an export what its readers will miss, and tells the user once at the end,
/// however many files were made: redacted words that were left out, an index that no longer fits
/// the text, blanks and job variables that nobody has filled in, headers that mark pages as
/// confidential or as a draft, and letters for which plain text has only "?". An automatic index is
/// text of its own, which stays as it was when the testimony changes. Also tells of redacted words
/// that readers will see since a colleague's transcript shows them.
class ExportNotice {
 public:
  void Add(CEngDoc& document);
  void Add(const CDocHandle& start, const CDocHandle& end);
  /// What only pages of this look lack.
  void AddPages(CEngDoc& document, const LayoutOptions& look);
  /// As AddPages, with the headings and the cover page of condensed sheets.
  void AddPrintout(CEngDoc& document, const PrintSettings& settings);
  void AddCover(const CEngDoc& document);
  /// Comments were written for nobody else, and only drafts have them.
  void AddComments(const CEngDoc& document);
  void Tell();
  /// To be called before the files are handed on: tells what is wrong with them, and asks whether
  /// they are to go all the same.
  bool MayGoOut();

  std::u16string lost_letters;  ///< for those who write plain text

 private:
  void AddShown(const CDocHandle& start, const CDocHandle& end);
  void AddFields(std::u16string_view text, const CEngDoc& document);
  void AddFault(int alert, const CEngDoc& document);
  void TellFaults();

  bool has_left_out_ = false;
  bool has_index_ = false;
  std::map<int, std::vector<std::string>> faults_;  ///< names of transcripts, by the alert
};

}  // namespace quorvex
