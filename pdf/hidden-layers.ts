import { type Engine, listOf } from "./engine.ts";

/** Pixels. Thin lines of a large plan still leave a trace. */
const triedSide = 500;

/**
 * The positions of the objects on layers that a file hides. Copied pages lack what the file says about its layers, so they
 * show all.
 * @param page changed: none of its objects shows afterwards
 */
export function findHiddenObjects(engine: Engine, page: number): number[] {
  const objects = engine.objectsOf(page);
  const layers = new Map<string, number[]>();
  const names = new Map<number, string>();
  for (const [position, object] of objects.entries()) {
    const layer = layerOf(engine, object, names);
    const others = layers.get(layer);
    if (others) others.push(position);
    else if (layer) layers.set(layer, [position]);
  }
  if (!layers.size) return [];
  for (const object of objects) engine.api.FPDFPageObj_SetIsActive(object, false);
  return [...layers.values()].filter((layer) => !isSeen(engine, page, objects, layer)).flat();
}

/** Whether any object of a page is on a layer, in the file or in a copy. */
export function hasLayers(engine: Engine, page: number): boolean {
  const names = new Map<number, string>();
  return engine.objectsOf(page).some((object) => layerOf(engine, object, names));
}

/** Empty for none. Objects share marks, so their names are read once. */
function layerOf(engine: Engine, object: number, names: Map<number, string>): string {
  const { api, fast } = engine;
  const read = (write: (start: number, room: number, length: number) => unknown) =>
    engine.text((start, room) => engine.numbers("int", (length) => write(start, room, length))[0]);
  return listOf(fast.FPDFPageObj_CountMarks(object), (at) => {
    const mark = fast.FPDFPageObj_GetMark(object, at);
    const isLayer = () => read((...to) => api.FPDFPageObjMark_GetName(mark, ...to)) === "OC";
    const readName = () => read((...to) => api.FPDFPageObjMark_GetParamStringValue(mark, "Name", ...to));
    const name = names.get(mark) ?? (isLayer() ? `/${readName() || mark}` : "");
    names.set(mark, name);
    return name;
  }).join("");
}

/** Whether a layer leaves any trace when it is drawn alone. */
function isSeen(engine: Engine, page: number, objects: number[], layer: number[]): boolean {
  const { api } = engine;
  const show = (isShown: boolean) => {
    for (const position of layer) api.FPDFPageObj_SetIsActive(objects[position] ?? 0, isShown);
  };
  const length = 4 * triedSide ** 2;
  const start = engine.allocatePixels(length);
  engine.memory.fill(0, start, start + length);
  const bitmap = api.FPDFBitmap_CreateEx(triedSide, triedSide, 4, start, 4 * triedSide);
  show(true);
  api.FPDF_RenderPageBitmap(bitmap, page, 0, 0, triedSide, triedSide, 0, 0);
  show(false);
  api.FPDFBitmap_Destroy(bitmap);
  return engine.memory.subarray(start, start + length).some(Boolean);
}
