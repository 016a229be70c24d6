import { Choice, type FieldProps } from "#shell/widgets";
import { type Definition, type DefinitionLists, traitDefinitions, typeDefinitions } from "./definitions.ts";
import { useLists } from "./use-lists.ts";

interface DefinitionChoiceProps extends FieldProps<string> {
  lists: DefinitionLists<Definition>;
  owner: string;
  /** Stands there while nothing is chosen. */
  unchosen: string;
}

function DefinitionChoice({ lists, owner, unchosen, value, ...field }: DefinitionChoiceProps) {
  const definitions = useLists(lists, [owner], { anew: true })[owner] ?? [];
  const choices = definitions.map(({ id, displayName }) => ({ val: id, label: `${displayName} (${id})` }));
  // Nothing is chosen, or the list isn't there yet.
  if (!definitions.some(({ id }) => id === value)) choices.unshift({ val: value, label: value || unchosen });
  return <Choice {...field} value={value} choices={choices} />;
}

/** One of the traits that the subscription knows, by its system name. */
export const TraitChoice = (field: FieldProps<string>) => (
  <DefinitionChoice {...field} lists={traitDefinitions} owner="" unchosen="Choose a trait" />
);

/** One of the types of a category, by its system name. */
export const TypeChoice = ({ category, ...field }: FieldProps<string> & { category: string }) => (
  <DefinitionChoice {...field} lists={typeDefinitions} owner={category} unchosen="Choose a type" />
);
