/** The smallest host: it configures a designer, validates for it, and counts the changes that it would store. */
import "../define.ts";
import { createFormsValidator } from "#forms/definition";
import { themeNames } from "#forms/themes";
import { sampleForm } from "./sample-form.ts";

const languages = "en cs da de es fi fr it ja ko nb nl pl pt sv tr".split(" ");

const output = document.querySelector("output") as HTMLElement;
const language = document.querySelector("#language") as HTMLSelectElement;
const designer = document.createElement("kzrd-designer");
let changeCount = 0;

designer.dataset.theme = "YELQLight";
// Data that is left out is validated as an empty object, so required properties are still checked.
designer.externalValidator = (_id, schema, _locale, { data = {}, metadata }, additionalSchemas) =>
  createFormsValidator(schema, additionalSchemas).validate(data, { metadata });
// The listeners are added before the element enters the page, so they are in place for an event
// that it sends while it connects.
designer.addEventListener("kzrd-set-configuration", () =>
  designer.setConfiguration({ designer: { supportedThemes: [...themeNames] } }),
);
designer.addEventListener("kzrd-form-data-changed", () => showChangeCount(changeCount + 1));
document.querySelector("main")?.append(designer);

language.append(...languages.map((code) => new Option(code)));
language.addEventListener("change", () => designer.setLocales({ currentLocale: language.value }));
// The count goes back to zero after the reset has finished, which also drops the changes that were
// counted while it ran.
document.querySelector("#reset")?.addEventListener("click", async () => {
  await designer.resetForm(sampleForm);
  showChangeCount(0);
});

await designer.setLocales({ supportedLocales: ["en", "de", "fr"] });
await designer.loadExistingForm(sampleForm);

/**
 * Keeps the counter and the shown text in step, so change the count through this function.
 */
function showChangeCount(count: number): void {
  changeCount = count;
  output.textContent = count === 0 ? "No changes" : `Changes: ${count}`;
}
