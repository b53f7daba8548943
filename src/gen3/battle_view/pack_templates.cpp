// Templates and lists that a cartridge brings: `nativeTemplates` and `nativeAffine` of its pack.
#include "base/logger.hpp"
#include "gen3/battle_view/anim_pack.hpp"

namespace gen3 {

// Finds a tag's name by its number. The first call goes through the scripts of five lists and
// notes what their `loadspritegfx` rows load, so index 29 is entered as 10029; if a number turns
// up again, its first name stays. Later calls only look it up. An unknown number gives an empty
// view.
std::string_view AnimPack::tagNumbered(int number) {
  constexpr int FIRST = 10000;
  if (!tagNames_) {
    tagNames_.emplace();
    for (const char* list : {"moves", "general", "special", "status", "labels"}) {
      const Table* scripts = pack_->get(list).table();
      if (!scripts) continue;
      for (const auto& [key, script] : *scripts) {
        if (!script.isTable()) continue;
        for (const auto& [n, row] : *script.table())
          if (row["op"] == "loadspritegfx" && row["tag_idx"].isNumber())
            tagNames_->emplace(FIRST + std::clamp(row["tag_idx"].whole(), 0, 0xFFFF), row["tag"].text());
      }
    }
  }
  const auto found = tagNames_->find(number);
  return found == tagNames_->end() ? std::string_view() : found->second;
}

// On false `to` is untouched, so `listFrom` can go on to try the other commands.
static bool read(const Value& row, FrameCmd& to) {
  if (row["op"] != "frame") return false;
  to = {FrameCmd::Frame, int16_t(row["tile"].whole()), uint8_t(row["duration"].whole()), row["hFlip"].truthy(), row["vFlip"].truthy()};
  return true;
}
// The rotation is kept as a signed byte: 200 becomes -56.
static bool read(const Value& row, AffineCmd& to) {
  if (row["op"] != "frame") return false;
  to = {AffineCmd::Step, int16_t(row["xScale"].whole()), int16_t(row["yScale"].whole()), int8_t(row["rotation"].whole()),
        uint8_t(row["duration"].whole())};
  return true;
}

// One unknown command makes the whole list invalid.
template <class Command>
static std::vector<Command> listFrom(std::string_view name, const Value& rows) {
  std::vector<Command> made;
  for (int i = 1; !rows[i].isNone(); ++i) {
    const Value row = rows[i];
    // Each row makes one command, so places in the list match places in the rows. For `end` the
    // command stays as it was constructed.
    Command& command = made.emplace_back();
    if (read(row, command) || row["op"] == "end") continue;
    if (row["op"] == "jump") {
      command = {Command::Jump, int16_t(row["target"].whole())};
    } else if (row["op"] == "loop") {
      command = {Command::Loop, int16_t(row["count"].whole())};
    } else {
      Logger::warn("[battle.anim] template %s: no command is called %s", name, toText(row["op"]));
      return {};
    }
  }
  return made;
}
// Fills only an empty set, so lists that a template already has win. A list with an unknown
// command remains as an empty entry, and those after it keep their numbers.
template <class Command>
static void complete(std::vector<std::vector<Command>>& lists, std::string_view name, const Value& all) {
  if (!lists.empty()) return;
  for (int i = 1; all[i].isTable(); ++i) lists.push_back(listFrom<Command>(name, all[i]));
}

// A template of our own that has a tag and its own lists is returned as it is. Otherwise it is
// completed from the cartridge and kept in `looks_`. Null comes back only if neither side knows
// the name.
const SpriteTemplate* AnimPack::look(std::string_view name) {
  const SpriteTemplate* own = templateOf(name);
  if (own && !own->tag.empty() && !own->listsFromCartridge) return own;
  if (const auto known = looks_.find(name); known != looks_.end()) return known->second ? &*known->second : own;
  // Entered as empty first: if the pack has no usable row it stays so, and later calls return
  // `own` without searching again.
  const auto made = looks_.emplace(std::string(name), std::nullopt).first;
  const Value all = pack_->get("nativeTemplates"), full = all[name],
              row = full.isTable() ? full : all[std::string_view(std::string(name) + "SpriteTemplate")], shape = row["oam"];
  if (!shape.isTable()) return own;

  SpriteTemplate& look = made->second.emplace(own ? *own : SpriteTemplate());
  look.name = made->first;
  if (look.tag.empty()) look.tag = tagNumbered(row["tileTag"].whole());
  look.pal = tagNumbered(row["paletteTag"].whole());
  if (!look.w) {
    look.w = uint8_t(shape["w"].whole());
    look.h = uint8_t(shape["h"].whole());
  }
  // A template of our own keeps its turning, blending and priority. Object mode 1 is the
  // handheld's semi-transparent one.
  if (!own) {
    look.turns = shape["affineMode"].whole() != 0;
    look.blend = shape["objMode"] == 1;
    if (shape["priority"].isNumber()) look.priority = shape["priority"].whole();
  }
  // A template that lacked only its tag gets no lists from the cartridge.
  if (!own || own->listsFromCartridge) {
    complete(look.anims, name, row["anims"]);
    complete(look.affine, name, row["affineAnims"]);
  }
  return &look;
}

// Reads the list anew at each call; nothing is cached.
std::vector<AffineCmd> AnimPack::battlerShapes(std::string_view name) const {
  return listFrom<AffineCmd>(name, pack_->get("nativeAffine")[name]);
}

}  // namespace gen3
