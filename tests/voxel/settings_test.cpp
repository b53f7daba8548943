// The player's options for the diorama, and the presets.
#include <gtest/gtest.h>

#include "voxel/frame.hpp"
#include "voxel/whole_maps.hpp"

namespace voxel {
namespace {

using TreeStyle = Settings::TreeStyle;

// Pins what the options lead to: the key that tells tree shapes apart, the size a picture is drawn
// at, which maps count as outdoors, and how far the cells of a whole map reach. The cases call
// these functions directly with small hand-made values and share no state.
TEST(DioramaSettings, AnotherShapeOfTreesHasAnotherKey) {
  Settings chosen{.quality = Settings::Quality::Balanced, .treeStyle = TreeStyle::Rounded, .relief = true, .roundTrees = true};
  EXPECT_EQ(chosen.reliefKey(chosen.preset(0)), "2:4:soft/art");
  chosen.quality = Settings::Quality::Potato;
  chosen.treeStyle = TreeStyle::RoundedPlus;
  EXPECT_EQ(chosen.reliefKey(chosen.preset(0)), "4:4:nil/art+");
  EXPECT_EQ(Settings{}.reliefKey(Settings{}.preset(0)), "off:nil");
}

TEST(DioramaSettings, ALargePictureIsDrawnSmallerThanItIs) {
  Settings chosen{.quality = Settings::Quality::Balanced};
  auto size = [&](double w, double h) { return renderSize(chosen, chosen.preset(0), {.scale = 4, .width = w, .height = h}); };
  // 2560 * 1440 is 3,686,400 pixels, drawn as about a million; 1280 * 720 is 921,600 and stays as
  // it is.
  EXPECT_EQ(size(2560, 1440), (render::Size{1334, 750}));
  EXPECT_EQ(size(1280, 720), (render::Size{1280, 720}));
  chosen.resolution = Settings::Resolution::Half;
  // Half of 641 is 320.5, rounded up.
  EXPECT_EQ(size(641, 480), (render::Size{321, 240}));
  chosen.resolution = Settings::Resolution::Pixel;
  EXPECT_EQ(size(960, 640), (render::Size{240, 160}));
}

TEST(DioramaSettings, WhatLiesUnderTheSky) {
  struct Case {
    int type;
    const char *environment, *kind;
    bool outdoors;
  };
  // Type 0 leaves the decision to environment and kind, and either one can say indoors; types 4, 7
  // and 8 are indoors even with TOWN.
  for (const auto& [type, environment, kind, outdoors] :
       {Case{1, "TOWN", "town", true}, Case{3, "ROUTE", "route", true}, Case{4, "TOWN", "town", false}, Case{8, "TOWN", "town", false},
        Case{7, "TOWN", "town", false}, Case{0, "TOWN", "town", true}, Case{0, "TOWN", "indoor", false},
        Case{0, "INDOOR", "town", false}}) {
    gen3::MapDef def;
    def.mapType = type;
    def.environment = environment;
    def.kind = kind;
    EXPECT_EQ(Outdoors()(&def), outdoors) << type << environment << kind;
  }
  EXPECT_TRUE(Outdoors()(nullptr));
}

TEST(DioramaSettings, AWholeMapReachesAsFarAsOneSeesPastIt) {
  MapCells map;
  map.layout = make<gen3::LayoutNative>();
  map.layout->trueWidth = map.layout->trueHeight = 20;
  const CellRect bounds = wholeBounds(map, {-10, -15, 30, 12}, {10, 10});
  EXPECT_EQ(std::tuple(bounds.x0, bounds.y0, bounds.x1, bounds.y1), std::tuple(-23, -28, 42, 24));
  // Both ends count: -23 to 42 are 66 columns, -28 to 24 are 53 rows.
  EXPECT_EQ(bounds.cols() * bounds.rows(), 3498);
}

}  // namespace
}  // namespace voxel
