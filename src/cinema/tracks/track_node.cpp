#include "cinema/tracks/track_node.h"

#include "cinema/cinema_unit.h"

namespace Cinema {

using engine::Transform;

bool TrackNode::Init(CinemaUnit& cinemaUnit, std::shared_ptr<TrackData> data) {
    mCinemaUnit = &cinemaUnit;
    mData = std::move(data);
    for (auto& key : mData->mFrameList)
        if (!Accepts(*key->mParamData)) return false;
    if (const ActorNode* actor = cinemaUnit.FindActor(mData->ActorName())) {
        std::string path = mData->ActorPath();
        Transform* node = actor->GetTransform();
        mDependNode = node && !path.empty() ? node->Find(path) : node;
    }
    originNode_ = mDependNode;
    return mDependNode && InitComponent();
}

bool TrackNode::Bind(Transform* target) {
    if (originNode_) originNode_->GetObject().SetActive(false);
    mDependNode = target;
    return InitComponent();
}

bool TrackNode::UnBind() {
    mDependNode = originNode_;
    if (mDependNode) mDependNode->GetObject().SetActive(true);
    return InitComponent();
}

bool TrackNode::InActor(const Transform& actor) const {
    const Transform* root = mCinemaUnit->Root();
    for (const Transform* at = mDependNode.Get(); at && at != root; at = at->Parent()) {
        if (at == &actor) return true;
        if (at->Parent() && at->Parent()->Name() == CinemaUnit::MOUNT_NODE) return false;
    }
    return false;
}

// Playing

void TrackNode::EndPlay() {
    segment_ = NONE;
    segmentBegan_ = 0;
}

void TrackNode::Update(int32_t frameIdx, float modTime, float lifeTime) {
    size_t segment = FindSegment(frameIdx);
    if (segment != std::exchange(segment_, segment)) {
        if (segment != NONE) OnEnter(frameIdx, modTime, lifeTime);
    } else if (segment != NONE) {
        OnTick(frameIdx, modTime, lifeTime);
    }
}

size_t TrackNode::FindSegment(int32_t frameIdx) const {
    auto& keys = mData->mFrameList;
    for (size_t i = 0; i < keys.size(); ++i)
        if (keys[i]->mFrameIdx <= frameIdx && (i + 1 == keys.size() || frameIdx < keys[i + 1]->mFrameIdx)) return i;
    return NONE;
}

bool TrackNode::IsBlending() const {
    return CanBlend() && segment_ + 1 < mData->mFrameList.size() && mData->mFrameList[segment_]->mParamData->mIsBetween;
}

float TrackNode::SecondsSinceKey(int32_t frameIdx, float modTime) const {
    return float(int64_t(frameIdx) - mData->mFrameList[segment_]->mFrameIdx) / float(mCinemaUnit->FPS()) + modTime;
}

// A value that stays is applied at its own frame. A jump into the middle of it changes nothing, unless the key says so.
void TrackNode::OnEnter(int32_t frameIdx, float modTime, float lifeTime) {
    const size_t segment = segment_;
    const KeyFrameData& key = *mData->mFrameList[segment];
    if (IsBlending() || frameIdx == key.mFrameIdx || key.mParamData->mValidSection) {
        segmentBegan_ = lifeTime - SecondsSinceKey(frameIdx, modTime);
        SetNodeParam(*key.mParamData);
        if (segment_ != segment) return;  // the value has made the cinema jump, or end
    }
    OnTick(frameIdx, modTime, lifeTime);
}

void TrackNode::OnTick(int32_t frameIdx, float modTime, float lifeTime) {
    if (IsBlending()) Blend(SecondsSinceKey(frameIdx, modTime));
    SetNodeElapse(std::max(lifeTime - segmentBegan_, 0.0f));
}

void TrackNode::Blend(float elapsed) {
    const KeyFrameData &from = *mData->mFrameList[segment_], &to = *mData->mFrameList[segment_ + 1];
    float length = float(int64_t(to.mFrameIdx) - from.mFrameIdx) / float(mCinemaUnit->FPS());
    float rate = from.mParamData->mCurve.Evaluate(elapsed / length);
    SetBetweenParam(Between(*from.mParamData, *to.mParamData, rate));
}

const ParamData& TrackNode::Between(const ParamData& first, const ParamData&, float) {
    return first;
}

}  // namespace Cinema
