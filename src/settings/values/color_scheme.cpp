#include "settings/values/color_scheme.h"

namespace quorvex {

namespace {

constexpr Color kWhite = Rgb(255, 255, 255);
constexpr Color kBlack = Rgb(0, 0, 0);

}  // namespace

constinit const ColorTable kDefaultTextColors = {
    kBlack,           Rgb(0, 0, 255),     Rgb(255, 0, 0),   Rgb(0, 192, 0),
    Rgb(0, 160, 0),   Rgb(0, 128, 0),     Rgb(0, 128, 128), Rgb(64, 64, 255),
    kBlack,           Rgb(128, 128, 0),   Rgb(255, 32, 32), Rgb(32, 32, 255),
    Rgb(255, 128, 0), Rgb(128, 128, 128), Rgb(128, 0, 255), Rgb(128, 128, 192),
    Rgb(128, 0, 128), Rgb(255, 0, 0),     kBlack,           Rgb(128, 0, 128),
    kBlack,           Rgb(0, 0, 255),     Rgb(255, 0, 0),   kBlack,
    kWhite,           Rgb(0, 144, 0),     Rgb(0, 0, 192),   kBlack,
};

constinit const ColorTable kDefaultBackColors = {
    kWhite,
    kWhite,
    kWhite,
    kWhite,
    kWhite,
    kWhite,
    kWhite,
    kWhite,
    Rgb(208, 208, 208),
    Rgb(255, 128, 128),
    kWhite,
    kWhite,
    kWhite,
    kWhite,
    kWhite,
    kWhite,
    kWhite,
    kWhite,
    kWhite,
    kWhite,
    kWhite,
    kWhite,
    Rgb(0, 0, 255),
    Rgb(128, 128, 128),
    kBlack,
    kWhite,
    kWhite,
    kWhite,
};

}  // namespace quorvex
