// `FieldPort`: the interface of the running field for scripts, items, battles and screens: it moves people, opens doors, starts warps and
// battles. `Field` implements it. The functions here do nothing, so that the same code runs without a field. To read the avatar and the map
// use `game.player` and `game.map`.
#pragma once

#include <functional>

#include "base/result.hpp"
#include "gen3/session/map_def.hpp"
#include "gen3/session/player_state.hpp"

namespace gen3 {

struct FieldMoveResult;

// One action of a movement that a script has a person carry out.
struct MovementAction {
  std::string_view kind;  // "face" "walk" "jump" "delay" "emote" "hide" "show" "lock_facing" "unlock_facing" "face_player" "shatter" "fall"
  std::string_view dir = {};  // "down"; for "emote" the emote's name
  int frames = 1;
  int cells = 1;  // distance; 0: on the spot
};

struct WarpOptions {
  bool fade = true, door = false;
  int doorX = 0, doorY = 0;
};

struct FieldPort {
  using Done = std::function<void()>;
  virtual ~FieldPort() = default;

  // Locks: the player cannot act while any lock is held.
  virtual bool isLocked() { return false; }
  virtual void lock(std::string_view /*tag*/ = "default") {}
  virtual void unlock(std::string_view /*tag*/ = "default") {}
  virtual bool uiBusy() { return false; }
  virtual bool defer(Done) { return false; }  // runs once, in the next step; false: it will not run

  // The avatar.
  virtual void startSurfing(Done done) { done(); }
  virtual void setVisible(bool) {}
  virtual void scriptFace(std::string_view /*dir*/) {}
  virtual void syncSavePosition() {}
  virtual bool getOnOff(std::string_view /*bicycle*/) { return false; }  // → mounted
  virtual void resetPlayer(int /*x*/, int /*y*/, std::string_view /*facing*/) {}

  // People and things. 255 is the avatar.
  virtual ObjectEvent* find(const Value& /*localId*/) { return nullptr; }
  virtual ObjectEvent* objectAt(int /*x*/, int /*y*/) { return nullptr; }
  virtual void freeze(const Value& /*localId*/) {}
  virtual void release() {}  // unfreezes everybody
  virtual void facePlayer(const Value& /*localId*/) {}
  virtual void startTrack(const Value& /*localId*/, const std::vector<MovementAction>&, Done done) { done(); }
  virtual void removeObject(const Value& /*localId*/) {}
  virtual void addObject(const Value& /*localId*/) {}
  virtual void setObjectXY(const Value& /*localId*/, int /*x*/, int /*y*/) {}
  virtual void copyObjectXYToPerm(const Value& /*localId*/) {}
  virtual void syncFlagVisibility(int /*flag*/, bool) {}
  virtual void setObjectType(const Value& /*localId*/, int /*movementType*/) {}  // how it moves from the next load on

  // The map.
  virtual LayoutNative* ensureMidLayout(std::string_view /*map*/) { return nullptr; }
  virtual void setMetatile(int /*x*/, int /*y*/, int /*mid*/, bool /*impassable*/) {}
  virtual std::optional<int> behavior(int /*x*/, int /*y*/) { return {}; }
  virtual bool canEnter(int /*x*/, int /*y*/) { return false; }
  virtual void openDoor(int /*x*/, int /*y*/) {}
  virtual void closeDoor(int /*x*/, int /*y*/) {}
  virtual bool doorBusy() { return false; }

  // Warps and healing places.
  virtual bool warpBusy() { return false; }
  virtual void request(std::string_view /*map*/, int /*x*/, int /*y*/, std::string_view /*facing*/, const WarpOptions&) {}
  virtual bool startTeleport(std::string_view /*map*/, int /*x*/, int /*y*/) { return false; }
  virtual bool startFall(std::string_view /*map*/, int /*x*/, int /*y*/) { return false; }
  virtual void respawnAtHeal(const Value& /*options*/) {}
  virtual void setHealPoint(std::string_view /*map*/, int /*x*/, int /*y*/) {}
  virtual bool setRespawn(int /*healLocation*/) { return false; }
  virtual bool flyTo(const Value& /*section*/, const Value& /*dez*/, const Value& /*pick*/) { return false; }

  // Field moves and tools.
  virtual void executeFieldMove(const FieldMoveResult&) {}
  virtual bool startFishing(std::string_view /*rod*/) { return false; }
  virtual bool useItemfinder() { return false; }                        // → an item is near
  virtual std::pair<bool, std::string> listenForItems() { return {}; }  // the same without sound, with the text to show
  virtual bool canFish() { return false; }                              // the player faces water
  virtual bool onRail() { return false; }
  virtual bool bikingDisallowed() { return false; }  // by the cell under the player, not by the map
  virtual void leaveByRope(std::string_view /*map*/, int /*x*/, int /*y*/) {}
  virtual bool startScript(std::string_view /*label*/, const Value& /*localId*/) { return false; }

  // Weather and darkness.
  virtual int weather() { return 0; }
  virtual void setWeather(int) {}    // shown with the next fade
  virtual void applyWeather(int) {}  // shown at once
  virtual int getFlashLevel() { return 0; }
  virtual void setFlashLevel(int) {}
  virtual void animateFlashLevel(int /*from*/, int /*to*/) {}

  // Field effects, by the edition's numbers.
  virtual void setFieldEffectArgument(int /*slot*/, int /*value*/) {}
  virtual bool doFieldEffect(int) { return false; }
  virtual bool isFieldEffectActive(int) { return false; }
  virtual void waitFieldEffect(int, Done done) { done(); }

  // Battles. The error says why a battle could not start.
  virtual Result<> startBattle(const Value& /*foe*/, const Value& /*request*/) { return fail("no field"); }
  virtual Result<> startWild(const Value& /*encounter*/, const Value& /*request*/) { return fail("no field"); }
  virtual Result<> startFirstBattle(const Value& /*request*/) { return fail("no field"); }
  virtual void setWildBattle(int /*species*/, int /*level*/, int /*item*/) {}
  virtual Value takePendingWild() { return {}; }
  virtual std::optional<int> wildHeldItem(int /*species*/, bool /*variantCave*/) { return {}; }  // none: the battle decides
};

// The other players in a link room; implemented in `gen3/link`.
struct LinkPlayers {
  virtual ~LinkPlayers() = default;
  virtual bool inLinkRoom() = 0;
  virtual bool tryInteract(int x, int y) = 0;
  virtual void forceSeatFacing(int x, int y) = 0;
  virtual bool blocks(int x, int y) = 0;
  virtual std::vector<Ref<ObjectEvent>> forDraw() = 0;
};

// Windows, messages and the start menu over the field; implemented in `gen3/screens`.
struct Hud {
  virtual ~Hud() = default;
  virtual void update() = 0;  // after the stack of screens: passes buttons to the active window
  virtual bool busy() = 0;    // true until the end of the step in which the last window closed
  virtual bool isMenuOpen() = 0;
  virtual bool startButtonAllowed() = 0;
  virtual bool closeMenus() = 0;  // closes them without an answer; → there were some
  virtual void openMessage(std::string_view text) = 0;
  virtual void clearWaitButton() = 0;
  virtual void reset() = 0;  // when a game begins or ends: closes everything, and screens drop their state

  // Small windows that take no input: "money_box", "help_window" … `what`: the text or species that some of them show.
  virtual void show(std::string_view window, int x, int y, const Value& what = {}) = 0;
  virtual void hide(std::string_view window = {}) = 0;  // empty: all of them
  virtual void showMapName(std::string_view map) = 0;
  virtual bool besideShop() = 0;  // a shop's list covers all of the map except the counter
};

}  // namespace gen3
