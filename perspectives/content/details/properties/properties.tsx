import { LoadStatus } from "#shell/widgets";
import type { DetailsTabProps } from "../details-tab.ts";
import { ObjectFacts } from "./object-facts.tsx";
import { Padded, PropertiesForm } from "./properties-form.tsx";
import { useWholeObject } from "./use-whole-object.ts";

/** The properties of an object: to read, and in a wide panel to change. */
export default function ObjectPropertiesViewer({ object: row, wide }: DetailsTabProps) {
  const whole = useWholeObject(row);
  if (!wide)
    return (
      <>
        <LoadStatus load={whole} name="properties" />
        <ObjectFacts object={whole.data ?? row} />
      </>
    );
  // A form on the list row would show missing values as empty.
  if (!whole.data)
    return (
      <Padded>
        <LoadStatus load={whole} name="properties" skeleton />
      </Padded>
    );
  return <PropertiesForm object={whole.data} onSaved={whole.set} />;
}
