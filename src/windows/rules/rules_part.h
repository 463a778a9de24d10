#pragma once

namespace quorvex {

class CMainFrame;

/// Adds the editor of the rule lists, and the choice of a prefix or suffix.
void AddRulesPart(CMainFrame& frame);

}  // namespace quorvex
