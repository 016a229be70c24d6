import { useState } from "react";
import { saveFile } from "#base/file";
import type { AppConfig } from "#shell/config";
import { appContext } from "#shell/context";
import { type LoginSettings, readLoginSettings } from "#shell/settings";
import { readSettingsFile, writeSettingsFile } from "./settings-file.ts";
import type { SignInProblem } from "./sign-in-problem.ts";
import { saveLoginSettings } from "./sign-in-store.ts";

export type LoginErrors = Partial<Record<keyof LoginSettings, string>>;

/** The errors that prevent saving or, with `forSignIn`, signing in. */
function findLoginErrors(settings: LoginSettings, forSignIn: boolean): LoginErrors {
  const errors: LoginErrors = {};
  if (!/^https?:\/\/./.test(settings.baseUrl) || !URL.canParse(settings.baseUrl)) {
    errors.baseUrl = "Enter an address that begins with https://, or choose a region.";
  }
  if (forSignIn && !settings.tenantId) errors.tenantId = "Enter the ID of the tenant.";
  if (forSignIn && !settings.clientId) errors.clientId = "Enter the ID of the application's public client.";
  return errors;
}

const trimmed = (settings: LoginSettings) =>
  ({
    ...Object.fromEntries(Object.entries(settings).map(([key, value]) => [key, value.trim()])),
    baseUrl: settings.baseUrl.trim().replace(/\/+$/, ""),
  }) as LoginSettings;

/** The login settings while they are edited. Nothing applies before `save`. */
export function useLoginDraft() {
  const [settings, setSettings] = useState<LoginSettings>(readLoginSettings);
  /** Comes with an imported file. */
  const [configuration, setConfiguration] = useState<AppConfig | null>(null);
  const [errors, setErrors] = useState<LoginErrors>({});
  const [imported, setImported] = useState<{ name: string; problem: SignInProblem | null } | null>(null);

  return {
    settings,
    errors,
    imported,
    hasConfiguration: configuration !== null,

    change(changes: Partial<LoginSettings>) {
      setSettings({ ...settings, ...changes });
      const changed = Object.keys(changes);
      setErrors(Object.fromEntries(Object.entries(errors).filter(([key]) => !changed.includes(key))));
    },

    /** False if the settings are invalid. */
    save(forSignIn: boolean): boolean {
      const clean = trimmed(settings);
      const found = findLoginErrors(clean, forSignIn);
      setErrors(found);
      setImported(null);
      if (Object.keys(found).length > 0) return false;
      setSettings(clean);
      saveLoginSettings(clean, configuration);
      return true;
    },

    exportSettingsFile(withConfiguration: boolean) {
      const content = writeSettingsFile(settings, withConfiguration ? appContext().config : undefined);
      saveFile("lumetry_Settings.json", content, "text/plain");
    },

    async importSettingsFile(file: File) {
      let text: string | undefined;
      try {
        text = await file.text();
        const read = readSettingsFile(text, appContext().baseConfig);
        setSettings(read.settings);
        setConfiguration(read.configuration);
        setErrors({});
        setImported({ name: file.name, problem: null });
      } catch (error) {
        const isRead = text !== undefined;
        console.log(...(isRead ? ["Not a valid JSON", text] : ["Error: ", error]));
        const problem = {
          reason: isRead ? `${file.name} is no settings file.` : `${file.name} can't be read.`,
          advice: `${isRead ? "It must contain a JSON document." : "Choose it again."} The form is unchanged.`,
        };
        setImported({ name: file.name, problem });
      }
    },
  };
}

export type LoginDraft = ReturnType<typeof useLoginDraft>;
