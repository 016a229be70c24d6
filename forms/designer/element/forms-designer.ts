/*
 * Defines the designer's outer element: it lays out toolbar, side panels, canvas, properties
 * window and preview, and hands them one shared context. The host answers the configuration event,
 * loads a form and listens for changes. An edit reaches the host through the helper's
 * designChanged hook, which schedules the reporter; that later compares the whole content and
 * raises one event. A load waits for configuration and strings, reports what is pending for the
 * old form, swaps the models, renders, and only then starts history and reporting afresh.
 */
import { html, nothing } from "lit-html";
import { keyed } from "lit-html/directives/keyed.js";
import { scriptFolder } from "#base/strings";
import { Qz5SingletonControlsHelper, Tooltips } from "#forms/controls";
import type { FormDefinition } from "#forms/definition";
import type { CommonConfig } from "#forms/protocol";
import type { ThemeInformation } from "#forms/themes";
import { DesignerElementBase, renderIconButton } from "../base/index.ts";
import { CanvasGestures } from "../canvas/index.ts";
import { completePlacements } from "../controls/index.ts";
import { announceMisfits, registerTemplateCommands, resolveStaleConstraints } from "../dialogs/index.ts";
import type { PropertiesWindow } from "../properties/index.ts";
import {
  type ConfigurationChange,
  createDesignerContext,
  type DesignerElement,
  type HostMembers,
  type Locales,
  type NoticeText,
  type PartialConfiguration,
} from "../services/index.ts";
import type { Toolbar } from "../toolbar/index.ts";
import { ChangeReporter } from "./change-reporter.ts";
import base from "./forms-designer.css?inline";
import { checkDesign, loadFormDefinitionIntoItemManager } from "./load-form.ts";
import { SidePanel } from "./side-panel.ts";

/**
 * Raised on the designer element itself. The reported designDef is a deep copy, so a host may keep
 * or change it without touching the open form.
 */
export interface DesignerEvents {
  "kzrd-set-configuration": Event;
  "kzrd-form-data-changed": CustomEvent<{ designDef: FormDefinition }>;
  "kzrd-form-locale-changed": CustomEvent<{ newLocale: string; oldLocale: string }>;
  "canvas-theme-changed": CustomEvent<{ value: string }>;
}

/**
 * Lets createElement("kzrd-designer") return the class, and gives listeners for the events above a
 * typed detail.
 */
declare global {
  interface HTMLElementTagNameMap {
    "kzrd-designer": FormsDesigner;
  }
  interface HTMLElementEventMap extends DesignerEvents {}
}

type HostFunctions = Required<HostMembers>;

/** `kzrd-designer`: the shell around the canvas, and the contract with the host that the README describes. */
export class FormsDesigner extends DesignerElementBase implements DesignerElement {
  static override readonly observedAttributes = [
    "data-theme",
    "data-default-canvas-theme",
    "data-localisation-folder",
    "data-local-reference",
  ];
  static override styles = [...DesignerElementBase.styles, { base }];

  /**
   * With "declare" these members exist for the type checker only. A real class field would start
   * as undefined and wipe out a function that the host had set on the element before its class was
   * defined.
   */
  declare getTheme?: HostFunctions["getTheme"];
  declare getThemeFromCache?: HostFunctions["getThemeFromCache"];
  declare getSupportedCustomThemes?: HostFunctions["getSupportedCustomThemes"];
  declare getSupportedCanvasThemes?: HostFunctions["getSupportedCanvasThemes"];
  declare externalValidator?: HostFunctions["externalValidator"];
  declare externalDataSources?: HostFunctions["externalDataSources"];
  declare getDictionaries?: HostFunctions["getDictionaries"];
  declare getPreviewOptions?: HostFunctions["getPreviewOptions"];

  /**
   * Must stay above the gestures and the reporter, because fields are set in order and both take
   * the context as they are built.
   */
  override context = createDesignerContext(this);
  override isTopContainer = true;
  additionalForm: unknown;
  /**
   * Hold the width of each side and whether it is collapsed, which render turns into grid columns
   * and a class.
   */
  readonly sidePanels: Record<"left" | "right", SidePanel> = {
    left: new SidePanel(this, "left"),
    right: new SidePanel(this, "right"),
  };

  readonly gestures: CanvasGestures = new CanvasGestures(this, this.context, (controlIds, transactionId) =>
    resolveStaleConstraints(this.context, controlIds, transactionId),
  );

  readonly #tooltips = new Tooltips(this);
  /**
   * Called only when the content differs from what the host has. Lost constraints get a notice
   * that replaces the one on show; otherwise a notice about shared copies is brought up to date.
   * The notice is set before the event, so it is there when the host's listeners run.
   */
  readonly #reporter = new ChangeReporter(this.context, (designDef) => {
    const paths = this.context.formSchemaManager.takePathsWithLostConstraints();
    if (paths.length > 0) this.showNotice("constraintsLeftOut", paths);
    else this.#dropSeparatedCopies();
    this.dispatchEvent(new CustomEvent("kzrd-form-data-changed", { detail: { designDef } }));
  });
  /** Another object for each load, so that each gets a new canvas element. */
  #loadedForm: { canvasId: string } | undefined;
  /**
   * Set on connecting. A load started before that finds undefined here, which Promise.all lets
   * through at once.
   */
  #stringsLoaded: Promise<unknown> | undefined;
  /**
   * There is room for one notice at a time; a newer one replaces it.
   */
  #notice: { text: NoticeText; paths: readonly string[] } | undefined;

  /**
   * Undefined until the first form is loaded, like the other parts below, since nothing is
   * rendered before.
   */
  get toolbox(): Toolbar | undefined {
    return this.find("kzrd-designer-toolbox");
  }

  get controlToolbox(): DesignerElementBase | undefined {
    return this.find(".kzrd-sidebar-left > *");
  }

  get propertiesWindow(): PropertiesWindow | undefined {
    return this.find(".kzrd-sidebar-right > *");
  }

  get canvasElement(): HTMLElement | undefined {
    return this.find("kzrd-designer-canvas");
  }

  get dataLocalisationFolder(): string {
    return this.dataset.localisationFolder ?? scriptFolder;
  }

  get commonConfig(): CommonConfig {
    return new Qz5SingletonControlsHelper().commonConfig;
  }

  /**
   * The template marks its parts with data-theme. The instanceof test keeps those that have the
   * panel methods, such as configurationChanged and formLoaded, which the callers rely on.
   */
  get #panels(): DesignerElementBase[] {
    return [...this.shadowRoot.querySelectorAll("[data-theme]")].filter(
      (element) => element instanceof DesignerElementBase,
    );
  }

  isDesignerCurrentlyVisible(): boolean {
    // Without the option, an element under "visibility: hidden" would still count as visible.
    return this.checkVisibility({ visibilityProperty: true });
  }

  // Life cycle

  override connectedCallback(): void {
    for (const panel of Object.values(this.sidePanels)) panel.restore();
    this.#stringsLoaded = this.context.strings.getLocalisationFile();
    super.connectedCallback();
    // Comes last because listeners run within this call: a host may configure the designer and
    // start a load right there, which needs the strings promise from above. The event doesn't
    // bubble, so the host has to listen on the element itself.
    this.dispatchEvent(new Event("kzrd-set-configuration"));
  }

  override disconnectedCallback(): void {
    // Goes first, while the listeners and services are still in place. The waiting report is made
    // at once, as its timer would otherwise fire on a removed element.
    this.#reporter.flush();
    this.removeTooltip();
    super.disconnectedCallback();
  }

  override attributeChangedCallback(name: string, oldValue: string | null, newValue: string | null): void {
    // Setting an attribute to the value it has also calls this method. Without the check, writing
    // the same data-local-reference again would cancel a report that is still due.
    if (oldValue === newValue) return;
    if (name === "data-localisation-folder")
      this.context.strings.setLocalisationFolder(newValue ?? undefined);
    // A change of the old form must not be stored under the new reference.
    else if (name === "data-local-reference") this.#reporter.cancel();
    else if (name === "data-default-canvas-theme") this.#updateAll();
    else super.attributeChangedCallback(name, oldValue, newValue);
  }

  /**
   * Whatever is added here hangs on the signal, which ends it all when the designer is removed. A
   * new listener has to be given the signal too.
   */
  protected override addEventListeners(signal: AbortSignal): void {
    const { itemManagerHelper: helper, componentRegister, commands } = this.context;
    // May fire many times in one action. The reporter keeps the timer it has, so that one report
    // follows.
    helper.addHooks({ designChanged: () => this.#reporter.schedule() }, signal);
    // Whether a command can run may depend on the selection, so those who show commands are told
    // to ask again.
    componentRegister.onSelectionChanged(() => commands.notifyChanged(), signal);
    commands.register("undo", { canRun: () => helper.canUndo, run: () => helper.undo() }, signal);
    commands.register("redo", { canRun: () => helper.canRedo, run: () => helper.redo() }, signal);
    registerTemplateCommands(this.context, signal);
    this.gestures.addEventListeners(signal);
    // "mouseover" doesn't leave a shadow root when the pointer moves within it.
    this.addEventListener("pointermove", (event) => this.#mouseOverChanged(event), { signal });
    // In the capture phase this runs before the handlers of the inner elements, and so also when
    // one of them stops the event.
    this.addEventListener("pointerdown", () => this.removeTooltip(), { signal, capture: true });
    // A reload doesn't leave the field that is being typed in, and the host can't store its text in time.
    window.addEventListener(
      "beforeunload",
      (event) => this.propertiesWindow?.commitTypedText() && event.preventDefault(),
      { signal },
    );
  }

  // Configuration

  /** The host's answer to "kzrd-set-configuration". Loading waits for it. */
  setConfiguration(configuration?: PartialConfiguration): void {
    this.context.configurationManager.setConfiguration(configuration);
    this.configurationChanged();
  }

  /** Each listed switch flips, so a host lists only those whose value changed. */
  systemConfigurationChanged(_configuration: unknown, changes: readonly ConfigurationChange[]): void {
    this.context.configurationManager.applyChanges(changes);
    this.configurationChanged();
  }

  override configurationChanged(): void {
    // The list of components and the base schemas are renewed before anything renders, and the
    // shell updates before its panels are told.
    this.context.availableComponents.getComponents();
    this.context.itemManagerHelper.addBaseSchemas();
    this.update();
    for (const panel of this.#panels) panel.configurationChanged();
  }

  resetPersonalization(): void {
    // Has to come before restore, which would otherwise bring back the remembered widths.
    this.context.personalization.remove();
    for (const panel of Object.values(this.sidePanels)) panel.restore();
    this.configurationChanged();
  }

  // The form

  /** Shows a copy of the record in place of the form before, with an empty history. A broken design is refused. */
  async loadExistingForm(
    form: FormDefinition,
    requestedId?: string,
    additionalForm?: unknown,
  ): Promise<string> {
    // Throws for a broken design before anything is touched, so the caller gets a rejected promise
    // and the open form stays as it is.
    const foundId = checkDesign(form);
    // An empty requested id also falls back to the one found in the design.
    const canvasId = requestedId || foundId;
    await Promise.all([this.context.configurationManager.loaded, this.#stringsLoaded]);
    // Reports the old form while its models are still there. Placed after the waiting, it also
    // covers edits made in the meantime. If the host has changed data-local-reference first, that
    // report is cancelled already and nothing happens here.
    this.#reporter.flush();
    this.gestures.clearDragOperation();
    const { formClientAPIService: service, constraintsManager } = this.context;
    const { namespace, name } = service.activeFormData ?? {};
    const isSameForm = service.activeFormData && namespace === form.namespace && name === form.name;
    // Has to be asked before the load replaces the old state. It matters only when the same form,
    // by namespace and name, is loaded again; the result is announced once the new canvas stands.
    const misfits = isSameForm && constraintsManager.getPathsWithMisfits();
    // Taken before the update, so it holds the panels that showed the old form. On a first load it
    // is empty: the panels created by the update start with the form already in place and need no
    // call to formLoaded.
    const panels = this.#panels;
    // The old canvas leaves while its models are still there.
    this.canvasElement?.remove();
    this.context.availableComponents.getComponents();
    loadFormDefinitionIntoItemManager(this.context, form);
    // Gives a cell to controls that lack one, before they render. In a form with cells missing for
    // two controls, each gets a row of its own.
    completePlacements(this.context.itemManagerHelper.getCanvasModels().map(({ data }) => data));
    this.additionalForm = additionalForm;
    this.#loadedForm = { canvasId };
    this.#notice = undefined;
    this.update();
    // What the elements complete as they first render is no edit.
    this.context.itemManagerHelper.clearHistory();
    // Cancels the report that the rendering itself may have scheduled, and takes the completed
    // content as what the host has. Done earlier, opening a form could raise a change event
    // without any edit.
    this.#reporter.reset();
    await Promise.all(panels.map((panel) => panel.formLoaded()));
    if (misfits) announceMisfits(this.context, misfits);
    return canvasId;
  }

  async resetForm(form: FormDefinition): Promise<void> {
    // Drops the waiting report, because loadExistingForm would flush it and so send the host the
    // very edits that are being discarded.
    this.#reporter.cancel();
    await this.loadExistingForm(form, undefined, this.additionalForm);
  }

  /**
   * Raises "kzrd-form-data-changed" for a change that is still waiting for it, and by default for text that is being
   * typed.
   */
  async reportPendingChanges(withTypedText = true): Promise<void> {
    // Comes before the flush, since storing an edit may be what schedules the report. With nothing
    // scheduled, the flush does nothing.
    await this.propertiesWindow?.storeEdits(withTypedText);
    this.#reporter.flush();
  }

  // Locales

  /** Sets the form locales on offer, and the language of the designer's own texts. */
  async setLocales(locales: Locales): Promise<void> {
    await this.context.formClientAPIService.setLocales(locales);
    this.toolbox?.update();
  }

  /**
   * The default for oldLocale is read at the call, before anything changes. A caller that has
   * already switched must pass the old one.
   */
  async notifyFormLocaleChanged(
    newLocale: string,
    oldLocale = this.context.formClientAPIService.getCurrentFormLocale(),
  ): Promise<void> {
    // Raised before the switch, so a listener that asks the designer for its locale still gets the
    // old one and should use the detail.
    this.dispatchEvent(new CustomEvent("kzrd-form-locale-changed", { detail: { newLocale, oldLocale } }));
    this.context.personalization.setPersonalizationProperty("designer.mainWindow.formLocale", newLocale);
    await this.context.itemManagerHelper.changeFormLocale(newLocale);
    // Waits for the texts of the new locale to be in the controls, then renders the canvas
    // attribute, and tells the panels last.
    this.update();
    await Promise.all(this.#panels.map((panel) => panel.formLocaleChanged()));
  }

  override async userInterfaceLocaleChanged(locale: string): Promise<void> {
    // The names of the components come first, as the base schemas, the shell and the names on the
    // canvas are renewed after them.
    this.context.availableComponents.userInterfaceLocaleChanged();
    this.context.itemManagerHelper.addBaseSchemas();
    this.update();
    // The names that the canvas gives its controls hold their types.
    for (const { target } of this.context.componentRegister.requestQueue) target.update?.();
    for (const panel of this.#panels) await panel.userInterfaceLocaleChanged(locale);
  }

  // Themes

  getDesignerTheme(): ThemeInformation {
    return this.context.themes.getThemes(this.dataTheme);
  }

  addThemeFromCache(themes: ThemeInformation, name: string): void {
    this.context.themes.addThemeFromCache(themes, name);
  }

  getCanvasTheme(): string {
    // Until a canvas theme is chosen or set by the host, the canvas follows the theme of the
    // designer.
    return this.dataset.defaultCanvasTheme ?? this.dataTheme;
  }

  async handleDesignerThemeChange(theme: string): Promise<void> {
    // Takes the name that loadTheme returns and not the requested one, since a theme that the host
    // lacks gives the default.
    this.dataset.theme = (await this.context.themes.loadTheme(theme)).name;
    this.#updateAll();
  }

  async handleCanvasThemeChange(theme: string): Promise<void> {
    const { name, record } = await this.context.themes.loadTheme(theme);
    const helper = this.context.itemManagerHelper;
    const runtime = helper.getConfig(this.#loadedForm?.canvasId ?? "")?.runtime;
    // Without a loaded form, or without a record for the theme, the form stays unchanged and only
    // the display switches.
    if (runtime && record) {
      // Adds the record beside those of themes chosen earlier: after "Brand", themes holds {
      // Brand: … }. This writes to the control directly and not through helper.change, so the
      // notification below is needed for the host to hear of it.
      runtime.themes = { ...(runtime.themes as ThemeInformation), [name]: record };
      helper.notifyDesignChanged();
    }
    this.dataset.defaultCanvasTheme = name;
    // Needed even though setting the attribute updates too: if the name is the one already set,
    // attributeChangedCallback returns early. Picking a missing theme while the default is active
    // would then leave the wrong name in the selector.
    this.#updateAll();
    // Unlike the other events, this one bubbles and crosses shadow roots, so ancestors of the
    // designer can hear it.
    const init = { detail: { value: name }, bubbles: true, composed: true };
    this.dispatchEvent(new CustomEvent("canvas-theme-changed", init));
  }

  override themeChanged(): void {
    super.themeChanged();
    this.context.itemManagerHelper.changeThemeOfForms();
  }

  protected override applyTheme(): void {
    this.defaultThemeInformation = this.getDesignerTheme();
    super.applyTheme();
  }

  // The tooltip

  removeTooltip(): void {
    this.#tooltips.removeTooltip();
  }

  #mouseOverChanged(event: PointerEvent): void {
    // With a button pressed, as in a drag, there is no tooltip. Otherwise the innermost marked
    // element wins, since the path starts at the target and includes those inside open shadow
    // roots. Its last entries, document and window, have no classList, hence the "?.".
    const element = event.buttons
      ? undefined
      : event
          .composedPath()
          .find((node): node is Element => (node as Element).classList?.contains("kzrd-has-tooltip"));
    // The host of the element's shadow root is the component that rendered it and can supply the
    // text. An element outside a shadow root has none, and gets no tooltip.
    const { host } = (element?.getRootNode() ?? {}) as { host?: Partial<DesignerElementBase> & HTMLElement };
    const text = element && host?.getTooltipText?.(element);
    if (element && host && text) this.#tooltips.initTooltip(text, element, host);
    else this.removeTooltip();
  }

  showNotice(text: NoticeText, paths: readonly string[] = []): void {
    this.#notice = { text, paths };
    this.update();
  }

  /** Copies that have got properties of their own, or are gone, need no notice any more. */
  #dropSeparatedCopies(): void {
    if (this.#notice?.text !== "copiesShareProperties") return;
    const bound = this.context.formSchemaManager
      .getBoundControls()
      .map(({ runtime }) => runtime.propertyPath);
    // A path is still shared if it occurs at least twice. With bound paths name, name, city,
    // "name" has 0 < 1 and stays, while "city" has 2 < 2 and goes. A path that is gone gives -1 <
    // -1 and goes too.
    const shared = this.#notice.paths.filter((path) => bound.indexOf(path) < bound.lastIndexOf(path));
    // Nothing was separated, so the shell need not render again.
    if (shared.length === this.#notice.paths.length) return;
    this.#notice = shared.length > 0 ? { ...this.#notice, paths: shared } : undefined;
    this.update();
  }

  #renderNotice(): unknown {
    if (!this.#notice) return nothing;
    const { text, paths } = this.#notice;
    const { strings } = this.context;
    const closeButton = renderIconButton({
      label: strings.getLocalisationsForControl("general").close,
      icon: "M4 4l8 8M12 4l-8 8",
      run: () => {
        this.#notice = undefined;
        this.update();
        // The button that had the focus disappears with the notice, so the focus moves to the
        // canvas, without scrolling it.
        this.canvasElement?.focus({ preventScroll: true });
      },
    });
    return html`<div class="kzrd-notice" role="alert">
      <span>${strings.getLocalisationsForControl("designer")[text]} <b>${paths.join(", ")}</b></span>
      ${closeButton}
    </div>`;
  }

  // Rendering

  #updateAll(): void {
    // The toolbar renders on its own, so its selectors need a call besides the shell's update.
    this.update();
    this.toolbox?.update();
  }

  protected override render(): unknown {
    if (!this.#loadedForm) return nothing;
    const { context, dataTheme: theme } = this;
    const { left, right } = this.sidePanels;
    // As a class value, "nothing" makes lit-html remove the attribute instead of leaving it empty.
    const panelClass = ({ isCollapsed }: SidePanel) => (isCollapsed ? "kzrd-collapsed" : nothing);
    // Keyed below by the loaded form, so only the canvas is built anew for each load; the elements
    // around it are kept and updated.
    const canvas = html`<kzrd-designer-canvas
      .context=${context}
      id=${this.#loadedForm.canvasId}
      class="kzrd-form-control"
      tabindex="0"
      role="group"
      aria-label=${context.availableComponents.localeData.canvas}
      data-is-selectable="true"
      data-theme=${this.getCanvasTheme()}
      data-current-form-locale=${context.formClientAPIService.getCurrentFormLocale()}
    ></kzrd-designer-canvas>`;
    // The canvas column takes what the sides leave. With the left panel shut at 12 px and the
    // right one at 260 px, the columns are "12px 1fr 260px".
    return html`<kzrd-designer-toolbox .context=${context} data-theme=${theme}></kzrd-designer-toolbox>
      <div class="kzrd-designer" .style="grid-template-columns: ${left.width}px 1fr ${right.width}px">
        <div class="kzrd-sidebar-section kzrd-sidebar-left">
          <kzrd-designer-control-toolbox .context=${context} .dragAndDrop=${this.gestures.dragAndDrop} data-theme=${theme} class=${panelClass(left)}></kzrd-designer-control-toolbox>
        </div>
        ${left.renderSplitter()}
        <div class="kzrd-canvas-container">
          ${keyed(this.#loadedForm, canvas)}
          <div class="kzrd-resizer-container">
            <kzrd-designer-resizer .context=${context} .gridChanges=${this.gestures.gridChanges} data-theme=${theme}></kzrd-designer-resizer>
          </div>
          ${this.#renderNotice()}
        </div>
        ${right.renderSplitter()}
        <div class="kzrd-sidebar-section kzrd-sidebar-right">
          <kzrd-properties-window .context=${context} data-theme=${theme} class=${panelClass(right)}></kzrd-properties-window>
        </div>
        <div class="kzrd-ghost-components-container"></div>
        <div class="kzrd-place-message" role="status"></div>
      </div>
      <kzrd-preview-window .context=${context} data-theme=${theme}></kzrd-preview-window>`;
  }
}
