/*
 * Runs a generation 3 game as a guest beside the player's own game and moves the player between
 * the two. enter() builds the guest and gives it a session made from the home save; goHome()
 * writes that session back, converts the companions and sets leaving_. Neither of them changes
 * which game is driven: switchToShownGame() does that between frames, and calls end() once
 * leaving_ is set. Until then guest_ still exists although active() is already false, so code here
 * must choose carefully which of the two it tests.
 */
#include "shell/islands.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "base/save_serializer.hpp"
#include "box/conversion.hpp"
#include "creatures/boxes.hpp"
#include "gen2/session/save.hpp"
#include "gen3/creatures/downgrade.hpp"
#include "gen3/creatures/party.hpp"

namespace shell {

using gen3::HostBridge;

// State that the running games cannot share.
struct Islands::GuestState {
  explicit GuestState(host::Clock& clock) : pacing(clock) {}
  core::GameVersion versions;
  core::Caches caches;
  core::Pacing pacing;
};

Islands::Islands(Machine& machine) : m_(machine) {}
Islands::~Islands() = default;

// Calls `body` with the save in the format that the bridge expects, and restores it afterwards.
template <class F>
auto Islands::withBridge(Home& home, F body) {
  // The destructor takes the values back on every way out, also when `body` or the exposing call
  // throws, so the home save does not stay in the guest's format. It runs after the result of
  // `body` has been made.
  struct Names {
    Home& home;
    ~Names() {
      if (home.reclaimFromGuestGame) home.reclaimFromGuestGame(*home.game.save);
    }
  } names{home};
  if (home.exposeToGuestGame) home.exposeToGuestGame(*home.game.save);
  return body(HostBridge{*guest_, guest_->schema(), home.game.save, home.game.data});
}

void Islands::write(const std::shared_ptr<Home>& home, HostBridge::Write how) {
  // Does nothing once leaving_ is set, so a visit that is ending can no longer change the home
  // save.
  if (active()) withBridge(*home, [&](const HostBridge& bridge) { bridge.write(*guest_->session, how); });
}

Results Islands::enter(const std::shared_ptr<Home>& home, const Value& options) {
  if (home->game.currentMapId().empty()) return {Value(), "no save"};
  if (active()) {  // already on the islands
    // A second call during a visit only moves the player, and only if the caller has not done so
    // already and names a map.
    if (!options["alreadyOnMap"].is(true) && options["map"].isText() && guest_->field)
      guest_->field->request(options["map"].text(), options["x"].whole(), options["y"].whole(), options["facing"].text("down"), {});
    Logger::info("[game3] enterFromHost skipped — already active (adopt)");
    return Value(guest_->session);
  }
  static constexpr std::string_view EDITIONS[] = {"brakken", "sollow"};
  // The first edition with a ready cache wins, so "brakken" is preferred when both are there.
  const auto edition = std::ranges::find_if(EDITIONS, [&](std::string_view id) { return m_.importer.cacheReady(id); });
  if (edition == std::end(EDITIONS)) return {Value(), "the islands' cartridge was not added yet"};

  if (!guestState_) guestState_ = std::make_unique<GuestState>(m_.clock);
  guestState_->versions.set(*edition);
  // The speed is copied only here, so later changes to the home game's pacing do not reach the
  // guest through this value.
  guestState_->pacing.speed = m_.pacing.speed;
  const core::Services& of = home->game.services;
  // The guest gets its own versions, caches and pacing, since these would clash with those of the
  // home game. The other services are the same objects that the home game uses.
  core::Services lent{of.runtime, guestState_->versions, of.version, of.cache, of.persistence, guestState_->caches, of.clock,
                      of.chance,  guestState_->pacing,   of.input};
  lent.host = of.host;
  lent.display = of.display;
  lent.system = of.system;
  lent.viewport = of.viewport;
  lent.lifecycle = of.lifecycle;
  lent.optionRows = of.optionRows;
  if ((lent.touch = of.touch)) of.touch->reset();  // the player's own game must see its fingers released

  m_.music.stop();
  m_.sound.stop();
  home_ = home;
  guest_ = make<gen3::Owner>(lent, m_.importer);
  if (m_.watchTranslate.active) guest_->patchScripts = [this](Table& bundle) { m_.watchTranslate.patchBundle(bundle); };
  // These are the guest's ways back to the shell. `save` writes the session into the home save
  // before storing it, as the visit would otherwise not be in the stored file. `giveUp` only sets
  // flags, because it is called by the game that is to be ended; switchToShownGame() acts on them
  // later.
  guest_->visit = gen3::Visit{.options = home->game.options,
                              .writeOptions = [home] { home->game.writeOptions(); },
                              .save =
                                  [this, home] {
                                    write(home, HostBridge::Write::Home);  // a loaded save continues in the player's own game
                                    return home->save();
                                  },
                              .giveUp = [this] { leaving_ = givenUp_ = true; },
                              .goHome =
                                  [this](std::string_view map, int x, int y, std::string_view facing) {
                                    return goHome(table({{"map", map}, {"x", x}, {"y", y}, {"facing", facing}}))[0].truthy();
                                  }};
  const auto begun = guard([&]() -> Result<> {
    guest_->load({});
    const auto session = withBridge(*home, [&](const HostBridge& bridge) { return bridge.enter(options); });
    // Has to come before receive(), so that the guest starts with the restored values.
    restoreOriginalValues(*session);
    Logger::info("[game3] enterFromHost map=%s alreadyOnMap=%s reason=%s", session->map, options["alreadyOnMap"].is(true),
                 options["reason"].text("ferry"));
    return guest_->receive(session, options["reason"].text("ferry"));
  });
  if (!begun) {
    Logger::error("[game3] nobody can enter the islands: %s", begun.error());
    // Leaves the half-started guest to switchToShownGame(), which ends it between frames.
    // Meanwhile active() is false and nothing is written to the home save.
    leaving_ = true;
    return {Value(), begun.error()};
  }
  m_.pacing.fixedStep.endFrame();
  return Value(guest_->session);
}

// Creatures that joined on the islands are converted and come home, with their earlier form. Those that cannot be converted stay on the
// islands.
void Islands::bringCompanionsHome(Home& home) {
  Table& save = *home.game.save;
  Table& side = *HostBridge::getSidecar(save);
  const std::string_view here = guestState_->versions.get();
  const int boxes = home.generation == 2 ? gen2::Save::BOXES : creatures::Boxes::COUNT;
  auto waiting = list();
  const auto written = SaveSerializer::encode(side.get("companions"));  // copies the creatures, as the islands' records end with their game
  const Value companions = written ? Value(SaveSerializer::decode(*written).value_or(nullptr)) : Value();
  if (!companions.isTable()) return;
  // Lua lists start at 1; the first place without a table ends the list.
  for (int place = 1; companions[place].isTable(); ++place) {
    const Value dez = companions[place], archives = dez["archives"];
    const auto made =
        box::Conversion::convert(table({{"dez", dez}, {"archives", archives}}), m_.catalog.get(here), m_.catalog.get(m_.versions.get()));
    if (made) {
      (*made)->set("archives", archives.isTable() ? deepCopy(archives) : Value(list()));
      // The form from the islands joins the archives without its own archives, as the new creature
      // already has a copy of those. One that arrives with archives [A] goes home with [A, its
      // generation 3 form], and the history stays flat instead of nesting deeper with each trip.
      const Value was = deepCopy(dez);
      was.table()->set("archives", {});
      (*made)->child("archives").append(table({{"version", here}, {"generation", 3}, {"dez", was}}));
      Table& party = save.child("party");
      const bool room = party.length() < size_t(gen3::Party::SIZE);
      if (room) party.append(*made);
      // The boxes are tried only when the party is full. If they refuse as well, the creature goes
      // to the waiting list below.
      if (room || creatures::Boxes::deposit(save, *made, boxes)) continue;
    }
    Logger::info("[game3] %s stays on the islands: %s", dez["name"].text(), made ? "no room" : made.error().message);
    waiting->append(dez);
  }
  // Replaces the whole list, so creatures that went home are not brought again on the next visit.
  side.set("companions", waiting);
}

// Restores a returning creature's original values, such as its personality, from its earlier form.
void Islands::restoreOriginalValues(gen3::Gen3Session& session) {
  static constexpr std::string_view ITSELF[] = {"personality", "otSecretId",  "ivs",      "evs",     "abilityNum", "friendship",
                                                "kivball",     "metLocation", "metLevel", "metGame", "ribbons",    "championRibbon",
                                                "contest",     "markings",    "language", "otGender"};
  // Creatures without an earlier form or without archives are skipped and keep the values they
  // entered with.
  for (const auto& [place, member] : *session.party) {
    auto* dez = member.as<gen3::Creature>();
    if (!dez || !dez->host || !dez->host->get("archives").isTable()) continue;
    // Converts the earlier form from the home version to the guest's, together with its archives.
    // Only the fields in ITSELF are taken from the result, so others, such as the level, stay as
    // the bridge made them.
    const auto was = box::Conversion::convert(table({{"dez", dez->host}, {"archives", dez->host->get("archives")}}),
                                              m_.catalog.get(m_.versions.get()), m_.catalog.get(guestState_->versions.get()));
    for (std::string_view field : ITSELF)
      if (was && (*was)->has(field)) dez->set(field, (*was)->get(field));
  }
}

// Saves the visit and returns the player at once. The islands' game ends only after this frame, as this call may come from it.
Results Islands::goHome(const Value& options) {
  if (!home_ || home_->game.currentMapId().empty()) return {Value(), "no save"};
  // Must come before leaving_ is set, since write() does nothing after that. bringCompanionsHome()
  // then works on the save that was just written.
  write(home_, HostBridge::Write::Home);
  if (guest_) {
    bringCompanionsHome(*home_);
    leaving_ = true;
    guestState_->pacing.fixedStep.endFrame();
  }
  home_->arrive(HostBridge::landing(home_->generation, options));
  return true;
}

void Islands::switchToShownGame(Ref<core::ServiceOwner>& driven) {
  if (!guest_) return;
  if (leaving_) return end(driven);
  // The guest is already being driven, so only the upkeep of the paused home game is left to do.
  if (driven.get() == guest_.get()) {
    if (home_->tidy) home_->tidy();
    if (!pausedGame_->capturePath.empty())
      guest_->capturePath = std::exchange(pausedGame_->capturePath, {});  // scripts set it on the player's own game
    return;
  }
  // The first call after enter() makes the switch: it keeps the home game for end() and passes on
  // its speed and launcher settings, which the guest would otherwise not have.
  pausedGame_ = driven;
  guest_->speedOverride = driven->speedOverride;
  guest_->driverSpeed = driven->driverSpeed;
  guest_->askFirst = driven->askFirst;
  guest_->returnToLauncher = driven->returnToLauncher;
  driven = guest_;
}

void Islands::end(Ref<core::ServiceOwner>& driven) {
  if (!guest_) return;
  // pausedGame_ is empty if the visit failed before the guest was ever shown; `driven` is then
  // still the home game and stays as it is.
  if (pausedGame_) driven = std::exchange(pausedGame_, nullptr);
  // A failed reset is only logged, so the player still gets back to the home game.
  if (auto ended = guard([&] { guest_->reset(); }); !ended) Logger::warn("[game3] %s", ended.error());
  guest_ = nullptr;
  home_->resume();
  leaving_ = false;
  // Clears the flag while reading it, so that giving up one visit does not send the next one to
  // the title screen.
  if (std::exchange(givenUp_, false)) home_->title();
}

// The first two arguments of each function are the mod's handle and the game, as with similar services.
Value Islands::serviceFor(Home given) {
  // The functions below share ownership of this Home, so it lives as long as a mod holds one of
  // them, even after home_ has been replaced by a later call.
  auto home = home_ = std::make_shared<Home>(std::move(given));
  auto bridge = table({
      {"SAVE_KEY", HostBridge::SAVE_KEY},
      {"enterFromHost", function([this, home](Args a) { return enter(home, argument(a, 2)); })},
      {"returnToHost", function([this](Args a) { return goHome(argument(a, 2)); })},
      {"persistSessionOnly", function([this, home](Args) { write(home, HostBridge::Write::Aside); })},
      {"persistFlags", function([home](Args a) { HostBridge::persistFlags(*home->game.save, argument(a, 2)); })},
      {"getSidecar", function([](Args a) -> Results {
         const Value save = argument(a, 0);
         return Value(save.table() ? HostBridge::getSidecar(*save.table()) : table());
       })},
  });
  return table({{"Bridge", bridge},
                {"BattleDowngrade", gen3::Downgrade::lent()},
                {"install", function([](Args) { return Results(); })},
                {"isActive", function([this](Args) -> Results { return active(); })}});
}

}  // namespace shell
