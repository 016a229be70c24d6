import { Bounds, I18N, type Point, type Stencil, type StencilSet, type StencilSets } from "#diagram/core";
import type { BoundsJson, DiagramJson, ShapeJson } from "./model-json.ts";

/** A model can't be opened. The message is for the user. */
export class ModelError extends Error {}

/** The record of a shape, with the record whose `childShapes` hold it. */
interface NestedRecord {
  readonly record: ShapeJson;
  readonly container: ShapeJson | undefined;
}

/** The records directly inside another. Old models hold the list as JSON text. */
export const childRecords = (childShapes: DiagramJson["childShapes"]): ShapeJson[] =>
  (typeof childShapes === "string" ? JSON.parse(childShapes) : childShapes) ?? [];

/** The records at every depth, each before those inside it. */
export const allRecords = (childShapes: DiagramJson["childShapes"], container?: ShapeJson): NestedRecord[] =>
  childRecords(childShapes).flatMap((record) => [
    { record, container },
    ...allRecords(record.childShapes, record),
  ]);

/** The stencil of a model's canvas: the one that it names, or else the root of the set. */
export function canvasStencil(json: DiagramJson, stencilSet: StencilSet): Stencil {
  const named = json.stencil?.id;
  const stencil = named ? stencilSet.stencil(named) : stencilSet.root;
  if (stencil) return stencil;
  if (!named) throw new ModelError("The stencil set has no stencils.");
  const id = named.startsWith("http") ? named : stencilSet.namespace + named;
  throw new ModelError(
    `Initialisation failed, because the stencil with the type ${id} is not part of one of the loaded stencil sets.`,
  );
}

/** Throws unless the stencil sets support every shape of the model. */
export function checkStencils(json: DiagramJson, stencilSets: StencilSets): void {
  const ids = allRecords(json.childShapes).map(({ record }) => record.stencil.id);
  const refused = ids.find((id) => stencilSets.stencil(id)?.isRefused);
  const unknown = ids.filter((id) => !stencilSets.stencil(id));
  if (refused === undefined && unknown.length === 0) return;
  const names = refused ?? `[${unknown.join(", ")}].`;
  const { NO_SUPPORT, CORRECT_THE_MODEL } = I18N.Diagram;
  throw new ModelError(`${NO_SUPPORT} ${names} ${CORRECT_THE_MODEL}`);
}

/** Nothing without both corners. They may be swapped. */
export function readBounds(json: BoundsJson | undefined): Bounds | undefined {
  const upperLeft = readPoint(json?.upperLeft);
  const lowerRight = readPoint(json?.lowerRight);
  return upperLeft && lowerRight && Bounds.around([upperLeft, lowerRight]);
}

/** Coordinates may be given as text. */
export function readPoint(json: Partial<Point> | undefined): Point | undefined {
  const [x, y] = [readNumber(json?.x), readNumber(json?.y)];
  return Number.isFinite(x + y) ? { x, y } : undefined;
}

const readNumber = (value: unknown): number =>
  typeof value === "number" ? value : Number.parseFloat(`${value}`);
