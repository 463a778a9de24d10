#pragma once

#include <string>
#include <string_view>

#include "document/eng_doc.h"
#include "settings/user_set.h"
#include "settings/user_settings.h"
#include "translation/entries/entry_command.h"
#include "translation/text/output_writer.h"
#include "translation/tran_info.h"

namespace quorvex {

/// Carries out translated units one by one: text is joined with what stands before it, commands
/// change how later text looks or begin paragraphs. Each unit then is the previous one of the next.
class UnitWriter {
 public:
  UnitWriter(CTranInfo& stage, OutputWriter& writer, TranState& state)
      : stage_(stage), writer_(writer), state_(state) {}

  /// Has to come before an entry is read: what others have typed behind the last unit decides how
  /// it is written. False when nobody has.
  bool FollowText();
  /// The same for a number, which ends no sentence, whatever others have begun behind that one.
  void FollowTextWithNumber() {
    if (FollowsOthersText()) GoOnWithText();
  }

  /// `in_entry`: more pieces of the same entry follow.
  void Write(CTranEntry& unit, bool in_entry);

  /// Reads the pieces of entries as they are to be written at this place.
  EntryReader GetReader() const;

  /// Whether a toggling mark closes what the text before it has opened.
  bool Closes(const CTranEntry& unit) const;

  /// Whether there is a transcript for the unit to include.
  bool CanInclude(const CTranEntry& unit) const;

  /// Keeps what follows on the same page.
  void WriteConditionalPageBreak();

  /// Whether somebody is named in the paragraph at the end and has said nothing there yet.
  bool IsSpeakerSilent() const;
  /// Whom a script has interrupted. None if he has spoken before it and the script has named nobody
  /// else.
  std::optional<NamedSpeaker> FindInterruptedSpeaker() const;

 private:
  const UserSettings& settings() const { return writer_.document().user().settings; }
  bool FollowsOthersText() const;
  bool HasLeftBlank() const;
  void GoOnWithText();
  void Finish(CTranEntry& unit);
  void UpdateOutputs() { writer_.lines().Update(); }
  void ChooseClosingMark(CTranEntry& unit);

  // Commands without text: state_commands.cpp
  bool IsStateCommand(TranCode code) const;
  void RunStateCommand(CTranEntry& unit);
  void WriteLiteralMarker(char marker, int type);
  void PlaySound(const std::string& name);

  // Text: text_units.cpp
  AirMark FindAirMark(const CTranEntry& unit, int replaced) const;
  void WriteText(CTranEntry& unit);
  bool JoinsRedacted(const CTranEntry& unit) const;
  void Toggle(CTranEntry& unit);
  void EraseComma(CTranEntry& unit);
  void EraseSoftMark(CTranEntry& unit);
  bool EndsInQuotedComma() const;
  void EraseQuotedComma();
  void UnhyphenateMeasure(const CTranEntry& unit);
  void MatchNumbers(CTranEntry& unit);
  void FollowWords(CTranEntry& unit);
  int JoinAffix(CTranEntry& unit);
  int JoinSuffix(CTranEntry& unit);
  void JoinGlue(CTranEntry& unit);
  void WriteSeparator(CTranEntry& unit);
  void EraseForCarets(CTranEntry& unit);
  void AdjustTextBefore(CTranEntry& unit, int replaced);
  void SetLetterCase(CTranEntry& unit);
  void SetFirstLetter(CTranEntry& unit);
  void ChangePreviousWord(const CTranEntry& unit);
  void CountAndFrame(CTranEntry& unit);
  void WriteWithRaisedEnding(std::string_view text, int type);
  void WriteRun(std::string_view text, int type);
  void RepeatGrammar(const CTranEntry& unit);

  // Paragraphs: paragraph_units.cpp
  void WriteParagraph(CTranEntry& unit);
  void NameAgain(CTranEntry& unit, const NamedSpeaker& speaker);
  bool CanReuseParagraph(const CTranEntry& unit) const;
  bool AwaitsCorrection(const CTranEntry& next) const;
  void CloseEmptied(const std::string& mark);
  bool ContinuesSpeaker(const CTranEntry& unit) const;
  int FindFormatOfSpeech() const;
  std::string FindEndMark(const std::string& said, int next_base) const;
  std::string SetNextFormats(CTranEntry& unit);
  void ClosePunctuation(std::string mark);
  bool WasEnded() const;
  bool EndsAgain(const CTranEntry& unit, bool in_entry) const;
  bool FollowsDeletedWords() const;
  void BeginParagraph(const CTranEntry& unit, bool is_new);
  void SetTime(const ParagraphTime& time);
  void WritePrintCommand(const CTranEntry& unit);
  bool IsInUnstrokedParagraph() const;
  bool IsInParagraphOfOthers() const;
  bool IsInAsideOfOthers() const;
  bool HasLeftSentence() const;
  CParagraph* FindSpokenParagraph() const;
  bool MarksWrittenWords(const CTranEntry& unit) const;
  bool MarkLeftSentence(const CTranEntry& unit, bool in_entry);
  void MarkSpoken(CParagraph& spoken, const std::string& mark);
  void LeaveAside(const CTranEntry& unit);
  void GoOnInParagraph(int format, const ParagraphTime& time);
  void CloseForInsertion(int next_base);

  // Other documents, fonts, captions: insertion_units.cpp, caption_units.cpp
  void WriteInclusion(CTranEntry& unit);
  void GoOnWithIncluded(CTranEntry& unit);
  void SendCaptionCredit(const CTranEntry& unit);
  void ChangeFont(const CTranEntry& unit);
  int FindFont(const CTranEntry& unit);
  int AddFont(const FontEntry& font);
  void RunCaptionCommand(CTranEntry& unit);
  bool SendsCaptions() const;
  void BreakTeletextLine();
  void LeaveScript(CTranEntry& unit);

  CTranInfo& stage_;
  OutputWriter& writer_;
  TranState& state_;
  std::string pending_;  ///< the separator that is due before the unit
};

}  // namespace quorvex
