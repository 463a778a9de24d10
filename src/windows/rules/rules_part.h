#pragma once

namespace quorvex {

class CMainFrame;

/// The editor of the rule lists, and the choice of a prefix or suffix.
void AddRulesPart(CMainFrame& frame);

}  // namespace quorvex
