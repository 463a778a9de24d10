#pragma once

#include <cstdio>
#include <string>

#include "document/document_registry.h"
#include "settings/user_set.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"

namespace quorvex {

/// A user with folders and open documents of their own.
struct Desk {
  /// The output of a shell command that runs in the folder.
  std::string Shell(const std::string& command) const {
    std::FILE* pipe = popen(("cd '" + folder.path().string() + "' && " + command).c_str(), "r");
    std::string printed;
    for (int c; (c = std::fgetc(pipe)) != EOF;) printed += static_cast<char>(c);
    pclose(pipe);
    return printed;
  }

  TempFolder folder;
  ScriptedPrompts prompts;
  CUserSet user{{folder / "program", folder / "docs", folder / "desktop", {}}};
  UserSetReplacement use_user{user};
  DocumentRegistry registry;
  DocumentRegistry::Replacement use_registry{registry};
};

}  // namespace quorvex
