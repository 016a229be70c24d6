import { FoldersIcon } from "@phosphor-icons/react";
import type { Perspective } from "#shell/perspective";

export const contentPerspectives: Perspective[] = [
  {
    id: "library",
    title: "Library",
    group: "Content",
    icon: FoldersIcon,
    tabs: ["library_browse"],
    load: () => import("./library/library.tsx"),
  },
];
