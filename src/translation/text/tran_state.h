#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "translation/entries/tran_entry.h"
#include "translation/text/said_dates.h"

namespace quorvex {

class CUserSet;
struct TranscriptHeader;

enum class CapitalsMode { kNormal, kCapitalized, kAllCaps, kLowerCase };

/// What the rules of agreement remember between words. Grammar of a language gives it its meaning.
struct GrammarState {
  int flags = 0;
  int subject = 0;
  int register_mark = 0;        ///< set by "/?IT" parts
  std::array<int, 3> values{};  ///< French: what the others were before the last word

  /// To be called when the last word has become another one, which is going to be looked at again.
  void ForgetLastWord() {
    flags = values[0];
    subject = values[1];
  }

  bool operator==(const GrammarState&) const = default;
};

struct WaitingUnit {
  CTranEntry unit;
  bool in_entry = false;  ///< more of its entry follows

  bool operator==(const WaitingUnit&) const = default;
};

/// The format and label of a paragraph that names who speaks.
struct NamedSpeaker {
  int format = 0;
  int label = 0;

  bool operator==(const NamedSpeaker&) const = default;
};

/// What the text tells of the speakers.
struct SpeakersInText {
  int next_format = 0;          ///< of whoever speaks on
  bool after_colloquy = false;  ///< an answer is given to somebody else than the examiner
  bool speaker_seen = false;    ///< since the last question or by-line
  std::string examiner;         ///< whom the last by-line names

  bool operator==(const SpeakersInText&) const = default;
};

/// Everything that the output stage remembers from one entry to the next. A value: a copy taken
/// before an entry and put back later makes the entry undone.
struct TranState {
  CTranEntry previous;  ///< the last unit carried out
  CTranEntry held;      ///< waits for the next unit: a prefix, a number, a paragraph
  CTranEntry conflict;  ///< waits for the word that decides it
  std::vector<WaitingUnit> behind_conflict;  ///< what came since: marks and commands decide nothing

  /// The next word is the first of a sentence. Quotation marks, brackets and commands before it
  /// leave that so.
  bool sentence_begins = false;
  CapitalsMode capitals = CapitalsMode::kNormal;
  bool glue = false;  ///< every word joins the one before it
  bool redact = false;
  std::string letter_template;  ///< "*" stands for the letter of a glued unit
  bool template_used = false;

  // Paragraphs
  int next_format = 0;  ///< of a default paragraph
  bool after_colloquy = false;
  bool guessed_paragraph = false;  ///< nobody knew the stroke that began it
  bool speaker_seen = false;       ///< a speaker has had the word since the last by-line
  std::string question_examiner;
  std::string answer_examiner;
  std::string closing_mark;  ///< the next paragraph break ends the sentence with it
  int sentence = 0;          ///< what has been seen of the sentence: decides between "." and "?"

  /// The last print command, heading or parenthetical that strokes have begun: its text may follow.
  int aside = 0;
  /// The text ends in a script, which has interrupted this paragraph. Live text begins another one,
  /// and a mark belongs to the sentence that was left.
  int before_script = 0;
  static constexpr int kNoParagraph = -1;  ///< a script begins the transcript
  /// Who had been named before the script and hadn't spoken yet. His first word brings his name.
  std::optional<NamedSpeaker> silent_speaker;

  // Numbers
  int number_format = CTranEntry::kNoNumberFormat;         ///< of the number being written
  int sticky_number_format = CTranEntry::kNoNumberFormat;  ///< of plain digits from now on
  int currency = -1;                                       ///< place in the user's list
  bool singular_currency = false;
  bool currency_follows = false;
  bool number_closed = false;          ///< no further word joins the number
  bool number_began_in_words = false;  ///< it goes on with "a hundred"
  bool hyphen_behind_number = false;   ///< the last word is bound to a number: "6-mile"
  NumberSense last_number = NumberSense::kOpen;
  int number_style = 0;  ///< a CNumStr::Style
  bool month_names = true;
  DatePlace date = DatePlace::kNone;
  SentenceTopic topic = SentenceTopic::kNone;
  Question question = Question::kNone;

  GrammarState grammar;
  int last_text_time = 0;  ///< milliseconds of the day

  /// The last of all units that wait to be written; none when nothing waits.
  CTranEntry* LastWaiting();
  const CTranEntry* LastWaiting() const { return const_cast<TranState*>(this)->LastWaiting(); }
  /// Forgets that unit, and returns the number of strokes that it stood for.
  int DropLastWaiting();
  int CountWaitingStrokes() const;
  /// All that waits will be redacted when it is written.
  void HideWaiting();

  /// The speaker's name in all that is remembered.
  void RenameSpeaker(const TranscriptHeader& header, const std::string& old_name,
                     const std::string& new_name);

  void SetSpeakers(const SpeakersInText& speakers);
  /// Somebody has corrected the text, which told something else of the speakers `then` than it does
  /// `now`. What strokes alone have told stays, as that a by-line was cut short.
  void FollowCorrections(const SpeakersInText& then, const SpeakersInText& now);

  /// For text that goes on at a place which no unit has led to.
  void SetSentenceBegins(bool begins) { sentence_begins = previous.capitalize_next = begins; }
  /// For text that goes on behind this unit, as the transcript tells it. "Mr." ends no sentence.
  void GoOnBehind(const CTranEntry& last) {
    previous = last;
    sentence_begins = last.capitalize_next && last.code != TranCode::kTitle;
  }

  /// The state in which a session of this user begins.
  static TranState AtStart(const CUserSet& user);

  bool operator==(const TranState&) const = default;
};

}  // namespace quorvex
