import { CONFIG, I18N } from "#diagram/core";
import type { Command, Editor, Plugin } from "#diagram/editor";
import { type Diagram, type Edit, Node, type Parent, type Shape } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";
import { mergeDeletedLanes } from "../bpmn/delete-lanes.ts";
import { isLane, isPool } from "../lanes/swimlanes.ts";
import { moveInto } from "../shapes/drop-target.ts";
import { moveShapes, movingNodes } from "../shapes/move-shapes.ts";
import { getAllShapesToConsider } from "../shapes/with-content.ts";
import { limitMessage } from "./add-node.ts";
import {
  type Copy,
  copyShapes,
  findParent,
  findUnplaceable,
  followParents,
  modelFor,
} from "./copy-shapes.ts";

/** Shared by all editors of the page, so that shapes can be copied between them. */
const clipboard: { copy: Copy | undefined; offset: number } = { copy: undefined, offset: 0 };

interface Clipboard {
  /** The next paste moves the copies aside, unless `useNoOffset` is set. */
  editCopy(updatesSelection?: boolean, useNoOffset?: boolean): void;
  editCut(): false;
  editPaste(): void;
  editDelete(): void;
  getAllShapesToConsider(shapes: readonly Shape[]): Shape[];
}

/** Cut, copy, paste and delete. */
export const clipboardCommands: Plugin<Clipboard> = {
  name: "DIAGRAM.Plugins.Edit",
  start(editor) {
    const { diagram } = editor;
    const forSelection = (command: Omit<Command, "canRun">) =>
      editor.addCommand({ ...command, group: I18N.Edit.group, canRun: () => diagram.selection.length > 0 });
    const editCopy = (updatesSelection = false, useNoOffset = false) => {
      if (diagram.selection.length === 0) return;
      clipboard.copy = copyShapes(diagram, diagram.selection);
      clipboard.offset = useNoOffset ? 0 : CONFIG.COPY_MOVE_OFFSET;
      if (updatesSelection) editor.updateSelection();
    };
    const remove = (label: string) =>
      editor.apply(label, (edit) => {
        edit.removeAll(getAllShapesToConsider(edit.canvas, edit.selection));
        edit.selection = [];
        edit.announced.push("delete.action.completed");
      });
    const editCut = (): false => {
      editCopy(false, true);
      if (diagram.selection.length > 0) remove("Cut");
      return false;
    };
    const editPaste = () => clipboard.copy && paste(editor, clipboard.copy);
    const editDelete = () => {
      if (diagram.selection.length === 0) return;
      editor.apply("Delete", (edit) => {
        mergeDeletedLanes(edit, edit.selection);
        remove("Delete");
      });
    };

    forSelection({
      id: "cut",
      label: I18N.Edit.cut,
      description: I18N.Edit.cutDesc,
      keys: ["mod+X"],
      run: editCut,
    });
    forSelection({
      id: "copy",
      label: I18N.Edit.copy,
      description: I18N.Edit.copyDesc,
      keys: ["mod+C"],
      keepsBrowserAction: true,
      run: () => editCopy(),
    });
    editor.addCommand({
      id: "paste",
      group: I18N.Edit.group,
      label: I18N.Edit.paste,
      description: I18N.Edit.pasteDesc,
      keys: ["mod+V"],
      canRun: () => clipboard.copy !== undefined,
      run: editPaste,
    });
    forSelection({
      id: "deleteItem",
      label: I18N.Edit.del,
      description: I18N.Edit.delDesc,
      keys: ["Delete", "Backspace", "mod+Backspace"],
      run: editDelete,
    });
    return {
      editCopy,
      editCut,
      editPaste,
      editDelete,
      getAllShapesToConsider: (shapes) => getAllShapesToConsider(diagram.canvas, shapes),
    };
  },
};

function paste(editor: Editor, copy: Copy): void {
  const model = modelFor(editor.diagram, copy);
  // Shapes of another stencil set are refused by the import, which says so.
  const isSameSet = model.stencilset?.namespace === editor.diagram.stencilSet.namespace;
  const unplaceable = isSameSet && findUnplaceable(editor.diagram, model);
  if (unplaceable) {
    editor.showProblem(
      limitMessage(editor.diagram, unplaceable) ??
        `"${textOf(unplaceable.title)}" can't stand on the canvas, and what held it isn't here.`,
    );
    return;
  }
  editor.apply("Paste", (edit) => {
    if (!editor.importJSON(model, false, "Paste")) return;
    followParents(edit, copy);
    let { offset } = clipboard;
    while (hidesOther(editor.diagram, edit.selection, offset)) offset += CONFIG.COPY_MOVE_OFFSET;
    if (offset === 0) putLanesBack(edit);
    else moveShapes(edit, edit.selection, { x: offset, y: offset });
    clipboard.offset = offset + CONFIG.COPY_MOVE_OFFSET;
    enterContainers(edit, editor.diagram);
    editor.handleEvents({ type: "shapespasted", source: model });
  });
  const [first] = editor.selection;
  if (first) editor.view.scrollTo(first);
}

/**
 * What comes from a diagram with other containers belongs to the one on which it lies now: each shape to its lane, but to
 * a sub-process only all of them, since flows can't cross its border.
 */
function enterContainers(edit: Edit, { rules, shapes }: Diagram): void {
  const { canvas, selection } = edit;
  const pasted = new Set<Shape>(selection);
  const nodes = movingNodes(selection).filter((node) => node.parent === canvas && !isPool(node));
  const under = new Map(
    nodes.map((node) => [
      node,
      shapes
        .getAbstractShapesAtPosition(node.absoluteBounds.center)
        .filter((shape) => shape instanceof Node)
        .filter(
          (shape) =>
            !pasted.has(shape) && shape.bounds.width > node.bounds.width && rules.canContain(shape, node),
        ),
    ]),
  );
  const holdsAll = (shape: Node) => [...under.values()].every((containers) => containers.includes(shape));
  for (const [node, containers] of under) {
    const container = containers.findLast((shape) => isLane(shape) || holdsAll(shape));
    moveInto(edit, node, container ?? findParent(canvas, rules, node.stencil) ?? canvas);
  }
}

/**
 * The lanes below those that were cut have moved up since. A new lane comes between the lanes on whose border its middle
 * lies.
 */
function putLanesBack(edit: Edit): void {
  const lanes = edit.selection.filter((shape) => shape instanceof Node).filter(isLane);
  lanes.sort((a, b) => a.bounds.top - b.bounds.top);
  const above = new Map<Parent, number>();
  for (const lane of lanes) {
    const { parent, bounds } = lane;
    if (!parent) continue;
    const cut = above.get(parent) ?? 0;
    above.set(parent, cut + bounds.height);
    edit.add(lane, parent);
    edit.moveBy(lane, { x: 0, y: -cut - bounds.height / 2 });
  }
}

/** Whether a pasted node, moved right and down by `offset`, would lie exactly on a node that was there before. */
function hidesOther({ shapes }: Diagram, pasted: readonly Shape[], offset: number): boolean {
  const isPasted = new Set(pasted);
  return pasted.some((shape) => {
    if (!(shape instanceof Node) || isLane(shape)) return false;
    const bounds = shape.absoluteBounds.moveBy({ x: offset, y: offset });
    return [...shapes.within(bounds)].some(
      (other) => !isPasted.has(other) && other.absoluteBounds.equals(bounds),
    );
  });
}
