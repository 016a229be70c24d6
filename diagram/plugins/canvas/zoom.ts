import { type Bounds, CONFIG, I18N } from "#diagram/core";
import type { Command, Editor, Plugin } from "#diagram/editor";

/** Of a level that is given, or reached with the wheel. */
const min = 0.1;
const max = 2.5;
/** Limits how far zooming to fit enlarges small diagrams. */
const maxFitZoom = 1.5;
/** When zooming to fit, in pixels: room in the viewport, and how much of that is left of and above the diagram. */
const fitMargin = 30;
const fitInset = 5;
/** Zooming out ends when the canvas fits the viewport this many times. */
const fits = 1.05;

/** Touchpads send deltas below this, mouse wheels larger ones. */
const touchpadDelta = 40;

interface Zoom {
  zoom(factor: number): void;
  setAFixZoomLevel(level: number): void;
  /** False if the canvas is empty. */
  zoomFitToModel(): boolean;
}

/** Zooms around the viewport's center by commands, and around the pointer by Ctrl+wheel or pinching. */
export const zoom: Plugin<Zoom> = {
  name: "DIAGRAM.Plugins.View",
  start(editor) {
    const { view, diagram, host, signal } = editor;
    const zoomTo = (level: number) => view.zoomTo(level, view.visible.center);
    const zoom = (factor: number) => zoomTo(view.zoom * factor);
    const setAFixZoomLevel = (wanted: number) => zoomTo(clampZoom(wanted));
    const zoomFitToModel = () => {
      if (diagram.shapes.size === 0) return false;
      const { left, top, width, height } = contentOf(editor);
      const scaleOf = (room: number, length: number) => (room * view.zoom - fitMargin) / length;
      const { visible } = view;
      const scale = Math.min(scaleOf(visible.width, width), scaleOf(visible.height, height));
      setAFixZoomLevel(Math.min(maxFitZoom, scale));
      view.scrollToCorner({ x: left * view.zoom - fitInset, y: top * view.zoom - fitInset });
      return true;
    };
    const canZoomIn = () => view.zoom < max;
    const canZoomOut = () => {
      const { visible } = view;
      const { width, height } = diagram.canvas.bounds;
      return Math.min(visible.width / width, visible.height / height) < fits;
    };
    const addCommand = (command: Command) =>
      editor.addCommand({ ...command, group: I18N.View.group, isViewOnly: true });

    addCommand({
      id: "zoomIn",
      label: I18N.View.zoomIn,
      description: I18N.View.zoomInDesc,
      keys: ["mod++", "mod+="],
      canRun: canZoomIn,
      run: () => zoom(1 + CONFIG.ZOOM_OFFSET),
    });
    addCommand({
      id: "zoomOut",
      label: I18N.View.zoomOut,
      description: I18N.View.zoomOutDesc,
      keys: ["mod+-"],
      canRun: canZoomOut,
      run: () => zoom(1 - CONFIG.ZOOM_OFFSET),
    });
    addCommand({
      id: "zoomActual",
      label: I18N.View.zoomStandard,
      description: I18N.View.zoomStandardDesc,
      keys: ["mod+0"],
      canRun: () => view.zoom !== 1,
      run: () => setAFixZoomLevel(1),
    });
    addCommand({
      id: "zoomFit",
      label: I18N.View.zoomFitToModel,
      description: I18N.View.zoomFitToModelDesc,
      canRun: () => diagram.shapes.size > 0,
      run: zoomFitToModel,
    });

    const onWheel = (event: WheelEvent) => {
      if (!event.ctrlKey && !event.metaKey) return;
      event.preventDefault();
      const { deltaY, clientX: x, clientY: y } = event;
      const speed = Math.abs(deltaY) < touchpadDelta ? 0.01 : 0.002;
      const before = view.zoom;
      const available = () => `${[canZoomIn(), canZoomOut(), view.zoom === 1]}`;
      const availableBefore = available();
      view.previewZoom(clampZoom(before * Math.exp(-deltaY * speed)), editor.eventCoordinatesXY(x, y));
      // Telling others at each turn of the wheel would slow it down.
      if (available() !== availableBefore) editor.handleEvents({ type: "commands.changed" });
    };
    host.addEventListener("wheel", onWheel, { passive: false, signal });
    return { zoom, setAFixZoomLevel, zoomFitToModel };
  },
};

/** Snaps to 1, so that rounding errors don't add up. */
const clampZoom = (zoom: number): number =>
  Math.abs(zoom - 1) < 1e-3 ? 1 : Math.max(min, Math.min(max, zoom));

/** With labels and whatever else is drawn beyond a shape's bounds. */
const contentOf = ({ diagram, view }: Editor): Bounds =>
  diagram.canvas.children
    .flatMap((shape) => [shape.absoluteBounds, view.drawnBounds(shape) ?? shape.absoluteBounds])
    .reduce((all, box) => all.include(box));
