#include "gen3/field/doors.hpp"

#include "gen3/field/field.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

auto Doors::getDoorEntryAt(std::string_view map, int x, int y) const -> std::optional<DoorEntry> { return {}; }
auto Doors::soundFor(std::string_view kind) const -> std::string { return {}; }
auto Doors::getSoundForWarp(std::string_view map, int x, int y, bool door) const -> Sound { return {}; }
auto Doors::open(std::string_view map, int x, int y, const Options& options, Done done) -> const Active& { return active_.emplace(); }
auto Doors::holdOpen(std::string_view map, int x, int y, const Options& options) -> const Active& { return active_.emplace(); }
auto Doors::close(std::string_view map, int x, int y, const Options& options, Done done) -> const Active& { return active_.emplace(); }
auto Doors::closeAfterDelay(std::string_view map, int x, int y, int delay, const Options& options, Done done) -> const Active& {
  return active_.emplace();
}
void Doors::update() {}
void Doors::draw(host::Graphics& graphics, float camX, float camY, int canvasW, int canvasH) {}
void Doors::release() {}

}  // namespace gen3
