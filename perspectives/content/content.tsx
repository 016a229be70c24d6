import { Box } from "@mui/material";
import { useLayoutEffect } from "react";
import { type PerspectiveProps, TabScreen } from "#shell/perspective";
import { useUndoKey } from "./actions/undo.ts";
import { screens } from "./screens.ts";
import { openLinkedSearch } from "./search/search-link.ts";

/** The content library: the screen of the open tab, and the dialog that an action opened. */
export default function Content({ value }: PerspectiveProps) {
  useLayoutEffect(openLinkedSearch, []);
  useUndoKey();
  return (
    <Box sx={{ position: "relative", display: "flex", flex: 1, minWidth: 0 }}>
      <TabScreen perspective="library" screens={screens} value={value} />
    </Box>
  );
}
