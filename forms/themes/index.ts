export {
  DEFAULT_THEME_NAME,
  getForcedIcons,
  type ThemeFamily,
  type ThemeInformation,
  ThemeManager,
  themeFamily,
  themeNames,
} from "./theme-manager.ts";
export { fallbackTheme, type ThemeRecord } from "./variables.ts";
