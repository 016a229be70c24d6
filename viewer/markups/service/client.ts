import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { failure, type Result, success } from "#base/result";
import { describeFailure, vLogger } from "#viewer/services";
import { markup as markupSettings, selectTokenHeaders, type ViewerStore } from "#viewer/store";
import type { ServiceMarkup } from "../model/markup.ts";
import { markupFields } from "./schemas.ts";
import { parseMarkup } from "./serialization.ts";

export interface MarkupAnswer {
  markups: ServiceMarkup[];
  /** Why all markups, or a redaction, are missing. */
  problem?: string;
  /** What is wrong with each other markup that is left out. */
  skipped?: string[];
}

export interface SaveOutcome {
  savedIds: Set<string>;
  /** Why the others weren't saved. */
  problem?: string;
}

const fields = Object.keys(markupFields).join(" ");
const selection = `{ ${fields} ... on Group { markups { ${fields} } } }`;

const saveMutation = `mutation ($markups: [JSON!]!) {
  saveMarkups(input: { markups: $markups }) { saved { id } errors { markup { id } error } }
}`;

/** The markups of a source, or of one of its pages. Fails when the request does. */
export async function queryMarkups(
  store: ViewerStore,
  { source, index }: { source: string; index?: number },
  signal?: AbortSignal,
): Promise<Result<MarkupAnswer>> {
  const { host, loadDeletedMarkups } = markupSettings.select(store.getState());
  const request =
    index === undefined
      ? {
          query: `query ($source: String!) { markups(source: $source, includeDeleted: ${loadDeletedMarkups === true}) ${selection} }`,
          variables: { source },
        }
      : {
          query: `query ($input: MarkupInput) { markupsFiltering(input: $input) ${selection} }`,
          variables: { input: { filter: { source, pageRange: { first: index, last: index } } } },
        };
  try {
    const { data, problem } = await post(store, request, signal);
    const found = data[index === undefined ? "markups" : "markupsFiltering"];
    if (problem || !Array.isArray(found))
      return success({ markups: [], problem: problem ?? "The answer has no markups" });
    return success(readMarkups(found));
  } catch (error) {
    if (!signal?.aborted) vLogger.error("markupLoadFailure", { host, error });
    return failure(describeFailure(error));
  }
}

/**
 * Markups that are invalid or have no place are left out. That is a problem only for a redaction, which leaves content
 * uncovered.
 */
function readMarkups(found: unknown[]): MarkupAnswer {
  const markups: ServiceMarkup[] = [];
  const skipped: string[] = [];
  let problem: string | undefined;
  for (const record of found.map(readRecord)) {
    const parsed = parseMarkup(record);
    const parts = [record, ...readList(record.markups).map(readRecord)];
    const isRedaction = !record.deleted && parts.some(({ type }) => type === "redaction");
    if (parsed.ok && isRedaction && parsed.data.page === undefined) problem = "A redaction names no page";
    if (parsed.ok) markups.push(parsed.data);
    if (parsed.ok || record.deleted) continue;
    vLogger.warn("Ignoring an invalid markup", record.id, parsed.reason);
    if (isRedaction) problem = parsed.reason;
    else skipped.push(parsed.reason);
  }
  return { markups, problem, skipped };
}

/** Invalid markups aren't sent, since they wouldn't load again. Only what the service names as saved counts as saved. */
export async function storeMarkups(
  store: ViewerStore,
  markups: ServiceMarkup[],
): Promise<Result<SaveOutcome>> {
  const checked = markups.map((markup) => parseMarkup(JSON.parse(JSON.stringify(markup))));
  const variables = { markups: markups.filter((_, position) => checked[position]?.ok) };
  try {
    const { data, problem } = await post(store, { query: saveMutation, variables });
    const { saved, errors } = readRecord(data.saveMarkups);
    if (!Array.isArray(saved)) return failure(problem ?? "The answer doesn't say what was saved");
    return success({
      savedIds: new Set(saved.map((entry) => readText(readRecord(entry).id))),
      problem:
        problem ?? readList(errors).map(describeFailure)[0] ?? checked.find((result) => !result.ok)?.reason,
    });
  } catch (error) {
    vLogger.error("markupSaveFailure", error);
    return failure(describeFailure(error));
  }
}

async function post(
  { getState, axios$, intl }: ViewerStore,
  request: { query: string; variables: JsonRecord },
  signal?: AbortSignal,
): Promise<{ data: JsonRecord; problem?: string }> {
  const { host } = markupSettings.select(getState());
  if (host === undefined) throw new Error(intl.formatMessage("markups.noHost"));
  const url = `${host}/markup/api/v1/graphql`;
  const answer = await axios$({
    method: "POST",
    url,
    headers: {
      "Content-Type": "application/json",
      Accept: "application/json",
      ...selectTokenHeaders(getState(), url),
    },
    data: { operationName: null, ...request },
    signal,
  });
  const { data, errors } = readRecord(answer);
  const [problem] = readList(errors).map(describeFailure);
  if (problem) vLogger.error("Markup Service returned errors:", errors);
  return { data: readRecord(data), problem };
}
