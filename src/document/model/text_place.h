#pragma once

namespace quorvex {

class CParagraph;

/// A place in a paragraph's text. The paragraph has a list of all places in its text and moves each
/// with its character, so an edit only concerns the places of one paragraph. A place at the end has
/// no character; it moves behind text that is written there, unless it is told to stay. Where its
/// character is erased, it moves to the next one, or to the one before if it ends a text.
class TextPlace {
 public:
  ~TextPlace() { Leave(); }

  CParagraph* paragraph() const { return paragraph_; }
  int index() const { return index_; }
  void SetIndex(int index) {
    index_ = index;
    takes_next_ = false;
  }
  bool stays_at_end() const { return stays_at_end_; }
  void SetStaysAtEnd(bool stays) { stays_at_end_ = stays; }
  /// For the last character of a text, to which also belongs what takes the place of its end.
  void SetEndsText(bool ends) { ends_text_ = ends; }
  /// The same for the first character of a text and its beginning.
  void SetBeginsText(bool begins) { begins_text_ = begins; }
  void MoveTo(CParagraph& paragraph, int index);

 protected:
  TextPlace() = default;
  TextPlace(const TextPlace&) = delete;
  TextPlace& operator=(const TextPlace&) = delete;

 private:
  friend class CParagraph;

  void Leave();

  CParagraph* paragraph_ = nullptr;  // null after the document was destroyed
  int index_ = 0;
  bool stays_at_end_ = false;
  bool ends_text_ = false;
  bool begins_text_ = false;
  bool takes_next_ = false;  // its character was erased, and another one may take the place of that
  TextPlace* next_ = nullptr;  // next place in the same paragraph
  TextPlace* previous_ = nullptr;
};

}  // namespace quorvex
