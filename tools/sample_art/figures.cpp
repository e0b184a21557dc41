// Soldiers and heroes: they have the same skeleton, but different clothes.
#include "figures.h"

namespace art {

using engine::MeshData;

namespace {

// Figure() fills cloth and trim by position, so these two must stay the first members. The other
// colours keep their defaults for soldiers and heroes alike.
struct Clothes {
    Color cloth, trim, leather = Rgb(0x6B4A32), metal = Rgb(0xB9C0C7), skin = Rgb(0xE0AC85);
    bool isHero = false;
};

// Adds a limb from one point to another, with round ends.
void AddLimb(Model& model, const Vector3& from, const Vector3& to, float thick, float thin, const Color& color,
             const Joint& joint) {
    const float length = glm::length(to - from);
    // The profile is drawn upwards from the origin: the radius goes from thick to thin over the
    // length, and the ends bulge past both points by 0.7 of their radius. An upper arm with thick
    // 0.062 thus starts 0.043 before the shoulder, and neighbouring limbs overlap where a joint
    // bends.
    const MeshData limb = Lathe({{0, -thick * 0.7f},
                                 {thick * 0.8f, -thick * 0.4f},
                                 {thick, 0},
                                 {thin, length},
                                 {thin * 0.8f, length + thin * 0.4f},
                                 {0, length + thin * 0.7f}},
                                8);
    // The length is already in the profile, so the limb is only turned and moved; a scale would
    // distort its round ends. The two points must differ, because their difference gives the
    // direction.
    const Quaternion turn = FromToRotation(UP, to - from);
    model.Add(limb, TRS(from, turn, Vector3(1)), color, joint);
}

// Positions are those of the resting pose in model space, not relative to the parent;
// Model::Write() takes the difference. A parent must stand before its children, because Write()
// looks up the parent's node when it reaches the child. All bones descend from Hips, so turning or
// moving Hips carries the whole figure.
void AddSkeleton(Model& model) {
    model.bones = {{"Hips", -1, {0, 0.95f, 0}}, {"Spine", 0, {0, 1.08f, 0}}, {"Head", 1, {0, 1.5f, 0}}};
    for (auto& [side, x] : std::map<std::string, float>{{"L", -1.0f}, {"R", 1.0f}}) {
        // The map is sorted by name, so L comes first: ArmL gets index 3, ForeL 4, HandL 5, LegL 6
        // and ShinL 7, and the right side gets 8 to 12. The parents next, next + 1 and next + 3
        // depend on the order of these five pushes.
        const int next = int(model.bones.size());
        model.bones.push_back({"Arm" + side, 1, {0.235f * x, 1.4f, 0}});
        model.bones.push_back({"Fore" + side, next, {0.29f * x, 1.14f, 0.01f}});
        model.bones.push_back({"Hand" + side, next + 1, {0.31f * x, 0.92f, 0.07f}});
        model.bones.push_back({"Leg" + side, 0, {0.095f * x, 0.9f, 0}});
        model.bones.push_back({"Shin" + side, next + 3, {0.105f * x, 0.5f, 0.02f}});
    }
    model.bones.push_back({"hh_head", 2, {0, 2.05f, 0}});  // where battles show the unit's panel and damage numbers
}

void AddBody(Model& model, const Clothes& clothes) {
    // Lathe() makes round shapes; this squeezes their depth to 74 % so that the trunk becomes
    // oval. Hem and belt must use the same matrix, or they would cut into the cloth.
    const Matrix4 flat = Place({0, 0, 0}, {}, {1, 1, 0.74f});
    // Vertices below 0.95 follow Hips, those above 1.12 follow Spine, and between them the weight
    // changes evenly: at 1.035 it is half and half.
    const Joint waist{"Hips", "Spine", 0.95f, 1.12f};
    model.Add(Lathe({{0, 0.75f},
                     {0.2f, 0.68f},
                     {0.23f, 0.67f},
                     {0.2f, 0.82f},
                     {0.165f, 0.98f},
                     {0.18f, 1.12f},
                     {0.21f, 1.3f},
                     {0.19f, 1.4f},
                     {0.07f, 1.47f},
                     {0.055f, 1.54f}},
                    12),
              flat, clothes.cloth, waist);
    // The hem's radius of 0.233 is slightly larger than the 0.23 of the cloth beneath it, so that
    // the two surfaces don't coincide. The belt below stands out from the waist in the same way.
    model.Add(Lathe({{0.233f, 0.67f}, {0.228f, 0.72f}, {0.2f, 0.72f}}, 12), flat, clothes.trim, waist);
    model.Add(Lathe({{0.165f, 0.95f}, {0.182f, 0.96f}, {0.182f, 1.01f}, {0.165f, 1.02f}}, 12), flat, clothes.leather,
              waist);
    model.Add(engine::MakeSphere(10), Place({0, 1.62f, 0.01f}, {}, {0.2f, 0.23f, 0.21f}), clothes.skin, {"Head"});
    for (float x : {-1.0f, 1.0f})
        model.Add(engine::MakeSphere(8), Place({0.04f * x, 1.622f, 0.106f}, {}, Vector3(0.024f)), Rgb(0x33271F),
                  {"Head"});

    const Color helmet = clothes.isHero ? Rgb(0xE3B94C) : clothes.metal;
    // The brim's point occurs twice, which gives it a sharp edge instead of rounded shading.
    model.Add(Lathe({{0.1f, 1.668f},
                     {0.145f, 1.664f},
                     {0.145f, 1.664f},
                     {0.12f, 1.69f},
                     {0.108f, 1.75f},
                     {0.05f, 1.815f},
                     {0, 1.84f}},
                    12),
              Place({0, 0, 0}), helmet, {"Head"});
    // The hero's crest is a row of balls that falls with the square of i: from height 1.86 at the
    // front to 1.86 - 0.196 = 1.664 for the last, 0.24 behind the middle. The face looks along
    // positive z, so the back is negative.
    if (clothes.isHero)
        for (int i = 0; i < 5; ++i)
            model.Add(engine::MakeSphere(8),
                      Place({0, 1.86f - 0.035f * float(i * i) * 0.35f, -0.02f - 0.055f * float(i)}, {},
                            {0.05f, 0.11f, 0.09f}),
                      clothes.trim, {"Head"});
    else
        model.Add(Lathe({{0.016f, 1.82f}, {0.012f, 1.9f}, {0, 1.93f}}, 6), Place({0, 0, 0}), clothes.trim, {"Head"});
}

void AddLimbs(Model& model, const Clothes& clothes) {
    for (auto& [side, x] : std::map<std::string, float>{{"L", -1.0f}, {"R", 1.0f}}) {
        // These points repeat the bone positions in AddSkeleton() and must change together with
        // them, otherwise the limbs would turn around a point beside their joint. The ankle has no
        // bone, which is why the foot follows the shin.
        const Vector3 shoulder{0.235f * x, 1.4f, 0}, elbow{0.29f * x, 1.14f, 0.01f}, hand{0.31f * x, 0.92f, 0.07f};
        const Vector3 hip{0.095f * x, 0.9f, 0}, knee{0.105f * x, 0.5f, 0.02f}, ankle{0.11f * x, 0.1f, 0};
        // The blend may run downwards, from 1.19 to 1.09. The forearm names the same bones and
        // heights the other way round, so both limbs get equal weights at equal heights and bend
        // together: at 1.17 each has 0.8 of Arm and 0.2 of Fore.
        AddLimb(model, shoulder, elbow, 0.062f, 0.05f, clothes.cloth, {"Arm" + side, "Fore" + side, 1.19f, 1.09f});
        AddLimb(model, elbow, hand, 0.05f, 0.038f, clothes.leather, {"Fore" + side, "Arm" + side, 1.09f, 1.19f});
        model.Add(engine::MakeSphere(8), Place(hand, {}, {0.08f, 0.1f, 0.09f}), clothes.skin, {"Hand" + side});
        model.Add(engine::MakeSphere(10), Place(shoulder + Vector3(0.01f * x, 0.02f, 0), {}, {0.17f, 0.13f, 0.17f}),
                  clothes.isHero ? Rgb(0xE3B94C) : clothes.metal, {"Arm" + side});

        AddLimb(model, hip, knee, 0.085f, 0.062f, Rgb(0x4C4A55), {"Leg" + side, "Shin" + side, 0.56f, 0.45f});
        AddLimb(model, knee, ankle, 0.062f, 0.048f, clothes.leather, {"Shin" + side, "Leg" + side, 0.45f, 0.56f});
        model.Add(engine::MakeSphere(8), Place(ankle + Vector3(0, -0.055f, 0.05f), {}, {0.1f, 0.09f, 0.24f}),
                  clothes.leather, {"Shin" + side});
    }
}

void AddSpearAndShield(Model& model, const Clothes& clothes) {
    // The height is 0 because the profiles of the spear already count from the ground, from 0.12
    // up to the tip at 2.38. Shaft, point and collar follow HandR alone and so stay rigid.
    const Vector3 hand{0.31f, 0, 0.08f};
    model.Add(Lathe({{0, 0.12f}, {0.014f, 0.12f}, {0.014f, 2.12f}}, 6), Place(hand), Rgb(0x8A6238), {"HandR"});
    model.Add(Lathe({{0.016f, 2.1f}, {0.02f, 2.14f}, {0.045f, 2.18f}, {0, 2.38f}}, 4), Place(hand, {}, {1, 1, 0.5f}),
              clothes.metal, {"HandR"});
    model.Add(Lathe({{0.016f, 2.02f}, {0.034f, 2.05f}, {0.016f, 2.09f}}, 6), Place(hand), clothes.trim, {"HandR"});

    // Turning by 90 degrees around x points the axis of the disc forward, so heights in the three
    // shield profiles become distance towards the enemy. The shield follows the forearm, not the
    // hand.
    const Matrix4 arm = Place({-0.33f, 1.02f, 0.14f}, {90, -18, 0});
    model.Add(Lathe({{0, -0.03f}, {0.27f, -0.03f}, {0.27f, -0.03f}, {0.27f, 0}, {0.2f, 0.035f}, {0, 0.06f}}, 16), arm,
              clothes.cloth, {"ForeL"});
    model.Add(Lathe({{0.25f, -0.035f}, {0.285f, -0.035f}, {0.285f, 0.01f}, {0.25f, 0.022f}}, 16), arm, clothes.metal,
              {"ForeL"});
    model.Add(Lathe({{0.075f, 0.045f}, {0.06f, 0.085f}, {0, 0.1f}}, 10), arm, clothes.trim, {"ForeL"});
}

void AddSwordAndCape(Model& model, const Clothes& clothes) {
    // Grip, guard and blade are drawn upright around the hand and tilted forward together by 65
    // degrees. Their own placement is multiplied on the right, so it applies before the tilt.
    const Matrix4 hand = Place({0.31f, 0.92f, 0.08f}, {65, 0, 0});
    model.Add(Lathe({{0, -0.1f}, {0.016f, -0.09f}, {0.016f, 0.06f}}, 6), hand, clothes.leather, {"HandR"});
    model.Add(engine::MakeBox(), hand * Place({0, 0.07f, 0}, {}, {0.03f, 0.03f, 0.2f}), Rgb(0xE3B94C), {"HandR"});
    model.Add(Lathe({{0.034f, 0.08f}, {0.03f, 0.75f}, {0, 0.92f}}, 4), hand * Place({0, 0, 0}, {}, {0.35f, 1, 1}),
              clothes.metal, {"HandR"});
    // The cape hangs from the shoulders and follows the hips below.
    model.Add(Lathe({{0, 0.36f}, {0.34f, 0.34f}, {0.3f, 0.7f}, {0.24f, 1.1f}, {0.2f, 1.4f}, {0.1f, 1.46f}}, 12),
              Place({0, 0, -0.15f}, {-4, 0, 0}, {1, 1, 0.22f}), clothes.trim, {"Hips", "Spine", 0.8f, 1.2f});
}

// Turns are Euler angles in degrees relative to the parent bone, moves are offsets from the
// resting place. A positive x angle tips upright parts such as the spine forward, but swings
// hanging ones such as a leg backward. Both weapons share these movements.
void AddMovements(Model& model) {
    // In a looping movement each track ends with the value it begins with, at the same last time,
    // so that the repeat shows no jump.
    Movement idle{"idle", true, {}, {}};
    idle.turns["Spine"] = {{0, {0, 0, 0}}, {1.2f, {2.5f, 2, 0}}, {2.4f, {0, 0, 0}}};
    idle.turns["Head"] = {{0, {0, 0, 0}}, {0.8f, {0, 14, 0}}, {1.7f, {-2, -10, 0}}, {2.4f, {0, 0, 0}}};
    idle.turns["ArmL"] = {{0, {-14, 0, 0}}, {1.2f, {-18, 0, -3}}, {2.4f, {-14, 0, 0}}};
    idle.turns["ArmR"] = {{0, {-8, 0, 3}}, {1.2f, {-8, 0, 5}}, {2.4f, {-8, 0, 3}}};
    idle.turns["HandR"] = {{0, {8, 0, 0}}, {2.4f, {8, 0, 0}}};
    idle.moves["Hips"] = {{0, {0, 0, 0}}, {1.2f, {0, -0.012f, 0}}, {2.4f, {0, 0, 0}}};

    Movement run{"run", true, {}, {}};
    // The right leg does what the left does, half a cycle of 0.3 seconds later; the shins follow
    // the same rule. A knee bends to 80 degrees while its leg swings forward, and the hips sink
    // whenever the legs are furthest apart, so twice per cycle.
    run.turns["LegL"] = {{0, {-42, 0, 0}}, {0.3f, {32, 0, 0}}, {0.6f, {-42, 0, 0}}};
    run.turns["LegR"] = {{0, {32, 0, 0}}, {0.3f, {-42, 0, 0}}, {0.6f, {32, 0, 0}}};
    run.turns["ShinL"] = {{0, {14, 0, 0}}, {0.3f, {30, 0, 0}}, {0.45f, {80, 0, 0}}, {0.6f, {14, 0, 0}}};
    run.turns["ShinR"] = {{0, {30, 0, 0}}, {0.15f, {80, 0, 0}}, {0.3f, {14, 0, 0}}, {0.6f, {30, 0, 0}}};
    run.turns["ArmL"] = {{0, {15, 0, -8}}, {0.3f, {-35, 0, -8}}, {0.6f, {15, 0, -8}}};
    run.turns["ArmR"] = {{0, {-25, 0, 8}}, {0.3f, {10, 0, 8}}, {0.6f, {-25, 0, 8}}};
    run.turns["ForeR"] = {{0, {-45, 0, 0}}, {0.6f, {-45, 0, 0}}};
    // The x angles add up along Spine, ArmR, ForeR and HandR. Ignoring the other axes, the hand is
    // tilted by 10 - 25 - 45 + 95 = 35 degrees at the start, so changing one of these tracks also
    // tilts the weapon.
    run.turns["HandR"] = {{0, {95, 0, 0}}, {0.3f, {80, 0, 0}}, {0.6f, {95, 0, 0}}};
    run.turns["Spine"] = {{0, {10, 8, 0}}, {0.3f, {10, -8, 0}}, {0.6f, {10, 8, 0}}};
    run.moves["Hips"] = {{0, {0, -0.03f, 0}},
                         {0.15f, {0, 0.03f, 0}},
                         {0.3f, {0, -0.03f, 0}},
                         {0.45f, {0, 0.03f, 0}},
                         {0.6f, {0, -0.03f, 0}}};

    // Wind up until 0.3, strike at 0.5, hold until 0.65, then return to zero. The angles of the
    // arm chain sum to 82 degrees at 0.3 and 94 at 0.5, which keeps an upright spear nearly level
    // while it is thrust forward.
    Movement attack{"attack", false, {}, {}};
    attack.turns["Spine"] = {
        {0, {0, 0, 0}}, {0.3f, {-6, 32, 0}}, {0.5f, {16, -28, 0}}, {0.65f, {14, -24, 0}}, {1, {0, 0, 0}}};
    attack.turns["ArmR"] = {
        {0, {0, 0, 0}}, {0.3f, {48, 0, 10}}, {0.5f, {-72, 0, 0}}, {0.65f, {-70, 0, 0}}, {1, {0, 0, 0}}};
    attack.turns["ForeR"] = {
        {0, {0, 0, 0}}, {0.3f, {-85, 0, 0}}, {0.5f, {-8, 0, 0}}, {0.65f, {-10, 0, 0}}, {1, {0, 0, 0}}};
    attack.turns["HandR"] = {
        {0, {0, 0, 0}}, {0.3f, {125, 0, 0}}, {0.5f, {158, 0, 0}}, {0.65f, {158, 0, 0}}, {1, {0, 0, 0}}};
    attack.turns["LegL"] = {
        {0, {0, 0, 0}}, {0.3f, {-12, 0, 0}}, {0.5f, {-38, 0, 0}}, {0.65f, {-36, 0, 0}}, {1, {0, 0, 0}}};
    attack.turns["ShinL"] = {{0, {0, 0, 0}}, {0.5f, {34, 0, 0}}, {0.65f, {32, 0, 0}}, {1, {0, 0, 0}}};
    attack.turns["LegR"] = {
        {0, {0, 0, 0}}, {0.3f, {10, 0, 0}}, {0.5f, {32, 0, 0}}, {0.65f, {30, 0, 0}}, {1, {0, 0, 0}}};
    attack.moves["Hips"] = {{0, {0, 0, 0}},
                            {0.3f, {0, -0.02f, -0.06f}},
                            {0.5f, {0, -0.1f, 0.2f}},
                            {0.65f, {0, -0.1f, 0.2f}},
                            {1, {0, 0, 0}}};

    Movement hit{"hit", false, {}, {}};
    hit.turns["Spine"] = {{0, {0, 0, 0}}, {0.1f, {-24, 12, 0}}, {0.45f, {0, 0, 0}}};
    hit.turns["Head"] = {{0, {0, 0, 0}}, {0.1f, {-18, 0, 0}}, {0.45f, {0, 0, 0}}};
    hit.moves["Hips"] = {{0, {0, 0, 0}}, {0.1f, {0, -0.02f, -0.12f}}, {0.45f, {0, 0, 0}}};

    // The last keys don't return to rest: the hips end at 0.95 - 0.8 = 0.15 above the ground with
    // the figure on its back.
    Movement die{"die", false, {}, {}};
    die.turns["Hips"] = {{0, {0, 0, 0}}, {0.35f, {-12, 0, 0}}, {0.8f, {-80, 0, 6}}, {1.1f, {-86, 0, 6}}};
    die.moves["Hips"] = {
        {0, {0, 0, 0}}, {0.35f, {0, -0.12f, -0.1f}}, {0.8f, {0, -0.78f, -0.3f}}, {1.1f, {0, -0.8f, -0.3f}}};
    die.turns["LegL"] = {{0, {0, 0, 0}}, {0.35f, {-35, 0, 0}}, {1.1f, {-10, 0, -8}}};
    die.turns["ShinL"] = {{0, {0, 0, 0}}, {0.35f, {60, 0, 0}}, {1.1f, {22, 0, 0}}};
    die.turns["ArmL"] = {{0, {0, 0, 0}}, {1.1f, {0, 0, -50}}};
    die.turns["ArmR"] = {{0, {0, 0, 0}}, {1.1f, {0, 0, 60}}};

    // The loop below adds tracks only where a movement has none, since emplace() keeps existing
    // ones. The value is the first key of idle, or zero if idle doesn't turn the bone: hit gets
    // -14 degrees for ArmL and zero for LegL. The bones that idle turns all occur in the other
    // four, so the list does without it. Moves need no filling, as each movement has a track for
    // Hips.
    model.movements = {idle, run, attack, hit, die};
    // Every movement sets all bones, so that nothing remains of the one before it.
    for (auto& movement : model.movements)
        for (auto& other : {run, attack, hit, die})
            for (auto& [bone, keys] : other.turns)
                movement.turns.emplace(bone, idle.turns.contains(bone) ? std::vector{idle.turns[bone][0]}
                                                                       : std::vector{Key{0, {0, 0, 0}}});
}

}  // namespace

Model Figure(const Color& cloth, const Color& trim, bool isHero) {
    Clothes clothes{cloth, trim};
    clothes.isHero = isHero;
    Model model;
    // The bones must exist before any part is added, because Model::Add() looks up joints by name
    // and throws if there is no such bone.
    AddSkeleton(model);
    AddBody(model, clothes);
    AddLimbs(model, clothes);
    isHero ? AddSwordAndCape(model, clothes) : AddSpearAndShield(model, clothes);
    AddMovements(model);
    return model;
}

}  // namespace art
