-- Runs first, when the Lua state is made. What all scripts share stands here.

GameSettings = {
    name = "sample",
    -- The scripts under Samples run once at the start and say so in the log when one of them finds a fault.
    runSamples = true,
}
