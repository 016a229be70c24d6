import { styled } from "@mui/material";
import type { ReactNode } from "react";
import { type JsonRecord, memberOf } from "#base/json";
import type { ContentObject, Traits } from "#content/objects";
import { LoadStatus, NameValueRow, nameWidth } from "#shell/widgets";
import type { Attribute } from "./attribute.ts";
import { isPlainType, traitAttributes, typeAttributes, useDefinitions } from "./definitions.ts";
import { storedText } from "./field-value.ts";

const Group = styled("section")(({ theme }) => ({
  "& h3": { ...theme.typography.h3, margin: "14px 0 4px" },
  "& code": { fontWeight: 400, color: theme.vars.palette.soft },
}));

interface ValueGroupProps {
  title: ReactNode;
  values: JsonRecord;
  attributes: readonly Attribute[];
}

/** Values under the names that people know, in the order of their definition. Those that are missing don't show. */
function ValueGroup({ title, values, attributes }: ValueGroupProps) {
  const texts = attributes.map(
    (attribute) => [attribute, storedText(attribute, memberOf(values, attribute.name))] as const,
  );
  return (
    <Group>
      <h3>{title}</h3>
      {texts
        .filter(([, text]) => text !== "")
        .map(([{ name, displayName }, text]) => (
          <NameValueRow key={name} inName={displayName} inValue={text} inMinWidth={nameWidth} />
        ))}
    </Group>
  );
}

/** The attributes of an object, read-only. */
export function AttributeValues({ object: { type, properties } }: { object: ContentObject }) {
  const { rows, load } = useDefinitions(typeAttributes, isPlainType(type) ? [] : [type]);
  if (load.status === "failed") return <LoadStatus load={load} name="attributes" />;
  const attributes = rows[type];
  if (!attributes?.some(({ name }) => (memberOf(properties, name) ?? null) !== null)) return null;
  return <ValueGroup title="Attributes" values={properties} attributes={attributes} />;
}

/** Trait instances of an object or a rendition, read-only. */
export function TraitValues({ traits }: { traits: Traits }) {
  const { rows: attributes, load } = useDefinitions(traitAttributes, Object.keys(traits));
  if (load.status === "failed") return <LoadStatus load={load} name="traits" />;
  return Object.entries(traits).flatMap(([definition, instances]) =>
    Object.entries(instances).map(([name, values]) => (
      <ValueGroup
        key={`${definition} ${name}`}
        title={
          <>
            Trait{" "}
            <code>
              {definition} / {name}
            </code>
          </>
        }
        values={values}
        attributes={attributes[definition] ?? []}
      />
    )),
  );
}
