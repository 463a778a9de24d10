#include "editor/on_air/script_player.h"

#include <set>
#include <vector>

#include "core/files/paths.h"
#include "core/post.h"
#include "core/resources.h"
#include "core/text/strings.h"
#include "document/editing/text_edit.h"
#include "document/editing/unfinished_text.h"
#include "document/files/job_files.h"
#include "document/job/marks_of_strokes.h"
#include "document/model/paragraph_label.h"
#include "editor/blocks/attachments.h"
#include "editor/cursor_moves.h"
#include "editor/on_air/transmission.h"
#include "realtime/outputs.h"
#include "string_ids/edit_commands.h"
#include "translation/tran_thread.h"

namespace quorvex {
namespace {

ScriptSection SectionOf(const CEngDoc& document, std::string name) {
  return {std::move(name), PathText(document.GetPath().stem())};
}

bool IsLive(const CDocHandle& at) { return at.GetDocument().IsRealtimeAttached(); }

/// The start of the next display line, or the end of the transcript.
CDocHandle BehindLine(CDocHandle at) {
  at.SetCharIndex(at.FindNextLineStart());
  if (at.IsAtParagraphEnd()) at.StepParagraph(true);
  return at;
}

bool IsOnSameLine(const CDocHandle& a, const CDocHandle& b) {
  return a.paragraph() == b.paragraph() && a.FindNextLineStart() == b.FindNextLineStart();
}

/// What is written or typed at the live end goes out by itself, once. This sends what still waits,
/// such as a heading for whoever speaks, and tears no word of his.
void SendLiveEnd(CEngDoc& document, CTranThread& session) {
  const std::vector<UnfinishedText::Text> typed = document.Get<UnfinishedText>().texts;
  session.SendAllText();
  for (const UnfinishedText::Text& text : typed) {
    if (text.IsGone() || text.may_be_sent || !text.IsParagraph()) continue;
    return session.GoOnBehindRepeatedLine(ScriptLine::Read(text.first, false).front());
  }
}

/// Whether the line before the position was typed while output was off. Nobody gets it by itself.
bool EndsLineOffAir(const CDocHandle& at) {
  CDocHandle start(at);
  start.SetCharIndex(std::max(at.GetLineStart(), 0));
  return HoldsTextOffAir(start, at);
}

/// The end of the text that the user has chosen: the block, without a paragraph of whose text
/// nothing is marked, or the cursor.
CDocHandle FindEndOfChosen(const EditSession& edit) {
  if (!edit.block.Exists()) return edit.cursor;
  CDocHandle end = edit.block.end();
  if (!edit.block.IsInOneParagraph() && end.IsAtParagraphTextStart()) end.SetBeforeParagraphStart();
  return end;
}

/// Lines are sent whole, and pop-on captions take all that follows them in their paragraph.
std::optional<std::set<int>> ChooseWhatToLeaveOut(const EditSession& edit, bool may_ask) {
  CDocHandle from = edit.block.Exists() ? edit.block.start() : edit.cursor;
  from.SetCharIndex(std::max(from.GetLineStart(), 0));
  CDocHandle to = FindEndOfChosen(edit);
  if (to.paragraph() == from.paragraph() || !to.IsBeforeParagraphStart()) to.MoveToParagraphEnd();
  return ChooseWhatToLeaveOut(from, to, may_ask);
}

/// Whether the section has no more text behind the position.
bool EndsSection(const CDocHandle& behind) {
  const CParagraph* paragraph = &behind.GetParagraph();
  for (; paragraph && paragraph->IsPrintCommand(); paragraph = paragraph->Next()) {
    const ScriptCommand::Kind kind = ScriptCommand::Read(*paragraph).kind;
    if (kind == ScriptCommand::kSection || kind == ScriptCommand::kEnd) return true;
  }
  return !paragraph || behind.IsAtDocumentEnd();
}

}  // namespace

ScriptCommand ScriptPlayer::ParseItem(const CParagraph& paragraph) {
  const ScriptCommand command = ScriptCommand::Read(paragraph);
  style_ = command.GetStyle(style_);
  return command;
}

// The list ----------------------------------------------------------------------------------------

void ScriptPlayer::AddSection(EditSession& edit, CParagraph& paragraph) {
  const ScriptCommand command = ParseItem(paragraph);
  if (command.kind != ScriptCommand::kSection) return;
  ScriptSection section = SectionOf(edit.document(), command.argument);
  CDocHandle end(edit.document(), paragraph, paragraph.GetTextLength());
  while (list_.Contains(section)) {
    section.name += '.';
    InsertTypedText(end, ".", kTypedText);
  }
  list_.Add(section);
}

void ScriptPlayer::AddItem(EditSession& edit) {
  edit.Change([&] { AddSection(edit, edit.cursor.GetParagraph()); });
  host_.OnListChanged();
}

void ScriptPlayer::Import(EditSession& edit) {
  CEngDoc& document = edit.document();
  edit.Change([&] {
    for (CParagraph* paragraph = &document.GetFirstParagraph(); paragraph;
         paragraph = paragraph->Next()) {
      AddSection(edit, *paragraph);
    }
    edit.PlaceCursor(CDocHandle(document, document.GetLastParagraph()));
  });
  list_.Select(0);
  host_.OnListChanged();
}

void ScriptPlayer::FollowCursor(const CDocHandle& at) {
  const ScriptCommand command = ScriptCommand::Read(at.GetParagraph());
  if (command.kind != ScriptCommand::kSection) return;
  list_.Select(SectionOf(at.GetDocument(), command.argument));
  host_.OnListChanged();
}

void ScriptPlayer::OpenSelectedItem() { OpenSection(false); }

void ScriptPlayer::OpenSection(bool on_text) {
  if (list_.selected() == ScriptList::kNone) return;
  const auto section = ScriptSection::Parse(list_.entries()[list_.selected()]);
  if (!section || !IsPlainFileName(section->file)) return;
  EditSession* const edit =
      host_.ShowTranscript(StoredPath(section->file + ".qvx", GetUserSet().ResolveFolder("JOB")));
  if (!edit) return;

  CParagraph* paragraph = &edit->document().GetFirstParagraph();
  for (; paragraph; paragraph = paragraph->Next()) {
    const ScriptCommand command = ParseItem(*paragraph);
    if (command.kind == ScriptCommand::kSection && command.argument == section->name) break;
  }
  if (!paragraph) return;
  while (paragraph->Next() && paragraph->Next()->IsPrintCommand()) paragraph = paragraph->Next();
  if (on_text && paragraph->Next()) paragraph = paragraph->Next();
  edit->Move([&] { edit->MoveCursorTo(CDocHandle(edit->document(), *paragraph)); });
}

// Sending -----------------------------------------------------------------------------------------

bool ScriptPlayer::IsSwitchedOff() const {
  const CTranThread* const session = host_.FindSession();
  return session && !session->IsSendingOutput() && !outputs_.empty();
}

void ScriptPlayer::SendScript(EditSession& edit, bool may_ask) {
  // The cursor stays at the line, which is sent when output is on again.
  if (IsSwitchedOff()) return;
  const auto left_out = ChooseWhatToLeaveOut(edit, may_ask);
  const auto tell = [&] {
    if (!may_ask) edit.window().ShowMessage(LoadResString(str::kOffAirIsLeftOut));
  };
  if (!left_out) return tell();
  // MakeWayForScript runs the translator, whose text must not become a part of an editor command.
  if (CTranThread* session = host_.FindSession(); session && session->IsLive()) {
    const bool is_live_end = IsLive(edit.cursor) && edit.cursor.IsAtDocumentEnd();
    if (!edit.block.Exists() && is_live_end && !EndsLineOffAir(edit.cursor)) {
      return SendLiveEnd(edit.document(), *session);
    }
    session->MakeWayForScript();
  }
  CDocHandle at = edit.block.Exists() ? edit.block.start() : edit.cursor;
  const CDocHandle end = FindEndOfChosen(edit);
  edit.ClearBlock();

  bool has_left = false;
  bool has_text = false;
  do {
    const bool sends = CountsOnPage(edit.document(), at.GetParagraph());
    has_text |= sends;
    const bool is_whole = !left_out->contains(at.GetParagraphId());
    const AirScope scope = is_whole ? AirScope::kEverything : AirScope::kAllOnAir;
    at = sends ? SendNextItem(at, scope) : BehindLine(at);
    has_left = sends && !IsLive(at) && EndsSection(at) && GoToNextSection(edit, at);
  } while (!has_left && !PassCommands(at) && !at.IsAtDocumentEnd() && at.IsBefore(end));

  if (!has_left) edit.Move([&] { edit.PlaceCursor(at); });
  if (!left_out->empty()) tell();
  if (!has_text) edit.window().ShowMessage(LoadResString(str::kCommandSendsNothing));
  style_ = kRollUp;
}

void ScriptPlayer::SendCredit(const CDocHandle& at) {
  if (IsSwitchedOff()) return;
  if (CTranThread* session = host_.FindSession(); session && session->IsLive())
    session->MakeWayForScript();
  SendNextItem(at);
  style_ = kRollUp;
}

/// Sends the line or paragraph at the position and returns the place behind it.
CDocHandle ScriptPlayer::SendNextItem(const CDocHandle& at, AirScope scope) {
  if (at.GetLineStart() <= 0) RunCommandsAbove(at);
  if (const COutReal* first = outputs_.first()) style_ = first->GetFixedStyle().value_or(style_);
  if (at.GetParagraphText().empty() && at.GetLabelText().empty()) return BehindLine(at);

  const IsMissedAt is_missed =
      scope == AirScope::kEverything ? IsMissedAt() : FindTextOffAlone(at.GetDocument());
  std::vector<ScriptLine> lines = ScriptLine::Read(at, style_ == kPopOn, scope, is_missed);
  if (lines.empty()) return BehindLine(at);
  CTranThread* const session = host_.FindSession();
  if (session && session->IsLive() && IsLive(at)) {
    // Others may read who speaks now above it.
    const bool goes_on = repeated_up_to_ && IsOnSameLine(*repeated_up_to_, at) &&
                         session->stage().FollowsRepeatedLine();
    if (!goes_on) lines.front().live_label = FindSpeech(at.GetDocument(), at.GetParagraph());
    // Viewers have it at its place.
    ScriptCaptions(outputs_, Receivers::kUncorrected).SendCaption(lines, style_);
    session->GoOnBehindRepeatedLine(lines.back());
    repeated_up_to_ = BehindLine(lines.back().start);
  } else {
    if (session && session->IsLive()) {
      // Others may have spoken since the line before.
      if (!session->stage().FollowsScript()) {
        lines.front().live_label = FindSpeech(at.GetDocument(), at.GetParagraph());
      }
      for (ScriptLine& line : lines) line.on_record = session->WriteScriptLine(line);
    }
    captions_.SendCaption(lines, style_);
  }
  return BehindLine(lines.back().start);
}

void ScriptPlayer::RunCommandsAbove(const CDocHandle& at) {
  const std::filesystem::path transcript = at.GetDocument().GetPath();
  for (const ScriptCommand& command : ReadCommandsAbove(at.GetParagraph())) {
    style_ = command.GetStyle(style_);
    captions_.SendCommand(command, at);
    const std::string name = TrimBlanks(command.argument);
    if (name.empty()) continue;
    if (command.kind == ScriptCommand::kSound) {
      const std::string file = GetFileExtension(name).empty() ? name + ".wav" : name;
      host_.PlaySoundFile(FindNamedFile(transcript, file));
    } else if (command.kind == ScriptCommand::kOpenFile) {
      // Posted, so that the caption doesn't wait until the user has answered.
      Post::Get().Send([&host = host_, name, transcript] {
        if (const auto file = AskToOpenFile(transcript, name)) host.OpenFile(*file);
      });
    }
  }
}

/// Goes to the next section; after the last one, to the first again. False when there is no list.
bool ScriptPlayer::GoToNextSection(EditSession& edit, const CDocHandle& behind) {
  if (list_.size() == 0 && !behind.IsAtDocumentEnd()) return false;
  const bool has_next = list_.selected() + 1 < list_.size();
  const int next = has_next ? list_.selected() + 1 : 0;
  // The cursor moves first. On a section's command it would select that section.
  edit.Move([&] { has_next ? edit.PlaceCursor(behind) : MoveCursor(edit, CursorMove::kTopOfJob); });
  list_.Select(next);
  host_.OnListChanged();
  if (has_next) OpenSection(true);
  return true;
}

/// Moves over the commands at the position, and selects the sections that they begin. True if there
/// were any.
bool ScriptPlayer::PassCommands(CDocHandle& at) {
  const bool has_commands = at.IsPrintCommand();
  for (; at.IsPrintCommand() && !at.IsLastParagraph(); at.StepParagraph(true)) FollowCursor(at);
  return has_commands;
}

}  // namespace quorvex
