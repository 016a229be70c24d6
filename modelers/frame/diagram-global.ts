import { CONFIG, I18N, Log } from "#diagram/core";
import type { EditorEvents } from "#diagram/editor";

/** What hosts and their plugins reach of the diagram editor. */
export type DiagramGlobal = ReturnType<typeof createDiagramGlobal>;

type EventName = Extract<keyof typeof CONFIG, `EVENT_${string}` | `ACTION_${string}`>;

/** @param CANVAS_WIDTH of new canvases; it grows with the widest modeler of the kind */
export const createDiagramGlobal = (CANVAS_WIDTH: number, CANVAS_HEIGHT: number) => ({
  CONFIG: {
    ...(CONFIG satisfies Readonly<Record<EventName, keyof EditorEvents>>),
    CANVAS_WIDTH,
    CANVAS_HEIGHT,
  },
  I18N,
  Log,
  PATH: CONFIG.ROOT_PATH,
  Version: "0.1.1",
});
