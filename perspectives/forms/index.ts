import { TextboxIcon } from "@phosphor-icons/react";
import type { Perspective } from "#shell/perspective";

export const formsPerspectives: Perspective[] = [
  {
    id: "forms",
    title: "Forms",
    group: "Models",
    icon: TextboxIcon,
    load: () => import("./forms.tsx"),
  },
];
