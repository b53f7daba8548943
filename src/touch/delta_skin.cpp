/*
 * Reads the info.json of a Delta skin into a Skin, and writes a Skin back as such a description.
 * On the way in, findInfo locates the description, parse decodes it and a Reader makes up to two
 * pages, one for each orientation, with positions and sizes as fractions of the mapping size. On
 * the way out, build scales those fractions to a fixed mapping size, and json turns the resulting
 * table into text. Both directions share the tables of names below and the reach formula, so a
 * change to one side usually needs its counterpart.
 */
#include "touch/delta_skin.hpp"

#include "base/json.hpp"
#include "touch/touch_skin_parts.hpp"

namespace touch {

// --- the description's words

static constexpr BindName INPUTS[] = {
    {"a", "a"},
    {"b", "b"},
    {"start", "start"},
    {"select", "select"},
    {"up", "up"},
    {"down", "down"},
    {"left", "left"},
    {"right", "right"},
    {"l", "l"},
    {"r", "r"},
    {"triggerl", "l"},
    {"triggerr", "r"},
    {"shoulderl", "l"},
    {"shoulderr", "r"},
    {"menu", "menu_toggle"},
    {"fastforward", "hold_fast_forward"},
    {"togglefastforward", "toggle_fast_forward"},
};
// Maps a control's hotkey to Delta's word for it. A hotkey without a row is left out of the
// written skin.
static constexpr BindName OUTPUT_HOTKEYS[] = {
    {"menu", "menu"}, {"fast_forward_hold", "fastForward"}, {"fast_forward_toggle", "toggleFastForward"}};
// The order must match the pointers in sideOf, which is called with indexes into this list.
static constexpr std::string_view SIDES[] = {"up", "down", "left", "right"};
// addItem picks these by number: 0 and 1 go with the height of a control, 2 and 3 with its width.
static constexpr std::array<std::string_view, 4> EDGES = {"top", "bottom", "left", "right"};
static constexpr std::string_view SYSTEMS[] = {"gb", "gbc", "gba"};

// Ignores case and answers an empty view for an unknown word. Several words may share a meaning:
// "triggerL" and "shoulderL" both give "l".
static std::string_view inputBind(std::string_view input) {
  for (const BindName& row : INPUTS)
    if (sameText(row.name, input)) return row.means;
  return {};
}

// Hands out a reference, so that directionalInputs can fill a side and outputInputs can read it by
// the same index.
static std::string& sideOf(AreaNames& names, size_t side) {
  std::string* all[] = {&names.up, &names.down, &names.left, &names.right};
  return *all[side];
}

// The exact key, else one that differs in case alone.
static Value field(const Value& object, std::string_view name) {
  // Anything that is not a table answers none, so lookups can be nested without a check at each
  // level.
  const Table* table = object.table();
  if (!table) return {};
  if (const Value& exact = table->get(name); !exact.isNone()) return exact;
  for (const auto& [key, value] : *table)
    if (key.isText() && sameText(key.text(), name)) return value;
  return {};
}
// A value of the wrong type counts as missing, which lets callers go on to their next choice.
static Value object(const Value& in, std::string_view name) {
  Value value = field(in, name);
  return value.isTable() ? value : Value();
}
static double numberAt(const Value& in, std::string_view name) { return numberOf(field(in, name), 0); }

// --- finding the description

std::optional<DeltaSkin::Found> DeltaSkin::findInfo(host::Files& files, const std::string& root) {
  // Tries the exact name in the root, then the root's listing without regard to case, then the
  // exact name one folder down.
  auto readable = [&](const std::string& path) { return readFile(files, path, budget::SKIN_CONFIG).has_value(); };
  if (std::string path = root + "/" + INFO_NAME; readable(path)) return Found{path, ""};
  std::vector<std::string> names = listDir(files, root);
  for (const std::string& name : names)
    if (sameText(name, INFO_NAME)) return Found{below(root, name), ""};
  // Sorted so that the choice between several folders does not depend on the order of the listing.
  // The folder is returned with its slash, and the root as an empty string.
  std::sort(names.begin(), names.end());
  for (const std::string& name : names)
    if (std::string path = below(below(root, name), INFO_NAME); readable(path)) return Found{path, name + "/"};
  return {};
}

bool DeltaSkin::legacy(std::string_view fileName) {
  return endsIn(fileName, ".gbcskin") || endsIn(fileName, ".gbaskin") || endsIn(fileName, ".gbskin");
}

// --- reading

namespace {

class Reader {
 public:
  explicit Reader(const DeltaSkin::Options& options) : options_(options) {}

  Result<Skin> read(const Value& info) {
    Value type = info["gameTypeIdentifier"];
    if (type.text().empty()) return fail("old GBA4iOS skin, not supported: info.json has no gameTypeIdentifier");
    if (containsWord(type.text(), "gba4ios")) return fail("old GBA4iOS skin, not supported");
    skin_.system = systemOf(type.text());
    if (skin_.system.empty()) return fail("not a Delta skin: unknown gameTypeIdentifier " + std::string(type.text().substr(0, 200)));
    // A skin for another system is still read; the user only gets a warning.
    if (std::find(std::begin(SYSTEMS), std::end(SYSTEMS), skin_.system) == std::end(SYSTEMS))
      skin_.warn("this skin is for " + skin_.system + ", not Game Boy");
    Value all = info["representations"];
    if (!all.isTable()) return fail("info.json has no representations");
    // Portrait comes first and so becomes page 1 if both exist. A missing orientation is skipped,
    // and page() answers false only for too many controls.
    for (auto [name, orient] : {std::pair("portrait", Orient::Portrait), std::pair("landscape", Orient::Landscape)})
      if (Value found = representation(all, name); found.isTable() && !page(found, name, orient)) return fail("too many controls");
    if (skin_.pages.empty()) return fail("info.json has no usable representation");
    skin_.name = info["name"].text();
    skin_.author = info["author"].text();
    skin_.notes = info["notes"].text();
    skin_.identifier = info["identifier"].text();
    skin_.format = "delta";
    // Moves the result out, so a Reader serves for a single read.
    return std::move(skin_);
  }

 private:
  // The handheld behind ".game."; any program's name may stand before that.
  static std::string systemOf(std::string_view type) {
    // "any.name.game.GBC" gives "gbc". The last ".game." counts, and a type that begins with it is
    // refused because no program name stands before it.
    static constexpr std::string_view GAME = ".game.";
    size_t at = type.rfind(GAME);
    return at == type.npos || at == 0 ? "" : lower(type.substr(at + GAME.size()));
  }

  static Value representation(const Value& all, std::string_view orient) {
    // The first match wins: devices in this order, and within each the display kinds in theirs.
    for (std::string_view device : {"iphone", "ipad", "tv"}) {
      Value displays = object(all, device);
      for (std::string_view display : {"edgeToEdge", "standard", "splitView"})
        if (Value found = object(object(displays, display), orient); found.isTable()) return found;
      // Some descriptions put the orientation directly under the device. That is accepted only if
      // it has items or a mapping size.
      Value flat = object(displays, orient);
      if (!field(flat, "items").isNone() || !field(flat, "mappingSize").isNone()) return flat;
    }
    return {};
  }

  std::string resolveName(std::string_view written) const {
    std::string name(written);
    std::replace(name.begin(), name.end(), '\\', '/');
    if (name.starts_with("./")) name.erase(0, 2);
    // An empty name has to stay empty and not become the bare prefix, because artwork() tests for
    // it to fall back to the PDF.
    if (name.empty()) return name;
    // Takes the spelling of the listed file, since the description may differ in case: ".\Pad.PNG"
    // finds "pad.png". A name that is not listed is kept as written, behind the prefix.
    for (const std::string& listed : options_.names)
      if (sameText(listed, name)) return options_.prefix + listed;
    return options_.prefix + name;
  }

  void artwork(SkinPage& page, const Value& assets) {
    std::string_view raster, pdf;
    bool wide = false;  // the chosen picture is as wide as the target; until then the last one named counts
    auto consider = [&](const Value& value, double width) {
      std::string_view name = value.text();
      if (name.empty()) return;
      if (endsIn(name, ".pdf")) {
        pdf = name;
        // Noted even if a raster picture is chosen in the end; needsConversion looks at this list.
        skin_.pdfFiles.emplace_back(name);
      } else if (!wide) {
        raster = name;
        wide = width >= options_.targetWidth;
      }
    };
    Value small = field(assets, "small"), medium = field(assets, "medium"), large = field(assets, "large"),
          resizable = field(assets, "resizable");
    if (!medium.isText()) medium = field(assets, "normal");
    // The calls must go from narrow to wide, as the first picture that reaches the target ends the
    // search. For a target of 700, 640 is taken, then replaced by 750, and 1080 is ignored. For
    // 2000 the last one named stays. The widths are assumed for each size, not read from the
    // pictures.
    consider(small, 640);
    consider(medium, 750);
    consider(large, 1080);
    consider(resizable, 1080);
    page.imagePath = resolveName(raster);
    if (page.imagePath.empty()) page.pdfPath = resolveName(pdf);
  }

  bool page(const Value& from, const std::string& name, Orient orient) {
    SkinPage page;
    page.index = int(skin_.pages.size()) + 1;
    page.name = name;
    page.orient = orient;
    Value size = field(from, "mappingSize");
    double w = numberAt(size, "width"), h = numberAt(size, "height");
    // Written as a negation so that NaN fails too. Everything below divides by these two numbers.
    if (!(w > 0 && h > 0)) {
      w = 320;
      h = 240;
      skin_.warn(name + " has no mappingSize; assuming 320x240");
    }
    page.mappingWidth = w;
    page.mappingHeight = h;
    page.aspect = bounded(w / h);
    page.alphaMod = field(from, "translucent").is(true) ? 0.7 : 1;
    artwork(page, field(from, "assets"));

    // Lists count from 1, so this is the first screen. The single gameScreenFrame is the other
    // form, used if that screen has no frame.
    Value frame = object(field(from, "screens")[1], "outputFrame");
    if (!frame.isTable()) frame = object(from, "gameScreenFrame");
    double screenW = numberAt(frame, "width"), screenH = numberAt(frame, "height");
    if (screenW > 0 && screenH > 0) {
      page.viewport =
          SkinBox{bounded(numberAt(frame, "x") / w), bounded(numberAt(frame, "y") / h), bounded(screenW / w), bounded(screenH / h)};
    } else {
      // The page keeps no viewport here, and so representationTable would write no "screens" for
      // it.
      page.aspectFromCfg = page.screenRemainder = true;
      if (orient == Orient::Portrait) page.anchor = Anchor::Bottom;
    }

    Edges edges{};  // looked up once: a hostile table may have any number of keys, and any number of items
    for (size_t i = 0; i < EDGES.size(); ++i) edges[i] = numberAt(field(from, "extendedEdges"), EDGES[i]);
    Value items = field(from, "items");
    if (const Table* list = items.table())
      for (const auto& [place, item] : *list) {
        addItem(page, item, edges);
        // One item can become several controls, so the controls are counted after each item, not
        // the items beforehand. Half the limit for each page keeps the at most two pages within
        // the whole, and exceeding it fails the entire skin.
        if (page.controls.size() > MOST_CONTROLS / 2) return false;
      }
    skin_.pages.push_back(std::move(page));
    return true;
  }

  using Edges = std::array<double, EDGES.size()>;
  static void addItem(SkinPage& page, const Value& item, const Edges& edges) {
    Value frame = object(item, "frame");
    double w = numberAt(frame, "width"), h = numberAt(frame, "height");
    // An item without a positive size is left out, which also keeps the division in reach() from
    // meeting zero.
    if (!(w > 0 && h > 0)) return;
    Value own = field(item, "extendedEdges");
    // Turns an edge in mapping units into a factor on half the control's size: 20 on a width of
    // 100 gives 1 + 20 / 50 = 1.4. Each side that the item does not set takes the page's value.
    auto reach = [&](size_t side, double size) {
      Value edge = field(own, EDGES[side]);
      return bounded(1 + (edge.isNone() ? edges[side] : numberOf(edge, 0)) / (size / 2));
    };
    SkinControl base;
    // The frame gives the top left corner, while a control keeps its centre and half its size.
    // With x = 10, width 100 and a mapping width of 400, the centre is 60 / 400 = 0.15 and the
    // range 0.125.
    base.x = bounded((numberAt(frame, "x") + w / 2) / page.mappingWidth);
    base.y = bounded((numberAt(frame, "y") + h / 2) / page.mappingHeight);
    base.rangeX = bounded(w / page.mappingWidth / 2);
    base.rangeY = bounded(h / page.mappingHeight / 2);
    base.alphaMod = page.alphaMod;
    base.reachUp = reach(0, h);
    base.reachDown = reach(1, h);
    base.reachLeft = reach(2, w);
    base.reachRight = reach(3, w);

    Value inputs = field(item, "inputs");
    // A pad becomes several controls made from this base. It has to be recognised before specFor,
    // which would join its directions into a single button that presses them all.
    if (auto sides = directionalInputs(inputs)) {
      for (SkinControl& cell : expandDirectional(base, *sides)) page.controls.push_back(std::move(cell));
      return;
    }
    setBind(base, specFor(inputs));
    base.radial = sameText(field(item, "mask").text(), "circle");
    page.controls.push_back(std::move(base));
  }

  static std::optional<AreaNames> directionalInputs(const Value& inputs) {
    // A list has an entry at 1 and means buttons pressed together, not directions.
    if (!inputs.isTable() || !inputs[1].isNone()) return {};
    AreaNames names;
    int mapped = 0;
    for (size_t i = 0; i < std::size(SIDES); ++i) {
      std::string_view side = SIDES[i], input = field(inputs, side).text();  // lives in `inputs`
      std::string_view bind = inputBind(input);
      if (bind.empty() && containsWord(input, side)) bind = side;  // "leftThumbstickUp"
      if (!bind.empty()) ++mapped;
      sideOf(names, i) = bind;
    }
    // A table with one known side, such as {"up": "a"}, is not taken for a pad and goes to specFor
    // as a plain button.
    return mapped >= 2 ? std::optional(names) : std::nullopt;
  }

  // Joins all known inputs with "|", so ["a", "b"] gives "a|b". Unknown ones are dropped, and a
  // control left with none gets "nul" but is kept.
  static std::string specFor(const Value& inputs) {
    std::string spec;
    auto add = [&](const Value& input) {
      std::string_view bind = input.isText() ? inputBind(input.text()) : std::string_view();
      if (!bind.empty()) (spec += spec.empty() ? "" : "|") += bind;
    };
    if (const Table* table = inputs.table()) {
      if (!table->get(1).isNone()) {
        for (int i = 1; !table->get(i).isNone(); ++i) add(table->get(i));
      } else {
        // Sorted by key so that the same skin gives the same text whatever the order of the table.
        std::map<std::string_view, const Value*> sorted;
        for (const auto& [key, value] : *table) sorted.emplace(key.text(), &value);
        for (const auto& [key, value] : sorted) add(*value);
      }
    } else {
      add(inputs);
    }
    return spec.empty() ? "nul" : spec;
  }

  const DeltaSkin::Options& options_;
  Skin skin_;
};

}  // namespace

Result<Skin> DeltaSkin::parse(std::string_view text, const Options& options) {
  // Checked before decoding, so that an oversized text costs no parsing.
  if (text.size() > budget::SKIN_CONFIG) return fail("info.json does not parse: too large");
  auto info = Json::decode(text);
  if (!info) return fail("info.json does not parse: " + info.error());
  if (!info->isTable()) return fail("info.json does not parse: no object");
  return Reader(options).read(*info);
}

// One page with a raster picture is enough for no conversion, even if another page has only a PDF.
bool DeltaSkin::needsConversion(const Skin& skin) {
  return !skin.pdfFiles.empty() && std::none_of(skin.pages.begin(), skin.pages.end(),
                                                [](const SkinPage& page) { return !page.imagePath.empty() || !page.rasterData.empty(); });
}

// --- writing

static double whole(double n) { return std::floor(n + 0.5); }

// None means that Delta has nothing to express this control with, and the caller leaves it out.
static Value outputInputs(const SkinControl& control) {
  if (control.sector > 1) return {};  // the first one stands for the whole area
  if (control.sector == 1 && control.areaNames) {
    AreaNames names = *control.areaNames;
    Ref<Table> sides = table();
    // Sides that are not a button of the handheld are omitted. If none remains, the whole area is
    // dropped.
    for (size_t i = 0; i < std::size(SIDES); ++i)
      if (std::string_view button = gbButton(lower(trim(sideOf(names, i)))); !button.empty()) sides->set(SIDES[i], button);
    return sides->size() ? Value(sides) : Value();
  }
  // Buttons and hotkeys go into one list, which Delta presses together.
  Ref<Table> inputs = list();
  for (std::string_view button : control.buttons) inputs->append(button);
  for (std::string_view action : control.hotkeys)
    for (const BindName& row : OUTPUT_HOTKEYS)
      if (row.name == action) inputs->append(row.means);
  return inputs->size() ? Value(inputs) : Value();
}

static Ref<Table> frameTable(double x, double y, double w, double h) {
  return table({{"x", whole(x)}, {"y", whole(y)}, {"width", whole(w)}, {"height", whole(h)}});
}

static Value itemTable(const SkinControl& control, const Value& inputs, double w, double h) {
  // Goes back from centre and half size to a corner: centre 0.5 and range 0.1 on a width of 1080
  // give x = 540 - 108 = 432 and width 216.
  double halfW = control.rangeX * w, halfH = control.rangeY * h;
  Ref<Table> item = table({{"inputs", inputs}, {"frame", frameTable(control.x * w - halfW, control.y * h - halfH, 2 * halfW, 2 * halfH)}});
  if (control.radial) item->set("mask", "circle");
  Ref<Table> edges = table();
  // The inverse of reach() in the reader: 1.4 on a half of 50 gives 20 again. A factor of 1 needs
  // no entry, because representationTable writes 0 for every side of the page.
  auto edge = [&](const char* side, double reach, double half) {
    if (reach != 1) edges->set(side, whole((reach - 1) * half));
  };
  edge("left", control.reachLeft, halfW);
  edge("right", control.reachRight, halfW);
  edge("top", control.reachUp, halfH);
  edge("bottom", control.reachDown, halfH);
  if (edges->size()) item->set("extendedEdges", edges);
  return item;
}

static Ref<Table> representationTable(const SkinPage& page, bool portrait, Skin& notes) {
  // The size from which a skin was read does not matter here, since controls and viewport are
  // fractions.
  double w = portrait ? 1080 : 1920, h = portrait ? 1920 : 1080;
  Ref<Table> items = list();
  for (const SkinControl& control : page.controls) {
    if (Value inputs = outputInputs(control); !inputs.isNone())
      items->append(itemTable(control, inputs, w, h));
    else if (!control.imagePath.empty())
      notes.warn("per-button art is dropped: Delta keeps all art in one image");
  }
  Ref<Table> result = table({{"items", items},
                             {"mappingSize", table({{"width", w}, {"height", h}})},
                             {"extendedEdges", table({{"top", 0}, {"bottom", 0}, {"left", 0}, {"right", 0}})},
                             {"translucent", false}});
  // A page has a single picture, so all three sizes name the same one.
  if (!page.imagePath.empty())
    result->set("assets", table({{"small", page.imagePath}, {"medium", page.imagePath}, {"large", page.imagePath}}));
  if (page.viewport) {
    const SkinBox& view = *page.viewport;
    // The input frame covers the full 160 by 144 Game Boy screen; the output frame is the viewport
    // in mapping units.
    result->set("screens", list({table({{"inputFrame", frameTable(0, 0, 160, 144)},
                                        {"outputFrame", frameTable(view.x * w, view.y * h, view.w * w, view.h * h)}})}));
  }
  return result;
}

Result<DeltaSkin::Built> DeltaSkin::build(const Skin& skin, const DeltaOptions& options) {
  if (skin.pages.empty()) return fail("skin has no pages");
  if (options.gameTypePrefix.empty()) return fail("this version cannot write Delta skins");
  Built built;
  Skin notes;  // gathers warnings, each once
  Ref<Table> display = table();
  for (const SkinPage& page : skin.pages) {
    Orient lock = pageOrient(&page);
    // A page that is not tied to an orientation goes by its shape: narrower than high is portrait.
    bool portrait = lock == Orient::Portrait || (lock == Orient::None && page.aspect < 1);
    const char* orient = portrait ? "portrait" : "landscape";
    // The first page of each orientation is the one written. Skipping here also keeps a later
    // page's picture and warnings out of the result.
    if (!display->get(orient).isNone()) continue;
    display->set(orient, representationTable(page, portrait, notes));
    if (!page.imagePath.empty()) built.assets.push_back(page.imagePath);
  }
  std::string id = skin.id.empty() ? "skin" : skin.id;
  // Both display kinds refer to the same table, so a change to one after this would show in the
  // other.
  built.info = table({{"name", skin.name.empty() ? id : skin.name},
                      {"identifier", options.identifier.empty() ? "tarnwick.skin." + id : options.identifier},
                      {"gameTypeIdentifier", options.gameTypePrefix + options.system},
                      {"debug", false},
                      {"representations", table({{"iphone", table({{"standard", display}, {"edgeToEdge", display}})}})}});
  built.warnings = std::move(notes.warnings);
  return built;
}

// "items" must be written as a list even when it is empty, which a table cannot tell by itself.
static void write(std::string& out, const Value& value, bool array) {
  const Table* table = value.table();
  if (!table) {
    // A value that cannot be encoded becomes 0, which keeps the text valid JSON.
    out += Json::encode(value).value_or("0");
    return;
  }
  // An empty table is written as an object unless the caller asks for a list, which the recursion
  // below does for "items" at any depth.
  array = array || (table->plainList() && table->size() > 0);
  out += array ? '[' : '{';
  bool first = true;
  for (const auto& [key, item] : *table) {
    if (!std::exchange(first, false)) out += ',';
    if (!array) (out += Json::encode(key).value_or("\"\"")) += ':';
    write(out, item, key == "items");
  }
  out += array ? ']' : '}';
}

std::string DeltaSkin::json(const Value& info) {
  std::string out;
  write(out, info, false);
  return out;
}

}  // namespace touch
