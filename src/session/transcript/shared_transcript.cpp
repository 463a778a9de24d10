#include "session/transcript/shared_transcript.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <set>

#include "core/files/paths.h"
#include "core/log.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/editing/change_scope.h"
#include "document/eng_doc.h"
#include "document/files/saving.h"
#include "document/files/transcript_file.h"
#include "document/job/job_dictionaries.h"
#include "document/model/entry_names.h"
#include "document/model/formats.h"
#include "document/model/names_in_labels.h"
#include "document/model/redaction.h"
#include "document/model/speakers.h"
#include "document/sharing/letters.h"
#include "document/sharing/live_rewriting.h"
#include "document/sharing/moved_cursors.h"
#include "document/sharing/peer_cuts.h"
#include "document/sharing/peer_edits.h"
#include "document/sharing/peer_text.h"
#include "document/sharing/undelivered_edits.h"
#include "document/sharing/user_positions.h"
#include "session/shared/shared_session.h"
#include "session/transcript/own_work.h"
#include "session/transcript/rewriting_message.h"
#include "settings/user_set.h"
#include "string_ids/session.h"
#include "writers/host_packets.h"

namespace quorvex {

using namespace session_word;
using namespace std::chrono_literals;

namespace {

constexpr auto kBetweenCursors = 100ms;
/// A resting cursor is sent again after this time: somebody who has just come, or whose paragraph
/// was replaced, doesn't know where it is.
constexpr auto kCursorAgain = 3s;
constexpr auto kBetweenSaves = 10s;
constexpr auto kAudioAgain = 30s;
constexpr auto kOneLayoutChange = 1min;
constexpr int kAbsentPosition = -2;
/// Guests can't add more than the following: whoever writes more than a scopist ever could means
/// harm.
constexpr int kMostEntries = 20'000;
constexpr std::size_t kLongestEntry = 4000;
constexpr std::size_t kMostErased = 200;
constexpr std::size_t kMostText = 4'000'000;
constexpr int kMostParagraphs = 200'000;
/// In place of the strokes, when an entry is for text that is written: that text.
constexpr char16_t kTextKey[] = u"textkey";

std::u16string GetOwnVersion(const CEngDoc& document) {
  return StdStringToWString(document.user().session.program_version);
}

bool IsEdit(std::u16string_view type) {
  constexpr std::u16string_view kEdits[] = {u"mod",      u"header",   u"split",   u"join",
                                            u"addsteno", u"chgsteno", u"delsteno"};
  return std::ranges::count(kEdits, type) > 0;
}

/// Tells a split what its author had there before, and what his step makes of the new paragraph.
void AddNewProperties(const std::vector<SessionMessage>& step, SessionMessage& split) {
  for (const SessionMessage& edit : step) {
    const bool is_its = TextIn(edit, kType) == u"header" &&
                        TextIn(edit, kParagraph) == TextIn(split, kNewParagraph);
    if (!is_its) continue;
    for (const char16_t* const key : {kProperties, kOldProperties, kOldLabel}) {
      if (edit.contains(key)) split[key] = TextIn(edit, key);
    }
    return;
  }
}

/// Whether a step gives a look to a paragraph that it has split off itself.
bool NamesNewParagraph(const std::vector<SessionMessage>& step, const SessionMessage& header) {
  return TextIn(header, kType) == u"header" &&
         std::ranges::any_of(step, [&](const SessionMessage& edit) {
           return TextIn(edit, kType) == u"split" &&
                  TextIn(edit, kNewParagraph) == TextIn(header, kParagraph);
         });
}

/// The edit without names that letters have had before the host lost them: here they are those of
/// others, and its author's text has to tell which he means.
SessionMessage LeaveOldLetters(SessionMessage edit, const std::u16string& names) {
  if (edit.contains(kLetterNames) && TextIn(edit, kLetterNames) != names) {
    for (const char16_t* const key : {kLetters, kNewLetters, kOriginals, kReplaced, kCopiedLabel}) {
      edit.erase(key);
    }
  }
  return edit;
}

/// The letters that a step brings or takes away.
LetterIds ListLetters(const std::vector<SessionMessage>& step,
                      LetterIds (TextChange::*get)() const) {
  LetterIds letters;
  for (const SessionMessage& edit : step) {
    if (TextIn(edit, kType) == u"mod")
      std::ranges::copy((GetTextChange(edit).*get)(), std::back_inserter(letters));
  }
  return letters;
}

/// The paragraphs in which the letters stand that a step takes away.
std::set<int> ListErased(CEngDoc& document, const std::vector<SessionMessage>& step) {
  std::set<int> paragraphs;
  const LetterIds letters = ListLetters(step, &TextChange::GetErasedLetters);
  for (const Letters::Place& each : document.Get<Letters>().Find(letters)) {
    if (each.paragraph) paragraphs.insert(each.paragraph->GetId());
  }
  return paragraphs;
}

/// How many more paragraphs there are in its author's copy after a step.
int CountNewParagraphs(const std::vector<SessionMessage>& step) {
  int count = 0;
  for (const SessionMessage& edit : step) {
    count += (TextIn(edit, kType) == u"split") - (TextIn(edit, kType) == u"join");
  }
  return count;
}

/// Puts words that a step has taken away beside their neighbours again, when its paragraph is a
/// part of another one by now.
void PutWordsBack(CEngDoc& document, const std::vector<SessionMessage>& step) {
  for (const SessionMessage& edit : step | std::views::reverse) {
    if (TextIn(edit, kType) != u"mod") continue;
    const PeerPlace place{.paragraph = NumberIn(edit, kParagraph),
                          .hash = 1,  // no text has it
                          .next = NumberIn(edit, kNextParagraph),
                          .is_undone = true};
    ApplyTextChange(document, place, GetTextChange(edit).Reverse());
  }
}

/// Shows the host what a guest has done: nothing of hers changes unseen.
void TellOfGuest(const SharedSession& session, const SharedSession::User& guest,
                 const std::u16string& line) {
  const SessionService& service = session.service();
  service.host().ShowServerMessage(OnOneLine(line), guest.name,
                                   service.user().settings.display.user_color[guest.color_slot]);
}

/// The speakers' current names by master names.
using SpeakerNames = std::map<std::string, std::set<std::string>>;

SpeakerNames ListNames(const std::vector<SpeakerEntry>& speakers) {
  SpeakerNames names;
  for (const SpeakerEntry& each : speakers) names[each.master].insert(each.current);
  return names;
}

/// Which names have changed, as "MR. SMITH is MR. JONES now". That changes who has spoken, on every
/// page or from one on, or whose name the next stroke for the speaker writes.
std::u16string DescribeNewNames(const TranscriptHeader& before, const TranscriptHeader& now) {
  constexpr std::size_t kEnough = 2000;
  std::u16string line;
  const auto compare = [&line](const std::u16string& was, const std::u16string& name) {
    if (was.empty() || was == name || line.size() > kEnough) return;
    const std::u16string change = was + u" is " + (name.empty() ? u"nobody" : name) + u" now";
    if (line.find(change) == line.npos) line += (line.empty() ? u"" : u"; ") + change;
  };
  for (std::size_t i = 0; i < before.labels.size(); ++i) {
    compare(before.labels[i], i < now.labels.size() ? now.labels[i] : u"");
  }
  SpeakerNames were = ListNames(before.speakers);
  SpeakerNames are = ListNames(now.speakers);
  for (std::size_t i = 0; i < before.speakers.size(); ++i) {
    const SpeakerEntry& speaker = before.speakers[i];
    const std::set<std::string>& names = are[speaker.master];
    if (names.contains(speaker.current)) continue;
    std::string name = names.empty() ? "" : *names.begin();
    if (speaker.master.empty()) {
      // A speaker without a master name is known by the place in the list, unless another has moved
      // there.
      if (i >= now.speakers.size()) continue;
      name = now.speakers[i].current;
      if (name.empty() || were[now.speakers[i].master].contains(name)) continue;
    }
    compare(StdStringToWString(speaker.current), StdStringToWString(name));
  }
  return line;
}

/// The number of a label here, also if its speaker has got another name.
std::optional<int> FindLabel(const TranscriptHeader& header, const std::u16string& label) {
  const auto find = [&header](const std::u16string& text) -> std::optional<int> {
    const auto found = std::ranges::find(header.labels, text);
    if (found == header.labels.end()) return {};
    return static_cast<int>(found - header.labels.begin());
  };
  if (const std::optional<int> same = find(label)) return same;
  for (const SpeakerEntry& speaker : header.speakers) {
    if (speaker.current.empty()) continue;
    for (const std::string& name : GetEntryNames(speaker)) {
      const std::u16string renamed = RenameInLabel(header, label, StdStringToWString(name),
                                                   StdStringToWString(speaker.current));
      if (const auto found = find(renamed); found && renamed != label) return found;
    }
  }
  return {};
}

/// Lets live text that goes on have the names that a guest has given speakers.
void TellTranslation(CEngDoc& document, const std::vector<SpeakerEntry>& before) {
  const std::vector<SpeakerEntry>& now = document.header().speakers;
  for (const SpeakerEntry& was : before) {
    const std::string& master = was.master.empty() ? was.current : was.master;
    const auto is = std::ranges::find(now, master, &SpeakerEntry::master);
    if (is == now.end() || is->current == was.current) continue;
    if (was.current.empty() || is->current.empty()) continue;
    RenameInLiveText(document, was.current, is->current);
  }
}

/// Whether any entry of a table is gone or another. One that was added changes nothing on the
/// pages.
template <class Entry>
bool HaveChanged(const std::vector<Entry>& before, const std::vector<Entry>& now) {
  return now.size() < before.size() || !std::equal(before.begin(), before.end(), now.begin());
}

/// Whether the headers differ in something that decides what is on which page.
bool HasOtherLayout(const TranscriptHeader& before, const TranscriptHeader& now) {
  return before.layout != now.layout || HaveChanged(before.formats, now.formats) ||
         HaveChanged(before.fonts, now.fonts);
}

}  // namespace

SharedTranscript::SharedTranscript(SharedSession& session, CEngDoc& document)
    : session_(session),
      document_(document),
      sender_(session, document),
      resynchronizer_(session, document, sender_),
      receipts_(session) {
  TakeAllAsSent(document);
  // The guests take over the host's names, also of what she has copied before.
  if (!session.IsHost()) {
    document.SetInfoString(DocInfoKey::kLetterNames, {});
    document.companions().Remove<Letters>();
  }
  document.Get<Letters>();  // follows the text from now on
  if (!session.IsHost()) {
    document.Get<UndeliveredEdits>().write = [this] { return WriteUndelivered(); };
    return;
  }
  document.SetInfoString(DocInfoKey::kUndeliveredEdits, {});
  receipts_.Read(document.GetInfoString(DocInfoKey::kGuestsEdits));
  document.SetInfoString(DocInfoKey::kVersion, GetOwnVersion(document));
  if (const int first = document.GetFirstParagraph().GetId(); first != 1) {
    if (document.GetParagraphById(1)) document.RenumberParagraph(1, document.TakeParagraphId());
    document.RenumberParagraph(first, 1);  // with which every list of paragraphs begins
  }
}

SharedTranscript::~SharedTranscript() {
  document_.companions().Remove<UndeliveredEdits>();
  document_.companions().Remove<UserPositions>();
  if (session_.IsHost()) return;
  // A guest's copy has kept no record of what changed in the session, and the change log goes on
  // from here: every paragraph may have changed.
  document_.SetSession(nullptr);
  if (!document_.changes().header) return;
  for (const CParagraph* each = &document_.GetFirstParagraph(); each; each = each->Next()) {
    document_.MarkParagraphChanged(each->GetId());
  }
}

void SharedTranscript::Close() {
  sender_.SendAll();
  receipts_.Send();
  if (session_.IsHost() || !sender_.speaks() || MustLeave()) return;
  document_.SetInfoString(DocInfoKey::kUndeliveredEdits, WriteUndelivered());
  if (resynchronizer_.IsAllDelivered()) return RememberAsHostsText(document_);
  const EditOutbox& outbox = sender_.outbox();
  const bool is_on_its_way = session_.IsOnline() && !outbox.empty() && !outbox.IsOverdue();
  if (is_on_its_way) return;
  WriteLog("Session: edits have not reached the host");
  session_.service().host().ShowNotice(str::kEditsNotDelivered, session_.GetName());
}

/// Until the host has been reached, they are still those of an earlier program.
std::u16string SharedTranscript::WriteUndelivered() {
  return sender_.speaks() ? sender_.outbox().Write()
                          : document_.GetInfoString(DocInfoKey::kUndeliveredEdits);
}

void SharedTranscript::CompareSoon() {
  sender_.outbox().SendAgain();
  resynchronizer_.CompareSoon();
}

void SharedTranscript::Pump(Time now) {
  sender_.SendAll();
  sender_.outbox().Pump(now);
  SaveUndelivered(now);
  receipts_.Send();
  resynchronizer_.Pump(now);
  AskForAudio(now);
  if (now < next_cursor_) return;
  next_cursor_ = now + kBetweenCursors;
  const bool again = now >= next_cursor_again_;
  if (again) next_cursor_again_ = now + kCursorAgain;
  sender_.SendCursorPosition(again);
}

/// Saves a guest's copy when the host hasn't answered for long: a guest keeps no change log, and a
/// crash would take the edits that the host lacks.
void SharedTranscript::SaveUndelivered(Time now) {
  if (now < next_save_ || !sender_.outbox().IsOverdue()) return;
  if (std::exchange(saved_revision_, document_.revision()) == document_.revision()) return;
  if (!document_.Get<Saving>().StartFullSave(false)) saved_revision_ = 0;
  next_save_ = now + kBetweenSaves;
}

void SharedTranscript::OnUsers(const SessionMessage& users) {
  next_cursor_again_ = {};
  std::erase_if(document_.Get<UserPositions>().positions,
                [&](const auto& position) { return !users.contains(position.first); });
  document_.UpdateAllViews(UpdateHint::kLayout);
}

// What the others say -----------------------------------------------------------------------------

void SharedTranscript::HandleMessage(const SessionMessage& message) {
  // Our own changes are sent before somebody else's edit moves the text that they speak of.
  sender_.SendAll();
  const std::u16string& type = TextIn(message, kType);
  const std::u16string& user = TextIn(message, kUser);
  // An alternate provider has a transcript of its own, which its guests edit.
  if (session_.IsAnotherHost(user) || !receipts_.Admit(message)) return;
  if (message.contains(kRecord) && type != u"recon" &&
      TextIn(message, kRecord) != sender_.record()) {
    return receipts_.Refuse(message);
  }
  MovedCursors& cursors = document_.Get<MovedCursors>();
  cursors.OnChanging();
  if (type == u"curspos") {
    const int index = NumberIn(message, kPosition, kAbsentPosition);
    ApplyUserPosition(document_, user, NumberIn(message, kParagraph), index);
    // The cursor may be there already, since live text has carried it: its page and line are others
    // now.
    session_.service().host().OnUsersChanged();
  } else if (type == u"dochdr") {
    ApplyHeader(message);
  } else if (IsEdit(type)) {
    HandleStep(receipts_.TakeStep(LeaveOldLetters(message, sender_.letter_names())));
  } else if (session_.IsHost()) {
    HandleAsHost(message);
  } else if (session_.IsTheHost(user)) {
    HandleFromHost(message);
  }
  if (session_.IsHost() && message.contains(kAuthor)) {
    document_.SetInfoString(DocInfoKey::kGuestsEdits, receipts_.Write());
  }
  cursors.OnChanged();
}

void SharedTranscript::HandleStep(const std::vector<SessionMessage>& edits) {
  if (edits.empty() || !sender_.speaks()) return;  // the host's list, still to come, has them
  bool is_in_step = true;
  bool goes_on = edits.size() == 1;
  const auto apply = [&](SessionMessage edit) {
    if (TextIn(edit, kType) == u"split") AddNewProperties(edits, edit);
    if (NamesNewParagraph(edits, edit)) edit.erase(kOldData);  // it needn't be found by its text
    RenumberLabel(edit, kOldProperties, kOldLabel);
    const bool has_other_number = RenumberLabel(edit, kProperties, kLabel);
    sender_.takes_split = TextIn(edit, kType) == u"split";
    const PeerResult result = IsTooMuch(edit) ? PeerResult{} : ApplyEdit(edit);
    sender_.takes_split = false;
    // The live paragraph is ahead of every guest. What doesn't fit there needs no comparison at
    // once; the next check finds what stays wrong.
    const CParagraph* const named = document_.GetParagraphById(NumberIn(edit, kParagraph));
    const bool is_live = document_.IsRealtimeAttached() && named && !named->Next();
    is_in_step &= (result.in_step && !has_other_number) || is_live;
    goes_on &= result.goes_on;
    return result.is_done;
  };
  const bool moves_strokes = std::ranges::any_of(
      edits, [](const SessionMessage& edit) { return TextIn(edit, kType).ends_with(u"steno"); });
  const auto apply_all = [&] {
    const int added = session_.IsHost() ? CountNewParagraphs(edits) : 0;
    const std::set<int> erased = added < 0 ? ListErased(document_, edits) : std::set<int>();
    const int count = document_.GetParagraphCount() + added;
    if (!std::ranges::all_of(edits, apply)) return false;
    RemoveEmptied(document_, erased, document_.GetParagraphCount() - count);
    return true;
  };
  sender_.takes_edits = true;
  std::optional<CUndo> step = ApplyWhole(document_, moves_strokes, apply_all);
  sender_.takes_edits = false;
  for (const SessionMessage& edit : edits) receipts_.Settle(edit, step.has_value(), goes_on);
  if (session_.IsHost()) step ? KeepErased(edits, std::move(*step)) : PutBackMoved(edits);
  const std::u16string& user = TextIn(edits.front(), kUser);
  if (session_.IsHost() || !session_.IsTheHost(user)) resynchronizer_.OnGuestEdit();
  if (!is_in_step) resynchronizer_.OnOutOfStep(user);
}

/// A guest cuts out a passage in one step and puts it elsewhere in another, which may come too
/// late.
void SharedTranscript::KeepErased(const std::vector<SessionMessage>& edits, CUndo step) {
  LetterIds letters = ListLetters(edits, &TextChange::GetErasedLetters);
  if (letters.empty()) return;
  erased_.push_back({std::move(letters), edits, std::move(step)});
  if (erased_.size() > kMostErased) erased_.pop_front();
}

/// Takes back the steps in which a guest has taken away what he couldn't put elsewhere: it stays
/// where it was.
void SharedTranscript::PutBackMoved(const std::vector<SessionMessage>& edits) {
  const LetterIds moved = ListLetters(edits, &TextChange::GetAddedLetters);
  const auto find_lost = [&] {
    const std::vector<Letters::Place> places = document_.Get<Letters>().Find(moved);
    std::set<LetterId> lost;
    for (std::size_t i = 0; i < moved.size(); ++i) {
      if (!places[i].paragraph) lost.insert(moved[i]);
    }
    return lost;
  };
  std::set<LetterId> lost = find_lost();
  const auto is_lost = [&lost](LetterId id) { return lost.contains(id); };
  const std::u16string& author = TextIn(edits.front(), kAuthor);
  for (Erased& erased : erased_ | std::views::reverse) {
    // What another guest has replaced is gone, and his own word stands there.
    if (TextIn(erased.edits.front(), kAuthor) != author) continue;
    if (std::ranges::none_of(erased.letters, is_lost)) continue;
    erased.letters.clear();
    if (!erased.step.Undo()) PutWordsBack(document_, erased.edits);
    lost = find_lost();
  }
}

/// Whether the guests have added more text than a host can take: it fills her memory, and her
/// strokes wait while it is laid out and saved.
bool SharedTranscript::IsTooMuch(const SessionMessage& message) {
  if (!session_.IsHost()) return false;
  const std::size_t added = TextIn(message, kNewData).size();
  // In live text, for which the hash is 0, the text to be replaced need not be there.
  const std::size_t replaced = HashIn(message) == 0 ? 0 : TextIn(message, kOldData).size();
  text_taken_ += added - std::min(added, replaced) + TextIn(message, kSteno).size();
  return text_taken_ > kMostText ||
         (TextIn(message, kType) == u"split" && document_.GetParagraphCount() >= kMostParagraphs);
}

/// Gives the speaker in a guest's paragraph properties the number and name that he has here: two
/// sides may have given one number to different people at one time, or the host another name. False
/// if that leaves the copies alike.
bool SharedTranscript::RenumberLabel(SessionMessage& edit, const char16_t* properties_key,
                                     const char16_t* label_key) const {
  if (NamesTheSameSpeaker(edit, properties_key, label_key)) return false;
  const std::optional<int> label = FindLabel(document_.header(), TextIn(edit, label_key));
  if (!label) return false;
  std::u16string& properties = edit[properties_key];
  const std::size_t number = properties.find(u"/l") + 2;
  properties.replace(number, properties.find(u'/', number) - number, IntToWideText(*label));
  edit[label_key] = document_.GetPghLabel(*label);
  return true;
}

/// Whether the speaker in a guest's paragraph properties is the same person here.
bool SharedTranscript::NamesTheSameSpeaker(const SessionMessage& message,
                                           const char16_t* properties_key,
                                           const char16_t* label_key) const {
  const std::u16string& properties = TextIn(message, properties_key);
  const std::size_t label = properties.find(u"/l");
  if (!session_.IsHost() || !message.contains(label_key) || label == properties.npos) return true;
  const int number = WStringToInt(properties.substr(label + 2));
  return document_.GetPghLabel(number) == TextIn(message, label_key);
}

PeerResult SharedTranscript::ApplyEdit(const SessionMessage& message) {
  const std::u16string& type = TextIn(message, kType);
  const std::u16string& old_data = TextIn(message, kOldData);
  const std::u16string& new_data = TextIn(message, kNewData);
  PeerPlace place{TextIn(message, kUser),
                  NumberIn(message, kParagraph),
                  HashIn(message),
                  NumberIn(message, kPosition, kAbsentPosition),
                  NumberIn(message, kNextParagraph),
                  message.contains(kTypedLive),
                  message.contains(kUndone),
                  message.contains(kUndone) ? TextIn(message, kProperties) : u""};
  const auto for_strokes = [](bool fitted) { return PeerResult{fitted, fitted}; };
  if (type == u"mod") return ApplyTextChange(document_, place, GetTextChange(message));
  if (type == u"addsteno") {
    return for_strokes(ApplyAddSteno(document_, place, BytesIn(message, kSteno)));
  }
  if (type == u"chgsteno") {
    return for_strokes(ApplyChangeSteno(document_, place, BytesIn(message, kSteno)));
  }
  if (type == u"delsteno") return for_strokes(ApplyDeleteSteno(document_, place));
  if (type == u"join") return ApplyJoin(document_, place, old_data);
  if (type == u"header") {
    if (!NamesTheSameSpeaker(message, kProperties, kLabel)) return {};
    PropertyChange change{TextIn(message, kOldProperties), TextIn(message, kProperties)};
    if (!NamesTheSameSpeaker(message, kOldProperties, kOldLabel)) change.before = {};
    change.is_new = !message.contains(kOldData);
    const LetterIds label = ReadLetterIds(TextIn(message, kCopiedLabel), 1);
    if (!label.empty()) change.label = label.front();
    return ApplyParagraphHeader(document_, place, change, old_data);
  }
  const int peer_id = NumberIn(message, kNewParagraph);
  const std::u16string& properties = TextIn(message, kProperties);
  place.begins_speech =
      !properties.empty() && IsForTestimony(document_, ReadPropertyString(properties, {}).format);
  place.look = NamesTheSameSpeaker(message, kOldProperties, kOldLabel)
                   ? TextIn(message, kOldProperties)
                   : std::u16string();
  const PeerSplit split =
      ApplySplit(document_, place, peer_id, GetTextChange(message), new_data == u"1");
  if (session_.IsHost() && split.new_paragraph != 0) {
    sender_.SendParagraphNumber(peer_id, split.new_paragraph);
  }
  return {.in_step = split.in_step, .is_done = split.new_paragraph != 0};
}

void SharedTranscript::HandleAsHost(const SessionMessage& message) {
  const std::u16string& type = TextIn(message, kType);
  if (type == u"recon") {
    resynchronizer_.OnRecon(message);
  } else if (type == u"pghlist") {
    resynchronizer_.OnParagraphList(message);
  } else if (type == u"entry") {
    if (!ApplySessionEntry(message)) receipts_.Refuse(message);
  } else if (type == u"rewrite") {
    if (!WriteAnew(ReadRewriting(message))) receipts_.Refuse(message);
  } else if (const int block = NumberIn(message, kAudioBlock, -1); type == u"play" && block >= 0) {
    SendAudio(TextIn(message, kUser), session_.service().host().ReadAudioBlock(document_, block),
              block);
  }
}

void SharedTranscript::HandleFromHost(const SessionMessage& message) {
  const std::u16string& type = TextIn(message, kType);
  if (type == u"recon") {
    resynchronizer_.OnRecon(message);
  } else if (type == u"assign") {
    resynchronizer_.OnAssign(message);
  } else if (type == u"check") {
    resynchronizer_.OnCheck(message);
  } else if (type == u"receipt") {
    resynchronizer_.OnReceipt(message);
  } else if (type == u"entries") {
    AddEntriesXml(document_, WideToUtf8(TextIn(message, kNewData)));
  } else if (type == u"pghnum") {
    ApplyParagraphNumber(message);
  } else if (type == u"playdata") {
    const int block = NumberIn(message, kAudioBlock, -1);
    requested_blocks_.erase(block);
    session_.service().host().StoreAudioBlock(document_, BytesIn(message, kStream), block);
  }
}

void SharedTranscript::ApplyParagraphNumber(const SessionMessage& message) {
  const int old_id = NumberIn(message, kParagraph);
  const int new_id = NumberIn(message, kNewParagraph);
  const ChangeScope scope(document_, ChangeOrigin::kPeer);
  if (!document_.RenumberParagraph(old_id, new_id)) return resynchronizer_.OnOutOfStep(kOwner);
  // Undo steps, and messages that are on their way, still name the paragraph by its old number.
  document_.AddIdAlias(old_id, new_id);
}

void SharedTranscript::ApplyHeader(const SessionMessage& message) {
  const std::string xml = WStringToStdString(TextIn(message, kNewData));
  if (xml.empty()) return;
  // A guest's speakers stay as they are until its own text has given way to the host's or was kept.
  if (!sender_.speaks()) return;
  const bool is_from_host = !session_.IsHost() && session_.IsTheHost(TextIn(message, kUser));
  // A header that was made from an older one would take away the speakers that have come since.
  const bool has_crossed =
      !is_from_host && message.contains(kHash) && HashIn(message) != sender_.header_mark();
  if (has_crossed && !session_.IsHost()) return;  // the host makes one of both, and sends it
  const std::u16string version = document_.GetInfoString(DocInfoKey::kVersion);
  const TranscriptHeader before = document_.header();
  const ChangeScope scope(document_, ChangeOrigin::kPeer);
  const bool keeps_own = is_from_host && sender_.outbox().Holds(u"dochdr");
  if (has_crossed) {
    MergeGuestsHeader(message);
  } else if (keeps_own) {
    RebaseHeaderXml(document_, sender_.received_header(), xml);
  } else {
    SetHeaderXml(document_, xml);
  }
  // A guest who wants to see what is redacted mustn't show it to the host's receivers.
  const bool opens_redacted =
      !is_from_host && before.layout.redact != 0 && !HidesRedacted(document_);
  if (opens_redacted) document_.EditHeaderKeepingLayout().layout.redact = before.layout.redact;
  if (session_.IsHost()) {
    TellOfHeader(TextIn(message, kUser), before);
    TellTranslation(document_, before.speakers);
    KeepNames(before.speakers);
  }
  if (!is_from_host) {
    document_.SetInfoString(DocInfoKey::kVersion, version);
    resynchronizer_.OnGuestEdit();
  }
  if (!has_crossed) sender_.OnHeaderReceived(xml, keeps_own);
  if (opens_redacted && session_.IsHost()) sender_.SendDocHeaderAgain();
  document_.UpdateAllViews(UpdateHint::kFonts);
  if (is_from_host) CompareVersions();
}

/// Takes over what a guest has changed in a header that the host has changed since, too.
void SharedTranscript::MergeGuestsHeader(const SessionMessage& message) {
  const std::string base = WStringToStdString(TextIn(message, kOldData));
  const std::string xml = WStringToStdString(TextIn(message, kNewData));
  const std::vector<std::u16string> refused =
      base.empty() ? std::vector<std::u16string>(1) : MergeHeaderXml(document_, base, xml);
  std::u16string parts;
  for (const std::u16string& each : refused) parts += (parts.empty() ? u"" : u"; ") + each;
  if (!refused.empty()) receipts_.Refuse(message, parts);
  sender_.SendDocHeaderAgain();
}

void SharedTranscript::CompareVersions() {
  const std::u16string of_host = document_.GetInfoString(DocInfoKey::kVersion);
  if (of_host == GetOwnVersion(document_)) return;
  has_other_version_ = true;
  session_.service().host().ShowNotice(0, u"Host version " + of_host + u". Your version: " +
                                              GetOwnVersion(document_) + u". Versions must match.");
}

/// Keeps the names that a guest has given speakers for the next job, like those that the host gives
/// them.
void SharedTranscript::KeepNames(const std::vector<SpeakerEntry>& before) {
  const std::vector<SpeakerEntry>& speakers = document_.header().speakers;
  if (speakers == before || !document_.user().settings.edit.save_speakers) return;
  for (std::size_t i = 0; i < speakers.size(); ++i) {
    if (i >= before.size() || speakers[i] != before[i]) ++entries_taken_;
  }
  if (entries_taken_ <= kMostEntries) AddSpeakersToJobDictionary(document_);
}

void SharedTranscript::TellOfHeader(const std::u16string& user, const TranscriptHeader& before) {
  const SharedSession::User guest = session_.GetUser(user);
  if (const auto line = DescribeNewNames(before, document_.header()); !line.empty()) {
    TellOfGuest(session_, guest, line);
  }
  if (!HasOtherLayout(before, document_.header())) return;
  // A guest who looks for the right measure changes it many times, and one line tells of them all.
  const Time now = Clock::Get().Steady();
  const auto [last_user, last_time] = std::exchange(last_layout_change_, {user, now});
  if (last_user == user && now - last_time < kOneLayoutChange) return;
  TellOfGuest(session_, guest, u"the layout has changed");
}

/// Has the translation write what a guest's global makes of its last words. Where she has taken
/// these back meanwhile, there is nothing to do.
bool SharedTranscript::WriteAnew(const LiveRewriting& words) {
  const auto& write = document_.Get<LiveRewriter>().write;
  if (!write || words.entries.empty() || ++words_rewritten_ > kMostEntries) return false;
  write(words);
  return true;
}

// Dictionary entries ------------------------------------------------------------------------------

void SharedTranscript::SendEntry(const DixEntry& entry, std::u16string_view dictionary) {
  if (session_.IsHost() || !session_.CanSend()) return;
  sender_.SendToHost({{kType, u"entry"},
                      {entry.IsTextKey() ? kTextKey : kSteno, BytesToText(entry.key)},
                      {kNewData, StdStringToWString(entry.text)},
                      {kOldData, std::u16string(dictionary)}});
}

CDixDoc* SharedTranscript::FindDictionary(const std::u16string& selector) {
  SharingHost& host = session_.service().host();
  if (selector == kMainDictionary) return host.GetMainDictionary();
  if (selector == kTranslationDictionary) return host.GetTranslationDictionary(document_);
  const int index = WStringToInt(selector);
  const bool is_listed = selector == IntToWideText(index) && index >= 0 &&
                         index < std::ssize(document_.header().dictionaries);
  return is_listed ? OpenJobDictionary(document_, index, kWithoutSearch) : nullptr;
}

bool SharedTranscript::ApplySessionEntry(const SessionMessage& message) {
  DixEntry entry;
  const bool is_for_text = message.contains(kTextKey);
  entry.key = BytesIn(message, is_for_text ? kTextKey : kSteno);
  entry.text = WStringToStdString(TextIn(message, kNewData));
  entry.SetTextKey(is_for_text);
  if (!is_for_text) entry.SetLayout(document_.user().settings.translation.writer_language);
  const bool has_key = !entry.key.empty() && (is_for_text || entry.key.size() % kKeyBytes == 0);
  const bool is_short = entry.key.size() + entry.text.size() <= kLongestEntry;
  if (!has_key || !is_short || entry.text.empty() || !IsHarmlessEntryText(entry.text)) return false;
  const std::u16string& selector = TextIn(message, kOldData);
  const SharedSession::User guest = session_.GetUser(TextIn(message, kUser));
  if (selector == kTakenBack) {
    SessionService& service = session_.service();
    if (!service.entry_offers.TakeBack(guest.name, entry)) return true;
    service.host().OnEntryOffered();
    TellOfGuest(session_, guest,
                StdStringToWString(DixEntryStenoText(entry) + " = " + entry.text + ": taken back"));
    return true;
  }
  CDixDoc* const dictionary = FindDictionary(selector);
  // The host has no translation dictionary while no translation runs. Nobody is to blame for that.
  if (!dictionary) return selector == kTranslationDictionary;
  if (++entries_taken_ > kMostEntries) return false;
  StoreGuestsEntry(guest, entry, *dictionary);
  return true;
}

/// Stores the entry. Where the host has defined the strokes herself, it holds for this job only,
/// until she agrees.
void SharedTranscript::StoreGuestsEntry(const SharedSession::User& guest, const DixEntry& entry,
                                        CDixDoc& dictionary) {
  SessionService& service = session_.service();
  if (FindOwnText(dictionary, entry) == entry.text) {
    service.entry_offers.Withdraw(entry, dictionary.GetPathName());
    return service.host().OnEntryOffered();
  }
  const auto tell = [&](const char* outcome) {
    const std::string name = PathText(dictionary.GetPathName().stem());
    const std::string line =
        DixEntryStenoText(entry) + " = " + entry.text + " (" + name + ")" + outcome;
    TellOfGuest(session_, guest, StdStringToWString(line));
  };
  const std::string own_text = FindWrittenText(dictionary, entry);
  CDixDoc* const of_job = own_text.empty() ? nullptr : service.host().GetJobDictionary(document_);
  if (own_text.empty() || of_job == &dictionary) {
    const std::filesystem::path& path = dictionary.GetPathName();
    service.entry_offers.NoteReplaced(
        {guest.name, entry, path, own_text, path, FindOwnText(dictionary, entry)});
    dictionary.StoreEntry(entry, CDixDoc::kNewEntry);
  } else if (service.entry_offers.Add({guest.name, entry, dictionary.GetPathName(), own_text},
                                      of_job)) {
    service.host().OnEntryOffered();
  } else {
    return tell(": not taken, since too many questions wait");
  }
  tell("");
}

// Audio -------------------------------------------------------------------------------------------

void SharedTranscript::SendPlay(int block) {
  if (session_.IsHost() || document_.user().IsNamedFolderDefined("WAVPLAY")) return;
  requested_blocks_.try_emplace(block);
  AskForAudio(Clock::Get().Steady());
}

void SharedTranscript::AskForAudio(Time now) {
  for (auto& [block, next_time] : requested_blocks_) {
    if (!session_.IsOnline()) next_time = {};
    if (now < next_time) continue;
    const SessionMessage request = {
        {kType, u"play"}, {kAudioBlock, IntToWideText(block)}, {kUser, kOwner}};
    if (session_.SendCommand(kSend, request)) next_time = now + kAudioAgain;
  }
}

void SharedTranscript::SendAudio(const std::u16string& recipient, std::string_view bytes,
                                 int block) {
  if (session_.service().connection().IsSendBacklogged()) {
    return session_.service().Report(u"too busy to send audio");
  }
  // With this folder, the recording lies where the guests can reach it themselves.
  if (document_.user().IsNamedFolderDefined("WAVREC")) return;
  session_.SendCommand(recipient.empty() ? kBroadcast : kSend, {{kType, u"playdata"},
                                                                {kStream, BytesToText(bytes)},
                                                                {kAudioBlock, IntToWideText(block)},
                                                                {kUser, recipient}});
}

}  // namespace quorvex
