// Plays a steno machine for a program that is tried by hand or by a script:
//
//   writer_simulator /tmp/writer strokes.txt [SECONDS [TYPE]]
//
// makes /tmp/writer, to be used as a serial port, and writes the strokes of the file there, SECONDS
// (0.2) after each other, once a program listens. The file holds steno between blanks and line
// ends. "@1.5" is a pause of so many seconds, "=0.01" the time between strokes from there on: 0
// gives a burst. "#" begins a comment. Mishaps are "!unplug" and "!plug", "!mute" and "!speak", and
// "!restart", which begins a new realtime file. The writer stays until its input ends, so that the
// program can take leave of it.
//
// TYPE is the place of another serial writer in the list of the settings. Most of them can't tell
// whether a program listens, and none restarts. Type 30 is a writer on USB: run it under
// umockdev-wrapper, and the program too, with the folder that PORT leads to as its UMOCKDEV_DIR.

#include <chrono>
#include <cstdlib>
#include <fstream>
#include <iostream>
#include <limits>
#include <sstream>
#include <string>
#include <thread>

#include "core/steno/steno.h"
#include "support/machines/machine_line.h"
#include "support/serial_writer_simulator.h"
#include "usb/usb_testbed.h"

namespace {

constexpr int kReadStrokes = 0x0B;
constexpr int kUsbWriter = 30;
/// The seconds before the first stroke once a program listens. If that stroke came sooner, the
/// program might take those that the machine already held for strokes of a hurried reporter.
constexpr double kSecondLook = 0.6;

void Sleep(double seconds) { std::this_thread::sleep_for(std::chrono::duration<double>(seconds)); }

quorvex::StenoKeys Keys(const std::string& steno) {
  return quorvex::KeysAt(quorvex::EncodeStenoText(quorvex::kStandardLayout, steno), 0);
}

using quorvex::MachineLine;
using quorvex::SerialWriterSimulator;

bool IsHeard(SerialWriterSimulator& writer) { return writer.last_action() == kReadStrokes; }
bool IsHeard(MachineLine& writer) { return writer.IsLive(); }
void Mute(SerialWriterSimulator& writer, bool mute) { writer.SetFaults({.silence = mute}); }
void Mute(MachineLine& writer, bool mute) { writer.SetFaults({.lost = mute}); }
void Restart(SerialWriterSimulator& writer) { writer.Restart(); }
void Restart(MachineLine&) {}

template <class Writer>
void Play(Writer& writer, std::istream& file, double distance) {
  int count = 0;
  for (std::string line; std::getline(file, line);) {
    std::istringstream words(line.substr(0, line.find('#')));
    for (std::string word; words >> word;) {
      if (word.front() == '@') {
        Sleep(std::atof(word.c_str() + 1));
      } else if (word.front() == '=') {
        distance = std::atof(word.c_str() + 1);
      } else if (word == "!unplug") {
        writer.Unplug();
      } else if (word == "!plug") {
        writer.PlugIn();
      } else if (word == "!mute" || word == "!speak") {
        Mute(writer, word == "!mute");
      } else if (word == "!restart") {
        Restart(writer);
      } else {
        if (count == 0) {
          while (!IsHeard(writer)) Sleep(0.01);
          Sleep(kSecondLook);
        }
        writer.Press(Keys(word));
        ++count;
        if (distance > 0) Sleep(distance);
      }
    }
  }
  std::cout << count << " strokes written\n" << std::flush;
  std::cin.ignore(std::numeric_limits<std::streamsize>::max());
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 3) {
    std::cerr << "writer_simulator PORT STROKES [SECONDS [TYPE]]\n";
    return 2;
  }
  std::ifstream file(argv[2]);
  if (!file) {
    std::cerr << argv[2] << " can't be read.\n";
    return 1;
  }
  const double distance = argc > 3 ? std::atof(argv[3]) : 0.2;
  if (argc <= 4) {
    SerialWriterSimulator writer(argv[1]);
    // For these writers a program only listens if the machine already has a stroke, and it begins
    // after that one.
    writer.Press(Keys("*"));
    Play(writer, file, distance);
    return 0;
  }
  auto machine = quorvex::MakeSimulatedMachine(std::atoi(argv[4]));
  if (!machine) {
    std::cerr << "There is no simulator of writer " << argv[4] << ".\n";
    return 1;
  }
  if (std::atoi(argv[4]) == kUsbWriter) {
    MachineLine writer(std::move(machine), {});
    writer.Press(Keys("*"));
    const quorvex::UsbTestbed bus(writer);
    std::filesystem::create_directory_symlink(bus.root(), argv[1]);
    Play(writer, file, distance);
    return 0;
  }
  MachineLine writer(std::move(machine), argv[1]);
  Play(writer, file, distance);
  return 0;
}
