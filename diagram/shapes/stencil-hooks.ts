import { Log } from "#diagram/core";
import type { Canvas } from "./canvas.ts";
import type { Edit } from "./edit.ts";
import type { ShapeJson } from "./model-json.ts";
import type { Shape } from "./shape.ts";

/** One entry of the flat list in which a shape is written as triples. */
export interface SerializedEntry {
  readonly prefix: string;
  readonly name: string;
  readonly value: unknown;
  readonly type: "literal" | "resource";
}

/** Lays out a shape that changed or holds changed ones. Rules run at the end of an edit, innermost shape first. */
type LayoutRule<Target> = (edit: Edit, shape: Target) => void;

/** Gives data to use in place of what is written or read, or nothing to keep that. */
type DataHook<Data> = (shape: Shape, data: Data) => Data | undefined;

/** What plugins register under the names by which stencils ask for it. A data hook that throws changes nothing. */
export class StencilHooks {
  readonly layout = new Map<string, LayoutRule<Shape>>();
  /** For the `layout` list of the root stencil; these run last, after every edit. */
  readonly canvasLayout = new Map<string, LayoutRule<Canvas>>();
  /** The model JSON is written without these. */
  readonly serialize = new Map<string, DataHook<readonly SerializedEntry[]>>();
  readonly deserialize = new Map<string, DataHook<ShapeJson>>();

  afterSerialize(shape: Shape, entries: readonly SerializedEntry[]): readonly SerializedEntry[] {
    return runHook(this.serialize, shape.stencil.serialize, shape, entries);
  }

  beforeDeserialize(shape: Shape, record: ShapeJson): ShapeJson {
    return runHook(this.deserialize, shape.stencil.deserialize, shape, record);
  }
}

function runHook<Data>(
  hooks: Map<string, DataHook<Data>>,
  name: string | undefined,
  shape: Shape,
  data: Data,
): Data {
  try {
    return (name !== undefined && hooks.get(name)?.(shape, data)) || data;
  } catch (error) {
    Log.warn("The hook %0 failed: %1", name, error);
    return data;
  }
}
