import { html } from "lit-html";
import { hiddenUnless, renderIcon } from "../base/index.ts";
import type { ContextWith } from "../services/index.ts";

type Side = "left" | "right";

/** In pixels, like the four that follow. */
const collapsedWidth = 12;
const expandedWidth = 260;
/** A panel that is no wider than this counts as collapsed. */
const snapWidth = 23;
const keyStep = 5;
/** What the two panels always leave between them. */
const minCanvasWidth = 100;

interface Shell {
  context: ContextWith<"configurationManager" | "personalization" | "strings">;
  readonly clientWidth: number;
  readonly sidePanels: Record<Side, SidePanel>;
  update(): void;
  removeTooltip(): void;
}

/** The width of the palette's or the properties window's panel, and the splitter that changes it. */
export class SidePanel {
  /** Absent until the user changes it. */
  #width: number | undefined;
  /** The distance of the pointer from the panel's edge, during a drag of the splitter. */
  #dragOrigin: number | undefined;

  constructor(
    private readonly shell: Shell,
    private readonly side: Side,
  ) {}

  get width(): number {
    if (this.#width !== undefined) return this.#width;
    const configured = this.shell.context.configurationManager.mainWindow[this.#panelName].startingWidth;
    return Number.parseInt(configured, 10) || expandedWidth;
  }

  get isCollapsed(): boolean {
    return this.width <= snapWidth;
  }

  /** Takes the width that the user last left, else the configured one. */
  restore(): void {
    const stored = this.shell.context.personalization.getPersonalizationProperty(this.#path);
    const width = Number.parseInt(String(stored), 10);
    // A width from a larger window could put the splitter out of reach.
    const room = (this.shell.clientWidth || Number.POSITIVE_INFINITY) - collapsedWidth - minCanvasWidth;
    this.#width = width > 0 && width <= room ? width : undefined;
  }

  expandCollapseSidepanel(): void {
    this.#width = this.isCollapsed ? expandedWidth : collapsedWidth;
    this.shell.removeTooltip();
    this.#release();
  }

  renderSplitter(): unknown {
    const { side, width, isCollapsed } = this;
    const { configurationManager, strings } = this.shell.context;
    const { canvas } = configurationManager.mainWindow;
    const texts = strings.getLocalisationsForControl("designer");
    const pointsLeft = (side === "left") !== isCollapsed;
    return html`<div
        class="kzrd-side-bar-resizer kzrd-side-bar-resizer-${side} ${hiddenUnless(canvas[`${side}Splitter`].enabled)}"
        .style="${side}: ${width}px"
        role="separator"
        tabindex="0"
        aria-orientation="vertical"
        aria-label=${side === "left" ? texts.resizePalette : texts.resizeProperties}
        aria-valuenow=${width}
        @keydown=${(event: KeyboardEvent) => this.#keyDown(event)}
        @keyup=${({ key }: KeyboardEvent) => key.startsWith("Arrow") && this.#release()}
        @pointerdown=${(event: PointerEvent) => this.#pointerDown(event)}
        @pointermove=${(event: PointerEvent) => this.#pointerMove(event)}
        @lostpointercapture=${() => this.#release()}
      ></div>
      <button
        type="button"
        class="kzrd-side-bar-button kzrd-side-bar-button-${side} kzrd-has-tooltip ${hiddenUnless(canvas[`${side}Collapse`].enabled)}"
        .style="${side}: ${width}px"
        aria-expanded=${!isCollapsed}
        aria-label=${isCollapsed ? texts.expandPanel : texts.collapsePanel}
        @click=${() => this.expandCollapseSidepanel()}
      >${renderIcon(pointsLeft ? "m9.5 4.5-3.5 3.5 3.5 3.5" : "m6.5 4.5 3.5 3.5-3.5 3.5")}</button>`;
  }

  get #panelName() {
    return this.side === "left" ? "controlPalette" : "properties";
  }

  get #path(): string {
    return `designer.mainWindow.${this.#panelName}.startingWidth`;
  }

  /** The panel widens as the splitter moves in this direction along x. */
  get #direction(): number {
    return this.side === "left" ? 1 : -1;
  }

  /** A panel that is too wide already may stay so. */
  get #maxWidth(): number {
    const other = this.shell.sidePanels[this.side === "left" ? "right" : "left"];
    return Math.max(this.width, this.shell.clientWidth - other.width - minCanvasWidth);
  }

  #keyDown(event: KeyboardEvent): void {
    const step = { ArrowLeft: -keyStep, ArrowRight: keyStep }[event.key];
    if (!step) return;
    event.preventDefault();
    event.stopPropagation();
    this.#resize(this.width + step * this.#direction);
  }

  #pointerDown(event: PointerEvent): void {
    if (event.button !== 0) return;
    event.stopPropagation();
    (event.currentTarget as Element).setPointerCapture(event.pointerId);
    this.#dragOrigin = event.clientX - this.width * this.#direction;
  }

  #pointerMove({ clientX }: PointerEvent): void {
    if (this.#dragOrigin !== undefined) this.#resize((clientX - this.#dragOrigin) * this.#direction);
  }

  #resize(width: number): void {
    this.#width = Math.round(Math.max(collapsedWidth, Math.min(width, this.#maxWidth)));
    this.shell.update();
  }

  #release(): void {
    this.#dragOrigin = undefined;
    if (this.isCollapsed) this.#width = collapsedWidth;
    this.shell.context.personalization.setPersonalizationProperty(this.#path, `${this.width}px`);
    this.shell.update();
  }
}
