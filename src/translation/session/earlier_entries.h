#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "document/eng_doc.h"
#include "document/notes/begun_paragraph.h"
#include "document/notes/included_texts.h"
#include "translation/session/entry_finder.h"

namespace quorvex {

class BegunParagraphs;
class CDixDoc;
class ChosenTexts;
struct TranslatedEntry;

/// Behind which strokes an entry goes on in the transcript, by their identity. There may be a pause
/// that only a global has reached over.
std::set<std::string> ListStrokesWithinEntries(const CEngDoc& transcript);

/// The entries that have written a transcript, and the delete strokes and macros of `main`, if
/// there is one.
class EarlierEntries {
 public:
  /// `paragraphs` and `chosen` are those of the transcript.
  EarlierEntries(const CEngDoc& transcript, const BegunParagraphs& paragraphs,
                 const ChosenTexts& chosen, CDixDoc* main);

  /// Whether somebody has decided who is meant by the strokes that begin the paragraph.
  bool WereDecided(const BegunParagraph& paragraph) const;
  /// Puts them into a dictionary. Of several that the same strokes have had in the course of the
  /// day it is the last one.
  void Store(CDixDoc& dictionary) const;
  /// What has written each place, by the identity of its first stroke. Without a text it is steno.
  /// Of a conflict it is the text that somebody has chosen.
  const std::map<std::string, DixEntry>& written() const { return written_; }
  /// See `BegunParagraphs::SetMissing`.
  const std::map<std::string, BeginningEntry>& missing() const { return missing_; }
  /// The stored texts that they have put in.
  std::shared_ptr<const IncludedTexts> included() const { return included_; }

 private:
  /// Where some strokes have written something.
  struct Place {
    std::string stroke;  ///< the identity of the first one
    std::string keys;
    const DixEntry* entry = nullptr;  ///< null where steno stands that no entry tells of
    bool is_beginning = false;        ///< the entry begins a paragraph,
    bool has_begun = false;           ///< and there is one
  };

  void ReadKnown(const CEngDoc& transcript);
  void ReadFrom(const CEngDoc& transcript, CDixDoc& main);
  void ReadStrokes(const std::vector<ParagraphUnit>& strokes,
                   const std::vector<TranslatedEntry>& entries);
  void AddCommands(const CEngDoc& transcript, CDixDoc& main);
  void AddCommand(LayoutId layout, const std::string& key, CDixDoc& main);
  std::vector<Place> ReadWritten(const CEngDoc& transcript, const BegunParagraphs& paragraphs,
                                 const ChosenTexts& chosen);
  void FindMissing(const std::vector<Place>& places, CDixDoc* main);

  MeaningsOfStrokes entries_;
  MeaningsOfStrokes with_guesses_;  ///< and with what strokes were taken for that have none
  std::map<std::string, DixEntry> written_;
  std::map<std::string, BeginningEntry> missing_;
  std::shared_ptr<IncludedTexts> included_;
};

}  // namespace quorvex
