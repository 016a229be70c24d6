/*
 * Builds three decision tables for claims and a diagram that joins them, then deploys all four to
 * a store. The severity and the risk points that the first two tables put out are the inputs of
 * the third, which picks a team and a deadline. Each model is turned to JSON and deployed under an
 * id derived from its key, and the exported reference uses the same derivation.
 */
import type { Store } from "#sandbox/kernel";
import {
  type Column,
  type DecisionModel,
  inputCell,
  inRows,
  modelJson,
  outputCell,
  type Table,
} from "#sandbox/models/dmn";
import { DecisionModels } from "#sandbox/services/decision";
import { mainSubscription } from "#sandbox/tenant";
import { namespace } from "./content-types.ts";

const header = (key: string, name: string, description: string) => ({
  key,
  name,
  description,
  category: "Claims",
  namespace: namespace.name,
});

const column = (label: string, variable: string, type: string, ...entries: string[]): Column => ({
  label,
  variable,
  type,
  entries,
});

/** @param rows the entries of each rule in FEEL: its inputs, then its outputs */
function grid(
  inputs: Column[],
  outputs: Column[],
  rows: string[][],
): Pick<Table, "inputs" | "outputs" | "rules"> {
  // Cells belong to columns by position alone: with three inputs and one output, row[3] is the
  // output. Cells past the last column are dropped.
  const rules = rows.map((row) => ({
    inputs: inputs.map((input, index) => inputCell(input, row[index] ?? "")),
    outputs: outputs.map((output, index) => outputCell(output, row[inputs.length + index] ?? "")),
  }));
  return { inputs, outputs, rules };
}

/**
 * Output of one table and input of another, so the variable has the same name on both sides.
 */
const severity = column("Severity", "severity", "string", "minor", "medium", "major");
const riskPoints = column("Risk points", "riskPoints", "number");

/**
 * UNIQUE allows one matching rule at most. The amount ranges therefore ask for no injuries and
 * meet without overlap: 1000 and 10000 are both medium.
 */
const severityTable: Table = {
  ...header("nw-claim-severity", "Claim severity", "Grades a claim by its amount and by injuries."),
  hitPolicy: "UNIQUE",
  aggregation: "",
  ...grid(
    [column("Net amount", "netAmount", "number"), column("Injuries", "hasInjuries", "boolean")],
    [severity],
    [
      ["< 1000", "false", '"minor"'],
      ["[1000..10000]", "false", '"medium"'],
      ["> 10000", "false", '"major"'],
      ["-", "true", '"major"'],
    ],
  ),
};

/**
 * COLLECT with SUM adds up every rule that matches, and the first matches always. Three earlier
 * claims, a policy of 4 months and a theft give 10 + 30 + 25 + 20 = 85.
 */
const riskTable: Table = {
  ...header("nw-fraud-risk", "Fraud risk", "Adds up the points of all warning signs."),
  hitPolicy: "COLLECT",
  aggregation: "SUM",
  ...grid(
    [
      column("Claims in three years", "earlierClaims", "number"),
      column("Age of the policy in months", "policyMonths", "number"),
      column("Cause", "cause", "string"),
    ],
    [riskPoints],
    [
      ["-", "-", "-", "10"],
      [">= 3", "-", "-", "30"],
      ["-", "< 6", "-", "25"],
      ["-", "-", '"theft", "fire"', "20"],
    ],
  ),
};

/**
 * FIRST makes the order of the rules count: 85 points go to Investigation even if the severity is
 * major. A minor claim with 45 points falls through to the last rule, which catches the rest.
 */
const routingTable: Table = {
  ...header("nw-claim-routing", "Claim routing", "Says who handles a claim, and how soon."),
  hitPolicy: "FIRST",
  aggregation: "",
  ...grid(
    [severity, riskPoints],
    [column("Team", "team", "string"), column("Days to answer", "answerDays", "number")],
    [
      ["-", ">= 60", '"Investigation"', "20"],
      ['"major"', "-", '"Large losses"', "2"],
      ['"minor"', "< 40", '"Fast track"', "1"],
      ["-", "-", '"Claims desk"', "5"],
    ],
  ),
};

const decision = (id: string, { name, key }: Table, ...requires: string[]) => ({
  id,
  name,
  tableKey: key,
  requires,
  isOutput: requires.length > 0,
});

/**
 * The ids that the third decision requires must be those of the first two. Decisions name their
 * tables by key, so the diagram carries none itself.
 */
const triage: DecisionModel = {
  ...header("nw-claim-triage", "Claim triage", "Routes a new claim by its severity and its fraud risk."),
  ...inRows([
    decision("drdnode_100", severityTable),
    decision("drdnode_200", riskTable),
    decision("drdnode_300", routingTable, "drdnode_100", "drdnode_200"),
  ]),
  tables: [],
};

const idOf = ({ key }: DecisionModel): string => `${key}-1`;

/** What a decision task stores to call the table that grades claims. */
export const severityReference = {
  id: idOf(severityTable),
  name: severityTable.name,
  key: severityTable.key,
};

/** Puts three tables and the diagram that connects them into the store. */
export function writeDecisions(store: Store): void {
  const models = new DecisionModels(store, {
    tenantId: mainSubscription.tenantId,
    contractId: mainSubscription.id,
  });
  for (const model of [severityTable, riskTable, routingTable, triage])
    models.deploy(modelJson(model), idOf(model));
}
