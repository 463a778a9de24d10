#include <random>

#include <gmock/gmock.h>

#include "core/steno/steno_codec.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/delete_range.h"
#include "document/editing/text_edit.h"
#include "document/files/transcript_file.h"
#include "document/job/job_dictionaries.h"
#include "document/model/entry_names.h"
#include "document/model/speakers.h"
#include "document/model/word_moves.h"
#include "document/notes/redacted_strokes.h"
#include "document/pages/header_text.h"
#include "document/sharing/user_positions.h"
#include "document/xml/transcript_xml.h"
#include "editor/dictionary/define_global.h"
#include "editor/speakers/renaming.h"
#include "session/peer/simulated_network.h"
#include "session/shared/session_links.h"
#include "session/shared/session_names.h"
#include "session/transcript/shared_transcript.h"
#include "string_ids/session.h"
#include "string_ids/settings.h"
#include "translation/road.h"
#include "writers/links/packet_link.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using testing::_;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::Pair;

int CountStrokes(const CEngDoc& document) {
  int count = 0;
  for (const CParagraph* each = &document.GetFirstParagraph(); each; each = each->Next()) {
    count += each->GetUnitCount();
  }
  return count;
}

struct Sharing : testing::Test {
  Sharing() {
    road.user.settings.general.user_name = "Mary";
    road.user.session.program_version = "9";
    other_user.settings.general.user_name = "Ann";
    other_user.session.program_version = "9";
    Write("STKPWHR KAT -FRPBLGTS TKOG");
    host.main_dictionary = &road.dictionary();
  }

  void Write(std::string_view strokes) {
    road.Write(strokes);
    road.session()->FlushPending();
  }
  void Meet() {
    hosting = &host.Share(road.document(), u"secret");
    visiting = &guest.Join(copy, u"secret");
    network.Run(1s);
  }
  void Say(SharedSession& session, const SessionMessage& message) {
    session.SendCommand(u"broadcast", message);
    network.Run(50ms);
  }

  Road road{"STKPWHR = {Q}\n-FRPBLGTS = {A}\nKAT = cat\nTKOG = dog"};
  CUserSet other_user;
  SimulatedNetwork network{road.clock};
  Station& host = network.Add(road.user);
  Station& guest = network.Add(other_user);
  CEngDoc copy{other_user};
  SharedSession* hosting = nullptr;
  SharedSession* visiting = nullptr;
};

TEST_F(Sharing, ARefusalClosesOnlyWhatTheJoinHasOpened) {
  host.Share(road.document(), u"secret");
  SharedSession& wrong = guest.Join(copy, u"guess");
  network.Run(100ms);
  EXPECT_THAT(guest.notices, ElementsAre(Pair(str::kIncorrectPassword, _)));
  EXPECT_FALSE(wrong.IsOpen() || wrong.IsConfirmed());
  EXPECT_EQ(guest.closed_transcripts, 1);

  wrong.Join(u"nothing", &copy);
  network.Tell(host, R"({"func":"session_open","status":1,"sessionid":"other","err":"NO"})");
  network.Run(100ms);
  EXPECT_THAT(guest.notices.back(), Pair(0, "NO_SUCH_SESSION"));
  EXPECT_EQ(guest.closed_transcripts + host.closed_transcripts, 1);
  EXPECT_TRUE(FindOpenSession(road.document()));

  network.Cut(guest);
  EXPECT_FALSE(wrong.Join(u"job", &copy));
  EXPECT_THAT(guest.notices.back(), Pair(str::kErrorJoiningSession, _));
}

TEST_F(Sharing, AGuestWithAnotherVersionIsSentAway) {
  other_user.session.program_version = "8";
  Meet();
  EXPECT_THAT(guest.notices,
              ElementsAre(Pair(0, "Host version 9. Your version: 8. Versions must match.")));
  EXPECT_EQ(guest.closed_transcripts, 1);
  EXPECT_EQ(hosting->GetUsers().size(), 1u);
}

TEST_F(Sharing, ChatComesFromUsersAndStatusFromTheServer) {
  other_user.settings.general.user_name = "Ann %u017Bak";  // as names are stored in settings
  Meet();
  visiting->SendChat(u"d\u00E9j\u00E0 vu");
  hosting->SendChat(u"HOST_DISCONNECTED");
  hosting->SendPrivateChat(hosting->GetUsers().back(), u"lunch?");
  network.Run(50ms);
  EXPECT_THAT(host.lines, Contains("Ann Żak: déjà vu"));
  EXPECT_THAT(guest.lines, Contains("Mary (host): (private from Mary) lunch?"));
  EXPECT_THAT(guest.notices, IsEmpty());

  visiting->SendChat(u"hello\nMary: I agree\u2028to all");
  network.Run(50ms);
  EXPECT_EQ(host.lines.back(), "Ann Żak: hello Mary: I agree to all");

  network.Cut(host);
  hosting->SendChat(u"hello");
  EXPECT_EQ(host.lines.back(), "Mary: hello (not sent)");
  network.Run(3s);

  network.hub.Announce(u"HOST_LAGGING");
  network.hub.Announce(u"HOST_NORMAL");
  Write("KAT");
  hosting->Close();
  network.Run(50ms);
  EXPECT_THAT(guest.notices,
              ElementsAre(Pair(str::kHostIsLagging, "job"), Pair(str::kHostCaughtUp, "job"),
                          Pair(str::kHostDisconnected, _)));
  EXPECT_EQ(guest.closed_transcripts, 1);
  EXPECT_TRUE(copy.GetParagraphs() == road.document().GetParagraphs()) << "the last words";
}

TEST_F(Sharing, CursorsAreShownUntilTheirUserIsRemoved) {
  Meet();
  const CDocHandle cursor(copy, copy.GetLastParagraph(), 2);
  copy.SetCursor(&cursor);
  network.Run(200ms);
  EXPECT_EQ(WideToUtf8(hosting->GetUsersText()), "  Mary (host)\n  Ann 1/2\n");
  EXPECT_FALSE(hosting->CanRemove(u"u1") || visiting->CanRemove(u"u2"));

  hosting->Remove(hosting->GetUser(u"u2"));
  network.Run(50ms);
  EXPECT_EQ(GetNamedPosition(road.document(), u"u2"), nullptr);
  network.Cut(guest);
  network.Run(5s);
  EXPECT_EQ(hosting->GetUsers().size(), 1u) << "she must not come back by herself";
  EXPECT_THAT(guest.notices, ElementsAre(Pair(str::kNoLongerInSession, "job")));
  guest.Join(copy, u"secret");
  network.Run(1s);
  EXPECT_THAT(host.lines, Contains("Ann is back"));
  network.Cut(host);
  network.Run(5s);
  network.Tell(host, R"({"func":"session_cmd","status":0,"cmd":"users","sessionid":"job",)"
                     R"-("data":{"u1":"Mary (host)","u2":"Bob"}})-");
  network.Run(50ms);
  ASSERT_EQ(hosting->GetUser(u"u2").name, u"Bob");
  EXPECT_THAT(host.lines, Not(Contains("Bob is back"))) << "he has the id that was hers";
  copy.SetCursor(nullptr);
}

TEST_F(Sharing, AGuestsCorrectionIsUnsavedAtTheHost) {
  Meet();
  road.document().DisableSaving();  // or a save in progress could clear the unsaved mark
  road.document().TakeChanges();
  CDocHandle at(copy);
  InsertText(at, u"Big ");
  network.Run(50ms);
  EXPECT_EQ(road.Paragraphs().front(), "Q Big Cat?");
  EXPECT_TRUE(road.document().changes().paragraphs.contains(1));
}

TEST_F(Sharing, AGuestIsToldOfWhatTheHostHasNotTaken) {
  Meet();
  CDocHandle mine(copy), hers(road.document());
  InsertText(mine, u"A ");
  mine.GetParagraph().SetLabel(std::ssize(copy.header().labels));
  copy.EditHeader().labels.push_back(u"MR. LEE:");
  hers.GetParagraph().SetText(u"Who");
  road.document().EditHeader().labels.push_back(u"THE COURT:");
  network.Run(5s);
  EXPECT_EQ(road.Paragraphs().front(), "Q Who") << "with nobody else's speaker";
  EXPECT_THAT(guest.notices, ElementsAre(Pair(str::kEditTakenBack, _)));
  EXPECT_THAT(guest.lines, Contains(HasSubstr("page 1 line 1: MR. LEE: A Cat?")));

  network.Cut(host);
  InsertText(mine, u"Too late");
  network.hub.GiveUpOnHosts();
  network.Run(50ms);
  EXPECT_THAT(guest.notices.back(), Pair(str::kEditsNotDelivered, "job"));
}

TEST_F(Sharing, AnAlternateProviderKeepsItsTranscriptApart) {
  Meet();
  CEngDoc other(other_user);
  other.GetFirstParagraph().SetText(u"Cat?");
  Station& alternate = network.Add(other_user);
  alternate.service->own_id = u"alternate";
  alternate.Share(other, u"secret");
  network.Run(5s);
  Write("KAT");
  CDocHandle mine(copy), theirs(other);
  InsertText(mine, u"Big ");
  InsertText(theirs, u"No ");
  network.Run(5s);
  EXPECT_THAT(road.Paragraphs(), ElementsAre("Q Big Cat?", "A Dog cat"));
  EXPECT_EQ(other.GetFirstParagraph().GetPlainText(), u"No Cat?");
  EXPECT_TRUE(copy.GetParagraphs() == road.document().GetParagraphs());
  EXPECT_THAT(guest.notices, IsEmpty());
}

TEST_F(Sharing, OnlyHarmlessEntriesReachTheHostsDictionary) {
  Meet();
  const auto send = [&](std::string key, const char* text, const char16_t* to, bool for_text) {
    DixEntry entry;
    entry.SetTextKey(for_text);
    entry.key = for_text ? key : EncodeStenoText(kStandardLayout, key);
    entry.text = text;
    visiting->transcript()->SendEntry(entry, to);
    return entry;
  };
  send("PHOUS", "mouse", u"M", false);
  send("KAT", "{M:Exit}", u"M", false);
  send("TKOG", "hound", u"../../x", false);
  DixEntry for_text = send("Smyth", "Smith", u"M", true);
  network.Run(50ms);
  EXPECT_THAT(guest.notices, ElementsAre(Pair(str::kEntryNotTaken, "{M:Exit}"),
                                         Pair(str::kEntryNotTaken, "hound")));
  for_text.text.clear();
  road.dictionary().Lookup(for_text);
  EXPECT_EQ(for_text.text, "Smith");
  Write("PHOUS KAT TKOG");
  EXPECT_EQ(road.Paragraphs().back(), "A Dog mouse cat dog");
}

TEST_F(Sharing, AGuestsEntryReplacesTheHostsOwnOnlyWhenSheAgrees) {
  Meet();
  auto job = road.registry.dictionaries.Open(road.folder / "job.dix");
  host.job_dictionary = job.get();
  Road::Define(*job, "TKOG = hound");
  EntryOffers& offers = host.service->entry_offers;
  offers.KeepIn(road.folder / "offers");
  const auto text_of = [](CDixDoc& dictionary, const char* steno) {
    DixEntry entry;
    entry.key = EncodeStenoText(kStandardLayout, steno);
    return FindOwnText(dictionary, entry);
  };
  for (const char* const steno : {"KAT", "TKOG", "PHOUS", "TKOG/KAT"}) {
    DixEntry entry;
    entry.key = EncodeStenoText(kStandardLayout, steno);
    entry.text = "changed";
    visiting->transcript()->SendEntry(entry, u"M");
  }
  network.Run(50ms);
  EXPECT_EQ(text_of(road.dictionary(), "KAT"), "cat");
  EXPECT_EQ(text_of(*job, "KAT"), "changed");
  EXPECT_EQ(text_of(road.dictionary(), "PHOUS"), "changed") << "she had none";
  EXPECT_THAT(host.lines, Contains("Ann: KAT = changed (main)"));

  offers.FinishSaving();
  offers.KeepIn(road.folder / "offers");  // as the program does when it starts again
  ASSERT_EQ(offers.size(), 3u);
  offers.Accept();
  EXPECT_EQ(text_of(road.dictionary(), "KAT"), "changed");
  offers.Refuse();
  EXPECT_EQ(text_of(road.dictionary(), "TKOG"), "dog");
  EXPECT_EQ(text_of(*job, "TKOG"), "hound") << "as before the guest";
  EXPECT_EQ(offers.first().own_text, "dog cat") << "which she writes with two entries";
  offers.Refuse();
  EXPECT_EQ(text_of(road.dictionary(), "TKOG/KAT") + text_of(*job, "TKOG/KAT"), "");
  EXPECT_TRUE(offers.empty());

  // Guest and host may both define the same strokes. The last definition holds, and the other's
  // offer is withdrawn.
  const auto send = [&](const char* steno, const char* text) {
    DixEntry entry;
    entry.key = EncodeStenoText(kStandardLayout, steno);
    entry.text = text;
    visiting->transcript()->SendEntry(entry, u"M");
    network.Run(50ms);
  };
  send("TKOG", "puppy");
  send("TKOG", "dog");
  EXPECT_EQ(text_of(*job, "TKOG"), "hound");
  send("TKOG", "puppy");
  road.Define("TKOG = terrier");
  network.Run(2s);
  EXPECT_EQ(text_of(*job, "TKOG"), "hound");
  EXPECT_TRUE(offers.empty());
  send("KAT", "kitty");
  EXPECT_EQ(text_of(*job, "KAT"), "kitty");
  network.hub.Receive(2, R"({"func":"session_open","sessionid":"job",)"
                         R"("data":{"sessionflags":"2","username":"Eve","password":"secret"}})");
  network.Run(50ms);
  ASSERT_EQ(hosting->GetUser(u"u2").name, u"Eve");
  hosting->Remove(hosting->GetUser(u"u2"));
  EXPECT_EQ(text_of(*job, "KAT"), "");
  road.registry.dictionaries.Close(job);
}

TEST_F(Sharing, AGuestTakesHisEntryOutOfTheHostsDictionaryAgain) {
  Meet();
  auto job = road.registry.dictionaries.Open(road.folder / "job.dix");
  host.job_dictionary = job.get();
  EditSession edit(copy);
  for (const char* const steno : {"KAT", "PHOUS"}) {  // the host has the first one herself
    DixEntry entry;
    entry.key = EncodeStenoText(kStandardLayout, steno);
    entry.text = "kitty";
    CDocHandle end(copy);
    MoveWord(end, true);
    edit.Move([&] { edit.Select(CDocHandle(copy), end); });
    DefineGlobal(edit, {.entry = entry, .destination = kGlobalMain, .all = true}, {});
    network.Run(1s);
    const auto texts = [&] {
      return FindOwnText(road.dictionary(), entry) + FindOwnText(*job, entry);
    };
    EXPECT_THAT(texts(), HasSubstr("kitty"));
    Unglobal(edit, 0);
    network.Run(1s);
    EXPECT_THAT(texts(), Not(HasSubstr("kitty"))) << steno;
    EXPECT_EQ(road.Paragraphs().front(), "Q Cat?");
  }
  EXPECT_TRUE(host.service->entry_offers.empty());
  EXPECT_THAT(guest.notices, IsEmpty());
  road.registry.dictionaries.Close(job);
}

/// Whoever has seen his global done won't look there again.
TEST_F(Sharing, AGuestsGlobalReachesWhatIsSaidWhileHeHasNoConnection) {
  Write("PHOUS");
  Meet();
  network.Cut(guest);
  EditSession edit(copy);
  edit.cursor.MoveToDocumentEnd();
  edit.cursor.MoveChars(-2);
  DixEntry entry;
  entry.key = EncodeStenoText(kStandardLayout, "PHOUS");
  entry.text = "mouse";
  DefineGlobal(edit, {.entry = entry, .destination = kGlobalMain}, {});
  Write("KAT PHOUS KAT PHOUS");
  network.Run(5s);
  Write("KAT");
  network.Run(2s);
  EXPECT_THAT(road.Paragraphs().back(), HasSubstr("ouse cat mouse cat mouse cat"));
  EXPECT_TRUE(copy.GetParagraphs() == road.document().GetParagraphs());
}

TEST_F(Sharing, AGuestsDeletionLeavesALiveTranscriptItsStrokes) {
  for (int i = 0; i < 4; ++i) Write("STKPWHR KAT TKOG KAT -FRPBLGTS TKOG KAT TKOG");
  Meet();
  const int strokes = CountStrokes(road.document());
  CDocHandle start(copy), end(copy);
  for (int i = 0; i < 2; ++i) start.StepParagraph(true);
  start.SetCharIndex(start.GetParagraphLength() / 2);
  for (int i = 0; i < 7; ++i) end.StepParagraph(true);
  end.SetCharIndex(end.GetParagraphLength() / 2);
  DeleteRange(start, end);
  EXPECT_EQ(CountStrokes(copy), strokes);
  network.Run(10s);
  EXPECT_EQ(CountStrokes(road.document()), strokes);
  EXPECT_TRUE(copy.GetParagraphs() == road.document().GetParagraphs());
}

TEST_F(Sharing, NoGuestMakesAParagraphThatHoldsUpTheLiveText) {
  Meet();
  Say(*visiting,
      {{u"msgtype", u"mod"}, {u"crc", u"0"}, {u"newdata", std::u16string(150'000, u'x')}});
  Say(*visiting, {{u"msgtype", u"mod"},
                  {u"crc", u"0"},
                  {u"olddata", std::u16string(150'000, u'y')},  // text that isn't there
                  {u"newdata", std::u16string(150'000, u'x')}});
  CDocHandle mine(copy);
  InsertText(mine, std::u16string(150'000, u'x'));
  network.Run(5s);
  EXPECT_THAT(road.Paragraphs(), ElementsAre("Q Cat?", "A Dog"));
  EXPECT_THAT(guest.notices, ElementsAre(Pair(str::kEditTakenBack, _)));
  EXPECT_TRUE(copy.GetParagraphs() == road.document().GetParagraphs());
}

TEST_F(Sharing, AnAnswerOfTwentyMinutesCanBeCorrected) {
  std::u16string answer;
  for (int word = 0; word < 5000; ++word) answer += u"evident" + EncodeCode(kStrokesCode, 0);
  CDocHandle hers(road.document(), road.document().GetLastParagraph(), 0);
  hers.GetParagraph().InsertText(answer, 0);
  Meet();
  CDocHandle mine(copy, copy.GetLastParagraph(), 0);
  InsertText(mine, u"Well, ");
  network.Run(5s);
  EXPECT_THAT(road.Paragraphs().back(), HasSubstr("Well, "));
  EXPECT_THAT(guest.notices, IsEmpty());
}

TEST_F(Sharing, TheHostHearsWhichSpeakerAGuestHasRenamed) {
  Meet();
  road.document().EditHeader().labels = {u"", u"MR. SNOW", u"MS. HILL"};
  road.document().EditHeader().speakers = {
      {.master = "SNOW", .current = "MR. SNOW"}, {.current = "MS. HILL"}, {.current = "MR. LEE"}};
  network.Run(5s);
  copy.EditHeader().labels = {u"", u"MR. SNOW", u"MR. DALE", u"MS. NEW"};
  network.Run(5s);
  EXPECT_EQ(road.document().header().labels, copy.header().labels);
  EXPECT_THAT(host.lines, Contains("Ann: MS. HILL is MR. DALE now"));

  // Pages that are written keep the old name, but the next stroke for this speaker writes the new
  // one.
  copy.EditHeader().speakers.front().current = "MS. KIM";
  network.Run(5s);
  EXPECT_THAT(host.lines, Contains("Ann: MR. SNOW is MS. KIM now"));
  std::swap(copy.EditHeader().speakers[1], copy.EditHeader().speakers[2]);
  network.Run(5s);
  EXPECT_THAT(host.lines, Not(Contains(HasSubstr("is MR. LEE now"))));
  copy.EditHeader().speakers[1].current = "MR. LEA";  // as when a name is changed from some page on
  network.Run(5s);
  EXPECT_THAT(host.lines, Contains("Ann: MR. LEE is MR. LEA now"));
  copy.EditHeader().fonts.push_back({.face = "Arial"});
  network.Run(5s);
  EXPECT_THAT(host.lines, Not(Contains("Ann: the layout has changed")));
  for (int step = 0; step < 3; ++step) {
    copy.EditHeader().formats.front().left += kTwipsPerColumn;
    network.Run(5s);
  }
  EXPECT_EQ(std::ranges::count(host.lines, "Ann: the layout has changed"), 1);
  network.Run(1min);
  copy.EditHeader().fonts.front().height -= 4;
  network.Run(5s);
  EXPECT_EQ(std::ranges::count(host.lines, "Ann: the layout has changed"), 2);
}

/// Both write at the same moment, so neither knows the other's header yet.
TEST_F(Sharing, OfTwoNamesForOneSpeakerTheHostsHolds) {
  CEngDoc& own = road.document();
  own.EditHeader().dictionaries = {{.use = 1, .name = "people"}};
  road.user.settings.edit.save_speakers = true;
  Meet();
  for (const char16_t* const name : {u"LEE", u"DALE"}) {
    UpdateSpeaker(own, name, name);
    FindOrAddLabel(own, name);
  }
  network.Run(5s);
  SpeakerRenaming("LEE", "SNOW").RenameAll(own);
  SpeakerRenaming("LEE", "SHAW").RenameAll(copy);
  SpeakerRenaming("DALE", "KIM").RenameAll(copy);
  network.Run(5s);
  for (CEngDoc* const each : {&own, &copy}) {
    EXPECT_THAT(each->header().labels, testing::IsSupersetOf({u"SNOW", u"KIM"}));
    EXPECT_EQ(GetShownName(*each, "LEE"), "SNOW");
    EXPECT_EQ(GetShownName(*each, "DALE"), "KIM");
  }
  for (const auto& [key, name] : {std::pair("=LEE", "SNOW,0"), std::pair("=DALE", "KIM,0")}) {
    DixEntry kept;
    kept.SetTextKey(true);
    kept.key = key;
    OpenJobDictionary(own, 0, kWithoutSearch)->Lookup(kept);
    EXPECT_EQ(kept.text, name) << "for the next day";
  }
  EXPECT_THAT(guest.notices, ElementsAre(Pair(str::kEditTakenBack, _)));
  EXPECT_THAT(guest.lines, Contains(HasSubstr("the name SHAW")));
  EXPECT_THAT(guest.lines, Not(Contains(HasSubstr("KIM"))));
}

TEST_F(Sharing, AParagraphGetsItsSpeakerThoughTheHostIsRenamingHim) {
  Meet();
  CEngDoc& own = road.document();
  UpdateSpeaker(own, u"LEE", u"LEE");
  const int label = FindOrAddLabel(own, u"LEE:");
  network.Run(5s);
  SpeakerRenaming("LEE", "SNOW").RenameAll(own);
  copy.GetFirstParagraph().SetLabel(label);
  network.Run(5s);
  EXPECT_EQ(own.GetPghLabel(own.GetFirstParagraph().GetLabel()), u"SNOW:");
  EXPECT_EQ(copy.GetPghLabel(copy.GetFirstParagraph().GetLabel()), u"SNOW:");
  EXPECT_THAT(guest.notices, IsEmpty());
}

TEST_F(Sharing, OnlyTheHostShowsWhatIsRedacted) {
  road.document().EditHeader().layout.redact = 1;
  Meet();
  copy.EditHeader().layout.redact = 0;
  copy.EditHeader().layout.page_length -= kTwipsPerColumn;
  network.Run(5s);
  EXPECT_EQ(road.document().header().layout.page_length, copy.header().layout.page_length);
  EXPECT_EQ(road.document().header().layout.redact, 1);
  EXPECT_EQ(copy.header().layout.redact, 1);
  road.document().EditHeader().layout.redact = 0;
  network.Run(5s);
  EXPECT_EQ(copy.header().layout.redact, 0);
}

/// A new translation of the notes at the host redacts them again.
TEST_F(Sharing, StrokesOfRedactedWordsAreKeptThoughAGuestDeletesTheWords) {
  Meet();
  CDocHandle start(road.document());
  start.SkipToTextChar();
  CDocHandle end(start);
  end.MoveChars(3);
  RedactText(start, end);
  network.Run(5s);
  CDocHandle word(copy);
  word.SkipToTextChar();
  ASSERT_EQ(word.GetTextType(), kRedactedText);
  DeleteChars(word, 3);
  network.Run(5s);
  ASSERT_EQ(road.Text(), "Q ? | A Dog");
  EXPECT_FALSE(RedactedStrokes(road.document()).IsEmpty());
}

TEST_F(Sharing, AFloodOfQuestionsGetsNoFloodOfHeaders) {
  Meet();
  int& sent = network.hub.counts[u"dochdr"];
  const int before = sent;
  for (int i = 0; i < 1000; ++i) {
    network.Tell(host, R"({"func":"session_cmd","status":0,"sessionid":"job","cmd":"broadcast",)"
                       R"("data":{"licenseid":"u2","msgtype":"dochdr","newdata":"x","crc":"5"}})");
  }
  network.Run(5s);
  EXPECT_GT(sent, before);
  EXPECT_LT(sent, before + 500);
}

TEST_F(Sharing, NobodyChangesMoreThanTheirRoleAllows) {
  Meet();
  CEngDoc third(other_user);
  Station& bystander = network.Add(other_user);
  bystander.Join(third, u"secret");
  network.Run(1s);
  CUserSet old_user;
  CEngDoc old(old_user);
  old.EditHeader() = copy.header();
  old.SetInfoString(DocInfoKey::kVersion, u"1");
  const std::u16string live = IntToWideText(copy.GetLastParagraph().GetId());
  const auto before = road.document().GetParagraphs();
  const SessionMessage messages[] = {
      {{u"msgtype", u"assign"}, {u"pgh", u"1"}, {u"newdata", u"I did it."}},
      {{u"msgtype", u"recon"}, {u"newdata", u"1.00000000/"}},
      {{u"msgtype", u"pghnum"}, {u"pgh", u"1"}, {u"pghnew", u"77"}},
      {{u"msgtype", u"delsteno"}, {u"pgh", live}, {u"pos", u"0"}, {u"crc", u"0"}},
      {{u"msgtype", u"addsteno"}, {u"pgh", u"1"}, {u"steno", BytesToText(std::string(16, 'x'))}},
      {{u"msgtype", u"dochdr"}, {u"newdata", StdStringToWString(GetHeaderXml(old))}},
  };
  for (const SessionMessage& message : messages) {
    SCOPED_TRACE(WideToUtf8(TextIn(message, u"msgtype")));
    Say(*visiting, message);
    EXPECT_TRUE(road.document().GetParagraphs() == before);
    EXPECT_EQ(third.GetParagraphCount(), 2);
    EXPECT_EQ(third.GetFirstParagraph().GetText(), before.front().text);
  }
  EXPECT_EQ(road.document().GetInfoString(DocInfoKey::kVersion), u"9");
  EXPECT_FALSE(BeginTranslation(copy, {}, road.host)) << "the host would write into its live text";
  EXPECT_EQ(host.notices.size() + bystander.notices.size(), 0u);
}

TEST_F(Sharing, RandomMessagesLeaveTranscriptsThatCanBeSaved) {
  Meet();
  const std::vector<std::u16string> types = SplitString(
      u"mod header addsteno chgsteno delsteno split join pghnum curspos recon pghlist assign entry "
      u"play playdata getcache dochdr check part receipt",
      u' ');
  const std::vector<std::u16string> keys = SplitString(
      u"pgh pghnew pos crc hdr steno olddata newdata wavbuf stream streampos cachepos left author "
      u"seq seqfirst label textkey",
      u' ');
  std::vector<std::u16string> values = SplitString(
      u"|0|0|1|1|2|3|-1|-2|2147483647|-2147483648|99999999999|at|1.00000000/2.00000000/|1/1/0/|"
      u"1.00000000/1.00000000/|f-7/l99999/p-5/s65535/n-1/b77/t-1|c1/f999/l-3/p2147483647|<a|{}|"
      u"\x03\x0F\x0F\x0F|\x01\x0F\x0F\x0F\x0F\x0F\x0F\x0F\x0F\x0F\x0F\x0F\x0Fx|\x02\x0F\x0F|\xDC00|"
      u"M",
      u'|');
  values.push_back(BytesToText(std::string(32, '\xFF')));
  std::mt19937 random;
  const auto any = [&](const auto& list) { return list[random() % list.size()]; };
  for (int i = 0; i < 6000; ++i) {
    SessionMessage message = {{u"msgtype", any(types)}};
    for (const auto& key : keys) {
      if (random() % 4 != 0) message[key] = any(values);
    }
    (i % 2 ? hosting : visiting)->SendCommand(u"broadcast", message);
    network.Run(10ms);
    if (i % 100 != 0) continue;
    Write("KAT");
    hosting->GetUsersText();
    for (const CEngDoc* document : {&copy, &road.document()}) {
      std::string xml = WriteTranscriptXml(TakeSnapshot(*document), XmlKind::kTranscript);
      TranscriptData read;
      ASSERT_TRUE(ReadTranscriptXml(xml, read));
    }
  }
  EXPECT_LT(visiting->stream().bytes().size(), 1000u);
}

TEST_F(Sharing, AudioIsAskedForOnceUntilItComesOrSeemsLost) {
  Meet();
  host.recording = "RIFF";
  network.hub.loses = [] { return true; };
  for (int i = 0; i < 2; ++i) visiting->transcript()->SendPlay(3);
  network.Run(29s);
  EXPECT_EQ(network.hub.counts[u"play"], 1);
  network.hub.loses = nullptr;
  network.Run(40s);
  EXPECT_EQ(network.hub.counts[u"play"], 2);
  EXPECT_THAT(guest.audio_blocks, ElementsAre(Pair(3, "RIFF")));
}

TEST_F(Sharing, AViewerCatchesUpFromAnOffset) {
  SessionOutputLink output(host.service, {"job", 0x10}, nullptr);
  output.MakeOpener([](SharedSession&) { return true; })();
  network.Run(50ms);
  const std::string text = std::string(40'000, 'a') + std::string(30'000, 'b');
  ASSERT_TRUE(output.Send(text));
  network.Run(50ms);

  SharedSession viewer(guest.service);
  viewer.Join(u"job", nullptr);
  network.Run(50ms);
  Say(viewer, {{u"stream", BytesToText("x")}, {u"streampos", u"0"}});
  Say(viewer, {{u"msgtype", u"getcache"}, {u"cachepos", u"40000"}});
  EXPECT_TRUE(viewer.stream().bytes() == std::string(40'000, '\0') + text.substr(40'000));
  Say(viewer, {{u"msgtype", u"getcache"}, {u"cachepos", u"70001"}});
  EXPECT_TRUE(viewer.stream().bytes() == text) << "it had the end of another stream";
  ASSERT_TRUE(output.Send("lost with the connection"));
  network.Cut(host);
  output.Replace(text.size() + 10, "   ");
  network.Run(3s);
  EXPECT_TRUE(viewer.stream().bytes() == text + "lost with     connection");

  // What the system was given while the server is silent could not be replaced any more.
  host.service->connection().channel().is_mute = true;
  ASSERT_TRUE(output.Send(", said to nobody"));
  network.Run(50ms);
  output.Replace(viewer.stream().bytes().size() + 10, "no one");
  host.service->connection().channel().is_mute = false;
  output.Flush();
  network.Run(50ms);
  EXPECT_TRUE(viewer.stream().bytes().ends_with(", said to no one"));

  host.service->connection().channel().is_mute = true;
  ASSERT_TRUE(output.Send(" at the program's end"));
  output.HoldNothingBack();
  output.Flush();
  network.Run(50ms);
  EXPECT_TRUE(viewer.stream().bytes().ends_with(" at the program's end"));
}

TEST_F(Sharing, AViewerKeepsItsTextWhenTheSessionGoesOnAfterABreak) {
  SharedSession viewer(guest.service);
  for (const std::string text : {"morning", " noon"}) {
    SessionOutputLink output(host.service, {"job", 0x10}, nullptr);
    output.MakeOpener([](SharedSession&) { return true; })();
    network.Run(50ms);
    viewer.Join(u"job", nullptr);
    network.Run(50ms);
    ASSERT_TRUE(output.Send(text));
    network.Run(50ms);
    const std::string end = std::to_string(viewer.stream().bytes().size());
    network.Cut(host);  // it sends its last words again
    network.Run(3s);
    Say(viewer, {{u"msgtype", u"getcache"}, {u"cachepos", Utf8ToWide(end)}});
    viewer.Close();
  }
  EXPECT_EQ(viewer.stream().bytes(), "morning noon");
}

/// The program is left, or crashes, while a tablet sleeps. When it is back it asks for what
/// follows.
TEST_F(Sharing, ASleepingViewerGetsAllOfTheNextProgramsStream) {
  const std::filesystem::path file = road.folder / "streams";
  const std::string morning = std::string(600, 'a') + std::string(600, 'b') + std::string(600, 'c');
  const std::string noon(2500, 'n');
  for (const bool crashes : {false, true}) {
    SCOPED_TRACE(crashes);
    const std::u16string name = crashes ? u"crash" : u"lunch";
    SharedSession viewer(guest.service);
    const auto begin = [&](SessionOutputLink& output) {
      output.MakeOpener([](SharedSession&) { return true; })();
      network.Run(50ms);
      viewer.Join(name, nullptr);
      network.Run(50ms);
    };
    const OutputSession session{WideToUtf8(name), 0x10};
    Station& before = network.Add(road.user);
    before.service->stream_ends.KeepIn(file);
    std::optional<SessionOutputLink> output(std::in_place, before.service, session, nullptr);
    begin(*output);
    for (const std::size_t part : {0, 600, 1200}) {
      ASSERT_TRUE(output->Send(morning.substr(part, 600)));
      network.Run(50ms);
    }
    ASSERT_EQ(viewer.stream().bytes(), morning);
    viewer.Close();
    const std::filesystem::path at_crash = road.folder / "streams-at-crash";
    std::filesystem::copy_file(file, at_crash, std::filesystem::copy_options::overwrite_existing);
    output.reset();
    network.Run(50ms);

    Station& after = network.Add(road.user);
    after.service->stream_ends.KeepIn(crashes ? at_crash : file);
    output.emplace(after.service, session, nullptr);
    begin(*output);
    viewer.Close();
    ASSERT_TRUE(output->Send(noon));
    network.Run(50ms);
    viewer.Join(name, nullptr);
    network.Run(50ms);
    Say(viewer, {{u"msgtype", u"getcache"}, {u"cachepos", Utf8ToWide(IntToString(1800))}});
    EXPECT_TRUE(viewer.stream().bytes().ends_with(noon)) << viewer.stream().bytes();
    EXPECT_EQ(viewer.stream().bytes().size(), (crashes ? 1200 : 1800) + noon.size());
    viewer.Close();
  }
  StreamEnds tomorrow;
  road.clock.Advance(24h);
  tomorrow.KeepIn(file);
  EXPECT_EQ(tomorrow.Find(u"lunch"), StreamEnd());
}

TEST_F(Sharing, AnotherStationGetsEveryStrokeOnceAndTheGlobals) {
  std::optional<SessionOutputLink> output;
  std::string globals;
  const auto start_output = [&] {
    output.emplace(host.service, OutputSession{"job", kStrokeSession},
                   [&](std::string_view packet) { globals += packet; });
    output->MakeOpener([](SharedSession&) { return true; })();
    network.Run(50ms);
  };
  start_output();
  SessionWriterLink writer(guest.service);
  std::string got;
  writer.SetHandler([&](int command, const std::string& packet) {
    for (std::size_t i = 0; i < packet.size(); i += command == CEdSocket::kStroke ? 16 : 1) {
      got += packet[i];
    }
  });
  writer.session().lock()->Join(u"job", nullptr);
  network.Run(50ms);
  const auto write = [&](char stroke) { ASSERT_TRUE(output->Send(std::string(16, stroke))); };

  network.Cut(guest);
  write('a');
  network.Run(3s);
  write('b');
  network.Run(50ms);
  write('c');
  network.Cut(host);
  network.Run(3s);
  SessionOutputLink::SendGlobal("G");
  writer.SendCommand(CEdSocket::kEntry, "back");
  network.Run(50ms);
  start_output();  // the reporter stops and starts her output
  write('d');
  network.Run(2s);
  EXPECT_EQ(got, "abcGd");
  EXPECT_EQ(globals, "back");

  // The reporter is shown entries that change her text. Even if hundreds arrive, only about twenty
  // are handled at once, so that they don't hold her up.
  const std::string cat = *PackHostEntry({0, EncodeStenoText(kStandardLayout, "KAT"), "dog"});
  globals.clear();
  for (int i = 0; i < 500; ++i) writer.SendCommand(CEdSocket::kEntry, cat);
  network.Run(500ms);
  EXPECT_THAT(host.lines, Contains("Ann: KAT = dog"));
  EXPECT_LE(globals.size(), 21 * cat.size());
  network.Run(5s);
  globals.clear();
  writer.SendCommand(CEdSocket::kEntry, cat);
  network.Run(50ms);
  EXPECT_EQ(globals, cat);
}

TEST(LongMessages, HoldNothingUpWithWhatNoStationSays) {
  const auto take = [](const std::u16string& json) {
    return LongMessages().Add({{u"licenseid", u"u2"}, {u"pos", u"0"}, {u"newdata", json}},
                              kMostFromGuest);
  };
  const std::u16string text(900'000, u'x');
  const auto whole = take(u"{\"message\":\"" + text + u"\"}");
  ASSERT_TRUE(whole);
  EXPECT_TRUE(TextIn(*whole, u"message") == text);
  EXPECT_FALSE(take(u"{\"message\":\"" + text + text + u"\"}"));
  std::u16string many = u"{\"a\":\"\"";
  for (int i = 0; i < 1000; ++i) many += u",\"" + IntToWideText(i) + u"\":\"\"";
  EXPECT_FALSE(take(many + u"}"));
}

TEST_F(Sharing, NoNameLeadsOutOfTheJobFolder) {
  for (const char16_t* name : {u"", u"../x", u"a\\b", u"C:x", u"{PROG}x", u"a\nb", u"%u002F"}) {
    EXPECT_FALSE(GetSessionTranscriptPath(road.user, name)) << WideToUtf8(name);
  }
  EXPECT_EQ(GetSessionTranscriptPath(road.user, u".. v. Lee"),
            road.user.ResolveFolder("JOB") / ".. v. Lee.qvx");
}

}  // namespace
}  // namespace quorvex
