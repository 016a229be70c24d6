import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { UI_RUNTIME } from "#forms/protocol";
import type { RuntimeMessageHelper } from "../core/index.ts";
import { field } from "../sample/sample-form.ts";
import { describeInputContract } from "../testing/input-contract.ts";
import { inside, mountForm, settle, shownError } from "../testing/mount-form.ts";
import type { TextBox } from "./index.ts";
import { textSample } from "./sample.ts";

const text = { schema: { type: "string" }, value: "a < b &amp;", shown: "a < b &amp;" };
describeInputContract("A text box", { ...text, type: "text-box", keys: ["<i>"], changed: "<i>" });
describeInputContract("A text area", {
  ...text,
  type: "text-area",
  keys: ["{ControlOrMeta>}a{/ControlOrMeta}1{Enter}2"],
  changed: "1\n2",
});

async function enter(box: TextBox, keys: string) {
  box.focus();
  await userEvent.keyboard(`{ControlOrMeta>}a{/ControlOrMeta}${keys}{Enter}`);
  await settle();
}

test.each([
  ["de", "decimal", "1.234,50", "1234.50", "1.234,50"],
  ["de", "decimal", "12.50", "12.50", "12,50"],
  ["de", "currency", "3,95 €", "3.95", "3,95"],
  ["en", "integer", "12,5", "12,5", "12,5"],
  ["en", "bigint", "12345678901234567890", "12345678901234567890", "12,345,678,901,234,567,890"],
  ["en", "integer", "twelve", "twelve", "twelve"],
])("in %s the %s %s is stored as %j", async (locale, dataType, typed, stored, shown) => {
  const schema = dataType === "integer" ? { type: dataType } : { type: "string", qvFormat: { dataType } };
  const { control, host } = await mountForm(
    { schema: { properties: { n: schema } }, controls: [field("text-box", "n", "N", { dataType })] },
    { locale },
  );
  await enter(control("n"), typed);
  expect(host.getData().n).toBe(stored);
  await userEvent.tab();
  await settle();
  expect(control("n").input).toHaveValue(shown);
  expect(shownError(control("n")) !== "").toBe(stored === typed && dataType === "integer");
});

test("a number has no groups while it is edited, so that a digit less leaves no other number", async () => {
  const { control, host } = await mountForm(
    {
      schema: { properties: { n: { type: "integer" } } },
      controls: [field("text-box", "n", "N", { dataType: "integer" })],
    },
    { locale: "de" },
  );
  const box = control<TextBox>("n");
  await enter(box, "4862");
  await userEvent.keyboard("{Backspace}{Tab}");
  await settle();
  expect(host.getData().n).toBe(486);
  await enter(box, "4862");
  await userEvent.tab();
  await settle();
  expect(box.input).toHaveValue("4.862");
  box.focus();
  await userEvent.keyboard("{End}0{Tab}");
  await settle();
  expect(box.input).toHaveValue("48.620");
});

test("an amount shows and takes its currency, and a number out of range a message that stays until it is mended", async () => {
  const { control, host } = await mountForm(textSample);
  expect(inside(control("amount"), ".kzr-input-currency-symbol")).toHaveTextContent("$");
  expect(control("amount").input).toHaveValue("1,234.50");
  await enter(control("amount"), "$1,099.50");
  expect(host.getData().amount).toBe("1099.50");
  await enter(control("amount"), "1,100.50 USD");
  expect(host.getData().amount).toBe("1100.50");
  const age = control<TextBox>("age");
  await enter(age, "-1");
  expect(shownError(age)).toBe("Enter a value of at least 0");
  for (const sameValue of ["200", "0200"]) {
    await enter(age, sameValue);
    expect(shownError(age)).toMatch(/^Age .*130/);
  }
  await enter(age, "20");
  expect(shownError(age)).toBe("");
});

test("neither a rebind nor a late answer replaces what was typed, and Ctrl+Z takes it back", async () => {
  const { control, command, delayAnswers, sent } = await mountForm(textSample);
  const name = control<TextBox>("name");
  name.focus();
  await userEvent.keyboard("{ControlOrMeta>}a{/ControlOrMeta}Bo");
  await command({ type: "rebind", propertyPath: "*" });
  expect(name.input).toHaveValue("Bo");
  await userEvent.keyboard("{ControlOrMeta>}z{/ControlOrMeta}{Tab}");
  expect(name.input).toHaveValue("Ada Okafor");
  expect(sent("change")).toEqual([]);

  let release = () => {};
  delayAnswers(() => new Promise<void>((resolve) => (release = resolve)));
  const rebind = command({ type: "rebind", propertyPath: "name" });
  delayAnswers(() => undefined);
  await enter(name, "Cy");
  release();
  await rebind;
  expect(name.input).toHaveValue("Cy");
});

test("a field that a rule disables while it is typed in shows the stored value", async () => {
  const { control, command, host } = await mountForm(textSample);
  control("name").focus();
  await userEvent.keyboard("{End}x");
  await command({ type: "disable", propertyPath: "name" });
  await command({ type: "enable", propertyPath: "name" });
  expect(control("name").input).toHaveValue(String(host.getData().name));
});

test("typing over a masked value starts from an empty field, and the button shows the value for a while", async () => {
  const commonConfig = { masking: { autoMaskTimeoutSeconds: 0.3 } };
  const { control, sent } = await mountForm({ ...textSample, commonConfig });
  const account = control<TextBox>("account");
  account.focus();
  await userEvent.keyboard("{Enter}{Tab}");
  account.focus();
  await userEvent.keyboard("{End}123456{Tab}");
  await expect.poll(() => account.input?.value).toBe("••3456");
  expect(sent("startTypingOverMaskedValue")).toHaveLength(1);
  expect(sent("change").map(({ value }) => value)).toEqual(["123456"]);

  inside(account, ".kzr-unmask").click();
  await settle();
  expect(account.input).toHaveValue("123456");
  await expect.poll(() => account.input?.value).toBe("••3456");
});

test("a host that sends no rebind can answer with the value that it has stored", async () => {
  const { control, root } = await mountForm(textSample);
  const box = control<TextBox>(textSample.controls[0]?.id ?? "");
  const bus = root.qz5SingletonSendMessageHelper as RuntimeMessageHelper;
  const { sendMessageToFormClient } = bus;
  bus.sendMessageToFormClient = async (request) =>
    request.data.event === "change"
      ? { ...request, target: UI_RUNTIME, response: true, data: { action: "", value: "STORED" } }
      : sendMessageToFormClient(request);
  await userEvent.fill(inside(box, "input"), "typed");
  await userEvent.tab();
  await expect.poll(() => box.input?.value).toBe("STORED");
});

test("on paper the whole texts stand in place of fields, which would cut them off", async () => {
  const notes = "Water came through the ceiling.\nThe floor is dry again.";
  const { control } = await mountForm({ ...textSample, data: { name: "Ada", notes } });
  const printed = () => ["name", "notes"].map((id) => control(id).find(".printed-text")?.textContent);
  await expect.poll(() => control("notes").input).toHaveValue(notes);
  window.dispatchEvent(new Event("beforeprint"));
  expect(printed()).toEqual(["Ada", notes]);
  window.dispatchEvent(new Event("afterprint"));
  expect(printed()).toEqual([undefined, undefined]);
});
