// The sound of generation 2: its names over the songs and effects that all practice editions share.
#include "practice/gen2/places.hpp"
#include "practice/gen2/tables.hpp"
#include "practice/sound/chip_gen2.hpp"
#include "practice/words/words.hpp"

namespace practice::gen2 {
namespace {

using Names = std::pair<std::string_view, std::string_view>;  // here; there, the first that exists

// The names on the left are the ones that the tables below and the written data use. Several may
// share one song, as both gym battles do. Where the right side lists two, the second is only a
// substitute: Music_ChampionBattle takes Music_GymBattle if there is no Music_FinalBattle.
constexpr Names SONGS[] = {
    {"Music_Region1WildBattle", "Music_WildBattle"},
    {"Music_Region2WildBattle", "Music_Ambush"},
    {"Music_Region2WildBattleNight", "Music_Region2WildBattleNight"},
    {"Music_BeastBattle", "Music_LegendBattle"},
    {"Music_Region1TrainerBattle", "Music_TrainerBattle"},
    {"Music_Region2TrainerBattle", "Music_Duel"},
    {"Music_Region1GymBattle", "Music_GymBattle"},
    {"Music_Region2GymBattle", "Music_GymBattle"},
    {"Music_RivalBattle", "Music_RivalBattle"},
    {"Music_VillainBattle", "Music_MeetVillainDuo"},
    {"Music_ChampionBattle", "Music_FinalBattle, Music_GymBattle"},
    {"Music_WildKivvetVictory", "Music_WildWin"},
    {"Music_TrainerVictory", "Music_TrainerWin"},
    {"Music_GymLeaderVictory", "Music_GymWin"},
    {"Music_Surf", "Music_Surfing"},
    {"Music_Bicycle", "Music_BikeRiding"},
    {"Music_Evolution", "Music_Evolution"},
    {"Music_Title", "Music_TitleScreen"},
    {"Music_MainMenu", "Music_MuseumGuy"},
    {"Music_KivCenter", "Music_HealingHouse"},
    {"Music_Contest", "Music_Safari, Music_Routes1"},
    {"Music_HallOfFame", "Music_HallOfFame, Music_GymWin"},
    {"Music_Credits", "Music_Credits, Music_HomeTown"},
    {"Music_MeetTrainer", "Music_MeetMaleTrainer"},
    {"Music_Tickhaven", "Music_Tickhaven"},
    {"Music_Indoors", "Music_House"},
    {"Music_Shop", "Music_Mart"},
    {"Music_Hall", "Music_Gym"},
    {"Music_Lane", "Music_Routes1"},
    {"Music_Park", "Music_Routes3"},
    {"Music_Port", "Music_Cities1"},
    {"Music_Den", "Music_Dungeon1, Music_Routes2"},
    {"Music_Tower", "Music_Tower"},
};
// The songs here are names from the left side of SONGS, not those of the shared sound.
constexpr Names SCENES[] = {{"intro", "Music_Tower"}, {"title", "Music_Title"}, {"speech", "Music_MainMenu"}};
// As in SCENES, the right side names songs from the left of SONGS. writeSound copies these pairs
// without looking the songs up, so a misspelt name raises no error here, unlike one in SONGS or
// EFFECTS.
constexpr Names MAP_SONGS[] = {{"ROOM", "Music_Indoors"}, {"HOUSE", "Music_Indoors"},    {"YARD", "Music_Tickhaven"},
                               {"SHOP", "Music_Shop"},    {"CENTRE", "Music_KivCenter"}, {"KIVCENTER_2F", "Music_KivCenter"},
                               {"HALL", "Music_Hall"},    {"LANE", "Music_Lane"},        {"CARE", "Music_Indoors"},
                               {"PARK", "Music_Park"},    {"R1_PORT", "Music_Port"},     {"DEN", "Music_Den"},
                               {"TOP", "Music_Tower"}};

// In the order of their rank: a later one never cuts off an earlier one.
constexpr Names EFFECTS[] = {{"Sfx_Fanfare", "Get_Item2"},
                             {"Sfx_Fanfare2", "Get_Item1"},
                             {"Sfx_3rdPlace", "Get_Item1"},
                             {"Sfx_TrainArrived", "Ship_Horn"},
                             {"Sfx_DexFanfare5079", "Kivdex_Rating"},
                             {"Sfx_GetBadge", "Get_Key_Item"},
                             {"Sfx_KeyItem", "Get_Key_Item"},
                             {"Sfx_GetTm", "Get_Item2"},
                             {"Sfx_Item", "Get_Item1"},
                             {"Sfx_Menu", "Start_Menu"},
                             {"Sfx_ReadText2", "Press_AB"},
                             {"Sfx_Save", "Save"},
                             {"Sfx_Transaction", "Purchase"},
                             {"Sfx_Wrong", "Denied"},
                             {"Sfx_SwitchKivvet", "Swap"},
                             {"Sfx_EnterDoor", "Go_Inside"},
                             {"Sfx_ExitBuilding", "Go_Outside"},
                             {"Sfx_JumpOverLedge", "Ledge_Jump"},
                             {"Sfx_WarpTo", "Switch"},
                             {"Sfx_WarpFrom", "Switch"},
                             {"Sfx_Strength", "Push_Boulder"},
                             {"Sfx_Bump", "Collision"},
                             {"Sfx_Potion", "Heal_HP"},
                             {"Sfx_Damage", "Damage"},
                             {"Sfx_SuperEffective", "Super_Effective"},
                             {"Sfx_NotVeryEffective", "Not_Very_Effective"},
                             {"Sfx_Run", "Run"},
                             {"Sfx_Faint", "Faint_Fall"},
                             {"Sfx_ThrowBall", "Ball_Toss"},
                             {"Sfx_BallPoof", "Ball_Poof"},
                             {"Sfx_ExpBar", "Tink"},
                             {"Sfx_MoveSplash", "Move_Splash"},
                             {"Sfx_MoveFlame", "Move_Flame"},
                             {"Sfx_MoveSpark", "Move_Spark"},
                             {"Sfx_MoveGust", "Move_Gust"},
                             {"Sfx_MoveLeaf", "Move_Leaf"},
                             {"Sfx_MoveSlash", "Move_Slash"},
                             {"Sfx_MoveTwinkle", "Move_Twinkle"},
                             {"Sfx_Shock", "Trainer_Appeared"},
                             {"Sfx_Poison", "Not_Very_Effective"},
                             {"Sfx_Cut", "Move_Slash"},
                             {"Sfx_Surf", "Move_Splash"},
                             {"Sfx_Fly", "Move_Gust"},
                             {"Sfx_Flash", "Move_Twinkle"},
                             {"Sfx_Headbutt", "Collision"}};

// Tries the names from left to right and returns the first entry that is there. For "Music_Den"
// that is Music_Dungeon1 if the shared sound has it, else Music_Routes2.
Value header(const Value& known, std::string_view names) {
  for (const std::string& name : split(names))
    if (!known[name].isNone()) return known[name];
  // A missing sound stops the writing at once, with the whole list of names tried, rather than
  // leaving an empty entry in the data.
  throw std::runtime_error("no sound called " + std::string(names));
}

}  // namespace

// The number is the place in EFFECTS, counted from 0: Sfx_Fanfare is 0, Sfx_GetBadge 5. writeSound
// fills "sfxOrder" from the same array, so the two agree. Adding or moving a row changes the
// numbers of the rows behind it as well as their rank.
int effectNumber(std::string_view name) {
  auto found = std::ranges::find(EFFECTS, name, &Names::first);
  // An unknown name has to throw, because the distance to the end would otherwise pass for a
  // number one beyond the last effect.
  if (found == std::end(EFFECTS)) throw std::runtime_error("no effect called " + std::string(name));
  return int(found - std::begin(EFFECTS));
}

// Gives the shared sound the names of this generation. Songs and effects are looked up through
// header, cries are filed by species, and the tables for maps and scenes are copied as they stand.
// All of it is gathered first, so an unknown sound throws before anything is written to the
// cartridge.
void writeSound(Cartridge& cartridge) {
  PracticeSound sound = gen2Sound(tickhavenSongs());
  auto songs = table(), effects = table(), order = list(), cries = table(), maps = table(), fanfares = table(), scenes = table();
  for (auto [name, there] : SONGS) songs->set(name, header(sound.audio["songs"], there));
  // One pass fills both: the table finds an effect by its name, the list keeps the rank that the
  // order of EFFECTS gives.
  for (auto [name, there] : EFFECTS) {
    effects->set(name, header(sound.audio["sfx"], there));
    order->append(name);
  }
  // These are the first four names of EFFECTS, written out again, so a change of name there has to
  // be made here too. Other jingles, such as Sfx_GetBadge, are not marked as fanfares.
  for (const char* jingle : {"Sfx_Fanfare", "Sfx_Fanfare2", "Sfx_3rdPlace", "Sfx_TrainArrived"}) fanfares->set(jingle, true);
  // Goes by the list of creatures, so each of them gets a cry, filed under its species and not
  // under its number.
  for (const CreatureInfo& words : creatureInfo()) {
    Value cry = sound.cry(words.number);
    // The length is raised before the cry is filed: 0 becomes 0x80, and 0x40 becomes 0xC0.
    cry.table()->set("length", cry["length"].whole() + 0x80);  // counted from nothing here
    cries->set(Value(speciesId(words.number)), cry);
  }
  for (auto [map, song] : MAP_SONGS) maps->set(map, song);
  for (auto [scene, song] : SCENES) scenes->set(scene, song);
  // The shared sound goes in first and the table with the names of this generation second, under
  // the same name. Both hold "songs" and "sfx", so the order of the two calls should be kept.
  cartridge.data("audio", sound.audio);
  cartridge.data("audio", table({{"songs", songs},
                                 {"sfx", effects},
                                 {"sfxOrder", order},
                                 {"fanfares", fanfares},
                                 {"cries", cries},
                                 {"mapSongs", maps},
                                 {"special", scenes}}));
  // The last operand is counted in bytes: the bank number at entry 1 of "bankOrder" times the size
  // of a bank. The number is made a size_t before it is multiplied, so the product is worked out
  // in that type and not as a plain int.
  cartridge.bytes("data/generated/audio.bin", sound.bytes, size_t(sound.audio["bankOrder"][1].whole()) * Cartridge::BANK);
}

}  // namespace practice::gen2
