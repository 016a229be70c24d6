import type { ComponentType } from "react";
import { formatDateTimes } from "#base/date";
import { JsonViewer } from "#shell/json";
import { divider, type Load, LoadStatus, NameValueRow, NameValueRows, useLoad } from "#shell/widgets";
import { type Definition, loadDefinition } from "./definition.ts";

export interface DefinitionProps {
  definition: Definition;
}

/** The whole definition of a list's row. It is read again with the list, which every change reloads. */
export const useDefinition = (row: Definition): Load<Definition> =>
  useLoad(row.system_name, (signal) => loadDefinition(row, signal), row);

/** Shows a view of the whole definition of a list's row. */
export function Loaded({ row, View }: { row: Definition; View: ComponentType<DefinitionProps> }) {
  const load = useDefinition(row);
  return (
    <>
      <LoadStatus load={load} name="definition" skeleton />
      {load.data && <View definition={load.data} />}
    </>
  );
}

const nameWidth = 110;

export function Information({ definition }: DefinitionProps) {
  const { attributes, required_traits, indexes } = definition;
  return (
    <>
      <NameValueRows
        inMinWidth={nameWidth}
        rows={[
          ["Display name", definition.display_name],
          ["System name", definition.system_name],
          ["Description", definition.description],
          ["Namespace", definition.namespace],
          ["Category", definition.category],
          ["Parent type", definition.parent],
          ["Attributes", attributes.map(({ name }) => name).join(", ")],
          ["Required traits", required_traits.map(({ trait_name }) => trait_name).join(", ")],
          ["Indexes", indexes.map(({ name }) => name).join(", ")],
        ]}
      />
      <NameValueRow inName={divider} />
      <NameValueRows
        inMinWidth={nameWidth}
        rows={[
          ["Created by", definition.created_by],
          ["Created", formatDateTimes(definition.create_time, false)],
          ["Owner", definition.owner],
          ["Updated", formatDateTimes(definition.update_time, false)],
          ["Updated by", definition.updated_by],
        ]}
      />
    </>
  );
}

export const DefinitionJson = ({ definition }: DefinitionProps) => <JsonViewer jsonValue={definition.json} />;
