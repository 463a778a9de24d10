#pragma once

#include <functional>
#include <string>

#include "dictionary/dix_entry.h"
#include "document/eng_doc.h"
#include "translation/strokes/pending_strokes.h"

namespace quorvex {

class CDixDoc;

/// The entry that was found for the first of some strokes.
struct DictionaryMatch {
  std::string text;           ///< empty: no entry
  std::string conflict_data;  ///< the dictionary's AI data
  int strokes = 0;            ///< how many the entry covers
  bool longer = false;        ///< other entries begin with all of the strokes and go on
};

/// Looks strokes up in the session's own dictionary, in those of the job and in the reporter's main
/// dictionary, which comes last among entries of the same length.
class DictionarySearch {
 public:
  /// The main dictionary is asked for each time: the user may exchange it while strokes come.
  DictionarySearch(CEngDoc& document, std::function<CDixDoc*()> find_main);

  /// The longest entry that the keys begin with. `committing`: it is about to be used.
  DictionaryMatch FindLongest(const std::string& keys, LayoutId layout, bool committing) const;
  /// The same when no more strokes will come: the longest run of strokes that is an entry by itself
  /// or can be composed of several.
  DictionaryMatch FindWithoutWaiting(std::string keys, LayoutId layout) const;

  /// Counts a use of the entry with these keys, if there is one. FindLongest counts by itself.
  void CountUse(const std::string& keys, LayoutId layout) const;

  /// What the reporter's own dictionary says of the keys alone.
  DictionaryMatch FindInMain(const std::string& keys, LayoutId layout) const;

  CDixDoc* main() const { return find_main_(); }
  PendingStrokes::DoubleDelete double_delete() const { return double_delete_; }

 private:
  CEngDoc& document_;
  const std::function<CDixDoc*()> find_main_;
  const PendingStrokes::DoubleDelete double_delete_;
};

/// A second look at a translation before it is written.
class ArdelisStep {
 public:
  virtual ~ArdelisStep() = default;
  /// `match` is what the dictionaries propose for the first pending strokes; text and length may be
  /// changed. False to wait for more strokes, which does not count when `flush` is set.
  virtual bool Consider(const PendingStrokes& pending, bool flush, DictionaryMatch& match) = 0;
};

}  // namespace quorvex
