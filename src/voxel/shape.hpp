// `Shape`: triangles in three dimensions, ready for the GPU. Every part of the diorama draws by filling one.
#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

#include "host/graphics.hpp"

namespace voxel {

// What a face of the landscape shows, sent to the shader as the alpha of its corners. Alpha has only 8 bits, so the distances between
// values matter.
enum class Cover : uint8_t {
  BuildingWall = 0,  // its windows are lit at night
  PlainWall = 8,
  SwayingWall = 51,
  LeafyWall = 77,
  Waterfall = 158,
  Swaying = 179,
  Leaves = 230,
  Water = 247,
  Lit = 255,  // a plain top with baked light
};

struct Shape {
  std::vector<host::MeshVertex> corners;
  std::vector<uint32_t> triangles;

  bool empty() const { return corners.empty(); }
  void clear() {  // keeps the allocated memory
    corners.clear();
    triangles.clear();
  }
  void quad(const host::MeshVertex& a, const host::MeshVertex& b, const host::MeshVertex& c, const host::MeshVertex& d) {
    const auto first = uint32_t(corners.size());
    for (const host::MeshVertex* corner : {&a, &b, &c, &d}) corners.push_back(*corner);
    for (uint32_t i : {0, 1, 2, 0, 2, 3}) triangles.push_back(first + i);
  }
};

inline uint8_t channel(double value) { return uint8_t(std::lround(std::clamp(value, 0., 1.) * 255)); }

}  // namespace voxel
