import { type JsonRecord, readCount, readList, readRecord, readText } from "#base/json";
import { mapResult, type Result, success } from "#base/result";
import { buildCmsFilterExpression, cmsCondition } from "#content/cms";
import { changeContent, contentChanged, removeContent } from "#content/objects";
import { readAll } from "#content/workflow";
import { notify } from "#shell/context";
import { createListed, type Expected, expectJson, expectStatus, request, serviceRequest } from "#shell/net";
import type { PageQuery } from "#shell/perspective";
import { type FormFields, type HeadCell, saveChanges } from "#shell/widgets";
import { type Phase, readPhase } from "./phases.ts";

/** A retention policy or a hold. Texts that it lacks are "". */
export interface Rule {
  /** "" until the service has stored it. */
  id: string;
  title: string;
  description: string;
  mandate: string;
  scopeNotes: string;
  enabled: boolean;
  disabledDate: string;
  suspendDate: string;
  suspendComment: string;
  /** Of a policy: days, as they are typed. */
  delayEnforcement: string;
  phases: Phase[];
  /** As the service answered. */
  json: JsonRecord;
}

/** The differences between policies and holds at the retention service. */
export interface RuleKind {
  names: { one: string; many: string };
  /** Last segment of its path, and its key in a list's answer. */
  resource: string;
  idKey: string;
  body(rule: Rule): JsonRecord;
}

function commonMembers(rule: Rule): JsonRecord {
  const { title, description, mandate, scopeNotes, enabled, disabledDate, suspendDate, suspendComment } =
    rule;
  return {
    title,
    description,
    mandate,
    scopeNotes,
    enabled,
    ...(suspendComment && { suspendComment }),
    ...(suspendDate && { suspendDate }),
    ...(disabledDate && { disabledDate: enabled ? null : disabledDate }),
  };
}

export const holdKind: RuleKind = {
  names: { one: "hold", many: "holds" },
  resource: "holds",
  idKey: "holdId",
  body: (hold) => ({ ...commonMembers(hold), holdType: "HOLD" }),
};

export const policyKind: RuleKind = {
  names: { one: "policy", many: "policies" },
  resource: "retention-policies",
  idKey: "retentionPolicyId",
  body(policy) {
    // A change replaces the whole policy, so members without a field are sent back.
    const { _links, disabledDate, suspendDate, suspendComment, ...others } = policy.json;
    const { phases, delayEnforcement } = policy;
    return { ...others, ...commonMembers(policy), delayEnforcement: Number(delayEnforcement), phases };
  },
};

export function readRule({ idKey }: RuleKind, value: unknown): Rule {
  const json = readRecord(value);
  return {
    id: readText(json[idKey]),
    title: readText(json.title),
    description: readText(json.description),
    mandate: readText(json.mandate),
    scopeNotes: readText(json.scopeNotes),
    enabled: json.enabled !== false,
    disabledDate: readText(json.disabledDate),
    suspendDate: readText(json.suspendDate),
    suspendComment: readText(json.suspendComment),
    delayEnforcement: readText(json.delayEnforcement) || "0",
    phases: readList(json.phases).map(readPhase),
    json,
  };
}

const listPath = ({ resource }: RuleKind): string => `/retention/v4/${resource}`;

const rulePath = (kind: RuleKind, { id }: Rule): string => `${listPath(kind)}/${encodeURIComponent(id)}`;

const rowsOf = ({ resource }: RuleKind, body: JsonRecord): JsonRecord[] =>
  readList(readRecord(body._embedded)[resource]).map(readRecord);

/** One page of policies or holds. The caller reports a failure. */
export function loadRules(kind: RuleKind, headCells: readonly HeadCell<Rule>[], query: PageQuery) {
  const { page, rowsPerPage, sort, order, filters, signal } = query;
  const filter = buildCmsFilterExpression(filters, headCells);
  const parameters = [
    `offset=${page * rowsPerPage}`,
    `count=${rowsPerPage}`,
    filter && `filter=${filter}`,
    sort && `sort=${sort},${order}`,
  ];
  return request(
    serviceRequest("get", `${listPath(kind)}?${parameters.filter(Boolean).join("&")}`, {
      signal,
      isAction: true,
    }),
    expectJson((body) => ({
      rows: rowsOf(kind, body).map((row) => readRule(kind, row)),
      total: readCount(readRecord(body.page).totalElements) ?? 0,
    })),
    { quiet: true },
  );
}

/** The status says that a rule is stored; a body needn't come with it. */
const stored = expectStatus(200, 201);
const expected: Expected<JsonRecord> = {
  ...stored,
  read: (response) => stored.read(response) && readRecord(response.data),
};

async function createRule(kind: RuleKind, rule: Rule, signal: AbortSignal): Promise<boolean> {
  const created = await createListed({
    request: serviceRequest("post", listPath(kind), { data: kind.body(rule), isAction: true }),
    expected,
    path: `${listPath(kind)}?offset=0&count=1000&filter=${cmsCondition("title", "eq", rule.title)}`,
    rows: expectJson((body) => rowsOf(kind, body)),
    idKey: kind.idKey,
    whole: async (row) => success(kind.body(readRule(kind, row))),
    signal,
  });
  if (created) contentChanged();
  return created;
}

/** A policy or hold as it is stored now, found in the list; null if it is gone. */
export async function readStoredRule(
  kind: RuleKind,
  id: string,
  options?: { signal?: AbortSignal; quiet?: boolean },
): Promise<Result<Rule | null>> {
  const rules = await readAll(
    `${listPath(kind)}?offset=0&count=1000`,
    kind.resource,
    (row) => readRule(kind, row),
    options,
  );
  return mapResult(rules, (all) => all.find((rule) => rule.id === id) ?? null);
}

/** Creates a policy or a hold, or stores what differs from what the user `began` with. True when it is stored. */
export async function saveRule(
  kind: RuleKind,
  began: Rule,
  rule: Rule,
  fields: FormFields<Rule>,
  signal: AbortSignal,
): Promise<boolean> {
  const isNew = rule.id === "";
  const saved = isNew
    ? await createRule(kind, rule, signal)
    : await saveChanges({
        name: began.title,
        original: began,
        edited: rule,
        fields,
        read: () => readStoredRule(kind, rule.id),
        write: async (values) =>
          (await changeContent("put", rulePath(kind, rule), kind.body(values), expected)).ok,
        signal,
        onStale: contentChanged,
      });
  if (saved) notify("success", `${isNew ? "Created" : "Saved"} the ${kind.names.one} ${rule.title}.`);
  return saved;
}

export const deleteRule = (kind: RuleKind, rule: Rule): Promise<boolean> =>
  removeContent(rulePath(kind, rule));
