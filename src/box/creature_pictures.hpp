// `CreaturePictures`: pictures of stored creatures, from the newest imported edition that has the species. Without graphics there are none.
#pragma once

#include <map>
#include <memory>

#include "box/catalog.hpp"
#include "host/graphics.hpp"

namespace core {
struct Services;
}
namespace import {
class Importer;
}

namespace box {

class CreaturePictures {
 public:
  static constexpr size_t MAX_PICTURES = 512;  // pictures; beyond that the cache is cleared

  struct Needs {
    const core::Services& services;
    import::Importer& importer;
    Catalog& catalog;
    host::Graphics* graphics = nullptr;
  };
  struct Art {
    Ref<host::Image> front, icon;  // at most 64×64, and 32×32; either may be missing
    std::string version;           // the edition whose picture it is
    Ref<Table> dez;                // the creature converted to that edition's species
  };

  explicit CreaturePictures(const Needs& needs);
  ~CreaturePictures();

  const Art* of(const Value& entry);  // null: no imported edition has its picture. Valid until the next call
  // The further frames of an animated front picture, in generation 3.
  std::vector<Ref<host::Image>> frames(const std::string& version, int species, bool shiny, size_t most);
  void reset();

 private:
  struct Edition;
  Edition& edition(std::string_view id);
  Ref<host::Image> image(const std::optional<host::ImageData>& pixels);
  void draw(Art& art, const Value& display);

  Needs needs_;
  std::map<std::string, std::unique_ptr<Edition>, std::less<>> editions_;
  std::map<std::string, Art> known_;
};

}  // namespace box
