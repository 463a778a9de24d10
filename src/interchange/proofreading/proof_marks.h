#pragma once

#include <map>
#include <string>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// A line as a proofreader has it before him. Offsets count the paragraph's text without its codes.
struct ProofLine {
  CParagraph* paragraph = nullptr;
  int index = 0;  ///< with the codes
  int start = 0;
  int end = 0;
  int page = 0;   ///< as printed
  int sheet = 0;  ///< from the document's start
  int number = 0;
  std::int32_t time = 0;  ///< of its first character, in milliseconds since midnight
};

/// What a proofreader has found. All places are looked up while the transcript is as he read it;
/// then Apply changes it.
class ProofMarks {
 public:
  explicit ProofMarks(CEngDoc& document);

  /// The transcript's lines, without those of print commands, headers and footers.
  const std::vector<ProofLine>& lines() const { return lines_; }
  /// The place in lines() of the line with these numbers. When there is none, that of the next
  /// line, or else of the last. There must be lines.
  std::size_t FindLine(int page, int number) const;
  /// The same on a known sheet, where several sheets have the page's number.
  std::size_t FindLineOnSheet(int sheet, int page, int number) const;
  /// The places of all lines with these numbers: volumes may count their pages anew.
  std::vector<std::size_t> FindLines(int page, int number) const;
  /// The paragraph's text without its codes. Tabs and locked spaces are blanks.
  static std::u16string TextOf(const CParagraph& paragraph);

  void AddPassage(const ProofLine& line, int start, int end);
  void AddComment(const ProofLine& line, std::u16string remark);
  /// Passages become edit text, but what is redacted stays so. A comment goes in front of its
  /// paragraph. Returns how many of both there were.
  int Apply();

 private:
  struct Passage {
    CParagraph* paragraph;
    int start;
    int end;
  };

  CEngDoc& document_;
  std::vector<ProofLine> lines_;
  std::multimap<std::pair<int, int>, std::size_t> by_place_;  ///< page and number
  std::multimap<std::pair<int, int>, std::size_t> by_sheet_;
  std::vector<Passage> passages_;
  std::vector<std::pair<CDocHandle, std::u16string>> comments_;
};

}  // namespace quorvex
