// A running generation-3 edition as every room of this generation sees it: the services of `core::Game`, the player's record, and whatever
// several rooms share. The owner in `gen3/game` derives from it, makes the services of the rooms above and lends them here.
#pragma once

#include "core/game.hpp"
#include "gen3/session/capabilities.hpp"
#include "gen3/session/constants.hpp"
#include "gen3/session/dataset_cache.hpp"
#include "gen3/session/easy_chat_text.hpp"
#include "gen3/session/field_modules.hpp"
#include "gen3/session/flags.hpp"
#include "gen3/session/frame_tasks.hpp"
#include "gen3/session/gen3_session.hpp"
#include "gen3/session/map_catalog.hpp"
#include "gen3/session/map_state.hpp"
#include "gen3/session/player_state.hpp"
#include "gen3/session/profile.hpp"
#include "gen3/session/rng.hpp"
#include "gen3/session/rom_text.hpp"
#include "gen3/session/small_services.hpp"

namespace import {
class Importer;
}

namespace gen3 {

class Audio;
class Battle;
class Choice;
class Dex;
class DezAnim;
class Fade;
struct FieldPort;
struct Hud;
class ItemUse;
class ItemsData;
class Kivvet;
class LearnMove;
struct LinkPlayers;
class MessageBox;
class NativeTileset;
class OwSprites;
class Space;
class Stream;
class Trainers;
struct FieldPass;
struct Ui;

struct Game : core::Game {
  RECORD(Game)
  // The importer reads caches and knows the cartridge's own numbers; without it a game has the built-in ones.
  explicit Game(const core::Services& services, import::Importer* importer = nullptr);
  ~Game() override;

  import::Importer* importer;
  std::string phase = "boot";  // "boot", "field", "arena", "error"
  std::string status;          // why there is no game, in the last of them

  // What the cartridge holds.
  DatasetCache cache;
  Constants constants;
  MapCatalog catalog;
  RomText texts;
  EasyChatText easyChat;
  Capabilities capabilities;

  // The player, and where he is.
  Ref<Gen3Session> session;  // null: nobody plays
  Ref<PlayerState> player;
  MapState map;
  Flags flags;
  Sem sem;
  Rng rng;
  FrameTasks tasks;
  SmallServices small;

  // Services of the rooms above. Null: not there, and everybody goes on without.
  FieldPort* field = nullptr;
  LinkPlayers* linkPlayers = nullptr;
  Hud* hud = nullptr;
  TileLayer* tileLayer = nullptr;
  Stream* streams = nullptr;
  NativeTileset* tilesets = nullptr;
  OwSprites* owSprites = nullptr;
  Audio* audio = nullptr;
  Fade* fade = nullptr;
  MessageBox* messageBox = nullptr;
  Choice* choice = nullptr;
  Ui* ui = nullptr;
  Kivvet* kivvet = nullptr;
  DezAnim* dezAnim = nullptr;
  Dex* dex = nullptr;
  Trainers* trainers = nullptr;
  ItemsData* itemsData = nullptr;
  ItemUse* itemUse = nullptr;
  LearnMove* learnMove = nullptr;
  Battle* battle = nullptr;
  Space* space = nullptr;
  std::function<bool(const FieldPass& pass)> fieldPainter;  // draws the map in a way of its own; false: not this time

  virtual void applyOptions() {}
  virtual Result<> saveGame() { return fail("nobody plays"); }  // of the owner: good only once it was read back

  // Of the session, else the active one.
  std::string_view version() const {
    return session && !session->version.empty() ? std::string_view(session->version) : services.versions.get();
  }
  const Profile& profile() const { return Profile::of(version()); }
  const ConstantSet& constantSet() const { return constants.of(profile().id); }
  bool shows(std::string_view screen) const;  // it lies on the stack
  bool has(std::string_view capability) { return capabilities.has(profile(), capability); }
  bool gate(std::string_view feature) { return capabilities.gate(profile(), feature); }
  Random& cosmetic() { return services.chance; }  // for what only shows: it never shifts the game's own draws
};

}  // namespace gen3
