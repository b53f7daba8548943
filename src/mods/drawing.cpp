/*
 * Builds the table of drawing functions that a mod's script calls. Each call first checks that a
 * drawing hook is running, then gets a Pen, which joins the graphics with the calling mod, and
 * passes it to the chosen tool. New pictures go through needRoom() and picture(), so that they
 * count against the mod's budget and are released with it; `draw` and `target` take such pictures
 * back as arguments. Wrong input is answered by throwing.
 */
#include "mods/drawing.hpp"

#include "host/picture.hpp"
#include "mods/handle.hpp"
#include "mods/loader.hpp"

namespace mods {

namespace {

using host::Picture;

// Holds references only and lives for one call, so a tool must not keep it.
struct Pen {
  host::Graphics& graphics;
  ModHandle& mod;
};

struct Tool {
  std::string_view name;
  PlainFunction<Pen&, Args> use;
};

}  // namespace

static float at(Args a, size_t i, double otherwise = 0) { return float(argument(a, i).number(otherwise)); }
static host::Rect rectAt(Args a, size_t i) { return {at(a, i), at(a, i + 1), at(a, i + 2), at(a, i + 3)}; }

// The handle keeps the surface as well as the script's object does: ModHandle::pixels() counts it
// there, and ModHandle::end() releases it even if the script still holds the picture.
static Results picture(Pen& pen, const Ref<host::Surface>& surface) {
  if (!surface) throw std::runtime_error("the picture cannot be made");
  auto made = make<Picture>();
  made->show(surface);
  made->owned = true;
  pen.mod.keepUntilEnd(surface);
  return Value(made);
}

static void needRoom(Pen& pen, int width, int height) {
  // Widened before multiplying: 50000 by 50000 is 2500000000, more than a 32-bit int holds.
  const size_t wanted = size_t(width) * size_t(height);
  if (pen.mod.pixels() + wanted > budget::MOD_PIXELS)
    pen.mod.loader().collect(pen.mod);  // Lua sees only a small object for each picture, and so would not collect those no longer used
  if (pen.mod.pixels() + wanted > budget::MOD_PIXELS) throw std::runtime_error("its pictures are too large together");
}

static Results image(Pen& pen, Args a) {
  auto bytes = pen.mod.read(argument(a, 0).text());
  if (!bytes) throw std::runtime_error("there is no picture '" + toText(argument(a, 0)) + "'");
  // The picture must be decoded before needRoom(), since its size is known only then.
  auto decoded = host::ImageData::decode(*bytes);
  if (!decoded) throw std::runtime_error(decoded.error());
  needRoom(pen, decoded->width(), decoded->height());
  return picture(pen, pen.graphics.newImage(*decoded));
}

static Results canvas(Pen& pen, Args a) {
  int largest = pen.graphics.maxTextureSize(), width = argument(a, 0).whole(), height = argument(a, 1).whole();
  // Must come before needRoom(), where a negative size would turn into a huge unsigned number.
  if (width < 1 || height < 1 || width > largest || height > largest) throw std::invalid_argument("no canvas has this size");
  needRoom(pen, width, height);
  return picture(pen, pen.graphics.newCanvas({.width = width, .height = height}));
}

// draw(picture, x, y, {angle, sx, sy, ox, oy, quad {x, y, w, h}}?)
static Results draw(Pen& pen, Args a) {
  // Without options the picture is drawn unturned, at scale 1 and with no offset; without a quad
  // the whole surface is used.
  const Value& how = argument(a, 3);
  auto* drawn = argument(a, 0).as<Picture>();
  if (!drawn) throw std::invalid_argument("only a picture can be drawn");
  host::Placement placement{float(how["angle"].number()), float(how["sx"].number(1)), float(how["sy"].number(1)), float(how["ox"].number()),
                            float(how["oy"].number())};
  Value quad = how["quad"];
  if (quad.isTable())
    pen.graphics.draw(
        drawn->surface,
        host::Quad{float(quad["x"].number()), float(quad["y"].number()), float(quad["w"].number()), float(quad["h"].number())}, at(a, 1),
        at(a, 2), placement);
  else
    pen.graphics.draw(drawn->surface, at(a, 1), at(a, 2), placement);
  return {};
}

static Results line(Pen& pen, Args a) {
  std::vector<float> points;
  // Takes the numbers in pairs and ignores a last one without a partner: five numbers give two
  // points.
  for (size_t i = 0; i + 1 < a.size(); i += 2) points.insert(points.end(), {at(a, i), at(a, i + 1)});
  pen.graphics.line(points);
  return {};
}

static Results target(Pen& pen, Args a) {
  auto* onto = argument(a, 0).as<Picture>();
  // Pictures from `image` and `canvas` have the same script type, so the surface itself must show
  // whether it can be drawn onto.
  Ref<host::Canvas> canvas = onto ? dynamic_cast<host::Canvas*>(onto->surface.get()) : nullptr;
  if (!canvas) throw std::invalid_argument("only a canvas can be drawn onto");
  pen.graphics.setTarget(canvas);
  return {};
}

static Results saved(Pen& pen, Args a) {
  // Lives until the end of this scope, so its destructor also runs if the script's function
  // throws.
  host::SavedAll state(pen.graphics);
  if (Function* body = argument(a, 0).function()) body->call({});
  return {};
}

static constexpr Tool TOOLS[] = {
    {"image", image},
    {"canvas", canvas},
    {"draw", draw},
    {"line", line},
    {"target", target},
    {"saved", saved},
    {"rectangle", [](Pen& p, Args a) { p.graphics.rectangle(!argument(a, 4).is(false), rectAt(a, 0)); }},
    {"text", [](Pen& p, Args a) { p.graphics.print(toText(argument(a, 0)), at(a, 1), at(a, 2), at(a, 3, 1)); }},
    {"color",
     [](Pen& p, Args a) {
       // Missing parts count as 1, so leaving out the fourth gives full opacity; `clear` below
       // takes 0 for them instead.
       p.graphics.setColor({at(a, 0, 1), at(a, 1, 1), at(a, 2, 1), at(a, 3, 1)});
       return Results();
     }},
    {"clip", [](Pen& p, Args a) { p.graphics.intersectScissor(rectAt(a, 0)); }},
    {"clear",
     [](Pen& p, Args a) {
       p.graphics.clear({at(a, 0), at(a, 1), at(a, 2), at(a, 3)});
       return Results();
     }},
    {"origin", [](Pen& p, Args) { p.graphics.origin(); }},
    {"translate", [](Pen& p, Args a) { p.graphics.translate(at(a, 0), at(a, 1)); }},
    {"scale", [](Pen& p, Args a) { p.graphics.scale(at(a, 0, 1), at(a, 1, at(a, 0, 1))); }},
    {"rotate", [](Pen& p, Args a) { p.graphics.rotate(at(a, 0)); }},
};

Value drawingFunctions(ModHandle& mod, host::Graphics& graphics) {
  auto functions = table();
  for (const Tool& tool : TOOLS)
    functions->set(tool.name, mod.bound([use = tool.use, &graphics](ModHandle& mod, Args a) {
      // Tested at each call and not when the table is built, because a script can store a function
      // and call it at another time.
      if (!mod.loader().services.runtime.inDrawing()) throw std::runtime_error("drawing works only inside the hooks that draw");
      Pen pen{graphics, mod};
      return use(pen, a);
    }));
  return functions;
}

}  // namespace mods
