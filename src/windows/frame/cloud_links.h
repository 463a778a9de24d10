#pragma once

#include "session/cloud/file_service_client.h"

class QWidget;

namespace quorvex {

/// Lets a client of the cloud file service ask for its login above `parent`, and show what the
/// server says in the main window.
FileServiceLinks MakeFileServiceLinks(QWidget* parent);

}  // namespace quorvex
