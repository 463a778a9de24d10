#pragma once

#include "session/cloud/file_service_client.h"

class QWidget;

namespace quorvex {

/// The functions by which a client of the cloud file service asks for its login, in a dialog above
/// `parent`, and shows the server's messages in the main window.
FileServiceLinks MakeFileServiceLinks(QWidget* parent);

}  // namespace quorvex
