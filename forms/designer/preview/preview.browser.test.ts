import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { Qz5SingletonDateLocalizationHelper } from "#forms/controls";
import type { FormsDesigner } from "../index.ts";
import { buildForm, modelSchemaId } from "../testing/forms.ts";
import { findAllDeep, findDeep, mountDesigner, settle } from "../testing/mount-designer.ts";

const field = (id: string) => ({
  id,
  runtime: { propertyPath: id, schemaId: modelSchemaId, label: { text: id } },
});
const form = buildForm([field("code"), field("secret")], {
  schema: {
    $id: modelSchemaId,
    type: "object",
    properties: {
      code: { type: "string", default: "A1", pattern: "^A" },
      secret: { type: "string", default: "hidden", qvFormat: { masked: true } },
    },
  },
});

async function openPreview(designer: FormsDesigner) {
  await designer.context.commands.run("preview");
  await settle();
  const dialog = findDeep<HTMLDialogElement>(designer, "dialog");
  const getButton = (name: string) =>
    findAllDeep(dialog, "button").find((button) => (button.ariaLabel ?? button.textContent) === name);
  return {
    dialog,
    getButton,
    press: (name: string) => getButton(name)?.click(),
    input: (id: string) => findDeep<HTMLInputElement>(findDeep(dialog, `#${id}`), "input"),
    texts: (selector: string) =>
      findAllDeep(dialog, selector)
        .map(({ textContent }) => textContent.trim())
        .join(),
  };
}

test("a rich-text control has the enabled plugins on the canvas and in the preview, where Escape closes only its popup", async () => {
  const runtime = { propertyPath: "report", rtf: { enabledPlugins: ["lists"] } };
  const { designer, context } = await mountDesigner(
    buildForm([{ id: "report", type: "richtext-editor", cell: [1, 1, 2, 4], runtime }]),
  );
  const titles = (root: Element) => findAllDeep(root, ".toolbar-button").map(({ title }) => title);
  // On a busy machine, the editor's code takes long to load.
  await vi.dynamicImportSettled();
  await expect.poll(() => titles(designer)).toEqual(["Bullet List", "Numbered List"]);
  await context.itemManagerHelper.change("runtime.rtf.enabledPlugins", ["link"], "report");
  await vi.dynamicImportSettled();
  await expect.poll(() => titles(designer)).toEqual(["Insert Link"]);

  const { dialog, press } = await openPreview(designer);
  await expect.poll(() => titles(dialog)).toEqual(["Insert Link"]);
  press("Insert Link");
  expect(findDeep(dialog, ".popup")).toBeVisible();
  await userEvent.keyboard("{Escape}");
  expect([findDeep(dialog, ".popup").checkVisibility(), dialog.open]).toEqual([false, true]);
});

test("shows the current design at each opening, checks values, and changes nothing", async () => {
  const { designer, context, changes } = await mountDesigner(form);
  const first = await openPreview(designer);
  expect([first.input("code").value, first.input("secret").value]).toEqual(["A1", ""]);
  await userEvent.fill(first.input("code"), "B2");
  await userEvent.keyboard("{Tab}");
  await expect.poll(() => first.input("code").ariaInvalid).toBe("true");
  first.press("Close");
  expect([changes.length, context.itemManagerHelper.canUndo]).toEqual([0, false]);

  await context.itemManagerHelper.change("runtime.label.text", "Claim code", "code");
  const second = await openPreview(designer);
  expect(second.texts("label")).toContain("Claim code");
  expect(second.input("code").value).toBe("A1");
});

test("offers what the configuration lists, and starts with the first of each list", async () => {
  const previewToolbar = { resolution: ["tablet", "mobile"], visualState: ["disabled", "editable"] };
  const previewWindow = { uiPreview: { previewToolbar }, schema: { schemaToolbar: ["model", "merged"] } };
  const { designer } = await mountDesigner(form, { configuration: { designer: { previewWindow } } });
  const { dialog, getButton, press, input, texts } = await openPreview(designer);
  const root = findDeep(dialog, "qz5mc-form-control");
  expect([root.offsetWidth, root.offsetHeight, input("code").disabled]).toEqual([1180, 820, true]);
  for (const name of ["Phone", "Editable", "Schema"]) press(name);
  expect([root.offsetWidth, root.offsetHeight, input("code").disabled]).toEqual([390, 844, false]);
  expect(getButton("Model schema only")?.ariaPressed).toBe("true");
  expect(getButton("Form-level schema only")).toBeUndefined();
  expect(texts("pre")).toContain('"pattern": "^A"');
});

test("hides a masked value, and shows it in clear mode", async () => {
  const { input, press } = await openPreview((await mountDesigner(form)).designer);
  await userEvent.fill(input("secret"), "4711");
  await userEvent.keyboard("{Tab}");
  await expect.poll(() => input("secret").value).toMatch(/^•+$/);
  press("Show masked values");
  await expect.poll(() => input("secret").value).toBe("4711");
});

test("lists the host's dictionary, and has the form's locale in the user's region without giving it to the page", async () => {
  const regions = vi.spyOn(navigator, "languages", "get").mockReturnValue(["en-GB", "de-CH"]);
  onTestFinished(() => regions.mockRestore());
  const schema = {
    $id: modelSchemaId,
    properties: {
      sum: { type: "string", default: "1250000.50", qvFormat: { dataType: "decimal" } },
      day: { type: "string", default: "2031-04-25", qvFormat: { dataType: "date" } },
      cause: { type: "string" },
    },
    qvExternalReferences: [{ propertyPath: "cause", target: { dictionaryId: "causes" } }],
  };
  const day = { id: "day", type: "datetime", runtime: { ...field("day").runtime, dataType: "date" } };
  const sum = { id: "sum", type: "text-box", runtime: { ...field("sum").runtime, dataType: "decimal" } };
  const page = new Qz5SingletonDateLocalizationHelper();
  page.systemConfig = { currentLocale: "en-GB" };
  const { designer } = await mountDesigner(
    buildForm([day, sum, { ...field("cause"), type: "select-box" }], { schema }, { currentLocale: "de" }),
    { getPreviewOptions: ({ locale }) => [{ value: "hail", text: `Hail in ${locale}` }] },
  );
  const { input, texts } = await openPreview(designer);
  await expect.poll(() => input("day").value).toMatch(/^25\.0?4\.2031$/);
  expect(input("sum").value).toBe("1'250'000.50");
  await userEvent.click(input("cause"));
  await expect.poll(() => texts('[role="option"]')).toContain("Hail in de");
  expect(page.locale).toBe("en-GB");
});
