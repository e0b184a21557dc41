// What tracks of a cinema steer beside its objects: its own course, the interface, and the light and the air of the
// scene.
#pragma once

#include "cinema/behaviours/cinema_behaviour.h"

namespace Cinema {

// Its tracks jump to other frames (GotoFrame), name frames to jump to (TagName) and tell events (EvtName).
class CinemaController : public CinemaBehaviour {
public:
    int GotoFrame = 0;  // the cinema's clock reads the track itself
    std::string TagName;

    void NotifyEvent(const std::string& evtName);

protected:
    void Register(CinemaUnit& cinemaUnit) override;
    void UnRegister(CinemaUnit& cinemaUnit) override;

private:
    void CmdGotoTag(const std::vector<base::Value>& args);
};

// What it hides or covers comes back with the end of the play, also of one that is cut short.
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

    bool mShowMainUI = true;  // as long as nobody hides it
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

// These have nothing of their own: they are the engine's settings for tracks.
class CinemaFogController : public CinemaBehaviour {};
class CinemaAmbientController : public CinemaBehaviour {};
class CinemaShadowController : public CinemaBehaviour {};

}  // namespace Cinema
