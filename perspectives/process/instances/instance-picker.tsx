import { type ProcessInstance, processFamily } from "#perspectives/process/services";
import { DialogList, ListTable, type RowAction, useList } from "#shell/widgets";
import { useDefinitions } from "./definitions.ts";
import { instanceColumns } from "./instance-columns.tsx";
import { instanceListLook, instanceListOptions } from "./instance-list.ts";
import { ReloadDefinitions } from "./list-scope.tsx";

type Selection = Pick<RowAction<ProcessInstance>, "label" | "icon" | "run">;

/** The running instances, for a dialog that needs one of them. */
export function InstancePicker({ select }: { select: Selection }) {
  const list = useList(instanceListOptions(processFamily));
  const definitions = useDefinitions(processFamily, false);
  return (
    <DialogList>
      <ListTable
        list={list}
        headCells={instanceColumns(processFamily, definitions.data ?? [])}
        actions={[{ id: "selectAction", place: "row", opens: true, ...select }]}
        {...instanceListLook(processFamily)}
        toolbar={<ReloadDefinitions load={definitions} />}
      />
    </DialogList>
  );
}
