#include "writers/writer_factory.h"

#include <array>
#include <map>

#include "core/log.h"
#include "core/prompts.h"
#include "string_ids/core.h"
#include "string_ids/writers.h"
#include "writers/machines/baron_cassette.h"
#include "writers/machines/base6_cassette.h"
#include "writers/machines/ez_writer.h"
#include "writers/machines/flash.h"
#include "writers/machines/gemini.h"
#include "writers/machines/meritwriter.h"
#include "writers/machines/midi_keyboard.h"
#include "writers/machines/nova.h"
#include "writers/machines/palantype.h"
#include "writers/machines/passport.h"
#include "writers/machines/passport_notes.h"
#include "writers/machines/stenoram.h"
#include "writers/machines/stenoram_one.h"
#include "writers/machines/text_writers.h"
#include "writers/machines/transcriptor.h"
#include "writers/machines/treal.h"
#include "writers/stenograph/stored_notes_writer.h"
#include "writers/stenograph/timed_notes.h"
#include "writers/stenograph/writer_sg.h"
#include "writers/stenograph/writer_sgu.h"
#include "writers/writer_rs.h"

namespace quorvex {
namespace {

using enum WriterDriver;

/// Drivers for notes in a folder, notes in the writer's memory, and realtime.
using Drivers = std::array<WriterDriver, 3>;

// These machines speak one language over the cable and another over USB.
constexpr Drivers kStentura = {kStenograph, kStenograph, kStenograph};
constexpr Drivers kElan = {kStenographUsb, kStenographUsb, kStenographUsb};

/// In the order of the list of writers, str::kWriterModels: settings keep the place in it.
constexpr Drivers kWriters[] = {
    kStentura,                                   // Stentura 400
    kStentura,                                   // Stentura 500
    kStentura,                                   // Stentura 6000/LX
    kStentura,                                   // Stentura 8000
    kStentura,                                   // Stentura 8000LX
    kStentura,                                   // Smartwriter
    {kStenoram1, kStenoram1, kStenoram1},        // Stenoram I
    {kStenoram, kStenoram, kStenoram},           // Stenoram II
    {kStenoram, kStenoram, kStenoram},           // Stenoram III
    {kStenoram, kStenoram, kStenoram},           // Stenoram III+
    {kStenoram, kStenoram, kStenoram},           // Stenoram Ultra
    {kStenoram, kStenoram, kStenoram},           // Stenoram Vision
    {kStenoram, kFlash, kFlash},                 // Flash
    {kNone, kNone, kStrokeLink},                 // Quorvex steno link
    {kRefused, kTranscriptor, kTranscriptor},    // Transcriptor X
    {kRefused, kMeritwriter, kMeritwriter},      // Meritwriter
    {kRefused, kMeritwriter, kMeritwriter},      // Turbowriter
    {kRefused, kMeritwriter, kMeritwriter},      // Stenowriter
    {kRefused, kMeritwriter, kMeritwriter},      // Discwriter
    {kRefused, kBaron, kNone},                   // Baron casette reader
    {kStenograph, kNone, kTranscriptor},         // Gemini TX
    {kEzWriter, kEzWriter, kEzWriter},           // EZ Writer
    {kBase6, kBase6, kBase6},                    // Base 6 casette reader
    {kAccuwriter, kAccuwriter, kAccuwriter},     // Accuwriter
    {kPalantype, kPalantype, kPalantype},        // Palantype
    {kTreal, kTreal, kTreal},                    // Treal
    {kSpeech, kSpeech, kSpeech},                 // Speech
    {kMichela, kMichela, kMichela},              // Michela MIDI
    {kFoniks, kNone, kFoniks},                   // Foniks
    {kStenograph, kFlash, kFlash},               // Stylus
    kElan,                                       // Elan Mira
    kStentura,                                   // Elan Cybra
    kElan,                                       // Stentura Fusion
    {kStenograph, kNone, kGemini},               // Gemini PR
    {kPassport, kNone, kPassport},               // Passport
    {kBase, kBase, kBase},                       // None
    {kGrandjean, kNone, kGrandjean},             // Grandjean
    {kMichela, kMichela, kMichela},              // Midi Michela 2
    {kPalanScribe, kPalanScribe, kPalanScribe},  // PalanScribe
    {kNova, kNova, kNova},                       // Nova
    kStentura,                                   // Stentura Protégé
    kElan,                                       // Diamante
    {kRefused, kTranscriptor, kTranscriptor},    // Lightspeed
    {kStenograph, kNone, kGemini},               // Gemini Revolution
    {kPassport, kNone, kPassport},               // Passport Touch
};

/// `Stored` reads what the machine has left in a folder.
template <class Machine, class Stored = Machine>
std::unique_ptr<CWriter> Make(const WriterOptions& options) {
  if (options.mode == WriterMode::kFolder) return std::make_unique<Stored>(options);
  return std::make_unique<Machine>(options);
}

std::map<WriterDriver, WriterMaker>& Makers() {
  static std::map<WriterDriver, WriterMaker> makers = {
      {kBase, Make<CWriter>},
      {kStenograph, Make<CWriterSG, StenographStoredNotes>},
      {kStenographUsb, Make<CWriterSGU, StenographTimedNotes>},
      {kStenoram1, Make<CWriterS1>},
      {kStenoram, Make<CWriterSR, StenoRamStoredNotes>},
      {kFlash, Make<CWriterFL>},
      {kStrokeLink, Make<CWriterRS>},
      {kTranscriptor, Make<CWriterTX>},
      {kMeritwriter, Make<CWriterMW>},
      {kBaron, Make<CWriterBC>},
      {kEzWriter, Make<CWriterEZ, EzStoredNotes>},
      {kBase6, Make<CWriterB6>},
      {kAccuwriter, Make<CWriterAC>},
      {kPalantype, Make<CWriterPT, PalantypeStoredNotes>},
      {kTreal, Make<CWriterTR>},
      {kMichela, Make<CWriterMD>},
      {kFoniks, Make<CWriterFN, FoniksStoredNotes>},
      {kGemini, Make<CWriterGM>},
      {kPassport, Make<CWriterPP, PassportStoredNotes>},
      {kGrandjean, Make<CWriterGJ>},
      {kPalanScribe, Make<CWriterPS>},
      {kNova, Make<CWriterNV>},
  };
  return makers;
}

WriterDriver FormattingDriver(const WriterOptions& options) {
  if (options.type == kStrokeLinkWriter) return kNone;
  if (kWriters[options.type] == kStentura) return kStenograph;
  if (kWriters[options.type] == kElan) return kStenographUsb;
  return kWriters[options.type][1] == kBaron ? kBaron : kWriters[options.type][2];
}

}  // namespace

WriterDriver DriverFor(const WriterOptions& options) {
  if (options.type < 0 || options.type >= static_cast<int>(std::size(kWriters))) return kNone;
  if (options.mode == WriterMode::kFormat) return FormattingDriver(options);

  const Drivers& drivers = kWriters[options.type];
  if (options.mode != WriterMode::kFolder) {
    if (drivers == kStentura && options.Device() == WriterDevice::kUsb) return kStenographUsb;
    if (drivers == kElan && options.Device() == WriterDevice::kSerial) return kStenograph;
  }
  return drivers[static_cast<int>(options.mode)];
}

void RegisterWriterDriver(WriterDriver driver, WriterMaker maker) {
  Makers()[driver] = std::move(maker);
}

std::unique_ptr<CWriter> CreateWriter(const WriterOptions& options, bool resume) {
  const WriterDriver driver = DriverFor(options);
  const auto maker = Makers().find(driver);
  if (maker == Makers().end()) {
    WriteLog(options.name + ": there is no driver");
    if (driver == kRefused) {
      ShowAlert(str::kDiskettesUnreadable);
    } else {
      ShowAlert(str::kNoWriterDriver, Buttons::kOk, options.name);
    }
    return nullptr;
  }

  auto writer = maker->second(options);
  writer->Open(resume);
  const bool no_session =
      options.Device() == WriterDevice::kSession && driver == kStrokeLink && !writer->host_link();
  if (no_session) {
    ShowAlert(str::kNoServerConnection);
    return nullptr;
  }
  return writer;
}

std::unique_ptr<CWriter> CreateWriter(CUserSet& user, WriterMode mode, bool resume) {
  ApplyPortSettings(user);
  return CreateWriter(ReadWriterOptions(user, mode), resume);
}

}  // namespace quorvex
