import { readRecord, readText } from "#base/json";
import { HostChoice, useHostList } from "#modelers/frame";
import { Combobox } from "#modelers/kit";
import type { ListType } from "./access-lists.ts";

interface Props {
  readonly type: ListType;
  /** What is looked for, such as "group". */
  readonly kind: string;
  /** Those that are in the list already. */
  readonly taken: ReadonlySet<string>;
  onAdd(id: string, name: string): void;
}

/** Finds the host's groups or users. Some hosts have a list for instances of its own. */
export function GroupChoice({ type, kind, taken, onAdd }: Props) {
  const hasOwn = type === "instance" && "getAclInstances" in globalThis;
  const list = useHostList(hasOwn ? "getAclInstances" : "getAclGroups");
  const groups = (list.rows ?? [])
    .map(readRecord)
    .map((row) => ({ value: readText(row.id), label: readText(row.name) || readText(row.id) }))
    .filter(({ value }) => value !== "" && !taken.has(value));
  return (
    <HostChoice
      list={list}
      options={groups}
      what={`${kind}s`}
      label={`Add a ${kind}`}
      placeholder={`Add a ${kind}`}
      value=""
      onChoose={(id) => onAdd(id, groups.find(({ value }) => value === id)?.label ?? id)}
    />
  );
}

/** For hosts that don't know the groups: any name can be typed. */
export const GroupName = ({ kind, onAdd }: Omit<Props, "type" | "taken">) => (
  <Combobox
    options={[]}
    isFree
    note={`Type the ${kind}'s name and press Enter`}
    label={`Add a ${kind}`}
    placeholder={`Add a ${kind}`}
    value=""
    onChoose={(name) => onAdd(name, name)}
  />
);
