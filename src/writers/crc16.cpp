#include "writers/crc16.h"

#include <boost/crc.hpp>

namespace quorvex {

std::uint16_t Crc16(std::string_view bytes) {
  boost::crc_16_type crc;
  crc.process_bytes(bytes.data(), bytes.size());
  return crc.checksum();
}

}  // namespace quorvex
