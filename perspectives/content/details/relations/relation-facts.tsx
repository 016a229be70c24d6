/*
 * Lists a relation's own data for its expanded row: fixed facts first, then the attributes of its
 * type, then its traits.
 */
import { formatDateTimes } from "#base/date";
import { AttributeValues, TraitValues } from "#content/attributes";
import { principalName } from "#content/objects";
import { NameValueRows } from "#shell/widgets";
import type { Relation } from "./relation.ts";

/** What is known about a relation besides its two objects. */
export function RelationFacts({ relation }: { relation: Relation }) {
  // Principals and times are formatted here, because the rows take finished texts; the attribute
  // viewer gets the whole relation instead.
  const { name, type, description, created_by, create_time, traits } = relation;
  return (
    <>
      <NameValueRows
        rows={[
          ["Relation", name],
          ["Type", type],
          ["Description", description],
          ["Created by", principalName(created_by)],
          ["Created", formatDateTimes(create_time, false)],
        ]}
      />
      <AttributeValues object={relation} />
      <TraitValues traits={traits} />
    </>
  );
}
