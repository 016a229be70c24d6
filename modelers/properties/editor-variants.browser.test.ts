import { expect, test } from "vitest";
import { defineCaseModeler } from "#modelers/case";
import {
  choose,
  control,
  dialog,
  field,
  fill,
  find,
  mountModelerForEachTest,
  ofProcess,
  ofShape,
  open,
  openPopup,
  openTab,
  press,
  select,
  shape,
} from "./testing/modeler-page.ts";

await defineCaseModeler();
mountModelerForEachTest("case-modeler");

interface Case {
  /** The model itself has the property if there is none. */
  readonly stencil?: string;
  readonly property: string;
  readonly others?: Record<string, unknown>;
  /** The panel's text while there is no value. */
  readonly summary: string;
  edit(): Promise<unknown>;
  /** Texts of the workflow's popup that this one doesn't show after `edit`. */
  readonly lacks: readonly string[];
  readonly saved: unknown;
}

const inTurn =
  (...steps: (() => Promise<unknown>)[]) =>
  async () => {
    for (const step of steps) await step();
  };
const add = () => press("Add");

test.for<Case>([
  {
    property: "dataproperties",
    summary: "No data objects",
    edit: inTurn(add, () => choose("Type", "int")),
    lacks: ["currency", "of the process"],
    saved: {
      items: [
        {
          dataproperty_id: "new_data_object_1",
          dataproperty_name: "",
          dataproperty_type: "int",
          dataproperty_istransient: false,
          dataproperty_encryptData: false,
          readable: true,
          writable: true,
        },
      ],
    },
  },
  {
    stencil: "UserTask",
    property: "planitemlifecyclelisteners",
    summary: "Add",
    edit: inTurn(
      add,
      () => choose("Target state", "completed"),
      () => press("Configure"),
      () => press("Script"),
      () => fill("Script", "log()"),
    ),
    lacks: [],
    saved: {
      planItemLifecycleListeners: [
        expect.objectContaining({
          sourceState: "available",
          targetState: "completed",
          className: "org.case.scripting.secure.listener.CaseSecureJavascriptExecutionListener",
        }),
      ],
    },
  },
  {
    property: "eventlisteners",
    summary: "No event listeners",
    edit: inTurn(
      add,
      () => dialog.getByText("Rethrow the event").click(),
      () => choose("Rethrow as", "error"),
    ),
    lacks: ["Expression"],
    saved: { eventListeners: [expect.objectContaining({ rethrowEvent: true, rethrowType: "error" })] },
  },
  {
    stencil: "UserTask",
    property: "assignment",
    summary: "Add",
    // The outcomes are in reach at once, and the only "Add" is theirs.
    edit: inTurn(add, () => fill("New outcome", "done")),
    lacks: ["Process initiator", "Add rows"],
    saved: {
      assignment: {
        assignee: "",
        candidateUsers: [{ value: "" }],
        candidateGroups: [{ value: "" }],
        type: "static",
        initiatorCanCompleteTask: false,
      },
    },
  },
  {
    stencil: "UserTask",
    property: "tasknature",
    summary: "No task nature",
    edit: inTurn(
      () => choose("Delivery type", "Single Instance"),
      () => control("radio", "Review").click(),
    ),
    lacks: ["Share comments"],
    saved: { deliveryType: "Single Instance", linkedTask: ["other"] },
  },
  {
    stencil: "HttpTask",
    property: "authenticationdetails",
    summary: "Add",
    edit: inTurn(
      () => control("radio", "Connection").click(),
      () => fill("Connection name", "crm"),
    ),
    lacks: ["Connection type"],
    saved: { connectionName: "crm", useConnectionAuthToken: true, useCurrentAuthToken: false },
  },
  {
    stencil: "SignatureTask",
    property: "signaturesigners",
    others: { signatureoperation: "sendforsignature" },
    summary: "Not configured",
    edit: inTurn(
      () => press("Add recipient"),
      () => openTab("Personalize"),
      // Refused without an address, which leads back to the recipients.
      () => press("Save"),
      () => fill("Email", "a@x"),
    ),
    lacks: ["Signer type", "Signers from", "Next"],
    saved: {
      signers: [
        {
          email: "a@x",
          firstName: "",
          lastName: "",
          redirectUrl: "",
          password: "",
          needsToSign: true,
          approveOnly: false,
          notifyOnly: false,
        },
      ],
    },
  },
])(
  "$property follows the variant for cases",
  { timeout: 60_000 },
  async ({ stencil, property, others, summary, edit, lacks, saved }) => {
    const other = shape("other", "UserTask", 300, { name: "Review" });
    await open({ childShapes: [shape("subject", stencil ?? "Task", 100, others), other] });
    if (stencil) await select("subject");
    await openPopup(property);
    expect(field(property, "button").textContent).toBe(summary);
    await edit();
    expect(lacks.filter((text) => find("dialog")?.textContent.includes(text))).toEqual([]);
    await press("Save");
    expect(stencil ? ofShape("subject")[property] : ofProcess(property)).toEqual(saved);
  },
);

test("a content task offers the operations of its variant", async () => {
  await open({ childShapes: [shape("subject", "CMSContentTask", 100, { operation: "GET" })] });
  await select("subject");
  const { options } = field("operation", "select") as HTMLSelectElement;
  expect(Array.from(options, ({ value }) => value)).toEqual(["GET", "UPDATE", "CREATE", "DELETE"]);
});
