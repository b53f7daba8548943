return function(mod)
  -- An option: the player finds it in the options menu, under MODS.
  mod.options.define {
    {
      key = "experience", label = "EXPERIENCE", type = "choice", default = 2,
      choices = {
        { label = "NORMAL", value = 1 },
        { label = "DOUBLE", value = 2 },
        { label = "TRIPLE", value = 3 },
      },
    },
  }

  -- A record of the game's data: the fields named here change, the others stay.
  mod.registries.moves.patch("TACKLE", { power = 50 })

  -- A decision of the game: `next` is what it does without this mod.
  mod.hooks.wrap("exp.gain", function(next, context)
    return next(context) * mod.options.get("experience")
  end)

  -- Something that happened. What stands in `mod.save` is stored with the player's game.
  mod.events.on("map.entered", function(event)
    mod.save.maps = mod.save.maps or {}
    mod.save.maps[event.mapId] = true
  end)
end
