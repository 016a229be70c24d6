import { Box } from "@mui/material";
import { useLayoutEffect } from "react";
import { type PerspectiveProps, TabScreen } from "#shell/perspective";
import { hasLinkedObject } from "./browser/start-place.ts";
import { openLibraryTab } from "./library-tab.ts";
import { screens } from "./screens.ts";
import { linkedSearch } from "./search/search-link.ts";

/** Goes to the tab that shows what the address names. */
function openLinkedTab(): void {
  if (linkedSearch()) openLibraryTab("library_search");
  else if (hasLinkedObject()) openLibraryTab("library_browse");
}

/** The content library: the screen of the open tab, and the dialog that an action opened. */
export default function Content({ value }: PerspectiveProps) {
  useLayoutEffect(openLinkedTab, []);
  return (
    <Box sx={{ position: "relative", display: "flex", flex: 1, minWidth: 0 }}>
      <TabScreen perspective="library" screens={screens} value={value} />
    </Box>
  );
}
