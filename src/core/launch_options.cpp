/*
 * Works out what to start by asking the sources in order: command line first, then the launch URI,
 * then, for some fields, the launch intent and the environment. Editions, carts and switches pass
 * through one helper each, which turns unusable text into an empty or absent value, and that is
 * mostly what lets the next source decide. `resolveRequest` gathers a whole request at the start,
 * `fromGame` a small one while the program runs. `uriFor` and `commandFor` go the other way and
 * write a choice out as text. `parseURI` reads back what `uriFor` writes, so the keys in both must
 * stay the same.
 */
#include "core/launch_options.hpp"

#include <charconv>
#include <map>

#include "base/guard.hpp"
#include "core/game_version.hpp"

namespace core {

// Must stay in lower case, since `isLaunchURI` lowers the text before comparing.
static constexpr std::string_view ADDRESS = "tarnwick++://launch";

static bool isAlnum(char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

// Changes ASCII letters only; other bytes, such as those of UTF-8 text, stay as they are.
static std::string lower(std::string_view text) {
  std::string made(text);
  for (char& c : made) c = c >= 'A' && c <= 'Z' ? char(c + 32) : c;
  return made;
}

static std::string_view strip(std::string_view text) {
  // The result is a view into `text`, so it must not outlive the string behind it.
  constexpr std::string_view BLANKS = " \t\n\v\f\r";
  size_t from = text.find_first_not_of(BLANKS);
  // Text of blanks alone has no first character to start from, and `substr` would throw at `npos`.
  // For " ab " the first is 1 and the last 2, so 2 - 1 + 1 = 2 characters remain.
  return from == text.npos ? std::string_view() : text.substr(from, text.find_last_not_of(BLANKS) - from + 1);
}

static std::string ask(const std::function<std::string()>& source) { return source ? guard(source).value_or("") : ""; }

static std::string editionNamed(std::string_view text) {
  struct Alias {
    std::string_view name, edition;
  };
  static constexpr Alias ALIASES[] = {
      {"t", "tobrin"},   {"s", "semmet"},   {"v", "vessik"},         {"o", "ostrel"},  {"l", "lirrow"},
      {"n", "nevrin"},   {"bk", "brakken"}, {"brak_ken", "brakken"}, {"sl", "sollow"}, {"sol_low", "sollow"},
      {"to", "torvane"}, {"ga", "garrith"}, {"ve", "velmar"},
  };
  std::string name = lower(strip(text));
  // No edition is itself an alias, so going on after a match changes nothing more: " BK " becomes
  // "bk", then "brakken".
  for (const Alias& alias : ALIASES)
    if (alias.name == name) name = alias.edition;
  return GameVersion::find(name) ? name : "";
}

static std::string cartNamed(std::string_view text) {
  text = strip(text);
  // One wrong character drops the whole id instead of being cut out, so a cart is never mistaken
  // for another with a similar name.
  bool sound = text.size() <= 64 && std::all_of(text.begin(), text.end(), [](char c) { return isAlnum(c) || c == '_' || c == '-'; });
  return sound ? std::string(text) : "";
}

static std::optional<bool> switchNamed(std::string_view text) {
  std::string word = lower(strip(text));
  // The empty word counts as on, so a bare "sync" in a URI means the same as "sync=1".
  for (std::string_view on : {"", "1", "true", "yes", "on"})
    if (word == on) return true;
  for (std::string_view off : {"0", "false", "no", "off"})
    if (word == off) return false;
  // An unknown word is neither on nor off: the switch stays absent, and `tasks` goes on to the
  // environment.
  return {};
}

// Gives nothing for a broken escape. A "+" stays a plus and does not become a space.
static std::optional<std::string> percentDecoded(std::string_view text) {
  std::string bytes;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] != '%') {
      bytes += text[i];
      continue;
    }
    unsigned char byte = 0;
    const char* digits = text.data() + i + 1;
    // Both digits must be there and both must be hexadecimal: "%4" ends too early, and in "%4G"
    // the reading stops after one digit.
    if (i + 2 >= text.size() || std::from_chars(digits, digits + 2, byte, 16).ptr != digits + 2) return {};
    bytes += char(byte);
    i += 2;
  }
  return bytes;
}

static std::string percentEncoded(std::string_view text) {
  std::string made;
  // Unsigned, so that `c >> 4` stays within 0 to 15 for bytes above 127 too. A space, 0x20, gives
  // the digits 2 and 0: "%20".
  for (unsigned char c : text) {
    if (isAlnum(char(c)) || c == '-' || c == '.' || c == '_' || c == '~') {
      made += char(c);
    } else {
      made += '%';
      made += "0123456789ABCDEF"[c >> 4];
      made += "0123456789ABCDEF"[c & 15];
    }
  }
  return made;
}

bool LaunchOptions::isLaunchURI(std::string_view text) {
  // Only the part before the query and fragment is compared, in any case of letters and with at
  // most one closing slash.
  std::string address = lower(text.substr(0, text.find_first_of("?#")));
  if (address.ends_with('/')) address.pop_back();
  return address == ADDRESS;
}

std::optional<LaunchUri> LaunchOptions::parseURI(std::string_view text) {
  if (!isLaunchURI(text)) return {};
  // The fragment goes first, so a "?" inside it cannot start a query.
  text = text.substr(0, text.find('#'));
  // Without a "?" the minimum is the last index, and one more gives the end: an empty query. The
  // text cannot be empty here, as it has passed `isLaunchURI`.
  std::string_view query = text.substr(std::min(text.find('?'), text.size() - 1) + 1);

  std::map<std::string, std::string> values;
  while (!query.empty()) {
    std::string_view pair = query.substr(0, query.find('&'));
    // Takes the "&" along; the last pair has none, hence the minimum. "a=1&b" loses 4 characters,
    // then 1.
    query.remove_prefix(std::min(pair.size() + 1, query.size()));
    size_t equals = std::min(pair.find('='), pair.size());
    // Splitting comes before decoding, so "%26" and "%3D" can stand for "&" and "=" within a
    // value. A pair without "=" is a key with an empty value.
    auto key = percentDecoded(pair.substr(0, equals)), value = percentDecoded(pair.substr(std::min(equals + 1, pair.size())));
    // One broken escape rejects the whole URI, not just its pair.
    if (!key || !value) return {};
    if (!key->empty()) values.emplace(lower(*key), *value);  // the first value of a key counts
  }

  auto valueOf = [&](const char* key) { return values.contains(key) ? values[key] : std::string(); };
  // A missing key must be told apart from an empty value, which `switchNamed` takes as on.
  auto switchOf = [&](const char* key) { return values.contains(key) ? switchNamed(values[key]) : std::nullopt; };
  LaunchUri uri;
  uri.game = editionNamed(valueOf("game"));
  uri.cart = cartNamed(valueOf("cart"));
  uri.slot = strip(valueOf("slot"));
  // Stays true when `editionNamed` knew no such game; `resolveRequest` needs the difference.
  uri.gameSpecified = values.contains("game");
  uri.cartSpecified = values.contains("cart");
  uri.launcher = switchOf("launcher");
  uri.sync = switchOf("sync");
  uri.update = switchOf("update");
  uri.updateMods = switchOf("update_mods");
  return uri;
}

std::string LaunchOptions::uriFor(std::string_view game, const LaunchUri& options) {
  std::string edition = editionNamed(game), cart = cartNamed(options.cart);
  if (edition.empty()) return {};
  std::string uri(ADDRESS);
  uri += "?game=" + edition;
  if (!cart.empty()) uri += "&cart=" + cart;
  if (std::string_view slot = strip(options.slot); !slot.empty()) uri += "&slot=" + percentEncoded(slot);
  // Absent switches are left out, so that the environment can still decide them; false is written
  // as "=0". Example: "?game=tobrin&slot=my%20save&sync=0".
  for (const auto& [key, on] :
       {std::pair("launcher", options.launcher), {"sync", options.sync}, {"update", options.update}, {"update_mods", options.updateMods}})
    if (on) uri += std::string("&") + key + (*on ? "=1" : "=0");
  return uri;
}

// An unset variable and a missing source both read as empty text.
std::string LaunchOptions::environment(const std::string& name) const {
  return sources_.environment ? sources_.environment(name).value_or("") : "";
}

std::optional<LaunchUri> LaunchOptions::startUri() const { return parseURI(ask(sources_.startUri)); }

std::string LaunchOptions::pollURI() const { return ask(sources_.receivedUri); }

// "--game=tobrin" or "--game tobrin"; the first one decides.
static std::optional<std::string> valueArgument(LaunchOptions::Arguments arguments, std::string_view name) {
  std::string option = "--" + std::string(name);
  for (size_t i = 0; i < arguments.size(); ++i) {
    // The "=" belongs to the comparison, so "--games=x" is not taken for "--game".
    if (arguments[i].starts_with(option + "=")) return arguments[i].substr(option.size() + 1);
    if (arguments[i] == option) return i + 1 < arguments.size() ? std::optional(arguments[i + 1]) : std::nullopt;
  }
  return {};
}

// Accepts one dash or two, but compares all that follows: "-sync" and "--sync" match "sync", while
// "--sync=1" and a bare "sync" do not.
static bool hasFlag(LaunchOptions::Arguments arguments, std::initializer_list<std::string_view> names) {
  return std::any_of(arguments.begin(), arguments.end(), [&](std::string_view argument) {
    if (!argument.starts_with('-')) return false;
    argument.remove_prefix(argument.starts_with("--") ? 2 : 1);
    return std::find(names.begin(), names.end(), argument) != names.end();
  });
}

LaunchTasks LaunchOptions::tasks(Arguments arguments, const std::optional<LaunchUri>& uri) const {
  // The order is the rule: a flag that turns off beats one that turns on, both beat the URI, and
  // the URI beats the variable, of which only exactly "1" and "0" count.
  auto decide = [&](std::initializer_list<std::string_view> off, std::initializer_list<std::string_view> on,
                    std::optional<bool> LaunchUri::*named, const char* variable) -> std::optional<bool> {
    if (hasFlag(arguments, off)) return false;
    if (hasFlag(arguments, on)) return true;
    if (uri && (*uri).*named) return (*uri).*named;
    std::string value = environment(variable);
    return value == "1" ? std::optional(true) : value == "0" ? std::optional(false) : std::nullopt;
  };
  return {
      decide({"no-sync"}, {"sync"}, &LaunchUri::sync, "VASTREL_LAUNCH_SYNC"),
      decide({"no-update"}, {"update"}, &LaunchUri::update, "VASTREL_LAUNCH_UPDATE").value_or(false),
      decide({"no-update-mods", "no-updatemods"}, {"update-mods", "updatemods"}, &LaunchUri::updateMods, "VASTREL_LAUNCH_UPDATE_MODS")
          .value_or(false),
  };
}

LaunchRequest LaunchOptions::resolveRequest(Arguments arguments) {
  LaunchRequest request;
  request.uri = startUri();
  const std::optional<LaunchUri>& uri = request.uri;

  // An unknown edition on the command line comes out empty and so leaves the choice to the URI.
  request.game = editionNamed(valueArgument(arguments, "game").value_or(""));
  if (request.game.empty() && uri && uri->gameSpecified) {
    request.game = uri->game;  // also when it names no known game: the request must not fall through to the sources below
  } else if (request.game.empty()) {
    // The first answer is kept, even an empty one, so a later call does not ask the source again.
    if (!intentGame_) intentGame_ = ask(sources_.intentGame);
    for (const std::string& name : {*intentGame_, environment("VASTREL_GAME"), environment("VASTREL_LAUNCH")})
      if (request.game.empty()) request.game = editionNamed(name);
  }

  request.slot = strip(valueArgument(arguments, "slot").value_or(""));
  if (request.slot.empty() && uri) request.slot = uri->slot;
  if (request.slot.empty()) request.slot = strip(environment("VASTREL_SLOT"));

  // An argument settles the cart even when its id is invalid: the URI is then not asked. The
  // environment has no say in carts.
  if (auto cart = valueArgument(arguments, "cart")) {
    request.cart = cartNamed(*cart);
    request.cartSpecified = true;
  } else if (uri) {
    request.cart = uri->cart;
    request.cartSpecified = uri->cartSpecified;
  }

  // A "launcher=0" in the URI overrules the variable, but not the flag.
  request.launcher =
      hasFlag(arguments, {"launcher"}) || (uri && uri->launcher ? *uri->launcher : environment("VASTREL_FORCE_LAUNCHER") == "1");
  request.tasks = tasks(arguments, uri);
  return request;
}

std::optional<LaunchRequest> LaunchOptions::fromGame(std::string_view game) const {
  LaunchRequest request;
  request.game = editionNamed(game);
  if (request.game.empty()) return {};
  request.source = "intent";
  // Only `sync` is taken over, from the start URI or the environment; both updates stay off.
  request.tasks.sync = tasks({}, startUri()).sync;
  return request;
}

std::string LaunchOptions::commandFor(std::string_view edition, std::string_view slot, const LaunchTasks& tasks) {
  std::string command = "--game=" + std::string(edition);
  if (!slot.empty()) command += " --slot=" + std::string(slot);
  if (tasks.update) command += " --update";
  if (tasks.mods) command += " --update-mods";
  // An absent `sync` does not equal false, so the flag appears only when sync was explicitly
  // turned off.
  if (tasks.sync == false) command += " --no-sync";
  return command;
}

std::string LaunchOptions::selectSlot(std::string_view slot, FunctionRef<std::vector<std::string>()> list,
                                      FunctionRef<void(const std::string& id)> activate) {
  std::vector<std::string> slots = guard(list).value_or(std::vector<std::string>());
  size_t place = 0;
  auto [end, error] = std::from_chars(slot.data(), slot.data() + slot.size(), place);
  // The whole text must be a number within the list, otherwise it is sought as an id. With three
  // slots "2" picks index 1, while "7" and "2b" are looked up as ids. A valid place wins over an
  // id of the same digits.
  bool isPlace = error == std::errc{} && end == slot.data() + slot.size() && place >= 1 && place <= slots.size();
  auto chosen = isPlace ? slots.begin() + std::ptrdiff_t(place - 1) : std::find(slots.begin(), slots.end(), slot);
  // The end test comes first, as `activate` must not be given an element past the list. A failed
  // activation also gives an empty id.
  if (chosen == slots.end() || !guard([&] { activate(*chosen); })) return {};
  return *chosen;
}

}  // namespace core
