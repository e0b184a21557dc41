// Components through which tracks control more than objects: the order of the cinema's frames, the interface, and the
// scene's light and fog.
#pragma once

#include "cinema/behaviours/cinema_behaviour.h"

namespace Cinema {

// Its tracks jump to other frames (GotoFrame), name frames to jump to (TagName) and send events (EvtName).
class CinemaController : public CinemaBehaviour {
public:
    int GotoFrame = 0;  // setting it does nothing: the cinema takes the jumps from the keys of the GotoFrame track
    std::string TagName;

    void NotifyEvent(const std::string& evtName);

protected:
    void Register(CinemaUnit& cinemaUnit) override;
    void UnRegister(CinemaUnit& cinemaUnit) override;

private:
    void CmdGotoTag(const std::vector<base::Value>& args);
};

// When the cinema ends, even early, the controller shows again what it has hidden or covered.
class CinemaUIController : public CinemaBehaviour {
public:
    bool IsMainUIShown() const { return mShowMainUI; }
    void ShowMainUI(bool show);
    bool IsBlackScreen() const { return mBlackScreen; }
    void ShowTopMask(bool show);
    const base::Color& BlackScreenColor() const { return mBlackScreenColor; }
    void SetTopMaskColor(const base::Color& color);

protected:
    void Register(CinemaUnit& cinemaUnit) override;
    void UnRegister(CinemaUnit& cinemaUnit) override;

private:
    void GiveBack();

    bool mShowMainUI = true;
    bool mBlackScreen = false;
    base::Color mBlackScreenColor = base::Color::BLACK;
};

class CinemaSubtitle : public CinemaBehaviour {
public:
    bool IsShown() const { return mShow; }
    void ShowSubTitle(bool show);
    const std::string& Text() const { return mText; }
    void SetSubTitle(const std::string& text);

private:
    bool mShow = false;
    std::string mText;
};

// These classes have no members: DESCRIBE gives them properties that read and change global settings of the engine.
class CinemaFogController : public CinemaBehaviour {};
class CinemaAmbientController : public CinemaBehaviour {};
class CinemaShadowController : public CinemaBehaviour {};

}  // namespace Cinema
