/*
 * Shows the palette as a stack of sections in a CSS grid, whose row sizes are computed from the
 * configuration and the user's stored settings. Each section's entries go through one loading
 * path, which cancels an older load of the same section and swaps the list in when its form is
 * ready. Presses and keys on an entry are handed to `dragAndDrop` with a function that picks the
 * entry up. Collapsing a section or moving a splitter stores heights as percentages and calls
 * `update()`, and the next rendering derives the rows from them.
 */
import { html, nothing } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { isDeletion } from "#base/keys";
import type { JsonSchema } from "#forms/definition";
import { controlIcons, DesignerElementBase, hiddenUnless } from "../base/index.ts";
import type { DragAndDrop } from "../canvas/index.ts";
import { deleteTemplate } from "../dialogs/index.ts";
import type { SectionName } from "../services/index.ts";
import base from "./control-palette.css?inline";
import { type Entry, loadModelProperties, loadStandardComponents, loadStandardTemplates } from "./entries.ts";
import { SectionList, SectionSettings } from "./section-list.ts";

/**
 * A host answers this event by calling `setModels` with a schema, which fills the models section.
 * Each further call replaces the load before it.
 */
declare global {
  interface HTMLElementEventMap {
    "kzrd-get-models": CustomEvent<{ setModels(schema: JsonSchema): Promise<void> }>;
  }
}

/** In percent of the palette's height. */
const defaultHeight = 30;
/** In pixels, like those that follow. A section that is no higher can't shrink. */
const minHeight = 46;
const headingHeight = 49;
const entryHeight = 32;
const keyStep = 2;

/** `kzrd-designer-control-toolbox`: the components, model properties and templates that can be dropped. */
export class ControlPalette extends DesignerElementBase {
  static override styles = [...DesignerElementBase.styles, controlIcons, { base }];

  /**
   * Nothing in this class assigns it, yet a press on an entry uses it, so it has to be set from
   * outside before that.
   */
  declare dragAndDrop: DragAndDrop;

  protected override readonly panelName = "controlPalette";

  /**
   * A section has no list until its first load is done, so readers have to cope with undefined.
   */
  readonly #lists = new Map<SectionName, SectionList>();
  /**
   * The latest load of each section. Aborting it keeps its list from being shown.
   */
  readonly #loads = new Map<SectionName, AbortController>();
  /** The configured heights that the palette started with. One that the host changes limits its section. */
  readonly #firstMaxHeights = new Map<SectionName, number>();
  /** During a drag of a splitter, the pointer's distance from the section's bottom edge. */
  #splitterOffset: number | undefined;
  /**
   * The pending animation frame that recounts the used fields.
   */
  #recount = 0;

  /** Builds all sections anew. */
  async loadContent(): Promise<void> {
    const { context } = this;
    const setModels = (schema?: JsonSchema) => this.#load("models", loadModelProperties(context, schema));
    // In an editor extension the models start without a schema and so without entries, until the
    // host supplies one.
    const loads = [
      this.#load("components", loadStandardComponents(context)),
      this.#loadTemplates(),
      setModels(this.#isInEditorExtension ? undefined : context.formClientAPIService.getSchema()),
    ];
    // This has to follow the loads above. A host that calls `setModels` while the event is
    // dispatched then cancels the empty load; in the reverse order the empty load would cancel the
    // host's.
    if (this.#isInEditorExtension) {
      const init = { detail: { setModels }, bubbles: true, composed: true };
      context.designer?.dispatchEvent(new CustomEvent("kzrd-get-models", init));
    }
    await Promise.all(loads);
  }

  override formLoaded(): Promise<void> {
    return this.loadContent();
  }

  override formLocaleChanged(): Promise<void> {
    return this.loadContent();
  }

  override userInterfaceLocaleChanged(): Promise<void> {
    return this.loadContent();
  }

  override configurationChanged(): void {
    super.configurationChanged();
    void this.loadContent();
  }

  protected override addEventListeners(signal: AbortSignal): void {
    const { templates, itemManagerHelper, configurationManager } = this.context;
    for (const name of this.#sections)
      this.#firstMaxHeights.set(name, configurationManager.getSection(name).maxHeight);
    templates.addEventListener("change", () => this.#loadTemplates(), { signal });
    const designChanged = () => {
      // Several design changes before the next frame lead to a single recount.
      cancelAnimationFrame(this.#recount);
      this.#recount = requestAnimationFrame(() => this.#lists.get("models")?.recalculateUsedFields());
    };
    itemManagerHelper.addHooks({ designChanged }, signal);
    // An aborted load returns after its await and can't refill the map. A recount that is still
    // pending finds no list and does nothing.
    signal.addEventListener("abort", () => {
      for (const load of this.#loads.values()) load.abort();
      this.#lists.clear();
    });
    void this.loadContent();
  }

  protected override render(): unknown {
    const shown = this.#shownSections;
    const expanded = shown.filter((name) => !this.#settings(name).isCollapsed);
    // Until the user sizes the sections, the components get the room that short lists leave.
    const isAutomatic =
      expanded[0] === "components" && expanded.every((name) => !this.#settings(name).get("maxHeight"));
    // The filling section takes the height that is left: the components in automatic mode,
    // otherwise the last expanded section. If all are collapsed, none fills.
    const filling = expanded.at(isAutomatic ? 0 : -1);
    const rows = shown.map((name) => this.#getRowSize(name, name === filling, isAutomatic));
    const renderSection = (name: SectionName) => {
      // The splitter belongs to the upper of two shown sections, so the last shown one has none,
      // and a hidden section in between is skipped.
      const next = shown.includes(name) ? shown[shown.indexOf(name) + 1] : undefined;
      // Keys are caught in the capture phase, before the list inside the section gets them, so
      // `#pickUp` can keep Enter and Delete from it.
      return html`<div
        class="kzrd-toolbox-control-container ${hiddenUnless(shown.includes(name))}"
        id=${name}
        @pointerdown=${(event: PointerEvent) => this.#pickUp(event, name)}
        @keydown=${{ capture: true, handleEvent: (event: KeyboardEvent) => this.#pickUp(event, name) }}
      >${this.#lists.get(name)?.root}${next ? this.#renderSplitter(name, next) : nothing}</div>`;
    };
    // Hidden sections are rendered too, but `rows` has no size for them. Keys by name let a
    // section keep its element when the order changes.
    return html`<div class="kzrd-control-toolbox" .style="grid-template-rows: ${rows.join(" ") || "1fr"};">
      ${repeat(this.#sections, (name) => name, renderSection)}
    </div>`;
  }

  // Sections

  /** An editor extension marks its designer, and supplies the models itself. */
  get #isInEditorExtension(): boolean {
    return this.context.designer?.hasAttribute("data-editor-extension") === true;
  }

  /**
   * The order decides which sections are neighbors at a splitter and which one is last and may
   * fill the rest.
   */
  get #sections(): SectionName[] {
    return this.#isInEditorExtension
      ? ["components", "templates", "models"]
      : ["components", "models", "templates"];
  }

  get #shownSections(): SectionName[] {
    return this.#sections.filter((name) => this.context.configurationManager.getSection(name).shown);
  }

  /**
   * Each use makes a new object, so a value that is set through one has to be readable through the
   * next.
   */
  #settings(name: SectionName): SectionSettings {
    return new SectionSettings(this.context, name);
  }

  #getTitle(name: SectionName): string {
    const { strings, configurationManager } = this.context;
    const texts = strings.getLocalisationsForControl("designerControlToolBox");
    const fallback = texts[name === "models" ? "modelAttributes" : name];
    return configurationManager.getTitleByLocale(name, strings.currentLocale, fallback);
  }

  #loadTemplates(): Promise<void> {
    return this.#load("templates", loadStandardTemplates(this.context));
  }

  async #load(name: SectionName, entries: Entry[]): Promise<void> {
    this.#loads.get(name)?.abort();
    // After the palette's own signal has been aborted, no load may start, as nothing would cancel
    // it.
    if (this.signal.aborted) return;
    const load = new AbortController();
    this.#loads.set(name, load);
    const list = new SectionList(this.context, name, this.#getTitle(name), entries, load.signal);
    await list.createForm();
    // A newer load may have started during the await; the older list is then dropped. Until this
    // point the previous list stays on show.
    if (load.signal.aborted) return;
    this.#lists.set(name, list);
    this.update();
    list.initializeSection((isExpanded) => {
      this.#settings(name).set("collapsedByDefault", !isExpanded);
      // Expanding stores a height too, which ends the automatic mode of `render`. Collapsing
      // stores the heading's share: 49 pixels of a palette of 490 are 10 percent.
      this.#settings(name).set("maxHeight", isExpanded ? defaultHeight : this.#toPercent(headingHeight));
      this.update();
    });
  }

  /** A press on an entry may become a drag. Enter picks the entry up at once, and Delete deletes a template. */
  #pickUp(event: PointerEvent | KeyboardEvent, name: SectionName): void {
    // The path reaches into open shadow trees, where `event.target` would name only the host
    // element.
    const item = event
      .composedPath()
      .find((node): node is HTMLElement => (node as Element).role === "option");
    const list = this.#lists.get(name);
    // Headings and the splitter lie in the same container, so their events arrive here as well and
    // are ignored.
    if (!item || !list) return;
    // Passed on without being called, so that `dragAndDrop` decides when the entry is picked up.
    const pickUp = () => list.loadSelectedElementsIntoDragContainer(item.dataset.itemId ?? "");
    if (event instanceof PointerEvent) {
      this.dragAndDrop.dragWithPointer(event, pickUp);
    } else if (event.key === "Enter") {
      event.preventDefault();
      event.stopPropagation();
      this.dragAndDrop.dragWithKeyboard(event, pickUp, item);
    } else if (isDeletion(event)) {
      // It isn't meant for the selected control.
      event.stopPropagation();
      const template = name === "templates" && list.getEntry(item.dataset.itemId ?? "");
      if (template) void this.#deleteTemplate(template.value);
    }
  }

  async #deleteTemplate(name: string): Promise<void> {
    const isDeleted = await deleteTemplate(this.context, name);
    // The focused entry goes with it.
    if (isDeleted) this.context.designer?.canvasElement?.focus({ preventScroll: true });
  }

  // Heights

  #getRowSize(name: SectionName, fillsTheRest: boolean, fitsEntries: boolean): string {
    const settings = this.#settings(name);
    if (settings.isCollapsed) return `${headingHeight}px`;
    const { maxHeight } = this.context.configurationManager.getSection(name);
    // 100 means no limit. The configured height counts only once it differs from the one at the
    // start.
    const limit = maxHeight === this.#firstMaxHeights.get(name) ? 100 : maxHeight;
    if (fillsTheRest && limit === 100) return `minmax(${minHeight}px, 1fr)`;
    // A filling section that has a limit asks for 100 and is cut to the limit below. A missing or
    // zero setting counts as the default.
    const height = fillsTheRest ? 100 : Number(settings.get("maxHeight")) || defaultHeight;
    const size = `${Math.min(height, limit)}%`;
    const count = this.#lists.get(name)?.entryCount ?? 0;
    // The filter and search of a list need room too.
    const isFitted = fitsEntries && !fillsTheRest && (name === "templates" || count === 0);
    // Half an entry is added as a margin: three entries need 49 + 3.5 * 32 = 161 pixels, and an
    // empty list only its heading.
    const needed = headingHeight + (count && (count + 0.5) * entryHeight);
    return `minmax(${minHeight}px, ${isFitted ? `min(${size}, ${needed}px)` : size})`;
  }

  #renderSplitter(name: SectionName, next: SectionName): unknown {
    const bottom = () => this.#getBox(name).bottom;
    const press = ({ currentTarget, pointerId, clientY }: PointerEvent) => {
      // With the capture, moves keep arriving here when the pointer leaves the narrow splitter.
      (currentTarget as Element).setPointerCapture(pointerId);
      this.#splitterOffset = clientY - bottom();
    };
    const move = ({ clientY }: PointerEvent) => {
      // The bottom edge is measured anew for each move, so a step that was cut short doesn't add
      // up. With the edge at 200 and a press at 203, a move to 213 gives 213 - 3 - 200 = 10.
      if (this.#splitterOffset !== undefined)
        this.#resize(name, next, clientY - this.#splitterOffset - bottom());
    };
    // Losing the capture covers a cancelled pointer as well as a released one.
    const release = () => {
      this.#splitterOffset = undefined;
    };
    return html`<div
      class="kzrd-control-toolbox-splitter"
      data-personalization-property=${name}
      role="separator"
      tabindex="0"
      aria-label=${this.#getTitle(name)}
      aria-valuenow=${Math.round(Number(this.#settings(name).get("maxHeight")) || defaultHeight)}
      @keydown=${(event: KeyboardEvent) => this.initiateSectionResizeKeyboard(event, name, next)}
      @pointerdown=${press}
      @pointermove=${move}
      @lostpointercapture=${release}
    ></div>`;
  }

  private initiateSectionResizeKeyboard(event: KeyboardEvent, name: SectionName, next: SectionName): void {
    const step = { ArrowUp: -keyStep, ArrowDown: keyStep }[event.key];
    // Other keys have no step and keep their usual effect.
    if (!step) return;
    event.preventDefault();
    this.#resize(name, next, step);
  }

  /** Moves the border between two sections down by `distance` pixels. A collapsed section keeps its height. */
  #resize(upper: SectionName, lower: SectionName, distance: number): void {
    const [above, below] = [this.#getBox(upper).height, this.#getBox(lower).height];
    const room = this.#settings(lower).isCollapsed ? 0 : below - minHeight;
    // Neither section may get lower than `minHeight`. With heights of 100 and 60, a distance of 40
    // is cut to 14, and one of -80 to -54.
    const step = Math.max(minHeight - above, Math.min(distance, room));
    // Returning before anything is stored matters: a press without movement would otherwise fix
    // all heights and end the automatic mode.
    if (step === 0 || this.#settings(upper).isCollapsed) return;
    const changes = { [upper]: step, [lower]: -step };
    // All are stored, so that the third section keeps the height that it has.
    for (const name of this.#shownSections)
      this.#settings(name).set(
        "maxHeight",
        this.#toPercent(this.#getBox(name).height + (changes[name] ?? 0)),
      );
    // This comes after the loop, because the loop measures the heights as they are still rendered.
    this.update();
  }

  #getBox(name: SectionName): DOMRect {
    // A section that isn't found is measured as the whole palette.
    return (this.find(`#${name}`) ?? this).getBoundingClientRect();
  }

  #toPercent(height: number): number {
    return (100 * height) / this.clientHeight;
  }
}
