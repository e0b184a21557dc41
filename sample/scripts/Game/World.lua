-- Shows the world map of the data version: the ground, what stands on it, whose it is, and a march.

local World = {}
local models = Worldmap.ModelManager.Instance
local edges = Worldmap.GroundHexagonEdgeMngr.Instance
local routes = Worldmap.AttackRouteManager.Instance
local utility = Worldmap.Utility

local NOBODY = 0
local CHOSEN_CITY = 3
local COLORS = { Color(0.2, 0.45, 0.95), Color(0.9, 0.25, 0.2), Color(0.95, 0.7, 0.2), Color(0.45, 0.3, 0.8) }
local TREE_PLACES = { Vector3(0.14, 0.06, 0.12), Vector3(-0.18, 0.06, 0.02), Vector3(0.05, 0.06, -0.2) }

local function add(path, position, angle, scale)
    local model = models:Add(path)
    model:SetTransform(position, Quaternion.Euler(0, angle, 0), Vector3(scale, scale, scale))
    return model
end

-- Roads and rivers join up with their neighbours: a model for each basic shape, turned as the cell needs it.
local function joined(kind, point, position)
    local info = Worldmap.UnitResourceHelper.Instance:GetInfoByPoint(point)
    return add("worldmap/tiles/" .. kind .. "_" .. info.BasicType, position, info.RotateAngle, 1)
end

local function showCell(point, cell)
    local position = utility.GetCellPosition(point)
    if cell.IsRoad then return joined("road", point, position) end
    if cell.IsRiver then return joined("river", point, position) end
    local ground = add(cell.IsHill and "worldmap/tiles/hill" or "worldmap/tiles/grass", position, 60 * ((point.x * 5 + point.y) % 6), 1)
    if cell.Template.Type ~= GameConfiguration.Constant.MapCellType.Wood then return ground end
    for i, place in ipairs(TREE_PLACES) do
        add(i == 2 and "models/oak" or "models/pine", position + place, 70 * i, 0.09 + 0.02 * i)
    end
    return ground
end

-- A strip on each side behind which somebody else's land begins. Sides count clockwise from the north, directions
-- counter-clockwise from the north-west.
local function showBorder(point, cell)
    if cell.shireId == NOBODY then return end
    local sides = 0
    for direction = 0, 5 do
        local neighbour = MapDataController.GetCell(utility.GetAdjoinPointIndex(point.index, direction))
        if neighbour.shireId ~= cell.shireId then sides = sides + 2 ^ (5 - direction) end
    end
    if sides > 0 then edges:AddHexagonEdge(sides, utility.GetCellPosition(point), 0, COLORS[cell.shireId]) end
end

local function showMarch(from, to, progress, kind)
    local start = utility.GetCellPosition(Point(MapDataController.GetPointIndexByCityId(from)))
    local goal = utility.GetCellPosition(Point(MapDataController.GetPointIndexByCityId(to)))
    local height = Vector3(0, 0.16, 0)
    routes:Add(start + height, goal + height, kind):SetProgress(progress)
    add("models/hero", start + (goal - start) * progress + height, 0, 0.22):PlayAnimation("run")
end

-- Fingers move it over the map; so do the mouse and its wheel.
local function openCamera(size)
    local camera = Client.WorldMapCamera()
    Client.WorldMapCamera.Load(camera)
    local middle = utility.GetCellPosition(Point(math.floor(size.x / 2), math.floor(size.y / 2)))
    function World.Tick()
        if not camera.IsInited then return end
        camera:MoveTo(middle.x, middle.z)
        World.Tick = nil
    end
end

function World.Show()
    local size = MapDataController.MapSize
    openCamera(size)
    for y = 0, size.y - 1 do
        for x = 0, size.x - 1 do
            local point = Point(x, y)
            local cell = MapDataController.GetCell(point)
            local ground = showCell(point, cell)
            if MapDataController.GetSystemCityIdByPoint(point.index) == CHOSEN_CITY then
                ground:AddProjector("chosen"):SetTintColor(Color(1, 0.9, 0.3))
            end
            showBorder(point, cell)
        end
    end
    edges:BuildMesh()
    for _, city in ipairs(MapDataController.GetCityList()) do
        local tower = add("models/tower", utility.GetCellPosition(city.point) + Vector3(0, 0.06, 0), 200, 0.16)
        tower:SetName("City " .. city.id)
    end
    showMarch(1, 2, 0.4, 0)
    showMarch(4, 3, 0.6, 1)
    print("The world map has " .. size.x .. " by " .. size.y .. " cells")
end

return World
