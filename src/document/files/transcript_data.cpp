#include "document/files/transcript_data.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "core/text/strings.h"
#include "core/text/surrogates.h"
#include "document/eng_doc.h"
#include "document/job/day_on_air.h"
#include "document/model/header_limits.h"
#include "document/pages/pagination.h"
#include "document/sharing/letters.h"
#include "document/sharing/undelivered_edits.h"
#include "document/xml/stored_text.h"

namespace quorvex {
namespace {

/// The place that is saved as the last one edited: the cursor, while a window shows the transcript.
const CDocHandle& EditPosition(const CEngDoc& document) {
  return document.cursor() != nullptr ? *document.cursor() : document.edit_position();
}

int IndexInFile(const CDocHandle& at) {
  return xml::StoredIndex(at.GetParagraph().GetText(), at.GetCharIndex());
}

StoredAir TakeAir(const CEngDoc& document, const CParagraph& paragraph) {
  StoredAir air{.marks = paragraph.air().Describe(paragraph.GetText())};
  if (air.marks.empty()) return air;
  const auto* const under_way = document.Find<CorrectionsUnderWay>();
  air.corrected = document.IsCorrected(paragraph) ||
                  (under_way && under_way->paragraphs.contains(paragraph.GetId()));
  if (const auto* const told = document.Find<ToldPlaces>()) {
    const auto place = told->all.find(paragraph.GetId());
    if (place != told->all.end()) std::tie(air.page, air.line) = place->second;
  }
  return air;
}

/// `air` has what was stored for each paragraph, in their order.
void LoadAir(CEngDoc& document, const std::vector<StoredAir>& air) {
  RecallAirMark(document);
  document.Get<CorrectionsUnderWay>().paragraphs.clear();
  if (!WasOnAirToday(document)) return;
  ToldPlaces& told = document.Get<ToldPlaces>();
  told.all.clear();
  CParagraph* paragraph = &document.GetFirstParagraph();
  for (const StoredAir& stored : air) {
    if (!paragraph) break;
    paragraph->SetAirMarks(AirMarks(stored.marks, paragraph->GetText()));
    if (stored.corrected != 0) document.AddCorrection(*paragraph);
    if (stored.page != 0) told.all[paragraph->GetId()] = {stored.page, stored.line};
    paragraph = paragraph->Next();
  }
}

/// The same for the names of letters. They follow the text from now on.
void LoadLetters(CEngDoc& document, const std::vector<std::u16string>& names) {
  if (document.GetInfoString(DocInfoKey::kLetterNames).empty()) return;
  document.companions().Remove<Letters>();
  Letters& letters = document.Get<Letters>();
  const CParagraph* paragraph = &document.GetFirstParagraph();
  for (const std::u16string& each : names) {
    if (!paragraph) break;
    if (!each.empty()) letters.Read(*paragraph, each);
    paragraph = paragraph->Next();
  }
}

}  // namespace

int TranscriptData::GetInfoInt(DocInfoKey key) const {
  const auto found = info.find(key);
  return found == info.end() ? 0 : WStringToInt(found->second);
}

TranscriptData TakeHeaderSnapshot(const CEngDoc& document) {
  TranscriptData data;
  data.info = document.info();
  data.edit_paragraph = EditPosition(document).GetParagraphId();
  data.edit_index = EditPosition(document).GetCharIndex();
  data.header = document.header();
  data.audio_blocks = document.audio_blocks();
  for (const CMarker& marker : document.markers()) {
    data.markers.push_back(
        {marker.label, marker.position.GetParagraphId(), marker.position.GetCharIndex()});
  }
  return data;
}

std::vector<StoredMarker> TakeFileMarkers(const CEngDoc& document) {
  std::vector<StoredMarker> markers;
  for (const auto& [label, position] : document.markers()) {
    markers.push_back({label, position.GetParagraphId(), IndexInFile(position)});
  }
  return markers;
}

TranscriptData TakeFileHeaderSnapshot(const CEngDoc& document) {
  TranscriptData data = TakeHeaderSnapshot(document);
  data.edit_index = IndexInFile(EditPosition(document));
  data.markers = TakeFileMarkers(document);
  return data;
}

StoredParagraph TakeParagraphSnapshot(const CEngDoc& document, const CParagraph& paragraph) {
  StoredParagraph stored{.content = paragraph.GetContent(),
                         .next_id = paragraph.GetNextId(),
                         .previous_id = paragraph.GetPreviousId()};
  stored.air = TakeAir(document, paragraph);
  const bool keeps_names = !document.GetInfoString(DocInfoKey::kLetterNames).empty();
  Letters* const letters = keeps_names ? document.Find<Letters>() : nullptr;
  if (letters) stored.letters = letters->Write(paragraph);
  // Transcript files never have a place for the first paragraph, which stands before all lines.
  if (paragraph.Previous() != nullptr) {
    stored.first_line = document.pagination().GetFirstLine(paragraph);
  }
  return stored;
}

TranscriptData TakeSnapshot(const CEngDoc& document) {
  TranscriptData data = TakeFileHeaderSnapshot(document);
  const auto* const undelivered = document.Find<UndeliveredEdits>();
  if (undelivered) data.info[DocInfoKey::kUndeliveredEdits] = undelivered->write();
  data.entries = GetSourceEntries(document);
  data.paragraphs.reserve(document.GetParagraphCount());
  for (const CParagraph* paragraph = &document.GetFirstParagraph(); paragraph != nullptr;
       paragraph = paragraph->Next()) {
    data.paragraphs.push_back(TakeParagraphSnapshot(document, *paragraph));
  }
  return data;
}

void LoadHeaderSnapshot(CEngDoc& document, TranscriptData data) {
  CorrectMeasures(data.header);
  // A document always has at least one format, one font and one label, so missing ones are filled
  // in.
  if (data.header.formats.empty()) data.header.formats = document.header().formats;
  if (data.header.fonts.empty()) data.header.fonts = document.header().fonts;
  if (data.header.labels.empty()) data.header.labels.emplace_back();
  document.EditHeader() = std::move(data.header);
  for (const auto& [key, text] : data.info) document.SetInfoString(key, text);
  document.SetAudioBlocks(std::move(data.audio_blocks));

  const auto place = [](CDocHandle& position, int paragraph, int index) {
    if (!position.SetParagraphId(paragraph)) return false;
    position.SetCharIndex(std::clamp(index, -1, position.GetParagraphLength()));
    // The text may have changed since the place was stored. Text that is typed there must not split
    // a code or a character.
    const CodedText& text = position.GetParagraph().text();
    const int at = position.GetCharIndex();
    if (text.IsCodeDigitAt(at) || (at > 0 && IsSecondHalf(text.units(), at))) {
      position.SetCharIndex(text.NextText(at));
    }
    return true;
  };
  std::vector<CMarker>& markers = document.EditMarkers();
  markers.clear();
  for (const StoredMarker& stored : data.markers) {
    CMarker marker{stored.label, StayingPosition(CDocHandle(document))};
    if (place(marker.position, stored.paragraph, stored.index)) markers.push_back(marker);
  }
  if (!place(document.edit_position(), data.edit_paragraph, data.edit_index)) {
    document.edit_position().MoveToDocumentStart();
  }
}

void LoadSnapshot(CEngDoc& document, TranscriptData data) {
  std::vector<ParagraphContent> paragraphs;
  std::vector<StoredAir> air;
  std::vector<std::u16string> letters;
  paragraphs.reserve(data.paragraphs.size());
  air.reserve(data.paragraphs.size());
  for (StoredParagraph& paragraph : data.paragraphs) {
    paragraphs.push_back(std::move(paragraph.content));
    air.push_back(std::move(paragraph.air));
    letters.push_back(std::move(paragraph.letters));
  }
  data.paragraphs.clear();
  document.SetParagraphs(std::move(paragraphs));
  SourceEntries& entries = document.Get<SourceEntries>();
  entries.Clear();
  entries.Add(data.entries);
  document.SetAirMark(AirMark::kUnknown);
  LoadHeaderSnapshot(document, std::move(data));
  LoadAir(document, air);
  LoadLetters(document, letters);
  document.TakeChanges();
}

}  // namespace quorvex
