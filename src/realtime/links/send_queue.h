#pragma once

#include <algorithm>
#include <chrono>
#include <cstddef>
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "realtime/links/output_link.h"

namespace quorvex {

/// A talk with the receiver in the middle of the text. What comes after it waits until it is over.
class Exchange {
 public:
  using Time = std::chrono::steady_clock::time_point;

  virtual ~Exchange() = default;
  /// Goes on as far as it can now; true when it is over.
  virtual bool Advance(OutputLink& link, Time now) = 0;
};

/// What an output still has to send, with the waits that its receiver needs, in their order.
class SendQueue {
 public:
  using Time = std::chrono::steady_clock::time_point;
  using Duration = std::chrono::steady_clock::duration;

  /// Adds bytes, perhaps of a word or a record. These are known by their numbers, and later ones
  /// have higher ones.
  void Add(std::string_view bytes, int word = 0);
  /// Adds what a display goes by from then on, whatever else it misses.
  void AddSetting(std::string_view bytes);
  /// Notes that the bytes added last bring this word too, though it can't be told apart in them.
  void AddWordWithin(int word) { words_.push_back({sent_end_ + size_, sent_end_ + size_, word}); }
  /// Words leave no sooner than this after one another.
  void SetWordDistance(Duration distance) { word_distance_ = distance; }
  /// Notes that the bytes added last show so many letters.
  void NoteLetters(std::size_t letters);
  /// What follows erases what readers see. It leaves as soon as they can have read that, or at
  /// once: then all that still waits comes first, and only that has its time.
  void BeginErasing(bool at_once, bool is_of_script) {
    Step& step = AddStep();
    step.erases = true;
    step.hurries = at_once;
    step.is_of_script = is_of_script;
  }
  /// What follows is a row that pushes the uppermost of `rows` off the screen. It leaves as soon as
  /// readers can have read that one or, when both are live, have noticed its last words.
  void BeginRow(int rows, bool is_of_script) {
    Step& step = AddStep();
    step.rows = rows;
    step.is_of_script = is_of_script;
  }
  /// What follows is a word that keeps its distance.
  void BeginWord() { AddStep().begins_word = true; }
  void AddPause(Duration pause);
  void AddExchange(std::unique_ptr<Exchange> exchange);
  /// The last bytes that were sent got lost on their way: they go out again before all others.
  void SendAgain(std::size_t count);
  /// What the function adds goes out before all that waits.
  void AddInFront(const std::function<void()>& add);
  /// What another queue still has to send goes out behind what is here already.
  void TakeWaiting(SendQueue& earlier);
  /// Has blanks go out in the place of a word that is still to leave, or has to leave again. The
  /// link gets them in what it keeps.
  void Hide(int word, OutputLink& link);
  /// Has nothing go out in the place of a record that is still to leave, or has to leave again. In
  /// what the link keeps, an empty record of the same length takes its place.
  using MakeBytes = std::function<std::string(std::size_t length)>;
  void Drop(int record, OutputLink& link, const MakeBytes& make_empty);
  /// What is to leave in the place of a word; none where it stays as it is.
  using ReadWord = std::function<std::optional<std::string>(int word, bool keeps_length)>;
  /// To be called when a piece is `leaving`: its words leave as they are read now. One that leaves
  /// again `keeps_length`, since backspaces for it may wait behind it.
  void ReadLeaving(bool keeps_length, const ReadWord& read);
  /// Blanks the word in what has left and may get lost, such as rows that are sent again.
  void HideInSentRows(std::u16string_view word);
  /// The first word that hasn't left yet and isn't just leaving; none when all have.
  std::optional<int> GetNextWord() const { return GetWordBehind(sent_end_ + leaving_); }
  /// The first word that isn't among the first bytes that there ever were.
  std::optional<int> GetWordBehind(std::size_t bytes) const;
  /// Notes that what was added last is complete: a receiver that has got all until here can go on
  /// with anything else.
  void EndRecord();
  /// The word of which only a part has left, if there is one.
  std::optional<int> FindCutWord() const;
  struct Word {
    std::size_t begin;  ///< among all bytes that there ever were
    std::size_t end;
    int number = 0;
    bool is_dropped = false;
  };
  /// The rest of a record of which a receiver has got only a part, and where the words stand in it.
  struct BegunRecord {
    std::string rest;
    std::vector<Word> words;
  };
  BegunRecord TakeBegunRecord();
  /// Has such a rest go out before all others.
  void GoOnWithRecord(const BegunRecord& record);
  /// Notes that what waits now are rows which a screen shows again, with so many letters: no number
  /// leads to their words. All come at once, and readers get the time for one after the other.
  void MarkRows(std::vector<std::size_t> letters) {
    rows_end_ = sent_end_ + size_;
    AddStep().shown_again = std::move(letters);
  }
  struct LastRows {
    int count = 0;
    std::string head;         ///< what the first one begins with, before its first word
    std::optional<int> word;  ///< that one
  };
  /// Leaves out what a screen would have lost by now: all but the last rows, and all before it was
  /// cleared. None if there is no more.
  std::optional<LastRows> KeepLastRows(int rows);
  /// Whether what is added from now on are prepared rows or captions, which the user has picked.
  void SetPicked(bool on) { is_picked_ = on; }
  /// Leaves out all of these. Returns whether there was anything to be read.
  bool LeaveOutPicked();
  /// Adds a row above the first one that waits.
  void AddRowAbove(std::string_view row);
  bool HoldsRows() const { return sent_end_ < rows_end_; }
  /// Whether a row or a caption waits until readers are done with another one.
  bool HoldsNewRows() const {
    return std::ranges::any_of(steps_, [](const Step& s) { return s.rows > 0 || s.erases; });
  }
  void Clear();
  /// Whatever is added from now on only ends what was said. It leaves no sooner than `reading_time`
  /// after the receiver has got all that comes before it.
  void BeginEnding(Duration reading_time);
  /// To be called when something is said after all: what hasn't left yet of the ending never will.
  /// True if there was any: the receiver may be in any state then.
  bool DropEnding();
  /// Whether nothing has been said since the ending began.
  bool IsEnding() const { return is_ending_; }
  /// Whether the receiver has got something of the ending.
  bool HasBegunEnding() const { return sent_end_ > ending_begins_; }
  /// What the function does with the queue concerns only what waits before the ending.
  void SetEndingAside(const std::function<void()>& work);
  /// Whether nothing waits but the ending.
  bool HasSaidAll() const { return steps_.empty() || steps_.front().is_ending; }
  /// Whether what comes next could leave, and is only given its time.
  bool IsGivingTime() const { return gives_time_; }
  /// To be called when the program can't wait any longer: words need no distance, readers get no
  /// time.
  void Hurry() { hurry_ = true; }
  /// To be called when others go on on the screen: until this is false again nothing waits, not
  /// even for an answer.
  void SetWaitingForNobody(bool on) { waits_for_nobody_ = on; }

  /// Sends what may leave now. False when the link doesn't take any more for the moment. `leaving`
  /// is called before each piece goes to the link.
  bool Pump(OutputLink& link, Time now, const std::function<void()>& leaving);

  bool empty() const { return steps_.empty(); }
  std::size_t size() const { return size_; }  ///< in bytes
  std::size_t sent() const { return sent_end_; }

 private:
  struct Step {
    std::string bytes;
    Duration pause{};
    Duration reading_time{};
    std::unique_ptr<Exchange> exchange;
    std::size_t letters = 0;
    bool erases = false;
    bool hurries = false;
    int rows = 0;
    bool is_of_script = false;
    bool begins_word = false;
    bool is_complete = false;  ///< later bytes are a step of their own
    bool is_setting = false;
    bool is_ending = false;
    bool is_picked = false;
    bool comes_late = false;               ///< with others that a screen has missed
    std::vector<std::size_t> shown_again;  ///< the letters of each row

    bool IsText() const { return !bytes.empty(); }
    bool IsEmpty() const {
      return !IsText() && !exchange && !begins_word && !erases && shown_again.empty() &&
             rows == 0 && letters == 0 && pause == Duration() && reading_time == Duration();
    }
  };

  Step& AddStep();
  std::size_t CountBegunRecord() const;
  /// Whether the screen is blanked at once as soon as all that waits before that has left.
  bool IsToBeBlanked() const { return std::ranges::any_of(steps_, &Step::hurries); }
  bool IsTooEarly(const Step& step, const OutputLink& link, Time now);
  /// Calls a function for each piece of bytes with a part of the word: it gets the piece, and where
  /// the part begins and ends there.
  template <typename Change>
  void ChangeBytes(const Word& word, Change change);
  void Blank(const Word& word);
  void MoveBehind(std::size_t end, std::ptrdiff_t by);
  void ForgetBetween(std::size_t from, std::size_t to, std::ptrdiff_t by);
  void LeaveOutDropped();
  void NoteSent(std::string_view bytes);
  void NoteShown(std::size_t letters, Time now);
  void NoteShownAgain(const std::vector<std::size_t>& letters, Time now);

  std::deque<Step> steps_;
  std::size_t size_ = 0;
  std::deque<Word> words_;
  std::deque<std::size_t> record_ends_;
  bool goes_on_ = false;      ///< the first bytes of all are the rest of a record
  std::string sent_;          ///< the last bytes that have left
  std::size_t sent_end_ = 0;  ///< how many have in all
  std::size_t leaving_ = 0;   ///< bytes that are just given to the link
  std::size_t once_sent_ = 0;  ///< where the last bytes end that have left at any time
  std::size_t rows_end_ = 0;
  std::size_t ending_begins_ = 0;
  Duration word_distance_{};
  std::optional<Time> last_word_;
  std::optional<Time> pause_end_;
  std::optional<Time> last_sent_;
  std::size_t shown_end_ = 0;  ///< among all bytes, where the last ones end that show letters
  Time letters_left_at_{};     ///< when these have left
  Time read_at_{};             ///< when readers are done with them
  Time late_words_read_at_{};  ///< the same for those that had to wait before they left
  struct Row {
    bool is_of_script = false;
    bool comes_late = false;  ///< at once with others
    Time shown_at{};          ///< its last letters
    Time read_at{};
  };
  std::deque<Row> rows_{1};  ///< the last ones since the screen was erased
  bool is_ending_ = false;
  bool is_picked_ = false;
  bool gives_time_ = false;
  bool hurry_ = false;
  bool waits_for_nobody_ = false;
};

}  // namespace quorvex
