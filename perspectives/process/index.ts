import { FlowArrowIcon } from "@phosphor-icons/react";
import type { Perspective } from "#shell/perspective";
import { screens } from "./screens.ts";

export const processPerspectives: Perspective[] = [
  {
    id: "process",
    title: "Process",
    group: "Models",
    icon: FlowArrowIcon,
    tabs: Object.keys(screens),
    load: () => import("./process.tsx"),
  },
];
