/*
 * Shows the selected instance in a panel with tabs for properties, variables and comments. Which
 * tab is open is up to the caller, who passes its index and is told of changes. The variables are
 * loaded by a component of their own, keyed by the instance, so that another selection starts with
 * fresh state.
 */
import {
  type ProcessInstance,
  readInstanceVariables,
  type ServiceFamily,
} from "#perspectives/process/services";
import { DetailsPanel, LoadStatus, useLoad } from "#shell/widgets";
import { CommentList } from "./comment-list.tsx";
import { instanceListLook } from "./instance-list.ts";
import { InstanceProperties } from "./instance-properties.tsx";
import { InstanceVariables } from "./instance-variables.tsx";

/** The tabs of the details, in their order. */
export const detailsTabs = { properties: 0, variables: 1, comments: 2 };

interface InstanceDetailsProps {
  family: ServiceFamily;
  instance: ProcessInstance;
  /**
   * An index into the `tabs` below. Their order has to match the numbers in `detailsTabs`, or
   * callers would open the wrong tab.
   */
  open: number;
  onOpen(tab: number): void;
  onClose(): void;
}

/** The selected instance, beside the list. */
export const InstanceDetails = ({ family, instance, open, onOpen, onClose }: InstanceDetailsProps) => (
  <DetailsPanel
    icon={instanceListLook(family).icon}
    title={instance.name || instance.definitionName || instance.id}
    open={open}
    onOpen={onOpen}
    tabs={[
      { label: "Properties", content: <InstanceProperties family={family} instance={instance} /> },
      { label: "Variables", content: <Variables key={instance.id} family={family} instance={instance} /> },
      {
        label: "Comments",
        content: (
          <CommentList key={instance.id} family={family} instanceId={instance.id} version={instance} />
        ),
      },
    ]}
    onClose={onClose}
  />
);

function Variables({ family, instance }: Pick<InstanceDetailsProps, "family" | "instance">) {
  const { id } = instance;
  // The id says what to load; the instance goes along as well, since a reloaded list can bring a
  // new object with the same id.
  const variables = useLoad(id, (signal) => readInstanceVariables(family, id, { signal }), instance);
  // The table waits for data, while `LoadStatus` is rendered throughout. `readOnly` isn't passed,
  // so the variables can be edited here.
  return (
    <>
      <LoadStatus load={variables} name="variables" skeleton />
      {variables.data && (
        <InstanceVariables
          family={family}
          instanceId={id}
          variables={variables.data}
          onChanged={variables.reload}
        />
      )}
    </>
  );
}
