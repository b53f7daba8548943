-- Helpers for scripted runs: they press buttons, wait, walk, talk and use menus.
local play = {}

function play.wait(frames)
  for _ = 1, frames or 1 do coroutine.yield() end
end

function play.say(text) print("play: " .. text) end

-- Captures the next frame.
function play.shot(game, file)
  game.capturePath = file
  play.wait(2)
end

-- Runs with other input, such as touch, replace these two.
function play.press(game, button) game.input:sourcePress(button, "driver") end
function play.release(game, button) game.input:sourceRelease(button, "driver") end

function play.tap(game, button, frames)
  play.press(game, button)
  play.wait(1)
  play.release(game, button)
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

-- Waits until `test` holds, and taps `button` meanwhile, if given. After `frames` tries an error says what never came.
function play.await(game, what, test, button, frames)
  for _ = 1, frames or 6000 do
    if test() then return end
    if button then play.tap(game, type(button) == "function" and button(game) or button, 2) else play.wait(1) end
  end
  error(("never came: %s (%s, %s)"):format(what, play.screen(game), play.place(game)), 2)
end

function play.free(game)
  local map = game.overworld
  return map and map.player and game.stack:top() == map and not map.transitioning and not map.player.moving and
    not map.runner:isRunning() and #map.scriptMoves == 0 and #map.pendingScripts == 0 and not map.emote and not map.engaging
end

-- Advances through texts, menus and fights until the player may walk again.
function play.talk(game)
  local calm, talked, presses = 0, 0, 0
  while presses < 10000 do
    calm = play.free(game) and calm + 1 or 0
    if calm > 3 then return end  -- a script may begin in the next step
    local top = game.stack:top()
    local turn = top and top.isBattle or game.ground and game.ground.chooses()
    presses = game.ground and turn and 0 or presses + 1  -- a fight may take long
    talked = (turn or game.ground and game.ground.fight()) and 0 or talked + 1
    local enough = talked > 400 and talked % 9 > 0 and play.screen(game) ~= "EvolutionScreen"  -- some menus never end by themselves
    if calm > 0 then play.wait(1) else play.tap(game, enough and "b" or play.choice(game), 4) end
  end
  play.shot(game, "stuck.png")
  error(("nothing happens any more (%s, %s)"):format(play.screen(game), play.place(game)), 2)
end

-- Waits, without pressing anything, until the player may walk again.
function play.rest(game, frames)
  local calm = 0
  for _ = 1, frames or 600 do
    calm = play.free(game) and calm + 1 or 0
    if calm > 3 then return end
    play.wait(1)
  end
end

-- The button that advances whatever is shown: names are accepted, no creature is switched, and battles use FIGHT, with the move in
-- `play.slot` if it is set.
local turn, moveSeen, opened = 0, nil, false
function play.choice(game)
  turn = turn + 1
  local top, screen = game.stack:top(), play.screen(game)
  if screen == "NamingScreen" then return turn % 2 == 0 and "start" or "a" end
  if screen == "PartyMenu" then return "b" end
  if not top or not top.isBattle then return "a" end
  if top.menuIndex ~= 1 then return top.menuIndex > 2 and "up" or "left" end
  if not play.slot or top.safari or top.moveIndex == play.slot then return "a" end
  opened = top.moveIndex == moveSeen and not opened  -- DOWN moves it only while the list of moves is open
  moveSeen = top.moveIndex
  return opened and "a" or "down"
end

-- Walks cell by cell: "up 3 left 2". Waits while a person stands in the way.
function play.walk(game, road)
  for direction, cells in road:gmatch("(%a+)%s*(%d*)") do
    for _ = 1, tonumber(cells) or 1 do
      local before, tries = play.place(game), 0
      while play.place(game) == before and play.screen(game) == "map" do
        tries = tries + 1
        if tries > 300 then error(("no way %s from %s"):format(direction, before), 2) end
        play.press(game, direction)
        play.wait(2)
        play.release(game, direction)
        play.await(game, "the end of a step", function()
          local map = game.overworld
          return play.screen(game) ~= "map" or not map.player.moving and not map.transitioning
        end)
      end
    end
  end
end

local SIDES = {up = {0, -1}, down = {0, 1}, left = {-1, 0}, right = {1, 0}}
local ORDER = {"up", "down", "left", "right"}  -- fixed, so that two runs take the same path

-- The first side whose neighbouring cell `passes`.
local function sideOf(x, y, passes)
  for _, side in ipairs(ORDER) do
    if passes(x + SIDES[side][1], y + SIDES[side][2]) then return side end
  end
end

-- Takes one step. False: the way is blocked.
function play.step(game, direction)
  local before = play.place(game)
  for _ = 1, 60 do
    play.press(game, direction)
    play.wait(2)
    play.release(game, direction)
    play.await(game, "the end of a step", function()
      local map = game.overworld
      return play.screen(game) ~= "map" or not map.player.moving and not map.transitioning
    end)
    if play.place(game) ~= before or play.screen(game) ~= "map" then return true end
  end
  return false
end

-- The shortest path to a cell that `there` accepts, as directions; nil if there is none.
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
    for _, side in ipairs(ORDER) do
      local nx, ny = x + SIDES[side][1], y + SIDES[side][2]
      if not from[key(nx, ny)] and map:inBounds(nx, ny) and map:isWalkableCell(nx, ny) and not world:npcAtCell(nx, ny) and
        (not map:warpAtCell(nx, ny) or there(nx, ny)) then
        from[key(nx, ny)] = side
        queue[#queue + 1] = {nx, ny}
      end
    end
  end
end

function play.reaches(game, x, y)
  return way(game, function(cx, cy) return cx == x and cy == y end)
end

-- Walks to a cell that `there` accepts; `met` handles whatever comes between, such as a battle or a talk.
function play.to(game, what, there, met)
  local world = game.overworld
  local start = world.map.id
  for _ = 1, 400 do
    if not play.free(game) then (met or play.talk)(game) end
    if world.map.id ~= start or there(world.player.cellX, world.player.cellY) then return end
    local road = way(game, there)
    if not road then play.wait(30) end  -- a person may stand in the way
    for _, side in ipairs(road or {}) do
      local x, y = world.player.cellX + SIDES[side][1], world.player.cellY + SIDES[side][2]
      play.step(game, side)
      if not play.free(game) or world.map.id ~= start or world.player.cellX ~= x or world.player.cellY ~= y then break end
    end
  end
  error(("no way to %s from %s"):format(what, play.place(game)), 2)
end

function play.at(game, x, y, met)
  play.to(game, x .. "," .. y, function(cx, cy) return cx == x and cy == y end, met)
end

-- Turns to that side and presses A.
function play.use(game, side)
  if not play.free(game) then play.talk(game) end
  if game.overworld.player.facing ~= side then play.tap(game, side, 12) end
  play.tap(game, "a", 8)
  play.talk(game)
end

-- The same with a cell, from whichever side is free.
function play.touch(game, x, y)
  play.to(game, x .. "," .. y, function(cx, cy) return math.abs(cx - x) + math.abs(cy - y) == 1 end)
  local player = game.overworld.player
  play.use(game, sideOf(player.cellX, player.cellY, function(cx, cy) return cx == x and cy == y end))
end

-- Walks straight on until `test` holds, also over water and behind boulders.
function play.onward(game, side, test)
  for _ = 1, 200 do
    if test() then return end
    play.press(game, side)
    play.wait(4)
    play.release(game, side)
    play.talk(game)
  end
  error(("no way %s from %s"):format(side, play.place(game)), 2)
end

local OUT = {north = "up", south = "down", west = "left", east = "right"}

-- What leads to map `id` from here: the cells of its doors, and the direction of the shared edge.
local function exits(game, id)
  local def, outside, doors, edge = game.overworld.map.def, game.save.lastOutdoor, nil, nil
  for _, warp in ipairs(def.warps or {}) do
    if warp.destMap == id or warp.destMap == "LAST_MAP" and (not outside or outside.id == id) then
      doors = doors or {}
      doors[warp.x * 1000 + warp.y] = true
    end
  end
  for side, neighbour in pairs(def.connections or {}) do
    if neighbour.map == id then edge = OUT[side] end
  end
  if not doors and not edge then error(("nothing leads to %s from %s"):format(id, play.place(game)), 3) end
  return doors, edge
end

-- Goes to a neighbouring map, through a door or over the edge.
function play.into(game, id, met)
  local world, shut = game.overworld, {}
  for _ = 1, 40 do
    if not play.free(game) then (met or play.talk)(game) end
    local map, player = world.map, world.player
    if map.id == id then
      if map.def.outdoor and map:warpAtCell(player.cellX, player.cellY) and map:isWalkableCell(player.cellX, player.cellY + 1) then
        play.step(game, "down")  -- out of the door
      end
      return
    end
    local doors, edge = exits(game, id)
    local function outside(x, y) return not map:inBounds(x, y) end
    play.to(game, id, function(x, y)
      if doors then return doors[x * 1000 + y] end
      return outside(x + SIDES[edge][1], y + SIDES[edge][2]) and not shut[x * 1000 + y]
    end, met)
    if world.map.id == map.id then
      local x, y = world.player.cellX, world.player.cellY
      -- Edges and mats need one more step outward; stairs are left and entered again.
      local way = not doors and edge or sideOf(x, y, outside)
      if not (way and play.step(game, way)) then
        shut[x * 1000 + y] = true
        if doors then play.step(game, sideOf(x, y, function(cx, cy) return map:isWalkableCell(cx, cy) end)) end
      end
      play.rest(game)
    end
  end
  error(("no way into %s from %s"):format(id, play.place(game)), 2)
end

-- Stands next to a person or an object, found by name, and presses A.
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
      local side = sideOf(player.cellX, player.cellY, function(x, y) return x == who.cellX and y == who.cellY end)
      if player.facing ~= side then play.tap(game, side, 12) end
      play.tap(game, "a", 4)
      if not play.free(game) then return (met or play.talk)(game) end
    end
  end
  error("nobody answers: " .. name, 2)
end

function play.named(name, parts)
  for _, part in ipairs(parts) do
    if name:find(part, 1, true) then return true end
  end
end

-- Talks to everybody within reach and reads every sign, except those whose names contain one of the `spared` parts.
function play.visit(game, spared)
  local world = game.overworld
  local id = world.map.id
  local function meet(x, y)
    local near = way(game, function(cx, cy) return math.abs(cx - x) + math.abs(cy - y) == 1 end)
    if near then play.touch(game, x, y) end
    if world.map.id ~= id then error(("led away from %s to %s"):format(id, play.place(game))) end
  end
  for _, object in ipairs(world.map.def.objects or {}) do
    local who = world:npcByName(object.name)
    if who and not play.named(object.name, spared) then meet(who.cellX, who.cellY) end
  end
  for _, sign in ipairs(world.map.def.signs or {}) do
    if not play.named(sign.text or "", spared) then meet(sign.x, sign.y) end
  end
end

-- Picks a row of the open start menu.
function play.choose(game, row)
  for _ = 1, 20 do
    if game.startMenuIndex == row then return play.tap(game, "a", 20) end
    play.tap(game, "down", 4)
  end
  error("no row " .. row .. " in " .. play.screen(game), 2)
end

function play.menu(game, row)
  play.await(game, "the menu", function() return play.screen(game) == "StartMenu" end, "start")
  play.choose(game, row)
end

-- Uses an item from the bag; `who`: the party slot, if it asks for one.
function play.item(game, item, who)
  play.menu(game, 3)
  play.await(game, "the bag", function() return play.screen(game) == "BagMenu" end)
  local place
  for i, id in ipairs(game.save.bagOrder) do
    if id == item then place = i end
  end
  if not place then error("no " .. item .. " in the bag", 2) end
  play.await(game, item, function() return game.bagSavedMenuItem == place end, "down", 60)
  play.tap(game, "a", 8)
  play.tap(game, "a", 8)  -- USE
  if not who then return play.talk(game) end
  play.await(game, "the party", function() return play.screen(game) == "PartyMenu" end)
  play.await(game, "the place", function() return game.partyMenuSavedIndex == who end, "down", 60)
  play.tap(game, "a", 8)
end

function play.knows(creature, move)
  for i, slot in ipairs(creature.moves) do
    if slot.id == move then return i end
  end
end

-- Teaches a machine's move to party slot `who`; the first move makes room.
function play.teach(game, machine, move, who)
  play.item(game, machine, who)
  play.await(game, "a new move", function() return play.knows(game.save.party[who], move) end, "a", 400)
  play.await(game, "the map", function() return play.free(game) end, "b", 400)
end

function play.keep(game)
  play.menu(game, 5)  -- SAVE
  play.await(game, "the end of saving", function() return play.screen(game) == "StartMenu" or play.free(game) end, "a")
  play.tap(game, "b", 10)
  play.rest(game)
end

-- `settings.lua` in the run's folder, as a table.
function play.settings()
  local ok, settings = pcall(require, "settings")
  return ok and settings or {speed = 10}
end

-- Prints the state that two runs of the same script must share.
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
