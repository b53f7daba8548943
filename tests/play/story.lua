-- The whole story of generation 1 by buttons, from a new game to the hall of fame. A stage is a list of maps to enter and things to do
-- there, and names what it earns: a save continues with the first stage after those it has earned. The starter gets strong after its first
-- errand; everything else is earned on the way.
local play = require "lib"

local function talk(who) return function(game) play.talkTo(game, who) end end
local function at(x, y) return function(game) play.at(game, x, y) end end
local function use(x, y, side)
  return function(game)
    play.at(game, x, y)
    play.use(game, side)
  end
end
-- The third edition's first creature can't learn CUT. The second one can: a starter, which a person on route 24 gives away.
local function third(game) return game.save.party[1].species == "FOLLOWER" end
local function gift(game)
  if third(game) then play.talkTo(game, "ROUTE24_STARTER_GIVER") end
end
local function keyKeeper(game) play.talkTo(game, third(game) and "GANGHIDEOUTB4F_GANG" or "GANGHIDEOUTB4F_GANG3") end
local function teach(machine, move, who) return function(game) play.teach(game, machine, move, third(game) and who + 1 or who) end end
local function swim(x, y, side)
  return function(game)
    play.at(game, x, y)
    play.use(game, side)
    if not game.overworld.player.surfing then error("nobody swims at " .. play.place(game)) end
    play.onward(game, side, function() return not game.overworld.player.surfing end)
  end
end
local function push(x, y, side, boulder, toX, toY)  -- until the boulder lies there, or has fallen
  return function(game)
    play.at(game, x, y)
    play.use(game, side)
    play.onward(game, side, function()
      local there = game.overworld:npcByName(boulder)
      return not there or there.cellX == toX and there.cellY == toY
    end)
  end
end
local function lift(floor)
  return function(game)
    play.at(game, 4, 2)
    play.tap(game, "up", 12)
    play.await(game, "the floors", function() return game.stack:top().kind == "elevator_floors" end, "a")
    play.await(game, "the floor", function() return game.stack:top().index == floor end, "down")
    play.tap(game, "a", 8)
    play.talk(game)
  end
end

-- Fifteen cans: the second switch lies beside the first.
local function searchCans(game)
  local flags = game.save.flags
  local function search(can) play.touch(game, 1 + can % 5 * 2, 8 + can // 5 * 2) end
  local can = 0
  while not flags.EVENT_2ND_LOCK_OPENED do
    search(can % 15)
    if flags.EVENT_1ST_LOCK_OPENED then
      search(can % 5 < 4 and can % 15 + 1 or can % 15 - 1)
    else
      can = can + 1
    end
  end
end

local function quiz(game)
  for _, cell in ipairs({{15, 8}, {10, 2}, {9, 8}, {9, 14}, {1, 14}, {1, 8}}) do
    play.at(game, cell[1], cell[2])
    play.use(game, "up")  -- yes to everything
  end
end

local function offTheShip(game)
  play.at(game, 9, 7)
  play.onward(game, "down", function() return game.save.flags.EVENT_SHIP_LEFT end)
end

local function hallOfFame(game)
  local credits = false
  play.at(game, 5, 0, function()
    for _ = 1, 20000 do
      credits = credits or play.screen(game) == "HallOfFame"
      if credits and play.screen(game) ~= "HallOfFame" then return end
      play.tap(game, play.choice(game), 4)
    end
    play.shot(game, "stuck.png")
    error("the story does not end at " .. play.place(game))
  end)
end

local function continue(game)
  play.await(game, "the title", function() return play.screen(game) == "TitleState" end, "start")
  play.tap(game, "start", 30)
  play.tap(game, "a", 30)
  play.talk(game)
end

local function again(game)  -- saves, quits to the title, and continues
  local place = play.place(game)
  play.keep(game)
  play.menu(game, 7)  -- QUIT
  play.await(game, "the title", function() return play.screen(game) == "TitleState" end, "a")
  continue(game)
  if play.place(game) ~= place then error(("saved at %s, woke up at %s"):format(place, play.place(game))) end
end

local STAGES = {
  {"the starter grows up", "grown", "ROUTE_1", "TOWN2_CITY", "ROUTE_2", talk "ROUTE2_KITE_BOY", talk "ROUTE2_GARDENER"},
  {"gym 1", "EVENT_BEAT_LEADER1", "FIRST_FOREST", "ROUTE_2_GATE", "TOWN3_CITY", "TOWN3_GYM", talk "TOWN3GYM_LEADER1"},
  {"the cave", "EVENT_GOT_DOME_FOSSIL", "TOWN3_CITY", "ROUTE_3", "MT_CRAG_1F", "MT_CRAG_B2F", talk "MTCRAGB2F_DOME_FOSSIL"},
  {"gym 2", "EVENT_BEAT_LEADER2", "ROUTE_4", "TOWN4_CITY", "TOWN4_GYM", talk "TOWN4GYM_LEADER2"},
  {"the ticket", "EVENT_GOT_SS_TICKET", "TOWN4_CITY", "ROUTE_24", gift, "ROUTE_25", "TINKERS_HOUSE", talk "TINKERSHOUSE_TINKER_KIVVET",
   use(1, 5, "up"), talk "TINKERSHOUSE_TINKER1"},
  {"the burglar", "EVENT_BEAT_TOWN4_GANG_THIEF", "ROUTE_25", "ROUTE_24", "TOWN4_CITY", "TOWN4_BURGLED_HOUSE", at(6, 5), at(30, 7)},
  {"the captain", "EVENT_GOT_HM01", "ROUTE_5", "UNDERGROUND_PATH_ROUTE_5", "UNDERGROUND_PATH", "ROUTE_6", "TOWN5_CITY", "TOWN5_DOCK",
   "SHIP_1F", "SHIP_2F", "SHIP_CAPTAINS_ROOM", talk "SHIPCAPTAINSROOM_CAPTAIN"},
  {"gym 3", "EVENT_BEAT_LT_LEADER3", "SHIP_2F", "SHIP_1F", offTheShip, teach("HM_CUT", "CUT", 1), use(13, 22, "left"), "TOWN5_GYM",
   searchCans, again, talk "TOWN5GYM_LT_LEADER3"},
  {"the hideout", "EVENT_BEAT_GANG_HIDEOUT_BOSS", "TOWN5_CITY", use(11, 22, "right"), "ROUTE_6", "UNDERGROUND_PATH",
   "UNDERGROUND_PATH_ROUTE_5", "ROUTE_5", "TOWN4_CITY", use(32, 20, "right"), "ROUTE_10", "DIM_TUNNEL", "TOWN6_CITY", "ROUTE_8",
   "UNDERGROUND_PATH_WEST", "ROUTE_7", "TOWN7_CITY", "GAME_CORNER", talk "GAMECORNER_GANG", use(9, 5, "up"), "GANG_HIDEOUT_B1F",
   "GANG_HIDEOUT_B2F", "GANG_HIDEOUT_B4F", keyKeeper, keyKeeper, talk "GANGHIDEOUTB4F_LIFT_KEY",
   "GANG_HIDEOUT_B2F", "GANG_HIDEOUT_ELEVATOR", lift(3), "GANG_HIDEOUT_B4F", talk "GANGHIDEOUTB4F_BOSS",
   talk "GANGHIDEOUTB4F_CORP_SCOPE"},
  {"gym 4", "EVENT_BEAT_LEADER4", "GANG_HIDEOUT_ELEVATOR", lift(1), "GANG_HIDEOUT_B1F", "GAME_CORNER", "TOWN7_CITY", "TOWN7_GYM",
   talk "TOWN7GYM_LEADER4"},
  {"the flute", "EVENT_GOT_KIV_FLUTE", "TOWN7_CITY", "TOWN7_MART_1F", "TOWN7_MART_3F", "TOWN7_MART_ROOF", use(1, 2, "up"),
   "TOWN7_MART_3F", "TOWN7_MART_1F", "TOWN7_CITY", "ROUTE_7", "UNDERGROUND_PATH_WEST", "ROUTE_8", "TOWN6_CITY", "KIVVET_TOWER_1F",
   "KIVVET_TOWER_2F", "KIVVET_TOWER_3F", "KIVVET_TOWER_4F", "KIVVET_TOWER_5F", "KIVVET_TOWER_6F", "KIVVET_TOWER_7F",
   talk "KIVVETTOWER7F_MR_CARETAKER", talk "MRCARETAKERSHOUSE_MR_CARETAKER"},
  {"the company", "EVENT_BEAT_CORP_CO_BOSS", "TOWN6_CITY", "ROUTE_8", "ROUTE_8_GATE", "TOWN9_CITY", "CORP_CO_1F", "CORP_CO_2F",
   "CORP_CO_3F", "CORP_CO_4F", "CORP_CO_5F", "CORP_CO_6F", "CORP_CO_7F", talk "CORPCO7F_CORP_WORKER_M1", "CORP_CO_6F", "CORP_CO_5F",
   "CORP_CO_7F", "CORP_CO_11F", at(4, 5)},
  {"gym 6", "EVENT_BEAT_LEADER6", "CORP_CO_7F", "CORP_CO_5F", "CORP_CO_4F", "CORP_CO_3F", "CORP_CO_2F", "CORP_CO_1F", "TOWN9_CITY",
   "TOWN9_GYM", talk "TOWN9GYM_LEADER6"},
  {"gym 5", "EVENT_BEAT_LEADER5", "TOWN9_CITY", "ROUTE_8_GATE", "ROUTE_8", "TOWN6_CITY", "ROUTE_12", at(8, 15),
   function(game) play.item(game, "KIV_FLUTE") end, "ROUTE_15", "TOWN8_CITY", "TOWN8_GYM", talk "TOWN8GYM_LEADER5"},
  {"the safari", "EVENT_GOT_HM04", "TOWN8_CITY", "SAFARI_ZONE_GATE", "SAFARI_ZONE_CENTER", talk "SAFARIZONECENTER_GOLD_TEETH",
   again, "SAFARI_ZONE_SECRET_HOUSE", talk "SAFARIZONESECRETHOUSE_FISHING_GURU", "SAFARI_ZONE_CENTER", "SAFARI_ZONE_GATE", "TOWN8_CITY",
   "WARDENS_HOUSE", talk "WARDENSHOUSE_WARDEN", teach("HM_SURF", "SURF", 2), teach("HM_STRENGTH", "STRENGTH", 1)},
  {"gym 7", "EVENT_BEAT_LEADER7", "TOWN8_CITY", swim(12, 20, "down"), swim(12, 11, "down"), "TOWN10_MANSION_1F", use(2, 6, "up"),
   "TOWN10_MANSION_B1F", talk "TOWN10MANSIONB1F_SECRET_KEY", "TOWN10_MANSION_1F", "TOWN10_ISLAND", "TOWN10_GYM", quiz,
   again, talk "TOWN10GYM_LEADER7"},
  {"gym 8", "EVENT_BEAT_BOSS", "TOWN10_ISLAND", swim(12, 6, "up"), swim(12, 9, "up"), "ROUTE_15", "ROUTE_12", "TOWN6_CITY", "DIM_TUNNEL",
   "ROUTE_10", "TOWN4_CITY", use(34, 20, "left"), use(30, 19, "left"), "ROUTE_4", "MT_CRAG_B2F", "MT_CRAG_1F", "ROUTE_3", "TOWN3_CITY",
   "ROUTE_2_GATE", "FIRST_FOREST", "ROUTE_2", "TOWN2_CITY", "TOWN2_GYM", talk "TOWN2GYM_BOSS"},
  {"the road to the league", "summit", "TOWN2_CITY", "ROUTE_22", "ROUTE_22_GATE", "ROUTE_23", "LEAGUE_ROAD_1F",
   push(13, 13, "right", "LEAGUEROAD1F_BOULDER1", 17, 13), "LEAGUE_ROAD_2F", push(4, 16, "left", "LEAGUEROAD2F_BOULDER1", 1, 16),
   again, "LEAGUE_ROAD_3F", push(6, 5, "left", "LEAGUEROAD3F_BOULDER1", 3, 5), push(19, 15, "right", "LEAGUEROAD3F_BOULDER4", 23, 15),
   function(game) play.onward(game, "right", function() return game.overworld.map.id == "LEAGUE_ROAD_2F" end) end,
   push(22, 16, "left", "LEAGUEROAD2F_BOULDER3", 9, 16), "SUMMIT_PLATEAU", "SUMMIT_PLATEAU_LOBBY"},
  {"the hall of fame", "fame", "ELITE1S_ROOM", talk "ELITE1SROOM_ELITE1", again, "ELITE2S_ROOM", talk "ELITE2SROOM_ELITE2", "ELITE3S_ROOM",
   talk "ELITE3SROOM_ELITE3", "ELITE4S_ROOM", at(5, 1), hallOfFame, use(4, 2, "up"),
   "HOME_HOUSE_1F", "HOME_TOWN", talk "HOMETOWN_MENTOR"},
}

local EARNED = {
  grown = function(game) return game.save.party[1].species ~= "STARTER_GRASS" and game.save.flags.EVENT_BEAT_ROUTE_2_TRAINER_0 end,
  summit = function(game) return game.overworld.map.id == "SUMMIT_PLATEAU_LOBBY" end,
  fame = function(game) return game.save.hallOfFame end,
}
local function earned(game, what)
  if EARNED[what] then return EARNED[what](game) end
  return game.save.flags[what]
end

-- The starter's stats are set, but its moves are not: two fights teach it one that affects ghosts, too, and let it evolve.
local function train(game)
  local starter = game.save.party[1]
  play.slot = play.knows(starter, "VINE_WHIP") or play.knows(starter, "PECK")
  if not play.slot then
    starter.level, starter.exp = 6, 235
  elseif starter.species == "STARTER_GRASS" then
    starter.level, starter.exp = 60, 222500
  else
    starter.level, starter.exp = 100, 1059860
  end
  for stat, value in pairs({hp = 700, attack = 700, defense = 700, speed = 700, special = 700}) do starter.stats[stat] = value end
  starter.hp, starter.status = 700, nil
  for _, slot in ipairs(starter.moves) do slot.pp = 60 end
end

-- People and things of the story, which are left to their stage.
local SPARED = {"CARETAKER", "CAPTAIN", "LEADER", "ELITE", "FOSSIL", "SAILOR", "MENTOR", "BOULDER", "BOSS", "SLEEPER", "GUARD", "TINKER",
                "LIFT_KEY", "WORKER_M1", "_GANG3", "SCOPE", "RIVAL", "GAMECORNER_GANG", "GOLD_TEETH", "SECRET_KEY", "GURU", "WARDEN",
                "SAFARI_ZONE_WORKER", "ELEVATOR", "GYM_CAN"}
local HOUSES = {"MART", "KIVCENTER", "HOUSE", "MUSEUM", "DINER", "CLUB", "SHOP", "DOJO", "_LAB", "GATE_2F", "DAYCARE", "PRIZE",
                "POWER_PLANT", "TOWN7_MANSION"}
local NOT_YET = {"BURGLED", "TINKER", "CARETAKER", "ELEVATOR", "WARDEN", "KIVCENTER_2F"}

-- Talks to everybody on this map, then in its houses: no talk may hang.
local function lookAround(game, visited)
  local id = game.overworld.map.id
  if visited[id] then return end
  visited[id] = true
  for _, item in ipairs(game.save.bagOrder) do
    if play.named(item, {"TM_", "NUGGET", "POTION"}) then game.save.inventory[item] = nil end  -- the bag is small
  end
  train(game)
  play.visit(game, SPARED)
  for _, warp in ipairs(game.overworld.map.def.warps or {}) do
    local house = warp.destMap
    if play.named(house, HOUSES) and not play.named(house, NOT_YET) and not visited[house] and play.reaches(game, warp.x, warp.y) then
      play.into(game, house)
      lookAround(game, visited)
      play.into(game, id)
    end
  end
end

local function run(game, number, visited)
  local stage = STAGES[number]
  play.say(("%2d, %s, from %s"):format(number, stage[1], play.place(game)))
  for i = 3, #stage do
    train(game)
    if type(stage[i]) == "string" then
      play.into(game, stage[i])
      if visited and number > 1 and game.overworld.map.id == stage[i] then lookAround(game, visited) end
    else
      stage[i](game)
    end
  end
  if not earned(game, stage[2]) then error(("%s: nothing was earned (%s)"):format(stage[1], play.place(game))) end
  again(game)
end

return function(game, host)
  local told = play.settings()
  game.driverSpeed = told.speed
  if told.again then
    continue(game)
  else
    require(told.opening or "opening")(game, host)
    game.driverSpeed = told.speed
    play.await(game, "the map", function() return play.free(game) end, "b")
    play.into(game, "HOME_TOWN")
  end

  local done, visited = #STAGES, {}
  while done > 0 and not earned(game, STAGES[done][2]) do done = done - 1 end
  for number = done + 1, told.last or #STAGES do run(game, number, told.curious and visited) end
  play.say("the end, at " .. play.place(game))
  play.tell(game)
end
