#include "translation/globals/global_request.h"

#include <algorithm>
#include <deque>
#include <iterator>
#include <unordered_map>

#include "core/files/paths.h"
#include "core/text/chars.h"
#include "document/document_registry.h"
#include "document/editing/change_scope.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/pending_changes.h"
#include "document/editing/text_edit.h"
#include "document/eng_doc.h"
#include "document/model/text_codes.h"
#include "translation/globals/global_task.h"
#include "translation/globals/guests_global.h"
#include "translation/globals/written_words.h"

namespace quorvex {

namespace {

std::string BytesOf(const ParagraphUnit& unit) {
  return {reinterpret_cast<const char*>(&unit), sizeof unit};
}

bool HasKeysAt(const std::vector<ParagraphUnit>& strokes, std::ptrdiff_t from,
               const DixEntry& outline) {
  const auto count = static_cast<std::ptrdiff_t>(StrokeCount(outline.key));
  if (from + count > std::ssize(strokes)) return false;
  for (std::ptrdiff_t i = 0; i < count; ++i) {
    const ParagraphUnit& stroke = strokes[from + i];
    if (stroke.layout != outline.GetLayout() || stroke.keys != KeysAt(outline.key, i)) return false;
  }
  return true;
}

bool IsWrittenAs(const ReplacedStrokes& place, const std::string& text) {
  return place.before.size() == 1 && place.before.front().entry.text == text;
}

/// Gives strokes back the text that they had before a global. Text that stands as the global has
/// left it is put back, the last place first, since one may have changed what another had written.
/// Where somebody has corrected something since, and where the strokes have only been written
/// since, the old words are written once more.
class RestoringTask final : public GlobalTask {
 public:
  struct Place {
    int number;  ///< of the first stroke, counted from the transcript's beginning
    ParagraphUnit first;
    ReplacedStrokes strokes;
    std::ptrdiff_t turn = -1;  ///< in which the global came here; -1: it didn't
  };

  RestoringTask(CEngDoc& document, std::vector<Place> places, std::string new_text)
      : document_(document), places_(std::move(places)), new_text_(std::move(new_text)) {
    std::ranges::sort(places_, std::greater(), &Place::turn);
  }

  bool Step() override {
    if (next_ < places_.size()) {
      const Place& each = places_[next_];
      if (!TryPutBack(each)) corrected_.push_back(each);
      if (++next_ == places_.size()) std::ranges::sort(corrected_, {}, &Place::number);
    } else if (next_ < places_.size() + corrected_.size()) {
      Restore(corrected_[next_++ - places_.size()]);
    }
    return next_ < places_.size() + corrected_.size();
  }
  int GetLine() const override { return static_cast<int>(next_); }

 private:
  static TextBounds BoundsOf(const Place& each) {
    return each.strokes.kept.bounds.MovedBy(each.number);
  }

  bool TryPutBack(const Place& each) const {
    // Text beside a place that couldn't be put back doesn't fit by itself: both are written anew.
    const bool is_alone =
        corrected_.empty() || !BoundsOf(each).Touches(BoundsOf(corrected_.back()));
    return each.turn >= 0 && is_alone && PutBack(document_, each.number, each.strokes.kept);
  }

  void Restore(const Place& each) {
    StrokeSpan strokes{&document_.GetFirstParagraph(), each.number, each.strokes.count};
    while (strokes.first >= strokes.paragraph->CountEntries()) {
      strokes.first -= strokes.paragraph->CountEntries();
      strokes.paragraph = strokes.paragraph->Next();
      if (!strokes.paragraph) return;
    }
    if (strokes.paragraph->GetStrokeUnit(strokes.first) != each.first) return;
    Stretch place{CDocHandle(document_), CDocHandle(document_)};
    const Translation first = TranslationOfStroke(strokes.paragraph, strokes.first);
    const Translation last =
        TranslationOfStroke(strokes.paragraph, strokes.first + strokes.count - 1);
    if (each.turn < 0 && IsSpelled(document_, first)) return;
    const auto text = ReadOwnWords(document_, first, last);
    const bool is_as_left =
        text && (each.strokes.text ? text == each.strokes.text : each.turn >= 0);
    const Replacement old{.pieces = each.strokes.before, .only_as_written = !is_as_left};
    if (ReplaceForGlobal(document_, strokes, old, &place)) SendPendingChanges(place.end);
  }

  CEngDoc& document_;
  std::vector<Place> places_;
  std::vector<Place> corrected_;
  const std::string new_text_;
  std::size_t next_ = 0;
};

/// Puts an entry back into a dictionary that had it, or lacked it, before a global.
void RestoreEntry(const std::filesystem::path& path, const DixEntry& before) {
  DixRegistry& dictionaries = DocumentRegistry::Get().dictionaries;
  if (path.empty()) return;
  DixRegistry::Lease dictionary = dictionaries.FindOpen(path);
  if (!dictionary && PathExists(path)) dictionary = dictionaries.Open(path);
  if (!dictionary) return;
  before.text.empty() ? dictionary->DeleteEntry(before) : dictionary->StoreEntry(before);
  dictionaries.Close(dictionary);
}

/// Strokes whose text is gone have a code of their own, in front of that of the next word or mark.
void MoveBehindDeletedStrokes(CDocHandle& at) {
  const CodedText& text = at.GetParagraph().text();
  const int end = text.SkipCodes(std::max(at.index(), 0));
  int of_next = end;
  int translations = 0;
  for (int i = text.BackOverCodes(end); i < end;) {
    const TextCode code = ReadCode(at.GetParagraph().GetText(), i);
    if (code.code == kStrokesCode) {
      of_next = i;
      ++translations;
    }
    i += code.length;
  }
  at.SetCharIndex(translations > 1 && end < text.size() ? of_next : end);
}

void PutBack(CDocHandle& at, int characters, const ReplacedText& place) {
  if (!place.was_translated || at.GetTextType() == kRedactedText) {
    ReplaceByTyping(at, characters, place.old_text);
    return;
  }
  DeleteChars(at, characters);
  MoveBehindDeletedStrokes(at);
  InsertTypedText(at, place.old_text, kPlainText);
  if (place.old_type == kPlainText) return;
  CDocHandle start(at);
  start.MoveChars(-static_cast<int>(place.old_text.size()));
  InsertTypeCode(at, at.GetTextType());
  InsertTypeCode(start, place.old_type);
}

}  // namespace

void GlobalRequest::SetTexts(std::string_view old_text, std::string_view new_text) {
  old_text_ = old_text.substr(0, old_text.find_last_not_of(" \t\r\n") + 1);
  new_text_ = new_text;
}

void GlobalRequest::NoteLastStroke(const CEngDoc& document) {
  const CParagraph* last = &document.GetLastParagraph();
  int strokes = 0;
  for (; last && strokes == 0; last = strokes == 0 ? last->Previous() : last) {
    strokes = last->GetStrokeNumberAt(last->GetTextLength()).end();
  }
  if (last) last_stroke_ = last->GetStrokeUnit(strokes - 1);
}

std::string GlobalRequest::FormatForList() const {
  return DixEntryStenoText(entry) + " = " + new_text_;
}

void GlobalRequest::Unglobal(CEngDoc& document) const {
  RestoreEntries();
  if (!replaced) return RestoreStrokes(document);
  const ChangeBatch batch(document);
  RestoreTexts();
}

/// Strokes are known by their keys and times, whatever has happened around them.
void GlobalRequest::RestoreStrokes(CEngDoc& document) const {
  std::unordered_map<std::string, std::deque<const ReplacedStrokes*>> kept;
  if (replaced_strokes) {
    for (const ReplacedStrokes& place : *replaced_strokes) {
      kept[BytesOf(place.first)].push_back(&place);
    }
  }
  ReplacedStrokes later;
  later.count = static_cast<int>(StrokeCount(entry.key));
  if (replaced_strokes && !replaced_strokes->empty()) later.text = replaced_strokes->front().text;
  for (TranslatedEntry& each : TranslateOutline(document, entry)) {
    later.before.push_back({.entry = std::move(each)});
  }

  std::vector<ParagraphUnit> strokes;
  std::ptrdiff_t first_later = last_stroke_ ? -1 : 0;
  for (const CParagraph* each = &document.GetFirstParagraph(); each; each = each->Next()) {
    for (const ParagraphUnit& unit : each->units().all()) {
      if (unit.IsCounted()) strokes.push_back(unit);
      // The mark doesn't count: a delete stroke may have taken the stroke back since.
      ParagraphUnit written = unit;
      written.mark = 0;
      if (written == last_stroke_) first_later = std::ssize(strokes);
    }
  }
  std::vector<RestoringTask::Place> places;
  for (std::ptrdiff_t i = 0; i < std::ssize(strokes); ++i) {
    const auto known = kept.find(BytesOf(strokes[i]));
    const bool is_later =
        first_later >= 0 && i + later.count > first_later && HasKeysAt(strokes, i, entry);
    // The translator may have written the new entry before the global came there.
    // Others may stand behind the first stroke since a delete stroke has taken these back.
    const bool has_others =
        strokes[i].keys == KeysAt(entry.key, 0) && !HasKeysAt(strokes, i, entry);
    const bool is_known = known != kept.end() && !known->second.empty() && !has_others &&
                          !(is_later && IsWrittenAs(*known->second.front(), new_text_));
    if (is_known) {
      const ReplacedStrokes* const place = known->second.front();
      places.push_back({static_cast<int>(i), strokes[i], *place, place - replaced_strokes->data()});
      known->second.pop_front();
    } else if (is_later) {
      places.push_back({static_cast<int>(i), strokes[i], later});
    }
  }
  RunGlobalTask(document, std::make_unique<RestoringTask>(document, std::move(places), new_text_));
}

void GlobalRequest::RestoreEntries() const {
  RestoreEntry(dictionary_, entry);
  for (const auto& [path, before] : earlier_) RestoreEntry(path, before);
}

/// The new words may also stand where they were really said, so only the known places change, and
/// only while they still read as the global left them.
void GlobalRequest::RestoreTexts() const {
  const std::u16string written = ToLowerW(StdStringToWString(new_text_));
  for (const ReplacedText& place : *replaced) {
    CDocHandle at(place.start);
    if (at.IsBeforeParagraphStart()) {
      const bool is_as_left = ToLowerW(at.GetLabelText()).find(written) != std::u16string::npos;
      if (is_as_left) SetSpeakerLabel(at, place.old_text);
    } else if (ToLowerW(at.GetParagraph().GetPlainText(at.index())).starts_with(written)) {
      PutBack(at, static_cast<int>(place.length), place);
    }
    SendPendingChanges(at);
  }
}

}  // namespace quorvex
