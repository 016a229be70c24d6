/*
 * Opens a menu at the loose end of a new edge, with a button for each node that could be added
 * there. The candidates are worked out before anything is shown, and if there are none, the
 * preview of the edge is dropped at once. Choosing a button closes the menu and adds the node and
 * the edge in one change. Each way out runs through the same close function, which ends the menu's
 * listeners and the preview.
 */
import { add, Bounds, type EdgeStencil, type Point, type Size } from "#diagram/core";
import type { Editor } from "#diagram/editor";
import { Node, provideId, type Shape } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";
import { iconOf } from "#diagram/view";
import { sideTowards } from "../routes/route-end.ts";
import { connectShapes } from "../shapes/connect-shapes.ts";
import { dropNodes, findDropTarget } from "../shapes/drop-target.ts";
import { addMenuKeys, createButton, type Tool } from "../shapes/tool-menu.ts";
import { addInView, appendableStencils } from "./append-node.ts";

/**
 * Offers nodes to append where a new edge was dropped. The edge stays visible until the user has chosen.
 *
 * @param line of the edge, which ends at the point
 */
export function showAppendMenu(
  editor: Editor,
  source: Shape,
  line: readonly Point[],
  wanted?: EdgeStencil,
): void {
  const { diagram, view } = editor;
  const menu = document.createElement("div");
  const stop = new AbortController();
  // The listeners end with the menu, or with the editor if that goes first.
  const signal = AbortSignal.any([stop.signal, editor.signal]);
  const close = () => {
    stop.abort();
    view.element.removeAttribute("data-choice");
    menu.remove();
    diagram.cancelPreview();
  };
  // For leaving by key: gives the selection and the focus back to where the edge came from.
  const leave = () => {
    close();
    editor.setSelection([source]);
    view.focus();
  };
  const tools = toolsFor(editor, source, line, wanted, close);
  const point = line.at(-1);
  if (tools.length === 0 || !point) {
    close();
    return;
  }
  menu.className = "quick-menu-items-container list";
  // The point is in canvas units and the offset in screen pixels, so the menu follows the zoom by
  // CSS alone. An x of 300 at zoom 1.5 gives 458px.
  menu.style.left = `calc(var(--zoom) * ${point.x}px + 8px)`;
  menu.style.top = `calc(var(--zoom) * ${point.y}px - 17px)`;
  menu.append(...tools.map((tool) => createButton(tool, true)));
  addMenuKeys(menu, leave);
  view.overlay.append(menu);
  view.element.setAttribute("data-choice", "");
  // The tools of the source would cover these.
  editor.setSelection([]);
  // Lets the keyboard work at once, without the browser scrolling the canvas to the button.
  menu.querySelector("button")?.focus({ preventScroll: true });
  editor.gestureSignal.addEventListener("abort", close, { signal });
  // A change, as by a key, may take away the source.
  editor.registerOnEvent("selectionchanged", ({ force }) => force && close(), signal);
  // Capturing sees a press even if a handler further down stops it. Presses inside the menu must
  // not close it, or the button would be gone before its click.
  window.addEventListener("pointerdown", (event) => event.composedPath().includes(menu) || close(), {
    capture: true,
    signal,
  });
}

function toolsFor(
  editor: Editor,
  source: Shape,
  line: readonly Point[],
  wanted: EdgeStencil | undefined,
  close: () => void,
): Tool[] {
  const { diagram } = editor;
  const { stencilSet, rules } = diagram;
  // A stencil is left out if the set lacks it, if no container accepts it at this place, or if the
  // rules give no edge or another one than wanted.
  return appendableStencils.flatMap((id): Tool[] => {
    const stencil = stencilSet.stencil(id);
    if (stencil?.type !== "node") return [];
    // This same node is added when the tool runs, so it lands just where it was checked.
    const node = new Node(provideId(), stencil, boxAtEnd(line, stencil.figure.size).round());
    const target = findDropTarget(diagram, node.bounds.center, [node]);
    if (target?.kind !== "container" || !target.accepts) return [];
    const edge = rules.connectMorph(source, { stencil, parent: target.shape, children: [] });
    if (!edge || (wanted && edge !== wanted)) return [];
    return [
      {
        label: textOf(stencil.title),
        icon: iconOf(stencil),
        color: stencil.iconColor,
        // Closing first removes the preview before the real change is made.
        run() {
          close();
          addInView(editor, (edit) => {
            dropNodes(edit, [node], target);
            connectShapes(edit, edge, source, node);
            return node;
          });
        },
      },
    ];
  });
}

/** Places the node so that the line meets the center of the facing side. */
function boxAtEnd(line: readonly Point[], { width, height }: Size): Bounds {
  // Only the last segment matters, as it tells from which side the line arrives.
  const [before, end] = line.slice(-2);
  if (!before || !end) return Bounds.at({ x: 0, y: 0 }, { width, height });
  // Full lengths, halved below. A line that comes from the left and ends at 300, 200 meets side l,
  // so a node of 100 by 80 gets its center at 350, 200 and its left side at 300.
  const outwards = {
    t: { x: 0, y: height },
    r: { x: -width, y: 0 },
    b: { x: 0, y: -height },
    l: { x: width, y: 0 },
  };
  const { x, y } = outwards[sideTowards(end, before)];
  return Bounds.centered(add(end, { x: x / 2, y: y / 2 }), { width, height });
}
