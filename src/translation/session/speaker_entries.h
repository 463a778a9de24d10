#pragma once

#include <functional>
#include <limits>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

class CDixDoc;
class CNoteDoc;

/// Gives the transcript's speakers the names that the job's dictionaries have for the strokes of
/// the main dictionary's general ones ("{S:PLAINTIFF}" becomes "{S:MS. JONES}"), writes them into
/// the job's first dictionary, and makes the entries of TEMPLATE.DIX for every one of them there.
/// `edit_speakers` is called while some speaker lacks a name; none to leave the user alone.
void LoadSpeakerEntries(CEngDoc& document, CDixDoc* main,
                        const std::function<void()>& edit_speakers = {});

/// While notes are translated again, speakers who were renamed from a place on get their later
/// names where these hold. Words that were missed and read in later have the names of their time,
/// though they stand behind the others.
class LaterNames {
 public:
  explicit LaterNames(CEngDoc& document) : document_(document) {}

  /// Finds the places at the start of a session. Whoever is renamed at one that the notes lack has
  /// his later name at once.
  void FindIn(const CNoteDoc& notes);
  /// To be called before text is written that has that many strokes of the notes in front of it.
  void PassStrokes(int count);
  /// To be called with each entry behind that, as the dictionary has it.
  void Hear(std::string_view entry);
  /// To be called when no notes follow.
  void PassAll() { PassStrokes(std::numeric_limits<int>::max()); }

 private:
  CEngDoc& document_;
  std::vector<int> order_;             ///< where each stroke of the notes belongs among them
  std::map<std::string, int> places_;  ///< by how many strokes each is preceded
  /// The name in the entry of who has spoken last under each shown name.
  std::map<std::string, std::string> last_;
};

}  // namespace quorvex
