#include "editor/speakers/unheard_words.h"

#include <string>
#include <utility>
#include <vector>

#include "core/prompts.h"
#include "core/text/code_page.h"
#include "document/model/name_places.h"
#include "document/model/names_in_labels.h"
#include "document/model/stroke_order.h"
#include "editor/speakers/renaming.h"
#include "editor/table_steps.h"
#include "string_ids/edit_commands.h"
#include "translation/session/later_names.h"
#include "translation/tran_thread.h"

namespace quorvex {
namespace {

/// The paragraphs that kept words have begun.
struct KeptParagraphs {
  std::vector<CDocHandle> all;
  CDocHandle end;  ///< behind them
};

KeptParagraphs FindParagraphs(CEngDoc& document, const UnheardWords& words) {
  const StrokeOrder order(document);
  const int begin = order.Find(words.before);
  const int end = order.Find(words.last);
  KeptParagraphs found{{}, CDocHandle(document)};
  int strokes = 0;
  do {
    found.end.SetBeforeParagraphStart();
    if (begin < 0 || strokes >= end) return found;
    if (strokes >= begin) found.all.push_back(found.end);
    strokes += found.end.GetParagraph().GetUnitCount();
  } while (found.end.StepParagraph(true));
  found.end.MoveToDocumentEnd();
  return found;
}

bool IsNamed(const CDocHandle& at, const std::u16string& name) {
  const std::u16string& label = at.GetDocument().GetPghLabel(at.GetParagraphLabel());
  return !at.IsPrintCommand() &&
         RenameInLabel(at.GetDocument().header(), label, name, u"") != label;
}

std::string Describe(const CDocHandle& at) {
  constexpr std::size_t kLongest = 60;
  const std::u16string text = at.GetParagraph().GetPlainText();
  return WStringToStdString(at.GetDocument().GetPghLabel(at.GetParagraphLabel()) + u"  " +
                            text.substr(0, kLongest));
}

/// The first of these paragraphs that belongs to the new name; their number if none does.
std::size_t AskForFirst(const std::vector<CDocHandle>& paragraphs, const std::string& names) {
  if (ShowAlert(str::kNamedUnheard, Buttons::kYesNoSafe, names) != Answer::kYes) {
    return paragraphs.size();
  }
  if (paragraphs.size() == 1) return 0;
  std::vector<std::string> lines;
  for (const CDocHandle& at : paragraphs) lines.push_back(Describe(at));
  const int chosen = Prompts::Get().PickFromList(str::kWhereNewNameBegins, lines);
  return chosen < 0 ? paragraphs.size() : static_cast<std::size_t>(chosen);
}

/// Several may have had the stand meanwhile, one after the other.
void AskWhoSpoke(KeptParagraphs& kept, const std::vector<std::string>& names) {
  std::string shown = names.front();
  for (const std::string& name : names) {
    if (name == shown) continue;
    std::vector<CDocHandle> his = kept.all;
    std::erase_if(his,
                  [&](const CDocHandle& at) { return !IsNamed(at, StdStringToWString(shown)); });
    if (his.empty()) return;
    const std::size_t first = AskForFirst(his, shown + " = " + name);
    if (first == his.size()) continue;
    AsOneStep(kept.end.GetDocument(),
              [&] { SpeakerRenaming(shown, name).RenameBetween(his[first], kept.end); });
    shown = name;
  }
}

}  // namespace

void AskWhoSpokeUnheard(CEngDoc& document) {
  auto* const later_names = document.Find<LaterNames>();
  if (later_names == nullptr) return;
  CTranThread* const session = GetTranslationSession(document);
  const bool is_waiting = session && !session->pending().empty();
  if (later_names->IsAmongKept() && !is_waiting && IsMachineHeard(document)) later_names->PassAll();
  const std::optional<UnheardWords> words = later_names->TakeUnheardWords();
  if (!words) return;
  if (session) session->KeepStateNow();  // a crash must not give them the new names
  KeptParagraphs kept = FindParagraphs(document, *words);
  const std::vector<SpeakerEntry> speakers = document.header().speakers;
  for (const SpeakerEntry& speaker : speakers) {
    const std::vector<std::string> names = ListNamesAt(speaker, words->last);
    if (!names.empty()) AskWhoSpoke(kept, names);
  }
}

}  // namespace quorvex
