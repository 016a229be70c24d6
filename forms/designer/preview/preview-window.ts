/*
 * Opens a modal dialog in which the form being designed runs at a chosen screen size, state and
 * theme, next to an optional JSON view of its schema or definition. The show method builds a fresh
 * PreviewForm, stores it and applies the configured defaults; from then on the stored form decides
 * whether anything is rendered. Toolbar buttons go through executeAction, which records one chosen
 * action per group and fits the screen again. Closing drops the form, so what was entered is gone
 * at the next opening.
 */
import { html, nothing } from "lit-html";
import { getMember } from "#forms/definition";
import { DesignerElementBase, renderIconButton, renderSelector } from "../base/index.ts";
import type { Choice } from "../services/index.ts";
import { createPreviewForm, type PreviewForm } from "./preview-form.ts";
import base from "./preview-window.css?inline";

type GroupName = "resolution" | "visualState" | "schema" | "UIConfig";
/**
 * The two groups that choose a document instead of changing the form. At most one of them is open
 * at a time.
 */
type View = "schema" | "UIConfig";

/** Width and height in pixels. */
const resolutions: Record<string, [number, number]> = {
  desktop: [3840, 2160],
  laptop: [1920, 1080],
  tablet: [1180, 820],
  mobile: [390, 844],
};

/** The actions of each group in the order of their buttons, with their icons. */
const actions: Record<GroupName, Record<string, string>> = {
  resolution: {
    desktop: "M1.5 2.5h13v8.5h-13zM8 11v2.5M5 13.5h6",
    laptop: "M3 3.5h10v7H3zM1 12.5h14",
    tablet: "M1.5 3.5h13v9h-13zM12.5 7.5v1",
    mobile: "M4.5 1.5h7v13h-7zM7.5 12.5h1",
  },
  visualState: {
    editable: "m2.5 13.5.7-3.2 7.8-7.8 2.5 2.5-7.8 7.8z",
    readOnly: "M3.5 7.5h9V14h-9zM5.5 7.5V4.5a2.5 2.5 0 0 1 5 0v3",
    disabled: "M8 2a6 6 0 1 0 .01 0M3.8 3.8l8.4 8.4",
  },
  schema: {
    model: "M3 4c0-2.7 10-2.7 10 0v8c0 2.7-10 2.7-10 0zM3 4c0 2.7 10 2.7 10 0",
    form: "M3 1.5h10v13H3zM5.5 5h5M5.5 8h5M5.5 11h3",
    merged: "M2 2h8v8H2zM6 6h8v8H6z",
  },
  UIConfig: {
    design: "M2.5 2.5h11v11h-11zM2.5 6h11M7 6v7.5",
    runtime: "M4.5 2.5v11L13 8z",
  },
};

/** Shows the form being designed as it will run, in a modal dialog. Each opening starts from the current design. */
export class PreviewWindow extends DesignerElementBase {
  static override styles = [...DesignerElementBase.styles, { base }];

  /** Present while the dialog is open. */
  #form: PreviewForm | undefined;
  #themes: Choice[] = [];
  /**
   * The current action of each group, which also decides which button looks pressed. A group
   * without configured actions has no entry.
   */
  #chosen: Partial<Record<GroupName, string>> = {};
  /**
   * Says whether a document is open and from which group; which document that is comes from
   * #chosen.
   */
  #view: View | undefined;
  #isClearMode = false;
  /** How much the screen is shrunk to fit the dialog. */
  #scale = 1;
  /**
   * Fitting changes the layout of the observed stage, so it waits for the next frame instead of
   * resizing inside the observer's own callback.
   */
  readonly #stageObserver = new ResizeObserver(() => requestAnimationFrame(() => this.#fitScreen()));

  get formControl(): PreviewForm["root"] | undefined {
    return this.#form?.root;
  }

  protected override addEventListeners(signal: AbortSignal): void {
    const { commands, formClientAPIService: service } = this.context;
    commands.register("preview", { canRun: () => service.hasActiveForm(), run: () => this.show() }, signal);
    // The designer's shortcuts and gestures rest while the dialog is open.
    for (const type of ["keydown", "keyup", "pointerdown", "pointerup", "pointermove", "click"])
      this.addEventListener(type, (event) => event.stopPropagation(), { signal });
    // Also stops the observer and drops the form when the element's listeners are taken away while
    // the dialog is open.
    signal.addEventListener("abort", () => this.#closed());
  }

  async show(): Promise<void> {
    const { formClientAPIService: service, themes, designer } = this.context;
    const record = service.setActiveForm();
    if (!record) return;
    const form = await createPreviewForm(this.context, record);
    this.#themes = await themes.getAllPreviewThemes();
    // Starts with the theme of the canvas if the preview offers it, otherwise with the fixed
    // fallback.
    const theme = this.#themes.find(({ value }) => value === designer?.getCanvasTheme())?.value;
    await this.#applyTheme(form, theme ?? "YELQLight");
    // The element may have left the page during the awaits above. Opening a dialog that isn't
    // connected would throw.
    if (!this.isConnected) return;

    // Must come before applyDefaultSettings and update: executeAction ignores calls without a
    // form, and render gives no dialog for showModal to open.
    this.#form = form;
    this.#view = undefined;
    this.#isClearMode = false;
    this.#chosen = {};
    this.applyDefaultSettings();
    this.update();
    this.find<HTMLDialogElement>("dialog")?.showModal();
    // The stage exists only after the update above, and it has its real size once the dialog is
    // open.
    this.#stageObserver.observe(this.find(".kzrd-preview-stage") as HTMLElement);
    this.#fitScreen();
  }

  close(): void {
    this.find<HTMLDialogElement>("dialog")?.close();
    // Closing the dialog also fires its close event, which leads to #closed again; a second run
    // finds nothing left to undo.
    this.#closed();
  }

  /**
   * The preview shows the design as it was when opened, so it closes when another form is loaded.
   */
  override formLoaded(): void {
    this.close();
  }

  /** An action that the group doesn't have changes nothing. */
  executeAction({ groupName, actionName }: { groupName: GroupName; actionName: string }): void {
    // Object.hasOwn also turns down inherited names such as "toString", which a plain lookup would
    // find.
    if (!this.#form || !Object.hasOwn(actions[groupName], actionName)) return;
    this.#chosen[groupName] = actionName;
    if (groupName === "visualState") {
      const state = { readOnly: actionName === "readOnly", disabled: actionName === "disabled" };
      // Both flags are written each time, so choosing one state clears the other. The dataset
      // stores them as text: readOnly gives "true" and "false", editable gives "false" twice.
      Object.assign(this.#form.root.dataset, state);
    }
    this.#fitScreen();
  }

  private applyDefaultSettings(): void {
    // The first configured action of each group is its default. An empty list gives "", which
    // executeAction turns down, so that group stays without a choice.
    for (const [groupName, [actionName = ""]] of Object.entries(this.#configuredActions))
      this.executeAction({ groupName: groupName as GroupName, actionName });
  }

  get #configuredActions(): Record<GroupName, string[]> {
    const { configurationManager: configuration } = this.context;
    const { resolution, visualState } = configuration.getPreviewToolbar();
    return {
      resolution,
      visualState,
      schema: configuration.getPreviewSchemaToolbar().schemaToolbar,
      UIConfig: configuration.getPreviewFormDefinitionToolbar().formdefinitionToolbar,
    };
  }

  get #texts() {
    return this.context.strings.getLocalisationsForControl("previewWindow");
  }

  get #resolution(): [number, number] | undefined {
    return resolutions[this.#chosen.resolution ?? ""];
  }

  /**
   * Takes the form as a parameter because show calls it before #form is set. The name that
   * loadTheme returns is used from there on, not the requested one.
   */
  async #applyTheme({ root }: PreviewForm, theme: string): Promise<void> {
    const { name } = await this.context.themes.loadTheme(theme);
    root.defaultThemeInformation = this.context.themes.getThemes(name);
    root.dataset.theme = name;
    this.update();
  }

  #fitScreen(): void {
    const stage = this.find(".kzrd-preview-stage");
    const [width = 0, height = 0] = this.#resolution ?? [];
    // The tighter side decides, and the screen is never enlarged: 1920 × 1080 in a stage of 960 ×
    // 810 gives min(1, 0.5, 0.75) = 0.5. Without a resolution the divisions by 0 give Infinity, so
    // the scale is 1. A missing stage, a stage of size 0 or NaN also ends at 1.
    this.#scale = (stage && Math.min(1, stage.clientWidth / width, stage.clientHeight / height)) || 1;
    this.update();
  }

  /**
   * Reached from the close button, from the dialog's own close event, as after Escape, and from
   * the abort signal, so it has to bear repeated calls.
   */
  #closed(): void {
    this.#stageObserver.disconnect();
    this.#form = undefined;
    this.update();
  }

  protected override render(): unknown {
    const form = this.#form;
    if (!form) return nothing;
    const { preview, schemaType, formDefinition } = this.#texts;
    const { strings } = this.context;
    const size = this.#resolution;
    // The target check lets through the close event of this dialog and ignores one that comes from
    // an element inside it.
    return html`<dialog aria-labelledby="title" @close=${({ target }: Event) => target === this.find("dialog") && this.#closed()}>
      <header>
        <h2 id="title">${preview.title}</h2>
        ${this.#renderGroup("resolution", preview.resolution)}
        ${this.#renderGroup("visualState", preview.visualState)}
        ${renderSelector({
          className: "kzrd-preview-theme",
          label: strings.getLocalisationsForControl("designerToolbox").themeSelector,
          choices: this.#themes,
          value: form.root.dataTheme,
          choose: (theme) => this.#applyTheme(form, theme),
        })}
        <span class="kzrd-preview-size">${size && `${size.join(" × ")} · ${Math.round(this.#scale * 100)}%`}</span>
        ${form.hasMaskedFields ? renderToggle(preview.clearMode, this.#isClearMode, () => this.#toggleClearMode()) : nothing}
        ${this.#renderViewToggle("schema", schemaType.title)}
        ${this.#renderViewToggle("UIConfig", formDefinition.title)}
        ${renderIconButton({
          label: strings.getLocalisationsForControl("general").close,
          icon: "m3.5 3.5 9 9M12.5 3.5l-9 9",
          run: () => this.close(),
        })}
      </header>
      <div class="kzrd-preview-stage">
        <div
          class="kzrd-preview-screen"
          .style=${size ? `width: ${size[0]}px; height: ${size[1]}px; zoom: ${this.#scale}` : nothing}
        >${form.root}</div>
      </div>
      ${this.#view ? this.#renderDocument(form, this.#view) : nothing}
    </dialog>`;
  }

  #renderGroup(groupName: GroupName, labels: object): unknown {
    const names = this.#configuredActions[groupName];
    // The order comes from the actions table; the configuration just decides which of them appear.
    // An unknown configured name therefore adds no button.
    const buttons = Object.entries(actions[groupName])
      .filter(([actionName]) => names.includes(actionName))
      .map(([actionName, icon]) =>
        renderIconButton({
          label: String(getMember(labels, actionName)),
          icon,
          isPressed: this.#chosen[groupName] === actionName,
          hasTitle: true,
          run: () => this.executeAction({ groupName, actionName }),
        }),
      );
    return buttons.length > 0 ? html`<div class="kzrd-preview-group" role="group">${buttons}</div>` : nothing;
  }

  #renderViewToggle(view: View, label: string): unknown {
    // A group without a chosen action has no document to show, so its toggle is left out.
    if (!this.#chosen[view]) return nothing;
    return renderToggle(label, this.#view === view, () => {
      // Pressing the open view closes it, and pressing the other one replaces it.
      this.#view = this.#view === view ? undefined : view;
      this.update();
    });
  }

  #renderDocument({ documents }: PreviewForm, view: View): unknown {
    const labels = view === "schema" ? this.#texts.schemaType : this.#texts.formDefinition;
    // The action names of both groups are also the keys of documents: choosing "merged" shows
    // documents.merged.
    const name = this.#chosen[view] ?? "";
    return html`<aside>
      <header>${this.#renderGroup(view, labels)}<h3 id="document">${getMember(labels, name)}</h3></header>
      <pre tabindex="0" role="region" aria-labelledby="document">${JSON.stringify(documents[name], null, 2)}</pre>
    </aside>`;
  }

  async #toggleClearMode(): Promise<void> {
    // The button changes at once, before the form has finished putting back or hiding its values.
    this.#isClearMode = !this.#isClearMode;
    this.update();
    await this.#form?.setClearMode(this.#isClearMode);
  }
}

function renderToggle(label: string, isOn: boolean, toggle: () => unknown): unknown {
  return html`<button
    type="button"
    class="kzrd-toolbox-action-button kzrd-preview-toggle"
    aria-pressed=${isOn}
    @click=${toggle}
  >${label}</button>`;
}
