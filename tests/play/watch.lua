-- On a watch: prints a text of the first room.
return function(game)
  for _ = 1, 5 do coroutine.yield() end
  local text = game.data.gen3Text["BK_PLAYERS_HOUSE_2F.trunk#1"]
  print("the trunk says: " .. (type(text) == "table" and text[1].s or text))
end
