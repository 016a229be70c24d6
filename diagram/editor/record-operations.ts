import type { AbstractShape, Diagram, DiagramJson, ShapeJson } from "#diagram/shapes";

/** Gives what is to stand in the record's place, or nothing to take it out. */
type Iterator = (
  child: ShapeJson & RecordOperations,
  parent: (DiagramJson | ShapeJson) & RecordOperations,
) => unknown;

/** What a written record can do. It isn't part of the record's text, nor of its copies. */
export interface RecordOperations {
  /** Visits the records inside, with `deep` at every depth. Only with `modify` what the iterator gives counts. */
  eachChild(iterator: Iterator, deep?: boolean, modify?: boolean): void;
  /** The shape that the record describes, if it is still in the diagram. */
  getShape(): AbstractShape | undefined;
}

export const addOperations = <Json extends DiagramJson | ShapeJson>(diagram: Diagram, record: Json) =>
  operateOn(new WeakRef(diagram), record);

/** Hosts keep records for long, and a record must not keep the editor that wrote it. */
function operateOn<Json extends DiagramJson | ShapeJson>(
  writer: WeakRef<Diagram>,
  record: Json,
): Json & RecordOperations {
  const eachChild: RecordOperations["eachChild"] = (iterator, deep = false, modify = false) => {
    const children = Array.isArray(record.childShapes) ? record.childShapes : [];
    const answers = children.map((child) => {
      const visited = operateOn(writer, child);
      const answer = iterator(visited, own);
      if (deep) visited.eachChild(iterator, deep, modify);
      return answer;
    });
    if (modify) record.childShapes = answers.filter(Boolean) as ShapeJson[];
  };
  const getShape = () => {
    const diagram = writer.deref();
    const isCanvas = record.resourceId === diagram?.canvas.resourceId;
    return isCanvas ? diagram?.canvas : diagram?.shapes.find(record.resourceId ?? "");
  };
  const own = Object.defineProperties(record, {
    eachChild: { value: eachChild, configurable: true },
    getShape: { value: getShape, configurable: true },
  }) as Json & RecordOperations;
  return own;
}
