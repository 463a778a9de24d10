#include "session/transcript/own_work.h"

#include <algorithm>

#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/eng_doc.h"
#include "document/files/saving_job.h"
#include "document/files/transcript_file.h"
#include "layout/pages/running_paragraphs.h"
#include "session/shared/shared_session.h"
#include "settings/user_set.h"
#include "string_ids/session.h"

namespace quorvex {

using namespace session_word;

namespace {

constexpr std::string_view kCopiesSection = "Shared copies";
constexpr Color kRed = Rgb(192, 0, 0);

std::string GetKey(const CEngDoc& document) {
  return std::to_string(HashBytes(WholePath(document.GetPath()).native()));
}

std::string GetDigest(const CEngDoc& document) {
  std::u16string text;
  for (const CParagraph* each = &document.GetFirstParagraph(); each; each = each->Next()) {
    text += IntToWideText(each->GetFormat()) + u' ' + IntToWideText(each->GetLabel()) + u' ' +
            each->GetPlainText() + u'\n';
  }
  return std::to_string(FileDigest(WideToUtf8(text)));
}

std::u16string DescribePlace(CEngDoc& document, const EditOutbox::Edit& edit) {
  if (edit.paragraph == 0) return u"the document's speakers or settings";
  CParagraph* const paragraph = document.GetParagraphById(edit.paragraph);
  if (!paragraph) return u"a paragraph that is gone";
  const int index = std::clamp(NumberIn(edit.message, kPosition), 0, paragraph->GetTextLength());
  return CiteLine(CDocHandle(document, *paragraph, index));
}

}  // namespace

void TellOfRefusedEdits(const SharedSession& session, CEngDoc& document,
                        const std::vector<EditOutbox::Edit>& refused) {
  SharingHost& host = session.service().host();
  std::vector<std::pair<std::u16string, std::u16string>> texts_by_place;
  for (const EditOutbox::Edit& edit : refused) {
    if (TextIn(edit.message, kType) == u"entry") {
      const std::u16string& text = TextIn(edit.message, kNewData);
      host.ShowServerMessage(text, u"Not in the host's dictionary", kRed);
      host.ShowNotice(str::kEntryNotTaken, text);
      continue;
    }
    // A word that is typed letter by letter makes many edits, and the last one has all of its text.
    std::u16string place = DescribePlace(document, edit);
    const bool is_same_place = !texts_by_place.empty() && texts_by_place.back().first == place;
    if (is_same_place && (edit.paragraph != 0 || texts_by_place.back().second == edit.text)) {
      texts_by_place.pop_back();
    }
    texts_by_place.emplace_back(std::move(place), edit.text);
  }
  if (texts_by_place.empty()) return;
  for (const auto& [place, text] : texts_by_place) {
    host.ShowServerMessage(text.empty() ? place : place + u": " + text, u"Taken back", kRed);
  }
  WriteLog("Session: the host has not taken an edit");
  const std::size_t more = texts_by_place.size() - 1;
  host.ShowNotice(
      str::kEditTakenBack,
      texts_by_place.front().first + (more ? u" and " + IntToWideText(more) + u" more" : u""));
}

void RememberAsHostsText(const CEngDoc& document) {
  if (document.GetPath().empty()) return;
  // When this fails, KeepOwnText later keeps a copy that nobody needs.
  static_cast<void>(
      GetUserSet().profile.WriteText(kCopiesSection, GetKey(document), GetDigest(document)));
}

bool IsHostsText(const CEngDoc& document) {
  return GetUserSet().profile.ReadText(kCopiesSection, GetKey(document)) == GetDigest(document);
}

bool KeepOwnText(const SharedSession& session, const CEngDoc& document, bool is_on_its_way) {
  if (document.GetPath().empty()) return true;
  const std::filesystem::path copy = FindNameBeside(document.GetPath(), "before joining");
  const Result written = SavingJob(TakeSnapshot(document)).WriteTo(copy).file;
  const std::string told = written ? copy.filename().string() : NameFromText(written.reason());
  const std::u16string extra = Utf8ToWide(told);
  if (written) session.service().Report(u"Your own text has been kept as " + extra);
  const int kept = is_on_its_way ? str::kOwnEditsGoOn : str::kOwnTextKept;
  session.service().host().ShowNotice(written ? kept : str::kOwnTextNotKept, extra);
  return static_cast<bool>(written);
}

}  // namespace quorvex
