// A machine keeps every stroke, also those that the computer hasn't heard. Whoever reads its file
// into a job, and however often, gets each stroke once.

#include <random>
#include <set>

#include <gmock/gmock.h>

#include "core/post.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/model/name_times.h"
#include "document/model/speakers.h"
#include "document/model/stroke_order.h"
#include "string_ids/notes.h"
#include "string_ids/translation.h"
#include "support/random_runs.h"
#include "translation/receiver.h"
#include "translation/road.h"
#include "writers/notes/note_doc.h"
#include "writers/notes/repeated_strokes.h"
#include "writers/notes/waiting_strokes.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

class StoredStrokes : public testing::Test {
 protected:
  StoredStrokes() {
    for (const char* start : {"S", "T", "K", "P", "W", "H", "R", "TK", "PW", "HR"}) {
      for (const char* vowel : {"A", "O", "E", "U", "AEU"}) {
        for (const char* end : {"T", "G", "D", "L"}) {
          const auto number = static_cast<int>(strokes.size());
          strokes.push_back(std::string(start) + vowel + end);
          const std::string word{'q', static_cast<char>('a' + number / 16),
                                 static_cast<char>('a' + number % 16)};
          road.Define(strokes.back() + " = " + word);
          words[strokes.back()] = word;
        }
      }
    }
    road.user.SetNamedFolder("NOT", road.folder.path());
    road.user.List(SettingsList::kSlop) = {strokes[2] + '=' + strokes[5]};
    words[strokes[2]] = words[strokes[5]];
    road.prompts.Answer(str::kStrokesAreInNotes, Answer::kYes);
  }

  /// Some strokes are much more frequent than others, and some phrases come every day.
  std::vector<std::string> Say(unsigned count, bool begins = true) {
    std::vector<std::string> said;
    if (begins && random() % 3 == 0) said.assign(strokes.begin() + 40, strokes.begin() + 65);
    while (said.size() < count) said.push_back(strokes[random() % (1 + random() % strokes.size())]);
    said.back() = strokes[0];
    said.front() = strokes[1];
    return said;
  }
  void Expect(const std::vector<std::string>& said) {
    for (const std::string& stroke : said) expected.insert(words.at(stroke));
  }
  void Keep(const std::vector<std::string>& said) {
    file.insert(file.end(), said.begin(), said.end());
  }
  static std::vector<TimedStroke> Strokes(const std::vector<std::string>& said) {
    std::vector<TimedStroke> found;
    for (const std::string& stroke : said) {
      found.push_back({{0, kStandardLayout, KeysAt(EncodeStenoText(kStandardLayout, stroke), 0)}});
    }
    return found;
  }
  void ReadMachine() { ReadMachine(Strokes(file)); }
  void ReadMachine(std::vector<TimedStroke> read) {
    auto notes = road.registry.notes.Open(road.notes_path());
    for (TimedStroke& stroke : read) stroke.stroke.flags = kReadIn;
    if (notes->GetStrokeCount() > 0) read.front().stroke.flags |= kBeginsSitting;
    AddStoredStrokes(*notes, std::move(read));
    road.registry.notes.Close(notes);
  }
  /// The job loses its text.
  void TranslateNotesAlone() {
    const auto kept = road.folder / "kept.not";
    std::filesystem::rename(road.notes_path(), kept);
    road.StartAgain();
    std::filesystem::rename(kept, road.notes_path());
    road.TranslateNotes("");
  }
  /// The words that the text lacks, and those that it has too often.
  std::string FindFaults() const {
    std::string faults;
    std::multiset<std::string> missing = expected;
    for (const std::string& word : SplitString(ToLowerCase(road.Text()), ' ')) {
      if (word == "|") continue;  // between two paragraphs
      const auto found = missing.find(word);
      found == missing.end() ? void(faults += " +" + word) : void(missing.erase(found));
    }
    for (const std::string& word : missing) faults += " -" + word;
    return faults;
  }

  Road road;
  std::mt19937 random;
  std::vector<std::string> strokes;
  std::map<std::string, std::string> words;
  std::vector<std::string> file;
  std::vector<TimedStroke> stored;
  std::multiset<std::string> expected;
};

TEST_F(StoredStrokes, ComeIntoAJobOnce) {
  // In this one, stretches around a gap begin and end alike.
  for (const unsigned run : KnownAndRandomSeeds({68}, 15)) {
    if (HasFailure()) break;
    random.seed(run);
    road.StartAgain();
    file.clear();
    expected.clear();
    std::string told = std::to_string(run) + ':';
    if (run % 2 == 0) Keep(Say(200));  // of yesterday
    for (unsigned part = 0, parts = 3 + random() % 6; part < parts; ++part) {
      const std::vector<std::string> said = Say(20 + random() % 200);
      const unsigned kind = part == 0 ? 0 : random() % 6;
      told += ' ' + std::array<std::string, 6>{"heard",   "heard", "with a gap",
                                               "unheard", "other", "read"}[kind] +
              std::to_string(said.size());
      if (kind == 5) {
        ReadMachine();
        if (random() % 2 == 0) road.Begin(TranslationMode::kQuickTran);
        continue;
      }
      Expect(said);
      if (kind != 4) Keep(said);
      if (kind == 3) road.clock.Advance(200ms * said.size());
      if (kind == 3) continue;
      for (const std::string& stroke : said) road.Write(stroke);
      if (kind == 2) {
        for (const bool is_heard : {false, true}) {
          const std::vector<std::string> more = Say(20 + random() % 100, false);
          Expect(more);
          Keep(more);
          if (!is_heard) road.clock.Advance(200ms * more.size());
          if (!is_heard) continue;
          for (const std::string& stroke : more) road.Write(stroke);
        }
      }
      road.End();
    }
    SCOPED_TRACE(told);
    for (int reading = 0; reading < 2; ++reading) {
      ReadMachine();
      road.Begin(TranslationMode::kQuickTran);
      EXPECT_EQ(FindFaults(), "");
      EXPECT_EQ(SplitString(road.StrokesInNotes(), ' ').size(), expected.size());
    }
  }
}

/// The notes were read before the job began.
TEST_F(StoredStrokes, AreAddedAloneWhenTheyAreOlderThanTheJob) {
  for (const int answer : {Answer::kYes, Answer::kNo}) {
    road.StartAgain();
    expected.clear();
    file = Say(40);
    if (answer == Answer::kYes) Expect(file);
    ReadMachine();
    const std::vector<std::string> said = Say(40);
    Expect(said);
    for (const std::string& stroke : said) road.Write(stroke);
    road.End();
    road.prompts.Answer(str::kStrokesAreOlder, answer);
    for (int i = 0; i < 2; ++i) road.Begin(TranslationMode::kQuickTran);
    EXPECT_EQ(FindFaults(), "");
  }
}

TEST_F(StoredStrokes, OfASwearingInBelongToItsOwnDay) {
  const auto sworn = Strokes({strokes.begin(), strokes.begin() + 20});
  const auto first = Strokes(Say(40, false));
  const auto second = Strokes(Say(40, false));
  const auto in_a_row = [](const std::vector<std::vector<TimedStroke>>& parts) {
    std::vector<TimedStroke> all;
    for (const auto& part : parts) all.insert(all.end(), part.begin(), part.end());
    return all;
  };
  std::vector<bool> only_first(120);
  std::fill_n(only_first.begin(), 20, true);
  EXPECT_EQ(AskWhatToLeaveOut(sworn, in_a_row({sworn, first, sworn, second})), only_first);
  road.prompts.Forget();
  EXPECT_TRUE(AskWhatToLeaveOut(in_a_row({sworn, first}), in_a_row({sworn, second})).empty());
  EXPECT_TRUE(road.prompts.questions().empty());
}

/// Other systems only keep when an outline began, and nothing that was taken back within it.
TEST_F(StoredStrokes, OfAnOutlineAreKnownBesideWhatWasTakenBack) {
  std::vector<TimedStroke> noted = Strokes({"KAT", "TKOG", "*", "HROG", "RED", "*", "HROG"});
  for (std::uint8_t i = 0; i < noted.size(); ++i) noted[i].time = {9, 0, i};
  std::vector<TimedStroke> job{noted[0], noted[3], noted[4]};
  job[1].time = job[0].time;
  EXPECT_EQ(AskWhatToLeaveOut(job, noted),
            (std::vector{true, false, false, true, true, false, false}));
}

/// Another sitting may have the same few strokes, in the same order but among others.
TEST_F(StoredStrokes, OfAShortSittingWereWrittenAtItsPace) {
  const auto write = [](const std::vector<std::string>& said, std::uint8_t hour) {
    std::vector<TimedStroke> written = Strokes(said);
    for (std::uint8_t i = 0; i < written.size(); ++i) written[i].time = {hour, 0, i};
    return written;
  };
  const auto job = write({"SAT", "TAT", "KAT", "PAT"}, 9);
  const auto file = write({"SAT", "RED", "RED", "RED", "RED", "TAT", "RED", "RED", "RED", "RED",
                           "KAT", "RED", "RED", "RED", "RED", "PAT"},
                          11);
  EXPECT_TRUE(AskWhatToLeaveOut(job, file).empty());
  EXPECT_TRUE(road.prompts.questions().empty());
}

/// What nobody has heard begins like what follows it, or ends like what was heard before.
TEST_F(StoredStrokes, OfAGapAreAllAdded) {
  std::vector<std::string> parts[3] = {Say(100, false), Say(30, false), Say(60, false)};
  const auto join = [&](std::initializer_list<int> which) {
    std::vector<TimedStroke> all;
    for (const int part : which) {
      int index = 0;
      for (TimedStroke& stroke : Strokes(parts[part])) {
        const int second = 100 * part + index++ / 3;
        stroke.time = {9, static_cast<std::uint8_t>(second / 60),
                       static_cast<std::uint8_t>(second % 60)};
        all.push_back(stroke);
      }
    }
    return all;
  };
  for (const bool is_end : {false, true}) {
    SCOPED_TRACE(is_end);
    for (int i = 0; i < 3; ++i) {
      is_end ? parts[1][27 + i] = parts[0][97 + i] : parts[1][i] = parts[2][i];
    }
    std::vector<bool> heard(130, true);
    std::fill(heard.begin() + 100, heard.end(), false);
    EXPECT_EQ(AskWhatToLeaveOut(join({0, 2}), join({0, 1})), heard);
    heard.resize(190, true);
    EXPECT_EQ(AskWhatToLeaveOut(join({0, 2}), join({0, 1, 2})), heard);
  }
}

/// The cable came out after the first question.
TEST_F(StoredStrokes, OfAShortBeginningAreKnownByTheirTimes) {
  std::vector<TimedStroke> card = Strokes(Say(36, false));
  for (int i = 0; i < 36; ++i) card[i].time = {9, 0, static_cast<std::uint8_t>(i)};
  std::vector<TimedStroke> heard(card.begin(), card.begin() + 13);
  for (TimedStroke& stroke : heard) ++stroke.time.second;
  std::vector<bool> known(36);
  std::fill_n(known.begin(), 13, true);
  EXPECT_EQ(AskWhatToLeaveOut(heard, card), known);
  EXPECT_EQ(road.prompts.Asked(), std::vector<int>{str::kStrokesAreInNotes});
}

/// The cable was out, or a spare machine was in use, of which the job has nothing. The reporter
/// reads the machine's file into the job, or into other notes that she then appends to it.
TEST_F(StoredStrokes, OfAGapStandBehindOthersUntilAllIsTranslatedAnew) {
  road.prompts.Answer(str::kStrokesAreUnknown, Answer::kYes);
  enum Kept { kByItsMachine, kBySpare, kBySpareReadLast };
  for (const Kept kept : {kByItsMachine, kBySpare, kBySpareReadLast}) {
    for (const bool are_appended : {false, true}) {
      SCOPED_TRACE(testing::Message() << kept << are_appended);
      road.StartAgain();
      std::vector<TimedStroke> own, spare;
      std::string in_order;
      for (const int count : {30, 40, 20}) {
        const bool is_heard = count != 40;
        if (!is_heard) road.PullCable();
        for (const std::string& stroke : Say(count, false)) {
          in_order += words.at(stroke) + ' ';
          std::vector<TimedStroke>& card = kept == kByItsMachine || is_heard ? own : spare;
          card.push_back(Strokes({stroke}).front());
          card.back().time = GetLocalTimeBytes();
          is_heard ? road.Write(stroke) : road.clock.Advance(200ms);
        }
        road.Wait(5s);
      }
      road.End();
      if (kept == kBySpareReadLast) ReadMachine(own);
      road.prompts.Forget();
      std::vector<TimedStroke>& read = kept == kByItsMachine ? own : spare;
      if (are_appended) {
        const std::filesystem::path evening = road.folder / "evening.not";
        std::filesystem::remove(evening);
        auto notes = road.registry.notes.Open(evening);
        for (TimedStroke& stroke : read) stroke.stroke.flags = kReadIn;
        EXPECT_TRUE(notes->AppendStrokes(read));
        road.registry.notes.Close(notes);
        BeginTranslation(road.document(), {.mode = TranslationMode::kQuickTran, .notes = evening},
                         road.host);
      } else {
        ReadMachine(read);
        TranslateReadIn(road.document(), road.host);
      }
      Post::Get().Run();
      EXPECT_THAT(road.prompts.Asked(), testing::Contains(str::kReadInStandsBehind).Times(1));
      EXPECT_EQ(road.prompts.questions().back().extra, "40");
      TranslateNotesAlone();
      std::string text = ToLowerCase(road.Text()) + ' ';
      ReplaceAll(text, "| ", "");
      EXPECT_EQ(text, in_order);
    }
  }
}

/// The cable comes out in the midst of what the job has missed, and then all is read once more.
TEST_F(StoredStrokes, OfAGapComeOnceThoughTheirReadingWasBrokenOff) {
  constexpr int kHeard = 30;
  for (const int came : {1, 5, 35}) {
    SCOPED_TRACE(came);
    road.StartAgain();
    std::vector<TimedStroke> own;
    std::string in_order;
    for (const int count : {kHeard, 40, 20}) {
      const bool is_heard = count != 40;
      if (!is_heard) road.PullCable();
      for (const std::string& stroke : Say(count, false)) {
        in_order += words.at(stroke) + ' ';
        own.push_back(Strokes({stroke}).front());
        is_heard ? road.Write(stroke) : road.clock.Advance(200ms);
      }
      road.Wait(5s);
    }
    road.End();
    for (const int end : {kHeard + came, static_cast<int>(std::ssize(own))}) {
      ReadMachine({own.begin(), own.begin() + end});
      TranslateReadIn(road.document(), road.host);
    }
    TranslateNotesAlone();
    EXPECT_EQ(ToLowerCase(road.Text()) + ' ', in_order);
  }
}

/// The cable was out once in between, and again at the end.
TEST_F(StoredStrokes, OfAGapAndOfTheEndStandApart) {
  road.StartAgain();
  std::vector<TimedStroke> own;
  std::vector<std::string> parts;
  for (const int count : {30, 40, 20, 25}) {
    const bool is_heard = count != 40 && count != 25;
    if (!is_heard) road.PullCable();
    std::string& words_of_part = parts.emplace_back();
    for (const std::string& stroke : Say(count, false)) {
      words_of_part += words.at(stroke) + ' ';
      own.push_back(Strokes({stroke}).front());
      is_heard ? road.Write(stroke) : road.clock.Advance(200ms);
    }
    road.Wait(5s);
  }
  road.End();
  ReadMachine(own);
  TranslateReadIn(road.document(), road.host);
  EXPECT_EQ(ToLowerCase(road.Text()) + ' ',
            parts[0] + "| " + parts[2] + parts[3] + "| " + parts[1]);
  TranslateNotesAlone();
  EXPECT_EQ(ToLowerCase(road.Text()) + ' ', parts[0] + parts[1] + parts[2] + parts[3]);
}

/// The card holds yesterday, too, and the cable came late.
TEST_F(StoredStrokes, OfYesterdayAreAskedForApart) {
  std::vector<TimedStroke> stored = Strokes(Say(140, false));
  for (int i = 0; i < 140; ++i) {
    stored[i].time = {static_cast<std::uint8_t>(i < 50 ? 15 : 9), static_cast<std::uint8_t>(i / 60),
                      static_cast<std::uint8_t>(i % 60)};
  }
  road.prompts.Answer(str::kStrokesAreOlder, {Answer::kNo, Answer::kYes});
  std::vector<bool> expected_out(140, true);
  std::fill_n(expected_out.begin() + 50, 20, false);
  EXPECT_EQ(AskWhatToLeaveOut({stored.begin() + 70, stored.end()}, stored), expected_out);
  EXPECT_THAT(road.prompts.questions().back().extra, testing::StartsWith("20 ("));
}

/// The cable was out at the end, and the card goes on with the next job, after lunch or at once.
TEST_F(StoredStrokes, OfTheNextJobAreAskedForApart) {
  constexpr int kHeard = 40, kOwn = 60, kAll = 100;
  constexpr int kSoundBefore = 5000;
  road.prompts.Answer(str::kStrokesAreLater, Answer::kNo);
  const auto write = [this](const std::filesystem::path& path, std::vector<TimedStroke> strokes) {
    auto notes = road.registry.notes.Open(path);
    for (TimedStroke& stroke : strokes) {
      stroke.milliseconds += kSoundBefore;
      notes->AppendStroke(stroke);
    }
    road.registry.notes.Close(notes);
  };
  for (const int pause : {2, 0}) {
    SCOPED_TRACE(pause);
    road.StartAgain();
    std::vector<TimedStroke> card = Strokes(Say(kAll, false));
    for (int i = 0; i < kAll; ++i) {
      card[i].time = {static_cast<std::uint8_t>(i < kOwn ? 9 : 9 + pause),
                      static_cast<std::uint8_t>(i / 60), static_cast<std::uint8_t>(i % 60)};
      card[i].milliseconds = i * 1000;
    }
    write(road.notes_path(), {card.begin(), card.begin() + kHeard});
    if (pause == 0) write(road.folder / "Next.not", {card.begin() + kOwn, card.end()});
    for (TimedStroke& stroke : card) stroke.milliseconds += 60'000;  // since the machine was on
    ReadMachine(card);
    EXPECT_THAT(road.prompts.questions().back().extra, testing::StartsWith("40 ("));
    auto notes = road.registry.notes.Open(road.notes_path());
    EXPECT_EQ(notes->GetStrokeCount(), kOwn);
    EXPECT_TRUE(IsKeptForJob(notes->ReadStrokes(kHeard, 1).front())) << "an outline may go on";
    EXPECT_EQ(notes->ReadStrokes(kOwn - 1, 1).front().milliseconds,
              kSoundBefore + (kOwn - 1) * 1000);
    road.registry.notes.Close(notes);
  }
}

/// What the machine has kept of two gaps comes behind words of others, whoever said it, and live
/// text follows. The same notes give the same text again.
TEST_F(StoredStrokes, OfEachGapStandInAParagraphOfTheirOwn) {
  road.Define(
      "RED = red\nKAT = cat\nTKOG = dog\nKAT/TKOG = catalog\n* = {DELETE}\n-FPLT = {.}\n"
      "STKPWHR = {Q}\n-FRPBLGTS = {A}\nSKWRAO = {S:MR. SMITH}");
  const struct {
    const char* heard;
    const char* first_gap;
    const char* second_gap;
    const char* later;
    const char* text;
  } cases[] = {
      {"STKPWHR RED -FRPBLGTS KAT", "TKOG", "RED KAT", "TKOG RED",
       "Q Red? | A Cat | Dog | Red cat | Dog red"},
      // What begins with a speaker needs no other paragraph.
      {"-FRPBLGTS KAT", "TKOG -FRPBLGTS RED", "STKPWHR KAT", "-FRPBLGTS TKOG",
       "A Cat | Dog? | A Red | Q Cat | A Dog"},
      // Nor does a stroke take back what others said.
      {"-FRPBLGTS KAT RED", "* TKOG", "*", "* KAT", "A Cat red | Dog | Cat"},
      {"RED SKWRAO", "TKOG", "RED", "KAT", "Red | MR. SMITH: | Dog | Red | Cat"},
  };
  const auto add = [&](const char* gap) {
    auto notes = road.registry.notes.Open(road.notes_path());
    std::vector<TimedStroke> read = Strokes(SplitString(gap, ' '));
    for (TimedStroke& stroke : read) stroke.stroke.flags = kReadIn;
    read.front().stroke.flags |= kBeginsSitting;
    EXPECT_TRUE(notes->AppendStrokes(read));
    road.registry.notes.Close(notes);
  };
  enum Way { kAppend, kLook, kGoOn, kCrash, kCrashAndLook };
  for (const auto& c : cases) {
    for (const Way way : {kAppend, kLook, kGoOn, kCrash, kCrashAndLook}) {
      SCOPED_TRACE(testing::Message() << c.text << way);
      road.StartAgain();
      road.Write(c.heard);
      road.Wait(2s);
      way >= kCrash ? road.Crash() : road.End();
      add(c.first_gap);
      add(c.second_gap);
      if (way == kAppend) road.Begin(TranslationMode::kQuickTran);
      if (way == kLook) {
        const int questions = static_cast<int>(road.prompts.questions().size());
        TranslateReadIn(road.document(), road.host);
        EXPECT_EQ(road.document().GetInfoInt(DocInfoKey::kNotesInText),
                  SplitString(road.StrokesInNotes(), ' ').size());
        EXPECT_EQ(road.prompts.questions().size(), questions);
      }
      if (way == kCrashAndLook) {
        TranslateInterrupted(road.document(), road.notes_path(), road.host);
      }
      road.Write(c.later);
      road.End();
      EXPECT_EQ(road.Text(), c.text);
      TranslateNotesAlone();
      EXPECT_EQ(road.Text(), c.text) << "from the notes";
    }
  }
}

/// What the cable has cost stands at the end at first, and in its place when all is translated
/// anew.
TEST_F(StoredStrokes, CloseTheGapsThatTheyFill) {
  for (const unsigned seed : RandomSeeds(20)) {
    random.seed(seed);
    std::string told = std::to_string(seed) + ':';
    file.clear();
    expected.clear();
    road.StartAgain();
    for (int part = 0, parts = 3 + 2 * static_cast<int>(random() % 3); part < parts; ++part) {
      const bool is_heard = part % 2 == 0;
      const std::vector<std::string> said = Say(is_heard ? 40 + random() % 60 : random() % 30 + 2);
      told += std::string(is_heard ? " heard" : " unheard") + std::to_string(said.size());
      Keep(said);
      Expect(said);
      if (!is_heard) road.clock.Advance(200ms * said.size());
      // Some write on over lunch, and begin the next sitting late.
      if (!is_heard && random() % 2 == 0) {
        told += " over lunch";
        road.End();
      }
      if (!is_heard) road.PullCable();
      for (const std::string& stroke : said) {
        if (is_heard) road.Write(stroke);
      }
    }
    road.End();
    SCOPED_TRACE(told);
    ReadMachine();
    road.Begin(TranslationMode::kQuickTran);
    EXPECT_EQ(FindFaults(), "");
    const auto kept = road.folder / "kept.not";
    std::filesystem::rename(road.notes_path(), kept);
    road.StartAgain();
    std::string whole;
    for (const std::string& stroke : file) whole += stroke + ' ';
    road.Write(whole);
    road.End();
    const std::string text = road.Text();
    road.StartAgain();
    std::filesystem::rename(kept, road.notes_path());
    for (int again = 0; again < 2; ++again) {
      road.TranslateNotes("");
      EXPECT_EQ(road.Text(), text);
      road.prompts.Answer(str::kNotesAreInText, Answer::kNo);
    }
    if (HasFailure()) break;
  }
}

/// A machine begins a new file whenever it's switched on, perhaps between two words that nobody has
/// heard. Its files come in any order, and may lack times.
TEST_F(StoredStrokes, OfSeveralFilesComeIntoTheirPlaces) {
  for (const int question : {str::kStrokesAreOlder, str::kStrokesAreOfBreak}) {
    road.prompts.Answer(question, Answer::kYes);
  }
  for (const unsigned seed : KnownAndRandomSeeds({9067}, 30)) {
    random.seed(seed);
    road.StartAgain();
    const bool has_times = random() % 2 == 0;
    std::string told = std::to_string(seed) + (has_times ? " with times:" : ":");
    std::vector<std::vector<TimedStroke>> files(1);
    std::string all;
    const auto say = [&](const std::vector<std::string>& said, bool is_heard) {
      int time = GetTimeOfDayMs();
      for (TimedStroke& stroke : Strokes(said)) {
        if (has_times) stroke.time = MsToTimeBytes(time += 200);
        files.back().push_back(stroke);
      }
      for (const std::string& stroke : said) {
        all += (all.empty() ? "" : " ") + words.at(stroke);
        is_heard ? road.Write(stroke) : road.clock.Advance(200ms);
      }
    };
    for (int part = 0, parts = 1 + static_cast<int>(random() % 3); part <= parts; ++part) {
      const int before = random() % 3 ? 20 + static_cast<int>(random() % 40) : 0;
      const int behind = random() % 3 ? 20 + static_cast<int>(random() % 40) : 0;
      const bool restarts = part > 0 && random() % 2 == 0;
      told += " unheard" + std::to_string(before) + (restarts ? " new " : "+") +
              std::to_string(behind) + " heard ";
      if (part > 0 && random() % 2 == 0) road.End();
      if (before > 0) say(Say(before, false), false);
      if (restarts) files.emplace_back();
      if (behind > 0) say(Say(behind, false), false);
      if (part > 0) road.PullCable();
      say(Say(40 + random() % 60, false), true);
    }
    road.End();
    SCOPED_TRACE(told);
    std::ranges::shuffle(files, random);
    for (std::vector<TimedStroke>& read : files) ReadMachine(std::move(read));
    TranslateNotesAlone();
    std::string text = ToLowerCase(road.Text());
    ReplaceAll(text, " |", "");
    EXPECT_EQ(text, all);
    if (HasFailure()) break;
  }
}

/// A witness takes the stand while the cable is out, or later. The missed words of the one before
/// are read in when she has his place in the list.
TEST_F(StoredStrokes, StandUnderWhoWasCalledSoThen) {
  road.Define("SKWRAO = {S:THE WITNESS}");
  const auto say = [&](bool is_heard) {
    std::vector<std::string> said = Say(25, false);
    said.insert(said.begin(), "SKWRAO");
    int time = GetTimeOfDayMs();
    for (TimedStroke& stroke : Strokes(said)) {
      stroke.time = MsToTimeBytes(time += 200);
      stored.push_back(stroke);
    }
    for (const std::string& stroke : said)
      is_heard ? road.Write(stroke) : road.clock.Advance(200ms);
    if (is_heard) road.Wait(3s);
  };
  const auto speakers = [&] {
    std::string all;
    for (const std::string& paragraph : road.Paragraphs()) all += paragraph.substr(4, 3) + ' ';
    return all;
  };
  enum When { kBeforeTheGap, kInTheGap, kBehindTheGap };
  const struct {
    When renamed;
    const char* text;
    const char* in_order;
  } cases[] = {
      {kBeforeTheGap, "LEE ROE ROE ROE ROE ", "LEE ROE ROE ROE ROE "},
      {kInTheGap, "LEE ROE ROE LEE ROE ", "LEE LEE ROE ROE ROE "},
      {kBehindTheGap, "LEE LEE ROE LEE LEE ", "LEE LEE LEE LEE ROE "},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.renamed);
    road.StartAgain();
    stored.clear();
    road.document().EditHeader().speakers = {{.master = "THE WITNESS", .current = "MR. LEE"}};
    const auto rename = [&](When when) {
      if (when != c.renamed) return;
      const int strokes = CountWrittenStrokes(road.document());
      RenameSpeaker(road.document(), "MR. LEE", "MS. ROE", strokes);
      KeepNameTime(road.document(), strokes);
    };
    say(true);
    rename(kBeforeTheGap);
    road.PullCable();
    say(false);
    rename(kInTheGap);
    say(false);
    say(true);
    rename(kBehindTheGap);
    say(true);
    road.End();
    ReadMachine(stored);
    TranslateReadIn(road.document(), road.host);
    EXPECT_EQ(speakers(), c.text);
    EXPECT_EQ(road.document().header().speakers.size(), 1U);
    const TranscriptHeader header = road.document().header();
    const auto kept = road.folder / "kept.not";
    std::filesystem::rename(road.notes_path(), kept);
    road.StartAgain();
    std::filesystem::rename(kept, road.notes_path());
    TakeSpeakers(road.document(), header);
    road.TranslateNotes("");
    EXPECT_EQ(speakers(), c.in_order);
  }
}

/// Whoever opens a job finds what was read into its notes, but not what he has stopped himself.
TEST_F(StoredStrokes, ComeToWhoeverOpensTheJob) {
  const std::vector<std::string> said = Say(20);
  const auto read = [&] {
    auto notes = road.registry.notes.Open(road.notes_path());
    std::vector<TimedStroke> strokes = Strokes(said);
    for (TimedStroke& stroke : strokes) stroke.stroke.flags = kReadIn;
    if (notes->GetStrokeCount() > 0) strokes.front().stroke.flags |= kBeginsSitting;
    EXPECT_TRUE(notes->AppendStrokes(strokes));
    road.registry.notes.Close(notes);
  };
  // The cable was out all morning, and in the afternoon again.
  road.Begin();
  road.End();
  for (int part = 0; part < 2; ++part) {
    read();
    Expect(said);
    TranslateReadIn(road.document(), road.host);
    TranslateReadIn(road.document(), road.host);
    EXPECT_EQ(FindFaults(), "");
  }
  // Other notes follow behind what was read in meanwhile.
  read();
  Expect(said);
  const std::vector<std::string> others = Say(20);
  Expect(others);
  auto notes = road.registry.notes.Open(road.folder / "others.not");
  EXPECT_TRUE(notes->AppendStrokes(Strokes(others)));
  road.registry.notes.Close(notes);
  road.prompts.Answer(str::kStrokesAreInNotes, Answer::kNo);
  const TranslationRequest request{.mode = TranslationMode::kQuickTran,
                                   .notes = road.folder / "others.not"};
  EXPECT_TRUE(BeginTranslation(road.document(), request, road.host));
  TranslateReadIn(road.document(), road.host);
  EXPECT_EQ(FindFaults(), "");

  road.StartAgain();
  read();
  road.Begin(TranslationMode::kTranAndEdit);
  PumpTranslation(road.document());
  road.End();
  const std::string text = road.Text();
  ASSERT_LT(text.size(), 30);
  TranslateReadIn(road.document(), road.host);
  EXPECT_EQ(road.Text(), text);
}

/// Live strokes of the last seconds before the crash still go out.
TEST_F(StoredStrokes, ThatComeIntoAnInterruptedJobAreSentToNobody) {
  road.Define("RED = red\nKAT = cat\nTKOG = dog\nKAT/TKOG = catalog");
  ReceiverHost attorney;
  attorney.Connect(road.user);
  attorney.outputs()->KeepHeldWordsIn(road.folder / "held");
  road.host.live_outputs = attorney.outputs();
  const auto add = [&](const char* stroke, std::uint8_t flags) {
    auto notes = road.registry.notes.Open(road.notes_path());
    std::vector<TimedStroke> read = Strokes({stroke});
    read.front().stroke.flags = flags;
    EXPECT_TRUE(notes->AppendStrokes(read));
    road.registry.notes.Close(notes);
  };
  const auto crash = [&] {
    road.Crash();
    attorney.outputs()->KeepHeldWordsIn(road.folder / "held");
  };
  for (const bool is_opened : {false, true}) {
    for (const bool crashes_again : {false, true}) {
      SCOPED_TRACE(testing::Message() << is_opened << crashes_again);
      road.StartAgain();
      attorney.receiver = {};
      road.Write("KAT KAT");
      road.Wait(2s);
      crash();
      add("KAT", 0);
      for (const std::uint8_t flags : {kReadIn | kBeginsSitting, +kReadIn}) add("RED", flags);
      add("KAT", kReadIn);
      if (is_opened) TranslateInterrupted(road.document(), road.notes_path(), road.host);
      road.Begin();
      if (crashes_again) {
        road.Wait(1s);
        crash();
        road.Begin();
      }
      road.Write("TKOG TKOG");
      road.End();
      EXPECT_EQ(road.Text(), "Cat cat cat | Red red cat | Dog dog");
      const std::string& sent = attorney.receiver.received;
      EXPECT_THAT(sent, testing::Not(testing::ContainsRegex("[Rr]ed")));
      EXPECT_THAT(sent, testing::HasSubstr("Dog dog"));
      if (is_opened) continue;
      EXPECT_THAT(sent, testing::HasSubstr("cat|cat"));
    }
  }
}

/// Another job began before the interrupted one went on, so the machine's strokes came to its
/// notes. The witness goes on all the same, in the midst of an outline, and so does whoever writes
/// later.
TEST_F(StoredStrokes, KeptForAnInterruptedJobGoOnInIt) {
  road.Define("RED = red\nKAT = cat\nTKOG = dog\nKAT/TKOG = catalog\n-FRPBLGTS = {A}");
  ReceiverHost attorney;
  attorney.Connect(road.user);
  road.host.live_outputs = attorney.outputs();
  const struct {
    const char* heard;
    const char* kept;
    const char* text;
  } cases[] = {{"-FRPBLGTS RED KAT", "TKOG RED", "A Red catalog red dog"},
               {"-FRPBLGTS KAT", "RED KAT", "A Cat red cat dog"},
               {"RED -FRPBLGTS", "RED", "Red | A Red dog"}};
  for (const auto& c : cases) {
    for (const bool is_opened : {false, true}) {
      SCOPED_TRACE(testing::Message() << c.text << is_opened);
      road.StartAgain();
      attorney.receiver = {};
      attorney.outputs()->KeepHeldWordsIn(road.folder / "held");
      road.Write(c.heard);
      road.Crash();
      attorney.outputs()->KeepHeldWordsIn(road.folder / "held");
      WaitingStrokes waiting(road.notes_path(), true);
      for (const TimedStroke& stroke : Strokes(SplitString(c.kept, ' '))) waiting.Add(stroke);
      waiting.Leave();
      if (is_opened) TranslateInterrupted(road.document(), road.notes_path(), road.host);
      road.Write("TKOG");
      road.End();
      EXPECT_EQ(road.Text(), c.text);
      EXPECT_EQ(attorney.receiver.received.find("catalog") != std::string::npos,
                std::string_view(c.text).find("catalog") != std::string_view::npos);
      EXPECT_THAT(attorney.receiver.received, testing::Not(testing::HasSubstr("g red")));
      TranslateNotesAlone();
      EXPECT_EQ(road.Text(), c.text) << "from the notes";
    }
  }
}

TEST_F(StoredStrokes, KeptForAnInterruptedJobStandApartFromACardReadMeanwhile) {
  road.Define("RED = red\nKAT = cat\nTKOG = dog");
  road.Write("KAT");
  road.Crash();
  auto notes = road.registry.notes.Open(road.notes_path());
  std::vector<TimedStroke> card = Strokes({"RED"});
  card.front().stroke.flags = kReadIn | kBeginsSitting;
  EXPECT_TRUE(notes->AppendStrokes(card));
  road.registry.notes.Close(notes);
  WaitingStrokes waiting(road.notes_path(), true);
  for (const TimedStroke& stroke : Strokes({"TKOG", "TKOG"})) waiting.Add(stroke);
  waiting.Leave();
  TranslateInterrupted(road.document(), road.notes_path(), road.host);
  EXPECT_EQ(road.Text(), "Cat | Red | Dog dog");
}

/// The cable came out while the machine's memory was read, and then all of it is read once more.
TEST_F(StoredStrokes, OfAMemoryThatWasReadInTwoGoesGoOn) {
  road.Define("RED = red\nKAT = cat\nTKOG = dog\nKAT/TKOG = catalog\n-FRPBLGTS = {A}");
  std::vector<std::string> day = Say(20);
  for (const char* stroke : {"-FRPBLGTS", "KAT", "TKOG", "RED"}) day.push_back(stroke);
  const std::vector<TimedStroke> memory = Strokes(day);
  for (const bool is_translated : {false, true}) {
    SCOPED_TRACE(is_translated);
    road.StartAgain();
    ReadMachine({memory.begin(), memory.end() - 2});
    if (is_translated) road.TranslateNotes("");
    ReadMachine(memory);
    is_translated ? TranslateReadIn(road.document(), road.host) : road.TranslateNotes("");
    EXPECT_THAT(road.Text(),
                testing::EndsWith(is_translated ? "| A Cat dog red" : "| A Catalog red"));
  }
}

/// A day of twelve hours, read a second time.
TEST_F(StoredStrokes, OfAWholeDayAreFoundAtOnce) {
  const std::vector<TimedStroke> day = Strokes(Say(100'000));
  const auto begin = std::chrono::steady_clock::now();
  EXPECT_EQ(AskWhatToLeaveOut(day, day), std::vector<bool>(day.size(), true));
  EXPECT_LT(std::chrono::steady_clock::now() - begin, 1s);
}

}  // namespace
}  // namespace quorvex
