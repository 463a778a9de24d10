#pragma once

namespace quorvex {

class CMainFrame;

/// Adds steno machines and their ports.
void AddWritersPart(CMainFrame& frame);

}  // namespace quorvex
