/*
 * Offers two ways to name a new assignee: searching a list that the host provides, or typing a
 * name. Both keep the input's value empty, so it serves only to add, and both report an id with a
 * name through `onAdd`. The caller decides what becomes of it.
 */
import { readRecord, readText } from "#base/json";
import { HostCombobox, useHasProvider, useHostList } from "#modelers/frame";
import { Combobox } from "#modelers/kit";
import type { ListType } from "./access-lists.ts";

interface Props {
  readonly type: ListType;
  /** "group" or "user". */
  readonly noun: string;
  /**
   * Ids that are already in the open list; the picker leaves them out.
   */
  readonly grantedIds: ReadonlySet<string>;
  onAdd(id: string, name: string): void;
}

/** Searches the host's groups or users. Instances use `getAclInstances` if the host has registered it. */
export function GroupPicker({ type, noun, grantedIds, onAdd }: Props) {
  // The hook stands before the type check, because behind `&&` it would be skipped for models and
  // break React's fixed order of hooks.
  const hasInstanceProvider = useHasProvider("getAclInstances") && type === "instance";
  const list = useHostList(hasInstanceProvider ? "getAclInstances" : "getAclGroups");
  // Until rows arrive there are no options. A row without an id is dropped, and one without a name
  // shows its id: `{ id: "sales" }` is offered as "sales".
  const groups = (list.rows ?? [])
    .map(readRecord)
    .map((row) => ({ value: readText(row.id), label: readText(row.name) || readText(row.id) }))
    .filter(({ value }) => value !== "" && !grantedIds.has(value));
  return (
    <HostCombobox
      list={list}
      options={groups}
      optionIcon="user_group"
      itemsName={`${noun}s`}
      label={`Add a ${noun}`}
      placeholder={`Add a ${noun}`}
      value=""
      onSelect={(id) => onAdd(id, groups.find(({ value }) => value === id)?.label ?? id)}
    />
  );
}

/** Accepts any typed name, for hosts without a group list. */
export const GroupNameInput = ({ noun, onAdd }: Omit<Props, "type" | "grantedIds">) => (
  <Combobox
    options={[]}
    allowsCustomValue
    emptyText={`Type the ${noun}'s name and press Enter`}
    label={`Add a ${noun}`}
    placeholder={`Add a ${noun}`}
    value=""
    onSelect={(name) => onAdd(name, name)}
  />
);
