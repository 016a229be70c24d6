/*
 * Gathers what the debugger needs to go on from an instance: its variables, activities and failed
 * jobs, and the stored model version it runs. Everything is loaded and checked before openModel is
 * called, so a failure on the way leaves the open model in place.
 */
import { createTurns } from "#base/load";
import { failure, type Result, success } from "#base/result";
import { ProcessGraph, readActivities } from "#perspectives/process/debugger/run";
import { readAllVersions, readStoredJson } from "#perspectives/process/models";
import {
  getFailedAsyncJobs,
  getHistoricActivities,
  getHistoricInstance,
  type ProcessInstance,
  processFamily,
} from "#perspectives/process/services";
import { openedModel, openModel } from "./open-model.ts";
import { processKind } from "./process-kind.ts";

const startOpening = createTurns();

/**
 * Opens the model version that an instance runs in the debugger, at the instance's state. It only reads. False if another
 * instance was asked for since.
 */
export async function openInstanceModel({ id }: ProcessInstance): Promise<Result<boolean>> {
  // Both are taken before the first await, so that they describe the moment of the request.
  const before = openedModel();
  const isLast = startOpening();
  const instance = await getHistoricInstance(processFamily, id, true);
  if (!instance.ok) return instance;
  const { definitionId, endTime } = instance.data;
  if (endTime) return failure("It has ended.");
  // "payout:3:77" gives the key "payout" and the number "3"; the rest is only used in comparing
  // whole ids.
  const [key = "", number] = definitionId.split(":");
  const [activities, jobs, versions] = await Promise.all([
    getHistoricActivities(id, true),
    getFailedAsyncJobs(processFamily, id),
    readAllVersions(processKind, key, { quiet: true }),
  ]);
  if (!activities.ok) return activities;
  if (!jobs.ok) return jobs;
  if (!versions.ok) return versions;
  // The exact definition wins. Failing that, the version with the same number is taken, compared
  // as text because the number was cut from the id.
  const model =
    versions.data.find((each) => each.definitionId === definitionId) ??
    versions.data.find(({ version }) => String(version) === number);
  if (!model) return failure("Its model is no longer stored.");
  const stored = await readStoredJson(processKind, model.id, { quiet: true });
  if (!stored.ok) return stored;

  const json = processKind.open(stored.data);
  const state = readActivities(new ProcessGraph(json), activities.data, jobs.data);
  if (state.curActivities.length === 0) return failure("It stands at no element of its model.");
  const latestVersion = Math.max(...versions.data.map(({ version }) => version ?? 0));
  const modelDetails = { version: model.version ?? latestVersion, latestVersion };
  // Has to come before the next check: if the later request has already opened its model, this one
  // would otherwise report a failure. Nothing is awaited from here to openModel, so no other
  // opening can slip in.
  if (!isLast()) return success(false);
  if (openedModel() !== before) return failure("Another model was opened meanwhile.");
  openModel(json, model, {
    openIn: "debug",
    instance: { id, variables: instance.data.variables, ...state, modelDetails },
  });
  return success(true);
}
