/*
 * Fills the store with process models and plays instances of them, so that there is a past and a
 * present to show. Models are deployed first, with dates reckoned back from one moment; then sixty
 * finished and a list of running instances are described as parts and handed to the simulation. A
 * part names its model by key and is played on the newest version. Business models are stored as
 * definitions only and have no instances.
 */
import type { Store } from "#sandbox/kernel";
import type { Sketch } from "#sandbox/models/sketch";
import { drawModel } from "#sandbox/models/sketch";
import {
  definitionsIn,
  type Model,
  modelsIn,
  type WorkflowDefinition,
} from "#sandbox/services/workflow-records";
import { mainSubscription } from "#sandbox/tenant";
import { renewalOffer } from "./communications.ts";
import { businessModels } from "./processes/business.ts";
import { claimModels } from "./processes/claims.ts";
import { financeModels } from "./processes/finance.ts";
import { serviceModels } from "./processes/service.ts";
import { type Results, Simulation } from "./simulation.ts";
import { by, clerks, DAY, deployed, type Part, year } from "./workflow-samples.ts";

/** The latest version of each model, and the models of single subscriptions. */
const versions: Record<string, number> = {
  "nw-claim-intake": 14,
  "nw-damage-photos": 3,
  "nw-fraud-check": 8,
  "nw-payout": 6,
  "nw-policy-renewal": 21,
  "nw-recourse": 2,
};
/**
 * A key has an effect here only if it belongs to a claim, finance or service model.
 */
const ownModels = ["nw-damage-photos", "nw-recourse", "nw-document-check"];

const policy = {
  policyNumber: "NW-77120934",
  holder: "T. Brandt",
  product: "Motor Plus",
  excess: 300,
  validTo: "2031-03-31",
};
/**
 * Shaped like an HTTP answer, and shared by the three steps that look up a policy.
 */
const found = { value: { statusCode: 200, body: policy } };
const sets = (name: string, value: unknown) => ({ changes: [{ name, value, isLocal: false }] });

/**
 * Each step has one fixed result, whichever instance reaches it. The score of 85 is what the fraud
 * risk table gives when all its warning signs are present.
 */
const results: Results = {
  readDocuments: sets("damage", {
    workshop: "Autohaus Brandt GmbH",
    codes: ["FR-02", "FR-07"],
    total: 4862.4,
  }),
  lookUpPolicy: found,
  askPolicySystem: found,
  findPolicy: found,
  sortPhotos: sets("count", 3),
  score: sets("score", 85),
  newPremium: sets("premium", 424.88),
  bookTransfer: sets("transferId", "TR-456240"),
  book: sets("booked", true),
  finish: sets("Status", "Finished"),
};

/** Puts the sample models into the store, with instances of the last weeks. */
export function writeProcesses(store: Store): void {
  // Read once, so that all ages count from the same moment.
  const present = new Date();
  const simulation = new Simulation(store, present, results);
  const models = new Map<string, Model>();
  for (const [index, sketch] of [...claimModels, ...financeModels, ...serviceModels].entries()) {
    const newest = versions[sketch.key] ?? 1;
    // Claim intake gets versions 12, 13 and 14. Other models get just their latest, which is 1 if
    // `versions` doesn't list them.
    const oldest = sketch.key === "nw-claim-intake" ? newest - 2 : newest;
    for (let version = oldest; version <= newest; version++) {
      // At index 0, version 14 would be 90 days old, 13 would be 110 and 12 would be 130. Each
      // further model is 3 days younger, and the age would reach zero at index 30.
      const age = 90 - index * 3 + (newest - version) * 20;
      const model = deployed(
        sketch,
        drawModel(sketch),
        version,
        simulation.newId(),
        new Date(present.getTime() - age * DAY),
      );
      if (ownModels.includes(sketch.key)) model.deploymentSpace = "SUBSCRIPTION";
      modelsIn(store).put(model.id, model);
      // The loop goes up through the versions, so the last one to be set, the newest, remains for
      // the instances.
      models.set(sketch.key, model);
    }
  }
  for (const [index, sketch] of businessModels.entries()) {
    const definition = businessDefinition(
      sketch,
      simulation.newId(),
      new Date(present.getTime() - (12 + index) * DAY),
    );
    definitionsIn(store).put(definition.id, definition);
  }
  // The spread builds all parts before the first is played, so the random amounts of the finished
  // ones are drawn before the simulation starts to play.
  for (const { key, ...play } of [...finished(simulation), ...running()]) {
    const model = models.get(key);
    // A part whose key has no model is passed over without an error, so a misspelt key shows only
    // as a missing instance.
    if (model) simulation.play({ ...play, model });
  }
}

/**
 * The definition contains its drawing and refers to no model, hence the null modelId.
 */
function businessDefinition(sketch: Sketch, id: string, time: Date): WorkflowDefinition {
  return {
    id,
    key: sketch.key,
    name: sketch.name,
    category: String(sketch.properties?.category ?? ""),
    deploymentSpace: "TENANT",
    triggerType: "MANUAL",
    version: 1,
    createTime: time.toISOString(),
    modelId: null,
    definition: drawModel(sketch),
    tenantId: mainSubscription.tenantId,
    contractId: mainSubscription.id,
  };
}

/** Sixty completed instances. */
function finished(simulation: Simulation): Part[] {
  // Claim intake stands here twice and so gets 12 of the sixty instances, the others 6 each.
  const keys = [
    "nw-claim-intake",
    "nw-payout",
    "nw-fraud-check",
    "nw-invoice-approval",
    "nw-damage-photos",
    "nw-claim-intake",
    "nw-glass-damage",
    "nw-expert-opinion",
    "nw-transfer",
    "captureProcess",
  ];
  return Array.from({ length: 60 }, (_, index): Part => {
    // Runs from 07200 to 08557 in steps of 23 and meets none of the claim numbers of the running
    // instances. The leading zero holds as long as the sum has four digits.
    const claimId = `KFZ-${year}-0${7200 + index * 23}`;
    // The bounds are in hundredths: 200 to 9,800.
    const netAmount = simulation.number(20_000, 980_000) / 100;
    // The amount goes in under three names, so no part has to be fitted to its model. Instances
    // began 75 to 16 days ago. Nine of them (index 3, 10, 17 and so on) end in a reduction or
    // rejection; as 7 and 10 share no factor, these fall on different places in `keys`.
    return {
      key: keys[index % keys.length] ?? "",
      name: claimId,
      starter: by(clerks[index % clerks.length] ?? ""),
      began: 75 - index,
      variables: { claimId, netAmount, amount: netAmount, total: netAmount },
      outcomes: index % 7 === 3 ? { approvePayout: "Reduce", approve: "Reject" } : {},
    };
  });
}

/** Running instances: waiting for a user or a timer, failed, or suspended. */
function running(): Part[] {
  // `more` replaces whole fields: a part that gives its own variables must repeat claimId if it
  // needs it. The days since the start also choose the starter.
  const part = (key: string, name: string, began: number, more: Partial<Part> = {}): Part => ({
    key,
    name,
    began,
    starter: by(clerks[began % clerks.length] ?? ""),
    variables: { claimId: name },
    ...more,
  });
  const claim = (number: string, began: number, netAmount: number, halt: string, more: Partial<Part> = {}) =>
    part("nw-claim-intake", `KFZ-${year}-${number}`, began, {
      variables: { claimId: `KFZ-${year}-${number}`, netAmount },
      halts: [halt],
      ...more,
    });
  // Some numbers occur twice on purpose of the story: claims 08841 and 08846 have damage photos
  // that began on the same day. Just one entry has a failure, and the test expects exactly that
  // one with the same message.
  return [
    claim("08817", 13, 12_500, "approvePayout", {
      comment: "The workshop has sent a new estimate.",
      tasks: { approvePayout: { assignee: "t.brenner" } },
    }),
    claim("08822", 9, 1840.5, "signSettlement"),
    claim("08830", 6, 6120, "approvePayout", {
      variables: { claimId: `KFZ-${year}-08830`, netAmount: 6120, needsAttention: true },
    }),
    claim("08841", 4, 930, "assessClaim"),
    claim("08846", 3, 2210, "assessClaim", { tasks: { assessClaim: { assignee: "m.keller" } } }),
    claim("08850", 2, 15_400, "assessClaim", { isSuspended: true, comment: "Waits for the police report." }),
    claim("08853", 1, 410.2, "assessClaim", {
      failure: { step: "lookUpPolicy", message: "The policy system didn't answer in 30000 ms" },
    }),
    claim("08855", 1, 720, "assessClaim"),
    part("nw-damage-photos", `KFZ-${year}-08846`, 3, { halts: ["checkPlace"] }),
    part("nw-damage-photos", `KFZ-${year}-08841`, 4, { halts: ["estimateDamage"] }),
    part("nw-fraud-check", `KFZ-${year}-08790`, 11, {
      halts: ["investigate"],
      variables: { claimId: `KFZ-${year}-08790`, needsAttention: true },
    }),
    part("nw-fraud-check", `KFZ-${year}-08802`, 8, { halts: ["investigate"] }),
    part("nw-expert-opinion", `WOH-${year}-01204`, 5, { halts: ["vote"] }),
    part("nw-expert-opinion", `WOH-${year}-01198`, 7, { halts: ["writeOpinion"] }),
    part("nw-document-check", `HPF-${year}-00318`, 3, { halts: ["checkInvoice", "checkOpinion"] }),
    part("nw-document-check", `HPF-${year}-00307`, 6, {
      halts: ["checkOpinion", "checkReport"],
      variables: { claimId: `HPF-${year}-00307`, hasReport: true },
    }),
    part("nw-payout", `KFZ-${year}-08771`, 2, { halts: ["release"] }),
    part("nw-payout", `KFZ-${year}-08764`, 1, {
      halts: ["release"],
      tasks: { release: { assignee: "i.duarte", owner: "t.brenner", delegationState: "pending" } },
    }),
    part("nw-recourse", `KFZ-${year}-07911`, 12),
    part("nw-recourse", `KFZ-${year}-07402`, 38, { halts: ["sue"] }),
    part("nw-invoice-approval", "Invoice 55102", 5, { halts: ["approve"] }),
    part("nw-invoice-approval", "Invoice 55117", 3, {
      halts: ["approve"],
      variables: {
        invoiceNumber: "55117",
        total: 1290,
        decisionData: { remark: "", costCenter: "4711" },
        wf_task_config: { payload: "decisionData" },
      },
    }),
    part("nw-invoice-approval", "Invoice 55121", 2, {
      halts: ["approve"],
      variables: { invoiceNumber: "55121", total: 486.5 },
    }),
    part("nw-policy-renewal", "NW-40218857", 20, {
      halts: ["offer"],
      variables: { claimId: "NW-40218857", wf_task_config: { communication: renewalOffer } },
    }),
    part("nw-complaint", "Slow payout", 2, { halts: ["findCause"] }),
    part("nw-data-request", "Jens Friis", 10, { halts: ["collect"] }),
    part("captureProcess", "Inbox", 1, {
      halts: ["correct"],
      variables: {
        wf_session: "ses-40118",
        workflowName: "Document capture",
        Status: "Waiting",
        wf_task_config: { type: "capture_file" },
      },
    }),
  ];
}
