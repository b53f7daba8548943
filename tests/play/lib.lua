-- What a scripted run needs of a player: thumbs, eyes and patience.
local play = {}

function play.wait(frames)
  for _ = 1, frames or 1 do coroutine.yield() end
end

function play.say(text) print("play: " .. text) end

-- The next frame as a picture.
function play.shot(game, file)
  game.capturePath = file
  play.wait(2)
end

function play.tap(game, button, frames)
  game.input:sourcePress(button, "driver")
  play.wait(1)
  game.input:sourceRelease(button, "driver")
  play.wait(frames or 3)
end

function play.screen(game)
  local top = game.stack:top()
  if not top then return "nothing" end
  return top == game.overworld and "map" or top.screenId ~= "" and top.screenId or top.name ~= "" and top.name or "box"
end

function play.place(game)
  local map = game.overworld
  if not map or not map.player or not map.map then return "nowhere" end
  return ("%s %d,%d"):format(map.map.id, map.player.cellX, map.player.cellY)
end

-- Until something is so; a button is tapped all the while if one is given. Otherwise an error tells what never came.
function play.await(game, what, test, button, frames)
  for _ = 1, frames or 6000 do
    if test() then return end
    if button then play.tap(game, button, 2) else play.wait(1) end
  end
  error(("never came: %s (%s, %s)"):format(what, play.screen(game), play.place(game)), 2)
end

function play.free(game)
  local map = game.overworld
  return map and map.player and game.stack:top() == map and not map.transitioning and not map.player.moving and not map.runner:isRunning() and
    #map.scriptMoves == 0 and #map.pendingScripts == 0
end

-- Presses through whatever comes, fights too, until the player may walk again.
function play.talk(game)
  local calm = 0
  for _ = 1, 60000 do
    calm = play.free(game) and calm + 1 or 0
    if calm > 3 then return end  -- a script may begin in the next step
    if calm > 0 then play.wait(1) else play.tap(game, play.choice(game), 4) end
  end
  error(("nothing happens any more (%s, %s)"):format(play.screen(game), play.place(game)), 2)
end

-- Lets what is under way come to its end, without a press.
function play.rest(game, frames)
  local calm = 0
  for _ = 1, frames or 600 do
    calm = play.free(game) and calm + 1 or 0
    if calm > 3 then return end
    play.wait(1)
  end
end

-- The button that leads on: in a battle to FIGHT.
function play.choice(game)
  local top = game.stack:top()
  if not top or not top.isBattle or top.menuIndex == 1 then return "a" end
  return top.menuIndex > 2 and "up" or "left"
end

-- "up 3 left 2": cell by cell. Whoever stands in the way is waited for.
function play.walk(game, road)
  for direction, cells in road:gmatch("(%a+)%s*(%d*)") do
    for _ = 1, tonumber(cells) or 1 do
      local before, tries = play.place(game), 0
      while play.place(game) == before and play.screen(game) == "map" do
        tries = tries + 1
        if tries > 300 then error(("no way %s from %s"):format(direction, before), 2) end
        game.input:sourcePress(direction, "driver")
        play.wait(2)
        game.input:sourceRelease(direction, "driver")
        play.await(game, "the end of a step", function()
          local map = game.overworld
          return play.screen(game) ~= "map" or not map.player.moving and not map.transitioning
        end)
      end
    end
  end
end

local SIDES = {up = {0, -1}, down = {0, 1}, left = {-1, 0}, right = {1, 0}}

-- One cell, or against something. False: nothing gave way.
function play.step(game, direction)
  local before = play.place(game)
  for _ = 1, 60 do
    game.input:sourcePress(direction, "driver")
    play.wait(2)
    game.input:sourceRelease(direction, "driver")
    play.await(game, "the end of a step", function()
      local map = game.overworld
      return play.screen(game) ~= "map" or not map.player.moving and not map.transitioning
    end)
    if play.place(game) ~= before or play.screen(game) ~= "map" then return true end
  end
  return false
end

-- The way to a cell that `there` accepts, as directions; nothing when there is none.
local function way(game, there)
  local world = game.overworld
  local map, player = world.map, world.player
  local from, queue, first = {}, {{player.cellX, player.cellY}}, 1
  local key = function(x, y) return x * 1000 + y end
  from[key(player.cellX, player.cellY)] = "start"
  while queue[first] do
    local x, y = queue[first][1], queue[first][2]
    first = first + 1
    if there(x, y) then
      local road = {}
      while from[key(x, y)] ~= "start" do
        local side = from[key(x, y)]
        table.insert(road, 1, side)
        x, y = x - SIDES[side][1], y - SIDES[side][2]
      end
      return road
    end
    for side, by in pairs(SIDES) do
      local nx, ny = x + by[1], y + by[2]
      if not from[key(nx, ny)] and map:inBounds(nx, ny) and map:isWalkableCell(nx, ny) and not world:npcAtCell(nx, ny) and
        (not map:warpAtCell(nx, ny) or there(nx, ny)) then
        from[key(nx, ny)] = side
        queue[#queue + 1] = {nx, ny}
      end
    end
  end
end

-- Walks there; `met` deals with whatever comes between (a battle, somebody who talks).
function play.to(game, what, there, met)
  local start = game.overworld.map.id
  for _ = 1, 400 do
    if not play.free(game) then (met or play.talk)(game) end
    if game.overworld.map.id ~= start then return end
    if there(game.overworld.player.cellX, game.overworld.player.cellY) then return end
    local road = way(game, there)
    if road then play.step(game, road[1]) else play.wait(30) end  -- somebody stands in the way
  end
  error(("no way to %s from %s"):format(what, play.place(game)), 2)
end

-- Onto another map: through a door, or over the edge.
function play.into(game, id, met)
  local world = game.overworld
  if world.map.id == id then return end
  local def = world.map.def
  for side, neighbour in pairs(def.connections or {}) do
    if neighbour.map == id then
      local direction = ({north = "up", south = "down", west = "left", east = "right"})[side]
      local by = SIDES[direction]
      play.to(game, id, function(x, y) return not world.map:inBounds(x + by[1], y + by[2]) end, met)
      for _ = 1, 3 do
        if world.map.id ~= id then play.step(game, direction) end
        if not play.free(game) then (met or play.talk)(game) end
      end
      return
    end
  end
  local doors = {}
  for _, warp in ipairs(def.warps or {}) do
    if warp.destMap == id or warp.destMap == "LAST_MAP" then doors[warp.x * 1000 + warp.y] = true end
  end
  play.to(game, id, function(x, y) return doors[x * 1000 + y] end, met)
  for _, direction in ipairs({"down", "up", "left", "right"}) do  -- a mat lets out whoever walks on
    if world.map.id == id then break end
    play.step(game, direction)
    play.rest(game)
  end
  if not play.free(game) then (met or play.talk)(game) end
  if world.map.id ~= id then error(("no way into %s from %s"):format(id, play.place(game)), 2) end
end

-- Stands before somebody, or something, and speaks.
function play.talkTo(game, name, met)
  local world = game.overworld
  local function beside(x, y)
    local who = world:npcByName(name)
    return who and math.abs(who.cellX - x) + math.abs(who.cellY - y) == 1
  end
  for _ = 1, 20 do
    play.to(game, name, beside, met)
    local who, player = world:npcByName(name), world.player
    if who and beside(player.cellX, player.cellY) then
      for side, by in pairs(SIDES) do
        if player.cellX + by[1] == who.cellX and player.cellY + by[2] == who.cellY and player.facing ~= side then play.tap(game, side, 12) end
      end
      play.tap(game, "a", 4)
      if not play.free(game) then return (met or play.talk)(game) end
    end
  end
  error("nobody answers: " .. name, 2)
end

-- The open start menu: down to a row, and A.
function play.choose(game, row)
  for _ = 1, 20 do
    if game.startMenuIndex == row then return play.tap(game, "a", 20) end
    play.tap(game, "down", 4)
  end
  error("no row " .. row .. " in " .. play.screen(game), 2)
end

-- `settings.lua` in the folder of the run, as a table.
function play.settings()
  local ok, settings = pcall(require, "settings")
  return ok and settings or {speed = 10}
end

-- What two runs of the same road must have in common.
function play.tell(game)
  local save, parts = game.save, {play.place(game)}
  for _, set in ipairs({"flags", "inventory"}) do
    local names = {}
    for name, value in pairs(save[set] or {}) do names[#names + 1] = name .. "=" .. tostring(value) end
    table.sort(names)
    parts[#parts + 1] = table.concat(names, " ")
  end
  parts[#parts + 1] = "money " .. tostring(save.money)
  for i = 1, #save.party do parts[#parts + 1] = save.party[i].species end
  print("end: " .. table.concat(parts, "; "))
end

return play
