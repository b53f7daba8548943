// Full pictures and their words, the letters, and the frames that a player can choose for the boxes.
#include "practice/art/draw_forms.hpp"
#include "practice/brush.hpp"
#include "practice/gen2/tables.hpp"

namespace practice::gen2 {
namespace {

// A corner, a line and a post; the other corners are the same, turned over.
struct Frame {
  // A frame takes six codes in a row from this one: 0xC2 fills 0xC2 to 0xC7, and the next frame
  // starts at 0xC8. The ranges must not overlap each other or letters still in use, since
  // writeLetters pastes over what the sheet holds there.
  int code;  // of its first letter
  std::string_view corner, line, post;
};
// The order counts: writeLetters adds these frames to "frames" one after another, behind the
// border that starts at FRAME.tl. A frame put in between moves the later ones along.
constexpr Frame FRAMES[] = {
    {0xC2, "        \n  ######\n ##.....\n #..####\n #.##---\n #.#-...\n #.#-...\n #.#-...",
     "        \n########\n........\n########\n--------\n........\n........\n........",
     " #.#-...\n #.#-...\n #.#-...\n #.#-...\n #.#-...\n #.#-...\n #.#-...\n #.#-..."},
    {0xC8, "  ###   \n #...#  \n#.###.##\n#.#+#.#-\n#.###.##\n #...#..\n  ###...\n  #-#...",
     "        \n        \n########\n-+-+-+-+\n########\n........\n........\n........",
     "  #-#...\n  #+#...\n  #-#...\n  #+#...\n  #-#...\n  #+#...\n  #-#...\n  #+#..."},
    {0xCE, "        \n   #####\n  #+++++\n #++####\n #+#....\n #+#.--.\n #+#.-..\n #+#....",
     "        \n########\n++++++++\n########\n........\n........\n........\n........",
     " #+#....\n #+#....\n #+#....\n #+#....\n #+#....\n #+#....\n #+#....\n #+#...."},
    {0xD4, "        \n  ## ## \n #--#--#\n #-....-\n  #.....\n #-.....\n #-.....\n  #.....",
     "        \n ## ## #\n#--#--##\n-..-..--\n........\n........\n........\n........",
     " #-.....\n #-.....\n  #.....\n #-.....\n #-.....\n  #.....\n #-.....\n #-....."},
    {0xDA, "        \n        \n  #.#.#.\n  .......\n  #.....\n  .......\n  #.....\n  ......",
     "        \n        \n#.#.#.#.\n........\n........\n........\n........\n........",
     "  #.....\n  ......\n  #.....\n  ......\n  #.....\n  ......\n  #.....\n  ......"},
    {0x16, "########\n########\n##------\n##-#####\n##-#....\n##-#....\n##-#....\n##-#....",
     "########\n########\n--------\n########\n........\n........\n........\n........",
     "##-#....\n##-#....\n##-#....\n##-#....\n##-#....\n##-#....\n##-#....\n##-#...."},
    {0x00, "   ##   \n  #++#  \n #+##+###\n#+#..#+-\n#+#..#+-\n #+##+##\n  #++#..\n  #--#..",
     "        \n        \n########\n--------\n--------\n########\n........\n........",
     "  #--#..\n  #--#..\n  #--#..\n  #--#..\n  #--#..\n  #--#..\n  #--#..\n  #--#.."},
};

// Turns top to bottom, where mirrored() turns left to right: in a cell eight high, row 2 lands in
// row 5. It fills a second picture, because swapping in place would overwrite rows that are still
// to be read.
Picture turnedOver(const Picture& picture) {
  Picture made(picture.width, picture.height);
  for (int y = 0; y < picture.height; ++y)
    for (int x = 0; x < picture.width; ++x) made.set(x, picture.height - 1 - y, picture.at(x, y));
  return made;
}

// The six offsets must match the order of the parts in writeLetters. For 0xC8 the line across is
// 0xC9, the post 0xCB and the last corner 0xCD. FRAME.tl is passed in as well, so those letters
// have to lie in the same order.
Value border(int code) {
  return table({{"tl", code}, {"h", code + 1}, {"tr", code + 2}, {"v", code + 3}, {"bl", code + 4}, {"br", code + 5}});
}

// Bubbles over people's heads: a small picture of the battles in each.
constexpr std::pair<std::string_view, int> EMOTES[] = {{"question", 75}, {"shock", 76}, {"happy", 66},
                                                       {"sad", 64},      {"heart", 68}, {"sleep", 67}};

void writeEmotes(Cartridge& cartridge, const Picture& tiles) {
  auto emotes = table();
  for (auto [kind, tile] : EMOTES) {
    Picture bubble(16, 16);
    stamp(bubble, 0, 0, R"(

   ##########
  #..........#
 #............#
 #............#
 #............#
 #............#
 #............#
 #............#
 #............#
 #............#
  #..........#
   ####..####
      #..#
       ##)");
    // Tiles are counted in rows of sixteen, eight dots wide and high. Tile 75 is column 11 of row
    // 4, so it is cut out at 88, 32. In the bubble it covers 4 to 11 across and 3 to 10 down,
    // which leaves the tail free.
    bubble.paste(tiles.part(tile % 16 * 8, tile / 16 * 8, 8, 8), 4, 3, true);
    std::string path = "emotes/" + std::string(kind);
    cartridge.picture(path, bubble, Cartridge::Clear::Edge);
    // The path has to be the name under which the picture was just written, so both are made from
    // the same string.
    emotes->set(kind, table({{"image", "assets/generated/" + path + ".png"}}));
  }
  cartridge.value("menu_gfx", table({{"emotes", emotes}}));
}

// The land under the marks of the places: TICKHAVEN's, and the coast of NOOKTON on the other side. Paper is sand, then sea and grass.
Picture regionMap() {
  // The order of painting matters: the sea covers the whole picture, the two lands go over it, and
  // the ways come last. Any other order would bury what was drawn before.
  Sketch sketch(160, 144);
  const Form sea = box(-2, -2, 162, 146);
  sketch.paint(sea, {1, 1, 1});
  sketch.pattern(sea, R"(
                                
     ..                         
    .  .                        
                                
                                
                                
                                
                     ..         
                    .  .        
                                
                                
                                )");
  const Form tickhaven =
                 shape({{24, 84}, {30, 66}, {46, 58}, {62, 50}, {80, 42}, {94, 52}, {95, 74}, {90, 94}, {76, 102}, {56, 96}, {34, 97}}),
             nookton = shape({{105, 92}, {120, 82}, {142, 80}, {153, 94}, {150, 114}, {130, 122}, {112, 114}, {104, 103}});
  for (const Form& land : {tickhaven, nookton}) {
    sketch.paint(land, {2, 2, 2});
    sketch.pattern(land, R"(
       .      
              
              
              
              
 .            
              
              )");
  }
  // Each pair is one straight stretch, and only its two ends are read, so a bend needs a second
  // pair. Stretches join by sharing an end: 64, 80 leads on both to 72, 64 and to 80, 88. They are
  // drawn in 0, the sand of the paper.
  for (const Dots& way :
       {Dots{{40, 80}, {48, 72}}, Dots{{40, 80}, {64, 80}}, Dots{{64, 80}, {72, 64}}, Dots{{72, 64}, {80, 56}}, Dots{{64, 80}, {80, 88}}})
    sketch.mark(limb({{way[0].x, way[0].y, 1.2}, {way[1].x, way[1].y, 1.2}}), 0);
  return sketch.picture;
}

// Evening over the harbour, and the night after it; what has none stays black on white.
struct SceneColours {
  // Has to equal the name of an artwork from gen2SceneArt letter for letter; a name that matches
  // none has no effect.
  std::string_view name;
  std::array<uint16_t, 4> four;
};
constexpr std::array<uint16_t, 4> EVENING{0x7FFF, 0x2F1F, 0x1998, 0x1863}, NIGHT{0x5FDF, 0x6270, 0x4907, 0x1C42},
    BRASS{0x63BF, 0x1EDB, 0x150F, 0x0C64}, LAND{0x5FBE, 0x7B33, 0x3310, 0x1D25};
// writeScreens passes on views of these colours, not copies, so they belong in a constant that
// lasts as long as the program. LAND is not listed because the region map is no scene and gets its
// colours directly.
constexpr SceneColours SCENE_COLOURS[] = {
    {"title/title", EVENING}, {"intro/scene1", NIGHT}, {"intro/scene2", BRASS}, {"intro/scene3", NIGHT}, {"trade", EVENING}};

Value pages(std::initializer_list<std::string_view> prose) {
  auto rows = list();
  for (std::string_view text : prose) rows->append(page(text));
  return rows;
}

}  // namespace

// Adds the frames to the sheet of letters, then writes the sheet and the table that leads from a
// text to its code. The sheet must be complete before it is written, or the codes of the frames
// would point at cells without their drawings.
void writeLetters(Cartridge& cartridge) {
  Picture sheet = letters();
  auto frames = list({border(FRAME.tl)});
  for (const Frame& frame : FRAMES) {
    // Cutting to 8 by 8 keeps each drawing within one cell, so pasting it cannot touch the letter
    // beside it.
    Picture corner = drawn(frame.corner).part(0, 0, 8, 8), line = drawn(frame.line).part(0, 0, 8, 8),
            post = drawn(frame.post).part(0, 0, 8, 8);
    // In the order that border expects. The last corner is turned both ways; the line and the post
    // serve opposite sides unchanged.
    const Picture parts[] = {corner, line, corner.mirrored(), post, turnedOver(corner), turnedOver(corner.mirrored())};
    // Each code finds its own cell, as a frame may run over the end of a row of sixteen: 0xCE lies
    // at 112, 96, but its third part, 0xD0, at 0, 104.
    for (int i = 0; i < 6; ++i) sheet.paste(parts[i], (frame.code + i) % 16 * 8, (frame.code + i) / 16 * 8);
    frames->append(border(frame.code));
  }
  cartridge.picture("font", sheet, Cartridge::Clear::Everywhere);
  auto chars = table();
  // The codes from 0x20 to 0x7E stand for themselves. LETTERS follows afterwards, so that its code
  // holds where a text occurs in both.
  for (int code = 0x20; code < 0x7F; ++code) chars->set(Value(std::string(1, char(code))), code);
  for (const FontCode& letter : LETTERS) chars->set(letter.text, letter.code);
  cartridge.data("font", table({{"image", "assets/generated/font.png"},
                                {"chars", chars},
                                {"border", border(FRAME.tl)},
                                {"frames", frames},
                                {"hud", table({{"image", "assets/generated/battle/hud.png"}, {"first", 0x60}})}}));
}

void writeScreens(Cartridge& cartridge, const Picture& battleTiles) {
  writeEmotes(cartridge, battleTiles);
  for (const Artwork& art : gen2SceneArt(cartridge.edition())) {
    // An artwork without an entry gives the end of the list, which must not be read; the test
    // below hands over an empty span instead.
    const auto scene = std::ranges::find(SCENE_COLOURS, art.name, &SceneColours::name);
    cartridge.picture(art.name, art.picture, Cartridge::Clear::No,
                      scene == std::end(SCENE_COLOURS) ? std::span<const uint16_t>() : scene->four);
  }
  cartridge.picture("region_map", regionMap(), Cartridge::Clear::No, LAND);
  // Only builds the path. Whether the picture exists depends on gen2SceneArt having supplied one
  // of that name in the loop above.
  auto image = [](std::string_view name) { return "assets/generated/" + std::string(name) + ".png"; };
  cartridge.value("title", table({{"image", image("title/title")}, {"text", "PRESS START"}}));
  auto frames = list();
  for (auto [name, steps] : {std::pair{"intro/scene1", 210}, {"intro/scene2", 180}, {"intro/scene3", 210}})
    frames->append(table({{"image", image(name)}, {"steps", steps}}));
  cartridge.value("intro", table({{"frames", frames}}));
  // The speech has no picture of its own: it uses the first scene of the intro again, so a change
  // to that artwork shows in both places.
  cartridge.data(
      "intro_speech",
      table(
          {{"image", image("intro/scene1")},
           {"demoSpecies", "DEZ_055"},
           {"pages",
            pages(
                {"Hello? Is somebody there? I can't turn round. I am holding the clock.",
                 "I'm TILDA. I wind the tower of TICKHAVEN. This is a TICKOWLET. It lives in the works, with all the others that "
                 "people call KIVVETS.",
                 "Some keep them for company, some for sport. I keep them off the pendulum.",
                 "Last night eight cogs went missing. Since then it has been seven minutes past seven. Somebody has to do something, and I "
                 "have only two hands."})}}));
  // "diploma" has no entry in SCENE_COLOURS and so stays black on white, while "trade" below has
  // the colours of the evening.
  cartridge.value("diploma", table({{"image", image("diploma")}, {"text", "ON TIME, AT LAST"}}));
  cartridge.value("trade", table({{"image", image("trade")}}));
  cartridge.data("credits",
                 table({{"pages", pages({"THE CLOCK OF TICKHAVEN", "Wound by TILDA",
                                         "Cogs kept warm by eight people who would rather not have given them away", "Tea by MOM",
                                         "Early everywhere: your rival", "Late everywhere: the ferry",
                                         "No fish was told the time during these events.", "It is five o'clock. Put the kettle on."})}}));
}

}  // namespace practice::gen2
