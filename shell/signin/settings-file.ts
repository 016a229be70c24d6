import { type AppConfig, isConfiguration, mergeConfig } from "#shell/config";
import type { LoginSettings } from "#shell/settings";

/** Login settings as developers pass them on, with the configuration if they want to. */
export interface SettingsFile {
  client_public_id: string;
  tenant_id: string;
  base_url: string;
  user_name: string;
  authenticator_id: string;
  partition_id: string;
  authenticator_name: string;
  organization_id: string;
  application_id: string;
  login_mode: string;
  storage_mode: string;
  config?: AppConfig;
}

export interface ImportedSettings {
  settings: LoginSettings;
  /** Null if the file has no valid configuration. */
  configuration: AppConfig | null;
}

export function writeSettingsFile(settings: LoginSettings, config?: AppConfig): string {
  const file: SettingsFile = {
    client_public_id: settings.clientId,
    tenant_id: settings.tenantId,
    base_url: settings.baseUrl,
    user_name: settings.userName,
    authenticator_id: settings.authenticatorId,
    partition_id: settings.partitionId,
    authenticator_name: settings.authenticatorName,
    organization_id: settings.organizationId,
    application_id: settings.applicationId,
    login_mode: settings.loginMode,
    storage_mode: settings.storageMode,
    config,
  };
  return JSON.stringify(file, null, 2);
}

/** Throws when the text is no JSON document. */
export function readSettingsFile(text: string, base: AppConfig): ImportedSettings {
  const file = JSON.parse(text) as Partial<Record<keyof SettingsFile, unknown>> | null;
  if (typeof file !== "object" || file === null || Array.isArray(file)) throw new Error("No settings file");
  const read = (key: keyof SettingsFile) => String(file[key] ?? "");
  return {
    settings: {
      clientId: read("client_public_id"),
      tenantId: read("tenant_id"),
      baseUrl: read("base_url"),
      userName: read("user_name"),
      authenticatorId: read("authenticator_id"),
      partitionId: read("partition_id"),
      authenticatorName: read("authenticator_name"),
      organizationId: read("organization_id"),
      applicationId: read("application_id"),
      loginMode: oneOf(["popup", "redirect"], file.login_mode ?? "redirect"),
      storageMode: oneOf(["local", "session"], file.storage_mode ?? "session"),
    },
    configuration: isConfiguration(file.config) ? mergeConfig(file.config, base) : null,
  };
}

const oneOf = <T extends string>(values: readonly T[], given: unknown): T | "" =>
  values.find((value) => value === given) ?? "";
