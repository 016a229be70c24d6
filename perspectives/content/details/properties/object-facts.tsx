import { AttributeValues, TraitValues } from "#content/attributes";
import type { ContentObject } from "#content/objects";
import { SystemRows } from "./system-rows.tsx";

/** The properties of an object, read-only. */
export function ObjectFacts({ object }: { object: ContentObject }) {
  return (
    <>
      <SystemRows object={object} />
      <AttributeValues object={object} />
      <TraitValues traits={object.traits} />
    </>
  );
}
