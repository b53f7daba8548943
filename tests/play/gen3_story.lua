-- A whole journey by buttons, from the notice to the credits: everybody who wants to fight is fought, a hurt party is healed, and a weak
-- one trains in the grass.
local play = require "gen3_thumb"
local TONIC, GOOD_TONIC, FINE_TONIC, BALL, SHEARS, CUT, CASE, TEA, FIRST_MACHINE = 13, 22, 21, 4, 339, 15, 364, 24, 289

local function log(game, what)
  local party = {}
  for _, dez in ipairs(game.session.party) do party[#party + 1] = ("%s/%d:%d/%d"):format(dez.name, dez.level, dez.hp, dez.maxHp) end
  play.shot(game, (what:gsub("%W", "-")))
  play.say(("%-14s %s  money %d  %s"):format(what, play.place(game), game.session.money, table.concat(party, " ")))
end

-- Stops of the bus and the ferry: the map, whose script takes the player along, and the stop's name in the menu.
local LINES = {
  {"BK_HOME_TOWN", "driver", "NOOKTON"},
  {"BK_ISLANDCHAIN_VALLEY", "ferry", "THE ISLANDS"},
  {"BK_PUZZLE_ISLAND_EXTERIOR", "ferry", "TRIANGLE ISLE"},
  {"BK_TERMINUS", "ferry", "THE LEAGUE"},
  {"TN_HOME_TOWN", "ferry", "FAIRWEATHER"},
  {"TN_ASHFIELD", "ferry", "CINDER HOLM"},
  {"TN_CYCLING_ROAD", "ferry", "THE LONG ROAD"},
  {"TN_SOUND", "ferry", "THE SOUND"},
  {"TN_CRATER_CITY", "ferry", "KETTLE CRATER"},
  {"TN_RARE_FISHING_ROUTE", "ferry", "THUNDER RIVER"},
  {"TN_HIDE_AND_SEEK_ISLAND_INTERIOR", "ferry", "PEEKABOO ISLE"},
  {"TN_FROST_HOLM", "ferry", "FROST HOLM"},
  {"TN_WIND_ISLE", "ferry", "THE FOUR WINDS"},
}

local function ride(game, who, where)
  local from = game.session.map
  play.speak(game, who)
  play.pick(game, where)
  play.await(game, where, function() return game.session.map ~= from end, nil, 2000)
  play.talk(game)
end

-- All maps that can be reached on foot, each with the previous one on the way.
local function around(game, here)
  if not game.data.maps[here] then return {} end
  local queue, first, before = {here}, 1, {[here] = here}
  while queue[first] do
    local map = game.data.maps[queue[first]]
    local function lead(to)
      if to and game.data.maps[to] and not before[to] then
        before[to] = queue[first]
        queue[#queue + 1] = to
      end
    end
    for _, next in ipairs(map.connections or {}) do lead(next.map) end
    for _, warp in ipairs(map.warps or {}) do lead(warp.destMap) end
    first = first + 1
  end
  return before
end

-- The cycling road is one map in two parts, with the guard's house between them.
local ROAD, GATE, HOUSE = "TN_CYCLING_ROAD", "TN_CYCLING_ROAD_NORTH_ENTRANCE", {up = 1, down = 7}
local function through(game, side)
  play.into(game, GATE)
  play.talk(game)
  play.at(game, 5, HOUSE[side])
  play.await(game, "the road", function() return game.session.map == ROAD end, side, 100)
  play.talk(game)
end

-- Goes to a map, however far. After a defeat on the way the party trains before it sets off again.
local train, strongest
local function go(game, id)
  for _ = 1, 40 do
    local here = game.session.map
    if here == id then return end
    local before = around(game, here)
    local next, line = before[id] and id, nil
    if not next then  -- only the bus or the ferry leads there
      local near, far
      for _, stop in ipairs(LINES) do
        if before[stop[1]] then near = near or stop else far = far or around(game, stop[1])[id] and stop end
      end
      if not near or not far then error("no road to " .. id .. " from " .. here) end
      if near[1] == here then line = {near[2], far[3]} else next = near[1] end
    end
    while not line and before[next] ~= here do next = before[next] end
    game.session.battleOutcome = 0
    local came, why = pcall(function()
      if here == ROAD and game.player.cellY > 14 and id ~= GATE then through(game, "up") end
      if line then return ride(game, line[1], line[2]) end
      play.into(game, next)
      play.talk(game)
    end)
    if game.session.battleOutcome == 2 then
      log(game, "LOST on the way")
      train(game, strongest(game).level + 1)
    elseif not came and game.session.map == here then
      error(why, 0)
    end
  end
end

local healer  -- {map, who, side}
local function heal(game)
  local back = game.session.map
  go(game, healer[1])
  play.talkTo(game, healer[2], healer[3])
  log(game, "healed")
  go(game, back)
end

-- Moves that slot's creature to the front of the party.
local function lineUp(game, slot)
  if slot == 1 then return end
  play.talk(game)  -- the last step may have started a wild battle
  play.menu(game, "party_menu")
  local presses = 0
  local function point(at)
    play.wait(10)
    for _ = 1, 60 do
      if game.ground.cursor() == at then return play.tap(game, "a", 6) end
      presses = presses + 1
      play.tap(game, presses % 2 == 0 and "right" or "down", 3)
    end
    error("nobody at " .. at)
  end
  point(slot)
  play.pick(game, "ORDER")
  point(1)
  play.await(game, "the map", function() return play.free(game) end, "b", 600)
end

-- The strongest three take turns: the weakest of them leads that is healthy and not far behind.
local function rotate(game)
  local team = {}
  for slot, dez in ipairs(game.session.party) do team[#team + 1] = {slot = slot, dez = dez} end
  table.sort(team, function(a, b) return a.dez.level > b.dez.level end)
  local next
  for i = 1, math.min(3, #team) do
    local one = team[i]
    if one.dez.hp * 2 > one.dez.maxHp and one.dez.level * 5 >= team[1].dez.level * 4 then next = one end
  end
  if next then lineUp(game, next.slot) end
end

-- The strongest has less than half of its HP, or a move without PP.
local function tired(game)
  local best, mean = 0, 0
  for _, dez in ipairs(game.session.party) do
    local share = dez.hp / dez.maxHp
    for slot = 1, 4 do
      if dez.moves[slot] and dez.moves[slot] ~= 0 and dez.pp[slot] == 0 then share = 0 end
    end
    if dez.level > best then best, mean = dez.level, share end
  end
  return mean < 0.5
end

function strongest(game, place)
  local team = {}
  for slot, dez in ipairs(game.session.party) do team[#team + 1] = {slot = slot, level = dez.level} end
  table.sort(team, function(a, b) return a.level > b.level or a.level == b.level and a.slot < b.slot end)
  return team[math.min(place or 1, #team)]
end

-- The starter's slot; all three starters can learn CUT.
local function first(game)
  for slot, dez in ipairs(game.session.party) do
    if dez.species <= 6 then return slot end
  end
end

-- Fights in the grass until the strongest creature has this level, or the one at `place` in order of strength.
local grass
function train(game, level, place)
  local map, x, y = table.unpack(grass)
  if strongest(game, place).level + 8 < level then return end  -- too weak for it: it would only get hurt
  for _ = 1, 20 do
    if strongest(game, place).level >= level then break end
    go(game, map)
    lineUp(game, strongest(game, place).slot)
    play.at(game, x, y)
    for _ = 1, 60 do
      if not play.free(game) then play.talk(game) end
      if game.session.map ~= map or tired(game) or game.session.party[1].hp == 0 or strongest(game, place).level >= level then break end
      play.step(game, game.player.cellX > x and "left" or "right")
    end
    if tired(game) or game.session.party[1].hp == 0 then heal(game) end
  end
  log(game, "trained")
end

-- Catches one of these species.
local function catch(game, map, x, y, species)
  local before = #game.session.party
  for _, number in ipairs(species) do play.wanted[number] = true end
  for _ = 1, 12 do
    go(game, map)
    play.at(game, x, y)
    for _ = 1, 40 do
      if not play.free(game) then play.talk(game) end
      if game.session.map ~= map or tired(game) or #game.session.party > before or play.has(game, BALL) == 0 then break end
      play.step(game, game.player.cellX > x and "left" or "right")
    end
    if #game.session.party > before or play.has(game, BALL) == 0 then break end
    if tired(game) then heal(game) end
  end
  play.wanted = {}
  log(game, #game.session.party > before and "caught" or "NOT caught")
end

-- Talks to a person, who may want to fight. A hurt party is healed before; after a defeat it trains and tries again.
local function meet(game, map, who, side)
  for _ = 1, 12 do
    if tired(game) then heal(game) end
    rotate(game)
    game.session.battleOutcome = 0
    local met, why = pcall(function()
      if type(map) == "function" then map() else go(game, map) end
      if tired(game) and type(map) ~= "function" then heal(game) end
      play.speak(game, who, side)
      play.talk(game)
    end)
    if game.session.battleOutcome ~= 2 then
      if not met then error(why, 0) end
      return log(game, who)
    end
    log(game, "LOST to " .. who)
    heal(game)
    train(game, strongest(game).level + 1)
  end
  error("nobody gets past " .. who)
end

-- Buys at the map's counter; `wares`: items, and how many of each.
local function buy(game, map, wares)
  go(game, map)
  play.speak(game, "clerk", "left")
  play.await(game, "the shelf", function() return play.screen(game) == "shop_menu" end, "a", 400)
  play.await(game, "BUY", function() return game.ground.choice() end, nil, 200)
  play.tap(game, "a")
  for _, ware in ipairs(wares) do
    play.await(game, "a ware", function() return game.ground.cursor() == ware[1] end, "down", 200)
    local before = play.has(game, ware[1])
    play.tap(game, "a", 6)
    for _ = 2, ware[2] do play.tap(game, "up", 2) end
    for _ = 1, 60 do  -- ends without a sale if the money is short
      if play.has(game, ware[1]) > before then break end
      play.tap(game, "a", 2)
    end
    play.wait(10)  -- "Here you are" opens over the list
    play.await(game, "the list", function() return game.ground.cursor() end, "b", 200)
  end
  play.await(game, "the map", function() return play.free(game) end, "b", 400)
  log(game, "bought")
end

-- Uses an item from the bag on a party slot, until `done` holds.
local function use(game, item, slot, done)
  if not play.menu(game, "bag_menu") then error("there is no bag") end
  local presses = 0
  local function point(at)
    for _ = 1, 300 do
      if game.ground.cursor() == at then return end
      presses = presses + 1
      play.tap(game, presses % 9 == 0 and "right" or "down", 3)
    end
    error("nothing points at " .. at)
  end
  if item >= FIRST_MACHINE and play.has(game, CASE) > 0 then
    point(CASE)
    play.await(game, "the case", function() return play.screen(game) == "tm_case" end, "a", 400)
    play.wait(30)
  end
  point(item)
  play.await(game, "somebody", function() return play.screen(game) == "party_menu" end, "a", 400)
  play.wait(30)
  point(slot)
  play.await(game, "its work", done, "a", 600)
  play.await(game, "the map", function() return play.free(game) end, "b", 600)
end

-- Teaches a machine's move to the first creature that can learn it.
local function teach(game, machine, move)
  for slot, dez in ipairs(game.session.party) do
    local function knows()
      for _, one in pairs(dez.moves) do
        if one == move then return true end
      end
    end
    if pcall(use, game, machine, slot, knows) then return log(game, "taught") end
    play.await(game, "the map", function() return play.free(game) end, "b", 600)
  end
  error("nobody learns " .. move)
end

-- Heals with items, where no healer is in reach.
local function mend(game)
  for slot, dez in ipairs(game.session.party) do
    while dez.hp < dez.maxHp * 0.6 and dez.level > 14 do
      local item = dez.hp == 0 and TEA or FINE_TONIC
      if play.has(game, item) == 0 then break end
      local before = dez.hp
      use(game, item, slot, function() return dez.hp > before end)
    end
  end
end

-- Fights the sparring partner once; he has a trainer for each effect of a move.
local function spar(game, map, kind)
  go(game, map)
  play.speak(game, "sparring")
  play.pick(game, kind)
  play.await(game, "his tricks", function() return game.ground.choice() end, nil, 100)
  play.wait(20)
  play.tap(game, "a")
  play.await(game, "another trick", function() return game.ground.choice() and not game.ground.fight() end, play.choice, 20000)
  play.await(game, "the map", function() return play.free(game) end, "b", 400)
  log(game, "sparred")
end

local function begin(game)
  play.tap(game, "a")
  play.tap(game, "start", 10)
  play.tap(game, "a", 10)
  play.pick(game, "GIRL")
  play.talk(game)
  log(game, "begins")
end

-- All rooms of the league in one go. After a defeat the party trains and begins again.
local function league(game, hall, rooms, name)
  for _ = 1, 12 do
    buy(game, hall, {{FINE_TONIC, 6}, {TEA, 3}})
    heal(game)
    lineUp(game, strongest(game).slot)
    for i, room in ipairs(rooms) do
      game.session.battleOutcome = 0
      local met, why = pcall(function()
        mend(game)
        play.into(game, name:format(room))
        play.speak(game, i == #rooms and "champion" or "master")
        play.await(game, "the end", function() return game.phase == "boot" or play.free(game) end, play.choice, 20000)
      end)
      if game.phase == "boot" then return end
      if game.session.battleOutcome == 2 then break end
      if not met then error(why, 0) end
      log(game, room)
    end
    log(game, "LOST in there")
    train(game, strongest(game).level + 1)
  end
  error("nobody gets through the league")
end

-- The parts of each story; each one continues the save of the one before.
local PARTS = {brakken = {}, torvane = {}}

PARTS.brakken[1] = function(game)
  begin(game)
  healer = {"BK_PLAYERS_HOUSE_1F", "mother"}
  meet(game, "BK_PLAYERS_HOUSE_1F", "mother")
  go(game, "BK_MENTORS_LAB")
  play.speak(game, "rival")
  play.pick(game, play.settings().starter or "THISTOLIN")
  play.talk(game)
  log(game, "first fight")
  grass = {"BK_ROUTE_1", 4, 7}
  catch(game, "BK_ROUTE_1", 4, 7, {7, 15, 11})
  train(game, 7)
  go(game, "BK_SECOND_TOWN")
  healer = {"BK_SECOND_TOWN_KIVVET_CENTER_1F", "nurse", "up"}
  heal(game)
  spar(game, "BK_SECOND_TOWN_KIVVET_CENTER_1F", "BUG")
  buy(game, "BK_SECOND_TOWN_MART", {{BALL, 6}, {TONIC, 4}})
  catch(game, "BK_ROUTE_1", 4, 7, {7, 15})
  meet(game, "BK_SECOND_TOWN", "old_man")
  for _, who in ipairs({"anne", "gardener"}) do meet(game, "BK_MEADOW", who) end
  meet(game, "BK_BAY", "hugh")
  meet(game, "BK_BAY", "ivy")
  catch(game, "BK_BAY", 18, 15, {72, 15, 55})
  grass = {"BK_BAY", 18, 15}
  train(game, 10, 2)
  meet(game, "BK_CRAG_1F", "dot")
  meet(game, "BK_CRAG_B1F", "bell")
  meet(game, "BK_CRAG_B1F", "miner")
  meet(game, "BK_CRAG_1F", "leader")
  buy(game, "BK_SECOND_TOWN_MART", {{BALL, 5}, {GOOD_TONIC, 3}})
  meet(game, "BK_BAY", "fisher")
  meet(game, "BK_HOME_TOWN", "kid")
  meet(game, "BK_HOME_TOWN", "driver")
end

PARTS.brakken[2] = function(game)
  grass = {"BK_ISLANDCHAIN_VALLEY", 8, 9}
  healer = {"BK_ISLANDCHAIN_VALLEY", "cook"}
  for _, who in ipairs({"opal", "sandy", "reed"}) do meet(game, "BK_ISLANDCHAIN_VALLEY", who) end
  heal(game)
  catch(game, "BK_ISLANDCHAIN_VALLEY", 8, 9, {123, 127, 12, 70, 147})
  train(game, 18, 2)
  lineUp(game, first(game))
  teach(game, SHEARS, CUT)
  play.at(game, 24, 25)
  play.face(game, "up")
  play.open(game, CUT)
  play.talk(game)
  meet(game, "BK_ISLANDCHAIN_VALLEY_DEN", "hermit")
  heal(game)
  for _, who in ipairs({"ambrose", "brine", "scholar"}) do meet(game, "BK_PUZZLE_ISLAND_EXTERIOR", who) end
end

PARTS.brakken[3] = function(game)
  grass = {"BK_ISLANDCHAIN_VALLEY", 8, 9}
  healer = {"BK_ISLANDCHAIN_VALLEY", "cook"}
  for _, who in ipairs({"skye", "peat", "rival"}) do meet(game, "BK_TERMINUS", who) end
  catch(game, "BK_ISLANDCHAIN_VALLEY", 8, 9, {123, 127, 12, 70, 147})
  train(game, 23, 2)
  train(game, 24)
  healer = {"BK_KIVVET_LEAGUE_HALL", "nurse", "up"}
  league(game, "BK_KIVVET_LEAGUE_HALL", {"ELITE1S", "ELITE2S", "ELITE3S", "ELITE4S", "CHAMPIONS"}, "BK_KIVVET_LEAGUE_%s_ROOM")
end

PARTS.torvane[1] = function(game)
  begin(game)
  healer = {"TN_HOME_HOUSE_1F", "mother"}
  go(game, "TN_WEATHER_HOUSE")
  play.speak(game, "keeper")
  play.pick(game, play.settings().starter or "EMBRUIN")
  play.talk(game)
  log(game, "first fights")
  grass = {"TN_MEADOW", 16, 4}
  catch(game, "TN_MEADOW", 16, 4, {7, 15, 11})
  for _, who in ipairs({"boy", "anne", "shepherd"}) do meet(game, "TN_MEADOW", who) end
  buy(game, "TN_HOME_TOWN_MART", {{BALL, 6}, {TONIC, 4}})
  heal(game)
  healer = {"TN_ASHFIELD_BAKERY", "guest"}
  for _, who in ipairs({"ash", "sweep"}) do meet(game, "TN_ASHFIELD", who) end
  meet(game, "TN_ASHFIELD_BAKERY", "baker")
  grass = {"TN_ASHFIELD", 26, 8}
  catch(game, "TN_ASHFIELD", 26, 8, {62, 32, 64, 301, 58})
  train(game, 12, 2)
  healer = {"TN_HOME_HOUSE_1F", "mother"}
  meet(game, "TN_CYCLING_ROAD_NORTH_ENTRANCE", "smith")
  local function road()
    if game.session.map ~= ROAD or game.player.cellY < 14 then
      go(game, ROAD)
      through(game, "down")
    end
  end
  meet(game, road, "racer")
  meet(game, road, "mender")
  meet(game, function()  -- the referee fights only after a ride against the clock
    go(game, GATE)
    play.talkTo(game, "guard")
    road()
    play.at(game, 10, 56)
    play.talk(game)
  end, "referee")
  play.talkTo(game, "mender")
  healer = {"TN_LIGHTHOUSE", "wife"}
  for _, who in ipairs({"milo", "gale", "keeper"}) do meet(game, "TN_SOUND", who) end
end

PARTS.torvane[2] = function(game)
  grass = {"TN_ASHFIELD", 26, 8}
  buy(game, "TN_HOME_TOWN_MART", {{BALL, 5}, {GOOD_TONIC, 3}})
  healer = {"TN_HOME_HOUSE_1F", "mother"}
  heal(game)
  healer = {"TN_CRATER_CITY_KIVVET_CENTER_1F", "nurse", "up"}
  spar(game, "TN_CRATER_CITY_KIVVET_CENTER_1F", "FIRE")
  for _, who in ipairs({"basil", "gentleman"}) do meet(game, "TN_CRATER_CITY", who) end
  meet(game, "TN_CRATER_CITY_HALL", "mayor")
  for _, who in ipairs({"moe", "angler"}) do meet(game, "TN_RARE_FISHING_ROUTE", who) end
  for _, who in ipairs({"nora", "hider"}) do meet(game, "TN_HIDE_AND_SEEK_ISLAND_INTERIOR", who) end
  grass = {"TN_HIDE_AND_SEEK_ISLAND_INTERIOR", 8, 12}  -- only now: walking about there drives the hiding person away
  catch(game, "TN_HIDE_AND_SEEK_ISLAND_INTERIOR", 8, 12, {104, 16, 63, 385, 201})
  train(game, 20, 2)
  meet(game, "TN_HIDE_AND_SEEK_ISLAND_INTERIOR", "girl")
  meet(game, "TN_FROST_HOLM", "elsie")
  meet(game, "TN_FROST_HOLM_HOUSE", "grandfather")
  meet(game, "TN_FROST_HOLM", "builder")
  meet(game, "TN_WEATHER_HOUSE", "keeper")
end

PARTS.torvane[3] = function(game)
  grass = {"TN_HIDE_AND_SEEK_ISLAND_INTERIOR", 8, 12}
  healer = {"TN_WIND_HOUSE", "nurse", "up"}
  train(game, 23, 2)
  league(game, "TN_WIND_HOUSE", {"NORTH", "EAST", "SOUTH", "WEST", "STILL"}, "TN_%s_ROOM")
end

return function(game)
  play.begin(game)
  local told = play.settings()
  if told.part > 1 then play.continue(game) end
  PARTS[told.story][told.part](game)
  if game.phase ~= "boot" then play.keep(game) else play.continue(game) end
  play.tell(game)
end
