import { Tag } from "#shell/widgets";

interface InstanceStateProps {
  instance: { endTime: string; suspended: boolean; deleteReason?: string };
  /** A step has failed and waits for another try. The service itself calls such an instance running. */
  hasFailed: boolean;
}

/** Where an instance stands. */
export function InstanceState({
  instance: { endTime, suspended, deleteReason },
  hasFailed,
}: InstanceStateProps) {
  if (endTime !== "")
    return deleteReason ? <Tag tone="failed">Terminated</Tag> : <Tag tone="done">Ended</Tag>;
  if (hasFailed) return <Tag tone="failed">Failed</Tag>;
  return suspended ? <Tag tone="warn">Suspended</Tag> : <Tag tone="here">Running</Tag>;
}
