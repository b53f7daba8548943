/*
 * Feeds cart descriptions to the parser and checks the single form it keeps, the exact words of
 * its complaints, the label picture and the file format. Manifests start out as moonRun(), which
 * is sound, and the error cases change one field at a time, so a complaint can be traced to that
 * field. Carts then go through encode and decode, and their hash must survive the trip. The last
 * test asks which carts may be published.
 */
#include "save/cart_manifest.hpp"

#include <gtest/gtest.h>

#include "base/base64.hpp"
#include "base/save_serializer.hpp"

namespace save {
namespace {

using M = CartManifest;

// Sound but untidy: spaces around the title, capitals in the colour, speeds out of order,
// `enabled` written out although true, and neither seal nor load order. KeepsFieldsInOneForm
// expects all of that to be evened out or filled in.
Ref<Table> moonRun() {
  return table({{"id", "moon-run"},
                {"title", " Moon Run "},
                {"version", "1.2.0"},
                {"author", "Ada"},
                {"shell", "#AABBCC"},
                {"base", "tobrin"},
                {"speeds", list({2, 1})},
                {"mods", list({table({{"id", "moon"}, {"source", "local"}, {"version", "1.0.0"}, {"enabled", true}})})}});
}
// Holds just what a local mod needs. The other sources ask for more, which the pinError cases rely
// on.
Ref<Table> pin(const char* id) { return table({{"id", id}, {"source", "local"}, {"version", "1.0.0"}}); }

// Gives "" where parse accepts the change, so an empty expected error means that the value is
// allowed.
std::string errorOf(const char* field, const Value& value) {
  auto manifest = moonRun();
  manifest->set(field, value);
  auto cart = M::parse(manifest);
  return cart ? "" : cart.error();
}
// The changed pin becomes the whole mods list, so it is #1 in messages that go by place.
std::string pinError(std::initializer_list<std::pair<std::string_view, Value>> fields) {
  auto changed = pin("moon");
  for (const auto& [name, value] : fields) changed->set(name, value);
  return errorOf("mods", list({changed}));
}

// `bytes` is the size of the raw picture, not of its base64 text, because parseLabelArt compares
// it with what it has decoded. The crooked name has to come back as art/a.png.
Value art(std::string png) {
  return table({{"encoding", "base64"}, {"bytes", png.size()}, {"data", Base64::encode(png)}, {"name", "./art//a.png"}});
}
// Eight signature bytes and five more make 13, the size that the "bytes" case reports.
const std::string PNG = "\x89PNG\r\n\x1a\n rest";

}  // namespace

TEST(CartManifest, KeepsFieldsInOneForm) {
  auto cart = M::parse(moonRun());
  ASSERT_TRUE(cart) << cart.error();
  // Keys come out sorted, whatever order the manifest had them in, and the missing load order is
  // filled from the pins.
  EXPECT_EQ(SaveSerializer::encode(*cart).value(), R"(return {
  author = "Ada",
  base = "tobrin",
  id = "moon-run",
  load_order = {
    [1] = "moon",
  },
  mods = {
    [1] = {
      id = "moon",
      source = "local",
      version = "1.0.0",
    },
  },
  seal = "sealed",
  shell = "#aabbcc",
  speeds = {
    [1] = 1,
    [2] = 2,
  },
  title = "Moon Run",
  version = "1.2.0",
}
)");
  // Each name and string carries its length, as in 6:author, so text inside a value cannot pass
  // for the start of another field. $ marks a string, # a number, * a list with its count, and @
  // the id of a mod.
  EXPECT_EQ(M::canonical(**cart),
            "[cart].6:author$3:Ada.4:base$6:tobrin.2:id$8:moon-run.4:seal$6:sealed.5:shell$7:#aabbcc.6:speeds*2#1#2"
            ".5:title$8:Moon Run.7:version$5:1.2.0[mods]@4:moon.2:id$4:moon.6:source$5:local.7:version$5:1.0.0[options][order]@4:moon");

  auto more = moonRun();
  // Even an empty options table leaves the mark [cart_options], which the first cart, without that
  // field, does not have.
  more->set("options", table());
  more->set("mods", list({table({{"id", "moon"},
                                 {"source", "local"},
                                 {"version", "1.0.0"},
                                 {"enabled", false},
                                 {"options", table({{"b", 0.1}, {"a", true}})}})}));
  std::string text = M::canonical(**M::parse(more));
  EXPECT_NE(text.find("1.2.0[cart_options][mods]@4:moon.7:enabledF.2:id"), text.npos) << text;
  // Booleans are a bare T or F. The 17 digits of 0.1 are enough to tell any two doubles apart.
  EXPECT_NE(text.find("[options].1:aT.1:b#0.10000000000000001[order]"), text.npos) << text;
  EXPECT_NE(M::hash(**M::parse(more)), M::hash(**cart));
}

TEST(CartManifest, SaysWhatIsWrong) {
  // `value` replaces `field` in moonRun(). That manifest pins moon alone, so a load order that is
  // empty or names sun cannot match it.
  struct Case {
    const char* field;
    Value value;
    const char* error;
  };
  // Each is one character over a limit: 48 for a title, 64 for an id, 128 for a label path and 256
  // for the text of an option.
  const std::string long49(49, 'x'), long65(65, 'x'), long129(129, 'x'), long257(257, 'x');
  for (const Case& c : std::initializer_list<Case>{
           {"id", "-moon", "cart id must be 1 to 64 characters of letters, numbers, _ or -"},  // it could not have saves
           {"id", long65, "cart id must be 1 to 64 characters of letters, numbers, _ or -"},
           {"title", {}, "cart title is required"},
           {"title", "  ", "cart title must be 1 to 48 characters"},
           {"title", long49, "cart title must be 1 to 48 characters"},
           {"version", "1.0", "cart version must be a semantic version"},
           {"author", 5, "cart author is required"},
           {"repo", "a/b/c", "cart repo must be owner/name"},
           {"summary", 5, "cart summary must be a string"},
           {"summary", "", ""},
           {"shell", "AABBCC0", "cart shell must be a #RRGGBB colour"},
           {"label", long129, "cart label must be a path of 128 characters or fewer"},
           {"label", "art/../../x.png", "cart label must stay inside the cart"},
           {"label", "/etc/passwd", "cart label must stay inside the cart"},
           {"base", "nobody", "cart base must name a game this engine knows"},
           {"engine", " ", "cart engine must be a non-empty version range"},
           {"speeds", list(), "cart speeds must be a non-empty array of multipliers"},
           {"speeds", list({2, 2}), "cart speeds must all be GameSpeed levels"},
           {"speeds", list({5}), "cart speeds must all be GameSpeed levels"},
           {"finish", "gold", "cart finish must be sparkle, holo or sparkle+holo"},
           {"seal", "shut", "cart seal must be sealed, sealed+ or open"},
           {"options", 5, "cart options must be a table"},
           {"options", table({{"a", table()}}), "cart option \"a\" must be a string, number or boolean"},
           {"options", list({1}), "cart option keys must be strings"},
           {"mods", "x", "cart mods must be an array"},
           {"mods", list(), "cart must pin 1 to 64 mods"},
           {"mods", list({5}), "cart mod #1 must be a table"},
           {"mods", list({pin("a"), pin("b"), pin("a")}), "cart mod \"a\" is pinned twice"},
           {"load_order", 5, "cart load_order must be an array"},
           {"load_order", list(), "cart load_order must list every pinned mod exactly once"},
           {"load_order", list({"sun"}), "cart load_order names sun, which the cart does not pin"}})
    EXPECT_EQ(errorOf(c.field, c.value), c.error) << c.field;

  auto two = moonRun();
  two->set("mods", list({pin("a"), pin("b")}));
  // Two entries for two pins: the count is right, so the repeated name itself has to be noticed.
  two->set("load_order", list({"b", "b"}));
  EXPECT_EQ(M::parse(two).error(), "cart load_order names b twice");

  // An unusable id is not quoted; the message gives the place of the pin instead.
  EXPECT_EQ(pinError({{"id", "a b"}}), "cart mod #1 id must be 1 to 64 characters of letters, numbers, _ or -");
  EXPECT_EQ(pinError({{"source", "web"}}), "cart mod \"moon\" source must be github, gamebanana or local");
  EXPECT_EQ(pinError({{"source", "github"}}), "cart mod \"moon\" repo must be owner/name");
  // With a repo given, the complaint moves on from the repo to the missing hash.
  EXPECT_EQ(pinError({{"source", "github"}, {"repo", "a/b"}}), "cart mod \"moon\" sha256 must be 64 lowercase hex characters");
  // `mod` is a whole number and passes, so `file` with its 1.5 is the one named.
  EXPECT_EQ(pinError({{"source", "gamebanana"}, {"mod", 5}, {"file", 1.5}}), "cart mod \"moon\" file must be a positive integer");
  EXPECT_EQ(pinError({{"enabled", 1}}), "cart mod \"moon\" enabled must be true or false");
  EXPECT_EQ(pinError({{"options", table({{"k", long257}})}}), "cart mod \"moon\" option \"k\" must be 256 characters or fewer");
}

TEST(CartManifest, LabelArt) {
  auto errorWith = [](const char* field, const Value& value) {
    // A fresh record for each case, so that no change carries over into the next.
    Value changed = art(PNG);
    changed.table()->set(field, value);
    auto parsed = M::parseLabelArt(changed);
    return parsed ? "" : parsed.error();
  };
  auto sound = M::parseLabelArt(art(PNG));
  ASSERT_TRUE(sound);
  EXPECT_EQ(sound->png, PNG);
  EXPECT_EQ(sound->record->get("name"), "art/a.png");
  EXPECT_EQ(M::parseLabelArt({}).error(), "cart carries no label art");
  EXPECT_EQ(errorWith("bytes", 12), "cart label art declares 12 bytes but decodes to 13");
  // Two characters hold 12 bits, of which one byte uses 8. "h" is 33, or 100001, and its last four
  // bits, 0001, are left over where zeros are required.
  EXPECT_EQ(errorWith("data", "Zh=="), "cart label art base64 padding carries data bits");
  // 1048576 bytes need 349526 groups of four characters, which is 1398104. This is one more, and
  // the size is refused before anyone notices that "!" is not base64.
  EXPECT_EQ(errorWith("data", std::string(1398105, '!')), "cart label art must be 1048576 bytes or fewer");
  EXPECT_EQ(errorWith("name", "../a.png"), "cart label art name must stay inside the cart");
  EXPECT_EQ(M::parseLabelArt(art("GIF89a")).error(), "cart label art must be a PNG");
  // The length 16 must be given, since the text begins with a zero byte and would otherwise count
  // as empty. 8192 * 8192 = 67108864 pixels are refused from the header alone, with no image data
  // behind it.
  const std::string huge = PNG.substr(0, 8) + std::string("\0\0\0\rIHDR\0\0\x20\0\0\0\x20\0", 16);  // 8192 × 8192
  EXPECT_EQ(M::parseLabelArt(art(huge)).error(), "cart label art must be 4194304 pixels or fewer");
}

TEST(CartManifest, FilesComeBackAsTheyWere) {
  auto cart = M::parse(moonRun()).value();
  std::string bare = M::hash(*cart);
  cart->set("labelArt", art(PNG));
  EXPECT_EQ(M::hash(*cart), bare);  // a new picture is no new cart
  std::string text = M::encode(*cart).value();
  auto read = M::decode(text);
  ASSERT_TRUE(read) << read.error();
  EXPECT_EQ(M::hash(**read), bare);
  EXPECT_EQ(M::parseLabelArt((*read)->get("labelArt"))->png, PNG);

  // The plain serializer changes the stored record directly. A wrong size costs the picture and
  // not the cart: decode succeeds and leaves labelArt out.
  auto broken = SaveSerializer::decode(text).value();
  broken->get("labelArt").table()->set("bytes", 1);
  read = M::decode(SaveSerializer::encode(broken).value());
  ASSERT_TRUE(read);
  EXPECT_TRUE((*read)->get("labelArt").isNone());

  EXPECT_EQ(M::decode("").error(), "EMPTY FILE");
  EXPECT_EQ(M::decode("return 5").error(), "BAD FILE");
  EXPECT_EQ(M::decode("return {}").error(), "NOT A CART");
  // Version 2 is refused as such, while version 1 gets past that check and fails over the cart it
  // lacks.
  EXPECT_EQ(M::decode("return {format = \"trkcart\", formatVersion = 2}").error(), "unknown cart schema 2");
  EXPECT_EQ(M::decode("return {format = \"trkcart\", formatVersion = 1}").error(), "cart must be a table");
}

TEST(CartManifest, LocalModsCannotBePublished) {
  auto manifest = moonRun();
  // Pinned as b, a and yet reported as a, b. The wording differs for several mods and for one.
  manifest->set("mods", list({pin("b"), pin("a")}));
  EXPECT_EQ(M::publishable(**M::parse(manifest)).error(),
            "a, b are pinned to this install only, so nobody else can fetch them: publish needs a repo and an archive hash for each");
  EXPECT_EQ(M::publishable(**M::parse(moonRun())).error(),
            "moon is pinned to this install only, so nobody else can fetch it: publish needs a repo and an archive hash for it");
  // The two numbers and an md5 are enough for this source; neither a repo nor a sha256 is asked
  // for.
  manifest->set("mods", list({table({{"id", "a"}, {"source", "gamebanana"}, {"mod", 1}, {"file", 2}, {"md5", std::string(32, 'a')}})}));
  EXPECT_TRUE(M::publishable(**M::parse(manifest)));
}

}  // namespace save
