/** A host without a forms service: one local draft, to fill in and to edit. It outlasts the page. */
import { FormClient } from "../define.ts";

const element = <Found extends HTMLElement>(selector: string) => document.querySelector(selector) as Found;
const [form, designer, output] = [element("#form"), element("#designer"), element("output")];
const [locale, theme] = [element<HTMLSelectElement>("#locale"), element<HTMLSelectElement>("#theme")];

const client = new FormClient(
  {
    designConfig: { afterAutoSaveCallback: (_, failure) => show(failure ?? "The draft is stored.") },
    runtimeConfig: { uploadAdapter: { upload: async ({ name }) => show(`Received ${name}.`) } },
  },
  { supportedLocales: ["en", "de"] },
);

const identity = { namespace: "sample", name: "leave-request" };
const properties = {
  name: { type: "string", title: "Name", maxLength: 40 },
  start: { type: "string", title: "First day", qvFormat: { dataType: "date" } },
  days: { type: "integer", title: "Days", minimum: 1, maximum: 30, default: 5 },
};
const german = { name: { title: "Name" }, start: { title: "Erster Tag" }, days: { title: "Tage" } };

const localReference =
  (await client.listLocalForms(identity))[0]?.localRef ??
  (await client.createForm({
    ...identity,
    displayName: "Leave request",
    description: "",
    schema: {
      defaultLocale: "en",
      schema: { $id: "leave-request", type: "object", properties, required: ["name"] },
      localizations: { de: { schema: { properties: german } } },
    },
  }));

theme.append(...Object.keys(client.getSupportedThemes()).map((name) => new Option(name)));
theme.addEventListener("change", () =>
  client.setRuntimeTheme({ htmlElementId: form, themeName: theme.value }),
);
locale.addEventListener("change", () =>
  client.setRuntimeLocale({ htmlElementId: form, locale: locale.value }),
);
element("#read").addEventListener("click", async () =>
  show(JSON.stringify(await client.getFormData({ htmlElementId: form, keepMaskedValues: false }))),
);
element("#switch").addEventListener("click", () => setEditing(Boolean(designer.hidden)));
await setEditing(false);

async function setEditing(isEditing: boolean): Promise<void> {
  form.hidden = locale.disabled = theme.disabled = element<HTMLButtonElement>("#read").disabled = isEditing;
  designer.hidden = !isEditing;
  element("#switch").textContent = isEditing ? "Fill in the form" : "Edit the form";
  if (isEditing) return client.editForm({ localReference, htmlElementId: designer });
  await client.disposeDesigner({ htmlElementId: designer });
  await client.renderForm({ localReference, htmlElementId: form, themeName: theme.value });
  if (locale.value !== "en") await client.setRuntimeLocale({ htmlElementId: form, locale: locale.value });
}

function show(text: string): void {
  output.textContent = text;
}
