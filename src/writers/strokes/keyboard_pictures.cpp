#include "writers/strokes/keyboard_pictures.h"

namespace quorvex {
namespace {

// Each list of keys follows the order of the faces above it.
// clang-format off
/// Most machines.
constexpr KeyFace kClassic[] = {
    {58, 32, 5, 9}, {2, 2, 61, 7},
    {2, 10, 5, 21}, {8, 10, 5, 10, 15}, {8, 21, 5, 10}, {14, 10, 5, 10}, {14, 21, 5, 10},
    {20, 10, 5, 10}, {20, 21, 5, 10},
    {17, 32, 5, 10}, {23, 32, 5, 10}, {27, 10, 5, 21}, {31, 32, 5, 10}, {37, 32, 5, 10},
    {34, 10, 5, 10}, {34, 21, 5, 10}, {40, 10, 5, 10}, {40, 21, 5, 10}, {46, 10, 5, 10},
    {46, 21, 5, 10}, {52, 10, 5, 10}, {52, 21, 5, 10}, {58, 10, 5, 10}, {58, 21, 5, 10},
};
constexpr int kClassicKeys[] = {
    1, 2,
    3, 4, 5, 6, 7, 8, 9,
    10, 11, 12, 13, 14,
    15, 16, 17, 18, 19, 20, 21, 22, 23, 24,
};

/// The same with two more keys on the left, and S and the asterisk split.
constexpr KeyFace kWide[] = {
    {64, 32, 5, 9}, {8, 2, 61, 7}, {2, 10, 5, 10}, {2, 21, 5, 10, 15},
    {8, 10, 5, 10}, {8, 21, 5, 10}, {14, 10, 5, 10}, {14, 21, 5, 10}, {20, 10, 5, 10},
    {20, 21, 5, 10}, {26, 10, 5, 10}, {26, 21, 5, 10},
    {23, 32, 5, 10}, {29, 32, 5, 10}, {33, 10, 5, 10}, {33, 21, 5, 10}, {37, 32, 5, 10},
    {43, 32, 5, 10},
    {40, 10, 5, 10}, {40, 21, 5, 10}, {46, 10, 5, 10}, {46, 21, 5, 10}, {52, 10, 5, 10},
    {52, 21, 5, 10}, {58, 10, 5, 10}, {58, 21, 5, 10}, {64, 10, 5, 10}, {64, 21, 5, 10},
};
constexpr int kWideKeys[] = {
    1, 2, 25, 26,
    3, 3, 4, 5, 6, 7, 8, 9,
    10, 11, 12, 12, 13, 14,
    15, 16, 17, 18, 19, 20, 21, 22, 23, 24,
};
constexpr int kWideExtendedKeys[] = {
    1, 2, 3, 4,
    8, 9, 11, 12, 14, 15, 17, 18,
    20, 21, 28, 27, 31, 32,
    34, 35, 37, 38, 40, 41, 43, 44, 46, 47,
};

/// Four rows with a gap between the hands.
constexpr KeyFace kSplit[] = {
    {3, 2, 5, 7}, {9, 2, 5, 7}, {15, 2, 5, 7}, {21, 2, 5, 7}, {27, 2, 5, 7}, {33, 2, 5, 7},
    {45, 2, 5, 7}, {51, 2, 5, 7}, {57, 2, 5, 7}, {63, 2, 5, 7}, {69, 2, 5, 7}, {75, 2, 5, 7},
    {3, 10, 5, 7}, {9, 10, 5, 11}, {15, 10, 5, 11}, {21, 10, 5, 11}, {27, 10, 5, 11},
    {33, 10, 5, 11}, {45, 10, 5, 11}, {51, 10, 5, 11}, {57, 10, 5, 11}, {63, 10, 5, 11},
    {69, 10, 5, 11}, {75, 10, 5, 11},
    {9, 22, 5, 8}, {15, 22, 5, 8}, {21, 22, 5, 8}, {27, 22, 5, 8}, {33, 22, 5, 8}, {45, 22, 5, 8},
    {51, 22, 5, 8}, {57, 22, 5, 8}, {63, 22, 5, 8}, {69, 22, 5, 8}, {75, 22, 5, 8},
    {24, 32, 5, 7}, {30, 32, 5, 7}, {47, 32, 5, 7}, {53, 32, 5, 7},
};
constexpr int kSplitKeys[] = {
    2, 2, 2, 2, 2, 2, 2, 2, 2, 2, 2, 2,
    0, 3, 4, 6, 8, 12, 12, 15, 17, 19, 21, 23,
    3, 5, 7, 9, 12, 12, 16, 18, 20, 22, 24,
    10, 11, 13, 14,
};
constexpr int kSplitExtendedKeys[] = {
    3, 7, 10, 13, 16, 22, 2, 33, 36, 39, 42, 45,
    4, 8, 11, 14, 17, 25, 28, 34, 37, 40, 43, 46,
    9, 12, 15, 18, 26, 27, 35, 38, 41, 44, 47,
    20, 21, 31, 32,
};

/// Rows that bend towards the middle.
constexpr KeyFace kArcs[] = {
    {4, 2, 5, 7, 127}, {10, 3, 5, 7, 127}, {16, 4, 5, 7, 127}, {22, 5, 5, 7, 127},
    {28, 6, 5, 7, 127}, {34, 7, 5, 7, 127}, {40, 6, 5, 7, 127}, {46, 5, 5, 7, 127},
    {52, 4, 5, 7, 127}, {58, 3, 5, 7, 127}, {64, 2, 5, 7, 127},
    {3, 10, 5, 12, 127}, {9, 11, 5, 12}, {15, 12, 5, 12}, {21, 13, 5, 12}, {27, 14, 5, 12},
    {33, 15, 7, 12, 127}, {41, 14, 5, 12}, {47, 13, 5, 12}, {53, 12, 5, 12}, {59, 11, 5, 12},
    {65, 10, 5, 12, 127},
    {2, 23, 5, 7, 127}, {8, 24, 5, 7}, {14, 25, 5, 7}, {20, 26, 5, 7}, {26, 27, 5, 7},
    {32, 28, 9, 7, 127}, {42, 27, 5, 7}, {48, 26, 5, 7}, {54, 25, 5, 7}, {60, 24, 5, 7},
    {66, 23, 5, 7, 127},
    {22, 35, 5, 7}, {28, 36, 5, 7}, {34, 37, 5, 7, 127}, {40, 36, 5, 7}, {46, 35, 5, 7},
};
constexpr int kArcsKeys[] = {
    2, 2, 2, 2, 2, 2, 2, 2, 2, 2, 2,
    0, 3, 4, 6, 8, 12, 15, 17, 19, 21, 23,
    0, 3, 5, 7, 9, 12, 16, 18, 20, 22, 24,
    10, 11, 0, 13, 14,
};
constexpr int kArcsContinentalKeys[] = {
    0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0,
    3, 5, 7, 9, 11, 13, 14, 16, 18, 20, 22,
    4, 6, 8, 10, 12, 13, 15, 17, 19, 21, 23,
    0, 0, 0, 0, 0,
};
constexpr int kArcsExtendedKeys[] = {
    2, 7, 10, 13, 16, 22, 33, 36, 39, 42, 45,
    3, 8, 11, 14, 17, 28, 34, 37, 40, 43, 46,
    4, 9, 12, 15, 18, 27, 35, 38, 41, 44, 47,
    20, 21, 29, 31, 32,
};

/// Two rows in a V.
constexpr KeyFace kContinental[] = {
    {4, 4, 6, 7, 127}, {11, 6, 6, 7, 127}, {18, 8, 6, 7, 127}, {25, 10, 6, 7, 127},
    {32, 12, 6, 7, 127}, {44, 12, 6, 7, 127}, {51, 10, 6, 7, 127}, {58, 8, 6, 7, 127},
    {65, 6, 6, 7, 127}, {72, 4, 6, 7, 127},
    {2, 12, 6, 7, 127}, {9, 14, 6, 7, 127}, {16, 16, 6, 7, 127}, {23, 18, 6, 7, 127},
    {30, 20, 6, 7, 127}, {46, 20, 6, 7, 127}, {53, 18, 6, 7, 127}, {60, 16, 6, 7, 127},
    {67, 14, 6, 7, 127}, {74, 12, 6, 7, 127},
    {39, 16, 4, 13},
};
constexpr int kContinentalKeys[] = {
    3, 5, 7, 9, 11, 14, 16, 18, 20, 22,
    4, 6, 8, 10, 12, 15, 17, 19, 21, 23,
    13,
};

/// White and black keys, like a piano.
constexpr KeyFace kMichela[] = {
    {2, 12, 7, 15, 255}, {9, 12, 7, 15, 255}, {16, 12, 7, 15, 255}, {23, 12, 7, 15, 255},
    {30, 12, 7, 15, 255}, {37, 12, 7, 15, 255}, {54, 12, 7, 15, 255}, {61, 12, 7, 15, 255},
    {68, 12, 7, 15, 255}, {75, 12, 7, 15, 255}, {82, 12, 7, 15, 255}, {89, 12, 7, 15, 255},
    {2, 2, 5, 10}, {13, 2, 5, 10}, {20, 2, 5, 10}, {27, 2, 5, 10}, {65, 2, 5, 10}, {72, 2, 5, 10},
    {79, 2, 5, 10}, {91, 2, 5, 10},
};
constexpr int kMichelaKeys[] = {
    4, 5, 7, 9, 11, 12, 13, 14, 16, 18, 20, 21,
    3, 6, 8, 10, 15, 17, 19, 22,
};

/// The left hand, the thumbs, the right hand.
constexpr KeyFace kPalantype[] = {
    {2, 13, 7, 7, 191}, {2, 21, 7, 7, 127}, {2, 29, 15, 7, 191}, {10, 5, 7, 7, 191},
    {10, 13, 7, 7, 127}, {10, 21, 7, 7, 191}, {18, 2, 7, 7, 191}, {18, 10, 7, 7, 127},
    {18, 18, 7, 7, 191}, {18, 29, 15, 7, 191}, {26, 5, 7, 7, 191}, {26, 13, 7, 7, 127},
    {26, 21, 7, 7, 191},
    {34, 21, 7, 7, 191}, {34, 29, 7, 7, 127}, {43, 19, 10, 17, 191}, {55, 21, 7, 7, 191},
    {55, 29, 7, 7, 127},
    {63, 5, 7, 7, 191}, {63, 13, 7, 7, 127}, {63, 21, 7, 7, 191}, {63, 29, 15, 7, 191},
    {71, 2, 7, 7, 191}, {71, 10, 7, 7, 127}, {71, 18, 7, 7, 191}, {79, 5, 7, 7, 191},
    {79, 13, 7, 7, 127}, {79, 21, 7, 7, 191}, {79, 29, 15, 7, 191}, {87, 13, 7, 7, 191},
    {87, 21, 7, 7, 127},
};
constexpr int kPalantypeKeys[] = {
    4, 3, 8, 5, 6, 7, 9, 10, 11, 8, 12, 13, 14,
    15, 16, 19, 17, 18,
    21, 22, 23, 20, 24, 25, 26, 27, 28, 29, 20, 31, 30,
};
// clang-format on

enum Picture {
  kClassicPicture,
  kArcsPicture,
  kSplitPicture,
  kContinentalPicture,
  kMichelaPicture,
  kPalantypePicture,
  kWidePicture,
};
constexpr KeyboardPicture kPictures[kKeyboardPictures] = {
    {68, 43, kClassic}, {73, 46, kArcs},      {83, 41, kSplit}, {82, 33, kContinental},
    {98, 29, kMichela}, {96, 38, kPalantype}, {74, 43, kWide},
};

constexpr LayoutId kContinentalLayout = 1;
constexpr LayoutId kMichelaLayout = 5;
constexpr LayoutId kPalantypeBLayout = 7;
constexpr LayoutId kPalantypeALayout = 8;

/// The writer types that have a shape of their own.
constexpr struct {
  int writer_type;
  Picture picture;
} kShapes[] = {
    {20, kSplitPicture}, {33, kSplitPicture}, {43, kSplitPicture},
    {25, kArcsPicture},  {34, kWidePicture},  {44, kWidePicture},
};

Picture ChoosePicture(LayoutId layout, int writer_type) {
  for (const auto& shape : kShapes) {
    if (shape.writer_type == writer_type) return shape.picture;
  }
  if (layout == kContinentalLayout) return kContinentalPicture;
  if (layout == kMichelaLayout) return kMichelaPicture;
  if (layout == kPalantypeALayout || layout == kPalantypeBLayout) return kPalantypePicture;
  return kClassicPicture;
}

std::span<const int> KeysOf(Picture picture, LayoutId layout) {
  const bool extended = layout == kExtendedLayout;
  switch (picture) {
    case kArcsPicture:
      if (layout == kContinentalLayout) return kArcsContinentalKeys;
      return extended ? kArcsExtendedKeys : kArcsKeys;
    case kSplitPicture:
      return extended ? kSplitExtendedKeys : kSplitKeys;
    case kWidePicture:
      return extended ? kWideExtendedKeys : kWideKeys;
    case kContinentalPicture:
      return kContinentalKeys;
    case kMichelaPicture:
      return kMichelaKeys;
    case kPalantypePicture:
      return kPalantypeKeys;
    case kClassicPicture:
      break;
  }
  return kClassicKeys;
}

}  // namespace

const KeyboardPicture& GetKeyboardPicture(int number) { return kPictures[number]; }

KeyboardChoice ChooseKeyboard(LayoutId layout, int writer_type) {
  const Picture picture = ChoosePicture(layout, writer_type);
  return {picture, KeysOf(picture, layout)};
}

}  // namespace quorvex
