#pragma once

namespace quorvex {

class CParagraph;

/// A place in a paragraph's text. The paragraph knows every place in its text and moves it with the
/// character it stands on, so an edit touches the places of one paragraph and no others. At the
/// paragraph's end there is no character: what is written there takes a place along, unless it is
/// one that stays.
class TextPlace {
 public:
  ~TextPlace() { Leave(); }

  CParagraph* paragraph() const { return paragraph_; }
  int index() const { return index_; }
  void SetIndex(int index) { index_ = index; }
  void MoveTo(CParagraph& paragraph, int index);

 protected:
  TextPlace() = default;
  TextPlace(const TextPlace&) = delete;
  TextPlace& operator=(const TextPlace&) = delete;

  void StayAtEnd() { stays_at_end_ = true; }

 private:
  friend class CParagraph;

  void Leave();

  CParagraph* paragraph_ = nullptr;  // none once the document is gone
  int index_ = 0;
  bool stays_at_end_ = false;
  TextPlace* next_ = nullptr;  // in the same paragraph
  TextPlace* previous_ = nullptr;
};

}  // namespace quorvex
