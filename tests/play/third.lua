-- The third edition by buttons: the mentor catches the follower, the rival takes the ball and is fought, the errand brings the creature
-- book, and one of its pages is printed.
local play = require "lib"

return function(game)
  game.driverSpeed = 20
  local function reached(flag)
    if not game.save.flags[flag] then error(("%s never came (%s)"):format(flag, play.place(game)), 2) end
  end

  play.await(game, "the title", function() return play.screen(game) == "TitleState" end, "start")
  play.tap(game, "start", 30)
  play.tap(game, "a", 40)
  play.await(game, "the bedroom", function()
    if play.screen(game) == "NamingScreen" then
      play.tap(game, "a", 4)
      play.tap(game, "start", 8)
    end
    return play.free(game)
  end, "a")
  play.into(game, "HOME_HOUSE_1F")
  play.into(game, "HOME_TOWN")
  play.to(game, "the road north", function(_, y) return y == 0 end)
  reached "EVENT_MENTOR_ASKED_TO_CHOOSE_DEZ"
  play.talkTo(game, "MENTORSLAB_FOLLOWER_KIV_BALL")
  reached "EVENT_CHOSE_FOLLOWER"
  play.into(game, "HOME_TOWN")  -- past the rival
  reached "EVENT_BATTLED_RIVAL_IN_MENTORS_LAB"
  for _, map in ipairs({"ROUTE_1", "TOWN2_CITY", "TOWN2_MART", "TOWN2_CITY", "ROUTE_1", "HOME_TOWN", "MENTORS_LAB"}) do
    play.into(game, map)
  end
  play.talkTo(game, "MENTORSLAB_MENTOR1")
  reached "EVENT_GOT_KIVDEX"

  play.tap(game, "start", 20)
  play.choose(game, 1)  -- KIVDEX
  play.await(game, "the book", function() return play.screen(game) == "KivdexMenu" end)
  for _ = 2, 25 do play.tap(game, "down", 4) end  -- the follower has number 25
  play.tap(game, "a", 10)
  for _ = 1, 3 do play.tap(game, "down", 4) end
  play.tap(game, "a", 60)
  play.tell(game)
end
