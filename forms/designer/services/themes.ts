import { getPropertyObject, isInArray } from "#forms/definition";
import {
  DEFAULT_THEME_NAME,
  type ThemeInformation,
  ThemeManager,
  type ThemeRecord,
  themeNames,
} from "#forms/themes";
import type { ConfigurationManager } from "./configuration-manager.ts";
import type { Choice, DesignerElement } from "./designer-element.ts";

const isOutOfBoxTheme = (name: string) => isInArray(name, themeNames);
const toChoices = (names: readonly string[]): Choice[] => names.map((name) => ({ text: name, value: name }));

/** The themes on offer: the built-in ones, and the custom ones of the host. */
export class Themes {
  readonly #configurationManager: ConfigurationManager;
  readonly #designer: DesignerElement | undefined;
  readonly #loaded: ThemeInformation = {};

  constructor(configurationManager: ConfigurationManager, designer: DesignerElement | undefined) {
    this.#configurationManager = configurationManager;
    this.#designer = designer;
  }

  /** Loads a custom theme. Gives the name to apply: the default theme's when the host can't supply this one. */
  async loadTheme(name: string): Promise<{ name: string; record?: ThemeRecord }> {
    if (!this.#designer?.getTheme || isOutOfBoxTheme(name)) return { name };
    const record = await this.#designer.getTheme(name).catch(() => undefined);
    if (!record) return { name: DEFAULT_THEME_NAME };
    this.#loaded[name] = record;
    return { name, record };
  }

  /** A new map of the built-in themes and the named one. */
  getThemes(name: string): ThemeInformation {
    const themes = ThemeManager.getThemes();
    this.addThemeFromCache(themes, name);
    return themes;
  }

  addThemeFromCache(themes: ThemeInformation, name: string): void {
    if (Object.hasOwn(themes, name)) return;
    const record = getPropertyObject(this.#loaded, name) ?? this.#designer?.getThemeFromCache?.(name);
    if (record) themes[name] = { ...record };
  }

  /** A copy of `list`, followed by the custom themes that are new to it. */
  async mergeThemesList(list: readonly Choice[] = [], customThemes?: readonly Choice[]): Promise<Choice[]> {
    const merged = [...list];
    for (const theme of customThemes ?? (await this.#designer?.getSupportedCustomThemes?.()) ?? [])
      if (!isOutOfBoxTheme(theme.value) && !merged.some(({ value }) => value === theme.value))
        merged.push(theme);
    return merged;
  }

  /** Empty when the configuration lists none. */
  async getAllDesignerThemes(): Promise<Choice[]> {
    const names = this.#configurationManager.getConfiguration().designer.supportedThemes;
    return names.length > 0 ? this.mergeThemesList(toChoices(names)) : [];
  }

  /** Empty when the configuration lists none. */
  async getAllCanvasThemes(): Promise<Choice[]> {
    const names = this.#configurationManager.getCanvasSupportedThemes();
    if (names.length === 0) return [];
    return this.mergeThemesList(toChoices(names), (await this.#designer?.getSupportedCanvasThemes?.()) ?? []);
  }

  getAllPreviewThemes(): Promise<Choice[]> {
    const { uiPreview } = this.#configurationManager.getConfiguration().designer.previewWindow;
    return this.mergeThemesList(toChoices(uiPreview.supportedThemes));
  }
}
