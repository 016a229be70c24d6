/*
 * Builds the CSS for the handles on edges and for the magnet lines, and hands it to the view when
 * the plugin starts. Each negative margin is half the handle's size, so the left and top given to
 * a handle mark its centre: 9px goes with -4.5px. Rule order matters, because hover and focus
 * rules weigh as much as the end and segment ones and win only by coming later.
 */
import { themedColor } from "#base/palette";
import { CONFIG } from "#diagram/core";
import type { Plugin } from "#diagram/editor";

/**
 * These three colours are read once, when the module loads, and are then fixed in the text of the
 * style sheet.
 */
const accent = themedColor.here;
const loose = CONFIG.DOCKER_UNDOCKED_COLOR;
const surface = themedColor.surface;

/** How the handles of edges look. */
export const edgeStyles: Plugin = {
  name: "EdgeStyles",
  partOf: "DIAGRAM.Plugins.DragDocker",
  // A change of size needs a change of margin too, or handles sit beside their points.
  start: ({ view }) =>
    view.addStyles(`
      .edge-handle {
        position: absolute;
        box-sizing: border-box;
        width: 9px;
        height: 9px;
        margin: -4.5px;
        padding: 0;
        border: 1.5px solid ${accent};
        border-radius: 5px;
        background: ${surface};
        cursor: move;
        touch-action: none;
      }
      /* A hit area larger than the visible handle. */
      .edge-handle::after { content: ""; position: absolute; inset: -5px; }
      .edge-handle.end { background: ${CONFIG.DOCKER_DOCKED_COLOR}; }
      .edge-handle.loose { border-color: ${loose}; background: ${surface}; }
      .edge-handle.segment { width: 7px; height: 7px; margin: -3.5px; opacity: 0.6; }
      .edge-handle.along-y { width: 14px; height: 5px; margin: -2.5px -7px; cursor: ns-resize; }
      .edge-handle.along-x { width: 5px; height: 14px; margin: -7px -2.5px; cursor: ew-resize; }
      .edge-handle:hover, .edge-handle:focus-visible { opacity: 1; background: ${accent}; }
      .edge-handle.loose:is(:hover, :focus-visible) { background: ${loose}; }
      .edge-handle:focus-visible { outline: 2px solid ${accent}; outline-offset: 2px; }
      :is([data-gesture], [data-choice], [data-read-only]) .edge-handle { display: none; }
      [data-read-only]:not([data-hand]) { cursor: default !important; }
      [data-tool], [data-tool] * { cursor: crosshair; }

      .magnets {
        fill: none;
        stroke: ${themedColor.done};
        stroke-width: 6;
        stroke-linecap: round;
        stroke-opacity: 0.5;
        pointer-events: none;
      }
    `),
};
