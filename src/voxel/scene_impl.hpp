// Shared by the source files of `Scene`.
#pragma once

#include "voxel/scene.hpp"
#include "voxel/scene_pictures.hpp"

namespace voxel {

// Holds a reference to the graphics, which must outlive it. The returned references point to its
// own members, so they are valid only as long as this object.
struct Scene::Pictures {  // each is created on first use
  explicit Pictures(host::Graphics& g) : g(g) {}

  const Ref<host::Image>& white() {
    return kept(white_, host::Filter::Nearest, [] { return host::ImageData(1, 1, {255, 255, 255, 255}); });
  }
  const Ref<host::Image>& glow() { return kept(glow_, host::Filter::Linear, glowPicture); }
  const Ref<host::Image>& puff() { return kept(puff_, host::Filter::Linear, puffPicture); }
  const Ref<host::Image>& print() { return kept(print_, host::Filter::Linear, printPicture); }
  const Ref<host::Image>& shadow() { return kept(shadow_, host::Filter::Linear, shadowPicture); }
  const Ref<host::Image>& clouds() {
    // The wrap mode is set just once, right after creation, because the pattern has to repeat
    // beyond its edges.
    if (!clouds_) kept(clouds_, host::Filter::Linear, cloudPattern)->setWrap(host::Wrap::Repeat);
    return clouds_;
  }

 private:
  // `make` runs only while the image is missing, so later calls cost no more than a test. The
  // filter is set only on a newly created image.
  template <typename Make>
  const Ref<host::Image>& kept(Ref<host::Image>& image, host::Filter filter, Make make) {
    if (!image && (image = g.newImage(make()))) image->setFilter(filter);
    return image;
  }

  host::Graphics& g;
  Ref<host::Image> white_, glow_, puff_, print_, shadow_, clouds_;
};

}  // namespace voxel
