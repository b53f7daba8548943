// `Profile`: the differences between the five editions. Rules read the running edition's row instead of testing its id. Rows are constant,
// so that their addresses can be used as keys. Names of constants are looked up where they are used.
#pragma once

#include <array>
#include <optional>
#include <span>
#include <string_view>

#include "gen3/session/capabilities.hpp"

namespace gen3 {

struct Gen3Session;

struct Profile {
  struct Named {
    std::string_view name, constant;
  };
  struct Switch {
    std::string_view name;
    bool on;
  };

  struct Map {
    std::string_view enginePrefix;  // prefix of the edition's map ids
    bool kindsFromMapType = false, strictConnections = false, onFrameAfterWarpExit = false;
    std::optional<std::span<const Switch>> fieldModules = {};  // absent: all enabled
    struct Semantics {
      std::span<const Named> vars, flags;
    };
    std::optional<Semantics> semantics = {};  // absent: the numbers of `kestmar`
  };
  struct Field {
    std::string_view runningFlag = "FLAG_RUNNING_SHOES";  // editions without this flag: the player can run from the start
    bool walkIntoSigns = true, fieldMoveScripts = false;
    std::span<const Named> fieldMoveGfx = {};       // sprites of obstacles; empty: the numbers of `kestmar`
    std::span<const Named> doorSounds = {};         // by kind of door
    std::span<const std::string_view> emotes = {};  // frames of the sheet "emoticons", in order
    std::string_view flashScript = {};
    using Poses = std::array<std::string_view, 6>;         // normal, mach bicycle, surfing, field move, fishing, acro bicycle
    const std::array<Poses, 2>* playerGraphics = nullptr;  // by gender
  };
  struct Audio {
    std::string_view mapMusicPolicy;  // "kestmar", "dunmere", "dunlow"
    int cryDefaultVolume = 120;
    std::string_view fanfareFallback = "MUS_LEVEL_UP";
    std::string_view legendaryWeatherSong = {};
  };
  struct Dex {
    int regionalPrefix = 0;                              // the regional index consists of the first species up to this number
    std::string_view orderPack = {}, regionalPack = {};  // or these files of the cache define it
    bool registerGate = false, evolutionGate = false;
    std::string_view nationalFlag = "FLAG_NATIONAL_DEX", nationalVar = "VAR_NATIONAL_DEX";
    int nationalValue = 1;
  };
  struct Badges {
    int flagBase = 0;
    std::string_view firstFlag = {};  // used instead of `flagBase`
    int count = 8;
  };
  struct Bag {
    struct Pocket {
      std::string_view name;
      int capacity, slotMax;
      bool splitSlots = false, sortHmsFirst = false, sortById = false;
      int container = 0;  // the key item that contains this pocket
      std::string_view containerFlag = {};
    };
    std::array<Pocket, 5> pockets;  // in the cartridge's order
    std::span<const std::string_view> visible;
    int pcItems, pcSlotMax = 999;
  };
  struct Ui {
    std::string_view battleSpriteLayout = {}, healthboxLayout = {}, font = "kestmar";
  };
  struct Battle {         // other battle rules are in `gen3/battle`
    bool dunlow = false;  // uses the older pair's order of battle steps
    struct Safari {
      int balls = 0;
      int escapeFactor = 0;
      std::string_view tables;
    };
    std::optional<Safari> safari = {};
  };

  std::string_view id, family;  // "kestmar", "dunmere"
  CapabilitySet capabilities;
  Map map;
  Field field;
  Audio audio;
  Dex dex;
  Badges badges;
  Bag bag;
  std::string_view encounterRules, healTable;
  Ui ui;
  Battle battle;

  bool dunmere() const { return family == "dunmere"; }
  bool dunlow() const { return battle.dunlow; }  // `garrith` and `velmar`

  static const Profile& of(std::string_view edition);  // of any generation, for visits
  static std::string_view resolveId(std::string_view edition) { return of(edition).id; }
  static const Profile* find(std::string_view edition);  // null: an edition of another generation
};

}  // namespace gen3
