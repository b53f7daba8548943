// What one sees of moves. A few scripts use every command there is; all other moves share one for their type. Sheets hold generation 1's
// figures twice as large, in two frames; a picture of palette places goes with each.
#include "practice/gen3/anim_routines.hpp"
#include "practice/gen3/newcomers.hpp"
#include "practice/gen3/pictures.hpp"
#include "practice/gen3/tables.hpp"

namespace practice::gen3 {
namespace {

struct Command {
  std::string_view op, fields;  // "args": all that is left
};
constexpr Command COMMANDS[] = {{"loadspritegfx", "tag"},
                                {"unloadspritegfx", "tag"},
                                {"createsprite", "template tag animBattler subpriority args"},
                                {"createvisualtask", "task priority args"},
                                {"createsoundtask", "task args"},
                                {"delay", "frames"},
                                {"playse", "se"},
                                {"playsewithpan", "se pan"},
                                {"setpan", "pan"},
                                {"loopsewithpan", "se pan wait times"},
                                {"waitplaysewithpan", "se pan wait"},
                                {"panse", "se pan targetPan step wait"},
                                {"panse_adjustnone", "se pan targetPan step wait"},
                                {"panse_adjustall", "se pan targetPan step wait"},
                                {"monbg", "battler"},
                                {"clearmonbg", "battler"},
                                {"monbg_static", "battler"},
                                {"clearmonbg_static", "battler"},
                                {"splitbgprio", "battler"},
                                {"splitbgprio_foes", "battler"},
                                {"setalpha", "eva evb"},
                                {"call", "label"},
                                {"goto", "label"},
                                {"setarg", "argId value"},
                                {"choosetwoturnanim", "label1 label2"},
                                {"jumpifmoveturn", "turn label"},
                                {"jumpargeq", "argId value label"},
                                {"jumpifcontest", "label"},
                                {"fadetobg", "bg"},
                                {"fadetobgfromset", "bg1 bg2"},
                                {"changebg", "bg"},
                                {"invisible", "battler"},
                                {"visible", "battler"}};

struct Play {
  std::string_view name, rows;  // parted by strokes; a `call` comes back
};
constexpr std::string_view HIT =
    "loadspritegfx %|monbg target|setalpha 12 8|createvisualtask AnimTask_ShakeDez 2 target 3 0 6 1|playsewithpan SE_EFFECTIVE 63|"
    "createsprite gBasicHitSplatSpriteTemplate % target 2 0 0 1 2|waitforvisualfinish|clearmonbg target|blendoff|end";

constexpr Play MOVES[] = {
    {"SING",
     "loadspritegfx MUSIC_NOTES|loopsewithpan SE_SELECT -64 8 3|call NOTES|call NOTES|panse SE_SELECT -64 63 8 1|waitsound|"
     "createsoundtask SoundTask_PlayCryHighPitch attacker|waitsound|unloadspritegfx MUSIC_NOTES|end"},
    {"FLY", "choosetwoturnanim FLY_UP FLY_DOWN"},
    {"DIG", "choosetwoturnanim FLY_UP FLY_DOWN"},
    {"DOUBLE_KICK", "jumpifmoveturn 1 SECOND_KICK|setpan -64|goto SECOND_KICK"},
    {"ROLLOUT", "createvisualtask AnimTask_GetRolloutCounter 2 0|jumpargeq 0 1 SECOND_KICK|setarg 7 0|jumpargeq 7 0 SECOND_KICK|end"},
    {"PSYCHIC_M",
     "fadetobg NIGHT|waitbgfadeout|createvisualtask AnimTask_SetPsychicBackground 5|waitbgfadein|splitbgprio target|"
     "createsprite gThinRingExpandingSpriteTemplate THIN_RING target 2 0 0|waitanimation|restorebg|waitbgfadein|end"},
    {"QUICK_ATTACK", "fadetobgfromset LINES NIGHT|waitbgfadein|invisible attacker|delay 8|visible attacker|restorebg|waitbgfadein|end"},
    {"HYPER_BEAM",
     "changebg LINES|playse SE_BANG|waitplaysewithpan SE_EFFECTIVE 63 20|splitbgprio_all|delay 30|stopsound|restorebg|waitbgfadein|end"},
    {"SURF",
     "splitbgprio_foes target|monbg_static attacker|createvisualtask AnimTask_CreateSurfWave 2 0|waitforvisualfinish|clearmonbg_static "
     "attacker|"
     "panse_adjustnone SE_PUDDLE -64 63 4 0|panse_adjustall SE_PUDDLE 63 -64 4 0|end"},
    {"FLASH", "jumpifcontest SECOND_KICK|createvisualtask AnimTask_Flash 2 1 2 2 32767|waitforvisualfinish|end"},
};
constexpr Play LABELS[] = {
    {"NOTES", "createsprite gHealBellMusicNoteSpriteTemplate MUSIC_NOTES attacker 2 16 -8 0 0|delay 6|return"},
    {"FLY_UP",
     "playsewithpan SE_FLEE -64|createvisualtask AnimTask_AttackerFadeToInvisible 2 1|waitforvisualfinish|invisible attacker|end"},
    {"FLY_DOWN", "visible attacker|goto SECOND_KICK"},
    {"SECOND_KICK", "loadspritegfx IMPACT|createsprite gBasicHitSplatSpriteTemplate IMPACT target 2 0 0 1 2|waitforvisualfinish|end"},
};
// Whatever a battle starts by itself; at the places that it knows them by.
constexpr std::string_view GENERAL[] = {"STATS_CHANGE",        "SUBSTITUTE_FADE", "SNATCH_MOVE",        "RAIN_CONTINUES",   "SUN_CONTINUES",
                                        "SANDSTORM_CONTINUES", "HAIL_CONTINUES",  "LEECH_SEED_DRAIN",   "ITEM_STEAL",       "ITEM_KNOCKOFF",
                                        "FOCUS_PUNCH_SETUP",   "FOCUS_BAND",      "WISH_HEAL",          "INGRAIN_HEAL",     "TURN_TRAP",
                                        "FUTURE_SIGHT_HIT",    "DOOM_DESIRE_HIT", "WEATHERFORM_CHANGE", "SMOKEBALL_ESCAPE", "SCOPE_REVEAL"},
                           SPECIAL[] = {"SWITCH_OUT_PLAYER_DEZ", "SWITCH_OUT_OPPONENT_DEZ", "SUBSTITUTE_TO_DEZ", "DEZ_TO_SUBSTITUTE"},
                           STATUS[] = {"STATUS_PSN", "STATUS_CONFUSION", "STATUS_BRN",    "STATUS_INFATUATION", "STATUS_SLP",
                                       "STATUS_PRZ", "STATUS_FRZ",       "STATUS_CURSED", "STATUS_NIGHTMARE"};

struct Sheet {
  std::string_view tag, from;
  int first, second;  // tiles of its two figures; from 64 on they are small
  char dye;
};
constexpr Sheet SHEETS[] = {
    {"IMPACT", "battle/anim0", 14, 12, 'y'},        {"SMALL_EMBER", "battle/anim0", 32, 34, 'r'},
    {"SMALL_BUBBLES", "battle/anim0", 36, 77, 'b'}, {"WATER_IMPACT", "battle/anim0", 38, 64, 'b'},
    {"SPARK", "battle/anim0", 40, 42, 'y'},         {"ROCKS", "battle/anim0", 44, 70, 's'},
    {"ICE_CRYSTALS", "battle/anim0", 46, 74, 'b'},  {"MUSIC_NOTES", "battle/anim0", 66, 71, 'v'},
    {"GOLD_STARS", "battle/anim0", 12, 74, 'y'},    {"GUST", "battle/anim1", 0, 46, 'b'},
    {"STRING", "battle/anim1", 2, 66, 's'},         {"HANDS_AND_FEET", "battle/anim1", 8, 10, 'h'},
    {"SCRATCH", "battle/anim1", 12, 14, 's'},       {"ORBS", "battle/anim1", 32, 34, 'y'},
    {"POISON_BUBBLE", "battle/anim1", 36, 38, 'v'}, {"THIN_RING", "battle/anim1", 42, 42, 'v'},
    {"LEAF", "battle/anim1", 44, 64, 'g'},          {"MUD_SAND", "battle/anim0", 69, 70, 's'},
};
constexpr std::string_view OF_TYPE[] = {"IMPACT", "HANDS_AND_FEET", "GUST",      "POISON_BUBBLE", "MUD_SAND",    "ROCKS",
                                        "STRING", "ORBS",           "SCRATCH",   "IMPACT",        "SMALL_EMBER", "WATER_IMPACT",
                                        "LEAF",   "SPARK",          "THIN_RING", "ICE_CRYSTALS",  "SMALL_EMBER", "SCRATCH"};

Value rowsOf(std::string_view text, std::string_view sheet = {}) {
  auto rows = list();
  for (const std::string& line : split(text, '|')) {
    std::vector<std::string> words = split(line, ' ');
    auto row = table({{"op", words[0]}});
    const Command* command = std::ranges::find(COMMANDS, words[0], &Command::op);
    const std::vector<std::string> fields = command == std::end(COMMANDS) ? std::vector<std::string>() : split(command->fields, ' ');
    auto valueOf = [&](const std::string& word) -> Value {
      if (word == "%") return sheet;
      return word.find_first_not_of("-0123456789") == std::string::npos ? Value(std::stoi(word)) : Value(word);
    };
    for (size_t i = 0; i < fields.size() && i + 1 < words.size(); ++i) {
      if (fields[i] != "args") {
        row->set(std::string_view(fields[i]), valueOf(words[i + 1]));
        continue;
      }
      auto args = list();
      for (size_t n = i + 1; n < words.size(); ++n) args->append(valueOf(words[n]));
      row->set("args", args);
    }
    rows->append(row);
  }
  return rows;
}

// One routine by itself; a `call` comes back.
Value shown(const AnimRoutine& one) {
  std::string rows(one.row);
  if (rows.starts_with("createsprite")) rows = "loadspritegfx " + split(one.row, ' ')[2] + "|" + rows;
  const Value script = rowsOf(rows + "|waitforvisualfinish|waitsound|return");
  for (const auto& [n, row] : *script.table())
    if (row["op"] == "createsprite") row.table()->set("callback", one.name);
  return script;
}

// A figure of 16 × 16, twice as large; its paper is clear.
Picture frame(const Picture& drawn, int tile) {
  const int side = tile < 64 ? 16 : 8, edge = (16 - side) / 2;
  Picture figure(16, 16);
  figure.paste(drawn.part(tile % 16 * 8, tile / 16 * 8, side, side), edge, edge);
  return doubled(figure);
}

class Pack {
 public:
  explicit Pack(Cartridge& cartridge) : cartridge_(cartridge) {}

  // The places of the palette as greys, and the colours beside them.
  Ref<Table> picture(std::string_view name, const Picture& drawn, const std::vector<uint16_t>& colours) {
    std::vector<uint16_t> places;
    for (int i = 0; i < 16; ++i) places.push_back(uint16_t((i * 31 + 7) / 15 * 0x421));
    const std::string file = lower(name) + ".png";
    cartridge_.sheet(FOLDER + file, drawn, places);
    auto pal = list();
    for (size_t i = 0; i < 16; ++i) pal->append(i < colours.size() ? colours[i] : 0);
    return table({{"idxFile", file}, {"pal", pal}, {"w", drawn.width}, {"h", drawn.height}});
  }
  const std::string FOLDER = ROOT + "kivvet/battle_anims/";

 private:
  Cartridge& cartridge_;
};

template <size_t N>
std::pair<Value, Value> named(const std::string_view (&names)[N], std::string_view sheet) {  // scripts and names, from 0
  auto scripts = table(), order = table();
  for (size_t i = 0; i < N; ++i) {
    order->set(double(i), names[i]);
    scripts->set(double(i),
                 names[i] == "STATS_CHANGE"
                     ? rowsOf("createvisualtask AnimTask_StatsChange 5|waitforvisualfinish|end")
                     : rowsOf("loadspritegfx %|createsprite gWishStarSpriteTemplate % attacker 2 0 0|waitforvisualfinish|end", sheet));
  }
  return {scripts, order};
}

}  // namespace

void writeBattleAnimations(Cartridge& cartridge) {
  Pack pack(cartridge);
  std::map<std::string_view, Picture> drawn;
  for (Artwork& one : sceneArt("tobrin")) drawn[one.name] = std::move(one.picture);
  auto tags = table(), grounds = table(), moves = table(), labels = table();
  for (const Sheet& sheet : SHEETS) {
    Picture both(32, 64);
    both.paste(frame(drawn.at(sheet.from), sheet.first), 0, 0);
    both.paste(frame(drawn.at(sheet.from), sheet.second), 0, 32);
    std::vector<uint16_t> colours = {0};
    for (size_t shade = 1; shade < 4; ++shade) colours.push_back(dye(sheet.dye)[shade]);
    tags->set(sheet.tag, pack.picture(sheet.tag, both, colours));
  }
  Picture night(256, 256, 1), lines(256, 256, 1);
  for (int i = 0; i < 90; ++i) night.set(i * 97 % 256, i * 53 % 256, uint8_t(2 + i % 2));
  for (int y = 0; y < 256; ++y)
    for (int x = 0; x < 256; ++x)
      if ((x + y * y * 31 % 97) % 128 < 40 && y % 8 < 3) lines.set(x, y, uint8_t(2 + y % 2));
  grounds->set("NIGHT", pack.picture("bg_night", night, {0, 4 | 2 << 5 | 12 << 10, 0x7FFF, 20 | 20 << 5 | 31 << 10}));
  grounds->set("FOG", pack.picture("bg_fog", lines, {0, 24 | 25 << 5 | 27 << 10, 0x7FFF, 28 | 29 << 5 | 30 << 10}));
  grounds->set("LINES", pack.picture("bg_lines", lines, {0, 28 | 30 << 5 | 31 << 10, 0x7FFF, 18 | 24 << 5 | 31 << 10}));

  for (const AnimRoutine& one : ANIM_ROUTINES) labels->set(std::string_view("SHOW_" + std::string(one.name)), shown(one));
  size_t turn = 0;
  auto next = [&] { return "call SHOW_" + std::string(ANIM_ROUTINES[turn++ % std::size(ANIM_ROUTINES)].name) + "|"; };
  for (const MoveWords& move : allMoves()) {
    const Play* own = std::ranges::find(MOVES, move.id, &Play::name);
    moves->set(double(move.number), own != std::end(MOVES) ? rowsOf(own->rows)
                                                           : rowsOf(next() + next() + std::string(HIT),
                                                                    OF_TYPE[size_t(typeId(move.type)) % std::size(OF_TYPE)]));
  }
  for (const Play& label : LABELS) labels->set(label.name, rowsOf(label.rows));
  const auto [general, generalNames] = named(GENERAL, "GOLD_STARS");
  const auto [special, specialNames] = named(SPECIAL, "GOLD_STARS");
  const auto [status, statusNames] = named(STATUS, "POISON_BUBBLE");
  cartridge.data(pack.FOLDER + "pack.tdat", table({{"version", 1},
                                                   {"tags", tags},
                                                   {"animBgs", grounds},
                                                   {"moves", moves},
                                                   {"labels", labels},
                                                   {"general", general},
                                                   {"generalNames", generalNames},
                                                   {"special", special},
                                                   {"specialNames", specialNames},
                                                   {"status", status},
                                                   {"statusNames", statusNames}}));
}

}  // namespace practice::gen3
