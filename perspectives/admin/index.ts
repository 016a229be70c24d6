import { ArchiveIcon, UsersThreeIcon } from "@phosphor-icons/react";
import type { Perspective } from "#shell/perspective";
import { adminScreens, retentionScreens } from "./screens.ts";

export const adminPerspectives: Perspective[] = [
  {
    id: "retention",
    title: "Retention",
    group: "Content",
    icon: ArchiveIcon,
    tabs: Object.keys(retentionScreens),
    load: () => import("./retention/retention.tsx"),
  },
  {
    id: "admin",
    title: "Admin",
    group: "Tenant",
    icon: UsersThreeIcon,
    tabs: Object.keys(adminScreens),
    load: () => import("./tenant/admin.tsx"),
  },
];
