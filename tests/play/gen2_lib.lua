-- `lib.lua` for generation 2, where the map is no screen on the stack and tells less about itself.
local play = require "lib"

-- The current map, fixed: `lib.lua` keeps it and asks later whether the player is still there.
local function mapOf(real)
  local ground, map = real.world.map, {}
  function map:inBounds(x, y) return ground:inBounds(x, y) end
  function map:isWalkableCell(x, y) return ground:isWalkableCell(x, y) end
  function map:warpAtCell(x, y) return real.world:warpAt(x, y) end
  return setmetatable(map, {__index = function(_, key) return ground[key] end})
end

-- Wraps the game for `lib.lua`: with an `overworld` that answers questions about cells.
function play.open(real)
  local world = {}
  function world:npcAtCell(x, y)
    for _, who in ipairs(real.world.npcs) do
      if who.cellX == x and who.cellY == y or who.targetX == x and who.targetY == y then return who end
    end
  end
  function world:npcByName(name)
    for _, who in ipairs(real.world.npcs) do
      if who.def.name == name then return who end
    end
  end
  setmetatable(world, {__index = function(_, key)
    if not real.world then return nil end
    if key == "map" then return real.world.map and mapOf(real) end
    return real.world[key]
  end})
  return setmetatable({}, {
    __index = function(_, key) return key == "overworld" and world or real[key] end,
    __newindex = function(_, key, value) real[key] = value end,
  })
end

-- In a fast run a frame is so long that a held direction would repeat.
function play.tap(game, button, frames)
  local speed = game.driverSpeed
  game.driverSpeed = math.min(speed, 10)
  game.input:sourcePress(button, "driver")
  play.wait(1)
  game.input:sourceRelease(button, "driver")
  game.driverSpeed = speed
  play.wait(frames or 3)
end

function play.screen(game)
  local top = game.stack:top()
  if top then return top.screenId ~= "" and top.screenId or top.name ~= "" and top.name or "box" end
  return game.phase == "play" and "map" or game.phase
end

function play.free(game)
  return game.phase == "play" and game.world and game.world:acceptsMenuInput()
end

-- The button that advances whatever is shown: names are accepted, no creature is switched unless one must be, and battles use FIGHT.
local turn = 0
function play.choice(game)
  turn = turn + 1
  local top, screen = game.stack:top(), play.screen(game)
  if screen == "Gen2NamingScreen" then return turn % 2 == 0 and "start" or "a" end
  if screen == "Gen2PartyMenu" then return game.stack.states[1].isBattle and (turn % 2 == 0 and "down" or "a") or "b" end
  if top and top.isBattle and top.phase == "moves" then
    local move = top.battle.player.moves[top.moveIndex]
    return move and move.pp == 0 and "down" or "a"
  end
  if not top or not top.isBattle or top.phase ~= "menu" or top.menuIndex == 1 then return "a" end
  return top.menuIndex > 2 and "up" or "left"
end

-- Goes through a list of maps: "YARD SHOP".
function play.go(game, road)
  for id in road:gmatch("%S+") do play.into(game, id) end
end

-- Opens the start menu and picks a row. `ROWS` are all there once the player has met the mentor.
local ROWS = {"kivdex", "kivvet", "pack", "kivgear", "status", "save", "option", "quit", "exit"}
function play.menu(game, id)
  play.await(game, "the menu", function() return play.screen(game) == "Gen2StartMenu" end, "start", 200)
  play.wait(4)
  play.await(game, id, function() return ROWS[game.save.startMenuRow] == id end, "down", 40)
  play.tap(game, "a", 8)
end

-- Uses an item from the pack; `who`: the party slot, if it asks for one.
local POCKETS = {"ITEM", "BALL", "KEY_ITEM", "TM_HM"}
function play.item(game, item, who)
  play.menu(game, "pack")
  play.await(game, "the pack", function() return play.screen(game) == "Gen2PackMenu" end)
  play.wait(2)
  local pocket, place = game.data.items[item].pocket, 0
  for _, id in ipairs(game.save.bagOrder) do
    if game.data.items[id].pocket == pocket then place = place + 1 end
    if id == item then break end
  end
  for i = 1, 4 do
    if POCKETS[i] == pocket then break end
    play.tap(game, "right", 2)
  end
  for _ = 2, place do play.tap(game, "down", 2) end
  play.tap(game, "a", 4)
  play.tap(game, "a", 4)  -- USE
  if not who then return play.talk(game) end
  play.await(game, "the party", function() return play.screen(game) == "Gen2PartyMenu" end, nil, 200)
  play.wait(2)
  for _ = 2, who do play.tap(game, "down", 2) end
  play.tap(game, "a", 4)
end

local KEPT = {CUT = true, FLY = true, SURF = true, STRENGTH = true, FLASH = true, WATERFALL = true, WHIRLPOOL = true}

-- Teaches a machine's move to party slot `who`. If it knows four, it forgets the first that is not in `KEPT`.
function play.teach(game, machine, who)
  local move = game.data.items[machine].teaches
  play.item(game, machine, who)
  play.await(game, move, function()
    local known = game.save.party[who].moves
    if play.screen(game) == "Gen2MoveDeleter" then
      for _, slot in ipairs(known) do
        if not KEPT[slot.id] then break end
        play.tap(game, "down", 2)
      end
    end
    return play.knows(game.save.party[who], move)
  end, "a", 600)
  play.await(game, "the map", function() return play.free(game) end, "b", 400)
end

function play.keep(game)
  play.menu(game, "save")
  play.await(game, "the end of saving", function() return play.free(game) end, "a", 400)
end

-- Continues the save from the title: CONTINUE is the first row.
function play.continue(game)
  play.await(game, "the title", function() return play.screen(game) == "Gen2TitleState" end, "start")
  play.await(game, "the map", function() return play.free(game) end, "a", 200)
end

-- Prints the state that two runs of the same script must share.
function play.tell(game)
  local save = game.save
  local parts = {play.place(game), "money " .. save.player.money}
  for name, set in pairs({events = game.world.events, bag = save.inventory, badges = save.player.badges or {}}) do
    local names = {}
    for key, value in pairs(set) do names[#names + 1] = key .. "=" .. tostring(value) end
    table.sort(names)
    parts[#parts + 1] = name .. ": " .. table.concat(names, " ")
  end
  table.sort(parts)
  for i = 1, #save.party do parts[#parts + 1] = ("%s %d"):format(save.party[i].species, save.party[i].experience) end
  print("end: " .. table.concat(parts, "; "))
end

return play
