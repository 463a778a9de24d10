#include "editor/blocks/block_copy.h"

#include <algorithm>

#include "audio/files/recording_names.h"
#include "core/files/paths.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/editing/change_scope.h"
#include "document/editing/insert_document.h"
#include "document/files/job_files.h"
#include "document/files/notes_owner.h"
#include "document/job/marks_of_strokes.h"
#include "document/job/source_entries.h"
#include "document/model/copied_paragraph.h"
#include "document/model/name_places.h"
#include "settings/user_set.h"

namespace quorvex {

namespace {

/// Whether the word that these strokes have written has letters between two indices.
bool HasLetters(const CParagraph& paragraph, const StrokeRange& strokes, int from, int to) {
  const CodedText& text = paragraph.text();
  for (int i = text.SkipCodes(from); i < to; i = text.NextText(i)) {
    if (!IsSpaceOrLockspace(text.At(i)) && paragraph.GetStrokeNumberAt(i) == strokes) return true;
  }
  return false;
}

/// The content of a paragraph from one index to another. It has the strokes of all words that are
/// whole there, and the font and kind of the text. Those of a word that is cut in two stay with the
/// half that isn't copied.
ParagraphContent CopyPart(const CParagraph& paragraph, int from, int to) {
  const CodedText& text = paragraph.text();
  ParagraphContent part{.attributes = paragraph.attributes()};
  int end = text.size();
  int end_stroke = paragraph.CountEntries();
  int cut_word = -1;  // the code of the last one
  if (to < end) {
    end = to = std::max(text.BackOverCodes(to), from);
    const int letter = text.PreviousText(to);
    const StrokeRange last = letter < from ? StrokeRange() : paragraph.GetStrokeNumberAt(letter);
    const bool goes_on = HasLetters(paragraph, last, to, text.size());
    end_stroke = goes_on ? last.first : last.end();
    for (int code = from; goes_on && (code = text.FindCode(code, kStrokesCode)) != -1; ++code) {
      if (code < to) cut_word = code;
    }
  }

  int first_stroke = 0;
  if (from > 0) {
    const StrokeRange range = paragraph.GetStrokeNumberAt(from);
    const RunAttributes run = paragraph.GetRunAttributesAt(from);
    const bool has_begun = HasLetters(paragraph, range, 0, from);
    first_stroke = has_begun ? range.end() : range.first;
    part.attributes.strokes = has_begun ? 0 : range.count;
    if (run.type != kPlainText) part.text += EncodeCode(kTypeCode, run.type);
    if (run.font != paragraph.GetFont()) part.text += EncodeCode(kFontCode, run.font);
  }
  const auto add = [&](int first, int behind) {
    part.air.Take(paragraph.air(), first, behind - first, static_cast<int>(part.text.size()));
    part.text += text.units().substr(first, behind - first);
  };
  if (cut_word != -1) {
    add(from, cut_word);
    from = cut_word + ReadCode(text.units(), cut_word).length;
  }
  add(from, end);

  const auto& units = paragraph.units().all();
  if (first_stroke < end_stroke) {
    const int behind =
        to >= text.size() ? paragraph.GetUnitCount() : paragraph.FindEntryStart(end_stroke);
    part.units.assign(units.begin() + paragraph.FindEntryStart(first_stroke),
                      units.begin() + behind);
  }
  if (part.units.empty()) part.attributes.strokes = 0;
  return part;
}

/// Removes the format of a part from within a paragraph, so that it takes on that of the place
/// where it is inserted.
void ForgetFormat(ParagraphContent& part, const CDocHandle& start) {
  ParagraphAttributes attributes;
  attributes.time = start.GetTime();
  attributes.strokes = part.attributes.strokes;
  attributes.format = start.GetDocument().user().settings.document.default_pgh;
  attributes.label = start.GetDocument().GetPghFormat(attributes.format).label;
  attributes.spacing = start.GetDocument().GetPghFormat(attributes.format).spacing;
  part.attributes = attributes;
}

std::vector<ParagraphContent> CopyParts(const TextBlock& block) {
  const CDocHandle& start = block.start();
  const CDocHandle& end = block.end();
  const bool begins_paragraph = block.TakesFirstLabel();
  std::vector<ParagraphContent> parts;
  for (const CParagraph* paragraph = &block.FindFirstTaken(); paragraph;
       paragraph = paragraph->Next()) {
    if (block.LeavesMark(*paragraph)) continue;
    const bool is_first = paragraph == start.paragraph();
    const bool is_last = paragraph == end.paragraph();
    if (is_last && block.EndsBeforeParagraph()) break;
    const int from = is_first && !begins_paragraph ? start.GetCharIndex() : 0;
    parts.push_back(
        CopyPart(*paragraph, from, is_last ? end.GetCharIndex() : paragraph->GetTextLength()));
    if (is_first && !begins_paragraph) parts.back().attributes.time = start.GetTime();
    parts.back().air.TakeLabel(paragraph->air().label());
    if (is_last) break;
  }
  if (parts.size() == 1 && !begins_paragraph) ForgetFormat(parts.front(), start);
  return parts;
}

/// Whoever got another name behind the block hasn't got it there.
void TakeSpeakersOf(const TextBlock& block, TranscriptHeader& header) {
  const CDocHandle& end = block.end();
  const int strokes = block.EndsBeforeParagraph() ? CountStrokesBeforeSpeech(end.GetParagraph())
                                                  : CountStrokesBefore(end);
  const StrokeOrder order(end.GetDocument());
  for (auto* const list : {&header.speakers, &header.former_speakers}) {
    for (SpeakerEntry& speaker : *list) GoBackTo(strokes - 1, speaker, order);
  }
}

/// Stores in a block where the job's recording is, or would be: that tells whose words they are,
/// and plays them if the block becomes a file.
void NoteRecording(const CEngDoc& source, CEngDoc& target) {
  if (source.GetPath().empty()) return;
  target.SetUserData(kOthersRecording, StdStringToWString(PathText(FindRecording(source))));
}

}  // namespace

std::unique_ptr<CEngDoc> MakeTranscriptOf(const TextBlock& block) {
  const CEngDoc& source = block.start().GetDocument();
  auto copy = std::make_unique<CEngDoc>(source.user());
  TranscriptHeader& header = copy->EditHeader();
  header = source.header();
  header.time_positions.clear();
  TakeSpeakersOf(block, header);
  for (const DocInfoKey key : {DocInfoKey::kVersion, DocInfoKey::kCreateVersion, DocInfoKey::kUser,
                               DocInfoKey::kDateTime, DocInfoKey::kDayOnAir}) {
    copy->SetInfoString(key, source.GetInfoString(key));
  }
  NoteRecording(source, *copy);
  copy->SetParagraphs(CopyParts(block));
  copy->Get<SourceEntries>().Add(GetSourceEntries(source));
  if (HoldsTextOffAir(block.start(), block.end())) copy->SetUserData(kOffAirData, u"1");
  KeepWrittenMarks(*copy,
                   ReadWrittenMarks(source, block.FindFirstTaken(), block.end().GetParagraph()));
  return copy;
}

bool HasOtherSound(const CEngDoc& source, const CEngDoc& target) {
  const std::filesystem::path recording = FindRecording(target);
  if (FindRecording(source) != recording) return true;
  // A colleague's copy of the job finds what was recorded here by its name.
  const bool is_copy =
      source.GetPath() != target.GetPath() &&
      source.GetInfoString(DocInfoKey::kDateTime) == target.GetInfoString(DocInfoKey::kDateTime);
  return is_copy &&
         WasRecordedElsewhere(GetNotesOfJob(GetTranscriptOf(recording, "WAVREC")), source);
}

void AppendTranscript(const CEngDoc& source, CEngDoc& target, bool has_other_sound) {
  const bool is_off_air = !source.GetUserData(kOffAirData).empty();
  if (is_off_air) target.SetUserData(kOffAirData, u"1");
  const EarlierAirMark mark(target, is_off_air ? AirMark::kOffAir : target.GetAirMark());
  const StrokeMarks written = JoinWrittenMarks(target, source, is_off_air);
  TextCopier copier(source, target, true, 0);
  const StrokeCopier strokes(target, has_other_sound);
  const bool is_empty = target.GetParagraphCount() == 1 &&
                        target.GetFirstParagraph().GetTextLength() == 0 &&
                        target.GetFirstParagraph().GetUnitCount() == 0;
  for (const CParagraph* copied = &source.GetFirstParagraph(); copied; copied = copied->Next()) {
    CParagraph& last = target.GetLastParagraph();
    const bool takes_first = is_empty && copied == &source.GetFirstParagraph();
    CParagraph& paragraph = takes_first ? last : target.CreateParagraph(last);
    CDocHandle at(target, paragraph);
    CopyAttributes(source, *copied, at, true);
    paragraph.SetTimeStamp(strokes.Copy(copied->GetTimeStamp()));
    paragraph.SetText(copier.Copy(*copied, false));
    strokes.CopyAll(*copied, paragraph);
  }
  KeepWrittenMarks(target, written);
}

}  // namespace quorvex
