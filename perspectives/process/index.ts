import { BriefcaseIcon, FlowArrowIcon } from "@phosphor-icons/react";
import type { Panel, Perspective } from "#shell/perspective";
import { caseScreens, screens } from "./screens.ts";

export const processPerspectives: Perspective[] = [
  {
    id: "process",
    title: "Process",
    group: "Models",
    icon: FlowArrowIcon,
    tabs: Object.keys(screens),
    load: () => import("./process.tsx"),
  },
  {
    id: "case",
    title: "Case",
    group: "Models",
    icon: BriefcaseIcon,
    tabs: Object.keys(caseScreens),
    load: () => import("./case.tsx"),
  },
];

export const processPanels: Panel[] = [{ id: "instanceDiagram", load: () => import("./diagram-panel.tsx") }];
