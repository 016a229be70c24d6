/*
 * Helpers and constants for building sample models and the callers who start them. They tie what
 * they build to the main subscription and its tenant.
 */
import type { DiagramJson } from "#sandbox/models/bpmn";
import type { Sketch } from "#sandbox/models/sketch";
import type { Model } from "#sandbox/services/workflow-records";
import { mainSubscription, people } from "#sandbox/tenant";
import type { Scenario } from "./simulation.ts";

/* What the sample processes and the sample cases share. */

export const DAY = 86_400_000;

/** A sample model as the whole tenant sees it. */
export function deployed(
  sketch: Pick<Sketch, "key" | "name" | "properties">,
  content: DiagramJson,
  version: number,
  id: string,
  time: Date,
): Model {
  // The definition id joins key, version and the first four characters of the id: key "claim",
  // version 2 and an id that begins with 3f9a give "claim:2:3f9a".
  return {
    id,
    key: sketch.key,
    name: sketch.name,
    version,
    category: String(sketch.properties?.category ?? ""),
    deploymentSpace: "TENANT",
    sourceType: null,
    processDefinitionId: `${sketch.key}:${version}:${id.slice(0, 4)}`,
    deployTime: time.toISOString(),
    tenantId: mainSubscription.tenantId,
    contractId: mainSubscription.id,
    content,
  };
}

export type Part = Omit<Scenario, "model"> & { key: string };

/**
 * An unknown user id doesn't fail but gives an empty email.
 */
export const by = (userId: string) => ({
  userId,
  email: people.find(({ id }) => id === userId)?.email ?? "",
  tenantId: mainSubscription.tenantId,
  contractId: mainSubscription.id,
  roles: [],
});
export const clerks = ["a.okafor", "j.lindqvist", "m.zielinski", "l.farhadi", "m.keller"];
/**
 * Taken once when the module loads, in the local time zone.
 */
export const year = new Date().getFullYear();
