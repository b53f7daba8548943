#include "gen3/field/weather.hpp"

#include "gen3/field/field.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

class DunmereWeather {};

Weather::Weather(Field& field) : field_(field) {}
Weather::~Weather() = default;

auto Weather::getSaved() const -> int { return {}; }
void Weather::setWeather(int id) {}
void Weather::apply(int id) {}
void Weather::setNextWeather(int id) {}
void Weather::setCurrentAndNextWeather(int id) {}
void Weather::readyForInit() {}
void Weather::fadingOut() {}
void Weather::fadeEnded() {}
auto Weather::isSuspended() const -> bool { return {}; }
void Weather::update() {}
void Weather::drawBelow(host::Graphics& graphics, float camX, float camY, int w, int h) {}
void Weather::draw(render::Renderer* renderer, host::Graphics& graphics, float camX, float camY, int w, int h) {}
void Weather::invalidate() {}
void Weather::reset() {}

}  // namespace gen3
