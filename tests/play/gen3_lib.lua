-- `lib.lua` for generation 3, where the player's elevation decides which cells are blocked, and some floors carry the player on.
local play = require "lib"

local SIDES = {up = {0, -1}, down = {0, 1}, left = {-1, 0}, right = {1, 0}}
local ORDER = {"up", "down", "left", "right"}  -- fixed, so that two runs take the same path

function play.screen(game)
  local top = game.stack:top()
  if top then return top.screenId end
  return game.phase == "field" and "map" or game.phase
end

function play.place(game)
  return game.session and ("%s %d,%d"):format(game.session.map, game.player.cellX, game.player.cellY) or "nowhere"
end

function play.free(game) return game.phase == "field" and not game.stack:top() and game.ground.free() end

-- Moves to the last or the first row of a menu of four, or from a list of moves without PP to RUN.
local CORNERS = {{"right", "down"}, {"up", "left"}, {"b", "right", "down"}}
function play.corner(game)
  for _, button in ipairs(CORNERS[math.random(#CORNERS)]) do play.tap(game, button, 4) end
end

-- The button that advances whatever is shown; offered names are accepted. If the first move does not end a fight, the last one may, or
-- running.
local turn, fought = 0, 0
function play.choice(game)
  turn = turn + 1
  if not game.ground.fight() then fought = 0 end
  if game.ground.chooses() then fought = fought + 1 end
  if fought > 30 and game.ground.chooses() then play.corner(game) end
  return play.screen(game) == "naming" and turn % 2 == 0 and "start" or "a"
end

-- Applies `settings.lua`: `speed`, `pictures` (the start of their names; without it there are none), and `diorama` (the level of the 3D
-- view).
local told, shots = {}, 0
function play.begin(game)
  told = play.settings()
  game.driverSpeed = told.speed
  play.wait(2)
  if told.diorama then game.mods.exports.voxel_world_gen3.setLevel(told.diorama) end
end

-- Captures this very step: in a faster frame more steps would pass.
function play.shot(game, name)
  shots = shots + 1
  if not told.pictures then return play.wait(2) end
  game.driverSpeed = 1
  game.capturePath = ("%s-%03d-%s.png"):format(told.pictures, shots, name)
  play.wait(2)
  game.driverSpeed = told.speed
end

-- The shortest path to a cell that `there` accepts: cells, each with the `side` that leads to it. Floors that carry the player on are
-- avoided.
function play.road(game, there)
  local at = game.player
  local queue, first, seen = {{x = at.cellX, y = at.cellY, z = at.currentElevation}}, 1, {}
  while queue[first] do
    local cell = queue[first]
    first = first + 1
    if there(cell.x, cell.y) then
      local road = {}
      while cell.before do
        table.insert(road, 1, cell)
        cell = cell.before
      end
      return road
    end
    for _, side in ipairs(ORDER) do
      local x, y, z, carried = game.ground.onward(cell.x, cell.y, cell.z, side)
      local key = x and (y * 1000 + x) * 16 + z
      if x and not seen[key] and (there(x, y) or not carried and not game.ground.warp(x, y)) then
        seen[key] = true
        queue[#queue + 1] = {x = x, y = y, z = z, side = side, before = cell}
      end
    end
  end
end

-- Holds a direction until the player moves or something else happens. False: the way is blocked.
function play.step(game, side)
  local before = play.place(game)
  game.input:sourcePress(side, "driver")
  for _ = 1, 30 do
    play.wait(1)
    if game.player.moving or play.place(game) ~= before or game.phase ~= "field" or game.stack:top() then break end
  end
  game.input:sourceRelease(side, "driver")
  play.await(game, "the end of a step", function() return not game.player.moving end)
  return play.place(game) ~= before
end

function play.to(game, what, there, met)
  local start = game.session.map
  for _ = 1, 400 do
    if not play.free(game) then (met or play.talk)(game) end
    if game.session.map ~= start or there(game.player.cellX, game.player.cellY) then return end
    local road = play.road(game, there)
    if not road then play.wait(30) end  -- a person may stand in the way
    for _, cell in ipairs(road or {}) do
      play.step(game, cell.side)
      if not play.free(game) or game.session.map ~= start or game.player.cellX ~= cell.x or game.player.cellY ~= cell.y then break end
    end
  end
  error(("no way to %s from %s"):format(what, play.place(game)), 2)
end

-- Turns the player to `side`.
function play.face(game, side)
  play.wait(2)  -- a player who still moves would walk on instead
  if game.player.facing ~= side then play.tap(game, side, 1) end
  play.await(game, "a turn to " .. side, function() return game.player.facing == side and play.free(game) end)
end

-- Faces a cell from any free side and presses A. `side`: only in this direction, and also from across a counter.
function play.touch(game, x, y, side)
  local function beside(cx, cy)
    for _, way in ipairs(side and {side} or ORDER) do
      for far = 1, side and 2 or 1 do
        if cx + SIDES[way][1] * far == x and cy + SIDES[way][2] * far == y then return way end
      end
    end
  end
  play.to(game, x .. "," .. y, beside)
  local way = beside(game.player.cellX, game.player.cellY)
  if not way then return end  -- a script has led the player elsewhere
  play.face(game, way)
  play.tap(game, "a")
end

function play.person(game, name)
  for _, who in ipairs(game.ground.people()) do
    if (who.def.scriptKey or ""):match("[^.]*$") == name then return who end
  end
end

-- Talks to a person, found by the name of their script. `side`: as in `touch`.
function play.speak(game, name, side)
  for try = 1, 100 do
    local who = play.person(game, name)
    if not who and try > 1 then return end  -- the talk took place on the way, and the person has left
    who = who or error("nobody here has " .. name .. " to say", 2)
    play.touch(game, who.cellX, who.cellY, side)
    if not play.free(game) then return end
    for _ = 1, try > 5 and math.random(6) or 0 do play.step(game, ORDER[math.random(4)]) end  -- one person hides by the step count: vary it
  end
  error("nobody answers: " .. name, 2)
end

function play.talkTo(game, name, side)
  play.speak(game, name, side)
  play.talk(game)
end

-- Advances until there is a choice, and picks that row.
function play.pick(game, row)
  play.await(game, "a question", function() return game.ground.choice() end, "a", 1000)
  play.await(game, "the row " .. row, function() return game.ground.choice() == row end, "down", 100)
  play.tap(game, "a")
end

-- Goes to a neighbouring map: over the edge, or through any warp that leads there.
function play.into(game, id)
  local from = game.session.map
  local map = game.data.maps[from]
  for _, neighbour in ipairs(map.connections or {}) do
    if neighbour.map == id then
      local side = ({north = "up", south = "down", west = "left", east = "right"})[neighbour.dir]
      local shut = {}
      for _ = 1, 60 do
        play.to(game, id, function(x, y)
          local nx, ny = x + SIDES[side][1], y + SIDES[side][2]
          return (nx < 0 or ny < 0 or nx >= map.width or ny >= map.height) and not shut[y * 1000 + x]
        end)
        shut[game.player.cellY * 1000 + game.player.cellX] = true
        play.step(game, side)
        if game.session.map ~= from then return play.talk(game) end
      end
    end
  end
  local function changed()
    play.wait(2)
    play.rest(game)
    return game.session.map ~= from
  end
  for _ = 1, 20 do
    for _, warp in ipairs(map.warps or {}) do
      if game.ground.warp(warp.x, warp.y) == id then
        local function at(x, y) return function(cx, cy) return cx == x and cy == y end end
        if play.road(game, at(warp.x, warp.y)) then
          for turn = 0, 5 do  -- mats, arrows and stairs need one more step, or must be left and entered again
            play.to(game, id, at(warp.x, warp.y))
            if changed() then return end
            play.step(game, ORDER[turn % 4 + 1])
            if changed() then return end
          end
        else
          for _, side in ipairs(ORDER) do  -- doors and escalators are entered by walking against them
            local x, y = warp.x - SIDES[side][1], warp.y - SIDES[side][2]
            if play.road(game, at(x, y)) then
              play.to(game, id, at(x, y))
              play.step(game, side)
              if changed() then return end
            end
          end
        end
      end
    end
    play.wait(60)  -- a person may stand in the way
    play.talk(game)
  end
  error(("no way into %s from %s"):format(id, play.place(game)), 2)
end

-- Opens the screen `id` from the start menu; false if no row leads there.
function play.menu(game, id)
  for _ = 1, 10 do  -- the menu remembers its row, and its last row closes it
    play.await(game, "the menu", function() return play.screen(game) == "start_menu" end, "start", 200)
    play.tap(game, "a", 2)
    if play.screen(game) == id then return true end
    play.await(game, "the menu", function() return play.screen(game) == "start_menu" or play.free(game) end, "b", 200)
    if play.free(game) then play.tap(game, "start", 2) end
    play.wait(30)  -- the menu fades in, and ignores buttons meanwhile
    play.tap(game, "down", 2)
  end
  return false
end

function play.keep(game)
  if not play.menu(game, "save_menu") then error("nobody may save in " .. play.place(game), 2) end
  play.await(game, "the end of saving", function() return play.screen(game) == "start_menu" end, "a", 400)
  play.await(game, "the map", function() return play.free(game) end, "b", 40)
end

-- Continues the save from the title: CONTINUE is the first row.
function play.continue(game)
  play.await(game, "the map", function()
    if game.session and game.phase == "boot" then error("there is no game to go on with", 3) end
    return play.free(game)
  end, "a", 400)
end

-- Resets to the last save, made in the bedroom, where a timetable leads to any map.
function play.trip(game, place)
  for _, button in ipairs({"a", "b", "start", "select"}) do game.input:sourcePress(button, "driver") end
  play.await(game, "the title", function() return game.phase == "boot" end, nil, 40)
  for _, button in ipairs({"a", "b", "start", "select"}) do game.input:sourceRelease(button, "driver") end
  play.continue(game)
  play.speak(game, "timetable")
  play.pick(game, place)
  play.talk(game)
end

-- Gives the party's first creature this move, by its number, and uses it outside of battle.
function play.move(game, number)
  game.session.party[1].moves[1] = number
  for slot = 2, 4 do game.session.party[1].moves[slot] = nil end
  play.open(game)
end

-- Uses the first field move of the party's first creature.
function play.open(game)
  play.menu(game, "party_menu")
  play.await(game, "what he can do", function() return game.ground.choice() end, "a", 100)
  play.tap(game, "down", 2)
  play.tap(game, "a", 2)
end

-- Waits below a bridge until a person walks over it.
function play.below(game, x, y)
  play.at(game, x, y)
  play.shot(game, "under-the-bridge")
  play.await(game, "somebody above", function() return play.person(game, "crosser").cellY == y end, nil, 20000)
  play.shot(game, "somebody-above")
end

-- Plays at the slot machine and the roulette, and looks at the prizes.
function play.games(game)
  local function home() play.await(game, "the map", function() return play.free(game) end, "b", 400) end
  play.trip(game, "FAIR GAMES")
  play.shot(game, "games")
  for _, machine in ipairs({{2, 2, "slot_machine"}, {5, 2, "roulette"}}) do
    play.touch(game, machine[1], machine[2])
    play.await(game, machine[3], function() return play.screen(game) == machine[3] end, "a", 400)
    for _ = 1, 5 do play.tap(game, "a", 30) end
    play.shot(game, machine[3])
    play.wait(300)
    home()
  end
  play.speak(game, "prizes", "up")
  play.await(game, "the shelf", function() return play.screen(game) == "shop_menu" end, "a", 400)
  for _ = 1, 3 do play.tap(game, "a", 150) end
  play.shot(game, "prizes")
  home()
end

-- Waits until the weather has changed, and captures it.
function play.weather(game, name)
  play.wait(400)
  play.shot(game, "weather-" .. name)
end

-- Holds a direction (`side` may be empty) and takes pictures; `reel` has the frames before each one, and its name: "20 a-door 8
-- an-open-door".
function play.film(game, side, reel)
  if side ~= "" then game.input:sourcePress(side, "driver") end
  for steps, name in reel:gmatch("(%d+) (%S+)") do
    play.wait(tonumber(steps))
    play.shot(game, name)
  end
  if side ~= "" then game.input:sourceRelease(side, "driver") end
end

-- Prints the state that two runs of the same script must share.
function play.tell(game)
  local session, parts = game.session, {play.place(game), "money " .. game.session.money, "steps " .. tostring(game.player.facing)}
  for name, set in pairs({flags = session.flags, vars = session.vars}) do
    local names = {}
    for key, value in pairs(set) do names[#names + 1] = key .. "=" .. tostring(value) end
    table.sort(names)
    parts[#parts + 1] = name .. ": " .. table.concat(names, " ")
  end
  table.sort(parts)
  for _, dez in ipairs(session.party) do parts[#parts + 1] = ("%s %s"):format(dez.species, dez.level) end
  print("end: " .. table.concat(parts, "; "))
end

return play
