-- The first errand, by buttons alone: out of bed, to the laboratory, a starter, the rival, the parcel, the creature book; then the game is
-- saved.
local play = require "lib"

return function(game, host)
  local told = play.settings()
  game.driverSpeed = told.speed
  local shots = 0
  local function shot(name)
    shots = shots + 1
    game.driverSpeed = 1  -- a faster frame would show a later step
    if told.pictures then play.shot(game, ("%02d-%s.png"):format(shots, name)) else play.wait(2) end
    game.driverSpeed = told.speed
  end

  play.await(game, "the title", function() return play.screen(game) == "TitleState" end, "start")
  shot("title")
  play.tap(game, "start", 30)
  if game.save.flags and game.save.flags.EVENT_GOT_KIVDEX then error("there was a save already") end
  play.tap(game, "a", 40)
  shot("speech")
  play.await(game, "the bedroom", function()
    if play.screen(game) == "NamingScreen" then
      play.tap(game, "a", 4)
      play.tap(game, "start", 8)
    end
    return play.free(game)
  end, "a")
  shot("bedroom")
  play.into(game, "HOME_HOUSE_1F")
  play.talkTo(game, "HOMEHOUSE1F_MOM")
  play.into(game, "HOME_TOWN")
  shot("town")
  play.to(game, "the road north", function(_, y) return y <= 1 end)  -- the mentor takes the player along
  shot("laboratory")
  local before = game.save.playTime
  play.talkTo(game, "MENTORSLAB_STARTER_GRASS_KIV_BALL")
  if game.save.playTime - before > 22 then error("two jingles never end by themselves") end
  shot("starter")
  play.into(game, "HOME_TOWN")  -- past the rival
  play.into(game, "ROUTE_1")
  shot("route")
  play.into(game, "TOWN2_CITY")
  play.into(game, "TOWN2_MART")
  shot("mart")
  play.into(game, "TOWN2_CITY")
  play.into(game, "ROUTE_1")
  play.into(game, "HOME_TOWN")
  play.into(game, "MENTORS_LAB")
  play.talkTo(game, "MENTORSLAB_MENTOR1")
  shot("book")
  play.into(game, "HOME_TOWN")

  play.tap(game, "start", 20)
  shot("menu")
  play.choose(game, 5)  -- SAVE
  play.await(game, "the end of saving", function() return play.screen(game) == "StartMenu" or play.free(game) end, "a")
  play.tap(game, "b", 10)
  play.rest(game)
  play.tell(game)
end
