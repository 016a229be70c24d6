/*
 * Each tab's key leads to a function that imports the tab's module when it is called, so a
 * screen's code isn't loaded before it is needed.
 */
import type { Screens } from "#shell/perspective";

/**
 * The `linkedTabs` of the retention perspective name these keys, so both must be renamed together.
 */
export const retentionScreens: Screens = {
  retention_policies: () => import("./retention/policies.tsx"),
  retention_holds: () => import("./retention/holds.tsx"),
  retention_objects: () => import("./retention/retained-objects.tsx"),
};

/**
 * Modules that export two screens by name are wrapped so that the wanted one becomes `default`.
 */
export const adminScreens: Screens = {
  tenant_groups: async () => ({ default: (await import("./tenant/groups.tsx")).TenantGroups }),
  tenant_roles: async () => ({ default: (await import("./tenant/roles.tsx")).TenantRoles }),
  tenant_users: async () => ({ default: (await import("./tenant/users.tsx")).TenantUsers }),
  subscription_groups: async () => ({ default: (await import("./tenant/groups.tsx")).SubscriptionGroups }),
  subscription_roles: async () => ({ default: (await import("./tenant/roles.tsx")).SubscriptionRoles }),
  subscription_users: async () => ({ default: (await import("./tenant/users.tsx")).SubscriptionUsers }),
  tenant_details: () => import("./tenant/tenant-details.tsx"),
};
