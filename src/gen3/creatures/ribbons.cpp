#include "gen3/creatures/ribbons.hpp"

namespace gen3 {

struct Bits {
  int at, mask;
};

static std::optional<Bits> bitsOf(std::string_view key) {
  for (size_t i = 0; i < std::size(Ribbons::COUNTED); ++i)
    if (Ribbons::COUNTED[i] == key) return Bits{int(i) * 3, 7};
  return key == "champion" ? std::optional(Bits{15, 1}) : std::nullopt;
}

int Ribbons::get(const Creature& dez, std::string_view key) {
  const auto bits = bitsOf(key);
  return bits ? int(dez.ribbons >> bits->at) & bits->mask : 0;
}

bool Ribbons::set(Creature& dez, std::string_view key, int count) {
  const auto bits = bitsOf(key);
  if (!bits) return false;
  const uint32_t value = uint32_t(std::clamp(count, 0, bits->mask == 1 ? 1 : MAX));
  dez.ribbons = (dez.ribbons & ~(uint32_t(bits->mask) << bits->at)) | value << bits->at;
  return true;
}

}  // namespace gen3
