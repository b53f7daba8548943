// `Game`: a running edition of generation 3 as all code of this generation sees it: the services of `core::Game`, the session, and
// everything that several folders share. `Owner` in `gen3/game` derives from it, creates the services of higher layers and sets the
// pointers here.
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
#include "gen3/session/optional_features.hpp"
#include "gen3/session/player_state.hpp"
#include "gen3/session/profile.hpp"
#include "gen3/session/rng.hpp"
#include "gen3/session/rom_text.hpp"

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
  // `importer` knows the numbers of the edition's cartridge; without it only built-in constants are available.
  explicit Game(const core::Services& services, import::Importer* importer = nullptr);
  ~Game() override;

  import::Importer* importer;
  std::string phase = "boot";  // "boot", "field", "arena", "error"
  std::string status;          // the reason, in phase "error"

  // Data of the cartridge.
  DatasetCache cache;
  Constants constants;
  MapCatalog catalog;
  RomText texts;
  EasyChatText easyChat;
  Capabilities capabilities;

  // The session, the avatar and the map.
  Ref<Gen3Session> session;  // null: no game is being played
  Ref<PlayerState> player;
  MapState map;
  Flags flags;
  Sem sem;
  Rng rng;
  FrameTasks tasks;
  OptionalFeatures small;

  // Services of higher layers. Each may be null, and callers then go on without it.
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
  std::function<bool(const FieldPass& pass)> fieldPainter;  // draws the map instead of `FieldView`; false: it does not draw this frame

  virtual void applyOptions() {}
  virtual Result<> saveGame() { return fail("nobody plays"); }  // by the owner; succeeds only if the written save could be read back

  // The session's edition, or the active one.
  std::string_view version() const {
    return session && !session->version.empty() ? std::string_view(session->version) : services.versions.get();
  }
  const Profile& profile() const { return Profile::of(version()); }
  const ConstantSet& constantSet() const { return constants.of(profile().id); }
  bool shows(std::string_view screen) const;  // true if that screen is on the stack
  bool has(std::string_view capability) { return capabilities.has(profile(), capability); }
  bool gate(std::string_view feature) { return capabilities.gate(profile(), feature); }
  Random& cosmetic() { return services.chance; }  // random numbers for appearances only, which do not change the game's own sequence
};

}  // namespace gen3
