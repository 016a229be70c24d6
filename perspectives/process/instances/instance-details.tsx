import { FlowArrowIcon } from "@phosphor-icons/react";
import { type ProcessInstance, readInstanceVariables } from "#perspectives/process/services";
import { DetailsPanel } from "#shell/widgets";
import { CommentList } from "./comment-list.tsx";
import { InstanceFacts } from "./instance-facts.tsx";
import { InstanceVariables } from "./instance-variables.tsx";
import { useAnswer } from "./use-answer.ts";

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
      { label: "Properties", content: <InstanceFacts instance={instance} /> },
      { label: "Variables", content: <Variables key={instance.id} instance={instance} /> },
      { label: "Comments", content: <CommentList key={instance.id} instance={instance} /> },
    ]}
    onClose={onClose}
  />
);

const readVariables = ({ id }: ProcessInstance) => readInstanceVariables(id);

function Variables({ instance }: Pick<InstanceDetailsProps, "instance">) {
  const [variables, reload] = useAnswer(readVariables, instance);
  return variables && <InstanceVariables instanceId={instance.id} variables={variables} onChanged={reload} />;
}
