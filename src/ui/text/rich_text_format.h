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

// The result of parsing a text with links, <a type=2 value=77>words to tap</a>, and pictures,
// <quad name=3 size=50 width=1/>. `shown` is the text to display: it has only the markup that all texts understand
// (engine/canvas/text_markup.h), so links have become coloured words. `begin`, `end` and `letter` count the letters of
// `shown`, including those of its tags.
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
