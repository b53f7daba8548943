/*
 * Turns the description of a world into the files of a cartridge: layouts, warps, events, scripts,
 * encounters, tile sets and doors. The constructor builds the tile set pairs and numbers the maps.
 * write() then lays each place and gathers its rows in shared tables, and only afterwards writes
 * the scripts that lead from place to place, since those need the finished layouts. The common
 * scripts and the void fields follow, and the tile sets go out after them because laying a field
 * can still add to them. A place or script that is named but not found ends the run with an
 * exception.
 */
#include <stdexcept>

#include "import/cell_codes.hpp"
#include "practice/gen3/script_text.hpp"
#include "practice/gen3/tables.hpp"

namespace practice::gen3 {
namespace {

// "home_town" → "HomeTown", as labels and map lists spell it.
std::string camel(std::string_view id) {
  // A part that starts with a digit keeps its letters as they are, the others are lowered after
  // the first: "HOUSE_2F" becomes "House2F".
  std::string out;
  for (const std::string& part : split(id, '_')) {
    out += part[0];
    for (char letter : part.substr(1)) out += std::isdigit(part[0]) ? letter : char(std::tolower(letter));
  }
  return out;
}

// Serves for one run of write(): the tables, the door sets and the count of hidden items grow
// while places are added and are not reset.
class WorldWriter {
 public:
  WorldWriter(Cartridge& cartridge, Constants& constants, const World& world, bool dunmere)
      : cartridge_(cartridge), constants_(constants), world_(world), dunmere_(dunmere) {
    // The style is taken as a copy because its pins are added here. Each named letter is pinned to
    // the number of its METATILE_ constant before the pair is built from the style.
    for (TilesetPair::Style style : world.pairs) {
      for (auto [letter, name] : style.named) style.pins.emplace_back(letter, constants.of("METATILE_" + std::string(name)));
      pairs_.emplace(style.name, TilesetPair(metatiles_, style));
    }
    // All places get their numbers before the first is added, since a warp may lead to a place
    // that comes later in the list.
    numberPlaces();
  }

  void write() {
    for (const Place& place : world_.places) add(place);
    // A service has a key here only if addScripts() left an empty list for it. The list is filled
    // in this second pass because the trips look for free cells in the layouts of other places.
    for (const Place& place : world_.places)
      for (std::string_view service : SERVICES)
        if (const std::string key = keyOf(idOf(place.id), service); scripts_.rows->has(Value(key))) {
          if (service == "sparring")
            writeSparring(scripts_, key);
          else
            addService(place, service);
        }
    // The common talk belongs to no map, hence the empty id. It has to be read before
    // addStandardScripts(), which searches the rows for its keys.
    readScripts(world_.talk, "", {}, numberOf(), scripts_);
    addStandardScripts();
    Ref<Table> beyond = voidFill();  // its cells become part of the tile sets
    writePairs();
    auto file = [&](std::string_view name, const Ref<Table>& value) { cartridge_.data(ROOT + std::string(name) + ".tdat", value); };
    // The registry also carries the ice table, so it is built after all places have been added.
    file("registry", registry(beyond));
    file("native/manifest", table({{"layouts", layouts_}}));
    file("warps", warps_);
    file("connections", connections_);
    file("encounters", encounters_);
    file("region_map/map_sections", table({{"sections", sections_}}));
    file("region_map/heal_locations", table({{"model", dunmere_ ? Value("heal_row") : Value()}, {"whiteout", healPoints()}}));
    file("region_map/fly_destinations", table({{"fly_destinations", flights_}}));
    file("scripts/bundle", table({{"scripts", scripts_.rows},
                                  {"labels", scripts_.labels},
                                  {"movements", scripts_.movements},
                                  {"text", scripts_.texts},
                                  {"std", standard_},
                                  {"mapScripts", mapScripts_},
                                  {"events", events_},
                                  {"choices", scripts_.choices},
                                  {"behaviorScripts", behaviourScripts_}}));
  }

 private:
  static constexpr std::string_view SERVICES[] = {"timetable", "ferry", "sparring"};

  std::string idOf(std::string_view place) const { return std::string(world_.prefix) + std::string(place); }
  static bool isPublic(std::string_view pair) {
    for (std::string_view word : {"mart", "center", "shop", "centre"})
      if (pair.ends_with(word)) return true;
    return false;
  }
  // Searches by the bare id, without the world's prefix, and throws when there is none. Other
  // methods pass names through here even when they need only the id, so that a misspelt one stops
  // the run.
  const Place& placeOf(std::string_view id) const {
    for (const Place& place : world_.places)
      if (place.id == id) return place;
    throw std::runtime_error("no place called " + std::string(id));
  }
  // The returned function keeps a pointer to this writer and must not outlive it.
  NumberOf numberOf() const {
    return [this](std::string_view name) { return constants_.find(name); };
  }

  // Group 0 is outdoors, the others are houses; a place may have a fixed number.
  void numberPlaces() {
    // The next number to give out in each group. Fixed numbers do not move it, so they have to lie
    // outside the run counted here: two places of group 0 without a number get 0 and 1.
    std::map<int, int> next;
    for (const Place& place : world_.places) {
      // A number of 0 counts as no fixed number, and the group given with the place is then
      // ignored as well.
      int group = place.number ? place.group : place.type == 8 ? 1 : 0;
      int number = place.number ? place.number : next[group]++;
      numbers_.emplace(place.id, std::pair(group, number));
      constants_.add("map_groups", "MAP_" + std::string(place.id), table({{"group", group}, {"num", number}, {"name", camel(place.id)}}));
      if (!sectionNumbers_.contains(place.section)) {
        // Sections are numbered from 1 in the order in which places first mention them, so moving
        // a place in the list can renumber them.
        int section = int(sectionNumbers_.size()) + 1;
        sectionNumbers_.emplace(place.section, section);
        sections_->set(section, table({{"name", place.section}}));
        std::string name;
        for (char letter : place.section) name += letter == ' ' ? '_' : letter;
        constants_.add("region_map_sections", "MAPSEC_" + name, section);
      }
    }
    // Counts from 1 in the order of the list. healPoints() numbers its rows the same way, and the
    // two must stay in step.
    for (size_t i = 0; i < world_.healPoints.size(); ++i)
      constants_.add("heal_locations", "HEAL_LOCATION_" + std::string(world_.healPoints[i].map), int(i) + 1);
  }

  void add(const Place& place) {
    const std::string id = idOf(place.id);
    TilesetPair& pair = pairs_.at(place.pair);
    Layout layout = pair.lay(place.plan, place.border, place.patches);
    cartridge_.bytes(ROOT + "native/layouts/" + id + ".mid", layout.file());
    // Has to be stored before the search for a landing cell further down, because roomBeside()
    // reads the layout from here.
    laid_.emplace(place.id, layout);
    for (int i = 0; i + 1 < int(layout.cells.size()); ++i) {  // two leaves side by side open as one
      auto door = [&](int at) { return metatiles_.at(layout.cells[size_t(at)].metatile).behaviour == "WARP_DOOR"; };
      // Keyed by the metatile of the left leaf and not by the map, so addDoor() draws both leaves
      // wherever that metatile is used.
      if (door(i) && door(i + 1)) wide_[layout.cells[size_t(i)].metatile] = layout.cells[size_t(i) + 1].metatile;
    }
    // The set is complete only when all places have been added; addDoor() reads it later to choose
    // the sound. A warp without a destination is passed over.
    for (const Warp& warp : place.warps)  // shops and healing houses have glass doors
      if (!warp.to.empty() && isPublic(placeOf(warp.to).pair))
        sliding_.insert(layout.cells[size_t(warp.y * layout.width + warp.x)].metatile);
    layouts_->set(Value(id),
                  table({{"file", "layouts/" + id + ".mid"}, {"pair", place.pair}, {"width", layout.width}, {"height", layout.height}}));
    addWays(place, id);
    addEvents(place, id, layout);
    addScripts(place, id);
    // Asks for a row that addScripts() creates, so it must come after that call.
    if (scripts_.rows->has(Value(keyOf(id, "onBreak")))) addIce(layout);
    addWild(place.wild, id);
    int section = sectionNumbers_.at(place.section);
    // The landing cell is sought around the first warp in the list, so the order of a town's warps
    // matters. If all four cells beside it are taken, the run stops.
    if (place.type == 1 && !place.warps.empty())  // a player who flies lands in front of the first house
    {
      auto [x, y] = freeBeside(place, place.warps[0].x, place.warps[0].y);
      flights_->set(section, table({{"map", id}, {"x", x}, {"y", y}, {"mapsec", section}}));
    }
  }

  // Ice that bears the player once: which cells, and what they turn into.
  void addIce(const Layout& layout) {
    // The cell number is split by the width: in a layout 20 wide, cell 45 is x 5, y 2. There is
    // one ice table for the whole world, so a second map with an "onBreak" script would replace
    // the cells of the first.
    auto cells = list();
    for (int i = 0; i < int(layout.cells.size()); ++i) {
      const int metatile = layout.cells[size_t(i)].metatile;
      const std::string_view kind = metatiles_.at(metatile).behaviour;
      if (kind == "THIN_ICE") cells->append(table({{"x", i % layout.width}, {"y", i / layout.width}}));
      if (kind == "CRACKED_ICE") ice_->set("cracked", metatile);
      if (kind == "FALL_WARP") ice_->set("hole", metatile);
    }
    ice_->set("coords", cells);
  }

  void addWays(const Place& place, const std::string& id) {
    auto warps = list();
    for (const Warp& warp : place.warps) {
      // A warp without a destination gets the same marker for group and number and no destMap.
      if (warp.to.empty()) {
        constexpr int WHEREVER = 0x7F;
        warps->append(table({{"x", warp.x}, {"y", warp.y}, {"mapGroup", 0x7F}, {"mapNum", WHEREVER}, {"destWarp", 1}}));
        continue;
      }
      const Place& there = placeOf(warp.to);
      // Warps are counted from 1 in the description, so warp 2 is the second entry, at index 1.
      // The landing cell is copied from the other map's own warp and so follows it when it is
      // moved.
      const Warp& landing = there.warps.at(size_t(warp.warp) - 1);
      auto [group, number] = numbers_.at(warp.to);
      warps->append(table({{"x", warp.x},
                           {"y", warp.y},
                           {"destMap", idOf(warp.to)},
                           {"mapGroup", group},
                           {"mapNum", number},
                           {"destWarp", warp.warp},
                           {"destX", landing.x},
                           {"destY", landing.y}}));
    }
    warps_->set(Value(id), warps);
    auto neighbours = list();
    for (const Neighbour& next : place.neighbours)
      neighbours->append(table({{"dir", next.side}, {"map", idOf(placeOf(next.map).id)}, {"offset", next.offset}}));
    // A map without neighbours gets no entry at all, whereas its list of warps is written even
    // when it is empty.
    if (neighbours->size()) connections_->set(Value(id), neighbours);
  }

  static std::string keyOf(const std::string& map, std::string_view script) { return map + "." + std::string(script); }

  void addEvents(const Place& place, const std::string& id, const Layout& layout) {
    // The elevation of a person comes from the cell underfoot and is not given in the description.
    auto height = [&](int x, int y) { return int(layout.cells.at(size_t(y * layout.width + x)).elevation); };
    auto objects = list(), signs = list(), stepTriggers = list();
    for (const Person& person : place.people) {
      // Local ids count from 1 in the order of the place's people, so putting someone in the
      // middle changes the ids of all who follow.
      auto object = table({{"localId", objects->length() + 1},
                           {"x", person.x},
                           {"y", person.y},
                           {"elevation", height(person.x, person.y)},
                           {"graphicsId", constants_.of("OBJ_EVENT_GFX_" + std::string(person.graphics))},
                           {"movementType", person.movement},
                           {"flag", person.flag.empty() ? 0 : constants_.of(person.flag)},
                           {"trainerType", person.trainerType},
                           {"range", person.range}});
      // These three fields are set only when they have something to say, while flag is always
      // there and is 0 for a person without one.
      if (!person.script.empty()) object->set("scriptKey", keyOf(id, person.script));
      if (person.berryTree) object->set("berryTree", person.berryTree);
      if (!person.disguise.empty()) object->set("disguise", person.disguise);
      objects->append(object);
    }
    for (const Sign& sign : place.signs)
      signs->append(table(
          {{"x", sign.x}, {"y", sign.y}, {"elevation", 0}, {"kind", sign.side}, {"type", "sign"}, {"scriptKey", keyOf(id, sign.script)}}));
    // These keys have no map id in front, because one script from the common talk serves the same
    // thing on every map.
    for (const auto& [x, y, script] : thingsOf(place, layout))
      signs->append(table({{"x", x}, {"y", y}, {"elevation", 0}, {"kind", 1}, {"type", "sign"}, {"scriptKey", script}}));
    // The count runs on over all maps, so no two finds share a flag: the first gets 0x3E8, the
    // fourth 0x3EB. A find added to an early place shifts the flags of all later ones.
    for (const HiddenItem& find : place.hiddenItems) {
      int item = find.item.empty() ? 0 : constants_.of(find.item);
      signs->append(table({{"x", find.x},
                           {"y", find.y},
                           {"elevation", 0},
                           {"kind", 7},
                           {"type", "hidden_item"},
                           {"flag", 0x3E8 + finds_++},
                           {"item", item},
                           {"quantity", find.quantity},
                           {"underfoot", find.underfoot}}));
    }
    for (const StepTrigger& step : place.stepTriggers) {
      auto row = table({{"x", step.x}, {"y", step.y}, {"elevation", 0}, {"scriptPtr", 0}, {"value", step.value}});
      // A trigger without a script carries its weather in "var" and keeps scriptPtr at 0. One with
      // a script has scriptPtr 1 and the number of its variable there.
      if (step.script.empty()) {
        row->set("var", step.weather);
      } else {
        row->set("scriptKey", keyOf(id, step.script));
        row->set("scriptPtr", 1);
        row->set("var", constants_.of(step.variable));
      }
      stepTriggers->append(row);
    }
    events_->set(Value(id), table({{"objects", objects}, {"bgEvents", signs}, {"coordEvents", stepTriggers}}));
  }

  // A thing that can be read although no sign stands there.
  struct Thing {
    int x, y;
    std::string script;
  };
  std::vector<Thing> thingsOf(const Place& place, const Layout& layout) const {
    std::string letters = place.plan;
    // Without the line ends, letter i of the plan and cell i of the layout are the same place.
    std::erase(letters, '\n');
    std::vector<Thing> all;
    // Stops one row early, because the last row has no cell below it from which a thing could be
    // read.
    for (int i = 0; i + layout.width < int(letters.size()); ++i) {
      const int x = i % layout.width, y = i / layout.width;
      const std::string script = "thing." + std::string(pairs_.at(place.pair).groundOf(letters[size_t(i)]).thing);
      // Looks in the raw text because the common talk is read only after all places. The line ends
      // on both sides make it match a whole line, so "thing.pot" is not found in "thing.pottery".
      const bool known = world_.talk.find("\n" + script + "\n") != std::string_view::npos;
      const bool hasSign = std::ranges::any_of(place.signs, [&](const Sign& sign) { return sign.x == x && sign.y == y; });
      // The cell below must have code 0, the same test that roomBeside() uses for a cell to stand
      // on. A sign on the thing itself goes first, so that one cell does not get two scripts.
      if (known && !hasSign && layout.cells[size_t(i + layout.width)].code == 0) all.push_back({x, y, script});
    }
    return all;
  }

  void addScripts(const Place& place, const std::string& id) {
    std::set<std::string_view> people;
    for (const Person& person : place.people) people.insert(person.script);
    readScripts(place.talk, id, people, numberOf(), scripts_);
    // The empty list is a placeholder: it lets the check below pass for a person with such a
    // script, and it tells write() which services to fill in.
    for (std::string_view service : SERVICES)  // written when all places stand
      if (people.contains(service) || place.talk.find("@" + std::string(service)) != std::string::npos)
        scripts_.rows->set(Value(keyOf(id, service)), list());
    auto has = [&](std::string_view name) { return scripts_.rows->has(Value(keyOf(id, name))); };
    for (const char* name : {"onEnter", "onLoad", "onReturnToField", "onDiveWarp"})
      if (has(name)) mapScripts_->child(id).set(name, keyOf(id, name));
    // "onFrame" runs while the map's own scene variable says so, "onBreak" when the ice has given way.
    auto scenes = list();
    // The variable is looked up only if the map has the script, so maps without a scene need no
    // constant for it.
    auto scene = [&](std::string_view script, const std::string& variable, int value) {
      if (has(script)) scenes->append(table({{"var", constants_.of(variable)}, {"value", value}, {"script", keyOf(id, script)}}));
    };
    scene("onFrame", "VAR_MAP_SCENE_" + std::string(place.id), 0);
    scene("onBreak", "VAR_TEMP_1", 1);
    if (scenes->length()) mapScripts_->child(id).set("onFrame", scenes);
    // An empty name is allowed, since a person may have nothing to say. This runs last, when the
    // place's own scripts and the placeholders are in the rows.
    auto check = [&](std::string_view script) {
      if (!script.empty() && !has(script)) throw std::runtime_error(id + ": nobody wrote " + std::string(script));
    };
    for (const Person& person : place.people) check(person.script);
    for (const Sign& sign : place.signs) check(sign.script);
    for (const StepTrigger& step : place.stepTriggers) check(step.script);
  }

  // A person who takes the player elsewhere: with a timetable to every place there is, on a ferry to every place that has one.
  void addService(const Place& from, std::string_view service) {
    const std::string key = keyOf(idOf(from.id), service);
    const bool ferry = service == "ferry";
    // The names offered and the comparisons in the rows must stay in step, because a choice is
    // known only by its position in the list.
    auto names = list(), rows = list({list({"lock"}), list({"face_player"})});
    if (ferry) {
      scripts_.texts->set(Value(key + "#1"), speech(world_.ferryTalk));
      scripts_.texts->set(Value(key + "#2"), speech(world_.ferryStays));
      rows->append(list({"show_text", key + "#1"}));
      // A row of its own that no choice leads to directly; the trips to places with a ticket jump
      // here.
      scripts_.rows->set(Value(key + ".stays"), list({list({"show_text", key + "#2"}), list({"release"}), list({"end"})}));
    }
    rows->append(list({"choose_list", key, 1, 1, 0, false}));
    for (const Place& place : world_.places) {
      auto man = std::ranges::find_if(place.people, [](const Person& p) { return p.script == "ferry" || p.script == "driver"; });
      // Skips a place before its name is added, so the numbers of the choices have no gaps. The
      // addresses can be compared because both references point into the world's list of places.
      if (ferry && (man == place.people.end() || &place == &from)) continue;
      const std::string stop = key + "." + std::string(place.id);
      auto [x, y] = ferry ? freeBeside(place, man->x, man->y) : arrivalAt(place);
      // The length is read before the name is added, so the first place offered is compared with 0
      // and the third with 2. If nothing matches, the rows run on to the release at the end.
      rows->append(list({"compare", 0x800D, int(names->length())}));
      rows->append(list({"goto_if", 1, stop}));
      std::string name(ferry ? place.section : place.id);
      std::ranges::replace(name, '_', ' ');
      names->append(name);
      auto trip = list({list({"warp", idOf(place.id), 0xFF, x, y, "teleport"}), list({"end"})});
      // The ticket is that of the place travelled to, not of the one left. Lists count from 1, so
      // the warp and the end of the plain trip are put behind the check.
      if (ferry && !place.ticket.empty())
        trip = list({list({"check_flag", constants_.of(place.ticket)}), list({"goto_if", 5, key + ".stays"}), trip->get(1), trip->get(2)});
      scripts_.rows->set(Value(stop), trip);
    }
    rows->append(list({"release"}));
    rows->append(list({"end"}));
    scripts_.rows->set(Value(key), rows);
    scripts_.choices->set(Value(key), names);
  }

  // A free cell beside the place's first way in, or beside the ferryman.
  std::pair<int, int> arrivalAt(const Place& place) const {
    // Tries the first warp, then the first person, then the middle of the map. Only the first try
    // may fail quietly: a place with people but no room beside the first of them throws and never
    // gets to the middle.
    if (!place.warps.empty())
      if (const auto free = roomBeside(place, place.warps[0].x, place.warps[0].y)) return *free;
    if (!place.people.empty()) return freeBeside(place, place.people[0].x, place.people[0].y);
    return freeBeside(place, laid_.at(place.id).width / 2, laid_.at(place.id).height / 2);
  }
  std::pair<int, int> freeBeside(const Place& place, int x, int y) const {
    if (const auto free = roomBeside(place, x, y)) return *free;
    throw std::runtime_error("nowhere to arrive in " + std::string(place.id));
  }
  std::optional<std::pair<int, int>> roomBeside(const Place& place, int x, int y) const {
    const Layout& layout = laid_.at(place.id);
    // Below comes first, then above, right and left. The given cell itself is never returned, so
    // nobody lands on the warp or on the person.
    for (auto [dx, dy] : {std::pair{0, 1}, {0, -1}, {1, 0}, {-1, 0}}) {
      int i = x + dx, j = y + dy;
      bool taken = std::ranges::any_of(place.people, [&](const Person& person) { return person.x == i && person.y == j; });
      // The bounds are tested before the cell is read, since a neighbour of an edge cell may lie
      // outside the layout.
      if (i >= 0 && j >= 0 && i < layout.width && j < layout.height && !taken && layout.cells[size_t(j * layout.width + i)].code == 0)
        return std::pair{i, j};
    }
    return {};
  }

  std::string living(const std::string& species) const {
    for (const std::string& swap : split(world_.swaps)) {
      const auto two = split(swap, ' ');
      // The comparison serves as the index: if the species is the first of the two it is 1 and
      // gives the second, otherwise 0 gives the first. A swap thus works both ways, and the first
      // entry that names the species decides.
      if (species == two.at(0) || species == two.at(1)) return two[species == two[0]];
    }
    return species;
  }
  void addWild(const Wild& wild, const std::string& id) {
    auto area = [&](std::string_view text, int rate) {
      auto slots = list();
      for (const std::string& entry : split(text)) {
        auto parts = split(entry, ' ');
        auto slot = table({{"species", constants_.of("SPECIES_" + living(parts.at(0)))}, {"minLevel", std::stoi(parts.at(1))}});
        // The highest level may be left out: "NAME 5" gives 5 to 5, "NAME 5 8" gives 5 to 8.
        slot->set("maxLevel", std::stoi(parts.size() > 2 ? parts[2] : parts[1]));
        slots->append(slot);
      }
      // Without slots the area is an empty value and not a table, whatever its rate is.
      return slots->size() ? Value(table({{"rate", rate}, {"slots", slots}})) : Value();
    };
    auto row = table({{"land", area(wild.onLand, wild.land)},
                      {"water", area(wild.onWater, wild.water)},
                      {"rocks", area(wild.underRocks, wild.rocks)},
                      {"fishing", area(wild.onHook, 20)}});
    if (!wild.otherLand.empty()) {  // a script decides which of the two tables counts
      // The second variant holds land only, at the same rate as the first; water, rocks and
      // fishing stand in the first alone.
      auto other = table({{"land", area(wild.otherLand, wild.land)}});
      row = table({{"variants", list({row, other})}});
    }
    if (row->size()) encounters_->set(Value(id), row);
  }

  Ref<Table> healPoints() const {
    auto rows = table();
    for (size_t i = 0; i < world_.healPoints.size(); ++i) {
      const HealPoint& heal = world_.healPoints[i];
      rows->set(int(i) + 1, table({{"map", idOf(placeOf(heal.map).id)}, {"x", heal.x}, {"y", heal.y}, {"healerLocalId", heal.healer}}));
    }
    return rows;
  }

  Ref<Table> registry(const Ref<Table>& beyond) const {
    auto maps = table(), pairTileset = table(), aliases = table();
    for (const Place& place : world_.places) {
      auto [group, number] = numbers_.at(place.id);
      // Types 1 to 3 show their name on entering. Type 4 counts as indoor like a house, but it
      // allows escaping, running and biking.
      bool outside = place.type < 4, house = place.type == 8;
      maps->set(Value(idOf(place.id)), table({{"group", group},
                                              {"num", number},
                                              {"kind", house || place.type == 4 ? "indoor"
                                                       : place.type == 1        ? "town"
                                                                                : "route"},
                                              {"environment", house || place.type == 4 ? "INDOOR"
                                                              : place.type == 5        ? "UNDERWATER"
                                                              : place.type == 1        ? "TOWN"
                                                                                       : "ROUTE"},
                                              {"regionMapSectionId", sectionNumbers_.at(place.section)},
                                              {"showMapName", int(outside)},
                                              {"floorNum", place.floor},
                                              {"weather", house || place.type == 4 ? 0 : place.weather},
                                              {"mapType", place.type},
                                              {"cave", int(place.cave)},
                                              {"allowEscaping", int(place.type == 4)},
                                              {"allowRunning", int(!house)},
                                              {"bikingAllowed", int(!house)},
                                              {"battleType", place.scene},
                                              {"music", constants_.of(place.song)},
                                              {"borderWidth", 2},
                                              {"borderHeight", 2}}));
      aliases->set(Value("MAP_" + std::string(place.id)), idOf(place.id));
    }
    for (const auto& [name, pair] : pairs_) pairTileset->set(name, name);
    // The first heal point is also where a new game heals, so the world needs at least one; with
    // an empty list this throws.
    const HealPoint& heal = world_.healPoints.at(0);
    auto start = table({{"map", idOf(world_.startMap)}, {"x", world_.startX}, {"y", world_.startY}});
    start->set("healMap", idOf(heal.map));
    start->set("healX", heal.x);
    start->set("healY", heal.y);
    // Stays an empty value when the world names no map for the ride.
    Value ride;
    if (!world_.rideMap.empty()) ride = table({{"map", idOf(world_.rideMap)}, {"x", world_.rideX}, {"y", world_.rideY}});
    return table({{"maps", maps},
                  {"newGameStart", start},
                  {"rideStart", ride},
                  {"aliases", aliases},
                  {"pairTileset", pairTileset},
                  {"nativeRender", true},
                  {"animTagNames", list()},
                  {"icePuzzle", ice_},
                  {"voidFill", beyond}});
  }

  // What the player may choose to see beyond all maps, for the sets that have it: a field of four cells, repeated.
  Ref<Table> voidFill() {
    auto primary = table(), made = table({{"primary", primary}});
    // The pairs are not const here, because laying a field may add metatiles to them.
    for (auto& [name, pair] : pairs_) {
      auto has = [&](char letter) {
        return std::ranges::any_of(pair.style().looks, [&](const Look& look) { return look.letter == letter; });
      };
      // A pair without looks for all three letters is skipped whole, and so gets no animations
      // either, since addWaves() is called only from this loop.
      if (!has('T') || !has('w') || !has(',')) continue;          // no open air
      const bool island = dunmere_ || name != "nookton_outdoor";  // has only the sea around it
      if (!island) primary->set(name, name);
      for (auto [kind, field] : {std::pair{"trees", "TT\nTT"}, {"water", "ww\nww"}}) {
        auto metatiles = list();
        // The field is laid as plan and border alike, and only the numbers of the border are kept.
        for (int metatile : pair.lay(field, field).border) metatiles->append(metatile);
        made->child(kind).set(name, table({{"width", 2}, {"height", 2}, {"mids", metatiles}}));
        // kind is a plain character pointer, so it is compared as a string view; two pointers
        // would be compared by address.
        if (kind == std::string_view("water")) addWaves(name, pair, metatiles);
      }
    }
    return made;
  }

  // Animated metatiles: open water, flowers, and smoke over chimneys.
  void addWaves(std::string_view name, const TilesetPair& pair, const Ref<Table>& field) {
    constexpr int FRAMES = 4, STEPS = 16;
    std::vector<int> sea;
    // The four cells of the water field, as plain numbers for the moving picture.
    for (const auto& [n, metatile] : *field) sea.push_back(metatile.whole());
    auto rows = list();
    for (int metatile : pair.waters()) rows->append(metatile);
    const std::string folder = ROOT + "native/pairs/" + std::string(name) + "/";
    auto banks = list({table({{"file", "waves.rgba"}, {"mids", rows}, {"steps", STEPS}})});
    cartridge_.bytes(folder + "waves.rgba", pair.drifting(sea, pair.waters(), FRAMES));
    if (!pair.flowers().empty()) {
      auto flowers = list();
      for (int metatile : pair.flowers()) flowers->append(metatile);
      // Flowers take twice as many steps as the waves, so they move at half the pace.
      banks->append(table({{"file", "flowers.rgba"}, {"mids", flowers}, {"steps", STEPS * 2}}));
      cartridge_.bytes(folder + "flowers.rgba", pair.swaying(FRAMES));
    }
    if (!pair.smokes().empty()) {
      auto chimneys = list();
      for (const auto& [metatile, cells] : pair.smokes()) chimneys->append(metatile);
      // Smoke is named as an overFile, not as a file like the other two banks.
      banks->append(table({{"overFile", "smoke.rgba"}, {"mids", chimneys}, {"steps", STEPS}}));
      cartridge_.bytes(folder + "smoke.rgba", pair.smoking(FRAMES));
    }
    cartridge_.data(folder + "anim_manifest.tdat", table({{"banks", banks}}));
  }

  void addStandardScripts() {
    // Stops at the first gap: with std.0, std.1 and std.3 only the first two are listed.
    for (int i = 0;; ++i) {
      std::string key = "std." + std::to_string(i);
      if (!scripts_.rows->has(Value(key))) break;
      standard_->set(i, key);
    }
    for (const auto& [key, rows] : *scripts_.rows) {  // "cell.up.PC" is for a player who stands below it
      std::string_view name = key.text();
      // Must be asked before the shorter prefix, which fits these keys too and would leave "up.PC"
      // instead of "PC".
      if (name.starts_with("cell.up."))
        behaviourScripts_->set(name.substr(8), table({{"up", key}}));
      else if (name.starts_with("cell."))
        behaviourScripts_->set(name.substr(5), key);
    }
  }

  void writePairs() {
    auto behaviours = table(), kinds = table(), doors = table(), byMetatile = table(), doorPairs = list();
    for (const auto& [name, pair] : pairs_) {
      const std::string folder = ROOT + "native/pairs/" + std::string(name) + "/";
      cartridge_.bytes(folder + "mids.idx", pair.index());
      cartridge_.bytes(folder + "palettes.bin", pair.palettes());
      if (pair.covers()) cartridge_.bytes(folder + "mids_over.idx", pair.index(true));
      auto own = table(), wild = table(), ownDoors = table();
      for (int number : pair.metatiles()) {
        std::string_view behaviour = metatiles_.at(number).behaviour;
        int id = import::behaviourId(behaviour);
        // The second family gets the behaviour by name, the first by number.
        own->set(number, dunmere_ ? Value(behaviour) : Value(id));
        uint8_t code = import::cellCode(false, id);
        if (code == 0x14 || code == 0x18 || behaviour == "CAVE" || behaviour == "INDOOR_ENCOUNTER" || behaviour == "ASHGRASS")
          wild->set(number, 1);
        if (code == 0x29) wild->set(number, 2);
        // In the second family each pair has its own table of doors, in the first all pairs share
        // one, while the sheets are shared in both.
        if (behaviour == "WARP_DOOR") addDoor(number, pair, doors, dunmere_ ? ownDoors : byMetatile);
      }
      behaviours->set(name, own);
      if (wild->size()) kinds->set(name, wild);
      if (ownDoors->size()) {
        // The name of a pair with doors is read as two names joined by two underscores:
        // "town__harbour" gives "town" and "harbour".
        size_t gap = name.find("__");
        doorPairs->append(table({{"primary", name.substr(0, gap)}, {"secondary", name.substr(gap + 2)}, {"doors", ownDoors}}));
      }
    }
    cartridge_.data(ROOT + "native/behaviors.tdat", behaviours);
    cartridge_.data(ROOT + "native/encounter_types.tdat", kinds);
    auto manifest = table({{"family", dunmere_ ? "dunmere" : "kestmar"}, {"doors", doors}});
    if (dunmere_)
      manifest->set("pairs", doorPairs);
    else
      manifest->set("by_mid", byMetatile);
    cartridge_.data(ROOT + "doors/manifest.tdat", manifest);
  }

  // Three pictures of a door that slides up into its frame; of one with two leaves, both.
  void addDoor(int number, const TilesetPair& pair, const Ref<Table>& sheets, const Ref<Table>& rows) {
    const std::string tile = "door_" + std::to_string(number), file = tile + ".rgba";
    const auto other = wide_.find(number);
    const int width = other == wide_.end() ? CELL : CELL * 2;
    // A door that several pairs use is drawn once, with the colours of the first pair that has it,
    // but each call still adds its row.
    if (!sheets->has(Value(tile))) {
      const auto& closed = metatiles_.at(number).picture;
      // A pixel holds palette times COLOURS plus colour, so dividing gives the palette and the
      // remainder the colour. The pixel in the middle speaks for the whole door.
      int slot = closed[CELL * CELL / 2 + CELL / 2] / COLOURS;
      Picture sheet(width, CELL * 3);
      for (int frame = 0; frame < 3; ++frame)
        for (int y = 0; y < CELL; ++y)
          for (int x = 0; x < width; ++x) {
            // The right leaf is read only when x reaches CELL, which happens only if wide_ has an
            // entry, so the iterator is valid here.
            const auto& leaf = x < CELL ? closed : metatiles_.at(other->second).picture;
            // Frame 0 is closed, frame 1 opens the lowest 6 rows and frame 2 the lowest 12,
            // between columns 3 and 12 of each leaf. What is left above and beside is the frame.
            bool open = x % CELL > 2 && x % CELL < 13 && y >= CELL - frame * 6 && frame > 0;
            sheet.set(x, frame * CELL + y, open ? 4 : leaf[size_t(y * CELL + x % CELL)] % COLOURS);
          }
      // The leading 0 takes the place of colour 0, so the shades of the palette begin at colour 1.
      std::vector<uint16_t> colours = {0};
      for (uint16_t colour : pair.shades(slot)) colours.push_back(colour);
      cartridge_.sheet(ROOT + "doors/" + file, sheet, colours);
      sheets->set(
          Value(tile),
          table({{"file", file}, {"width", width}, {"height", CELL * 3}, {"frames", 3}, {"frame_width", width}, {"frame_height", CELL}}));
    }
    auto row = table({{"tile", tile}, {"file", file}, {"sound", sliding_.contains(number) ? "sliding" : "normal"}});
    if (dunmere_) {
      // The size is read before the row is added, so the doors of a pair are numbered from 0.
      row->set("index", rows->size());
      row->set("size_type", width > CELL ? 2 : 1);
    } else {
      row->set("tileset", "primary");
      row->set("size", "1x1");
    }
    rows->set(number, row);
  }

  Cartridge& cartridge_;
  Constants& constants_;
  const World& world_;
  bool dunmere_;
  // One store for all pairs, so a number means the same metatile in each of them. It is declared
  // before the pairs that are built on it, and so outlives them.
  Metatiles metatiles_;
  std::map<std::string_view, TilesetPair> pairs_;
  // The keys here and in the next two maps are views that own no text, so the world has to outlive
  // the writer.
  std::map<std::string_view, std::pair<int, int>> numbers_;
  std::map<std::string_view, int> sectionNumbers_;
  std::map<std::string_view, Layout> laid_;
  std::set<int> sliding_;    // doors
  std::map<int, int> wide_;  // left leaf, right leaf
  int finds_ = 0;
  Scripts scripts_;
  Ref<Table> layouts_ = table(), ice_ = table(), warps_ = table(), connections_ = table(), encounters_ = table(), sections_ = table(),
             flights_ = table(), events_ = table(), mapScripts_ = table(), standard_ = table(), behaviourScripts_ = table();
};

}  // namespace

void writeWorld(Cartridge& cartridge, Constants& constants, const World& world, bool dunmere) {
  WorldWriter(cartridge, constants, world, dunmere).write();
}

}  // namespace practice::gen3
