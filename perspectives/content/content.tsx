import { Box } from "@mui/material";
import { lazy, Suspense, useLayoutEffect } from "react";
import { useAppContext } from "#shell/context";
import type { PerspectiveProps } from "#shell/perspective";
import { OpenDialog } from "#shell/widgets";
import { useUndoKey } from "./actions/undo.ts";
import { screens } from "./screens.ts";
import { openLinkedSearch } from "./search/search-link.ts";

const components = Object.fromEntries(Object.entries(screens).map(([name, load]) => [name, lazy(load)]));

/** The content library: the screen of the open tab, and the dialog that an action opened. */
export default function Content({ value }: PerspectiveProps) {
  useLayoutEffect(openLinkedSearch, []);
  useUndoKey();
  const tabs = useAppContext((appCtx) => appCtx.config.library.tabs);
  const Screen = components[tabs.find(({ id }) => id === value)?.name ?? ""];
  return (
    <Box sx={{ position: "relative", display: "flex", flex: 1, minWidth: 0 }}>
      <Suspense>{Screen && <Screen />}</Suspense>
      <OpenDialog />
    </Box>
  );
}
