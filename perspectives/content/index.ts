import { FoldersIcon } from "@phosphor-icons/react";
import { lazy } from "react";
import type { Perspective } from "#shell/perspective";

export const contentPerspectives: Perspective[] = [
  {
    id: "library",
    title: "Library",
    group: "Content",
    icon: FoldersIcon,
    load: () => import("./content.tsx"),
    Overlay: lazy(async () => ({ default: (await import("#content/transfers")).TransferTray })),
  },
];
