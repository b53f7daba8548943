// Draws the background: a sky with twinkling stars and drifting clouds.
#include "base/random.hpp"
#include "voxel/scene_impl.hpp"

namespace voxel {
namespace {

// Stars and clouds are placed within this share of the height, while the colour gradient covers
// the whole picture.
constexpr float BAND = .42f;  // the upper part of the picture that can show sky

class Fractions {
 public:
  explicit Fractions(uint64_t seed) : random_(seed) {}
  // A float holds 24 bits exactly, so even the highest draw, 2^24 - 1, gives a value just below 1
  // and is not rounded up to it.
  float operator()() { return float(random_.draw(0, (1 << 24) - 1)) / (1 << 24); }

 private:
  base::SeededRandom random_;
};

struct Star {
  float x, y, phase, size;
};
struct Cloud {
  float speed, x, y, size;
  struct Puff {
    float x, y, size;
  };
  std::array<Puff, 5> puffs;
};

const std::array<Star, 90>& stars() {
  static const auto ALL = [] {
    std::array<Star, 90> all;
    // The fixed seed gives the same stars on every run. The values depend on the order of the
    // draws, so a further draw inside the loop would rearrange the whole sky.
    Fractions next(7);
    for (Star& star : all) {
      star.x = next();
      // The power crowds stars towards the top, where y is 0: a draw of .5 lands at about .33.
      star.y = std::pow(next(), 1.6f);
      star.phase = next() * 6.28f;
      star.size = .6f + next() * 1.4f;
    }
    return all;
  }();
  return ALL;
}

const std::array<Cloud, 7>& clouds() {
  static const auto ALL = [] {
    std::array<Cloud, 7> all;
    Fractions next(11);
    for (Cloud& cloud : all) {
      // Takes 4 draws for the cloud and then 3 for each of its 5 puffs, 19 in all, so adding a
      // field here changes the clouds that follow.
      for (float* part : {&cloud.speed, &cloud.x, &cloud.y, &cloud.size}) *part = next();
      for (Cloud::Puff& puff : cloud.puffs)
        for (float* part : {&puff.x, &puff.y, &puff.size}) *part = next();
    }
    return all;
  }();
  return ALL;
}

host::Color skyColor(Colour c, float alpha = 1) { return {c.r, c.g, c.b, alpha}; }

}  // namespace

void Scene::drawSky(const SceneFrame& frame) {
  const SceneFrame::Sky& sky = frame.sky;
  const auto w = float(frame.target->width()), h = float(frame.target->height()), band = h * BAND;
  // The mesh and its two triangles are made once and kept; the corners are rewritten each frame,
  // because size and colours can change. If the mesh cannot be made, the sky is left out, stars
  // and clouds included, and the next frame tries again.
  if (!sky_) {
    sky_ = g_.newMesh(4, true);
    if (sky_) sky_->setIndices(std::array<uint32_t, 6>{0, 1, 2, 0, 2, 3});
  }
  if (!sky_) return;
  auto corner = [](float x, float y, Colour c) {
    return host::MeshVertex{.x = x, .y = y, .r = channel(c.r), .g = channel(c.g), .b = channel(c.b)};
  };
  sky_->setVertices(0, std::array{corner(0, 0, sky.top), corner(w, 0, sky.top), corner(w, h, sky.bottom), corner(0, h, sky.bottom)});
  g_.draw(sky_, pictures_->white());

  if (sky.stars > .01f)
    for (const Star& star : stars()) {
      // Stars keep their size up to a height of 900 px and grow in proportion beyond it, so at
      // 1800 they are twice as large.
      const float size = star.size * std::max(1.f, h / 900);
      // The sine is brought into 0 … 1, so a star twinkles between 45 % and 100 % of the sky's
      // star strength, each with its own phase.
      g_.setColor({1, .97f, .88f, sky.stars * (.45f + .55f * (.5f + .5f * float(std::sin(frame.time * 1.3 + star.phase))))});
      g_.rectangle(true, {star.x * w, star.y * band, size, size});
    }
  if (sky.clouds > .01f) {
    // Clouds travel over more than the picture's width, so that they wrap around outside it. With
    // w = 720 the unit is 120 and the span 1200, and for a drift of 0 or more x runs from -240 to
    // just under 960.
    const float unit = w / 6, span = w + 4 * unit;
    g_.setColor(skyColor(sky.cloud, sky.clouds * .75f));
    for (const Cloud& cloud : clouds()) {
      // Speeds vary from .6 to 1.4 of the common drift. Scaling by w / 720 makes a cloud need the
      // same time to cross at any width.
      const double drift = sky.drift * (.6 + .8 * cloud.speed) * (w / 720);
      const float x = float(std::fmod(cloud.x * span + drift, span)) - 2 * unit, y = band * (.12f + .6f * cloud.y);
      const float size = unit * (.7f + .7f * cloud.size);
      for (const Cloud::Puff& puff : cloud.puffs) {
        const float half = size * (.45f + .4f * puff.size);
        // The puff picture is 16 px square, hence the divisions by 16. It is drawn twice as wide
        // as high: a `half` of 40 gives 80 × 40 px, and the offsets of `half` and `half / 2`
        // centre it.
        g_.draw(pictures_->puff(), x + (puff.x - .5f) * size * 1.4f - half, y + (puff.y - .5f) * size * .3f - half / 2,
                {.sx = half * 2 / 16, .sy = half / 16});
      }
    }
  }
  // The last star or cloud left its colour and transparency set, which would tint whatever is
  // drawn next.
  g_.setColor({});
}

}  // namespace voxel
