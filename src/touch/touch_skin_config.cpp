// Overlay configurations: text of "key = value" lines.
#include "touch/touch_skin_parts.hpp"

namespace touch {

// --- reading

static std::string_view unquote(std::string_view value) {
  value = trim(value);
  if (value.starts_with('"'))
    if (size_t end = value.find('"', 1); end != value.npos) return value.substr(1, end - 1);
  for (std::string_view comment : {"//", "#"})
    if (size_t at = value.find(comment); at != value.npos) value = trim(value.substr(0, at));
  if (value.size() > 1 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
  return value;
}

std::map<std::string, std::string, std::less<>> parseConfig(std::string_view text) {
  std::map<std::string, std::string, std::less<>> values;
  auto named = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_'; };
  while (!text.empty()) {
    size_t end = std::min(text.find_first_of("\r\n"), text.size());
    std::string_view line = trim(text.substr(0, end));
    text.remove_prefix(std::min(end + 1, text.size()));
    size_t key = size_t(std::find_if_not(line.begin(), line.end(), named) - line.begin()), equals = key;
    while (equals < line.size() && blank(line[equals])) ++equals;
    if (key == 0 || equals >= line.size() || line[equals] != '=') continue;  // comments, too
    values.insert_or_assign(std::string(line.substr(0, key)), std::string(unquote(line.substr(equals + 1))));
  }
  return values;
}

namespace {

std::vector<std::string_view> splitList(std::string_view text) {
  std::vector<std::string_view> items;
  for (size_t at = 0; at < text.size();) {
    size_t end = at;
    while (end < text.size() && text[end] != ',' && !blank(text[end])) ++end;
    if (end > at) items.push_back(text.substr(at, end - at));
    at = end + 1;
  }
  return items;
}

class OverlayReader {
 public:
  explicit OverlayReader(std::string_view text) : values_(parseConfig(text)) {}

  Result<Skin> read() {
    double count = std::floor(number("overlays", 0));
    if (count <= 0) return fail("no overlays");
    if (count > double(MOST_PAGES)) return fail("too many overlays");
    for (int i = 0; i < int(count); ++i)
      if (!page(i)) return fail("too many controls");
    for (SkinPage& page : skin_.pages) page.orient = pageOrient(&page);
    return std::move(skin_);
  }

 private:
  const std::string* find(const std::string& key) const {
    auto at = values_.find(key);
    return at == values_.end() ? nullptr : &at->second;
  }
  std::string text(const std::string& key) const {
    const std::string* value = find(key);
    return value ? *value : "";
  }
  bool flag(const std::string& key) const {
    std::string value = lower(trim(text(key)));
    return value == "true" || value == "1";
  }
  double number(const std::string& key, double otherwise) const { return numberIn(text(key)).value_or(otherwise); }
  std::optional<SkinBox> box(const std::string& key) const {
    std::string value = text(key);
    auto items = splitList(value);
    if (items.size() < 4) return {};
    auto item = [&](int i, double otherwise) { return numberIn(items[size_t(i)]).value_or(otherwise); };
    return SkinBox{item(0, 0), item(1, 0), item(2, 1), item(3, 1)};
  }

  bool page(int i) {
    std::string prefix = "overlay" + std::to_string(i);
    SkinPage page;
    page.index = i + 1;
    const std::string* name = find(prefix + "_name");
    page.name = name ? pageName(*name) : prefix;
    page.imagePath = text(prefix + "_overlay");
    page.fullScreen = flag(prefix + "_full_screen");
    page.normalized = flag(prefix + "_normalized");
    page.rangeMod = number(prefix + "_range_mod", 1);
    page.alphaMod = number(prefix + "_alpha_mod", 1);
    page.aspect = number(prefix + "_aspect_ratio", 0);
    page.aspectFromCfg = page.aspect > 0;
    if (!page.aspectFromCfg) page.aspect = containsWord(page.name, "portrait") ? PORTRAIT_ASPECT : DEFAULT_ASPECT;
    page.rect = box(prefix + "_rect").value_or(SkinBox());
    page.viewport = box(prefix + "_viewport");
    page.viewportFill = page.viewport && flag(prefix + "_viewport_fill");
    page.pixelCoords = !page.normalized;
    if (page.pixelCoords && page.imagePath.empty()) {
      page.pixelCoords = false;
      skin_.warn(page.name + " has no base image: desc coordinates read as normalized");
    }
    double count = std::floor(number(prefix + "_descs", 0));
    if (count + double(described_) > double(MOST_CONTROLS)) return false;
    described_ += size_t(std::max(count, 0.0));
    for (int d = 0; d < int(count); ++d) {
      if (!control(page, prefix + "_desc" + std::to_string(d))) skin_.warn(page.name + " is missing desc " + std::to_string(d));
      if (controls_ + page.controls.size() > MOST_CONTROLS) return false;
    }
    controls_ += page.controls.size();
    skin_.pages.push_back(std::move(page));
    return true;
  }

  bool control(SkinPage& page, const std::string& prefix) {
    std::string line = text(prefix);
    auto items = splitList(line);
    if (items.size() < 6) return false;
    auto item = [&](int i, double otherwise) { return numberIn(items[size_t(i)]).value_or(otherwise); };
    SkinControl control = newControl(items[0], item(1, 0.5), item(2, 0.5), 2 * std::fabs(item(4, 0.05)), 2 * std::fabs(item(5, 0.05)),
                                     sameText(items[3], "radial"));
    control.imagePath = text(prefix + "_overlay");
    control.pressedImagePath = text(prefix + "_overlay_pressed");
    control.rangeMod = number(prefix + "_range_mod", page.rangeMod);
    control.alphaMod = number(prefix + "_alpha_mod", page.alphaMod);
    double reachX = number(prefix + "_reach_x", 1), reachY = number(prefix + "_reach_y", 1);
    control.reachUp = number(prefix + "_reach_up", reachY);
    control.reachDown = number(prefix + "_reach_down", reachY);
    control.reachLeft = number(prefix + "_reach_left", reachX);
    control.reachRight = number(prefix + "_reach_right", reachX);
    control.nextTarget = pageName(text(prefix + "_next_target"));
    control.movable = flag(prefix + "_movable");
    control.exclusive = flag(prefix + "_exclusive") || flag(prefix + "_range_mod_exclusive");
    control.saturatePct = numberIn(text(prefix + "_saturate_pct"));
    if (find(prefix + "_normalized")) control.pixelCoords = !flag(prefix + "_normalized");

    for (const AreaDefault& area : areaDefaults())
      if (sameText(items[0], area.kind)) {
        addArea(page, control, area, prefix);
        return true;
      }
    page.controls.push_back(std::move(control));
    return true;
  }

  void addArea(SkinPage& page, SkinControl& area, const AreaDefault& defaults, const std::string& prefix) const {
    auto side = [&](const char* suffix, std::string_view otherwise) {
      std::string bind = text(prefix + suffix);
      std::string_view trimmed = trim(bind);
      return std::string(trimmed.empty() ? otherwise : trimmed);
    };
    AreaNames names = {side("_up", defaults.up), side("_down", defaults.down), side("_left", defaults.left),
                       side("_right", defaults.right)};
    area.areaKind = defaults.kind;
    area.areaNames = names;
    if (!area.imagePath.empty() || !area.pressedImagePath.empty()) {
      SkinControl art = newControl("nul", area.x, area.y, 2 * area.rangeX, 2 * area.rangeY, area.radial);
      art.imagePath = area.imagePath;
      art.pressedImagePath = area.pressedImagePath;
      art.rangeMod = area.rangeMod;
      art.alphaMod = area.alphaMod;
      art.pixelCoords = area.pixelCoords;
      art.movable = area.movable;
      art.exclusive = area.exclusive;
      page.controls.push_back(std::move(art));
    }
    for (SkinControl& sector : expandSectors(area, names)) page.controls.push_back(std::move(sector));
  }

  std::map<std::string, std::string, std::less<>> values_;
  Skin skin_;
  size_t controls_ = 0, described_ = 0;  // controls read, and controls that the file announces
};

}  // namespace

Result<Skin> parseOverlay(std::string_view text) { return OverlayReader(text).read(); }

// --- writing

static std::string numeral(double n) {
  char text[64];
  std::snprintf(text, sizeof text, "%.6f", std::isfinite(n) ? bounded(n) : 0);
  std::string number = text;
  number.erase(number.find_last_not_of('0') + 1);
  if (number.ends_with('.')) number.pop_back();
  return number == "-0" ? "0" : number;
}

static std::string quoted(std::string_view text) {
  std::string value = "\"";
  for (char c : text) value += c == '"' ? '\'' : static_cast<unsigned char>(c) < 32 ? ' ' : c;  // neither can stand in the file
  return value + "\"";
}

// Without quotes, unless the reader would take a part of it for a comment.
static std::string pathText(std::string_view path) {
  bool bare = path.find('#') == path.npos && path.find("//") == path.npos && path.find('"') == path.npos && trim(path) == path;
  return bare ? std::string(path) : quoted(path);
}

static std::string boxText(const SkinBox& box) {
  return quoted(numeral(box.x) + "," + numeral(box.y) + "," + numeral(box.w) + "," + numeral(box.h));
}

static std::string overlaySpec(std::string_view spec) {
  std::string written;
  while (!spec.empty()) {
    size_t end = std::min(spec.find('|'), spec.size());
    std::string_view piece = trim(spec.substr(0, end));
    spec.remove_prefix(std::min(end + 1, spec.size()));
    if (piece.empty()) continue;
    if (!written.empty()) written += '|';
    if (piece.size() > 4 && sameText(piece.substr(0, 4), "key:"))
      written += "retrok_" + lower(piece.substr(4));
    else
      written += piece;
  }
  return written.empty() ? "nul" : written;
}

namespace {
struct Lines {
  std::string text;
  void put(const std::string& key, const std::string& value) { (((text += key) += " = ") += value) += '\n'; }
  void put(const std::string& key, double value) { put(key, numeral(value)); }
  void putUnless(double usual, const std::string& key, double value) {
    if (value != usual) put(key, value);
  }
};
}  // namespace

static void writeControl(Lines& lines, const std::string& prefix, const SkinPage& page, const SkinControl& control) {
  const AreaDefault* area = nullptr;
  for (const AreaDefault& row : areaDefaults())
    if (control.sector == 1 && row.kind == control.areaKind) area = &row;
  lines.put(prefix,
            quoted((area ? std::string(area->kind) : overlaySpec(control.spec)) + "," + numeral(control.x) + "," + numeral(control.y) +
                   (control.radial ? ",radial," : ",rect,") + numeral(control.rangeX) + "," + numeral(control.rangeY)));
  if (!control.imagePath.empty()) lines.put(prefix + "_overlay", pathText(control.imagePath));
  if (!control.pressedImagePath.empty()) lines.put(prefix + "_overlay_pressed", pathText(control.pressedImagePath));
  lines.putUnless(page.rangeMod, prefix + "_range_mod", control.rangeMod);
  lines.putUnless(page.alphaMod, prefix + "_alpha_mod", control.alphaMod);
  lines.putUnless(1, prefix + "_reach_up", control.reachUp);
  lines.putUnless(1, prefix + "_reach_down", control.reachDown);
  lines.putUnless(1, prefix + "_reach_left", control.reachLeft);
  lines.putUnless(1, prefix + "_reach_right", control.reachRight);
  if (control.movable) lines.put(prefix + "_movable", "true");
  if (control.exclusive) lines.put(prefix + "_exclusive", "true");
  if (!control.nextTarget.empty()) lines.put(prefix + "_next_target", quoted(control.nextTarget));
  if (!area || !control.areaNames) return;
  auto side = [&](const char* suffix, const std::string& bind, std::string_view usual) {
    if (!bind.empty() && bind != usual) lines.put(prefix + suffix, quoted(bind));
  };
  side("_up", control.areaNames->up, area->up);
  side("_down", control.areaNames->down, area->down);
  side("_left", control.areaNames->left, area->left);
  side("_right", control.areaNames->right, area->right);
}

std::string toRetroArchConfig(const Skin& skin) {
  Lines lines;
  lines.put("overlays", std::to_string(skin.pages.size()));
  for (size_t i = 0; i < skin.pages.size(); ++i) {
    const SkinPage& page = skin.pages[i];
    std::string prefix = "overlay" + std::to_string(i);
    lines.text += '\n';
    lines.put(prefix + "_name", quoted(page.name.empty() ? prefix : page.name));
    if (!page.imagePath.empty()) lines.put(prefix + "_overlay", pathText(page.imagePath));
    lines.put(prefix + "_full_screen", page.fullScreen ? "true" : "false");
    lines.put(prefix + "_normalized", "true");
    lines.putUnless(1, prefix + "_range_mod", page.rangeMod);
    lines.putUnless(1, prefix + "_alpha_mod", page.alphaMod);
    if (page.aspectFromCfg && page.aspect > 0) lines.put(prefix + "_aspect_ratio", page.aspect);
    if (page.rect != SkinBox()) lines.put(prefix + "_rect", boxText(page.rect));
    if (page.viewport) lines.put(prefix + "_viewport", boxText(*page.viewport));
    if (page.viewport && page.viewportFill) lines.put(prefix + "_viewport_fill", "true");
    std::vector<const SkinControl*> written;  // an area is one line: its first sector stands for all eight
    for (const SkinControl& control : page.controls)
      if (control.sector <= 1) written.push_back(&control);
    lines.put(prefix + "_descs", std::to_string(written.size()));
    for (size_t d = 0; d < written.size(); ++d) writeControl(lines, prefix + "_desc" + std::to_string(d), page, *written[d]);
  }
  return lines.text;
}

}  // namespace touch
