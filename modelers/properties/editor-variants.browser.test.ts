import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { flow, model, node } from "#diagram/testing";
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

/** A plan model with the subject, which is selected if its stencil is given, and a human task in a stage. */
async function openCase(stencil?: string, properties?: Record<string, unknown>): Promise<void> {
  const review = shape("other", "UserTask", 20, { name: "Review" });
  const stage = node("Stage", "stage", [300, 20, 200, 200], { childShapes: [review] });
  const childShapes = [shape("subject", stencil ?? "Task", 100, properties), stage];
  await open({ childShapes: [node("CasePlanModel", "plan", [40, 40, 600, 300], { childShapes })] });
  if (stencil) await select("subject");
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
    stencil: "Task",
    property: "planitemlifecyclelisteners",
    others: { planitemlifecyclelisteners: { executionListeners: [{ event: "end", className: "Audit" }] } },
    summary: "1 execution listener",
    edit: add,
    lacks: ["Source state"],
    saved: {
      executionListeners: [
        expect.objectContaining({ className: "Audit" }),
        expect.objectContaining({ event: "start" }),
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
    // The outcomes are in reach at once, and saving without an edit assigns the task.
    edit: () => expect.element(dialog.getByRole("button", { name: "Add", exact: true })).toBeVisible(),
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
    property: "filefromurl",
    others: { signatureoperation: "createdocument" },
    summary: "Not configured",
    edit: () => fill("Document URL", "https://files.test/a.pdf"),
    lacks: ["Events callback URL", "External id"],
    saved: "https://files.test/a.pdf",
  },
  {
    stencil: "EventListener",
    property: "eventoutparameters",
    summary: "No parameters",
    edit: inTurn(
      add,
      () => fill("Variable name", "total"),
      () => fill("Event name", "sum"),
    ),
    lacks: ["Event nameVariable name", "sumtotal"],
    saved: { outParameters: [{ eventName: "sum", eventType: "string", variableName: "total" }] },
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
    await openCase(stencil, others);
    await openPopup(property);
    expect(field(property, "button").textContent).toBe(summary);
    await edit();
    expect(lacks.filter((text) => find("dialog")?.textContent.includes(text))).toEqual([]);
    await press("Save");
    expect(stencil ? ofShape("subject")[property] : ofProcess(property)).toEqual(saved);
  },
);

test("a content task offers the operations of its variant, and a choice empties what it doesn't use", async () => {
  await openCase("CMSContentTask", { category: "file", operation: "CREATE", filename: "a.pdf" });
  const operation = field("operation", "select") as HTMLSelectElement;
  expect(Array.from(operation.options, ({ value }) => value)).toEqual(["GET", "UPDATE", "CREATE", "DELETE"]);
  expect(ofShape("subject").filename).toBe("a.pdf");
  await userEvent.selectOptions(operation, "GET");
  expect(ofShape("subject")).toMatchObject({ operation: "GET", filename: "" });
  await userEvent.selectOptions(field("category", "select"), "folder");
  expect(shownProperties().slice(2, 6)).toEqual([
    "category",
    "operation",
    "folderid",
    "responsevariablename",
  ]);
});

test("a signature task shows the fields of its operation and the common ones", async () => {
  await openCase("SignatureTask", { signatureoperation: "deletedocument" });
  expect(shownProperties().join(" ")).toBe(
    "overrideid name signatureoperation documentid forcedelete responsevariablename authenticationdetails " +
      "asynchronousdefinition exclusivedefinition executionlisteners isforcompensation skipexpression " +
      "multiinstance_type multiinstance_cardinality multiinstance_collection multiinstance_variable multiinstance_condition",
  );
});

test("a due date offers the results of the tasks that the task's entry criteria wait for", async () => {
  const behindCriterion = (id: string, stencil: string, x: number, properties = {}) => [
    { ...shape(id, stencil, x, properties), outgoing: [{ resourceId: `${id}-entry` }] },
    node("EntryCriterion", `${id}-entry`, [x - 8, 129, 16, 22], { dockers: [{ x: 0, y: 40 }] }),
  ];
  await open(
    model(
      shape("first", "HttpTask", 20, { name: "First", responsevariablename: "sent" }),
      ...behindCriterion("second", "HttpTask", 170, { name: "Second", responsevariablename: "paid" }),
      ...behindCriterion("subject", "UserTask", 320),
      shape("unrelated", "HttpTask", 470, { responsevariablename: "other" }),
      flow("first", "second-entry", { stencil: "Association" }),
      flow("second", "subject-entry", { stencil: "Association" }),
    ),
  );
  await select("subject");
  await openPopup("duedatedefinition");
  await control("radio", "Based on a field").click();
  const { options } = control("combobox", "Field of an earlier step").element() as HTMLSelectElement;
  expect(Array.from(options, ({ value }) => value).filter(Boolean)).toEqual(["sent", "paid"]);
});

const shownProperties = () =>
  Array.from(
    find("#propertySection")?.querySelectorAll<HTMLElement>("[data-property]") ?? [],
    ({ dataset }) => dataset.property,
  );
