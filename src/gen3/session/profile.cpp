/*
 * Builds the table of constant rows that tells the five editions apart, and looks rows up by id.
 * Each family has a constexpr function that fills in what its editions share; the one for
 * `dunmere` also chooses some values by id. A setting that they leave out keeps the default from
 * the struct. Rows hold views, spans and a pointer into the arrays defined before them, so those
 * arrays need static storage. Both lookups return addresses inside `ROWS`, which stay valid for
 * the whole run.
 */
#include "gen3/session/profile.hpp"

namespace gen3 {
namespace {

using Named = Profile::Named;
using Pocket = Profile::Bag::Pocket;

constexpr std::string_view ITEMS = "ITEMS", KEY_ITEMS = "KEY_ITEMS", KIV_BALLS = "KIV_BALLS", TM_CASE = "TM_CASE",
                           BERRY_POUCH = "BERRY_POUCH";
constexpr std::string_view KESTMAR_VISIBLE[] = {ITEMS, KEY_ITEMS, KIV_BALLS};
constexpr std::string_view DUNMERE_VISIBLE[] = {ITEMS, KIV_BALLS, TM_CASE, BERRY_POUCH, KEY_ITEMS};

// The two pockets that `KESTMAR_VISIBLE` leaves out are the ones with a `container`: they are
// reached through a key item.
constexpr Profile::Bag KESTMAR_BAG{
    {{{ITEMS, 42, 999},
      {KEY_ITEMS, 30, 999},
      {KIV_BALLS, 13, 999},
      {.name = TM_CASE, .capacity = 58, .slotMax = 999, .sortHmsFirst = true, .container = 364},
      {.name = BERRY_POUCH, .capacity = 43, .slotMax = 999, .container = 365, .containerFlag = "FLAG_SYS_GOT_BERRY_POUCH"}}},
    KESTMAR_VISIBLE,
    30};

// The fourth positional value is `splitSlots`, so all five pockets split here, while none does in
// `KESTMAR_BAG`. Only the berry pouch takes 999 to a slot; the others stop at 99. The 50 at the
// end is `pcItems`.
constexpr Profile::Bag dunmereBag(int items, int keyItems) {
  return {{{{ITEMS, items, 99, true},
            {KEY_ITEMS, keyItems, 99, true},
            {KIV_BALLS, 16, 99, true},
            {.name = TM_CASE, .capacity = 64, .slotMax = 99, .splitSlots = true, .sortById = true},
            {.name = BERRY_POUCH, .capacity = 46, .slotMax = 999, .splitSlots = true, .sortById = true}}},
          DUNMERE_VISIBLE,
          50};
}

constexpr Named TORVANE_VARS[] = {
    {"repelSteps", "VAR_REPEL_STEP_COUNT"}, {"happinessSteps", "VAR_FRIENDSHIP_STEP_COUNTER"}, {"poisonSteps", "VAR_POISON_STEP_COUNTER"}};
// The names on the left are the same as in `TORVANE_VARS`, so a reader can ask for
// `happinessSteps` in either edition although the constants behind it differ.
constexpr Named DUNLOW_VARS[] = {
    {"repelSteps", "VAR_REPEL_STEP_COUNT"}, {"happinessSteps", "VAR_HAPPINESS_STEP_COUNTER"}, {"poisonSteps", "VAR_POISON_STEP_COUNTER"}};
constexpr Named DUNMERE_FLAGS[] = {{"flashActive", "FLAG_SYS_USE_FLASH"}};

constexpr Named FIELD_MOVE_GFX[] = {{"CUT_TREE", "OBJ_EVENT_GFX_CUT_TREE"},
                                    {"ROCK_SMASH_ROCK", "OBJ_EVENT_GFX_ROCK_SMASH_ROCK"},
                                    {"PUSHABLE_BOULDER", "OBJ_EVENT_GFX_PUSHABLE_BOULDER"}};
constexpr Named DOOR_SOUNDS[] = {{"normal", "SE_DOOR"}, {"sliding", "SE_SLIDING_DOOR"}};
constexpr std::string_view EMOTES[] = {"exclamation", "question", "heart"};
constexpr std::array<Profile::Field::Poses, 2> PLAYER_GRAPHICS{
    {{"OBJ_EVENT_GFX_FIRST_NORMAL", "OBJ_EVENT_GFX_FIRST_MACH_BIKE", "OBJ_EVENT_GFX_FIRST_SURF", "OBJ_EVENT_GFX_FIRST_FIELD_MOVE",
      "OBJ_EVENT_GFX_FIRST_FISH", "OBJ_EVENT_GFX_FIRST_ACRO_BIKE"},
     {"OBJ_EVENT_GFX_SECOND_NORMAL", "OBJ_EVENT_GFX_SECOND_MACH_BIKE", "OBJ_EVENT_GFX_SECOND_SURF", "OBJ_EVENT_GFX_SECOND_FIELD_MOVE",
      "OBJ_EVENT_GFX_SECOND_FISH", "OBJ_EVENT_GFX_SECOND_ACRO_BIKE"}}};

// The two editions of this family differ in nothing but `id`.
constexpr Profile kestmar(std::string_view id) {
  return {.id = id,
          .family = "kestmar",
          .capabilities = Capabilities::KESTMAR | Capabilities::of({"questLog", "mapPreview", "signpostFrame"}),
          .map = {.enginePrefix = "BK_"},
          .audio = {.mapMusicPolicy = "kestmar"},
          .dex = {.regionalPrefix = 151, .registerGate = true, .evolutionGate = true},
          .badges = {.flagBase = 0x820},
          .bag = KESTMAR_BAG,
          .encounterRules = "kestmar",
          .healTable = "brakken"};
}

constexpr Profile dunmere(std::string_view id) {
  // `garrith` and `velmar` take the same branch of every choice below, so their rows are equal
  // apart from `id`.
  const bool torvane = id == "torvane";
  // The empty span in `fieldModules` is not the same as leaving the field out: an absent value
  // means that all modules are enabled, while this one is present and lists none.
  return {
      .id = id,
      .family = "dunmere",
      .capabilities = Capabilities::DUNMERE | (torvane ? Capabilities::TORVANE : Capabilities::of({"trainersEyes"})),
      .map = {.enginePrefix = torvane ? "TN_" : "GR_",
              .kindsFromMapType = true,
              .strictConnections = true,
              .onFrameAfterWarpExit = true,
              .fieldModules = std::span<const Profile::Switch>(),
              .semantics = Profile::Map::Semantics{torvane ? TORVANE_VARS : DUNLOW_VARS, DUNMERE_FLAGS}},
      .field = {.walkIntoSigns = false,
                .fieldMoveScripts = true,
                .fieldMoveGfx = FIELD_MOVE_GFX,
                .doorSounds = DOOR_SOUNDS,
                .emotes = EMOTES,
                .flashScript = "EventScript_UseFlash",
                .playerGraphics = &PLAYER_GRAPHICS},
      .audio = {.mapMusicPolicy = torvane ? "dunmere" : "dunlow",
                .cryDefaultVolume = torvane ? 120 : 125,
                .legendaryWeatherSong = "MUS_ABNORMAL_WEATHER"},
      .dex = {.orderPack = "kivvet/dex_order.tdat", .regionalPack = "kivvet/dex_region.tdat"},
      .badges = {.firstFlag = "FLAG_BADGE01_GET"},
      .bag = torvane ? dunmereBag(30, 30) : dunmereBag(20, 20),
      .encounterRules = torvane ? "dunmere" : "dunlow",
      .ui = {.battleSpriteLayout = torvane ? "" : "dunlow",
             .healthboxLayout = torvane ? "" : "dunlow",
             .font = torvane ? "dunmere" : "dunlow"},
      .battle = {.dunlow = !torvane, .safari = Profile::Battle::Safari{30, 3, "data/generated/gba/kivvet/battle/safari.tdat"}},
  };
}

// The first row is also the fallback of `Profile::of`, so moving another edition to the front
// changes what unknown ids get.
constexpr Profile ROWS[] = {kestmar("brakken"), kestmar("sollow"), dunmere("garrith"), dunmere("velmar"), dunmere("torvane")};

}  // namespace

const Profile* Profile::find(std::string_view edition) {
  for (const Profile& row : ROWS)
    if (row.id == edition) return &row;
  return nullptr;
}

// An id without a row, such as one of another generation, gets the row of `brakken`, and
// `resolveId` then answers "brakken" too. Use `find` where that difference matters.
const Profile& Profile::of(std::string_view edition) {
  const Profile* row = find(edition);
  return row ? *row : ROWS[0];
}

}  // namespace gen3
