#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "editor/edit_session.h"

namespace quorvex {

class CParagraph;
class Parting;

/// Everybody whom a transcript knows, at one time.
struct SpeakerLists {
  explicit SpeakerLists(const TranscriptHeader& header)
      : speakers(header.speakers), former(header.former_speakers) {}

  std::vector<SpeakerEntry> speakers;
  std::vector<SpeakerEntry> former;
};

/// Gives a speaker another name. What is written for him from now on has it in any case. The same
/// step of Undo restores the labels and the name.
class SpeakerRenaming {
 public:
  /// Of several speakers with the old name only the one in this row of the list is meant, and the
  /// strokes tell which labels are his; -1 for all of them.
  SpeakerRenaming(std::u16string_view old_name, std::u16string_view new_name, int row = -1);
  SpeakerRenaming(std::string_view old_name, std::string_view new_name);

  /// Changes the list of labels, which affects every paragraph. This is one undo step.
  void RenameAll(CEngDoc& document) const;
  /// Changes the paragraphs from that of `at` on.
  void RenameFrom(CDocHandle at) const;
  /// What "from this point forward" means. Behind the last word that is what will be written: the
  /// last paragraph has been said by whoever had the old name until now.
  void RenameForward(const CDocHandle& at) const;
  /// Leaves all labels as they are.
  void RenameWhatFollows(CEngDoc& document) const;

  /// Changes the paragraphs that begin before `end`. He had the new name only there.
  void RenameBetween(const CDocHandle& at, const CDocHandle& end) const;
  /// Somebody else has spoken in these. The speaker keeps his name.
  void CorrectLabels(const CDocHandle& at, const CDocHandle& end) const;

 private:
  Parting RenameInList(CEngDoc& document, int strokes) const;
  void CorrectList(const CDocHandle& at, const CDocHandle& end) const;
  void CorrectLabels(CDocHandle at, const CDocHandle* end,
                     const std::function<bool(const CParagraph&)>& is_meant) const;
  void CorrectHisLabels(const CDocHandle& at, const Parting& parting) const;
  void TakeBack(CEngDoc& document, const SpeakerLists& was, int strokes) const;
  void TakeBackFormer(CEngDoc& document, const std::vector<SpeakerEntry>& was) const;

  std::u16string old_name_;
  std::u16string new_name_;
  int row_;
};

/// Asks whether somebody in a transcript keeps his name, though dictionaries now have another one
/// for the same `key`: strokes, or a general name. The old one may have been wrong, or the
/// dictionary is a colleague's, who has other people there.
bool KeepsName(const std::string& name, const std::string& other, const std::string& key);

/// Puts somebody's name above a single paragraph. It is her work, which notes that are translated
/// again keep; the list of speakers doesn't change.
void NameSpeaker(CDocHandle& at, const std::u16string& name);

}  // namespace quorvex
