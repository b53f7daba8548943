// `BoxMedia`: pictures, animations, cries and music of the storage box.
#pragma once

#include "box/animation.hpp"
#include "box/cry.hpp"
#include "box/showcase_art.hpp"
#include "box/showcase_channel.hpp"
#include "core/caches.hpp"

namespace box {

struct BoxMedia {
  struct Needs {
    const core::Services& services;
    import::Importer& importer;
    Catalog& catalog;
    host::Files& files;
    sound::ChipAudio& chip;
    std::function<Ref<Table>()> options;
    host::Graphics* graphics = nullptr;
    host::Audio* audio = nullptr;
  };
  explicit BoxMedia(const Needs& needs);

  Catalog& catalog;
  CreaturePictures pictures;
  AnimatedSpecies moving;
  Themes themes;
  ShowcaseArt stages;
  Cry cries;
  ShowcaseMusic songs;
  ShowcaseChannel music;

  void reset();  // call it when the imported editions change
  core::Caches::Entry released;
  void silence() {
    cries.stop();
    music.stop();
  }
};

}  // namespace box
