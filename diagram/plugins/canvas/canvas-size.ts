/*
 * Adds a pair of buttons to each side of the viewport, one to grow the canvas there and one to
 * shrink it. Pointer moves over the host decide which pairs are visible, and a click runs the same
 * `resize` that the plugin returns to its callers. The shrink button also depends on `canShrink`,
 * which is asked again whenever a pair is shown and after each press.
 */
import { themedColor } from "#base/palette";
import { CONFIG, I18N } from "#diagram/core";
import type { Plugin } from "#diagram/editor";
import { formsNamespace } from "#diagram/stencilsets";
import { drawIcon } from "#diagram/view";
import { canShrink, resizeCanvas, type Side } from "./resize-canvas.ts";

/** Distance from the viewport's border at which its buttons appear, in pixels. */
const hitDistance = 60;

const sides: readonly Side[] = ["N", "W", "E", "S"];

interface CanvasResize {
  /** Grows the canvas at a side, or shrinks it. */
  resize(side: Side, shrink?: boolean): void;
}

/** Buttons at each border of the viewport that grow or shrink the canvas on that side. */
export const canvasSize: Plugin<CanvasResize> = {
  name: "DIAGRAM.Plugins.CanvasResize",
  notUsesIn: [formsNamespace],
  start(editor) {
    const { view, host, diagram, signal } = editor;
    view.addStyles(styles);
    const resize = (side: Side, isShrinking = false) => {
      // One signed step serves both directions: negative shrinks the canvas and also pans the view
      // the opposite way.
      const by = isShrinking ? -CONFIG.CANVAS_RESIZE_INTERVAL : CONFIG.CANVAS_RESIZE_INTERVAL;
      editor.apply("Resize canvas", (edit) => resizeCanvas(edit, side, by));
      // Only changes at the right and bottom pan the view; for the other two sides both offsets
      // are 0.
      view.pan({ x: side === "E" ? by : 0, y: side === "S" ? by : 0 });
    };
    const groups = sides.map((side) => {
      const press = (isShrinking: boolean) => {
        resize(side, isShrinking);
        // The press may have used up the last room on this side, and without a pointer move
        // nothing else would hide the button. `shrink` is declared further down, which works
        // because this runs only on a click.
        shrink.hidden = !canShrink(diagram.canvas, side);
      };
      const grow = createButton(side, "grow", () => press(false));
      const shrink = createButton(side, "shrink", () => press(true));
      const element = document.createElement("div");
      element.className = `canvas-side canvas_resize_indicator_area ${side}`;
      element.hidden = true;
      element.append(grow, shrink);
      view.fixedLayer.append(element);
      return { side, element, shrink };
    });

    const onPointerMove = (event: PointerEvent) => {
      const { left, top, right, bottom } = host.getBoundingClientRect();
      const { clientX: x, clientY: y, target } = event;
      // Distance to each border. In a viewport 800 wide, a pointer at 750 is 50 from the right
      // border and shows that pair; near a corner two pairs can show.
      const distance = { N: y - top, W: x - left, E: right - x, S: bottom - y };
      for (const { side, element, shrink } of groups) {
        // `Node` is the DOM class here, not a shape. A pair under the pointer stays visible even
        // where the pointer is further than `hitDistance` from the border.
        const isOver = target instanceof Node && element.contains(target);
        // Buttons don't appear during a drag or over a shape, where they would get in the way of
        // it.
        const isNear = distance[side] < hitDistance && event.buttons === 0 && !view.shapeAt(event);
        element.hidden = !isOver && !isNear;
        if (!element.hidden) shrink.hidden = !canShrink(diagram.canvas, side);
      }
    };
    host.addEventListener("pointermove", onPointerMove, { signal });
    const leave = () => {
      for (const { element } of groups) element.hidden = true;
    };
    host.addEventListener("pointerleave", leave, { signal });
    return { resize };
  },
};

function createButton(side: Side, kind: "grow" | "shrink", run: () => void): HTMLButtonElement {
  const button = document.createElement("button");
  const isGrow = kind === "grow";
  const label = (isGrow ? I18N.RESIZE.tipGrow : I18N.RESIZE.tipShrink) + I18N.RESIZE[side];
  // The default type would submit a form around the editor.
  button.type = "button";
  // Hosts rely on these ids, in which "grow" and "shrink" are swapped.
  button.id = `canvas-${isGrow ? "shrink" : "grow"}-${side}`;
  button.className = `canvas_resize_indicator canvas_resize_indicator_${kind} ${side}`;
  button.title = label;
  button.setAttribute("aria-label", label);
  // Drawn pointing up, which suits growing at the top and shrinking at the bottom; the styles turn
  // it for the other six buttons.
  const icon = drawIcon("caret_up");
  icon.classList.add("canvas_increase_icons");
  button.append(icon);
  button.addEventListener("click", run);
  return button;
}

/**
 * The rules for `[hidden]` are needed because `display: flex` and `display: grid` would otherwise
 * override the browser's own hiding of such elements. Pairs are also hidden during gestures and in
 * read-only mode, whatever the pointer handler has set.
 */
const styles = `
  .canvas-side { position: absolute; display: flex; gap: 5px; pointer-events: auto; }
  .canvas-side[hidden], :is([data-gesture], [data-read-only]) .canvas-side { display: none; }
  .canvas-side:is(.N, .S) { left: 50%; transform: translateX(-50%); }
  .canvas-side:is(.W, .E) { top: 50%; transform: translateY(-50%); flex-direction: column; }
  .canvas-side.N { top: 8px; }
  .canvas-side.S { bottom: 8px; }
  .canvas-side.W { left: 8px; }
  .canvas-side.E { right: 8px; }

  .canvas_resize_indicator {
    display: grid;
    place-content: center;
    width: 15px;
    height: 15px;
    padding: 0;
    border: 0;
    color: ${themedColor.soft};
    background: none;
    opacity: 0.6;
    cursor: pointer;
  }
  .canvas_resize_indicator[hidden] { display: none; }
  .canvas_resize_indicator:hover { opacity: 1; }
  .canvas_resize_indicator svg { width: var(--yelq-measure-20, 20px); height: var(--yelq-measure-20, 20px); }
  /* Arrows point outwards to grow and inwards to shrink. */
  :is(.E.canvas_resize_indicator_grow, .W.canvas_resize_indicator_shrink) svg { rotate: 90deg; }
  :is(.S.canvas_resize_indicator_grow, .N.canvas_resize_indicator_shrink) svg { rotate: 180deg; }
  :is(.W.canvas_resize_indicator_grow, .E.canvas_resize_indicator_shrink) svg { rotate: 270deg; }
`;
