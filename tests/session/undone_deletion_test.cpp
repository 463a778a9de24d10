// Whatever somebody deletes up to where the reporter is writing comes back when he undoes it.

#include <random>
#include <sstream>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "core/text/chars.h"
#include "document/model/word_moves.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/edit_commands.h"
#include "editor/edit_session.h"
#include "editor/typing/typed_text.h"
#include "realtime/output_fixture.h"
#include "realtime/viewer_screen.h"
#include "session/peer/simulated_network.h"
#include "support/random_runs.h"
#include "translation/road.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

enum Who { kReporterAlone, kReporter, kGuest };
enum Deed { kDelete, kDeleteWord, kCut, kTypeOver, kPasteOver, kDeeds };

/// What is said, and what somebody does to it. Of two hearings with one seed, one has nobody who
/// edits. In some, the last speakers are off the record until they go on.
class Hearing {
 public:
  Hearing(unsigned seed, Who who, bool is_edited, bool has_sidebar)
      : random_(seed),
        is_shared_(who != kReporterAlone),
        is_edited_(is_edited),
        has_sidebar_(has_sidebar) {
    outputs_.host().open_modem = [this](const OutputSettings&) {
      return std::make_unique<TestLink>(viewer_);
    };
    outputs_.CreateOutput({.output_type = kOutLaw, .connection_type = kFirstModem});
    road_.host.live_outputs = &outputs_;
    road_.user.settings.edit.insert_mode = true;
    const int paragraphs = 3 + Pick(3);
    const int sidebar = has_sidebar ? 1 + Pick(paragraphs - 1) : paragraphs;
    for (int i = 0; i < paragraphs; ++i) {
      if (i == sidebar) road_.session()->SetSendingOutput(false);
      if (i > 0) road_.WriteEntries({"{.}"});
      BeginParagraph();
      for (int words = (i + 1 == paragraphs ? 0 : 1) + Pick(5); words > 0; --words) WriteWord();
    }
    road_.session()->FlushPending();
    if (is_shared_) {
      host_.Share(road_.document());
      guest_.Join(copy_);
    }
    network_.Run(1s);
    edit_.emplace(who == kGuest ? copy_ : road_.document());
  }
  ~Hearing() {
    edit_.reset();
    if (road_.session()) road_.End();
  }

  void DeleteUpToLiveText() {
    deed_ = Pick(kDeeds);
    const int paragraph = Pick(edit_->document().GetParagraphCount() - 1);
    const int first = Pick(7) - 1;
    const int last = Pick(6) - 1;
    if (!is_edited_) return;
    const CDocHandle start = Find(paragraph, first);
    const CDocHandle end = Find(edit_->document().GetParagraphCount() - 1, last);
    ClipboardBlock clipboard;
    const auto keep = [&clipboard](const ClipboardBlock& block) {
      clipboard = block;
      return true;
    };
    if (deed_ == kPasteOver) {
      edit_->Move([&] { edit_->Select(Find(0, 0), Find(0, 1)); });
      CopyBlock(*edit_, keep);
    }
    edit_->Move([&] {
      edit_->PlaceCursor(end);
      edit_->Select(start, end);
    });
    if (deed_ == kDelete) RunEditCommand(*edit_, cmd::kDelete);
    if (deed_ == kDeleteWord) RunEditCommand(*edit_, cmd::kDeleteWord);
    if (deed_ == kCut) CutBlock(*edit_, keep);
    if (deed_ == kPasteOver) PasteBlock(*edit_, clipboard);
    if (deed_ == kTypeOver) TypeChar(*edit_, u'x');
  }

  void GoOn() {
    const int end_of_sidebar = has_sidebar_ ? Pick(5) : -1;
    for (int i = Pick(5); i > 0; --i) {
      if (i == end_of_sidebar) road_.session()->SetSendingOutput(true);
      network_.Run(std::chrono::milliseconds(Pick(300)));
      const int act = Pick(8);
      if (act < 2) road_.WriteEntries({"{.}"});
      if (act == 1) BeginParagraph();
      if (act == 2) road_.session()->FlushPending();
      if (act != 0 && act != 2) WriteWord();
    }
    if (has_sidebar_) {
      road_.session()->SetSendingOutput(true);
    } else if (Pick(5) == 0) {
      road_.End();
    }
    network_.Run(std::chrono::milliseconds(Pick(600)));
  }

  void Undo() { was_refused_ = !edit_->Undo(); }

  /// Who has said which letters, with brackets around those off the record, and what a viewer has
  /// of them.
  std::string Finish() {
    const bool is_live = road_.session();  // otherwise the viewer gets corrections another time
    for (int i = is_live ? Pick(3) : 0; i > 0; --i) WriteWord();
    if (is_live) road_.session()->FlushPending();
    network_.Run(12s);
    EXPECT_TRUE(!is_shared_ || copy_.GetParagraphs() == road_.document().GetParagraphs());
    road_.Wait(30s);
    edit_.reset();
    if (road_.session()) road_.End();
    outputs_.Pump();
    std::string all;
    const CEngDoc& document = road_.document();
    for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
      std::string letters;
      bool is_off = false;
      for (int i = 0; i < at->GetTextLength(); ++i) {
        const char16_t letter = at->GetText()[i];
        if (!IsText(letter) || IsSpaceOrLockspace(letter)) continue;
        const bool was_off = std::exchange(is_off, at->air().At(i) < AirMark::kOnAir);
        if (was_off != is_off) letters += is_off ? '[' : ']';
        if (IsWordChar(letter)) letters += ToLowerChar(static_cast<char>(letter));
      }
      if (letters.empty()) continue;
      all += std::to_string(at->GetFormat()) + '/' + std::to_string(at->GetLabel()) + ' ' +
             letters + '\n';
    }
    if (!is_live) return all;
    ViewerScreen screen;
    screen.Take(viewer_->received);
    for (const std::string& line : screen.Text()) {
      std::istringstream words(ToLowerCase(line));
      bool is_bare = true;
      for (std::string word; words >> word;) {
        std::erase_if(word, [](char letter) { return letter < 'a' || letter > 'z'; });
        if (word.size() < kWord) continue;
        all += word;
        is_bare = false;
      }
      bare_names += is_bare;
    }
    return all;
  }

  int bare_names = 0;  ///< that the viewer has at the end, without a word of whoever spoke there

  /// What was pasted at the end stays when the reporter has closed its sentence. The user is told.
  bool IsForgiven() const {
    return deed_ == kPasteOver && (was_refused_ || !guest_.notices.empty());
  }

 private:
  static constexpr std::size_t kWord = 8;

  int Pick(int count) { return static_cast<int>(random_() % count); }

  /// In front of a word; of a paragraph, if it is -1.
  CDocHandle Find(int paragraph, int word) const {
    CDocHandle at(edit_->document());
    while (paragraph-- > 0) at.StepParagraph(true);
    at.SetBeforeParagraphStart();
    if (word < 0) return at;
    at.MoveToParagraphStart();
    at.SkipToTextChar();
    for (; word > 0; --word) {
      CDocHandle next(at);
      MoveWord(next, true);
      if (next.paragraph() != at.paragraph()) {
        at.MoveToParagraphEnd();
        break;
      }
      at = next;
    }
    return at;
  }

  void BeginParagraph() {
    constexpr const char* kSpeakers[] = {"{Q}", "{A}", "{S:MR. SNOW}"};
    road_.WriteEntries({kSpeakers[Pick(3)]});
  }
  /// Writes a word that isn't like any other.
  void WriteWord() {
    std::string word;
    for (int rest = 37 * ++words_; word.size() < kWord; rest /= 7) {
      word += "bdfgklmnprstvz"[rest % 14];
      word += "aeiou"[rest % 5];
    }
    road_.WriteEntries({word});
  }

  std::mt19937 random_;
  const bool is_shared_;
  const bool is_edited_;
  const bool has_sidebar_;
  int deed_ = 0;
  bool was_refused_ = false;
  int words_ = 0;
  Road road_;
  SimulatedNetwork network_{road_.clock};
  Station& host_ = network_.Add(road_.user);
  Station& guest_ = network_.Add(road_.user);
  std::shared_ptr<TestReceiver> viewer_ = std::make_shared<TestReceiver>();
  RealtimeOutputs outputs_{road_.user};
  CEngDoc copy_;
  std::optional<EditSession> edit_;
};

void CheckUndo(unsigned seed, bool has_sidebar = false) {
  for (const Who who : {kReporterAlone, kReporter, kGuest}) {
    Hearing plain(seed, who, false, has_sidebar);
    Hearing edited(seed, who, true, has_sidebar);
    for (Hearing* const each : {&plain, &edited}) {
      each->DeleteUpToLiveText();
      each->GoOn();
    }
    edited.Undo();
    const std::string text = edited.Finish();
    const std::string wanted = plain.Finish();
    EXPECT_TRUE(edited.IsForgiven() || text == wanted) << seed << ", " << who << "\n"
                                                       << text << "\ninstead of\n"
                                                       << wanted;
    EXPECT_TRUE(!has_sidebar || edited.bare_names <= plain.bare_names) << seed << ", " << who;
  }
}

TEST(UndoneDeletion, BringsEveryWordBackBesideWhatWasWrittenMeanwhile) {
  for (const unsigned seed : RandomSeeds(15)) CheckUndo(seed);
}

TEST(UndoneDeletion, OpensNothingOfASidebar) {
  constexpr unsigned kUndoneBeforeTheHostHasIt = 1156;
  constexpr unsigned kSpeakerWithoutWords = 1084;
  constexpr unsigned kNothingLeftForTheViewer = 2164;
  constexpr unsigned kPastedByAGuest = 2226;
  constexpr unsigned kClosedBehindWhatWasPasted = 43000102;
  constexpr unsigned kPastedWithAPeriodInPlaceOfAnother = 834000014;
  for (const unsigned seed :
       {kUndoneBeforeTheHostHasIt, kSpeakerWithoutWords, kNothingLeftForTheViewer, kPastedByAGuest,
        kClosedBehindWhatWasPasted, kPastedWithAPeriodInPlaceOfAnother}) {
    CheckUndo(seed, true);
  }
  for (const unsigned seed : RandomSeeds(15)) CheckUndo(seed, true);
}

TEST(UndoneDeletion, CrossesWithWhatTheReporterWrites) {
  constexpr unsigned kNewParagraphOfSameSpeaker = 282;
  constexpr unsigned kNewSpeakerInEmptiedParagraph = 798;
  constexpr unsigned kNothingSaidThereYet = 1188;
  constexpr unsigned kTypedOver = 2202;
  constexpr unsigned kSpeakerWithoutWords = 9149;
  constexpr unsigned kBeforeViewersHaveTheDeletion = 1100;
  constexpr unsigned kPastedBeforeTheNextWord = 5255;
  constexpr unsigned kAfterTheLastWord = 60085;
  constexpr unsigned kNamedThereAndSilent = 781000027;
  for (const unsigned seed :
       {kNewParagraphOfSameSpeaker, kNewSpeakerInEmptiedParagraph, kNothingSaidThereYet, kTypedOver,
        kSpeakerWithoutWords, kBeforeViewersHaveTheDeletion, kPastedBeforeTheNextWord,
        kAfterTheLastWord, kNamedThereAndSilent}) {
    CheckUndo(seed);
  }
}

}  // namespace
}  // namespace quorvex
