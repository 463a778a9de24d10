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

/// Connects the session service to the program: shows its messages, and gives it access to
/// dictionaries and audio.
class ProgramSessions : public QObject, private SharingHost {
 public:
  explicit ProgramSessions(CMainFrame& frame);
  ~ProgramSessions() override;

  CMainFrame& frame() const { return frame_; }
  const std::shared_ptr<SessionService>& service() const { return service_; }
  CConnectionDlg& window() const;

  /// Connects to the server named in the profile, if there is one.
  void Start();
  void Stop();

  /// Lets the user name a session that is about to be created. False when cancelled.
  bool EditSession(SharedSession& session);
  /// Runs the task when no message is being handled and the pump isn't in a turn.
  void Later(std::function<void()> task);
  /// Remembers that this file was made only to join a session. If the user is turned away before it
  /// has any text, the file is deleted.
  void NoteAsMadeForJoining(const std::filesystem::path& transcript);
  /// What the status bar says about sessions that no data gets through to.
  QString DescribeTrouble() const;

  /// Shows a notice in a box that doesn't interrupt the user.
  void ShowNotice(int id, const std::u16string& extra) override;

 private:
  // From SharingHost:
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
  void TellWhoWaits(const CEngDoc* document);
  void RemoveUnusedCopy(const std::filesystem::path& path);

  CMainFrame& frame_;
  Notices notices_;
  const std::shared_ptr<SessionService> service_;
  /// Open dialogs; an output and a transcript may each have one.
  std::vector<CSessionDlg*> asking_;
  std::set<std::filesystem::path> made_for_joining_;
  std::u16string hosted_;  ///< the session that a crash would leave without its host
  QTimer users_due_;
};

}  // namespace quorvex
