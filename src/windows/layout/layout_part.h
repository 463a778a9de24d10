#pragma once

namespace quorvex {

class CMainFrame;

/// Adds the command "Create ASCII".
void AddLayoutPart(CMainFrame& frame);

}  // namespace quorvex
