// The text format of chats, mails and notices: converts what players write, and parses it for display.
#pragma once

#include "base/callback.h"
#include "base/maths.h"

namespace XUI {

// Players write "120,45" for a position on the map and "face3" for a picture. Positions outside the map are left as
// they are.
using IsOnMap = base::FunctionRef<bool(const base::Vector2& place)>;
std::string PlacesToLinks(const std::string& text, IsOnMap isOnMap);
std::string PlacesInBrackets(const std::string& text, IsOnMap isOnMap);  // "(120,45)"
std::string FacesToPictures(const std::string& text);

// A parsed text with <a type=2 value=77>words to tap</a> and <quad name=3 size=50 width=1/>. `shown` has the markup of
// all texts (engine/canvas/text_markup.h) instead, with links as coloured words. Letters are counted in `shown`,
// including that markup.
struct RichTextContent {
    struct Link {
        int type;
        std::string value;
        size_t begin, end;  // letters
    };
    struct Picture {
        std::string name;
        size_t letter;  // at which its tag begins
    };
    std::string shown;
    std::vector<Link> links;
    std::vector<Picture> pictures;
};
RichTextContent ReadRichText(std::string_view text);

}  // namespace XUI
