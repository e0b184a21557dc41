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
    int layer = SceneObject::LayerByName(value.mVal);
    if (mDependNode && layer >= 0) mDependNode->GetObject().SetLayer(layer, true);
}

// Position

void TransformPositionTrackNode::Apply(const TransformPositionParamData& value) {
    if (mDependNode) mDependNode->SetLocalPosition(value.mVal);
}

void TransformPositionTrackNode::SetBetween(const ParamData& first, const ParamData& second, float rate) {
    auto& from = static_cast<const TransformPositionParamData&>(first);
    auto& to = static_cast<const TransformPositionParamData&>(second);
    auto& controls = from.mCtrlPosList;
    const bool isCurve = from.mCurveType == CurveType::BEZIER && controls.size() >= 2;
    if (mDependNode)
        mDependNode->SetLocalPosition(isCurve ? Framework::Algorithm::CalculateCubicBezierPoint(
                                                    rate, from.mVal, controls[0], controls[1], to.mVal)
                                              : Lerp(from.mVal, to.mVal, rate));
}

// Rotation

void TransformRotationTrackNode::Apply(const TransformRotationParamData& value) {
    if (mDependNode) mDependNode->SetLocalRotation(value.mVal);
}

// Full turns are made on the way, about the axis that leads to the next key. Without such an axis there are none.
void TransformRotationTrackNode::SetBetween(const ParamData& first, const ParamData& second, float rate) {
    auto& from = static_cast<const TransformRotationParamData&>(first);
    auto& to = static_cast<const TransformRotationParamData&>(second);
    float angle = Angle(from.mVal, to.mVal);
    constexpr float SAME = 0.001f;
    float factor = angle > SAME ? float(from.mCircleCount) * 360 / angle + 1 : 1;
    if (mDependNode) mDependNode->SetLocalRotation(SlerpUnclamped(from.mVal, to.mVal, factor * rate));
}

// Scale

void TransformZoomTrackNode::Apply(const TransformZoomParamData& value) {
    if (mDependNode) mDependNode->SetLocalScale(value.mVal);
}

void TransformZoomTrackNode::SetBetween(const ParamData& first, const ParamData& second, float rate) {
    if (mDependNode)
        mDependNode->SetLocalScale(Lerp(static_cast<const TransformZoomParamData&>(first).mVal,
                                        static_cast<const TransformZoomParamData&>(second).mVal, rate));
}

// Parent

void TransformParentTrackNode::Apply(const TransformParamData& value) {
    if (!mDependNode) return;
    Transform* parent = mCinemaUnit->Root();
    if (Transform* target = mCinemaUnit->FindObject(value)) {
        parent = target->Find(CinemaUnit::MOUNT_NODE);
        if (!parent) parent = &SceneObject::Create(CinemaUnit::MOUNT_NODE, target).GetTransform();
    }
    if (parent && !parent->IsChildOf(*mDependNode)) mDependNode->SetParent(parent, false);
}

}  // namespace Cinema
