-- Where the developers' consoles look for the scripts' configuration tables. The sample keeps none here.
return {}
