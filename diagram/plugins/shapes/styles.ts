import type { Plugin } from "#diagram/editor";

const here = "var(--lum-palette-here, #2550C4)";
const failed = "var(--lum-palette-failed, #BC2A22)";
const surface = "var(--lum-palette-surface, #FFFFFF)";

/** How the marks and tools of the other plugins look. */
export const shapeStyles: Plugin = {
  name: "Styles",
  start: ({ view }) =>
    view.addStyles(`
      .selection-frame {
        fill: none;
        stroke: ${here};
        stroke-dasharray: 3 3;
        vector-effect: non-scaling-stroke;
        pointer-events: none;
      }
      .selection-frame.refused { stroke: ${failed}; }

      .ghost { opacity: 0.55; pointer-events: none; }

      .guides {
        fill: none;
        stroke: ${here};
        stroke-dasharray: 5 5;
        stroke-opacity: 0.7;
        vector-effect: non-scaling-stroke;
        pointer-events: none;
      }

      .resizer_northwest,
      .resizer_southeast {
        position: absolute;
        box-sizing: border-box;
        width: 8px;
        height: 8px;
        margin: -4px;
        border: 1.5px solid ${here};
        border-radius: 2px;
        background: ${surface};
        cursor: nwse-resize;
        touch-action: none;
      }
      /* More room for the pointer than what shows. */
      .resizer_northwest::after,
      .resizer_southeast::after { content: ""; position: absolute; inset: -6px; }

      .diagram-label-input {
        position: absolute;
        box-sizing: border-box;
        field-sizing: content;
        min-height: calc(var(--zoom) * 23px);
        margin: 0;
        padding: calc(var(--zoom) * 4px - 1px) calc(var(--zoom) * 4px);
        border: 1px solid ${here};
        border-radius: 4px;
        outline: 3px solid color-mix(in srgb, ${here} 20%, transparent);
        resize: none;
        overflow: hidden;
        color: var(--lum-palette-figure-label, #17212B);
        background: ${surface};
        font: calc(var(--zoom) * 12px) / 1.25 "IBM Plex Sans", Verdana, sans-serif;
      }

      [data-gesture] :is(.resizer_northwest, .resizer_southeast) { display: none; }
    `),
};
