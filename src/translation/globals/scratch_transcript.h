#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "layout/layout_options.h"
#include "translation/globals/excerpt.h"
#include "translation/tran_info.h"

namespace quorvex {

/// One of the pieces that a transcript was written from.
struct WrittenPiece {
  enum Kind {
    kEntry,      ///< what strokes were translated to
    kText,       ///< text as it stands, with its codes
    kParagraph,  ///< a paragraph that begins as it does
  };

  Kind kind = kEntry;
  TranslatedEntry entry;  ///< for text, only its number of strokes counts
  Excerpt letters;        ///< of the text; for a paragraph, the mark that ends the one before
  int font_before = 0;    ///< letters that have it look like the text before them
  int font_behind = 0;    ///< the font of the text that follows
  Excerpt blanks_before;
  int font_before_blanks = 0;
  bool begins_paragraph = false;  ///< text that stands behind no other
  std::u16string blanks_behind;   ///< as they are: some keep words together
  ParagraphAttributes attributes;  ///< also of deleted words that others follow in the paragraph
  bool follows_empty_paragraph = false;
  bool follows_end = false;  ///< words with a mark of their own
  bool by_hand = false;      ///< no stroke has written it
  bool is_begun = false;     ///< the paragraph, by the entries behind this: somebody has changed it

  int CountStrokes() const { return kind == kParagraph ? attributes.strokes : entry.strokes; }
};

/// What commands switch on for all later words.
struct WritingModes {
  CapitalsMode capitals = CapitalsMode::kNormal;
  bool redact = false;

  bool operator==(const WritingModes&) const = default;
};

/// Where the last word before an index ends, behind the codes that end its font. The blanks there
/// belong to the next word.
int FindWordEnd(const CodedText& text, int index);

/// A piece of a transcript, written once more by the output stage where nobody sees it: to learn
/// how words would read with others around them. Nothing is sent, counted, played or run.
class ScratchTranscript {
 public:
  /// Begins behind the last word before a place, in the state in which a session stood there.
  /// Without one it knows as much of what was written before as the transcript shows.
  ScratchTranscript(CEngDoc& document, CParagraph* paragraph, int index, WritingModes modes,
                    const TranState* state = nullptr);
  /// Goes on exactly as a session would, with all that it holds back.
  explicit ScratchTranscript(CTranInfo& session);
  ~ScratchTranscript();
  ScratchTranscript(const ScratchTranscript&) = delete;
  ScratchTranscript& operator=(const ScratchTranscript&) = delete;

  /// Gives the first paragraph the format that it has before anybody speaks.
  void BeginAnew();
  /// Puts strokes on record, as has to be done before they are translated.
  void AddStrokes(const std::vector<ParagraphUnit>& strokes);
  /// The next entries are written with this mark.
  void SetAirMark(AirMark mark) { scratch_.TakeAirMark(mark); }
  void Write(const WrittenPiece& piece);
  void Flush() { stage_->Flush(); }
  /// Puts in what ends the testimony. The next session takes that out again and goes on as before
  /// it, so the state and the entries are those of then.
  void WriteClosingBlock(const TranslatedEntry& block);
  /// To be called at the end: deleted words that open the transcript stand before the stroke that
  /// begins its paragraph. A session would take them for a mark, which begins it, too.
  void PartDeletedWords();

  /// Writes what is held back. Returns what the session's text would become that differs from it
  /// now.
  PendingText FinishPendingText();

  /// What all entries did; nothing when text was put in that none of them has written.
  std::vector<EntryHistory::KeptEntry> GetEntries() const;

  /// What was written here.
  Excerpt Read() const;
  /// Whether the word before the place has changed too, as "jury" does for an "s".
  bool HasChangedContext() const;
  /// See `ReadLiveEnd`.
  std::u16string ReadEnd() const;
  const CEngDoc& document() const { return scratch_; }
  TranState& EditState() { return stage_->EditState(); }
  const TranState& state() const { return before_block_ ? before_block_->state : stage_->state(); }

 private:
  void TakeHeader(const CEngDoc& document);
  std::u16string GetPlacedLabel(const CParagraph& paragraph) const;
  void BeginLike(const CEngDoc& document);
  void GoOnIn(const CParagraph* paragraph, const TranState& state);
  void ReadState(CEngDoc& document, CParagraph& paragraph, int index);
  void ReadLastWord(std::u16string_view blanks);
  void WriteLetters(const Excerpt& letters, int font_before, int font_behind);
  bool HasPeriodOf(const Excerpt& letters) const;
  void WriteAsItStands(const WrittenPiece& piece);
  void RemoveDeletedSpeaker();
  Excerpt ReadMarkBefore(const WrittenPiece& piece) const;
  void BeginAsItDoes(const WrittenPiece& piece);

  /// There is nobody to ask or tell.
  struct Host final : TranslationHost {
    bool MayCapitalizeTypedText() const override { return false; }
  };

  struct End {
    TranState state;
    std::vector<EntryHistory::KeptEntry> entries;
    std::u16string text;
  };

  CEngDoc scratch_;
  std::u16string context_;       ///< text with codes that everything is written behind
  std::u16string text_before_;   ///< of a session's paragraph
  std::u16string label_before_;  ///< the label of that paragraph
  Host host_;
  CDocHandle at_;
  std::unique_ptr<TranslationAids> aids_;
  std::optional<CTranInfo> stage_;
  std::optional<End> before_block_;
  ParagraphAttributes behind_deleted_;  ///< of the words that follow deleted ones in a paragraph
  std::vector<int> first_deleted_;      ///< strokes of each deleted word that opens the transcript
  bool has_context_ = false;
  bool has_other_text_ = false;   ///< that no entry has written
  bool stands_as_it_did_ = true;  ///< no entry has written what was written last
  int start_ = 0;
};

/// The words that an entry writes within a sentence. One that does more than write words comes back
/// as it is.
std::string ReadAsWritten(CEngDoc& document, const std::string& entry);

}  // namespace quorvex
