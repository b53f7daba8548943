/*
 * Checks a cart's table and rebuilds it field by field into a new one, with text trimmed and
 * defaults filled in; the first fault ends the work and comes back as a readable refusal. `parse`
 * runs the identity, the look and the mods in that order over one result. `canonical` and
 * `publishable` work on such a parsed cart, and `hash` is the MD5 of the canonical text. `encode`
 * and `decode` wrap the cart in a file with a format name and schema number, where the label art
 * stands beside the cart and is checked apart from it.
 */
#include "save/cart_manifest.hpp"

#include <map>

#include "base/base64.hpp"
#include "base/digests.hpp"
#include "base/format.hpp"
#include "base/save_serializer.hpp"
#include "core/game_speed.hpp"
#include "core/game_version.hpp"
#include "save/semantic_version.hpp"

namespace save {

using M = CartManifest;

static constexpr std::string_view PNG_SIGNATURE = "\x89PNG\r\n\x1a\n";
// The canonical text follows this order, so moving a name changes hashes. A new name changes only
// those of carts that carry the field. Options, mods and load order are not listed because
// `canonical` writes them in sections of their own.
static constexpr std::string_view CART_FIELDS[] = {"author", "base",  "engine", "finish",  "id",    "label",  "repo",
                                                   "seal",   "shell", "speeds", "summary", "title", "version"};
static constexpr std::string_view PIN_FIELDS[] = {"enabled", "file", "id", "md5", "mod", "repo", "sha256", "source", "version"};
static constexpr std::string_view HEX = "0123456789abcdef";

static std::string_view trimmed(const Value& value) {
  constexpr std::string_view BLANKS = " \t\n\v\f\r";
  std::string_view text = value.text();
  // Text of nothing but blanks gives an empty view, which then fails wherever a length of at least
  // 1 is asked for.
  size_t from = text.find_first_not_of(BLANKS);
  return from == text.npos ? std::string_view() : text.substr(from, text.find_last_not_of(BLANKS) - from + 1);
}

static bool isOneOf(const Value& value, std::initializer_list<std::string_view> words) {
  return std::any_of(words.begin(), words.end(), [&](std::string_view word) { return value == word; });
}

static bool isMadeOf(std::string_view text, std::string_view signs) {
  // Empty text passes, so callers rule it out first. The ranges are spelled out to admit ASCII
  // letters and digits alone, whatever the locale.
  return std::all_of(text.begin(), text.end(), [&](char c) {
    return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || signs.find(c) != signs.npos;
  });
}

static bool isHex(const Value& value, size_t digits) {
  return value.text().size() == digits && value.text().find_first_not_of(HEX) == std::string_view::npos;
}

static bool isRepo(const Value& value) {
  std::string_view text = value.text();
  size_t slash = text.find('/');
  if (slash == text.npos || slash == 0 || slash + 1 == text.size()) return false;
  // The split is at the first slash, and "/" is not among the signs, so "owner/name/more" fails in
  // its second half.
  return isMadeOf(text.substr(0, slash), "._-") && isMadeOf(text.substr(slash + 1), "._-");
}

static bool isVersion(const Value& value) { return value.isText() && SemanticVersion::parse(value.text()); }

static bool isPositiveInteger(const Value& value) {
  double number = value.number();
  // Below 1e15 a double still holds whole numbers exactly. 2.5 fails against its floor, and
  // infinity fails the upper limit.
  return number > 0 && number < 1e15 && number == std::floor(number);
}

static bool isColour(const Value& value) {
  std::string_view text = value.text();
  return text.size() == 7 && text[0] == '#' && text.find_first_not_of("0123456789abcdefABCDEF", 1) == text.npos;
}

// A path inside the cart, with "/" between folders; empty: it leads out of it, or nowhere.
static std::string insidePath(std::string_view path) {
  // A slash in front makes a path absolute and a colon may name a drive. The length 2 is passed
  // because the literal would otherwise end at its NUL.
  if (path.starts_with('/') || path.starts_with('\\') || path.find_first_of(std::string_view(":\0", 2)) != path.npos) return {};
  std::string made;
  while (!path.empty()) {
    // Either slash divides, and empty parts and "." vanish: "art//./front.png" becomes
    // "art/front.png". A ".." is refused wherever it stands, even in "a/../b", which would end up
    // inside.
    std::string_view part = path.substr(0, path.find_first_of("/\\"));
    // The last part has no slash behind it, so the step is cut to what is left.
    path.remove_prefix(std::min(part.size() + 1, path.size()));
    if (part == "..") return {};
    if (!part.empty() && part != ".") made += (made.empty() ? "" : "/") + std::string(part);
  }
  return made;
}

bool CartManifest::isId(const Value& id) {
  return id.isText() && !id.text().empty() && id.text().size() <= MAX_ID && isMadeOf(id.text(), "_-");
}

// `isId` goes first, since it rules out the empty text that has no first character. Mods may have
// ids that begin with _ or -, carts may not.
bool CartManifest::isCartId(const Value& id) { return isId(id) && id.text()[0] != '_' && id.text()[0] != '-'; }

// Settings as a cart ships them; null where there are none.
static Result<Ref<Table>> parseOptions(const Value& options, const std::string& owner) {
  // A null table is a success here: callers test the `Result` for an error, not the table in it.
  if (options.isNone()) return nullptr;
  if (!options.isTable()) return refuse("%s options must be a table", owner);
  // Keys are checked in a pass of their own, so that the messages of the second pass can quote a
  // key known to be text of a fair length.
  for (const auto& [key, value] : *options.table()) {
    if (!key.isText()) return refuse("%s option keys must be strings", owner);
    if (key.text().empty() || key.text().size() > M::MAX_OPTION_KEY)
      return refuse("%s option keys must be 1 to %d characters", owner, M::MAX_OPTION_KEY);
  }
  if (options.table()->size() > M::MAX_OPTIONS) return refuse("%s carries more than %d options", owner, M::MAX_OPTIONS);
  for (const auto& [key, value] : *options.table()) {
    if (value.isText() && value.text().size() > M::MAX_OPTION_TEXT)
      return refuse("%s option %q must be %d characters or fewer", owner, key, M::MAX_OPTION_TEXT);
    if (!value.isText() && !value.isNumber() && !value.isFlag())
      return refuse("%s option %q must be a string, number or boolean", owner, key);
  }
  // Copied so that the cart does not share this table with the manifest it came from.
  return Ref<Table>(deepCopy(options).table());
}

static Result<Ref<Table>> parsePin(const Value& pin, size_t place, const Table& earlier) {
  // Messages name the pin by its place until its id has passed, and by its id from then on.
  std::string label = format("cart mod #%d", place).value();
  if (!pin.isTable()) return refuse("%s must be a table", label);
  const Value id = pin["id"], source = pin["source"];
  if (!M::isId(id)) return refuse("%s id must be 1 to %d characters of letters, numbers, _ or -", label, M::MAX_ID);
  label = format("cart mod %q", id).value();
  for (const auto& [i, other] : earlier)
    if (other["id"] == id) return refuse("%s is pinned twice", label);

  // Only the fields that the source calls for are taken over. A "sha256" on a local pin, for one,
  // is left behind and has no part in the hash.
  auto made = table({{"id", id}, {"source", source}});
  auto keep = [&](const char* field) { made->set(field, pin[field]); };
  if (!isOneOf(source, {"github", "gamebanana", "local"})) return refuse("%s source must be github, gamebanana or local", label);
  if (source == "github" && !isRepo(pin["repo"])) return refuse("%s repo must be owner/name", label);
  // Pins from github and local ones carry a version; those from gamebanana are told apart by the
  // numbers of mod and file instead.
  if (source != "gamebanana") {
    if (!isVersion(pin["version"])) return refuse("%s version must be a semantic version", label);
    made->set("version", trimmed(pin["version"]));
  }
  if (source == "github") {
    if (!isHex(pin["sha256"], 64)) return refuse("%s sha256 must be 64 lowercase hex characters", label);
    keep("repo");
    keep("sha256");
  }
  if (source == "gamebanana") {
    for (const char* number : {"mod", "file"}) {
      if (!isPositiveInteger(pin[number])) return refuse("%s %s must be a positive integer", label, number);
      keep(number);
    }
    if (!isHex(pin["md5"], 32)) return refuse("%s md5 must be 32 lowercase hex characters", label);
    keep("md5");
  }
  if (Value enabled = pin["enabled"]; !enabled.isNone() && !enabled.isFlag()) return refuse("%s enabled must be true or false", label);
  if (!M::modEnabled(pin)) keep("enabled");  // a pin that says "true" is the same as one that says nothing
  auto options = parseOptions(pin["options"], label);
  if (!options) return fail(options.error());
  made->set("options", *options);
  return made;
}

static Result<Ref<Table>> parseOrder(const Value& order, const Table& pins) {
  auto ids = list();
  // Without an order of its own, a cart loads its mods as it pins them.
  if (order.isNone()) {
    for (const auto& [i, pin] : pins) ids->append(pin["id"]);
    return ids;
  }
  if (!order.isTable()) return refuse("cart load_order must be an array");
  // Equal length, every id pinned and none named twice together make the order a rearrangement of
  // the pins. For pins a and b, the order a, a has the right length but fails at its second entry.
  if (order.table()->length() != pins.length()) return refuse("cart load_order must list every pinned mod exactly once");
  for (size_t i = 1; i <= pins.length(); ++i) {
    const Value id = order.table()->get(double(i));
    bool pinned = false, named = false;
    for (const auto& [at, pin] : pins) pinned |= pin["id"] == id;
    for (const auto& [at, other] : *ids) named |= other == id;
    if (!pinned) return refuse("cart load_order names %s, which the cart does not pin", id);
    if (named) return refuse("cart load_order names %s twice", id);
    ids->append(id);
  }
  return ids;
}

static bool isGiven(const Value& value) { return !value.isNone(); }
// Counted in bytes, not in letters.
static bool isLength(std::string_view text, size_t most) { return !text.empty() && text.size() <= most; }

// The cart's identity. Each of these three functions takes its fields from `m` into `cart`, or says what is wrong with the first bad one.
static Result<> takeNames(const Value& m, Table& cart) {
  if (!M::isCartId(m["id"])) return refuse("cart id must be 1 to %d characters of letters, numbers, _ or -", M::MAX_ID);
  cart.set("id", m["id"]);
  // Asked before trimming, so that a missing title gets a message of its own and not the one about
  // length.
  if (!m["title"].isText()) return refuse("cart title is required");
  if (!isLength(trimmed(m["title"]), M::MAX_TITLE)) return refuse("cart title must be 1 to %d characters", M::MAX_TITLE);
  cart.set("title", trimmed(m["title"]));
  if (!isVersion(m["version"])) return refuse("cart version must be a semantic version");
  cart.set("version", trimmed(m["version"]));
  if (!m["author"].isText()) return refuse("cart author is required");
  if (!isLength(trimmed(m["author"]), M::MAX_AUTHOR)) return refuse("cart author must be 1 to %d characters", M::MAX_AUTHOR);
  cart.set("author", trimmed(m["author"]));
  if (isGiven(m["repo"]) && !isRepo(m["repo"])) return refuse("cart repo must be owner/name");
  // May store none, which `writeField` passes over, so the hash is that of a cart without the
  // field.
  cart.set("repo", m["repo"]);
  // The summary has to stay last: a cart without one returns here, and a field taken further down
  // would be skipped.
  if (!isGiven(m["summary"])) return {};
  if (!m["summary"].isText()) return refuse("cart summary must be a string");
  if (trimmed(m["summary"]).size() > M::MAX_SUMMARY) return refuse("cart summary must be %d characters or fewer", M::MAX_SUMMARY);
  cart.set("summary", trimmed(m["summary"]));
  return {};
}

static Result<Ref<Table>> parseSpeeds(const Value& speeds) {
  const Table* wanted = speeds.table();
  if (!wanted || wanted->length() == 0) return refuse("cart speeds must be a non-empty array of multipliers");
  auto levels = list();
  // The levels go outside, so the result follows the order of `LEVELS` and not that of the cart.
  // Two carts that list the same speeds differently then hash alike.
  for (int level : core::GameSpeed::LEVELS)
    for (size_t i = 1; i <= wanted->length(); ++i)
      if (wanted->get(double(i)) == level) {
        levels->append(level);
        break;
      }
  // A speed that is no level, or one listed twice, leaves the result shorter than the list: three
  // entries with one repeated match only two levels.
  if (levels->length() < wanted->length()) return refuse("cart speeds must all be GameSpeed levels");
  return levels;
}

// Its colour and picture, its edition, and its speeds.
static Result<> takeLook(const Value& m, Table& cart) {
  if (!isColour(m["shell"])) return refuse("cart shell must be a #RRGGBB colour");
  std::string shell(m["shell"].text());
  // Lower case, 32 above the capital in ASCII, so that "#FFAA00" and "#ffaa00" are one colour and
  // give one hash.
  for (char& c : shell) c = c >= 'A' && c <= 'F' ? char(c + 32) : c;
  cart.set("shell", shell);
  if (const Value label = m["label"]; isGiven(label)) {
    if (!label.isText() || label.text().size() > M::MAX_LABEL)
      return refuse("cart label must be a path of %d characters or fewer", M::MAX_LABEL);
    std::string path = insidePath(label.text());
    if (path.empty()) return refuse("cart label must stay inside the cart");
    // The cleaned path is stored, not the one the cart wrote, so spellings such as "./a.png" and
    // "a.png" come out the same.
    cart.set("label", path);
  }
  if (!core::GameVersion::find(m["base"].text())) return refuse("cart base must name a game this engine knows");
  cart.set("base", m["base"]);
  if (isGiven(m["engine"])) {
    if (trimmed(m["engine"]).empty()) return refuse("cart engine must be a non-empty version range");
    cart.set("engine", trimmed(m["engine"]));
  }
  if (isGiven(m["speeds"])) {
    auto speeds = parseSpeeds(m["speeds"]);
    if (!speeds) return fail(speeds.error());
    cart.set("speeds", *speeds);
  }
  if (isGiven(m["finish"]) && !isOneOf(m["finish"], {"sparkle", "holo", "sparkle+holo"}))
    return refuse("cart finish must be sparkle, holo or sparkle+holo");
  cart.set("finish", m["finish"]);
  // The default is written into the cart, so saying "sealed" and saying nothing give the same
  // hash. The check below reads the stored value and covers both cases.
  cart.set("seal", isGiven(m["seal"]) ? m["seal"] : "sealed");
  if (!isOneOf(cart.get("seal"), {"sealed", "sealed+", "open"})) return refuse("cart seal must be sealed, sealed+ or open");
  return {};
}

static Result<> takeMods(const Value& m, Table& cart) {
  auto options = parseOptions(m["options"], "cart");
  if (!options) return fail(options.error());
  cart.set("options", *options);
  const Value mods = m["mods"];
  if (!mods.isTable()) return refuse("cart mods must be an array");
  size_t count = mods.table()->length();
  if (count < 1 || count > M::MAX_MODS) return refuse("cart must pin 1 to %d mods", M::MAX_MODS);
  auto pins = list();
  // Lists count from 1, and the same number names the pin in messages.
  for (size_t i = 1; i <= count; ++i) {
    // The pins accepted so far go along, which is how a second pin of the same id is noticed.
    auto pin = parsePin(mods.table()->get(double(i)), i, *pins);
    if (!pin) return fail(pin.error());
    pins->append(*pin);
  }
  cart.set("mods", pins);
  // Needs the finished list of pins, so it comes after the loop.
  auto order = parseOrder(m["load_order"], *pins);
  if (!order) return fail(order.error());
  cart.set("load_order", *order);
  return {};
}

Result<Ref<Table>> CartManifest::parse(const Value& manifest) {
  if (!manifest.isTable()) return refuse("cart must be a table");
  // A fresh table: fields that none of the three functions takes are dropped. When one of them
  // refuses, the half-filled table goes with it.
  auto cart = table();
  for (auto take : {takeNames, takeLook, takeMods})
    if (auto taken = take(manifest, *cart); !taken) return fail(taken.error());
  return cart;
}

// A small file may unpack to any size, and the shelf keeps all labels at once.
static uint64_t pixelsOf(std::string_view png) {
  // Reads four bytes with the highest first, so 0, 0, 1, 0 make 256. In a PNG the signature takes
  // 8 bytes and the head of the first chunk another 8, which puts the width at 16 and the height
  // at 20.
  auto edge = [&](size_t at) {
    uint64_t value = 0;
    for (size_t i = at; i < at + 4 && i < png.size(); ++i) value = value << 8 | uint8_t(png[i]);
    return value;
  };
  // Two edges of 32 bits multiply without overflow in 64.
  return edge(16) * edge(20);
}

Result<CartManifest::LabelArt> CartManifest::parseLabelArt(const Value& art) {
  if (art.isNone()) return refuse("cart carries no label art");
  if (!art.isTable()) return refuse("cart label art must be a table");
  if (art["encoding"] != "base64") return refuse("cart label art encoding must be base64");
  const Value data = art["data"], name = art["name"], declared = art["bytes"];
  if (data.text().empty()) return refuse("cart label art data must be a base64 string");
  // Measured before decoding, so that a huge text is not unpacked first. Base64 turns each three
  // bytes, or the rest of them, into four characters: 10 bytes take 12 / 3 * 4 = 16.
  if (data.text().size() > (MAX_LABEL_ART + 2) / 3 * 4) return refuse("cart label art must be %d bytes or fewer", MAX_LABEL_ART);
  auto png = Base64::decode(data.text());
  if (!png) return refuse("cart label art %s", png.error());
  // Still needed after decoding, because the first limit is rounded up to whole groups: 16
  // characters can hold 12 bytes where 10 are allowed.
  if (png->size() > MAX_LABEL_ART) return refuse("cart label art must be %d bytes or fewer", MAX_LABEL_ART);
  // A count that differs from the decoded size shows that the data was cut or changed.
  if (!isPositiveInteger(declared) || declared != png->size())
    return refuse("cart label art declares %s bytes but decodes to %d", declared, png->size());
  if (!png->starts_with(PNG_SIGNATURE)) return refuse("cart label art must be a PNG");
  if (pixelsOf(*png) > MAX_LABEL_PIXELS) return refuse("cart label art must be %d pixels or fewer", MAX_LABEL_PIXELS);
  // The record keeps the base64 text for saving, while the decoded picture is returned beside it.
  auto record = table({{"encoding", "base64"}, {"bytes", declared}, {"data", data}});
  if (!name.isNone()) {
    if (!name.isText() || name.text().size() > MAX_LABEL)
      return refuse("cart label art name must be a path of %d characters or fewer", MAX_LABEL);
    std::string path = insidePath(name.text());
    if (path.empty()) return refuse("cart label art name must stay inside the cart");
    record->set("name", path);
  }
  return LabelArt{record, std::move(*png)};
}

Result<> CartManifest::publishable(const Table& cart) {
  const Table* mods = cart.get("mods").table();
  // A parsed cart has its list of mods, so a missing one means that `parse` was not called.
  if (!mods) return refuse("a cart must be parsed before it can be published");
  std::vector<std::string> ids;
  for (const auto& [i, pin] : *mods)
    if (pin["source"] == "local") ids.emplace_back(pin["id"].text());
  if (ids.empty()) return {};
  // Sorted so that the message does not depend on the order of the pins: local pins b and a read
  // "a, b are pinned".
  std::sort(ids.begin(), ids.end());
  std::string names;
  for (const std::string& id : ids) names += (names.empty() ? "" : ", ") + id;
  bool one = ids.size() == 1;
  return refuse("%s %s pinned to this install only, so nobody else can fetch %s: publish needs a repo and an archive hash for %s", names,
                one ? "is" : "are", one ? "it" : "them", one ? "it" : "each");
}

static void writeText(std::string& out, char prefix, std::string_view text) {
  // The length in front keeps a text from passing for structure: "[mods]" inside a title is just
  // six counted bytes. With prefix "$", "red" becomes "$3:red".
  out += prefix + std::to_string(text.size()) + ":";
  out += text;
}

static void writeValue(std::string& out, const Value& value) {
  if (value.isNumber()) {
    // 17 significant digits are enough to tell any two doubles apart.
    out += "#" + format("%.17g", value).value();
  } else if (value.isFlag()) {
    out += value.truthy() ? 'T' : 'F';
  } else if (const Table* items = value.table()) {
    // The count goes before the items, so speeds 1 and 2 are written "*2#1#2".
    out += "*" + std::to_string(items->length());
    for (const auto& [i, item] : *items) writeValue(out, item);
  } else {
    writeText(out, '$', value.text());
  }
}

static void writeField(std::string& out, std::string_view name, const Value& value) {
  // An absent field leaves no trace. A title "Red" gives ".5:title$3:Red".
  if (value.isNone()) return;
  writeText(out, '.', name);
  writeValue(out, value);
}

static void writeOptions(std::string& out, const Value& options) {
  // The map sorts by key, so the order in which a table yields its options does not reach the
  // hash. Its keys are views into the keys of `options`, which has to stay alive meanwhile.
  std::map<std::string_view, Value> sorted;
  if (const Table* given = options.table())
    for (const auto& [key, value] : *given) sorted.emplace(key.text(), value);
  for (const auto& [key, value] : sorted) writeField(out, key, value);
}

std::string CartManifest::canonical(const Table& cart) {
  std::string out = "[cart]";
  for (std::string_view field : CART_FIELDS) writeField(out, field, cart.get(field));
  if (const Value& options = cart.get("options"); options.isTable()) {
    out += "[cart_options]";
    writeOptions(out, options);
  }
  out += "[mods]";
  // Pins are written as the cart lists them, so swapping two changes the hash even under the same
  // load order. Both lists are used without a check for null, which is why the cart has to come
  // from `parse`.
  for (const auto& [i, pin] : *cart.get("mods").table()) {
    writeText(out, '@', pin["id"].text());
    for (std::string_view field : PIN_FIELDS) writeField(out, field, pin[field]);
    out += "[options]";
    writeOptions(out, pin["options"]);
  }
  out += "[order]";
  for (const auto& [i, id] : *cart.get("load_order").table()) writeText(out, '@', id.text());
  return out;
}

// The path of the label counts, but the label art does not: another picture under the same path
// leaves the hash as it is.
std::string CartManifest::hash(const Table& cart) { return md5(canonical(cart)); }

Result<std::string> CartManifest::encode(const Table& cart) {
  auto fields = table();
  for (const auto& [key, value] : cart)
    if (key != "labelArt") fields->set(key, value);
  auto file = table({{"format", FORMAT}, {"formatVersion", SCHEMA}, {"cart", fields}});
  // Art that is missing or refused is left out without an error, and the cart is written all the
  // same.
  if (auto art = parseLabelArt(cart.get("labelArt"))) file->set("labelArt", art->record);
  return SaveSerializer::encode(file);
}

Result<Ref<Table>> CartManifest::decode(std::string_view text) {
  if (text.empty()) return refuse("EMPTY FILE");
  auto file = SaveSerializer::decode(text);
  if (!file) return refuse("BAD FILE");
  // The format is asked before the schema, so that a file of another kind is not reported as a
  // cart of an unknown schema.
  if ((*file)->get("format") != FORMAT) return refuse("NOT A CART");
  if (Value version = (*file)->get("formatVersion"); version != SCHEMA) return refuse("unknown cart schema %s", version);
  // Goes through the same checks as a new manifest, which also drops fields that `parse` does not
  // know.
  auto cart = parse((*file)->get("cart"));
  if (!cart) return cart;
  // Set only after parsing, since `parse` would not carry it over. Bad art costs the cart its
  // picture, not its loading.
  if (auto art = parseLabelArt((*file)->get("labelArt"))) (*cart)->set("labelArt", art->record);
  return cart;
}

}  // namespace save
