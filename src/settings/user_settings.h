#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "core/numbers/number_rules.h"
#include "core/steno/steno.h"
#include "settings/files/password_hash.h"
#include "settings/keys/key_tables.h"
#include "settings/rules/rule_lists.h"
#include "settings/shared_value.h"
#include "settings/values/ascii_options.h"
#include "settings/values/color_scheme.h"
#include "settings/values/delivery_task.h"
#include "settings/values/font_entry.h"
#include "settings/values/output_settings.h"
#include "settings/values/page_layout.h"
#include "settings/values/paragraph_format.h"
#include "settings/values/print_settings.h"
#include "settings/values/speaker_entry.h"
#include "settings/values/window_places.h"

namespace quorvex {

// Everything a user can set. Members are named after their keys in the user file (AutoBrief is
// auto_brief); settings_table.cpp ties the two together. The values given here are those of a user
// whose file lacks the key. What is longer than a line (lists, paragraph formats, number words)
// comes from resources/default.ini: see DefaultSettings.

/// A run of strokes, six bytes each, in the keyboard layout `writer_language`.
using StrokeRun = std::string;

struct GeneralSettings {
  std::string user_name;
  PasswordHash password;
  std::string main_dictionary;  ///< a file name in the folder DIXMAIN
  std::string spell_def = "English-Defs.esd";
  std::string spell_main = "English-Large.esp";
  std::string spell_user;    ///< when the file lacks it: main_dictionary with ".esp"
  std::string grammar_data;  ///< when the file lacks it: WORDPART.DAT in the program folder
  bool journal = false;
  SharedValue<bool> port_log = false;
  std::string last_job;
  std::string trellis_url;
  std::string trellis_email;
  std::string trellis_password;
};

struct DocumentSettings {
  int doc_units = 0;  ///< 0 centimetres, 1 inches
  PageLayout page_layout;
  std::vector<FontEntry> doc_fonts;
  std::vector<std::u16string> pgh_labels;
  std::vector<PghFormatData> pgh_formats;
  int default_pgh = 0;
  int prt_cmd_marg = 7488;                ///< twips
  std::string word_wrap_chars = " \x11";  ///< a line may break after these
  int hour_range = 1;                     ///< 0 12 hours, 1 24 hours, 2 12 hours without a.m./p.m.
  int bold_weight = 700;
  int super_size = 70;
  int super_vert = 100;
  int sub_size = 70;
  int sub_vert = -100;

  // By-lines: SQ stands for a speaker before a question, QS for a question before a speaker.
  std::string sq_by_template = "BY {C:";
  int sq_by_pgh = kByLineSQFormat;
  bool sq_by_use_q = false;
  bool sq_same_page = false;
  std::string qs_by_template = "Q     (By {M:) ";
  int qs_by_pgh = kByLineQSFormat;
  bool qs_by_use_q = true;
  bool qs_same_page = false;
  bool answer_by = false;

  PrintSettings print = PrintSettings::OfNewUser();
  PdfOptions pdf;
  int ascii_copies = 1;
  std::vector<AsciiOptions> ascii_styles;
  std::vector<DeliveryTask> tasks;
  std::vector<std::int16_t> time_keeper_pghs;
  std::string speech_export_pghs;  ///< formats that go out in spoken form: "1,2,3"
};

/// A channel of the audio recorder.
struct AudioChannel {
  std::string format;  ///< the codec's description in hexadecimal; empty: plain 11,025 Hz, 8 bits
  int device = -1;     ///< -1: the default one

  bool operator==(const AudioChannel&) const = default;
};

struct TranslationSettings {
  int language = 9;  ///< 7 German, 9 English, 10 Spanish, 12 French, 16 Italian
  bool tie_related_items = true;
  bool answer_to_witness = false;
  std::string answer_to = "THE WITNESS";
  std::string untran_borders;  ///< left and right border, one character each
  bool sup_untran = false;
  bool steno_phonetic = false;
  int phonetic_type = 0;  ///< 0 basic, 1 intelligent
  bool auto_by = false;
  bool quote_tuck = false;
  bool pre_suf_untrans = false;
  bool first_conflict = false;
  bool kill_double_pgh = false;
  bool num_bar_untrans = false;
  std::string non_cap = "a,an,and,the,for,by,with,to,of,from,vs,in";
  bool fix_miss = true;
  StrokeRun drag_keys = EncodeStenoText(kStandardLayout, "STKPWHRAOEUFRPBLGTS");
  StrokeRun drop_keys;
  bool adjust_grammar = true;
  std::string init_block;
  std::string final_block;
  bool quick_tran = false;
  bool real_time = false;
  std::string rt_name = "RT%m%d%y-%H%M";
  int split_pct = 0;
  bool show_stats = true;
  bool share_dix = false;
  bool make_edit_info = false;
  bool record_audio = false;

  int realtime_delay = 1500;  ///< milliseconds
  bool pending_tran = true;
  bool follow_realtime = false;
  bool stop_on_error = false;
  bool follow_hide = true;
  bool auto_rename = false;
  int div_interval = 0;
  bool div_overlap = true;
  int edit_word_buf = 0;
  bool edit_buf_wait = false;
  bool on_top = false;

  bool auto_brief = false;
  bool ab_suggest = true;
  bool ab_accept = false;
  bool ab_mark = false;
  bool ab_archive = false;
  bool ab_phonetic = false;
  bool ab_numbers = false;
  bool ab_use_qz = false;
  bool ab_pop = false;
  bool ab_info = true;
  int ab_min_keys = 2;
  int ab_min_rem_savings = 2;
  int ab_reminders = 3;
  int ab_requests = 3;
  int ab_suggestions = 3;
  int ab_width = 0;
  int min_brief_occ = 2;
  int max_brief_words = 2;
  int brief_x = 5;
  int brief_y = 5;
  FontEntry brief_wnd_font = FontFromText("Arial/-13/0");

  bool tran_ardelis = false;
  int vq_weight = 5;
  bool vq_untran = false;
  int mis_weight = 3500;
  int pho_weight = 60000;

  int current_writer = 3;
  SharedValue<LayoutId> writer_language = kStandardLayout;
  int writer_rt_device = 0;
  int writer_rd_device = 3;
  int writer_port = 0;  ///< 0 is COM1
  int writer_baud = 9600;
  int writer_parity = 0;
  int writer_databits = 8;
  int writer_stopbits = 1;
  int stentura_mem = 0;  ///< bytes for the writer's own dictionary; 0: as much as is usual
  std::string writer_input_address;
  std::string writer_input_port;
  bool start_stroke = true;
  bool open_read_notes = false;
  std::array<SharedValue<int>, StenoKeys::kBits> steno_bit;  ///< filled by the constructor
  SharedValue<bool> ext_num_bar = false;
  StrokeRun delete_stroke = EncodeStenoText(kStandardLayout, "*");
  StrokeRun automark_stroke;
  StrokeRun partition_stroke;
  StrokeRun keymode_stroke;
  StrokeRun correctionmode_stroke;
  StrokeRun spellmode_stroke;
  StrokeRun stitchmode_stroke;
  bool spell_mode_cap = true;
  bool stitch_mode_cap = true;
  std::string mark_tran = "(Mark)";
  std::string phone_list = "Phone.phb";

  std::vector<OutputSettings> outputs;
  std::string cc_pass1 = "^C^A7 C1^M";
  std::string cc_pass3 = "^C^A7 C2^M";
  std::string cc_block1 = "^C^A3^M^C^A3^M";
  std::string cc_block3 = "^C^A3 F2^M^C^A3 F2^M";
  bool leave_scl_open = false;

  int sp_follow = 1;
  int sp_delete = 5;
  int sp_offset = 0;  ///< milliseconds
  bool auto_flush = true;
  bool defer = true;
  bool train_new = true;
  bool speech_dis_numbers = false;
  bool speech_dictation = false;
  bool speech_real_tc = false;  ///< when the file lacks it: whether its "SpeechVersion" is over 110
  bool speech_mic_on = true;

  std::vector<AudioChannel> audio_channels{{}};  ///< 1 to 8
  int auto_pause = 0;                            ///< minutes; 0: never
  bool auto_restart = true;
  int play_dev = 0;
  int play_channel = 1;  ///< 0: all
  bool auto_channel = false;
  int play_speed = 100;  ///< percent
  int volume_threshold = 0;
  bool play_on_exit = false;
  bool play_progress = false;

  TranslationSettings();
};

/// A dictionary that new jobs use.
struct DictionaryChoice {
  std::string name;
  bool use = true;

  bool operator==(const DictionaryChoice&) const = default;
};

enum GlobalDestination : int {
  kGlobalPrompt = 0,
  kGlobalMain = 1,
  kGlobalJob = 2,
  kGlobalTrash = 3,
  kGlobalLocal = 4,
  kGlobalBrowse = 5,
  kGlobalUser1 = 6,
};

struct FolderSort {
  int column = 0;
  bool forward = true;

  bool operator==(const FolderSort&) const = default;
};

struct EditSettings {
  std::vector<DictionaryChoice> dictionaries = std::vector<DictionaryChoice>(9);
  bool use_master_job = true;

  bool space_voo_doo = false;
  bool reverse_q_slash = false;
  bool move_punc_left = false;
  bool punc_toggle = true;
  bool autocap = true;
  bool edit_seat = false;
  int stitch_mode = 2;  ///< 0 "s-m-i-t-h", 1 "S-m-i-t-h", 2 "S-M-I-T-H"
  int autobackup = 10;  ///< minutes; 0: never
  bool auto_highlight = true;
  bool auto_spell = true;
  bool glob_wizard = true;
  bool make_conflicts = false;
  bool sp_auto_play = true;
  int wav_auto = 3;  ///< 0 nothing, 1 play, 2 stop, 3 both
  int global_dix = kGlobalMain;
  int global_dix_cap = kGlobalMain;  ///< when the file lacks it: global_dix
  bool insert_mode = false;
  bool scan_mode = false;
  std::string word_chars = "'-";  ///< besides letters and digits

  bool use_job_dic = true;
  bool read_along = false;
  int read_rate = 100;  ///< milliseconds
  bool show_spell_errors = true;
  bool spl_word = true;
  bool spl_punc = true;
  bool spl_dbl_word = true;
  bool spl_dbl_q = true;
  bool spl_dbl_a = true;
  bool spl_dbl_s = true;
  bool spl_non = false;

  std::vector<SpeakerEntry> speakers;
  std::vector<std::string> sp_groups;
  std::array<int, 4> sp_col{};
  bool sp_gen = true;
  bool sp_save = true;

  std::string last_find;
  int find_opt = -1;
  int find_pos = 1;
  std::string time_fmt = "%#c";
  int build_pos = 0;
  bool dix_sync = true;
  bool sug_miss = false;
  bool normalize = true;
  bool tag_endings = true;

  int file_sort_column = 0;
  bool file_sort_forward = true;
  std::map<std::string, FolderSort> folder_sort;  ///< by the folder's path
  int file_dlg_x = 0;
  int file_dlg_y = 0;
  int file_dialog_border = 0;
  WindowRect files;  ///< of the file manager
  int del_warn_level = 2;
  std::string zip_ext;
  std::string e_subject = "Files for delivery";
  std::string e_body = "The following files are attached to this e-mail:";
};

struct KeyboardSettings {
  bool letterkeys = true;  ///< whether letter_keys are in force
  bool plivane_numbers = true;
  std::vector<Accelerator> standard_keys;
  std::vector<Accelerator> letter_keys;
  std::vector<CMacro> macros;
};

struct DisplaySettings {
  ColorScheme scheme;
  FontEntry ui_font = FontFromText("Tahoma/-13/0");
  FontEntry steno_font = FontFromText("Courier new/-12/0");
  int steno_fold_size = 45;

  FontEntry dix_font = FontFromText("Arial/-13/0");
  std::array<int, 10> dx_col_wid{};
  std::array<int, 10> dx_col_ord{0, 1, 2, 3, 4, 5, 6, 7, 8, 9};
  std::string dix_date = "%c";
  bool dix_num = true;
  int dix_prt_col = 1;
  int dix_prt_steno = 1;
  bool dix_prt_num = false;
  bool dix_prt_comments = false;
  bool dix_prt_dates = false;

  bool status_bar = false;
  bool doc_tab = true;
  bool pgh_bar = false;
  bool ruler = false;
  bool steno_window = false;
  bool steno_window_dix = true;
  bool steno_window_tran = true;
  std::array<std::string, 6> tools;

  bool info_bar = true;
  int info_width = 250;
  int info_wave_height = 100;
  FontEntry info_font = FontFromText("Arial/-14/0");
  bool info_tran_stats = true;
  bool info_waveform = true;
  bool plivane = true;
  bool plivane_popup = false;
  bool plivane_hotkeys = true;
  int plivane_delay = 500;  ///< milliseconds
  int rt_cfg = 0x7F;

  FontEntry cart_font = FontFromText("Arial/-20/0");
  int cart_spacing = 100;
  bool cart_smooth = true;
  int cart_on_top = 1;

  bool session_public = true;
  std::array<Color, kColorCount> user_color;  ///< filled by the constructor

  WindowPlacement dix_window;
  WindowPlacement notes_window;
  WindowPlacement realtime_window;
  WindowPlacement transcript_window;
  WindowRect tutor;  ///< keyboard of the lessons
  std::map<int, DialogLayout> dialogs;
  std::vector<int> alerts;  ///< messages not to be shown again

  DisplaySettings();
};

/// How numbers are read and written, and when at all.
struct NumberSettings : NumberRules {
  bool use_number_rules = true;
  bool ignore_written_numbers = false;
  bool measure_digits = true;
  bool currency_comma = true;
  bool glue_num = true;
};

struct UserSettings {
  GeneralSettings general;
  DocumentSettings document;
  TranslationSettings translation;
  EditSettings edit;
  KeyboardSettings keyboard;
  DisplaySettings display;
  NumberSettings numbers;
  RuleLists lists;
  bool integral_tran = true;  ///< stored with the prefixes and suffixes
  StringList type_pre_suf;    ///< shortcut ":" affix
  int phonetic_version = 0;
};

/// What a new user starts with: the values above and all that default.ini adds.
const UserSettings& DefaultSettings();

}  // namespace quorvex
