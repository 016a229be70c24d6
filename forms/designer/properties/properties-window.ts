/*
 * Keeps the settings panel in step with the selection and the design. Changes of selection,
 * design, language or theme end in `updatePropertiesWindow`, which queues a run of
 * `#showSelection` behind the previous one. A run builds a `Pane` per area, lets the present
 * `PaneForm` follow it or creates a new one, and swaps the forms in together before rendering. The
 * forms add pending edits to the shared `#edits` set, and an attempt to store a value schedules
 * another run, so the fields end up showing what the design really holds.
 */
import { html } from "lit-html";
import { classNames } from "#base/class-names";
import { newHexId } from "#base/id";
import { isDeletion } from "#base/keys";
import { getFocusedElement } from "#base/layers";
import { type FormControl, HeadingList } from "#forms/controls";
import type { DesignControl } from "#forms/definition";
import type { ControlDefinition } from "#forms/protocol";
import { controlIcons, DesignerElementBase } from "../base/index.ts";
import { type AdditionalFormDefinition, createAdditionalForm, isAdditionalForm } from "./additional-form.ts";
import { createControlPane } from "./control-pane.ts";
import { createFieldPane } from "./field-pane.ts";
import type { Pane } from "./pane.ts";
import { getFieldKey, PaneForm } from "./pane-form.ts";
import base from "./properties-window.css?inline";

/**
 * The keys are also used to look up the area's configuration, title and fallback text, so they
 * must match the names there. A further area needs its own place in `render` too.
 */
const paneBuilders = { controlProperties: createControlPane, fieldProperties: createFieldPane };
type Area = keyof typeof paneBuilders;
/**
 * The key order matches the order in `render`, so fields collected over the areas run from top to
 * bottom.
 */
const areas = Object.keys(paneBuilders) as Area[];

/** The right-hand panel: the host's own form, the settings of the selected controls, and those of their property. */
export class PropertiesWindow extends DesignerElementBase {
  static override styles = [...DesignerElementBase.styles, controlIcons, { base }];

  /** The control, or the canvas, whose panes are shown. */
  _currentId: string | undefined;
  additionalFormDefinition: AdditionalFormDefinition | undefined;

  protected override readonly panelName = "properties";

  #forms: Partial<Record<Area, PaneForm>> = {};
  #additionalForm: FormControl | undefined;
  /** The ids of the controls that the forms were made for, as one text; absent when the forms are out of date. */
  #shownIds: string | undefined;
  /** What the user has chosen holds for the next selection too. */
  readonly #isCollapsed = new Map<Area, boolean>();
  /** What the user has entered and the design doesn't have yet. */
  readonly #edits = new Set<Promise<unknown>>();
  #lastUpdate: Promise<unknown> = Promise.resolve();
  #timer: ReturnType<typeof setTimeout> | undefined;

  /** Shows the present selection and design. Resolves when the fields have their values. */
  updatePropertiesWindow(): Promise<void> {
    // Runs never overlap, as each awaits forms and then replaces `#forms`. `allSettled` lets a run
    // start even if the one before it failed, and the selection is read only when the run starts.
    const update = Promise.allSettled([this.#lastUpdate]).then(() => this.#showSelection());
    this.#lastUpdate = update;
    return update;
  }

  loadAdditionalForm(definition: unknown): Promise<void> {
    // Anything that isn't an additional form clears the earlier definition.
    this.additionalFormDefinition = isAdditionalForm(definition) ? definition : undefined;
    return this.#renderAnew();
  }

  async focusOnFirstElement(): Promise<void> {
    await this.updatePropertiesWindow();
    const fields = areas.flatMap((area) => this.#forms[area]?.fields ?? []);
    // Skips fields that aren't rendered, such as those in a collapsed section. If none is visible,
    // the focus stays where it is.
    fields.find((field) => field.checkVisibility())?.focus();
  }

  /** Commits the text that is being typed. Returns whether the design lacks anything yet. */
  commitTypedText(): boolean {
    const panes = areas.map((area) => this.#forms[area]?.root);
    for (const form of [...panes, this.#additionalForm]) void form?.commitTypedText(true);
    return this.#edits.size > 0;
  }

  /** Resolves when the design has all that the user has entered, by default also what is being typed. */
  async storeEdits(withTypedText = true): Promise<void> {
    if (withTypedText) this.commitTypedText();
    // Waits for the edits pending at this moment, not for later ones. A failed edit doesn't make
    // this reject.
    await Promise.allSettled(this.#edits);
  }

  clearPropertiesWindow(): void {
    // Disposing withdraws the callbacks that the forms have registered with the item manager
    // helper, which dropping the references alone wouldn't do.
    for (const area of areas) this.#forms[area]?.dispose();
    this.#forms = {};
    this.#additionalForm = this.#shownIds = this._currentId = undefined;
    this.update();
  }

  override formLoaded(): Promise<void> {
    return this.loadAdditionalForm(this.context.designer?.additionalForm);
  }

  override formLocaleChanged(): Promise<void> {
    return this.#renderAnew();
  }

  override userInterfaceLocaleChanged(): Promise<void> {
    return this.#renderAnew();
  }

  /** Also follows a change of the configuration. */
  override themeChanged(): void {
    super.themeChanged();
    void this.#renderAnew();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.clearPropertiesWindow();
  }

  protected override addEventListeners(signal: AbortSignal): void {
    const { componentRegister, itemManagerHelper, designer } = this.context;
    componentRegister.onSelectionChanged(() => void this.updatePropertiesWindow(), signal);
    itemManagerHelper.addHooks({ designChanged: () => this.#scheduleUpdate() }, signal);
    // In a pane, the key isn't meant for the selected control.
    this.addEventListener("keydown", (event) => isDeletion(event) && event.stopPropagation(), {
      signal,
    });
    void this.formLoaded().then(() =>
      designer?.dispatchEvent(new Event("kzrd-property-window-render-complete")),
    );
  }

  protected override render(): unknown {
    const { configurationManager, strings } = this.context;
    const hasSections = configurationManager.toShowAsSection();
    return html`<div class="kzrd-properties-window-form">
      <div class="kzrd-properties-window-title" .style="display: ${hasSections ? "none" : "flex"}">
        ${strings.getLocalisationsForControl("propertiesPane").properties}
      </div>
      <div class=${classNames("kzrd-properties-container", !hasSections && "kzrd-hide-scrollbar")}>
        <div class="kzrd-form-properties-area">${this.#additionalForm}</div>
        <div class="kzrd-control-properties-area">${this.#forms.controlProperties?.root}</div>
        <div class="kzrd-field-properties-area">${this.#forms.fieldProperties?.root}</div>
      </div>
    </div>`;
  }

  #renderAnew(): Promise<void> {
    // Makes the next run treat the selection as new. Otherwise the forms could be kept, and
    // `follow` takes over values and schemas but not a new title or language, nor would the
    // additional form be created again.
    this.#shownIds = undefined;
    return this.updatePropertiesWindow();
  }

  /** One update for all changes of a task. */
  #scheduleUpdate(): void {
    // `??=` keeps a pending timer, so ten changes in one task give one update. It is cleared
    // before the update so that changes during the run can schedule the next one.
    this.#timer ??= setTimeout(() => {
      this.#timer = undefined;
      void this.updatePropertiesWindow();
    });
  }

  /** The selected controls that are part of the design; else the canvas. */
  get #selection(): DesignControl[] {
    const { componentRegister, itemManagerHelper: helper } = this.context;
    const toControls = (ids: string[]) => ids.flatMap((id) => helper.getConfig(id) ?? []);
    const selected = toControls(componentRegister.selectedIds).filter(({ runtime }) => runtime.parentId);
    // Without a canvas this is empty, so callers must allow for `controls[0]` being absent.
    return selected.length > 0 ? selected : toControls(helper.getCanvasIds().slice(0, 1));
  }

  async #showSelection(): Promise<void> {
    const { signal } = this;
    if (signal.aborted) return;
    const controls = this.#selection;
    const ids = controls.map(({ id }) => id).join();
    const isSame = ids === this.#shownIds;
    const previous = this.#forms;
    // Set before the first `await`: if `#renderAnew` clears it during this run, that must survive
    // for the next run to see.
    this.#shownIds = ids;

    const forms: typeof previous = {};
    for (const area of areas) {
      const pane = paneBuilders[area](this.context, controls);
      // An area without a pane keeps nothing and ends up empty, even if the selection is the same.
      const keeps = pane && isSame && previous[area]?.canFollow(pane);
      if (keeps) await previous[area]?.follow(pane);
      forms[area] = keeps ? previous[area] : pane && (await this.#createForm(area, pane));
    }
    if (!isSame) {
      const definition = controls[0]?.runtime.type === "canvas" ? this.additionalFormDefinition : undefined;
      this.#additionalForm = definition && (await createAdditionalForm(this.context, definition));
    }
    // The panel may have been closed during the awaits. The forms just made aren't in `#forms`
    // yet, so they have to be disposed here.
    if (signal.aborted) {
      for (const area of areas) forms[area]?.dispose();
      return;
    }

    // A form that followed is the same object, so it isn't replaced and keeps its focus and typed
    // text.
    const replaced = areas.filter((area) => forms[area] !== previous[area]);
    const focused = replaced.flatMap((area) => previous[area]?.fields ?? []).find(hasFocus);
    // Leaving the field commits what the user has typed.
    if (focused) getFocusedElement()?.blur();
    for (const area of replaced) previous[area]?.dispose();
    this.#forms = forms;
    const isOtherControl = this._currentId !== controls[0]?.id;
    this._currentId = controls[0]?.id;
    this.update();
    // Has to come after `update`, which puts the new roots in the page.
    await Promise.all(replaced.map((area) => forms[area]?.connected()));
    if (isOtherControl) for (const area of this.shadowRoot.querySelectorAll("div")) area.scrollTo(0, 0);
    if (!focused || isOtherControl) return;
    const fields = replaced.flatMap((area) => forms[area]?.fields ?? []);
    // The focused element went with its old form, so its counterpart is found by property path or
    // name. If the new panes lack it, the first field gets the focus.
    const successor = fields.find(({ config }) => getFieldKey(config) === getFieldKey(focused.config));
    (successor ?? fields[0])?.focus({ preventScroll: true });
  }

  async #createForm(area: Area, pane: Pane): Promise<PaneForm> {
    const section = this.#forms[area]?.controls.find((control) => control instanceof HeadingList);
    // Equality means that the user has toggled the section: one that began expanded has
    // `collapsedByDefault` false, and once collapsed `isExpanded` is false too, so true is stored.
    // An untouched section stores nothing and leaves the configured default in force.
    if (section && section.isExpanded === section.config.collapsedByDefault)
      this.#isCollapsed.set(area, !section.isExpanded);
    const form = new PaneForm(this.context, pane, this.#edits, () => this.#scheduleUpdate());
    await form.create(this.getCollapsibleConfigForProperties(area, pane.definition));
    return form;
  }

  /**
   * Wraps the definition in a titled section. The user's own choice of collapsed or expanded takes
   * precedence over the configuration.
   */
  private getCollapsibleConfigForProperties(area: Area, definition: ControlDefinition): ControlDefinition {
    const { configurationManager: configuration, strings } = this.context;
    const { collapsible, collapsedByDefault } = configuration.mainWindow.properties[area];
    const fallback = strings.getLocalisationsForControl("propertiesPane")[area];
    const section = {
      type: configuration.toShowAsSection() ? "ul-list" : "form-container",
      id: newHexId(),
      propertyPath: "",
      display: "form",
      allowSearch: false,
      isCollapsible: collapsible,
      collapsedByDefault: this.#isCollapsed.get(area) ?? collapsedByDefault,
      border: "",
      label: { show: false, text: configuration.getTitleByLocale(area, strings.currentLocale, fallback) },
      controls: [definition],
      sort: "",
      customData: {},
    };
    return { type: "form-container", id: newHexId(), controls: [section] };
  }
}

/**
 * The shadow root's `activeElement` is also set when the focus lies deeper, in a nested shadow
 * tree.
 */
const hasFocus = (element: Element): boolean => Boolean(element.shadowRoot?.activeElement);
