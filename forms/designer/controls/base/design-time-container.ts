import { nothing } from "lit-html";
import { keyed } from "lit-html/directives/keyed.js";
import { html, unsafeStatic } from "lit-html/static.js";
import type { DesignControl } from "#forms/definition";
import type { ValueChange } from "#forms/items";
import { completeContainer } from "../edits/panes.ts";
import {
  inheritParentColumnCountPropertyChanged,
  isGrid,
  numberOfColumnsPropertyChanged,
} from "../edits/placements.ts";
import { changeType, handleNumericTypeChange } from "../edits/type-change.ts";
import { getTagName } from "./component-mapper.ts";
import { DesignTimeElement, type Edit, toEdit } from "./design-time-element.ts";

interface ChildOptions {
  style?: string;
  isResizable?: boolean;
}

/** A container that controls can be put into. */
export interface DropTarget extends DesignTimeElement {
  isControlSupported(controls: readonly DesignControl[]): boolean;
  /** Records the controls' new place and parent. Their models must be in the item manager. */
  addControls(controls: readonly DesignControl[], position: unknown, transactionId: string): Promise<void>;
}

/** A design-time element that draws the controls that name it as their parent. */
export class DesignTimeContainer extends DesignTimeElement {
  override readonly isContainer = true;

  /** Where a paste into this container goes: itself, or the grid of the pane that it shows. */
  get dropContainer(): DropTarget | undefined {
    return this.find<DesignTimeContainer>(".kzrd-form-control")?.dropContainer;
  }

  /** In the order of their panel index. */
  getChildControls(): DesignControl[] {
    return this.helper.getConfigsByParentId(this.config.id);
  }

  async childChanged(...change: ValueChange): Promise<void> {
    await this.requestUpdate();
    const edit = toEdit(change);
    const child = edit && this.helper.getConfig(edit.controlId);
    if (edit && child) await this.childEdited(edit, child);
  }

  override connectedCallback(): void {
    const config = this.helper.getConfig(this.id);
    if (config && !this.isVirtualControl) completeContainer(this.context, config);
    super.connectedCallback();
  }

  protected override async edited({ path, transactionId }: Edit): Promise<void> {
    if (path === "designer.grid.numberOfColumns") {
      await numberOfColumnsPropertyChanged(this.helper, this.config, transactionId);
    } else if (path === "designer.grid.inheritParentColumnCount") {
      await inheritParentColumnCountPropertyChanged(this.helper, this.config, transactionId);
    }
  }

  /** Records what follows from an edit of a child. It may just have joined or left this container. */
  protected async childEdited({ path, transactionId }: Edit, child: DesignControl): Promise<void> {
    if (path === "runtime.type") await changeType(this.context, child, transactionId);
    else if (path === "runtime.dataType") await handleNumericTypeChange(this.context, child, transactionId);
  }

  /** The element of one child. Its class stays unbound, since the selection adds to it. */
  protected renderControl(child: DesignControl, { style, isResizable = false }: ChildOptions = {}): unknown {
    const tag = unsafeStatic(getTagName(child.runtime.type));
    const isVirtual = this.isVirtualControl;
    // A pane is selected through its header, and a pane's grid not at all.
    const isPart =
      child.runtime.type === "form-container" ||
      (isGrid(child) && this.config.runtime.type === "form-container");
    return keyed(
      child,
      html`<${tag}
        .context=${this.context}
        .config=${child}
        id=${isVirtual ? `responsive-grid-animation-${child.id}` : child.id}
        class="kzrd-form-control"
        .style=${style}
        tabindex=${isPart || isVirtual ? nothing : 0}
        role=${isPart ? nothing : "group"}
        aria-label=${isPart ? nothing : this.#getName(child)}
        data-virtual-control-id=${isVirtual ? child.id : nothing}
        data-is-selectable=${!isPart}
        data-is-resizable=${isResizable && child.runtime.fileUpload?.enableDragAndDrop !== false}
        data-theme=${this.dataTheme}
        data-current-form-locale=${this.dataCurrentFormLocale}
      ></${tag}>`,
    );
  }

  /** A child that moves among its siblings keeps the keyboard focus. */
  override update(): void {
    const focused = this.shadowRoot.activeElement as HTMLElement | null;
    super.update();
    if (focused?.isConnected && !this.shadowRoot.activeElement) focused.focus({ preventScroll: true });
  }

  #getName(control: DesignControl): string {
    const type = this.context.availableComponents.getDisplayName(control);
    const text = control.runtime.label?.text || control.runtime.title?.text;
    return text && text !== type ? `${text}, ${type}` : type;
  }
}
