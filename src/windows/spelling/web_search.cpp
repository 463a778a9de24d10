#include "windows/spelling/web_search.h"

#include <QCoreApplication>
#include <QPointer>
#include <QThreadPool>
#include <algorithm>

#include "core/net/http.h"
#include "core/prompts.h"
#include "document/document_registry.h"
#include "document/job/marks_of_strokes.h"
#include "document/model/redaction.h"
#include "settings/user_set.h"
#include "spelling/alternatives.h"
#include "string_ids/spelling.h"
#include "windows/frame/open_url.h"
#include "windows/kit/qt_text.h"

namespace quorvex {
namespace {

constexpr std::chrono::seconds kPatience{3};

void OpenSearch(decltype(WebSearchAddress) make_address, std::u16string_view text) {
  const std::string site = GetUserSet().GetWebSearchSite();
  if (site.empty()) {
    ShowAlert(str::kNoWebSearchSite);
  } else {
    OpenUrl(Utf8ToQt(make_address(site, text)),
            [site] { ShowAlert(str::kWebSearchFailed, Buttons::kOk, site); });
  }
}

/// Whether an open transcript has words that aren't for everybody: redacted ones, or such as were
/// said off the record.
bool HidesAnyTranscript() {
  return std::ranges::any_of(DocumentRegistry::Get().transcripts.all(), [](const auto& transcript) {
    CDocHandle end(*transcript);
    end.MoveToDocumentEnd();
    return HidesAnything(*transcript) || HoldsTextOffAir(CDocHandle(*transcript), end);
  });
}

}  // namespace

void SearchWeb(std::u16string_view text) { OpenSearch(WebSearchAddress, text); }
void SearchWebForDefinition(std::u16string_view word) { OpenSearch(WebDefinitionAddress, word); }

void AskWebForSpellings(std::u16string_view word, QObject& asker,
                        std::function<void(const std::vector<std::string>&)> take) {
  const std::string site = GetUserSet().GetWebSearchSite();
  if (site.empty() || HidesAnyTranscript()) return;
  const HttpRequest request{.url = WebSuggestionsAddress(site, word), .time_limit = kPatience};
  const auto answer = [alive = QPointer(&asker), take](const HttpReply& reply) {
    if (alive && reply.Ok()) take(ReadWebSuggestions(reply.body));
  };
  QThreadPool::globalInstance()->start([request, answer] {
    const HttpReply reply = SendHttp(request);
    QMetaObject::invokeMethod(qApp, [answer, reply] { answer(reply); });
  });
}

}  // namespace quorvex
