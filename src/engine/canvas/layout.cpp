/*
 * Collects the layout controllers that a change affects and runs them in a fixed order. Marking
 * puts controllers on a shared list; Update moves them into a sorted queue, arranges them one by
 * one and takes in whatever gets marked meanwhile, for a limited number of rounds. SizeOf combines
 * what an object's sources say about its size, and the two fitters here set their own rectangle
 * from that or from a ratio.
 */
#include "engine/canvas/layout.h"

#include "engine/frame_loop.h"

namespace engine {

using namespace base;

DESCRIBE(LayoutController, "LayoutController") {
    type.base<Component>();
}

DESCRIBE(LayoutElement, "LayoutElement") {
    type.base<Component>();
    MEMBERS(ignoreLayout, minWidth, minHeight, preferredWidth, preferredHeight, flexibleWidth, flexibleHeight,
            layoutPriority);
}

DESCRIBE(ContentSizeFitter::FitMode, "ContentSizeFitter.FitMode") {
    VALUES(Unconstrained, MinSize, PreferredSize);
}

DESCRIBE(ContentSizeFitter, "ContentSizeFitter") {
    type.base<LayoutController>();
    MEMBERS(horizontalFit, verticalFit);
}

DESCRIBE(AspectRatioFitter::AspectMode, "AspectRatioFitter.AspectMode") {
    VALUES(None, WidthControlsHeight, HeightControlsWidth, FitInParent, EnvelopeParent);
}

DESCRIBE(AspectRatioFitter, "AspectRatioFitter") {
    type.base<LayoutController>();
    MEMBERS(aspectMode, aspectRatio);
}

// When controllers run

namespace {

struct Changes {
    // Starts as true, so the first update runs all the controllers that are listed by then.
    bool all = true;
    std::vector<Ref<LayoutController>> marked;
    Event<> beforeLayout;
};

// When a controller runs. Widths come first, as heights may depend on them, and outer objects before inner ones. A
// controller whose turn has already passed waits for the next round.
struct Turn {
    // The comparison goes through the fields in the order of their declaration, so this order is
    // the order of the layout: round, axis, depth, then place among equals.
    int round;
    Axis axis;
    int depth;
    size_t place;
    auto operator<=>(const Turn&) const = default;
};

}  // namespace

struct Layout::Marks {
    // The flag keeps a controller from being listed twice. Inactive ones are left out, as OnEnable
    // marks them when they come back.
    static void Add(Changes& changes, LayoutController& controller) {
        if (controller.isMarked_ || !controller.IsActiveAndEnabled()) return;
        controller.isMarked_ = true;
        changes.marked.emplace_back(&controller);
    }
    static std::vector<Ref<LayoutController>> Take(Changes& changes) {
        if (std::exchange(changes.all, false))
            for (LayoutController* each : LayoutController::All()) Add(changes, *each);
        // Flags are cleared before anything runs, so that a controller can be marked again while
        // others, or it itself, are being arranged. Entries of destroyed controllers are empty by
        // now.
        for (auto& each : changes.marked)
            if (each) each->isMarked_ = false;
        return std::exchange(changes.marked, {});
    }
    static Turn TurnOf(const LayoutController& controller, Axis axis, const Turn& now) {
        int depth = 0;
        for (const Transform* at = &controller.GetTransform(); at; at = at->Parent()) ++depth;
        Turn turn{now.round, axis, depth, controller.Place()};
        // Equal counts as passed, so a controller that is marked during its own turn runs again in
        // the next round. While a vertical turn at depth 2 runs, a newly marked controller at
        // depth 3 gets its horizontal turn in the next round, but its vertical one still in this
        // round.
        if (turn <= now) ++turn.round;
        return turn;
    }
};

void Layout::MarkAll() {
    Current().Service<Changes>().all = true;
}

// A controller depends on its children, and on deeper objects only through further controllers. So marking goes up from
// parent to parent until one has no controller.
void Layout::MarkChanged(const Transform& where) {
    auto& changes = Current().Service<Changes>();
    for (const Transform* at = &where; at; at = at->Parent()) {
        const auto controllers = at->GetObject().GetAll<LayoutController>();
        // The first object may lack a controller, since its parent may be the one that arranges
        // it.
        if (controllers.empty() && at != &where) return;
        for (LayoutController* each : controllers) Marks::Add(changes, *each);
    }
}

Event<>& Layout::BeforeLayout() {
    return Current().Service<Changes>().beforeLayout;
}

void Layout::Update() {
    auto& changes = Current().Service<Changes>();
    // Comes before the marks are taken, so that what the listeners mark is part of this pass.
    changes.beforeLayout();
    constexpr int ROUNDS = 3;  // after the last one, controllers that still change each other wait for the next update
    std::map<Turn, Ref<LayoutController>> queue;
    // Depths start at 1, so this lies before each real turn and the first controllers all get
    // round 0.
    Turn now{};
    auto addMarked = [&] {
        for (const auto& each : Marks::Take(changes))
            for (const Axis axis : {Axis::Horizontal, Axis::Vertical})
                if (each) queue.emplace(Marks::TurnOf(*each, axis, now), each);
    };
    // Marks are taken in after each call, so that a controller affected by the last one can still
    // get its turn in the right order.
    for (addMarked(); !queue.empty() && queue.begin()->first.round < ROUNDS; addMarked()) {
        const Ref<LayoutController> controller = queue.begin()->second;
        now = queue.begin()->first;
        queue.erase(queue.begin());
        // An earlier call may have destroyed or disabled the controller since it was queued.
        if (controller && controller->IsActiveAndEnabled())
            Guarded(*controller, "Arrange", [&] { controller->Arrange(now.axis); });
    }
    // What is left has used up its rounds. Marked again, it is taken up by the next update.
    for (auto& [turn, controller] : queue)
        if (controller) Marks::Add(changes, *controller);
}

void LayoutController::OnAttach() {
    GetObject().GetOrAdd<RectTransform>();
}
void LayoutController::OnEnable() {
    Listed::OnEnable();
    Layout::MarkChanged(GetTransform());
}
void LayoutController::OnDisable() {
    Listed::OnDisable();
    // Without this, a controller that is enabled again before the next layout would count as
    // marked already.
    isMarked_ = false;
    Layout::MarkChanged(GetTransform());
}

// Sizes

LayoutSize SizeOf(const RectTransform& rect, Axis axis) {
    // Of the sources that give a size, those of the highest priority count, and among them the largest size.
    const std::vector<LayoutSource*> sources = rect.GetObject().GetAll<LayoutSource>();
    // Runs separately for each of the three sizes, so they may come from different sources. If an
    // element of priority 1 says a minimum of 50 but no preferred size, and a text of priority 0
    // prefers 80, the result is 50 and 80. Where no source says anything, the size is 0.
    auto find = [&](auto read) {
        float size = 0;
        int priority = std::numeric_limits<int>::min();
        for (const LayoutSource* source : sources) {
            // Each source has to be a Component as well, or this cast throws.
            if (!dynamic_cast<const Component&>(*source).IsActiveAndEnabled()) continue;
            if (source->LayoutPriority() < priority) continue;
            const float said = read(*source);
            // Skipped before the priority is raised, so a source that doesn't say leaves the
            // choice to those of lower priority.
            if (said < 0) continue;
            size = source->LayoutPriority() > priority ? said : std::max(size, said);
            priority = source->LayoutPriority();
        }
        return size;
    };
    LayoutSize size;
    size.min = find([&](const LayoutSource& source) { return source.MinSize(axis); });
    size.preferred = std::max(size.min, find([&](const LayoutSource& source) { return source.PreferredSize(axis); }));
    size.flexible = find([&](const LayoutSource& source) { return source.FlexibleSize(axis); });
    return size;
}

void ContentSizeFitter::Arrange(Axis axis) {
    const FitMode mode = axis == Axis::Horizontal ? horizontalFit : verticalFit;
    auto* rect = dynamic_cast<RectTransform*>(&GetTransform());
    if (mode == FitMode::Unconstrained || !rect) return;
    const LayoutSize size = SizeOf(*rect, axis);
    rect->SetSize(axis, mode == FitMode::MinSize ? size.min : size.preferred);
}

void AspectRatioFitter::Arrange(Axis axis) {
    auto* rect = dynamic_cast<RectTransform*>(&GetTransform());
    if (!rect || aspectRatio <= 0) return;
    const AspectMode mode = aspectMode;
    const float ratio = aspectRatio;
    // Done in the vertical turn, when this round's widths are already set.
    if (mode == AspectMode::WidthControlsHeight && axis == Axis::Vertical) rect->SetSize(axis, rect->Size().x / ratio);
    if (mode == AspectMode::HeightControlsWidth && axis == Axis::Horizontal)
        rect->SetSize(axis, rect->Size().y * ratio);
    // Relies on the two modes that depend on the parent being the last in the enum. They set both
    // axes at once, in the vertical turn, when the parent's size is known in both directions.
    if (mode < AspectMode::FitInParent || axis == Axis::Horizontal) return;
    const auto* parent = dynamic_cast<const RectTransform*>(rect->Parent());
    if (!parent) return;
    const Vector2 room = parent->Size();
    // In a parent of 400 x 100 with a ratio of 2, the parent is the wider one: fitting gives 200 x
    // 100, and enveloping gives 400 x 200.
    const bool isWide = room.x > room.y * ratio;
    rect->SetAnchorMin({0, 0});
    rect->SetAnchorMax({1, 1});
    rect->SetAnchoredPosition({0, 0});
    rect->SetSize(isWide == (mode == AspectMode::FitInParent) ? Vector2(room.y * ratio, room.y)
                                                              : Vector2(room.x, room.x / ratio));
}

}  // namespace engine
