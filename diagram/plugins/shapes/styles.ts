/*
 * Adds one stylesheet to the view when the plugin starts, with colors from the shared palette
 * written into its text. It covers marks that are only looked at, such as frames and guides, and
 * tools that are pressed, such as handles, menus and the label field. The marks ignore the
 * pointer, so that it reaches the shapes below them. While the view is marked as being in a
 * gesture, handles and menus are hidden, and an open label field hides the menu beside it.
 */
import { themedColor, themedFigure } from "#base/palette";
import type { Plugin } from "#diagram/editor";

const accent = themedColor.here;
/**
 * Tells a refused selection frame from an accepted one, which has the accent color.
 */
const failed = themedColor.failed;
/**
 * An opaque ground for handles and the label field, so that the drawing doesn't show through.
 */
const surface = themedColor.surface;

/** How the marks and tools of the other plugins look. */
export const shapeStyles: Plugin = {
  name: "Styles",
  partOf: "DIAGRAM.Plugins.DragDropResize",
  // Some rules depend on each other. The negative margin of a handle is half its size and centers
  // it on its position, and its hit area is 17 pixels wide: 9 inside the border and 4 on each
  // side. The rule for hidden menus is needed because their own display value would otherwise
  // override the attribute. Without "touch-action: none", the browser could take a finger's drag
  // for scrolling. The label field is sized by the zoom variable, whereas handles and menus keep
  // their size on the screen.
  start: ({ view }) =>
    view.addStyles(`
      .selection-frame {
        fill: none;
        stroke: ${accent};
        stroke-dasharray: 3 3;
        vector-effect: non-scaling-stroke;
        pointer-events: none;
      }
      .selection-frame.refused { stroke: ${failed}; }

      .ghost { opacity: 0.55; pointer-events: none; }

      .Diagram_SelectionFrame {
        position: absolute;
        box-sizing: border-box;
        border: 1px dotted ${themedColor.edge};
        pointer-events: none;
      }

      .guides {
        fill: none;
        stroke: ${accent};
        stroke-dasharray: 5 5;
        stroke-opacity: 0.7;
        vector-effect: non-scaling-stroke;
        pointer-events: none;
      }

      .resizer_northwest,
      .resizer_southeast {
        position: absolute;
        box-sizing: border-box;
        width: 12px;
        height: 12px;
        margin: -6px;
        border: 1.5px solid ${accent};
        border-radius: 2px;
        background: ${surface};
        cursor: nwse-resize;
        touch-action: none;
      }
      /* A hit area larger than the visible handle. */
      .resizer_northwest::after,
      .resizer_southeast::after { content: ""; position: absolute; inset: -4px; }

      .diagram-label-input {
        position: absolute;
        box-sizing: border-box;
        field-sizing: content;
        min-height: calc(var(--zoom) * 23px);
        margin: 0;
        padding: calc(var(--zoom) * 4px - 1px) calc(var(--zoom) * 4px);
        border: 1px solid ${accent};
        border-radius: 4px;
        outline: 3px solid color-mix(in srgb, ${accent} 20%, transparent);
        resize: none;
        overflow: hidden;
        color: ${themedFigure.label};
        background: ${surface};
        font: calc(var(--zoom) * 12px) / 1.25 "IBM Plex Sans", Verdana, sans-serif;
      }

      .quick-menu-items-container {
        position: absolute;
        display: flex;
        flex-wrap: wrap;
        box-sizing: content-box;
        width: max-content;
        max-width: calc(3 * 28px);
        padding: 3px;
        border: 1px solid ${themedColor.rim};
        border-radius: 6px;
        background: ${themedColor.raised};
        box-shadow: var(--yelq-elevation-shadow-level-2, 0 1px 2px #17212B14, 0 2px 8px #17212B1F);
        font: 13px / 20px "IBM Plex Sans", system-ui, sans-serif;
      }
      .quick-menu-items-container[hidden] { display: none; }
      .quick-menu-items-container.list {
        display: block;
        max-width: none;
        max-height: 300px;
        overflow: auto;
      }
      .Diagram_button {
        display: flex;
        align-items: center;
        gap: 8px;
        box-sizing: border-box;
        min-width: 28px;
        height: 28px;
        padding: 0 5px;
        border: 0;
        border-radius: var(--yelq-radii-sm, 4px);
        color: ${themedColor.soft};
        background: none;
        font: inherit;
        white-space: nowrap;
        cursor: pointer;
        touch-action: none;
      }
      .list .Diagram_button { width: 100%; color: ${themedColor.ink}; }
      .Diagram_button svg { flex: none; width: 18px; height: 18px; }
      .Diagram_button:hover { background: ${themedColor.hover}; }
      .Diagram_button:focus-visible { outline: 2px solid ${accent}; outline-offset: -1px; }

      [data-gesture] :is(.resizer_northwest, .resizer_southeast, .quick-menu-items-container),
      :has(> .diagram-label-input) > .quick-menu-items-container { display: none; }
    `),
};
