/*
 * Turns the places of the world into the tables for maps, tile sets, texts, trainers and
 * encounters. writeWorld gathers all places first, then takes one tile set after another and cuts
 * the places that use it into numbered blocks. World::add collects the rows for each place, with
 * Names making the labels that tie maps, pointers and prose together. The places of a tile set
 * share one growing block list, so its table and picture can be made only after the last of them
 * has been cut. The field table comes last.
 */
#include "practice/gen1/places.hpp"
#include "practice/gen1/story_places.hpp"
#include "practice/gen1/tables.hpp"

namespace practice::gen1 {
namespace {

// "HOME_HOUSE_1F" → "HomeHouse1F": floors stay as they are.
std::string camel(std::string_view id) {
  // A part counts as a floor if it is digits and a final F, with or without a B in front: "1F" and
  // "B1F" keep their capitals, while "BOY" becomes "Boy".
  std::string out;
  for (const std::string& part : split(id, '_')) {
    // The comparison gives 1 or 0, so exactly one leading B is skipped.
    std::string_view number = std::string_view(part).substr(part[0] == 'B');
    bool floor = number.size() > 1 && number.back() == 'F' && number.find_first_not_of("0123456789") == number.size() - 1;
    out += part[0];
    for (char letter : part.substr(1)) out += floor ? letter : char(std::tolower(letter));
  }
  return out;
}

// Unlike camel, this keeps all capitals: "KIVVET_TOWER_7F" becomes "KIVVETTOWER7F".
std::string joined(std::string_view id) {
  std::string out;
  for (char letter : id)
    if (letter != '_') out += letter;
  return out;
}

// Makes every name that depends on a place. For KIVVET_TOWER_7F and role GANG1, object gives
// "KIVVETTOWER7F_GANG1", text puts "TEXT_" before that, and line with "Battle" gives
// "_KivvetTower7FGang1BattleText". A role that starts with "=" is already a full object name and
// gets no map prefix. A role must not be empty, since its first letter is read.
struct Names {
  std::string map, label;
  explicit Names(const Place& place) : map(joined(place.id)), label(camel(place.id)) {}
  std::string object(std::string_view role) const { return role[0] == '=' ? std::string(role.substr(1)) : map + "_" + std::string(role); }
  std::string text(std::string_view role) const { return "TEXT_" + object(role); }
  std::string line(std::string_view role, std::string_view words = {}) const {
    return "_" + label + camel(role) + std::string(words) + "Text";
  }
};

// Decides what happens when a sign or person is spoken to. The four special kinds become a flag of
// the same name, and other kinds except "script" point to a line of prose. A script is marked
// "asm", and gets a list of goods only if the role is CLERK and the place has stock.
Value pointerOf(const Place& place, const Names& names, std::string_view role, std::string_view kind) {
  if (kind == "nurse" || kind == "pc" || kind == "statue" || kind == "push") return table({{kind, true}});
  if (kind != "script") return table({{"text", names.line(role)}});
  auto pointer = table({{"asm", true}});
  if (role == "CLERK" && !place.stock.empty()) {
    auto stock = list();
    for (const std::string& item : split(place.stock)) stock->append(item);
    pointer->set("mart", stock);
  }
  return pointer;
}

// Expects "rate: weight species level, ...", with the colon, so callers check for empty text
// first.
Value encountersOf(std::string_view text) {
  auto parts = split(text, ':');
  auto slots = list();
  int chance = 0;
  for (const std::string& entry : split(parts[1])) {
    auto slot = split(entry, ' ');
    // Chances are stored as running totals: weights 90, 70, 60 and 36 become 90, 160, 220 and 256.
    chance += std::stoi(slot[0]);
    slots->append(table({{"chance", chance}, {"species", slot[1]}, {"level", std::stoi(slot[2])}}));
  }
  return table({{"rate", std::stoi(parts[0])}, {"slots", slots}});
}

// Collects the rows of all places across all tile sets. Maps and encounters are keyed by place id,
// but pointers and headers by the label from Names.
struct World {
  Ref<Table> maps = table(), pointers = table(), headers = table(), encounters = table();

  void add(const Place& place, const std::vector<int>& blocks, int border, int width, int height) {
    Names names(place);
    // The scene is measured in cells and a block is two cells wide and high, so 20 by 18 cells are
    // stored as 10 by 9.
    auto map =
        table({{"label", names.label}, {"tileset", place.tileset}, {"width", width / 2}, {"height", height / 2}, {"borderBlock", border}});
    if (place.tileset.starts_with("OUTDOORS")) map->set("outdoor", true);
    if (place.dark) map->set("dark", true);
    for (int block : blocks) map->child("blocks").append(block);
    Table& warps = map->child("warps");
    for (const Door& door : place.doors) warps.append(table({{"x", door.x}, {"y", door.y}, {"destMap", door.to}, {"destWarp", door.door}}));
    Table& connections = map->child("connections");
    for (const Neighbour& next : place.neighbours) connections.set(next.side, table({{"map", next.map}, {"offset", next.offset}}));
    // Signs and people of a map write into the same text table, so a sign and a person must not
    // share a role.
    Table &signs = map->child("signs"), &texts = pointers->child(names.label);
    for (const Sign& sign : place.signs) {
      signs.append(table({{"x", sign.x}, {"y", sign.y}, {"text", names.text(sign.role)}}));
      texts.set(Value(names.text(sign.role)), pointerOf(place, names, sign.role, sign.kind));
    }
    for (const HiddenItem& find : place.hiddenItems)
      map->child("hiddenItems").append(table({{"x", find.x}, {"y", find.y}, {"item", find.item}}));
    // Creates the list even when nobody is there, so that every map has one.
    map->child("objects");
    for (const Person& person : place.people) addPerson(*map, place, names, person, texts);
    if (!place.grass.empty()) encounters->child(place.id).set("grass", encountersOf(place.grass));
    if (!place.water.empty()) encounters->child(place.id).set("water", encountersOf(place.water));
    maps->set(place.id, map);
  }

  void addPerson(Table& map, const Place& place, const Names& names, const Person& person, Table& texts) {
    auto object = table({{"name", names.object(person.role)},
                         {"sprite", person.sprite},
                         {"x", person.x},
                         {"y", person.y},
                         {"facing", person.facing},
                         {"move", person.kind == "walk" || person.kind == "push" ? person.kind : "stay"}});
    if (person.hidden) object->set("hidden", true);
    // Appended before the rest is filled in: the reference still reaches the same object, and the
    // count used for the trainer header below then includes this person.
    map.child("objects").append(object);
    // Something to pick up needs no text, so it ends here.
    if (!person.item.empty()) {
      object->set("item", person.item);
      return;
    }
    std::string text = names.text(person.role);
    object->set("text", text);
    if (person.trainer.empty()) {
      texts.set(Value(text), pointerOf(place, names, person.role, person.kind));
      return;
    }
    object->set("trainerClass", person.trainer);
    object->set("party", person.party);
    texts.set(Value(text),
              person.kind == "script" ? Value(table({{"asm", true}})) : Value(table({{"text", names.line(person.role, "After")}})));
    // A scripted trainer has its own script as the pointer, and its words after the battle go
    // under another label.
    std::string after = names.line(person.role, person.kind == "script" ? "PostBattleAdvice" : "After");
    auto header = table({{"range", person.range},
                         {"battle", names.line(person.role, "Battle")},
                         {"won", names.line(person.role, "Won")},
                         {"after", after}});
    if (!person.event.empty()) header->set("event", person.event);
    // The key is the person's position among the objects, counted from one. Putting somebody
    // earlier in the list therefore shifts the numbers of all trainers after them.
    headers->child(names.label).set(int(map.child("objects").length()), header);
  }
};

Value tableOf(const TileSet& set, const Ref<Table>& cutBlocks, std::string_view image) {
  auto blocks = list(), codes = list();
  for (const auto& block : set.blocks) {
    auto tiles = list();
    for (int tile : block) tiles->append(tile);
    blocks->append(tiles);
  }
  for (const auto& block : set.codes) codes->append(list({int(block[0]), int(block[1]), int(block[2]), int(block[3])}));
  // Without any saplings, cutBlocks is written as an empty value instead of an empty table.
  return table({{"image", "assets/generated/" + std::string(image) + ".png"},
                {"tilesPerRow", 16},
                {"blocks", blocks},
                {"collision", codes},
                {"cutBlocks", cutBlocks->size() ? Value(cutBlocks) : Value()}});
}

void writeField(Cartridge& cartridge) {
  // Only places given a landing cell get a "fly" entry; houses and routes leave it out.
  auto place = [](std::string_view name, int x, int y, std::optional<std::pair<int, int>> fly = {}) {
    auto row = table({{"name", name}, {"x", x}, {"y", y}});
    if (fly) row->set("fly", table({{"x", fly->first}, {"y", fly->second}}));
    return row;
  };
  auto locations = table({
      {"HOME_TOWN", place("NOOKTON", 8, 13, {{5, 6}})},
      {"HOME_HOUSE_1F", place("NOOKTON", 8, 13)},
      {"HOME_HOUSE_2F", place("NOOKTON", 8, 13)},
      {"SEMMETS_HOUSE", place("NOOKTON", 8, 13)},
      {"MENTORS_LAB", place("NOOKTON", 8, 13)},
      {"ROUTE_1", place("ROUTE 1", 8, 11)},
      {"TOWN2_CITY", place("MARKET BARROW", 8, 9, {{6, 17}})},
      {"TOWN2_MART", place("MARKET BARROW", 8, 9)},
      {"TOWN2_KIVCENTER", place("MARKET BARROW", 8, 9)},
      {"TOWN2_SCHOOL_HOUSE", place("MARKET BARROW", 8, 9)},
      {"TOWN2_GYM", place("MARKET BARROW", 8, 9)},
      {"ROUTE_22", place("ROUTE 22", 5, 9)},
      {"ROUTE_2", place("ROUTE 2", 8, 7)},
      {"FIRST_FOREST", place("HUSH WOOD", 8, 5)},
  });
  // A single slot with chance 256 fills the whole range, on the same scale as the running totals
  // in encountersOf.
  auto catches = [](std::string_view species, int level) {
    return list({table({{"chance", 256}, {"species", species}, {"level", level}})});
  };
  cartridge.data(
      "field",
      table({
          {"boot", table({{"startMap", "HOME_HOUSE_2F"},
                          {"startX", 3},
                          {"startY", 6},
                          {"startFacing", "down"},
                          {"startMoney", 3000},
                          {"lastHeal", table({{"map", "HOME_TOWN"}, {"x", 5}, {"y", 6}})}})},
          {"presetNames", table({{"player", list({"WREN", "TOBY", "ALMA"})}, {"rival", list({"BRAM", "ODELL", "PIP"})}})},
          {"trades", list({table({{"give", "DEZ_009"}, {"get", "DEZ_017"}, {"dialogset", 1}, {"nickname", "SIPPY"}})})},
          {"oldManBattle", table({{"species", "DEZ_009"}, {"level", 5}})},
          {"introSpeech", table({{"demoSpecies", cartridge.hasFollower() ? "FOLLOWER" : "DEZ_007"}})},
          {"townMap", table({{"locations", locations}})},
          {"fishing", table({{"old", catches("DEZ_017", 5)}, {"good", catches("DEZ_017", 12)}, {"super", catches("DEZ_018", 20)}})},
      }));
}

}  // namespace

void writeWorld(Cartridge& cartridge) {
  TileSets sets = {
      {"OUTDOORS", outdoorLooks()}, {"HOUSE", indoorLooks()}, {"LABORATORY", laboratoryLooks()}, {"SHOP", shopLooks()},
      {"CENTRE", centreLooks()},    {"GYM", gymLooks()},      {"FOREST", forestLooks()},
  };
  std::vector<Place> places;
  // The elements of a braced list are constant, so each group is copied once, and only then can
  // its places be moved out.
  for (auto group : {homeTown(), secondTown(), roads()})
    for (Place& place : group) places.push_back(std::move(place));
  addStory(places, sets);
  // Has to come after all places are gathered and before any is cut, as the maps are made from the
  // places as they stand then.
  if (cartridge.hasFollower()) makeThird(places);

  World world;
  auto tilesets = table();
  for (const auto& [id, looks] : sets) {
    TileSet set;
    // Runs while the set is still empty, before the places add their blocks.
    pinBlocks(id, set, looks);
    auto cutBlocks = table();
    for (const Place& place : places) {
      // A place whose tile set is not in sets matches in no round and gets no map.
      if (place.tileset != id) continue;
      int border = set.cut(Scene(place.border, looks))[0];
      Scene scene(place.plan, looks);
      std::vector<int> blocks = set.cut(scene);
      world.add(place, blocks, border, scene.width, scene.height);
      // Where a sapling stands, the same place without it.
      std::string open(place.plan);
      // One letter replaces another, so the plan keeps its size and both cuts can be compared
      // block by block.
      std::replace(open.begin(), open.end(), 'c', ',');
      if (!id.starts_with("OUTDOORS") || open == place.plan) continue;
      // This cut also adds the open blocks to the set, so it must happen before the table and the
      // picture are made.
      std::vector<int> without = set.cut(Scene(open, looks));
      for (size_t i = 0; i < blocks.size(); ++i)
        if (without[i] != blocks[i]) cutBlocks->set(blocks[i], without[i]);
    }
    std::string image = "tilesets/" + lower(id);
    tilesets->set(id, tableOf(set, cutBlocks, image));
    cartridge.picture(image, set.sheet(), Cartridge::Clear::No);
  }
  cartridge.data("maps", world.maps);
  cartridge.data("tilesets", tilesets);
  cartridge.data("text_pointers", world.pointers);
  cartridge.data("trainer_headers", world.headers);
  cartridge.data("encounters", world.encounters);
  // Writes the field table as a whole; the stairs are then added to it under a key of their own.
  writeField(cartridge);
  auto stairs = table({{"block", 0}, {"back", 1}, {"gate", 2}, {"desk", 3}});  // on the floor that all centres share
  for (const Place& place : places)
    if (place.tileset == "CENTRE") stairs->set(place.id, table({{"x", 0}, {"y", 3}}));
  cartridge.data("field", stairs, "unionStairs");
}

}  // namespace practice::gen1
