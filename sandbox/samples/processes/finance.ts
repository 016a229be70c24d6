/*
 * Describes the finance processes: releasing a payout, transferring money, claiming it back and
 * approving an invoice. Each sketch names its steps and joins them with flows by id, while data
 * objects and task outcomes supply the variables that the conditions read. The payout ends in a
 * call to the transfer process, which takes an amount and a receiver and gives back a transferId.
 */
import { fill, flow, otherwise, type Sketch, step } from "#sandbox/models/sketch";
import { assignedTo, assignedToEach, dataObjects, mail, outcomes, script } from "../settings.ts";

/**
 * The two people decide one after the other, and their outcomes are counted in release. Only
 * release.Approve == 2 leads to the transfer; one approval and one rejection give 1, so the
 * default flow withholds the money. The 2 equals the number of assignees and has to change along
 * with that list. The transfer is called by key and runs with copies of amount and receiver mapped
 * by name.
 */
const payout: Sketch = {
  key: "nw-payout",
  name: "Payout",
  properties: {
    category: "Finance",
    documentation: "Two people release a payout before it is transferred.",
    ...dataObjects({ claimId: "KFZ-08817", amount: 4562.4, receiver: "T. Brandt" }),
  },
  steps: [
    step("StartNoneEvent", "payoutWanted", "Payout wanted"),
    step("UserTask", "release", "Release payout", {
      ...assignedToEach(["t.brenner", "d.osei"], "Sequential"),
      ...outcomes("release", "Approve", "Reject"),
    }),
    step("ExclusiveGateway", "isReleased", "Released by both?"),
    step("CallActivity", "transfer", "Transfer", {
      calledelementtype: "key",
      calledelement: "nw-transfer",
      inparameters: {
        inParameters: [
          { source: "amount", sourceExpression: "", target: "amount", targetExpression: "" },
          { source: "receiver", sourceExpression: "", target: "receiver", targetExpression: "" },
        ],
      },
      outparameters: {
        outParameters: [
          { source: "transferId", sourceExpression: "", target: "transferId", targetExpression: "" },
        ],
      },
    }),
    step("EndNoneEvent", "paidOut", "Paid out"),
    step("EndNoneEvent", "withheld", "Withheld", {}, { at: [3, 1] }),
  ],
  flows: [
    flow("payoutWanted", "release"),
    flow("release", "isReleased"),
    flow("isReleased", "transfer", "yes", "release.Approve == 2"),
    otherwise("isReleased", "withheld", "no"),
    flow("transfer", "paidOut"),
  ],
};

/**
 * Callers depend on three names here: they pass amount and receiver and read transferId back.
 * Renaming one means changing the parameter mappings of the payout and the glass damage as well.
 * The amount is checked first, so zero or less throws before an id is set and before the receiver
 * gets a mail. The id is built from the amount in cents: 100 becomes TR-10000, and rounding
 * removes floating-point remainders.
 */
const transfer: Sketch = {
  key: "nw-transfer",
  name: "Transfer",
  properties: {
    category: "Finance",
    documentation: "Sends money. Other processes call it.",
    ...dataObjects({ amount: 100, receiver: "T. Brandt" }),
  },
  steps: [
    step("StartNoneEvent", "transferWanted", "Transfer wanted"),
    step(
      "ScriptTask",
      "bookTransfer",
      "Book transfer",
      script(
        [
          'if (amount <= 0) throw "AMOUNT";',
          'execution.setVariable("transferId", "TR-" + Math.round(amount * 100));',
        ].join("\n"),
      ),
    ),
    step(
      "MailTask",
      "tellReceiver",
      "Tell receiver",
      mail("finance@nw.example", `${fill("amount")} EUR for ${fill("receiver")}`, "The money is on its way."),
    ),
    step("EndNoneEvent", "transferred", "Transferred"),
  ],
  flows: [
    flow("transferWanted", "bookTransfer"),
    flow("bookTransfer", "tellReceiver"),
    flow("tellReceiver", "transferred"),
  ],
};

/**
 * After the demand, the process waits at an event-based gateway for the payment message or for 30
 * days to pass. The first event wins and the other is dropped, so a payment in time rules out the
 * lawsuit task. The messageref must equal the id in messagedefinitions, not its display name.
 */
const recourse: Sketch = {
  key: "nw-recourse",
  name: "Recourse",
  properties: {
    category: "Finance",
    documentation: "Claims money back from the other insurer, and goes to court if none comes.",
    messagedefinitions: [{ id: "payment", name: "Payment received" }],
    ...dataObjects({ claimId: "KFZ-07911", demand: 2180 }),
  },
  steps: [
    step("StartNoneEvent", "liabilityClear", "Liability clear"),
    step(
      "MailTask",
      "demandPayment",
      "Demand payment",
      mail("recourse@other.example", `Claim ${fill("claimId")}`, `Please pay ${fill("demand")} EUR.`),
    ),
    step("EventBasedGateway", "whatComes", "What comes first?"),
    step("CatchMessageEvent", "paymentReceived", "Payment received", { messageref: "payment" }),
    step("EndNoneEvent", "recovered", "Recovered"),
    step("CatchTimerEvent", "thirtyDays", "30 days", { timeduration: "P30D" }, { at: [3, 1] }),
    step("UserTask", "sue", "Prepare lawsuit", assignedTo("f.nilsen"), { at: [4, 1] }),
    step("EndNoneEvent", "atCourt", "At court", {}, { at: [5, 1] }),
  ],
  flows: [
    flow("liabilityClear", "demandPayment"),
    flow("demandPayment", "whatComes"),
    flow("whatComes", "paymentReceived"),
    flow("paymentReceived", "recovered"),
    flow("whatComes", "thirtyDays"),
    flow("thirtyDays", "sue"),
    flow("sue", "atCourt"),
  ],
};

/**
 * With a single approver, decision holds the chosen label itself, so the condition compares text
 * instead of a count as in the payout. Anything but 'Approve' takes the default flow and returns
 * the invoice, without booked ever being set.
 */
const invoiceApproval: Sketch = {
  key: "nw-invoice-approval",
  name: "Invoice approval",
  properties: {
    category: "Finance",
    documentation: "One person approves or rejects an invoice.",
    ...dataObjects({ invoiceNumber: "55102", total: 214.2 }),
  },
  steps: [
    step("StartNoneEvent", "invoiceIn", "Invoice in"),
    step("UserTask", "approve", "Approve invoice", {
      ...assignedTo("", ["finance"]),
      ...outcomes("decision", "Approve", "Reject"),
    }),
    step("ExclusiveGateway", "isApproved", "Approved?"),
    step("ScriptTask", "book", "Book invoice", script('execution.setVariable("booked", true);')),
    step("EndNoneEvent", "invoiceBooked", "Booked"),
    step("EndNoneEvent", "invoiceReturned", "Returned", {}, { at: [3, 1] }),
  ],
  flows: [
    flow("invoiceIn", "approve"),
    flow("approve", "isApproved"),
    flow("isApproved", "book", "yes", "decision == 'Approve'"),
    otherwise("isApproved", "invoiceReturned", "no"),
    flow("book", "invoiceBooked"),
  ],
};

/**
 * The transfer must stay in this list, as the payout here and the glass damage among the claims
 * call it by key.
 */
export const financeModels = [payout, transfer, recourse, invoiceApproval];
