import { saveFile } from "#base/file";
import { regionAddress } from "#shell/settings";
import { writeSettingsFile } from "#shell/signin";
import type { Application, SelectedOrganisation, Tenant } from "./platform-organisation.ts";

/** What the app needs to know to sign in to an application of a tenant. */
export interface ApplicationSettings {
  baseUrl: string;
  tenantId: string;
  organizationId: string;
  applicationId: string;
  userName: string;
  tenantName: string;
  appName: string;
  clientId: string;
}

export const buildApplicationSettings = (
  application: Application,
  tenant: Tenant,
  organisation: SelectedOrganisation,
  userName: string,
): ApplicationSettings => ({
  baseUrl: regionAddress(organisation.region),
  tenantId: tenant.id,
  organizationId: organisation.id,
  applicationId: application.id,
  userName,
  tenantName: tenant.displayName,
  appName: application.name,
  // The last public client is the one in use; earlier ones are kept for old installations.
  clientId: application.serviceClients?.findLast(({ confidential }) => !confidential)?.consumerKey ?? "",
});

export function exportOrganisationSettings({ tenantName, appName, ...settings }: ApplicationSettings): void {
  const content = writeSettingsFile({
    ...settings,
    partitionId: "",
    authenticatorId: "",
    authenticatorName: "",
    loginMode: "popup",
    storageMode: "local",
  });
  saveFile(`lumetry_Settings_${appName}_${tenantName}.json`, content, "text/plain");
}
