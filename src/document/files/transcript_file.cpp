#include "document/files/transcript_file.h"

#include <algorithm>
#include <fstream>
#include <new>

#include "core/files/compression.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "document/eng_doc.h"
#include "document/sharing/header_merge.h"
#include "document/xml/reading_limits.h"
#include "document/xml/transcript_xml.h"

namespace quorvex {
namespace {

using xml::kMaxXmlSize;

constexpr std::size_t kLengthBytes = 4;
constexpr std::size_t kMaxPeerHeader = std::size_t{16} << 20;

Result Damaged() { return Result::Failure("Decompression error."); }

/// Reads the XML up to the first paragraph and completes it. Headers are short, so it begins with a
/// short piece of the file and takes more if necessary.
Result ReadXmlOfHeader(const std::filesystem::path& path, std::string& xml) {
  std::ifstream file(path, std::ios::binary);
  std::string start(kTranscriptSignature.size() + kLengthBytes, '\0');
  if (!file.read(start.data(), start.size()) || !start.starts_with(kTranscriptSignature)) {
    return Result::Failure(PathText(path) + " is no transcript.");
  }
  std::string compressed;
  for (std::size_t size = 1 << 15; size <= kMaxXmlSize; size *= 4) {
    const std::size_t before = compressed.size();
    compressed.resize(size);
    file.read(compressed.data() + before, size - before);
    compressed.resize(before + file.gcount());

    xml = InflateStart(compressed, size);
    const std::size_t body = xml.find("<body");
    if (body != std::string::npos) {
      xml.replace(body, std::string::npos, "</QuorvexDoc>");
      return Result::Ok();
    }
    if (xml.size() < size) break;
  }
  return xml.ends_with("</QuorvexDoc>") ? Result::Ok() : Damaged();
}

/// Reads a peer's header into `data`, which keeps what the peer doesn't send.
bool ReadPeerHeader(std::string_view xml, TranscriptData& data) {
  std::string text(xml.substr(0, kMaxPeerHeader));
  const Result read = ReadTranscriptXml(text, data);
  if (!read) WriteLog("A peer's document header could not be read: " + read.reason());
  return static_cast<bool>(read);
}

/// Takes over what a peer has a say in.
void LoadPeerHeader(CEngDoc& document, TranscriptData data) {
  const TranscriptData own = TakeHeaderSnapshot(document);
  // Dictionaries that a peer names would be opened or created here, at paths of its choice.
  data.header.dictionaries = own.header.dictionaries;
  // Only the side that records knows where words are in the recording.
  if (!document.IsSessionGuest()) data.header.time_positions = own.header.time_positions;
  // The information belongs to this copy of the transcript. Only the versions are taken from the
  // peer.
  std::map<DocInfoKey, std::u16string> info = own.info;
  for (const DocInfoKey key : {DocInfoKey::kVersion, DocInfoKey::kCreateVersion}) {
    info[key] = data.info[key];
  }
  data.info = std::move(info);
  data.audio_blocks = own.audio_blocks;
  data.edit_paragraph = own.edit_paragraph;
  data.edit_index = own.edit_index;
  data.paragraphs.clear();
  LoadHeaderSnapshot(document, std::move(data));
}

}  // namespace

std::string CompressBlock(std::string_view xml) {
  std::string block;
  for (std::size_t i = 0; i < kLengthBytes; ++i) {
    block += static_cast<char>(xml.size() >> (8 * i));
  }
  return block + DeflateBytes(xml);
}

Result DecompressBlock(std::string_view block, std::string& xml) {
  if (block.size() <= kLengthBytes) return Damaged();
  // The length in front may be wrong, so only the real size counts.
  try {
    return InflateBytes(block.substr(kLengthBytes), kMaxXmlSize, xml) ? Result::Ok() : Damaged();
  } catch (const std::bad_alloc&) {
    return Result::Failure(kTooLargeToLoad);
  }
}

Result ReadTranscript(std::string_view file, TranscriptData& data) {
  if (!file.starts_with(kTranscriptSignature)) return Damaged();
  std::string xml;
  const Result read = DecompressBlock(file.substr(kTranscriptSignature.size()), xml);
  return read ? ReadTranscriptXml(xml, data) : read;
}

Result ReadTranscriptHeader(const std::filesystem::path& path, TranscriptData& data) {
  std::string xml;
  const Result read = ReadXmlOfHeader(path, xml);
  return read ? ReadTranscriptXml(xml, data) : read;
}

Result ReadTranscriptInfo(const std::filesystem::path& path, TranscriptData& data) {
  std::string xml;
  const Result read = ReadXmlOfHeader(path, xml);
  return read ? ReadTranscriptXmlRoot(xml, data) : read;
}

std::optional<std::u16string> ReadCreation(const std::filesystem::path& path) {
  TranscriptData data;
  if (!ReadTranscriptInfo(path, data)) return {};
  return data.info[DocInfoKey::kDateTime];
}

std::string GetHeaderXml(const CEngDoc& document) {
  return WriteTranscriptXml(TakeHeaderSnapshot(document), XmlKind::kHeaderForPeers);
}

void SetHeaderXml(CEngDoc& document, std::string_view xml) {
  TranscriptData data = TakeHeaderSnapshot(document);
  if (ReadPeerHeader(xml, data)) LoadPeerHeader(document, std::move(data));
}

std::vector<std::u16string> MergeHeaderXml(CEngDoc& document, std::string_view base,
                                           std::string_view xml) {
  TranscriptData data = TakeHeaderSnapshot(document);
  TranscriptData before = data;
  TranscriptData theirs = data;
  if (!ReadPeerHeader(base, before) || !ReadPeerHeader(xml, theirs)) return {u""};
  std::vector<std::u16string> refused = MergeHeader(before, theirs, data, Precedence::kOwn);
  LoadPeerHeader(document, std::move(data));
  return refused;
}

void RebaseHeaderXml(CEngDoc& document, std::string_view base, std::string_view xml) {
  const TranscriptData own = TakeHeaderSnapshot(document);
  TranscriptData before = own;
  TranscriptData data = own;
  if (!ReadPeerHeader(base, before) || !ReadPeerHeader(xml, data)) return;
  MergeHeader(before, own, data, Precedence::kTheirs);
  LoadPeerHeader(document, std::move(data));
  RenumberNewLabels(document, own.header.labels, before.header.labels.size());
}

std::string GetEntriesXml(const CEngDoc& document, std::size_t from) {
  TranscriptData data;
  if (from == 0) {
    const TranscriptData all = TakeSnapshot(document);
    data.entries = FindUsed(all.entries, all.paragraphs);
  } else {
    data.entries = GetSourceEntries(document);
    const std::size_t known = std::min(from, data.entries.size());
    data.entries.erase(data.entries.begin(), data.entries.begin() + known);
  }
  data.info[DocInfoKey::kWrittenOnAir] = document.GetInfoString(DocInfoKey::kWrittenOnAir);
  return WriteTranscriptXml(data, XmlKind::kChanges);
}

void AddEntriesXml(CEngDoc& document, std::string_view xml) {
  constexpr std::size_t kMostEntries = 100'000;
  TranscriptData data;
  std::string text(xml.substr(0, kMaxPeerHeader));
  SourceEntries& entries = document.Get<SourceEntries>();
  if (!ReadTranscriptXml(text, data)) return;
  if (entries.all().size() + data.entries.size() <= kMostEntries) entries.Add(data.entries);
  const auto on_air = data.info.find(DocInfoKey::kWrittenOnAir);
  const bool is_told = document.IsSessionGuest() && on_air != data.info.end();
  if (is_told) document.SetInfoString(on_air->first, on_air->second);
}

}  // namespace quorvex
