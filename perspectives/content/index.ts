import { FoldersIcon } from "@phosphor-icons/react";
import { lazy } from "react";
import { findTab, type Perspective, readPlace } from "#shell/perspective";

export const contentPerspectives: Perspective[] = [
  {
    id: "library",
    title: "Library",
    group: "Content",
    icon: FoldersIcon,
    load: () => import("./content.tsx"),
    async prepare() {
      const tab = readPlace().tabs?.library;
      if (tab !== undefined && tab !== findTab("library", "library_browse")) return;
      void import("./library/library.tsx");
      (await import("./browser/library-browser.ts")).libraryBrowser.prepare();
    },
    Overlay: lazy(async () => ({ default: (await import("#content/transfers")).TransferTray })),
  },
];
