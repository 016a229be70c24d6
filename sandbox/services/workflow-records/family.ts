/**
 * What differs between the routes of processes and those of cases. Both run in one engine and share their records,
 * which use the words of processes.
 */
export interface Family {
  name: "process" | "case";
  /** Where the paths of the workflow service and of the history service begin. */
  root: string;
  historyRoot: string;
  /** What the keys of some lists begin with. */
  listPrefix: string;
}

export const processFamily: Family = {
  name: "process",
  root: "/workflow/v1",
  historyRoot: "/workflow-history/v1",
  listPrefix: "",
};

export const families: readonly Family[] = [
  processFamily,
  { name: "case", root: "/workflow/v1/case", historyRoot: "/workflow-history/v1/case", listPrefix: "case-" },
];

/** The family of a model or an instance. */
export const familyOf = ({ family }: { family?: "case" }): Family["name"] => family ?? "process";

/** Renames the fields of a row for its family: "processInstanceId" becomes "caseInstanceId". */
export const inTermsOf = ({ name }: Family, row: object): object =>
  name === "process"
    ? row
    : Object.fromEntries(Object.entries(row).map(([key, value]) => [key.replace(/^process/, name), value]));

/** Whether a query has a flag such as "includeProcessVariables" or "includeCaseVariables". */
export const includes = ({ name }: Family, query: URLSearchParams, what: "Variables" | "Comments"): boolean =>
  query.get(`include${name === "case" ? "Case" : "Process"}${what}`) === "true";
