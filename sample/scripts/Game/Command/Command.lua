-- What the developers' consoles offer: calls of Game.Command.GmCommand, and what they do.
return {
    ["Ask('the news')"] = "Ask the server about the news",
    ["Say('hello')"] = "Write into the log",
    ["Music(2)"] = "Play other music",
}
