#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

class CEngDoc;

/// Which saves a transcript's text has come from, as its files keep them: for each time that it was
/// open, the first one and the last. By that, two copies tell which of them goes on from the other,
/// or whether somebody has worked in both.
class SaveHistory {
 public:
  explicit SaveHistory(std::u16string_view text);
  explicit SaveHistory(const CEngDoc& transcript);

  /// Earlier versions of the program kept none.
  bool IsKnown() const { return !openings_.empty(); }
  /// Whether this text has all that was done up to the last save of another one. Also if nobody can
  /// tell any more.
  bool Includes(const SaveHistory& other) const;

  /// Whether both texts were saved while the transcript was open once. Also if nobody knows.
  bool IsOfSameOpening(const SaveHistory& other) const;

  /// Adds a save of the opening that began with `first`, which may be this one.
  void Add(int first, int save);
  /// Adds all that has led to another text, since its differences are settled.
  void Add(const SaveHistory& other);
  void KeepIn(CEngDoc& transcript) const;

 private:
  struct Opening {
    int first = 0;
    int last = 0;
  };

  std::vector<Opening> openings_;  ///< the latest is the last one
};

}  // namespace quorvex
