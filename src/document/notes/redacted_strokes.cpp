#include "document/notes/redacted_strokes.h"

#include <algorithm>
#include <ranges>
#include <utility>
#include <vector>

#include "core/files/paths.h"
#include "core/text/base64.h"
#include "core/text/code_page.h"
#include "document/document_registry.h"
#include "document/editing/text_edit.h"
#include "document/model/redaction.h"
#include "document/model/stroke_identity.h"

namespace quorvex {
namespace {

bool HasTime(const ParagraphUnit& stroke) { return stroke.time != StrokeTime{}; }

std::set<std::string> Decode(const std::u16string& text) {
  const std::string kept = DecodeBase64(WStringToStdString(text));
  std::set<std::string> strokes;
  for (std::size_t i = 0; i + kStrokeIdentitySize <= kept.size(); i += kStrokeIdentitySize) {
    strokes.insert(strokes.end(), kept.substr(i, kStrokeIdentitySize));
  }
  return strokes;
}

std::u16string Encode(const std::set<std::string>& strokes) {
  std::string bytes;
  for (const std::string& stroke : strokes) bytes += stroke;
  return StdStringToWString(EncodeBase64(bytes));
}

/// The strokes that a transcript keeps. A sealed day has tens of thousands, so they aren't read
/// again for every letter that is deleted.
class KeptStrokes {
 public:
  explicit KeptStrokes(CEngDoc& document) : document_(document) {}

  const std::set<std::string>& Read() {
    std::u16string text = document_.GetInfoString(DocInfoKey::kRedactedStrokes);
    if (text != text_) {
      strokes_ = Decode(text);
      text_ = std::move(text);
    }
    return strokes_;
  }
  void Add(const std::set<std::string>& strokes) {
    const std::size_t before = Read().size();
    strokes_.insert(strokes.begin(), strokes.end());
    if (strokes_.size() == before) return;
    text_ = Encode(strokes_);
    document_.SetInfoString(DocInfoKey::kRedactedStrokes, text_);
  }

 private:
  CEngDoc& document_;
  std::u16string text_;
  std::set<std::string> strokes_;
};

/// Without a time, a stroke would be missing in all notes.
void RemoveUntimed(std::set<std::string>& strokes) {
  const std::string no_time(sizeof(StrokeTime), '\0');
  std::erase_if(strokes, [&](const std::string& each) { return each.ends_with(no_time); });
}

enum class Words { kNone, kTyped, kOpen, kRedacted };

/// What stands at the translation at the index. Typed text alone doesn't tell whether the words
/// were redacted that were there before. Nor does it when there is nothing, unless that is within a
/// redacted passage: at its ends, somebody may have deleted an open word.
Words ReadWords(const CParagraph& paragraph, int index) {
  const CodedText& text = paragraph.text();
  const int next = text.FindCode(index, kStrokesCode);
  const int end = next == -1 ? text.size() : next;
  if (!HiddenText(paragraph, index, end).IsEmpty()) return Words::kRedacted;
  Words words = Words::kNone;
  for (int i = text.SkipCodes(index); i < end; i = text.NextText(i)) {
    if (text.At(i) <= u' ') continue;
    const int type = paragraph.GetRunAttributesAt(i).type;
    if (IsStrokeText(type)) return Words::kOpen;
    words = Words::kTyped;
  }
  const bool is_within = words == Words::kNone && FollowsRedacted(paragraph, index) &&
                         PrecedesRedacted(paragraph, end);
  return is_within ? Words::kRedacted : words;
}

/// The same for each stroke of the paragraph that has been translated.
std::vector<Words> ReadWords(const CParagraph& paragraph) {
  const CodedText& text = paragraph.text();
  std::vector<Words> words(static_cast<std::size_t>(paragraph.GetStrokes()),
                           ReadWords(paragraph, 0));
  for (int at = text.FindCode(0, kStrokesCode); at != -1;) {
    const int behind = at + ReadCode(text.units(), at).length;
    words.resize(static_cast<std::size_t>(paragraph.GetStrokeNumberAt(at).end()),
                 ReadWords(paragraph, behind));
    at = text.FindCode(behind, kStrokesCode);
  }
  return words;
}

}  // namespace

std::vector<bool> FindStrokesWithText(const CParagraph& paragraph) {
  std::vector<bool> have_text;
  for (const Words words : ReadWords(paragraph)) have_text.push_back(words != Words::kNone);
  return have_text;
}

bool HasWordsOfStrokes(const CParagraph& paragraph) {
  return std::ranges::any_of(ReadWords(paragraph),
                             [](Words words) { return words > Words::kTyped; });
}

bool HasWordsOfStrokes(const CEngDoc& transcript) {
  const CParagraph* at = &transcript.GetFirstParagraph();
  while (at && !HasWordsOfStrokes(*at)) at = at->Next();
  return at != nullptr;
}

RedactedStrokes::RedactedStrokes(const CEngDoc& document)
    : strokes_(Decode(document.GetInfoString(DocInfoKey::kRedactedStrokes))),
      hides_words_(HidesRedacted(document)) {}

void RedactedStrokes::Follow(const CEngDoc& transcript) {
  Follow(transcript.GetFirstParagraph(), transcript.GetLastParagraph());
  // Such a paragraph may come again from a file that notes insert. No notes have an empty stroke.
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    const bool has_no_strokes = at->GetUnitCount() == 0;
    if (has_no_strokes && !HiddenText(*at, 0, at->GetTextLength()).IsEmpty()) Add({});
  }
}

void RedactedStrokes::Follow(const CParagraph& first, const CParagraph& last) {
  std::set<std::string> found;  // joined last: an open stroke may have the same keys and time
  for (const CParagraph* at = &first; at; at = at == &last ? nullptr : at->Next()) {
    const std::vector<Words> words = ReadWords(*at);
    std::size_t next = 0;
    for (const ParagraphUnit& stroke : at->units().all()) {
      if (next == words.size() && stroke.IsCounted()) break;  // it has no text yet
      Words written = next < words.size() ? words[next] : Words::kNone;
      // A stroke that was taken back may have been meant for the word before it or the one behind.
      if (!stroke.IsCounted() && next > 0) written = std::max(written, words[next - 1]);
      if (stroke.IsCounted()) ++next;
      if (written == Words::kRedacted) {
        found.insert(IdentifyStroke(stroke));
      } else if (HasTime(stroke)) {
        // One whose words were deleted stays redacted if these were.
        if (written == Words::kOpen) strokes_.erase(IdentifyStroke(stroke));
        open_.insert(IdentifyStroke(stroke));
      }
    }
  }
  strokes_.merge(found);
}

void RedactedStrokes::KeepDeleted(const CDocHandle& start, const CDocHandle& end) {
  RedactedStrokes deleted;
  deleted.Follow(start.GetParagraph(), end.GetParagraph());
  RemoveUntimed(deleted.strokes_);
  start.GetDocument().Get<KeptStrokes>().Add(deleted.strokes_);
}

void RedactedStrokes::ForgetWritten(CEngDoc& document) {
  RedactedStrokes kept(document);
  if (kept.IsEmpty()) return;
  RedactedStrokes written;
  for (RedactedStrokes* each : {&kept, &written}) {
    each->Follow(document.GetFirstParagraph(), document.GetLastParagraph());
  }
  // Notes that were translated twice may have their words in one place only.
  std::erase_if(kept.strokes_, [&written](const std::string& each) {
    return written.strokes_.contains(each) && !written.open_.contains(each);
  });
  RemoveUntimed(kept.strokes_);
  document.SetInfoString(DocInfoKey::kRedactedStrokes, Encode(kept.strokes_));
}

void RedactedStrokes::AddInserted(const std::filesystem::path& path) {
  if (IsEmpty() || !PathExists(path)) return;
  auto notes = DocumentRegistry::Get().notes.Open(path);
  if (!notes) return;
  bool follows_redacted = false;
  std::vector<std::string> unknown;
  for (const TimedStroke& note : notes->ReadStrokes(0, notes->GetStrokeCount())) {
    const std::string stroke = IdentifyStroke(ParagraphUnit(note));
    const bool is_redacted = strokes_.contains(stroke);
    if (!is_redacted && !open_.contains(stroke)) {
      unknown.push_back(stroke);
      continue;
    }
    if (is_redacted && follows_redacted) strokes_.insert(unknown.begin(), unknown.end());
    unknown.clear();
    follows_redacted = is_redacted;
  }
  DocumentRegistry::Get().notes.Close(notes);
}

void RedactedStrokes::LimitTo(const std::vector<TimedStroke>& notes) {
  std::set<std::string> held;
  for (const TimedStroke& note : notes) held.insert(IdentifyStroke(ParagraphUnit(note)));
  std::erase_if(strokes_, [&held](const std::string& each) { return !held.contains(each); });
}

void RedactedStrokes::KeepIn(CEngDoc& document) const {
  if (hides_words_ && !HidesRedacted(document)) {
    document.EditHeaderKeepingLayout().layout.redact = 1;
  }
  document.Get<KeptStrokes>().Add(strokes_);
}

void RedactedStrokes::RedactIn(CEngDoc& transcript) const {
  for (CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    const CodedText& text = at->text();
    std::vector<int> translations = {0};
    for (int code = -1; (code = text.FindCode(code + 1, kStrokesCode)) != -1;) {
      translations.push_back(code);
    }
    // From the end on, since a redaction adds codes.
    int end = text.size();
    for (const int start : std::views::reverse(translations)) {
      const StrokeRange strokes = at->GetStrokeNumberAt(start);
      const auto numbers = std::views::iota(strokes.first, strokes.end());
      if (std::ranges::any_of(numbers, [&](int i) { return Hold(at->GetStrokeUnit(i)); })) {
        int to = text.BackOverCodes(end);
        while (to > start && text.At(to - 1) <= u' ') to = text.BackOverCodes(to - 1);
        RedactText({transcript, *at, start}, {transcript, *at, to});
      }
      end = start;
    }
  }
}

void RedactedStrokes::Add(const ParagraphUnit& stroke) { strokes_.insert(IdentifyStroke(stroke)); }

bool RedactedStrokes::Hold(const ParagraphUnit& stroke) const {
  return HasTime(stroke) && strokes_.contains(IdentifyStroke(stroke));
}

bool RedactedStrokes::AreOfDeleted(const CDocHandle& at, const StrokeRange& strokes) {
  const CParagraph& paragraph = at.GetParagraph();
  if (strokes.count == 0 || ReadWords(paragraph, at.index()) > Words::kTyped) return false;
  const std::set<std::string>& kept = at.GetDocument().Get<KeptStrokes>().Read();
  for (int i = strokes.first; i < strokes.end() && !kept.empty(); ++i) {
    const ParagraphUnit stroke = paragraph.GetStrokeUnit(i);
    if (HasTime(stroke) && kept.contains(IdentifyStroke(stroke))) return true;
  }
  return false;
}

bool RedactedStrokes::AreIn(const CNoteDoc& notes) const {
  std::set<std::string> missing = strokes_;
  for (const TimedStroke& note : notes.ReadStrokes(0, notes.GetStrokeCount())) {
    const ParagraphUnit stroke(note);
    if (HasTime(stroke)) missing.erase(IdentifyStroke(stroke));
  }
  return missing.empty();
}

bool RedactedStrokes::AreHiddenIn(const CEngDoc& transcript) const {
  RedactedStrokes hidden = *this;
  hidden.Follow(transcript);
  // Somebody may have corrected the words there, where they are open.
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    const std::vector<Words> words = ReadWords(*at);
    for (std::size_t i = 0; i < words.size(); ++i) {
      const ParagraphUnit stroke = at->GetStrokeUnit(static_cast<int>(i));
      if (words[i] == Words::kTyped && Hold(stroke)) return false;
    }
  }
  return HidesRedacted(transcript) && std::ranges::includes(hidden.strokes_, strokes_);
}

}  // namespace quorvex
