#pragma once

#include <QObject>
#include <QTimer>
#include <filesystem>
#include <functional>
#include <memory>
#include <set>
#include <vector>

#include "session/shared/session_service.h"
#include "windows/frame/notices.h"

namespace quorvex {

class CConnectionDlg;
class CMainFrame;
class CSessionDlg;

/// The session service in the program: shows what it has to say, and gives it what it needs of
/// dictionaries and audio.
class ProgramSessions : public QObject, private SharingHost {
 public:
  explicit ProgramSessions(CMainFrame& frame);
  ~ProgramSessions() override;

  CMainFrame& frame() const { return frame_; }
  const std::shared_ptr<SessionService>& service() const { return service_; }
  CConnectionDlg& window() const;

  /// Connects to the server that the profile names, if it names one.
  void Start();
  void Stop();

  /// Lets the user name a session that is to be created. False when that was cancelled.
  bool EditSession(SharedSession& session);
  /// Runs it when no message is being handled and the pump is between its turns.
  void Later(std::function<void()> task);
  /// Notes that the file was made only to join a session: it goes again if the user is turned away
  /// before it has got any text.
  void NoteAsMadeForJoining(const std::filesystem::path& transcript);
  /// For the status bar: the sessions that nothing gets through to.
  QString DescribeTrouble() const;

  /// In a box that holds nothing up.
  void ShowNotice(int id, const std::u16string& extra) override;

 private:
  // SharingHost
  void ShowServerMessage(const std::u16string& text, const std::u16string& from,
                         Color color) override;
  void OnSessionAdded(SharedSession& session) override;
  void OnSessionConfirmed(SharedSession& session) override;
  void OnSessionClosed(SharedSession& session) override;
  void OnUsersChanged() override;
  void OnNameChecked(const std::u16string& name, bool is_free) override;
  void CloseTranscriptSoon(CEngDoc& document) override;
  CDixDoc* GetMainDictionary() override;
  CDixDoc* GetJobDictionary(CEngDoc& document) override;
  void OnEntryOffered() override;
  CDixDoc* GetTranslationDictionary(CEngDoc& document) override;
  std::string ReadAudioBlock(CEngDoc& document, int block) override;
  void StoreAudioBlock(CEngDoc& document, std::string_view bytes, int block) override;

  void ShowUsers();
  void ShowWindow();
  void RemoveUnusedCopy(const std::filesystem::path& path);

  CMainFrame& frame_;
  Notices notices_;
  const std::shared_ptr<SessionService> service_;
  std::vector<CSessionDlg*> asking_;  ///< an output's and a transcript's may be open at once
  std::set<std::filesystem::path> made_for_joining_;
  QTimer users_due_;
};

}  // namespace quorvex
