import { AttributeValues, TraitValues } from "#content/attributes";
import type { ContentObject } from "#content/objects";
import { divider, NameValueRow, nameWidth } from "#shell/widgets";
import { SystemRows } from "./system-rows.tsx";

/** The properties of an object, read-only. */
export function ObjectFacts({ object }: { object: ContentObject }) {
  return (
    <>
      {object.description && (
        <>
          <NameValueRow inName="Description" inValue={object.description} inMinWidth={nameWidth} />
          <NameValueRow inName={divider} />
        </>
      )}
      <SystemRows object={object} />
      <AttributeValues object={object} />
      <TraitValues traits={object.traits} />
    </>
  );
}
