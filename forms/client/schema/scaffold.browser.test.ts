/*
 * Takes one form from schema to entered data in a real browser. The client creates it and reads it
 * back, the runtime definition is generated from that result and mounted, and user actions then
 * change the data that the host reports.
 */
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { ROW_ID } from "#forms/protocol";
import { mountForm } from "../../controls/testing/mount-form.ts";
import { FormClient } from "../form-client.ts";
import { definitionOf, grid, newForm, text } from "../testing/schemas.ts";
import { generateUIRuntimeDef } from "./scaffold.ts";

test("a new form can be filled in: the controls understand what the conversion gives them", async () => {
  const colors = ["red", "green"];
  const properties = {
    name: text({ title: "Name", maxLength: 3 }),
    balance: { type: "integer", title: "Balance" },
    color: text({ title: "Color", enum: colors }),
    tags: {
      type: "array",
      title: "Tags",
      items: text({ enum: colors }),
      qvFormat: { presentationType: "multiselect" },
    },
    day: text({ title: "Day", qvFormat: { dataType: "date" } }),
    urgent: { type: "boolean", title: "Urgent" },
    items: { ...grid("row"), title: "Items" },
  };
  // Its id is the one given to `grid`, so the rows of `items` have the single column `part`.
  const additionalSchemas = [{ $id: "row", properties: { part: text({ title: "Part" }) } }];
  const client = new FormClient();
  const localReference = await client.createForm(
    newForm("scaffold", definitionOf(properties, { additionalSchemas })),
  );
  const { data: form } = await client.getForm({ localReference });
  const { host } = await mountForm({
    ...form.content,
    data: { items: ["Door", "Lamp"].map((part) => ({ [ROW_ID]: part, part })) },
    controls: [],
    // The mounted form starts without controls; the generated definition supplies them here.
    prepare(root) {
      root.config = generateUIRuntimeDef(form);
    },
  });

  await page.getByRole("textbox", { name: "Name" }).fill("Ann");
  // A negative number gets through only because `createControl` drops the catalogue's limits.
  await page.getByLabelText("Balance").fill("-5");
  await page.getByRole("combobox", { name: "Color" }).click();
  await page.getByRole("option", { name: "green" }).click();
  await page.getByRole("checkbox", { name: "Urgent" }).click();
  // The first button belongs to the row "Door", so "Lamp" is what remains.
  await page.getByRole("button", { name: "Delete" }).first().click();
  await userEvent.tab();
  // Matches a subset, so row ids and the untouched `tags` and `day` don't matter.
  await expect
    .poll(() => host.getData())
    .toMatchObject({ name: "Ann", balance: -5, color: "green", urgent: true, items: [{ part: "Lamp" }] });
});
