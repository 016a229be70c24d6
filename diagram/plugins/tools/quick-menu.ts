import { isButtonPressed } from "#base/clicks";
import { themedColor } from "#base/palette";
import { Bounds } from "#diagram/core";
import type { Editor, Plugin } from "#diagram/editor";
import type { Shape } from "#diagram/shapes";
import { laneTools } from "../bpmn/lane-tools.ts";
import { borderNodesOf } from "../shapes/move-shapes.ts";
import { addMenuKeys, createButton, type Tool } from "../shapes/tool-menu.ts";
import { appendingTools, connectingTools, morphingTools } from "./quick-tools.ts";

/** A toolbar beside a single selected shape: append, connect, change kind and delete. */
export const quickMenu: Plugin = {
  name: "QuickMenu",
  start(editor) {
    const { view, host, signal } = editor;
    const menu = document.createElement("div");
    menu.className = "quick-menu-items-container";
    menu.hidden = true;
    view.overlay.append(menu);
    let shown: Shape | undefined;

    // Reads the layout, so it waits until all selection listeners have drawn.
    let frame = 0;
    const place = () => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(() => shown && placeBeside(editor, menu, shown));
    };
    const showTools = () => {
      // The focused button is about to be removed.
      if (menu.matches(":focus-within")) view.focus();
      const [shape, ...others] = editor.selection;
      // Pressing a tool commits an open text field; rebuilding the menu now would lose the click.
      if (shape && shape === shown && others.length === 0 && isButtonPressed(menu)) return;
      shown = others.length === 0 ? shape : undefined;
      menu.hidden = !shown;
      if (!shown) return;
      menu.classList.remove("list");
      menu.replaceChildren(...toolsFor(editor, shown, showKinds).map((tool) => createButton(tool, false)));
      place();
    };
    const showKinds = (kinds: readonly Tool[]) => {
      menu.classList.add("list");
      menu.replaceChildren(...kinds.map((kind) => createButton(kind, true)));
      place();
      menu.querySelector("button")?.focus({ preventScroll: true });
    };
    editor.registerOnEvent("selectionchanged", showTools);
    host.addEventListener("scrollend", place, { signal });
    addMenuKeys(menu, showTools);
  },
};

function toolsFor(editor: Editor, shape: Shape, showKinds: (kinds: readonly Tool[]) => void): Tool[] {
  const kinds = morphingTools(editor, shape);
  const change = {
    label: "Change kind",
    icon: "wrench",
    className: "morph-button",
    run: () => showKinds(kinds),
  };
  return [
    ...laneTools(editor, shape),
    ...appendingTools(editor, shape),
    ...connectingTools(editor, shape),
    ...(kinds.length > 0 ? [change] : []),
    {
      label: "Delete",
      icon: "trash",
      className: "delete-button",
      color: themedColor.failed,
      run: () => editor.run("deleteItem"),
    },
  ];
}

/** The menu's distance from the shape and from the viewport's border, in pixels. */
const gap = { shape: 14, border: 8 };

/**
 * Below the shape and its border nodes, or at the first other side that has room; always inside the viewport, and hidden
 * while the shape is outside. The class tells hosts' stylesheets the side.
 */
function placeBeside({ view }: Editor, menu: HTMLElement, shape: Shape): void {
  const { zoom } = view;
  const box = [shape, ...borderNodesOf(shape)]
    .flatMap((each) => view.drawnBounds(each) ?? [])
    .reduce((all, each) => all.include(each), shape.absoluteBounds);
  const size = { width: menu.offsetWidth / zoom, height: menu.offsetHeight / zoom };
  const distance = gap.shape / zoom;
  const left = box.center.x - size.width / 2;
  const top = box.center.y - size.height / 2;
  const places = {
    Diagram_Bottom: Bounds.at({ x: left, y: box.bottom + distance }, size),
    Diagram_Top: Bounds.at({ x: left, y: box.top - distance - size.height }, size),
    Diagram_Right: Bounds.at({ x: box.right + distance, y: top }, size),
    Diagram_Left: Bounds.at({ x: box.left - distance - size.width, y: top }, size),
  };
  menu.style.visibility = view.visible.intersects(box) ? "" : "hidden";
  const area = view.visible.widen(-gap.border / zoom);
  const covers = (bounds: Bounds) => bounds.moveInside(area).intersects(box);
  const [side, bounds] = Object.entries(places).find(([, each]) => !covers(each)) ?? [
    "Diagram_Bottom",
    places.Diagram_Bottom,
  ];
  const place = bounds.moveInside(area);
  for (const name of Object.keys(places)) menu.classList.toggle(name, name === side);
  menu.style.left = `calc(var(--zoom) * ${place.left}px)`;
  menu.style.top = `calc(var(--zoom) * ${place.top}px)`;
}
