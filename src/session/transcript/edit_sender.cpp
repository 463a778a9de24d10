#include "session/transcript/edit_sender.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/editing/change_scope.h"
#include "document/editing/edit_places.h"
#include "document/eng_doc.h"
#include "document/files/transcript_file.h"
#include "document/job/source_entries.h"
#include "document/sharing/letters.h"
#include "document/sharing/live_rewriting.h"
#include "document/sharing/text_change.h"
#include "session/shared/shared_session.h"
#include "session/transcript/rewriting_message.h"

namespace quorvex {

using namespace session_word;

namespace {

constexpr std::size_t kUnit = sizeof(ParagraphUnit);
/// Each edit takes so many characters along, by which a copy that differs finds the place.
constexpr std::size_t kTextToFind = 10;
/// When more units of a paragraph have changed, all from the first of them on are sent anew.
constexpr std::size_t kMostSingleUnits = 8;

std::u16string TextAt(const CParagraph& paragraph, int index) {
  return paragraph.GetText().substr(std::clamp(index, 0, paragraph.GetTextLength()), kTextToFind);
}

/// The text near an edit: enough for the user to make it again when the host has refused it.
std::u16string GetTextAround(const CEngDoc& document, const CParagraph& paragraph, int index) {
  constexpr int kEachSide = 120;
  const std::u16string label = document.GetPghLabel(paragraph.GetLabel());
  const int length = paragraph.GetTextLength();
  return (label.empty() ? label : label + u' ') +
         paragraph.GetPlainText(std::clamp(index - kEachSide, 0, length),
                                std::min(index + kEachSide, length));
}

/// The offsets at which both have a unit, but not the same.
std::vector<std::size_t> FindChangedUnits(std::string_view sent, std::string_view now) {
  std::vector<std::size_t> offsets;
  for (std::size_t at = 0; at < std::min(sent.size(), now.size()); at += kUnit) {
    if (sent.substr(at, kUnit) != now.substr(at, kUnit)) offsets.push_back(at);
  }
  return offsets;
}

}  // namespace

EditSender::EditSender(SharedSession& session, CEngDoc& document)
    : session_(session),
      document_(document),
      speaks_(session.IsHost()),
      outbox_(session),
      sent_header_(document.header()) {
  // A host that starts again gets the same number, so that the guests' edits since then still fit.
  if (IsHost()) {
    record_ =
        HashToText(HashBytes(WideToUtf8(session.service().own_id) + document.GetPath().native()));
    document.Get<Letters>().KeepInFiles();
    letter_names_ = document.Get<Letters>().GetMark();
  }
  document_.SetSession(this);
  if (!IsHost())
    document.Get<LiveRewriter>().write = std::bind_front(&EditSender::LeaveToHost, this);
}

EditSender::~EditSender() {
  document_.SetSession(nullptr);
  if (!IsHost()) document_.companions().Remove<LiveRewriter>();
}

bool EditSender::CanSend() const { return session_.CanSend(); }

bool EditSender::IsHost() const { return session_.IsHost(); }

/// Sends to everybody in the session. What a host says into a broken connection is lost, and the
/// guests fetch it afterwards. What a guest says waits in the outbox.
void EditSender::Broadcast(SessionMessage message, int paragraph, std::u16string text) {
  if (IsHost()) {
    session_.SendCommand(kBroadcast, message);
  } else if (speaks_) {
    last_edit_ = Clock::Get().Steady();
    message[kRecord] = record_;
    outbox_.Add({kBroadcast, std::move(message), paragraph, std::move(text)});
  }
}

void EditSender::SendToHost(SessionMessage message) {
  message[kUser] = kOwner;
  if (speaks_) message[kRecord] = record_;
  outbox_.Add({kSend, std::move(message), 0, {}});
}

void EditSender::BeginToSpeak(std::u16string record, std::u16string sharing,
                              std::u16string letter_names) {
  speaks_ = true;
  letter_names_ = std::move(letter_names);
  record_ = std::move(record);
  sharing_ = std::move(sharing);
}

void EditSender::Send(const char16_t* type, const CParagraph& paragraph, std::uint32_t hash,
                      SessionMessage message) {
  message.insert(
      {{kType, type}, {kParagraph, IntToWideText(paragraph.GetId())}, {kHash, HashToText(hash)}});
  const bool names_letters = message.contains(kLetters) || message.contains(kCopiedLabel);
  if (names_letters) message[kLetterNames] = letter_names_;
  if (IsHost()) return Broadcast(std::move(message));
  edited.insert(paragraph.GetId());
  std::u16string text = GetTextAround(document_, paragraph, NumberIn(message, kPosition));
  const bool goes_away = TextIn(message, kType) == u"join";
  Broadcast(std::move(message), goes_away ? paragraph.GetPreviousId() : paragraph.GetId(),
            std::move(text));
}

bool EditSender::IsLive(const CParagraph& paragraph) const {
  return !paragraph.Next() && !takes_split && document_.IsRealtimeAttached();
}

std::uint32_t EditSender::GetTextHashToSend(const CParagraph& paragraph) const {
  return IsLive(paragraph) ? 0 : paragraph.GetTextHash();
}

// Paragraphs --------------------------------------------------------------------------------------

void EditSender::OnChanging(const CParagraph& paragraph, int part) {
  changed_.insert(paragraph.GetId());
  if (part == kTextPart && document_.GetChangeOrigin() == ChangeOrigin::kUser) {
    changed_by_user_.insert(paragraph.GetId());
  }
  if (!paragraph.TestFlags(part)) return;
  if (part == kTextPart) {
    Letters& letters = document_.Get<Letters>();
    letters.sent[paragraph.GetId()] = letters.Get(paragraph);
  }
  if (part == kUnitsPart) sent_units_[paragraph.GetId()] = paragraph.GetUnitBytes();
  if (part == kAttributesPart) {
    sent_properties_[paragraph.GetId()] = {paragraph.BuildPropertyString(),
                                           document_.GetPghLabel(paragraph.GetLabel())};
  }
}

void EditSender::OnTypedLive(const CParagraph& paragraph) {
  if (!IsHost()) typed_live_.insert(paragraph.GetId());
}

/// Has the host write live words anew, if she can be reached.
bool EditSender::LeaveToHost(const LiveRewriting& words) {
  // What the guest hasn't seen yet can wait until he is back.
  const bool can_go = session_.IsOnline() || words.since;
  if (!speaks_ || !is_host_translating || !can_go) return false;
  SendAll();  // the host has to find the words as they are here
  SessionMessage message = WriteRewriting(words);
  message.insert({{kType, u"rewrite"}, {kUser, kOwner}, {kRecord, record_}});
  outbox_.Add({kSend, std::move(message), document_.GetLastParagraph().GetId(),
               StdStringToWString(words.entries.front().text)});
  outbox_.EndStep();
  return true;
}

void EditSender::SendAll() {
  SendPending();
  outbox_.EndStep();
}

void EditSender::SendPending() {
  if (!CanSend()) return;
  // The header leaves once, however many have asked for it while the server took nothing.
  if (is_header_due_ && session_.HasRoom()) SendHeader();
  if (seen_revision_ != document_.revision()) SendChangedHeader();
  if (IsHost() && session_.HasRoom()) SendEntries();
  seen_revision_ = document_.revision();
  for (const int id : std::exchange(changed_, {})) {
    if (CParagraph* const paragraph = document_.GetParagraphById(id)) SendChanges(*paragraph);
  }
  sent_units_.clear();
  document_.Get<Letters>().sent.clear();
  sent_properties_.clear();
}

void EditSender::SendChanges(CParagraph& paragraph) {
  if (!paragraph.TestFlags(kAttributesPart)) SendAttributes(paragraph);
  SendUnits(paragraph);
  SendText(paragraph);
}

void EditSender::SendAttributes(CParagraph& paragraph) {
  SendChangedHeader();  // the attributes may name a speaker who is new there
  const Properties now{paragraph.BuildPropertyString(),
                       document_.GetPghLabel(paragraph.GetLabel())};
  const Properties& sent =
      paragraph.TestFlags(kAttributesPart) ? now : sent_properties_[paragraph.GetId()];
  SessionMessage message{{kProperties, now.all},
                         {kOldProperties, sent.all},
                         {kOldLabel, sent.label},
                         {kLabel, now.label},
                         {kNextParagraph, IntToWideText(paragraph.GetNextId())},
                         {kOldData, paragraph.GetSentText().substr(0, kTextToFind)}};
  const auto copied = document_.Get<Letters>().copied_labels.extract(paragraph.GetId());
  if (copied) message[kCopiedLabel] = WriteLetterIds({copied.mapped()});
  Send(u"header", paragraph, paragraph.Next() ? paragraph.GetTextHash() : 0, std::move(message));
  paragraph.SetFlags(kAttributesPart);
}

void EditSender::SendText(CParagraph& paragraph) {
  if (paragraph.TestFlags(kTextPart)) return;
  if (changed_by_user_.erase(paragraph.GetId()) != 0 && IsHost()) {
    const ChangeScope scope(document_, ChangeOrigin::kPeer);
    document_.Get<Letters>().HideSealed(paragraph);
  }
  const bool is_typed_live = typed_live_.erase(paragraph.GetId()) != 0;
  const bool is_undone = document_.Get<EditPlaces>().TakeUndone(paragraph);
  Letters& letters = document_.Get<Letters>();
  const LetterIds& sent_letters = letters.sent[paragraph.GetId()];
  TextChange change = DescribeChange(paragraph, sent_letters, letters.Get(paragraph));
  change.originals = letters.GetOriginals(change.new_letters);
  change.replaced = letters.GetReplaced(change.GetAddedLetters());
  if (change.old_text != change.new_text) {
    SessionMessage message;
    PutTextChange(change, message);
    message[kNextParagraph] = IntToWideText(paragraph.GetNextId());
    if (is_typed_live) message[kTypedLive] = u"1";
    if (is_undone) {
      message[kUndone] = u"1";
      message[kProperties] = paragraph.BuildPropertyString();
      message[kLabel] = document_.GetPghLabel(paragraph.GetLabel());
    }
    Send(u"mod", paragraph, GetTextHashToSend(paragraph), std::move(message));
  } else if (change.HasLetters()) {
    letters.NameAll(paragraph, sent_letters);  // they were written anew as they were
  }
  paragraph.SetFlags(kTextPart);
}

/// Each message has the hash that the units have after the change.
void EditSender::SendUnits(CParagraph& paragraph) {
  if (paragraph.TestFlags(kUnitsPart)) return;
  paragraph.SetFlags(kUnitsPart);
  std::string sent = std::exchange(sent_units_[paragraph.GetId()], {});
  const std::string now = paragraph.GetUnitBytes();
  const auto hash = [&] { return IsLive(paragraph) ? 0 : HashBytes(sent); };

  std::vector<std::size_t> changed = FindChangedUnits(sent, now);
  std::size_t kept = std::min(sent.size(), now.size());
  if (changed.size() > kMostSingleUnits) kept = std::exchange(changed, {}).front();
  if (kept < sent.size()) {
    sent.resize(kept);
    Send(u"delsteno", paragraph, HashBytes(sent), {{kPosition, IntToWideText(kept / kUnit)}});
  }
  for (const std::size_t at : changed) {
    sent.replace(at, kUnit, now, at, kUnit);
    Send(u"chgsteno", paragraph, hash(),
         {{kSteno, BytesToText(now.substr(at, kUnit))},
          {kPosition, IntToWideText((kept - at) / kUnit)}});
  }
  if (kept < now.size()) {
    sent.append(now, kept);
    Send(u"addsteno", paragraph, hash(),
         {{kSteno, BytesToText(now.substr(kept))}, {kPosition, IntToWideText(kept / kUnit)}});
  }
}

void EditSender::SendParagraphHeader(const CDocHandle& at) { SendAttributes(at.GetParagraph()); }

void EditSender::SendParagraphChange(const CDocHandle& at) {
  if (!takes_edits || takes_split) SendChanges(at.GetParagraph());
}

void EditSender::SendAddSteno(const CDocHandle& at) { SendUnits(at.GetParagraph()); }

void EditSender::SendSplit(const CDocHandle& at, int new_id, bool back_over_codes) {
  SendPending();
  const CParagraph& paragraph = at.GetParagraph();
  SessionMessage message;
  const LetterIds letters = document_.Get<Letters>().Get(paragraph);
  PutTextChange(DescribePlace(paragraph.GetText(), at.GetCharIndex(), kTextToFind, letters),
                message);
  message[kNewData] = back_over_codes ? u"1" : u"0";
  message[kNewParagraph] = IntToWideText(new_id);
  message[kNextParagraph] = IntToWideText(paragraph.GetNextId());
  if (document_.Get<EditPlaces>().TakeUndone(paragraph)) message[kUndone] = u"1";
  Send(u"split", paragraph, GetTextHashToSend(paragraph), std::move(message));
}

void EditSender::SendJoin(const CDocHandle& at) {
  SendPending();
  const CParagraph& paragraph = at.GetParagraph();
  if (!IsHost()) edited.insert(paragraph.GetPreviousId());
  const int first = paragraph.text().SkipCodes(0);
  Send(u"join", paragraph, GetTextHashToSend(paragraph), {{kOldData, TextAt(paragraph, first)}});
}

void EditSender::SendParagraphNumber(int old_id, int new_id) {
  Broadcast({{kType, u"pghnum"},
             {kParagraph, IntToWideText(old_id)},
             {kNewParagraph, IntToWideText(new_id)}});
}

void EditSender::SendAssign(const CParagraph& paragraph, const std::u16string& recipient) {
  session_.SendCommand(kSend,
                       {{kType, u"assign"},
                        {kUser, recipient},
                        {kParagraph, IntToWideText(paragraph.GetId())},
                        {kProperties, paragraph.BuildPropertyString()},
                        {kSteno, BytesToText(paragraph.GetUnitBytes())},
                        {kNewData, paragraph.GetText()},
                        {kLetters, WriteLetterIds(document_.Get<Letters>().Get(paragraph))}});
}

void EditSender::SendCursorPosition(bool again) {
  const CDocHandle* const cursor = document_.cursor();
  if (!cursor || !speaks_ || !session_.HasRoom()) return;
  const std::pair place(cursor->GetParagraphId(), cursor->GetCharIndex());
  if (std::exchange(sent_cursor_, place) == place && !again) return;
  session_.SendCommand(kBroadcast, {{kType, u"curspos"},
                                    {kParagraph, IntToWideText(place.first)},
                                    {kPosition, IntToWideText(place.second)}});
}

// The header --------------------------------------------------------------------------------------

void EditSender::SendChangedHeader() {
  if (document_.header() != sent_header_) SendHeader();
}

/// All that one command changes goes together: of a speaker's new name and the labels that show it,
/// a colleague who renames him at the same moment could otherwise win one half.
void EditSender::SendDocHeader() { is_header_due_ = true; }

void EditSender::SendHeader() {
  // Before it has the host's header, a guest's own only says how its user likes things.
  if (!IsHost() && !header_mark_) return;
  is_header_due_ = false;
  sent_header_ = document_.header();
  std::string xml = GetHeaderXml(document_);
  if (xml == last_header_) return;
  SessionMessage message = {{kType, u"dochdr"},
                            {kNewData, StdStringToWString(xml)},
                            {kHash, HashToText(header_mark_.value_or(0))}};
  // The host may have another one by the time it hears what has changed.
  if (!IsHost()) message[kOldData] = StdStringToWString(last_header_);
  Broadcast(std::move(message));
  header_mark_ = HashBytes(xml);
  last_header_ = std::move(xml);
}

/// Sends the dictionary entries that have written new text, and where output was switched: a guest
/// who corrects live text doesn't have the reporter's dictionaries, and his numbers end there, too.
void EditSender::SendEntries() {
  const std::size_t count = document_.Get<SourceEntries>().all().size();
  std::u16string on_air = document_.GetInfoString(DocInfoKey::kWrittenOnAir);
  if (count == sent_entries_ && on_air == sent_on_air_) return;
  Broadcast({{kType, u"entries"}, {kNewData, Utf8ToWide(GetEntriesXml(document_, sent_entries_))}});
  sent_entries_ = count;
  sent_on_air_ = std::move(on_air);
}

void EditSender::SendDocHeaderAgain() {
  sent_entries_ = 0;
  last_header_.clear();
  is_header_due_ = true;
}

void EditSender::OnHeaderReceived(const std::string& xml, bool keeps_own) {
  received_header_ = xml;
  sent_header_ = document_.header();
  last_header_ = GetHeaderXml(document_);
  header_mark_ = HashBytes(keeps_own ? last_header_ : xml);
}

}  // namespace quorvex
