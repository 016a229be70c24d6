import { TextboxIcon } from "@phosphor-icons/react";
import type { Perspective } from "#shell/perspective";

export const formsPerspectives: Perspective[] = [
  {
    id: "forms",
    title: "Forms",
    group: "Models",
    icon: TextboxIcon,
    tabs: ["form_models"],
    load: () => import("./forms.tsx"),
  },
];
