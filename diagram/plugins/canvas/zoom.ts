import { Bounds } from "#diagram/core";
import type { Command, Editor, Plugin } from "#diagram/editor";

const step = 0.1;
const min = 0.1;
const max = 2.5;
/** Limits how far zooming to fit enlarges small diagrams. */
const maxFitZoom = 1.5;
/** Room for labels outside their shapes. */
const labelMargin = 50;

/** Touchpads send deltas below this, mouse wheels larger ones. */
const touchpadDelta = 40;

/** Zooms around the viewport's center by commands, and around the pointer by Ctrl+wheel or pinching. */
export const zoom: Plugin = {
  name: "DIAGRAM.Plugins.View",
  start(editor) {
    const { view, diagram, host, signal } = editor;
    const setAFixZoomLevel = (wanted: number) => view.zoomTo(clampZoom(wanted), view.visible.center);
    const addCommand = (command: Command) => editor.addCommand({ ...command, isViewOnly: true });

    addCommand({
      id: "zoomIn",
      label: "Zoom In",
      keys: ["mod++", "mod+="],
      canRun: () => view.zoom < max,
      run: () => setAFixZoomLevel(view.zoom * (1 + step)),
    });
    addCommand({
      id: "zoomOut",
      label: "Zoom Out",
      keys: ["mod+-"],
      canRun: () => view.zoom > min,
      run: () => setAFixZoomLevel(view.zoom * (1 - step)),
    });
    addCommand({
      id: "zoomActual",
      label: "Zoom Standard",
      keys: ["mod+0"],
      canRun: () => view.zoom !== 1,
      run: () => setAFixZoomLevel(1),
    });
    addCommand({
      id: "zoomFit",
      label: "Zoom fit to model",
      canRun: () => diagram.shapes.size > 0,
      run() {
        const content = contentOf(editor).widen(labelMargin);
        const { width, height } = view.visible;
        const scale = view.zoom * Math.min(width / content.width, height / content.height);
        setAFixZoomLevel(Math.min(maxFitZoom, scale));
        view.center(content.center);
      },
    });

    const onWheel = (event: WheelEvent) => {
      if (!event.ctrlKey && !event.metaKey) return;
      event.preventDefault();
      const { deltaY, clientX: x, clientY: y } = event;
      const speed = Math.abs(deltaY) < touchpadDelta ? 0.01 : 0.002;
      const before = view.zoom;
      view.previewZoom(clampZoom(before * Math.exp(-deltaY * speed)), editor.eventCoordinatesXY(x, y));
      // Telling others at each turn of the wheel would slow it down.
      const isLimit = (zoom: number) => [min, 1, max].includes(zoom);
      if (view.zoom !== before && (isLimit(before) || isLimit(view.zoom)))
        editor.handleEvents({ type: "commands.changed" });
    };
    host.addEventListener("wheel", onWheel, { passive: false, signal });
  },
};

/** Snaps to 1, so that rounding errors don't add up. */
const clampZoom = (zoom: number): number =>
  Math.abs(zoom - 1) < 1e-3 ? 1 : Math.max(min, Math.min(max, zoom));

const contentOf = ({ diagram: { canvas } }: Editor): Bounds =>
  Bounds.around(
    canvas.children.flatMap((shape) => [shape.absoluteBounds.upperLeft, shape.absoluteBounds.lowerRight]),
  );
