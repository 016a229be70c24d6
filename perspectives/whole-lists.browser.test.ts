import { beforeEach, expect, test } from "vitest";
import { readRecord } from "#base/json";
import { dataOr, type Result } from "#base/result";
import { readAllRows } from "#content/objects";
import { readAll } from "#content/workflow";
import { updateAppContext } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { loadTypes as loadWorkspaceTypes } from "./content/workspaces/workspace-type.ts";
import { loadForms } from "./process/process-models/providers/forms.ts";
import { listCaptureWorkflowModels } from "./services/clients/capture/workflows.ts";

/** More than the service below sends at once, whatever it is asked for. */
const all = Array.from({ length: 250 }, (_, index) => ({ id: `e${index}`, name: `Entry ${index}` }));

beforeEach(() => updateAppContext({ baseUrl: "https://eu.api.kzr.example", token: "t", useProxy: false }));

const signal = new AbortController().signal;
const models = "/workflow/v1/runtime/models";

const readers: Record<string, () => Promise<Result<readonly unknown[]> | readonly unknown[]>> = {
  "content objects": () => readAllRows("/cms/type-definitions", readRecord),
  "process models": () => readAll(`${models}?count=1000&offset=0`, "models", readRecord),
  "failed jobs": () => readAll("/workflow/v1/jobs?withException=true", "models", readRecord),
  "workspace types": () => loadWorkspaceTypes(signal),
  "a process's forms": () => loadForms("claims"),
  "capture workflows": () => listCaptureWorkflowModels(),
};

test.each(Object.entries(readers))(
  "all %s are read from a service that sends fewer than asked for",
  async (_, read) => {
    for (const counts of [{ total: all.length, page: { totalElements: all.length } }, {}]) {
      answerCalls(({ url: { searchParams } }) => {
        const page = Number(searchParams.get("page") ?? 0) - (searchParams.has("items-per-page") ? 1 : 0);
        const start = Number(searchParams.get("offset") ?? 100 * page);
        const rows = all.slice(start, start + 100);
        return { _embedded: { collection: rows, models: rows, jobs: rows }, definitions: rows, ...counts };
      });
      const answer = await read();
      expect("ok" in answer ? dataOr(answer, []) : answer).toHaveLength(all.length);
    }
  },
);
