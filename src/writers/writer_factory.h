#pragma once

#include <functional>
#include <memory>

#include "writers/session_link.h"
#include "writers/writer.h"
#include "writers/writer_options.h"

namespace quorvex {

/// Makes and opens the writer that the user has chosen. Null when there is none for this mode; what
/// the user has to know about it has been said by then.
std::unique_ptr<CWriter> CreateWriter(CUserSet& user, WriterMode mode, bool resume = false);
std::unique_ptr<CWriter> CreateWriter(const WriterOptions& options, bool resume = false);

/// The families of writers, each with one driver.
enum class WriterDriver {
  kNone,     ///< no writer for this mode
  kRefused,  ///< stored notes can only be read over the cable
  kBase,
  kStenograph,
  kStenographUsb,
  kStenoram1,
  kStenoram,
  kFlash,
  kStrokeLink,
  kTranscriptor,
  kMeritwriter,
  kBaron,
  kEzWriter,
  kBase6,
  kAccuwriter,
  kPalantype,
  kTreal,
  kSpeech,
  kMichela,
  kFoniks,
  kGemini,
  kPassport,
  kGrandjean,
  kPalanScribe,
  kNova,
};

/// Which driver serves a writer.
WriterDriver DriverFor(const WriterOptions& options);

using WriterMaker = std::function<std::unique_ptr<CWriter>(const WriterOptions& options)>;
/// Adds a driver, as folders above this one do at start-up.
void RegisterWriterDriver(WriterDriver driver, WriterMaker maker);

}  // namespace quorvex
