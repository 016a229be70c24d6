import { Choice, type FieldProps } from "#shell/widgets";
import { traitDefinitions } from "./definitions.ts";
import { useLists } from "./use-lists.ts";

const all = [""];
const unchosen = { val: "", label: "Choose a trait" };

/** One of the traits that the subscription knows, by its system name. */
export function TraitChoice(field: FieldProps<string>) {
  const definitions = useLists(traitDefinitions, all, { anew: true })[""] ?? [];
  const choices = definitions.map(({ id, displayName }) => ({ val: id, label: displayName }));
  return <Choice {...field} choices={[unchosen, ...choices]} />;
}
