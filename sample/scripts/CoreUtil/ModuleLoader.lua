-- Runs a text as a script whose globals are those of the given table.
function run_script(text, environment)
    local chunk = assert(loadstring(text))
    return setfenv(chunk, environment)()
end
