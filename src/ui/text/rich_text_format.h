// What players and scripts write in chats, mails and notices, and what of it is shown.
#pragma once

#include "base/callback.h"
#include "base/maths.h"

namespace XUI {

// Players write "120,45" for a place on the map and "face3" for a picture. What the map doesn't have is left alone.
using IsOnMap = base::FunctionRef<bool(const base::Vector2& place)>;
std::string PlacesToLinks(const std::string& text, IsOnMap isOnMap);
std::string PlacesInBrackets(const std::string& text, IsOnMap isOnMap);  // "(120,45)"
std::string FacesToPictures(const std::string& text);

// The marks <a type=2 value=77>words to tap</a> and <quad name=3 size=50 width=1/>. Letters are counted in what is
// shown, where the marks of all texts (engine/canvas/text_markup.h) take the place of these.
struct RichTextContent {
    struct Link {
        int type;
        std::string value;
        size_t begin, end;  // letters
    };
    struct Picture {
        std::string name;
        size_t letter;  // at which its mark begins
    };
    std::string shown;
    std::vector<Link> links;
    std::vector<Picture> pictures;
};
RichTextContent ReadRichText(std::string_view text);

}  // namespace XUI
