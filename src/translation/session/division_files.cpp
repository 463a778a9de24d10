#include "translation/session/division_files.h"

#include <algorithm>
#include <array>
#include <fstream>
#include <utility>

#include "audio/files/recording_names.h"
#include "audio/files/wave_head.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "dictionary/files/dix_file_image.h"
#include "document/eng_doc.h"
#include "document/files/transcript_file.h"
#include "document/job/marks_of_strokes.h"
#include "document/xml/transcript_xml.h"

namespace quorvex {

namespace {

namespace fs = std::filesystem;

/// Part of a paragraph with its strokes.
ParagraphContent Cut(const CParagraph& paragraph, int from, int to) {
  ParagraphContent content = paragraph.GetContent();
  const StrokeRange first = paragraph.GetStrokeNumberAt(from);
  const StrokeRange last = paragraph.GetStrokeNumberAt(to);
  content.text = content.text.substr(0, to);
  if (from > 0) {
    const RunAttributes run = paragraph.GetRunAttributesAt(from);
    std::u16string codes;
    if (run.type != kPlainText) codes += EncodeCode(kTypeCode, run.type);
    if (run.font != content.attributes.font) codes += EncodeCode(kFontCode, run.font);
    content.text = codes + content.text.substr(from);
    const bool begins_translation = paragraph.GetCharAt(from) == kStrokesCode;
    content.attributes.strokes = begins_translation ? 0 : first.count;
    content.attributes.time = {paragraph.GetStrokeUnit(first.first).time,
                               paragraph.GetStrokeUnit(first.first).milliseconds};
  }
  const auto units = content.units.begin();
  const int first_unit = from > 0 ? paragraph.FindEntryStart(first.first) : 0;
  const int end_unit = std::max(paragraph.FindEntryStart(last.end()), first_unit);
  content.units = {units + first_unit, units + end_unit};
  return content;
}

}  // namespace

TranscriptData TakeStretch(const CDocHandle& start, const CDocHandle& end) {
  const CEngDoc& document = start.GetDocument();
  TranscriptData data = TakeHeaderSnapshot(document);
  data.entries = GetSourceEntries(document);
  // Counts of the whole transcript aren't true here, nor is the place of its recording.
  std::erase_if(data.info, [](const auto& item) {
    return item.first >= DocInfoKey::kTimeEdited && item.first != DocInfoKey::kVoice &&
           item.first != DocInfoKey::kCreateVersion;
  });
  for (const std::u16string_view name : {kOthersRecording, kEarlierRecordings}) {
    data.header.user_data.erase(std::u16string(name));
  }

  for (const CParagraph* at = &start.GetParagraph(); at != nullptr; at = at->Next()) {
    const bool is_first = at == &start.GetParagraph();
    const bool is_last = at == &end.GetParagraph();
    StoredParagraph stored = TakeParagraphSnapshot(document, *at);
    stored.content = Cut(*at, is_first ? std::max(start.GetCharIndex(), 0) : 0,
                         is_last ? std::max(end.GetCharIndex(), 0) : at->GetTextLength());
    stored.air = {};  // nobody reads along with the division
    data.paragraphs.push_back(std::move(stored));
    if (is_last) break;
  }
  std::vector<ParagraphUnit> strokes;
  for (const StoredParagraph& each : data.paragraphs) {
    strokes.insert(strokes.end(), each.content.units.begin(), each.content.units.end());
  }
  data.info[DocInfoKey::kWrittenOnAir] = TellWrittenMarks(
      strokes, ReadWrittenMarks(document, start.GetParagraph(), end.GetParagraph()));
  data.edit_paragraph = data.paragraphs.front().content.id;
  data.edit_index = 0;
  return data;
}

Result CopyWavSpan(const fs::path& source, std::int64_t from, std::int64_t to,
                   const fs::path& target) {
  constexpr std::int64_t kPiece = 1 << 20;
  const std::optional<WaveHead> head = ReadWaveHead(source);
  if (!head) return Result::Failure(PathText(source) + " holds no audio that can be read.");
  const auto place_of = [&format = head->format](std::int64_t milliseconds) {
    const std::int64_t bytes =
        std::max<std::int64_t>(milliseconds, 0) * format.bytes_per_second / 1000;
    return bytes - bytes % std::max(format.block, 1);
  };
  const std::int64_t first = std::min(place_of(from), place_of(to));
  const std::int64_t end = std::clamp(head->length, first, std::max(place_of(to), first));

  FileReplacement copy(target);
  copy.Write(head->MakeFor(end - first));
  std::ifstream file(source, std::ios::binary);
  file.seekg(head->start + first);
  std::string piece;
  for (std::int64_t left = end - first; left > 0; left -= static_cast<std::int64_t>(piece.size())) {
    piece.resize(std::min(left, kPiece));
    if (!file.read(piece.data(), static_cast<std::streamsize>(piece.size()))) {
      return Result::Failure("The recording " + PathText(source) + " can't be read.");
    }
    copy.Write(piece);
  }
  if ((end - first) % 2 != 0) copy.Write(std::string(1, '\0'));
  return copy.Commit();
}

Result DivisionFiles::Write() {
  Result result =
      ReplaceFile(path, std::string(kTranscriptSignature) +
                            CompressBlock(WriteTranscriptXml(text, XmlKind::kTranscript)));
  const auto also = [&](Result other) {
    if (result && !other) result = std::move(other);
  };
  if (audio) {
    also(CopyWavSpan(audio->recording, audio->from, audio->to,
                     fs::path(path).replace_extension("wav")));
  }
  if (dictionary) {
    FileReplacement file(fs::path(path).replace_extension("dix"));
    file.Write(kDixMagic);
    file.Write(BuildFileImage(std::move(*dictionary)));
    also(file.Commit());
  }
  return result;
}

}  // namespace quorvex
