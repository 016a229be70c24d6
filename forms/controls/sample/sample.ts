/** Shows each family of controls on an item manager of its own. The settings are kept in the address. */
import "../define.ts";
import { themeNames } from "#forms/themes";
import { descendantControls } from "../core/index.ts";
import { createSampleForm, type SampleForm } from "./sample-form.ts";
import { sampleForms } from "./sample-forms.ts";

const locales = "en cs da de es fi fr it ja ko nb nl pl pt sv tr".split(" ");
/** The forms of a page share it. */
const commonConfig = { masking: { autoMaskTimeoutSeconds: 10 } };

const main = document.querySelector("main") as HTMLElement;
const settings = document.querySelector("form") as HTMLFormElement;
const query = new URLSearchParams(location.search);

/**
 * The keys must be the names of the selects in the page's form. `state` gets no options here and
 * keeps those that the page has.
 */
const choices = { family: Object.keys(sampleForms), theme: themeNames, locale: locales, state: [] };
for (const [name, values] of Object.entries(choices)) {
  const select = settings.elements.namedItem(name) as HTMLSelectElement;
  select.append(...values.map((value) => new Option(value)));
  // A value in the address that matches no option leaves the select without a choice. `FormData`
  // then omits it, and without a family all forms show.
  select.value = query.get(name) ?? select.value;
}
settings.addEventListener("change", () => void showForms());
// Has to come after the constants above, which `showForms` reads.
await showForms();

async function showForms(): Promise<void> {
  const entries = [...new FormData(settings)].map(([name, value]) => [name, String(value)]);
  const chosen: Record<string, string> = Object.fromEntries(entries);
  // Replaces the entry, so that trying out settings doesn't fill the browser's history.
  history.replaceState(null, "", `?${new URLSearchParams(chosen)}`);
  document.documentElement.style.colorScheme = chosen.theme === "YELQDark" ? "dark" : "light";
  const forms = Object.entries(sampleForms).filter(([title]) => !chosen.family || title === chosen.family);
  main.replaceChildren();
  main.ariaBusy = "true";
  await Promise.all(forms.map(([title, form]) => showForm(title, form, chosen)));
  main.ariaBusy = "false";
}

async function showForm(
  title: string,
  form: SampleForm,
  { theme, locale, state }: Record<string, string>,
): Promise<void> {
  // Added before the first `await`, so the sections keep the order of `sampleForms` though the
  // forms load side by side.
  const section = main.appendChild(document.createElement("section"));
  // Replaces whole top-level values: in the pickers' form "teal" takes the place of the
  // background, while `font` and `border` stay.
  const data = { ...form.data, ...(state === "invalid" && form.invalidData) };
  const { root, host } = await createSampleForm(
    { ...form, data, commonConfig, dataSource: title },
    { theme, locale },
  );
  // Overrides the "false" that `createSampleForm` has set for both. `dataset` turns the booleans
  // into text.
  Object.assign(root.dataset, { readOnly: state === "read-only", disabled: state === "disabled" });

  const [details, output] = [document.createElement("details"), document.createElement("pre")];
  const showData = () => {
    output.textContent = JSON.stringify(host.getData(), null, 2);
  };
  details.append(Object.assign(document.createElement("summary"), { textContent: "Stored values" }), output);
  details.addEventListener("toggle", showData);
  host.itemManager.unsavedChangesCallback = showData;
  section.append(Object.assign(document.createElement("h2"), { textContent: title }), root, details);
  // The root is in the page by now, without which a rich-text control would make no editor.
  // Validation waits until the controls have loaded.
  await Promise.all([...descendantControls(root)].map((control) => control.loaded));
  if (state === "invalid") await host.validate();
}
