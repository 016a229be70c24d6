import { Choice, type FieldProps, LoadStatus } from "#shell/widgets";
import {
  type Definition,
  type DefinitionLists,
  traitDefinitions,
  typeDefinitions,
  useDefinitions,
} from "./definitions.ts";

interface DefinitionChoiceProps extends FieldProps<string> {
  lists: DefinitionLists<Definition>;
  owner: string;
  /** Shown while nothing is chosen. */
  placeholder: string;
}

function DefinitionChoice({ lists, owner, placeholder, value, ...field }: DefinitionChoiceProps) {
  const { rows, load } = useDefinitions(lists, [owner], { refresh: true });
  const definitions = rows[owner] ?? [];
  const choices = definitions.map(({ id, displayName }) => ({ val: id, label: `${displayName} (${id})` }));
  // Nothing is chosen, or the list isn't there yet.
  if (!definitions.some(({ id }) => id === value))
    choices.unshift({ val: value, label: value || placeholder });
  return (
    <>
      <Choice {...field} value={value} choices={choices} />
      <LoadStatus load={load} name="choices" />
    </>
  );
}

/** One of the traits that the subscription knows, by its system name. */
export const TraitChoice = (field: FieldProps<string>) => (
  <DefinitionChoice {...field} lists={traitDefinitions} owner="" placeholder="Choose a trait" />
);

/** One of the types of a category, by its system name. */
export const TypeChoice = ({ category, ...field }: FieldProps<string> & { category: string }) => (
  <DefinitionChoice {...field} lists={typeDefinitions} owner={category} placeholder="Choose a type" />
);
