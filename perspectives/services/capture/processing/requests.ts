/** Image profiles, and the runs of capture workflows. */
import { readRecord, readText } from "#base/json";
import { mapResult, type Result } from "#base/result";
import { readVariables, variableValue } from "#content/variables";
import { readAll } from "#content/workflow";
import {
  getImageProcessingProfiles,
  listCaptureWorkflowModels,
  type ProfileTable,
  runListName,
  runsPath,
  type runVariables,
} from "#perspectives/services/clients/capture";
import type { ListPage, ListQuery } from "#shell/widgets";

/**
 * Each value is text, and readRun below fills in the whole set of keys, so a new name in
 * runVariables also needs a line there.
 */
export type WorkflowRun = Record<
  (typeof runVariables)[number] | "id" | "name" | "startTime" | "endTime",
  string
>;

/**
 * Finds both columns by their headers, so their order in the table doesn't matter. With the
 * headers ["Category", "Name"], the row ["ImageProcessing", "A"] gives "A". A table that lacks
 * either column gives an empty list.
 */
function imageProfilesIn({ fieldNames, rows }: ProfileTable): string[] {
  const [name, category] = [fieldNames.indexOf("Name"), fieldNames.indexOf("Category")];
  return rows
    .filter((row) => name >= 0 && row[category] === "ImageProcessing")
    .map((row) => readText(row[name]));
}

const choiceOf = (name: string) => ({ val: name, label: name });

export const loadProfiles = async (signal: AbortSignal) =>
  mapResult(await getImageProcessingProfiles({ signal }), (table) => imageProfilesIn(table).map(choiceOf));

export const loadWorkflowNames = async (signal: AbortSignal) =>
  mapResult(await listCaptureWorkflowModels({ signal }), (models) =>
    models.map(({ name }) => choiceOf(readText(name))),
  );

/** A page of the latest 100 runs. */
export async function loadRuns({
  page,
  rowsPerPage,
  signal,
}: ListQuery<undefined> & { signal: AbortSignal }): Promise<Result<ListPage<WorkflowRun>>> {
  const options = { signal, isAction: true, quiet: true };
  // Every call reads the whole list and cuts its page out here. Pages count from 0, so page 2 at
  // 25 rows takes the runs from 50 up to, but not including, 75. A page past the end is empty,
  // while the total stays that of all runs read.
  return mapResult(await readAll(runsPath(), runListName, readRun, options), (runs) => ({
    rows: runs.slice(page * rowsPerPage, (page + 1) * rowsPerPage),
    total: runs.length,
  }));
}

function readRun(row: unknown): WorkflowRun {
  const json = readRecord(row);
  const variables = readVariables(json.variables);
  // The parameter's type admits only names in runVariables, so a misspelled one doesn't compile. A
  // run without a workflowName variable shows its process definition's name instead.
  const text = (name: (typeof runVariables)[number]) => readText(variableValue(variables, name));
  return {
    id: readText(json.id),
    name: readText(json.name),
    startTime: readText(json.startTime),
    endTime: readText(json.endTime),
    processOwner: text("processOwner"),
    wf_session: text("wf_session"),
    resultFileId: text("resultFileId"),
    workflowName: text("workflowName") || readText(json.processDefinitionName),
    captureFlow: text("captureFlow"),
    Status: text("Status"),
  };
}
