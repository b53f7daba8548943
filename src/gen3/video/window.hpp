// `Window`: boxes with a frame, and the texts in them. Places in cells of 8 pixels, or with `Px` in pixels, on a picture of 240×160.
#pragma once

#include "gen3/video/ui_pictures.hpp"
#include "render/kestmar_font.hpp"

namespace gen3 {

struct BoxPlace {  // in cells, with its frame
  int x = 0, y = 0, w = 0, h = 0;
};

class Gen3Chrome {
 public:
  static constexpr BoxPlace TALK{0, 14, 30, 6};  // the message box

  Gen3Chrome(host::Graphics* graphics, UiPictures& pictures) : graphics_(graphics), pictures_(pictures) {}

  void stdFrame(const BoxPlace& place) { frame("frames", 0, place); }
  void userFrame(const BoxPlace& place) { frame("frames", type_, place); }  // in the style that the player chose
  void dialogueFrame() { frame("dialogue", 0, TALK); }
  void signFrame() { frame("sign", 0, TALK); }
  void setFrameType(int type) { type_ = type; }

 private:
  void frame(std::string_view name, int type, const BoxPlace& place);

  host::Graphics* graphics_;
  UiPictures& pictures_;
  int type_ = 0;
};

class Window {
 public:
  using Colors = render::KestmarFont::Colors;
  struct Style {
    const Colors* colors = &render::KestmarFont::NORMAL;
    bool small = false;
  };

  Window(host::Graphics* graphics, render::KestmarFont& font, UiPictures& pictures)
      : graphics_(graphics), font_(font), pictures_(pictures) {}

  void print(std::string_view text, float tx, float ty, const Style& style) { printPx(text, tx * 8, ty * 8, style); }
  void print(std::string_view text, float tx, float ty) { print(text, tx, ty, {}); }
  void printPx(std::string_view text, float x, float y, const Style& style);       // line breaks start a row 16 px below
  void printRight(std::string_view text, float tx, float ty, const Style& style);  // ends before this column
  void printRight(std::string_view text, float tx, float ty) { printRight(text, tx, ty, {}); }
  void printMiddle(std::string_view text, float y, const Style& style);  // centred on the whole picture; `y` in px
  void cursor(float tx, float ty) { cursorPx(tx * 8, ty * 8); }
  void cursorPx(float x, float y);
  void drawMoreArrow(float x, float y, bool below);  // the arrow that says that a list or text goes on; in px

 private:
  host::Graphics* graphics_;
  render::KestmarFont& font_;
  UiPictures& pictures_;
};

}  // namespace gen3
