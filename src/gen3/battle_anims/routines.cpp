#include "gen3/battle_anims/routines.hpp"

namespace gen3 {

void add(AnimNames& names, SpriteNames sprites, TaskNames tasks) {
  for (const auto& [name, callback] : sprites) names.callbacks.insert_or_assign(std::string(name), callback);
  for (const auto& [name, func] : tasks) names.add(name, func);
}

void addOtherNames(AnimNames& names) {
  static constexpr std::pair<std::string_view, std::string_view> SPRITES[] = {{"sub_80794A8", "ThrowProjectile"}};
  for (const auto& [other, name] : SPRITES) names.callbacks.insert_or_assign(std::string(other), names.callbacks.at(std::string(name)));
}

}  // namespace gen3
