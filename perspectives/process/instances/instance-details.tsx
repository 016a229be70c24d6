import { FlowArrowIcon } from "@phosphor-icons/react";
import { type ProcessInstance, processFamily, readInstanceVariables } from "#perspectives/process/services";
import { DetailsPanel, LoadStatus, useLoad } from "#shell/widgets";
import { CommentList } from "./comment-list.tsx";
import { InstanceProperties } from "./instance-properties.tsx";
import { InstanceVariables } from "./instance-variables.tsx";

/** The tabs of the details, in their order. */
export const detailsTabs = { properties: 0, variables: 1, comments: 2 };

interface InstanceDetailsProps {
  instance: ProcessInstance;
  open: number;
  onOpen(tab: number): void;
  onClose(): void;
}

/** The selected instance, beside the list. */
export const InstanceDetails = ({ instance, open, onOpen, onClose }: InstanceDetailsProps) => (
  <DetailsPanel
    icon={FlowArrowIcon}
    title={instance.name || instance.id}
    open={open}
    onOpen={onOpen}
    tabs={[
      { label: "Properties", content: <InstanceProperties instance={instance} /> },
      { label: "Variables", content: <Variables key={instance.id} instance={instance} /> },
      {
        label: "Comments",
        content: (
          <CommentList key={instance.id} family={processFamily} instanceId={instance.id} version={instance} />
        ),
      },
    ]}
    onClose={onClose}
  />
);

function Variables({ instance }: Pick<InstanceDetailsProps, "instance">) {
  const { id } = instance;
  const variables = useLoad(id, (signal) => readInstanceVariables(id, { signal }), instance);
  return (
    <>
      <LoadStatus load={variables} name="variables" skeleton />
      {variables.data && (
        <InstanceVariables instanceId={id} variables={variables.data} onChanged={variables.reload} />
      )}
    </>
  );
}
