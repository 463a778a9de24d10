#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "document/model/air_marks.h"
#include "document/model/coded_text.h"
#include "document/model/document_links.h"
#include "document/model/paragraph_content.h"
#include "document/model/stroke_units.h"
#include "document/model/text_place.h"
#include "document/pages/paragraph_layout.h"

namespace quorvex {

class CEngDoc;

/// The parts of a paragraph that change and travel to peers apart from each other.
enum ParagraphPart : std::uint8_t {
  kAttributesPart = 1,
  kTextPart = 2,
  kUnitsPart = 4,
  kAllParts = 7,
};

/// How text moved, so that places can move back when an edit is undone.
struct TextMove {
  enum Kind { kInserted, kErased, kCarriedOver };

  Kind kind;
  int paragraph;  ///< id
  int index;
  int count = 0;     ///< units inserted or erased
  int to = 0;        ///< carried over: everything from `index` on now stands in this paragraph ...
  int to_index = 0;  ///< ... from this index on
};

/// Hears of every change of the paragraphs that belong to it, whoever makes the change.
class ParagraphKeeper {
 public:
  virtual ChangeOrigin GetChangeOrigin() const = 0;
  /// The mark of text that is written now.
  virtual AirMark GetAirMark() const = 0;
  virtual void BeforeChange(const CParagraph& paragraph, ParagraphPart part) = 0;
  /// Returns the number of the change.
  virtual std::uint64_t AfterChange(const CParagraph& paragraph, ParagraphPart part) = 0;
  virtual void OnTextMoved(const TextMove& move) = 0;

 protected:
  ~ParagraphKeeper() = default;
};

/// One paragraph: its text with codes, the strokes behind it and its attributes. Changing anything
/// marks the paragraph as changed and keeps every place in it on its character.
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
  /// Takes over everything but the id. Places keep their index as far as the text reaches.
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
  /// All but the time.
  void CopyAttributes(const CParagraph& other);

  // Text ------------------------------------------------------------------------------------------

  const CodedText& text() const { return text_; }
  const std::u16string& GetText() const { return text_.units(); }
  int GetTextLength() const { return text_.size(); }
  char16_t GetCharAt(int index) const { return text_.At(index); }
  /// The printable text: codes left out.
  std::u16string GetPlainText(int from = 0, int to = kEverything) const;

  /// Places at the index or behind it move on with their characters; one at -1 stays.
  void InsertText(std::u16string_view text, int index);
  void EraseText(int index, int count);
  /// Puts another character in the place of one.
  void SetCharAt(int index, char16_t character);
  /// Replaces all of the text. Places keep their index as far as the text reaches.
  void SetText(std::u16string_view text);
  /// Every place from the index on now belongs to the other paragraph, where its character stands
  /// as far behind `to_index` as it stood behind the index here.
  void CarryPlaces(int index, CParagraph& to, int to_index);
  /// Moves places as if units had been erased and inserted at the index.
  void ShiftPlaces(int index, int erased, int inserted);
  /// Moves all places to one index of another paragraph.
  void SendPlaces(CParagraph& to, int to_index);

  RunAttributes GetRunAttributesAt(int index) const { return text_.RunAt(index, attributes_.font); }
  StrokeRange GetStrokeNumberAt(int index) const {
    return text_.StrokesAt(index, attributes_.strokes);
  }

  /// Which text is for those who read along live.
  const AirMarks& air() const { return air_; }
  /// Lets those who read along have the paragraph's label, whatever follows.
  void BeginOnAir() { air_.Begin(); }
  /// Gives text that has moved here, or comes back, the marks that it had.
  void TakeAirMarks(const AirMarks& marks, int from, int count, int to) {
    air_.Take(marks, from, count, to);
  }
  /// Gives new text the marks of what it replaces. To be called when the new text is in and the old
  /// one isn't erased yet.
  void PassAirMarkOn(int old, int old_end, int by, int by_end) {
    air_.PassOn(text_, old, old_end, by, by_end);
  }

  // Strokes ---------------------------------------------------------------------------------------

  const StrokeUnits& units() const { return units_; }
  int GetUnitCount() const { return units_.size(); }
  /// The number of counted strokes.
  int CountEntries() const { return units_.counted(); }
  int FindEntryStart(int stroke) const { return units_.FindStroke(stroke); }
  /// An empty unit outside.
  ParagraphUnit GetUnit(int index) const;
  ParagraphUnit GetStrokeUnit(int stroke) const { return GetUnit(FindEntryStart(stroke)); }

  /// The stroke that tells when the text at the index was written; -1 where the paragraph's own
  /// time does.
  int FindTimedStroke(int index) const;

  void AppendUnit(const ParagraphUnit& unit);
  void SetUnit(int index, const ParagraphUnit& unit);
  void SetStrokeUnit(int stroke, const ParagraphUnit& unit) {
    SetUnit(FindEntryStart(stroke), unit);
  }
  /// 1 is the last unit.
  void SetUnitFromEnd(int k, const ParagraphUnit& unit) { SetUnit(GetUnitCount() - k, unit); }
  /// From a stroke on; from stroke 0 on is everything.
  void RemoveUnitsFrom(int stroke);
  void AppendUnitsFrom(const CParagraph& other, int stroke);

  // Saving and sharing ----------------------------------------------------------------------------

  /// Another number after every change; an undone change brings the old one back.
  std::uint64_t revision() const { return revision_; }

  /// The attributes as sessions send them: "t0/e0/p0/f3/l2/s2/c0/b0/n1".
  std::u16string BuildPropertyString() const;
  void ApplyPropertyString(std::u16string_view properties);
  /// Of the attributes and of the text as last sent. Never 0.
  std::uint32_t GetTextHash() const;
  std::uint32_t GetUnitsHash() const;
  std::string GetUnitBytes(int first = 0, int count = -1) const;
  void AppendUnitBytes(std::string_view bytes);

  /// The parts of which every peer has the present state. Setting the text's bit takes the text as
  /// sent.
  void SetFlags(int parts);
  bool TestFlags(int parts) const { return (sent_ & parts) != 0; }
  const std::u16string& GetSentText() const { return sent_text_; }
  void SetSentText(std::u16string text);
  void TakeSentSnapshot() { SetSentText(GetText()); }
  /// What has changed since the text was sent, with up to five units around it.
  struct ChangedSpan {
    int index = 0;
    std::u16string sent;
    std::u16string now;
  };
  ChangedSpan GetChangedSpan() const;

 private:
  friend class ParagraphChain;  // links, order and id
  friend class Pagination;      // layout
  friend class TextPlace;
  friend class UndoRecorder;  // revision

  template <typename Value>
  void Set(Value ParagraphAttributes::*field, Value value, int text_from);
  /// Every change goes through here: says so before and after, and notes what peers lack.
  template <typename Edit>
  void Change(ParagraphPart part, int text_from, Edit edit);
  void ReplaceUnits(int index, int count, const ParagraphUnit* units, int new_count);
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

/// The check value that peers of a shared session compute of bytes, such as those of stroke units.
std::uint32_t HashBytes(std::string_view bytes);

}  // namespace quorvex
