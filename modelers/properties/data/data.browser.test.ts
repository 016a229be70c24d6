import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { writeDigits } from "#base/number";
import {
  changeProcess,
  choose,
  control,
  dialog,
  fill,
  modeler,
  mountModelerForEachTest,
  ofProcess,
  open,
  openPopup,
  press,
  selectRow,
} from "../testing/modeler-page.ts";
import { testPopups } from "../testing/popup-table.ts";

mountModelerForEachTest();

const data = (name: string, type: string, value: unknown, more = {}) => ({
  dataproperty_id: `id-${name}`,
  dataproperty_name: name,
  dataproperty_type: type,
  dataproperty_value: value,
  ...more,
});
const rate = data("rate", "bigDecimal", "", { dataproperty_id: "new_data_object_1", note: "kept" });
const form = data("claims$payout", "json", { amount: 0 }, { property_type: "form" });

testPopups([
  {
    property: "dataproperties",
    stored: { items: [rate, form] },
    summary: "2 data objects",
    shows: ["decimal", '""', '{"amount":0}'],
    async edit() {
      await press("Add");
      await fill("Name", "limit");
      await choose("Type", "currency");
      await choose("Currency", "EUR");
      await fill("Amount", writeDigits("1250.5"));
      await control("switch", "Encrypted").click();
      await press("Move up");
    },
    edited: {
      items: [
        rate,
        data(
          "limit",
          "currency",
          { type: "EUR", amount: "1250.5" },
          {
            dataproperty_id: "new_data_object_2",
            dataproperty_istransient: false,
            dataproperty_encryptData: true,
            readable: true,
            writable: true,
          },
        ),
        form,
      ],
    },
  },
  {
    stencil: "UserTask",
    property: "formproperties",
    stored: { formProperties: [{ id: "size", type: "enum", enumValues: [{ value: "small" }] }] },
    summary: "1 form property",
    shows: ["size", "enum"],
    async edit() {
      await selectRow("size");
      await dialog.getByRole("button", { name: "Add" }).last().click();
      await fill("Value id", "large");
    },
    edited: {
      formProperties: [
        {
          id: "size",
          type: "enum",
          enumValues: [
            { value: "small", id: "small", name: "small" },
            { id: "large", name: "" },
          ],
        },
      ],
    },
  },
]);

test("the first invalid data object blocks adding and saving, and is selected", async () => {
  const stored = { items: [rate, data(" ", "string", ""), data("limit", "currency", "")] };
  await open({ properties: { dataproperties: stored } });
  await openPopup("dataproperties");
  await press("Add");
  await expect.element(dialog.getByText("The name is required.")).toBeVisible();
  await fill("Name", "region");
  await press("Save");
  await expect.element(dialog.getByText("Choose a currency.")).toBeVisible();
  await expect.element(control("textbox", "Name")).toHaveValue("limit");
  expect([dialog.getByRole("row").all().length, ofProcess("dataproperties")]).toEqual([4, stored]);
});

test("a data object that a form has added meanwhile stays, and so does what was edited", async () => {
  await open({ properties: { dataproperties: { items: [rate, data("limit", "int", "1")] } } });
  await openPopup("dataproperties");
  await selectRow("limit");
  await fill("Default value", writeDigits("2000"));
  changeProcess("dataproperties", { items: [data("limit", "int", "1"), form] });
  await press("Save");
  expect(ofProcess("dataproperties")).toMatchObject({
    items: [{ dataproperty_name: "limit", dataproperty_value: "2000" }, form],
  });
});

test("a JSON value that is stored as an object stays one, and a text stays a text", async () => {
  const stored = { items: [data("limits", "json", { a: 1 }), data("texts", "json", '{"a":1}')] };
  await open({ properties: { dataproperties: stored } });
  await openPopup("dataproperties");
  for (const name of ["limits", "texts"]) {
    await selectRow(name);
    await control("textbox", "Default value").click();
    await userEvent.keyboard('{ControlOrMeta>}a{/ControlOrMeta}{ArrowRight}{Backspace}, "b": 2}');
  }
  await press("Save");
  expect(ofProcess("dataproperties")).toMatchObject({
    items: [{ dataproperty_value: { a: 1, b: 2 } }, { dataproperty_value: '{"a":1, "b": 2}' }],
  });
});

test.for(["true", "false"])(
  "a form's data object can't be changed or removed (vscode=%s)",
  async (vscode) => {
    modeler.setAttribute("vscode", vscode);
    const heard = vi.fn();
    modeler.shadowRoot?.addEventListener("wfModelerErrorDialog", heard);
    await open({ properties: { dataproperties: { items: [form] } } });
    await openPopup("dataproperties");
    await selectRow("claims$payout");
    vi.useFakeTimers({ toFake: ["setTimeout"] });
    onTestFinished(() => void vi.useRealTimers());
    await press("Remove");
    await expect.element(control("textbox", "Name")).toBeDisabled();
    const banners = dialog.getByText("Remove the form from its user tasks").all();
    expect([heard.mock.calls.length, banners.length]).toEqual(vscode === "true" ? [1, 0] : [0, 1]);
    vi.runAllTimers();
    await expect.element(dialog.getByText("Remove the form from its user tasks")).not.toBeInTheDocument();
  },
);
