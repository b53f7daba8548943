/*
 * Pins down how values become text and text becomes values again: printf-style formatting, the
 * log, base64, digests, the save format and JSON. Most tests walk a table of inputs with the exact
 * output or error message, so a changed wording or byte position counts as a failure. The save
 * format gets the closest look, with stable output, reading back, limits, refusals and random
 * damage. The log history is shared by the whole process, so the logger test looks at the newest
 * line or overfills the history first.
 */
#include <gtest/gtest.h>

#include <limits>

#include "base/base64.hpp"
#include "base/digests.hpp"
#include "base/format.hpp"
#include "base/json.hpp"
#include "base/logger.hpp"
#include "base/object.hpp"
#include "base/random.hpp"
#include "base/save_serializer.hpp"

namespace base {

TEST(Format, FollowsPrintf) {
  struct Case {
    const char* format;
    std::vector<Value> values;
    const char* text;
  };
  // Surplus values are ignored, an absent one prints as nil, and 1.005 gives 1.00 because the
  // nearest double lies just below it.
  const Case cases[] = {
      {"%s and %s, 100%%", {"a", Value()}, "a and nil, 100%"},
      {"%s %s %s", {true, 3, 0.1}, "true 3 0.1"},
      {"[%5d] [%-5d] [%05d] [%+d]", {42, 42, 42, 42}, "[   42] [42   ] [00042] [+42]"},
      {"%x %X %o %c %i %u", {255, 255, 8, 65, -1, 7}, "ff FF 10 A -1 7"},
      {"%.2f %g %e", {1.005, 0.5, 12345.678}, "1.00 0.5 1.234568e+04"},
      {"[%6.2s] %q", {"text", "a\"b\\\n"}, "[    te] \"a\\\"b\\\\\\\n\""},
      {"done", {5}, "done"},
  };
  for (const auto& [format, values, text] : cases) EXPECT_EQ(base::format(format, Args(values)).value_or("failed"), text);
  for (const auto& [format, values, text] : std::vector<Case>{{"%d", {}, ""},
                                                              {"%d", {1.5}, ""},
                                                              {"%d", {"1"}, ""},
                                                              {"%y", {1}, ""},
                                                              {"5%", {1}, ""},
                                                              {"%d", {std::numeric_limits<double>::infinity()}, ""},
                                                              {"%999999999d", {1}, ""}})
    EXPECT_FALSE(base::format(format, Args(values))) << format;
}

TEST(Logger, NeverFailsAndKeeps200Lines) {
  auto logged = [](auto&&... arguments) {
    Logger::warn(arguments...);
    return Logger::history().back();
  };
  EXPECT_EQ(logged("100%%"), "[warn] 100%%");
  EXPECT_EQ(logged("done", 5), "[warn] done");
  // A format that does not suit its arguments still gives a line: %d prints whatever it gets, a
  // missing argument becomes nil, one left over after a bad format is added at the end, and the
  // reason follows in brackets.
  EXPECT_TRUE(logged("%d items", Value()).starts_with("[warn] nil items (bad log format: "));
  EXPECT_TRUE(logged("%s and %s", "a").starts_with("[warn] a and nil (bad log format: "));
  EXPECT_TRUE(logged("%5.1f%%", "x").starts_with("[warn] x% (bad log format: "));
  EXPECT_TRUE(logged("rate 5%", "x").starts_with("[warn] rate 5% x (bad log format: "));
  // One line more than the history holds: 1 drops out together with anything logged before, so 2
  // is in front.
  for (int i = 1; i <= 201; ++i) Logger::info("%d", i);
  EXPECT_EQ(Logger::history().size(), 200u);
  EXPECT_EQ(Logger::history().front(), "[info] 2");
}

TEST(Base64, TakesCanonicalTextOnly) {
  const std::pair<const char*, const char*> vectors[] = {
      {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"foob", "Zm9vYg=="}, {"fooba", "Zm9vYmE="}, {"foobar", "Zm9vYmFy"}};
  for (const auto& [bytes, text] : vectors) {
    EXPECT_EQ(Base64::encode(bytes), text);
    EXPECT_EQ(Base64::decode(text).value(), bytes);
  }
  // A byte string has one accepted encoding. In Zh== the h is 33, 100001, whose low four bits
  // belong to no byte; ignoring them would make it a second spelling of Zg==. Padding may stand
  // only at the end of the last group of four.
  const std::pair<const char*, const char*> refused[] = {{"Zh==", "base64 padding carries data bits"},
                                                         {"Zg=a", "base64 padding is malformed"},
                                                         {"Zg", "base64 length must be a multiple of four"},
                                                         {"Zg==Zg==", "base64 holds a character outside the alphabet"},
                                                         {"Zg\n=", "base64 holds a character outside the alphabet"},
                                                         {"Zm9=", "base64 padding carries data bits"},
                                                         {"=g==", "base64 holds a character outside the alphabet"}};
  for (const auto& [text, message] : refused) EXPECT_EQ(Base64::decode(text).error(), message) << text;
}

TEST(Digests, KnownAnswers) {
  EXPECT_EQ(sha1("abc"), "a9993e364706816aba3e25717850c26c9cd0d89d");
  EXPECT_EQ(md5("abc"), "900150983cd24fb0d6963f7d28e17f72");
  EXPECT_EQ(sha512("").substr(0, 16), "cf83e1357eefb8bd");
}

TEST(SaveSerializer, WritesTheSameTextForEqualTrees) {
  // Filled in another order than the expected text, which lists numeric keys first, ascending, and
  // then names in byte order. The literal is split after \1, since \17 would be a single octal
  // escape.
  auto tree = table({{"textSpeed", 3},
                     {"tab", Value(std::string_view("x\ty\1"
                                                    "7",
                                                    5))},
                     {"list", list({"a", "b"})},
                     {"k-1", table()}});
  tree->set(10, true);
  tree->set(2.5, false);
  // A key that is not a plain name goes into brackets and quotes. Byte 1 is padded to \001 because
  // the digit 7 follows; \17 would read back as byte 17.
  EXPECT_EQ(SaveSerializer::encode(tree).value(),
            "return {\n  [2.5] = false,\n  [10] = true,\n  [\"k-1\"] = {},\n  list = {\n    [1] = \"a\",\n    [2] = \"b\",\n  },\n"
            "  tab = \"x\\9y\\0017\",\n  textSpeed = 3,\n}\n");
  EXPECT_EQ(SaveSerializer::encode("say \"hi\"\n").value(), "return \"say \\\"hi\\\"\\\n\"\n");
  // Numbers get 14 significant digits, as with %.14g: 0.1 + 0.2 loses its last bits and 1e14
  // already needs an exponent. The encoder takes a plain value as root, which the decoder refuses
  // by default.
  const std::pair<double, const char*> numbers[] = {
      {9007199254740992.0, "9.007199254741e+15"}, {0.1 + 0.2, "0.3"}, {1e-5, "1e-05"}, {1e14, "1e+14"}, {-2, "-2"}, {65536, "65536"}};
  for (const auto& [number, text] : numbers) EXPECT_EQ(SaveSerializer::encode(number).value(), "return " + std::string(text) + "\n");
}

TEST(SaveSerializer, ReadsBackEveryByte) {
  std::string bytes;
  // 7 shares no factor with 256, so 512 steps run through all byte values twice.
  for (int i = 0; i < 512; ++i) bytes += static_cast<char>(i * 7);
  auto tree = table({{bytes, bytes}, {"end", list({0.5, -1e300, true})}});
  // With 14 digits 0.3 and 0.1 + 0.2 would both be written as 0.3, and the two large keys would
  // coincide as well. The reader refuses duplicate keys, so such keys need enough digits to stay
  // apart.
  for (double key : {0.3, 0.1 + 0.2, 9007199254740001.0, 9007199254740002.0}) tree->set(key, true);  // as mods count
  auto read = SaveSerializer::decode(SaveSerializer::encode(tree).value());
  ASSERT_TRUE(read);
  EXPECT_TRUE(deepEqual(*read, tree));
}

// IS_DATA lets the serializer write this record like a table; Engine has no such mark and is
// refused.
struct Saved : Object {
  RECORD(Saved)
  static constexpr bool IS_DATA = true;
  int hp = 3;
  std::optional<int> sleep;
};
struct Engine : Object {
  RECORD(Engine)
  int hp = 3;
};
FIELDS(Saved, hp, sleep)
FIELDS(Engine, hp)

TEST(SaveSerializer, WritesRecordsThatAreData) {
  auto saved = make<Saved>();
  saved->set("fromAMod", "x");
  EXPECT_EQ(SaveSerializer::encode(list({saved})).value(), "return {\n  [1] = {\n    fromAMod = \"x\",\n    hp = 3,\n  },\n}\n");
  EXPECT_EQ(SaveSerializer::encode(list({make<Engine>()})).error(), "cannot serialize record");
}

TEST(SaveSerializer, WritesNothingItCouldNotRead) {
  auto nested = [](int depth) {
    auto root = table(), at = root;
    for (int i = 1; i < depth; ++i) at = Ref<Table>(&at->child("a"));
    return root;
  };
  EXPECT_TRUE(SaveSerializer::decode(SaveSerializer::encode(nested(128)).value()));
  EXPECT_FALSE(SaveSerializer::encode(nested(129)));
  EXPECT_FALSE(SaveSerializer::encode(std::numeric_limits<double>::infinity()));
  EXPECT_EQ(SaveSerializer::encode(table({{"f", function([](Args) { return Results(); })}})).error(), "cannot serialize function");
}

TEST(SaveSerializer, SaysWhatIsWrongAndWhere) {
  SaveSerializer::Limits arrays, comments, oneValue, shortTexts, few;
  arrays.allowArray = comments.allowComments = true;
  // The table itself counts as a node, so {a = 1} already has two.
  oneValue.maxNodes = 1;
  shortTexts.maxStringBytes = 2;
  few.maxTableEntries = 1;
  struct Case {
    std::string text;
    const char* message;  // null: it can be read
    SaveSerializer::Limits limits = {};
  };
  std::string deep = "return ";
  // Of these 129 opening braces the last stands at byte 7 + 128 * 3 + 1 = 392, where the error is
  // expected.
  for (int i = 0; i < 129; ++i) deep += "{a=";
  // Positions count from 1. A syntax error points at the offending byte, but a duplicate key is
  // noticed only after its value: in { a = 1, a = 2 } that is byte 22, right behind the 2. At the
  // end of the input the position is one past the last byte.
  const Case cases[] = {
      {"return {}", nullptr},
      {"return{a=1}", nullptr},
      {"return {a=1,}", nullptr},
      {"return {a=0x1F,b=-.5e-3,c=1.}", nullptr},
      {"return 5", "save root must be a table"},
      {"return nil", "parse error at byte 8: unexpected name 'nil'"},
      {"", "parse error at byte 1: expected return"},
      {"return", "parse error at byte 7: unexpected end of input"},
      {"return { a = 1, a = 2 }", "parse error at byte 22: duplicate table key"},
      {"return { [1] = 2, [1.0] = 3 }", "parse error at byte 28: duplicate table key"},
      {"return {1, 2}", "parse error at byte 9: expected key"},
      {"return {1, 2}", nullptr, arrays},
      {"return {} -- note", "parse error at byte 11: trailing content"},
      {"return {} -- note", nullptr, comments},
      {"return {,}", "parse error at byte 9: expected key"},
      {"return {a=1;b=2}", "parse error at byte 11: malformed number"},
      {"return {a=+1}", "parse error at byte 11: unexpected character"},
      {"return {a=1e999}", "parse error at byte 11: malformed number"},
      {"return {a=-inf}", "parse error at byte 11: malformed number"},
      {"return {a 1}", "parse error at byte 11: expected ="},
      {"return {[1 = 2}", "parse error at byte 12: expected ]"},
      {"return {a=1 b=2}", "parse error at byte 13: expected , or }"},
      {"return {a = 1}", "parse error at byte 13: too many values", oneValue},
      {"return {a=\"abc\"}", "parse error at byte 16: string too long", shortTexts},
      {"return {a=1,b=2}", "parse error at byte 16: too many table entries", few},
      {"return {a=\"\\256\"}", "parse error at byte 12: escape out of range"},
      {"return {a=\"\\x\"}", "parse error at byte 12: bad string escape"},
      {"return {a=\"x", "parse error at byte 13: unterminated string"},
      {deep, "parse error at byte 392: table nesting too deep"},
  };
  for (const auto& [text, message, limits] : cases) {
    auto read = SaveSerializer::decode(text, limits);
    EXPECT_EQ(read ? "" : read.error(), message ? message : "") << text;
  }
  // Items without a key are numbered from 1 on their own, whatever explicit keys came before, so
  // the 2 lands under key 1.
  auto mixed = SaveSerializer::decode("return {[2]=1, 2}", arrays).value();
  EXPECT_EQ(mixed->get(1), 2);
  EXPECT_EQ(mixed->get(2), 1);
}

TEST(SaveSerializer, SurvivesAnyDamage) {
  auto tree = table({{"party", list({table({{"hp", 12.5}, {"name", "A\nB\x01"}}), table({{"x-y", true}})})}, {"money", 3000}});
  const std::string good = SaveSerializer::encode(tree).value();
  SeededRandom random(1);
  for (int round = 0; round < 20000; ++round) {
    std::string text = good;
    for (int changes = random.draw(1, 4); changes > 0; --changes) {
      size_t at = random.draw(0, int(text.size()) - 1);
      switch (random.draw(0, 3)) {
        case 0:
          text[at] = static_cast<char>(random.draw(0, 255));
          break;
        case 1:
          text.erase(at, random.draw(1, 5));
          break;
        case 2:
          // Characters with a meaning in the format; there are 15, so index 14 is the last before
          // the terminating zero.
          text.insert(at, 1, "{}[]=,\"\\-.019ex"[random.draw(0, 14)]);
          break;
        default:
          text.resize(at + 1);
      }
    }
    auto read = SaveSerializer::decode(text);
    // A refusal is a good outcome too; what counts is that reading ends with a result or an error.
    if (!read) continue;
    auto again = SaveSerializer::encode(*read);  // what reads can also be written and read again
    ASSERT_TRUE(again);
    ASSERT_TRUE(SaveSerializer::decode(*again));
  }
  // A number far beyond the range of double, and long enough to exhaust the stack if the scanner
  // recursed per digit.
  std::string digits = "return {a=" + std::string(50'000'000, '9');
  EXPECT_EQ(SaveSerializer::decode(digits).error(), "parse error at byte 11: malformed number");
}

TEST(Json, ThereAndBack) {
  const char* text = R"({"name":"A\nB","list":[1,2.5,true],"none":{},"big":9007199254740991})";
  auto value = Json::decode(text);
  ASSERT_TRUE(value);
  EXPECT_EQ(Json::encode(*value).value(), text);
  // C3 opens a two-byte UTF-8 character but 28 cannot continue it: the lone byte becomes U+FFFD,
  // the bracket stays, and control byte 1 is escaped.
  EXPECT_EQ(Json::encode(std::string_view("a\xC3\x28\x01")).value(), "\"a\xEF\xBF\xBD(\\u0001\"");
  // null leaves a gap instead of moving the next item down, so 3 stays at index 3.
  EXPECT_EQ((*Json::decode("[1,null,3]"))[3], 3);
  EXPECT_FALSE(Json::decode("{\"a\":"));
  EXPECT_EQ(Json::decode(std::string(100000, '[')).error(), "nesting too deep");
}

}  // namespace base
