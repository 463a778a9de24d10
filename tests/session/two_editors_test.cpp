#include <algorithm>
#include <deque>
#include <list>
#include <map>
#include <random>
#include <set>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "core/language/language_rules.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/files/open_transcript.h"
#include "document/files/saving.h"
#include "document/markup.h"
#include "document/model/paragraph_label.h"
#include "document/model/word_moves.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/blocks/marking.h"
#include "editor/edit_commands.h"
#include "editor/edit_session.h"
#include "editor/typing/deleting.h"
#include "editor/typing/typed_text.h"
#include "editor/utilities/document_utilities.h"
#include "session/peer/simulated_network.h"
#include "string_ids/edit_commands.h"
#include "string_ids/editor.h"
#include "string_ids/session.h"
#include "support/random_runs.h"
#include "support/scripted_prompts.h"
#include "translation/road.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using Words = std::set<std::string>;

/// A reporter and a scopist at work on one transcript, in which no word stands twice.
struct TwoEditors {
  explicit TwoEditors(
      unsigned seed, const std::function<void(CEngDoc&)>& before_sharing = [](CEngDoc&) {})
      : random(seed) {
    // A word that no longer begins its sentence loses its capital.
    SetSpellChecker([](std::string_view) { return true; });
    for (int paragraph = 0; paragraph < 6; ++paragraph) {
      road.WriteEntries({paragraph % 2 ? "{A}" : "{Q}"});
      for (int i = 0; i < 7; ++i) WriteWord();
      road.WriteEntries({paragraph % 2 ? "{.}" : "{?}"});
    }
    road.session()->FlushPending();
    before_sharing(road.document());
    host.Share(road.document());
    guest.Join(copy);
    network.Run(1s);
    network.longest_delay = std::chrono::milliseconds(1 + Pick(300));
    for (CEngDoc* document : {&road.document(), &copy}) {
      editors.push_back(std::make_unique<EditSession>(*document));
    }
  }
  ~TwoEditors() { editors.clear(); }

  /// A second scopist joins them.
  void AddGuest() {
    stations.push_back(&network.Add(road.user));
    stations.back()->Join(others_copy);
    network.Run(3s);
    copies.push_back(&others_copy);
    editors.push_back(std::make_unique<EditSession>(others_copy));
  }

  void LogChanges() {
    WriteFile(road.document(), false, false);
    road.document().Get<Saving>().Wait();
  }

  /// The host ends the program, or it crashes, and opens the job again.
  void RestartHost(bool is_crash, const std::function<void()>& meanwhile = {}) {
    if (is_crash) {
      road.Crash();
    } else {
      road.End();
      ASSERT_TRUE(road.document().Get<Saving>().Finish(false));
    }
    editors[0] = nullptr;
    road.document().companions().Remove<SharedSession>();
    network.Cut(*stations[0]);
    road.OpenAgain();
    editors[0] = std::make_unique<EditSession>(road.document());
    if (meanwhile) meanwhile();
    stations[0] = &network.Add(road.user);
    stations[0]->Share(road.document());
    if (is_crash) {
      ASSERT_TRUE(road.Begin());
    }
  }

  int Pick(int count) { return static_cast<int>(random() % count); }

  /// A word that isn't like any other.
  std::string MakeWord() {
    constexpr std::string_view kConsonants = "bdfgklmnprstvz";
    std::string word;
    for (int rest = 37 * ++made; word.size() < 8; rest /= 7) {
      word += kConsonants[rest % 14];
      word += "aeiou"[rest % 5];
    }
    return word + kConsonants[made % 14] + "aeiou"[made / 14 % 5] + kConsonants[made / 70];
  }
  void WriteWord() {
    const std::string word = MakeWord();
    written.insert(word);
    road.WriteEntries({word});
  }

  bool IsTold(int who = 1) const { return !stations[who]->notices.empty(); }
  bool IsWhole(const std::string& word) const {
    return written.contains(word) ||
           std::ranges::any_of(typed, [&](const Words& words) { return words.contains(word); });
  }
  /// Whether two type behind the same letter, and so see that they write one word.
  bool AreInOneWord() const {
    for (std::size_t i = 1; i < editors.size(); ++i) {
      const CDocHandle& one = editors[i]->cursor;
      for (std::size_t j = 0; j < i; ++j) {
        const CDocHandle& other = editors[j]->cursor;
        const bool is_same = one.GetParagraphId() == other.GetParagraphId() &&
                             one.index() == other.index() && one.index() > 0;
        if (is_same && IsWordChar(one.GetPreviousChar())) return true;
      }
    }
    return false;
  }
  void ExpectAlike() {
    for (const CEngDoc* each : copies) {
      EXPECT_TRUE(each->GetParagraphs() == road.document().GetParagraphs());
    }
  }

  /// The words that are lost, doubled or torn. What the guest has typed may be missing if he was
  /// told.
  std::string FindFaults() const {
    if (is_spoiled) return {};
    std::map<std::string, int> count;
    for (const std::string& each : road.Paragraphs()) {
      std::string text = ToLowerCase(each);
      if (text.starts_with("q") || text.starts_with("a")) text[0] = ' ';
      for (char& c : text) c = c >= 'a' && c <= 'z' ? c : ' ';
      for (const std::string& word : SplitString(text, ' ')) ++count[word];
    }
    count.erase("");
    std::string faults;
    const auto check = [&](const Words& words, int least) {
      for (const std::string& word : words) {
        const int times = count[word];
        count.erase(word);
        if (times > 1 || (times < least && !deleted.contains(word))) {
          faults += word + ' ' + std::to_string(times) + "; ";
        }
      }
    };
    check(written, 1);
    check(typed[0], 1);
    for (std::size_t who = 1; who < stations.size(); ++who) check(typed[who], IsTold(who) ? 0 : 1);
    for (const auto& [word, times] : count) faults += "torn: " + word + "; ";
    return faults;
  }

  /// The words of a copy that aren't hidden.
  static Words ListReadable(const CEngDoc& document) {
    Words words;
    for (const CParagraph* each = &document.GetFirstParagraph(); each; each = each->Next()) {
      const CodedText& text = each->text();
      std::string word;
      for (int i = text.SkipCodes(0); i <= text.size(); i = text.NextText(i)) {
        const bool is_hidden = each->GetRunAttributesAt(i).type == kRedactedText;
        if (i < text.size() && IsWordChar(text.At(i)) && !is_hidden) {
          word += WideToUtf8(ToLowerW(std::u16string(1, text.At(i))));
        } else if (!word.empty()) {
          words.insert(std::exchange(word, {}));
        }
        if (i == text.size()) break;
      }
    }
    return words;
  }

  /// The words that somebody has redacted and that can be read all the same.
  std::string FindReadable() const {
    std::string readable;
    const auto read = [&](const CEngDoc& document) {
      for (const std::string& word : ListReadable(document)) {
        if (redacted.contains(word)) readable += word + ' ';
      }
    };
    read(road.document());
    for (const CEngDoc* each : copies) read(*each);
    return is_spoiled ? "" : readable;
  }

  Road road;
  SimulatedNetwork network{road.clock};
  Station& host = network.Add(road.user);
  Station& guest = network.Add(road.user);
  CEngDoc copy;
  CEngDoc others_copy;
  std::vector<Station*> stations{&host, &guest};
  std::vector<CEngDoc*> copies{&copy};  ///< those of the guests
  std::vector<std::unique_ptr<EditSession>> editors;
  std::mt19937 random;
  int made = 0;
  Words written;   ///< by strokes
  Words typed[3];  ///< by each of them
  Words deleted;
  Words redacted;
  /// Somebody has seen the other type, and has written or deleted in the midst of the word.
  bool is_spoiled = false;
};

/// What one of the two does, key by key.
class Deed {
 public:
  enum Kind {
    kType,
    kDelete,
    kReplace,
    kSplit,
    kJoin,
    kMove,
    kFormat,
    kUndo,
    kRedact,
    kAll,
    kTypeOver,  ///< marks a word and types another one over it
  };

  Deed(TwoEditors& two, int who) : two_(two), edit_(*two.editors[who]), who_(who) {}
  /// Does it at a word of a paragraph. Both are counted from 0.
  Deed(TwoEditors& two, int who, Kind kind, int paragraph, int word)
      : two_(two), edit_(*two.editors[who]), who_(who) {
    Then(kind, paragraph, word);
  }

  void Then(Kind kind, int paragraph, int word) {
    Go(paragraph, word);
    Do(kind, 3);
  }
  /// Goes to a word wherever that is by now, and leaves the next ones alone.
  void Then(Kind kind, const std::string& word) {
    GoTo(word);
    Do(kind, 1);
  }

  Deed(const Deed&) = delete;  // the keys belong to this one
  Deed& operator=(const Deed&) = delete;

  bool GoesOn() const { return !keys_.empty(); }
  void PressKey() {
    keys_.front()();
    keys_.pop_front();
  }

 private:
  void Do(Kind kind, int most_words) {
    if (kind == kDelete || kind == kUndo) Delete(1 + two_.Pick(most_words));
    if (kind == kReplace) Delete(1);
    if (kind == kTypeOver) MarkWord();
    if (kind == kType || kind == kReplace || kind == kTypeOver) Type();
    if (kind == kSplit) keys_.push_back([this] { RunEditCommand(edit_, cmd::kQuestionStyle); });
    if (kind == kJoin) keys_.push_back([this] { JoinParagraph(edit_); });
    if (kind == kMove) Move(1 + two_.Pick(5));
    if (kind == kFormat) Change([this] { edit_.cursor.GetParagraph().SetFormat(1); });
    if (kind == kUndo) {
      keys_.push_back([this] {
        if (has_deleted_) edit_.Undo();
      });
    }
    if (kind == kRedact) Redact(1 + two_.Pick(3));
  }

  void Change(std::function<void()> work) {
    keys_.push_back([this, work] { edit_.Change(work); });
  }

  void Go(int paragraph, int word) {
    keys_.push_back([=, this] {
      edit_.Move([&] {
        CDocHandle at(edit_.document());
        for (int i = 0; i < paragraph; ++i) at.StepParagraph(true);
        at.SkipToTextChar();
        for (int i = 0; i < word; ++i) MoveWord(at, true);
        edit_.PlaceCursor(at);
      });
    });
  }

  void GoTo(const std::string& word) {
    keys_.push_back([=, this] {
      edit_.Move([&] {
        CDocHandle at(edit_.document());
        std::size_t letters = 0;
        do {
          letters = ToLowerCase(WideToUtf8(at.GetParagraph().GetPlainText())).find(word);
        } while (letters == std::string::npos && at.StepParagraph(true));
        at.SkipToTextChar();
        at.MoveChars(static_cast<int>(letters));
        edit_.PlaceCursor(at);
      });
    });
  }

  void Type() {
    const std::string word = two_.MakeWord();
    two_.typed[who_].insert(word);
    keys_.push_back([=, this] {
      const CDocHandle& at = edit_.cursor;
      if (!edit_.block.IsEmpty()) return TypeChar(edit_, word.front());
      if (at.IsAtParagraphEnd() || at.GetChar() == u' ') TypeBlankBehindWord();
      TypeChar(edit_, word.front());
    });
    for (const char letter : word.substr(1) + ' ') {
      keys_.push_back([=, this] { TypeChar(edit_, letter); });
    }
  }

  /// The last word of a paragraph has none behind it.
  void TypeBlankBehindWord() {
    if (IsWordChar(edit_.cursor.GetPreviousChar())) TypeChar(edit_, u' ');
  }

  Words Mark(int words) {
    Words marked;
    edit_.Move([&] {  // first takes in what waits at the live end
      CDocHandle end(edit_.cursor);
      for (int i = 0; i < words; ++i, MoveWord(end, true)) {
        const std::string word = ToLowerCase(WideToUtf8(GetWordAt(end)));
        if (!word.empty()) marked.insert(word);
        two_.is_spoiled |= !word.empty() && !two_.IsWhole(word);
      }
      edit_.Select(edit_.cursor, end);
    });
    return marked;
  }

  void MarkWord() {
    keys_.push_back([this] { two_.deleted.merge(Mark(1)); });
  }

  void Delete(int words) {
    keys_.push_back([=, this] {
      two_.deleted.merge(Mark(words));
      has_deleted_ = !edit_.block.IsEmpty();
      RunEditCommand(edit_, cmd::kDelete);
    });
  }

  void Redact(int words) {
    keys_.push_back([=, this] {
      two_.redacted.merge(Mark(words));
      SetBlockTextType(edit_, kRedactedText);
      edit_.Move([&] { edit_.ClearBlock(); });
    });
  }

  void Move(int words) {
    keys_.push_back([=, this] {
      Mark(words);
      moved_ = {};
      CutBlock(edit_, [&](const ClipboardBlock& cut) {
        moved_ = cut;
        return true;
      });
    });
    Go(two_.Pick(6), two_.Pick(7));
    keys_.push_back([this] {
      if (moved_.transcript.empty()) return;
      TypeBlankBehindWord();
      PasteBlock(edit_, moved_);
      const CDocHandle& at = edit_.cursor;
      CDocHandle next(at);
      next.SkipToTextChar();
      if (at.GetPreviousChar() != u' ' && !next.IsAtParagraphEnd()) TypeChar(edit_, u' ');
    });
  }

  TwoEditors& two_;
  EditSession& edit_;
  const int who_;
  ClipboardBlock moved_;
  bool has_deleted_ = false;
  std::deque<std::function<void()>> keys_;
};

/// Lets all do theirs at the same time, perhaps while strokes come in.
void PressKeys(TwoEditors& two, const std::vector<Deed*>& deeds, bool is_live) {
  while (std::ranges::any_of(deeds, &Deed::GoesOn)) {
    Deed& deed = *deeds[two.Pick(static_cast<int>(deeds.size()))];
    if (deed.GoesOn()) deed.PressKey();
    two.is_spoiled |= two.AreInOneWord();
    if (is_live && two.Pick(20) == 0) two.WriteWord();
    two.network.Run(std::chrono::milliseconds(20 + two.Pick(60)));
  }
}

void DoTogether(TwoEditors& two, const std::vector<Deed*>& deeds, bool is_live) {
  PressKeys(two, deeds, is_live);
  two.road.session()->FlushPending();
  two.network.Run(12s);
  two.ExpectAlike();
}

/// In front of a paragraph, counted from 0.
CDocHandle FindParagraph(CEngDoc& document, int paragraph) {
  CDocHandle at(document);
  for (int i = 0; i < paragraph; ++i) at.StepParagraph(true);
  at.SetBeforeParagraphStart();
  return at;
}

TEST(TwoEditors, LoseAndDoubleNoWordUnnoticed) {
  for (const unsigned seed :
       KnownAndRandomSeeds({3061, 5098, 7633, 9059, 11430, 21482, 700161, 901301, 1002005}, 40)) {
    TwoEditors two(seed);
    const int paragraph = two.Pick(5);
    const int word = two.Pick(6);
    const auto pick_deed = [&](int who) {
      const auto kind = static_cast<Deed::Kind>(two.Pick(Deed::kAll));
      return Deed(two, who, kind, paragraph, std::min(word + two.Pick(3), 6));
    };
    SCOPED_TRACE(seed);
    if (two.Pick(3) == 0) two.network.Cut(two.guest);
    Deed of_host = pick_deed(0);
    Deed of_guest = pick_deed(1);
    DoTogether(two, {&of_guest, &of_host}, two.Pick(2));
    EXPECT_EQ(two.FindFaults(), "") << two.road.Text();
  }
}

TEST(TwoEditors, CanReadNothingThatOneOfThemHasRedacted) {
  for (const unsigned seed : RandomSeeds(40)) {
    TwoEditors two(seed);
    const int paragraph = two.Pick(5);
    const int word = two.Pick(6);
    const int who = two.Pick(2);
    const auto kind = static_cast<Deed::Kind>(two.Pick(Deed::kAll));
    SCOPED_TRACE(testing::Message() << seed << ": kind " << kind << " against " << who);
    if (two.Pick(2) == 0) two.network.Cut(two.guest);
    Deed redaction(two, who, Deed::kRedact, paragraph, word);
    Deed other(two, 1 - who, kind, paragraph, std::min(word + two.Pick(3), 6));
    std::vector<Deed*> deeds{&other, &redaction};
    if (who == 1) std::ranges::reverse(deeds);
    DoTogether(two, deeds, two.Pick(2));
    EXPECT_EQ(two.FindReadable(), "") << two.road.Text();
  }
}

TEST(TwoEditors, DoSeveralThingsEachDuringOneOutage) {
  for (const unsigned seed : KnownAndRandomSeeds(
           {2057, 4233, 6156, 9991, 4194, 801131, 902281, 1003158, 2200289, 30100895}, 40)) {
    TwoEditors two(seed);
    SCOPED_TRACE(seed);
    two.network.Cut(two.guest);
    const int paragraph = two.Pick(5);
    const auto pick_kind = [&] { return static_cast<Deed::Kind>(two.Pick(Deed::kAll)); };
    const auto pick_paragraph = [&] { return std::max(paragraph - two.Pick(2), 0); };
    Deed of_host(two, 0, pick_kind(), pick_paragraph(), two.Pick(7));
    Deed of_guest(two, 1, pick_kind(), pick_paragraph(), two.Pick(7));
    for (int more = 1 + two.Pick(3); more > 0; --more) {
      of_host.Then(pick_kind(), pick_paragraph(), two.Pick(7));
      of_guest.Then(pick_kind(), pick_paragraph(), two.Pick(7));
    }
    DoTogether(two, {&of_guest, &of_host}, two.Pick(2));
    EXPECT_EQ(two.FindFaults(), "") << two.road.Text();
    EXPECT_EQ(two.FindReadable(), "") << two.road.Text();
  }
}

TEST(TwoEditors, DoSeveralThingsWithAnotherScopist) {
  for (const unsigned seed : KnownAndRandomSeeds(
           {32000016, 32000356, 32000450, 32000770, 35002073, 82000059, 82000314}, 40)) {
    TwoEditors three(seed);
    three.AddGuest();
    SCOPED_TRACE(seed);
    for (const Station* each : three.stations) {
      if (three.Pick(3) == 0) three.network.Cut(*each);
    }
    const int paragraph = three.Pick(5);
    const auto pick_kind = [&] { return static_cast<Deed::Kind>(three.Pick(Deed::kAll)); };
    const auto pick_paragraph = [&] { return std::max(paragraph - three.Pick(2), 0); };
    std::list<Deed> all;
    std::vector<Deed*> deeds;
    for (const int who : {0, 1, 2}) {
      deeds.push_back(&all.emplace_back(three, who, pick_kind(), pick_paragraph(), three.Pick(7)));
      for (int more = three.Pick(3); more > 0; --more) {
        deeds.back()->Then(pick_kind(), pick_paragraph(), three.Pick(7));
      }
    }
    DoTogether(three, deeds, three.Pick(2));
    EXPECT_EQ(three.FindFaults(), "") << three.road.Text();
    EXPECT_EQ(three.FindReadable(), "") << three.road.Text();
  }
}

/// Meanwhile the scopists work on.
TEST(TwoEditors, GoOnWhenTheHostStartsAgain) {
  for (const unsigned seed : KnownAndRandomSeeds({134, 42000286, 71000086, 71000162}, 20)) {
    SCOPED_TRACE(seed);
    TwoEditors three(seed);
    three.AddGuest();
    ASSERT_TRUE(three.road.document().Get<Saving>().Finish(false));
    const auto work = [&](std::initializer_list<int> who, bool is_live) {
      std::list<Deed> all;
      std::vector<Deed*> deeds;
      for (const int each : who) {
        const auto kind = static_cast<Deed::Kind>(three.Pick(Deed::kAll));
        deeds.push_back(&all.emplace_back(three, each, kind, three.Pick(4), three.Pick(7)));
      }
      PressKeys(three, deeds, is_live);
    };
    work({0, 1, 2}, true);
    three.network.Run(std::chrono::milliseconds(three.Pick(2000)));
    const bool is_crash = seed % 2 == 1;  // and the reporter writes on afterwards
    three.LogChanges();
    three.RestartHost(is_crash, [&] { work({1, 2}, false); });
    three.network.Run(std::chrono::milliseconds(three.Pick(6000)));
    work({0, 1, 2}, is_crash);
    if (is_crash) three.road.session()->FlushPending();
    three.network.Run(12s);
    three.ExpectAlike();
    EXPECT_EQ(three.FindReadable(), "") << three.road.Text();
    // The host may have only one half of what a guest has moved, but tells him.
    if (three.IsTold(1) || three.IsTold(2)) continue;
    EXPECT_EQ(three.FindFaults(), "") << three.road.Text();
  }
}

TEST(TwoEditors, KeepAGuestsOwnTextIfTheHostHasLostSomeOfIt) {
  for (const bool is_lost : {false, true}) {
    SCOPED_TRACE(is_lost);
    TwoEditors two(0);
    ASSERT_TRUE(two.road.document().Get<Saving>().Finish(false));
    two.copy.SetPath(two.road.folder / "copy.qvx");
    Deed typing(two, 1, Deed::kType, 2, 3);
    while (typing.GoesOn()) typing.PressKey();
    two.WriteWord();
    two.network.Run(2s);
    if (!is_lost) two.LogChanges();
    two.RestartHost(true);
    two.WriteWord();
    two.network.Run(12s);
    two.ExpectAlike();
    const auto is_told = [](const auto& notice) { return notice.first == str::kOwnTextKept; };
    EXPECT_EQ(std::ranges::any_of(two.guest.notices, is_told), is_lost);
  }
}

/// Her program ends before the connection is back. It joins the session another day, when the host
/// has gone on.
TEST(TwoEditors, DeliverWhatAGuestHasDoneBeforeHerProgramEnded) {
  for (const unsigned seed : RandomSeeds(40)) {
    SCOPED_TRACE(seed);
    TwoEditors two(seed);
    const std::filesystem::path path = two.road.folder / "copy.qvx";
    two.copy.SetPath(path);
    const auto pick = [&](int who) {
      const auto kind = static_cast<Deed::Kind>(two.Pick(Deed::kAll));
      return Deed(two, who, kind, two.Pick(5), two.Pick(7));
    };
    const auto work = [&](int who) {
      Deed deed = pick(who);
      for (; deed.GoesOn(); two.network.Run(10ms)) deed.PressKey();
    };
    work(1);
    two.network.Cut(two.guest);  // what was on its way may have arrived or not
    work(1);
    work(1);
    two.copy.SetUserData(u"CASE", u"Smith");
    two.network.Run(10ms);
    const bool is_crash = two.Pick(2);
    if (is_crash) {
      ASSERT_TRUE(two.copy.Get<Saving>().Finish(false));
      if (two.Pick(2)) {  // the host gets all that, and more
        two.network.Run(6s);
        work(1);
        two.network.Run(6s);
      }
    }
    two.editors[1] = nullptr;
    two.copy.companions().Remove<SharedSession>();
    if (!is_crash) {
      ASSERT_TRUE(two.copy.Get<Saving>().Finish(false));
    }

    work(0);
    two.WriteWord();
    two.road.session()->FlushPending();
    if (two.Pick(3) == 0) two.RestartHost(false);
    two.copies = {&two.others_copy};
    OnOpenDocument(two.others_copy, path);
    two.stations[1] = &two.network.Add(two.road.user);
    two.stations[1]->Join(two.others_copy);
    two.network.Run(20s);
    two.editors[1] = std::make_unique<EditSession>(two.others_copy);
    work(1);
    two.network.Run(12s);
    two.ExpectAlike();
    EXPECT_EQ(two.road.document().GetUserData(u"CASE"), u"Smith");
    EXPECT_TRUE(two.others_copy.header().user_data == two.road.document().header().user_data);
    auto& notices = two.stations[1]->notices;
    std::erase_if(notices, [](const auto& each) { return each.first == str::kOwnEditsGoOn; });
    EXPECT_THAT(notices, testing::Each(testing::Key(str::kEditTakenBack)));
    EXPECT_EQ(two.FindFaults(), "") << two.road.Text();
  }
}

/// The host deletes the paragraph into which the guest puts it while he has no connection.
TEST(TwoEditors, LeaveAPassageWhereItWasWhenItsNewPlaceIsGone) {
  for (const bool has_left : {false, true}) {  // the cut, before the connection breaks
    for (const int words : {2, 9}) {           // within a paragraph, and beyond its end
      SCOPED_TRACE(testing::Message() << has_left << ' ' << words);
      TwoEditors two(0);
      const std::vector<std::string> before = two.road.Paragraphs();
      EditSession& guest = *two.editors[1];
      const auto find = [&guest](int paragraph, int word) {
        CDocHandle at(guest.document());
        for (int i = 0; i < paragraph; ++i) at.StepParagraph(true);
        at.SkipToTextChar();
        for (int i = 0; i < word; ++i) MoveWord(at, true);
        return at;
      };
      if (!has_left) two.network.Cut(two.guest);
      guest.Move([&] { guest.Select(find(1, 3), find(1, 3 + words)); });
      ClipboardBlock passage;
      CutBlock(guest, [&](const ClipboardBlock& cut) {
        passage = cut;
        return true;
      });
      if (has_left) two.network.Run(1s);
      if (has_left) two.network.Cut(two.guest);
      guest.Move([&] { guest.PlaceCursor(find(4, 3)); });
      PasteBlock(guest, passage);

      EditSession& host = *two.editors[0];
      CParagraph& gone = *host.document().GetLastParagraph().Previous();
      host.Move([&] {
        host.Select({host.document(), *gone.Previous(), gone.Previous()->GetTextLength()},
                    {host.document(), gone, gone.GetTextLength()});
      });
      RunEditCommand(host, cmd::kDelete);
      two.network.Run(12s);
      std::vector<std::string> expected = before;
      expected.erase(expected.end() - 2);
      EXPECT_EQ(two.road.Paragraphs(), expected);
      EXPECT_TRUE(two.IsTold());
      EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
    }
  }
}

TEST(TwoEditors, LeaveTheRestToItsSpeakersWhenTheyRemoveABlock) {
  enum Way { kDelete, kCut, kTypeOver, kAll };
  for (const unsigned seed : RandomSeeds(40)) {
    TwoEditors two(seed);
    two.road.prompts.Answer(str::kDeleteThatMuch, Answer::kYes);
    const int who = two.Pick(2);
    EditSession& edit = *two.editors[who];
    const auto pick_place = [&] {
      CDocHandle at(edit.document());
      for (int i = two.Pick(6); i > 0; --i) at.StepParagraph(true);
      if (two.Pick(4) > 0) at.SetCharIndex(two.Pick(at.GetParagraphLength() + 1));
      return at;
    };
    edit.Move([&] {
      edit.PlaceCursor(pick_place());
      edit.Select(pick_place(), edit.cursor);
    });
    const CDocHandle& start = edit.block.start();
    const CDocHandle& end = edit.block.end();
    const std::vector<std::string> before = ListSaid(edit.document());
    std::vector<std::string> rest = before;
    const auto marked = rest.begin() + std::ssize(ListSaid(CDocHandle(edit.document()), start));
    rest.erase(marked, marked + std::ssize(ListSaid(start, end)));
    if (before.size() < rest.size() + 2) continue;  // it's the break that is to go
    // Live text goes on there.
    const bool is_final = edit.block.IsInOneParagraph() && start.IsLastParagraph();
    const int way = two.Pick(kAll);
    SCOPED_TRACE(testing::Message()
                 << seed << " who " << who << " way " << way << " from "
                 << ToMarkup(edit.document(), &start) << " to " << ToMarkup(edit.document(), &end));
    if (way == kDelete) RunEditCommand(edit, cmd::kDelete);
    if (way == kCut) CutBlock(edit, [](const ClipboardBlock&) { return true; });
    if (way == kTypeOver) TypeChar(edit, u'w');
    two.network.Run(5s);
    std::vector<std::string> left = ListSaid(two.road.document());
    std::erase_if(left, [](const std::string& letter) { return letter.back() == 'w'; });
    EXPECT_EQ(left, rest) << two.road.Text();
    two.ExpectAlike();
    if (is_final) continue;
    edit.Undo();
    two.network.Run(5s);
    EXPECT_EQ(ListSaid(two.road.document()), before);
    two.ExpectAlike();
  }
}

TEST(TwoEditors, ChangeTheSamePassageAtOnce) {
  const struct {
    Deed::Kind of_host;
    int host_word;
    Deed::Kind of_guest;
    int guest_word;
    bool may_refuse;
  } cases[] = {
      {Deed::kSplit, 3, Deed::kReplace, 5, false}, {Deed::kSplit, 3, Deed::kReplace, 1, false},
      {Deed::kSplit, 3, Deed::kSplit, 3, false},   {Deed::kSplit, 3, Deed::kSplit, 5, false},
      {Deed::kReplace, 3, Deed::kType, 5, false},  {Deed::kDelete, 4, Deed::kType, 4, false},
      {Deed::kReplace, 3, Deed::kMove, 2, true},   {Deed::kReplace, 1, Deed::kMove, 0, true},
  };
  for (const auto& c : cases) {
    for (unsigned seed = 0; seed < 5; ++seed) {
      SCOPED_TRACE(testing::Message() << &c - cases << ' ' << seed);
      TwoEditors two(seed);
      Deed of_host(two, 0, c.of_host, 2, c.host_word);
      Deed of_guest(two, 1, c.of_guest, 2, c.guest_word);
      DoTogether(two, {&of_guest, &of_host}, false);
      EXPECT_EQ(two.FindFaults(), "") << two.road.Text();
      EXPECT_TRUE(c.may_refuse || !two.IsTold());
    }
  }
}

/// The scopist has no connection while the reporter gives the same paragraph to somebody else.
TEST(TwoEditors, KeepTheSpeakerWhomEachHasChosen) {
  const struct {
    int paragraph;              ///< "A." if it's odd, otherwise "Q."
    std::pair<int, int> first;  ///< a command, and in front of which word; -1: of the paragraph
    std::pair<int, int> second;
    std::vector<std::string> labels;  ///< afterwards, of this paragraph and those behind it
    bool is_refused = false;
  } cases[] = {
      {3, {cmd::kQuestionStyle, 2}, {cmd::kAnswerStyle, 4}, {"A", "Q", "A", "Q"}},
      {3, {cmd::kQuestionStyle, -1}, {cmd::kAnswerStyle, 4}, {"Q", "A", "Q"}},
      {3, {cmd::kJoinParagraph, 2}, {cmd::kAnswerStyle, 4}, {"A", "Q"}},
      {4, {cmd::kAnswerStyle, 2}, {cmd::kCenteredStyle, 4}, {"Q", "A", "", "A"}},
      {3, {cmd::kQuestionStyle, 4}, {cmd::kAnswerStyle, 4}, {"A", "Q", "Q"}, true},
  };
  for (const int who : {0, 1}) {  // does the first
    for (const auto& c : cases) {
      if (c.is_refused && who == 1) continue;
      SCOPED_TRACE(testing::Message() << who << ' ' << &c - cases);
      TwoEditors two(0);
      two.network.Cut(two.guest);
      for (const int each : {who, 1 - who}) {
        const auto& [command, word] = each == who ? c.first : c.second;
        EditSession& edit = *two.editors[each];
        edit.Move([&] {
          CDocHandle at(edit.document());
          for (int i = 0; i < c.paragraph; ++i) at.StepParagraph(true);
          at.SkipToTextChar();
          for (int i = 0; i < word; ++i) MoveWord(at, true);
          if (word == -1) at.SetBeforeParagraphStart();
          edit.PlaceCursor(at);
        });
        RunEditCommand(edit, command);
      }
      two.network.Run(12s);
      std::vector<std::string> labels;
      for (const CParagraph* at = &two.road.document().GetFirstParagraph(); at; at = at->Next()) {
        labels.push_back(WideToUtf8(GetLabelName(two.road.document(), *at)));
      }
      labels.erase(labels.begin(), labels.begin() + c.paragraph);
      labels.resize(c.labels.size());
      EXPECT_EQ(labels, c.labels) << two.road.Text();
      EXPECT_THAT(two.road.Paragraphs(), testing::Each(testing::ContainsRegex("[.?] *$")));
      EXPECT_EQ(two.IsTold(), c.is_refused);
      EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
      EXPECT_EQ(two.FindFaults(), "") << two.road.Text();
    }
  }
}

// Each letter travels by itself, but nothing arrives before both have typed their word.
TEST(TwoEditors, WriteTheSameWordWhileTheLineHangs) {
  const struct {
    std::string theirs;
    bool replaces;
  } cases[] = {{"meadow ", true}, {"forest ", true}, {"meadow ", false}};
  for (const auto& [theirs, replaces] : cases) {
    SCOPED_TRACE(theirs + std::to_string(replaces));
    TwoEditors two(0);
    two.network.longest_delay = 0ms;
    const std::string texts[] = {"meadow ", theirs};
    for (const int who : {0, 1}) {
      EditSession& edit = *two.editors[who];
      const auto hand_over = [&] { (who == 0 ? two.host : two.guest).service->Pump(); };
      edit.Move([&] {
        CDocHandle start(edit.document());
        start.SkipToTextChar();
        for (int i = 0; i < 3; ++i) MoveWord(start, true);
        CDocHandle end(start);
        MoveWord(end, true);
        replaces ? edit.Select(start, end) : edit.PlaceCursor(start);
      });
      if (replaces) RunEditCommand(edit, cmd::kDelete);
      hand_over();
      for (const char letter : texts[who]) {
        TypeChar(edit, letter);
        hand_over();
      }
    }
    two.network.Run(12s);
    EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
    const std::vector<std::string> words = SplitString(two.road.Paragraphs()[0], ' ');
    EXPECT_EQ(words.size(), replaces ? 8 : 9) << two.road.Text();
    EXPECT_EQ(words[4], "meadow");
    EXPECT_EQ(two.IsTold(), texts[0] != theirs);
  }
}

/// Both see the same wrong word, and each replaces it while the other's letters already arrive.
TEST(TwoEditors, ReplaceOneWordWithinASecond) {
  for (const unsigned seed : RandomSeeds(40)) {
    TwoEditors two(seed);
    two.network.longest_delay = std::chrono::milliseconds(1 + two.Pick(200));
    const int word = two.Pick(6);
    const int first = two.Pick(2);
    const int lead = 200 + two.Pick(800);
    const bool presses_delete = two.Pick(2);
    const std::string texts[] = {"meadow ", two.Pick(3) ? "meadow " : "forest "};
    SCOPED_TRACE(testing::Message()
                 << seed << ": word " << word << " first " << first << " lead " << lead
                 << (presses_delete ? " with Delete: " : ": ") << texts[1]);
    std::multimap<int, std::function<void()>> keys;  // by time
    for (const int who : {0, 1}) {
      EditSession& edit = *two.editors[who];
      edit.Move([&] {
        CDocHandle start(edit.document());
        start.SkipToTextChar();
        for (int i = 0; i < word; ++i) MoveWord(start, true);
        CDocHandle end(start);
        MoveWord(end, true);
        edit.PlaceCursor(end);
        edit.Select(start, edit.cursor);
      });
      int time = who == first ? 0 : lead;
      if (presses_delete) keys.emplace(time, [&edit] { RunEditCommand(edit, cmd::kDelete); });
      for (const char letter : texts[who]) {
        time += 70 + two.Pick(120);
        keys.emplace(time, [&edit, letter] { TypeChar(edit, letter); });
      }
    }
    int now = 0;
    for (const auto& [time, press] : keys) {
      while (now < time) {
        two.network.Run(10ms);
        now += 10;
      }
      press();
    }
    two.network.Run(12s);
    EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
    const std::string text = ToLowerCase(two.road.Paragraphs()[0]);
    const bool has_both = text.find("forest") != text.npos;
    EXPECT_EQ(SplitString(text, ' ').size(), has_both ? 9 : 8) << text;
    EXPECT_THAT(text, testing::HasSubstr("meadow"));
    EXPECT_TRUE(has_both || texts[1] == texts[0] || two.IsTold()) << text;
  }
}

/// Each has deleted his word before either types, so that nothing stands between their places.
TEST(TwoEditors, CorrectNeighbouringWords) {
  const auto correct = [](int left, int first_to_delete, int typist, std::chrono::milliseconds lead,
                          std::chrono::milliseconds delay, bool undoes) {
    SCOPED_TRACE(testing::Message() << left << first_to_delete << typist << ' ' << lead.count()
                                    << ' ' << delay.count() << (undoes ? " undoes" : ""));
    TwoEditors two(0);
    two.network.longest_delay = delay;
    std::vector<std::string> expected = SplitString(two.road.Paragraphs()[1], ' ');
    const std::string texts[] = {"meadow ", "forest "};
    for (const int who : {first_to_delete, 1 - first_to_delete}) {
      EditSession& edit = *two.editors[who];
      const bool is_left_gone = who != left && who != first_to_delete;
      edit.Move([&] {
        CDocHandle at = FindParagraph(edit.document(), 1);
        at.SetCharIndex(0);
        at.SkipToTextChar();
        for (int i = who == left || is_left_gone ? 2 : 3; i > 0; --i) MoveWord(at, true);
        edit.PlaceCursor(at);
      });
      RunEditCommand(edit, cmd::kDeleteWord);
      two.network.Run(400ms);
      if (who == typist || !undoes) expected[who == left ? 3 : 4] = texts[who].substr(0, 6);
    }
    std::multimap<std::chrono::milliseconds, std::function<void()>> keys;  // by time
    for (const int who : {typist, 1 - typist}) {
      EditSession& edit = *two.editors[who];
      std::chrono::milliseconds time = who == typist ? 0ms : lead;
      if (who != typist && undoes) {
        keys.emplace(time, [&edit] { edit.Undo(); });
        break;
      }
      for (const char letter : texts[who]) {
        keys.emplace(time += 100ms, [&edit, letter] { TypeChar(edit, letter); });
      }
    }
    std::chrono::milliseconds now{0};
    for (const auto& [time, press] : keys) {
      for (; now < time; now += 10ms) two.network.Run(10ms);
      press();
    }
    two.network.Run(12s);
    EXPECT_EQ(SplitString(two.road.Paragraphs()[1], ' '), expected);
    EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
  };
  for (const int left : {0, 1}) {
    for (const int first_to_delete : {0, 1}) {
      for (const int typist : {0, 1}) {  // begins to type first
        for (const auto lead : {0ms, 250ms}) {
          for (const auto delay : {1ms, 150ms}) {
            for (const bool undoes : {false, true}) {
              correct(left, first_to_delete, typist, lead, delay, undoes);
            }
          }
        }
      }
    }
  }
}

TEST(TwoEditors, DeleteTheFirstTwoWordsOfAnAnswer) {
  for (const int who : {0, 1}) {  // deletes the first one
    TwoEditors two(0);
    std::string text = two.road.Paragraphs()[1];
    two.network.Cut(two.guest);
    for (const int each : {0, 1}) {
      Deed deletion(two, each, Deed::kReplace, 1, each == who ? 0 : 1);
      for (int i = 0; i < 2; ++i) deletion.PressKey();
    }
    two.network.Run(12s);
    for (const std::string& word : two.deleted) text.erase(ToLowerCase(text).find(word), 12);
    EXPECT_EQ(ToLowerCase(two.road.Paragraphs()[1]), ToLowerCase(text));
    EXPECT_TRUE(IsUpperLetter(two.road.Paragraphs()[1][2])) << two.road.Text();
    EXPECT_FALSE(two.IsTold());
    EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
  }
}

/// As if he had undone it before the other one has joined the paragraph.
TEST(TwoEditors, UndoADeletionInAParagraphThatTheOtherHasJoined) {
  for (const int who : {0, 1}) {
    for (const int word : {0, 3, 6}) {
      SCOPED_TRACE(testing::Message() << who << ' ' << word);
      std::string texts[2];
      for (const bool is_joined_first : {false, true}) {
        TwoEditors two(0);
        Deed deletion(two, who, Deed::kReplace, 3, word);
        for (int i = 0; i < 2; ++i) deletion.PressKey();
        two.network.Run(2s);
        if (!is_joined_first) {
          EXPECT_TRUE(two.editors[who]->Undo());
        }
        two.network.Run(2s);
        EditSession& other = *two.editors[1 - who];
        other.Move([&] { other.PlaceCursor(FindParagraph(other.document(), 3)); });
        JoinParagraph(other);
        two.network.Run(2s);
        if (is_joined_first) {
          EXPECT_TRUE(two.editors[who]->Undo());
        }
        two.network.Run(12s);
        texts[is_joined_first] = two.road.Text();
        EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
      }
      EXPECT_EQ(texts[1], texts[0]);
    }
  }
}

/// The reporter is at work where the scopist is in the midst of a word.
TEST(TwoEditors, LeaveAWordWholeThatIsStillBeingTyped) {
  enum Work { kDelete, kType, kReplaceNext, kTypeOverNext, kSplit };
  for (const Work work : {kDelete, kType, kReplaceNext, kTypeOverNext, kSplit}) {
    SCOPED_TRACE(work);
    TwoEditors two(0);
    two.network.longest_delay = 0ms;
    EditSession& host = *two.editors[0];
    EditSession& guest = *two.editors[1];
    const auto type = [&](EditSession& edit, std::string_view letters) {
      for (const char letter : letters) {
        TypeChar(edit, letter);
        two.network.Run(50ms);
      }
    };
    const auto mark = [&](EditSession& edit, int word) {
      edit.Move([&] {
        CDocHandle start(edit.document());
        start.SkipToTextChar();
        for (int i = 0; i < word; ++i) MoveWord(start, true);
        CDocHandle end(start);
        MoveWord(end, true);
        work == kType || work == kSplit ? edit.PlaceCursor(start) : edit.Select(start, end);
      });
    };
    const bool takes_next = work == kReplaceNext || work == kTypeOverNext;
    mark(host, takes_next ? 4 : 3);
    mark(guest, 3);
    type(guest, "mea");
    if (work == kDelete || work == kReplaceNext) RunEditCommand(host, cmd::kDelete);
    if (work == kSplit) RunEditCommand(host, cmd::kQuestionStyle);
    const bool types = work == kType || takes_next;
    if (types) type(host, "forest ");
    type(guest, "dow ");
    two.network.Run(12s);
    EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
    const std::string text = ToLowerCase(two.road.Text());
    EXPECT_THAT(text, testing::HasSubstr(" meadow"));
    EXPECT_TRUE(!types || text.find(" forest ") != text.npos) << text;
  }
}

/// Both type a new name without a connection, and one of them redacts it.
TEST(TwoEditors, HideANameInEitherSpelling) {
  for (const bool is_redacted_by_guest : {true, false}) {
    for (const int place : {0, 3, 7}) {
      SCOPED_TRACE(testing::Message() << place << is_redacted_by_guest);
      TwoEditors two(0);
      two.network.Cut(two.guest);
      const std::string names[] = {"smith ", "smythe "};
      for (const int who : {0, 1}) {
        EditSession& edit = *two.editors[who];
        edit.Move([&] {
          CDocHandle at(edit.document());
          at.SkipToTextChar();
          for (int i = 0; i < place; ++i) MoveWord(at, true);
          edit.PlaceCursor(at);
        });
        for (const char letter : names[who]) {
          TypeChar(edit, letter);
          two.network.Run(20ms);
        }
        if (is_redacted_by_guest != (who == 1)) continue;
        CDocHandle start(edit.cursor);
        start.MoveChars(-static_cast<int>(names[who].size()));
        edit.Move([&] { edit.Select(start, edit.cursor); });
        SetBlockTextType(edit, kRedactedText);
      }
      two.network.Run(12s);
      EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
      two.redacted = {"smith", "smythe"};
      EXPECT_EQ(two.FindReadable(), "") << two.road.Text();
    }
  }
}

/// Neither has a connection to the other.
TEST(TwoEditors, BeginOneSentenceWithTwoNewWords) {
  for (const int first : {0, 1}) {
    for (const std::string before : {"", "No.  "}) {
      for (const std::string word : {"where", "Smith"}) {
        SCOPED_TRACE(testing::Message() << first << before << word);
        TwoEditors two(0);
        SetSpellChecker([](std::string_view known) { return known != "smith"; });
        two.road.WriteEntries({"{Q}"});
        if (!before.empty()) two.road.WriteEntries({"no", "{.}"});
        two.road.WriteEntries({word, "was", "{?}", "{A}", "yes"});
        two.road.session()->FlushPending();
        two.network.Run(1s);
        two.network.Cut(two.guest);
        const std::string words[] = {"exactly ", "then "};
        for (const int who : {first, 1 - first}) {
          EditSession& edit = *two.editors[who];
          edit.Move([&] {
            edit.cursor.MoveTo(*edit.document().GetLastParagraph().Previous(), 0);
            edit.cursor.SkipToTextChar();
            edit.cursor.MoveChars(static_cast<int>(before.size()));
          });
          for (const char letter : words[who]) {
            TypeChar(edit, letter);
            two.network.Run(20ms);
          }
        }
        two.network.Run(12s);
        EXPECT_EQ(two.road.Paragraphs()[6], "Q " + before + "Then exactly " + word + " was?");
        EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
      }
    }
  }
}

/// Copies or cuts a whole paragraph.
ClipboardBlock TakeParagraph(TwoEditors& two, int who, int paragraph, bool is_cut,
                             std::chrono::milliseconds pause = 2s) {
  EditSession& edit = *two.editors[who];
  edit.Move([&] {
    edit.Select(FindParagraph(edit.document(), paragraph),
                FindParagraph(edit.document(), paragraph + 1));
  });
  ClipboardBlock taken;
  const auto keep = [&](const ClipboardBlock& block) {
    taken = block;
    return true;
  };
  is_cut ? static_cast<void>(CutBlock(edit, keep)) : CopyBlock(edit, keep);
  two.network.Run(pause);
  return taken;
}

void PasteInFrontOf(TwoEditors& two, int who, int paragraph, const ClipboardBlock& block) {
  EditSession& edit = *two.editors[who];
  edit.Move([&] { edit.PlaceCursor(FindParagraph(edit.document(), paragraph)); });
  PasteBlock(edit, block);
  two.network.Run(2s);
}

/// Both have cut it out before either hears of the other.
TEST(TwoEditors, FindAPassageWhereItWasPutLast) {
  for (const int last : {0, 1}) {
    for (const bool is_corrected : {false, true}) {  // where the first one has put it
      SCOPED_TRACE(testing::Message() << last << is_corrected);
      TwoEditors two(0);
      std::vector<std::string> expected = two.road.Paragraphs();
      const ClipboardBlock cuts[] = {TakeParagraph(two, 0, 1, true, 0ms),
                                     TakeParagraph(two, 1, 1, true, 1s)};
      PasteInFrontOf(two, 1 - last, 1, cuts[1 - last]);
      if (is_corrected) {
        EditSession& edit = *two.editors[1 - last];
        edit.Move([&] { edit.cursor.MoveTo(*edit.document().GetFirstParagraph().Next(), 3); });
        TypeChar(edit, 'x');
        two.network.Run(2s);
        expected[1].insert(5, "x");
      } else {
        std::rotate(expected.begin() + 1, expected.begin() + 2, expected.begin() + 4);
      }
      PasteInFrontOf(two, last, 4, cuts[last]);
      two.network.Run(12s);
      EXPECT_EQ(two.road.Paragraphs(), expected);
      EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
    }
  }
}

/// The guest cuts it out before he hears that it stands elsewhere.
TEST(TwoEditors, TakeAwayAParagraphThatTheOtherHasMoved) {
  for (const int place : {0, 3}) {  // in front of which the host has put it
    SCOPED_TRACE(place);
    TwoEditors two(0);
    std::vector<std::string> expected = two.road.Paragraphs();
    expected.erase(expected.begin() + 1);
    const ClipboardBlock moved = TakeParagraph(two, 0, 1, true, 0ms);
    TakeParagraph(two, 1, 1, true, 0ms);
    PasteInFrontOf(two, 0, place, moved);
    two.network.Run(12s);
    EXPECT_EQ(two.road.Paragraphs(), expected);
    two.ExpectAlike();
  }
}

/// Meanwhile the reporter writes on, and his next stroke may write that word anew.
TEST(TwoEditors, MendTheNewestWordBehindWhichTheyHaveClicked) {
  for (const unsigned seed : RandomSeeds(30, 30)) {
    TwoEditors work(seed);
    const int who = work.Pick(2);
    EditSession& edit = *work.editors[who];
    const std::string word = work.MakeWord();
    work.road.WriteEntries({word});
    work.road.session()->WriteWaitingWords();
    work.network.Run(2s);
    CDocHandle end(edit.document());
    end.MoveToDocumentEnd();
    ClickAt(edit, end, false);
    for (int i = 0; i < 3; ++i) {
      for (int words = work.Pick(3); words > 0; --words) work.WriteWord();
      work.network.Run(std::chrono::milliseconds(work.Pick(900)));
      RunEditCommand(edit, cmd::kBackspace);
    }
    for (const char letter : std::string("xyz")) TypeChar(edit, ByteToWide(letter));
    work.WriteWord();
    work.road.session()->FlushPending();
    work.network.Run(5s);
    work.written.insert(word.substr(0, word.size() - 3) + "xyz");
    EXPECT_EQ(work.FindFaults(), "") << seed << ", " << who << ": " << work.road.Text();
  }
}

/// The scopist doesn't see yet what the reporter has written behind the word.
TEST(TwoEditors, PutOneMarkBehindAWord) {
  constexpr struct {
    const char* said;
    char typed;
    const char* end;
    bool is_written = false;  ///< and not only said
  } cases[] = {
      {"p.m.", '.', " p.m.  Cat"},  {"p.m.", ',', " p.m., cat"},
      {"p.m.", '?', " p.m.?  Cat"}, {"p.m.", '"', " p.m.\" cat"},
      {"{?}", '.', "4:30?  Cat"},   {"{?}", '.', "4:30?  Cat", true},
      {"{,}", '.', "4:30.  Cat"},   {"{,}", '.', "4:30.  Cat", true},
  };
  for (const auto& [said, typed, end, is_written] : cases) {
    SCOPED_TRACE(testing::Message() << said << typed << is_written);
    TwoEditors two(0);
    two.network.longest_delay = 1ms;
    two.road.WriteEntries({"{Q}", "\"dog", "4:30"});
    two.road.session()->FlushPending();
    two.network.Run(1s);
    EditSession& scopist = *two.editors[1];
    CDocHandle at(two.copy);
    at.MoveToDocumentEnd();
    scopist.Move([&] { scopist.PlaceCursor(at); });
    two.road.WriteEntries({said});
    if (is_written) two.road.session()->FlushPending();
    TypeChar(scopist, typed);
    two.network.Run(1s);
    two.road.WriteEntries({"cat"});
    two.road.session()->FlushPending();
    two.network.Run(12s);
    EXPECT_THAT(two.road.Text(), testing::EndsWith(end));
    EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
  }
}

TEST(TwoEditors, TypeOnInAParagraphThatTheOtherMoves) {
  const struct {
    int from;
    int to;
    int word;  ///< in front of which the cursor stands; 7: at the end
  } cases[] = {{2, 0, 3}, {2, 4, 3}, {2, 4, 0}, {2, 4, 7}, {2, 2, 3}, {4, 1, 5}};
  for (const int who : {0, 1}) {
    for (const auto& [from, to, word] : cases) {
      SCOPED_TRACE(testing::Message() << who << ' ' << from << ' ' << to << ' ' << word);
      std::string texts[2];
      for (const bool is_moved : {false, true}) {
        TwoEditors two(0);
        EditSession& edit = *two.editors[who];
        edit.Move([&] {
          CDocHandle at = FindParagraph(edit.document(), from);
          at.SkipToTextChar();
          for (int i = 0; i < word; ++i) MoveWord(at, true);
          edit.PlaceCursor(at);
        });
        if (is_moved) {
          PasteInFrontOf(two, 1 - who, to, TakeParagraph(two, 1 - who, from, true));
        }
        for (const char letter : std::string_view("new ")) TypeChar(edit, letter);
        two.network.Run(12s);
        texts[is_moved] = two.road.Paragraphs()[is_moved ? to : from];
        EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
      }
      EXPECT_EQ(texts[1], texts[0]);
    }
  }
}

TEST(TwoEditors, UndoWhatStandsBesideACorrectionOfTheOther) {
  const struct {
    Deed::Kind kind;
    int steps;      ///< to be undone
    int corrected;  ///< the word that the other one replaces then; the deed was at word 3
    int paragraph = 2;
  } cases[] = {{Deed::kType, 2, 2},     {Deed::kType, 2, 4},     {Deed::kType, 2, 6},
               {Deed::kDelete, 1, 2},   {Deed::kDelete, 1, 3},   {Deed::kReplace, 3, 2},
               {Deed::kReplace, 3, 4},  {Deed::kReplace, 3, 0},  {Deed::kSplit, 1, 1, 3},
               {Deed::kSplit, 1, 0, 3}, {Deed::kSplit, 1, 2, 3}, {Deed::kSplit, 1, 0},
               {Deed::kSplit, 1, 2},    {Deed::kJoin, 1, 0, 1},  {Deed::kJoin, 1, 9, 1},
               {Deed::kJoin, 1, 11, 1}};
  for (const int who : {0, 1}) {
    for (const auto& [kind, steps, corrected, paragraph] : cases) {
      SCOPED_TRACE(testing::Message() << who << " kind " << kind << ' ' << corrected);
      TwoEditors two(0);
      std::string text = ToLowerCase(two.road.Text());
      const auto finish = [&](Deed& deed) {
        while (deed.GoesOn()) deed.PressKey();
        two.network.Run(2s);
      };
      Deed own(two, who, kind, 2, 3);
      finish(own);
      const Words deleted = std::exchange(two.deleted, {});
      Deed correction(two, 1 - who, Deed::kReplace, paragraph, corrected);
      finish(correction);
      for (int i = 0; i < steps; ++i) EXPECT_TRUE(two.editors[who]->Undo());
      two.network.Run(12s);
      const std::string& replaced = *two.deleted.begin();
      text.replace(text.find(replaced), replaced.size(), *two.typed[1 - who].begin());
      EXPECT_EQ(ToLowerCase(two.road.Text()), text);
      EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
    }
  }
}

/// One has marked a word when the other begins to type right behind it.
TEST(TwoEditors, TypeOverNothingThatTheyHaveNotMarked) {
  for (const int who : {0, 1}) {
    for (const Deed::Kind kind : {Deed::kTypeOver, Deed::kDelete}) {
      SCOPED_TRACE(testing::Message() << who << " kind " << kind);
      TwoEditors two(0);
      Deed own(two, who, Deed::kTypeOver, 2, 3);
      for (int key = 0; key < 2; ++key) own.PressKey();
      Deed other(two, 1 - who, Deed::kType, 2, 4);
      for (int key = 0; key < 4; ++key) other.PressKey();
      two.network.Run(2s);
      if (kind == Deed::kDelete) RunEditCommand(*two.editors[who], cmd::kDelete);
      DoTogether(two, {&own, &other}, false);
      EXPECT_EQ(two.FindFaults(), "") << two.road.Text();
    }
  }
}

/// Whatever the other one does in the paragraph meanwhile.
TEST(TwoEditors, UndoATypedWordAsAWhole) {
  for (const int who : {0, 1}) {
    for (const Deed::Kind kind : {Deed::kType, Deed::kTypeOver}) {
      for (const int corrected : {0, 2, 4}) {
        SCOPED_TRACE(testing::Message() << who << " kind " << kind << ' ' << corrected);
        TwoEditors two(0);
        std::string text = ToLowerCase(two.road.Text());
        Deed own(two, who, kind, 2, 3);
        for (int key = 0; key < 6; ++key) own.PressKey();
        two.network.Run(2s);
        two.deleted.clear();
        Deed correction(two, 1 - who, Deed::kReplace, 2, corrected);
        while (correction.GoesOn()) correction.PressKey();
        two.network.Run(2s);
        for (int key = 0; key < 4; ++key) own.PressKey();
        EXPECT_TRUE(two.editors[who]->Undo());
        two.network.Run(12s);
        const std::string& replaced = *two.deleted.begin();
        text.replace(text.find(replaced), replaced.size(), *two.typed[1 - who].begin());
        EXPECT_EQ(ToLowerCase(two.road.Text()), text);
        two.ExpectAlike();
      }
    }
  }
}

/// Three work in the same lines and get each other's changes late. Then one takes back all that she
/// has done.
TEST(TwoEditors, UndoTheirOwnWordsAndNobodyElses) {
  constexpr Deed::Kind kKinds[] = {Deed::kType, Deed::kDelete, Deed::kReplace, Deed::kTypeOver,
                                   Deed::kUndo};
  for (const unsigned seed : RandomSeeds(40)) {
    SCOPED_TRACE(seed);
    TwoEditors three(seed);
    three.AddGuest();
    three.network.longest_delay = std::chrono::milliseconds(1 + three.Pick(300));
    const std::vector<std::string> words = SplitString(ToLowerCase(three.road.Text()), ' ');
    std::list<Deed> deeds;
    for (const int who : {0, 1, 2}) {
      Deed& deed = deeds.emplace_back(three, who);
      for (const int paragraph : {three.Pick(2), 2}) {
        // Each paragraph is a label, seven words and a "|".
        const int word = paragraph * 9 + 1 + who * 2 + three.Pick(2);
        deed.Then(kKinds[three.Pick(std::size(kKinds))], words[word]);
      }
    }
    const int who = three.Pick(3);
    Words own;
    while (std::ranges::any_of(deeds, &Deed::GoesOn)) {
      const int next = three.Pick(3);
      Deed& deed = *std::next(deeds.begin(), next);
      const Words deleted = three.deleted;
      if (deed.GoesOn()) deed.PressKey();
      if (next == who) own.merge(std::exchange(three.deleted, deleted));  // comes back
      three.network.Run(std::chrono::milliseconds(20 + three.Pick(100)));
    }
    EditSession& edit = *three.editors[who];
    bool is_refused = false;
    while (!edit.document().Get<UndoHistory>().IsEmpty()) {
      is_refused |= !edit.Undo();
      three.network.Run(std::chrono::milliseconds(three.Pick(200)));
    }
    three.network.Run(60s);
    three.ExpectAlike();
    if (is_refused) {
      own.merge(three.typed[who]);
      three.deleted.merge(own);
    }
    three.typed[who].clear();
    EXPECT_EQ(three.FindFaults(), "") << three.road.Text();
  }
}

/// The guest has moved it while he had no connection.
TEST(TwoEditors, LeaveAMovedWordAtItsNewPlaceWhenItsDeletionIsUndone) {
  for (const int words : {1, 3}) {  // that are deleted; the first one is moved
    SCOPED_TRACE(words);
    TwoEditors two(0);
    std::vector<std::string> expected = two.road.Paragraphs();
    const std::string word = SplitString(expected[1], ' ')[3] + ' ';
    const auto find = [](CEngDoc& document, int paragraph, int word) {
      CDocHandle at = FindParagraph(document, paragraph);
      at.SetCharIndex(0);
      at.SkipToTextChar();
      for (int i = 0; i < word; ++i) MoveWord(at, true);
      return at;
    };
    const auto mark = [&](EditSession& edit, int count) {
      edit.Move([&] {
        edit.PlaceCursor(find(edit.document(), 1, 2));
        edit.Select(edit.cursor, find(edit.document(), 1, 2 + count));
      });
    };
    EditSession& host = *two.editors[0];
    EditSession& guest = *two.editors[1];
    two.network.Cut(two.guest);
    mark(host, words);
    RunEditCommand(host, cmd::kDelete);
    mark(guest, 1);
    ClipboardBlock moved;
    CutBlock(guest, [&](const ClipboardBlock& cut) {
      moved = cut;
      return true;
    });
    guest.Move([&] { guest.PlaceCursor(find(two.copy, 3, 2)); });
    PasteBlock(guest, moved);
    two.network.Run(12s);
    host.Undo();
    two.network.Run(12s);
    expected[1].erase(expected[1].find(word), word.size());
    expected[3].insert(expected[3].find(SplitString(expected[3], ' ')[3]), word);
    EXPECT_EQ(two.road.Paragraphs(), expected);
    EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
  }
}

TEST(TwoEditors, ShowNothingRedactedWhenACutOrASeamIsUndone) {
  for (const unsigned seed : RandomSeeds(40)) {
    SCOPED_TRACE(seed);
    TwoEditors two(seed);
    const int who = two.Pick(2);
    const auto work = [&](int editor, Deed::Kind kind, int paragraph, int word) {
      Deed deed(two, editor, kind, paragraph, word);
      while (deed.GoesOn()) deed.PressKey();
      two.network.Run(2s);
    };
    if (two.Pick(2)) work(two.Pick(2), Deed::kRedact, 1 + two.Pick(2), two.Pick(7));
    work(who, two.Pick(2) ? Deed::kSplit : Deed::kJoin, 2, 1 + two.Pick(6));
    work(1 - who, two.Pick(3) ? Deed::kRedact : Deed::kReplace, 1 + two.Pick(3), two.Pick(12));
    two.editors[who]->Undo();
    two.network.Run(12s);
    EXPECT_EQ(two.FindReadable(), "") << two.road.Text();
    EXPECT_EQ(two.FindFaults(), "") << two.road.Text();
    EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
  }
}

/// Chooses the text type "Redacted". The colleague goes on working while the first list is open.
struct OpenList : ScriptedPrompts {
  explicit OpenList(std::function<void()> meanwhile) : meanwhile(std::move(meanwhile)) {}

  int PickFromList(int prompt, const std::vector<std::string>&) override {
    if (meanwhile) std::exchange(meanwhile, nullptr)();
    constexpr int kSetTextType = 2;
    return prompt == str::kWhichUtility ? kSetTextType : kRedactedText;
  }

  std::function<void()> meanwhile;
};

TEST(TwoEditors, PasteNoWordThatWasRedactedSinceItWasCopied) {
  enum Then { kNothing, kDelete, kPasteTwice };
  for (const int who : {0, 1}) {
    for (const int redactor : {0, 1}) {
      for (const bool is_cut : {false, true}) {
        for (const Then then : {kNothing, kDelete, kPasteTwice}) {
          SCOPED_TRACE(testing::Message() << who << redactor << is_cut << then);
          TwoEditors two(0);
          const ClipboardBlock taken = TakeParagraph(two, who, 1, is_cut);
          if (is_cut) PasteInFrontOf(two, who, 1, taken);
          Deed redaction(two, redactor, Deed::kRedact, 1, 3);
          while (redaction.GoesOn()) redaction.PressKey();
          two.network.Run(2s);
          if (then == kDelete) TakeParagraph(two, who, 1, true);
          PasteInFrontOf(two, who, 3, taken);
          if (then == kPasteTwice) PasteInFrontOf(two, who, 0, taken);
          two.network.Run(12s);
          EXPECT_EQ(two.redacted.size() + two.ListReadable(two.copy).size(), two.written.size());
          EXPECT_EQ(two.FindReadable(), "") << two.road.Text();
          EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
        }
      }
    }
  }
}

TEST(TwoEditors, PasteNoRedactedWordThatWasCopiedBeforeTheySharedTheJob) {
  ClipboardBlock copied;
  TwoEditors two(0, [&](CEngDoc& document) {
    EditSession edit(document);
    edit.Move([&] { edit.Select(FindParagraph(document, 1), FindParagraph(document, 2)); });
    CopyBlock(edit, [&](const ClipboardBlock& block) {
      copied = block;
      return true;
    });
  });
  Deed redaction(two, 1, Deed::kRedact, 1, 3);
  while (redaction.GoesOn()) redaction.PressKey();
  two.network.Run(2s);
  PasteInFrontOf(two, 0, 3, copied);
  EXPECT_EQ(two.FindReadable(), "") << two.road.Text();
  EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
}

/// No stroke has written a word there yet.
TEST(TwoEditors, PasteAParagraphInFrontOfTheOneThatSomebodyBeginsToSay) {
  for (const int who : {0, 1}) {
    TwoEditors two(0);
    const ClipboardBlock copied = TakeParagraph(two, who, 4, false);
    two.road.WriteEntries({"{Q}"});
    two.road.document().translation()->WriteWaitingWords();
    two.network.Run(1s);
    PasteInFrontOf(two, who, 6, copied);
    two.WriteWord();
    two.road.session()->FlushPending();
    two.network.Run(12s);
    const std::vector<std::string> paragraphs = two.road.Paragraphs();
    ASSERT_EQ(paragraphs.size(), 8) << two.road.Text();
    EXPECT_EQ(paragraphs[6], paragraphs[4]);
    EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
  }
}

TEST(TwoEditors, RedactWhatTheOtherMovesMeanwhile) {
  for (const int who : {0, 1}) {
    for (const bool is_pasted : {true, false}) {
      SCOPED_TRACE(testing::Message() << who << is_pasted);
      TwoEditors two(0);
      two.road.End();
      two.network.Run(1s);
      const std::vector<std::string> paragraphs = two.road.Paragraphs();
      for (const std::string& word : two.written) {
        const bool is_marked = (paragraphs[1] + paragraphs[2]).find(word.substr(1)) != word.npos;
        if (is_marked) two.redacted.insert(word);
      }
      EditSession& edit = *two.editors[who];
      edit.Move([&] {
        edit.Select(FindParagraph(edit.document(), 1), FindParagraph(edit.document(), 3));
      });
      OpenList user([&] {
        const ClipboardBlock cut = TakeParagraph(two, 1 - who, 2, true);
        if (is_pasted) PasteInFrontOf(two, 1 - who, 4, cut);
      });
      who == 0 ? AskAndSetTextType(edit) : RunDocumentUtility(edit);
      two.network.Run(12s);
      EXPECT_EQ(user.Asked().empty(), is_pasted);
      EXPECT_EQ(two.FindReadable(), "") << two.road.Text();
      EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
    }
  }
}

TEST(TwoEditors, RedactWhatTheOtherCorrectsMeanwhile) {
  constexpr int kLetters = 11;  // of each word
  const struct {
    int letter;  ///< in front of which the key is pressed
    int key;
    int times;
    std::string typed;
    int words = 1;  ///< that are corrected
  } cases[] = {{0, cmd::kDeleteWord, 1, "road "},
               {0, cmd::kDeleteWord, 2, "on a road ", 2},
               {kLetters, cmd::kBackspace, kLetters, "road"},
               {4, cmd::kBackspace, 4, "comp"},
               {7, cmd::kDelete, 4, "comp"}};
  for (const int who : {0, 1}) {
    for (const int word : {0, 2, 5}) {
      for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << who << ' ' << word << ' ' << &c - cases);
        TwoEditors two(0);
        Words readable = two.written;
        const auto find_word = [&](CEngDoc& document) {
          CDocHandle at = FindParagraph(document, 1);
          at.SetCharIndex(0);
          at.SkipToTextChar();
          for (int i = 0; i < word; ++i) MoveWord(at, true);
          return at;
        };
        EditSession& edit = *two.editors[who];
        const CDocHandle start = find_word(edit.document());
        CDocHandle end(start);
        for (int i = 0; i < c.words; ++i, MoveWord(end, true)) {
          readable.erase(ToLowerCase(WideToUtf8(GetWordAt(end))));
        }
        end = start;
        MoveWord(end, true);
        edit.Move([&] { edit.Select(start, end); });
        OpenList user([&] {
          EditSession& other = *two.editors[1 - who];
          other.Move([&] {
            CDocHandle at = find_word(other.document());
            at.MoveChars(c.letter);
            other.PlaceCursor(at);
          });
          for (int i = 0; i < c.times; ++i) RunEditCommand(other, c.key);
          for (const char letter : c.typed) {
            TypeChar(other, letter);
            two.network.Run(50ms);
          }
          two.network.Run(1s);
        });
        AskAndSetTextType(edit);
        two.network.Run(12s);
        EXPECT_EQ(two.ListReadable(two.road.document()), readable) << two.road.Text();
        EXPECT_THAT(user.Asked(), testing::IsEmpty());
        EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
      }
    }
  }
}

TEST(TwoEditors, RedactALiveWordThatIsStruckMeanwhile) {
  for (const int who : {0, 1}) {
    SCOPED_TRACE(who);
    TwoEditors two(0);
    const auto write = [&](int words) {
      for (int i = 0; i < words; ++i) two.WriteWord();
      two.road.session()->FlushPending();
      two.network.Run(1s);
    };
    two.road.WriteEntries({"{Q}"});
    write(2);
    Words readable = two.written;
    write(1);
    EditSession& edit = *two.editors[who];
    edit.Move([&] {
      CDocHandle end(edit.document());
      end.MoveToDocumentEnd();
      CDocHandle start(end);
      MoveWord(start, false);
      edit.Select(start, end);
    });
    OpenList user([&] {
      two.road.WriteEntries({"*"});
      write(1);
      const Words before = two.written;
      write(3);
      std::ranges::set_difference(two.written, before, std::inserter(readable, readable.end()));
    });
    AskAndSetTextType(edit);
    two.network.Run(12s);
    EXPECT_EQ(two.ListReadable(two.road.document()), readable) << two.road.Text();
    EXPECT_TRUE(two.copy.GetParagraphs() == two.road.document().GetParagraphs());
  }
}

}  // namespace
}  // namespace quorvex
