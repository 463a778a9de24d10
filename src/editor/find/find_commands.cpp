#include "editor/find/find_commands.h"

#include <deque>

#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/name_list.h"
#include "core/text/strings.h"
#include "core/text/surrogates.h"
#include "document/editing/letter_case.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/pending_changes.h"
#include "document/model/abbreviations.h"
#include "document/model/print_command.h"
#include "editor/find/match_walk.h"
#include "editor/speakers/renaming.h"
#include "editor/typing/replacing.h"
#include "string_ids/core.h"
#include "string_ids/editor.h"

namespace quorvex {
namespace {

/// Where the user wants the cursor after a match; kCursorMarks marks it.
enum FindPosition { kCursorLeft, kCursorMarks, kCursorRight };
/// The buttons of the question before a replacement.
enum ReplaceAnswer { kReplaceThis, kSkipThis, kReplaceAll };

struct LastSearch {
  explicit LastSearch(EditSession&) {}

  FindRequest request;
  std::optional<Match> match;
};

/// Where a search begins: at the start of the block. A backward search that follows a match begins
/// at that match, although the cursor is behind it.
CDocHandle FindOrigin(EditSession& edit, bool backward) {
  if (!edit.block.IsEmpty() && !edit.marking) return edit.block.start();
  if (const std::optional<Match>& last = edit.Get<LastSearch>().match; last && backward) {
    CDocHandle behind(last->end);
    behind.SkipToTextChar();
    if (behind == edit.cursor) return last->start;
  }
  return edit.cursor;
}

/// Whether the user has marked a passage: more than a word, or than what the last search has found.
bool HasPassage(EditSession& edit) {
  const TextBlock& block = edit.block;
  if (block.IsEmpty() || !block.IsInOneParagraph()) return !block.IsEmpty();
  const std::optional<Match>& last = edit.Get<LastSearch>().match;
  const bool is_match = last && last->start == block.start() && last->end == block.end();
  const std::u16string text = GetBlockText(block);
  const std::size_t behind_word = text.find(u' ', text.find_first_not_of(u' '));
  return !is_match && text.find_first_not_of(u' ', behind_word) != std::u16string::npos;
}

std::u16string DescribeSought(const FindRequest& request, const CEngDoc& document) {
  if (!request.steno.keys.empty()) {
    return StdStringToWString(KeysToStenoText(request.steno.layout, request.steno.keys));
  }
  if (!request.text.empty()) return request.text;
  return StdStringToWString(request.format >= kPageBreak
                                ? LoadResString(request.format)
                                : document.GetPghFormat(request.format).name);
}

/// Empty when there are none.
std::string DescribePassedLabels(const CEngDoc& document, const CFindObj& criteria) {
  const std::vector<std::string> labels = FindPassedLabels(document, criteria);
  return labels.empty() ? "" : LoadResString(str::kLabelsHoldIt) + '\n' + ListNames(labels);
}

bool AskToGoOn(bool backward) {
  const int question = backward ? str::kStartOfDocumentReached : str::kEndOfDocumentReached;
  return ShowAlert(question, Buttons::kYesNo) == Answer::kNo;
}

void ShowMatch(EditSession& edit, const Match& match, int position) {
  edit.Get<LastSearch>().match = match;
  edit.Move([&] {
    edit.MoveCursorTo(position == kCursorLeft || match.IsLabel() ? match.start : match.end);
    if (edit.marking) return;  // the user is marking a block, which now reaches up to here
    edit.ClearBlock();
    if (position == kCursorMarks && !match.IsLabel()) edit.Select(match.start, match.end);
  });
}

bool FindNextMatch(EditSession& edit, const FindRequest& request, bool is_new) {
  edit.TakeInWaitingWords();
  const CDocHandle origin = FindOrigin(edit, request.backward);
  MatchWalk walk(MakeCriteria(request), origin);
  const bool from_top = is_new && origin.IsFirstParagraph() && origin.IsAtParagraphTextStart();
  if (from_top && !request.backward) {
    walk.Wrap();
  } else {
    walk.StepOff();
  }
  std::optional<Match> match = walk.Next();
  if (!match && !walk.criteria().failed && AskToGoOn(request.backward)) {
    walk.Wrap();
    match = walk.Next();
  }
  if (match) {
    edit.PushJumpHistory();
    ShowMatch(edit, *match, edit.settings().find_cursor);
  } else if (!walk.criteria().failed) {
    const std::string labels = DescribePassedLabels(edit.document(), walk.criteria());
    if (labels.empty()) {
      edit.Refuse(str::kNotFound, DescribeSought(request, edit.document()));
    } else {
      edit.Refuse(str::kNotFoundInText, StdStringToWString(labels));
    }
  }
  return match.has_value();
}

/// Replaces matches, one after the other, in a marked passage or else everywhere. It never goes
/// back over text, so a replacement isn't replaced again.
class Replacing {
 public:
  Replacing(EditSession& edit, const FindRequest& request)
      : edit_(edit),
        request_(request),
        passage_(HasPassage(edit) ? edit.block : TextBlock()),
        origin_(passage_.Exists() ? FindPassageStart() : FindOrigin(edit, request.backward)),
        walk_(MakeCriteria(request), origin_) {
    const bool from_top = origin_.IsFirstParagraph() && origin_.IsAtParagraphTextStart();
    if (from_top && !request.backward) {
      origin_.SetBeforeParagraphStart();
      walk_.Wrap();
    }
  }

  /// Asks about each match. True when the user has stopped it.
  bool Run() {
    const CDocHandle cursor(edit_.cursor);
    edit_.PushJumpHistory();
    edit_.ClearBlock();
    while (std::optional<Match> match = Next()) {
      ShowMatch(edit_, *match, kCursorMarks);
      const int answer = ShowAlert(str::kReplaceThisInstance, Buttons::kOwnLabels, request_.text);
      if (answer == kReplaceAll) {
        ReplaceRest(*match);
        break;
      }
      if (answer == kReplaceThis) {
        edit_.Change([&] { Replace(*match); });
        walk_.Pass(*match);
      } else if (answer != kSkipThis) {
        edit_.Move([&] { edit_.ClearBlock(); });
        return true;
      }
    }
    edit_.Move([&] { edit_.MoveCursorTo(cursor); });
    if (count_ > 0 || !walk_.criteria().failed) {
      const std::string labels = DescribePassedLabels(edit_.document(), walk_.criteria());
      ShowAlert(str::kItemsReplaced, Buttons::kOk,
                IntToString(count_) + (labels.empty() ? "" : "\n\n" + labels));
    }
    return false;
  }

 private:
  CDocHandle FindPassageStart() const {
    if (request_.backward) return passage_.end();
    CDocHandle start(passage_.start());
    if (passage_.TakesFirstLabel()) start.SetBeforeParagraphStart();
    return start;
  }

  bool IsInPassage(const Match& match) const {
    const CDocHandle& end = passage_.end();
    const bool is_behind = match.end.IsAfter(end) || (match.start.paragraph() == end.paragraph() &&
                                                      passage_.EndsBeforeParagraph());
    const bool is_first_label = match.IsLabel() && passage_.TakesFirstLabel() &&
                                match.start.paragraph() == passage_.start().paragraph();
    return !is_behind && (is_first_label || match.start.IsAtOrAfter(passage_.start()));
  }

  std::optional<Match> Next() {
    std::optional<Match> match = walk_.Next();
    if (passage_.Exists()) return match && IsInPassage(*match) ? match : std::nullopt;
    if (!match && !has_wrapped_ && !walk_.criteria().failed && AskToGoOn(request_.backward)) {
      has_wrapped_ = true;
      walk_.Wrap();
      match = walk_.Next();
    }
    if (!match) return {};
    if (!has_wrapped_) return match;
    const bool is_new = request_.backward ? IsBehindOrigin(*match) : match->start.IsBefore(origin_);
    return is_new ? match : std::nullopt;
  }

  bool IsBehindOrigin(const Match& match) const {
    if (match.IsLabel()) return match.start.IsAtOrAfter(origin_);
    CDocHandle last(match.end);
    last.SetCharIndex(last.GetParagraph().text().PreviousText(last.index()));
    return last.IsAtOrAfter(origin_);
  }

  /// Replaces all other matches without asking. They are found before the first one is replaced,
  /// since finding may ask the user something, and that must not happen within an undo step.
  void ReplaceRest(const Match& first) {
    std::deque<Match> matches = {first};
    while (std::optional<Match> match = Next()) matches.push_back(*match);
    edit_.Change([&] {
      for (; !matches.empty(); matches.pop_front()) Replace(matches.front());
    });
  }

  /// Replaces one match, which then stands for the new text.
  void Replace(Match& match) {
    if (match.IsLabel() ? ReplaceLabel(match) : ReplaceText(match)) ++count_;
    SendPendingChanges(match.start);
  }

  bool ReplaceText(Match& match) {
    if (!StandsAt(match.start, match.text)) return false;
    match.end = match.start;
    CDocHandle behind(match.start);
    behind.MoveChars(CountCharacters(match.text));
    match.start = ReplaceChars(match.end, CountCharacters(match.text),
                               WithoutSecondPeriod(match.replacement, behind));
    CapitalizeSentenceStart(match.start);
    // If the old text was right before the origin, the origin has moved behind the new text and is
    // put back.
    if (!request_.backward && !has_wrapped_ && match.start.IsBefore(origin_)) origin_ = match.start;
    return true;
  }

  bool ReplaceLabel(Match& match) {
    const CFindObj& criteria = walk_.criteria();
    std::u16string label = edit_.document().GetPghLabel(match.start.GetParagraphLabel());
    const std::size_t place = criteria.case_sensitive
                                  ? label.find(criteria.find_text)
                                  : ToUpperW(label).find(ToUpperW(criteria.find_text));
    if (place == std::u16string::npos) return false;
    const std::u16string spelled = label.substr(place, criteria.find_text.size());
    const bool whole_word = criteria.word_start && criteria.word_end;
    if (!ReplaceAllW(label, spelled, match.replacement, whole_word)) return false;
    NameSpeaker(match.start, label);
    return true;
  }

  EditSession& edit_;
  const FindRequest& request_;
  const TextBlock passage_;
  CDocHandle origin_;
  MatchWalk walk_;
  bool has_wrapped_ = false;
  int count_ = 0;
};

bool RunRequest(EditSession& edit, const FindRequest& request, bool is_new) {
  if (request.IsEmpty()) return false;
  const bool replaces =
      !request.replacement.empty() && !request.text.empty() && request.steno.keys.empty();
  return replaces ? Replacing(edit, request).Run() : FindNextMatch(edit, request, is_new);
}

void Locate(EditSession& edit, bool backward) {
  FindRequest request = edit.Get<LastSearch>().request;
  request.backward = backward;
  RunRequest(edit, request, false);
}

}  // namespace

bool Search(EditSession& edit, const FindRequest& request) {
  edit.Get<LastSearch>().request = request;
  return RunRequest(edit, request, true);
}

void LocateNext(EditSession& edit) { Locate(edit, false); }
void LocatePrevious(EditSession& edit) { Locate(edit, true); }

}  // namespace quorvex
