/*
 * Shows the table of running instances and, once a row is selected, its details beside it.
 * Selection and scope live in the shared list of the family, the open tab in this component. Row
 * actions and details meet in that tab: an action switches it, and the panel displays it. The
 * switches above the table change the scope, which in turn decides what the list loads.
 */
import { Box } from "@mui/material";
import { useState } from "react";
import type { ProcessInstance, ServiceFamily } from "#perspectives/process/services";
import { LabelledSwitch, ListTable } from "#shell/widgets";
import { useDefinitions } from "./definitions.ts";
import { instanceActions } from "./instance-actions.tsx";
import { instanceColumns } from "./instance-columns.tsx";
import { detailsTabs, InstanceDetails } from "./instance-details.tsx";
import { type InstanceScope, instanceListLook, instanceLists } from "./instance-list.ts";
import { ReloadDefinitions } from "./list-scope.tsx";

interface InstancesListProps {
  family: ServiceFamily;
  onView(instance: ProcessInstance): void;
}

/** The running instances with their actions. */
export function InstancesList({ family, onView }: InstancesListProps) {
  const instanceList = instanceLists[family.wfService];
  const instance = instanceList.useState((state) => state.selectedRow);
  const scope = instanceList.useState((state) => state.scope);
  // The models follow the same switch as the instances.
  const definitions = useDefinitions(family, scope.currentOnly);
  // Held here and not in the details, so that row actions can set it and it stays the same when
  // another row is selected or the panel is closed.
  const [tab, setTab] = useState(detailsTabs.properties);
  // The scope is replaced as a whole, so the other switch has to be copied along: `{ currentOnly:
  // true }` on a scope with `withVariables: true` leaves both true.
  const change = (changes: Partial<InstanceScope>) =>
    instanceList.change({ scope: { ...scope, ...changes } });
  return (
    <Box sx={{ display: "flex", flex: 1, minWidth: 0 }}>
      <ListTable
        list={instanceList}
        headCells={instanceColumns(family, definitions.data ?? [])}
        actions={instanceActions(family, {
          onView,
          // Sets only the tab. Whose variables appear depends on the selected row.
          onVariables: () => setTab(detailsTabs.variables),
          onComments: () => setTab(detailsTabs.comments),
          onChanged: instanceList.reload,
        })}
        {...instanceListLook(family)}
        toolbar={
          <Box sx={{ display: "flex", gap: 5 }}>
            <LabelledSwitch
              value={scope.currentOnly}
              setValue={(currentOnly) => change({ currentOnly })}
              labelText="Show current subscription instances only"
            />
            <LabelledSwitch
              value={scope.withVariables}
              setValue={(withVariables) => change({ withVariables })}
              labelText="Mark what needs attention"
              tooltipText="Marks instances whose variable needsAttention is true. Loads the variables of all instances."
            />
            <ReloadDefinitions load={definitions} />
          </Box>
        }
      />
      {instance && (
        <InstanceDetails
          family={family}
          instance={instance}
          open={tab}
          onOpen={setTab}
          onClose={() => instanceList.select(null)}
        />
      )}
    </Box>
  );
}
