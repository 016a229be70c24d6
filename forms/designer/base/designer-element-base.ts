import { type ControlStyles, ThemedElement } from "#forms/controls";
import type { ThemeInformation } from "#forms/themes";
import type { DesignerContext, PanelName } from "../services/index.ts";
import base from "./base.css?inline";

const disconnected = AbortSignal.abort();

/**
 * The base of the designer element and its panels. The designer gives a panel its `context` and "data-theme"
 * before it connects it, and calls the operations below; unless overridden, each renders the panel again.
 */
export abstract class DesignerElementBase extends ThemedElement {
  static readonly observedAttributes = ["data-theme"];
  static override styles: readonly ControlStyles[] = [{ base }];

  declare context: DesignerContext;
  /** The panel whose configured theme variables apply. */
  protected readonly panelName: PanelName | undefined;

  #connection: AbortController | undefined;

  /** Aborts when the element is disconnected. */
  get signal(): AbortSignal {
    return this.#connection?.signal ?? disconnected;
  }

  protected get themeSettings(): { type: string; themes: ThemeInformation } {
    const { panelName, context } = this;
    const themes = panelName ? context.configurationManager.getDesignerPanelTheme(panelName) : {};
    return { type: this.localName, themes };
  }

  connectedCallback(): void {
    this.#connection = new AbortController();
    this.applyTheme();
    this.addEventListeners(this.#connection.signal);
    this.update();
  }

  disconnectedCallback(): void {
    this.#connection?.abort();
    this.#connection = undefined;
  }

  attributeChangedCallback(name: string, oldValue: string | null, newValue: string | null): void {
    if (name === "data-theme" && this.#connection && oldValue !== newValue) this.themeChanged();
  }

  /** Runs on each connection, before the first rendering. */
  protected addEventListeners(_signal: AbortSignal): void {}

  /** The text for an element of this one that has the class "kzrd-has-tooltip". */
  getTooltipText(element: Element): string {
    return element.ariaLabel ?? "";
  }

  /** Another form was loaded, or the same one was reset. Not called for the form that the panel connects with. */
  formLoaded(): void | Promise<void> {
    this.update();
  }

  formLocaleChanged(): void | Promise<void> {
    this.update();
  }

  userInterfaceLocaleChanged(_locale: string): void | Promise<void> {
    this.update();
  }

  /** The configuration manager already holds the new values. */
  configurationChanged(): void {
    this.themeChanged();
  }
}
