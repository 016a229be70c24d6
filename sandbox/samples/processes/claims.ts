/*
 * Describes the claim processes as plain data: each sketch lists its steps, and its flows join
 * them by step id. Values start as data objects, are changed or added to by scripts, HTTP tasks
 * and user decisions, and are then read by flow conditions and filled texts. A variable name in a
 * script, a condition or a text therefore has to match the place that sets it. The sketches leave
 * in one list at the end, and one of them calls a transfer process defined among the finance
 * models.
 */
import { fill, flow, otherwise, type Sketch, step, through } from "#sandbox/models/sketch";
import { claimAssessment, fraudReport, payoutApproval } from "../forms/claim-forms.ts";
import {
  assignedTo,
  assignedToEach,
  dataObjects,
  get,
  mail,
  outcomes,
  script,
  showsForm,
} from "../settings.ts";

/**
 * The policy lookup stores its result under the prefix policy, so the first gateway reads
 * policyStatusCode and the filed text reads policyBody. Any status but 200 takes the default flow
 * to the refusal. With the sample data, 4862.4 > 5000 is false, so the claim skips the approval
 * and goes straight to signing. An approved claim joins the same path, whichever outcome was
 * picked. The timer doesn't cancel its task: after two days the reminder runs beside the approval,
 * which stays open. The lanes have 1 + 1 + 2 rows, matching rows 0 to 3 in the step positions.
 */
const claimIntake: Sketch = {
  key: "nw-claim-intake",
  name: "Claim intake",
  properties: {
    category: "Claims",
    documentation: "Takes a claim from its notice to the payout.",
    ...dataObjects({
      claimId: "KFZ-08817",
      policyNumber: "NW-77120934",
      netAmount: 4862.4,
      limit: 5000,
      totalLoss: false,
    }),
  },
  lanes: [
    { name: "Intake", rows: 1 },
    { name: "Claims clerk", rows: 1 },
    { name: "Payout", rows: 2 },
  ],
  steps: [
    step("StartNoneEvent", "claimReceived", "Claim received", { initiator: "startedBy" }),
    step(
      "ScriptTask",
      "readDocuments",
      "Read documents",
      script(
        'execution.setVariable("damage", { workshop: "Autohaus Brandt GmbH", codes: ["FR-02", "FR-07"], total: netAmount });',
      ),
    ),
    step(
      "HttpTask",
      "lookUpPolicy",
      "Look up policy",
      get(`/insurer/policies/${fill("policyNumber")}`, "policy"),
    ),
    step("ExclusiveGateway", "covered", "Covered?"),
    step(
      "MailTask",
      "sendRefusal",
      "Send refusal",
      mail("claims@nw.example", `Claim ${fill("claimId")}`, "The policy doesn't cover this damage."),
    ),
    step("EndNoneEvent", "refused", "Refused"),
    step(
      "UserTask",
      "assessClaim",
      "Assess claim",
      {
        ...assignedTo("", ["clerks"]),
        ...showsForm(claimAssessment),
        duedatedefinition: { duedateExpression: "P3D" },
      },
      { at: [1, 1] },
    ),
    step("ExclusiveGateway", "aboveLimit", "Above limit?", {}, { at: [2, 1] }),
    step(
      "TextAnnotation",
      "limitNote",
      "",
      { text: "The limit is a data object of the process" },
      { at: [4, 1] },
    ),
    step(
      "UserTask",
      "approvePayout",
      "Approve payout",
      {
        ...assignedTo("", ["approvers"]),
        ...showsForm(payoutApproval),
        ...outcomes("payout", "Approve", "Reduce"),
      },
      { at: [2, 2] },
    ),
    step(
      "BoundaryTimerEvent",
      "twoDays",
      "2 days",
      { timeduration: "P2D", cancelactivity: "false" },
      { on: "approvePayout" },
    ),
    step("UserTask", "signSettlement", "Sign settlement", assignedTo("i.duarte"), { at: [3, 2] }),
    step(
      "CMSContentTask",
      "fileDocuments",
      "File documents",
      {
        category: "file",
        operation: "CREATE",
        filename: `Settlement ${fill("claimId")}.txt`,
        filecontent: `${fill("policyBody.holder")} gets ${fill("netAmount - policyBody.excess")} EUR.`,
        responsevariablename: "settlement",
      },
      { at: [4, 2] },
    ),
    step("EndNoneEvent", "settled", "Settled", {}, { at: [5, 2] }),
    step(
      "MailTask",
      "remindTeamLead",
      "Remind team lead",
      mail("i.duarte@nw.example", `A payout for ${fill("claimId")} waits`, "Please see to it."),
      { at: [3, 3] },
    ),
    step("EndNoneEvent", "reminded", "Reminded", {}, { at: [4, 3] }),
  ],
  flows: [
    flow("claimReceived", "readDocuments"),
    flow("readDocuments", "lookUpPolicy"),
    flow("lookUpPolicy", "covered"),
    otherwise("covered", "sendRefusal", "no"),
    flow("sendRefusal", "refused"),
    through(flow("covered", "assessClaim", "yes", "policyStatusCode == 200"), [3, 0.5], [1, 0.5]),
    flow("assessClaim", "aboveLimit"),
    flow("aboveLimit", "approvePayout", "yes", "netAmount > limit"),
    through(otherwise("aboveLimit", "signSettlement", "no"), [3, 1]),
    flow("approvePayout", "signSettlement"),
    flow("signSettlement", "fileDocuments"),
    flow("fileDocuments", "settled"),
    flow("twoDays", "remindTeamLead"),
    flow("remindTeamLead", "reminded"),
  ],
};

/**
 * The parallel split starts the script and the clerk's check together, without any condition. The
 * merge waits for both, so the estimate can't begin while the place is unchecked, even though the
 * script is done at once. The script counts the photos array: the three sample files set count to
 * 3. A further branch needs a flow out of split and one into merge, or the merge won't wait for
 * it.
 */
const damagePhotos: Sketch = {
  key: "nw-damage-photos",
  name: "Damage photos",
  properties: {
    category: "Claims",
    documentation: "Sorts the photos of a damage while their place and time are checked.",
    ...dataObjects({ claimId: "KFZ-08817", photos: ["IMG_4801.jpg", "IMG_4802.jpg", "IMG_4803.jpg"] }),
  },
  steps: [
    step("StartNoneEvent", "photosArrived", "Photos arrived", {}, { at: [0, 1] }),
    step("ParallelGateway", "split", "", {}, { at: [1, 1] }),
    step(
      "ScriptTask",
      "sortPhotos",
      "Sort photos",
      script('execution.setVariable("count", photos.length);'),
      {
        at: [2, 0],
      },
    ),
    step("UserTask", "checkPlace", "Check place and time", assignedTo("", ["clerks"]), { at: [2, 2] }),
    step("ParallelGateway", "merge", "", {}, { at: [3, 1] }),
    step("UserTask", "estimateDamage", "Estimate damage", assignedTo("s.haddad"), { at: [4, 1] }),
    step("EndNoneEvent", "estimated", "Estimated", {}, { at: [5, 1] }),
  ],
  flows: [
    flow("photosArrived", "split"),
    flow("split", "sortPhotos"),
    flow("split", "checkPlace"),
    flow("sortPhotos", "merge"),
    flow("checkPlace", "merge"),
    flow("merge", "estimateDamage"),
    flow("estimateDamage", "estimated"),
  ],
};

/**
 * The score adds 20 for each earlier claim and 25 if the amount is above 4000. The sample gives 3
 * * 20 + 25 = 85, which reaches the 80 needed for an investigation; with two earlier claims it
 * would be 65 and the claim would be cleared. An HTTP404 error leaves the lookup through the
 * boundary event and goes straight to the investigation, so score isn't set on that path and later
 * steps can't count on it. The last condition compares finding with the outcome label, so renaming
 * "Fraud" there means changing the condition too.
 */
const fraudCheck: Sketch = {
  key: "nw-fraud-check",
  name: "Fraud check",
  properties: {
    category: "Claims",
    documentation: "Asks the policy system, and has people look at what is suspicious.",
    ...dataObjects({
      claimId: "KFZ-08817",
      policyNumber: "NW-77120934",
      netAmount: 4862.4,
      earlierClaims: 3,
    }),
  },
  steps: [
    step("StartNoneEvent", "claimFlagged", "Claim flagged"),
    step(
      "HttpTask",
      "askPolicySystem",
      "Ask policy system",
      get(`/insurer/policies/${fill("policyNumber")}`, "policy"),
    ),
    step(
      "BoundaryErrorEvent",
      "unknownPolicy",
      "Unknown policy",
      { errorref: "HTTP404" },
      { on: "askPolicySystem" },
    ),
    step(
      "ScriptTask",
      "score",
      "Score",
      script('execution.setVariable("score", earlierClaims * 20 + (netAmount > 4000 ? 25 : 0));'),
    ),
    step("ExclusiveGateway", "suspicious", "Suspicious?"),
    step("EndNoneEvent", "cleared", "Cleared"),
    step(
      "UserTask",
      "investigate",
      "Investigate",
      { ...assignedTo("y.tanaka"), ...showsForm(fraudReport), ...outcomes("finding", "Cleared", "Fraud") },
      { at: [3, 1] },
    ),
    step("ExclusiveGateway", "isFraud", "Fraud?", {}, { at: [4, 1] }),
    step("EndErrorEvent", "fraud", "Fraud", { errorref: "FRAUD" }, { at: [5, 1] }),
    step("EndNoneEvent", "dismissed", "Dismissed", {}, { at: [4, 2] }),
  ],
  flows: [
    flow("claimFlagged", "askPolicySystem"),
    flow("askPolicySystem", "score"),
    flow("score", "suspicious"),
    otherwise("suspicious", "cleared", "no"),
    flow("suspicious", "investigate", "yes", "score >= 80"),
    flow("unknownPolicy", "investigate"),
    flow("investigate", "isFraud"),
    otherwise("isFraud", "dismissed", "no"),
    flow("isFraud", "fraud", "yes", "finding == 'Fraud'"),
  ],
};

/**
 * All three experts get their task at the same time. The condition is checked as votes come in and
 * ends the voting early once Repair has at least 60 percent of all instances: one vote of three is
 * 33.3, two are 66.7. It divides by nrOfInstances, not by the votes given so far, so adding
 * experts changes how many votes are needed. It also reads vote.Repair, so it depends on both the
 * outcome variable and the label.
 */
const expertOpinion: Sketch = {
  key: "nw-expert-opinion",
  name: "Expert opinion",
  properties: {
    category: "Claims",
    documentation: "Three experts vote on a damage. Two equal votes are enough.",
    ...dataObjects({ claimId: "WOH-01204" }),
  },
  steps: [
    step("StartNoneEvent", "opinionWanted", "Opinion wanted"),
    step("UserTask", "vote", "Vote on the damage", {
      ...assignedToEach(["s.haddad", "h.solberg", "m.bellini"], "Parallel"),
      ...outcomes("vote", "Repair", "Replace"),
      multiinstance_condition: `${fill("(vote.Repair/nrOfInstances)*100 >=60")}`,
    }),
    step("UserTask", "writeOpinion", "Write opinion", assignedTo("s.haddad")),
    step("EndNoneEvent", "opinionGiven", "Opinion given"),
  ],
  flows: [flow("opinionWanted", "vote"), flow("vote", "writeOpinion"), flow("writeOpinion", "opinionGiven")],
};

/**
 * The payment is left to the process with the key nw-transfer, found by that key when the call
 * runs, so the transfer model has to be deployed as well. The netAmount goes in as amount, and the
 * receiver comes from an expression because the holder sits inside the policy answer. That is why
 * the lookup must come first. The called process hands transferId back: for 289.9 it is TR-28990.
 */
const glassDamage: Sketch = {
  key: "nw-glass-damage",
  name: "Glass damage",
  properties: {
    category: "Claims",
    documentation: "Settles small glass damages without people.",
    ...dataObjects({ claimId: "KFZ-08902", policyNumber: "NW-40218857", netAmount: 289.9 }),
  },
  steps: [
    step("StartNoneEvent", "glassBroken", "Glass broken"),
    step("HttpTask", "findPolicy", "Find policy", get(`/insurer/policies/${fill("policyNumber")}`, "policy")),
    step("CallActivity", "payOut", "Pay out", {
      calledelementtype: "key",
      calledelement: "nw-transfer",
      inparameters: {
        inParameters: [
          { source: "netAmount", sourceExpression: "", target: "amount", targetExpression: "" },
          {
            source: "",
            sourceExpression: fill("policyBody.holder"),
            target: "receiver",
            targetExpression: "",
          },
        ],
      },
      outparameters: {
        outParameters: [
          { source: "transferId", sourceExpression: "", target: "transferId", targetExpression: "" },
        ],
      },
    }),
    step("EndNoneEvent", "glassPaid", "Paid"),
  ],
  flows: [flow("glassBroken", "findPolicy"), flow("findPolicy", "payOut"), flow("payOut", "glassPaid")],
};

/**
 * The inclusive gateway takes every flow whose flag is true, here invoice and opinion but not
 * report. The second gateway waits just for the branches that were started, so the unused report
 * task doesn't block the end; a parallel gateway there would wait for it forever. At least one
 * flag has to be true, since the split has no default flow.
 */
const documentCheck: Sketch = {
  key: "nw-document-check",
  name: "Document check",
  properties: {
    category: "Claims",
    documentation: "Has each kind of document looked at by those who know it, if there is one.",
    ...dataObjects({ claimId: "HPF-00318", hasInvoice: true, hasOpinion: true, hasReport: false }),
  },
  steps: [
    step("StartNoneEvent", "documentsIn", "Documents in", {}, { at: [0, 1] }),
    step("InclusiveGateway", "which", "", {}, { at: [1, 1] }),
    step("UserTask", "checkInvoice", "Check invoice", assignedTo("e.johansen"), { at: [2, 0] }),
    step("UserTask", "checkOpinion", "Check opinion", assignedTo("s.haddad"), { at: [2, 1] }),
    step("UserTask", "checkReport", "Check police report", assignedTo("", ["clerks"]), { at: [2, 2] }),
    step("InclusiveGateway", "allChecked", "", {}, { at: [3, 1] }),
    step("EndNoneEvent", "checked", "Checked", {}, { at: [4, 1] }),
  ],
  flows: [
    flow("documentsIn", "which"),
    flow("which", "checkInvoice", "invoice", "hasInvoice"),
    flow("which", "checkOpinion", "opinion", "hasOpinion"),
    flow("which", "checkReport", "report", "hasReport"),
    flow("checkInvoice", "allChecked"),
    flow("checkOpinion", "allChecked"),
    flow("checkReport", "allChecked"),
    flow("allChecked", "checked"),
  ],
};

/**
 * A sketch above becomes available to other modules through this list alone, as none is exported
 * by itself.
 */
export const claimModels = [claimIntake, damagePhotos, fraudCheck, expertOpinion, glassDamage, documentCheck];
