#include "editor/spelling/fault_scanner.h"

#include <algorithm>
#include <utility>

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/language/words.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/job/job_dictionaries.h"
#include "document/model/text_codes.h"
#include "editor/spelling/job_words.h"
#include "settings/rules/spelling_exceptions.h"
#include "spelling/compound_words.h"
#include "spelling/speller.h"
#include "string_ids/core.h"

namespace quorvex {
namespace {

/// Whether live text is being written here, so that the last sentence isn't complete.
bool IsLiveEnd(const CDocHandle& at) {
  return at.IsLastParagraph() && at.GetDocument().IsRealtimeAttached();
}

bool IsSameWord(std::u16string_view a, std::u16string_view b) {
  return std::ranges::equal(
      a, b, [](char16_t x, char16_t y) { return x == y || ToUpperChar(x) == ToUpperChar(y); });
}

void IgnoreWordsOf(CDixDoc& dictionary) {
  std::vector<DixEntry> entries = dictionary.store().Snapshot();
  std::erase_if(entries, [](const DixEntry& e) { return e.IsDeleted() || e.key.empty(); });
  if (entries.size() >= kLargeJobDictionary &&
      ShowAlert(str::kLargeSpellingDictionary, Buttons::kYesNo,
                GetFileBaseName(PathText(dictionary.GetPathName()))) != Answer::kYes) {
    return;
  }
  const auto progress = StartProgress(cmd::kOpenDictionary, str::kReading);
  progress->SetRange(0, std::ssize(entries));
  for (std::int64_t i = 0; i < std::ssize(entries) && progress->Advance(i); ++i) {
    for (const std::string& word : SplitIntoWords(entries[i].text)) {
      if (!IsSpelledRight(word)) LearnWord("ignore", word);
    }
  }
}

}  // namespace

void LoadJobWords(EditSession& edit) {
  GetSpeller().LoadWordList("ignore", edit.user().ResolveFolder("JOB", "TempDic.esp"));
  if (!edit.settings().use_job_dic) return;
  if (CDixDoc* dictionary = OpenJobDictionary(edit.document(), 0, 0)) IgnoreWordsOf(*dictionary);
}

Token ReadToken(const CDocHandle& at) {
  const CodedText& text = at.GetParagraph().text();
  Token token;
  token.start = text.SkipCodes(std::clamp(at.index(), 0, text.size()));
  token.is_word = IsWordCharNotHyphen(text.At(token.start));
  const auto belongs = [&](int index) {
    return index >= 0 && index < text.size() &&
           IsWordCharNotHyphen(text.At(index)) == token.is_word;
  };
  while (belongs(text.PreviousText(token.start))) token.start = text.PreviousText(token.start);
  for (token.end = token.start; belongs(token.end); token.end = text.NextText(token.end)) {
    token.written += text.CharacterAt(token.end);
  }
  // Marks of literal text at the ends aren't replaced with the word, since their counterparts may
  // stand elsewhere.
  while (!token.written.empty() && IsLiteralMark(token.written.back())) token.written.pop_back();
  while (!token.written.empty() && IsLiteralMark(token.written.front())) {
    token.written.erase(0, 1);
    token.start = text.NextText(token.start);
  }
  token.text = token.written;
  std::erase_if(token.text, IsLiteralMark);
  return token;
}

FaultScanner::FaultScanner(const CDocHandle& start, const CUserSet& user, Rules rules)
    : user_(user), rules_(rules), at_(start) {
  if (at_.IsAtParagraphTextStart()) at_.SetBeforeParagraphStart();
}

void FaultScanner::GoOnAt(const CDocHandle& at) {
  at_ = at;
  is_done_ = false;
  previous_word_.reset();
}

std::optional<Fault> FaultScanner::Step() {
  if (at_.IsBeforeParagraphStart()) {
    previous_word_.reset();
    std::optional<Fault> fault = JudgeParagraph();
    at_.MoveToParagraphStart();
    return fault;
  }
  const Token token = ReadToken(at_);
  std::optional<Fault> fault = token.is_word ? JudgeWord(token) : JudgeSeparator(token);
  at_.SetCharIndex(token.end);
  if (!token.is_word && at_.IsAtParagraphEnd()) {
    CParagraph* const next = at_.GetParagraph().Next();
    is_done_ = next == nullptr;
    if (next) at_.MoveTo(*next, -1);
  }
  return fault;
}

// Paragraphs --------------------------------------------------------------------------------------

std::optional<Fault> FaultScanner::JudgeParagraph() const {
  if (rules_ == Rules::kCheck && IsEmptyParagraph()) return Fault{FaultKind::kEmptyParagraph, at_};
  const EditSettings& settings = user_.settings.edit;
  const int base = at_.GetFormatDefinition().base;
  const bool is_checked = (base == kPghQuestion && settings.check_double_questions) ||
                          (base == kPghAnswer && settings.check_double_answers) ||
                          (base == kPghSpeaker && settings.check_double_speakers);
  const std::u16string label = is_checked ? at_.GetLabelText() : u"";
  if (label.empty()) return {};
  const std::optional<CDocHandle> before = FindParagraphBefore();
  if (!before || before->GetFormatDefinition().base != base) return {};
  if (base == kPghSpeaker) {
    if (before->GetLabelText() != label) return {};
    return Fault{FaultKind::kDoubleSpeaker, at_, {}, label};
  }
  // Testimony that is read into the record has quotation marks in its labels, and may repeat them.
  if (rules_ == Rules::kCheck && label.find(u'"') != label.npos) return {};
  return Fault{base == kPghQuestion ? FaultKind::kDoubleQuestion : FaultKind::kDoubleAnswer, at_};
}

/// The paragraph to compare with. It is looked for each time, since corrections may have changed
/// it, and a check may continue anywhere.
std::optional<CDocHandle> FaultScanner::FindParagraphBefore() const {
  CDocHandle before(at_);
  while (CParagraph* const previous = before.GetParagraph().Previous()) {
    before.MoveTo(*previous, 0);
    const int base = before.GetFormatDefinition().base;
    const bool is_passed = rules_ == Rules::kCheck ? before.IsPrintCommand() || base == kPghNormal
                                                   : base == kPghParenthetical ||
                                                         base == kPghHeader || base == kPghFooter;
    if (!is_passed) return before;
  }
  return {};
}

bool FaultScanner::IsEmptyParagraph() const {
  const CodedText& text = at_.GetParagraph().text();
  if (text.SkipCodes(0) < text.size()) return false;
  const int format = at_.GetParagraphFormat();
  return !HoldsNoSentences(at_) && at_.GetFormatDefinition().base != kPghFixed &&
         !at_.IsPrintCommand() && !at_.IsLinelessFormat() && format != kSpeakerFormat &&
         format != user_.settings.document.sq_by_pgh && !IsLiveEnd(at_);
}

bool FaultScanner::HoldsNoSentences(const CDocHandle& at) const {
  if (rules_ == Rules::kCheck && user_.settings.edit.check_other_text) return false;
  const int base = at.GetFormatDefinition().base;
  return at.IsPrintCommand() || base == kPghFixed || base == kPghHeader || base == kPghFooter ||
         base == kPghCaption || (rules_ == Rules::kCheck && base == kPghParenthetical);
}

// Tokens ------------------------------------------------------------------------------------------

Fault FaultScanner::MakeFault(FaultKind kind, const Token& token) const {
  return {kind, CDocHandle(at_.GetDocument(), at_.GetParagraph(), token.start), token.written,
          token.text};
}

bool FaultScanner::IsRight(const std::u16string& word) {
  if (const auto found = overruled_.find(word); found != overruled_.end()) return found->second;
  if (const std::uint64_t revision = GetSpeller().revision(); revision != speller_revision_) {
    speller_revision_ = revision;
    verdicts_.clear();
  }
  const auto [verdict, is_new] = verdicts_.try_emplace(word, false);
  if (is_new) verdict->second = IsSpelledRight(WStringToStdString(word));
  return verdict->second;
}

std::optional<Fault> FaultScanner::JudgeWord(const Token& token) {
  if (token.text.empty()) return {};
  const EditSettings& settings = user_.settings.edit;
  const std::optional<Token> previous = std::exchange(previous_word_, token);
  if (at_.IsPrintCommand() && !settings.check_other_text) return {};
  if (settings.check_words && !IsRight(token.text)) return MakeFault(FaultKind::kSpelling, token);
  if (!settings.check_double_words || !previous || !IsSameWord(previous->text, token.text) ||
      IsSpellingException(user_, WStringToStdString(token.text))) {
    return {};
  }
  Fault fault = MakeFault(FaultKind::kDoubleWord, token);
  if (rules_ == Rules::kList) {
    const CodedText& text = at_.GetParagraph().text();
    std::u16string before;
    for (int i = previous->start; i < token.start; i = text.NextText(i)) before += text.At(i);
    fault.written.insert(0, before);
    fault.start.SetCharIndex(previous->start);
    previous_word_.reset();  // else two rows of the list would overlap
  }
  return fault;
}

bool FaultScanner::IsWrongPunctuation(const Token& token, const CDocHandle& in) const {
  const bool ends_paragraph = token.end >= in.GetParagraphLength();
  if (!ends_paragraph && token.text == u" ") return false;
  if (!user_.settings.edit.check_punctuation || HoldsNoSentences(in)) return false;
  if (ends_paragraph && (IsLiveEnd(in) || in.GetParagraph().text().PreviousText(token.end) == -1)) {
    return false;
  }
  const std::string separator = WStringToStdString(token.text);
  return !IsAcceptedPunctuation(separator, ends_paragraph) &&
         !IsSpellingException(user_, separator);
}

std::optional<Fault> FaultScanner::JudgeSeparator(const Token& token) {
  if (token.text.size() != 1 || !IsSpaceOrLockspace(token.text.front())) previous_word_.reset();
  if (!IsWrongPunctuation(token, at_)) return {};
  return MakeFault(FaultKind::kPunctuation, token);
}

}  // namespace quorvex
