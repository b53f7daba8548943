#include "gen3/battle_view/facilities.hpp"

#include "gen3/battle_view/arena.hpp"
#include "gen3/battle_view/dome.hpp"
#include "gen3/battle_view/palace.hpp"

namespace gen3 {

std::shared_ptr<Facility> makeFacility(Game& game, std::string_view kind) {
  const Ref<Table> file = game.cache.loadDataTable(game.cache.paths.CACHE_ROOT + "/frontier/battles.tdat");
  const Value own = file ? file->get(kind) : Value();
  if (!own.isTable()) return nullptr;
  const Ref<Table> data = own.table();
  if (kind == "arena") return std::make_shared<Arena>(game, data, file->get("dome")["windowText"]);
  if (kind == "dome") return std::make_shared<Dome>();
  if (kind == "palace") return std::make_shared<Palace>(data);
  return nullptr;
}

}  // namespace gen3
