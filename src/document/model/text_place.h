#pragma once

namespace quorvex {

class CParagraph;

/// A place in a paragraph's text. The paragraph has a list of all places in its text and moves each
/// with its character, so an edit only concerns the places of one paragraph. A place at the end has
/// no character; it moves behind text that is written there, unless it is told to stay.
class TextPlace {
 public:
  ~TextPlace() { Leave(); }

  CParagraph* paragraph() const { return paragraph_; }
  int index() const { return index_; }
  void SetIndex(int index) { index_ = index; }
  bool stays_at_end() const { return stays_at_end_; }
  void SetStaysAtEnd(bool stays) { stays_at_end_ = stays; }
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
  TextPlace* next_ = nullptr;  // next place in the same paragraph
  TextPlace* previous_ = nullptr;
};

}  // namespace quorvex
