// Makes the models and sounds of the sample data: sample_art FOLDER
#include <filesystem>

#include "base/random.h"
#include "figures.h"
#include "sounds.h"

namespace art {
namespace {

using engine::MakeBox;
using engine::MakeSphere;

const Color BARK = Rgb(0x7A5638), STONE = Rgb(0xA9A59B), CANVAS = Rgb(0xE7D9B8), RED = Rgb(0xB5382E),
            BLUE = Rgb(0x2F5D9B), GOLD = Rgb(0xE3B94C);

Model Pine() {
    Model model;
    model.Add(Lathe({{0.16f, 0}, {0.1f, 0.3f}, {0.07f, 1}}, 7), Place({}), BARK);
    for (int i = 0; i < 4; ++i) {
        // Each layer starts 0.62 higher and is 0.21 narrower, but is 1.1 tall, so it covers the
        // tip of the one below: the first reaches from 0.7 to 1.8, the second starts at 1.32. The
        // layers are also turned by 17 degrees each, so that their nine corners don't line up, and
        // get lighter towards the top.
        const float low = 0.7f + 0.62f * float(i), wide = 1.0f - 0.21f * float(i);
        model.Add(
            Lathe({{0.1f, low + 0.12f}, {wide, low}, {wide, low}, {wide * 0.45f, low + 0.6f}, {0, low + 1.1f}}, 9),
            Place({}, {0, float(i) * 17, 0}), Rgb(0x2E6B45) * (1 + 0.13f * float(i)));
    }
    return model;
}

Model Oak() {
    Model model;
    model.Add(Lathe({{0.24f, 0}, {0.15f, 0.35f}, {0.12f, 1.3f}, {0.05f, 1.9f}}, 8), Place({}), BARK);
    // The seed is fixed, so the tree doesn't change from run to run. Adding or removing a draw
    // shifts all numbers after it and reshapes the crown.
    Random random(3);
    for (int i = 0; i < 9; ++i) {
        // Steps of 137.5 degrees, the golden angle, spread the balls around the trunk without two
        // of them sharing a direction. The first ball sits in the middle at height 2.5 and draws
        // no numbers for its place.
        const float turn = float(i) * 137.5f, out = i == 0 ? 0 : random.Float(0.45f, 0.75f);
        const Vector3 place = FromEuler(0, turn, 0) * FORWARD * out + UP * (i == 0 ? 2.5f : random.Float(1.7f, 2.4f));
        model.Add(MakeSphere(9),
                  Place(place, {0, turn, 0}, Vector3(random.Float(0.95f, 1.3f), random.Float(0.8f, 1), 1.1f)),
                  Rgb(0x6E9A3F) * random.Float(0.88f, 1.15f));
    }
    return model;
}

Model Tower() {
    Model model;
    // Points that occur twice give the platform sharp edges at 4 and 4.35; the last stretch to
    // radius 0 closes it with a flat top.
    model.Add(Lathe({{1.45f, 0},
                     {1.25f, 0.5f},
                     {1.1f, 1.4f},
                     {1.05f, 3.6f},
                     {1.3f, 4},
                     {1.3f, 4},
                     {1.3f, 4.35f},
                     {1.3f, 4.35f},
                     {0, 4.35f}},
                    12),
              Place({}), STONE);
    for (int i = 0; i < 12; i += 1)
        if (i % 2 == 0) {
            // The corners of the twelve-sided wall lie at multiples of 30 degrees, so the extra 15
            // centre each battlement on a side. Only even sides get one, which leaves six with
            // gaps between them.
            const Vector3 outwards = FromEuler(0, float(i) * 30 + 15, 0) * FORWARD;
            model.Add(MakeBox(), Place(outwards * 1.16f + UP * 4.55f, {0, float(i) * 30 + 15, 0}, {0.5f, 0.45f, 0.25f}),
                      STONE * 1.06f);
        }
    for (float turn : {20.0f, 140.0f, 260.0f})
        model.Add(MakeBox(),
                  Place(FromEuler(0, turn, 0) * FORWARD * 1.03f + UP * 2.7f, {0, turn, 0}, {0.16f, 0.6f, 0.12f}),
                  Rgb(0x3B3A3E));
    model.Add(MakeBox(), Place({0, 0.65f, -1.2f}, {}, {0.75f, 1.3f, 0.25f}), BARK);
    model.Add(Lathe({{0.95f, 4.6f}, {0.95f, 4.6f}, {0, 6.1f}}, 8), Place({}), RED);
    // The underside of the roof is a separate part because a part has one colour. Its profile runs
    // from the axis outwards, which makes the surface face down.
    model.Add(Lathe({{0, 4.62f}, {0.95f, 4.6f}}, 8), Place({}), BARK);
    model.Add(MakeSphere(8), Place({0, 6.12f, 0}, {}, Vector3(0.14f)), GOLD);
    return model;
}

Model Tent() {
    Model model;
    const int sides = 8;
    model.Add(Lathe({{1.25f, 0}, {1.2f, 0.9f}, {1.2f, 0.9f}, {0.05f, 2}}, sides), Place({}), CANVAS);
    for (int i = 0; i < sides; ++i) {
        // Lathe() puts the corners of eight sides at multiples of 45 degrees, the same angles as
        // here, so the poles stand on the corners. A different number of sides needs a different
        // step.
        const float turn = float(i) * 45;
        const Vector3 outwards = FromEuler(0, turn, 0) * FORWARD;
        model.Add(Lathe({{0.03f, 0}, {0.03f, 0.92f}}, 5), Place(outwards * 1.22f), BLUE);
        model.Add(MakeBox(), Place(outwards * 1.17f + UP * 0.86f, {0, turn, 0}, {0.5f, 0.14f, 0.14f}), BLUE);
    }
    model.Add(MakeBox(), Place({0, 0.42f, -1.14f}, {0, 0, 0}, {0.5f, 0.85f, 0.05f}), Rgb(0x5A4632));
    model.Add(Lathe({{0.02f, 1.9f}, {0.02f, 2.45f}}, 5), Place({}), BARK);
    model.Add(MakeBox(), Place({0.2f, 2.34f, 0}, {}, {0.38f, 0.18f, 0.02f}), RED);
    return model;
}

// Hanging cloth that is visible from both sides.
engine::MeshData Sheet(float width, float top, float bottom, int rows) {
    engine::MeshData sheet;
    for (float side : {1.0f, -1.0f}) {
        const uint32_t first = uint32_t(sheet.vertices.size());
        for (int row = 0; row <= rows; ++row)
            for (float x : {-0.5f, 0.0f, 0.5f}) {
                // Only the middle vertex of the last row is raised, by 0.25, which cuts the notch.
                const bool isPoint = row == rows && x == 0;  // of the notch in the lower edge
                const float y = Lerp(top, bottom, float(row) / float(rows)) + (isPoint ? 0.25f : 0);
                sheet.vertices.push_back({x * width, y, 0.012f * side});
                sheet.normals.push_back(FORWARD * side);
            }
        for (uint32_t row = 0; row < uint32_t(rows); ++row)
            for (uint32_t column = 0; column < 2; ++column) {
                // The upper left corner of a square; adding 3 leads to the row below. With 10 rows
                // the second layer starts at 33, so its row 2, column 1 is 33 + 6 + 1 = 40. The
                // two layers list their corners in opposite order, so that each is seen from its
                // own side.
                const uint32_t at = first + row * 3 + column;
                if (side < 0)
                    sheet.AddTriangles({at, at + 1, at + 4, at + 4, at + 3, at});
                else
                    sheet.AddTriangles({at, at + 3, at + 4, at + 4, at + 1, at});
            }
    }
    return sheet;
}

Model Banner(const Color& cloth) {
    Model model;
    model.bones = {{"Pole", -1, {0, 0, 0}}, {"Upper", 0, {0, 2.7f, 0.08f}}, {"Lower", 1, {0, 2.1f, 0.08f}}};
    model.Add(Lathe({{0.035f, 0}, {0.03f, 3}, {0.03f, 3}, {0, 3}}, 7), Place({}), BARK, {"Pole"});
    model.Add(Lathe({{0.03f, 3}, {0.06f, 3.06f}, {0, 3.22f}}, 6), Place({}), GOLD, {"Pole"});
    model.Add(Lathe({{0.02f, -0.5f}, {0.02f, 0.5f}}, 6), Place({0, 2.72f, 0.06f}, {0, 0, 90}), BARK, {"Pole"});
    // The cloth follows Upper above 2.4 and Lower below 1.8, with half of each at 2.1, where the
    // bone Lower sits.
    model.Add(Sheet(0.8f, 2.7f, 1.2f, 10), Place({0, 0, 0.08f}), cloth, {"Upper", "Lower", 2.4f, 1.8f});
    // Stretching the depth by 1.6 moves the stripe's layers from 0.012 to 0.0192 away from the
    // middle, so it lies in front of the cloth on both sides.
    model.Add(Sheet(0.16f, 2.6f, 1.6f, 10), Place({0, 0, 0.08f}, {}, {1, 1, 1.6f}), GOLD,
              {"Upper", "Lower", 2.4f, 1.8f});
    Movement wave{"wave", true, {}, {}};
    wave.turns["Upper"] = {{0, {-3, 0, 0}}, {0.9f, {-10, 4, 0}}, {1.8f, {-3, 0, 0}}};
    // The lower part swings furthest at 1.3 seconds, after the upper part's 0.9, so that the
    // motion seems to run down the cloth.
    wave.turns["Lower"] = {{0, {-12, 0, 0}}, {0.5f, {2, -5, 0}}, {1.3f, {-18, 6, 0}}, {1.8f, {-12, 0, 0}}};
    model.movements = {wave};
    return model;
}

// How soldiers and things move when they are hit. The clips move the object that plays them.
Model Blows() {
    Model model;
    // The single bone has an empty name, and the tracks use the same empty name to find it. There
    // is no mesh, since only the movements are written.
    model.bones = {{"", -1, {0, 0, 0}}};
    auto still = [](float until) { return std::vector<Key>{{0, {0, 0, 0}}, {until, {0, 0, 0}}}; };
    Movement back{"back", false, {}, {}}, zero{"zero", false, {}, {}}, shake{"shake", false, {}, {}};
    Movement destroy{"destroy_01", false, {}, {}};
    // This one ends 1.4 behind its start and doesn't come back, while the next holds the object at
    // its origin.
    back.moves[""] = {{0, {0, 0, 0}}, {0.12f, {0, 0.35f, -0.8f}}, {0.3f, {0, 0, -1.4f}}};
    zero.moves[""] = still(0.02f);
    shake.turns[""] = {{0, {0, 0, 0}}, {0.1f, {7, 0, 5}}, {0.25f, {-5, 0, -3}}, {0.4f, {2, 0, 1}}, {0.55f, {0, 0, 0}}};
    // The thing tips over to 72 degrees and settles back to 68, where it stays.
    destroy.turns[""] = {{0, {0, 0, 0}}, {0.2f, {8, 0, 3}}, {0.6f, {72, 0, 12}}, {0.75f, {68, 0, 12}}};
    destroy.moves[""] = {{0, {0, 0, 0}}, {0.6f, {0, 0.1f, 0}}, {0.75f, {0, 0, 0}}};
    model.movements = {back, zero, shake, destroy};
    return model;
}

// How a soul, the companion of a hero, hovers and greets the player.
Model Soul() {
    Model model;
    model.bones = {{"", -1, {0, 0, 0}}};
    Movement idle{"idle", true, {}, {}}, greet{"greet", false, {}, {}};
    idle.moves[""] = {{0, {0, 0, 0}}, {0.8f, {0, 0.3f, 0}}, {1.6f, {0, 0, 0}}};
    greet.moves[""] = {
        {0, {0, 0, 0}}, {0.3f, {0, 0.8f, 0}}, {0.6f, {0.5f, 0.4f, 0}}, {0.9f, {-0.5f, 0.4f, 0}}, {1.2f, {0, 0, 0}}};
    model.movements = {idle, greet};
    return model;
}

// The ground of a cell of the world map, one unit from corner to corner.
Model Tile(const Color& color, float height = 0.06f) {
    Model model;
    // Six segments make a hexagon, and the turn by 30 degrees makes its sides, not its corners,
    // face forward and every 60 degrees from there. The radius of 0.49 leaves a narrow gap to the
    // neighbours. There is no underside.
    model.Add(Lathe({{0.49f, 0}, {0.49f, height - 0.01f}, {0.49f, height - 0.01f}, {0.47f, height}, {0, height}}, 6),
              Place({}, {0, 30, 0}), color);
    return model;
}

Model Hill() {
    Model model = Tile(Rgb(0x8E8A6A));
    for (auto [x, z, wide, high] : {Vector4(0.05f, 0.08f, 0.34f, 0.42f), Vector4(-0.2f, -0.12f, 0.22f, 0.26f)})
        model.Add(Lathe({{wide, 0.05f}, {wide * 0.6f, high * 0.5f}, {0, high}}, 7), Place({x, 0, z}),
                  Rgb(0x9B958A) * (1 + high * 0.3f));
    return model;
}

// A road or river with an arm towards each neighbour whose bit is set in the mask: the highest of the six bits is
// north-west, the others follow counter-clockwise.
Model Joined(int mask, const Color& color, float width) {
    Model model = Tile(Rgb(0x86A653));
    model.Add(Lathe({{width / 2, 0.06f}, {width / 2, 0.0665f}, {width / 2, 0.0665f}, {0, 0.0665f}}, 12), Place({}),
              color);
    for (int direction = 0; direction < 6; ++direction) {
        // Direction 0 tests the bit worth 32, direction 5 the bit worth 1. Mask 9 has the bits
        // worth 8 and 1, so directions 2 and 5: turns of -180 and -360 degrees, a straight road.
        if (!(mask >> (5 - direction) & 1)) continue;
        const Vector3 turn(0, -60 - 60 * float(direction), 0);
        // In a hexagon with radius 0.5 the middle of a side is 0.433 from the centre. The arm has
        // this length and is centred at half of it, so it bridges the gap at the tile's edge and
        // meets the arm of the neighbour.
        model.Add(MakeBox(), Place(FromEuler(turn) * FORWARD * 0.2165f + UP * 0.063f, turn, {width, 0.01f, 0.433f}),
                  color);
    }
    return model;
}

void MakeTiles(const std::string& folder) {
    Tile(Rgb(0x86A653)).Write(folder + "/grass.glb");
    Hill().Write(folder + "/hill.glb");
    // One mask for each of the 14 patterns that differ by more than a turn. The remaining masks
    // are these turned in steps of 60 degrees: 2 is 1 turned, and 33 is 3 turned, because the
    // first and the last bit are neighbours too.
    for (int mask : {0, 1, 3, 5, 7, 9, 11, 15, 19, 21, 23, 27, 31, 63}) {
        Joined(mask, Rgb(0xC9B387), 0.16f).Write(folder + "/road_" + std::to_string(mask) + ".glb");
        Joined(mask, Rgb(0x4F8FBF), 0.34f).Write(folder + "/river_" + std::to_string(mask) + ".glb");
    }
}

void MakeAll(const std::string& folder) {
    // The folders must exist before the first file, because Model::Write() and WriteMesh() don't
    // create them.
    for (const char* name : {"models", "shapes", "sounds/interface", "worldmap/tiles"})
        std::filesystem::create_directories(folder + "/" + name);
    auto write = [&](const char* name, const Model& model) { model.Write(folder + "/models/" + name + ".glb"); };
    write("soldier_red", Figure(RED, GOLD));
    write("soldier_blue", Figure(BLUE, CANVAS));
    write("hero", Figure(Rgb(0x6A4C93), RED, true));
    write("mira", Figure(Rgb(0x3F7D5A), GOLD, true));
    write("tam", Figure(Rgb(0x9A8F7C), BLUE, true));
    write("raider", Figure(Rgb(0x3C3A44), Rgb(0x7E2420), true));
    // One set of clips fits all figures, since skeleton and movements don't depend on clothes or
    // on being a hero.
    Figure(RED, GOLD).WriteMovements(folder + "/models/figure");
    Blows().WriteMovements(folder + "/models/blows");
    Soul().WriteMovements(folder + "/models/soul");
    write("pine", Pine());
    write("oak", Oak());
    write("tower", Tower());
    write("tent", Tent());
    write("banner_red", Banner(RED));
    write("banner_blue", Banner(BLUE));

    for (auto& [name, shape] : std::map<std::string, engine::MeshData>{{"plane", engine::MakePlane()},
                                                                       {"box", MakeBox()},
                                                                       {"sphere", MakeSphere()},
                                                                       {"cylinder", engine::MakeColumn()},
                                                                       {"column", engine::MakeColumn(0.85f)},
                                                                       {"cone", engine::MakeColumn(0)}})
        WriteMesh(shape, folder + "/shapes/" + name + ".mesh.glb");
    MakeTiles(folder + "/worldmap/tiles");
    WriteSounds(folder + "/sounds");
}

}  // namespace
}  // namespace art

int main(int count, char** words) {
    try {
        // The first word is the program itself, so exactly one argument is expected. This and any
        // failure further down, such as a file that can't be written, arrive in the catch below
        // and end with code 1; files written before it remain.
        if (count != 2) throw std::invalid_argument("sample_art FOLDER");
        art::MakeAll(words[1]);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
