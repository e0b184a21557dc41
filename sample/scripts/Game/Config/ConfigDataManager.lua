-- Configuration tables that the scripts read by themselves. The sample has none.
return {}
