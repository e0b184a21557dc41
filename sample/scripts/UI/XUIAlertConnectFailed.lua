-- The client tries again by itself every few seconds.
return require("UI.Common.Alert")("The server can't be reached.\nThe client keeps trying.", "All right")
