import { classicPalette, darkPalette, lightPalette } from "./palettes.ts";
import { iconTheme, type ThemeRecord, themeVariables } from "./variables.ts";

/** Theme name to theme record. */
export type ThemeInformation = Record<string, ThemeRecord>;

/** The two looks of the style sheets. */
export type ThemeFamily = "yelq" | "classic";

export const themeNames = ["YELQLight", "YELQDark", "RODevezoz"] as const;

export const DEFAULT_THEME_NAME = "RODevezoz";

/** Custom themes take the classic sheets, since the fallback values are made for those. */
export const themeFamily = (theme: string): ThemeFamily =>
  theme === "YELQLight" || theme === "YELQDark" ? "yelq" : "classic";

/** The YELQ themes use the font of the page. */
const pageFont: ThemeRecord = { "--kzr-font-family": "inherit" };

export const ThemeManager = {
  /** The built-in themes, as a new map that the caller may change. */
  getThemes(): ThemeInformation {
    return {
      YELQLight: { ...themeVariables(lightPalette), ...pageFont },
      YELQDark: { ...themeVariables(darkPalette), ...pageFont },
      RODevezoz: themeVariables(classicPalette),
    };
  },

  /** Copies a host's variables into the themes that `themes` already holds; other theme names are ignored. */
  mergeThemeConfiguration(themes: ThemeInformation, configuration: ThemeInformation): void {
    for (const [name, theme] of Object.entries(themes)) {
      if (Object.hasOwn(configuration, name)) Object.assign(theme, configuration[name]);
    }
  },
};

/** For users who have chosen a few colors for all pages: icons that show on their background, in any theme. */
export function getForcedIcons(): ThemeRecord | undefined {
  if (!matchMedia("(forced-colors: active)").matches) return undefined;
  return iconTheme(matchMedia("(prefers-color-scheme: dark)").matches ? darkPalette : lightPalette);
}
