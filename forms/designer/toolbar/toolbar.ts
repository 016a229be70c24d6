/*
 * Renders the designer's top bar from state that is kept elsewhere: the commands tell which
 * buttons can run, the configuration which are shown, and the designer which themes are current.
 * The bar itself keeps the two lists of theme choices, which load asynchronously and cause another
 * render when they arrive. A click runs a command and a selector calls the designer; the commands'
 * "change" event, a new locale or a new configuration brings the bar up to date.
 */
import { html, nothing } from "lit-html";
import { inlineKey } from "#base/keys";
import { DesignerElementBase, hiddenUnless, renderIconButton, renderSelector } from "../base/index.ts";
import type { Choice, CommandId } from "../services/index.ts";
import base from "./toolbar.css?inline";

/** A separator stands between two groups that show a button. */
const groups: CommandId[][] = [
  ["undo", "redo"],
  ["cut", "copy", "paste"],
  ["delete"],
  ["addTemplate", "saveTemplate", "saveLayoutTemplate"],
  ["preview"],
];

/**
 * Path data for each button. The Record type makes the compiler demand an icon for every new
 * command, but the command gets a button only once it is in `groups` too. The globe belongs to the
 * locale selector.
 */
const icons: Record<CommandId | "globe", string> = {
  undo: "M5.5 3 2.5 6l3 3M2.5 6h7.25a3.75 3.75 0 0 1 0 7.5H6",
  redo: "m10.5 3 3 3-3 3M13.5 6H6.25a3.75 3.75 0 0 0 0 7.5H10",
  cut: "M4.5 1.5l5.8 9.2M11.5 1.5l-5.8 9.2M4.3 10.2a2 2 0 1 0 .01 0M11.7 10.2a2 2 0 1 0 .01 0",
  copy: "M5.5 5.5h8v9h-8zM10.5 3.5v-2h-8v9h1",
  paste: "M5.5 3h-2.5v11.5h10V3h-2.5M5.5 1.5h5v3h-5z",
  delete: "M2.5 4h11M6 4V2h4v2M4 4l.5 10h7L12 4M6.7 6.5v5M9.3 6.5v5",
  addTemplate: "M2.5 2.5h11v11h-11zM8 5.5v5M5.5 8h5",
  saveTemplate: "M2.5 2.5h9l2 2v9h-11zM5 2.5v3h5v-3M5 13.5v-4.5h6v4.5",
  saveLayoutTemplate: "M2.5 2.5h11v11h-11zM2.5 6h11M7 6v7.5",
  preview: "M1.5 8C3 5 5.3 3.5 8 3.5S13 5 14.5 8C13 11 10.7 12.5 8 12.5S3 11 1.5 8zM8 6a2 2 0 1 0 .01 0",
  globe: "M8 1.5a6.5 6.5 0 1 0 .01 0M1.5 8h13M8 1.5c-3.7 3.5-3.7 9.5 0 13 3.7-3.5 3.7-9.5 0-13",
};

/** The bar across the top: a button for each command, and the selectors of form locale and themes. */
export class Toolbar extends DesignerElementBase {
  static override styles = [...DesignerElementBase.styles, { base }];

  protected override readonly panelName = "toolbar";
  #designerThemes: Choice[] = [];
  #canvasThemes: Choice[] = [];

  protected override addEventListeners(signal: AbortSignal): void {
    this.context.commands.addEventListener("change", () => this.update(), { signal });
    // Not awaited: the bar does without theme selectors until the lists are there.
    void this.#loadThemes();
  }

  /** The names of custom themes depend on the locale. */
  override userInterfaceLocaleChanged(): Promise<void> {
    // Renders the texts in the new language at once, without waiting for the themes, whose arrival
    // renders again.
    this.update();
    return this.#loadThemes();
  }

  override configurationChanged(): void {
    super.configurationChanged();
    void this.#loadThemes();
  }

  protected override render(): unknown {
    // A hidden group has index -1 and the first shown one 0, so neither gets a separator. With
    // undo and redo hidden, the clipboard group moves to 0 and loses its separator, while delete
    // at 1 keeps one.
    const shownGroups = groups.filter((ids) => ids.some((id) => this.#isShown(id)));
    return html`<div class="kzrd-designer-toolbox-container">
      <div class="kzrd-toolbox-actions" role="toolbar" @keydown=${this.#keyDown}>${groups.map(
        (ids) =>
          html`<span class="kzrd-toolbox-separator ${hiddenUnless(shownGroups.indexOf(ids) > 0)}"></span>
            ${ids.map((id) => this.#renderButton(id))}`,
      )}</div>
      ${this.#renderSelectors()}
    </div>`;
  }

  /** A button that is disabled by its own action would drop the focus. */
  override update(): void {
    // Has to be read before rendering, since the focus may be gone once the button is disabled.
    const focused = this.shadowRoot.activeElement;
    super.update();
    if (focused?.matches(":disabled")) this.context.designer?.canvasElement?.focus({ preventScroll: true });
  }

  #renderButton(id: CommandId): unknown {
    const { commands, strings } = this.context;
    // The text for the preview command has a key of its own; the other commands' ids serve as
    // keys.
    return renderIconButton({
      label: strings.getLocalisationsForControl("designerToolbox")[id === "preview" ? "showPreview" : id],
      icon: icons[id],
      className: `kzrd-toolbox-action-${id} ${hiddenUnless(this.#isShown(id))}`,
      isDisabled: !commands.canRun(id),
      run: () => commands.run(id),
    });
  }

  #renderSelectors(): unknown {
    const { designer, formClientAPIService: form, strings } = this.context;
    if (!designer) return nothing;
    const texts = strings.getLocalisationsForControl("designerToolbox");
    const themeSelectors = [
      {
        className: "kzrd-toolbox-theme-selector-container",
        label: texts.themeSelector,
        choices: this.#designerThemes,
        value: designer.dataTheme,
        choose: (name: string) => designer.handleDesignerThemeChange(name),
      },
      {
        className: "kzrd-toolbox-canvas-theme-selector-container",
        label: texts.canvasThemeSelector,
        choices: this.#canvasThemes,
        value: designer.getCanvasTheme(),
        choose: (name: string) => designer.handleCanvasThemeChange(name),
      },
    ];
    const localeSelector = {
      className: "kzrd-toolbox-locale-selector-container",
      label: texts.selectLocale,
      icon: icons.globe,
      choices: form
        .getSupportedLocales()
        .map((value) => ({ value, text: getLocaleName(value, strings.currentLocale) })),
      value: form.getCurrentFormLocale(),
      choose: (locale: string) => designer.notifyFormLocaleChanged(locale),
    };
    // A theme selector without choices is left out, be it that none are configured or that they
    // are still loading. The locale selector stays.
    return [...themeSelectors.filter(({ choices }) => choices.length > 0), localeSelector].map(
      renderSelector,
    );
  }

  #isShown(id: CommandId): boolean {
    // The configuration describes a button in one of two ways: `hide: true` and `shown: false`
    // both hide it.
    const button = this.context.configurationManager.mainWindow.toolbar[id];
    return "hide" in button ? !button.hide : button.shown;
  }

  async #loadThemes(): Promise<void> {
    const { themes } = this.context;
    // Both lists are replaced together, after both have loaded. If either load fails, the old
    // lists stay.
    [this.#designerThemes, this.#canvasThemes] = await Promise.all([
      themes.getAllDesignerThemes(),
      themes.getAllCanvasThemes(),
    ]);
    this.update();
  }

  #keyDown(event: KeyboardEvent): void {
    // Other keys give undefined and pass on untouched.
    const step = { ArrowLeft: -1, ArrowRight: 1 }[inlineKey(event)];
    if (!step) return;
    event.stopPropagation();
    // Hidden buttons are still in the DOM, so visibility is checked as well, or the focus would
    // get stuck on one that can't take it.
    const buttons = [...this.shadowRoot.querySelectorAll<HTMLElement>("button:enabled")].filter((button) =>
      button.checkVisibility(),
    );
    // There is no wrapping: left from the first button asks for index -1, finds nothing and leaves
    // the focus where it is.
    buttons[buttons.indexOf(event.target as HTMLElement) + step]?.focus();
  }
}

/**
 * Names a locale in the user's language, such as "German" for "de" in English, and falls back to
 * the code itself.
 */
function getLocaleName(locale: string, language: string): string {
  try {
    return new Intl.DisplayNames(language, { type: "language" }).of(locale) ?? locale;
  } catch {
    // A host's locale code may be malformed.
    return locale;
  }
}
