/*
 * Offers the attributes of a search and the traits that can add more of them in one combobox. An
 * attribute that is picked goes to the caller. A trait goes to `loadTrait` instead, and its
 * attributes then arrive through `useSearchAttributes` in the same list, which stays open.
 */
import type { ReactNode } from "react";
import { isBaseType } from "#content/attributes";
import { Combobox } from "./combobox.tsx";
import type { SearchColumn } from "./query/index.ts";
import { loadTrait, type TraitChoice, useSearchAttributes } from "./search-attributes.ts";
import { useShownSearch } from "./search-store.ts";

type Choice = SearchColumn | TraitChoice;

/**
 * `search_name` alone tells the two kinds apart, so a `TraitChoice` must not get a property of
 * that name.
 */
const isColumn = (choice: Choice): choice is SearchColumn => "search_name" in choice;

const labelOf = ({ label }: Choice): string => label;
/**
 * Without an instance no space is left at the end: "clause" and "" give "clause", "clause" and "1"
 * give "clause 1".
 */
const traitName = (trait: string, instance: string): string => `${trait} ${instance}`.trim();
const codeOf = (choice: Choice): string =>
  isColumn(choice) ? choice.id : traitName(choice.trait, choice.instance);

/**
 * The name of a trait's group contains the code of its `TraitChoice`. The combobox puts that code
 * into the field after the pick and searches group names too, so the loaded attributes match it.
 */
function groupOf(choice: Choice): string {
  if (!isColumn(choice)) return "Traits";
  if (choice.trait) return `Trait ${traitName(choice.trait, choice.traitInstance)}`;
  return choice.system ? "System attributes" : "Type attributes";
}

interface AttributePickerProps {
  "aria-label": string;
  value?: SearchColumn | null;
  onPick(column: SearchColumn): void;
  /** Filters the offered attributes. */
  offers?(column: SearchColumn): boolean;
  placeholder?: string;
  icon?: ReactNode;
}

/** The attributes of the searched type. Those of a trait join the list once the trait is chosen in it. */
export function AttributePicker({
  value = null,
  onPick,
  offers = () => true,
  ...field
}: AttributePickerProps) {
  const { columns, traits } = useSearchAttributes();
  const { ftSearch, type } = useShownSearch();
  // The search index knows the attributes of an instance alone.
  const isKnown = (trait: string, instance: string) => !ftSearch || trait === "" || instance !== "";
  // With `ftSearch` set, a column of trait "clause" without an instance is left out, while one
  // without any trait stays.
  const offered = columns.filter((column) => offers(column) && isKnown(column.trait, column.traitInstance));
  // The blocks follow `groupOf`, because the combobox expects the options of a group side by side.
  // Within a block the order of the hook is kept.
  const options: Choice[] = [
    ...offered.filter(({ system, trait }) => !system && !trait),
    ...offered.filter(({ system }) => system),
    ...offered.filter(({ trait }) => trait !== ""),
    ...traits.filter(({ trait, instance }) => isKnown(trait, instance)),
  ];
  return (
    <Combobox<Choice>
      {...field}
      value={value}
      emptyHint={`Choose ${isBaseType(type) ? "a type, or " : ""}a trait in this list, to search its own attributes.`}
      options={options}
      labelOf={labelOf}
      codeOf={codeOf}
      groupOf={groupOf}
      loadsMore={(choice) => !isColumn(choice)}
      onPick={(choice) => (isColumn(choice) ? onPick(choice) : loadTrait(choice))}
    />
  );
}
