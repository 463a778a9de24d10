#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

#include "document/model/air_marks.h"
#include "document/model/coded_text.h"
#include "document/model/document_links.h"
#include "document/model/paragraph_content.h"
#include "document/model/stroke_units.h"
#include "document/model/text_place.h"
#include "document/pages/paragraph_layout.h"

namespace quorvex {

class CEngDoc;

/// The parts of a paragraph. Each of them is marked as changed and sent to peers by itself.
enum ParagraphPart : std::uint8_t {
  kAttributesPart = 1,
  kTextPart = 2,
  kUnitsPart = 4,
  kAllParts = 7,
};

/// Reads a property string, as `BuildPropertyString` makes it. What it doesn't name stays.
ParagraphAttributes ReadPropertyString(std::u16string_view properties, ParagraphAttributes result);

/// How an edit has moved text. It is recorded so that positions can move back when the edit is
/// undone.
struct TextMove {
  enum Kind { kInserted, kErased, kCarriedOver };

  Kind kind;
  int paragraph;  ///< its id
  int index;
  int count = 0;  ///< of units that were inserted or erased
  int to = 0;     ///< for kCarriedOver: the paragraph in which all text from `index` on stands now
  int to_index = 0;  ///< where that text begins there
};

/// Hears of every change of the paragraphs that belong to it, whoever makes the change.
class ParagraphKeeper {
 public:
  virtual ChangeOrigin GetChangeOrigin() const = 0;
  /// The air mark for text that is written now.
  virtual AirMark GetAirMark() const = 0;
  /// Whether text behind all that is on air belongs to what was written off air.
  virtual bool EndsOffAir() const = 0;
  virtual void BeforeChange(const CParagraph& paragraph, ParagraphPart part) = 0;
  /// Returns the change's number, which becomes the paragraph's revision.
  virtual std::uint64_t AfterChange(const CParagraph& paragraph, ParagraphPart part) = 0;
  virtual void OnTextMoved(const TextMove& move) = 0;

 protected:
  ~ParagraphKeeper() = default;
};

/// One paragraph: its text with codes, its strokes and its attributes. Every function that changes
/// it marks it as changed, and keeps each place in its text on its character.
class CParagraph {
 public:
  static constexpr int kEverything = 0x7FFFFFFF;

  CParagraph(ParagraphKeeper& keeper, ParagraphContent content);
  ~CParagraph();
  CParagraph(const CParagraph&) = delete;
  CParagraph& operator=(const CParagraph&) = delete;

  int GetId() const { return id_; }
  CParagraph* Next() const { return next_; }
  CParagraph* Previous() const { return previous_; }
  int GetNextId() const { return next_ ? next_->id_ : 0; }
  int GetPreviousId() const { return previous_ ? previous_->id_ : 0; }
  /// Whether this paragraph stands earlier in the document than the other.
  bool IsBefore(const CParagraph& other) const { return order_ < other.order_; }

  ParagraphContent GetContent() const;
  /// Takes over everything but the id. Places keep their index, or move to the end if the text is
  /// shorter.
  void SetContent(const ParagraphContent& content);

  // Attributes ------------------------------------------------------------------------------------

  const ParagraphAttributes& attributes() const { return attributes_; }
  const ParagraphTime& GetTimeStamp() const { return attributes_.time; }
  int GetStrokes() const { return attributes_.strokes; }
  int GetFormat() const { return attributes_.format; }
  int GetLabel() const { return attributes_.label; }
  int GetFont() const { return attributes_.font; }
  int GetLabelFont() const { return attributes_.label_font; }
  int GetSpacing() const { return attributes_.spacing == 0 ? 1 : attributes_.spacing; }
  bool IsPrintCommand() const { return attributes_.print_command != 0; }

  void SetTimeStamp(const ParagraphTime& time);
  void SetStrokes(int strokes);
  void SetFormat(int format);
  void SetLabel(int label);
  void SetFont(int font);
  void SetLabelFont(int font);
  void SetSpacing(int spacing);
  void SetPrintCommandFlag(bool on);
  void SetAttributes(const ParagraphAttributes& attributes);
  /// Copies all attributes except the time.
  void CopyAttributes(const CParagraph& other);

  // Text ------------------------------------------------------------------------------------------

  const CodedText& text() const { return text_; }
  const std::u16string& GetText() const { return text_.units(); }
  int GetTextLength() const { return text_.size(); }
  char16_t GetCharAt(int index) const { return text_.At(index); }
  /// The text without codes.
  std::u16string GetPlainText(int from = 0, int to = kEverything) const;

  /// Inserts text. Places at the index or behind it move on with their characters; a place at -1
  /// stays.
  void InsertText(std::u16string_view text, int index);
  void EraseText(int index, int count);
  /// Replaces one character.
  void SetCharAt(int index, char16_t character);
  /// Replaces all of the text. Places keep their index, or move to the end if the text is shorter.
  void SetText(std::u16string_view text);
  /// Moves all places from `index` on to another paragraph, which has got the text behind it. The
  /// character at `index` is at `to_index` there.
  void CarryPlaces(int index, CParagraph& to, int to_index);
  /// Moves places as if units had been erased and others inserted at the index. The text isn't
  /// changed.
  void ShiftPlaces(int index, int erased, int inserted);
  /// Moves all places to the same index of another paragraph.
  void SendPlaces(CParagraph& to, int to_index);

  RunAttributes GetRunAttributesAt(int index) const { return text_.RunAt(index, attributes_.font); }
  StrokeRange GetStrokeNumberAt(int index) const {
    return text_.StrokesAt(index, attributes_.strokes);
  }

  /// The air marks of the text, which tell what live readers have.
  const AirMarks& air() const { return air_; }
  /// Marks the paragraph as begun, so that live readers get its label even before there is text.
  void BeginOnAir(int switchings = 0) { air_.Begin(switchings); }
  /// To be called when the reporter has sent text to viewers by hand.
  bool PutOnAir(const std::function<bool(int index)>& is_sent) {
    return air_.PutOnAir(GetText(), is_sent);
  }
  void SetAirMarks(AirMarks marks) { air_ = std::move(marks); }
  /// For a label that comes from another paragraph. kUnknown: it is new, and goes with the text.
  void SetLabelAirMark(AirMark mark);
  void EndAirLines(int from = 0, int end = kEverything) { air_.EndLines(from, end); }
  /// To be called when text has moved elsewhere: what comes in its place doesn't replace it.
  void EndAirEdit() { air_.EndEdit(); }
  /// To be called before the words of a stretch change places.
  void BeginWordMoves(int from, int to) { air_.BeginMoves(text_, from, to, keeper_.GetAirMark()); }
  /// Gives characters the air marks that they had before they came here, by their indexes.
  void KeepAirMarks(const std::map<int, AirMark>& marks);
  /// Gives text that was moved here or restored the air marks that it had before.
  void TakeAirMarks(const AirMarks& marks, int from, int count, int to) {
    air_.Take(marks, from, count, to);
  }
  /// Gives new text the air marks of what it replaces, and the places that began a text there. To
  /// be called when the new text is in and the old one isn't erased yet.
  void PassOn(int old, int old_end, int by, int by_end);

  // Strokes ---------------------------------------------------------------------------------------

  const StrokeUnits& units() const { return units_; }
  int GetUnitCount() const { return units_.size(); }
  /// The number of strokes that count, without those that were deleted.
  int CountEntries() const { return units_.counted(); }
  int FindEntryStart(int stroke) const { return units_.FindStroke(stroke); }
  /// The unit at this index; an empty one if there is none.
  ParagraphUnit GetUnit(int index) const;
  ParagraphUnit GetStrokeUnit(int stroke) const { return GetUnit(FindEntryStart(stroke)); }

  /// The stroke whose time is that of the text at the index; -1 if it is the paragraph's own time.
  int FindTimedStroke(int index) const;

  void AppendUnit(const ParagraphUnit& unit);
  void SetUnit(int index, const ParagraphUnit& unit);
  void SetStrokeUnit(int stroke, const ParagraphUnit& unit) {
    SetUnit(FindEntryStart(stroke), unit);
  }
  /// Replaces the unit at place `k` from the end; 1 is the last one.
  void SetUnitFromEnd(int k, const ParagraphUnit& unit) { SetUnit(GetUnitCount() - k, unit); }
  /// Removes the strokes from this number on. From 0 on, uncounted units in front are removed too.
  void RemoveUnitsFrom(int stroke);
  void AppendUnits(const std::vector<ParagraphUnit>& units);
  void AppendUnitsFrom(const CParagraph& other, int stroke);

  // Saving and sharing ----------------------------------------------------------------------------

  /// A number that is different after every change. Undo restores the earlier one.
  std::uint64_t revision() const { return revision_; }

  /// The attributes as sessions send them: "t0/e0/p0/f3/l2/s2/c0/b0/n1".
  std::u16string BuildPropertyString() const;
  void ApplyPropertyString(std::u16string_view properties) {
    SetAttributes(ReadPropertyString(properties, attributes_));
  }
  /// A hash of the attributes and of the text as it was last sent. Never 0.
  std::uint32_t GetTextHash() const;
  std::uint32_t GetUnitsHash() const;
  std::string GetUnitBytes(int first = 0, int count = -1) const;
  void AppendUnitBytes(std::string_view bytes);

  /// Marks parts as known to all peers in their present state. With kTextPart, the present text
  /// counts as sent.
  void SetFlags(int parts);
  bool TestFlags(int parts) const { return (sent_ & parts) != 0; }
  const std::u16string& GetSentText() const { return sent_text_; }
  void SetSentText(std::u16string text);
  void TakeSentSnapshot() { SetSentText(GetText()); }
  /// The stretch of text that has changed since it was last sent, with up to five units on each
  /// side.
  struct ChangedSpan {
    int index = 0;
    std::u16string sent;
    std::u16string now;
  };
  ChangedSpan GetChangedSpan() const;

 private:
  friend class ParagraphChain;  // for links, order and id
  friend class Pagination;      // for the layout
  friend class TextPlace;
  friend class UndoRecorder;  // for the revision

  template <typename Value>
  void Set(Value ParagraphAttributes::*field, Value value, int text_from);
  /// Makes a change. All changes go through this function, which tells the keeper before and after
  /// and notes which part the peers lack.
  template <typename Edit>
  void Change(ParagraphPart part, int text_from, Edit edit);
  void ReplaceUnits(int index, int count, const ParagraphUnit* units, int new_count);
  bool IsAmongTextOffAir(int from, int to) const;
  void MarkForAir(int index, int erased, std::u16string_view inserted);
  bool TakesAlong(const TextPlace& place, int index) const;

  ParagraphKeeper& keeper_;
  int id_;
  CParagraph* next_ = nullptr;
  CParagraph* previous_ = nullptr;
  std::uint64_t order_ = 0;

  ParagraphAttributes attributes_;
  CodedText text_;
  AirMarks air_;
  StrokeUnits units_;

  TextPlace* places_ = nullptr;
  mutable ParagraphLayout layout_;

  std::uint64_t revision_ = 0;
  std::uint8_t sent_ = kAllParts;
  std::u16string sent_text_;
};

/// A hash of bytes, such as those of stroke units. The peers of a shared session compare it.
std::uint32_t HashBytes(std::string_view bytes);

}  // namespace quorvex
