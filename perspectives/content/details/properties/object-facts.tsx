import { AttributeValues, TraitValues } from "#content/attributes";
import type { ContentObject } from "#content/objects";
import { nameWidth, SystemRows } from "./system-rows.tsx";

/** The properties of an object, read-only. */
export function ObjectFacts({ object }: { object: ContentObject }) {
  return (
    <>
      <SystemRows object={object} />
      <AttributeValues object={object} nameWidth={nameWidth} />
      <TraitValues traits={object.traits} nameWidth={nameWidth} />
    </>
  );
}
