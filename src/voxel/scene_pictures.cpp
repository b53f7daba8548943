/*
 * Computes small images pixel by pixel. The round ones share `dot`, which measures how far a pixel
 * lies from the centre and asks the caller's function for its opacity. The cloud pattern sums
 * octaves of smoothed noise whose lattice values come from `cloudHash`; nothing is random, so the
 * same picture results on each run. The sum is then sharpened into opaque greys.
 */
#include "voxel/scene_pictures.hpp"

#include <cmath>
#include <vector>

#include "voxel/shape.hpp"

namespace voxel {
namespace {

// `alpha`: a function of the distance from the centre; 1 is the edge.
template <typename Alpha>
host::ImageData dot(int width, int height, uint8_t grey, Alpha alpha) {
  host::ImageData picture(width, height);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      // Pixel centres are mapped to -1 … 1 on both axes, so with a width of 16 column 0 lies at
      // -.9375 and column 15 at .9375. A picture that is not square gets an ellipse.
      const double d = std::hypot((x + .5) * 2 / width - 1, (y + .5) * 2 / height - 1);
      // Beyond the edge `alpha` is not called: 1 - d would be negative there, and `std::pow` of a
      // negative base with a fractional exponent is NaN.
      picture.set(x, y, {grey, grey, grey, d < 1 ? channel(alpha(d)) : uint8_t(0)});
    }
  return picture;
}

double eased(double f) { return f * f * (3 - 2 * f); }

double floored(double value, double by) {
  // `fmod` keeps the sign of the value: -3 by 10 leaves -3, which is then raised to 7.
  const double rest = std::fmod(value, by);
  return rest < 0 ? rest + by : rest;
}

}  // namespace

host::ImageData glowPicture() {
  return dot(16, 16, 255, [](double d) { return std::pow(1 - d, 2.2) + (d < .22 ? .6 : 0); });
}
host::ImageData puffPicture() {
  return dot(16, 16, 255, [](double d) { return std::pow(1 - d * d, 1.3); });
}
host::ImageData printPicture() {
  return dot(8, 8, 255, [](double d) { return d < .7 ? 1 : (1 - d) / .3; });
}
host::ImageData shadowPicture() {
  return dot(16, 8, 0, [](double d) { return (1 - d * d) * .38; });
}

double cloudHash(int x, int y, int octave) {
  constexpr double PRIME = 2147483647;
  const double mixed = floored(x * 374761393. + y * 668265263. + octave * 1442695041., PRIME);
  return std::fmod(std::fmod(mixed * 1274126177., PRIME), 10000) / 10000;  // the product is rounded, and this is intended
}

host::ImageData cloudPattern() {
  constexpr int SIZE = 128, OCTAVES = 4;
  std::vector<double> density(size_t(SIZE * SIZE));
  double amplitude = 1, all = 0;
  for (int octave = 1, period = 4; octave <= OCTAVES; ++octave, period *= 2, amplitude /= 2) {
    std::vector<double> lattice;
    for (int i = 0; i < period * period; ++i) lattice.push_back(cloudHash(i % period, i / period, octave));
    // Indices wrap at the period, so the neighbour of the last column is column 0 again. This is
    // what lets the pattern tile without a seam.
    auto at = [&](int x, int y) { return lattice[size_t(y % period * period + x % period)]; };
    for (int y = 0; y < SIZE; ++y)
      for (int x = 0; x < SIZE; ++x) {
        const double u = double(x) / SIZE * period, v = double(y) / SIZE * period;
        const int x0 = int(u), y0 = int(v);
        const double fx = eased(u - x0), fy = eased(v - y0);
        density[size_t(y * SIZE + x)] +=
            amplitude * std::lerp(std::lerp(at(x0, y0), at(x0 + 1, y0), fx), std::lerp(at(x0, y0 + 1), at(x0 + 1, y0 + 1), fx), fy);
      }
    all += amplitude;
  }
  host::ImageData picture(SIZE, SIZE);
  for (int i = 0; i < SIZE * SIZE; ++i) {
    // Dividing by the summed amplitudes (1.875 for four octaves) gives a mean within 0 … 1. Up to
    // .5 becomes black, .66 and above white, and .58 a middle grey.
    const uint8_t grey = channel(eased(std::clamp((density[size_t(i)] / all - .5) / .16, 0., 1.)));
    picture.set(i % SIZE, i / SIZE, {grey, grey, grey, 255});
  }
  return picture;
}

}  // namespace voxel
