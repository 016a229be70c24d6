import { expect, test } from "vitest";
import { type JsonRecord, readList, readRecord, storedValue } from "#base/json";
import {
  dialog,
  find,
  mountModelerForEachTest,
  ofProcess,
  ofShape,
  open,
  openPopup,
  press,
  select,
  shape,
} from "./testing/modeler-page.ts";

mountModelerForEachTest();

interface Case {
  /** The stencil of the shape that has the property. The process has it if there is none. */
  readonly stencil?: string;
  readonly property: string;
  /** The member that holds the list. Without it, the value is the list itself. */
  readonly member?: string;
  readonly isReorderable?: boolean;
  readonly add?: string;
  readonly row: (name: string) => JsonRecord;
}

const json = (prefix: string) => (name: string) => ({
  [`${prefix}id`]: name,
  [`${prefix}name`]: name,
  [`${prefix}type`]: "json",
  [`${prefix}value`]: { [name]: 1 },
});
const named = (name: string) => ({ id: name, name });
const listener = (name: string) => ({ event: "start", className: name });
const parameter = (name: string) => ({ source: name, target: name });
const payload = (name: string) => ({ variableName: name, eventName: name, eventType: "string" });

const cases: readonly Case[] = [
  { property: "signaldefinitions", row: named },
  { property: "messagedefinitions", row: named },
  { property: "escalationdefinitions", row: named },
  { property: "dataproperties", member: "items", isReorderable: true, row: json("dataproperty_") },
  {
    stencil: "UserTask",
    property: "formproperties",
    member: "formProperties",
    isReorderable: true,
    row: json(""),
  },
  {
    stencil: "ServiceTask",
    property: "fields",
    member: "fields",
    isReorderable: true,
    row: (name) => ({ name, stringValue: `${name}\n${name}` }),
  },
  {
    stencil: "UserTask",
    property: "tasklisteners",
    member: "taskListeners",
    isReorderable: true,
    row: (name) => ({ event: "create", className: name }),
  },
  { property: "executionlisteners", member: "executionListeners", isReorderable: true, row: listener },
  { property: "eventlisteners", member: "eventListeners", isReorderable: true, row: listener },
  {
    stencil: "agentTask",
    property: "agentinputmapping",
    member: "inputParameters",
    row: (name) => ({ name, value: name }),
  },
  {
    stencil: "CallActivity",
    property: "inparameters",
    member: "inParameters",
    isReorderable: true,
    row: parameter,
  },
  {
    stencil: "CallActivity",
    property: "outparameters",
    member: "outParameters",
    isReorderable: true,
    row: parameter,
  },
  {
    stencil: "ServiceTask",
    property: "variableaggregations",
    member: "aggregations",
    isReorderable: true,
    row: (name) => ({ target: name, delegateExpression: name }),
  },
  {
    stencil: "ServiceTask",
    property: "exceptions",
    member: "exceptions",
    isReorderable: true,
    row: (name) => ({ code: name, class: name }),
  },
  { stencil: "SendEventTask", property: "eventinparameters", member: "inParameters", row: payload },
  {
    stencil: "StartEventRegistryEvent",
    property: "eventoutparameters",
    member: "outParameters",
    row: payload,
  },
  {
    stencil: "StartEventRegistryEvent",
    property: "eventcorrelationparameters",
    member: "correlationParameters",
    row: (name) => ({ name, type: "string", value: name }),
  },
  {
    stencil: "SignatureTask",
    property: "signaturesigners",
    member: "signers",
    add: "Add recipient",
    row: (name) => ({ email: name, password: name }),
  },
  {
    stencil: "UserTask",
    property: "assignment",
    isReorderable: true,
    row: (name) => ({ assignee: name, candidateUsers: "", candidateGroups: "" }),
  },
];

const rows = () => [...(find("dialog tbody")?.children ?? [])] as HTMLElement[];

/** What the form of the selected row shows, or the row itself, without its number, where it is edited in the table. */
function shownRow(): string {
  const area =
    find("dialog .list-editor-details, dialog .signers-form") ?? find("dialog tbody [aria-selected=true]");
  const fields = [...(area?.querySelectorAll<HTMLInputElement>("input, textarea, select") ?? [])];
  return [
    area?.textContent?.replace(/^\d+/, ""),
    ...fields.map(({ type, value, ariaInvalid }) => [type, value, ariaInvalid]),
  ].join("\n");
}

/** Leaves its traces in every field, without a change. */
function visitFields(): void {
  for (const field of find(
    "dialog .list-editor-details, dialog .signers-form",
  )?.querySelectorAll<HTMLElement>("input, textarea, [aria-label='Show password']") ?? []) {
    field.focus();
    if (field instanceof HTMLButtonElement) field.click();
    field.blur();
  }
}

test.for(cases)(
  "$property: removing, moving or adding a row never changes another one",
  { timeout: 60_000 },
  async ({ stencil, property, member, isReorderable, add = "Add", row }) => {
    const stored = ["a", "b", "c"].map(row);
    const isLoop = property === "assignment";
    const value = isLoop ? { assignment: {} } : member ? { [member]: stored } : stored;
    const loop = isLoop && {
      multiinstance_type: "Parallel",
      multiinstance_collection: JSON.stringify(stored),
    };
    const others = { ...loop, signatureoperation: "sendforsignature" };

    /** @returns the rows that are stored after `edit` and "Save" */
    const afterEdit = async (edit: () => Promise<unknown>) => {
      const properties = { ...others, [property]: value };
      await open(stencil ? { childShapes: [shape("subject", stencil, 100, properties)] } : { properties });
      if (stencil) await select("subject");
      await openPopup(property);
      await expect.poll(() => rows().length).toBe(3);
      rows()[0]?.focus();
      await edit();
      const isWizard = dialog.getByRole("button", { name: "Next" }).elements().length > 0;
      if (isWizard) await press("Next");
      await press("Save");
      const id = isLoop ? "multiinstance_collection" : property;
      const saved = storedValue(stencil ? ofShape("subject")[id] : ofProcess(id));
      return readList(member ? readRecord(saved)[member] : saved);
    };

    const selectRow = async (index: number) => {
      rows()[index]?.focus();
      await expect.poll(() => rows()[index]?.ariaSelected).toBe("true");
      return shownRow();
    };
    /** Each signer has its own button. */
    const remove = () =>
      rows()[0]?.querySelector("[aria-label=Remove]")
        ? rows()
            .find((row) => row.ariaSelected === "true")
            ?.querySelector<HTMLElement>("[aria-label=Remove]")
            ?.click()
        : press("Remove");

    const removed = await afterEdit(async () => {
      const next = await selectRow(1);
      expect(await selectRow(0)).not.toBe(next);
      visitFields();
      await remove();
      await expect.poll(shownRow).toBe(next);
    });
    expect(removed).toMatchObject(stored.slice(1));

    const added = await afterEdit(async () => {
      const first = await selectRow(0);
      await press(add);
      visitFields();
      expect(await selectRow(0)).toBe(first);
      await selectRow(3);
      await remove();
    });
    expect(added).toMatchObject(stored);

    if (isReorderable) {
      const moved = await afterEdit(() => press("Move down"));
      expect(moved).toMatchObject([1, 0, 2].map((index) => stored[index]));
    }
  },
);
