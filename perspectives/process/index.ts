import { BriefcaseIcon, FlowArrowIcon } from "@phosphor-icons/react";
import type { Panel, Perspective } from "#shell/perspective";

export const processPerspectives: Perspective[] = [
  {
    id: "process",
    title: "Process",
    group: "Models",
    icon: FlowArrowIcon,
    load: () => import("./process.tsx"),
  },
  {
    id: "case",
    title: "Case",
    group: "Models",
    icon: BriefcaseIcon,
    load: () => import("./case.tsx"),
  },
];

export const processPanels: Panel[] = [{ id: "instanceDiagram", load: () => import("./diagram-panel.tsx") }];
