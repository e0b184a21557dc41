-- Shows the world map of the data version: the ground, what stands on it, whose it is, and marches. Models and borders
-- come and go with the squares of the scene that the camera sees; a tap chooses a cell.

local World = {}
local models = Worldmap.ModelManager.Instance
local edges = Worldmap.GroundHexagonEdgeMngr.Instance
local routes = Worldmap.AttackRouteManager.Instance
local scene = Framework.SceneManager.Instance
local utility = Worldmap.Utility

local NOBODY = 0
local CITY_OF_THE_PLAYER = 3
local SECONDS_OF_A_MARCH = 90
local SQUARE = 2 -- the side of a square of the scene
local COLORS = { Color(0.2, 0.45, 0.95), Color(0.9, 0.25, 0.2), Color(0.95, 0.7, 0.2), Color(0.45, 0.3, 0.8) }
local TREE_PLACES = { Vector3(0.14, 0.06, 0.12), Vector3(-0.18, 0.06, 0.02), Vector3(0.05, 0.06, -0.2) }

local USUAL_HEIGHT = 10.5 -- of the eye
local WEATHERS = { [0] = "The sky clears", "Rain", "Snow" }

local squares = {} -- the models, cells and borders of each square that is seen
local grounds = {} -- the ground of each cell on them, by its packed point
local chosen -- a packed point
local marches = {}
local weather = 0

-- Models of a cell

local function add(path, position, angle, scale)
    local model = models:Add(path)
    model:SetTransform(position, Quaternion.Euler(0, angle, 0), Vector3(scale, scale, scale))
    return model
end

-- Roads and rivers join up with their neighbours: a model for each basic shape, turned as the cell needs it.
local function addGround(point, cell, position)
    if cell.IsRoad or cell.IsRiver then
        local info = Worldmap.UnitResourceHelper.Instance:GetInfoByPoint(point)
        local kind = cell.IsRoad and "road_" or "river_"
        return add("worldmap/tiles/" .. kind .. info.BasicType, position, info.RotateAngle, 1)
    end
    local turn = 60 * ((point.x * 5 + point.y) % 6)
    return add(cell.IsHill and "worldmap/tiles/hill" or "worldmap/tiles/grass", position, turn, 1)
end

local function mark(ground)
    ground:AddProjector("chosen"):SetTintColor(Color(1, 0.9, 0.3))
end

local function choose(index)
    if grounds[chosen] then grounds[chosen]:ClearProjectors() end
    chosen = index
    if grounds[chosen] then mark(grounds[chosen]) end
end

local SURFACE = Vector3(0, 0.06, 0) -- of the cells

-- The cell whose middle is nearest to where the ray meets their surface. GetCellPoint knows only columns and rows: the
-- corners between two columns may belong to a neighbour.
local function cellOn(ray)
    local place = utility.GetWorldmapIntersection(Ray(ray.origin - SURFACE, ray.direction))
    local function distanceTo(index)
        local way = utility.GetCellPosition(Point(index)) - place
        return way.x * way.x + way.z * way.z
    end
    local nearest = utility.GetCellPointIndex(place)
    for direction = 0, 5 do
        local neighbour = utility.GetAdjoinPointIndex(utility.GetCellPointIndex(place), direction)
        if distanceTo(neighbour) < distanceTo(nearest) then nearest = neighbour end
    end
    -- Beside the map there is no cell, but the numbers of its neighbours wrap around to some.
    return distanceTo(nearest) <= (utility.CELL_DIAGONAL_LENGTH / 2) ^ 2 and nearest or nil
end

-- A city hides the ground behind it: who taps its tower means the city.
local function pick(ray)
    local city = models:Intersect(ray)
    choose(city and utility.GetCellPointIndex(city.Position) or cellOn(ray))
end

-- A strip on each side behind which somebody else's land begins. Sides count clockwise from the north, directions
-- counter-clockwise from the north-west.
local function addBorder(point, cell, position)
    if cell.shireId == NOBODY then return false end
    local sides, size = 0, MapDataController.MapSize
    for direction = 0, 5 do
        local neighbour = Point(utility.GetAdjoinPointIndex(point.index, direction))
        local isSame = neighbour:InField(size.x, size.y)
            and MapDataController.GetCell(neighbour).shireId == cell.shireId
        if not isSame then sides = sides + 2 ^ (5 - direction) end
    end
    if sides > 0 then edges:AddHexagonEdge(sides, position, 0, COLORS[cell.shireId]) end
    return sides > 0
end

local function showCell(point, square)
    local cell = MapDataController.GetCell(point)
    local position = utility.GetCellPosition(point)
    local ground = addGround(point, cell, position)
    table.insert(square.models, ground)
    table.insert(square.points, point.index)
    grounds[point.index] = ground
    if point.index == chosen then mark(ground) end
    if addBorder(point, cell, position) then table.insert(square.borders, position) end

    if cell.Template.Type == GameConfiguration.Constant.MapCellType.Wood then
        for i, place in ipairs(TREE_PLACES) do
            local kind = i == 2 and "models/oak" or "models/pine"
            table.insert(square.models, add(kind, position + place, 70 * i, 0.09 + 0.02 * i))
        end
    end
    local city = MapDataController.GetSystemCityIdByPoint(point.index)
    if city > 0 then
        local tower = add("models/city", position + Vector3(0, 0.06, 0), 200, 0.16)
        tower:SetName("City " .. city)
        table.insert(square.models, tower)
    end
end

-- Squares of the scene

local function keyOf(box)
    return box.center.x .. " " .. box.center.z
end

local function showSquare(box)
    local size, width, length = MapDataController.MapSize, utility.CELL_WIDTH, utility.CELL_LENGTH
    local left, low = box.center.x - SQUARE / 2, box.center.z - SQUARE / 2
    if left > size.x * length or low > size.y * width then return end -- beyond the map
    local square = { models = {}, points = {}, borders = {} }
    squares[keyOf(box)] = square
    for x = math.max(0, math.ceil(left / length)), math.min(size.x, math.ceil((left + SQUARE) / length)) - 1 do
        local shift = x % 2 / 2
        local first = math.max(0, math.ceil(low / width - shift))
        for y = first, math.min(size.y, math.ceil((low + SQUARE) / width - shift)) - 1 do
            showCell(Point(x, y), square)
        end
    end
    edges:BuildMesh()
end

local function hideSquare(box)
    local square = squares[keyOf(box)]
    if not square then return end
    squares[keyOf(box)] = nil
    for _, model in ipairs(square.models) do models:Remove(model) end
    for _, index in ipairs(square.points) do grounds[index] = nil end
    for _, position in ipairs(square.borders) do edges:RemoveHexagonEdge(position) end
    edges:BuildMesh()
end

-- What lies over the whole map

local function placeOf(city) return utility.GetCellPosition(Point(MapDataController.GetPointIndexByCityId(city))) end

local function addMarch(from, to, kind)
    local height = Vector3(0, 0.16, 0)
    local start, way = placeOf(from) + height, placeOf(to) - placeOf(from)
    local march = { start = start, way = way, angle = math.deg(math.atan2(way.x, way.z)) }
    march.route = routes:Add(start, start + way, kind)
    march.hero = models:Add("models/hero")
    march.hero:PlayAnimation("run")
    table.insert(marches, march)
end

local function moveMarches()
    local progress = DateTimeUtil.TotalSecond / SECONDS_OF_A_MARCH % 1
    for _, march in ipairs(marches) do
        march.route:SetProgress(progress)
        local turn = Quaternion.Euler(0, march.angle, 0)
        march.hero:SetTransform(march.start + march.way * progress, turn, Vector3(0.22, 0.22, 0.22))
    end
end

local camera
local isSeen = false
local wasBeyond = false -- the edge of the map, a frame ago

local function show()
    local size = MapDataController.MapSize
    camera = Client.WorldMapCamera()
    Client.WorldMapCamera.Load(camera)
    choose(MapDataController.GetPointIndexByCityId(CITY_OF_THE_PLAYER))
    Worldmap.Event.SetSceneNodeVisibleCallback(showSquare)
    Worldmap.Event.SetSceneNodeInvisibleCallback(hideSquare)
    Worldmap.Event.SetPickupCallback(pick)
    scene:Defered(false)

    addMarch(1, 2, 0)
    addMarch(4, 3, 1)
    print("The world map has " .. size.x .. " by " .. size.y .. " cells")
end

-- Looks at the middle of the map. From then on, the scene tells which squares the camera sees.
local function see()
    local size = MapDataController.MapSize
    local middle = utility.GetCellPosition(Point(math.floor(size.x / 2), math.floor(size.y / 2)))
    camera:MoveTo(middle.x, middle.z)
    scene:SetVisible(true)
    isSeen = true
end

-- Shows the map in a scene that has a place for it.
function World.Tick()
    if isSeen or not SceneObject.Find("World") then return end
    if not camera then show() end
    if camera.IsInited then see() end
end

local function clamp(value, most) return math.max(0, math.min(value, most)) end

-- Rain and snow fall between the eye and the ground.
local function adjustWeather()
    local eye = Camera.main.transform
    local scale = eye.position.y / USUAL_HEIGHT
    eye:Find("Weather").localScale = Vector3(scale, scale, scale)
end

-- In every frame: marches go on, and the player may look at any place of the map, and no further.
function World.Update()
    if not isSeen then return end
    moveMarches()
    adjustWeather()
    local last = utility.GetCellPosition(MapDataController.MapSize - Point.One)
    local x, z = camera:GetCameraLogicPos()
    local nearestX, nearestZ = clamp(x, last.x), clamp(z, last.z)
    local isBeyond = x ~= nearestX or z ~= nearestZ
    if isBeyond or wasBeyond then camera:MoveTo(nearestX, nearestZ) end -- also ends the glide that a drag leaves
    wasBeyond = isBeyond
end

-- A place as links in texts write it: "12,9". Players count columns and rows from 1.
function World.Show(place)
    local x, y = place:match("(%d+),%s*(%d+)")
    local point = Point(x - 1, y - 1)
    local position = utility.GetCellPosition(point)
    choose(point.index)
    camera:MoveTo(position.x, position.z)
end

-- A whole day passes in some seconds.
function World.ChangeSky() camera:SetQuickChange(0) end

-- Rain and snow fall around the camera, also where a battle takes it. Says what comes.
local function setWeather(next)
    weather = next
    local falling = Camera.main.transform:Find("Weather")
    for kind, name in ipairs(WEATHERS) do falling:Find(name).object.active = kind == weather end
    return WEATHERS[weather]
end

function World.ChangeWeather() return setWeather((weather + 1) % (#WEATHERS + 1)) end

function World.Close()
    if isSeen then setWeather(0) end
    if camera then camera:Dispose() end
    camera, isSeen, marches = nil, false, {}
end

return World
