// Skins as files: the library on a real disk, hostile archives, saving and exporting.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <jpeglib.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zlib.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "base/json.hpp"
#include "base/random.hpp"
#include "core/frame_window.hpp"
#include "host/files.hpp"
#include "host/system.hpp"
#include "touch/delta_skin.hpp"
#include "touch/pdf_image.hpp"
#include "touch/skin_zip.hpp"
#include "touch/touch_skin.hpp"

namespace touch {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Entries = std::vector<SkinZip::Entry>;

// Lowest byte first: 55 in 4 bytes is 37 00 00 00 in hex. Higher bytes that do not fit are
// dropped, and a value of 0 serves as filler of any length.
std::string littleEndian(size_t value, int bytes) {
  std::string out;
  for (int i = 0; i < bytes; ++i, value >>= 8) out += char(value);
  return out;
}

// An archive of one compressed file.
std::string deflated(const std::string& name, const std::string& data) {
  // Encoded once without compression, only to take the checksum from bytes 14 to 17 of its header.
  // It covers the unpacked data, so it is right for the packed form too.
  std::string stored = SkinZip::encode(Entries{{name, data}}), packed = host::deflate(data);
  // host::deflate wraps the stream in zlib's 2 bytes in front and 4 bytes of checksum behind, 6 in
  // all, which a zip entry must not contain.
  packed = packed.substr(2, packed.size() - 6);  // the bare stream
  std::string sizes = stored.substr(14, 4) + littleEndian(packed.size(), 4) + littleEndian(data.size(), 4) + littleEndian(name.size(), 2) +
                      littleEndian(0, 2);
  // The fields that the local header and the directory have in common, with 8 for the deflate
  // method. Both are built from this one string, so they cannot disagree.
  std::string both = littleEndian(20, 2) + littleEndian(0, 2) + littleEndian(8, 2) + littleEndian(0, 4) + sizes;
  std::string out = "PK\3\4" + both + name + packed;
  // The 14 zero bytes also include the offset of the entry, which is 0 because the only file
  // begins the archive.
  std::string directory = "PK\1\2" + littleEndian(20, 2) + both + littleEndian(0, 14) + name;
  return out + directory + "PK\5\6" + littleEndian(0, 4) + littleEndian(1, 2) + littleEndian(1, 2) + littleEndian(directory.size(), 4) +
         littleEndian(out.size(), 4) + littleEndian(0, 2);
}

std::string png(int width, int height, host::Pixel fill = {90, 90, 90, 255}) { return host::ImageData(width, height, fill).encodePng(); }

std::string jpeg() {  // 8 × 8, grey
  jpeg_compress_struct jpeg{};
  jpeg_error_mgr errors;
  jpeg.err = jpeg_std_error(&errors);
  jpeg_create_compress(&jpeg);
  // Every scanline is written from the same row of zeros.
  unsigned char *bytes = nullptr, row[8] = {}, *rows[] = {row};
  unsigned long size = 0;
  jpeg_mem_dest(&jpeg, &bytes, &size);
  jpeg.image_width = jpeg.image_height = 8;
  jpeg.input_components = 1;
  jpeg.in_color_space = JCS_GRAYSCALE;
  jpeg_set_defaults(&jpeg);
  jpeg_start_compress(&jpeg, TRUE);
  while (jpeg.next_scanline < 8) jpeg_write_scanlines(&jpeg, rows, 1);
  jpeg_finish_compress(&jpeg);
  jpeg_destroy_compress(&jpeg);
  // The library fills in size when it finishes and allocates the buffer with malloc, so the bytes
  // are copied before free.
  std::string made(reinterpret_cast<char*>(bytes), size);
  std::free(bytes);
  return made;
}

// A picture with a text chunk that unpacks to 64 MB.
std::string talkative() {
  auto big = [](size_t value) { return std::string{char(value >> 24), char(value >> 16), char(value >> 8), char(value)}; };
  // The length 7 is given because the literal contains zero bytes, at which a plain conversion
  // would stop.
  std::string chunk = std::string("zTXtx\0\0", 7) + host::deflate(std::string(64 << 20, '\0')), bytes = png(3, 5);
  size_t sum = crc32(0, reinterpret_cast<const Bytef*>(chunk.data()), uInt(chunk.size()));
  // A PNG begins with 8 bytes of signature and 25 of header chunk, so 33 is the first place for
  // another chunk. The stored length leaves out the 4 bytes of the chunk's type, but the checksum
  // includes them.
  return bytes.insert(33, big(chunk.size() - 4) + chunk + big(sum));
}

// Gives each test a temporary folder with a program tree, holding one bundled skin called "own",
// and a save folder beside it. Tests that look into the folders directly use root, the others go
// through files.
struct SkinFilesTest : testing::Test {
  SkinFilesTest() {
    std::string pattern = (std::filesystem::temp_directory_path() / "tarnwick-skins-XXXXXX").string();
    root = mkdtemp(pattern.data());
    host::NativeFiles::createFolder(root + "/program/assets/skins/own");
    host::NativeFiles::write(root + "/program/assets/skins/own/overlay.cfg", "overlays = 1\noverlay0_name = ours\noverlay0_normalized = 1");
    // Makes the temporary tree the program's folder, so "own" is the only bundled skin that a
    // listing can show.
    setenv("TARNWICK_SOURCE", (root + "/program").c_str(), 1);
    files = std::move(host::openFiles({.saveFolder = root + "/save"}).value());
    skins.emplace(*files, pane);
  }
  // The skins refer to files and go first. The variable is cleared because a later test in the
  // same process wants the real program folder.
  ~SkinFilesTest() override {
    skins.reset();
    files.reset();
    unsetenv("TARNWICK_SOURCE");
    host::NativeFiles::removeTree(root);
  }

  // The assertion leaves only this helper when it fails; the test that called it goes on.
  void put(const std::string& path, std::string_view bytes) {
    files->createFolder(std::filesystem::path(path).parent_path());
    ASSERT_TRUE(files->write(path, bytes)) << path;
  }
  std::vector<std::string> ids() {
    std::vector<std::string> ids;
    for (const SkinEntry& entry : skins->list()) ids.push_back(entry.id + ":" + entry.source);
    return ids;
  }
  // An id never begins with "! ", so one string can be compared for both outcomes.
  std::string install(const std::string& name, std::string_view bytes) {  // the id, or what went wrong
    auto done = skins->installArchive(name, bytes);
    return done ? done->id : "! " + done.error();
  }

  std::string root;
  std::unique_ptr<host::Files> files;
  core::FrameWindow pane;
  std::optional<TouchSkin> skins;
};

// Nothing says "normalized", so the numbers are pixels of art/deck.png. With art of 200 × 100, the
// centre 100,50 becomes 0.5,0.5 and the ranges 20 and 10 become 0.1 each.
const std::string CONFIG =
    "overlays = 1\noverlay0_name = deck\noverlay0_overlay = art/deck.png\noverlay0_descs = 1\n"
    "overlay0_desc0 = \"a,100,50,rect,20,10\"\n";

TEST_F(SkinFilesTest, InstallsListsHidesAndRemoves) {
  EXPECT_THAT(ids(), ElementsAre("own:bundled"));
  ASSERT_EQ(mkfifo((root + "/save/skins/pipe.zip").c_str(), 0600), 0);  // opening it would block for ever
  // The id is made from the file name: folders are cut off at backslashes too, leading underscores
  // go, and the extension may be in capitals. What remains is "own", which now hides the bundled
  // skin of that id.
  EXPECT_EQ(install("C:\\down loads\\__own.ZIP", SkinZip::encode(Entries{{"x.cfg", CONFIG}, {"art/deck.png", png(200, 100)}})), "own");
  EXPECT_THAT(ids(), ElementsAre("own:user"));
  auto skin = skins->select("own");
  ASSERT_TRUE(skin) << skin.error();
  EXPECT_EQ((*skin)->name, "deck");
  EXPECT_EQ((*skin)->source, "user");
  const SkinControl& a = (*skin)->pages[0].controls[0];
  EXPECT_THAT((std::array{a.x, a.y, a.rangeX, a.rangeY}), ElementsAre(0.5, 0.5, 0.1, 0.1));  // no longer in pixels
  EXPECT_EQ((*skin)->pages[0].aspect, 2);

  // The same file installed again replaces the old one; a folder with that id stays.
  EXPECT_EQ(install("own.ZIP", SkinZip::encode(Entries{{"skin.cfg", "overlays = 1\noverlay0_normalized = 1"}})), "own");
  EXPECT_EQ((*skins->select("own"))->pages[0].name, "overlay0");
  put("skins/deck/overlay.cfg", "overlays = 1\noverlay0_normalized = 1");
  // A folder whose name begins with an underscore is not listed.
  put("skins/_secret/overlay.cfg", "overlays = 1");
  // The id "deck" belongs to a folder, which an archive does not replace, so the new skin gets a
  // number.
  EXPECT_EQ(install("deck.zip", SkinZip::encode(Entries{{"overlay.cfg", "overlays = 1"}})), "deck_2");
  EXPECT_THAT(ids(), ElementsAre("deck:user", "deck_2:user", "own:user"));

  std::string outside = root + "/kept";
  host::NativeFiles::createFolder(outside);
  host::NativeFiles::write(outside + "/file", "mine");
  // Removing the skin has to delete the link itself. Following it would empty a folder that lies
  // outside the skin.
  std::filesystem::create_symlink(outside, root + "/save/skins/deck/linked");
  EXPECT_TRUE(skins->remove("deck"));
  EXPECT_TRUE(host::NativeFiles::read(outside + "/file"));
  // With the player's copy gone, the bundled skin of the same id shows again. That one cannot be
  // removed.
  EXPECT_TRUE(skins->remove("own"));
  EXPECT_THAT(ids(), ElementsAre("deck_2:user", "own:bundled"));
  EXPECT_EQ(skins->select("own").value()->name, "ours");
  EXPECT_EQ(skins->remove("own").error(), "bundled skins cannot be deleted");
  EXPECT_EQ(skins->remove("gone").error(), "no skin gone");
  EXPECT_EQ(skins->select("gone").error(), "no skin gone");
  EXPECT_TRUE(skins->active);  // the chosen skin stays
}

// Two hex digits make one byte; a single digit left over at the end is ignored.
static std::string bytesOf(std::string_view hex) {
  std::string bytes;
  for (size_t i = 0; i + 1 < hex.size(); i += 2) bytes += char(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
  return bytes;
}

TEST_F(SkinFilesTest, RefusesAndLeavesNothingBehind) {
  std::string good = SkinZip::encode(Entries{{"overlay.cfg", "overlays = 1\noverlay0_normalized = 1"}}),
              cut = good.substr(0, good.size() / 2);
  // Installed first, so that each refusal below can also show that the earlier skin of the same
  // name survives.
  ASSERT_EQ(install("mine.zip", good), "mine");
  struct Case {
    std::string name, bytes, says;
  };
  const std::string none = "no skin.tdat, .cfg or info.json inside ";
  // A valid skin in an archive of another kind: those may unpack to any size before the first byte is seen.
  const std::string otherKind = bytesOf(
      "377abcaf271c0004f9beb35017000000000000005a00000000000000dbad616301001272657475726e207b70616765733d7b7b7d7d7d0001"
      "04060001091700070b010001212101000c1300080a018739a0b700000501190c00000000000000000000000011150073006b0069006e002e"
      "0074006400610074000000140a010070ab21894793dd01150601002080a4810000");
  // The only art is a PDF, and the file put in its place holds lines instead of a picture, so
  // there is nothing to draw.
  const std::string pdf = R"({"gameTypeIdentifier": "a.game.gbc", "representations": {"iphone": {"standard": {"portrait": {
      "mappingSize": {"width": 10, "height": 20}, "assets": {"resizable": "art.pdf"}}}}}})";
  // Several cases hold a valid skin and fail for another reason: the extension alone, or a name
  // like "...zip" that leaves no id. An entry whose path climbs out with "../" is passed over, so
  // that archive counts as having no description, and so does one whose description unpacks to 8
  // MB.
  for (const Case& c :
       {Case{"mine.zip", "", "empty archive"},
        {"old.gbaSkin", good, "old GBA4iOS skin, not supported"},
        {"mine.txt", good, "not a .zip or .deltaskin"},
        {"...zip", good, "not a .zip or .deltaskin"},
        {"mine.zip", cut, none + "mine.zip"},
        {"mine.zip", "PK\3\4 and nothing more", none + "mine.zip"},
        {"mine.zip", SkinZip::encode(Entries{{"README", "hello"}}), none + "mine.zip"},
        {"mine.zip", SkinZip::encode(Entries{{"../../skin.tdat", "return {pages = {{}}}"}}), none + "mine.zip"},
        {"mine.zip", deflated("skin.tdat", std::string(8 << 20, '\0')), none + "mine.zip"},
        {"mine.zip", otherKind, none + "mine.zip"},
        {"mine.zip", SkinZip::encode(Entries(5000, {"skin.tdat", "return {pages = {{}}}"})), "mine.zip is too large"},
        {"mine.deltaskin", SkinZip::encode(Entries{{"info.json", pdf}, {"art.pdf", "%PDF-1.4 lines"}}), TouchSkin::PDF_ONLY_MESSAGE}}) {
    EXPECT_EQ(install(c.name, c.bytes), "! " + c.says);
    // A refused archive leaves no file behind, not even half of one.
    EXPECT_THAT(host::NativeFiles::list(root + "/save/skins"), ElementsAre("mine.zip")) << c.name;
    EXPECT_TRUE(skins->select("mine")) << c.name;  // the one it had before
  }
  // Copied there by hand, and so large that listing the skins would take minutes.
  put("skins/heap.zip", SkinZip::encode(Entries(10001, {"skin.tdat", "return {pages = {{}}}"})));
  EXPECT_FALSE(skins->find("heap"));
}

TEST_F(SkinFilesTest, ArtOfStrangers) {
  // A gigapixel picture of a few bytes, a path out of the skin, a file that is no picture: the skin loads without that art.
  std::string huge = png(4, 4);
  // Width and height stand at byte 16 of a PNG, after the signature and the length and type of the
  // first chunk. Both become 0x7FFF = 32767. The count of 8 is needed because of the zero bytes in
  // the literal.
  huge.replace(16, 8, std::string("\0\0\x7F\xFF\0\0\x7F\xFF", 8));
  // A readable picture exists at the place that the path climbs to, so it is the path that gets
  // refused and not a missing file.
  put("secret.png", png(9, 9));
  put("skins/odd/overlay.cfg",
      "overlays = 1\noverlay0_normalized = 1\noverlay0_overlay = huge.png\noverlay0_descs = 3\n"
      "overlay0_desc0 = a,0,0,rect,0,0\noverlay0_desc0_overlay = ../../secret.png\noverlay0_desc0_overlay_pressed = text.png\n"
      "overlay0_desc1 = b,0,0,rect,0,0\noverlay0_desc1_overlay = .\\fine.png\n"
      "overlay0_desc1_overlay_pressed = notes.png\n"
      "overlay0_desc2 = b,0,0,rect,0,0\noverlay0_desc2_overlay = /etc/passwd\n");
  put("skins/odd/huge.png", huge);
  put("skins/odd/text.png", "not a picture");
  put("skins/odd/notes.png", talkative());
  put("skins/odd/fine.png", png(3, 5));
  auto skin = skins->load("skins/odd");
  ASSERT_TRUE(skin) << skin.error();
  const SkinPage& page = (*skin)->pages[0];
  EXPECT_FALSE(page.image || page.controls[0].image || page.controls[0].pressedImage || page.controls[1].pressedImage ||
               page.controls[2].image);
  // The one picture that loads is named with a backslash, which is read as a slash.
  ASSERT_TRUE(page.controls[1].image);
  EXPECT_EQ(page.controls[1].image->height, 5);
  auto unread = [](const std::string& name) { return name + " is missing, damaged or too large"; };
  // Warnings come in the order of the description: the page's own art, then each control. An
  // absolute path is reported as unreadable; only the climbing one is said to lie outside.
  EXPECT_THAT((*skin)->warnings, ElementsAre(unread("huge.png"), "../../secret.png lies outside the skin", unread("text.png"),
                                             unread("notes.png"), unread("/etc/passwd")));
  auto out = skins->exportNative(**skin);
  ASSERT_TRUE(out);
  // Missing means that the export could not take the file along. The huge and the talkative
  // picture do not load either, but they are not listed here.
  EXPECT_THAT(out->missing, ElementsAre("../../secret.png", "text.png", "/etc/passwd"));

  // Without "normalized" the size of the art is needed to convert the coordinates. Art that cannot
  // be read was only a warning above; here it makes the whole skin unusable.
  put("skins/odd/overlay.cfg",
      "overlays = 1\noverlay0_name = P\noverlay0_overlay = gone.png\noverlay0_descs=1\noverlay0_desc0=a,1,1,rect,1,1");
  EXPECT_EQ(skins->load("skins/odd").error(), "could not read gone.png, which P measures its coordinates against");
}

// The text looks like Lua but is never run: a call such as os.exit() or even 1 + 1 is a parse
// error.
TEST(SkinNative, ReadsAsDataAndTakesAnyType) {
  for (auto [text, says] : {std::pair("return {pages = {}}", "skin.tdat has no pages"),
                            {"return {pages = {{}, 5}}", "page 2 is not a table"},
                            {"return 5", "skin.tdat returned no table"},
                            {"return {pages = {{name = os.exit()}}}", "skin.tdat does not parse: "},
                            {"return {pages = {{aspect = 1 + 1}}}", "skin.tdat does not parse: "},
                            {"", "skin.tdat does not parse: "}})
    EXPECT_THAT(parseNative(text).error(), HasSubstr(says)) << text;
  // Each field has a wrong or odd type and must become something usable: the number 7 turns into
  // the name "7", the text "0.5" into a number, and the control that is a plain 5 is dropped,
  // which leaves two.
  auto skin = parseNative(R"(return { -- ours
    name = 7, pages = {{rangeMod = 2, orient = "slanted", name = "a Portrait", viewport = 3, rect = {w = "0.5"}, fitAspect = 1, controls = {
      {w = -0.2, sector = 9}, 5, {bind = "a", sector = 3.7, areaNames = {up = 4, down = "b"}, rangeMod = {}, image = true}}},
      {fullScreen = false, controls = "none", orient = "any", name = "portrait"}}})");
  ASSERT_TRUE(skin) << skin.error();
  const SkinPage& page = skin->pages[0];
  EXPECT_EQ(skin->name, "7");
  // "slanted" is no orientation, so the page's name decides.
  EXPECT_EQ(page.orient, Orient::Portrait);
  EXPECT_EQ(page.rect.w, 0.5);
  EXPECT_FALSE(page.viewport || page.aspectFromCfg);
  ASSERT_EQ(page.controls.size(), 2u);
  // The sign of a width is ignored and half of it is the range: -0.2 gives 0.1.
  EXPECT_EQ(page.controls[0].rangeX, 0.1);
  // A sector of 9 is out of range and becomes 0, while 3.7 is cut to 3. The control without a bind
  // is decorative.
  EXPECT_EQ(page.controls[0].sector, 0);
  EXPECT_TRUE(page.controls[0].decorative);
  EXPECT_EQ(page.controls[1].sector, 3);
  // An empty table is no number, so the control takes the rangeMod of its page.
  EXPECT_EQ(page.controls[1].rangeMod, 2);
  EXPECT_EQ(page.controls[1].areaNames->down, "b");
  // Here the orientation is stated as "any", and that wins over the name "portrait".
  EXPECT_EQ(pageOrient(&skin->pages[1]), Orient::None);
  // Once written, a skin must read back to exactly the same text, whatever the first input looked
  // like.
  EXPECT_EQ(*serialize(*skin), *serialize(parseNative(*serialize(*skin)).value()));
}

// Keys and types vary in case, the height is text, and the items include nulls, a bare string and
// an empty object. These must neither stop the reading nor become controls.
const char* INFO = R"({"name": "Pad", "gameTypeIdentifier": "some.body.game.GBA", "representations": {"iphone": {"standard": {
  "PORTRAIT": {"mappingSize": {"width": 1080, "height": "1920"}, "translucent": true,
    "assets": {"Small": "s.png", "normal": ".\\ART.png", "large": "l.pdf"},
    "screens": [{"outputFrame": {"x": 0, "y": 0, "width": 1080, "height": 960}}], "extendedEdges": {"left": 20},
    "items": [null, "?", {"inputs": ["A", "quickSave"], "frame": {"x": 100, "y": 1500, "width": 300, "height": 300}, "mask": "Circle"},
              {"inputs": {"up": "leftThumbstickUp", "down": "down", "left": "x"}, "frame": {"width": 30, "height": 30}},
              {"inputs": {"up": "up"}, "frame": {"width": 30, "height": 30}}, {"inputs": "b"}, null, {}]}}},
  "ipad": {"landscape": {"items": []}}}})";

TEST(SkinDelta, ReadsAndWritesBack) {
  // The second value lists the files at hand. Of the three assets only the normal one is among
  // them, and it is found although its name is spelled with a backslash and in capitals.
  auto skin = DeltaSkin::parse(INFO, {"sub/", {"art.png"}, 700});
  ASSERT_TRUE(skin) << skin.error();
  EXPECT_EQ(skin->system, "gba");
  EXPECT_THAT(skin->warnings, ElementsAre("landscape has no mappingSize; assuming 320x240"));
  ASSERT_EQ(skin->pages.size(), 2u);
  const SkinPage& page = skin->pages[0];
  EXPECT_EQ(page.imagePath, "sub/art.png");
  // The screen covers 960 of 1920 in height, hence 0.5. The height given as text is read as a
  // number.
  EXPECT_EQ(page.viewport, (SkinBox{0, 0, 1, 0.5}));
  // One for A, eight sectors for the first directional item, one for the item that has only "up".
  // The "b" has no frame and is left out.
  ASSERT_EQ(page.controls.size(), 1 + 8 + 1u);
  const SkinControl& a = page.controls[0];
  EXPECT_EQ(a.spec, "a");
  EXPECT_TRUE(a.radial);
  EXPECT_EQ(a.alphaMod, 0.7);
  // A reach of 1 ends at the edge of the control. A is 300 wide, so the 20 pixels add 20 / 150 of
  // its half width. They come from the page, as the item sets no edges itself.
  EXPECT_NEAR(a.reachLeft, 1 + 20 / 150.0, 1e-12);
  // A thumbstick direction is read like the same direction of a cross.
  EXPECT_EQ(page.controls[1 + 1].spec, "up");
  EXPECT_EQ(page.controls[9].spec, "up");
  const SkinPage& wide = skin->pages[1];
  EXPECT_TRUE(wide.screenRemainder && wide.aspectFromCfg);
  EXPECT_EQ(wide.anchor, Anchor::None);

  auto built = DeltaSkin::build(*skin, {.gameTypePrefix = "some.game."});
  ASSERT_TRUE(built);
  std::string json = DeltaSkin::json(built->info);
  Value info = Json::decode(json).value(), display = info["representations"]["iphone"]["standard"];
  // The identifier is the given prefix followed by "gbc", although this skin was read as "gba".
  EXPECT_EQ(info["gameTypeIdentifier"], "some.game.gbc");
  // Fractions turn back into the pixels that INFO gave, and the edge of 20 that came from the page
  // is now written on the item.
  EXPECT_TRUE(deepEqual(display["portrait"]["items"][1]["frame"], table({{"x", 100}, {"y", 1500}, {"width", 300}, {"height", 300}})));
  EXPECT_EQ(display["portrait"]["items"][1]["extendedEdges"]["left"], 20);
  // A table without entries could be an array or an object; the text has to make it an array.
  EXPECT_THAT(json, HasSubstr(R"("landscape":{"items":[],)"));
}

// Four megabytes that once took minutes: a table of edges that every item looks through, a name that every warning begins with. And a bind
// is cut to a length at which it can be pressed.
TEST(SkinOverlay, LongDescriptionsAreReadAtOnce) {
  std::string edges, items, keys;
  for (int i = 0; i < 300000; ++i) edges += "\"" + std::to_string(i) + "\":0,";
  for (int i = 0; i < 4000; ++i) items += R"({"frame":{"width":1,"height":1}},)";
  auto delta = DeltaSkin::parse(R"({"gameTypeIdentifier":"x.game.gbc","representations":{"tv":{"portrait":{"extendedEdges":{)" + edges +
                                    R"("Left":1},"items":[)" + items + "{}]}}}}",
                                {});
  ASSERT_TRUE(delta) << delta.error();
  // The width is 1, so an edge of 1 is two half widths: 1 + 1 / 0.5 = 3. The key "Left" stands
  // last and in capitals, and is still found for the last item that has a frame.
  EXPECT_EQ(delta->pages[0].controls.back().reachLeft, 3);
  auto overlay = parseOverlay("overlays = 1\noverlay0_descs = 8000\noverlay0_name = " + std::string(4000000, 'x'));
  ASSERT_TRUE(overlay);
  EXPECT_LT(overlay->pages[0].name.size(), 1000u);
  for (int i = 0; i < 100000; ++i) keys += "key:f1|";
  EXPECT_LT(newControl(keys, 0, 0, 1, 1).keys.size(), 1000u);
}

// The identifier is judged before anything else. One that mentions GBA4iOS is refused even though
// it ends in a known system.
TEST(SkinDelta, SaysWhatItCannotRead) {
  for (auto [text, says] : {std::pair("{", "info.json does not parse: "),
                            {"[[]]", "old GBA4iOS skin, not supported: info.json has no gameTypeIdentifier"},
                            {R"({"gameTypeIdentifier": "x.GBA4iOS.game.gba"})", "old GBA4iOS skin, not supported"},
                            {R"({"gameTypeIdentifier": "gba"})", "not a Delta skin: unknown gameTypeIdentifier gba"},
                            {R"({"gameTypeIdentifier": "a.game.gba", "representations": 5})", "info.json has no representations"},
                            {R"({"gameTypeIdentifier": "a.game.gba", "representations": {"tv": {"portrait": {"x": 1}}}})",
                             "info.json has no usable representation"}})
    EXPECT_THAT(DeltaSkin::parse(text, {}).error(), HasSubstr(says)) << text;
}

// One image object as it stands in a PDF. The 900 blanks behind it keep the sizes of one object
// well apart from those of the next.
std::string pdfImage(const std::string& data, const std::string& size, const std::string& filter = "/DCTDecode") {
  return "1 0 obj << /Type /XObject /Subtype /Image " + size + " /Filter " + filter + " >> stream\r\n" + data + "\nendstream endobj\n" +
         std::string(900, ' ');
}

TEST(SkinPdf, TakesTheLargestJpegOut) {
  // The first and last bytes are the markers that begin and end a JPEG. What lies between is never
  // decoded here.
  auto body = [](std::string inner) { return "\xFF\xD8\xFF\xE0" + inner + "\xFF\xD9"; };
  std::string small = pdfImage(body("small"), "/Width 640 /Height 960"),
              large = pdfImage(body("l"), "/Height 1920 /Width 1080", "[ /DCTDecode ]"),
              same = pdfImage(body("longer"), "/Width 1080 /Height 1920"),
              away = pdfImage(body("elsewhere......"), "/Width 9 0 R /Height 9000"),
              flat = pdfImage(body("flate........"), "/Width 9000 /Height 9000", "/FlateDecode");
  struct Case {
    std::string file, data;
    double width;
  };
  // The area decides, in any order: 1080 × 1920 beats 640 × 960, and with equal areas the longer
  // data wins. A width that is only a reference (9 0 R) does not count, nor does an image under
  // another filter while a proper one exists. Alone in the file, that last one is still found by
  // its markers, with a width of 0.
  for (const Case& c : {Case{small + large, body("l"), 1080},
                        {large + small, body("l"), 1080},
                        {large + same + large, body("longer"), 1080},
                        {away + small + flat, body("small"), 640},
                        {flat, body("flate........"), 0}}) {
    auto found = PdfImage::extract("%PDF-1.4\n" + c.file);
    ASSERT_TRUE(found) << found.error();
    EXPECT_EQ(found->data, c.data);
    EXPECT_EQ(found->width, c.width);
  }
  EXPECT_EQ(PdfImage::extract("%PDF-1.7 0 0 m 9 9 l S").error(), "no extractable image");
  EXPECT_EQ(PdfImage::extract(png(1, 1)).error(), "not a pdf");
  EXPECT_TRUE(PdfImage::extract("%PDF-1.4 /Subtype/Image stream\n" + body("x") + "endstream /Filter"));  // ends in the middle of the search
  std::string many = "%PDF-";
  // Each round adds 22 bytes, 8.8 MB in all, so a search that starts over for every image would
  // not come to an end in useful time.
  for (int i = 0; i < 400000; ++i) many += "/Subtype/Image stream ";  // a table of images without an end
  EXPECT_FALSE(PdfImage::extract(many));
}

TEST(SkinArchive, IsExactlyThis) {
  // An archive of nothing is just the closing record: 4 bytes of signature and 18 zeros.
  EXPECT_EQ(SkinZip::encode({}), "PK\5\6" + std::string(18, '\0'));
  std::string zip = SkinZip::encode(Entries{{"info.json", "abc"}});
  // Local header 30 + 9 for the name + 3 of data = 42, directory 46 + 9 = 55, closing record 22:
  // together 119.
  ASSERT_EQ(zip.size(), 119u);
  EXPECT_EQ(zip.substr(14, 4), "\xC2\x41\x24\x35");  // the known sum of "abc"
  // The archive ends with the size of the directory, its offset and the length of an empty
  // comment.
  EXPECT_EQ(zip.substr(119 - 10), littleEndian(55, 4) + littleEndian(42, 4) + littleEndian(0, 2));
}

TEST_F(SkinFilesTest, ADeltaArchiveWithArtInPdf) {
  std::string info = INFO, pdf = "%PDF-1.4\n" + pdfImage(jpeg(), "/Width 8 /Height 8");
  // Both pictures become PDFs, so the loader has to take a JPEG out of one. The second replacement
  // covers 10 characters because the backslash is doubled in the JSON text.
  info.replace(info.find("s.png"), 5, "s.pdf");
  info.replace(info.find(".\\\\ART.png"), 10, "l.pdf");
  // The description lies in a folder inside the archive, and its art is looked for in that same
  // folder.
  ASSERT_EQ(install("pad.deltaskin", SkinZip::encode(Entries{{"in/info.json", info}, {"in/l.pdf", pdf}})), "pad");
  auto skin = skins->select("pad");
  ASSERT_TRUE(skin) << skin.error();
  ASSERT_TRUE((*skin)->pages[0].image);
  EXPECT_EQ((*skin)->pages[0].image->width, 8);
  // The extracted JPEG keeps the name of the PDF with a new extension.
  EXPECT_EQ((*skin)->pages[0].rasterName, "l.jpg");
  // SkinZip::encode stores files as they are, so this is the case that shows a compressed entry
  // being read.
  EXPECT_EQ(
      install("packed.deltaskin",
              deflated("info.json", R"({"gameTypeIdentifier": "a.game.gb", "representations": {"tv": {"portrait": {"items": []}}}})")),
      "packed");
}

TEST_F(SkinFilesTest, MadeSavedExportedAndInstalledAgain) {
  auto skin = TouchSkin::newSkin("made");
  EXPECT_EQ(skin->pages[0].viewport, (SkinBox{0, 0, 1, 0.5}));
  host::ImageData bezel(400, 800, {0, 0, 0, 255});
  // Cuts a transparent hole of 160 × 144 into the black bezel. Measured against 400 × 800 it
  // starts at 120 / 400 = 0.3 and 328 / 800 = 0.41, and is 0.4 wide and 0.18 high.
  bezel.paste(host::ImageData(160, 144), 120, 328, 0, 0, 160, 144);
  EXPECT_EQ(skins->importImage(*skin, "b\xC3\xA4 zel.png", "no picture").error(), "not a PNG or JPEG that can be read");
  std::string image = skins->importImage(*skin, "b\xC3\xA4 zel.png", bezel.encodePng()).value_or("");
  // The letter ä takes two bytes in UTF-8, and each of them turns into an underscore, as does the
  // blank: three in all.
  EXPECT_EQ(image, "img/b___zel.png");
  auto hole = skins->detectViewport(skin->root, image);
  ASSERT_TRUE(hole);
  EXPECT_EQ(hole->viewport, (SkinBox{0.3, 0.41, 0.4, 0.18}));
  EXPECT_EQ(hole->width, 160);

  SkinPage& page = skin->pages[0];
  page.imagePath = "./" + image;
  page.viewport = hole->viewport;
  page.controls.push_back(newControl("a|key:q", 0.5, 0.8, 0.1, 0.1, true));
  // A file that does not exist must not stop the export; it is reported as missing.
  page.controls[0].imagePath = "gone.png";
  ASSERT_TRUE(skins->saveTo(*skin));
  EXPECT_THAT(skins->listImages(skin->root), ElementsAre(image));

  // The same round trip for both formats: export, install under the name of the format, then
  // compare with the skin it came from.
  for (auto [make, format] : {std::pair(&TouchSkin::exportNative, "native"), {&TouchSkin::exportRetroArch, "retroarch"}}) {
    auto out = ((*skins).*make)(*skin, "");
    ASSERT_TRUE(out) << out.error();
    EXPECT_THAT(out->missing, ElementsAre("gone.png"));
    ASSERT_EQ(install(std::string(format) + ".zip", files->read(out->path).value()), format);
    auto back = skins->select(format);
    ASSERT_TRUE(back) << back.error();
    EXPECT_EQ((*back)->format, format);
    EXPECT_EQ((*back)->pages[0].image->height, 800);
    (*back)->name = skin->name;
    // The RetroArch form does not bring the bind back as it was, so it is set again. The name and
    // the aspect are also copied over, and everything else must then be equal.
    if (format == std::string("retroarch")) setBind((*back)->pages[0].controls[0], "a|key:q");
    (*back)->pages[0].name = page.name;
    (*back)->pages[0].aspect = page.aspect;
    EXPECT_TRUE(deepEqual(toNative(**back), toNative(*skin))) << *serialize(**back);
    EXPECT_TRUE(skins->saveTo(**back) && skins->remove(format));  // a changed one lies beside its archive: both go
    EXPECT_FALSE(skins->find(format));
  }

  // A skin that could not be opened again does not replace the old one.
  auto crowded = TouchSkin::clone(*skin);
  // One control more than a reader accepts. Saving has to fail before it touches the file that is
  // already there, so "made" can still be selected.
  crowded->pages[0].controls.resize(MOST_CONTROLS + 1);
  EXPECT_EQ(skins->saveTo(*crowded).error(), "skin.tdat has too many pages or controls");
  EXPECT_TRUE(skins->select("made"));

  // The program's own skin becomes the player's; its author's files are copied with it.
  auto own = skins->load("assets/skins/own");
  ASSERT_TRUE(own);
  auto copy = TouchSkin::clone(**own);
  // Saving goes to the player's folder, and the copy's root changes with it. The bundled original
  // stays as it is.
  ASSERT_TRUE(skins->saveTo(*copy));
  EXPECT_THAT(ids(), testing::Contains("own:user"));
  EXPECT_EQ(copy->root, "skins/own");
  // An id becomes a file name, so paths, a leading underscore, a drive letter and an archive's
  // extension are all refused.
  for (const char* id : {"../out", "_hidden", "a/b", "C:x", "x.zip"}) EXPECT_FALSE(skins->saveTo(*copy, id)) << id;
  auto abroad = skins->exportNative(**own, root + "/abroad.zip");
  ASSERT_TRUE(abroad);
  // File names stand unpacked in a zip, so the author's overlay.cfg can be found in the raw bytes.
  EXPECT_THAT(host::NativeFiles::read(root + "/abroad.zip").value(), HasSubstr("overlay.cfg"));
  // On Linux this device can be opened, but every write to it fails as if the disk were full. The
  // error must reach the caller.
  EXPECT_EQ(skins->exportNative(**own, "/dev/full").error(), "cannot write /dev/full");
}

// Parts of valid descriptions are dropped, doubled or made absurd, and bytes of their archives change: each is a usable skin, or is
// refused.
TEST_F(SkinFilesTest, DamagedOnesHarmNothing) {
  static const std::string WILD[] = {"1e308", "-1e308", "nan", "0x7fffffffffffffff", "", "-1", "99999999999", "\"", "{", "[", "true",
                                     "|",     "\xFF",   "0"};
  Skin whole;
  SkinPage& page = whole.pages.emplace_back();
  page.name = "portrait";
  page.imagePath = "img/a.png";
  page.viewport = SkinBox{0.1, 0.1, 0.8, 0.4};
  SkinControl area = newControl("nul", 0.2, 0.7, 0.3, 0.3);
  area.areaKind = "dpad_area";
  area.areaNames = AreaNames{"up", "down", "left", "right"};
  // One directional area becomes several sector controls, so the three texts below also contain
  // those for the faults to hit.
  page.controls = expandSectors(area, *area.areaNames);
  page.controls.push_back(newControl("a|key:f1|overlay_next", 0.8, 0.7, 0.2, 0.1, true));
  const DeltaOptions delta{.gameTypePrefix = "x.game."};
  const std::string names[] = {"overlay.cfg", "skin.tdat", "info.json"};
  const std::string good[] = {toRetroArchConfig(whole), serialize(whole).value(), DeltaSkin::json(DeltaSkin::build(whole, delta)->info)};
  // The form is the index into names and good as well, so the order of the three must stay the
  // same.
  auto read = [](size_t form, const std::string& text) {
    return form == 0 ? parseOverlay(text) : form == 1 ? parseNative(text) : DeltaSkin::parse(text, {});
  };

  base::SeededRandom chance(5);
  int sound = 0;
  for (int i = 0; i < 6000; ++i) {
    const size_t form = size_t(i % 3);
    std::string text = good[form];
    for (int faults = chance.draw(1, 3); faults > 0; --faults) {
      const size_t at = size_t(chance.draw(0, int(text.size()) - 1)), length = size_t(chance.draw(1, 12));
      // 0 deletes, 1 doubles, and 2 to 5 replace a number, which therefore happens in four of six
      // cases. A length that runs past the end is cut short by the string functions.
      const int how = chance.draw(0, 5);
      // Takes the next number from there on: in "rect,20,10", a start at the first comma finds
      // "20". If no digit follows, both ends are the end of the text and the wild value is
      // appended.
      const size_t number = std::min(text.find_first_of("0123456789", at), text.size()),
                   end = text.find_first_not_of("0123456789.", number);
      if (how == 0)
        text.erase(at, length);
      else if (how == 1)
        text.insert(at, text.substr(at, length));
      else
        text.replace(number, std::min(end, text.size()) - number, WILD[size_t(chance.draw(0, std::size(WILD) - 1))]);
    }
    auto skin = read(form, text);
    if (!skin) {
      // A refusal has to say why.
      ASSERT_FALSE(skin.error().empty());
      continue;
    }
    ++sound;
    const SkinBox surface{0, 0, 800, 400};
    // The results do not matter here; the geometry only has to cope with whatever numbers got
    // through.
    for (const SkinPage& p : skin->pages) {
      (void)pageViewport(&p, surface);
      for (const SkinControl& control : p.controls) (void)hits(p, control, surface, 400, 200);
    }
    // What was accepted in one form must be writable in all three, and each of those must be
    // readable again.
    ASSERT_TRUE(parseNative(serialize(*skin).value())) << text;
    ASSERT_TRUE(parseOverlay(toRetroArchConfig(*skin))) << text;
    ASSERT_TRUE(DeltaSkin::parse(DeltaSkin::json(DeltaSkin::build(*skin, delta)->info), {})) << text;
  }
  // Guards the test itself: if nearly all of the 6000 texts were refused, the checks above would
  // hardly run.
  EXPECT_GT(sound, 1000);

  for (int i = 0; i < 150; ++i) {
    const size_t form = size_t(i % 3);
    std::string archive = SkinZip::encode(Entries{{names[form], good[form]}, {"img/a.png", png(20, 40)}});
    // The mask is never 0, so each flip really changes a byte, though two flips may hit the same
    // one.
    for (int flips = 0; flips < 8; ++flips) archive[size_t(chance.draw(0, int(archive.size()) - 1))] ^= char(chance.draw(1, 255));
    if (auto added = skins->installArchive("odd.zip", archive)) {
      EXPECT_TRUE(skins->remove(added->id));
    }
    // Whether it was installed and removed or refused, nothing may remain before the next round.
    ASSERT_THAT(host::NativeFiles::list(root + "/save/skins"), IsEmpty()) << i;
  }
}

TEST(SkinThatShips, IsWholeAndGoesAbroad) {
  // Uses the skin of the real program folder instead of a made one. The process id keeps two runs
  // at the same time from sharing a save folder.
  std::string save = std::filesystem::temp_directory_path() / ("tarnwick-ships-" + std::to_string(getpid()));
  auto files = host::openFiles({.saveFolder = save}).value();
  core::FrameWindow pane;
  TouchSkin skins(*files, pane);
  auto ours = skins.select("pebble");
  ASSERT_TRUE(ours) << ours.error();
  EXPECT_TRUE(hasOrientPair(**ours));
  auto out = skins.exportRetroArch(**ours);
  ASSERT_TRUE(out);
  EXPECT_THAT(out->missing, IsEmpty());
  ASSERT_TRUE(skins.installArchive("abroad.zip", files->read(out->path).value()));
  auto abroad = skins.select("abroad");
  ASSERT_TRUE(abroad) << abroad.error();
  // The skin and its copy that went through the RetroArch format must pass the same checks.
  for (const Skin* skin : {ours->get(), abroad->get()})
    for (const SkinPage& page : skin->pages) {
      EXPECT_TRUE(page.image);
      std::string pressed;
      for (const SkinControl& control : page.controls) {
        // A path without a picture means that the art did not load.
        EXPECT_EQ(control.imagePath.empty(), !control.image) << control.imagePath;
        EXPECT_EQ(control.pressedImagePath.empty(), !control.pressedImage) << control.pressedImagePath;
        // The sectors of a cross share one place, so only the first stands for all of them.
        if (control.decorative || control.sector > 1) continue;
        pressed += control.spec + " ";
        // An upright page is laid out on an upright phone, a wide one on a wide phone.
        const SkinBox phone{0, 0, page.aspect < 1 ? 400.0 : 800.0, page.aspect < 1 ? 800.0 : 400.0};
        ControlGeometry at = controlGeometry(page, control, phone);
        for (const SkinControl& other : page.controls) {  // no place on the page does two things
          if (&other == &control || other.decorative || other.sector > 1) continue;
          // Tries the leftmost and the rightmost point of the control at half its height; no other
          // control may answer there.
          for (double side : {-1.0, 1.0})
            EXPECT_FALSE(hits(page, other, phone, at.x + side * at.rangeX, at.y)) << control.spec << other.spec;
        }
      }
      // Each page must offer the same controls in the same order. The cross appears as "right",
      // its first sector.
      EXPECT_EQ(pressed, "right a b select start l r menu_toggle hold_fast_forward ");
    }
  files.reset();
  host::NativeFiles::removeTree(save);
}

}  // namespace
}  // namespace touch
