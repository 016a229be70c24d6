/*
 * Stores two case models and plays sample instances of them, some ended and some still open. The
 * models go in first, because each instance is played on the model that its key leads to.
 * Instances start as short parts, which helpers complete with a claim number, a starter and
 * variables. Two simulations share the store and the present time but grade claims differently,
 * and the net amount decides which of them plays an instance.
 */
import type { Store } from "#sandbox/kernel";
import { type CaseSketch, drawCase, fill, planItem } from "#sandbox/models/sketch";
import { type Model, modelsIn } from "#sandbox/services/workflow-records";
import { assignedTo, dataObjects, get, mail } from "./settings.ts";
import { type Results, Simulation } from "./simulation.ts";
import { by, clerks, DAY, deployed, type Part, year } from "./workflow-samples.ts";

const required = { requiredenabled: true };

/**
 * Entry and exit conditions refer to items by id, so renaming an item means changing them too.
 * Tasks and stages are named alone, while milestones and listeners carry the event, as in
 * "assessed:occur". The severity in the condition for the expert opinion isn't among the data
 * objects: the grading step sets it. Row 0.5 places the later items halfway down the stage, which
 * takes two rows.
 */
const waterDamage: CaseSketch = {
  key: "nw-water-damage",
  name: "Water damage",
  properties: {
    category: "Claims",
    documentation: "Assesses a water damage, with an expert for a major one, and pays it out.",
    ...dataObjects({
      claimId: "WOH-01204",
      policyNumber: "NW-51903366",
      netAmount: 4200,
      hasInjuries: false,
    }),
  },
  planModel: { autocompleteenabled: true },
  items: [
    planItem(
      "HttpTask",
      "lookUpPolicy",
      "Look up policy",
      get(`/insurer/policies/${fill("policyNumber")}`, "policy"),
      { at: [0, 0] },
    ),
    planItem(
      "DecisionTask",
      "grade",
      "Grade the claim",
      {
        decisiontablereference: {
          id: "nw-claim-severity-1",
          name: "Claim severity",
          key: "nw-claim-severity",
        },
      },
      { at: [0, 1] },
    ),
    planItem(
      "Stage",
      "assessment",
      "Assessment",
      { ...required, autocompleteenabled: true },
      {
        at: [1, 0],
        size: [2, 2],
        entry: [{ on: ["lookUpPolicy", "grade"] }],
      },
    ),
    planItem(
      "UserTask",
      "inspect",
      "Inspect the site",
      { ...required, ...assignedTo("", ["clerks"]) },
      { at: [1, 0], inside: "assessment" },
    ),
    planItem("UserTask", "getOpinion", "Get an expert opinion", assignedTo("", ["experts"]), {
      at: [2, 0],
      inside: "assessment",
      entry: [{ on: ["inspect"], when: "severity == 'major'" }],
    }),
    planItem(
      "UserTask",
      "orderDrying",
      "Order drying",
      { manualactivationenabled: true, repetitionenabled: true, ...assignedTo("", ["clerks"]) },
      { at: [1, 1], inside: "assessment" },
    ),
    planItem(
      "Milestone",
      "assessed",
      "Damage assessed",
      {},
      { at: [3, 0.5], entry: [{ on: ["assessment"] }] },
    ),
    planItem(
      "UserTask",
      "settle",
      "Agree on the settlement",
      { ...required, ...assignedTo("", ["approvers"]) },
      { at: [4, 0.5], entry: [{ on: ["assessed:occur"] }] },
    ),
    planItem(
      "ProcessTask",
      "transfer",
      "Transfer",
      {
        ...required,
        processreference: { id: "nw-transfer", name: "Transfer", key: "nw-transfer" },
        inparameters: {
          inParameters: [
            { source: "netAmount", sourceExpression: "", target: "amount", targetExpression: "" },
          ],
        },
      },
      { at: [5, 0.5], entry: [{ on: ["settle"] }] },
    ),
    planItem("UserEventListener", "withdrawn", "Claim withdrawn", {}, { at: [5, 1.5] }),
  ],
  exit: [{ on: ["withdrawn:occur"] }],
};

/**
 * The reminder hangs on the timer alone, whose P14D is the ISO 8601 form of 14 days. Asking the
 * legal team needs a manual start, so sample instances that use it have to list it among their
 * triggers.
 */
const dispute: CaseSketch = {
  key: "nw-dispute",
  name: "Disputed decision",
  properties: {
    category: "Service",
    documentation: "Reviews a decision that a customer objects to.",
    ...dataObjects({ claimId: "KFZ-08817" }),
  },
  planModel: { autocompleteenabled: true },
  items: [
    planItem(
      "UserTask",
      "review",
      "Review the decision",
      { ...required, ...assignedTo("", ["approvers"]) },
      { at: [0, 0] },
    ),
    planItem(
      "UserTask",
      "answer",
      "Answer the customer",
      { ...required, ...assignedTo("", ["clerks"]) },
      { at: [1, 0], entry: [{ on: ["review"] }] },
    ),
    planItem("Milestone", "answered", "Customer answered", {}, { at: [2, 0], entry: [{ on: ["answer"] }] }),
    planItem(
      "UserTask",
      "askLegal",
      "Ask the legal team",
      { manualactivationenabled: true, ...assignedTo("", ["legal"]) },
      { at: [2, 1] },
    ),
    planItem("TimerEventListener", "overdue", "After two weeks", { timerexpression: "P14D" }, { at: [0, 1] }),
    planItem(
      "MailTask",
      "remind",
      "Remind the team",
      mail("claims@nw.example", `Dispute ${fill("claimId")}`, "The customer is waiting for an answer."),
      { at: [1, 1], entry: [{ on: ["overdue:occur"] }] },
    ),
  ],
};

const majorFrom = 10_000;

/**
 * The keys are ids of items in the water damage case and must change with them. The other case has
 * neither step, so the same results do for it. The severity is set as not local, since a later
 * item's condition reads it.
 */
const graded = (value: string): Results => ({
  lookUpPolicy: { value: { statusCode: 200, body: { policyNumber: "NW-51903366", holder: "H. Jessen" } } },
  grade: { changes: [{ name: "severity", value, isLocal: false }] },
});

/** Puts the sample cases into the store, with instances of the last weeks. */
export function writeCases(store: Store): void {
  const present = new Date();
  // Step results are fixed for a whole simulation, so each severity needs one of its own.
  const medium = new Simulation(store, present, graded("medium"), 11);
  const major = new Simulation(store, present, graded("major"), 12);
  const models = new Map<string, Model>();
  for (const sketch of [waterDamage, dispute]) {
    // The oldest sample instance begins 76 days ago, so at 80 days the models are older than all
    // of their instances.
    const time = new Date(present.getTime() - 80 * DAY);
    // The family comes after the spread, so it wins over a value from there.
    const model: Model = { ...deployed(sketch, drawCase(sketch), 1, medium.newId(), time), family: "case" };
    modelsIn(store).put(model.id, model);
    models.set(sketch.key, model);
  }
  for (const { key, ...play } of [...finished(), ...running()]) {
    const model = models.get(key);
    // Disputes have no net amount. Number(undefined) is NaN, and NaN is greater than nothing, so
    // they go to the medium simulation. An amount of 12,900 goes to the major one.
    const simulation = Number(play.variables.netAmount) > majorFrom ? major : medium;
    // Both keys are stored by now; the check is there because a map lookup may give undefined.
    if (model) simulation.play({ ...play, model });
  }
}

/**
 * Completes an instance from its model and its age in days. The claim number falls by 7 for each
 * day of age, so newer claims have higher ones: a water damage of 12 days ago gets 2400 - 84 =
 * 2316, which ends in "-02316". Two instances of one model with the same age would share a number.
 * The fixed zero in front gives five digits only up to an age of 200.
 */
function part(sketch: CaseSketch, began: number, more: Partial<Part> = {}): Part {
  const claimId = `${sketch === dispute ? "KFZ" : "WOH"}-${year}-0${2400 - began * 7}`;
  // Variables are merged after the spread. Otherwise those of the caller would replace the whole
  // object and the claim number would be lost. All other settings of the caller win over the
  // defaults above them.
  return {
    key: sketch.key,
    name: claimId,
    starter: by(clerks[began % clerks.length] ?? ""),
    began,
    ...more,
    variables: { claimId, ...more.variables },
  };
}

const damage = (began: number, netAmount: number, more: Partial<Part> = {}): Part =>
  part(waterDamage, began, { ...more, variables: { netAmount, ...more.variables } });

/** Thirty instances that have ended, some because the claim was withdrawn. */
const finished = (): Part[] =>
  Array.from({ length: 30 }, (_, index) => {
    // Runs from 76 days ago down to 18, so the ended instances all began before the open ones.
    const began = 76 - index * 2;
    // Every third instance is a dispute, ten in all. The five with an odd index also ask the legal
    // team.
    if (index % 3 === 2) return part(dispute, began, { triggers: index % 2 ? ["askLegal"] : [] });
    // Index 14 would match as well but is already a dispute, so only 4 and 24 are withdrawn. Of
    // the rest, the odd ones order drying.
    const triggers = index % 10 === 4 ? ["withdrawn"] : index % 2 ? ["orderDrying"] : [];
    // Amounts rise with the index. From index 21 on, with 1200 + 21 * 430 = 10,230, they exceed
    // the limit and are played as major.
    return damage(began, 1200 + index * 430, { triggers });
  });

/**
 * Each entry names the steps at which it stays open. A step with manual start, such as the drying
 * order, must be in the triggers as well as the halts. The first entry can wait for the expert
 * only because 18,400 is graded as major; with a medium amount, the condition for that step
 * wouldn't hold.
 */
const running = (): Part[] => [
  damage(12, 18_400, { halts: ["getOpinion"], variables: { needsAttention: true } }),
  damage(9, 3150, { halts: ["settle"], comment: "The tenant has sent the invoice for the floor." }),
  damage(8, 12_900, { halts: ["settle"], tasks: { settle: { assignee: "t.brenner" } } }),
  damage(6, 5600, { halts: ["inspect", "orderDrying"], triggers: ["orderDrying"] }),
  damage(5, 2240, { halts: ["inspect"], isSuspended: true, comment: "The flat can't be entered yet." }),
  damage(4, 7800, { halts: ["inspect", "orderDrying"], triggers: ["orderDrying"] }),
  damage(3, 1460, { halts: ["inspect"], tasks: { inspect: { assignee: "m.keller" } } }),
  damage(1, 2980, {
    failure: { step: "lookUpPolicy", message: "The policy system didn't answer in 30000 ms" },
  }),
  part(dispute, 16, { halts: ["review", "askLegal"], triggers: ["askLegal"] }),
  part(dispute, 11, { halts: ["answer"] }),
  part(dispute, 7, { halts: ["review", "askLegal"], triggers: ["askLegal"] }),
  part(dispute, 2, { halts: ["review"] }),
];
