-- The invitation and the party: all creatures have 1 HP, and seat 1 has one more of them.
local settings = require "settings"
local FIRST = {
  {1, "NBIAAAAAAAD/////////////AgK7yLv/////AHJaAAA1EgAANCAAADQSAAA0EgAANBIAADQSAAAVEi0ANBIAABc6AAA0EgAANBIAADQSAAA="},
  {7, "NBIAAAAAAAD/////////////AgK7yLv/////AHhaAAAzEgAANCAAADQSAAA0EgAANBIAADQSAAAVEi0ANBIAABc6AAA0EgAANBIAADQSAAA="},
  {25, "NBIAAAAAAAD/////////////AgK7yLv/////AIpaAAAtEgAANCAAADQSAAA0EgAANBIAADQSAAAVEi0ANBIAABc6AAA0EgAANBIAADQSAAA="},
}
local party = {}
for i, one in ipairs(FIRST) do
  if i < 3 or settings.seat == "1" then party[i] = {species = one[1], level = 20, hp = 1, raw = one[2]} end
end
return {join = {relay = settings.relay, invite = settings.invite}, mode = settings.mode, role = settings.seat == "3" and "spectator" or nil, myParty = party}
