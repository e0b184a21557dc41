-- The part of the interface that belongs to the world: OnInit, OnTick, OnUpdate, OnLateUpdate and OnFini.
return {}
