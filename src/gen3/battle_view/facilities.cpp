#include "gen3/battle_view/facilities.hpp"

#include "gen3/battle_view/arena.hpp"
#include "gen3/battle_view/dome.hpp"
#include "gen3/battle_view/palace.hpp"

namespace gen3 {

namespace {

// These two are walked through. The pyramid has its own chance to run away, and its own items for creatures to find; in the pike they find
// none.
class Pyramid final : public Facility {
 public:
  explicit Pyramid(Value data) : data_(std::move(data)) {}
  std::string_view kind() const override { return "pyramid"; }
  int runMultiplier() const override { return data_["runMultiplier"].whole(Facility::runMultiplier()); }
  std::optional<int> pickupItem() const override { return data_["find"].whole(); }

 private:
  const Value data_;
};

struct Pike final : Facility {
  std::string_view kind() const override { return "pike"; }
  std::optional<int> pickupItem() const override { return 0; }
};

}  // namespace

std::shared_ptr<Facility> makeFacility(Game& game, std::string_view kind) {
  if (kind == "pike") return std::make_shared<Pike>();
  const Ref<Table> file = game.cache.loadDataTable(game.cache.paths.CACHE_ROOT + "/frontier/battles.tdat");
  const Value own = file ? file->get(kind) : Value();
  if (!own.isTable()) return nullptr;
  const Ref<Table> data = own.table();
  if (kind == "arena") return std::make_shared<Arena>(game, data, file->get("dome")["windowText"]);
  if (kind == "dome") return std::make_shared<Dome>();
  if (kind == "palace") return std::make_shared<Palace>(data);
  if (kind == "pyramid") return std::make_shared<Pyramid>(own);
  return nullptr;
}

}  // namespace gen3
