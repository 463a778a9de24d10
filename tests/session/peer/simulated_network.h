#pragma once

#include <chrono>
#include <deque>
#include <list>
#include <random>
#include <string>
#include <vector>

#include "document/eng_doc.h"
#include "session/peer/session_hub.h"
#include "session/shared/shared_session.h"
#include "support/fake_clock.h"

namespace quorvex {

/// One running program, as far as sharing sessions goes.
class Station : public SharingHost {
 public:
  explicit Station(const CUserSet& user) : service(std::make_shared<SessionService>(user, *this)) {}
  ~Station() override { service->Stop(); }

  /// Shares the document as host of the session "job". `Join` joins the same session as a guest.
  SharedSession& Share(CEngDoc& document, const std::u16string& password = {});
  SharedSession& Join(CEngDoc& document, const std::u16string& password = {});

  const std::shared_ptr<SessionService> service;
  std::vector<std::string> lines;
  std::vector<std::pair<int, std::string>> notices;
  int closed_transcripts = 0;
  CDixDoc* main_dictionary = nullptr;
  CDixDoc* job_dictionary = nullptr;
  std::string recording;
  std::map<int, std::string> audio_blocks;

 private:
  void ShowServerMessage(const std::u16string& text, const std::u16string& from, Color) override;
  void ShowNotice(int id, const std::u16string& extra) override;
  void CloseTranscriptSoon(CEngDoc&) override { ++closed_transcripts; }
  CDixDoc* GetMainDictionary() override { return main_dictionary; }
  CDixDoc* GetJobDictionary(CEngDoc&) override { return job_dictionary; }
  std::string ReadAudioBlock(CEngDoc&, int) override { return recording; }
  void StoreAudioBlock(CEngDoc&, std::string_view bytes, int block) override {
    audio_blocks[block] = bytes;
  }
};

/// Stations around a SessionHub, in simulated time. Messages on one connection keep their order.
class SimulatedNetwork {
 public:
  explicit SimulatedNetwork(FakeClock& clock) : clock_(clock) {}

  /// Adds a station that is connected.
  Station& Add(const CUserSet& user);
  void Run(std::chrono::milliseconds time);
  /// Cuts a station's connection. Messages on their way are lost, and the station is back after two
  /// seconds.
  void Cut(const Station& station);
  void RestartServer();
  /// Sends a reply to the station as if it came from the server.
  void Tell(const Station& station, const std::string& reply);

  SessionHub hub;
  std::chrono::milliseconds longest_delay{0};

 private:
  using Time = std::chrono::steady_clock::time_point;
  using Wire = std::deque<std::pair<Time, std::string>>;
  struct Line {
    explicit Line(const CUserSet& user) : station(user) {}

    Station station;
    int client = 0;  ///< 0 while the connection is cut
    Time back;
    Wire up;
    Wire down;
  };

  Line& LineOf(const Station& station);
  void Put(Wire& wire, std::string text);
  void Carry(Line& line);

  FakeClock& clock_;
  std::list<Line> lines_;
  std::minstd_rand random_;
};

}  // namespace quorvex
