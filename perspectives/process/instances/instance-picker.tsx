/*
 * Lets the user pick a running instance inside a dialog. The table has the columns and look of the
 * instances list, but a single row action, whose label, icon and effect come from the caller.
 */
import type { ProcessInstance, ServiceFamily } from "#perspectives/process/services";
import { DialogList, ListTable, type RowAction, useList } from "#shell/widgets";
import { useDefinitions } from "./definitions.ts";
import { instanceColumns } from "./instance-columns.tsx";
import { instanceListLook, instanceListOptions } from "./instance-list.ts";
import { ReloadDefinitions } from "./list-scope.tsx";

type Selection = Pick<RowAction<ProcessInstance>, "label" | "icon" | "run">;

interface InstancePickerProps {
  family: ServiceFamily;
  select: Selection;
}

/** The running instances, for a dialog that needs one of them. */
export function InstancePicker({ family, select }: InstancePickerProps) {
  // Built from the options instead of taken from `instanceLists`, to keep the dialog's list apart
  // from the screen's.
  const list = useList(instanceListOptions(family));
  // False matches the initial scope of the list, which isn't limited to the current subscription
  // either.
  const definitions = useDefinitions(family, false);
  return (
    <DialogList>
      <ListTable
        list={list}
        headCells={instanceColumns(family, definitions.data ?? [])}
        actions={[{ id: "selectAction", place: "row", opens: true, ...select }]}
        {...instanceListLook(family)}
        toolbar={<ReloadDefinitions load={definitions} />}
      />
    </DialogList>
  );
}
