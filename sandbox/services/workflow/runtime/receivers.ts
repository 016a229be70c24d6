import { type EngineEvent, startFor } from "#sandbox/models/engine";
import type { Model, RunningInstance } from "#sandbox/services/workflow-records";
import type { Models } from "../models.ts";

export type Notice = Extract<EngineEvent, { type: "signal" | "message" }>;

/** The receivers of a signal or message. */
export interface Receivers {
  instanceIds: string[];
  starts: { model: Model; eventId: string }[];
}

/**
 * A signal reaches all that wait for it and starts every process that begins with it. A message has one receiver:
 * its own instance if that waits for it, else another one, else a process that it starts.
 */
export function receiversOf(
  notice: Notice,
  { instance, starter }: RunningInstance,
  running: Iterable<RunningInstance>,
  models: Models,
): Receivers {
  const { type, name } = notice;
  const waiting = [...running].filter(
    (other) =>
      other.starter.tenantId === starter.tenantId &&
      other.instance.executions.some(({ wait }) => wait?.for === type && wait.name === name),
  );
  const instanceIds = waiting.map((other) => other.instance.id);
  const isOwn = (id: string) => id === instance.id;
  if (notice.type === "signal" && notice.inside)
    return { instanceIds: instanceIds.filter(isOwn), starts: [] };

  const starts = models.latestOf(starter).flatMap((model) => {
    const eventId = startFor(models.process(model), type, name);
    return eventId ? [{ model, eventId }] : [];
  });
  if (type === "signal") return { instanceIds, starts };
  const receiver = instanceIds.find(isOwn) ?? instanceIds[0];
  return receiver ? { instanceIds: [receiver], starts: [] } : { instanceIds: [], starts: starts.slice(0, 1) };
}
