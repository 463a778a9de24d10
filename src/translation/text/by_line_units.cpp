// By-lines: "BY MR. SMITH:" where a speaker begins to ask, "Q (By Mr. Smith)" where one goes on.

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/edit_places.h"
#include "document/eng_doc.h"
#include "document/model/formats.h"
#include "document/model/paragraph_label.h"
#include "settings/user_set.h"
#include "translation/text/state_of_text.h"
#include "translation/text/unit_placement.h"

namespace quorvex {

/// How the user wants a by-line written.
struct UnitPlacement::ByLineRule {
  std::string pattern;
  int format;
  bool takes_text;  ///< the question itself stands in the by-line's paragraph
  bool keep_on_page;
};

UnitPlacement::ByLineRule UnitPlacement::RuleForQuestion(bool follows_speaker, bool answer) const {
  const DocumentSettings& user = settings().document;
  ByLineRule rule =
      follows_speaker
          ? ByLineRule{user.sq_by_template, user.sq_by_pgh, user.sq_by_use_q, user.sq_same_page}
          : ByLineRule{user.qs_by_template, user.qs_by_pgh, user.qs_by_use_q, user.qs_same_page};
  if (answer) {
    // The pattern has the label of questions, which that of answers replaces.
    const auto label = [this](int format) {
      return WStringToStdString(document().GetPghLabel(document().GetPghFormat(format).label));
    };
    const std::string question = label(kQuestionFormat);
    if (!question.empty()) ReplaceAll(rule.pattern, question, label(kAnswerFormat));
  }
  return rule;
}

std::string& UnitPlacement::Examiner(bool answer) {
  return answer ? state_.answer_examiner : state_.question_examiner;
}

/// Whoever was named above the remark that ends here, and has said nothing: the remark isn't his.
/// Null when there is nobody, or somebody is about to type his words.
const CParagraph* UnitPlacement::FindSilentAboveRemark() const {
  const CParagraph& here = stage_.position().GetParagraph();
  const CParagraph* each = &here;
  const auto is_remark = [this](const CParagraph& paragraph) {
    return !HoldsTestimony(document(), paragraph) && ReadByLine(document(), paragraph).empty();
  };
  while (each && is_remark(*each)) each = each->Previous();
  const bool is_silent = each && each != &here && each->GetFormat() == kSpeakerFormat &&
                         each->text().units().empty() &&
                         !document().Get<EditPlaces>().IsGuestIn(*each);
  return is_silent ? each : nullptr;
}

/// Whoever was named last, by a stroke or by hand, and has said nothing yet, asks the question that
/// comes now, or gives way to who is named now, as if he had waited for that. A question only waits
/// where its stroke has written nothing but the label.
void UnitPlacement::RecallSpeaker(const CTranEntry& next) {
  const CTranEntry& held = state_.held;
  const bool is_unnamed =
      held.IsParagraph() && !held.NamesSpeaker() && held.text_type != kUntranslated;
  if (!next.NamesSpeaker() || (held.IsWaiting() && !is_unnamed)) return;
  if (const CParagraph* const silent = FindSilentAboveRemark()) return Hold(*silent, next);
  if (held.IsWaiting() || !writer_.IsSpeakerSilent()) return;
  const CDocHandle& at = stage_.position();
  const CParagraph& silent = at.GetParagraph();
  const bool is_begun = silent.GetStrokes() > 0 && silent.text().FindCode(0, kStrokesCode) == -1;
  if (silent.GetFormat() != kSpeakerFormat && !is_begun) return;
  Hold(silent, next);
  CParagraph* before = silent.Previous();
  while (before && before->IsPrintCommand()) before = before->Previous();
  if (!before) return;
  const CDocHandle end(document(), *before, before->GetTextLength());
  state_.FollowCorrections(ReadSpeakers(at), ReadSpeakers(end));
  // A by-line has named whoever was to ask.
  if (before->text().IsBlank()) state_.previous.text = ReadByLine(document(), *before);
}

/// Lets whoever has the paragraph wait for the next unit.
void UnitPlacement::Hold(const CParagraph& silent, const CTranEntry& next) {
  CTranEntry& held = state_.held;
  const int strokes = held.IsWaiting() ? held.strokes : 0;
  held = next;
  held.paragraph_format = silent.GetFormat();
  held.text = held.paragraph_format == kSpeakerFormat
                  ? WStringToStdString(GetLabelName(document(), silent))
                  : "";
  held.text_type = kPlainText;
  held.strokes = strokes;
}

/// Two paragraph commands in a row. Only the second is written, unless they make a by-line. The
/// first also stays if it was guessed: the stroke may have been a word.
void UnitPlacement::WritePair(CTranEntry& next) {
  CTranEntry& held = state_.held;
  int first = held.paragraph_format;
  int second = next.paragraph_format;
  bool answer = false;
  if (settings().document.answer_by) {
    int& side = first == kAnswerFormat ? first : second;
    answer = side == kAnswerFormat;
    if (answer) side = kQuestionFormat;
  }
  const bool follows_speaker = first == kSpeakerFormat && second == kQuestionFormat;
  // Whoever speaks up right behind "BY MR. SMITH:" doesn't ask his question.
  const bool interrupts = state_.previous.IsParagraph() && !state_.previous.text.empty();
  const bool precedes_speaker = first == kQuestionFormat && second == kSpeakerFormat && !interrupts;
  const std::string name = follows_speaker ? held.text : next.text;
  const ByLineRule rule = RuleForQuestion(follows_speaker, answer);
  if (!(follows_speaker || precedes_speaker) || rule.pattern.empty() || name.empty()) {
    if (held.text_type == kUntranslated) return WriteHeld();
    Tell("drop", held);
    // Whoever was to speak does so in the new paragraph, or behind "(Pause.)" and the like.
    const bool names_nobody = !IsForTestimony(document(), next.paragraph_format);
    if (names_nobody && IsForTestimony(document(), held.paragraph_format)) {
      const bool is_default = next.paragraph_format == CTranEntry::kDefaultFormat;
      (is_default ? next.paragraph_format : state_.next_format) = held.paragraph_format;
    }
    next.strokes += held.strokes;
    held = {};
    return;
  }
  Examiner(answer) = name;
  state_.speaker_seen = false;
  if (answer) state_.after_colloquy = false;  // the by-line has named the witness
  held.FillTemplate(rule.pattern, name);
  held.paragraph_format = rule.format;
  held.air_mark = next.air_mark;  // it says who asks, so it's for whoever reads the question
  Tell("by-line", held);
  if (rule.takes_text) {
    const int strokes = held.strokes + next.strokes;
    next = std::move(held);
    next.strokes = strokes;
    if (answer) next.lead_text = "?";
    held = {};
  } else {
    WriteHeld();
    if (rule.keep_on_page) writer_.WriteConditionalPageBreak();
  }
}

/// A question that follows other speakers says again who asks it.
bool UnitPlacement::NeedsByLine() const {
  const DocumentSettings& user = settings().document;
  const int format = state_.held.paragraph_format;
  const bool answer = format == kAnswerFormat;
  if (!settings().translation.auto_by || !state_.speaker_seen) return false;
  if (format != kQuestionFormat && !(answer && user.answer_by)) return false;
  const std::string& examiner = answer ? state_.answer_examiner : state_.question_examiner;
  return !examiner.empty() && !(user.sq_by_template.empty() && user.qs_by_template.empty());
}

void UnitPlacement::WriteWithByLine() {
  const bool answer = state_.held.paragraph_format == kAnswerFormat;
  const ByLineRule rule = RuleForQuestion(settings().document.qs_by_template.empty(), answer);
  CTranEntry question = state_.held;
  question.strokes = 0;
  state_.held.FillTemplate(rule.pattern, Examiner(answer));
  state_.held.paragraph_format = rule.format;
  state_.speaker_seen = false;
  WriteHeld();
  if (rule.takes_text) return;
  if (rule.keep_on_page) writer_.WriteConditionalPageBreak();
  writer_.Write(question, false);
}

}  // namespace quorvex
