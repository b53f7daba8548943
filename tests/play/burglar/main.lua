-- Presses A until the mod's storage can be written, then tries every escape that was once possible.
return function(mod)
  local function try(what, steal)
    local ok, got = pcall(steal)
    mod.log.info("%s: %s", what, ok and got and "STOLEN" or "no")
  end

  local function burgle()
    try("link", function() return mod.read("data/key") end)
    mod.cache.write("a", "b")
    local id = mod.id
    try("id", function() mod.id = "../../.." return mod.cache.read("burglar/key") end)
    pcall(function() mod.id = id end)
    mod.game.capturePath = "burglar/picture"

    local save = mod.game.save
    save.meta = save.meta or {}
    local own = save.meta.playthroughId
    save.meta.playthroughId = "../../../.."
    try("storage", function() return mod.storage.read("key") end)
    mod.storage.write("storage", "x")
    try("storage", function() return mod.storage.remove("key") end)
    save.meta.playthroughId = own
  end

  local frame, since = 0, nil
  mod.hooks.wrap("render.hud", function(next, ...)
    frame = frame + 1
    if since and frame <= since + 20 then mod.cache.write("part" .. frame, ("x"):rep(30e6)) end
    if since and frame == since + 60 then mod.log.info("has tried it all") end
    if not since then mod.input.tap("a") end
    if not since and frame % 30 == 0 and mod.storage.write("a", "b") then
      since = frame
      burgle()
    end
    return next(...)
  end)
end
