-- What the developers' consoles offer: calls of Game.Command.GmCommand, and what they do.
return {
    ["Ask('the news')"] = "Ask the server about the news",
    ["Say('hello')"] = "Write into the log",
    ["Reload()"] = "Read the scripts of the pages again (./run --scripts)",
    ["Music(2)"] = "Play other music",
}
