// Pictures of the tool buttons, drawn for the size and the screen they are shown on.
#pragma once

#include <QIcon>

namespace zintra {

enum class ToolIcon {
    None,
    New,
    Open,
    Save,
    DataEntry,
    Reports,
    Print,
    SaveReport,
    AppendReport,
    Zoom,
    Graph,
    DataGrid,
    Cut,
    Copy,
    Paste,
    BlackAndWhite,
    Colour,
    Help,
};

QIcon PictureOf(ToolIcon icon);

}  // namespace zintra
