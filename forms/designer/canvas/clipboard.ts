import type { DesignControl } from "#forms/definition";
import { DesignTimeContainer, type DropTarget, ResponsiveGrid } from "../controls/index.ts";
import type { DesignerContext, Template } from "../services/index.ts";
import {
  announceSharedProperties,
  createGhostControlsFromTemplate,
  getCopyTemplate,
  updateModelIds,
} from "./copy-template.ts";
import { type CanvasSelection, getHost, getParentGrid } from "./selection.ts";

/** Resolves to whether the controls may be deleted. What it changes for that joins the transaction. */
export type ConfirmDeletion = (controlIds: readonly string[], transactionId: string) => Promise<boolean>;

/** Cut, copy, paste and delete. */
export class CanvasClipboard {
  /** Shared by the page's designers, since a host may open each form in a new one. */
  static copyTemplate: Template | undefined;

  constructor(
    private readonly context: DesignerContext,
    private readonly selection: CanvasSelection,
    private readonly confirmDeletion: ConfirmDeletion,
  ) {}

  registerCommands(signal: AbortSignal): void {
    const { commands } = this.context;
    const { selection } = this;
    const canCopy = () => selection.getMovableControls().length > 0;
    const canDelete = () => selection.getTopControls().length > 0;
    const canPaste = () =>
      CanvasClipboard.copyTemplate !== undefined &&
      selection.getFirstFocusElement()?.config?.runtime.type !== "table";
    commands.register("copy", { canRun: canCopy, run: () => this.copySelectedControls() }, signal);
    commands.register("cut", { canRun: canCopy, run: () => this.cutSelectedControls() }, signal);
    commands.register("paste", { canRun: canPaste, run: () => this.pasteSelectedControls() }, signal);
    commands.register("delete", { canRun: canDelete, run: () => this.deleteSelectedControls() }, signal);
  }

  copySelectedControls(): void {
    CanvasClipboard.copyTemplate = getCopyTemplate(this.context, this.selection.getMovableControls());
    this.context.componentRegister.getComponentModelById(CanvasClipboard.copyTemplate.rootElementId)?.focus();
  }

  /** A cut that the user calls off leaves the clipboard as it was. */
  async cutSelectedControls(): Promise<void> {
    const controls = this.selection.getMovableControls();
    const template = getCopyTemplate(this.context, controls);
    if (await this.deleteElements(controls)) CanvasClipboard.copyTemplate = template;
  }

  async deleteSelectedControls(): Promise<void> {
    await this.deleteElements(this.selection.getTopControls());
  }

  /** Into the selected container, or on the first free place after the selected control. */
  async pasteSelectedControls(): Promise<void> {
    const { context, selection } = this;
    const { copyTemplate } = CanvasClipboard;
    const container = this.getResponsiveGridOfElement(selection.getFirstFocusElement());
    if (!copyTemplate || !container) return;
    const copy = updateModelIds(context, copyTemplate);
    const controls = createGhostControlsFromTemplate(copy);
    if (!container.isControlSupported(controls)) return context.itemManagerHelper.deleteModels(copy.models);
    const position = container instanceof ResponsiveGrid ? this.getFreePosition(container, controls) : 0;
    await container.addControls(controls, position, context.itemManagerHelper.beginTransaction());
    selection.reselectGhostControls(controls, container);
    announceSharedProperties(context, controls);
  }

  /** Where a paste goes while `element` is selected: into it, into the pane of a header, or beside it. */
  getResponsiveGridOfElement(element = this.context.designer?.canvasElement): DropTarget | undefined {
    const pane = this.context.componentRegister.getComponentModelById(element?.dataset.elementId ?? "");
    const nearest = [pane, element, element && getHost(element)].find(
      (candidate) => candidate instanceof DesignTimeContainer,
    );
    return nearest?.dropContainer;
  }

  /** The first free area on the grid, from the selected control on if that stands there. */
  getFreePosition(grid: ResponsiveGrid, controls: readonly DesignControl[]) {
    const selected = this.selection.getFirstFocusElement();
    const after = getParentGrid(selected) === grid ? selected?.config : undefined;
    return grid.getGridReferenceOnFirstFreePosition(controls, after);
  }

  /** False when the user has kept the controls. */
  private async deleteElements(controls: readonly DesignControl[]): Promise<boolean> {
    const { itemManagerHelper: helper, designer } = this.context;
    const transactionId = helper.beginTransaction();
    const ids = controls.map(({ id }) => id);
    if (!(await this.confirmDeletion(ids, transactionId))) return false;
    this.selection.selectOnly();
    for (const id of ids) await helper.removeControl(id, transactionId);
    designer?.removeTooltip();
    designer?.canvasElement?.focus({ preventScroll: true });
    return true;
  }
}
