#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace quorvex {

/// What the user set for one realtime output.
struct OutputSettings {
  std::int32_t output_type = 0;
  std::int32_t connection_type = 0;  ///< 0 COM, 1 file, 2 TCP/IP, 3 session, from 4 on a modem line
  std::int32_t port = 1;
  std::int32_t baud_rate = 38400;
  std::string address;
  std::int32_t apply_edits = 1;
  std::int32_t all_caps = 0;
  std::int32_t allow_backspaces = 1;
  std::int32_t double_send = 0;
  std::int32_t uniform_boxes = 0;
  std::int32_t force_margins = 0;
  std::int32_t attribute = 0;
  std::int32_t foreground = 0;
  std::int32_t background = 7;
  std::int32_t timeout_to_blank = 0;
  std::int32_t wait_time_to_blank = 0;
  std::int32_t flush_word_delay = 0;
  std::int32_t indentation = 0;
  std::int32_t left_margin = 0;
  std::int32_t right_margin = 32;
  std::int32_t maximum_wpm = 0;
  std::int32_t starting_row = 13;
  std::int32_t total_rows = 3;
  std::int32_t encoder = 0;
  std::int32_t auto_block = 1;
  std::int32_t mode = 0;
  std::int32_t hangup_mode = 0;
  std::int32_t caption_mode = 2;
  std::int32_t pre_send = 0;
  std::int32_t parity = 0;
  std::int32_t data_bits = 8;
  std::int32_t stop_bits = 1;
  std::string caption_channel = "CC1";
  std::string header;  ///< text to begin with, or a web address, perhaps with a secret key
  std::int32_t auto_dial = 1;
  std::int32_t device_id = -1;
  std::int32_t mode_reiteration = 1;
  std::int32_t max_rows = 15;
  std::int32_t audio = 0;
  std::int32_t deny_saving = 0;
  std::string login_name;
  std::string login_password;

  std::int32_t semi_transparent = 0;  ///< not stored, so it ends with the program

  /// Reads the fields that the line has; the other members keep their values.
  void ReadText(std::string_view line);
  /// The stored form: all 42 fields with commas between them. A comma inside a text is stored as
  /// the byte 0x7F.
  std::string ToText() const;

  bool operator==(const OutputSettings&) const = default;
};

}  // namespace quorvex
