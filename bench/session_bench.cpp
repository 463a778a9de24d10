// Measures shared sessions through a real TLS server on this computer. Each station pumps when the
// program would.

#include <semaphore>

#include <benchmark/benchmark.h>

#include "document/eng_doc.h"
#include "session/peer/hub_server.h"
#include "session/shared/shared_session.h"
#include "settings/user_set.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

/// The stations of a session. The first one is the host.
class Stations {
 public:
  Stations(int count, int paragraphs) {
    ParagraphContent paragraph;
    paragraph.text = u"And where were you on the evening of the fourth of March, if you remember?";
    paragraph.units.resize(18);
    for (int i = 0; i < count; ++i) {
      services_.push_back(std::make_shared<SessionService>(GetUserSet(), nobody_));
      services_[i]->connection().Start(
          {.server = "localhost:" + std::to_string(server_.port()), .certificate = certificate_},
          [arrived = arrived_] { arrived->release(); });
      PumpUntil([&] { return services_[i]->IsConnected(); });
      documents.push_back(std::make_unique<CEngDoc>());
    }
    documents[0]->SetParagraphs(std::vector(paragraphs, paragraph));
    SharedSession& session = documents[0]->companions().Add<SharedSession>(services_[0]);
    session.SetName(u"job");
    session.Create(documents[0].get());
    PumpUntil([&] { return session.IsOnline(); });
  }

  void Join() {
    for (std::size_t i = 1; i < documents.size(); ++i) {
      documents[i]->companions().Add<SharedSession>(services_[i]).Join(u"job", documents[i].get());
    }
    CatchUp();
  }

  /// Waits until all stations have the same text. Paragraphs arrive in order, so comparing the last
  /// one is enough.
  void CatchUp() {
    PumpUntil([&] {
      return std::ranges::all_of(documents, [&](const auto& each) {
        return each->GetLastParagraph().GetText() == documents[0]->GetLastParagraph().GetText();
      });
    });
  }

 private:
  void PumpUntil(const std::function<bool()>& is_done) {
    for (;;) {
      while (arrived_->try_acquire()) continue;
      for (const auto& service : services_) service->Pump();
      if (is_done()) return;
      static_cast<void>(arrived_->try_acquire_for(10ms));
    }
  }

  TempFolder folder_;
  const std::filesystem::path certificate_ = MakeCertificate(folder_ / "server", "localhost");
  HubServer server_{certificate_};
  SharingHost nobody_;
  const std::shared_ptr<std::counting_semaphore<>> arrived_ =
      std::make_shared<std::counting_semaphore<>>(0);
  std::vector<std::shared_ptr<SessionService>> services_;

 public:
  std::vector<std::unique_ptr<CEngDoc>> documents;
};

/// A guest joins a session. Should take 3 s for the 3,000 paragraphs of a day, and 10 s for 10,000.
void Join(benchmark::State& state) {
  std::optional<Stations> stations;
  for (auto _ : state) {
    state.PauseTiming();
    stations.emplace(2, static_cast<int>(state.range(0)));
    state.ResumeTiming();
    stations->Join();
  }
}
BENCHMARK(Join)->Arg(3000)->Arg(10'000)->Iterations(1)->UseRealTime()->Unit(
    benchmark::kMillisecond);

/// Makes a number of edits at once and waits until four guests have them. Should take 50 ms for
/// one, and reach 2,000 edits a second.
void HostToGuests(benchmark::State& state) {
  Stations stations(5, 100);
  stations.Join();
  CEngDoc& document = *stations.documents[0];
  const CDocHandle end(document, document.GetLastParagraph());
  for (auto _ : state) {
    for (int i = 0; i < state.range(0); ++i) {
      end.GetParagraph().InsertText(u"a", end.GetParagraphLength());
      document.GetSendingSession()->SendParagraphChange(end);
    }
    stations.CatchUp();
  }
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(HostToGuests)
    ->Arg(1)
    ->Arg(100)
    ->Iterations(20)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex
