-- Called around every step of a widget: OnLoaded, OnUnload, OnPrevOpen, OnLateOpen, OnPrevClose and OnLateClose. The
-- sample has nothing to add to its widgets.
return {}
