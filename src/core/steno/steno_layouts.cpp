#include "core/steno/steno_layouts.h"

namespace quorvex {
namespace {

// Dictionaries and transcripts are stored as this text: a letter, once used, can't be changed.
//
// The national keyboards German (2), Italian (3), Portuguese (4), Spanish (13) and Russian (16)
// have the keys of the standard one and no row here. One of them gets its own letters by a row of
// its own. A letter may occur twice only on both sides of the centre, and never be a blank, a
// lower-case letter or one of / - = # " _ \ { } , | & M.
// clang-format off
constexpr StenoLayout kLayouts[] = {
    // Standard. The last two keys are extras of some machines, without a column on the tape.
    {0, 22, "STKPWHRAO*EUFRPBLGTSDZ^+",
            "12K3W4R50*EU6R7B8G9SDZ^+", 7, 11},
    // Continental
    {1, 21, "^+SCTKPWHR*FRPBLGTSDZ",
            "^+SCTKPWHR*FRPBLGTSDZ", 10, 10},
    // Michela
    {5, 20, "STKPWHRAO*EUFRPBLGTS",
            "12K3W4R50*EU6R7B8G9S", 7, 11},
    // Palantype B and A
    {7, 30, "STKPWHRBCDFGAOEUIFRPSTBLGDZNKC",
            "STKPWHRBCDFGAOEUIFRPSTBLGDZNKC", 12, 16},
    {8, 30, "STKPWHRBCDFGAOEUIFRPSTBLGDZNKC",
            "STKPWHRBCDFGAOEUIFRPSTBLGDZNKC", 12, 16},
    // Extended standard: its digits are keys of their own.
    {10, 46, "^+  1ZS2TK3PW4HR AO5  ()*~: EU6FR7PB8LG9TS0DZ ",
             "^+  1ZS2TK3PW4HR AO5  ()*~: EU6FR7PB8LG9TS0DZ ", 17, 29},
};
// clang-format on

}  // namespace

std::span<const StenoLayout> StenoLayouts() { return kLayouts; }

}  // namespace quorvex
