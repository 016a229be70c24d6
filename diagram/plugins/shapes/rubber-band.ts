/*
 * Turns a drag over the background into a selection. A press that qualifies starts tracking the
 * pointer, moves redraw the frame between the start and the present point, and the release selects
 * the shapes wholly inside it. A cancelled drag leaves the selection as it was.
 */
import { Bounds } from "#diagram/core";
import { type Plugin, trackPointer } from "#diagram/editor";
import { Shape } from "#diagram/shapes";
import { formsNamespace } from "#diagram/stencilsets";
import { isBackground } from "./background.ts";

/** A frame drawn on the canvas, a lane or a plan model selects what lies inside it. With Shift it can begin on any shape. */
export const rubberBand: Plugin = {
  name: "DIAGRAM.Plugins.SelectionFrame",
  notUsesIn: [formsNamespace],
  start(editor) {
    const { view, diagram } = editor;
    editor.registerOnEvent("mousedown", (event, shape) => {
      // A press that another listener has already dealt with is left alone.
      if (!(event instanceof PointerEvent) || event.button !== 0 || event.defaultPrevented) return;
      const start = editor.eventCoordinates(event);
      if (shape instanceof Shape && !event.shiftKey && !isBackground(shape, start)) return;
      // A finger scrolls here.
      if (event.pointerType === "touch") return;
      const frame = document.createElement("div");
      frame.className = "Diagram_SelectionFrame";
      trackPointer(editor, event, {
        move(point) {
          // The bounds are put in order, so the frame can be drawn in any direction from its
          // start.
          const { left, top, width, height } = Bounds.around([start, point]);
          for (const [name, value] of Object.entries({ left, top, width, height })) {
            frame.style.setProperty(name, `calc(var(--zoom) * ${value}px)`);
          }
          view.overlay.append(frame);
        },
        end(point, _event, moved) {
          frame.remove();
          // A plain click must not replace the selection.
          if (!moved) return;
          const region = Bounds.around([start, point]);
          const near = diagram.shapes.within(region);
          // Nested shapes are tested as well. Touching the frame isn't enough: with the region's
          // left side at 100, a shape that starts at 100 stays out.
          const inside = diagram.canvas
            .getChildShapes(true)
            .filter((each) => near.has(each) && isInside(each.absoluteBounds, region));
          // A frame around nothing clears the selection.
          editor.setSelection(inside);
        },
        cancel: () => frame.remove(),
      });
    });
  },
};

/** Shapes that the frame only overlaps aren't selected. */
const isInside = ({ left, top, right, bottom }: Bounds, inside: Bounds): boolean =>
  left > inside.left && top > inside.top && right < inside.right && bottom < inside.bottom;
