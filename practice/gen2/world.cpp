/*
 * Turns places, whose plans are drawn as text, into the maps, tile sets, scripts and texts of the
 * cartridge. The work goes tile set by tile set: the plans of its places are cut into blocks, each
 * place is written with the numbers of its blocks, and the tile set follows once its last place is
 * done. Maps, scripts and texts gather in tables shared by all the tile sets and reach the
 * cartridge at the end. Within a place the scripts must come before the people, who look theirs
 * up.
 */
#include "practice/gen2/places.hpp"
#include "practice/gen2/script_text.hpp"
#include "practice/gen2/tables.hpp"

namespace practice::gen2 {
namespace {

// Serves for one call of write. It keeps a reference to the cartridge, which must outlive it.
class World {
 public:
  explicit World(Cartridge& cartridge) : cartridge_(cartridge) {}

  void write() {
    std::vector<Place> places = allPlaces();
    // A place is written only by way of its tile set, so one whose tile set isn't named here gets
    // no map.
    for (std::string_view id : {"OUTDOORS", "HOUSE", "SHOP", "CENTRE", "HOMES", "GYMS", "CAVES", "HALLS"}) writeTileset(id, places);
    cartridge_.data("maps", maps_);
    cartridge_.data("tilesets", tilesets_);
    cartridge_.data("scripts", scripts_);
    cartridge_.data("text", texts_);
    cartridge_.value("std_scripts", table({{"fruit_tree", "yard.fruit"}}));
    auto sprites = list();
    for (std::string_view sprite : {"GIRL", "BOY", "BOY", "BOY", "BOY", "BOY", "BOY", "BOY"}) sprites->append(sprite);
    cartridge_.value("initial_events", table({{"events", list({"EVENT_TILDA_AT_CLOCK"})}, {"variableSprites", sprites}}));
  }

 private:
  void writeTileset(std::string_view id, const std::vector<Place>& places) {
    const std::vector<Look> looks = looksOf(id);
    // Block numbers count within this one set and mean nothing in another.
    TileSet set;
    auto cutBlocks = table();
    // A scene of two by two cells is exactly one block, hence the [0]. Both are cut before the
    // places because writePlace hands their numbers to the scripts.
    if (id == "CAVES") {
      open_ = set.cut(Scene("..\n..", looks))[0];
      heaps_ = set.cut(Scene("rr\nrr", looks))[0];
    }
    for (const Place& place : places) {
      if (place.tileset != id) continue;
      int border = set.cut(Scene(place.border, looks))[0];
      Scene scene(place.plan, looks);
      std::vector<int> blocks = set.cut(scene);
      writePlace(place, blocks, border, scene.width, scene.height);
      // The same place without its saplings and whirlpools.
      std::string open(place.plan);
      // Only outdoors does 'c' change; elsewhere it is replaced by itself. 'N' becomes 'w'
      // everywhere.
      std::ranges::replace(open, 'c', id == "OUTDOORS" ? ',' : 'c');
      std::ranges::replace(open, 'N', 'w');
      if (open == place.plan) continue;
      // Cutting the cleared plan also puts its blocks into the set, so this must happen before the
      // sheet is drawn. Letters are swapped one for one, so both lists have the same length and
      // order: blocks 4, 9 against 4, 12 record that 9 turns into 12.
      std::vector<int> without = set.cut(Scene(open, looks));
      for (size_t i = 0; i < blocks.size(); ++i)
        if (without[i] != blocks[i]) cutBlocks->set(blocks[i], without[i]);
    }
    std::string image = "tilesets/" + lower(id);
    cartridge_.picture(image, set.sheet(), Cartridge::Clear::No);
    if (id == "OUTDOORS") writeRoofs(set);
    auto tiles = list(), codes = list(), slots = list();
    for (const auto& block : set.blocks) {
      auto row = list();
      for (int tile : block) row->append(tile);
      tiles->append(row);
    }
    // Four codes to a block, one for each of its cells.
    for (const auto& block : set.codes) codes->append(list({int(block[0]), int(block[1]), int(block[2]), int(block[3])}));
    for (uint8_t colourCode : set.colourCode) slots->append(slotOf(colourCode));
    auto row = table({{"image", "assets/generated/" + image + ".png"},
                      {"tilesPerRow", 16},
                      {"blocks", tiles},
                      {"collision", codes},
                      {"tilePalettes", slots}});
    if (cutBlocks->size()) row->set("cutBlocks", cutBlocks);
    tilesets_->set(id, row);
  }

  // On the quay the roofs are laid in stripes.
  void writeRoofs(const TileSet& set) {
    constexpr int ROOFS = 7;  // their slot of colours
    // A copy to paint on; the sheet of the tile set itself stays as it was written.
    Picture sheet = set.sheet();
    // The condition on the slot stands in the inner loop, so tiles of other colours are passed
    // over without a pixel touched.
    for (size_t tile = 0; tile < set.colourCode.size(); ++tile)
      for (int p = 0; slotOf(set.colourCode[tile]) == ROOFS && p < 64; ++p) {
        // The sheet is 16 tiles wide. Pixel 13 of tile 18 lies at x = 16 + 5 = 21, y = 8 + 1 = 9.
        const int x = int(tile % 16) * 8 + p % 8, y = int(tile / 16) * 8 + p / 8, shade = sheet.at(x, y);
        // Four divides the tile's width of eight, so p % 4 depends on the column alone and the
        // stripes run upright, two pixels each. Other shades keep their shape.
        if (shade == 1 || shade == 2) sheet.set(x, y, p % 4 < 2 ? 1 : 2);
      }
    cartridge_.picture("tilesets/roofs_quay", sheet, Cartridge::Clear::No);
    cartridge_.value("roofs", table({{"R1_PORT", table({{"image", "assets/generated/tilesets/roofs_quay.png"}, {"first", 0}})}}));
  }

  // Width and height come in cells and are halved, since a block is two cells each way.
  void writePlace(const Place& place, const std::vector<int>& blocks, int border, int width, int height) {
    auto map = table({{"label", place.id},
                      {"environment", place.environment},
                      {"landmark", place.landmark},
                      {"tileset", place.tileset},
                      {"width", width / 2},
                      {"height", height / 2},
                      {"borderBlock", border},
                      {"fishGroup", place.dark ? "FISHGROUP_SWARMFISH_1" : "FISHGROUP_POND"}});
    if (place.environment == "TOWN" || place.environment == "ROUTE") map->set("outdoor", true);
    if (place.dark) map->set("dark", true);
    for (int block : blocks) map->child("blocks").append(block);
    Table &warps = map->child("warps"), &connections = map->child("connections"), &signs = map->child("signs"),
          &objects = map->child("objects");
    for (const Door& door : place.doors) warps.append(table({{"x", door.x}, {"y", door.y}, {"destMap", door.to}, {"destWarp", door.door}}));
    for (const Connection& seam : place.connections) connections.set(seam.side, table({{"map", seam.map}, {"offset", seam.offset}}));
    for (const Sign& sign : place.signs) signs.append(table({{"x", sign.x}, {"y", sign.y}, {"script", key(place, sign.script)}}));
    // The key is made inside the loop, so a place with nothing hidden has no such list.
    for (const HiddenItem& find : place.hiddenItems)
      map->child("hiddenItems").append(table({{"x", find.x}, {"y", find.y}, {"item", find.item}}));
    for (const SceneTrigger& spot : place.sceneTriggers)
      map->child("coordEvents").append(table({{"x", spot.x}, {"y", spot.y}, {"scene", spot.scene}, {"script", key(place, spot.script)}}));
    point(*map, "healPoint", place.healPoint);
    point(*map, "townFly", place.townFly);
    // Holds one pair, "kind=script"; the part after the sign is needed.
    if (!place.callbacks.empty()) {
      auto parts = split(place.callbacks, '=');
      map->child("callbacks").set(std::string_view(parts[0]), key(place, parts[1]));
    }
    // Scenes are numbered from 0: the size is read before the new one goes in.
    for (std::string_view scene : place.scenes) map->child("scenes").set(int(map->child("scenes").size()), key(place, scene));

    // Gives the words in scripts their values; whatever is neither "home" nor "open" becomes the
    // heaps. The block numbers fit places of CAVES only.
    addScripts(*scripts_, lower(place.id), place.scripts, [&](std::string_view word) {
      return word == "home" ? Value(table({{"home", true}})) : word == "open" ? Value(open_) : Value(heaps_);
    });
    for (const Person& person : place.people) objects.append(objectOf(place, person));
    maps_->set(place.id, map);
  }

  Value objectOf(const Place& place, const Person& person) {
    std::string name = std::string(place.id) + "_" + std::string(person.role), script = key(place, lower(person.role));
    auto object = table(
        {{"name", name}, {"sprite", person.sprite}, {"x", person.x}, {"y", person.y}, {"facing", person.facing}, {"move", person.move}});
    if (!person.event.empty()) object->set("event", person.event);
    if (person.to) object->set("hours", list({person.from, person.to}));
    for (int day : person.days) object->child("days").append(day);
    // An item on the ground ends here, with no script or beaten event. Its found event replaces
    // one that the person may have named.
    if (!person.item.empty()) {
      object->set("item", person.item);
      object->set("event", "EVENT_FOUND_" + name);
      return object;
    }
    if (!person.trainer.empty()) {
      object->set("trainerClass", person.trainer);
      object->set("party", person.party);
      object->set("range", person.range);
      for (auto [kind, words] : {std::pair{"battle", person.battle}, {"won", person.won}, {"after", person.after}}) {
        std::string label = script + "." + kind;
        texts_->set(std::string_view(label), page(words));
        object->set(kind, label);
      }
    }
    std::string beaten = person.beaten.empty() ? "EVENT_BEAT_" + name : std::string(person.beaten);
    object->set("beaten", beaten);
    // Someone without a script stays without the key, which is why addScripts has to run first.
    Value rows = scripts_->get(std::string_view(script));
    if (!rows.isTable()) return object;
    object->set("script", script);
    // Changes the script where it lies in scripts_, so two people of one place mustn't share a
    // role, or the turn would be added twice.
    turnFirst(*rows.table());
    return object;
  }

  // People turn to the player before they speak.
  static void turnFirst(Table& rows) {
    // Collected first, since the table is emptied before it is filled again: rows a, b become
    // face_player, a, b.
    std::vector<Value> all{base::list({"face_player"})};
    for (size_t i = 1; i <= rows.length(); ++i) all.push_back(rows.get(double(i)));
    rows.clear();
    for (const Value& row : all) rows.append(row);
  }

  // Must build the same prefix that addScripts is given, or lookups miss.
  static std::string key(const Place& place, std::string_view name) { return lower(place.id) + "." + std::string(name); }
  static void point(Table& map, std::string_view name, std::string_view text) {
    // "5 7" gives x 5 and y 7; text without exactly two parts, such as none at all, sets nothing.
    auto parts = split(text, ' ');
    if (parts.size() == 2) map.set(name, table({{"x", std::stoi(parts[0])}, {"y", std::stoi(parts[1])}}));
  }

  Cartridge& cartridge_;
  // Stay 0 until CAVES has its turn, then keep its block numbers.
  int open_ = 0, heaps_ = 0;
  Ref<Table> maps_ = table(), tilesets_ = table(), scripts_ = table(), texts_ = table();
};

}  // namespace

void writeWorld(Cartridge& cartridge) { World(cartridge).write(); }

}  // namespace practice::gen2
