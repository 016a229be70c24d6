import { FoldersIcon } from "@phosphor-icons/react";
import { lazy } from "react";
import type { Perspective } from "#shell/perspective";
import { screens } from "./screens.ts";

export const contentPerspectives: Perspective[] = [
  {
    id: "library",
    title: "Library",
    group: "Content",
    icon: FoldersIcon,
    tabs: Object.keys(screens),
    load: () => import("./content.tsx"),
    Overlay: lazy(async () => ({ default: (await import("#content/transfers")).TransferTray })),
  },
];
