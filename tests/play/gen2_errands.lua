-- Beside the story: a talk with everybody, saving upstairs and on the bicycle, flying, fishing, and a defeat by poison.
local play = require "gen2_lib"

local function demand(what, found, wanted)
  if found ~= wanted then error(("%s: %s in place of %s"):format(what, tostring(found), tostring(wanted)), 2) end
end

return function(real)
  local game, told = play.open(real), play.settings()
  game.driverSpeed = told.speed
  play.continue(game)

  play.go(game, "CENTRE KIVCENTER_2F")
  play.at(game, 5, 3)
  play.keep(game)
  play.menu(game, "quit")
  play.await(game, "the title", function() return play.screen(game) == "Gen2TitleState" end, "a")
  play.continue(game)
  demand("upstairs", play.place(game), "KIVCENTER_2F 5,3")
  play.go(game, "CENTRE YARD")  -- the upper floor is the same in every centre: it must lead back to this one

  for id in ("YARD HOUSE ROOM HOUSE YARD SHOP YARD CENTRE KIVCENTER_2F CENTRE YARD HALL YARD LANE CARE LANE PARK LANE"):gmatch("%S+") do
    if game.world.map.id ~= id then play.into(game, id) end
    play.visit(game, {"FERRYMAN", "SPARRING", "GRUNT", "ATTENDANT"})
  end
  demand("the contest", game.save.contest, nil)  -- leaving the park ends it
  play.say("everybody")
  for _, item in ipairs({"OLD_ROD", "BICYCLE"}) do demand(item, game.save.inventory[item], 1) end

  play.at(game, 9, 10)
  play.item(game, "BICYCLE")
  demand("on the bicycle", game.world.playerState, "bike")
  play.keep(game)
  play.menu(game, "kivvet")
  play.await(game, "the party", function() return play.screen(game) == "Gen2PartyMenu" end)
  play.tap(game, "down", 4)
  play.tap(game, "a", 8)
  for _ = 2, play.knows(game.save.party[2], "FLY") do play.tap(game, "down", 4) end  -- it knows only field moves: the menu lists all
  play.await(game, "the map of the region", function() return play.screen(game) == "Gen2TownMap" end, "a", 40)
  play.await(game, "the town", function() return play.free(game) end, "a", 400)
  demand("flown home", play.place(game), "YARD 5,6")
  demand("on foot", game.world.playerState, "walk")
  play.go(game, "LANE")
  play.at(game, 9, 10)
  play.item(game, "BICYCLE")
  play.go(game, "YARD")
  play.item(game, "BICYCLE")
  demand("off the bicycle", game.world.playerState, "walk")
  play.at(game, 19, 16)
  play.tap(game, "right", 12)
  play.item(game, "OLD_ROD")
  play.say("rod")

  -- Poisoned and with 1 HP each, the whole party faints while walking.
  local money = game.save.player.money
  for _, one in ipairs(game.save.party) do one.hp, one.status = 1, "poison" end
  for _ = 1, 4 do
    play.step(game, "left")
    play.step(game, "right")
    play.talk(game)
  end
  demand("awake again", game.world.map.id, "CENTRE")
  demand("half the money", game.save.player.money, money // 2)
  demand("healed", game.save.party[1].hp, game.save.party[1].maxHp)
  play.go(game, "YARD")
  play.keep(game)
  play.tell(game)
end
