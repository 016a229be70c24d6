import { html, nothing } from "lit-html";
import { classNames } from "#base/class-names";
import { type ControlStyles, Container as RuntimeContainer } from "#forms/controls";
import { type DesignControl, FormsConfig } from "#forms/definition";
import { DesignTimeContainer } from "../base/design-time-container.ts";
import type { Edit } from "../base/design-time-element.ts";
import { getInnerGrid, panesChanged, tabsChanged } from "../edits/panes.ts";
import { getGridSettings, rowHeight } from "../edits/placements.ts";
import base from "./pane-container.css?inline";

/** The sheets of a runtime container, whose class names the markup uses, and what the canvas adds. */
export const withRuntimeStyles = (styles: readonly ControlStyles[]) => [
  ...styles,
  ...DesignTimeContainer.styles,
  { base },
];

export const getTitle = ({ runtime }: DesignControl): string => runtime.title?.text ?? "";

/** A framed container whose children are panes. */
export abstract class PaneContainer extends DesignTimeContainer {
  /** The height in pixels of the rows to display, or nothing when all show. */
  protected getContainerHeight(): number | undefined {
    const rows = Number(this.config.runtime.section?.rowsToDisplay);
    const { gap, padding } = getGridSettings(getInnerGrid(this.helper, this.config) ?? this.config);
    return rows >= 1 ? rows * (rowHeight + gap) - gap + 2 * padding : undefined;
  }

  /** A pane either fills the place that the form gives its container, or grows with its content. */
  protected renderPane(
    pane: DesignControl | undefined,
    hasAutoHeight = this.config.runtime.autoHeight === true,
  ) {
    const limit = this.config.runtime.scrollToSection ? undefined : this.getContainerHeight();
    const style = hasAutoHeight
      ? limit && `max-height: ${limit}px;`
      : "contain: size; contain-intrinsic-height: 104px;";
    return pane ? this.renderControl(pane, { style: style || "" }) : nothing;
  }

  protected renderTitle(className: string): unknown {
    const image = this.config.runtime.title?.base64Image;
    return html`${image ? html`<img src=${image} alt="" draggable="false" />` : nothing}<span class=${className}>${getTitle(this.config)}</span>`;
  }
}

/** A frame with a title around one pane. */
export class ControlContainer extends PaneContainer {
  static override styles = withRuntimeStyles(RuntimeContainer.styles);

  protected override render(): unknown {
    const { title, noBorder } = this.config.runtime;
    const header = html`<div class="kzr-container-header">${this.renderTitle("kzr-container-title")}</div>`;
    return html`<div class=${classNames("kzr-container", noBorder === true && "kzr-borderless-container")} .style=${this.frameStyle}>
      ${title?.show && title.text ? header : nothing}
      <div class="kzr-container-form">${this.renderPane(this.getChildControls()[0])}</div>
    </div>`;
  }

  protected override updated(): void {
    this.classList.toggle("kzr-no-border", this.config.runtime.noBorder === true);
  }

  /** The padding is that of the inner grid. */
  protected override async edited(edit: Edit): Promise<void> {
    const grid = edit.path === "runtime.noMargin" && getInnerGrid(this.helper, this.config);
    if (!grid) return super.edited(edit);
    const padding = this.config.runtime.noMargin ? 0 : FormsConfig.getGridConfig().padding;
    await this.helper.change("runtime.grid.padding", padding, grid.id, edit.transactionId);
  }
}

/**
 * Tabs and accordions: `runtime.tabs` is the number of their panes. Each pane's header has its id as "data-pane-header",
 * by which a drag opens it.
 */
export abstract class MultiPaneContainer extends PaneContainer {
  abstract openPane(paneId: string): void;

  protected override async edited(edit: Edit): Promise<void> {
    if (edit.path === "runtime.tabs") await tabsChanged(this.context, this.config, edit.transactionId);
    await super.edited(edit);
  }

  protected override async childEdited({ path, transactionId }: Edit): Promise<void> {
    if (path === "runtime.parentId") await panesChanged(this.context, this.config, transactionId);
  }
}
