#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "document/eng_doc.h"
#include "layout/layout_options.h"
#include "layout/print/index_sheets.h"
#include "layout/print/sheet.h"

namespace quorvex {

/// What of a transcript is printed, and how.
struct PrintJob {
  PrintSettings settings;
  std::string pages = "all";  ///< as PageInRange reads them
  std::string volumes = "all";
  bool two_sided = false;  ///< every copy then begins on a new piece of paper
};

/// Makes the settings those of an ordinary printout: what was chosen for the last one isn't carried
/// over to the next.
void ResetPrintDefaults(PrintSettings& settings);

/// The sheets of a printout, one after the other: a cover page, then for each copy the pages and
/// the word index. The run works on a copy of the transcript as it is at the start, so the
/// transcript never gets the printout's layout, and may go on growing meanwhile.
class PrintRun {
 public:
  /// The measurer has the fonts that PrintFonts chooses, and outlives the run.
  PrintRun(CEngDoc& document, CUserSet& user, PrintJob job, const TextMeasurer& measurer);
  ~PrintRun();

  /// Whether the transcript has none of the pages that were asked for. Then there is no sheet at
  /// all.
  bool IsEmpty() const { return chosen_.empty(); }
  /// Whether it has all the text of the transcript.
  bool IsWhole() const { return is_whole_ && job_.settings.multi_print != kPrintIndexOnly; }
  /// The next sheet; none after the last.
  std::optional<Sheet> NextSheet();

  /// Pages of the transcript in all copies, and how many of them have been laid out.
  std::int64_t page_count() const { return std::ssize(chosen_) * copies_; }
  std::int64_t pages_done() const { return pages_done_; }
  /// The run's own copy, which the sheets refer to.
  CEngDoc& document() { return *document_; }

 private:
  enum class Phase { kCover, kPages, kIndex, kEndOfCopy, kDone };

  void ChoosePages();
  void BeginPrintRun();
  void BeginIndex();
  Page LayOut(const TextPosition& start, const LayoutOptions& options);
  Page TakePage();
  void ReadRunningLines(const TextPosition& start);
  SheetStyle GetStyle() const;
  std::optional<Sheet> Step();
  Sheet MakePagesSheet();
  Sheet MakeIndexSheet();
  std::optional<Sheet> EndCopy();
  Sheet MakeBlankSheet() const;

  PrintJob job_;
  const TextMeasurer& measurer_;
  std::unique_ptr<CEngDoc> document_;
  LayoutOptions options_;
  int copies_;
  std::vector<TextPosition> chosen_;  ///< where the pages to print begin
  bool is_whole_ = true;              ///< these are all pages
  PagePosition last_page_;            ///< of the transcript

  Phase phase_ = Phase::kPages;
  int copies_done_ = 0;
  int sheets_done_ = 0;
  std::int64_t pages_done_ = 0;
  std::size_t next_page_ = 0;
  SheetFields fields_;
  IndexSheets index_;
};

}  // namespace quorvex
