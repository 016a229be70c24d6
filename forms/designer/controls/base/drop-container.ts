import type { DesignControl } from "#forms/definition";
import { layOutColumns } from "../edits/columns.ts";
import { completeContainer } from "../edits/panes.ts";
import { followParentColumns } from "../edits/placements.ts";
import { DesignTimeContainer, type DropTarget } from "./design-time-container.ts";

/**
 * A container that controls are dropped and pasted into: a grid, flex box, action bar or table. A drag asks
 * `getDropPosition` at each step, and ends in `addControls` or `clearAnimation`.
 */
export abstract class DropContainer<Position = unknown> extends DesignTimeContainer implements DropTarget {
  override get dropContainer(): this {
    return this;
  }

  get dropZone(): HTMLElement | undefined {
    return this.find(".kzrd-drop-zone");
  }

  /** False when this is one of the controls, or lies inside one. */
  isControlSupported(controls: readonly DesignControl[]): boolean {
    const around = new Set<string>();
    let config: DesignControl | undefined = this.config;
    for (; config && !around.has(config.id); config = this.helper.getParentConfig(config))
      around.add(config.id);
    return !this.isVirtualControl && !controls.some(({ id }) => around.has(id));
  }

  /** Shows and gives the place where the controls would land. For a key event, that of a keyboard drop. */
  abstract getDropPosition(event: MouseEvent | KeyboardEvent, controls: readonly DesignControl[]): Position;

  /** Takes away what a drag has shown. */
  abstract clearAnimation(): void;

  abstract addControls(
    controls: readonly DesignControl[],
    position: Position,
    transactionId: string,
  ): Promise<void>;

  /** Makes this the parent of the controls, and gives new containers among them their content. */
  protected async adopt(controls: readonly DesignControl[], transactionId: string): Promise<void> {
    const { helper, context } = this;
    const adoptOne = async (config: DesignControl) => {
      if (config.runtime.parentId === this.config.id) return;
      completeContainer(context, config);
      await helper.setParentId(config.id, this.config.id, transactionId);
      await followParentColumns(helper, config, transactionId);
      for (const { data } of helper.getAllModelsThatBelongToContainer(config.id)) {
        if (data.runtime.type === "table") await layOutColumns(context, data, transactionId);
      }
    };
    await Promise.all(controls.flatMap(({ id }) => helper.getConfig(id) ?? []).map(adoptOne));
  }
}
