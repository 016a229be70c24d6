import { nothing, render } from "lit-html";
import { ignoreComposingKeys } from "#base/keys";
import {
  DEFAULT_THEME_NAME,
  fallbackTheme,
  getForcedIcons,
  type ThemeInformation,
  themeFamily,
  themeNames,
} from "#forms/themes";
import { type ControlStyles, createVariableSheet, getStyleSheets } from "./style-sheets.ts";

/** The drawing side of a control: its shadow root, template, style sheets and theme variables. */
export abstract class ThemedElement extends HTMLElement {
  /** A subclass that adds sheets lists those of its superclass first. */
  static styles: readonly ControlStyles[] = [];

  declare readonly shadowRoot: ShadowRoot;

  readonly themeNames = themeNames;
  readonly fallbackTheme = fallbackTheme;
  defaultThemeInformation: ThemeInformation = {};
  /** True for the element that `initialize` ran on: a form, dialog or panel. */
  isTopContainer = false;

  #sheets: CSSStyleSheet[] = [];
  #isRendering = false;
  #needsRender = false;

  /** The control's type, and its own variables by theme. */
  protected abstract get themeSettings(): { type: string; themes: ThemeInformation };

  constructor() {
    super();
    ignoreComposingKeys(this);
    this.attachShadow({ mode: "open" });
  }

  get dataTheme(): string {
    return this.getAttribute("data-theme") ?? DEFAULT_THEME_NAME;
  }

  /** The content for the present state. It changes nothing; handlers in it run with the element as `this`. */
  protected render(): unknown {
    return nothing;
  }

  /** Runs after each rendering. */
  protected updated(): void {}

  /** Renders at once. Called while rendering, such as from a blur handler, it renders again afterwards. */
  update(): void {
    this.#needsRender = true;
    if (this.#isRendering || !this.isConnected) return;
    this.#isRendering = true;
    try {
      while (this.#needsRender) {
        this.#needsRender = false;
        render(this.render(), this.shadowRoot, { host: this });
      }
    } finally {
      this.#isRendering = false;
    }
    this.updated();
  }

  find<Found extends Element = HTMLElement>(selector: string): Found | undefined {
    return this.shadowRoot.querySelector<Found>(selector) ?? undefined;
  }

  themeChanged(): void {
    this.applyTheme();
    this.update();
  }

  /** Whether the element declares every theme variable; the others inherit all but their own overrides. */
  protected get declaresAllVariables(): boolean {
    return this.isTopContainer;
  }

  protected applyTheme(): void {
    const { themeSettings: config, dataTheme: theme } = this;
    const sheets = getStyleSheets((this.constructor as typeof ThemedElement).styles, themeFamily(theme));
    const overrides = Object.hasOwn(config.themes, theme) ? config.themes[theme] : undefined;
    if (this.declaresAllVariables || (overrides && config.type === "responsive-container")) {
      const records = [getForcedIcons(), overrides, this.defaultThemeInformation[theme], fallbackTheme];
      sheets.push(createVariableSheet(records));
    } else if (overrides) {
      sheets.push(createVariableSheet([overrides]));
    }
    // What a control hosts, such as the rich-text editor, may have added sheets of its own.
    const others = this.shadowRoot.adoptedStyleSheets.filter((sheet) => !this.#sheets.includes(sheet));
    this.shadowRoot.adoptedStyleSheets = [...sheets, ...others];
    this.#sheets = sheets;
  }
}
