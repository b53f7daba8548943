-- From the first save to the eighth cog, by buttons alone: a second creature is caught, and eight leaders are beaten. Only the first
-- creature's strength is set by the script: raising it would take days.
local play = require "gen2_lib"

local function strengthen(game)
  local first = game.save.party[1]
  first.level = 100
  first.moves[1].id = "BUBBLEBEAM"
end

local function open(game, id, button)
  play.await(game, id, function() return play.screen(game) == id end, button)
  play.wait(2)
end

-- Buys ten of the shop's first ware.
local function buyTen(game)
  play.at(game, 2, 5)
  play.tap(game, "left", 12)
  open(game, "Menu", "a")
  open(game, "Gen2Shelf", "a")
  open(game, "Gen2Quantity", "a")
  play.tap(game, "right", 2)
  play.tap(game, "down", 2)
  local money = game.save.player.money
  open(game, "TextBox", "a")
  open(game, "Gen2Shelf", "a")
  if game.save.player.money ~= money - 2000 then error("ten cost " .. money - game.save.player.money) end
  play.await(game, "the map", function() return play.free(game) end, "b")
end

local PACK, RUN = 3, 4  -- rows of the battle menu
local function command(game, row)
  local battle = game.stack:top()
  if battle.menuIndex % 2 ~= row % 2 then play.tap(game, "right", 2) end
  if battle.menuIndex ~= row then play.tap(game, "down", 2) end
  play.tap(game, "a", 8)
end

-- Walks in the grass until the species is caught; runs from all others.
local function catch(game, species)
  local function has()
    for _, one in ipairs(game.save.party) do
      if one.species == species then return true end
    end
  end
  local function met()
    local thrown = 0
    play.await(game, "the end of a fight", function()
      local top, screen = game.stack:top(), play.screen(game)
      if screen == "map" then return play.free(game) end
      if screen == "Gen2PackMenu" then
        if game.save.inventory.KIV_BALL == nil then error("no balls are left") end
        thrown = thrown + 1
        play.tap(game, "right", 8)
        play.tap(game, "a", 8)
      elseif top.isBattle and top.phase == "menu" then
        command(game, thrown < 4 and top.battle.enemy.species == species and PACK or RUN)
      else
        play.tap(game, screen == "ChoiceBox" and "b" or "a", 2)
      end
    end)
  end
  for _ = 1, 60 do
    for _, x in ipairs({18, 14}) do
      if has() then return end
      play.at(game, x, 8, met)
    end
  end
  error("nobody was caught")
end

local MACHINES = {{"HM_FLASH", 2}, {"HM_CUT", 2}, {"HM_STRENGTH", 2}, {"HM_SURF", 1}, {"HM_FLY", 2}, {}, {"HM_WHIRLPOOL", 1}, {"HM_WATERFALL", 1}}

local function rested(game)
  if game.world.map.id ~= "CENTRE" then play.go(game, "CENTRE") end
  play.at(game, 4, 3)
  play.use(game, "up")
end

local function earnCogs(game)
  for i, machine in ipairs(MACHINES) do
    for _ = 1, 3 do  -- a fight may be lost
      rested(game)
      play.go(game, "YARD HALL")
      play.talkTo(game, "HALL_LEADER_" .. i)
      if game.save.player.badges["R2_BADGE_" .. i] then break end
    end
    if not game.save.player.badges["R2_BADGE_" .. i] then error("no badge from leader " .. i) end
    play.go(game, "YARD")
    if machine[1] then play.teach(game, table.unpack(machine)) end
    play.say("cog " .. i)
  end
end

return function(real)
  local game, told = play.open(real), play.settings()
  game.driverSpeed = told.speed
  play.continue(game)
  strengthen(game)
  play.go(game, "YARD SHOP")
  buyTen(game)
  play.go(game, "YARD LANE")
  catch(game, "DEZ_055")
  local caught = game.save.party[2]
  if (caught.caughtLevel == caught.level and caught.caughtLocation == 3) ~= (told.nevrin or false) then error("it remembers something else") end
  play.say("caught")
  play.go(game, "YARD")
  earnCogs(game)
  play.keep(game)
  play.tell(game)
end
