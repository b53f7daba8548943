/*
 * Answers questions about the program's arguments without changing anything or keeping state.
 * `help` and `unknown` both read the table `OPTIONS`, so a new entry there is accepted and, if it
 * has a text, listed. `badValue` looks only at the values of `--speed` and `--game`, and does not
 * notice options it does not know; that is the work of `unknown`. Both return the first problem
 * they meet and nothing when there is none.
 */
#include "shell/command_line.hpp"

#include <algorithm>

#include "core/game_speed.hpp"
#include "core/game_version.hpp"
#include "core/launch_options.hpp"
#include "core/option_values.hpp"
#include "core/version.hpp"

namespace shell {
namespace {

enum class Form { Flag, Joined, Next };  // "--launcher"; "--game=tobrin" or "--game tobrin"; "--speed 2" alone
struct Option {
  std::string_view name;
  Form form;
  std::string_view value, text;  // `text` empty: not shown in `--help`
  bool dash = false;             // also accepted with a single dash, as front ends use it
};
constexpr Option OPTIONS[] = {
    {"game", Form::Joined, "EDITION", "start this game at once: tobrin, ostrel, brakken …"},
    {"slot", Form::Joined, "SAVE", "with this save: its place in the list, or its id"},
    {"cart", Form::Joined, "CART", "on this cart"},
    {"launcher", Form::Flag, "", "open the launcher all the same", true},
    {"update", Form::Flag, "", "fetch a newer Tarnwick first, if this one knows where", true},
    {"update-mods", Form::Flag, "", "", true},
    {"speed", Form::Next, "NUMBER", "how fast the game runs"},
    {"editor", Form::Flag, "", "open the save editor alone"},
    {"save", Form::Next, "FILE", "with this file"},
    {"relay", Form::Flag, "", "no game: a meeting place for online play"},
    {"listen", Form::Next, "ADDRESS", "for other machines, too: 0.0.0.0"},
    {"port", Form::Next, "NUMBER", "at this port"},
    {"developer", Form::Flag, "", "for writers of mods: F5 reloads them, ` opens a console"},
    {"help", Form::Flag, "", "show this list"},
    {"h", Form::Flag, "", "", true},
    {"no-launcher", Form::Flag, "", "", true},
    {"no-update", Form::Flag, "", "", true},
    {"updatemods", Form::Flag, "", "", true},
    {"no-update-mods", Form::Flag, "", "", true},
    {"no-updatemods", Form::Flag, "", "", true},
    {"sync", Form::Flag, "", "", true},
    {"no-sync", Form::Flag, "", "", true},
    {"display-companion", Form::Joined, "", ""},
};

}  // namespace

bool CommandLine::asksForHelp(const std::vector<std::string>& arguments) {
  return std::ranges::any_of(arguments, [](const std::string& argument) { return argument == "--help" || argument == "-h"; });
}

std::string CommandLine::help() {
  std::string text = core::Version().title() + "\n\ntarnwick [options]   without any: the launcher\n\n";
  for (const Option& option : OPTIONS) {
    if (option.text.empty()) continue;
    std::string line = "  --" + std::string(option.name);
    if (option.form != Form::Flag) line += (option.form == Form::Joined ? "=" : " ") + std::string(option.value);
    // Pads to column 22, but leaves at least one space after a long option. "  --game=EDITION" has
    // 16 characters and so gets 6 spaces.
    line.resize(std::max<size_t>(line.size() + 1, 22), ' ');
    text += line + std::string(option.text) + "\n";
  }
  return text;
}

std::optional<std::string> CommandLine::unknown(const std::vector<std::string>& arguments) {
  for (size_t i = 0; i < arguments.size(); ++i) {
    std::string_view word = arguments[i];
    // A word without dashes counts 0 and is refused below, even if it spells an option's name.
    // "-launcher" passes because its entry allows one dash; "-game" does not.
    const size_t dashes = word.starts_with("--") ? 2 : word.starts_with('-') ? 1 : 0;
    word.remove_prefix(dashes);
    const size_t equals = word.find('=');
    // Without an equals sign `equals` is `npos`, and `substr` then yields the whole word.
    const auto* option = std::ranges::find(OPTIONS, word.substr(0, equals), &Option::name);
    if (option == std::end(OPTIONS) || dashes < (option->dash ? 1 : 2)) return arguments[i];
    // Only joined options take "=": "--speed=2" and "--launcher=1" are both reported.
    if (equals != word.npos && option->form != Form::Joined) return arguments[i];
    // Steps over the value, so that "tobrin" in "--game tobrin" is not looked up as an option. If
    // the value is missing at the end, the loop simply stops.
    if (equals == word.npos && option->form != Form::Flag) ++i;
  }
  return {};
}

std::optional<std::string> CommandLine::badValue(const std::vector<std::string>& arguments) {
  for (size_t i = 0; i < arguments.size(); ++i) {
    // An option at the very end gets an empty value here, which keeps the access within the list.
    const std::string next = i + 1 < arguments.size() ? arguments[i + 1] : "";
    if (arguments[i] == "--speed" && !core::readNumber(next))
      return "\"" + next + "\" is no speed. Possible are 1 to " + std::to_string(core::GameSpeed::LEVELS.back()) + ".";
    const bool joined = arguments[i].starts_with("--game=");
    if (!joined && arguments[i] != "--game") continue;
    // For "--game=tobrin" the value begins after the first equals sign; otherwise it is the next
    // argument.
    const std::string game = joined ? arguments[i].substr(arguments[i].find('=') + 1) : next;
    if (!core::LaunchOptions::uriFor(game).empty()) continue;
    std::string text = "There is no game \"" + game + "\". Possible are";
    for (const core::Edition& edition : core::GameVersion::editions()) text += " " + std::string(edition.id);
    return text + ".";
  }
  return {};
}

}  // namespace shell
