import { describe, expect, test } from "vitest";
import { defaultConfig } from "#shell/config";
import type { LoginSettings } from "#shell/settings";
import { readSettingsFile, writeSettingsFile } from "./settings-file.ts";

const settings: LoginSettings = {
  baseUrl: "https://eu-1.api.kzr.example",
  tenantId: "nordwind-dev",
  clientId: "claims-console",
  userName: "m.keller@nw.example",
  partitionId: "",
  organizationId: "nordwind",
  applicationId: "claims",
  authenticatorId: "",
  authenticatorName: "",
  loginMode: "popup",
  storageMode: "local",
};
const read = (file: object) => readSettingsFile(JSON.stringify(file), defaultConfig);

describe("a settings file", () => {
  test("gives back what was exported, with the configuration if it was asked for", () => {
    expect(readSettingsFile(writeSettingsFile(settings), defaultConfig)).toEqual({
      settings,
      configuration: null,
    });
    const full = readSettingsFile(writeSettingsFile(settings, defaultConfig), defaultConfig);
    expect(full.configuration).toEqual(defaultConfig);
    expect(Object.keys(JSON.parse(writeSettingsFile(settings)))).toEqual([
      "client_public_id",
      "tenant_id",
      "base_url",
      "user_name",
      "authenticator_id",
      "partition_id",
      "authenticator_name",
      "organization_id",
      "application_id",
      "login_mode",
      "storage_mode",
    ]);
  });

  test("may leave things open", () => {
    const { tenantId, loginMode, storageMode } = read({ tenant_id: null }).settings;
    expect([tenantId, loginMode, storageMode]).toEqual(["", "redirect", "session"]);
    expect(read({ login_mode: "" }).settings.loginMode).toBe("");
  });

  test("completes an older configuration and drops what is none", () => {
    expect(read({ config: { library: { enabled: false } } }).configuration).toEqual({
      ...defaultConfig,
      library: { ...defaultConfig.library, enabled: false },
    });
    expect(read({ config: { admin: {} } }).configuration).toBeNull();
  });

  test.each(["", "{", "[]", "null", "5"])("is not %j", (text) => {
    expect(() => readSettingsFile(text, defaultConfig)).toThrow();
  });
});
