// The presence's texts, and the game events that update them.
#include <algorithm>

#include "base/guard.hpp"
#include "core/game.hpp"
#include "gen3/screens/screen.hpp"
#include "shell/discord_presence.hpp"

namespace shell {

static constexpr const char* REGION = "The home region";

static bool lower(char c) { return c >= 'a' && c <= 'z'; }
static bool upper(char c) { return c >= 'A' && c <= 'Z'; }

// Replaces every occurrence from left to right. `from` must not be empty, as it would match at
// each position and the loop would not end.
static std::string replaced(std::string text, std::string_view from, std::string_view to) {
  // Moves on by the length of `to`, so text that was just inserted is not searched again.
  for (size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size()) text.replace(at, from.size(), to);
  return text;
}

// "NORTH HALL B2F" → "North Hall B2f"
static std::string titleCase(std::string text) {
  bool inside = false;
  for (char& c : text) {
    if (upper(c)) c = char(c + 32);
    if (!inside && lower(c)) {
      c = char(c - 32);
      inside = true;
    } else {
      // A digit or an apostrophe continues a word but cannot start one: in "B2F" the F follows the
      // open word and becomes "f", while in "2F" it opens a word itself and stays a capital.
      inside = inside && (lower(c) || (c >= '0' && c <= '9') || c == '\'');
    }
  }
  return text;
}

// "HomeTown" → "Home Town"
static std::string spaced(std::string_view label) {
  std::string text;
  for (size_t i = 0; i < label.size(); ++i) {
    // Only a lowercase letter followed by a capital makes a gap, so "RivalsHouse2F" becomes
    // "Rivals House2F".
    if (i > 0 && lower(label[i - 1]) && upper(label[i])) text += ' ';
    text += label[i];
  }
  return text;
}

static const Value& entryOf(const Value& records, const Value& id) { return records.isTable() ? records.table()->get(id) : NONE; }

// Calls an operation of the game's record, which may come from a mod.
static std::string answerOf(const Value& record, const char* operation) {
  Value function = record[operation];
  if (!function.isFunction()) return "";
  // The record is passed as its own first argument, like `self` in a Lua method call. A failed
  // call gives "", just as an absent operation does, so locationName() goes on to its next source.
  auto answer = guard([&] { return function.function()->call(std::array{record}); });
  return answer ? std::string((*answer)[0].text()) : "";
}

std::string DiscordPresence::say(std::string_view text) const {
  auto* game = dynamic_cast<core::Game*>(game_.get());
  return game ? game->strings(text) : std::string(text);
}

// Takes the first source that gives a name, and falls back to the id itself with its underscores
// turned into spaces. An empty result tells updateLocation() to keep the earlier name.
std::string DiscordPresence::locationName(const Value& mapId, const Value& map) const {
  if (mapId.isNone()) return "";
  std::string id = toText(mapId);
  if (links_.versions.active().generation == 3) {
    if (auto* third = dynamic_cast<gen3::Game*>(game_.get()))
      if (std::string name = gen3::locationName(*third, id); !name.empty()) return titleCase(name);
    // Each prefix is removed at most once, in this order: "MAP_NORTH_HALL" becomes "NORTH_HALL",
    // and then "North Hall" below.
    for (std::string_view prefix : {std::string_view("MAP_"), gen3::Profile::of(links_.versions.get()).map.enginePrefix})
      if (id.starts_with(prefix)) id.erase(0, prefix.size());
    return titleCase(replaced(id, "_", " "));
  }
  if (std::string name = answerOf(game()["world"], "landmarkName"); !name.empty()) return name;
  Value town = game()["data"]["field"]["townMap"];
  // The records lie either under `locations` or directly in the town map's table, so both layouts
  // are accepted.
  Value place = entryOf(town["locations"].isTable() ? town["locations"] : town, mapId);
  for (const char* key : {"name", "label"})
    if (std::string name(place[key].text()); !name.empty()) return replaced(name, "<KV><VT>", "KIVVET");
  if (std::string_view label = map["label"].text(); !label.empty()) return spaced(label);
  return replaced(id, "_", " ");
}

// An empty result makes battleStarted() use its general label. A species without a name in the
// records is shown by its id instead.
std::string DiscordPresence::speciesName(const Value& species) const {
  Value all = game()["data"]["kivvet"];
  if (!all.isTable() || species.isNone()) return "";
  std::string name(entryOf(all, species)["name"].text());
  return name.empty() ? replaced(toText(species), "_", " ") : name;
}

std::pair<std::string, std::string> DiscordPresence::lines() const {
  std::string place = location_.empty() ? REGION : location_;
  switch (activity_) {
    case Activity::Launcher:
      return {say("In the launcher"), say(joinSecret_.empty() ? "Browsing the online lobby" : "Waiting in a lobby")};
    case Activity::Battle:
      return {battleLabel_, place};
    case Activity::Exploring:
      // Without a known location, exploring falls through to the title screen's text, with REGION
      // as the place.
      if (!location_.empty()) return {place, "Exploring the overworld"};
      [[fallthrough]];
    case Activity::Menu:
      break;
  }
  return {place, "At the title screen"};
}

void DiscordPresence::updateLocation(const Value& mapId, const Value& map, Activity activity, std::string battle) {
  mapId_ = mapId;
  // A map without a name leaves the previous location in place. screenPushed() relies on this: it
  // sets location_ itself and then passes no map, so its text survives.
  if (std::string name = locationName(mapId, map); !name.empty()) location_ = name;
  activity_ = activity;
  battleLabel_ = std::move(battle);
  flush();
}

// Keeps the last known map.
void DiscordPresence::updateActivity(Activity activity, std::string battle) {
  // After a title screen mapId_ is none, so the map comes from the save. If that has none either,
  // exploring is shown as the menu.
  Value map = mapId_.isNone() ? game()["save"]["player"]["map"] : mapId_;
  if (map.isNone() && activity == Activity::Exploring) activity = Activity::Menu;
  updateLocation(map, entryOf(game()["data"]["maps"], map), activity, std::move(battle));
}

void DiscordPresence::battleStarted(const Value& battle) {
  Value kind = battle["kind"];
  // Kinds that are not handled below keep this label.
  std::string label = say("In battle");
  if (kind == "link") label = say("Link battle");
  if (kind == "wild") {
    // With a species named Mossling at level 5 the label is "Battling wild Mossling Lv5"; without
    // a level the last part is left out.
    std::string name = speciesName(battle["species"]), level = battle["level"].isNone() ? "" : " Lv" + toText(battle["level"]);
    label = name.empty() ? say("Wild battle") : "Battling wild " + name + level;
  }
  if (kind == "trainer") {
    std::string_view name = battle["battle"]["trainer"]["name"].text();
    label = name.empty() ? say("Trainer battle") : "Battling " + std::string(name);
  }
  updateActivity(Activity::Battle, label);
}

void DiscordPresence::screenPushed(const Value& state) {
  std::string screen(state["screenId"].text());
  if (screen != "TitleState" && screen != "IntroMovie") return;
  location_ = screen == "IntroMovie" ? "Watching the intro" : say("Title screen");
  updateLocation({}, {}, Activity::Menu);
}

void DiscordPresence::listen() {
  using events::Event;
  // The listeners capture `this`, so none of them may be called after this object is gone.
  auto on = [&](Event event, events::Listener listener) {
    listening_.push_back(links_.runtime.on(event, std::move(listener), 0, "discord"));
  };
  on(Event::MapEntered, [this](const Value& payload) { updateLocation(payload["mapId"], payload["map"], Activity::Exploring); });
  on(Event::BattleStarted, [this](const Value& payload) { battleStarted(payload); });
  on(Event::BattleEnded, [this](const Value&) { updateActivity(Activity::Exploring); });
  on(Event::ScreenPushed, [this](const Value& payload) { screenPushed(payload["state"]); });
}

}  // namespace shell
