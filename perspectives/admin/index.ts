import { ArchiveIcon, UsersThreeIcon } from "@phosphor-icons/react";
import type { Perspective } from "#shell/perspective";

export const adminPerspectives: Perspective[] = [
  {
    id: "retention",
    title: "Retention",
    group: "Content",
    icon: ArchiveIcon,
    load: () => import("./retention/retention.tsx"),
  },
  {
    id: "admin",
    title: "Admin",
    group: "Tenant",
    icon: UsersThreeIcon,
    load: () => import("./tenant/admin.tsx"),
  },
];
