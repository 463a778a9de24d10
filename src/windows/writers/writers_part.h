#pragma once

namespace quorvex {

class CMainFrame;

/// Steno machines and their ports.
void AddWritersPart(CMainFrame& frame);

}  // namespace quorvex
