#include "editor/fields/form_filler.h"

#include <algorithm>
#include <utility>

#include "core/prompts.h"
#include "core/text/code_page.h"
#include "core/text/surrogates.h"
#include "document/model/entry_names.h"
#include "document/model/names_in_labels.h"
#include "editor/typing/deleting.h"
#include "editor/typing/replacing.h"
#include "string_ids/editor.h"

namespace quorvex {
namespace {

/// Name of the variable of a blank whose only purpose is to be emptied.
constexpr std::u16string_view kDeleteVariable = u"DELETE";
/// Limits blanks within blanks, since variables may name each other in a circle.
constexpr int kDeepest = 10;

/// The name that the transcript shows for a speaker; empty when nobody has this master name.
std::u16string FindSpeakerName(const CEngDoc& document, std::u16string_view master) {
  const std::string opening = "{S:";
  const std::string command = opening + WStringToStdString(master) + '}';
  std::string named = command;
  ReplaceSpeakerLabels(document, named);
  if (named == command) return {};
  return WithNamesOfLabels(document,
                           named.substr(opening.size(), named.size() - opening.size() - 1));
}

}  // namespace

FormFiller::FormFiller(EditSession& edit, AskList ask_list, bool only_one)
    : edit_(edit), ask_list_(std::move(ask_list)), only_one_(only_one), behind_(edit.cursor) {
  if (const std::optional<Blank> here = FindBlankAt(edit.cursor)) behind_ = here->start;
}

bool FormFiller::Next() {
  if (!blank_) {
    if (!FindNextBlank(behind_)) {
      edit_.Refuse(str::kNoFormFields);
      return false;
    }
    edit_.PushJumpHistory();
  }
  return Walk(Outcome::kNext);
}

bool FormFiller::Back() { return blank_ && Walk(Outcome::kBack); }

bool FormFiller::Store(const std::u16string& contents) { return blank_ && Walk(Put(contents)); }

std::u16string FormFiller::GetOffer() const {
  std::u16string offer = offer_;
  std::ranges::replace(offer, kLockSpace, u'~');
  return offer;
}

bool FormFiller::Walk(Outcome way) {
  while (way == Outcome::kNext || way == Outcome::kBack) {
    const std::optional<Blank> blank =
        way == Outcome::kNext ? FindNextBlank(behind_) : FindPreviousBlank(blank_->start);
    if (!blank) break;
    Enter(*blank);
    way = FindContents();
  }
  return way == Outcome::kWaits;
}

void FormFiller::Enter(const Blank& blank) {
  blank_ = blank;
  behind_ = blank.end;
  offer_ = blank.IsFilled() ? blank.text : u"";
  definition_ = blank.IsFilled() ? BlankDefinition::FromContents(offer_)
                                 : BlankDefinition::FromText(blank.text);
  edit_.Move([&] {
    // If the cursor stood on a filled blank, the end of the command would capitalise its first
    // letter.
    edit_.MoveCursorTo(blank.IsFilled() ? blank.end : blank.start);
    edit_.Select(blank.start, blank.end);
  });
}

FormFiller::Outcome FormFiller::FindContents() {
  if (!definition_.formula.empty()) offer_ = EvaluateFormula(definition_.formula, blank_->start);
  if (definition_.variable == kDeleteVariable) {
    offer_.clear();
    if (definition_.list_file.empty()) return Put({});
  } else if (!definition_.variable.empty() && ReadVariable()) {
    return Put(offer_);
  }
  if (!definition_.list_file.empty()) return ReadList();
  if (const std::optional<std::u16string> part = entry_.TakeNext()) return Put(*part);
  return Outcome::kWaits;
}

bool FormFiller::ReadVariable() {
  const std::u16string& name = definition_.variable;
  if (offer_.empty()) offer_ = edit_.document().GetUserData(name);
  if (!definition_.prompts) return !offer_.empty();
  if (offer_.empty()) offer_ = FindSpeakerName(edit_.document(), name);
  offer_ = CountOn(name, offer_);
  return false;
}

FormFiller::Outcome FormFiller::ReadList() {
  const ListAnswer answer = ask_list_(definition_);
  const bool is_emptied = definition_.variable == kDeleteVariable;
  switch (answer.kind) {
    case ListAnswer::kChosen: {
      const std::u16string first = entry_.Begin(answer.entry);
      return Put(is_emptied ? u"" : first);
    }
    case ListAnswer::kNone:
      return is_emptied ? Put({}) : Outcome::kWaits;
    case ListAnswer::kNext:
      return Outcome::kNext;
    case ListAnswer::kBack:
      return Outcome::kBack;
    case ListAnswer::kStop:
      break;
  }
  return Outcome::kEnds;
}

FormFiller::Outcome FormFiller::Put(const std::u16string& contents) {
  if (!StandsAt(blank_->start, blank_->text)) return Outcome::kNext;
  edit_.Change([&] {
    edit_.PlaceCursor(blank_->start);
    if (contents.empty() && definition_.deletes_empty_line) return DeleteLineOfBlank();
    if (!definition_.variable.empty() && definition_.variable != kDeleteVariable) {
      edit_.document().SetUserData(definition_.variable, contents);
    }
    const std::u16string text = definition_.Shape(contents);
    blank_->start = ReplaceChars(edit_.cursor, CountCharacters(blank_->text), text, kFieldText);
    depth_ = text.starts_with(u'{') ? depth_ + 1 : 0;
    if (depth_ > 0 && depth_ < kDeepest) edit_.PlaceCursor(blank_->start);
    behind_ = edit_.cursor;
  });
  const bool ends = definition_.is_last || (only_one_ && !entry_.HasMore());
  return ends ? Outcome::kEnds : Outcome::kNext;
}

void FormFiller::DeleteLineOfBlank() {
  edit_.ClearBlock();
  DeleteLine(edit_);
}

}  // namespace quorvex
