/** The themes that a client offers: those of the controls, and the service's that its configuration names. */
import { readRecord } from "#base/json";
import { getPropertyObject } from "#forms/definition";
import { DEFAULT_THEME_NAME, type ThemeRecord, themeNames } from "#forms/themes";
import * as ParameterValidator from "../checks/parameter-validator.ts";
import type { ThemeConfig } from "../config.ts";
import { type ClientContext, requireValid } from "../context.ts";
import { isOutOfTheBoxTheme } from "../form-client-utils.ts";
import type { ListParameters } from "../parameters.ts";
import { messageOf } from "../service/errors.ts";

const builtInLabels = { YELQLight: "Light", YELQDark: "Dark", RODevezoz: "Classic" };

export async function listThemes(context: ClientContext, parameters: ListParameters) {
  requireValid("theme list remote", ParameterValidator.isThemeListRemoteParameters(parameters));
  return context.requireService("list remote themes").listThemes(parameters);
}

export function getSupportedThemes({ config }: ClientContext): Record<string, ThemeConfig> {
  const builtIn = themeNames.map((name) => [name, { label: { en: builtInLabels[name] } }]);
  return { ...Object.fromEntries(builtIn), ...config.themes };
}

/** The variables of a custom theme. Nothing for a built-in one, and after a failure, which goes to the console. */
export async function getThemeByName(context: ClientContext, name: string): Promise<ThemeRecord | undefined> {
  if (isOutOfTheBoxTheme(name)) return undefined;
  try {
    const service = context.requireService("load a remote theme");
    if (!context._themesCache.has(name)) {
      const theme = getPropertyObject(context.config.themes, name);
      if (!theme) throw new Error(`No theme is configured with name ${name}`);
      const definition = await service.getThemeById(await service.getThemeId(theme.namespace, name));
      context._themesCache.set(name, processThemeVariables(definition.theme));
    }
  } catch (error) {
    console.error(messageOf(error));
  }
  return getThemeFromCache(context, name);
}

export const getThemeFromCache = (context: ClientContext, name: string): ThemeRecord | undefined =>
  context._themesCache.get(name);

/** The name of a theme that can be shown now: the requested one, the configured default, or the built-in default. */
export async function resolveAvailableTheme(context: ClientContext, requested?: string): Promise<string> {
  for (const name of new Set([requested, context.config.defaultThemeName])) {
    if (name && (isOutOfTheBoxTheme(name) || (await getThemeByName(context, name)))) return name;
  }
  return DEFAULT_THEME_NAME;
}

/** The options of a theme selector, labelled in the locale, its language or English. */
export function processThemesListForUseInUI(themes: Record<string, ThemeConfig>, locale: string) {
  return Object.entries(themes).map(([value, { label }]) => ({
    text: label[locale] ?? label[locale.replace(/-.*/, "")] ?? label.en ?? value,
    value,
  }));
}

/** A stored theme maps the names of CSS variables to their values. */
function processThemeVariables(theme: unknown): ThemeRecord {
  const variables = Object.entries(readRecord(theme)).filter(
    (entry): entry is [string, string] => entry[0].startsWith("--") && typeof entry[1] === "string",
  );
  return Object.fromEntries(variables);
}
