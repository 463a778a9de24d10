#include "suggest/list/cursor_menu.h"

#include <algorithm>

#include "command_ids.h"
#include "core/resources.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/dix_doc.h"
#include "string_ids/suggest.h"
#include "suggest/analysis/untran_analyzer.h"
#include "suggest/list/fixed_menus.h"
#include "suggest/list/word_forms.h"

namespace quorvex {
namespace {

/// Whether the text is mostly single letters, as in a name that was spelled out.
bool IsSpelledOut(std::string_view text) {
  constexpr std::size_t kShortest = 6;
  const std::size_t blanks = CountChar(text, ' ');
  return text.size() >= kShortest && blanks > 0 && blanks / 4 == text.size() / 8;
}

/// The text without braces and "^", in capitals, so that "{^ing}" compares equal to the "ing" that
/// it wrote.
std::string AsRead(std::string_view text) {
  std::string read = ToUpperCase(text);
  std::erase_if(read, [](char c) { return IsOneOf(c, u"{^}"); });
  return read;
}

class CursorMenu {
 public:
  CursorMenu(SuggestionList& list, const CursorSituation& at, const CUserSet& user,
             UntranAnalyzer& analyzer)
      : list_(list), at_(at), user_(user), analyzer_(analyzer) {}

  void Build() {
    if (at_.is_empty_document) return AddEmptyDocumentMenu();
    if (!at_.block) AddConflict();
    if (at_.cursor_jumped) Add(cmd::kLastEditPoint);
    if (at_.block) return AddBlockMenu(*at_.block);
    if (at_.text_type == kFieldText) return AddFieldMenu();
    AddSpeakers();
    if (at_.before_start) return AddParagraphTypes();
    AddEndOfTyping();
    if (at_.at_paragraph_end) {
      AddParagraphEnd();
    } else if (at_.at_text_start) {
      AddParagraphStart();
    }
    if (LooksMistyped()) Add(cmd::kTypeText);
    AddWordAndStrokes();
    AddTail();
  }

 private:
  void Add(int command, int label_id = 0) { list_.AddCommand(command, label_id); }
  void AddText(int code, std::string_view text, const DixEntry& entry = {}) {
    list_.AddWord(code, StdStringToWString(text), entry);
  }
  bool IsUntranslate() const { return at_.text_type == kUntranslated; }

  void AddEmptyDocumentMenu() {
    Add(cmd::kImportFile);
    Add(cmd::kReadBlock, str::kSuggestInsertAFileHere);
    for (const int command : {cmd::kNewParagraph, cmd::kTypeText, cmd::kUserSettings}) Add(command);
  }

  void AddConflict() {
    // The number of a choice is its place in the conflict, so a text that comes twice must be
    // listed twice. A blank behind the second one makes it different.
    for (const std::string& choice : at_.conflict_choices) {
      std::u16string label = StdStringToWString(choice);
      while (list_.GetCount() < SuggestionList::kMostItems &&
             !list_.AddWord(SuggestionList::kChoice, label)) {
        label += u' ';
      }
    }
    const int type = at_.text_type;
    if (list_.IsEmpty() && type != kConflict && type != kUserSelected && type != kAutoSelected)
      return;
    Add(cmd::kGlobal);
    Add(cmd::kDeleteWord, str::kSuggestDeleteConflict);
  }

  void AddBlockMenu(const DixEntry& block) {
    constexpr int kMostTexts = 4;
    list_.title = LoadResStringW(str::kSuggestTextTitle);
    list_.selected_entry = block;
    std::string text = block.text;
    ReplaceAll(text, "{~}", " ");
    if (at_.block_in_one_paragraph) {
      if (IsSpelledOut(text)) AddJoinedLetters(text);
      at_.has_voice ? AddSpeechAlternatives(block)
                    : AddUntranSuggestions(list_, analyzer_, kMostTexts);
    }
    Add(cmd::kCopy);
    ReplaceAll(text, "{pgh}", " ");
    if (!text.empty() && !at_.block_is_hidden) AddText(str::kSuggestWebSearchLead, text, block);
    if (at_.is_live) Add(cmd::kAddDictionaryEntry, str::kSuggestAutoBrief);
    Add(cmd::kTextAttributes);
    list_.AddWord(str::kSuggestPunctuationSurround);
    Add(cmd::kMarkBack, str::kSuggestMarkMorePriorText);
    Add(cmd::kBlockMark, str::kSuggestMarkMoreText);
    Add(cmd::kWriteBlock);
    Add(cmd::kSeparateBlock);
  }

  void AddJoinedLetters(std::string text) {
    std::string hyphenated = text;
    std::ranges::replace(hyphenated, ' ', '-');
    AddText(SuggestionList::kWord, hyphenated);
    std::erase(text, ' ');
    AddText(SuggestionList::kWord, text);
  }

  void AddFieldMenu() {
    if (at_.character == u'{') Add(cmd::kNextNonResolved, str::kSuggestFillInThisField);
    Add(cmd::kFillInBlanks, str::kSuggestFillInAllBlanks);
    Add(cmd::kBlankField, str::kSuggestModifyField);
    Add(cmd::kDeleteWord, str::kSuggestDeleteFormField);
    Add(cmd::kJobVariables);
  }

  void AddSpeakers() {
    constexpr std::size_t kLastOffered = 2;
    if ((!at_.before_start && !at_.at_text_start) || at_.format_base != kPghSpeaker) return;
    for (std::size_t i = 1; i <= kLastOffered && i < at_.speakers.size(); ++i) {
      if (at_.speakers[i].empty()) break;
      AddText(SuggestionList::kSpeaker, at_.speakers[i]);
    }
    Add(cmd::kSpeakerStyle, str::kSuggestChangeSpeaker);
  }

  void AddParagraphTypes() {
    Add(cmd::kJoinParagraph);
    Add(cmd::kNewParagraph, str::kSuggestAnyParagraphType);
    for (const int command :
         {cmd::kQuestionStyle, cmd::kAnswerStyle, cmd::kSpeakerStyle, cmd::kContinuationStyle,
          cmd::kFixedStyle, cmd::kParentheticalStyle, cmd::kCenteredStyle, cmd::kRightFlushStyle}) {
      Add(command);
    }
  }

  void AddEndOfTyping() {
    if (at_.type_in_active) {
      Add(cmd::kReturn, str::kSuggestFinishTypingInText);
    } else if (at_.types_in_word && IsWordChar(at_.character)) {
      Add(cmd::kReturn, str::kSuggestDeleteOldWord);
    }
  }

  void AddParagraphEnd() {
    if (at_.next_format == kSpeakerFormat)
      Add(cmd::kQuestionStyle, str::kSuggestByLineQuestionSpeaker);
    if (at_.next_format == kQuestionFormat)
      Add(cmd::kSpeakerStyle, str::kSuggestByLineSpeakerQuestion);
    Add(cmd::kReadBlock, str::kSuggestInsertAFileHere);
    for (const int command : {cmd::kPeriodAtEnd, cmd::kQuestionMarkAtEnd, cmd::kDashAtEnd})
      Add(command);
  }

  void AddParagraphStart() {
    if (at_.format == kSpeakerFormat) Add(cmd::kQuestionStyle, str::kSuggestByLineSpeakerQuestion);
    if (at_.format == kQuestionFormat) Add(cmd::kSpeakerStyle, str::kSuggestByLineQuestionSpeaker);
    if (at_.format_base == kPghNormal || at_.previous_format == at_.format)
      Add(cmd::kJoinParagraph);
    Add(cmd::kMoveHome, str::kSuggestModifyParagraphType);
    if (at_.character != u'-') list_.AddWord(str::kSuggestContinuationDashes);
  }

  /// Whether the character is one that reporters leave where something has to be typed later.
  bool LooksMistyped() const {
    const char16_t c = at_.character;
    return (IsUntranslate() && !IsOneOf(ToUpperChar(c), u"#STKPWHRAOEUFBLGDZ")) ||
           IsOneOf(c, u"[]^*@") ||
           (!at_.at_paragraph_end && !IsWordChar(c) && at_.next_character == c);
  }

  void AddWordAndStrokes() {
    const bool has_word = at_.word && !at_.types_in_word;
    // The speller would take steno for a misspelt word, and its guesses would leave no room for
    // what the strokes may have meant.
    const bool is_steno = IsUntranslate() && at_.GetStrokeCount() > 0 && !at_.has_voice;
    if (has_word && !is_steno) AddWordForms(list_, *at_.word, at_.IsTypedText(), user_);
    // A mark's stroke taken apart gives words that nobody has meant.
    const bool is_mark =
        !is_steno && std::ranges::none_of(at_.strokes.text, [](char c) { return IsWordChar(c); });
    if (at_.has_voice) {
      AddSpeechAlternatives(FirstStrokes(at_.GetStrokeCount()));
    } else if (!at_.IsTypedText() && at_.GetStrokeCount() > 0 && !is_mark) {
      AddCandidates();
    }
    if (!is_steno) return;
    AddStrokesOneByOne();
    Add(cmd::kDeleteWord, str::kSuggestDeleteUntranslate);
    Add(cmd::kGlobal);
    Add(cmd::kTypeText);
    if (has_word) AddWordForms(list_, *at_.word, false, user_);
  }

  DixEntry FirstStrokes(int count, std::string text = {}) const {
    DixEntry entry{.key = at_.strokes.key.substr(0, count * kKeyBytes), .text = std::move(text)};
    entry.SetLayout(at_.strokes.GetLayout());
    return entry;
  }

  void AddCandidates() {
    constexpr int kMostCandidates = 8;
    const int translated = IsUntranslate() ? 0 : at_.GetStrokeCount();
    analyzer_.guesses_spelling = at_.untranslate_in_reach;
    analyzer_.SetEntry(at_.strokes);
    analyzer_.Analyze(UntranAnalyzer::kAllKinds, at_.GetStrokeCount());
    for (int i = 0; i < std::min(analyzer_.GetCandidateCount(), kMostCandidates); ++i) {
      const DixEntry& candidate = analyzer_.GetCandidate(i);
      const int count = static_cast<int>(StrokeCount(candidate.key));
      const auto has_text = [&](const SuggestionItem& item) {
        return item.entry.text == candidate.text;
      };
      // A candidate must end where a translation ends. Otherwise it would take away some strokes of
      // a translation and leave the rest unexplained.
      if (std::ranges::count(at_.translation_ends, count) == 0 ||
          (translated > 0 && AsRead(candidate.text) == AsRead(at_.strokes.text)) ||
          std::ranges::any_of(list_.items(), has_text)) {
        continue;
      }
      const std::string more = count > translated ? "   (" + IntToString(count) + ")" : "";
      AddText(SuggestionList::kEntry, candidate.text + more, FirstStrokes(count, candidate.text));
    }
  }

  void AddStrokesOneByOne() {
    const int count = at_.GetStrokeCount();
    if (count < 2 || count > static_cast<int>(StrokeCount(at_.strokes.key)) ||
        !analyzer_.main_dictionary()) {
      return;
    }
    std::vector<std::string> words;
    for (int i = 0; i < count; ++i) {
      DixEntry single = FirstStrokes(0);
      single.key = KeyBytes(KeysAt(at_.strokes.key, i));
      if (analyzer_.main_dictionary()->Lookup(single)) words.push_back(single.text);
    }
    std::string text = JoinStrings(words, ' ');
    ReplaceAll(text, " {", "{");
    ReplaceAll(text, "} ", "}");
    if (!text.empty()) AddText(SuggestionList::kEntry, text, FirstStrokes(count, text));
  }

  void AddSpeechAlternatives(DixEntry entry) {
    for (const std::string& text : at_.speech_alternates) {
      entry.text = text;
      AddText(SuggestionList::kEntry, text, entry);
    }
  }

  void AddTail() {
    if (!at_.IsTypedText()) Add(cmd::kGlobal);
    if (at_.GetStrokeCount() > 1) Add(cmd::kReverseTranslation);
    if (!at_.type_in_active && !at_.types_in_word) Add(cmd::kTypeText);
    Add(cmd::kNewParagraph, str::kSuggestInsertAnyPghType);
    Add(cmd::kDeleteWord);
    Add(cmd::kGoTo);
    Add(cmd::kNextNonResolved, str::kSuggestScanToUnresolvedItem);
    if (at_.has_searched) {
      Add(cmd::kFindNext);
      Add(cmd::kFindPrevious);
    } else {
      Add(at_.is_playing ? cmd::kPause : cmd::kPlay);
      Add(cmd::kUserSettings);
    }
    Add(cmd::kFind);
    list_.KeepFirst(SuggestionList::kMostItems - 1);
    // On a conflict, the key "0" chooses the next text even before the list has come up, so it must
    // do the same in the list.
    at_.conflict_choices.empty() ? Add(cmd::kBlockMark)
                                 : Add(cmd::kTypeZero, str::kSuggestNextChoice);
  }

  SuggestionList& list_;
  const CursorSituation& at_;
  const CUserSet& user_;
  UntranAnalyzer& analyzer_;
};

}  // namespace

void AnalyseCursor(SuggestionList& list, const CursorSituation& at, const CUserSet& user,
                   UntranAnalyzer& analyzer) {
  list.Clear();
  CursorMenu(list, at, user, analyzer).Build();
}

}  // namespace quorvex
