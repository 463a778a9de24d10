// Plays a steno machine for a program that is tried by hand or by a script:
//
//   writer_simulator /tmp/writer strokes.txt [SECONDS]
//
// makes /tmp/writer, to be used as a serial port, and writes the strokes of the file there, SECONDS
// (0.2) after each other, once a program listens. The file holds steno between blanks and line
// ends. "@1.5" is a pause of so many seconds, "=0.01" the time between strokes from there on: 0
// gives a burst. "#" begins a comment. Mishaps are "!unplug" and "!plug", "!mute" and "!speak", and
// "!restart", which begins a new realtime file. The writer stays until its input ends, so that the
// program can take leave of it.

#include <chrono>
#include <cstdlib>
#include <fstream>
#include <iostream>
#include <limits>
#include <sstream>
#include <string>
#include <thread>

#include "core/steno/steno.h"
#include "support/serial_writer_simulator.h"

namespace {

constexpr int kReadStrokes = 0x0B;

void Sleep(double seconds) { std::this_thread::sleep_for(std::chrono::duration<double>(seconds)); }

quorvex::StenoKeys Keys(const std::string& steno) {
  return quorvex::KeysAt(quorvex::EncodeStenoText(quorvex::kStandardLayout, steno), 0);
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 3) {
    std::cerr << "writer_simulator PORT STROKES [SECONDS]\n";
    return 2;
  }
  std::ifstream file(argv[2]);
  if (!file) {
    std::cerr << argv[2] << " can't be read.\n";
    return 1;
  }
  double distance = argc > 3 ? std::atof(argv[3]) : 0.2;
  quorvex::SerialWriterSimulator writer(argv[1]);
  // Programs only listen to a machine that has a stroke already, and begin behind it.
  writer.Press(Keys("*"));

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
        writer.SetFaults({.silence = word == "!mute"});
      } else if (word == "!restart") {
        writer.Restart();
      } else {
        while (count == 0 && writer.last_action() != kReadStrokes) Sleep(0.01);
        writer.Press(Keys(word));
        ++count;
        if (distance > 0) Sleep(distance);
      }
    }
  }
  std::cout << count << " strokes written\n" << std::flush;
  std::cin.ignore(std::numeric_limits<std::streamsize>::max());
  return 0;
}
