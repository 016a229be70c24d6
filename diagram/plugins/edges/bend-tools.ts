import { Bounds, getDistancePointToPoint, type Point, roundPoint } from "#diagram/core";
import type { Editor, Plugin } from "#diagram/editor";
import { Edge, type Shape } from "#diagram/shapes";
import { formsNamespace } from "#diagram/stencilsets";
import { addDocker, findBend, removeDocker } from "./reshape-edge.ts";

/** Maximum distance of a press from an edge or a bend point. */
const hitDistance = 10;

interface Tool {
  readonly id: string;
  readonly label: string;
  /** False for a press that isn't meant for the tool. */
  use(editor: Editor, edge: Edge, point: Point): boolean;
}

/** Each tool applies once, to the next edge that is pressed. */
const tools: readonly [add: Tool, remove: Tool] = [
  {
    id: "addBendPoint",
    label: "Add bend point",
    use(editor, edge, point) {
      const index = findBend(edge, point);
      if (index === undefined) return false;
      editor.apply("Add bend point", (edit) => {
        addDocker(edit, edge, index, point);
        edit.selection = [edge];
      });
      return true;
    },
  },
  {
    id: "removeBendPoint",
    label: "Remove bend point",
    use(editor, edge, point) {
      const index = edge.points.findIndex((bend) => getDistancePointToPoint(bend, point) <= hitDistance);
      if (index <= 0 || index === edge.points.length - 1) return false;
      editor.apply("Remove bend point", (edit) => {
        removeDocker(edit, edge, index);
        edit.selection = [edge];
      });
      return true;
    },
  },
];

interface BendTools {
  setEnableAdd(isOn: boolean): void;
  setEnableRemove(isOn: boolean): void;
  enabledAdd(): boolean;
  enabledRemove(): boolean;
}

export const bendTools: Plugin<BendTools> = {
  name: "DIAGRAM.Plugins.AddDocker",
  notUsesIn: [formsNamespace],
  start(editor) {
    const { view, diagram, signal } = editor;
    let current: Tool | undefined;
    const switchTo = (tool: Tool | undefined) => {
      if (tool === current) return;
      current = tool;
      view.element.toggleAttribute("data-tool", tool !== undefined);
      editor.handleEvents({ type: "commands.changed" });
    };
    for (const tool of tools) {
      editor.addCommand({
        id: tool.id,
        label: tool.label,
        canRun: () => diagram.canvas.children.some((shape) => shape instanceof Edge),
        isOn: () => tool === current,
        run: () => switchTo(tool === current ? undefined : tool),
      });
    }

    const press = (event: PointerEvent) => {
      const point = roundPoint(editor.eventCoordinates(event));
      const near = diagram.shapes.within(Bounds.around([point]).widen(hitDistance));
      // Of several edges the one that is hit comes first.
      const edges = new Set([...diagram.shapes.getAbstractShapesAtPosition(point).toReversed(), ...near]);
      const use = (shape: Shape) => shape instanceof Edge && current?.use(editor, shape, point);
      if (!current || event.button !== 0 || ![...edges].some(use)) return;
      event.preventDefault();
      event.stopPropagation();
      switchTo(undefined);
    };
    view.element.addEventListener("pointerdown", press, { capture: true, signal });
    const pressKey = ({ key }: KeyboardEvent) => key === "Escape" && switchTo(undefined);
    view.element.addEventListener("keydown", pressKey, { capture: true, signal });

    const [add, remove] = tools;
    const enable = (tool: Tool, isOn: boolean) => {
      if (isOn || tool === current) switchTo(isOn ? tool : undefined);
    };
    return {
      setEnableAdd: (isOn) => enable(add, isOn),
      setEnableRemove: (isOn) => enable(remove, isOn),
      enabledAdd: () => current === add,
      enabledRemove: () => current === remove,
    };
  },
};
