/*
 * Shows a character through a camera of its own and lets the user turn it and switch between a
 * half and a full view. Load prepares shadows, camera, gestures and lighting, then requests the
 * character. When that has loaded, OnModelLoaded connects the camera to the character's settings
 * and applies the view chosen so far. Update then drives camera moves and the character, and
 * Dispose gives everything back. Open previews share one Taken object, which holds what the game
 * had before and decides which preview reacts to gestures.
 */
#include "preview/preview_camera.h"

#include "base/describe.h"
#include "cinema/cinema_manager.h"
#include "config/config_data_manager.h"
#include "config/tables/ModelTemplate.h"
#include "config/tables/OptionalDefaultConfig.h"

namespace Client {

using engine::DragGesture, engine::TapGesture;
using Input::InputManager;

void CharacterPreviewCamera::Load(const std::string& path) {
    // path_ holds the path really used. After a fallback below, asking for the same invalid path
    // again therefore loads the default character once more.
    if (path == path_ || disposed_) return;
    path_ = path;
    if (!Cinema::CinemaManager::Instance().IsValid(path)) {
        auto& tables = ConfigDataManager::Instance();
        auto* model = tables.GetModelTemplate(tables.OptionalDefaultConfigRef->DefaultHeroModelId);
        if (model) path_ = model->CinemaPath;
    }
    // Must come before the character is requested, because OnModelLoaded needs the camera and
    // param_.
    CreatePreviewCamera();
    characterStatus_.CreateCharacter(path_, {this, &CharacterPreviewCamera::OnModelLoaded});
}

// Runs on each Load, but the camera and param_ are made only once and kept for the next character.
void CharacterPreviewCamera::CreatePreviewCamera() {
    TakeShadows();
    if (!PreviewCamera) {
        auto& object = engine::SceneObject::Create("PreviewCamera");
        object.SetTag("PreviewCamera");
        auto& camera = object.Add<engine::Camera>();
        camera.clearFlags = engine::ClearFlags::SolidColor;
        camera.backgroundColor = {0, 0, 0, 1};
        camera.cullingMask = 0;
        // A layer that doesn't exist has a negative number, and shifting by that would be
        // undefined. Layers 8 and 9 would give the mask 0x300.
        for (const char* layer : {CHARACTER_LAYER, Animation01_LAYER})
            if (int number = engine::SceneObject::LayerByName(layer); number >= 0) camera.cullingMask |= 1 << number;
        camera.depth = 2;
        PreviewCamera = &camera;
        TakeGestures();
    }
    worldHidden_ = WorldPicture::Instance().Hide();
    if (param_) return;
    param_ = std::make_shared<CharViewSceneRenderParam>();
    param_->Prepare();
}

void CharacterPreviewCamera::OnModelLoaded(engine::SceneObject& root) {
    if (auto* config = root.GetBelow<CharacterPreviewCameraConfig>(true)) {
        Init(PreviewCamera.Get(), config);
        // Applies the view that was last asked for, perhaps before the character was there, and
        // jumps to it without a move.
        Set(setType_, false);
    }
    auto* light = root.GetBelow<LightParamBehaviour>(true);
    if (light && param_) param_->SetRenderParam(*light);
}

void CharacterPreviewCamera::Init(engine::Camera* camera, CharacterPreviewCameraConfig* config) {
    if (!camera || !config) return;
    camera_ = std::make_shared<XCamera>(*camera);
    config_ = config;
    actionMngr_.RemoveAction<CameraAction::ActionMoveLerp>();  // from the previous character
    camera->fieldOfView = config->InitFov > 0 ? config->InitFov : CharacterPreviewCameraConfig::DEFAULT_FOV;
}

void CharacterPreviewCamera::Set(CameraType type, bool doCameraAction) {
    // Remembered even if there is no character yet; OnModelLoaded then calls Set again with it.
    setType_ = type;
    if (!config_ || !camera_) return;
    const bool isNear = type == CameraType::Full || type == CameraType::StarFull;
    const base::Vector3& position = isNear ? config_->NearPos : config_->FarPos;
    const base::Vector3& rotation = isNear ? config_->NearRotation : config_->FarRotation;
    // A MoveTime of 0 means a jump, even if a move was asked for.
    if (doCameraAction && config_->MoveTime != 0) {
        auto action = std::make_shared<CameraAction::ActionMoveLerp>(position, rotation, config_->MoveTime);
        // The manager and the camera get the same action object, and Update keeps the manager
        // running.
        actionMngr_.AddAction(action);
        camera_->DoAction(action);
    } else {
        actionMngr_.RemoveAction<CameraAction::ActionMoveLerp>();  // it would go on to the other view
        camera_->SetTransform(position, rotation, false);
    }
    characterStatus_.SwitchCharacterStatus(type);
    const bool isHalf = type == CameraType::Half;
    if (param_) param_->SetActive(isHalf);
    if (onChangeCharacterView_) onChangeCharacterView_(isHalf);
}

void CharacterPreviewCamera::Update() {
    actionMngr_.Update();
    characterStatus_.Update();
}

void CharacterPreviewCamera::TakeShadows() {
    // The service holds only a weak pointer, so the shared object lives exactly as long as some
    // preview holds it. Its constructor saves the game's shadows, so it must be created before
    // Apply replaces them.
    auto& current = engine::Current().Service<std::weak_ptr<Taken>>();
    if (!taken_) taken_ = current.lock();
    if (!taken_) current = taken_ = std::make_shared<Taken>();
    ShadowParam{CHARACTER_PREVIEW_SHADOW_DISTANCE, CHARACTER_PREVIEW_SHADOW_PROJECTION_MODE}.Apply();
}

// A drag turns the character, a tap changes the view.

void CharacterPreviewCamera::TakeGestures() {
    auto& input = InputManager::Instance();
    // Only the first preview stores the listeners it displaces. A later one would store those of
    // other previews as if they were the game's.
    if (!std::exchange(taken_->hasGestures, true)) {
        taken_->drags = input.MonopolizeListener<DragGesture>({this, &CharacterPreviewCamera::OnDrag});
        taken_->taps = input.MonopolizeListener<TapGesture>({this, &CharacterPreviewCamera::OnTap});
    }
    input.AddListener<DragGesture>({this, &CharacterPreviewCamera::OnDrag});
    input.AddListener<TapGesture>({this, &CharacterPreviewCamera::OnTap});
    taken_->hearing.push_back(this);
}

// Runs when the last preview lets go of the shared object.
CharacterPreviewCamera::Taken::~Taken() {
    shadows.Apply();
    auto& input = InputManager::Instance();
    for (auto& listener : drags) input.AddListener<DragGesture>(listener);
    for (auto& listener : taps) input.AddListener<TapGesture>(listener);
}

void CharacterPreviewCamera::OnDrag(const DragGesture& gesture) {
    constexpr float DEGREES_PER_PIXEL = 0.5f;
    // The character can't be turned in the half view, nor by a preview that isn't the latest.
    if (setType_ == CameraType::Half || !Hears()) return;
    if (gesture.phase == engine::GesturePhase::Started) {
        draggingFinger_ = gesture.finger;
    } else if (draggingFinger_ == gesture.finger) {
        // Only the finger that started last turns the character, so a second finger doesn't add
        // its movement. 90 pixels turn it by 45 degrees.
        if (gesture.phase == engine::GesturePhase::Updated)
            characterStatus_.RotateCharacter(gesture.movement.x * DEGREES_PER_PIXEL);
        else
            draggingFinger_.reset();
    }
}

void CharacterPreviewCamera::OnTap(const TapGesture&) {
    // StarFull also goes to Half, and the next tap then leads to Full, not back to StarFull.
    if (Hears()) Set(setType_ == CameraType::Half ? CameraType::Full : CameraType::Half, true);
}

void CharacterPreviewCamera::Dispose() {
    // The destructor calls this too, so a second call must do nothing.
    if (std::exchange(disposed_, true)) return;
    if (!taken_) ShadowParam{20, engine::ShadowProjection::StableFit}.Apply();  // defaults, as no old ones were saved
    worldHidden_ = nullptr;
    characterStatus_.Dispose();
    if (PreviewCamera) PreviewCamera->GetObject().Destroy();
    actionMngr_.Dispose();
    // Must happen before taken_ is released: another preview may keep the shared object alive, and
    // this pointer would dangle in it.
    if (taken_) std::erase(taken_->hearing, this);
    taken_ = nullptr;
    if (param_) std::exchange(param_, nullptr)->Dispose();
    config_ = nullptr;
    onChangeCharacterView_ = nullptr;
    // The handlers point to this object, so they must not outlive it.
    InputManager::Instance().RemoveListener<DragGesture>({this, &CharacterPreviewCamera::OnDrag});
    InputManager::Instance().RemoveListener<TapGesture>({this, &CharacterPreviewCamera::OnTap});
}

DESCRIBE(CharacterPreviewCamera::CameraType, "Client.CharacterPreviewCamera.CameraType") {
    VALUES(Half, Full, StarFull);
}

DESCRIBE(CharacterPreviewCamera, "Client.CharacterPreviewCamera") {
    type.constructor<>();
    MEMBERS(Load, Set, Init, SetOnChangeCharacterView, SetCharacterDarkStyle, Update, Dispose,
            CHARACTER_PREVIEW_SHADOW_DISTANCE, CHARACTER_PREVIEW_SHADOW_PROJECTION_MODE, PreviewCamera);
}

}  // namespace Client
