/*
 * Applies track values to the object in mDependNode, and does nothing if there is none. The
 * Between() overloads only compute: PlacementTrackNode::SetBetween() hands their result to the
 * object's setter. The enable, layer and parent tracks don't blend, so they act only when a key is
 * applied.
 */
#include "cinema/tracks/transform_nodes.h"

#include "cinema/cinema_unit.h"
#include "utils/algorithm.h"

namespace Cinema {

using namespace base;
using engine::SceneObject, engine::Transform;

void TransformEnableTrackNode::Apply(const BoolParamData& value) {
    if (mDependNode) mDependNode->GetObject().SetActive(value.mVal);
}

void TransformLayerTrackNode::Apply(const StringParamData& value) {
    // A negative layer leaves the object on its present one.
    int layer = SceneObject::LayerByName(value.mVal);
    if (mDependNode && layer >= 0) mDependNode->GetObject().SetLayer(layer, true);
}

Vector3 Between(const TransformPositionParamData& from, const TransformPositionParamData& to, float rate) {
    auto& controls = from.mCtrlPosList;
    // A cubic curve needs both control points; with fewer, the path is a straight line.
    if (from.mCurveType != CurveType::BEZIER || controls.size() < 2) return Lerp(from.mVal, to.mVal, rate);
    return Framework::Algorithm::CalculateCubicBezierPoint(rate, from.mVal, controls[0], controls[1], to.mVal);
}

// `mCircleCount` adds full turns to the rotation from one key to the next, about the same axis. If both keys are equal,
// there is no axis, and so no turns.
Quaternion Between(const TransformRotationParamData& from, const TransformRotationParamData& to, float rate) {
    const Quaternion way = glm::conjugate(from.mVal) * to.mVal;
    // A quaternion and its negative are the same rotation, so the sign of the dot product decides
    // which way the axis points.
    const float side = glm::dot(from.mVal, to.mVal) < 0 ? -1 : 1;
    // With mCircleCount 2, rate 0.25 adds 180 degrees and rate 1 adds 720, which are whole turns,
    // so the blend still ends at the next key's rotation.
    const Quaternion turns = AngleAxis(float(from.mCircleCount) * 360 * rate, side * Vector3(way.x, way.y, way.z));
    return SlerpUnclamped(from.mVal, to.mVal, rate) * turns;
}

Vector3 Between(const TransformZoomParamData& from, const TransformZoomParamData& to, float rate) {
    return Lerp(from.mVal, to.mVal, rate);
}

void TransformParentTrackNode::Apply(const TransformParamData& value) {
    if (!mDependNode) return;
    Transform* parent = mCinemaUnit->Root();
    if (Transform* target = mCinemaUnit->FindObject(value)) {
        // The mount node is created once for each target and found again by later keys.
        parent = target->Find(CinemaUnit::MOUNT_NODE);
        if (!parent) parent = &SceneObject::Create(CinemaUnit::MOUNT_NODE, target).GetTransform();
    }
    // A parent below the object itself would close a loop in the hierarchy.
    if (parent && !parent->IsChildOf(*mDependNode)) mDependNode->SetParent(parent, false);
}

}  // namespace Cinema
