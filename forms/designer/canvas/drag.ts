/** One drag of controls over the canvas, from the moment they are picked up, by pointer or by keyboard. */
import type { ControlModel, DesignControl } from "#forms/definition";
import { DropContainer, ResponsiveGrid } from "../controls/index.ts";
import { type GridReference, isSameArea } from "../layout/index.ts";
import type { DesignerContext } from "../services/index.ts";
import { createGhostControlsFromTemplate } from "./copy-template.ts";
import { GhostContainer } from "./ghost-container.ts";
import { getParentGrid } from "./selection.ts";

export const GhostControlType = {
  PROPERTY: "property",
  COMPONENT: "component",
  TEMPLATE: "template",
  EXISTINGCONTROL: "existingControl",
} as const;
export type GhostControlType = (typeof GhostControlType)[keyof typeof GhostControlType];

export interface GhostControls {
  type: GhostControlType;
  /** The controls that are moved; or new ones with their descendants, in the item manager and without a parent. */
  models: ControlModel[];
}

/** Milliseconds on one place before the controls there make room. Until then a container can still be entered. */
const dropDelay = 150;

export class Drag {
  readonly controls: DesignControl[];
  readonly ghosts: GhostContainer;
  /** The container that would take the controls now. */
  previousHost: DropContainer | undefined;

  #position: unknown;
  #dropTimer: ReturnType<typeof setTimeout> | undefined;
  #isDropped = false;

  constructor(
    private readonly context: DesignerContext,
    private readonly ghostControls: GhostControls,
    layer: Element,
    signal: AbortSignal,
  ) {
    this.controls = this.isControlBeingMoved
      ? ghostControls.models.map(({ data }) => data)
      : createGhostControlsFromTemplate(ghostControls);
    this.ghosts = new GhostContainer(context, this.controls, layer);
    const elementOf = (id = "") => context.componentRegister.getComponentModelById(id);
    const originals = this.controls.flatMap(({ id }) => elementOf(id) ?? []);
    const grid = getParentGrid(originals[0]) ?? this.containers[0];
    if (grid instanceof ResponsiveGrid) this.ghosts.changeSettingsOfGhostContainerToMatchGrid(grid);
    for (const original of originals) original.toggleAttribute("data-is-dragged", true);
    context.designer?.removeTooltip();
    signal.addEventListener("abort", () => {
      this.#leave();
      this.ghosts.remove();
      for (const original of originals) original.removeAttribute("data-is-dragged");
      if (!this.#isDropped && !this.isControlBeingMoved)
        context.itemManagerHelper.deleteModels(ghostControls.models);
    });
  }

  get isControlBeingMoved(): boolean {
    return this.ghostControls.type === GhostControlType.EXISTINGCONTROL;
  }

  /** The containers that show and would take the controls, each before those inside it. */
  get containers(): DropContainer[] {
    const { itemManagerHelper, componentRegister } = this.context;
    return itemManagerHelper
      .getCanvasModels()
      .map(({ id }) => componentRegister.getComponentModelById(id))
      .filter((element) => element instanceof DropContainer)
      .filter((container) => container.checkVisibility() && this.isDropAllowed(container));
  }

  /** A property of a table's rows can only be a column of that table. */
  isDropAllowed(container: DropContainer): boolean {
    const isRowProperty = ({ runtime }: DesignControl) => {
      const names = runtime.propertyPath.split(".");
      return names.some((_, length) => {
        const outer = names.slice(0, length).join(".");
        return this.context.formClientAPIService.getSchemaPropertyObject(outer)?.type === "array";
      });
    };
    const isTable = container.config.runtime.type === "table";
    return container.isControlSupported(this.controls) && (isTable || !this.controls.some(isRowProperty));
  }

  /** One step: shows where the controls would land in `container`. Without one they would land nowhere. */
  dragGhostControls(container: DropContainer | undefined, event: MouseEvent | KeyboardEvent): void {
    if (container !== this.previousHost) this.#leave();
    if (!container) return;
    this.previousHost = container;
    const before = this.#position as GridReference | undefined;
    this.#position = container.getDropPosition(event, this.controls);
    if (!(container instanceof ResponsiveGrid)) {
      container.dropZone?.classList.add("kzrd-active-drop-zone");
      return;
    }
    const reference = this.#position as GridReference;
    if (before && isSameArea(before, reference)) return;
    this.ghosts.changeSettingsOfGhostContainerToMatchGrid(container);
    clearTimeout(this.#dropTimer);
    this.#dropTimer = setTimeout(
      () => container.createAbsolutePositionOfGrid(reference, this.controls),
      dropDelay,
    );
  }

  /** Has the controls land at `position`, without showing it first. */
  aimAt(container: DropContainer, position: unknown): void {
    this.#leave();
    this.previousHost = container;
    this.#position = position;
  }

  /** Records the drop of the controls, or of copies in their place, as one transaction. Gives what it has placed. */
  async dropGhostControlsIntoContainer(
    container: DropContainer,
    controls = this.controls,
  ): Promise<DesignControl[]> {
    const position = this.#position;
    const transactionId = this.context.itemManagerHelper.beginTransaction();
    this.#isDropped = true;
    // The container ends its own animation, on whose last step the new layout builds.
    this.previousHost = undefined;
    container.dropZone?.classList.remove("kzrd-active-drop-zone");
    const wrapper =
      this.ghostControls.type === GhostControlType.TEMPLATE && container instanceof ResponsiveGrid
        ? await container.addTemplate(controls, position as GridReference, transactionId)
        : undefined;
    if (wrapper) return [wrapper];
    await container.addControls(controls, position, transactionId);
    return controls;
  }

  #leave(): void {
    clearTimeout(this.#dropTimer);
    this.previousHost?.dropZone?.classList.remove("kzrd-active-drop-zone");
    this.previousHost?.clearAnimation();
    this.previousHost = this.#position = undefined;
  }
}
