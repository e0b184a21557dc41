// Tracks for an object's visibility, layer, placement and parent. When the cinema ends, they don't restore old values.
#pragma once

#include "cinema/tracks/track_node.h"

namespace Cinema {

class TransformEnableTrackNode final : public TrackNodeOf<BoolParamData> {
protected:
    void Apply(const BoolParamData& value) override;
};

class TransformLayerTrackNode final : public TrackNodeOf<StringParamData> {
protected:
    void Apply(const StringParamData& value) override;
};

// Sets the object's position, rotation or scale, and interpolates it between keys.
template <class Param, auto SET>
class PlacementTrackNode final : public TrackNodeOf<Param> {
protected:
    void Apply(const Param& value) override { Set(value.mVal); }
    bool CanBlend() const override { return true; }
    void SetBetween(const ParamData& from, const ParamData& to, float rate) override {
        Set(Between(static_cast<const Param&>(from), static_cast<const Param&>(to), rate));
    }

private:
    void Set(const typename Param::Held& value) {
        if (this->mDependNode) ((*this->mDependNode).*SET)(value);
    }
};
base::Vector3 Between(const TransformPositionParamData& from, const TransformPositionParamData& to, float rate);
base::Quaternion Between(const TransformRotationParamData& from, const TransformRotationParamData& to, float rate);
base::Vector3 Between(const TransformZoomParamData& from, const TransformZoomParamData& to, float rate);

using engine::Transform;
using TransformPositionTrackNode = PlacementTrackNode<TransformPositionParamData, &Transform::SetLocalPosition>;
using TransformRotationTrackNode = PlacementTrackNode<TransformRotationParamData, &Transform::SetLocalRotation>;
using TransformZoomTrackNode = PlacementTrackNode<TransformZoomParamData, &Transform::SetLocalScale>;

// Attaches the object to the one that the key names, or else to the cinema's root. It keeps its local placement.
class TransformParentTrackNode final : public TrackNodeOf<TransformParamData> {
protected:
    void Apply(const TransformParamData& value) override;
};

}  // namespace Cinema
