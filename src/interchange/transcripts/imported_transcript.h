#pragma once

#include <optional>
#include <string>
#include <vector>

#include "document/editing/insert_document.h"
#include "document/eng_doc.h"

namespace quorvex {

/// What a reader makes of a file, before any of it is in a transcript. Readers add to the last
/// paragraph; there is one as soon as they ask for it.
class ImportedTranscript {
 public:
  /// Formats and fonts are those of the transcript that the text is meant for.
  explicit ImportedTranscript(TranscriptHeader header) : header_(std::move(header)) {}
  /// Takes over what a reader has made in a transcript of its own.
  ImportedTranscript(TranscriptHeader header, std::vector<ParagraphContent> paragraphs)
      : header_(std::move(header)), paragraphs_(std::move(paragraphs)) {}

  const TranscriptHeader& header() const { return header_; }
  const std::vector<ParagraphContent>& paragraphs() const { return paragraphs_; }
  /// Whether there is more than blanks and empty paragraphs.
  bool HasContent() const;

  void BeginParagraph(int format);
  /// Adds a print command behind the last paragraph, or puts one in front of it.
  void AddPrintCommand(int command, int argument, std::u16string_view text = {});
  void PutPrintCommandInFront(int command, int argument);
  /// Drops the last paragraph when it has neither text nor strokes, and no label.
  void DropLastIfEmpty();
  /// Drops an empty first paragraph, for files that put a break in front of every paragraph.
  void DropEmptyStart();

  ParagraphAttributes& attributes() { return Last().attributes; }
  ParagraphAttributes* previous_attributes();
  const PghFormatData& format();
  bool HasText() const { return has_text_; }
  /// Whether there is a last paragraph, with neither text nor strokes.
  bool IsLastEmpty() const {
    return !paragraphs_.empty() && !has_text_ && paragraphs_.back().units.empty();
  }

  /// Gives the last paragraph a format, with its spacing and label. A number that there isn't
  /// counts as format 0.
  void SetFormat(int format);
  void SetLabel(std::u16string_view label);
  void SetFont(const FontEntry& font);
  void AddText(std::u16string_view text, int type = kPlainText);
  /// The strokes of the translation that follows or, in an empty paragraph, those that began it.
  void AddStrokes(const std::vector<ParagraphUnit>& strokes, bool began_paragraph);

  /// Inserts all of it. Afterwards the position stands behind what was inserted.
  void InsertAt(CDocHandle& at, InsertOptions options) const;

  // What a file says about the whole transcript
  std::vector<int> tab_stops;  ///< of the format Fixed, in twips
  std::optional<int> pages;
  bool stopped_short = false;

 private:
  ParagraphContent& Last();

  TranscriptHeader header_;
  std::vector<ParagraphContent> paragraphs_;
  int type_ = kPlainText;  ///< at the end of the last paragraph
  bool has_text_ = false;
};

}  // namespace quorvex
