-- From the notice to the fight against the rival, which may be lost, by buttons alone: titles, a name, the mother, the mentor, every row of
-- the menu; then the game is saved.
local play = require "gen2_lib"

return function(real)
  local game, told, shots = play.open(real), play.settings(), 0
  game.driverSpeed = told.speed
  local function shot(name)
    shots = shots + 1
    game.driverSpeed = 1  -- a faster frame would show a later step
    if told.pictures then play.shot(game, ("%02d-%s.png"):format(shots, name)) else play.wait(2) end
    game.driverSpeed = told.speed
  end
  local function see(id) play.await(game, id, function() return play.screen(game) == id end, nil, 1200) end

  see("Gen2CopyrightSplash")
  see(told.nevrin and "Gen2NevrinSplash" or "Gen2OrlenbyPresents")
  play.tap(game, "a")  -- skips the movie, too
  see("Gen2TitleState")
  shot("title")
  play.tap(game, "start", 10)
  if play.screen(game) ~= "Menu" then error("no menu behind the title, but " .. play.screen(game)) end
  play.tap(game, "down", 4)
  play.tap(game, "a", 8)
  see("Gen2OptionsMenu")
  shot("options")
  play.tap(game, "b", 8)
  shot("menu")
  play.tap(game, "a", 8)
  see("TextBox")
  play.await(game, "the clock", function() return play.screen(game) == "Gen2HourPicker" end, "a")
  for _ = 1, 2 do play.tap(game, "down", 4) end  -- eight in the morning
  shot("hour")
  play.await(game, "the bedroom", function()
    if play.screen(game) == "Menu" then play.tap(game, "down", 4) end  -- the first name offered
    return play.free(game)
  end, "a")
  local name, who = game.save.player.name, game.save.player.gender
  if name .. who ~= (told.nevrin and "ALMAgirl" or "WRENboy") then error(("%s is a %s"):format(name, who)) end
  shot("bedroom")

  play.into(game, "HOUSE")
  play.talkTo(game, "HOUSE_MOM")
  play.into(game, "YARD")
  play.to(game, "the way east", function(x, y) return x == 23 and y == 10 end, function()
    play.await(game, "three to choose from", function() return play.screen(game) == "Menu" end, "a")
    play.tap(game, "down", 4)
    shot("choice")
    play.talk(game)
  end)
  if #game.save.party ~= 1 or game.save.inventory.KIV_BALL ~= 5 then error("the mentor gave something else") end

  for _, row in ipairs({"kivdex", "kivvet", "pack", "kivgear", "status", "option"}) do
    play.menu(game, row)
    play.wait(30)
    if play.screen(game) == "Gen2StartMenu" then error("nothing behind " .. row) end
    shot(row)
    play.await(game, "the menu again", function() return play.screen(game) == "Gen2StartMenu" end, "b", 200)
  end
  play.tap(game, "b", 20)

  play.into(game, "LANE")
  play.to(game, "the rival", function(x, y) return x == 2 and y == 10 end)
  play.talk(game)
  if game.world.mapScenes.LANE ~= 1 then error("the rival has not gone") end
  play.keep(game)
  play.tell(game)
end
