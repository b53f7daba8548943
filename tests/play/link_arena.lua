-- The invitation and the party.
local settings = require "settings"
local party = settings.edition == "ostrel" and {"DEZ_018", "DEZ_018"} or settings.seat == "1" and {"STARTER_FIRE", "STARTER_GRASS"} or {"STARTER_WATER", "STARTER_FIRE"}
local packed = {}
for i, species in ipairs(party) do
  packed[i] = {species = species, level = 1, exp = 1, hp = 10, dvs = {9, 8, 8, 8}, statExp = {0, 0, 0, 0, 0}, happiness = 70, moves = {{"TACKLE", 35, 0}}}
end
return {join = {relay = settings.relay, invite = settings.invite}, mode = "single", myParty = packed}
