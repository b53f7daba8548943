/*
 * Translates the trigger number of a cell into a weather and sets it through the field's weather
 * service.
 */
#include "gen3/field/coord_weather.hpp"

#include "gen3/field/field.hpp"
#include "gen3/field/weather.hpp"

namespace gen3 {

bool CoordWeather::run(int trigger) {
  // From 7 on triggers and weathers are numbered differently.
  static constexpr struct {
    int trigger;
    Weather::Id weather;
  } BY_TRIGGER[] = {{1, Weather::SUNNY_CLOUDS},      {2, Weather::SUNNY},          {3, Weather::RAIN},         {4, Weather::SNOW},
                    {5, Weather::RAIN_THUNDERSTORM}, {6, Weather::FOG_HORIZONTAL}, {7, Weather::FOG_DIAGONAL}, {8, Weather::VOLCANIC_ASH},
                    {9, Weather::SANDSTORM},         {10, Weather::SHADE},         {11, Weather::DROUGHT},     {20, Weather::ROUTE_CYCLE_A},
                    {21, Weather::ROUTE_CYCLE_B}};
  for (const auto& row : BY_TRIGGER)
    if (row.trigger == trigger) {
      field_.weatherService->setWeather(row.weather);
      return true;
    }
  // Numbers missing from the table, such as 12 to 19, leave the weather as it is, and the caller
  // learns that nothing was done.
  return false;
}

}  // namespace gen3
