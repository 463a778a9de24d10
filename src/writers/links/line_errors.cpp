#include "writers/links/line_errors.h"

#include <linux/serial.h>
#include <sys/ioctl.h>

namespace quorvex {

bool LineErrors::Read(int descriptor, LineErrors& errors) {
  serial_icounter_struct counts{};
  if (ioctl(descriptor, TIOCGICOUNT, &counts) != 0) return false;
  errors = {counts.brk, counts.frame, counts.overrun, counts.buf_overrun, counts.parity};
  return true;
}

std::string DescribeNewErrors(const LineErrors& before, const LineErrors& now) {
  const struct {
    int LineErrors::*count;
    const char* text;
  } kinds[] = {
      {&LineErrors::breaks, "The hardware detected a break condition. (CE_BREAK);"},
      {&LineErrors::framing, "The hardware detected a framing error. (CE_FRAME);"},
      {&LineErrors::overruns,
       "A character-buffer overrun has occurred. The next character is lost. (CE_OVERRUN);"},
      {&LineErrors::full_buffers,
       "An input buffer overflow has occurred. There is either no room in the input buffer, or a "
       "character was received after the end-of-file (EOF) character. (CE_RXOVER);"},
      {&LineErrors::parity, ".The hardware detected a parity error. (CE_RXPARITY);"},
  };
  std::string text;
  for (const auto& kind : kinds) {
    if (now.*kind.count > before.*kind.count) text += std::string("\r\n") + kind.text;
  }
  return text;
}

}  // namespace quorvex
