#include "app/main_frame_part.h"

#include <utility>
#include <vector>

namespace quorvex {
namespace {

std::vector<std::function<void(CMainFrame&)>>& Parts() {
  static std::vector<std::function<void(CMainFrame&)>> parts;
  return parts;
}

}  // namespace

MainFramePart::MainFramePart(std::function<void(CMainFrame&)> add) {
  Parts().push_back(std::move(add));
}

void MainFramePart::AddAll(CMainFrame& frame) {
  for (const auto& add : Parts()) add(frame);
}

}  // namespace quorvex
