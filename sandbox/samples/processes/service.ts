/*
 * Describes the processes for policies, customer service and document capture as steps joined by
 * flows. The capture models share one set of task settings and one closing script, and take their
 * starting data from a recorded capture run. Data objects give the first values, tasks and scripts
 * overwrite or add to them, and gateways, mails and task settings read them by name. The quick
 * settlement hands its grading to a decision table and only branches on the result.
 */
import { fill, flow, otherwise, type Sketch, step } from "#sandbox/models/sketch";
import { captureRun } from "../capture.ts";
import { severityReference } from "../decisions.ts";
import { assignedTo, dataObjects, mail, outcomes, script } from "../settings.ts";

/**
 * The premium is raised by 3 percent and rounded to cents: 412.5 * 103 is 42487.5, rounded to
 * 42488, which gives 424.88. This must come before the offer, because the reminder mail quotes the
 * same variable. The timer leaves the offer open, so the reminder runs to its own end beside it.
 * Only the answer 'Cancel' ends the policy; the default flow renews. The via points lead the line
 * to the canceled end around the steps between.
 */
const policyRenewal: Sketch = {
  key: "nw-policy-renewal",
  name: "Policy renewal",
  properties: {
    category: "Policies",
    documentation: "Offers a renewal, reminds once, and ends a policy that nobody wants any longer.",
    ...dataObjects({ policyNumber: "NW-40218857", premium: 412.5 }),
  },
  steps: [
    step("StartNoneEvent", "policyEnds", "Policy ends soon"),
    step(
      "ScriptTask",
      "newPremium",
      "Find new premium",
      script('execution.setVariable("premium", Math.round(premium * 103) / 100);'),
    ),
    step("UserTask", "offer", "Offer renewal", {
      ...assignedTo("", ["customer service"]),
      ...outcomes("answer", "Renew", "Cancel"),
    }),
    step(
      "BoundaryTimerEvent",
      "noAnswer",
      "14 days",
      { timecycle: "R2/P14D", cancelactivity: "false" },
      { on: "offer" },
    ),
    step("ExclusiveGateway", "isRenewed", "Renewed?"),
    step("EndNoneEvent", "renewed", "Renewed"),
    step(
      "MailTask",
      "remind",
      "Remind customer",
      mail(
        "p.albers@mail.example",
        `Your policy ${fill("policyNumber")}`,
        `It would cost ${fill("premium")} EUR.`,
      ),
      { at: [3, 1] },
    ),
    step("EndNoneEvent", "customerReminded", "", {}, { at: [4, 1] }),
    step("EndNoneEvent", "canceled", "Canceled", {}, { at: [5, 1] }),
  ],
  flows: [
    flow("policyEnds", "newPremium"),
    flow("newPremium", "offer"),
    flow("offer", "isRenewed"),
    otherwise("isRenewed", "renewed", "yes"),
    {
      ...flow("isRenewed", "canceled", "no", "answer == 'Cancel'"),
      via: [
        [3, 0.5],
        [5, 0.5],
      ],
    },
    flow("noAnswer", "remind"),
    flow("remind", "customerReminded"),
  ],
};

/**
 * The event subprocess has no flow leading in; the signal starts it while the complaint is open.
 * Because it interrupts, an answer still in work is canceled and just the thanks remain to be
 * done. The signalref must equal the id of the signal definition. Steps marked as inside belong to
 * their container, and flows don't cross its border: the outer flow enters and leaves handle as a
 * whole, and goes on to answered once handleEnd is reached.
 */
const complaint: Sketch = {
  key: "nw-complaint",
  name: "Complaint",
  properties: {
    category: "Service",
    documentation: "Answers a complaint. The customer can withdraw it at any time.",
    signaldefinitions: [{ id: "withdrawn", name: "Complaint withdrawn", scope: "global" }],
    ...dataObjects({ subject: "Slow payout", customer: "Petra Albers" }),
  },
  steps: [
    step("StartNoneEvent", "complaintIn", "Complaint in"),
    step("SubProcess", "handle", "Find an answer", {}, { at: [1, 0], size: [4, 1] }),
    step("StartNoneEvent", "handleStart", "", {}, { inside: "handle" }),
    step("UserTask", "findCause", "Find cause", assignedTo("g.mbeki"), { inside: "handle" }),
    step("UserTask", "writeAnswer", "Write answer", assignedTo("p.novak"), { inside: "handle" }),
    step("EndNoneEvent", "handleEnd", "", {}, { inside: "handle" }),
    step("EndNoneEvent", "answered", "Answered", {}, { at: [5, 0] }),
    step("EventSubProcess", "withdrawal", "Withdrawn", {}, { at: [1, 2], size: [3, 1] }),
    step(
      "StartSignalEvent",
      "isWithdrawn",
      "",
      { signalref: "withdrawn", isinterrupting: "true" },
      { inside: "withdrawal" },
    ),
    step("UserTask", "thank", "Thank customer", assignedTo("g.mbeki"), { inside: "withdrawal" }),
    step("EndNoneEvent", "thanked", "", {}, { inside: "withdrawal" }),
  ],
  flows: [
    flow("complaintIn", "handle"),
    flow("handleStart", "findCause"),
    flow("findCause", "writeAnswer"),
    flow("writeAnswer", "handleEnd"),
    flow("handle", "answered"),
    flow("isWithdrawn", "thank"),
    flow("thank", "thanked"),
  ],
};

/**
 * The 30 days are only a due date on the task: when they pass, nothing is canceled or sent on.
 * Printing is a manual task, work done outside the engine, so the process doesn't wait there and
 * ends right after the data is collected.
 */
const dataRequest: Sketch = {
  key: "nw-data-request",
  name: "Data request",
  properties: {
    category: "Service",
    documentation: "Tells customers what is stored about them.",
    ...dataObjects({ customer: "Jens Friis" }),
  },
  steps: [
    step("StartNoneEvent", "requestIn", "Request in"),
    step("UserTask", "collect", "Collect data", {
      ...assignedTo("c.vogel"),
      duedatedefinition: { duedateExpression: "P30D" },
    }),
    step("ManualTask", "print", "Print and send"),
    step("EndNoneEvent", "dataSent", "Sent"),
  ],
  flows: [flow("requestIn", "collect"), flow("collect", "print"), flow("print", "dataSent")],
};

/**
 * Settings spread into each capture task. The request items are filled from the process variable
 * requestItems, so a model that keeps them unchanged must have that variable before the task runs.
 */
const batch = { tasklevel: "2", requestitems: fill("requestItems") };
/**
 * One step object used by three models. That works because step ids need to be unique only within
 * a sketch, and each of them routes its last work through the id "finish". A change here, or to
 * the object itself, reaches all three. In the document capture it replaces the Status "Waiting"
 * that was set before the correction task.
 */
const finish = step("ScriptTask", "finish", "Finish", script('execution.setVariable("Status", "Finished");'));

/** The key and the category by which the capture screens know it. */
const capture: Sketch = {
  key: "captureProcess",
  name: "Document capture",
  properties: {
    category: "D",
    documentation: "Reads a scanned document, and lets people correct its values.",
    ...dataObjects({ instanceName: "Inbox", captureFlow: "invoices", ...captureRun }),
  },
  steps: [
    step("StartNoneEvent", "scanIn", "Scan in", { initiator: "processOwner" }),
    step("TesselCaptureTask", "extractValues", "Classify and extract", {
      operation: "CLASSIFY_EXTRACT",
      ...batch,
    }),
    step(
      "ScriptTask",
      "prepareTask",
      "Prepare task",
      script(
        'execution.setVariable("Status", "Waiting");\nexecution.setVariable("wf_task_config", { type: "capture_file" });',
      ),
    ),
    step("UserTask", "correct", "Correct values", assignedTo("", ["clerks"])),
    finish,
    step("EndNoneEvent", "captured", "Captured"),
  ],
  flows: [
    flow("scanIn", "extractValues"),
    flow("extractValues", "prepareTask"),
    flow("prepareTask", "correct"),
    flow("correct", "finish"),
    flow("finish", "captured"),
  ],
};

/**
 * The profile is read from a variable, so an instance can be started with another one than
 * BlackAndWhite. Of the capture run it takes just requestItems, the one value that the shared task
 * settings read.
 */
const imageProcessing: Sketch = {
  key: "imageProcessing",
  name: "Image processing",
  properties: {
    category: "D",
    documentation: "Applies an image profile to every page.",
    ...dataObjects({ imageProfile: "BlackAndWhite", requestItems: captureRun.requestItems }),
  },
  steps: [
    step("StartNoneEvent", "scanIn", "Scan in", { initiator: "processOwner" }),
    step("TesselCaptureTask", "enhance", "Enhance images", {
      operation: "IMAGE_ENHANCEMENT",
      imageprofile: fill("imageProfile"),
      ...batch,
    }),
    finish,
    step("EndNoneEvent", "processed", "Processed"),
  ],
  flows: [flow("scanIn", "enhance"), flow("enhance", "finish"), flow("finish", "processed")],
};

/**
 * The requestitems entry has to follow the spread of batch, since the later key wins; the other
 * way round the task would read requestItems, which this model doesn't declare as a data object.
 * The script then takes the type from the first value of the first item in requestItems, so the
 * classification must have put that variable there. An empty list makes the script fail before
 * Status becomes "Finished".
 */
const classifyDocument: Sketch = {
  key: "nw-classify-document",
  name: "Classify document",
  properties: {
    category: "Service",
    documentation:
      "Finds the type of a file of the capture service. The automation Classify and sign starts it.",
    ...dataObjects({ fileId: captureRun.fileId }),
  },
  steps: [
    step("StartNoneEvent", "fileIn", "File in"),
    step("TesselCaptureTask", "classify", "Classify", {
      operation: "CLASSIFY",
      ...batch,
      requestitems: fill("fileId"),
    }),
    step(
      "ScriptTask",
      "noteType",
      "Note type",
      script('execution.setVariable("documentType", requestItems[0].values[0].value);'),
    ),
    finish,
    step("EndNoneEvent", "classified", "Classified"),
  ],
  flows: [
    flow("fileIn", "classify"),
    flow("classify", "noteType"),
    flow("noteType", "finish"),
    flow("finish", "classified"),
  ],
};

/**
 * The condition reads severity, which isn't among the data objects, so the decision table has to
 * return it under exactly that name. Only 'minor' settles the claim without a person; any other
 * grade takes the default flow to the review.
 */
const quickSettlement: Sketch = {
  key: "nw-quick-settlement",
  name: "Quick settlement",
  properties: {
    category: "Service",
    documentation: "Settles a claim at once if a decision table grades it as minor.",
    ...dataObjects({ claimId: "KFZ-08861", netAmount: 640.5, hasInjuries: false }),
  },
  steps: [
    step("StartNoneEvent", "claimIn", "Claim in"),
    step("DecisionTask", "grade", "Grade claim", { decisiontablereference: severityReference }),
    step("ExclusiveGateway", "isMinor", "Minor?"),
    step("EndNoneEvent", "settled", "Settled"),
    step("UserTask", "review", "Review claim", assignedTo("m.keller"), { at: [3, 1] }),
    step("EndNoneEvent", "reviewed", "Reviewed"),
  ],
  flows: [
    flow("claimIn", "grade"),
    flow("grade", "isMinor"),
    flow("isMinor", "settled", "yes", "severity == 'minor'"),
    otherwise("isMinor", "review", "no"),
    flow("review", "reviewed"),
  ],
};

/**
 * Every sketch of this module has to be listed here to be exported, the three capture models
 * included.
 */
export const serviceModels = [
  policyRenewal,
  complaint,
  dataRequest,
  capture,
  quickSettlement,
  imageProcessing,
  classifyDocument,
];
