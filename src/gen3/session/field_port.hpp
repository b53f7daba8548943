// `FieldPort`: what other rooms ask of the running field: people to move, doors to open, places to go. The field implements it; whatever is
// not overridden answers like a field on which nothing happens, so that scripts, items and battles run without one. Records that one only
// reads stand beside it in the game: `player`, `map`.
#pragma once

#include <functional>

#include "base/result.hpp"
#include "gen3/session/map_def.hpp"
#include "gen3/session/player_state.hpp"

namespace gen3 {

struct FieldMoveResult;

// A step of a track that a script leads somebody along.
struct MovementAction {
  std::string_view kind;  // "face" "walk" "jump" "delay" "emote" "hide" "show" "lock_facing" "unlock_facing" "face_player" "shatter" "fall"
  std::string_view dir = {};  // "down"; of an emote: which
  int frames = 1;
  int cells = 1;  // that it goes; 0: in place
};

struct WarpOptions {
  bool fade = true, door = false;
  int doorX = 0, doorY = 0;
};

struct FieldPort {
  using Done = std::function<void()>;
  virtual ~FieldPort() = default;

  // The field holds still while anybody keeps a lock.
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
  virtual void release() {}  // all that were frozen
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

  // Elsewhere.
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
  virtual bool useItemfinder() { return false; }                        // → something lies near
  virtual std::pair<bool, std::string> listenForItems() { return {}; }  // the same, without a sound: and what to say
  virtual bool canFish() { return false; }                              // there is water ahead
  virtual bool onRail() { return false; }
  virtual bool bikingDisallowed() { return false; }  // under him, not by the map
  virtual void leaveByRope(std::string_view /*map*/, int /*x*/, int /*y*/) {}
  virtual bool startScript(std::string_view /*label*/, const Value& /*localId*/) { return false; }

  // Sky and light.
  virtual int weather() { return 0; }
  virtual void setWeather(int) {}    // with the next fade
  virtual void applyWeather(int) {}  // now
  virtual int getFlashLevel() { return 0; }
  virtual void setFlashLevel(int) {}
  virtual void animateFlashLevel(int /*from*/, int /*to*/) {}

  // Small scenes, by the edition's own numbers.
  virtual void setFieldEffectArgument(int /*slot*/, int /*value*/) {}
  virtual bool doFieldEffect(int) { return false; }
  virtual bool isFieldEffectActive(int) { return false; }
  virtual void waitFieldEffect(int, Done done) { done(); }

  // Battles. A refusal is a word for the caller.
  virtual Result<> startBattle(const Value& /*foe*/, const Value& /*request*/) { return fail("no field"); }
  virtual Result<> startWild(const Value& /*encounter*/, const Value& /*request*/) { return fail("no field"); }
  virtual Result<> startFirstBattle(const Value& /*request*/) { return fail("no field"); }
  virtual void setWildBattle(int /*species*/, int /*level*/, int /*item*/) {}
  virtual Value takePendingWild() { return {}; }
  virtual std::optional<int> wildHeldItem(int /*species*/, bool /*variantCave*/) { return {}; }  // none: the battle decides
};

// The other players in a link room; room `link` implements it.
struct LinkPlayers {
  virtual ~LinkPlayers() = default;
  virtual bool inLinkRoom() = 0;
  virtual bool tryInteract(int x, int y) = 0;
  virtual void forceSeatFacing(int x, int y) = 0;
  virtual bool blocks(int x, int y) = 0;
  virtual std::vector<Ref<ObjectEvent>> forDraw() = 0;
};

// Windows, messages and the start menu over the field; room `screens` implements it.
struct Hud {
  virtual ~Hud() = default;
  virtual void update() = 0;  // after the stack: gives the buttons to the window that has them
  virtual bool busy() = 0;    // to the end of the step in which the last window closed
  virtual bool isMenuOpen() = 0;
  virtual bool startButtonAllowed() = 0;
  virtual bool closeMenus() = 0;  // → there were some; none of them answers
  virtual void openMessage(std::string_view text) = 0;
  virtual void clearWaitButton() = 0;
  virtual void reset() = 0;  // a game begins or has ended: nothing shows, and pages have forgotten it

  // Small windows that show without taking a button: "money_box", "help_window" … `what`: a text or a species, for those that are about
  // one.
  virtual void show(std::string_view window, int x, int y, const Value& what = {}) = 0;
  virtual void hide(std::string_view window = {}) = 0;  // empty: all of them
  virtual void showMapName(std::string_view map) = 0;
  virtual bool besideShop() = 0;  // a shop's list hides the map but for its counter
};

}  // namespace gen3
