-- What the player's city has in store.
return { Gold = 1200, Wood = 3400, Stone = 900 }
