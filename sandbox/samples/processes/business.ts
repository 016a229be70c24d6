/*
 * Builds small process models that all share one shape, a start, one user task for a group and an
 * end. The helper fills in the texts and data, and the finished sketches leave in one list.
 */
import { flow, type Sketch, step } from "#sandbox/models/sketch";
import { assignedTo, dataObjects } from "../settings.ts";

/** A minimal business model: one task between start and end. */
const oneTask = (key: string, name: string, task: string, group: string, data: object): Sketch => ({
  key,
  name,
  properties: { category: "Business", documentation: name, ...dataObjects({ ...data }) },
  steps: [
    step("StartNoneEvent", "begin", "Asked for"),
    step("UserTask", "work", task, assignedTo("", [group])),
    step("EndNoneEvent", "end", "Done"),
  ],
  flows: [flow("begin", "work"), flow("work", "end")],
});

/**
 * The data given here becomes the data objects of each model. Step ids repeat across the three, so
 * the key must stay unique.
 */
export const businessModels = [
  oneTask("nw-bonus-check", "Bonus check", "Check bonus", "clerks", { policyNumber: "NW-66471200" }),
  oneTask("nw-partner-contract", "Partner contract", "Read contract", "legal", {
    workshop: "Karosserie Voss",
  }),
  oneTask("nw-travel-claim", "Travel claim", "Settle claim", "clerks", { claimId: "REI-00412" }),
];
