import { formatDateTimes } from "#base/date";
import { AttributeValues, TraitValues } from "#content/attributes";
import { principalName } from "#content/objects";
import { NameValueRow } from "#shell/widgets";
import type { Relation } from "./relation.ts";

const nameWidth = 96;

/** What is known about a relation besides its two objects. */
export function RelationFacts({ relation }: { relation: Relation }) {
  const { name, type, description, created_by, create_time, traits } = relation;
  const rows: [name: string, value: string][] = [
    ["Relation", name],
    ["Type", type],
    ["Description", description],
    ["Created by", principalName(created_by)],
    ["Created", formatDateTimes(create_time, false)],
  ];
  return (
    <>
      {rows
        .filter(([, value]) => value !== "")
        .map(([label, value]) => (
          <NameValueRow
            key={label}
            inName={label}
            inValue={label === "Type" ? <code>{value}</code> : value}
            inMinWidth={nameWidth}
          />
        ))}
      <AttributeValues object={relation} nameWidth={nameWidth} />
      <TraitValues traits={traits} nameWidth={nameWidth} />
    </>
  );
}
