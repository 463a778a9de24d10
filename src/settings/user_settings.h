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

// Everything a user can set. settings_keys.h says which key of the user file each member has. The
// values given here are those of a user whose file lacks the key. What is longer than a line
// (lists, paragraph formats, number words) comes from resources/default.ini: see DefaultSettings.

/// Strokes one behind the other, six bytes each, in the keyboard layout `writer_language`.
using StrokeRun = std::string;

struct GeneralSettings {
  std::string user_name;
  PasswordHash password;
  std::string main_dictionary;  ///< a file name in the folder DIXMAIN
  std::string speller_definitions = "English-Defs.esd";
  std::string main_speller = "English-Large.esp";
  std::string user_speller;  ///< when the file lacks the key: main_dictionary with ".esp"
  std::string grammar_data;  ///< when the file lacks the key: WORDPART.DAT in the program folder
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
  int print_command_margin = 7488;        ///< twips
  std::string word_wrap_chars = " \x11";  ///< a line may break after these
  int hour_range = 1;                     ///< 0 12 hours, 1 24 hours, 2 12 hours without a.m./p.m.
  int bold_weight = 700;
  int superscript_size = 70;
  int superscript_rise = 100;
  int subscript_size = 70;
  int subscript_rise = -100;

  // By-lines, by what meets: "sq" is a speaker and then a question, as in "BY MR. SMITH:", "qs" a
  // question and then a speaker, as in "Q  (By Mr. Smith)".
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
  bool suppress_untranslates = false;
  bool steno_phonetic = false;
  int phonetic_type = 0;  ///< 0 basic, 1 intelligent
  bool auto_by = false;
  bool quote_tuck = false;
  bool mark_composed_words = false;
  bool first_conflict = false;
  bool join_same_speaker = false;
  bool number_bar_untranslates = false;
  std::string uncapitalized_words = "a,an,and,the,for,by,with,to,of,from,vs,in";
  bool fix_misstrokes = true;
  StrokeRun drag_keys = EncodeStenoText(kStandardLayout, "STKPWHRAOEUFRPBLGTS");
  StrokeRun drop_keys;
  bool adjust_grammar = true;
  std::string init_block;
  std::string final_block;
  bool quick_tran = false;
  bool real_time = false;
  std::string realtime_name = "RT%m%d%y-%H%M";
  int split_percent = 0;
  bool show_stats = true;
  bool share_dictionaries = false;
  bool make_edit_info = false;
  bool record_audio = false;

  int realtime_delay = 1500;  ///< milliseconds
  bool pending_tran = true;
  bool follow_realtime = false;
  bool stop_on_error = false;
  bool follow_hide = true;
  bool auto_rename = false;
  int division_interval = 0;
  bool division_overlap = true;
  int word_buffer = 0;
  bool word_buffer_awaits_cursor = false;
  bool on_top = false;

  bool auto_brief = false;
  bool suggest_briefs = true;
  bool briefs_need_consent = false;
  bool mark_briefs = false;
  bool keep_briefs = false;
  bool phonetic_briefs = false;
  bool briefs_with_numbers = false;
  bool use_built_in_briefs = false;
  bool pop_up_briefs = false;
  bool show_briefs = true;
  int brief_min_keys = 2;
  int brief_min_savings = 2;
  int brief_reminders = 3;
  int brief_requests = 3;
  int brief_suggestions = 3;
  int brief_width = 0;
  int brief_min_occurrences = 2;
  int brief_max_words = 2;
  int brief_x = 5;
  int brief_y = 5;
  FontEntry brief_window_font = FontFromText("Arial/-13/0");

  bool use_ardelis = false;
  int ardelis_weight = 5;
  bool ardelis_only_untranslates = false;
  int misstroke_weight = 3500;
  int phonetics_weight = 60000;

  int current_writer = 3;
  SharedValue<LayoutId> writer_language = kStandardLayout;
  int writer_realtime_device = 0;
  int writer_reading_device = 3;
  int writer_port = 0;  ///< 0 is COM1 and so on
  int writer_baud = 9600;
  int writer_parity = 0;
  int writer_databits = 8;
  int writer_stopbits = 1;
  int stentura_memory = 0;  ///< bytes for the writer's own dictionary; 0: as much as is usual
  std::string writer_input_address;
  std::string writer_input_port;
  bool start_stroke = true;
  bool open_read_notes = false;
  std::array<SharedValue<int>, StenoKeys::kBits> steno_bit;  ///< filled by the constructor
  SharedValue<bool> extended_number_bar = false;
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
  bool leave_scripts_open = false;

  int speech_words_held_back = 1;
  int speech_words_rewritten = 5;
  int speech_time_offset = 0;  ///< milliseconds
  bool auto_flush = true;
  bool defer = true;
  bool speech_learns_new = true;
  bool speech_without_numbers = false;
  bool speech_dictation = false;
  /// When the file lacks the key, it is true for those whose "SpeechVersion" is over 110.
  bool speech_real_times = false;
  bool speech_mic_on = true;

  std::vector<AudioChannel> audio_channels{{}};  ///< 1 to 8 of them
  int auto_pause = 0;                            ///< minutes; 0: never
  bool auto_restart = true;
  int play_device = 0;
  int play_channel = 1;  ///< 0: all channels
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

  bool space_commands = false;
  bool swap_question_and_slash = false;
  bool move_punc_left = false;
  bool punc_toggle = true;
  bool autocap = true;
  bool edit_station = false;
  int stitch_mode = 2;  ///< 0 "s-m-i-t-h", 1 "S-m-i-t-h", 2 "S-M-I-T-H"
  int autobackup = 10;  ///< minutes; 0: never
  bool auto_highlight = true;
  bool auto_spell = true;
  bool global_wizard = true;
  bool make_conflicts = false;
  bool play_dictation_in_globals = true;
  int typing_moves_playback = 3;  ///< 0 nothing, 1 play, 2 stop, 3 both
  int global_destination = kGlobalMain;
  int global_destination_of_names = kGlobalMain;  ///< when the file lacks the key: as above
  bool insert_mode = false;
  bool scan_mode = false;
  std::string word_chars = "'-";  ///< count as parts of a word, besides letters and digits

  bool use_job_dic = true;
  bool read_along = false;
  int read_rate = 100;  ///< milliseconds
  bool show_spell_errors = true;
  bool check_words = true;
  bool check_punctuation = true;
  bool check_double_words = true;
  bool check_double_questions = true;
  bool check_double_answers = true;
  bool check_double_speakers = true;
  bool check_other_text = false;

  std::vector<SpeakerEntry> speakers;
  std::vector<std::string> speaker_groups;
  std::array<int, 4> speaker_columns{};
  bool load_speakers = true;
  bool save_speakers = true;

  std::string last_find;
  int find_place = -1;
  int find_cursor = 1;
  std::string time_format = "%#c";
  int build_pos = 0;
  bool follow_in_dictionary = true;
  bool suggest_misstrokes = false;
  bool normalize = true;
  bool tag_endings = true;

  int file_sort_column = 0;
  bool file_sort_forward = true;
  std::map<std::string, FolderSort> folder_sort;  ///< by the folder's path
  int file_dlg_x = 0;
  int file_dlg_y = 0;
  int file_dialog_border = 0;
  WindowRect files;  ///< the file manager's place
  int delete_warnings = 2;
  std::string zip_ext;
  std::string mail_subject = "Files for delivery";
  std::string mail_body = "The following files are attached to this e-mail:";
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
  std::array<int, 10> dix_column_widths{};
  std::array<int, 10> dix_column_order{0, 1, 2, 3, 4, 5, 6, 7, 8, 9};
  std::string dix_date = "%c";
  bool dix_numbers = true;
  int dix_print_columns = 1;
  int dix_print_steno = 1;
  bool dix_print_numbers = false;
  bool dix_print_comments = false;
  bool dix_print_dates = false;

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
  int status_rows = 0x7F;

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
  WindowRect tutor;  ///< place of the keyboard that lessons show
  std::map<int, DialogLayout> dialogs;
  std::vector<int> alerts;  ///< ids of the messages that aren't to be shown again

  DisplaySettings();
};

/// How numbers are read and written, and whether the number rules are used at all.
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
  StringList type_pre_suf;    ///< affixes that have a shortcut for typing: shortcut ":" affix
  int phonetic_version = 0;
};

/// What a new user starts with: the values given above and all that resources/default.ini adds.
const UserSettings& DefaultSettings();

}  // namespace quorvex
