#include "platform/ui/other_font.h"

#include <QFontInfo>

namespace zintra {
namespace {

// Without the maker, which the font window adds where several offer a font: "Nimbus Sans [urw]".
QString FamilyOf(const QString& family) {
    return family.section(" [", 0, 0);
}

}  // namespace

std::optional<FontChoice> AskOtherFont(CommonDialogs& dialogs, const FontChoice& inForce) {
    // The window can only show a font that is there: the one that stands in for a missing one.
    const QString shown = FamilyOf(QFontInfo(inForce.Font).family());
    FontChoice choice = inForce;
    choice.Font.setFamily(shown);
    std::optional<FontChoice> answer = dialogs.AskFont(choice);
    if (!answer) return answer;
    const QString chosen = FamilyOf(answer->Font.family());
    answer->Font.setFamily(chosen == shown ? inForce.Font.family() : chosen);
    return answer;
}

}  // namespace zintra
